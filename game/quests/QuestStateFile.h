#pragma once

#include <string>

namespace GAME {

class CheckedReader;
class CheckedWriter;
class Player;

// The two files beside a character's save that keep its quests with their tokens, and the speeches it has heard.
// A member of the player.
class QuestStateFile {
public:
    explicit QuestStateFile(Player& player) : m_player(player) {}

    std::string GetQuestFileName() const;
    std::string GetConversationFileName() const;

    void SaveQuests() const;
    void SaveConversations() const;
    // False: there is none, it is damaged or another player's. What was read until then counts.
    bool LoadQuests();
    bool LoadConversations();

    // The quest states under a path of the host's own.
    bool SaveToFile(const char* path) const;
    bool LoadFromFile(const char* path);

    void WriteQuestStates(CheckedWriter&) const;
    bool ReadQuestStates(CheckedReader&);

private:
    void WriteHead(CheckedWriter&, unsigned magic) const;
    bool ReadHead(CheckedReader&, unsigned magic) const;
    void WriteConversationStates(CheckedWriter&) const;
    bool ReadConversationStates(CheckedReader&);

    Player& m_player;
};

}  // namespace GAME
