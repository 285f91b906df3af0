/*
 * Tries out skills that need no cast at the moment they work: some wake when the hunter is bitten,
 * some when his life runs low, and passive ones act from the moment they are learned. The fixture
 * adds a beast whose bite sets them off, followed by one frame in which the effects arrive. The
 * tests then move the clock on and read strength, life, mana or the skill's own state. Their
 * figures rest on a hunter with 1,000 life and 100 mana. The dual wield test stands apart: it asks
 * a bare skill whether the hands suit it.
 */
#include "game/character/CharacterBio.h"
#include "game/items/Bonus.h"
#include "game/skills/buffs/Skill_Modifier.h"
#include "game/skills/buffs/Skill_OnHit.h"
#include "game/skills/buffs/Skill_Passive.h"
#include "game/skills/buffs/Skill_PassiveBuffSelf.h"
#include "tests/skills/SkillFixture.h"
#include "tests/skills/buffs/BuffFixture.h"

namespace GAME {
namespace {

using Type = CombatAttributeType;

// Skills that come on when their character is attacked.
class SelfActingSkills : public BuffFixture {
protected:
    // The beast is a member with an initializer, so it is already placed when this body teaches it
    // the bite.
    SelfActingSkills() { m_bite = &Learn<SkillActivated>(m_beast, {{"offensiveFireMin", 10}}); }

    void Bite() {
        m_bite->ApplyMeleeDamageInherent(m_beast, {m_hunter->GetObjectId()}, m_beast.GetCoords(), 3);
        m_world.Frame();
    }

    Character& m_beast = PlaceBeast(0, 3);
    SkillActivated* m_bite;
};

TEST_F(SelfActingSkills, AHitBringsABuffOnAndItsCooldownFollows) {
    const auto& skill = Learn<Skill_PassiveOnHitBuffSelf>(*m_hunter, {{"onHitActivationChance", 100},
                                                                      {"skillActiveDuration", 1},
                                                                      {"skillCooldownTime", 2},
                                                                      {"characterStrength", 10}});
    const float strength = GetStrength(*m_hunter);
    EXPECT_EQ(GetStrength(*m_hunter), strength);
    Bite();
    EXPECT_EQ(GetStrength(*m_hunter), strength + 10);
    // The second bite falls at about 500 ms. If it renewed the buff, the strength would last until
    // 1,500 ms, but it is gone at 1,100.
    Wait(500);
    Bite();
    Wait(600);
    EXPECT_EQ(GetStrength(*m_hunter), strength) << "a second hit doesn't prolong it";
    Bite();
    EXPECT_FALSE(skill.GetActiveState().active);
    // Long enough for the two seconds of cooldown even if they are counted from the end of the
    // buff.
    Wait(2100);
    Bite();
    EXPECT_TRUE(skill.GetActiveState().active);
}

TEST_F(SelfActingSkills, AShieldComesOnAtHitsThatItWardsOff) {
    const Entries shield = {{"onHitActivationChance", 100}, {"skillActiveDuration", 60}, {"damageAbsorption", 200}};
    Entries coldShield = shield;
    coldShield.emplace_back("coldDamageQualifier", true);
    // The bite does fire damage alone, so a shield that is limited to cold has no reason to wake.
    const auto& unfit = Learn<Skill_PassiveOnHitBuffShield>(*m_hunter, coldShield);
    const auto& fit = Learn<Skill_PassiveOnHitBuffShield>(*m_hunter, shield);
    Bite();
    EXPECT_FALSE(unfit.GetActiveState().active);
    // For a shield, the tracker's remaining "time" is what is left of its pool. The full 200 shows
    // that the bite that woke it took nothing from it.
    EXPECT_EQ(fit.TrackableRemainingTime(0), 200);
    EXPECT_EQ(Hurt(*m_hunter, 150, Type::Fire), 0);
    EXPECT_EQ(fit.TrackableRemainingTime(0), 50);
    // Only 50 of the pool are left, so 100 of the 150 get through.
    EXPECT_EQ(Hurt(*m_hunter, 150, Type::Fire), 100);
    m_world.Frames(3);
    EXPECT_FALSE(fit.GetActiveState().active);
}

TEST_F(SelfActingSkills, ABuffForTheWeakLastsUntilTheyHaveRecovered) {
    const auto& skill =
        Learn<Skill_PassiveOnLifeBuffSelf>(*m_hunter, {{"lifeMonitorPercent", 30}, {"skillActiveDuration", 1}});
    // 400 of 1,000 life remain, which is 40 percent and still above the monitored 30. The next
    // blow leaves 150 and wakes the skill.
    Hurt(*m_hunter, 600, Type::Fire);
    m_world.Frames(3);
    EXPECT_FALSE(skill.GetActiveState().active);
    Hurt(*m_hunter, 250, Type::Fire);
    // Three times the skill's duration passes, yet it stays on, because the life is still below
    // the threshold.
    Wait(3000);
    EXPECT_TRUE(skill.GetActiveState().active);
    Bonus recovery;
    recovery.bonusLifePoints = 500;
    m_hunter->TakeBonus(recovery, false, {});
    // The one second runs from the recovery: the buff is still on after 900 ms and off after
    // 1,200.
    Wait(900);
    EXPECT_TRUE(skill.GetActiveState().active);
    Wait(300);
    EXPECT_FALSE(skill.GetActiveState().active);
}

// --- Armed ones ------------------------------------------------------------------------------------------------------

TEST_F(SelfActingSkills, AnArmedBuffBurstsAndRests) {
    auto& skill = Learn<Skill_OnHitBuffSelf>(*m_hunter, {{"onHitActivationChance", 100},
                                                         {"skillActiveDuration", 1},
                                                         {"skillCooldownTime", 2},
                                                         {"skillManaCost", 20},
                                                         {"characterStrength", 10}});
    const float strength = GetStrength(*m_hunter);
    Bite();
    EXPECT_EQ(GetStrength(*m_hunter), strength) << "it isn't armed";
    Cast(*m_hunter, skill);
    EXPECT_EQ(GetStrength(*m_hunter), strength);
    // Arming is free. The 20 mana are taken when a hit sets the buff off, which leaves about 80.
    // The loose bounds allow for regeneration.
    EXPECT_GT(m_hunter->GetCurrentMana(), 95);
    Bite();
    EXPECT_EQ(GetStrength(*m_hunter), strength + 10);
    EXPECT_LT(m_hunter->GetCurrentMana(), 85);
    // The buff has ended and its cooldown runs, so this bite does nothing. The one about 3,100 ms
    // after the burst comes after one second of buff and two of cooldown.
    Wait(1100);
    Bite();
    EXPECT_EQ(GetStrength(*m_hunter), strength);
    Wait(2000);
    Bite();
    EXPECT_EQ(GetStrength(*m_hunter), strength + 10);
}

TEST_F(SelfActingSkills, CostsAndBonusesGoByTheLimitsWithoutTheBuff) {
    Hurt(*m_hunter, 400, CombatAttributeType::Fire);
    // The states are handed to the skills directly, so that no bite's damage blurs the figures
    // below.
    Learn<Skill_OnHitBuffSelf>(*m_hunter, {{"skillManaCost", 10}, {"characterManaLimitReserve", 50}})
        .ReceiveActiveUpdate(*m_hunter, {.active = true, .transition = true}, /*silent=*/false);
    Learn<Skill_PassiveOnHitBuffSelf>(*m_hunter, {{"skillLifePercent", 20}, {"characterLifeModifier", 50}})
        .ReceiveActiveUpdate(*m_hunter, {.active = true}, /*silent=*/false);
    m_world.Frame();
    // The cost comes first: 100 - 10 = 90, which the reserve then cuts to the new limit of 50. The
    // other order would leave 40.
    EXPECT_EQ(m_hunter->GetCurrentMana(), 50);
    EXPECT_EQ(m_hunter->GetLifeLimit(), 1500);
    // The life percentage restores 20 percent of the old limit: 600 + 200 = 800. Taken from the
    // raised limit of 1,500 it would be 300, and the result 900.
    EXPECT_EQ(m_hunter->GetCurrentLife(), 800);
}

TEST_F(SelfActingSkills, ARingStrikesWhomItReaches) {
    auto& skill = Learn<Skill_OnHitAttackRadius>(
        *m_hunter,
        {{"onHitActivationChance", 100}, {"skillTargetRadius", 12}, {"expansionTime", 0.1}, {"offensiveFireMin", 10}});
    const Character& far = PlaceBeast(0, 10);
    Cast(*m_hunter, skill);
    Bite();
    // The ring is a front that moves outward. If 0.1 s were the time for its whole radius, both
    // beasts would be hurt by now.
    Wait(200);
    EXPECT_EQ(GetLoss(m_beast), 0);
    Wait(200);
    EXPECT_FLOAT_EQ(GetLoss(m_beast), 10);
    EXPECT_EQ(GetLoss(far), 0);
    Wait(700);
    EXPECT_FLOAT_EQ(GetLoss(far), 10);
    // The front has passed the nearer beast long ago, and it was struck just once.
    EXPECT_FLOAT_EQ(GetLoss(m_beast), 10);
}

// --- Passive ones ----------------------------------------------------------------------------------------------------

TEST_F(SelfActingSkills, PassiveSkillsActWhileTheyAreLearned) {
    // Read before learning, because a passive skill raises the total without any cast.
    const float strength = GetStrength(*m_hunter);
    auto& skill = Learn<Skill_Passive>(*m_hunter, {{"characterStrength", 10}});
    Learn<Skill_PassiveShield>(*m_hunter, {{"damageAbsorptionPercent", 50}});
    EXPECT_EQ(GetStrength(*m_hunter), strength + 10);
    EXPECT_FLOAT_EQ(Hurt(*m_hunter, 100, Type::Fire), 50);
    // This takes the only level away, and the bonus goes with it at the next frame.
    skill.DecrementSkillLevel();
    m_world.Frame();
    EXPECT_EQ(GetStrength(*m_hunter), strength);
}

TEST_F(SelfActingSkills, OtherSkillsCanLowerTheManaThatASkillReserves) {
    auto& stance = Learn<Skill_Passive>(*m_hunter, {{"characterManaLimitReserve", 40}});
    const auto getReserve = [&] { return m_hunter->GetBio().GetManaReserve(); };
    EXPECT_EQ(getReserve(), 40);
    Learn<Skill_Passive>(*m_hunter, {{"characterManaLimitReserveReduction", 25}});
    EXPECT_EQ(getReserve(), 30);
    // Reductions add up before they apply: 25 + 50 = 75 percent of 40 leaves 10. One after the
    // other they would leave 15.
    stance.AddModifier(Learn<Skill_Modifier>(*m_hunter, {{"characterManaLimitReserveReduction", 50}}).GetObjectId());
    m_hunter->GetBio().AttributesHaveChanged();
    m_world.Frame();
    EXPECT_EQ(getReserve(), 10);
}

using DualWield = SkillFixture;

TEST_F(DualWield, TwoWeaponsHaveToBeOfTheKindThatTheSkillAllows) {
    using enum EquipManager_HandState;
    // Bare hands are refused even where the record asks for them, since the skill is about two
    // weapons.
    const struct {
        const char* key;
        EquipManager_HandState hands;
        bool isAvailable;
    } cases[] = {{"dualWieldOnly", DualHanded, true},
                 {"dualWieldOnly", DualRanged, false},
                 {"dualRangedOnly", DualRanged, true},
                 {"dualRangedOnly", Unarmed, false},
                 {"unarmedOnly", Unarmed, false}};
    for (const auto& [key, hands, isAvailable] : cases) {
        auto& skill = MakeSkill<Skill_PassiveDualWieldWeapon>(
            {{"Class", "Skill_PassiveDualWieldWeapon"}, {"skillMaxLevel", 1}, {key, true}});
        // The hands are set before the first question, so that in the rows that end in true only
        // the missing level can be the reason for the refusal.
        m_owner.hands = hands;
        EXPECT_FALSE(skill.SetAvailability(m_character, false, false)) << "not learned";
        skill.SetSkillLevel(1);
        EXPECT_EQ(skill.SetAvailability(m_character, false, false), isAvailable) << key;
    }
}

TEST_F(SelfActingSkills, ABuffForTheWeakStartsAtExactlyItsThreshold) {
    const auto& skill = Learn<Skill_PassiveOnLifeBuffSelf>(*m_hunter, {{"lifeMonitorPercent", 30}});
    // Multiplying before dividing keeps the amount exact: 1,000 * 70 / 100 = 700. What is left is
    // precisely 30 percent, and the threshold itself counts as low.
    m_hunter->SubtractLife(m_hunter->GetLifeLimit() * 70 / 100, {}, false, false);
    m_world.Frames(2);
    ASSERT_EQ(m_hunter->GetCurrentLife(), 300);
    EXPECT_TRUE(skill.GetActiveState().active);
}

TEST_F(SelfActingSkills, ABrokenShieldComesBackOnlyAfterItsTime) {
    const auto& shield = Learn<Skill_PassiveOnHitBuffShield>(*m_hunter, {{"onHitActivationChance", 100},
                                                                         {"skillActiveDuration", 3},
                                                                         {"skillCooldownTime", 1},
                                                                         {"damageAbsorption", 50}});
    Bite();
    Hurt(*m_hunter, 100, Type::Fire);
    // The one second of cooldown is over, but the broken shield still has to sit out its three
    // seconds.
    Wait(2000);
    Bite();
    EXPECT_FALSE(shield.GetActiveState().active) << "its cooldown is over, but not its time";
    // About 3,100 ms after the start the bite wakes it. A cooldown that began when its time ended
    // would last until 4,000.
    Wait(1100);
    Bite();
    EXPECT_TRUE(shield.GetActiveState().active) << "the end of its time starts no second cooldown";
}

}  // namespace
}  // namespace GAME
