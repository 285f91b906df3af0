#pragma once

#include "game/skills/activated/SkillActivatedSpell.h"

namespace GAME {

// Raises walls for a time, in rings around the caster. They are characters of the caster's faction; the machine that
// controls the caster places them, and every machine makes them. A new cast takes the walls of the last one away.
class Skill_DefensiveWall : public SkillActivatedSpell {
    GAME_CLASS(Skill_DefensiveWall)

public:
    Skill_DefensiveWall();

    void PreLoadResources() override;
    void EndRunningEffects() override;  // dismisses the walls
    void Update(Character&, int elapsedMs) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    void SkillSpawnObject(Character&, const WorldCoords& centre, unsigned targetId,
                          const std::vector<WorldCoords>& places, const std::vector<unsigned>& ids, unsigned weapon1,
                          unsigned weapon2, unsigned seed) override;
    void StopSkill(Character&) override;

    virtual void SpawnWall(Character& caster, const WorldCoords& place, unsigned id, unsigned seed);
    virtual void ReleaseWalls(Character& caster);

protected:
    // The caster, or the aimed point with the caster's axes.
    WorldCoords GetCentre(const Character& caster, const WorldVec3& target) const;
    void SendWalls(const WorldCoords& centre, unsigned targetId, const std::vector<WorldCoords>& places);

private:
    std::vector<WorldCoords> FindRings(const WorldCoords& centre) const;

    std::vector<unsigned> m_walls;
    int m_remainingLife = 0;    // ms
    bool m_hasLife = false;     // false: the walls stay until the skill is stopped or recast
    bool m_isReleased = false;  // their removal has been sent
};

// The same around the aimed point.
class Skill_DefensiveGround : public Skill_DefensiveWall {
    GAME_CLASS(Skill_DefensiveGround)

public:
    Skill_DefensiveGround() { m_skillType = Skill_Type::Aimed; }
};

// One row of walls, across or along the direction that the caster faces.
class Skill_DefensiveLine : public Skill_DefensiveWall {
    GAME_CLASS(Skill_DefensiveLine)

public:
    enum class SpawnDirection : int { X = 0, Z = 1 };  // of the row: to the caster's right, or ahead

    void Load(const LoadTable&) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;

    static SpawnDirection ResolveEnum_SpawnDirection(const std::string& name);

private:
    SpawnDirection m_spawnDirection = SpawnDirection::X;
    std::vector<int> m_counts{5};  // per level
    float m_distance = 0;          // metres ahead of the caster or the aimed point
    float m_spacing = 0;           // metres from one to the next
};

}  // namespace GAME
