#pragma once

#include <array>
#include <string>

namespace GAME {

class LoadTable;

enum class FleeBehavior : int { Never = 0, OnLowHealth = 1, OnDamage = 2, WhenEnemyIsClose = 3 };
enum class FleeTarget : int { AwayFromEnemy = 0, TowardsAllies = 1, TowardsHome = 2 };
enum class RoamBehavior : int { Never = 0, Roam = 1 };
enum class SkillUseBehavior : int { Never = 0, WhenIdle = 1, WhenEnemyIsSeen = 2, WheneverPossible = 3 };
enum class BuffAllyTargeting : int { Closest = 0, Strongest = 1, Weakest = 2 };
enum class DistressResponseBehavior : int { SameGroup = 0, SameRace = 1, All = 2 };
enum class LeaderBehavior : int { Never = 0, OnPatrol = 1, WhenEnemyIsSeen = 2, OnDamage = 3 };
enum class ChainedSkillBehavior : int { None = 0, UseOnLeader = 1, UseOnSelf = 2, UseOnAllies = 3 };
enum class SkillUseRange : int { Any = 0, Short = 1, Medium = 2, Long = 3 };

// The chances that may change during a fight, so that each controller has a copy of its own.
struct MonsterChances {
    static constexpr int kNumDifficulties = 3;

    unsigned flee, dodge, randomReposition;    // percent
    std::array<float, kNumDifficulties> lead;  // chance to aim ahead of a moving target, 0 to 1
};

// The behaviour settings from a monster controller's record. Controllers of one record share it. Distances are metres,
// chances unsigned percent, anger rates per second.
struct MonsterBehavior {
    explicit MonsterBehavior(const LoadTable&);
    static const MonsterBehavior& Get(const LoadTable&);
    static const MonsterBehavior& GetDefault();  // for a controller that wasn't loaded

    // Sight and anger
    float innerViewDistance, maxYViewDistance;  // the second is the height difference; 0: any
    float angerTolerance, attackedAnger, allyAttackedAnger, projectileAnger;
    float sightAngerRate, innerSightAngerRate, forgiveRate;
    float enemyTooClose;
    unsigned randomAngerChance;
    int randomAngerEvaluationMs;
    bool ignoreSleepingEnemies;
    unsigned ignorePetsChance;  // out of 101
    int ignorePetsIntervalMs;
    float petAngerTransference;  // share of the anger at a pet that its master gets
    int petTargetLevelRange;
    bool petTargetLeastAttacked, petTargetGreatestHealth;

    // Fighting
    int minSwingPauseMs, maxSwingPauseMs;
    int pursuitMs;
    float maxPursuitDistance;  // from home; 0: any
    int dodgeDelayMs;
    float dodgeDistance, minDodgeDistance;
    unsigned repositionChance;
    MonsterChances chances;
    SkillUseBehavior buffSelf, buffAlly, debuffEnemy;
    BuffAllyTargeting buffAllyTargeting;
    unsigned healLeaderHealthPercentage, healAllyHealthPercentage;

    // Fleeing
    FleeBehavior flee;
    FleeTarget fleeTarget;
    unsigned maxFleeCount;
    int fleeMs, fleeDelayMs;
    float fleeDistance;
    bool clearAngerWhenFleeing, resetOriginAfterFleeing;

    // Roaming, patrols, company
    RoamBehavior roam;
    float minRoamDistance, roamDistance, minWanderDistance, wanderDistance;
    int minMsBeforeRoam, maxMsBeforeRoam;
    unsigned chanceToIdleOnPatrol;
    int minPatrolIdleMs, maxPatrolIdleMs;
    LeaderBehavior leader;
    float leaderDistance, teleportToLeaderDistance;
    int maxFollowers;
    unsigned chanceToRespondToDistressCall;
    std::string distressResponseGroup;
    DistressResponseBehavior distressResponse;
    unsigned emoteChance;
    int minEmoteMs, maxEmoteMs;
};

}  // namespace GAME
