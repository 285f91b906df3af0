/*
 * Checks weapon pools, skills that draw a strike for a swing and add something of their own, such
 * as charges, a finale, scaled damage or conversion. The fixture teaches a fighter one strike of 5
 * fire damage, so the sum of a swing tells what the pool added. Swing starts the pool and then
 * sends the hit event of the animation by hand, which makes the moment of the blow exact. What a
 * strike borrows from its pool, and the texts and figures shown to the player, are checked by
 * direct calls.
 */
#include "engine/data/Text.h"
#include "game/foundation/GameText.h"
#include "game/skills/attacks/Skill_WPAttack.h"
#include "game/skills/attacks/Skill_WeaponPool.h"
#include "game/skills/buffs/Skill_Passive.h"
#include "game/skills/secondaries/SkillSecondary_AttackRadius.h"
#include "tests/skills/buffs/BuffFixture.h"

namespace GAME {
namespace {

// A fighter in front of a beast, whose swings run from the start of the skill to the wound.
class WeaponPools : public BuffFixture {
protected:
    // Fighter and beast are placed 20 to the side, one unit apart. The clip names the hit event,
    // and its record must exist before the fighter that refers to it is placed.
    WeaponPools() {
        m_world.Record("clips/swing.anm",
                       {{"length", 30}, {"callbackNames", {"RightHandHit"}}, {"callbackFrames", {10}}});
        m_world.Record("fighter", {{"Class", "Monster"},
                                   {"characterLife", 1000},
                                   {"characterMana", 100},
                                   {"myFaction", "survivors"},
                                   {"factionBeasts", -100},
                                   {"actorRadius", 0.5},
                                   {"unarmedAttackAnimation1", "clips/swing.anm"}});
        m_fighter = &Place("fighter", 20, 0);
        m_beast = &PlaceBeast(20, 1);
        Learn<Skill_WPAttack_BasicAttack>(*m_fighter, {{"skillChanceWeight", 100}, {"offensiveFireMin", 5}});
    }

    // Returns what it costs the beast.
    float Swing(const Skill& pool) {
        const float before = m_beast->GetCurrentLife();
        // StartSkill and the animation callback know a skill by its reference number within its
        // owner, not by its object id.
        const unsigned reference = m_fighter->GetSkillManager().GetSkillReferenceNumber(pool.GetObjectId());
        const unsigned beast = m_beast->GetObjectId();
        EXPECT_TRUE(m_fighter->StartSkill(reference, beast, m_beast->GetCoords(), 1, {}));
        // The wound hangs on this event. The frames that follow are few, far less than the charge
        // times of most cases, so two calls in a row count as too soon for a second charge.
        m_fighter->HandleSkillAnimationCallback("RightHandHit", reference, beast, m_beast->GetCoords());
        m_world.Frames(3);
        return before - m_beast->GetCurrentLife();
    }

    Character* m_fighter;
    Character* m_beast;
};

TEST_F(WeaponPools, ChargesComeWithHitsAndAreLostOneByOne) {
    // The durations belong to the charges: with one charge the count lasts 3 s, with two it lasts
    // 2 s before it drops to one.
    auto& pool = Learn<Skill_WeaponPool_ChargedLinear>(
        *m_fighter, {{"skillChargeLevel", 2}, {"skillChargeDuration", {3, 2}}, {"skillChargeTime", 0.5f}});
    const auto getCharges = [&] { return pool.TrackableRemainingTime(0); };
    Swing(pool);
    EXPECT_EQ(getCharges(), 1);
    Swing(pool);
    EXPECT_EQ(getCharges(), 1) << "too soon";
    // The second round is at the limit and adds nothing, but it starts the 2 s anew. Otherwise the
    // charge won 600 ms earlier would be gone at the check after another 1800 ms.
    for (int i = 0; i < 2; ++i) {
        Wait(600);
        Swing(pool);
        EXPECT_EQ(getCharges(), 2) << "never more";
    }
    Wait(1800);
    EXPECT_EQ(getCharges(), 2);
    // This makes 2.2 s since the last hit, so the second charge has gone after 2 s. The first then
    // has its own 3 s and ends at about 5 s: it is still there at 4.8 s and gone at 5.4 s.
    Wait(400);
    EXPECT_EQ(getCharges(), 1);
    Wait(2600);
    EXPECT_EQ(getCharges(), 1);
    Wait(600);
    EXPECT_FALSE(pool.IsTrackable(0));
}

TEST_F(WeaponPools, TheFinaleSpendsAllCharges) {
    auto& pool = Learn<Skill_WeaponPool_ChargedFinale>(*m_fighter, {{"skillChargeLevel", 2},
                                                                    {"skillChargeDuration", 10},
                                                                    {"skillChargeTime", 0.1f},
                                                                    {"skillManaCost", 10},
                                                                    {"offensiveFireMin", 50}});
    // Two swings fill the two charges, the third is the finale with its 50 in place of the
    // strike's 5, and the fourth is a common one again.
    for (const float damage : {5, 5, 50, 5}) {
        EXPECT_NEAR(Swing(pool), damage, 1);
        Wait(200);
    }
    EXPECT_EQ(pool.TrackableRemainingTime(0), 1) << "counted anew";
    // Four swings at 10 mana each leave 100 - 40 = 60.
    EXPECT_NEAR(m_fighter->GetCurrentMana(), 60, 2) << "each charge and the finale once";
}

// With a sword in each hand, one swing hits twice.
TEST_F(WeaponPools, AWholeSwingIsTheFinaleOrNoneOfIt) {
    const auto& pool = Learn<Skill_WeaponPool_ChargedFinale>(
        *m_fighter,
        {{"skillChargeLevel", 3}, {"skillChargeDuration", 10}, {"skillChargeTime", 0.1f}, {"offensiveFireMin", 50}});
    const unsigned beast = m_beast->GetObjectId();
    // Two hits of 5 make 10, and each adds a charge. The third charge comes with the first hit of
    // the second swing, yet the other hand still deals 5: the choice is made for the whole swing.
    // The third swing then deals 50 with both hands.
    for (const float damage : {10, 10, 100, 10, 10, 100}) {
        const float before = m_beast->GetCurrentLife();
        EXPECT_TRUE(m_fighter->StartSkill(pool.GetReferenceNumber(), beast, m_beast->GetCoords(), 1, {}));
        for (const char* event : {"RightHandHit", "LeftHandHit"}) {
            m_fighter->HandleSkillAnimationCallback(event, pool.GetReferenceNumber(), beast, m_beast->GetCoords());
            // The pause is longer than the charge time of 0.1 s, so the hit of the other hand can
            // count as well.
            Wait(200);
        }
        EXPECT_NEAR(before - m_beast->GetCurrentLife(), damage, 1);
    }
}

TEST_F(WeaponPools, ChargesScaleTheDamageOfThePool) {
    auto& pool = Learn<Skill_WeaponPool_ChargedScaling>(*m_fighter, {{"skillChargeLevel", 2},
                                                                     {"skillChargeDuration", 10},
                                                                     {"skillChargeTime", 0.1f},
                                                                     {"skillChargeMultipliers", {110, 150}},
                                                                     {"offensiveFireMin", 100}});
    // A charge counts for the very blow that brings it: the first deals 5 + 100 * 1.1 = 115 and
    // the second 5 + 100 * 1.5 = 155. The 5 of the strike is left unscaled, as 105 * 1.5 would be
    // 157.5. The third swing stays at the last multiplier.
    for (const float damage : {115, 155, 155}) {
        EXPECT_NEAR(Swing(pool), damage, 1);
        Wait(200);
    }
}

// After the first blow his mana is spent, or the pool cools down.
TEST_F(WeaponPools, WhatABlowCostsTakesNoChargesAway) {
    const struct {
        LoadTable::Entry cost;
        // For the case with the mana cost there is no second swing, since 100 - 60 = 40 cannot pay
        // for one.
        int chargesAfterTwoSwings;
    } cases[] = {{{"skillCooldownTime", 1}, 2}, {{"skillManaCost", 60}, 0}};
    for (const auto& [cost, charges] : cases) {
        auto& pool = Learn<Skill_WeaponPool_ChargedScaling>(
            *m_fighter, {cost, {"skillChargeLevel", 2}, {"skillChargeDuration", 10}, {"offensiveFireMin", 100}});
        const float before = m_beast->GetCurrentLife();
        const unsigned beast = m_beast->GetObjectId();
        EXPECT_TRUE(m_fighter->StartSkill(pool.GetReferenceNumber(), beast, m_beast->GetCoords(), 1, {}));
        for (const char* event : {"RightHandHit", "LeftHandHit"}) {
            m_fighter->HandleSkillAnimationCallback(event, pool.GetReferenceNumber(), beast, m_beast->GetCoords());
            Wait(200);
        }
        // The cost is met at the first hit, but the second hand still belongs to the same swing
        // and must deal its full 5 + 100.
        EXPECT_NEAR(before - m_beast->GetCurrentLife(), 2 * 105, 1);
        Wait(1000);
        // The cooldown of 1 s is over by now, so that pool swings again. The other one is out of
        // reach for lack of mana, and its count is expected at 0 although the charges would last
        // 10 s.
        if (pool.IsSkillEnabled()) Swing(pool);
        EXPECT_EQ(pool.TrackableRemainingTime(0), charges);
    }
}

TEST_F(WeaponPools, WhatIsDrawnBorrowsFromAPoolThatLends) {
    auto& strike = Learn<Skill_WPAttack_BasicAttack>(*m_fighter, {{"weaponDamagePct", 80}, {"skillManaCost", 3}});
    auto& lender = Learn<Skill_WeaponPool_BasicAttack>(*m_fighter, {{"weaponDamagePct", 150}, {"skillManaCost", 10}});
    auto& plain = Learn<Skill_WeaponPool_BasicAttack>(*m_fighter, {});
    auto& finale = Learn<Skill_WeaponPool_ChargedFinale>(*m_fighter, {{"weaponDamagePct", 150}, {"skillManaCost", 10}});
    const struct {
        Skill* parent;
        // The lender turns 80 percent into 80 * 150 / 100 = 120 and the cost into 3 + 10 = 13. A
        // plain pool has nothing to lend, and the finale keeps its own values to itself.
        float weaponDamage, manaCost;
    } cases[] = {{nullptr, 80, 3}, {&lender, 120, 13}, {&plain, 80, 3}, {&finale, 80, 3}};
    for (const auto& [parent, weaponDamage, manaCost] : cases) {
        strike.SetParentSkillId(parent ? parent->GetObjectId() : 0);
        float percent = 0;
        strike.CollectLocalWeaponDamage(percent, false);
        EXPECT_FLOAT_EQ(percent, weaponDamage);
        EXPECT_FLOAT_EQ(strike.GetManaCost(), manaCost);
        strike.ClearHitIteration();
        strike.IncHitIteration();
        // Without a parent the strike's own calls leave the count at 0. With one, the count is
        // that of the parent, and clearing it first keeps the result at 1.
        EXPECT_EQ(strike.GetHitIteration(), parent ? 1 : 0) << "counted by the parent";
    }
}

TEST_F(WeaponPools, TheTextOfAStrikeLeavesOutWhatThePoolCostsThatDrewIt) {
    m_world.Text("SkillCostFormat", L"%.0f %s");
    m_world.Text("ManaCost", L"mana");
    auto& strike = Learn<Skill_WPAttack_BasicAttack>(*m_fighter, {{"skillManaCost", 3}});
    const auto& pool = Learn<Skill_WeaponPool_BasicAttack>(*m_fighter, {{"skillManaCost", 10}});
    // With this parent the strike would cost 13 to use, but its text names its own 3.
    strike.SetParentSkillId(pool.GetObjectId());
    std::vector<GameTextLine> lines;
    strike.CreateUIModifierText({}, lines, {});
    ASSERT_EQ(lines.size(), 1u);
    EXPECT_EQ(ToUtf8(lines.front().text), "3 mana");
}

TEST_F(WeaponPools, TheRacialBonusOfAPoolCountsOnce) {
    const Entries record{{"skillChargeLevel", 1},
                         {"skillChargeDuration", 10},
                         {"racialBonusRace", "Beast"},
                         {"racialBonusAbsoluteDamage", 7}};
    const SkillActivatedWeaponPool* const pools[] = {&Learn<Skill_WeaponPool_BasicAttack>(*m_fighter, record),
                                                     &Learn<Skill_WeaponPool_ChargedScaling>(*m_fighter, record)};
    // The bonus of 7 stands in the record of the pool. If pool and strike both applied it, the
    // swing would come to 19 and not 12.
    for (const SkillActivatedWeaponPool* pool : pools) EXPECT_NEAR(Swing(*pool), 5 + 7, 0.01f);
}

TEST_F(WeaponPools, WhatFollowsFromThePoolFollowsItsStrikes) {
    auto& pool = Learn<Skill_WeaponPool_BasicAttack>(*m_fighter, {});
    auto& wave = Learn<SkillSecondary_AttackRadius>(*m_fighter, {{"skillTargetRadius", 3}, {"offensiveColdMin", 7}});
    // The wave is tied to the pool and not to the strike that is drawn, and still has to go off
    // when that strike lands.
    pool.AddSecondarySkill(wave.GetObjectId());
    // This beast is 2 away from the one struck, inside the radius of 3. It takes the 7 of the wave
    // without the 5 of the blow.
    const Character& beside = PlaceBeast(22, 1);
    Swing(pool);
    Wait(500);
    EXPECT_NEAR(GetLoss(*m_beast), 5 + 7, 0.01f);
    EXPECT_NEAR(GetLoss(beside), 7, 0.01f);
}

TEST_F(WeaponPools, APoolConvertsWhatItsStrikesDeal) {
    Learn<Skill_Passive>(*m_beast, {{"defensiveCold", 100}});
    const auto& pool = Learn<Skill_WeaponPool_BasicAttack>(
        *m_fighter, {{"conversionInType", "Fire"}, {"conversionOutType", "Cold"}, {"conversionPercentage", 60}});
    // Of the 5 fire damage 60 percent, or 3, turn into cold, which the beast resists in full. The
    // other 2 come through.
    EXPECT_NEAR(Swing(pool), 2, 0.01f);
}

TEST_F(WeaponPools, TheDefaultOneNeedsNothing) {
    // The cost is ten times the mana the fighter has, and the pool must be available all the same.
    auto& pool = Learn<Skill_WeaponPool_Default>(*m_fighter, {{"skillManaCost", 1000}});
    EXPECT_TRUE(pool.SetAvailability(*m_fighter, false, false));
}

TEST_F(WeaponPools, TheFinaleCountsForAThirdOfTheDamagePerSecond) {
    const auto& pool = Learn<Skill_WeaponPool_ChargedFinale>(*m_fighter, {});
    const struct {
        bool dualWield;
        float dps, shownMin, shownMax;
    } cases[] = {{false, 80, 60, 120}, {true, 77, 75, 150}};
    // With one weapon two common swings and a finale average (15 + 15 + 90) / 3 = 40, which at 2
    // attacks a second gives 80.
    for (const auto& [dualWield, dps, shownMin, shownMax] : cases) {
        // CalculateDPS also writes the shown range into this structure, so each case fills a new
        // one.
        SkillAttackInfo info{.pooledMin1 = 10,
                             .pooledMax1 = 20,
                             .pooledMin2 = 16,
                             .pooledMax2 = 32,
                             .min1 = 60,
                             .max1 = 120,
                             .min2 = 40,
                             .max2 = 80,
                             .dualWield = dualWield,
                             .attacksPerSecond = 2};
        EXPECT_EQ(pool.CalculateDPS(info), dps);
        EXPECT_EQ(info.shownMin, shownMin);
        EXPECT_EQ(info.shownMax, shownMax);
    }
}

TEST_F(WeaponPools, WhoCannotSwingAtAllIsLockedOutAsAtTheUsualSpeed) {
    auto& pool = Learn<Skill_WeaponPool_ChargedLinear>(
        *m_fighter, {{"skillChargeLevel", 2}, {"skillChargeDuration", 10}, {"skillChargeTime", 0.5f}});
    DurationDamageManager& effects = m_fighter->GetCombatManager().GetDurationDamageMgr();
    // A slowdown by the full 100 brings the attack speed to 0 for 0.2 s. The rest of the case
    // means nothing unless that worked, hence the ASSERT below.
    effects.AddFixedDamage(CombatAttributeType::AttackSpeed, 100, 0.2f, 0, 0);
    effects.EndAttack();
    m_world.Frames(2);
    ASSERT_EQ(m_fighter->GetAttackSpeed(), 0);
    // The charge is won while the speed is 0. If the lockout were stretched by that speed, it
    // would have no end and the swing 600 ms later would add nothing; at the usual 0.5 s it makes
    // the second charge.
    pool.IncrementCharge(*m_fighter);
    Wait(600);
    Swing(pool);
    EXPECT_EQ(pool.TrackableRemainingTime(0), 2);
}

}  // namespace
}  // namespace GAME
