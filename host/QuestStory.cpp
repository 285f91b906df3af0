/*
 * Tells the start, the rewards and the completion of quests as lines of text, and sets the quests
 * going. The constructor registers its three event handlers before it begins a quest, so that the
 * events raised by doing so can already be told. From then on the handlers run whenever such an
 * event arrives, and look up the names for its ids in the quest repository.
 */
#include "host/QuestStory.h"

#include "engine/core/Lock.h"
#include "engine/data/Text.h"
#include "game/core/GameEngine.h"
#include "game/network/GameSession.h"
#include "game/player/Player.h"
#include "game/quests/Quest2.h"
#include "game/quests/Quest2Repository.h"
#include "game/quests/Quest2Task.h"
#include "host/GameTexts.h"

namespace GAME {

// The id must belong to a loaded quest, as the pointer is dereferenced unchecked.
static const Quest2& GetQuest(unsigned id) { return *Singleton<Quest2Repository>::Get()->GetQuest(id); }

QuestStory::QuestStory(std::ostream& story, Player& player) : m_story(story) {
    m_started.Register();
    m_rewards.Register();
    m_completed.Register();
    gGameEngine->GetSession()->EnterGame(player);

    Quest2Repository& repository = *Singleton<Quest2Repository>::Get();
    repository.Load();
    std::vector<Quest2*> quests;
    repository.GetQuests(quests, Quest2Repository::kAll);
    // A quest begins with its task at index 0, so each needs at least one task.
    for (const Quest2* quest : quests)
        repository.BeginQuestTask(quest->GetFileName(), quest->GetTaskByIndex(0)->GetUid(), false);
}

void QuestStory::OnStarted(const GameEvent_QuestStarted& event) {
    const Quest2& quest = GetQuest(event.questId);
    const Quest2Task& task = *quest.GetTaskByUid(event.taskUid);
    TellLine(m_story, "Quest \"" + ToUtf8(quest.GetName()) + "\": " + ToUtf8(task.GetDescription()));
}

void QuestStory::OnRewards(const GameEvent_QuestRewards& event) {
    for (const unsigned uid : event.taskUids)
        for (const auto& reward : GetQuest(event.questId).GetTaskByUid(uid)->GetCompletionEvents())
            TellLine(m_story, "The reward is " + ToUtf8(reward->GetText()));
}

void QuestStory::OnCompleted(const GameEvent_QuestCompleted& event) {
    TellLine(m_story, "Quest \"" + ToUtf8(GetQuest(event.questId).GetName()) + "\" is complete");
}

}  // namespace GAME
