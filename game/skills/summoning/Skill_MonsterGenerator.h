#pragma once

#include <memory>
#include <vector>

#include "game/skills/activated/SkillActivatedBuff.h"

namespace GAME {

class BinaryReader;
class BinaryWriter;
class SkillServicesBase;

// Repeatedly spawns monsters around its owner while the owner lives, up to a limit. A player's monsters become its
// pets. The spawned monsters may be generators too: all living descendants of the first owner count against
// `kActorLimit`.
class Skill_MonsterGenerator : public Skill {
    GAME_CLASS(Skill_MonsterGenerator)

public:
    Skill_MonsterGenerator() { m_classLabel = "^bMonster Skill - Generator"; }

    void UnInstall(Character*) override;
    void Update(Character&, int elapsedMs) override;
    void EndRunningEffects() override { m_isSpawnPending = false; }
    void SkillSpawnObject(Character&, const WorldCoords&, unsigned kind, const std::vector<WorldCoords>& places,
                          const std::vector<unsigned>& ids, unsigned weapon1, unsigned weapon2, unsigned seed) override;

    virtual void PostPetSpawned(unsigned ownerId, const WorldVec3& place, unsigned monsterId, unsigned skillId);
    void SendSpawnPet(Character& owner, SkillServicesBase&, unsigned& monsterId, const WorldCoords& place);

    // Part of the saved state of the owner's level.
    void SaveState(BinaryWriter&) const;
    void RestoreState(BinaryReader&);

private:
    class Descendants;

    Descendants& GetDescendants(const Character& owner);
    void ShareDescendants(const Character&) const;
    void BeginPeriod();
    void Generate(Character& owner, SkillServicesBase&);
    void SpawnMonster(Character& owner, const WorldCoords& place, unsigned id, const std::string& record);

    std::vector<unsigned> m_monsters;
    std::shared_ptr<Descendants> m_descendants;  // of the first owner; null until it first generates
    int m_countdown = 0;                         // ms
    bool m_isSpawnPending = false;               // a spawn command was sent and hasn't run yet
};

// Leaves something where its owner died: a monster, a chest, any actor.
class Skill_OnDeathSpawnActor : public SkillOnDeath {
    GAME_CLASS(Skill_OnDeathSpawnActor)

public:
    Skill_OnDeathSpawnActor() { m_classLabel = "^bSpawn Actor on Death"; }

    void ActivateOnDeathNow(Character&) override;
    void SkillSpawnObject(Character&, const WorldCoords&, unsigned targetId, const std::vector<WorldCoords>& places,
                          const std::vector<unsigned>& ids, unsigned weapon1, unsigned weapon2, unsigned seed) override;

    virtual void SpawnActor(Character& owner, const WorldCoords& place, unsigned id, unsigned seed);
};

}  // namespace GAME
