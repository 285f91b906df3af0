#pragma once

#include <string>
#include <vector>

namespace GAME {

class Quest2;
class TriggerToken;

// All quests of the loaded world, and the quest tokens of every player. One, reached through Singleton.
class Quest2Repository {
public:
    void Update(int /*elapsedMs*/) {}
    bool GetDebug() const { return m_debug; }  // the log tells more, and trigger volumes are drawn
    void SetDebug(bool on) { m_debug = on; }

    Quest2* GetQuest(const std::string& /*name*/) const { return nullptr; }  // by its normalised file name

    // By a quest's normalised file name and a task's number.
    void BeginQuestTask(const std::string& /*quest*/, unsigned /*taskId*/, bool /*restoring*/) {}
    void CompleteQuestTask(const std::string& /*quest*/, unsigned /*taskId*/) {}

    void SetPlayerTokens(unsigned /*playerId*/, const std::vector<TriggerToken>&) {}
    void SetPlayerToken(unsigned /*playerId*/, const TriggerToken&) {}
    void RemovePlayerToken(unsigned /*playerId*/, const TriggerToken&) {}
    bool ServerHasToken(const std::string& /*token*/) const { return false; }  // the player at the server
    bool AnyoneHasToken(const std::string& /*token*/) const { return false; }

private:
    bool m_debug = false;
};

}  // namespace GAME
