#pragma once

#include "game/skills/secondaries/SkillSecondary.h"

namespace GAME {

// Surrounds the caster with pets when its primary skill activates. They get the same ids on every machine.
class SkillSecondary_PetSpawn : public SkillSecondary {
    GAME_CLASS(SkillSecondary_PetSpawn)

public:
    SkillSecondary_PetSpawn() { m_classLabel = "^bSecondary Skill - Pet Spawn"; }

    void PreLoadResources() override { PreLoadPet(); }
    void PrimaryActivateNow(Character&, unsigned targetId, const std::vector<unsigned>& targets,
                            const WorldVec3&) override;
    void SkillSpawnObject(Character&, const WorldCoords&, unsigned targetId, const std::vector<WorldCoords>& places,
                          const std::vector<unsigned>& ids, unsigned weapon1, unsigned weapon2, unsigned seed) override;

    void SpawnPet(Character& caster, const WorldCoords& place, unsigned petId);
};

}  // namespace GAME
