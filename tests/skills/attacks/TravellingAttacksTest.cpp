/*
 * Checks attacks that need time to arrive: chains that leap between targets, beams, lines that
 * strike along a path, and waves that widen. Send starts a skill directly with a target, a point
 * ahead of the field's middle, or both, and the cases then let time pass in steps. Checks before
 * and after the expected arrival show that the damage comes neither at once nor too late. Expected
 * times follow from distance over speed. Two cases build regions of their own, because ground and
 * walls change the way such an attack takes.
 */
#include "engine/core/Engine.h"
#include "engine/effects/LineEffect.h"
#include "engine/world/World.h"
#include "game/foundation/GameText.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/skills/attacks/Skill_AttackChain.h"
#include "game/skills/attacks/Skill_AttackLine.h"
#include "game/skills/attacks/Skill_AttackSpellChaos.h"
#include "game/skills/attacks/Skill_AttackWave.h"
#include "tests/skills/buffs/BuffFixture.h"

namespace GAME {
namespace {

class TravellingAttacks : public BuffFixture {
protected:
    void Send(SkillActivated& skill, unsigned targetId, float ahead) {
        // The count of hits starts afresh, so that one skill can be sent several times within a
        // case.
        skill.ClearHitIteration();
        skill.IncHitIteration();
        skill.ActivateNow(*m_hunter, Name::noName, targetId, m_world.At(kField.x, kField.z + ahead));
        m_world.Frame();
    }
};

TEST_F(TravellingAttacks, AChainStrikesOneAfterTheOther) {
    m_world.Record("bolt", {{"Class", "Lightning"}, {"numberOfBolts", 1}, {"timeMin", 0.5}, {"timeMax", 0.5}});
    // Both passes expect the same blows, whichever entry the chain is given for its lightning.
    for (const char* bolt : {"bolt", ""}) {
        // Neighbours are 4 apart, within the gap of 5. The third beast is thus near enough to the
        // second, and what spares it is the limit of 2 on those struck.
        const Character &first = PlaceBeast(0, 10), &second = PlaceBeast(0, 14), &third = PlaceBeast(0, 18);
        auto& chain = Learn<Skill_AttackChain>(*m_hunter, {{"lightningName", bolt},
                                                           {"sparkGap", 5},
                                                           {"sparkChance", 100},
                                                           {"sparkMaxNumber", 2},
                                                           {"offensiveFireMin", 10}});
        Send(chain, first.GetObjectId(), 10);
        // Steps up to the very frame of the first blow, when the second beast must still be whole.
        // The bound of 100 frames keeps a chain that never strikes from hanging the loop.
        for (int i = 0; GetLoss(first) == 0 && i < 100; ++i) m_world.Frame();
        EXPECT_FLOAT_EQ(GetLoss(second), 0);
        Wait(3000);
        EXPECT_FLOAT_EQ(GetLoss(first), 10);
        EXPECT_FLOAT_EQ(GetLoss(second), 10);
        EXPECT_FLOAT_EQ(GetLoss(third), 0);
        // The next pass puts new beasts on the same spots, and the old ones would be in the
        // chain's way.
        for (const Character* beast : {&first, &second, &third}) ObjectManager::DestroyObject(beast->GetObjectId());
        m_world.Frame();
    }
}

TEST_F(TravellingAttacks, AChainEndsWhereSomebodyIsGone) {
    const Character &first = PlaceBeast(0, 10), &last = PlaceBeast(0, 18);
    const unsigned goneId = PlaceBeast(0, 14).GetObjectId();
    auto& chain = Learn<Skill_AttackChain>(*m_hunter, {{"offensiveFireMin", 10}});
    ObjectManager::DestroyObject(goneId);
    // The list was made while the middle beast existed, as it were. The chain strikes the first,
    // finds nobody under the second id and stops there, instead of going on to the third.
    chain.TargetResult(*m_hunter, {first.GetObjectId(), goneId, last.GetObjectId()},
                       {.origin = m_hunter->GetCoords(), .seed = 5});
    Wait(1000);
    EXPECT_FLOAT_EQ(GetLoss(first), 10);
    EXPECT_FLOAT_EQ(GetLoss(last), 0);
}

TEST_F(TravellingAttacks, AChaosBeamStrikesOnArrival) {
    m_world.Record("beam", {{"Class", "ChaosBeam"}});
    // A monster stops half a metre before the range of its skill.
    Character &beast = PlaceBeast(0, 1.5f), &leaving = PlaceBeast(0.9f, 0);
    // At 2 units a second, 1.5 units take 0.75 s and 0.9 units 0.45 s. Neither beam has arrived
    // after the first 300 ms, and both would have after 800 ms.
    auto& spell = Learn<Skill_AttackSpellChaos>(*m_hunter, {{"chaosBeamName", "beam"},
                                                            {"headVelocity", 2},
                                                            {"tailVelocity", 2},
                                                            {"skillManaCost", 20},
                                                            {"offensiveFireMin", 10}});
    Send(spell, beast.GetObjectId(), 10);
    Send(spell, leaving.GetObjectId(), 10);
    Wait(300);
    EXPECT_FLOAT_EQ(GetLoss(beast), 0);
    // The beast leaves the world while its beam is on the way. It is taken out and not destroyed,
    // because GetLoss still reads it below.
    gEngine->GetWorld()->RemoveEntity(&leaving);
    Wait(500);
    EXPECT_FLOAT_EQ(GetLoss(beast), 10);
    EXPECT_FLOAT_EQ(GetLoss(leaving), 0);
    EXPECT_NEAR(m_hunter->GetCurrentMana(), 60, 2) << "each cast pays once";
    Wait(1000);
    std::vector<ChaosBeam*> beams;
    // A beam that outlived its blow would still be found in this sphere around the field.
    GetEntitiesInSphere(beams, &m_world.GetRegion(), {kField, 50});
    EXPECT_TRUE(beams.empty());
}

TEST_F(TravellingAttacks, ALineStrikesAgainAndAgainOnItsWay) {
    const Character &near = PlaceBeast(0, 5), &aside = PlaceBeast(4, 5), &beyond = PlaceBeast(0, 15);
    // The line covers 10 units in 1 s and strikes every 0.1 s, which is once per unit. With a
    // radius of 2 it reaches the near beast between 3 and 7 ahead, about four times, so at least
    // 30 is a cautious bound.
    auto& line = Learn<Skill_AttackLine>(*m_hunter, {{"distance", 10},
                                                     {"time", 1},
                                                     {"attackRadius", 2},
                                                     {"hitPeriod", 0.1},
                                                     {"skillManaCost", 20},
                                                     {"offensiveFireMin", 10}});
    Send(line, 0, 10);
    Wait(200);
    // After 0.2 s the line is at 2, still 3 away from the beast at 5.
    EXPECT_FLOAT_EQ(GetLoss(near), 0);
    Wait(1500);
    EXPECT_GE(GetLoss(near), 30);
    // One beast is 4 to the side, beyond the radius of 2, and the other 5 past the end of the
    // line.
    EXPECT_FLOAT_EQ(GetLoss(aside) + GetLoss(beyond), 0);
    EXPECT_NEAR(m_hunter->GetCurrentMana(), 80, 2);
}

TEST_F(TravellingAttacks, ALineStrikesAtItsEnd) {
    // The strike at 9 is 1.5 short of this beast, more than the radius of 1, while the one at 10
    // is 0.5 away. Exactly one blow therefore proves that the end of the way is struck, and struck
    // once.
    const Character& last = PlaceBeast(0, 10.5f);
    auto& line = Learn<Skill_AttackLine>(
        *m_hunter, {{"distance", 10}, {"time", 1}, {"attackRadius", 1}, {"hitPeriod", 0.1}, {"offensiveFireMin", 10}});
    Send(line, 0, 10);
    m_world.Frames(20, 100);
    EXPECT_FLOAT_EQ(GetLoss(last), 10);
}

TEST_F(TravellingAttacks, ALineStrikesAsOftenOnSlowMachines) {
    const Character &near = PlaceBeast(0, 5), &far = PlaceBeast(0, 14);
    auto& line = Learn<Skill_AttackLine>(
        *m_hunter,
        {{"distance", 20}, {"time", 0.5}, {"attackRadius", 1}, {"hitPeriod", 0.02}, {"offensiveFireMin", 10}});
    float nearLoss = 0, farLoss = 0;
    // A line of 20 units in 0.5 s moves 10 units in a frame of 250 ms, and 12.5 hit periods fall
    // into that frame. The strikes must be spread along the stretch covered, or the beasts at 5
    // and 14 would be passed over.
    for (const int frameMs : {5, 20, 100, 250}) {
        Send(line, 0, 10);
        // The number of frames makes up 1 s at each length, for example 4 * 250 ms, which is twice
        // the time of the line.
        m_world.Frames(1000 / frameMs, frameMs);
        // 35 give or take 5 allows three or four blows of 10. The small play is for where the
        // strikes happen to fall around the beast.
        EXPECT_NEAR(GetLoss(near) - nearLoss, 35, 5) << frameMs;
        EXPECT_NEAR(GetLoss(far) - farLoss, 35, 5) << frameMs;
        nearLoss = GetLoss(near);
        farLoss = GetLoss(far);
    }
}

// The line is sent at somebody down in the valley, and runs up the other side.
TEST_F(TravellingAttacks, ALineFollowsTheGround) {
    // The heights are three rows of 10, 4 and 10 with a spacing of 20, so the ground sinks towards
    // z 20 and rises again after it.
    Region* valley = gEngine->GetWorld()->AddRegion({.id = 29,
                                                     .name = "valley",
                                                     .offset = {2000, 0, 0},
                                                     .size = {40, 50, 40},
                                                     .heightSpacing = 20,
                                                     .heights = {10, 10, 10, 4, 4, 4, 10, 10, 10}});
    gEngine->GetWorld()->LoadLevel(valley);
    // The height is taken from the ground, so that everybody stands on the slope and not above or
    // below it.
    const auto getPlace = [&](float z) { return WorldVec3(valley, {20, valley->GetGroundHeight({20, 0, z}), z}); };
    Character &below = PlaceBeast(0, 5), &above = PlaceBeast(0, 6);
    m_hunter->TeleportToLocation(WorldCoords(getPlace(10)));
    below.TeleportToLocation(WorldCoords(getPlace(19)));
    above.TeleportToLocation(WorldCoords(getPlace(28)));
    m_world.Frame();
    // From z 10 a distance of 25 leads to 35, past both beasts. A straight path through the lower
    // one would run under the ground at z 28 and, with a radius of 1, miss the upper one.
    Learn<Skill_AttackLine>(*m_hunter, {{"distance", 25}, {"time", 1}, {"attackRadius", 1}, {"offensiveFireMin", 10}})
        .ActivateNow(*m_hunter, Name::noName, 0, below.GetCoords());
    Wait(1500);
    EXPECT_GT(GetLoss(below), 0);
    EXPECT_GT(GetLoss(above), 0);
}

TEST_F(TravellingAttacks, AWaveWidensAndStrikesEachOnce) {
    const Character &near = PlaceBeast(0, 3), &nearSide = PlaceBeast(4, 3), &farSide = PlaceBeast(4, 9),
                    &beyond = PlaceBeast(0, 15);
    // The width grows from 1 to 10 over the distance of 10. At 3 it is 1 + 0.3 * 9 = 3.7, half of
    // which does not reach 4 to the side; at 9 it is 9.1, and half of that does.
    auto& wave = Learn<Skill_AttackWave>(*m_hunter, {{"waveTime", 1},
                                                     {"waveDepth", 1},
                                                     {"waveDistance", 10},
                                                     {"waveStartWidth", 1},
                                                     {"waveEndWidth", 10},
                                                     {"skillManaCost", 20},
                                                     {"offensiveFireMin", 10}});
    Send(wave, 0, 10);
    // After 0.6 s the front is at about 6, past the near beast and short of the one at 9.
    Wait(600);
    EXPECT_FLOAT_EQ(GetLoss(near), 10);
    EXPECT_FLOAT_EQ(GetLoss(farSide), 0);
    Wait(1000);
    // The same total as before shows that the wave, though 1 deep, strikes a beast once while it
    // passes over it.
    EXPECT_FLOAT_EQ(GetLoss(near), 10);
    EXPECT_FLOAT_EQ(GetLoss(farSide), 10);
    EXPECT_FLOAT_EQ(GetLoss(nearSide) + GetLoss(beyond), 0);
    EXPECT_NEAR(m_hunter->GetCurrentMana(), 80, 2);
}

TEST_F(TravellingAttacks, WallsStopAWaveBelowGroundAlone) {
    auto& wave = Learn<Skill_AttackWave>(*m_hunter, {{"waveTime", 1},
                                                     {"waveDepth", 1},
                                                     {"waveDistance", 12},
                                                     {"waveStartWidth", 3},
                                                     {"waveEndWidth", 3},
                                                     {"offensiveFireMin", 10}});
    for (const bool underground : {false, true}) {
        // Each pass gets a region with its own id and offset, since the first one stays in the
        // world.
        Region* place = gEngine->GetWorld()->AddRegion({.id = underground ? 31u : 30u,
                                                        .name = "yard",
                                                        .offset = {underground ? 4000 : 3000, 0, 0},
                                                        .size = {100, 50, 100},
                                                        .underground = underground,
                                                        .walls = {{{.origin = {50, 2, 56}}, {5, 2, 0.2f}}}});
        ASSERT_NE(place, nullptr);
        gEngine->GetWorld()->LoadLevel(place);
        Character &before = PlaceBeast(0, 20), &behind = PlaceBeast(0, 30);
        // The wall at z 56 stands between the beasts at 53 and 60. The wave starts at 50 and runs
        // 12 units, so in both regions it is long enough for the second beast and the wall alone
        // makes the difference.
        m_hunter->TeleportToLocation(WorldCoords(WorldVec3(place, {50, 0, 50})));
        before.TeleportToLocation(WorldCoords(WorldVec3(place, {50, 0, 53})));
        behind.TeleportToLocation(WorldCoords(WorldVec3(place, {50, 0, 60})));
        m_world.Frame();
        wave.ActivateNow(*m_hunter, Name::noName, 0, WorldVec3(place, {50, 0, 60}));
        Wait(1500);
        EXPECT_FLOAT_EQ(GetLoss(before), 10) << underground;
        EXPECT_FLOAT_EQ(GetLoss(behind), underground ? 0 : 10);
    }
}

TEST_F(TravellingAttacks, TextsTellWhatTheNextLevelChanges) {
    m_world.Text("tagSparkMaxNumberChance", L"%.0f for %d");
    m_world.Text("tagSparkMaxNumber", L"%d for sure");
    // The lists hold one value per level: 50 and 3 for the present one, 100 and 4 for the next. At
    // a chance of 100 the text changes to the form that leaves the chance out.
    auto& chain = Learn<Skill_AttackChain>(*m_hunter, {{"sparkChance", {50.0f, 100.0f}}, {"sparkMaxNumber", {3, 4}}});
    std::vector<GameTextLine> lines;
    chain.CreateUISpecializedText1(GameTextClass::ItemSkillStats, lines);
    ASSERT_FALSE(lines.empty());
    EXPECT_EQ(lines[0].text, L"50 for 3");
    // The first line is read again below, so the old text must go before the next call fills the
    // list.
    lines.clear();
    chain.CreateUINextSpecializedText1(lines, -1, {});
    ASSERT_FALSE(lines.empty());
    EXPECT_EQ(lines[0].text, L"4 for sure");
}

TEST_F(TravellingAttacks, AChainJumpsOnFromABarrelAndLeavesNoBoltBehind) {
    m_world.Record("bolt", {{"Class", "Lightning"}, {"numberOfBolts", 1}});
    m_world.Record("barrel", {{"Class", "Destructible"}});
    const Character &first = PlaceBeast(0, 10), &last = PlaceBeast(0, 18);
    // The two beasts are 8 apart and the gap is 5, so the last one can be reached by way of the
    // barrel at 14 and not directly. The limit of 3 counts the barrel along with the beasts.
    m_world.Spawn<Entity>("barrel", kField + Vec3{0, 0, 14});
    Send(Learn<Skill_AttackChain>(*m_hunter, {{"lightningName", "bolt"},
                                              {"sparkGap", 5},
                                              {"sparkChance", 100},
                                              {"sparkMaxNumber", 3},
                                              {"offensiveFireMin", 10}}),
         first.GetObjectId(), 10);
    Wait(1000);
    EXPECT_FLOAT_EQ(GetLoss(last), 10);
    EXPECT_EQ(m_world.CountObjects("bolt"), 0) << "its record gives it no lifetime";
}

}  // namespace
}  // namespace GAME
