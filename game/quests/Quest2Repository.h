#pragma once

#include <string>
#include <vector>

namespace GAME {

class TriggerToken;

// All quests of the loaded world, and the quest tokens of every player. One, reached through Singleton.
class Quest2Repository {
public:
    void Update(int /*elapsedMs*/) {}

    // By a quest's normalised file name and a task's number.
    void BeginQuestTask(const std::string& /*quest*/, unsigned /*taskId*/, bool /*restoring*/) {}
    void CompleteQuestTask(const std::string& /*quest*/, unsigned /*taskId*/) {}

    void SetPlayerTokens(unsigned /*playerId*/, const std::vector<TriggerToken>&) {}
    void SetPlayerToken(unsigned /*playerId*/, const TriggerToken&) {}
    void RemovePlayerToken(unsigned /*playerId*/, const TriggerToken&) {}
};

}  // namespace GAME
