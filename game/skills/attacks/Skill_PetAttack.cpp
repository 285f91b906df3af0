/*
 * Turns the use of a skill into orders for the pets that follow the character. SetAvailability
 * offers the skill while at least one such pet exists. GetValidTarget does the real work: each pet
 * is told to attack the target or, if the target id is 0, to move to the place.
 */
#include "game/skills/attacks/Skill_PetAttack.h"

#include "engine/objects/ObjectManager.h"
#include "engine/sound/SoundPak.h"
#include "game/monsters/Monster.h"
#include "game/network/commands/PetCommands.h"
#include "game/player/PetPen.h"

namespace GAME {

REGISTER_CLASS(Skill_PetAttack, SkillActivated)

Skill_PetAttack::Skill_PetAttack() {
    m_classLabel = "^bDefault Pet Attack";
    m_isPrimary = m_isSecondary = true;
    SetAsDefaultSkill();
}

static std::vector<Monster*> GetFollowingPets(const Character& master) {
    std::vector<Monster*> pets;
    for (const PetPen::Entry& entry : master.GetPetPen().GetPets()) {
        // A released pet, one whose object is gone and one that now has another leader get no
        // orders.
        Monster* pet = entry.released ? nullptr : ObjectManager::GetObject<Monster>(entry.petId);
        if (pet && pet->GetLeader() == master.GetObjectId()) pets.push_back(pet);
    }
    return pets;
}

bool Skill_PetAttack::SetAvailability(Character& master, bool, bool) {
    m_reason = GetFollowingPets(master).empty() ? Skill_UseQuery::NothingToActOn : Skill_UseQuery::Available;
    return m_reason == Skill_UseQuery::Available;
}

bool Skill_PetAttack::GetValidTarget(const Character& master, unsigned& targetId, const WorldVec3& place, bool,
                                     float) const {
    const unsigned masterId = master.GetObjectId();
    for (Monster* pet : GetFollowingPets(master)) {
        if (SoundPak* sound = pet->GetPetAttackSound()) sound->Play(pet->GetCoords());
        if (targetId != 0)
            pet->Enqueue(new RequestAllyAttackConfigCmd(pet->GetObjectId(), masterId, targetId));
        else
            pet->Enqueue(new RequestAllyMoveConfigCmd(pet->GetObjectId(), masterId, place));
    }
    // Overwritten after the loop, because the orders need the original id.
    targetId = masterId;
    return true;
}

}  // namespace GAME
