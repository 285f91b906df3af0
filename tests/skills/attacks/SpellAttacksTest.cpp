/*
 * Checks spells that act at a point, on one target or in a circle: who is struck, when, and what
 * it costs. The CastAt helpers skip the usual start of a skill and its animation by calling
 * ActivateNow themselves, then step one frame. Slower effects, such as growing rings and falling
 * bolts, are followed with Wait, and the checks between the waits pin down the order of events.
 * Losses add up on the same beasts within a case, so later checks expect running totals. The
 * hunter starts with 100 mana, from which the expected remainders are reckoned.
 */
#include "game/skills/attacks/Skill_AttackRadius.h"
#include "game/skills/attacks/Skill_AttackSpell.h"
#include "game/skills/attacks/Skill_AttackWeapon.h"
#include "tests/skills/buffs/BuffFixture.h"

namespace GAME {
namespace {

class SpellAttacks : public BuffFixture {
protected:
    void CastAt(SkillActivated& skill, unsigned targetId, const WorldVec3& point) {
        // Clearing and then raising the count makes each cast start as the first hit of a new
        // activation, whatever an earlier cast left behind.
        skill.ClearHitIteration();
        skill.IncHitIteration();
        skill.ActivateNow(*m_hunter, Name::noName, targetId, point);
        m_world.Frame();
    }
    void CastAt(SkillActivated& skill, const Character& target) {
        // Both the id and the position are passed on, so a skill that aims at points and one that
        // aims at somebody can be given the same call.
        CastAt(skill, target.GetObjectId(), target.GetCoords());
    }
    // Works for cases laid out along z, as the sideways distance is left out.
    static float GetAhead(const Character& character) { return character.GetCoords().GetRegionPosition().z - kField.z; }
};

TEST_F(SpellAttacks, ASpellStrikesItsTargetWithinReach) {
    const Character &near = PlaceBeast(0, 10), &far = PlaceBeast(3, 40);
    auto& spell = Learn<Skill_AttackSpell>(*m_hunter, {{"offensiveFireMin", 10}, {"skillManaCost", 20}});
    // The far cast comes first and must neither strike nor cost anything: with 20 mana a cast, two
    // payments would leave 60 and not 80.
    CastAt(spell, far);
    CastAt(spell, near);
    EXPECT_FLOAT_EQ(GetLoss(far), 0);
    EXPECT_FLOAT_EQ(GetLoss(near), 10);
    EXPECT_NEAR(m_hunter->GetCurrentMana(), 80, 1);
}

TEST_F(SpellAttacks, AnInherentAttackNeedsNoWeapon) {
    const Character &near = PlaceBeast(0, 0.9f), &far = PlaceBeast(0, 10);
    auto& bite = Learn<Skill_AttackInherent>(*m_hunter, {{"offensivePhysicalMin", 10}});
    CastAt(bite, near);
    CastAt(bite, far);
    EXPECT_GT(GetLoss(near), 0);
    EXPECT_FLOAT_EQ(GetLoss(far), 0);
}

TEST_F(SpellAttacks, CasterAndTargetChangePlaces) {
    const Character &beast = PlaceBeast(0, 10), &far = PlaceBeast(0, 60);
    auto& spell = Learn<Skill_AttackSpellTeleport>(*m_hunter, {{"offensiveFireMin", 10}});
    CastAt(spell, beast);
    EXPECT_NEAR(GetAhead(*m_hunter), 10, 0.1f);
    EXPECT_NEAR(GetAhead(beast), 0, 0.1f);
    EXPECT_FLOAT_EQ(GetLoss(beast), 10);
    // After the swap the hunter stands at 10, so the distance to this beast is 60 - 10 = 50. No
    // cast precedes the call, hence the refusal has to come from TargetResult.
    spell.TargetResult(*m_hunter, {far.GetObjectId()}, {});  // as a lying machine may tell
    EXPECT_NEAR(GetAhead(far), 60, 0.1f);
}

TEST_F(SpellAttacks, TheCasterGoesToThePointOrBesideTheTarget) {
    const Character& beast = PlaceBeast(0, 10);
    // Both modes get the same id and position. "Point" leads onto the spot at 10, while "Target"
    // stops one unit short of the beast, at 9.
    for (const auto& [mode, ahead] : {std::pair{"Point", 10.0f}, {"Target", 9.0f}}) {
        auto& spell = Learn<Skill_AttackSpellTeleportSelf>(*m_hunter, {{"targetingMode", mode}});
        CastAt(spell, beast);
        EXPECT_NEAR(GetAhead(*m_hunter), ahead, 0.2f) << mode;
        // The next mode must start from the same spot, or its distance to the beast would be that
        // of the first one's arrival.
        m_hunter->TeleportToLocation(WorldCoords(m_world.At(kField.x, kField.z)));
        m_world.Frame();
    }
}

TEST_F(SpellAttacks, DebuffsReachOneOrAllAround) {
    // Measured from the first beast, the second is 2 away and the far one 8. A radius of 4 around
    // the first therefore takes in the second alone.
    const Character &first = PlaceBeast(0, 10), &second = PlaceBeast(2, 10), &far = PlaceBeast(0, 18);
    const std::string curse =
        MakeRecord<SkillBuff>({{"skillActiveDuration", 2}, {"characterStrength", -5}, {"Sword", true}});
    CastAt(Learn<Skill_AttackBuff>(*m_hunter, {{"buffSkillName", curse}}), first);
    EXPECT_EQ(CountBuffs(first), 1) << "the sword that it takes is its caster's";
    EXPECT_EQ(CountBuffs(second), 0);

    // The cost stands in the record of the buff and not in that of the skill that lays it.
    const std::string wideCurse =
        MakeRecord<SkillBuff>({{"skillActiveDuration", 2}, {"skillTargetRadius", 4}, {"skillManaCost", 20}});
    auto& wide = Learn<Skill_AttackBuffRadius>(*m_hunter, {{"buffSkillName", wideCurse}});
    CastAt(wide, first);
    // The first beast carries both curses by now, the narrow and the wide one, and the second just
    // the wide one.
    EXPECT_EQ(CountBuffs(first), 2);
    EXPECT_EQ(CountBuffs(second), 1);
    EXPECT_EQ(CountBuffs(far), 0);
    EXPECT_NEAR(m_hunter->GetCurrentMana(), 80, 1) << "it pays once for all";
    // Point blank puts the circle around the caster, although a target is given. The first beast
    // is 10 away and the radius 4, so no count changes, yet the price is due: 80 - 20 = 60.
    CastAt(Learn<Skill_AttackBuffRadius>(*m_hunter, {{"buffSkillName", wideCurse}, {"pointBlank", true}}), first);
    EXPECT_EQ(CountBuffs(second), 1) << "nobody stands around the caster";
    EXPECT_NEAR(m_hunter->GetCurrentMana(), 60, 1) << "which costs the same";
    // The curses last 2 s, so half a second more is enough for both to run out.
    Wait(2500);
    EXPECT_EQ(CountBuffs(first), 0);
}

TEST_F(SpellAttacks, ARingStrikesThoseWhomItPasses) {
    const Character &near = PlaceBeast(0, 3), &far = PlaceBeast(0, 4.5f), &beyond = PlaceBeast(0, 9);
    const Character& touched = PlaceBeast(5.4f, 0);
    // The checks below fit a ring that needs 0.2 s for each unit: it meets the beast at 3 after
    // 0.6 s and the one at 4.5 after 0.9 s, and is done with its radius of 5 after 1 s.
    auto& ring = Learn<Skill_AttackRadius>(*m_hunter, {{"skillTargetRadius", 5},
                                                       {"expansionTime", 0.2},
                                                       {"offensiveFireMin", 10},
                                                       {"skillManaCost", 20},
                                                       {"skillCooldownTime", 0.5}});
    CastAt(ring, 0, {});
    Wait(500);
    EXPECT_FLOAT_EQ(GetLoss(near), 0);
    Wait(200);
    EXPECT_FLOAT_EQ(GetLoss(near), 10);
    EXPECT_FLOAT_EQ(GetLoss(far), 0);
    // By now about 0.7 s have passed and the cooldown of 0.5 s is over, so it is the growing ring
    // that keeps the skill from being available.
    EXPECT_FALSE(ring.SetAvailability(*m_hunter, false, false)) << "it is still under way";
    Wait(500);
    EXPECT_FLOAT_EQ(GetLoss(near), 10);
    EXPECT_FLOAT_EQ(GetLoss(far), 10);
    // The middle of this beast is 5.4 away, outside the radius of 5. That it is struck
    // nevertheless shows that its own width counts.
    EXPECT_FLOAT_EQ(GetLoss(touched), 10);
    EXPECT_FLOAT_EQ(GetLoss(beyond), 0);
    EXPECT_TRUE(ring.SetAvailability(*m_hunter, false, false));
    EXPECT_NEAR(m_hunter->GetCurrentMana(), 80, 1);
}

TEST_F(SpellAttacks, EachRingRunsOutHoweverSoonTheNextFollows) {
    const Character& far = PlaceBeast(0, 4.5f);
    auto& ring = Learn<Skill_AttackRadius>(
        *m_hunter, {{"skillTargetRadius", 5}, {"expansionTime", 0.2}, {"offensiveFireMin", 10}});
    for (int i = 1; i <= 5; ++i) {
        CastAt(ring, 0, {});
        Wait(500);
        // A ring takes about 0.9 s to reach 4.5, but the next cast comes after 0.5 s. At each
        // check the latest ring is still on its way and the ones before it have struck, hence i -
        // 1 blows.
        EXPECT_FLOAT_EQ(GetLoss(far), 10 * (i - 1));
    }
}

TEST_F(SpellAttacks, BoltsStrikeAroundAsTheyLand) {
    m_world.Record("line", {{"Class", "Lightning"}, {"numberOfBolts", 1}, {"timeMin", 0.5}, {"timeMax", 0.5}});
    m_world.Record("sky", {{"Class", "Lightning2"}});
    // The bolts fall at 10 ahead with a radius of 4, so the beast beside that point is 2 away and
    // struck, and the one at 18 is 8 away and spared.
    const Character &near = PlaceBeast(2, 10), &far = PlaceBeast(0, 18);
    const Entries numbers = {{"skillTargetRadius", 4}, {"offensiveFireMin", 10}};
    const auto with = [&](const char* bolt) {
        Entries entries = numbers;
        entries.emplace_back("lightningName", bolt);
        return entries;
    };
    const WorldVec3 place = m_world.At(kField.x, kField.z + 10);
    float loss = 0;
    // The list needs its type spelled out, as pointers to different classes give no common one.
    // The third skill names a record that does not exist, and its blow must land all the same.
    for (SkillActivated* bolt :
         std::initializer_list<SkillActivated*>{&Learn<Skill_AttackRadiusLightning>(*m_hunter, with("line")),
                                                &Learn<Skill_AttackRadiusLightning2>(*m_hunter, with("sky")),
                                                &Learn<Skill_AttackRadiusLightning>(*m_hunter, with("missing"))}) {
        CastAt(*bolt, 0, place);
        Wait(6000);
        // The expectation itself moves the total on by 10, which is sound because the macro
        // evaluates its arguments once.
        EXPECT_FLOAT_EQ(GetLoss(near), loss += 10) << bolt->GetClassLabel();
        EXPECT_TRUE(bolt->SetAvailability(*m_hunter, false, false));
    }
    EXPECT_FLOAT_EQ(GetLoss(far), 0);
}

TEST_F(SpellAttacks, ABoltWithoutALifetimeGoesOnceItHasStruck) {
    // No timeMin or timeMax is given here, so the end of the bolt has to come from the skill. It
    // is there right after the cast and gone 300 ms later, when the beast has its wound.
    m_world.Record("bolt", {{"Class", "Lightning"}, {"numberOfBolts", 1}});
    const Character& beast = PlaceBeast(0, 5);
    Cast(*m_hunter,
         Learn<Skill_AttackRadiusLightning>(*m_hunter, {{"lightningName", "bolt"}, {"offensiveFireMin", 10}}),
         beast.GetObjectId());
    EXPECT_EQ(m_world.CountObjects("bolt"), 1);
    Wait(300);
    EXPECT_GT(GetLoss(beast), 0);
    EXPECT_EQ(m_world.CountObjects("bolt"), 0);
}

}  // namespace
}  // namespace GAME
