#include "game/character/DeathHandlers.h"

namespace GAME {

void DefaultDeathHandler::Execute(Character&, bool) {}
void DefaultDeathHandler::AnimationCallback(Character&, const Name&) {}
void DefaultDeathHandler::ExternalEvent(Character&, const std::string&) {}
void DefaultDeathHandler::Update(Character&, int) {}

void SpawnActorDeathHandler::Execute(Character&, bool) {}
void SpawnActorDeathHandler::AnimationCallback(Character&, const Name&) {}
void SpawnActorDeathHandler::OthersAreDone(Character&) {}

void SpawnMyBonesDeathHandler::Execute(Character&, bool) {}
void SpawnMyBonesDeathHandler::OthersAreDone(Character&) {}

DeathHandlerList::DeathHandlerList(Character& character) : m_character(character) {}
DeathHandlerList::~DeathHandlerList() = default;
void DeathHandlerList::Add(std::unique_ptr<DeathHandler>) {}
std::vector<unsigned> DeathHandlerList::CreateObjectIds() const { return {}; }
void DeathHandlerList::AssignObjectIds(const std::vector<unsigned>&) {}
void DeathHandlerList::Execute(bool) {}
void DeathHandlerList::AnimationCallback(const Name&) {}
void DeathHandlerList::ExternalEvent(const std::string&) {}
void DeathHandlerList::Update(int) {}
bool DeathHandlerList::IsDone() const { return false; }
void DeathHandlerList::Reset() {}

}  // namespace GAME
