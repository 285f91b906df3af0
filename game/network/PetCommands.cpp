/*
 * Turns a player's requests about a pet into calls on that pet's controller. Each Execute looks up
 * the character by id and then its controller through FindMind, and quietly does nothing if either
 * is missing.
 */
#include "game/network/PetCommands.h"

#include <algorithm>

#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/player/controller/ControllerAI.h"

namespace GAME {

namespace {

template <class Mind>
Mind* FindMind(const Character* character) {
    return character ? ObjectManager::GetObject<Mind>(character->GetControllerId()) : nullptr;
}

}  // namespace

void ReleasePetConfigCmd::Execute() {
    const auto* pet = ObjectManager::GetObject<Character>(m_petId);
    auto* mind = FindMind<ControllerCombat>(pet);
    if (!mind) return;
    // Life below zero counts as zero. With a gib threshold of 0.25 and a life limit of 400, KillMe
    // gets true from 100 life upwards.
    const float life = std::max(pet->GetCurrentLife(), 0.0f);
    mind->KillMe(life >= pet->GetGibThreshold() * pet->GetLifeLimit());
}

void RequestAllyAttackConfigCmd::Execute() {
    if (auto* mind = FindMind<ControllerAI>(ObjectManager::GetObject<Character>(GetActorId())))
        mind->RequestAttack(m_requesterId, m_targetId);
}

void RequestAllyMoveConfigCmd::Execute() {
    if (auto* mind = FindMind<ControllerAI>(ObjectManager::GetObject<Character>(GetActorId())))
        mind->RequestMove(m_requesterId, m_destination);
}

}  // namespace GAME
