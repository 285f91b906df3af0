#pragma once

// The keys of a skill's record that a profile only stores and returns. Each row gives a key's type, member, getter and
// name; `SkillProfile` generates its members, getters and loading from these rows.

// clang-format off

// One value or a whole list. Missing keys leave 0, false or nothing.
#define SKILL_PROFILE_VALUES(VALUE) \
    VALUE(std::string,              m_upBitmapName,                    GetUpBitmapName,                    "skillUpBitmapName")               \
    VALUE(std::string,              m_downBitmapName,                  GetDownBitmapName,                  "skillDownBitmapName")             \
    VALUE(std::vector<std::string>, m_connectorsOn,                    GetConnectorsOn,                    "skillConnectionOn")               \
    VALUE(std::vector<std::string>, m_connectorsOff,                   GetConnectorsOff,                   "skillConnectionOff")              \
    VALUE(bool,                     m_petDisplayable,                  GetPetDisplayable,                  "isPetDisplayable")                \
    VALUE(bool,                     m_petBonusScaling,                 GetPetBonusScaling,                 "isPetBonusScaling")               \
    VALUE(bool,                     m_qualifyingNoWeapons,             GetQualifyingNoWeapons,             "unarmedOnly")                     \
    VALUE(Name,                     m_specialAnimationName,            GetSpecialAnimationName,            "skillSpecialAnimationName")       \
    VALUE(bool,                     m_projectileTargetGroundOnly,      GetProjectileTargetGroundOnly,      "skillProjectileTargetGroundOnly") \
    VALUE(std::string,              m_radiusMagicName,                 GetRadiusMagicName,                 "radiusMagicName")                 \
    VALUE(float,                    m_actorScale,                      GetActorScale,                      "actorScale")                      \
    VALUE(std::string,              m_warmUpSoundName,                 GetWarmUpSoundName,                 "skillWarmUpSound")                \
    VALUE(std::string,              m_swipeSoundName,                  GetSwipeSoundName,                  "skillSwipeSound")                 \
    VALUE(std::string,              m_hitSoundName,                    GetHitSoundName,                    "skillHitSound")                   \
    VALUE(std::string,              m_activateSoundName,               GetActivateSoundName,               "skillActivatedSound")             \
    VALUE(std::string,              m_deactivateSoundName,             GetDeactivateSoundName,             "skillDeactivatedSound")           \
    VALUE(std::string,              m_castSoundName,                   GetCastSoundName,                   "skillCastSound")                  \
    VALUE(std::string,              m_unCastSoundName,                 GetUnCastSoundName,                 "skillUnCastSound")                \
    VALUE(std::string,              m_skillSound1Name,                 GetSkillSound1Name,                 "skillSound1")                     \
    VALUE(std::string,              m_skillSound2Name,                 GetSkillSound2Name,                 "skillSound2")                     \
    VALUE(std::string,              m_activeAuraName,                  GetActiveAuraName,                  "skillActivatedAuraName")          \
    VALUE(std::string,              m_castAuraName,                    GetCastAuraName,                    "skillCastAuraName")               \
    VALUE(std::string,              m_spellAuraName,                   GetSpellAuraName,                   "skillSpellAura")                  \
    VALUE(std::string,              m_particleEffectName1,             GetParticleEffectName1,             "particleEffectName1")             \
    VALUE(std::string,              m_particleEffectAttachPoint1,      GetParticleEffectAttachPoint1,      "particleEffectAttachPoint1")      \
    VALUE(std::string,              m_particleEffectName2,             GetParticleEffectName2,             "particleEffectName2")             \
    VALUE(std::string,              m_particleEffectAttachPoint2,      GetParticleEffectAttachPoint2,      "particleEffectAttachPoint2")      \
    VALUE(std::string,              m_particleEffectName3,             GetParticleEffectName3,             "particleEffectName3")             \
    VALUE(std::string,              m_particleEffectAttachPoint3,      GetParticleEffectAttachPoint3,      "particleEffectAttachPoint3")      \
    VALUE(std::string,              m_warmUpEffectName,                GetWarmUpEffectName,                "warmUpEffectName")                \
    VALUE(std::string,              m_warmUpEffectAttachPoint,         GetWarmUpEffectAttachPoint,         "warmUpEffectAttachPoint")         \
    VALUE(std::string,              m_propName1,                       GetPropName1,                       "propName1")                       \
    VALUE(std::string,              m_propName2,                       GetPropName2,                       "propName2")                       \
    VALUE(std::string,              m_puppetName,                      GetPuppetName,                      "puppetName")                      \
    VALUE(std::vector<float>,       m_chargeMultipliers,               GetChargeMultipliers,               "skillChargeMultipliers")          \
    VALUE(bool,                     m_allowsWarmUp,                    AllowsWarmUp,                       "skillAllowsWarmUp")               \
    VALUE(std::string,              m_bonusEffectName,                 GetBonusEffectName,                 "skillBonusEffectName")            \
    VALUE(float,                    m_spawnObjectsSpacingAngle,        GetSpawnObjectsSpacingAngle,        "spawnObjectsSpacingAngle")        \
    VALUE(float,                    m_spawnObjectsDistanceInnerCircle, GetSpawnObjectsDistanceInnerCircle, "spawnObjectsDistanceInnerCircle") \
    VALUE(float,                    m_spawnObjectsDistanceIncrement,   GetSpawnObjectsDistanceIncrement,   "spawnObjectsDistanceIncrement")   \
    VALUE(std::string,              m_lightningName,                   GetLightningName,                   "lightningName")                   \
    VALUE(std::string,              m_ragDollEffect,                   GetRagDollEffect,                   "ragDollEffect")                   \
    VALUE(std::string,              m_ragDollDirection,                GetRagDollDirection,                "ragDollDirection")                \
    VALUE(std::string,              m_ragDollPush,                     GetRagDollPush,                     "ragDollPush")                     \
    VALUE(std::string,              m_ragDollElevation,                GetRagDollElevation,                "ragDollElevation")                \
    VALUE(std::vector<std::string>, m_racialProfile,                   GetRacialProfile,                   "racialProfile")                   \
    VALUE(bool,                     m_notDispelable,                   GetNotDispelSetting,                "notDispelable")                   \
    VALUE(bool,                     m_exclusiveSkill,                  IsExclusiveSkill,                   "exclusiveSkill")

// A string per level; empty for level 0.
#define SKILL_PROFILE_NAMES(NAME) \
    NAME(m_projectileNames,         GetProjectileName,         "skillProjectileName")    \
    NAME(m_weaponEnchantments,      GetWeaponEnchantment,      "weaponEnchantment")      \
    NAME(m_chargeAuraNames,         GetChargeAuraName,         "skillChargeAura")        \
    NAME(m_targetFxPakNames,        GetTargetFxPakName,        "targetFxPakName")        \
    NAME(m_projModImpactFxPakNames, GetProjModImpactFxPakName, "projModImpactFxPakName") \
    NAME(m_warmupFxPakNames,        GetWarmupFxPakName,        "warmupFxPakName")        \
    NAME(m_charFxOtherNames,        GetCharFxOtherName,        "charFxPakOtherNames")    \
    NAME(m_charFxSelfNames,         GetCharFxSelfName,         "charFxPakSelfNames")     \
    NAME(m_endBuffSelfFxPakNames,   GetEndBuffSelfFxPakName,   "endBuffSelfNames")       \
    NAME(m_endBuffOtherFxPakNames,  GetEndBuffOtherFxPakName,  "endBuffOtherNames")      \
    NAME(m_spawnObjects,            GetSpawnObject,            "spawnObjects")

// A number per level, with the default for level 0 and for a missing list. Seconds become milliseconds and degrees
// radians; counts of projectiles and actors are clamped to their limits.
#define SKILL_PROFILE_NUMBERS(NUMBER) \
    NUMBER(int,   m_projectileNumbers,         GetNumberOfProjectiles,       "skillProjectileNumber",         1,          Projectiles) \
    NUMBER(float, m_projectileAngles,          GetProjectileAngle,           "skillProjectileAngle",          0.7853982f, Degrees)     \
    NUMBER(int,   m_projectileHitTimesToLive,  GetProjectileHitTimeToLive,   "skillProjectileHitTimeToLive",  0,          Seconds)     \
    NUMBER(int,   m_projectileMissTimesToLive, GetProjectileMissTimeToLive,  "skillProjectileMissTimeToLive", 0,          Seconds)     \
    NUMBER(float, m_weaponDamagePcts,          GetWeaponDamagePct,           "weaponDamagePct",               0.0f,       Plain)       \
    NUMBER(int,   m_chanceWeights,             GetChanceWeight,              "skillChanceWeight",             0,          Plain)       \
    NUMBER(float, m_lifeMonitorPercents,       GetLifeMonitorPercent,        "lifeMonitorPercent",            0.0f,       Plain)       \
    NUMBER(float, m_radiusTimes,               GetRadiusTime,                "expansionTime",                 0.0f,       Seconds)     \
    NUMBER(float, m_activationChances,         GetActivationChance,          "onHitActivationChance",         0.0f,       Plain)       \
    NUMBER(float, m_spellAuraDurations,        GetSpellAuraDuration,         "skillSpellAuraDuration",        1.0f,       Plain)       \
    NUMBER(int,   m_maxChargeLevels,           GetMaxChargeLevel,            "skillChargeLevel",              0,          Plain)       \
    NUMBER(float, m_chargeDurations,           GetChargeDuration,            "skillChargeDuration",           0.0f,       Seconds)     \
    NUMBER(float, m_lifeBonusAbsolutes,        GetLifeBonusAbsolute,         "skillLifeBonus",                0.0f,       Plain)       \
    NUMBER(float, m_lifeBonusPercentages,      GetLifeBonusPercentage,       "skillLifePercent",              0.0f,       Plain)       \
    NUMBER(float, m_manaBonusAbsolutes,        GetManaBonusAbsolute,         "skillManaBonus",                0.0f,       Plain)       \
    NUMBER(float, m_manaBonusPercentages,      GetManaBonusPercentage,       "skillManaPercent",              0.0f,       Plain)       \
    NUMBER(int,   m_spawnObjectTimesToLive,    GetSpawnObjectTimeToLive,     "spawnObjectsTimeToLive",        0,          Seconds)     \
    NUMBER(int,   m_spawnObjectsRings,         GetSpawnObjectsNumberOfRings, "spawnObjectsNumberOfRings",     0,          Actors)      \
    NUMBER(int,   m_petLimits,                 GetPetLimit,                  "petLimit",                      0,          Actors)      \
    NUMBER(int,   m_petBurstSpawns,            GetPetBurstSpawn,             "petBurstSpawn",                 0,          Actors)      \
    NUMBER(float, m_petPeriods,                GetPetPeriod,                 "petPeriod",                     0.0f,       Plain)       \
    NUMBER(float, m_sparkGaps,                 GetSparkGap,                  "sparkGap",                      0.0f,       Plain)       \
    NUMBER(float, m_sparkChances,              GetSparkChance,               "sparkChance",                   0.0f,       Plain)       \
    NUMBER(int,   m_sparkMaxNumbers,           GetSparkMaxNumber,            "sparkMaxNumber",                0,          Projectiles) \
    NUMBER(float, m_ragDollAmplifications,     GetRagDollAmplification,      "ragDollAmplification",          0.0f,       Plain)       \
    NUMBER(float, m_damageAbsorptions,         GetDamageAbsorption,          "damageAbsorption",              0.0f,       Plain)       \
    NUMBER(float, m_damageAbsorptionPercents,  GetDamageAbsorptionPercent,   "damageAbsorptionPercent",       0.0f,       Plain)       \
    NUMBER(int,   m_skillEnhancements,         GetSkillEnhancement,          "allSkillEnhancement",           0,          Plain)       \
    NUMBER(int,   m_contagionIntervals,        GetContagionInterval,         "contagionInterval",             1000,       Seconds)     \
    NUMBER(float, m_contagionRadii,            GetContagionRadius,           "contagionRadius",               2.0f,       Plain)       \
    NUMBER(int,   m_contagionLimits,           GetContagionLimit,            "contagionLimit",                1,          Plain)       \
    NUMBER(int,   m_contagionMaxSpreads,       GetContagionMaxSpread,        "contagionMaxSpread",            1,          Plain)

// clang-format on
