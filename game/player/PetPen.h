#pragma once

#include <vector>

namespace GAME {

// How a pet leaves its master.
enum class PetPen_ReleaseType : int {
    Die = 0,
    RegainFaction = 1,  // it goes back to the faction that it had before it joined
    KeepFaction = 2,
};

// The pets that a character has summoned, oldest first, and the owner of each: a skill, or the main player for a
// hireling. The character owns two, for ordinary pets and for those of quests.
class PetPen {
public:
    struct Entry {
        unsigned petId, ownerId, skillReference;
        bool released = false;
        int lingerMs = 60000;  // how long the entry is kept after the pet's release
    };

    virtual ~PetPen() = default;

    void AddPet(unsigned petId, unsigned ownerId, unsigned skillReference);
    void Update(int elapsedMs) {
        if (!m_pets.empty()) UpdatePets(elapsedMs);
    }
    void NoteLoss(unsigned petId);               // called when a pet out of this machine's view has left its master
    unsigned GetPetOwner(unsigned petId) const;  // also for a while after the pet died or vanished; 0 for none
    bool IsEmpty() const { return m_pets.empty(); }
    const std::vector<Entry>& GetPets() const { return m_pets; }

    static void ReleasePet(unsigned petId, PetPen_ReleaseType);  // also works for a pet that is in no pen
    void ReleaseAllPetsOfOwner(unsigned ownerId, PetPen_ReleaseType);
    void ReleaseFirstPetOfOwner(unsigned ownerId, PetPen_ReleaseType);

private:
    void UpdatePets(int elapsedMs);

    std::vector<Entry> m_pets;
};

}  // namespace GAME
