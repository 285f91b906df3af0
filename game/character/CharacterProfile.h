#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/objects/Name.h"

namespace GAME {

class LoadTable;
enum class Character_Gender : int;

// How a character's paths are generated.
enum class PathGenerationStyle : int { Default = 0, Sheep = 1 };

// How a corpse dissolves.
struct DissolveSettings {
    static DissolveSettings Read(const LoadTable&);

    std::string effect;
    float time = 0;  // seconds
    std::string texture;
    int red = 0, green = 0, blue = 0;
};

// The values that a record gives to all its characters. Characters share the profile and store only what changes.
struct CharacterProfile {
    explicit CharacterProfile(const LoadTable&);
    static const CharacterProfile& Get(const LoadTable&);
    static const CharacterProfile& GetDefault();  // for a character that wasn't loaded

    Character_Gender gender;
    std::vector<std::string> races;
    int sizeClass;  // 0 to 2
    std::string conversation;

    bool invincible;
    bool causesAnger;
    float angerMultiplier;
    float gibThreshold;  // share of the life limit
    std::string combatManagerRecord;
    unsigned numAttackSlots, numDefenseSlots;

    std::string distressCallGroup;
    bool distressCall, distressCallWhenDying;
    float distressCallRange;  // metres
    int distressCallPauseMs;
    int maxDistressCalls;  // 0: no limit

    float movementSpeed;  // metres a second, at a normal run
    float walkSpeed;      // as a share of movementSpeed
    float walkDistance;   // metres
    bool walkUsesRun;
    PathGenerationStyle pathGenerationStyle;
    float minRotationSpeed, maxRotationSpeed;  // radians a second
    bool noRotation, noRotationWhenChatting;
    bool alwaysWarps;

    bool destroyCorpse, dismissBehavior;
    DissolveSettings dissolve;
    bool overridesRagdollBehavior;
    int ragdollBehavior;
    float ragdollSpeed;  // 0: use the attack's speed
    std::string deathPool;
    float deathPoolChance;  // percent
    bool deathPoolWaitsForCallback;
    std::string bones;

    float weaponScale;

    // Record names.
    std::string impactSound, stunSound, criticalHitSound, unarmedHitSound, swipeSound, runningSound, lowHealthSound;
    std::vector<std::pair<Name, std::string>> animationSounds;  // by their event

    bool CanWalk() const { return movementSpeed > 0; }
};

}  // namespace GAME
