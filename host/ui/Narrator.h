#pragma once

#include <set>
#include <sstream>
#include <string>
#include <vector>

#include "game/foundation/GameEvents.h"

namespace GAME {
class Character;
class Item;
class Player;
}  // namespace GAME

namespace GAME::sample {

// This host's substitute for a screen. It prints what the scenes tell it, and reports game events on its own: notices,
// quests, deaths, levels, and the first use of each skill.
class Narrator {
public:
    explicit Narrator(std::ostream& out);

    void Update();  // after each frame

    void BeginScene(const std::string& title);
    template <class... Parts>
    void Tell(const Parts&... parts) {
        std::ostringstream sentence;
        (sentence << ... << parts);
        Print(sentence.str());
    }
    void ShowTooltip(Item*);  // null: nothing

private:
    void Print(std::string sentence);
    void TellNotices();
    void TellNewSkills(const Character&);
    void TellNewLevel(const Player&);

    void OnDeath(const GameEvent_CreatureDeath&);
    void OnQuestStarted(const GameEvent_QuestStarted&);
    void OnQuestUpdated(const GameEvent_QuestUpdated&);
    void OnQuestRewards(const GameEvent_QuestRewards&);

    std::ostream& m_out;
    int m_lastSecond = -1;  // of game time; it is printed only when it has changed
    unsigned m_level = 0;   // the main player's
    std::set<std::string> m_toldSkills;
    std::set<std::pair<unsigned, unsigned>> m_toldTasks;  // quest and task

    EventHandler<Narrator, GameEvent_CreatureDeath> m_death{this, &Narrator::OnDeath};
    EventHandler<Narrator, GameEvent_QuestStarted> m_questStarted{this, &Narrator::OnQuestStarted};
    EventHandler<Narrator, GameEvent_QuestUpdated> m_questUpdated{this, &Narrator::OnQuestUpdated};
    EventHandler<Narrator, GameEvent_QuestRewards> m_questRewards{this, &Narrator::OnQuestRewards};
};

}  // namespace GAME::sample
