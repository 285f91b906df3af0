#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/geometry/WorldPosition.h"

// Numbered kinds and plain records that skills, their managers, saves and packets share.

namespace GAME {

class BinaryReader;
class BinaryWriter;
class IOStream;

enum class SkillAttributeType : int { CooldownReduction = 1, ManaCostReduction = 2, ProjectileSpeedModifier = 3 };

// What an activated skill is aimed at.
enum class SkillTargetType : int { None = 0, Self = 1, Enemy = 2, Friend = 3, Anybody = 4 };

// How the player uses a skill: it is aimed, needs no target, or acts at once without an action.
enum class Skill_Type : int { Aimed = 0, Untargeted = 1, Instant = 2 };

// Why a skill can't be used.
enum class Skill_UseQuery : int {
    Available = 0,
    CoolingDown = 1,
    NotEnoughMana = 2,
    WrongWeapon = 4,  // or wrong hand state
    NoLevel = 5,      // or disabled
    NothingToActOn = 6,
};

// How the interface tracks an active skill.
enum class TrackType : int { Time = 0, Charges = 1, ChargedFinale = 2, Toggled = 3, Shield = 4 };

// Which of the game's ranges a skill has.
enum class Skill_RangeProfile : int { Melee = 0, Short = 1, Moderate = 2, Long = 3, Maximum = 4, Boss = 5 };

// The purpose for which a manager made a skill. Effect means a devotion skill.
enum class Skill_Operation : int { None = 0, Skill = 1, Passive = 2, Effect = 3 };

// The reference number of a skill that is in none of its manager's lists.
constexpr unsigned kNoSkillReference = ~0u;

// The skills that every character has.
enum class DefaultSkill : int { WeaponAttack = 0, WeaponPoolAttack = 1, Kick = 2, MoveTo = 3, PetAttack = 4 };
constexpr int kNumDefaultSkills = 5;

enum class SkillTargetingMode : int { Default = 0, Point = 1, Object = 2, Target = 3 };

// How a projectile circles its owner. It is passed to the projectile instead of a target id; the skill resolves
// Alternate.
enum class OrbitDirection : unsigned { Clockwise = 0, Counterclockwise = 1, Alternate = 2, Randomize = 3 };

enum class SkillDamageType : int { Own = 0, Weapon = 1 };

// The sounds of a skill's record, in loading order.
enum class SkillSound : int { WarmUp, Swipe, Hit, Activated, Deactivated, Cast, UnCast, Sound1, Sound2 };
constexpr int kNumSkillSounds = 9;

// Bit flags for what an active skill adds to its character.
enum class SkillContribution : int {
    None = 0,
    Statistics = 0x001,
    Penalties = 0x002,                // statistics that the skill takes away
    SkillAttributes = 0x004,          // the skill's own cost, cooldown and projectile-speed attributes
    ModifierSkillAttributes = 0x008,  // the same attributes of its modifier skills
    Damage = 0x010,
    DamageModifiers = 0x020,
    RacialDamage = 0x040,
    Resistances = 0x080,
    Retaliation = 0x100,
    RacialDefense = 0x200,
    Conversion = 0x400,

    Offense = Damage | DamageModifiers | RacialDamage,
    Defense = Resistances | Retaliation | RacialDefense,
    All = 0x7FF,
};
constexpr SkillContribution operator|(SkillContribution a, SkillContribution b) {
    return static_cast<SkillContribution>(static_cast<int>(a) | static_cast<int>(b));
}
constexpr SkillContribution operator&(SkillContribution a, SkillContribution b) {
    return static_cast<SkillContribution>(static_cast<int>(a) & static_cast<int>(b));
}
constexpr SkillContribution operator~(SkillContribution a) {
    return static_cast<SkillContribution>(~static_cast<int>(a));
}

enum class AffinityType : int {};  // numbered by the devotion records

// What a character has learned of a skill. Sent as raw bytes, so the filler is part of the format.
struct SkillState {
    int level = 0;
    bool enabled = false;
    uint8_t filler[3] = {};
    unsigned devotionLevel = 0;
    unsigned devotionExperience = 0;

    void StreamProperties(IOStream*);
    void SaveState(BinaryWriter&) const;
    void RestoreState(BinaryReader&);
};
static_assert(sizeof(SkillState) == 16);

// What a skill is doing. Sent as raw bytes.
struct SkillActiveState {
    int subLevel = 0;  // charges, for the skills that gather them
    bool active = false;
    bool transition = false;
    uint8_t filler[2] = {};

    void StreamProperties(IOStream*);
    void SaveState(BinaryWriter&) const;
    void RestoreState(BinaryReader&);
};
static_assert(sizeof(SkillActiveState) == 8);

// The data that is sent along with a list of targets that were hit.
struct AttackInfo {
    // A bolt strikes without weapons: `weapon1` then holds the target at which it was aimed.
    unsigned GetAimedTargetId() const { return weapon1; }

    WorldCoords origin;  // of the attacker, or of the projectile that hit
    unsigned weapon1 = 0;
    unsigned weapon2 = 0;
    unsigned seed = 0;   // for all random draws of the hits
    bool melee = false;  // auras use it to mark their activation
    bool fumbled = false;
    bool suppressCritEffects = false;  // not sent
    bool followUp = false;             // a follow-up hit, which causes no further ones
    // For a shot of the weapon pool: the skill that has drawn it. Not sent either, but told by PoolOfHitConfigCmd.
    unsigned poolReference = kNoSkillReference;
};

// How to aim at a moving target.
struct TargetLeadingData {
    bool leading = false;
    unsigned shooterId = 0;
    unsigned targetId = 0;
    unsigned weaponId = 0;  // the weapon whose projectile is fired
    unsigned skillId = 0;   // without a weapon: the skill whose projectile is fired
};

// Damage per second as the skill window shows it.
struct SkillAttackInfo {
    float pooledMin1 = 0, pooledMax1 = 0;  // damage of the strikes that lead up to a finale, first hand
    float pooledMin2 = 0, pooledMax2 = 0;
    float min1 = 0, max1 = 0;  // damage of the first hand
    float min2 = 0, max2 = 0;
    float shownMin = 0, shownMax = 0;  // filled in by the skill
    bool dualWield = false;
    float attacksPerSecond = 0;
    float cooldownReduction = 0;  // 0 to 1
};

struct SkillNameAndLevel {
    std::string name;
    unsigned level = 0;
    bool operator==(const SkillNameAndLevel&) const = default;
};

// A buff as it is sent from its caster to its bearer. Level 0 removes the buff.
struct SkillBuffTransfer {
    std::string buffName;
    unsigned level = 0;
    unsigned devotionLevel = 0;
    SkillNameAndLevel modifiers[3];
    int timeToLive = 0;  // ms; 0: unlimited
    unsigned casterId = 0;
    std::string parentSkillName;  // the caster's skill that made it
    bool aura = true;
    unsigned seed = 0;

    bool operator==(const SkillBuffTransfer&) const;  // ignores the seed
};

// A skill in the replica of a character.
struct SkillReplica {
    std::string recordName;
    SkillState state;
    SkillActiveState activeState;
    Skill_Operation operation = Skill_Operation::None;
};

struct SkillBuffReplica {
    SkillReplica buff;
    SkillReplica modifiers[3];  // an empty name: none
    int timeToLive = 0;         // ms
    unsigned casterId = 0;
    bool aura = false;
    std::string parentSkillName;
    unsigned seed = 0;  // for the attacks of a debuff
};

}  // namespace GAME
