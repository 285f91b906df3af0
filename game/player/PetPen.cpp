#include "game/player/PetPen.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/character/controller/ControllerCombat.h"
#include "game/core/GameEngine.h"
#include "game/network/GameEngineNetworkInterface.h"

namespace GAME {

void PetPen::AddPet(unsigned petId, unsigned ownerId, unsigned skillReference) {
    m_pets.push_back({petId, ownerId, skillReference});
}

void PetPen::UpdatePets(int elapsedMs) {
    std::erase_if(m_pets, [elapsedMs](Entry& pet) {
        if (pet.released) return (pet.lingerMs -= elapsedMs) <= 0;
        const Character* character = ObjectManager::GetObject<Character>(pet.petId);
        // A client has only the pets in its own levels, so one that is missing may still live.
        pet.released = character ? !character->IsAlive() : !gEngine->IsNetworkClient();
        return false;
    });
}

void PetPen::NoteLoss(unsigned petId) {
    for (Entry& pet : m_pets) pet.released |= pet.petId == petId;
}

unsigned PetPen::GetPetOwner(unsigned petId) const {
    const auto pet = std::ranges::find(m_pets, petId, &Entry::petId);
    return pet == m_pets.end() ? 0 : pet->ownerId;
}

void PetPen::ReleasePet(unsigned petId, PetPen_ReleaseType type) {
    Character* pet = ObjectManager::GetObject<Character>(petId);
    if (!pet) return;
    if (type == PetPen_ReleaseType::Die) {
        if (pet->IsInWorld()) pet->RunInitialUpdate();  // attaches the controller of a pet spawned in this frame
        auto* controller = pet->GetControllerAs<ControllerCombat>();
        if (controller) controller->KillMe(pet->GetDismissBehavior());
        return;
    }
    // A client asks the server, which releases the pet on every machine.
    const bool regainsFaction = type == PetPen_ReleaseType::RegainFaction;
    if (gEngine->IsNetworkClient())
        gGameEngine->GetNetworkInterface()->UnJoinLeader_Net(petId, regainsFaction);
    else
        pet->UnJoinLeader(regainsFaction);
}

void PetPen::ReleaseAllPetsOfOwner(unsigned ownerId, PetPen_ReleaseType type) {
    // Iterates by index: a release may cause further pets to be summoned.
    for (size_t i = 0; i < m_pets.size(); ++i) {
        if (m_pets[i].ownerId != ownerId || m_pets[i].released) continue;
        m_pets[i].released = true;
        ReleasePet(m_pets[i].petId, type);
    }
}

void PetPen::ReleaseFirstPetOfOwner(unsigned ownerId, PetPen_ReleaseType type) {
    const auto pet =
        std::ranges::find_if(m_pets, [=](const Entry& entry) { return entry.ownerId == ownerId && !entry.released; });
    if (pet == m_pets.end()) return;
    pet->released = true;
    ReleasePet(pet->petId, type);
}

}  // namespace GAME
