/*
 * Tests monsters that form a team around a leader, charge beams for a while and then strike one
 * enemy with a super skill. SpawnGang sets up a row, WaitForLeader runs the world until a team has
 * formed, and WaitForDisbanding runs it until the whole gang is idle again. In between, the tests
 * look at modes, beams and the target's life. These helpers read every pointer in m_gang, so a
 * destroyed monster must leave that list before the next wait.
 */
#include <algorithm>
#include <utility>

#include "engine/effects/LineEffect.h"
#include "game/monsters/bosses/Synergy.h"
#include "tests/monsters/bosses/BossFixture.h"

namespace GAME {

using testing::IsEmpty;
using testing::SizeIs;

class SynergyTest : public BossFixture {
protected:
    SynergyTest() {
        m_world.Record("beam", {{"Class", "ChaosBeam"}});
        // Blast does 500 damage and glare is given none, so a target that has lost exactly 500 was
        // struck once by the super skill.
        AddSkill("blast", "Skill_AttackSpell", {{"distanceProfile", "Boss"}, {"offensiveFireMin", 500}});
        AddSkill("glare", "Skill_AttackSpell", {{"distanceProfile", "Boss"}});
    }

    // In a row. They stay where they are, and only their super skill hurts.
    void SpawnGang(int count, const Entries& controller = {}, const Entries& body = {}) {
        const std::string record = AddBoss(
            "Monster", "ControllerMonsterSynergy",
            Join({{"synergyChaosBeam", "beam"}, {"synergyRadius", 20}, {"ViewDistance", 30}}, controller),
            Join(Join(body, Knows({"blast", "glare"})),
                 {{"attackSkillName", "glare"}, {"specialAttackSkillName", "blast"}, {"specialAttackChance", 99}}));
        // Six stand at 0, 1.25, 2.5, 3.75, 5 and 6.25, so the middle of the row is 3.125. Indices
        // 2 and 3 are equally near to it, and the tests expect the lower one to lead.
        for (int i = 0; i < count; ++i) m_gang.push_back(&Place(record, 0, static_cast<float>(i) * 1.25f));
    }
    // So much life that no test kills the target, and slots enough for a gang of six to fight it
    // at once.
    Character& SpawnTarget(float x = 8) { return SpawnPrey(x, {{"characterLife", 100000}, {"numAttackSlots", 12}}); }

    static ControllerMonsterSynergy& Get(const Monster* monster) { return GetAs<ControllerMonsterSynergy>(*monster); }
    std::vector<Monster*> GetAllIn(SynergonMode mode) const {
        std::vector<Monster*> found = m_gang;
        std::erase_if(found, [=](const Monster* monster) { return Get(monster).GetMode() != mode; });
        return found;
    }
    // Gives nullptr when the wait runs out without a leader, which the tests also use to show that
    // no team forms.
    Monster* WaitForLeader() {
        WaitFor([&] { return !GetAllIn(SynergonMode::Leader).empty(); });
        const std::vector<Monster*> leaders = GetAllIn(SynergonMode::Leader);
        return leaders.empty() ? nullptr : leaders.front();
    }
    std::vector<const ChaosBeam*> GetBeams() const {
        std::vector<const ChaosBeam*> beams;
        for (const Monster* monster : m_gang) {
            if (const auto* beam = DynamicCast<ChaosBeam>(monster->GetAttachedEntity(0))) beams.push_back(beam);
        }
        return beams;
    }
    // Counts the dead as well, since they stay in m_gang: a member that was killed has to return
    // to Idle like the others.
    int WaitForDisbanding() {
        return WaitFor([&] { return GetAllIn(SynergonMode::Idle).size() == m_gang.size(); });
    }

    std::vector<Monster*> m_gang;
};

TEST_F(SynergyTest, SixChargeTheirBeamsAndTheOneInTheMiddleStrikesOnce) {
    const Character& target = SpawnTarget();
    SpawnGang(6);
    const Monster* leader = WaitForLeader();
    ASSERT_EQ(leader, m_gang[2]) << "the first of the two in the middle";
    for (const Monster* member : m_gang) EXPECT_EQ(Get(member).GetTeam(), ControllerMonsterSynergy::m_sTeamPool);
    ASSERT_THAT(GetBeams(), SizeIs(6));
    // The charge takes 1000 ms in all: half of it is over after these 25 frames, and the strike is
    // due 500 ms later. The target must be unhurt until then.
    m_world.Frames(25);
    for (const ChaosBeam* beam : GetBeams()) EXPECT_NEAR(beam->GetTopPercent(), 0.5f, 0.03f);
    EXPECT_EQ(target.GetCurrentLife(), target.GetLifeLimit());

    EXPECT_NEAR(WaitForState(*leader, "SuperAttack"), 500, 2 * TestWorld::kFrameMs);
    EXPECT_LT(WaitForDisbanding(), 1000);
    EXPECT_THAT(GetBeams(), IsEmpty());
    // A single blast: if each of the six struck, it would be 3000.
    EXPECT_FLOAT_EQ(target.GetLifeLimit() - target.GetCurrentLife(), 500);
    m_world.Frames(20);
    EXPECT_FALSE(m_world.HasLogged("invalid"));
}

TEST_F(SynergyTest, TooFewOrWithoutAnEnemyTheyFormNoTeam) {
    // Six are enough for a team, as the test above shows, so here it is the lack of an enemy that
    // prevents one. Then an enemy comes, but one monster has gone and five are too few.
    SpawnGang(6);
    EXPECT_EQ(WaitForLeader(), nullptr);
    ObjectManager::DestroyObject(m_gang.back());
    m_gang.pop_back();
    SpawnTarget();
    EXPECT_EQ(WaitForLeader(), nullptr);
}

TEST_F(SynergyTest, OfTwiceAsManyOnlyTheNearestJoin) {
    SpawnTarget();
    // With a team size of 3, five monsters are fewer than two teams' worth, so all join: a leader
    // and 4 slaves. Six are twice the size, so the leader takes just 2 slaves, his neighbours at
    // 1.25 on either side.
    for (const auto& [count, numSlaves] : {std::pair{5, 4u}, {6, 2u}}) {
        SpawnGang(count, {{"synergyTeamSize", 3}});
        ASSERT_EQ(WaitForLeader(), m_gang[2]);
        EXPECT_THAT(GetAllIn(SynergonMode::Slave), SizeIs(numSlaves));
        EXPECT_THAT(GetAllIn(SynergonMode::Slave), testing::IsSupersetOf({m_gang[1], m_gang[3]}));
        // The exchange empties m_gang before anything is destroyed, so the next round starts at
        // index 0 and no helper meets an invalid pointer.
        for (Monster* monster : std::exchange(m_gang, {})) ObjectManager::DestroyObject(monster);
    }
}

TEST_F(SynergyTest, OfEnemiesWithEqualVotesTheOneWithTheLowerIdIsChosen) {
    // The older target is spawned first and so has the lower id. The first monster votes for the
    // younger one, so simply taking the first vote would choose wrongly.
    const Character &older = SpawnTarget(8), &younger = SpawnTarget(-8);
    SpawnGang(2, {{"synergyTeamSize", 2}});
    GetController(*m_gang[0]).SetMostHatedEnemy(younger.GetObjectId());
    GetController(*m_gang[1]).SetMostHatedEnemy(older.GetObjectId());
    ASSERT_TRUE(WaitForLeader());
    for (const Monster* member : m_gang) EXPECT_EQ(Get(member).GetMostHatedEnemy(), older.GetObjectId());
}

TEST_F(SynergyTest, WhoeverGoesDuringTheChargeFreesAllBeams) {
    const Character& target = SpawnTarget();
    const struct {
        const char* what;
        size_t index;
        bool dies;
    } cases[] = {{"a slave dies", 5, true}, {"the leader dies", 2, true}, {"the leader is destroyed", 2, false}};
    for (const auto& c : cases) {
        SpawnGang(6);
        ASSERT_TRUE(WaitForLeader());
        // Ids are kept rather than pointers, because the beams should be gone by the time they are
        // looked up.
        std::vector<unsigned> beamIds;
        for (const ChaosBeam* beam : GetBeams()) beamIds.push_back(beam->GetObjectId());
        if (c.dies) {
            Hurt(*m_gang[c.index], 1000);
        } else {
            // A destroyed monster has to leave the list before WaitForDisbanding reads it, while
            // one that died still exists and may stay.
            ObjectManager::DestroyObject(m_gang[c.index]);
            m_gang.erase(m_gang.begin() + static_cast<int>(c.index));
        }
        EXPECT_LT(WaitForDisbanding(), 100) << c.what;
        for (const unsigned id : beamIds) EXPECT_FALSE(ObjectManager::GetObject(id)) << c.what;
        // Twice as long as a full charge, so a strike that had not been called off would have
        // landed by now.
        m_world.Frames(100);
        EXPECT_EQ(target.GetCurrentLife(), target.GetLifeLimit()) << c.what;
        for (Monster* monster : std::exchange(m_gang, {})) ObjectManager::DestroyObject(monster);
    }
}

TEST_F(SynergyTest, ALeaderThatEmotesAsTheChargeEndsStillStrikesTheTarget) {
    const Character& target = SpawnTarget();
    SpawnGang(6, {}, {{"unarmedEmoteAnimation1", "clip.anm"}});
    const Monster* leader = WaitForLeader();
    ASSERT_TRUE(leader);
    // 45 of the 50 frames of the charge, so the emote is still playing when the leader should
    // strike.
    m_world.Frames(45);
    Get(leader).AddTemporaryState("Emote");
    EXPECT_LT(WaitForDisbanding(), 2000);
    EXPECT_FLOAT_EQ(target.GetLifeLimit() - target.GetCurrentLife(), 500);
}

TEST_F(SynergyTest, RisenBonesHaveASuperSkillOfTheirOwn) {
    SpawnGang(1);
    // The name of the first monster's record is the second one's bonesName, so hurting the second
    // makes its controller go on with a risen body of that record.
    SpawnGang(1, {}, {{"bonesName", m_gang[0]->GetObjectName()}});
    m_world.Frame();
    const ControllerMonsterSynergy& controller = Get(m_gang[1]);
    Hurt(*m_gang[1], 1000);
    ASSERT_LT(WaitFor([&] { return controller.GetMonster() != m_gang[1]; }), kNever);
    // The skill id must be that of the new body's own blast, not the one that belonged to the body
    // it has left.
    EXPECT_EQ(controller.GetSuperSkill().skillId, GetSkill(*controller.GetMonster(), "blast"));
    EXPECT_EQ(controller.GetSpecialAttackSkillId(0), 0u) << "it is no ordinary attack";
}

TEST_F(SynergyTest, WithoutAChargeTimeOrBeamsTheTeamStillStrikesAndEnds) {
    const Character& target = SpawnTarget();
    for (const Entries& odd : {Entries{{"synergyChargeTime", 0}}, Entries{{"synergyChaosBeam", "missing"}}}) {
        // The target is shared by both rounds and keeps its wounds, so each round measures from
        // the life that it finds.
        const float life = target.GetCurrentLife();
        SpawnGang(6, odd);
        ASSERT_TRUE(WaitForLeader());
        EXPECT_LT(WaitForDisbanding(), 2000);
        EXPECT_FLOAT_EQ(life - target.GetCurrentLife(), 500);
        for (Monster* monster : std::exchange(m_gang, {})) ObjectManager::DestroyObject(monster);
    }
}

}  // namespace GAME
