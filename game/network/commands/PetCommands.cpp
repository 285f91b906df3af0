/*
 * Finds a pet's controller by id and hands it the order. A release takes the pet's id from the
 * arguments, the two ally orders from the actor id. Without a suitable controller, an order has no
 * effect.
 */
#include "game/network/commands/PetCommands.h"

#include <algorithm>

#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/character/controller/ControllerAI.h"

namespace GAME {

namespace {

// Accepts null, so that callers can pass a lookup's result straight in and test only the
// controller.
template <class Controller>
Controller* FindController(const Character* character) {
    return character ? character->GetControllerAs<Controller>() : nullptr;
}

}  // namespace

void ReleasePetConfigCmd::Execute() {
    const auto [petId] = m_arguments;
    const auto* pet = ObjectManager::GetObject<Character>(petId);
    auto* controller = FindController<ControllerCombat>(pet);
    if (!controller) return;
    // Negative life counts as 0. With a threshold of 0.25 and a limit of 200, the flag is true
    // from 50 life upwards: 60 gives true, -30 gives false.
    const float life = std::max(pet->GetCurrentLife(), 0.0f);
    controller->KillMe(life >= pet->GetGibThreshold() * pet->GetLifeLimit());
}

void RequestAllyAttackConfigCmd::Execute() {
    const auto [requesterId, targetId] = m_arguments;
    if (auto* controller = FindController<ControllerAI>(ObjectManager::GetObject<Character>(GetActorId())))
        controller->RequestAttack(requesterId, targetId);
}

void RequestAllyMoveConfigCmd::Execute() {
    const auto& [requesterId, destination] = m_arguments;
    if (auto* controller = FindController<ControllerAI>(ObjectManager::GetObject<Character>(GetActorId())))
        controller->RequestMove(requesterId, destination);
}

}  // namespace GAME
