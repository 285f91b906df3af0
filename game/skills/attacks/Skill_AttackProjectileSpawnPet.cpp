/*
 * Fires a projectile whose impact brings pets into the world. A cast must pass the tests for
 * availability and sight before the base class launches; at the hit, TargetInformation hands the
 * place to SendPets. SkillSpawnObject takes pet ids and places, and creates the pets on the server
 * or in single player. The caster's pet pen, searched by this skill's object id, is the shared
 * record for counting and releasing them.
 */
#include "game/skills/attacks/Skill_AttackProjectileSpawnPet.h"

#include "game/core/GameEngine.h"
#include "game/monsters/Monster.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/projectiles/ProjectileBase.h"
#include "game/skills/summoning/PetSpawning.h"

namespace GAME {

REGISTER_CLASS(Skill_AttackProjectileSpawnPet, Skill_AttackProjectile)

Skill_AttackProjectileSpawnPet::Skill_AttackProjectileSpawnPet() {
    m_classLabel = "^bProjectile Attack Spawn Pet";
    m_isPrimary = false;
}

bool Skill_AttackProjectileSpawnPet::SetAvailability(Character& caster, bool ignoreMana, bool ignoreCooldown) {
    if (!Skill_AttackProjectile::SetAvailability(caster, ignoreMana, ignoreCooldown)) return false;
    // A Monster must have no pet of this skill left in its pen, while other casters may cast again
    // and leave the limit to KeepPetLimit. With one pet out, a Monster gets false, another caster
    // true.
    if (!DynamicCast<Monster>(&caster) || CountPets(caster.GetPetPen(), GetObjectId()) == 0) return true;
    m_reason = Skill_UseQuery::NothingToActOn;
    return false;
}

void Skill_AttackProjectileSpawnPet::ActivateNow(Character& caster, const Name& event, unsigned targetId,
                                                 const WorldVec3& target) {
    if (IsAimInLOS(caster, targetId, target)) Skill_AttackProjectile::ActivateNow(caster, event, targetId, target);
}

void Skill_AttackProjectileSpawnPet::TargetInformation(const ProjectileInfo& projectile, const WorldCoords& hit,
                                                       const std::vector<unsigned>&) {
    if (const auto* caster = DynamicCast<Character>(ResolveValidateTarget(projectile.ownerId)))
        SendPets(*this, *caster, projectile.targetId, hit);
}

void Skill_AttackProjectileSpawnPet::SkillSpawnObject(Character& caster, const WorldCoords& origin, unsigned,
                                                      const std::vector<WorldCoords>& places,
                                                      const std::vector<unsigned>& ids, unsigned, unsigned, unsigned) {
    if (!ids.empty()) PlayHitSound(origin);
    if (gGameEngine->IsServerOrSingle()) {
        // The places may be fewer than the ids: with three ids and two places, the third pet goes
        // to origin.
        for (size_t i = 0; i < ids.size(); ++i) SpawnPet(caster, i < places.size() ? places[i] : origin, ids[i]);
    }
    ActivateSecondarySkills(caster, Name::noName, 0, ids, origin);
}

void Skill_AttackProjectileSpawnPet::SpawnPet(Character& caster, const WorldCoords& place, unsigned petId) {
    const SkillProfile& profile = GetSkillProfile();
    CreateTargetFx(place, true);
    if (Monster* pet = CreatePet(profile.GetSpawnObject(GetCurrentLevel()), petId)) {
        // Owner and lifetime are set before the pet enters the world. It is registered after that,
        // with the coordinates it then has, and so counts when KeepPetLimit runs.
        pet->JoinMe(caster.GetObjectId(), kForGood, false, false);
        SetUpPet(*pet, caster, profile.GetSpawnObjectTimeToLive(GetCurrentLevel()));
        gGameEngine->FastSpawnEntity(pet, place);
        RegisterPet(caster.GetObjectId(), pet->GetCoords(), petId, GetObjectId());
    }
    KeepPetLimit(*this, caster.GetPetPen(), PetPen_ReleaseType::Die);
}

void Skill_AttackProjectileSpawnPet::StopSkill(Character& caster) {
    caster.GetPetPen().ReleaseAllPetsOfOwner(GetObjectId(), PetPen_ReleaseType::Die);
}

void Skill_AttackProjectileSpawnPet::UnInstall(Character* caster) {
    // The pets are released before the base class uninstalls the skill; without a caster there is
    // no pen to empty.
    if (caster) StopSkill(*caster);
    Skill_AttackProjectile::UnInstall(caster);
}

void Skill_AttackProjectileSpawnPet::PreLoadResources() {
    Skill_AttackProjectile::PreLoadResources();
    PreLoadPet();
}

}  // namespace GAME
