#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

namespace GAME {

class CheckedReader;
class CheckedWriter;
class Quest2;
class Quest2Task;
class TriggerToken;

// All quests of the loaded world, and the quest tokens of every player. A Singleton. Quests are identified by their
// normalised file names: lower case, "/".
class Quest2Repository {
public:
    using PlayerTokens = std::map<unsigned, std::vector<TriggerToken>>;  // by player

    enum Filter : int { kAll = 0, kInProgress = 1, kAnyTaskComplete = 2, kShown = 4, kBlocked = 8 };  // bits

    Quest2Repository();
    ~Quest2Repository();
    Quest2Repository(const Quest2Repository&) = delete;
    Quest2Repository& operator=(const Quest2Repository&) = delete;

    // --- Called by the host ------------------------------------------------------------------------------------------
    void Load() { LoadQuests(); }  // loads the quests of the engine's world
    void Reset() { FreeQuests(); }
    void Update(int elapsedMs);                // called by the game engine, every frame
    void Settle();                             // called before a save: updates the quests until nothing changes
    void ResetAllQuests();                     // completed quests can be done again
    bool GetDebug() const { return m_debug; }  // the log tells more, and trigger volumes are drawn
    void SetDebug(bool on) { m_debug = on; }

    // --- Quests -----------------------------------------------------------------------------------------------------
    Quest2* GetQuest(unsigned id) const;                          // null: there is none
    Quest2* GetQuest(const std::string& name) const;              // null: there is none
    void GetQuests(std::vector<Quest2*>& out, int filter) const;  // the quests that match any bit of the filter
    bool GetDisplayName(unsigned questId, unsigned, std::wstring& out) const;
    unsigned GetQuestTaskIndexFromUid(const std::string& name, unsigned uid) const;  // ~0u: none

    // `restoring`: the task is being restored from a save in which it had begun.
    void BeginQuestTask(const std::string& name, unsigned uid, bool restoring);
    // `tellOthers`: the other machines complete it, too. It is false when one of them has told this machine.
    void CompleteQuestTask(const std::string& name, unsigned uid, bool tellOthers = true);

    // The quests and blocker tasks that the server has completed, which are blocked for joining players.
    void GetCompleted(std::vector<unsigned>& questIds, std::vector<unsigned>& blockerTaskUids) const;
    void SetServerCompletedQuests(const std::vector<unsigned>& questIds) const;
    void SetServerCompletedBlockerTasks(const std::vector<unsigned>& taskUids) const;

    // --- Tokens -----------------------------------------------------------------------------------------------------
    void SetPlayerTokens(unsigned playerId, const std::vector<TriggerToken>&);
    void SetPlayerToken(unsigned playerId, const TriggerToken&);     // ignored before his tokens are declared
    void RemovePlayerToken(unsigned playerId, const TriggerToken&);  // ignored before his tokens are declared
    void ForgetTokensOfHost(int host);                               // when that host has left the game
    const PlayerTokens& GetAllPlayerTokens() const { return m_playerTokens; }
    void SetAllPlayerTokens(unsigned serverPlayerId, const PlayerTokens&);
    bool ServerHasToken(const std::string& token) const;  // true if the server's player has it
    bool AnyoneHasToken(const std::string& token) const;

    // --- The player's save ------------------------------------------------------------------------------------------
    void ReadProperties(CheckedReader&, unsigned version);
    void WriteProperties(CheckedWriter&) const;

    // --- For developers ---------------------------------------------------------------------------------------------
    void LogQuests() const;
    void LogQuests(const char* name) const;
    void DebugBeginQuest(const char* name, unsigned taskIndex);
    void DebugCompleteQuest(const char* name, unsigned taskIndex);

private:
    static constexpr int kUpdateMs = 500;

    void LoadQuests();
    void LoadQuest(const std::string& name);
    void FreeQuests();
    bool UpdateNow();  // true if anything has changed
    bool UpdateActiveTasks();
    void ForgetAbsentPlayers();

    std::map<unsigned, std::unique_ptr<Quest2>> m_quests;  // by id
    std::map<std::string, Quest2*> m_questsByName;
    std::vector<Quest2Task*> m_activeTasks;  // begun and not complete: only their objectives are watched
    int m_untilUpdateMs = kUpdateMs;
    bool m_debug = false;

    PlayerTokens m_playerTokens;
    unsigned m_serverPlayerId = 0;
    bool m_isServerPlayerPresent = false;
    bool m_isServerKnown = false;  // on a guest: the server's tokens and completed quests have arrived
};

}  // namespace GAME
