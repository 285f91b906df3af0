/*
 * Turns a monster controller's record into a MonsterBehavior whose fields all have a value,
 * whatever the record leaves out. The small readers at the top handle the keys that need more than
 * a plain lookup: words that become enum values, percentages, and a time with a lower limit. The
 * constructor runs through them once and keeps no tie to the record afterwards. Controllers with a
 * record come in through Get, which hands out a shared object, and those without one use
 * GetDefault, which builds its object from an empty record and then changes some values.
 */
#include "game/monsters/MonsterBehavior.h"

#include <initializer_list>
#include <vector>

#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "game/foundation/RecordShare.h"
#include "game/foundation/RecordWords.h"

namespace GAME {

namespace {

// An absent key and an unknown word are different cases. Without the key the monster never uses
// the buff, while WhenEnemyIsSeen is the fallback handed to ReadWord for a key that is there. The
// test for the key therefore has to come first.
SkillUseBehavior ReadBuffBehavior(const LoadTable& record, RecordKey key) {
    if (!record.HasKey(key)) return SkillUseBehavior::Never;
    // The words stand in the order of the enum's values, so that place 0 is Never and place 3 is
    // WheneverPossible. A new word must keep the two in step.
    return ReadWord(record, key, {"NeverUseSkill", "WhenIdle", "WhenEnemyIsSeen", "WheneverPossible"},
                    SkillUseBehavior::WhenEnemyIsSeen);
}

// Records say "NeverUseDebuff" where the other two keys have "NeverUseSkill".
SkillUseBehavior ReadDebuffBehavior(const LoadTable& record) {
    constexpr RecordKey kKey = "DebuffEnemyBehavior";
    // This word isn't in the list below, so it is caught first. That list also ends at
    // WhenEnemyIsSeen: "WheneverPossible" belongs to the buffs alone.
    if (record.GetString(kKey) == "NeverUseDebuff") return SkillUseBehavior::Never;
    return ReadWord<SkillUseBehavior>(record, kKey, {"NeverUseSkill", "WhenIdle", "WhenEnemyIsSeen"});
}

unsigned ReadChance(const LoadTable& record, RecordKey key, int def = 0) {
    return static_cast<unsigned>(record.GetInt(key, def));
}

// A shorter pursuit would end before it has begun.
int ReadPursuitTime(const LoadTable& record) {
    constexpr int kLeast = 1000, kUsual = 8000;
    // Too short a time becomes the usual one and isn't just raised to the limit: 999 gives 8000,
    // but 1000 stays 1000. A record without the key starts from 10000, not from 8000.
    const int time = BoundMs(record.GetInt("PursuitTime", 10000));
    return time < kLeast ? kUsual : time;
}

std::array<float, MonsterChances::kNumDifficulties> ReadLeadChance(const LoadTable& record) {
    std::array<float, MonsterChances::kNumDifficulties> chances{};
    for (unsigned i = 0; i < chances.size(); ++i) {
        // The record holds one whole percentage for each difficulty, read by index: 25 becomes
        // 0.25, and a missing entry counts as 0.
        chances[i] = static_cast<float>(record.GetInt("LeadChance", i, 0)) * 0.01f;
    }
    return chances;
}

}  // namespace

// Members are initialized in the order of their declaration in the struct, and this list follows
// it. No initializer reads another member, so each value depends on the record alone. The swing
// pauses are read in seconds and converted, while the other times are read as milliseconds.
// petAngerTransference goes from percent to a share, so 50 becomes 0.5.
MonsterBehavior::MonsterBehavior(const LoadTable& record)
    : innerViewDistance(record.GetFloat("InnerViewDistance", 5)),
      maxYViewDistance(record.GetFloat("MaxYViewDistance")),
      angerTolerance(record.GetFloat("AngerTolerance", 10)),
      attackedAnger(record.GetFloat("AttackedAnger", 100)),
      allyAttackedAnger(record.GetFloat("AllyAttackedAnger", 40)),
      projectileAnger(record.GetFloat("ProjectileAnger", 20)),
      sightAngerRate(record.GetFloat("SightAngerRate", 20)),
      innerSightAngerRate(record.GetFloat("InnerSightAngerRate", 20)),
      forgiveRate(record.GetFloat("ForgiveRate", 50)),
      enemyTooClose(record.GetFloat("enemyTooClose", 5)),
      randomAngerChance(ReadChance(record, "RandomAngerChance")),
      randomAngerEvaluationMs(BoundMs(record.GetInt("RandomAngerEvaluationTime", 3000))),
      ignoreSleepingEnemies(record.GetBool("ignoreSleepingEnemies")),
      ignorePetsChance(ReadChance(record, "ignorePetsChance")),
      ignorePetsIntervalMs(BoundMs(record.GetInt("ignorePetsInterval", 5000))),
      petAngerTransference(static_cast<float>(record.GetInt("petAngerTransference")) * 0.01f),
      petTargetLevelRange(record.GetInt("petTargetLevelRange", 1000)),
      petTargetLeastAttacked(record.GetBool("petTargetLeastAttacked")),
      petTargetGreatestHealth(record.GetBool("petTargetGreatestHealth")),

      minSwingPauseMs(SecondsToMs(record.GetFloat("minSwingPause"))),
      maxSwingPauseMs(SecondsToMs(record.GetFloat("maxSwingPause"))),
      pursuitMs(ReadPursuitTime(record)),
      maxPursuitDistance(record.GetFloat("MaxPursuitDistance")),
      dodgeDelayMs(BoundMs(record.GetInt("DodgeDelay", 5000))),
      dodgeDistance(record.GetFloat("DodgeDistance", 4)),
      minDodgeDistance(record.GetFloat("MinDodgeDistance")),
      repositionChance(ReadChance(record, "RepositionChance")),
      chances{.flee = ReadChance(record, "FleeChance", 100),
              .dodge = ReadChance(record, "DodgeChance"),
              .randomReposition = ReadChance(record, "randomRepositionChance"),
              .lead = ReadLeadChance(record)},
      buffSelf(ReadBuffBehavior(record, "BuffSelfBehavior")),
      buffAlly(ReadBuffBehavior(record, "BuffAllyBehavior")),
      debuffEnemy(ReadDebuffBehavior(record)),
      buffAllyTargeting(
          ReadWord<BuffAllyTargeting>(record, "BuffAllyTargeting", {"BuffClosest", "BuffStrongest", "BuffWeakest"})),
      healLeaderHealthPercentage(ReadChance(record, "healLeaderHealthPercentage")),
      healAllyHealthPercentage(ReadChance(record, "healAllyHealthPercentage")),

      flee(ReadWord<FleeBehavior>(record, "FleeBehavior",
                                  {"NeverFlee", "FleeOnLowHealth", "FleeOnDamage", "FleeWhenEnemyClose"})),
      fleeTarget(ReadWord<FleeTarget>(record, "FleeTarget", {"AwayFromEnemy", "TowardsAllies", "TowardsHome"})),
      maxFleeCount(ReadChance(record, "maxFleeCount", 3)),
      fleeMs(BoundMs(record.GetInt("FleeTime", 3000))),
      fleeDelayMs(BoundMs(record.GetInt("FleeDelay", 2000))),
      fleeDistance(record.GetFloat("fleeDistance", 5)),
      clearAngerWhenFleeing(record.GetBool("ClearAngerWhenFleeing")),
      resetOriginAfterFleeing(record.GetBool("ResetOriginAfterFleeing")),

      roam(ReadWord<RoamBehavior>(record, "RoamBehavior", {"NeverRoam", "Roam"})),
      minRoamDistance(record.GetFloat("MinRoamDistance", 2)),
      roamDistance(record.GetFloat("RoamDistance", 10)),
      minWanderDistance(record.GetFloat("MinWanderDistance", 2)),
      wanderDistance(record.GetFloat("WanderDistance", 5)),
      minMsBeforeRoam(BoundMs(record.GetInt("MinTimeBeforeRoam", 3000))),
      maxMsBeforeRoam(BoundMs(record.GetInt("MaxTimeBeforeRoam", 10000))),
      chanceToIdleOnPatrol(ReadChance(record, "ChanceToIdleOnPatrol", 20)),
      minPatrolIdleMs(BoundMs(record.GetInt("MinPatrolIdleTime", 2000))),
      maxPatrolIdleMs(BoundMs(record.GetInt("MaxPatrolIdleTime", 5000))),
      leader(ReadWord<LeaderBehavior>(record, "LeaderBehavior",
                                      {"NeverLead", "LeadOnPatrol", "LeadWhenEnemyIsSeen", "LeadOnDamage"})),
      leaderDistance(record.GetFloat("LeaderDistance", 5)),
      teleportToLeaderDistance(record.GetFloat("TeleportToLeaderDistance", 20)),
      maxFollowers(record.GetInt("MaxFollowers", 4)),
      chanceToRespondToDistressCall(ReadChance(record, "ChanceToRespondToDistressCall", 100)),
      distressResponseGroup(record.GetString("DistressResponseGroup")),
      distressResponse(ReadWord(record.GetString("DistressResponseBehavior"),
                                {"RespondToSameGroup", "RespondToSameRace"}, DistressResponseBehavior::All)),
      emoteChance(ReadChance(record, "randomEmoteChance", 100)),
      minEmoteMs(BoundMs(record.GetInt("randomEmoteMinTime", 5000))),
      maxEmoteMs(BoundMs(record.GetInt("randomEmoteMaxTime", 10000))) {}

const MonsterBehavior& MonsterBehavior::Get(const LoadTable& record) {
    return GetSharedFromRecord<MonsterBehavior>(record);
}

// The defaults differ in a few values from those of an empty record.
const MonsterBehavior& MonsterBehavior::GetDefault() {
    // The lambda lets the object be changed while it is built and const afterwards. It runs once,
    // at the first call, and later calls return the same object.
    static const MonsterBehavior behavior = [] {
        // The temporary table may go at the end of this statement, since the constructor copies
        // what it reads.
        MonsterBehavior unloaded{LoadTable()};
        unloaded.innerSightAngerRate = 50;
        unloaded.enemyTooClose = 0;
        // Sets a limit, where 0 would let the pursuit go any distance.
        unloaded.maxPursuitDistance = 20;
        unloaded.dodgeDelayMs = 0;
        unloaded.minDodgeDistance = 2;
        // An empty record has neither key, so ReadBuffBehavior has given Never for both.
        // debuffEnemy keeps what the constructor gave it.
        unloaded.buffSelf = unloaded.buffAlly = SkillUseBehavior::WhenEnemyIsSeen;
        unloaded.minWanderDistance = 5;
        unloaded.leaderDistance = 2;
        unloaded.teleportToLeaderDistance = 15;
        return unloaded;
    }();
    return behavior;
}

}  // namespace GAME
