/*
 * Checks the lines that damage and retaliation stores produce for the player, both plain and as
 * changed by a skill and the player. ProcessText works out the changed numbers for a skill and
 * level, and the text methods then show them if asked for modified values, so it has to be called
 * first. A made-up skill and player supply fixed modifiers and conversions, and a test world
 * supplies records and texts.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/objects/RTTI_ClassInfo.h"
#include "game/attributes/ConversionAttribute.h"
#include "game/attributes/damage/DamageAttribute.h"
#include "game/attributes/defense/RetaliationAttributeStore.h"
#include "game/combat/CombatAttributeAccumulator.h"
#include "game/core/GameEngine.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/Player.h"
#include "game/skills/Skill.h"
#include "tests/TestWorld.h"

namespace GAME {

using testing::ElementsAre;
using testing::IsEmpty;
using enum CombatAttributeType;

// Half as much fire again, all of it turned to cold; the same for retaliation, which nothing converts.
class TunedSkill : public Skill {
    GAME_CLASS(TunedSkill)
public:
    // Grows with the level: 50% at level 1 and 100% at level 2, which lets a test tell which level
    // was used.
    void CollectLocalOffensiveModifierAttributes(CombatAttributeAccumulator& sum, unsigned level) const override {
        sum.AddDamageModifier(std::make_unique<CombatAttributeAbsDamageMod>(Fire, 50.0f * level));
    }
    void CollectLocalRetaliationModifierAttributes(CombatAttributeAccumulator& sum, unsigned level) const override {
        CollectLocalOffensiveModifierAttributes(sum, level);
    }
    void CollectLocalConversionAttributes(ConversionAttributeAccumulator& conversions, bool) const override {
        // The full conversion comes in two parts, so their float sum has to count as everything
        // even if rounding leaves it slightly off 1.
        conversions.AddAttribute(Fire, Cold, 60 * 0.01f);  // by the skill
        conversions.AddAttribute(Fire, Cold, 40 * 0.01f);  // by its modifier
        // Only half, so lightning keeps its own name in the text.
        conversions.AddAttribute(Lightning, Cold, 0.5f);
        conversions.AddAttribute(Poison, Chaos, 1);
    }
};
REGISTER_CLASS(TunedSkill, Skill)

// Doubles all poison.
class Poisoner : public Player {
    GAME_CLASS(Poisoner)
public:
    // Damage at once and damage over time take separate modifiers, so both are added.
    void ContributeMiscOffensiveModifierAttributes(CombatAttributeAccumulator& sum) const override {
        sum.AddDamageModifier(std::make_unique<CombatAttributeAbsDamageMod>(Poison, 100.0f));
        sum.AddDamageModifier(std::make_unique<CombatAttributeDurDamageMod>(Poison, 100.0f, 0.0f));
    }
};
REGISTER_CLASS(Poisoner, Player)

constexpr DamageRow kFire = DamageRow::Absolute(Fire, "fire", "DamageFire");
// The second string is the stem of the record keys, the third the tag of the text that is shown.
constexpr DamageRow kPoison = DamageRow::Absolute(Poison, "poison", "DamagePoison");
constexpr DamageRow kPoisoning = DamageRow::OverTime(Poison, "poisoning", "DamagePoisoning");
constexpr DamageRow kLightning = DamageRow::Absolute(Lightning, "lightning", "DamageLightning");

class DamageAttributeStoreTextTest : public testing::Test {
protected:
    DamageAttributeStoreTextTest() {
        // Members are set up before this body runs, so the world and the player already exist
        // here.
        gGameEngine->GetPlayerManagerClient()->SetMainPlayer(m_player.GetObjectId());
        m_world.Text("DamageSingleFormat", L"%d");
        m_world.Text("DamageRangeFormat", L"%d-%d");
        m_world.Text("DamageFire", L"%s fire");
        // No row above uses this tag; it is needed when fire is shown as converted. The same goes
        // for chaos, which poison turns into.
        m_world.Text("DamageCold", L"%s cold");
        m_world.Text("DamageLightning", L"%s lightning");
        m_world.Text("DamageChaos", L"%s chaos");
        // Has no placeholder, unlike the texts for damage at once: the number is put in front and
        // the time behind.
        m_world.Text("DamagePoisoning", L" poisoning");
        m_world.Text("DamageSingleFormatTime", L" in %ds");
        m_world.Text("RetaliationFire", L"%s fire back");
        m_world.Text("tagIndent", L"- ");
        m_world.Text("tagChanceOf", L"%d%% ");
        m_world.Text("GlobalPercentChanceOfAllTag", L"%d%% of all:");
        m_world.Text("GlobalChanceOfOneTag", L"one of:");
    }

    template <class Store>
    static std::vector<std::wstring> Describe(const Store& store, bool modified) {
        std::vector<std::wstring> first, second;
        store.CreateText(first, second, 1, false, modified);
        // Everything tested here belongs in the second list, so a line in the first one is an
        // error.
        EXPECT_THAT(first, IsEmpty());
        return second;
    }

    // Has to stay ahead of the player and the skill, which are made from its records while the
    // members are initialised in this order.
    TestWorld m_world{{.records = {{"player", {{"Class", "Poisoner"}}}, {"skill", {{"Class", "TunedSkill"}}}}}};
    Player& m_player = m_world.Spawn<Player>("player");
    const unsigned m_skillId = m_world.Make<TunedSkill>("skill").GetObjectId();
};

TEST_F(DamageAttributeStoreTextTest, AGroupStandsBelowItsChance) {
    RetaliationAttributeStore_Skill all, one;
    const std::vector<LoadTable::Entry> record{{"retaliationFireMin", {1, 2}},
                                               {"retaliationFireChance", 30},
                                               {"retaliationFireGlobal", true},
                                               {"retaliationGlobalChance", {40, 100}}};
    all.Load(LoadTable(record), 0);
    // The fire's own chance of 30 isn't shown here, only the 40 of the group.
    EXPECT_THAT(Describe(all, false), ElementsAre(L"40% of all:", L"- 1 fire back"));

    std::vector<LoadTable::Entry> exclusive = record;
    exclusive.emplace_back("retaliationFireXOR", true);
    one.Load(LoadTable(exclusive), 0);
    std::vector<std::wstring> first, second;
    one.CreateNextText(first, second, 1, 2, false);
    // At level 2 the chance of the group is 100, so the heading gives no percentage.
    EXPECT_THAT(second, ElementsAre(L"one of:", L"- 2 fire back"));
    second.clear();
    // Level 3 has no entries of its own and equals level 2, so there is nothing new to tell.
    one.CreateNextText(first, second, 2, 3, false);
    EXPECT_THAT(second, IsEmpty());
}

TEST_F(DamageAttributeStoreTextTest, ShowsWhatTheSkillMakesOfItsDamage) {
    DamageAttributeStore store;
    const LoadTable record{{"fireMin", 3}, {"fireMax", 5}, {"lightningMin", 7}};
    for (const DamageRow* row : {&kFire, &kLightning}) {
        auto attribute = std::make_unique<DamageAttributeAbsBonusElemental>(*row);
        attribute->LoadFromTable(record);
        store.AddAttribute(std::move(attribute));
    }
    store.ProcessText(0, 1, 0);  // no skill
    EXPECT_THAT(Describe(store, true), ElementsAre(L"3-5 fire", L"7 lightning"));
    store.ProcessText(m_skillId, 1, 0);
    // With 50% more, 3 to 5 becomes 4.5 to 7.5, shown rounded as 5 to 8. All of the fire is
    // converted, so it is named cold; the lightning is converted only by half and stays as it is.
    EXPECT_THAT(Describe(store, true), ElementsAre(L"5-8 cold", L"7 lightning"));
    EXPECT_THAT(Describe(store, false), ElementsAre(L"3-5 fire", L"7 lightning"));
}

// Poisoning can't become chaos, so the player's knowledge of poisons acts on it.
TEST_F(DamageAttributeStoreTextTest, DamageOverTimeIsShownAsConvertedOnlyIfItCanBe) {
    DamageAttributeStore store;
    const LoadTable record{{"poisonMin", 7}, {"poisoningMin", 7}, {"poisoningDurationMin", 2}};
    auto atOnce = std::make_unique<DamageAttributeAbsBonusElemental>(kPoison);
    auto overTime = std::make_unique<DamageAttributeDurBonusElemental>(kPoisoning);
    ASSERT_TRUE(atOnce->LoadFromTable(record) && overTime->LoadFromTable(record));
    store.AddAttribute(std::move(atOnce));
    store.AddAttribute(std::move(overTime));
    store.ProcessText(m_skillId, 1, 0);
    // The poison becomes chaos, so the player's bonus for poison passes it by and it stays 7. The
    // poisoning keeps its type: 7 a second for 2 seconds is 14, doubled to 28.
    EXPECT_THAT(Describe(store, true), ElementsAre(L"7 chaos", L"28 poisoning in 2s"));
}

TEST_F(DamageAttributeStoreTextTest, ShowsHowThePlayerWouldStrikeBack) {
    RetaliationAttributeStore_Skill store;
    store.Load({{"retaliationFireMin", {10, 20}}, {"retaliationColdModifier", 5}}, 0);
    store.ProcessText(m_skillId, 1, 0);
    // The skill's 50% at level 1 turns 10 into 15. Only the first line is compared, as the cold
    // modifier is described as well.
    EXPECT_EQ(Describe(store, true)[0], L"15 fire back");

    // A third argument other than 0 prepares the text for that next level instead.
    store.ProcessText(m_skillId, 1, 2);
    EXPECT_EQ(Describe(store, true)[0], L"10 fire back") << "the numbers of this level are gone";
    std::vector<std::wstring> first, second;
    store.CreateNextText(first, second, 1, 2, true);
    // Level 2 has a base of 20, and the skill adds 100% there, which makes 40.
    EXPECT_THAT(second, ElementsAre(L"40 fire back"));
}

TEST_F(DamageAttributeStoreTextTest, NoOffensiveModifierActsOnRetaliation) {
    RetaliationAttributeStore_Skill retaliation;
    retaliation.Load({{"retaliationFireMin", 10}}, 0);
    // Calls go through the base class on purpose of the check: the retaliation rules have to hold
    // here too. Offensive modifiers on top would give 20 instead of 15.
    const DamageAttributeStore& store = retaliation;
    store.ProcessText(m_skillId, 1, 0);
    EXPECT_THAT(Describe(store, true), ElementsAre(L"15 fire back")) << "not converted to cold";
}

}  // namespace GAME
