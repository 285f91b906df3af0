#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/sound/SoundManager.h"

namespace GAME {

class BinaryReader;
class Conversation;
class ScriptableActionCollection;
class ScriptableConditionCollection;

enum class ConversationStepType : int {
    Root = 0,
    Speech = 1,
    Continue = 2,
    Accept = 3,
    Decline = 4,
    Generic = 5,
    End = 6,
    Link = 7,    // continues at another step
    Random = 8,  // says one of its available speeches
};

// A speech or an answer of a conversation, with what can follow it. Owned by the step before it.
class ConversationStep {
public:
    using Type = ConversationStepType;
    using Steps = std::vector<std::unique_ptr<ConversationStep>>;

    ConversationStep(Conversation* conversation, ConversationStep* parent);
    ~ConversationStep();
    ConversationStep(const ConversationStep&) = delete;
    ConversationStep& operator=(const ConversationStep&) = delete;

    void Read(BinaryReader&, int version, int& textCounter);

    Type GetType() const { return m_type; }
    ConversationStep* GetParent() const { return m_parent; }
    const Steps& GetSteps() const;  // what can follow; a link without steps has those of its target
    const Steps& GetOwnSteps() const { return m_steps; }
    ScriptableConditionCollection* GetConditions() const { return m_conditions.get(); }  // null: none
    // Null: none, or only for quests that are blocked for a guest. A link without actions has those of its target.
    ScriptableActionCollection* GetActions() const;
    int GetTextNumber() const { return m_text; }
    int GetLocalizationIndex() const;  // this step's text number; for a random step, that of a random speech
    std::string GetTypeTag() const;    // of the button
    int GetSortOrder() const;          // of the answers
    const ConversationStep* GetLinkTarget() const { return m_linkTarget; }  // null unless the step is a link

    bool IsAvailable() const;
    bool IsNew() const;       // shown as such until the player hears it
    void SetUsed(bool used);  // whether this speaker has said it; a link passes this on to its target

    // The tokens that this step or its successors test, each once.
    void GetQuestTokens(std::vector<std::string>& out) const;
    void PlayVO();
    void StopVO();
    void LogState(unsigned depth) const;

private:
    friend class Conversation;

    static constexpr unsigned kUsableOnce = 1;
    static constexpr unsigned kNeverNew = 4;

    bool IsUsed() const;
    bool ServesOnlyBlockedQuests() const;  // judged by its actions, or else by any next step
    void Remember() const;
    void Forget() const;
    std::vector<ConversationStep*> GetChoices() const;  // of a random step: the speeches that it can say now
    const ConversationStep& FollowLinks() const;
    ConversationStep& FollowLinks();
    void ReadVoiceOver(BinaryReader&);
    SoundDescriptor* GetVoice();  // null for a link that leads nowhere

    Conversation* m_conversation;
    ConversationStep* m_parent;
    unsigned m_depth;
    Type m_type{-1};
    int m_text = -1;  // also its index in the whole tree
    unsigned m_flags = 0;
    int m_linkIndex = 0;  // the number of a link's target step
    ConversationStep* m_linkTarget = nullptr;
    bool m_isUsed = false;                       // by this speaker
    mutable ConversationStep* m_said = nullptr;  // of a random step: the speech that it has chosen last
    Steps m_steps;
    std::unique_ptr<ScriptableConditionCollection> m_conditions;
    std::unique_ptr<ScriptableActionCollection> m_actions;
    SoundDescriptor m_voiceOver;
};

}  // namespace GAME
