/*
 * Turns a character's record into fixed values, so that a character needn't look them up by key
 * during play. The constructor fills the fields in the order in which the header declares them and
 * converts units on the way: degrees to radians, seconds to milliseconds, a percentage to a share.
 * Small readers keep two kinds of number within bounds before they are stored. Callers get a
 * profile by const reference, either the one shared for a record or a default one built from an
 * empty table.
 */
#include "game/character/CharacterProfile.h"

#include <algorithm>
#include <numbers>

#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/physics/PhysicsUtil.h"
#include "game/character/CharacterKeys.h"
#include "game/character/CharacterTypes.h"
#include "game/foundation/RecordShare.h"
#include "game/foundation/RecordWords.h"

namespace GAME {

namespace Keys = CharacterKeys;

namespace {

// 360 degrees a second becomes about 6.28 radians a second.
constexpr float kRadiansPerDegree = std::numbers::pi_v<float> / 180;

// A value outside 0 to 2 falls back to 0 and isn't clamped: 3 gives 0, not 2.
int ReadSizeClass(const LoadTable& record) {
    const int sizeClass = record.GetInt(Keys::kSizeClass);
    return sizeClass >= 0 && sizeClass <= 2 ? sizeClass : 0;
}

// The clamp has to come before the cast, because -1 as an unsigned number would be a huge count.
// So -1 gives 0 and 100 gives 64. The default goes through the same limits.
unsigned ReadCount(const LoadTable& record, RecordKey key, int def) {
    constexpr int kMost = 64;
    return static_cast<unsigned>(std::clamp(record.GetInt(key, def), 0, kMost));
}

}  // namespace

// The designated initialisers must stay in the order in which the struct declares its fields, or
// this no longer compiles.
DissolveSettings DissolveSettings::Read(const LoadTable& record) {
    return {.effect = record.GetString("dissolveEffect"),
            .time = record.GetFloat("dissolveTime"),
            .texture = record.GetString("dissolveTexture"),
            .red = record.GetInt("dissolveColorR"),
            .green = record.GetInt("dissolveColorG"),
            .blue = record.GetInt("dissolveColorB")};
}

// gibThreshold is a whole percentage in the record: 25 is stored as 0.25. The words for
// pathGenerationStyle stand in the order of the enum's values, Default 0 and Sheep 1. The override
// of the ragdoll behaviour is read twice, because the number alone doesn't tell whether the record
// named one; overridesRagdollBehavior keeps that.
CharacterProfile::CharacterProfile(const LoadTable& record)
    : gender(
          ReadWord<Character_Gender>(record.GetString("characterGenderProfile"),
                                     {"Unknown", "Male", "Female", "Native", "BodyTypeA", "BodyTypeB", "BodyTypeC"})),
      races(record.GetStringArray(Keys::kRaceNames)),
      sizeClass(ReadSizeClass(record)),
      conversation(record.GetString("conversation")),
      invincible(record.GetBool("invincible")),
      causesAnger(record.GetBool(Keys::kCausesAnger, true)),
      angerMultiplier(record.GetFloat(Keys::kAngerMultiplier, 1)),
      gibThreshold(static_cast<float>(record.GetInt("gibThreshold")) * 0.01f),
      combatManagerRecord(record.GetString("combatManagerRecord")),
      numAttackSlots(ReadCount(record, "numAttackSlots", 4)),
      numDefenseSlots(ReadCount(record, "numDefenseSlots", 4)),
      distressCallGroup(record.GetString(Keys::kDistressCallGroup)),
      distressCall(record.GetBool("distressCall")),
      distressCallWhenDying(record.GetBool("distressCallWhenDying")),
      distressCallRange(record.GetFloat("distressCallRange", 15)),
      distressCallPauseMs(SecondsToMs(record.GetFloat("distressCallTime"))),
      maxDistressCalls(record.GetInt("maxDistressCalls")),
      movementSpeed(record.GetFloat(Keys::kMovementSpeed, 5)),
      walkSpeed(record.GetFloat("walkSpeed", 1)),
      walkDistance(record.GetFloat(Keys::kWalkDistance)),
      walkUsesRun(record.GetBool("walkUsesRun")),
      pathGenerationStyle(ReadWord<PathGenerationStyle>(record.GetString("pathGenerationStyle"), {"Default", "Sheep"})),
      minRotationSpeed(record.GetFloat(Keys::kMinRotationSpeed, 360) * kRadiansPerDegree),
      maxRotationSpeed(record.GetFloat(Keys::kMaxRotationSpeed, 720) * kRadiansPerDegree),
      noRotation(record.GetBool(Keys::kNoRotation)),
      noRotationWhenChatting(record.GetBool(Keys::kNoRotationWhenChatting)),
      alwaysWarps(record.GetBool(Keys::kAlwaysWarps)),
      destroyCorpse(record.GetBool(Keys::kDestroyCorpse)),
      dismissBehavior(record.GetBool(Keys::kDismissBehavior)),
      dissolve(DissolveSettings::Read(record)),
      overridesRagdollBehavior(!record.GetString("overrideRagdollBehavior").empty()),
      ragdollBehavior(PhysicsUtil::GetEffectEnum(record.GetString("overrideRagdollBehavior"))),
      ragdollSpeed(record.GetFloat("overrideRagdollSpeed")),
      deathPool(record.GetString("poolToSpawnOnDeath")),
      deathPoolChance(record.GetFloat("chanceToSpawnOnDeath")),
      deathPoolWaitsForCallback(record.GetBool("waitForCallbackToSpawn")),
      bones(record.GetString(Keys::kBonesName)),
      weaponScale(record.GetFloat("weaponScale")),
      impactSound(record.GetString(Keys::kImpactSound)),
      stunSound(record.GetString("stunSound")),
      criticalHitSound(record.GetString(Keys::kCriticalHitSound)),
      unarmedHitSound(record.GetString(Keys::kUnarmedHitSound)),
      swipeSound(record.GetString("swipeSound")),
      runningSound(record.GetString(Keys::kRunningSound)),
      lowHealthSound(record.GetString(Keys::kLowHealthSound)) {
    // Each of these words is both the key in the record and the event under which the sound is
    // stored. Events without a sound are left out, so the list holds none to five entries and an
    // index in it says nothing about the event.
    for (const char* event : {"sound1", "sound2", "sound3", "sound4", "sound5"}) {
        std::string sound = record.GetString(std::string_view(event));
        if (!sound.empty()) animationSounds.emplace_back(event, std::move(sound));
    }
}

// The reference is const because other characters read the same profile; whatever changes for one
// character must be stored in that character.
const CharacterProfile& CharacterProfile::Get(const LoadTable& record) {
    return GetSharedFromRecord<CharacterProfile>(record);
}

// Built at the first call and kept until the program ends, so the reference may be held for as
// long as a character lives.
const CharacterProfile& CharacterProfile::GetDefault() {
    static const CharacterProfile profile{LoadTable()};
    return profile;
}

}  // namespace GAME
