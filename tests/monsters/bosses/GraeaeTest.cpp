/*
 * Tests sisters who share a single eye, which changes the attacks, chances and buff of whoever has
 * it. SpawnSisters builds one record for all the sisters of a call, appends them to m_sisters and
 * runs their first frame. GetHolder then finds the one with the eye, and GetAttacks and IsOn show
 * what it has done to her. The helpers read m_sisters through raw pointers, so a test that
 * destroys a sister has to drop her entry or stay away from GetHolder.
 */
#include <set>

#include "game/monsters/bosses/Graeae.h"
#include "game/skills/Skill.h"
#include "tests/monsters/bosses/BossFixture.h"

namespace GAME {

using testing::ElementsAre;
using testing::SizeIs;

class GraeaeTest : public BossFixture {
protected:
    GraeaeTest() {
        for (const char* name : {"stare", "hex", "grope", "curse"}) AddSkill(name, "Skill_AttackSpell");
        AddSkill("eye", "Skill_BuffSelfToggled", {{"instantCast", true}});
        AddSkill("cackle", "Skill_BuffSelfDuration", {{"skillActiveDuration", 100}});
    }

    void SpawnSisters(int count, float eyeSeconds, const std::string& bones = "", bool appears = false,
                      const char* eyeAttack = "stare") {
        // Equal ends of the time range leave nothing to chance about how long the eye is held. The
        // chances are all different numbers, so a value taken from the wrong entry shows in the
        // test.
        const Entries controller{{"eyeTimeMin", eyeSeconds}, {"eyeTimeMax", eyeSeconds},
                                 {"FleeChance", 10},         {"DodgeChance", 20},
                                 {"eyeFleeChance", 1},       {"eyeDodgeChance", 2},
                                 {"eyeLeadChance", 100},     {"eyeRandomRepositionChance", 3}};
        const std::string record = AddBoss(
            "Graeae", "ControllerGraeae", controller,
            Join(Knows({"stare", "hex", "eye", "grope", "curse", "cackle"}), {{"specialAttackSkillName", eyeAttack},
                                                                              {"specialAttack2SkillName", "hex"},
                                                                              {"specialAttack3SkillName", "eye"},
                                                                              {"specialAttack4SkillName", "grope"},
                                                                              {"specialAttack5SkillName", "curse"},
                                                                              {"chainNextSkill", "cackle"},
                                                                              {"bonesName", bones},
                                                                              {"unarmedSpawnAnimation1", "clip.anm"}}));
        // Positions start from 0 again at each call, with 3 between neighbours. The spawn
        // animation has to be enabled before the frame below, which is the first one for them all.
        for (int i = 0; i < count; ++i) {
            m_sisters.push_back(&Place(record, static_cast<float>(i) * 3));
            if (appears) m_sisters.back()->EnableSpawnAnimation();
        }
        m_world.Frame();
    }

    static ControllerGraeae& Get(const Monster* sister) { return GetAs<ControllerGraeae>(*sister); }
    // The only one.
    Monster* GetHolder() const {
        // The expectation makes each call a check that exactly one sister has the eye, dead ones
        // in the list included. It does not end the test when it fails, hence the nullptr for an
        // empty result.
        std::vector<Monster*> holders = m_sisters;
        std::erase_if(holders, [](const Monster* sister) { return !Get(sister).HasEye(); });
        EXPECT_THAT(holders, SizeIs(1));
        return holders.empty() ? nullptr : holders.front();
    }
    // Her normal attack, then her special attacks.
    static std::vector<std::string> GetAttacks(const Monster* sister) {
        // Index 0 is the normal attack and index i + 1 is special attack i, with an empty name for
        // an id of 0. The holder's "stare", "", "hex", "", "", "curse" thus means that stare has
        // become her normal attack, and that the eye and grope are not among her special attacks.
        std::vector<unsigned> ids{Get(sister).GetNormalSkillId()};
        for (unsigned i = 0; i < ControllerMonster::kNumSpecialAttacks; ++i) {
            ids.push_back(Get(sister).GetSpecialAttackSkillId(i));
        }
        std::vector<std::string> names;
        for (const unsigned id : ids) names.push_back(id != 0 ? ObjectManager::GetObject(id)->GetObjectName() : "");
        return names;
    }
    static bool IsOn(const Monster* sister, const char* skill) {
        return ObjectManager::GetObject<Skill>(GetSkill(*sister, skill))->IsTrackable(sister->GetObjectId());
    }

    std::vector<Monster*> m_sisters;
};

TEST_F(GraeaeTest, TheEyeChangesAttacksAndChancesOfItsHolderAlone) {
    SpawnSisters(2, 5);
    const auto expectHolder = [](const char* when, const Monster* holder, const Monster* other) {
        SCOPED_TRACE(when);
        EXPECT_THAT(GetAttacks(holder), ElementsAre("stare", "", "hex", "", "", "curse"));
        EXPECT_THAT(GetAttacks(other), ElementsAre("bite", "", "", "", "grope", ""));
        // The holder's 1, 2 and 3 are the entries that begin with "eye". Her sister has the plain
        // 10 and 20, and 0 for the reposition chance, for which SpawnSisters gives no plain entry.
        EXPECT_THAT(Get(holder).GetChances(), testing::FieldsAre(1u, 2u, 3u, ElementsAre(1, 0, 0)));
        EXPECT_THAT(Get(other).GetChances(), testing::FieldsAre(10u, 20u, 0u, ElementsAre(0, 0, 0)));
        EXPECT_TRUE(IsOn(holder, "eye"));
        EXPECT_FALSE(IsOn(other, "eye"));
    };
    EXPECT_NEAR(WaitForState(*m_sisters[0], "Idle"), 2000, 2 * TestWorld::kFrameMs);
    expectHolder("at first", m_sisters[0], m_sisters[1]);
    EXPECT_FALSE(IsOn(m_sisters[0], "cackle")) << "not the first time";
    // A long cooldown would keep an ordinary use of the cackle from starting, so finding it on
    // after the handover shows that the handover disregards it.
    ObjectManager::GetObject<Skill>(GetSkill(*m_sisters[1], "cackle"))->ReplaceCooldownTime(100000, 0);

    // The eye time of 5 seconds counts from the start: about 2000 ms went by until the first
    // sister was idle, which leaves 3000.
    EXPECT_NEAR(WaitFor([&] { return GetHolder() == m_sisters[1]; }), 3000, 3 * TestWorld::kFrameMs);
    m_world.Frames(50);
    expectHolder("passed on", m_sisters[1], m_sisters[0]);
    EXPECT_TRUE(IsOn(m_sisters[1], "cackle")) << "whatever its cooldown";

    WaitFor([&] { return GetHolder() == m_sisters[0]; });
    m_world.Frames(50);
    expectHolder("passed back", m_sisters[0], m_sisters[1]);
}

TEST_F(GraeaeTest, ThreePassItByTimeAndAtEachDeath) {
    SpawnSisters(3, 1);
    std::set<const Monster*> holders;
    // GetHolder runs once per frame here, so this also checks that no frame has two holders or
    // none.
    for (int frame = 0; frame < 1000; ++frame, m_world.Frame()) holders.insert(GetHolder());
    EXPECT_THAT(holders, SizeIs(3));

    for (int numLeft = 2; numLeft >= 0; --numLeft) {
        Monster* dying = GetHolder();
        GetController(*dying).KillMe(false);
        // The first pass comes before any frame, so the eye must have moved on within KillMe
        // itself. With numLeft at 0 there is nobody to take it, and it stays with the last of the
        // dead.
        for (int frame = 0; frame < 200; ++frame, m_world.Frame()) {
            ASSERT_THAT(GetState(*dying), testing::AnyOf("Dying", "Dead"));
            ASSERT_EQ(GetHolder()->IsAlive(), numLeft > 0);
        }
        EXPECT_EQ(GetState(*dying), "Dead");
    }
    // The three dead sisters are still in m_sisters, so GetHolder now looks through four and also
    // proves that they have let go of the eye.
    SpawnSisters(1, 1);
    EXPECT_EQ(GetHolder(), m_sisters.back()) << "a newcomer takes it from the dead";
}

TEST_F(GraeaeTest, WithoutEyeTimesNoPausesPileUpAndNoSkillsAreLost) {
    SpawnSisters(3, 0);
    // An eye time of 0 lets the eye go round as fast as the sisters can pass it. If each handover
    // added a pause, or lost a skill while swapping attacks, 300 frames would make that visible in
    // the two checks below.
    m_world.Frames(300);
    for (int i = 0; i < 2; ++i) {
        ObjectManager::DestroyObject(m_sisters.back());
        m_sisters.pop_back();
    }
    EXPECT_LT(WaitForState(*m_sisters[0], "Idle"), 4100);
    EXPECT_THAT(GetAttacks(GetHolder()), ElementsAre("stare", "", "hex", "", "", "curse"));
}

TEST_F(GraeaeTest, HerRisenBonesUseTheEyeWithTheirOwnSkills) {
    SpawnSisters(1, 100);
    const std::string bones = m_sisters[0]->GetObjectName();
    // The first sister was needed just for the name of her record. Her entry in m_sisters is
    // invalid from here on, so the rest uses index 1 and not GetHolder.
    ObjectManager::DestroyObject(m_sisters[0]);
    SpawnSisters(1, 100, bones);
    const ControllerGraeae& controller = Get(m_sisters[1]);
    Hurt(*m_sisters[1], 1000);
    // The controller outlives the body: it takes over the risen monster, which is how the test
    // notices the change and finds the new body.
    ASSERT_LT(WaitFor([&] { return controller.GetMonster() != m_sisters[1]; }), kNever);
    m_world.Frames(5);
    const Monster* risen = controller.GetMonster();
    EXPECT_THAT(GetAttacks(risen), ElementsAre("stare", "", "hex", "", "", "curse"));
    EXPECT_TRUE(IsOn(risen, "eye"));
}

TEST_F(GraeaeTest, WithoutAnAttackOfTheEyeItsHolderKeepsHerOwn) {
    SpawnSisters(1, 100, "", /*appears=*/false, /*eyeAttack=*/"");
    EXPECT_EQ(GetAttacks(GetHolder())[0], "bite");
}

TEST_F(GraeaeTest, TheFirstSisterFightsOnceSheHasAppeared) {
    SpawnSisters(1, 100, "", /*appears=*/true);
    EXPECT_EQ(GetHolder(), m_sisters[0]);
    EXPECT_EQ(GetState(*m_sisters[0]), "Startup");
    SpawnPrey(1.2f);
    EXPECT_LT(WaitForState(*m_sisters[0], "Attack"), kNever);
}

TEST_F(GraeaeTest, ASisterWhoGetsTheEyeWhileSheIsDownGetsUpAndWalksAgain) {
    SpawnSisters(2, 100);
    // With an eye time of 100 seconds the eye does not move by itself, so GiveEye hands it over
    // while the second sister is still down.
    Afflict(*m_sisters[1], CombatAttributeType::Knockdown, 1);
    m_world.Frames(10);
    Get(m_sisters[0]).GiveEye(false);
    EXPECT_LT(WaitForState(*m_sisters[1], "Idle"), kNever);
    // Being idle does not prove that she can move again, so she is sent on a walk as well.
    Get(m_sisters[1]).QuestCommandWalk(0, m_world.At(520, 512), false);
    EXPECT_LT(WaitFor([&] { return GetPlace(*m_sisters[1]) > 7.5f; }), kNever);
}

}  // namespace GAME
