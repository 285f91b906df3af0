/*
 * Loads skill profiles from small records and reads them back at levels below, inside and beyond
 * their lists of values. The fixture keeps a world alive, because mastery tiers come from its
 * engine record, and owns one profile at a time. Later tests let the profile feed accumulators,
 * answer an event of the world and name the resources to load. In those, the order of calls
 * matters, since accumulators keep what earlier calls have added.
 */
#include <gmock/gmock.h>

#include "game/attributes/ConversionAttribute.h"
#include "game/attributes/RacialBonus.h"
#include "game/attributes/character/CharAttributeAccumulator.h"
#include "game/combat/CombatTypes.h"
#include "game/inventory/EquipmentTypes.h"
#include "game/items/equipment/WeaponTypes.h"
#include "game/skills/SkillAttributes.h"
#include "game/skills/SkillProfile.h"
#include "tests/TestWorld.h"

using namespace GAME;

namespace {

using testing::ElementsAre;
using testing::FloatEq;
using testing::IsEmpty;

class SkillProfiles : public testing::Test {
protected:
    // The last profile stays until the next.
    const SkillProfile& Load(const LoadTable& record) {
        // The assignment destroys the former profile, so a reference from an earlier call must not
        // be used after this.
        m_profile = std::make_unique<SkillProfile>();
        m_profile->LoadProfile(record);
        return *m_profile;
    }

    // Declared before the profile, so it is built first and destroyed last, and no profile
    // outlives its world. Tier 2 looks up level 5 in this list.
    TestWorld m_world{{.gameEngine = {{"skillMasteryTierLevel", {1, 5, 10}}}}};
    std::unique_ptr<SkillProfile> m_profile;
};

TEST_F(SkillProfiles, MissingKeysHaveTheirDefaults) {
    const SkillProfile& profile = Load({});
    // Level 0 is no level at all and 7 is well above what an empty record can fill; the defaults
    // are the same for both.
    for (const unsigned level : {0u, 1u, 7u}) {
        EXPECT_EQ(profile.GetNumberOfProjectiles(level), 1);
        // The default is 45 degrees, given in radians.
        EXPECT_FLOAT_EQ(profile.GetProjectileAngle(level), 0.7853982f);
        EXPECT_EQ(profile.GetSpellAuraDuration(level), 1);
        EXPECT_EQ(profile.GetContagionInterval(level), 1000);
        EXPECT_EQ(profile.GetContagionRadius(level), 2);
        EXPECT_EQ(profile.GetContagionLimit(level), 1);
        EXPECT_EQ(profile.GetContagionMaxSpread(level), 1);
        EXPECT_EQ(profile.GetRadiusEffectName(level), "");
        EXPECT_EQ(profile.GetSkillModifierData(level).manaCost, 0);
    }
    EXPECT_EQ(profile.GetChargeTime(), 1000);
    EXPECT_EQ(profile.GetDisplayNameTag(), "");
    // A profile that has never loaded anything differs from one that has loaded an empty record:
    // its tag reports the state, and its charge time is 0 instead of 1000.
    EXPECT_EQ(SkillProfile().GetDisplayNameTag(), "Invalid Skill Profile");
    EXPECT_EQ(SkillProfile().GetChargeTime(), 0);
}

// Times are written in seconds and read in milliseconds, angles are written in degrees and read in
// radians: 0.5 becomes 500 and 90 becomes 1.5707964. Level 1 reads the first entry of a list.
TEST_F(SkillProfiles, EachLevelReadsItsEntryInTheUnitOfTheGame) {
    const SkillProfile& profile = Load({{"contagionInterval", {0.5, 1.5}},
                                        {"expansionTime", 2.5},
                                        {"skillProjectileAngle", {90, 45}},
                                        {"skillProjectileName", {"spark", "bolt"}},
                                        {"radiusEffectName", {"small", "large"}},
                                        {"actorScaleTime", 1.9999},
                                        {"skillChargeTime", 0.25}});
    struct Case {
        unsigned level;
        int interval;
        float radiusTime, angle;
        const char *projectile, *effect;
    };
    // Level 0 gives the defaults for interval, angle and projectile name and 0 for the radius
    // time, but the last entry, "large", for the radius effect. Level 2 and the greatest possible
    // level give the same results, because an index past the end stops at the last entry.
    for (const Case& c :
         {Case{0, 1000, 0, 0.7853982f, "", "large"}, Case{1, 500, 2500, 1.5707964f, "spark", "small"},
          Case{2, 1500, 2500, 0.7853982f, "bolt", "large"}, Case{~0u, 1500, 2500, 0.7853982f, "bolt", "large"}}) {
        EXPECT_EQ(profile.GetContagionInterval(c.level), c.interval) << c.level;
        EXPECT_EQ(profile.GetRadiusTime(c.level), c.radiusTime) << c.level;
        EXPECT_FLOAT_EQ(profile.GetProjectileAngle(c.level), c.angle) << c.level;
        EXPECT_EQ(profile.GetProjectileName(c.level), c.projectile) << c.level;
        EXPECT_EQ(profile.GetRadiusEffectName(c.level), c.effect) << c.level;
    }
    // 1.9999 seconds are 1999.9 ms, and the fraction is cut off, not rounded.
    EXPECT_EQ(profile.GetActorScaleTime(), 1999);
    EXPECT_EQ(profile.GetChargeTime(), 250);
}

TEST_F(SkillProfiles, LevelsAndWhatTheyNeed) {
    struct Case {
        LoadTable record;
        unsigned max, ultimate, mastery, devotionMax;
    };
    // An ultimate level of 5 below the maximum of 10 is raised to 10, while 12 stays. Tier 9 is
    // past the list of three and takes its last level, 10. Negative numbers count as 0. A single
    // experience value makes no devotion levels, but a list of three makes three.
    for (const Case& c : {Case{{{"skillMaxLevel", 10}, {"skillUltimateLevel", 5}, {"skillTier", 2}}, 10, 10, 5, 0},
                          Case{{{"skillMaxLevel", 10}, {"skillUltimateLevel", 12}, {"skillTier", 9}}, 10, 12, 10, 0},
                          Case{{{"skillMaxLevel", -1}, {"skillTier", -1}, {"skillExperienceLevels", 100}}, 0, 0, 0, 0},
                          Case{{{"skillExperienceLevels", {100, 200, 300}}}, 0, 0, 0, 3}}) {
        const SkillProfile& profile = Load(c.record);
        EXPECT_EQ(profile.GetMaxLevel(), c.max);
        EXPECT_EQ(profile.GetUltimateLevel(), c.ultimate);
        EXPECT_EQ(profile.GetMasteryLevelRequirement(), c.mastery);
        EXPECT_EQ(profile.GetDevotionMaxLevel(), c.devotionMax);
        // Level 2 needs the second entry, 200. Level 0 is treated like the first level, and 9
        // stops at the last entry. Without devotion levels the answer is 0, even though the third
        // record holds a 100.
        EXPECT_EQ(profile.GetRequiredExperience(0), c.devotionMax ? 100 : 0);
        EXPECT_EQ(profile.GetRequiredExperience(2), c.devotionMax ? 200 : 0);
        EXPECT_EQ(profile.GetRequiredExperience(9), c.devotionMax ? 300 : 0);
    }
}

TEST_F(SkillProfiles, ABlockALevelAndNoMoreThanTheRecordFills) {
    // With a maximum of two billion, a block for every level could hardly be allocated. The number
    // of blocks has to follow the longest list in the record, and higher levels share the last
    // block.
    const SkillProfile& profile = Load({{"skillMaxLevel", 2000000000},
                                        {"skillManaCost", {10, 20, 30}},
                                        {"skillTargetNumber", {1, 2}},
                                        {"projectileOverride", "frostbolt"},
                                        {"projectilePiercingChance", {0, 50}}});
    struct Case {
        unsigned level;
        float manaCost;
        int targetNumber;
        float piercing;
    };
    // Level 3 takes 30 from the list of three, while the two shorter lists repeat their last
    // entries, 2 and 50. Level 0 has an empty block, so even the projectile name, which is the
    // same for all learned levels, is missing there.
    for (const Case& c : {Case{0, 0, 0, 0}, Case{1, 10, 1, 0}, Case{3, 30, 2, 50}, Case{1999999999, 30, 2, 50}}) {
        EXPECT_EQ(profile.GetSkillModifierData(c.level).manaCost, c.manaCost) << c.level;
        EXPECT_EQ(profile.GetSkillModifierData(c.level).targetNumber, c.targetNumber) << c.level;
        EXPECT_EQ(profile.GetSkillProjectileModifierData(c.level).piercingChance, c.piercing) << c.level;
        EXPECT_EQ(profile.GetSkillProjectileModifierData(c.level).projectileOverride, c.level ? "frostbolt" : "");
    }
    // A missing skillMaxLevel means a maximum of 0, so there is no block to take the cost of 10.
    EXPECT_EQ(Load({{"skillManaCost", 10}}).GetSkillModifierData(1).manaCost, 0);  // without levels
}

TEST_F(SkillProfiles, WhatASkillAsksOfWeaponsAndDamage) {
    const SkillProfile& any = Load({});
    EXPECT_TRUE(any.IsQualifyingDamage(CombatAttributeType::Fire));
    EXPECT_TRUE(any.IsQualifyingDamage(std::vector{CombatAttributeType::Fire}));
    // An empty list holds nothing that could qualify, so it fails even for a skill that demands
    // nothing.
    EXPECT_FALSE(any.IsQualifyingDamage(std::vector<CombatAttributeType>{}));

    const SkillProfile& profile = Load({{"Staff", true},
                                        {"Sword", true},
                                        {"Axe", false},
                                        {"dualRangedOnly", true},
                                        {"dualRangedOrRanged2hOnly", true},
                                        {"elementalDamageQualifier", true}});
    // The order is not that of the record, which names Staff first. Axe is left out because its
    // key is false; being mentioned is not enough.
    EXPECT_THAT(profile.GetQualifyingWeapons(), ElementsAre(Weapon_Type::Sword, Weapon_Type::Staff));
    EXPECT_EQ(static_cast<int>(profile.GetQualifyingDualWeapons()), 0x44);
    EXPECT_THAT(profile.GetQualifyingDamageTags(), ElementsAre("tagQualifyingDamageElemental"));
    EXPECT_TRUE(profile.IsQualifyingDamage(CombatAttributeType::Lightning));
    EXPECT_FALSE(profile.IsQualifyingDamage(CombatAttributeType::Physical));
    // One fitting entry is enough: Cold is elemental and qualifies the list, although Physical
    // alone is refused.
    EXPECT_TRUE(profile.IsQualifyingDamage({CombatAttributeType::Physical, CombatAttributeType::Cold}));
}

// The form of the value decides, not only its size. A single 0 rules the weapon out, but a list
// that begins with 0 may rise later, so the skill counts as a weapon skill from the start.
TEST_F(SkillProfiles, ASingleZeroPercentUsesNoWeapon) {
    EXPECT_EQ(Load({{"weaponDamagePct", 0}}).GetUseDamageType(), SkillDamageType::Own);
    const SkillProfile& profile = Load({{"weaponDamagePct", {0, 50}}});
    EXPECT_EQ(profile.GetUseDamageType(), SkillDamageType::Weapon);
    EXPECT_EQ(profile.GetWeaponDamagePct(2), 50);
}

TEST_F(SkillProfiles, TargetingModesAreWrittenExactly) {
    using Mode = SkillTargetingMode;
    // The last pair differs from the first only in its small letter and falls back to Default, so
    // names are compared with their case.
    const std::pair<const char*, Mode> cases[] = {
        {"Point", Mode::Point}, {"Object", Mode::Object}, {"Target", Mode::Target}, {"point", Mode::Default}};
    for (const auto& [name, mode] : cases) EXPECT_EQ(Load({{"targetingMode", name}}).GetTargetingMode(), mode) << name;
}

TEST_F(SkillProfiles, AnEntityOfTheWorldBecomesTheSource) {
    const SkillProfile& profile = Load({{"alternateSourceLocation", "Records/Altar.dbr"}});
    // Send delivers at once: the id is read right after the call, with no frame in between. The
    // profile has listened since it was loaded, so it must exist before an entity appears.
    const auto appear = [](unsigned id, const std::string& name) {
        GameEvent_GenericEntityInitialUpdate event;
        event.objectId = id;
        event.objectName = name;
        EventManager::Send(event);
    };
    // Another name leaves the id at 0, which stands for no source yet.
    appear(7, "records/door.dbr");
    EXPECT_EQ(profile.GetAlternateSourceLocationId(), 0u);
    // This name differs from the record in case and in the direction of the slash and must still
    // match, since paths are compared in one common form.
    appear(8, "records\\altar.dbr");
    EXPECT_EQ(profile.GetAlternateSourceLocationId(), 8u);
}

TEST_F(SkillProfiles, ResourcesToReadAheadComeInOrder) {
    std::vector<std::string> names;
    // The names come out in an order of the profile's own: the lightning is first in the record
    // and last in the result. A list gives all its entries, and an empty name is skipped.
    Load({{"lightningName", "flash"},
          {"skillChargeAura", {"weak", "strong"}},
          {"targetFxPakName", "impact"},
          {"skillActivatedAuraName", ""}})
        .GetCacheableResources(names);
    EXPECT_THAT(names, ElementsAre("weak", "strong", "impact", "flash"));
}

TEST_F(SkillProfiles, EveryKindOfAttributeReachesItsSum) {
    const SkillProfile& profile = Load({{"characterLife", {10, 20}},
                                        {"characterManaLimitReserve", 30},
                                        {"characterManaLimitReserveReduction", 5},
                                        {"skillCooldownReduction", 8},
                                        {"offensiveFireMin", 7},
                                        {"offensiveFireModifier", 50},
                                        {"retaliationColdMin", 3},
                                        {"retaliationColdModifier", 25},
                                        {"defensiveFire", 12},
                                        {"conversionInType", "Fire"},
                                        {"conversionOutType", "Cold"},
                                        {"conversionPercentage", 40},
                                        {"racialBonusRace", "Undead"},
                                        {"racialBonusPercentDamage", 60},
                                        {"racialBonusPercentDefense", 15}});
    // At level 2 the list for life gives 20, while the single values serve this level too.
    constexpr unsigned kLevel = 2;

    CharAttributeAccumulator statistics;
    profile.GetCharAttributes(statistics, kLevel);
    EXPECT_EQ(statistics.GetValue(CharAttributeType::Life), 20);
    // The reserve is a penalty and has its own call, so this first sum must not contain it. The
    // next calls add to the same accumulator.
    EXPECT_EQ(statistics.GetValue(CharAttributeType::ManaLimitReserve), 0);
    profile.GetCharAttributesPenalty(statistics, kLevel);
    EXPECT_EQ(statistics.GetValue(CharAttributeType::ManaLimitReserve), 30);
    profile.GetCharAttributesPenaltyReduction(statistics, kLevel);
    EXPECT_EQ(statistics.GetValue(CharAttributeType::ManaLimitReserveReduction), 5);
    SkillAttributeAccumulator skill;
    profile.GetSkillAttributes(skill, kLevel);
    EXPECT_EQ(skill.GetValue(SkillAttributeType::CooldownReduction, true), 8);

    // Only the damage dealt at once is handed back; the part spread over time is dropped.
    const auto getDamage = [](const CombatAttributeAccumulator& attack, CombatAttributeType type) {
        float atOnce = 0, overTime = 0;
        attack.GetTotalDamageType(nullptr, atOnce, overTime, type);
        return atOnce;
    };
    const auto getModifier = [](const CombatAttributeAccumulator& attack, CombatAttributeType type) {
        return attack.GetTotalDamageModifierType(nullptr, type, CombatDamageType::Absolute);
    };
    CombatAttributeAccumulator attack;
    // The factor of 2 turns the 7 of the record into 14. The modifier of 50 percent stays out
    // until its own call, hence the 0 below.
    profile.GetOffensiveDamageAttributes(attack, kLevel, 2);
    EXPECT_EQ(getDamage(attack, CombatAttributeType::Fire), 14);
    EXPECT_EQ(getModifier(attack, CombatAttributeType::Fire), 0);
    profile.GetOffensiveModifierAttributes(attack, kLevel, 1);
    EXPECT_EQ(getModifier(attack, CombatAttributeType::Fire), 50);
    CombatAttributeAccumulator answer;
    profile.GetRetaliationModifierAttributes(answer, kLevel);
    EXPECT_EQ(getDamage(answer, CombatAttributeType::Cold), 0);
    // The modifier is already in the sum and GetRetaliationAttributes adds it again together with
    // the damage. Without clearing, the 25 expected below would be counted twice.
    answer.Clear();
    profile.GetRetaliationAttributes(answer, kLevel);
    EXPECT_EQ(getDamage(answer, CombatAttributeType::Cold), 3);
    EXPECT_EQ(getModifier(answer, CombatAttributeType::Cold), 25);
    profile.GetDefenseAttributes(answer, kLevel);
    EXPECT_EQ(answer.GetTotalDefenseType(CombatAttributeType::Fire), 12);

    ConversionAttributeAccumulator conversions;
    profile.GetConversionAttributes(conversions, kLevel, 1);
    // This one has to stop the test, because the next line reads the first entry and must not do
    // so in an empty list.
    ASSERT_EQ(conversions.GetData().size(), 1u);
    // Conversions are summed as fractions, so 40 percent is 0.4, whereas the racial bonuses below
    // stay in percent.
    EXPECT_FLOAT_EQ(conversions.GetData()[0].total, 0.4f);
    RacialBonus_Damage damage;
    RacialBonus_Defense defense;
    profile.GetRacialBonusDamage({"Undead"}, damage, kLevel, 1);
    profile.GetRacialBonusDefense({"Undead"}, defense, kLevel);
    EXPECT_EQ(damage.percent, 60);
    EXPECT_EQ(defense.percent, 15);
}

}  // namespace
