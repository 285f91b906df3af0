#pragma once

// Keys of the records that describe characters, where no other data names them. Whoever brings data of his own changes
// them here.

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
inline constexpr char kExperiencePoints[] = "experiencePoints";  // what a monster is worth
inline constexpr char kGibEffectName[] = "gibEffectName";
inline constexpr char kBonesName[] = "bonesName";

// The game engine's record.
inline constexpr char kFactionLevelUpEffect[] = "factionLevelUpEffectName";
inline constexpr char kFactionLevelDownEffect[] = "factionLevelDownEffectName";

// The record of its levels.
inline constexpr char kExperienceEquation[] = "experienceEquation";
inline constexpr char kMaxLevel[] = "maxLevel";
inline constexpr char kModifierPointsPerLevel[] = "modifierPointsPerLevel";
inline constexpr char kSkillPointsPerLevel[] = "skillPointsPerLevel";
inline constexpr char kLevelUpEffectName[] = "levelUpEffectName";

// A pack of effects that a character wears.
inline constexpr char kParticleAttachPoints[] = "particleAttachPoints";

}  // namespace GAME::CharacterKeys
