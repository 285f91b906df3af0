/*
 * Tries out the buffs that a character casts on himself, from plain toggles and timed ones to
 * shields, invulnerability, growth and sickness. A test teaches the hunter a skill made from a few
 * record entries, casts it, moves the clock on and compares his totals with those from before the
 * cast. For a toggled skill a second cast means switching off, so the number of casts in a test
 * matters. Sickness needs a listener, so a small controller class is registered here and made from
 * a record.
 */
#include "game/player/controller/ControllerPlayer.h"
#include "game/skills/buffs/Skill_BuffSelf.h"
#include "game/skills/buffs/Skill_Modifier.h"
#include "tests/skills/buffs/BuffFixture.h"

namespace GAME {
namespace {

using SelfBuffs = BuffFixture;

TEST_F(SelfBuffs, AToggledOnePaysWhenItComesOnAndCoolsDownWhenItEnds) {
    auto& skill = Learn<Skill_BuffSelfToggled>(
        *m_hunter, {{"skillManaCost", 90}, {"skillCooldownTime", 5}, {"characterStrength", 10}});
    const float strength = GetStrength(*m_hunter);
    Cast(*m_hunter, skill);
    // The first cast takes 90 of 100 mana and starts no cooldown. The second one takes nothing,
    // and the five seconds begin there.
    EXPECT_NEAR(m_hunter->GetCurrentMana(), 10, 1);
    EXPECT_EQ(GetStrength(*m_hunter), strength + 10);
    EXPECT_EQ(skill.GetCooldownRemaining(), 0);
    // The 10 mana left wouldn't pay for another cast, but switching off is free, so the skill has
    // to count as enabled after this frame.
    m_world.Frame();
    ASSERT_TRUE(skill.IsSkillEnabled()) << "else nobody could switch it off";
    Cast(*m_hunter, skill);
    EXPECT_NEAR(m_hunter->GetCurrentMana(), 10, 1);
    EXPECT_EQ(GetStrength(*m_hunter), strength);
    // The margin below 5,000 leaves room for the time that the cast itself takes.
    EXPECT_GT(skill.GetCooldownRemaining(), 4000);
}

TEST_F(SelfBuffs, ItsCostAndItsBonusGoByTheLimitsWithoutIt) {
    const Entries record = {{"skillManaCost", 10},
                            {"skillLifePercent", 20},
                            {"characterLifeModifier", 50},
                            {"characterManaLimitReserve", 50}};
    // The life bonus is 20 percent of the old limit and stops at that limit: an unhurt caster
    // stays at 1,000 although 1,500 would now fit, and one with 600 gets 200. Each case has a new
    // caster, so no buff from the case before adds to the limits.
    for (const auto& [damage, life] : {std::pair(0.0f, 1000.0f), {400.0f, 800.0f}}) {
        Character& caster = Place("hunter", 0, 4);
        Hurt(caster, damage, CombatAttributeType::Fire);
        Cast(caster, Learn<Skill_BuffSelfToggled>(caster, record));
        EXPECT_EQ(caster.GetLifeLimit(), 1500);
        EXPECT_EQ(caster.GetCurrentLife(), life);
        EXPECT_EQ(caster.GetCurrentMana(), 50);
    }
}

TEST_F(SelfBuffs, AStateHandedStraightToTheSkillReachesTheTotals) {
    auto& skill = Learn<Skill_BuffSelfToggled>(*m_hunter, {{"characterStrength", 10}});
    // The totals come to rest first, so a change seen later can only come from the state that is
    // handed over without a cast.
    m_world.Frames(3);
    const float strength = GetStrength(*m_hunter);
    for (const bool active : {true, false}) {
        skill.ReceiveActiveUpdate(*m_hunter, {.active = active}, false);
        m_world.Frame();
        EXPECT_EQ(GetStrength(*m_hunter), strength + (active ? 10 : 0));
    }
}

TEST_F(SelfBuffs, WithoutManaItEnds) {
    auto& skill = Learn<Skill_BuffSelfToggled>(*m_hunter, {{"skillActiveManaCost", 60}, {"skillManaCost", 20}});
    Cast(*m_hunter, skill);
    // After the cast 80 mana are left. At 60 a second they last about 1.3 seconds, so the buff
    // outlives the first check and not the second.
    Wait(1000);
    EXPECT_TRUE(skill.GetActiveState().active);
    Wait(1000);
    EXPECT_FALSE(skill.GetActiveState().active);
    // What has come back since then is less than the 20 that a cast costs.
    EXPECT_FALSE(skill.IsSkillEnabled()) << "there is no mana to cast it again";
}

// The modifier's cost is a part of the buff's, which is paid already.
TEST_F(SelfBuffs, ItKeepsItsModifiersWhenLittleManaIsLeft) {
    auto& skill = Learn<Skill_BuffSelfToggled>(*m_hunter, {{"characterStrength", 10}});
    auto& modifier = Learn<Skill_Modifier>(*m_hunter, {{"skillManaCost", 60}, {"characterStrength", 5}});
    skill.AddModifier(modifier.GetObjectId());
    const float strength = GetStrength(*m_hunter);
    Cast(*m_hunter, skill);
    EXPECT_NEAR(m_hunter->GetCurrentMana(), 40, 1);
    // The 40 mana left are less than the modifier's 60. If its cost were checked anew while the
    // buff is on, its 5 strength would drop out in one of these frames.
    for (int i = 0; i < 4; ++i, m_world.Frame()) EXPECT_EQ(GetStrength(*m_hunter), strength + 15);
}

TEST_F(SelfBuffs, ATimedOneEndsByItself) {
    auto& skill = Learn<Skill_BuffSelfDuration>(*m_hunter, {{"skillActiveDuration", 2}, {"skillCooldownTime", 1}});
    Cast(*m_hunter, skill);
    // A timed buff starts its cooldown with the cast, unlike a toggled one, which waits for its
    // end.
    EXPECT_GT(skill.GetCooldownRemaining(), 0);
    EXPECT_EQ(skill.TrackableTotalTime(0), 2000);
    Wait(1900);
    EXPECT_TRUE(skill.GetActiveState().active);
    Wait(200);
    EXPECT_FALSE(skill.GetActiveState().active);
    EXPECT_FALSE(skill.IsTrackable(0));
}

TEST_F(SelfBuffs, WhileItIsOnItAbsorbsWhatItsLevelSays) {
    auto& skill = Learn<Skill_BuffSelfToggled>(*m_hunter, {{"damageAbsorption", {10, 20}}});
    Cast(*m_hunter, skill);
    // The amount is taken off every hit and isn't a pool that wears out: 50 - 10 = 40.
    EXPECT_EQ(Hurt(*m_hunter, 50, CombatAttributeType::Fire), 40);
    skill.IncrementSkillLevel(1);
    // A new level counts at once, without another cast: 50 - 20 = 30.
    EXPECT_EQ(Hurt(*m_hunter, 50, CombatAttributeType::Fire), 30);
    Cast(*m_hunter, skill);
    EXPECT_EQ(Hurt(*m_hunter, 50, CombatAttributeType::Fire), 50);
}

TEST_F(SelfBuffs, AShieldCanBeCastAgainOnceItIsBroken) {
    auto& skill = Learn<Skill_BuffSelfShield>(*m_hunter, {{"damageAbsorption", 100}});
    Cast(*m_hunter, skill);
    m_world.Frame();
    // As long as the shield holds, the skill reports itself as cooling down, which keeps it from
    // being cast again.
    EXPECT_EQ(skill.GetReason(), Skill_UseQuery::CoolingDown);
    const struct {
        float damage, loss;
        int shieldLeft;
    } hits[] = {{30, 0, 70}, {30, 0, 40}, {50, 10, 0}, {5, 5, 0}};
    // The pool goes 100, 70, 40, and the hit of 50 passes 10 on. The last hit shows that an empty
    // shield absorbs nothing, even before the skill has been switched off.
    for (const auto& hit : hits) {
        EXPECT_FLOAT_EQ(Hurt(*m_hunter, hit.damage, CombatAttributeType::Fire), hit.loss);
        EXPECT_EQ(skill.TrackableRemainingTime(0), hit.shieldLeft);
    }
    m_world.Frames(3);
    EXPECT_FALSE(skill.GetActiveState().active);
    EXPECT_TRUE(skill.IsSkillEnabled());
}

TEST_F(SelfBuffs, InvulnerabilityCanBeForSomeRacesOnly) {
    Character& beast = PlaceBeast(0, 2);
    auto& bite = Learn<SkillActivated>(beast, {{"offensiveFireMin", 10}});
    // Tells by the target's loss before and after the bite whether it did any harm.
    const auto isBitten = [&](Character& target) {
        const float before = GetLoss(target);
        bite.ApplyMeleeDamageInherent(beast, {target.GetObjectId()}, beast.GetCoords(), 3);
        return GetLoss(target) > before;
    };
    const struct {
        const char* race;
        bool isBitten;
    } cases[] = {{"", false}, {"beast", false}, {"Undead", true}};
    for (const auto& [race, expected] : cases) {
        Character& hunter = Place("hunter", 1, 1);
        Entries entries = {{"skillActiveDuration", 5}};
        if (*race) entries.emplace_back("racialProfile", race);
        auto& skill = Learn<Skill_BuffSelfInvulnerable>(hunter, entries);
        // The bite has to hurt before the cast. Otherwise a hunter out of its reach would pass for
        // an invulnerable one.
        EXPECT_TRUE(isBitten(hunter));
        Cast(hunter, skill);
        EXPECT_EQ(isBitten(hunter), expected) << race;
    }
}

TEST_F(SelfBuffs, AColossusIsStrongOnceItHasGrown) {
    auto& skill = Learn<Skill_BuffSelfColossus>(
        *m_hunter, {{"skillActiveDuration", 4}, {"actorScaleTime", 2}, {"actorScale", 1.5}, {"characterStrength", 10}});
    const float strength = GetStrength(*m_hunter);
    Cast(*m_hunter, skill);
    // Halfway through the two seconds the scale is halfway between 1 and 1.5, and the strength has
    // to wait for the full size.
    Wait(1000);
    EXPECT_NEAR(m_hunter->GetCurrentScale(), 1.25f, 0.02f);
    EXPECT_EQ(GetStrength(*m_hunter), strength);
    Wait(1100);
    EXPECT_EQ(m_hunter->GetCurrentScale(), 1.5f);
    EXPECT_EQ(GetStrength(*m_hunter), strength + 10);
    // Leaves time for the four seconds of the buff and for two seconds of shrinking.
    Wait(4100);
    EXPECT_EQ(m_hunter->GetCurrentScale(), 1);
    EXPECT_EQ(GetStrength(*m_hunter), strength);
}

TEST_F(SelfBuffs, AColossusWithoutAScaleKeepsItsSize) {
    // The record names neither a scale nor a time to reach it. That has to mean the usual size,
    // not a scale of zero.
    Cast(*m_hunter, Learn<Skill_BuffSelfColossus>(*m_hunter, {{"skillActiveDuration", 4}}));
    Wait(200);
    EXPECT_EQ(m_hunter->GetCurrentScale(), 1);
}

TEST_F(SelfBuffs, WhatIsUnlearnedWhileOnIsOffWhenItIsLearnedAgain) {
    auto& skill = Learn<Skill_BuffSelfToggled>(*m_hunter, {{"characterStrength", 10}});
    const float strength = GetStrength(*m_hunter);
    Cast(*m_hunter, skill);
    // Losing the last level while the buff is on has to clear its active state as well. If that
    // state survived, the cast at the end would switch the buff off instead of on.
    skill.DecrementSkillLevel();
    EXPECT_EQ(skill.GetReason(), Skill_UseQuery::NoLevel);
    skill.IncrementSkillLevel(1);
    m_world.Frames(2);
    EXPECT_EQ(GetStrength(*m_hunter), strength);
    Cast(*m_hunter, skill);
    EXPECT_EQ(GetStrength(*m_hunter), strength + 10) << "the next cast switches it on";
}

TEST_F(SelfBuffs, WhatABuffHasCastEndsWithThatBuff) {
    m_world.Record("glow", {{"Class", "EffectEntity"}});
    m_world.Record("when", {{"triggerType", "CastBuff"}, {"targetType", "Self"}});
    // This buff would last a minute by itself. The one that casts it lasts one second, so the glow
    // can only vanish early because its source has ended.
    const std::string cast =
        MakeRecord<Skill_BuffSelfDuration>({{"skillActiveDuration", 60}, {"skillActivatedAuraName", "glow"}});
    PutOn(*m_hunter, {{"autoCastSkill", cast}, {"autoCastController", "when"}}, 1000);
    m_world.Frames(2);
    // Sets off the "CastBuff" trigger by hand, so that no other buff has to be cast.
    m_hunter->GetSkillManager().GetSkillServices()->CastingBuff(0);
    m_world.Frames(3);
    EXPECT_EQ(m_world.CountObjects("glow"), 1);
    Wait(4000);
    EXPECT_EQ(m_world.CountObjects("glow"), 0);
}

// Counts how often it is stunned.
class TestSickMind : public ControllerPlayer {
    GAME_CLASS(TestSickMind)

public:
    // Takes the place of a real stun: it checks that the half second arrives as milliseconds and
    // leaves the character as he is.
    void StunMe(int ms) override {
        EXPECT_EQ(ms, 500);
        ++stuns;
    }
    int stuns = 0;
};

TEST_F(SelfBuffs, SicknessStunsAPlayerNowAndThen) {
    m_world.Record("mind", {{"Class", "TestSickMind"}});
    auto& mind = m_world.Make<TestSickMind>("mind");
    // The stuns reach the test through the hunter's controller, so he has to get this one before
    // he falls sick.
    m_hunter->SetControllerId(mind.GetObjectId());
    for (const int chance : {0, 100}) {
        auto& skill = Learn<Skill_BuffSelfSick>(
            *m_hunter,
            {{"skillActiveDuration", 2.5}, {"stunChance", chance}, {"stunPeriod", 1}, {"stunDuration", 0.5}});
        Cast(*m_hunter, skill);
        Wait(4000);
        // With a period of one second, 2.5 seconds have room for stuns at 0, 1 and 2 s. The
        // counter isn't reset between the rounds, which works because the round without stuns
        // comes first.
        EXPECT_EQ(mind.stuns, chance == 0 ? 0 : 3);
    }
}

}  // namespace

// Lets the "mind" record name this class as the one to be made.
REGISTER_CLASS(TestSickMind, ControllerPlayer)

}  // namespace GAME
