/*
 * Shoots a projectile and puts pets where it hits. TargetInformation turns a hit into a call of
 * SendPets, and SkillSpawnObject receives the places and ids of the pets. Only the server or a
 * single-player game creates the pets, while the sound and the secondary skills run outside that
 * check. The pets are tied to this skill's object id, by which StopSkill releases them.
 */
#include "game/skills/launchers/Skill_AttackProjectileSpawnPet.h"

#include <algorithm>

#include "game/core/GameEngine.h"
#include "game/monsters/Monster.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/SpawnList.h"
#include "game/skills/projectiles/ProjectileBase.h"
#include "game/skills/summoning/PetSpawning.h"

namespace GAME {

REGISTER_CLASS(Skill_AttackProjectileSpawnPet, Skill_AttackProjectile)

Skill_AttackProjectileSpawnPet::Skill_AttackProjectileSpawnPet() {
    m_classLabel = "^bProjectile Attack Spawn Pet";
    m_isPrimary = false;
}

bool Skill_AttackProjectileSpawnPet::SetAvailability(Character& caster, bool ignoreMana, bool ignoreCooldown) {
    // The base is asked first, so a reason that it gives for refusing isn't overwritten by the one
    // below.
    if (!Skill_AttackProjectile::SetAvailability(caster, ignoreMana, ignoreCooldown)) return false;
    if (!WaitsForItsPets(caster, GetObjectId())) return true;
    m_reason = Skill_UseQuery::NothingToActOn;
    return false;
}

void Skill_AttackProjectileSpawnPet::ActivateNow(Character& caster, const Name& event, unsigned targetId,
                                                 const WorldVec3& target) {
    // Without a line of sight no projectile is sent, and so no pet follows.
    if (IsAimInLOS(caster, targetId, target)) Skill_AttackProjectile::ActivateNow(caster, event, targetId, target);
}

void Skill_AttackProjectileSpawnPet::TargetInformation(const ProjectileInfo& projectile, const WorldCoords& hit,
                                                       const std::vector<unsigned>& targets) {
    // A projectile that pierces reports an empty list in each frame in which it still touches a known target.
    if (projectile.followsHit || (projectile.pathReport && targets.empty())) return;
    // If the owner no longer resolves to a character, the hit brings no pets.
    if (const auto* caster = DynamicCast<Character>(ResolveValidateTarget(projectile.ownerId)))
        SendPets(*this, *caster, projectile.targetId, hit);
}

void Skill_AttackProjectileSpawnPet::SkillSpawnObject(Character& caster, const WorldCoords& origin, unsigned,
                                                      const std::vector<WorldCoords>& places,
                                                      const std::vector<unsigned>& ids, unsigned, unsigned,
                                                      unsigned seed) {
    // At least one pet is expected, even if the profile gives 0 for this level.
    const SpawnList pets(origin, places, ids, std::max(GetSkillProfile().GetPetBurstSpawn(GetCurrentLevel()), 1));
    if (!pets.ids.empty()) PlayHitSound(origin);
    if (gGameEngine->IsServerOrSingle())
        pets.ForEach([&](const WorldCoords& place, unsigned id) { SpawnPet(caster, place, id, seed); });
    // The new pets' ids are handed to the secondary skills as their targets, with the first place
    // as the point.
    ActivateSecondarySkills(caster, Name::noName, 0, pets.ids, pets.firstPlace);
}

void Skill_AttackProjectileSpawnPet::SpawnPet(Character& caster, const WorldCoords& place, unsigned petId, unsigned) {
    const SkillProfile& profile = GetSkillProfile();
    CreateTargetFx(place, true);
    // If no pet can be created, the effect has already been started and the limit below is still
    // applied.
    if (Monster* pet = CreatePet(profile.GetSpawnObject(GetCurrentLevel()), petId)) {
        pet->JoinMe(caster.GetObjectId(), kForGood, /*showBanner=*/false, /*suppressRegistration=*/false);
        SetUpPet(*pet, caster, profile.GetSpawnObjectTimeToLive(GetCurrentLevel()));
        // A pet is registered only once it has been placed, and with the coordinates that it has
        // then, not with the requested place.
        if (PlacePet(*pet, place)) PostPetSpawned(caster.GetObjectId(), pet->GetCoords(), petId, GetObjectId());
    }
    // This runs after each pet, so that the new one counts towards the limit; those released for
    // it die.
    KeepPetLimit(*this, caster.GetPetPen(), PetPen_ReleaseType::Die);
}

void Skill_AttackProjectileSpawnPet::PostPetSpawned(unsigned casterId, const WorldVec3& place, unsigned petId,
                                                    unsigned skillId) {
    RegisterPet(casterId, place, petId, skillId);
}

void Skill_AttackProjectileSpawnPet::StopSkill(Character& caster) {
    // The owner meant here is the skill, not the caster, so pets of the caster's other skills
    // stay.
    caster.GetPetPen().ReleaseAllPetsOfOwner(GetObjectId(), PetPen_ReleaseType::Die);
}

void Skill_AttackProjectileSpawnPet::UnInstall(Character* caster) {
    // The pets are released before the base uninstalls the skill; without a caster there is no pen
    // to release them from.
    if (caster) StopSkill(*caster);
    Skill_AttackProjectile::UnInstall(caster);
}

void Skill_AttackProjectileSpawnPet::PreLoadResources() {
    Skill_AttackProjectile::PreLoadResources();
    PreLoadPet();
}

}  // namespace GAME
