#pragma once

#include <list>
#include <string>
#include <vector>

#include "game/player/PetBonus.h"

namespace GAME {

// The bonuses that masters currently give their pets, the same on every machine. Also tracks the pets that exist only
// on this machine.
class PetBonuses {
public:
    struct Entry {
        unsigned owner = 0;
        std::string record;
        unsigned seed = 0;
        float jitter = 0;
        unsigned level = 0;
        bool operator==(const Entry&) const = default;
    };
    struct ActiveBonus {
        Entry entry;
        PetBonus bonus;
    };

    // Bonuses are queued until the game is enabled, since they can't be announced before that.
    void Queue(const Entry& entry) { m_queue.push_back(entry); }
    void Unqueue(const Entry&);  // removes the first equal entry
    std::vector<Entry> TakeQueue();

    void Add(const Entry&);
    void Remove(const Entry&);  // removes the first equal entry
    void RemoveOfHost(int host);
    size_t CountOf(unsigned owner) const;
    const std::list<ActiveBonus>& GetActive() const { return m_active; }

    // Calls `visit` with the attributes and level of each of the master's bonuses that applies to all pets or to one of
    // the given types.
    void ForEach(unsigned leaderId, const std::vector<std::string>& petTypes, auto visit) const {
        for (const ActiveBonus& active : m_active) {
            if (active.entry.owner == leaderId && active.bonus.IsFor(petTypes)) {
                visit(active.bonus.GetAttributes(), active.entry.level);
            }
        }
    }

    void AddLocalPet(unsigned petId);
    bool IsLocalPet(unsigned petId) const;
    void RemoveLocalPet(unsigned petId);
    void ForgetLostPets();  // drops pets that no longer exist

private:
    std::vector<Entry> m_queue;
    std::list<ActiveBonus> m_active;
    std::vector<unsigned> m_localPets;
};

}  // namespace GAME
