#pragma once

// Keys of the records that describe characters, where no other data names them. Change them here to match a game's own
// data.

namespace GAME::CharacterKeys {

// The character's own record.
inline constexpr char kRaceNames[] = "raceNames";
inline constexpr char kCausesAnger[] = "causesAnger";
inline constexpr char kAngerMultiplier[] = "angerMultiplier";
inline constexpr char kDistressCallGroup[] = "distressCallGroup";
inline constexpr char kSizeClass[] = "sizeClass";
inline constexpr char kMovementSpeed[] = "movementSpeed";        // metres a second
inline constexpr char kWalkDistance[] = "walkDistance";          // metres
inline constexpr char kMinRotationSpeed[] = "minRotationSpeed";  // degrees a second
inline constexpr char kMaxRotationSpeed[] = "maxRotationSpeed";
inline constexpr char kNoRotation[] = "noRotation";
inline constexpr char kAlwaysWarps[] = "alwaysWarps";
inline constexpr char kNoRotationWhenChatting[] = "noRotationWhenChatting";
inline constexpr char kDestroyCorpse[] = "destroyCorpse";
inline constexpr char kDismissBehavior[] = "dismissBehavior";
inline constexpr char kImpactSound[] = "impactSound";
inline constexpr char kCriticalHitSound[] = "criticalHitSound";
inline constexpr char kUnarmedHitSound[] = "attackSound";
inline constexpr char kRunningSound[] = "runningSound";
inline constexpr char kLowHealthSound[] = "lowHealthSound";
inline constexpr char kCharacterHooks[] = "characterHooks";
inline constexpr char kAttributeFileName[] = "attributeFileName";
inline constexpr char kAnimationFileName[] = "animationFileName";
inline constexpr char kLevelEquation[] = "levelEquation";
inline constexpr char kExperiencePoints[] = "experiencePoints";  // for killing the monster
inline constexpr char kGibEffectName[] = "gibEffectName";
inline constexpr char kBonesName[] = "bonesName";

// The game engine's record.
inline constexpr char kFactionLevelUpEffect[] = "factionLevelUpEffectName";
inline constexpr char kFactionLevelDownEffect[] = "factionLevelDownEffectName";

// The character's level record.
inline constexpr char kExperienceEquation[] = "experienceEquation";
inline constexpr char kMaxLevel[] = "maxLevel";
inline constexpr char kModifierPointsPerLevel[] = "modifierPointsPerLevel";
inline constexpr char kSkillPointsPerLevel[] = "skillPointsPerLevel";
inline constexpr char kLevelUpEffectName[] = "levelUpEffectName";

// The record of a character's effect pack.
inline constexpr char kParticleAttachPoints[] = "particleAttachPoints";

}  // namespace GAME::CharacterKeys
