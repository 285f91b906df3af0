#include "game/network/GameEngineOutboundInterface.h"

#include "game/core/GameEngine.h"

namespace GAME {
namespace {

GameEngineNetworkInterface& Here() { return *gGameEngine->GetInboundNetworkInterface(); }

}  // namespace

void GameEngineOutboundInterface::QuestCommandBeginQuestTask(const std::string& quest, unsigned taskId) {
    Here().QuestCommandBeginQuestTask(quest, taskId);
}

void GameEngineOutboundInterface::QuestCommandCompleteQuest(const std::string& quest) {
    Here().QuestCommandCompleteQuest(quest);
}

void GameEngineOutboundInterface::QuestCommandGlobalEvent(const std::string& event) {
    Here().QuestCommandGlobalEvent(event);
}

void GameEngineOutboundInterface::QuestCommandUiNotify(const std::string& tag) { Here().QuestCommandUiNotify(tag); }

void GameEngineOutboundInterface::QuestCommandTakeItem(unsigned characterId, const std::string& item, int count,
                                                       bool flag) {
    Here().QuestCommandTakeItem(characterId, item, count, flag);
}

}  // namespace GAME
