#pragma once

#include <string>

#include "engine/world/Actor.h"
#include "game/skills/launchers/Skill_AttackProjectileAreaEffect.h"
#include "game/skills/summoning/Skill_SpawnPet.h"

namespace GAME {

// Where the light of Ra strikes. Level designers place them; nobody else sees them.
class LightOfRaMarker : public Actor {
    GAME_CLASS(LightOfRaMarker)

public:
    LightOfRaMarker();
};

// An area effect at every marker that is near.
class Skill_AktaiosLightOfRa : public Skill_AttackProjectileAreaEffect {
    GAME_CLASS(Skill_AktaiosLightOfRa)

public:
    Skill_AktaiosLightOfRa() { m_classLabel = "^bAktaios Light Of Ra"; }

    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
};

// Copies of the boss appear around him, who may stand in any of the places. His enemies lose track of him.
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
    std::string m_casterHintEffect;  // where he stands afterwards
};

}  // namespace GAME
