/*
 * Checks beams that a caster holds on an enemy, which strike at short intervals, take mana each
 * time and end after their duration or when something interrupts them. The fixture teaches the
 * hunter a beam, casts it and counts the beam effects in the world. Time passes only through Wait
 * and the world's frames, so the loss of life after a given time tells how often a beam struck.
 * Each strike deals 10 and costs 2 mana, with a range of 8 and a duration of one second.
 */
#include <functional>

#include "engine/effects/LineEffect2.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/skills/attacks/Skill_AttackSpellBeam.h"
#include "tests/skills/buffs/BuffFixture.h"

namespace GAME {
namespace {

class Beams : public BuffFixture {
protected:
    Beams() { m_world.Record("ray", {{"Class", "LineEffect2"}}); }

    Skill_AttackSpellBeam& LearnBeam(bool passThrough) {
        return Learn<Skill_AttackSpellBeam>(*m_hunter, {{"beamName", "ray"},
                                                        {"duration", 1},
                                                        {"maxRange", 8},
                                                        {"travelSpeed", 50},
                                                        {"passThrough", passThrough},
                                                        {"skillManaCost", 2},
                                                        {"offensiveFireMin", 10}});
    }
    // The target's validity is checked apart from the cast, so a refusal shows up here and not as
    // missing damage later. A target beyond the range is accepted too.
    void Channel(Skill_AttackSpellBeam& skill, const Character& target) {
        unsigned targetId = target.GetObjectId();
        EXPECT_TRUE(skill.GetValidTarget(*m_hunter, targetId, target.GetCoords(), false, 0));
        Cast(*m_hunter, skill, targetId);
    }
    // Counts all beam effects near the field, including pieces that were cut off and fly on alone.
    size_t CountBeams() {
        std::vector<LineEffect2*> beams;
        GetEntitiesInSphere(beams, &m_world.GetRegion(), {kField, 50});
        return beams.size();
    }
};

TEST_F(Beams, ABeamStrikesAgainAndAgainForItsTime) {
    const Character &near = PlaceBeast(0, 3), &behind = PlaceBeast(0, 6), &far = PlaceBeast(0, 15);
    Skill_AttackSpellBeam& beam = LearnBeam(true);
    Channel(beam, near);
    Wait(600);
    // At least four strikes of 10 in 600 ms. The beast behind may miss one, as the beam needs time
    // to reach it.
    EXPECT_GE(GetLoss(near), 40);
    EXPECT_GE(GetLoss(behind), 30);
    EXPECT_FLOAT_EQ(GetLoss(far), 0) << "out of its range";
    // The tolerance of 3 leaves room for one strike of 2 mana more or less.
    EXPECT_NEAR(m_hunter->GetCurrentMana(), 88, 3) << "it pays for each time";
    Channel(beam, near);
    EXPECT_EQ(CountBeams(), 1) << "he holds one already";
    // Longer than a full duration, even if counted from the second cast.
    Wait(1500);
    EXPECT_EQ(CountBeams(), 0);
    const float loss = GetLoss(near);
    Wait(500);
    EXPECT_FLOAT_EQ(GetLoss(near), loss);
}

// The number of strikes must not depend on the length of a frame. Both 215 frames of 7 ms and 23
// frames of 67 ms cover the whole duration and should give 8 to 10 strikes.
TEST_F(Beams, ABeamStrikesAsOftenOnSlowMachines) {
    Skill_AttackSpellBeam& beam = LearnBeam(true);
    for (const int frameMs : {7, 17, 33, 67}) {
        const Character& beast = PlaceBeast(0, 3);
        Channel(beam, beast);
        for (int ms = 0; ms < 1500; ms += frameMs) m_world.Frame(frameMs);
        EXPECT_NEAR(GetLoss(beast), 90, 10) << frameMs;
        // Otherwise it would stand in the way of the next beam together with the new beast.
        ObjectManager::DestroyObject(beast.GetObjectId());
    }
}

TEST_F(Beams, ABeamStrikesAlsoWhereTheWorldEndsBehindTheEnemy) {
    // Positions count from the middle of the field, so this puts the hunter at 1020 and the beast
    // at 1023. A beam of full length would reach 1028, past the edge.
    constexpr float kNearEdge = 1020 - kField.z;
    // The helpers read m_hunter, so replacing it is enough to make the new one learn and cast.
    m_hunter = &Place("hunter", 0, kNearEdge);
    const Character& beast = PlaceBeast(0, kNearEdge + 3);
    Channel(LearnBeam(true), beast);
    Wait(600);
    EXPECT_GE(GetLoss(beast), 40);
}

// Both beasts are within the range of 8, so only the first one can be what keeps the beam from the
// second.
TEST_F(Beams, ABeamEndsAtAnEnemyUnlessItPassesThrough) {
    const Character &near = PlaceBeast(0, 3), &behind = PlaceBeast(0, 7);
    Channel(LearnBeam(false), near);
    Wait(600);
    EXPECT_GE(GetLoss(near), 40);
    EXPECT_FLOAT_EQ(GetLoss(behind), 0);
}

// The target is out of range, so the beam has its full length until another beast appears in its
// path. Then there are two effects, the shortened beam and the loose piece, which is gone 200 ms
// later. The held beam is still within its second.
TEST_F(Beams, WhatIsCutOffFliesOnByItself) {
    const Character& far = PlaceBeast(0, 15);
    Character& late = PlaceBeast(10, 3);
    Channel(LearnBeam(false), far);
    Wait(400);
    late.TeleportToLocation(WorldCoords(m_world.At(kField.x, kField.z + 3)));
    m_world.Frames(3);
    EXPECT_EQ(CountBeams(), 2);
    Wait(200);
    EXPECT_EQ(CountBeams(), 1);
    EXPECT_GT(GetLoss(late), 0);
}

// Both waits stay below one second in total, so the duration can't be what ends the beam. With 5
// mana left, two strikes bring it down to 1, too little for a third.
TEST_F(Beams, ABeamEndsWithTheManaOrAStep) {
    const Character& beast = PlaceBeast(0, 3);
    Skill_AttackSpellBeam& beam = LearnBeam(true);
    Channel(beam, beast);
    Wait(200);
    beam.OnMoved();
    Wait(500);
    EXPECT_EQ(CountBeams(), 0);
    m_hunter->GetSkillManager().SubtractMana(m_hunter->GetCurrentMana() - 5);
    Channel(beam, beast);
    Wait(700);
    EXPECT_EQ(CountBeams(), 0);
}

// Each kind of suffering is tried on a new beam, 600 ms at most after its cast and so before it
// would end by itself.
TEST_F(Beams, ABeamEndsWhenItsCasterIsStunnedAsleepHitOrThrownDown) {
    const Character& beast = PlaceBeast(0, 3);
    Skill_AttackSpellBeam& beam = LearnBeam(true);
    for (void (Character::*const suffer)() : {&Character::ExecuteStun, &Character::ExecuteSleep,
                                              &Character::ExecuteTakeHit, &Character::ExecuteKnockdown}) {
        Channel(beam, beast);
        Wait(200);
        // Without a beam here, the count of 0 further down would prove nothing.
        ASSERT_EQ(CountBeams(), 1);
        std::invoke(suffer, *m_hunter);
        Wait(400);
        EXPECT_EQ(CountBeams(), 0);
        m_hunter->CharacterStop();
    }
}

}  // namespace
}  // namespace GAME
