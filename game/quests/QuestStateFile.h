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
    // False if the file is missing, damaged or another player's. What was read before the failure is kept.
    bool LoadQuests();
    bool LoadConversations();

    // Saves the quest states to a path that the host chooses.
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
