/*
 * Extends the attack projectile skill with pets. It overrides the base class's steps for spawning,
 * hitting, stopping and uninstalling, and adds two virtual methods of its own, which a subclass
 * can replace.
 */
#pragma once

#include "game/skills/launchers/Skill_AttackProjectile.h"

namespace GAME {

// Spawns pets where its projectile hits. Monsters use it again only when all those pets are gone.
class Skill_AttackProjectileSpawnPet : public Skill_AttackProjectile {
    GAME_CLASS(Skill_AttackProjectileSpawnPet)

public:
    Skill_AttackProjectileSpawnPet();

    void UnInstall(Character*) override;
    bool SetAvailability(Character&, bool ignoreMana, bool ignoreCooldown) override;
    void TargetInformation(const ProjectileInfo&, const WorldCoords& hit,
                           const std::vector<unsigned>& targets) override;
    void SkillSpawnObject(Character&, const WorldCoords& origin, unsigned targetId,
                          const std::vector<WorldCoords>& places, const std::vector<unsigned>& ids, unsigned weapon1,
                          unsigned weapon2, unsigned seed) override;
    void StopSkill(Character&) override;
    void PreLoadResources() override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;

    // Caster, pet and skill come as ids, while SpawnPet gets the caster itself. An override has to
    // look the objects up, and must cope with one that can't be found.
    virtual void PostPetSpawned(unsigned casterId, const WorldVec3& place, unsigned petId, unsigned skillId);
    virtual void SpawnPet(Character& caster, const WorldCoords& place, unsigned petId, unsigned seed);
};

}  // namespace GAME
