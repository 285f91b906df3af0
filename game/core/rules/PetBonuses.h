#pragma once

#include <list>
#include <string>
#include <vector>

#include "game/player/PetBonus.h"

namespace GAME {

// What masters give their pets at the moment, on every machine alike; also which pets live on this machine only.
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

    // Before the game is enabled nobody could be told: bonuses wait here.
    void Queue(const Entry& entry) { m_queue.push_back(entry); }
    void Unqueue(const Entry&);  // the first equal one
    std::vector<Entry> TakeQueue();

    void Add(const Entry&);
    void Remove(const Entry&);  // the first equal one
    void RemoveOfHost(int host);
    size_t CountOf(unsigned owner) const;
    const std::list<ActiveBonus>& GetActive() const { return m_active; }

    // Calls `visit` with the attributes and the level of each bonus of the master for all pets or for one of the types.
    template <class Visit>
    void ForEach(unsigned leaderId, const std::vector<std::string>& petTypes, Visit visit) const {
        for (const ActiveBonus& active : m_active) {
            if (active.entry.owner == leaderId && active.bonus.IsFor(petTypes)) {
                visit(active.bonus.GetAttributes(), active.entry.level);
            }
        }
    }

    void AddLocalPet(unsigned petId);
    bool IsLocalPet(unsigned petId) const;
    void RemoveLocalPet(unsigned petId);
    void ForgetLostPets();  // those that don't exist any more

    void Clear();

private:
    std::vector<Entry> m_queue;
    std::list<ActiveBonus> m_active;
    std::vector<unsigned> m_localPets;
};

}  // namespace GAME
