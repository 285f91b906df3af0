/*
 * Keeps the bonuses that masters give their pets and tells the affected pets when that list
 * changes. Add and Remove edit the active list and then mark the owner's pets through
 * MarkTotalsOfPets, while RemoveOfHost drops the entries of all owners on one host. The queue of
 * waiting entries and the list of local pets are independent of this and mark no pets.
 */
#include "game/core/rules/PetBonuses.h"

#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/character/CharacterBio.h"
#include "game/player/PetPen.h"

namespace GAME {
namespace {

// A pet gets its leader's bonuses even when it is in none of the leader's pens. Such pets are found through the forced
// updates, for which every follower is registered.
void MarkTotalsOfPets(unsigned masterId) {
    // Checking the leader leaves out followers of other masters and pets in a pen that now follow
    // someone else. A pet found both through the forced updates and in a pen is marked twice.
    const auto mark = [masterId](unsigned petId) {
        auto* pet = ObjectManager::GetObject<Character>(petId);
        if (pet && pet->GetLeader() == masterId) pet->GetBio().AttributesHaveChanged();
    };
    std::ranges::for_each(gEngine->GetForcedUpdates(), mark);
    const auto* master = ObjectManager::GetObject<Character>(masterId);
    // The forced updates are handled before this return, so pets are still marked when the
    // master's object no longer exists.
    if (!master) return;
    for (const PetPen* pen : {&master->GetPetPen(), &master->GetQuestPetPen()}) {
        for (const PetPen::Entry& entry : pen->GetPets()) mark(entry.petId);
    }
}

}  // namespace

void PetBonuses::Unqueue(const Entry& entry) {
    const auto found = std::ranges::find(m_queue, entry);
    if (found != m_queue.end()) m_queue.erase(found);
}

// Leaves the queue empty, so a queued entry is handed out only once.
std::vector<PetBonuses::Entry> PetBonuses::TakeQueue() { return std::exchange(m_queue, {}); }

void PetBonuses::Add(const Entry& entry) {
    ActiveBonus& active = m_active.emplace_back();
    active.entry = entry;
    active.bonus.Load(entry.record, entry.seed, entry.jitter);
    MarkTotalsOfPets(entry.owner);
}

// Bonuses from before a client joined reach it without seed and jitter, so that form is tried too.
void PetBonuses::Remove(const Entry& entry) {
    // Seed and jitter stay at their default of 0. Removing an entry with seed 77 and jitter 0.5
    // first looks for exactly these values, then for the same owner, record and level with 0 and
    // 0.
    const Entry asJoined{.owner = entry.owner, .record = entry.record, .level = entry.level};
    auto found = std::ranges::find(m_active, entry, &ActiveBonus::entry);
    if (found == m_active.end()) found = std::ranges::find(m_active, asJoined, &ActiveBonus::entry);
    if (found != m_active.end()) m_active.erase(found);
    MarkTotalsOfPets(entry.owner);
}

void PetBonuses::RemoveOfHost(int host) {
    std::erase_if(m_active, [host](const ActiveBonus& active) {
        if (GetHostOfObject(active.entry.owner) != host) return false;
        MarkTotalsOfPets(active.entry.owner);
        return true;
    });
}

size_t PetBonuses::CountOf(unsigned owner) const {
    return static_cast<size_t>(
        std::ranges::count_if(m_active, [owner](const ActiveBonus& active) { return active.entry.owner == owner; }));
}

void PetBonuses::AddLocalPet(unsigned petId) {
    if (!IsLocalPet(petId)) m_localPets.push_back(petId);
}

bool PetBonuses::IsLocalPet(unsigned petId) const { return std::ranges::find(m_localPets, petId) != m_localPets.end(); }

void PetBonuses::RemoveLocalPet(unsigned petId) { std::erase(m_localPets, petId); }

void PetBonuses::ForgetLostPets() {
    std::erase_if(m_localPets, [](unsigned petId) { return !ObjectManager::GetObject(petId); });
}

}  // namespace GAME
