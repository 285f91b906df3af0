#pragma once

#include <string>
#include <vector>

namespace GAME {

class LoadTable;
class Skill;
enum class GameTextClass : int;
struct GameTextLine;

// The numbers of a skill at one level: costs, times, targets, projectiles, waves. A skill adds those of its modifier
// skills to its own.
struct SkillProfile_Modifiers {
    float manaCost = 0;
    float activeLifeCost = 0;  // per second
    float activeManaCost = 0;  // per second
    float activeDuration = 0;  // seconds
    float targetInterval = 0;
    float targetRadius = 0;
    float targetAngle = 0;  // degrees
    int targetNumber = 0;
    float cooldownTime = 0;  // seconds
    float speedAcceleration = 0;
    float explosionRadius = 0;
    float projectileLaunchRotation = 0;
    int projectileLaunchNumber = 0;
    float projectileAngle = 0;
    float projectilePiercing = 0;  // percent
    float waveStartWidth = 0;
    float waveEndWidth = 0;
    float waveDistance = 0;

    float costInterval = 0;  // seconds between mana charges, for skills that pay repeatedly; not loaded or summed

    void Load(const LoadTable&, unsigned index);     // entry `index` of each list
    static unsigned CountEntries(const LoadTable&);  // of the longest list
    SkillProfile_Modifiers& operator+=(const SkillProfile_Modifiers&);

    // Writes the lines of a skill's text. `extraLines`, the skill's penalties, come after the costs.
    void CreateText(const Skill& owner, GameTextClass, const std::vector<std::wstring>& extraLines,
                    std::vector<GameTextLine>&) const;
    // Called on the next level's numbers: writes the lines that differ from `current`.
    void CreateNextText(const Skill& owner, GameTextClass, const SkillProfile_Modifiers& current,
                        const std::vector<std::wstring>& extraLines, std::vector<GameTextLine>&) const;
};

// What a skill changes in its projectiles at one level.
struct SkillProfile_ProjectileModifiers {
    std::string projectileOverride;  // a record; empty: the skill's own projectile
    float projectileExplosionRadius = 0;
    std::string fragmentsName;
    int fragmentsLaunchNumberMin = 0;
    int fragmentsLaunchNumberMax = 0;
    float piercingChance = 0;  // percent

    void Load(const LoadTable&, unsigned index);
    static unsigned CountEntries(const LoadTable&);
    // The last non-empty override wins; the fragment name isn't changed.
    SkillProfile_ProjectileModifiers& operator+=(const SkillProfile_ProjectileModifiers&);

    void CreateText(GameTextClass, std::vector<GameTextLine>&) const;
    void CreateNextText(GameTextClass, const SkillProfile_ProjectileModifiers& current,
                        std::vector<GameTextLine>&) const;
};

}  // namespace GAME
