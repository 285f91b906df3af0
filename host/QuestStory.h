#pragma once

#include <iosfwd>

#include "engine/events/GameEvents.h"

namespace GAME {

class Player;

// Has the player of the sample game do every quest of the world, and tells how they go.
class QuestStory {
public:
    QuestStory(std::ostream& story, Player& player);

private:
    void OnStarted(const GameEvent_QuestStarted&);
    void OnRewards(const GameEvent_QuestRewards&);
    void OnCompleted(const GameEvent_QuestCompleted&);

    std::ostream& m_story;
    EventHandler<QuestStory, GameEvent_QuestStarted> m_started{this, &QuestStory::OnStarted};
    EventHandler<QuestStory, GameEvent_QuestRewards> m_rewards{this, &QuestStory::OnRewards};
    EventHandler<QuestStory, GameEvent_QuestCompleted> m_completed{this, &QuestStory::OnCompleted};
};

}  // namespace GAME
