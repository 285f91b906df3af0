#pragma once

#include <string>
#include <vector>

#include "engine/core/Random.h"
#include "engine/world/Actor.h"
#include "game/quests/FactionPack.h"

namespace GAME {

// How a projectile was launched. Everybody to whom it reports what it hits gets this with it.
struct ProjectileInfo {
    unsigned skillId = 0;
    unsigned ownerId = 0;      // the character that launched it
    WorldCoords launchCoords;  // it begins along the forward axis
    unsigned sourceId = 0;     // weapons that shot it; some skills put values of their own here
    unsigned alternateSourceId = 0;
    unsigned targetId = 0;
    WorldVec3 targetPoint;
    FactionPack factions;      // the owner's at the launch
    float piercingChance = 0;  // percent
    int duration = 0;          // seconds
    float speedModifier = 0;   // percent
    bool targetFriends = false;
    bool fumbled = false;
    bool areaPulse = false;  // one of the passes of an area that goes on for a time
};

// What one skill has its projectiles do, and to which skill they report it.
struct ProjectileModifierStruct {
    unsigned skillId = 0;
    float explosionRadius = 0;  // metres, 0: none
    std::string fragmentsName;
    int fragmentsMin = 0, fragmentsMax = 0;
    float piercingChance = 0;  // percent
};

// Holds one effect for whoever wears it.
class SpecialFX {
public:
    virtual ~SpecialFX() = default;
    virtual void LoadFX(const std::string& record, Actor* /*owner*/) { m_name = record; }

    const std::string& GetName() const { return m_name; }

private:
    std::string m_name;
};

// Whatever a skill launches. It flies on its own, finds whom it hits and reports them to the skills that take part.
class ProjectileBase : public Actor {
    GAME_CLASS(ProjectileBase)

public:
    using ProjectileModifierStruct = GAME::ProjectileModifierStruct;

    void Load(const LoadTable&) override;

    virtual void LoadInfo(const ProjectileInfo&, unsigned seed);
    virtual void AddProjectileModifier(const ProjectileModifierStruct& modifier) { m_modifiers.push_back(modifier); }
    virtual void ProjectileGo() { SetOwner(m_info.ownerId); }
    virtual void PlaySwipeSound(const WorldVec3&) {}

    const ProjectileInfo& GetInfo() const { return m_info; }
    const std::vector<ProjectileModifierStruct>& GetModifiers() const { return m_modifiers; }
    void SetSkillFlightFx(const std::string& record) { m_skillFlightFx.LoadFX(record, this); }
    const SpecialFX& GetSkillFlightFx() const { return m_skillFlightFx; }
    float GetTotalSpeed() const { return m_velocity * (1 + m_info.speedModifier / 100); }  // metres a second

private:
    ProjectileInfo m_info;
    RandomUniform m_random;
    std::vector<ProjectileModifierStruct> m_modifiers;
    SpecialFX m_skillFlightFx;
    float m_velocity = 0;
};

}  // namespace GAME
