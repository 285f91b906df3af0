// What a monster does when timers, crowd control, orders and changes of its controller get in each other's way.
#include "engine/events/GameEvents.h"
#include "game/character/AnimationSet.h"
#include "game/skills/Skill.h"
#include "tests/monsters/FightingFixture.h"

namespace GAME {

using testing::ElementsAre;
using testing::IsEmpty;

class MonsterInterruptionsTest : public FightingFixture {
protected:
    // It wants to emote five times a second.
    Monster& SpawnRestless(const Entries& record = {}, const Entries& controller = {}) {
        Monster& wolf = SpawnFighter(
            Join({{"randomEmoteMinTime", 200}, {"randomEmoteMaxTime", 200}}, controller), 0,
            Join({{"unarmedEmoteAnimation1", "blink.anm"}, {"unarmedSpecialAnimation1", "clip.anm"}}, record));
        EXPECT_LT(WaitForState(wolf, "Emote"), kNever);
        EXPECT_LT(WaitForState(wolf, "Idle"), kNever);
        return wolf;
    }
    void SetUp() override { m_world.Record("blink.anm", {{"length", 2}}); }

    std::vector<std::string> GetReports() const {
        std::vector<std::string> tags;
        for (const auto& event : m_moves) tags.push_back(event.idTag);
        for (const auto& event : m_animations) tags.push_back(event.idTag);
        return tags;
    }

    const WorldVec3 m_far = m_world.At(540, 512), m_near = m_world.At(510, 512);
    const std::vector<GameEvent_QuestMoveCompleted>& m_moves = m_world.Capture<GameEvent_QuestMoveCompleted>();
    const std::vector<GameEvent_QuestAnimationCompleted>& m_animations =
        m_world.Capture<GameEvent_QuestAnimationCompleted>();
};

TEST_F(MonsterInterruptionsTest, NoEmoteBreaksIntoCrowdControl) {
    using enum CombatAttributeType;
    const std::pair<CombatAttributeType, const char*> cases[] = {{Stun, "Stunned"},          {Sleep, "Sleeping"},
                                                                 {Trap, "Trapped"},          {Immobilize, "Immobile"},
                                                                 {Knockdown, "KnockedDown"}, {TakeHit, "TakeHit"}};
    Monster& wolf = SpawnRestless();
    for (const auto& [type, state] : cases) {
        Afflict(wolf, type, 2);
        ASSERT_LT(WaitForState(wolf, state), kNever) << state;
        EXPECT_NEAR(WaitFor([&] { return GetState(wolf) != state; }), 2000, 200) << state;
        EXPECT_LT(WaitForState(wolf, "Idle"), 2000) << state;
    }
}

TEST_F(MonsterInterruptionsTest, CrowdControlEndsAlsoBehindATemporaryState) {
    Monster& wolf = SpawnRestless();
    GetController(wolf).BeginStun();
    GetController(wolf).AddTemporaryState("Emote");
    GetController(wolf).EndStun();
    EXPECT_LT(WaitForState(wolf, "Idle"), kNever);
}

TEST_F(MonsterInterruptionsTest, AHealThatFallsDueWaitsForTheEndOfAStun) {
    Monster& friendly = SpawnFighter({}, 3);
    Monster& healer = SpawnFighter({{"healAllyHealthPercentage", 50}});
    Hurt(friendly, 60);
    ControllerMonster& controller = GetController(healer);
    controller.SetHealSkill(GetSkill(healer, "bite"), 500);
    controller.SkillUsed(GetSkill(healer, "bite"));
    Afflict(healer, CombatAttributeType::Stun, 2);
    EXPECT_NEAR(WaitForState(healer, "UseSkillOnAlly"), 2000, 200);
    EXPECT_EQ(controller.GetCurrentAlly(), friendly.GetObjectId());
}

TEST_F(MonsterInterruptionsTest, ALongMoveIsReportedOnceAtItsEnd) {
    Monster& wolf = SpawnRestless();
    GetController(wolf).QuestCommandMove("far", 0, m_far, false);
    m_world.Frames(20);
    EXPECT_EQ(GetState(wolf), "QuestMove");
    GetController(wolf).AddTemporaryState("Emote");
    ASSERT_LT(WaitFor([&] { return !m_moves.empty(); }), kNever);
    EXPECT_NEAR(GetPlace(wolf), 28, 0.5f);
    m_world.Frames(100);
    EXPECT_THAT(GetReports(), ElementsAre("far"));
}

TEST_F(MonsterInterruptionsTest, AReplacedOrderReportsItsOwnTag) {
    ControllerMonster& controller = GetController(SpawnRestless());
    controller.QuestCommandMove("first", 0, m_far, false);
    controller.QuestCommandMove("second", 0, m_far, false);
    controller.AddTemporaryState("Emote");
    controller.QuestCommandMove("behind the emote", 0, m_far, false);
    controller.QuestCommandMove("last", 0, m_near, false);
    m_world.Frames(200);
    controller.QuestCommandPlayAnimation("loop", AnimationSet_Type::Special, /*looping=*/true, false);
    controller.QuestCommandPlayAnimation("bow", AnimationSet_Type::Special, /*looping=*/false, false);
    m_world.Frames(100);
    EXPECT_THAT(GetReports(), ElementsAre("first", "second", "behind the emote", "last", "loop", "bow"));
}

TEST_F(MonsterInterruptionsTest, AnOrderWaitsUntilTheBodyIsFree) {
    using enum CombatAttributeType;
    Monster& wolf = SpawnFighter();
    float x = 0;
    for (const CombatAttributeType type : {Trap, Immobilize, Knockdown}) {
        Afflict(wolf, type, 1);
        m_world.Frames(10);
        x += 3;
        GetController(wolf).QuestCommandMove("on", 0, m_world.At(TestWorld::kMiddle.x + x, 512), false);
        m_world.Frames(200);
        EXPECT_NEAR(GetPlace(wolf), x, 0.5f);
    }
    EXPECT_THAT(GetReports(), ElementsAre("on", "on", "on"));
}

TEST_F(MonsterInterruptionsTest, AnOrderedSkillWaitsUntilItIsReady) {
    const Character& prey = SpawnPrey(1.5f, {{"causesAnger", false}});
    Monster& wolf = SpawnFighter();
    ObjectManager::GetObject<Skill>(GetSkill(wolf, "bite"))->ReplaceCooldownTime(2000, 2000);
    GetController(wolf).QuestCommandUseSkill(GetSkill(wolf, "bite"), prey.GetObjectId(), 0, false);
    EXPECT_THAT(WaitFor([&] { return !m_animations.empty(); }), testing::AllOf(testing::Gt(2000), testing::Lt(3000)));
    EXPECT_LT(prey.GetCurrentLife(), prey.GetLifeLimit());
    EXPECT_EQ(m_world.CountLogged("Skill is not ready"), 1);
}

TEST_F(MonsterInterruptionsTest, ALevelKeepsOnlyAnOrderedAnimationThatStillPlays) {
    const auto reload = [&]() -> Monster& {
        ReloadLevel();
        ReloadLevel();  // nobody has come near it in between
        m_world.Frames(5);
        return *FindAll<Monster>().at(0);
    };
    GetController(SpawnRestless())
        .QuestCommandPlayAnimation("pray", AnimationSet_Type::Special, /*looping=*/true, false);
    m_world.Frames(50);
    Monster& praying = reload();
    EXPECT_EQ(GetState(praying), "QuestPlayAnimation");
    EXPECT_EQ(GetController(praying).GetQuestAnimation(), AnimationSet_Type::Special);

    GetController(praying).QuestCommandMove("off", 0, m_far, false);
    m_world.Frames(5);
    Monster& walked = reload();
    EXPECT_EQ(GetState(walked), "Idle");

    GetController(walked).SetState("Paralyze", ControllerAIStateData::ForEnemy(walked.GetObjectId()));
    EXPECT_EQ(GetState(reload()), "Idle");
}

TEST_F(MonsterInterruptionsTest, AControllerThatIsTakenUpAgainStartsAfresh) {
    using enum CombatAttributeType;
    Monster& wolf = SpawnFighter({}, 0, {{"controllerAggressive", AddRecord("ControllerMonster", {})}});
    float x = 0;
    for (const CombatAttributeType type : {Stun, Trap, Knockdown}) {
        Afflict(wolf, type, 1);
        m_world.Frames(10);
        wolf.UseController(Monster::ControllerType::Aggressive);
        m_world.Frames(100);
        x += 3;
        GetController(wolf).QuestCommandWalk(0, m_world.At(TestWorld::kMiddle.x + x, 512), false);
        EXPECT_LT(WaitFor([&] { return GetPlace(wolf) > x - 0.5f; }), kNever) << "nothing holds it any more";
        wolf.UseController(Monster::ControllerType::Default);
        EXPECT_EQ(GetState(wolf), "Idle");
    }
}

}  // namespace GAME
