#pragma once

#include <string>

#include "engine/world/Actor.h"
#include "game/skills/launchers/Skill_AttackProjectileAreaEffect.h"
#include "game/skills/summoning/Skill_SpawnPet.h"

namespace GAME {

// Where the light of Ra strikes. Placed by level designers and invisible in the game.
class LightOfRaMarker : public Actor {
    GAME_CLASS(LightOfRaMarker)

public:
    LightOfRaMarker();
};

// Launches an area effect at every nearby marker.
class Skill_AktaiosLightOfRa : public Skill_AttackProjectileAreaEffect {
    GAME_CLASS(Skill_AktaiosLightOfRa)

public:
    Skill_AktaiosLightOfRa() { m_classLabel = "^bAktaios Light Of Ra"; }

    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
};

// Spawns copies of the boss around it; the boss itself may move to any of their places. Its enemies lose track of it.
class Skill_AktaiosMirage : public Skill_SpawnPet {
    GAME_CLASS(Skill_AktaiosMirage)

public:
    Skill_AktaiosMirage() { m_classLabel = "^bAktaios Mirage"; }

    void Load(const LoadTable&) override;
    bool SetAvailability(Character&, bool ignoreMana, bool ignoreCooldown) override;
    void SkillSpawnObject(Character&, const WorldCoords&, unsigned targetId, const std::vector<WorldCoords>& places,
                          const std::vector<unsigned>& ids, unsigned weapon1, unsigned weapon2, unsigned seed) override;

    WorldCoords GetNewCasterCoords(const Character& caster, std::vector<WorldVec3>& places) override;
    void SetCasterCoords(Character&, const WorldCoords&) override;
    float GetExtentsMultiplier() const override { return 2; }
    bool SwapCasterWithPet() const override { return true; }
    void PostPetSpawned(unsigned casterId, const WorldVec3& place, unsigned petId, unsigned skillId) override;

private:
    std::string m_casterHintEffect;  // shown at the boss's new position
};

}  // namespace GAME
