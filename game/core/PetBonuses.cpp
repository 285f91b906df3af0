/*
 * Holds three separate lists: entries waiting in a queue, bonuses loaded and active, and the ids
 * of local pets. Nothing here moves an entry from the queue to the active bonuses; the caller
 * takes the queue and calls `Add`.
 */
#include "game/core/PetBonuses.h"

#include <algorithm>
#include <utility>

#include "engine/objects/ObjectManager.h"

namespace GAME {

// Erases the first equal entry only: if it was queued twice, one still waits.
void PetBonuses::Unqueue(const Entry& entry) {
    const auto found = std::ranges::find(m_queue, entry);
    if (found != m_queue.end()) m_queue.erase(found);
}

// Leaves the queue empty, so entries queued while the caller works through the result wait for the
// next call.
std::vector<PetBonuses::Entry> PetBonuses::TakeQueue() { return std::exchange(m_queue, {}); }

void PetBonuses::Add(const Entry& entry) {
    ActiveBonus& active = m_active.emplace_back();
    active.entry = entry;
    active.bonus.Load(entry.record, entry.seed, entry.jitter);
}

// Undoes one `Add`; two equal ones need two removals.
void PetBonuses::Remove(const Entry& entry) {
    const auto found = std::ranges::find(m_active, entry, &ActiveBonus::entry);
    if (found != m_active.end()) m_active.erase(found);
}

void PetBonuses::RemoveOfHost(int host) {
    std::erase_if(m_active, [host](const ActiveBonus& active) { return GetHostOfObject(active.entry.owner) == host; });
}

void PetBonuses::AddLocalPet(unsigned petId) {
    if (!IsLocalPet(petId)) m_localPets.push_back(petId);
}

bool PetBonuses::IsLocalPet(unsigned petId) const { return std::ranges::find(m_localPets, petId) != m_localPets.end(); }

void PetBonuses::RemoveLocalPet(unsigned petId) { std::erase(m_localPets, petId); }

void PetBonuses::ForgetLostPets() {
    // Drops the ids whose object no longer exists.
    std::erase_if(m_localPets, [](unsigned petId) { return !ObjectManager::GetObject(petId); });
}

void PetBonuses::Clear() {
    m_queue.clear();
    m_active.clear();
    m_localPets.clear();
}

}  // namespace GAME
