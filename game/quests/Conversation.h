#pragma once

#include <memory>
#include <string>
#include <vector>

namespace GAME {

class Actor;
class BinaryReader;
class ConversationResource;
class ConversationStep;
class PortableLocalization;
class QuestTaskAction;
enum class Character_Gender : int;
struct MD5Digest;

// The speeches of a character or a fixed item, and the player's answers. Made and owned by the speaker, which builds it
// in its updates.
class Conversation {
public:
    enum class LoadState : int { NotBuilt = 0, Built = 1, Failed = 2 };
    // The icon over the speaker's head.
    enum class Punctuation : int {
        None = 0,
        TaskAvailable = 1,
        QuestInProgress = 2,
        TaskCompletable = 4,
        Speech = 5,
        NewSpeech = 6,
    };

    Conversation(Actor* owner, const std::string& name);
    ~Conversation();
    Conversation(const Conversation&) = delete;
    Conversation& operator=(const Conversation&) = delete;

    void Preload();
    void LoadAndBuild();  // needs the main player, for the speeches already heard
    void Update(int elapsedMs);
    bool Build(BinaryReader&);
    LoadState GetLoadState() const { return m_loadState; }

    Actor* GetOwner() const { return m_owner; }
    unsigned GetId() const { return m_id; }
    const std::string& GetName() const { return m_name; }
    const MD5Digest& GetHash() const;  // of its file
    ConversationStep* GetRoot();       // null: it can't be built
    std::wstring GetText(const ConversationStep*, Character_Gender listener) const;
    bool HasText(int number) const;  // not an empty one

    Punctuation GetPunctuation() const;
    bool HasAvailableSpeech(bool* isNew) const;  // `isNew` may be null
    bool ReferencesQuests() const { return !m_questActions.empty(); }
    void GetQuestTokens(std::vector<std::string>& out) const;
    void LogStates(const ConversationStep* from) const;  // null: all

private:
    static void ListSteps(ConversationStep* from, std::vector<ConversationStep*>& out);
    void EstablishLinks();
    void CollectQuestReferences(const ConversationStep&);
    void TeachOwner();
    bool GetQuestPunctuation(const ConversationStep&, std::vector<const ConversationStep*>& followedLinks,
                             Punctuation& result) const;

    Actor* m_owner;
    std::string m_name;
    ConversationResource* m_resource;  // null: no such file
    const std::unique_ptr<PortableLocalization> m_texts;
    unsigned m_id = 0;
    std::unique_ptr<ConversationStep> m_root;
    std::vector<const QuestTaskAction*> m_questActions;  // its steps' actions that begin or complete tasks
    LoadState m_loadState = LoadState::NotBuilt;
};

}  // namespace GAME
