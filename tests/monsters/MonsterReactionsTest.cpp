// What monsters do about those around them.
#include <cmath>

#include "engine/core/Random.h"
#include "game/character/CharacterBio.h"
#include "game/core/GameEngine.h"
#include "game/foundation/Chance.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/Player.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"
#include "game/skills/projectiles/ProjectileBase.h"
#include "tests/monsters/FightingFixture.h"

namespace GAME {

// Puts a monster beside something that calls for an answer, such as an arrow, a terror, a wounded
// friend or a prey without room around it, and checks the state it takes, whom it turns to and
// where it ends up. Some answers are expected within the call that triggers them, others after
// frames have passed. Monsters with calm minds get no anger from sight, so that the trigger under
// test is what moves them. Chained and berserk skills are judged by the damage on prey with plenty
// of life.
class MonsterReactionsTest : public FightingFixture {
protected:
    // A mind that can't be distracted by what it sees.
    const Entries kCalm{{"SightAngerRate", 0}, {"InnerSightAngerRate", 0}};

    // Takes the entries by value and appends to that copy, so kCalm and the caller's list stay as
    // they are.
    Entries Calm(Entries mind) const {
        mind.insert(mind.end(), kCalm.begin(), kCalm.end());
        return mind;
    }
};

TEST_F(MonsterReactionsTest, ItLeapsAsideWhenShotAtFromAfar) {
    const std::string arrow = AddRecord("ProjectileBase", {});
    const struct {
        const char* what;
        float from;
        int chance;
        bool dodges;
    } cases[] = {{"from afar", 20, 100, true},
                 {"a chance below zero", 20, -1, true},
                 {"too close to see it coming", 3, 100, false},
                 {"never", 20, 0, false}};
    for (const auto& c : cases) {
        // A shot from 20 is beyond the least distance of 5 and is dodged, one from 3 is not. A
        // chance of -1 works like 100, whereas 0 rules the leap out.
        Monster& wolf = SpawnFighter(Calm({{"DodgeChance", c.chance}, {"DodgeDistance", 4}, {"MinDodgeDistance", 5}}));
        auto& projectile = m_world.Make<ProjectileBase>(arrow);
        ProjectileInfo info;
        info.launchCoords = WorldCoords(m_world.At(TestWorld::kMiddle.x + c.from, TestWorld::kMiddle.z));
        projectile.LoadInfo(info, 1);
        GetController(wolf).ProjectileNotification(projectile.GetObjectId());
        EXPECT_EQ(GetState(wolf), c.dodges ? "DodgeAttack" : "Idle") << c.what;
        // Returns at once for a monster that didn't dodge, since it isn't in that state.
        WaitFor([&] { return GetState(wolf) != "DodgeAttack"; });
        // The leap goes aside and not just along x, so its length is measured in space instead of
        // with GetPlace.
        const float way = (wolf.GetCoords().GetRegionPosition() - TestWorld::kMiddle).Length();
        EXPECT_NEAR(way, c.dodges ? 4 : 0, 0.5f) << c.what;
        ObjectManager::DestroyObject(wolf.GetObjectId());
        m_world.Frame();
    }
}

TEST_F(MonsterReactionsTest, ItRunsFromWhoeverScaresIt) {
    const Character& terror = SpawnPrey(3);
    const Monster& wolf = SpawnFighter(Calm({{"fleeDistance", 10}}));
    GetController(wolf).ScareMe(terror.GetObjectId(), 1500);
    EXPECT_EQ(GetState(wolf), "Scared");
    m_world.Frames(60);
    EXPECT_LT(GetPlace(wolf), -3);
    // 60 frames of 20 ms use up 1200 of the 1500 ms, which leaves 300, give or take two frames.
    EXPECT_NEAR(WaitFor([&] { return GetState(wolf) != "Scared"; }), 300, 2 * TestWorld::kFrameMs);
    EXPECT_LT(WaitForState(wolf, "Idle"), kNever);
    EXPECT_NEAR(GetPlace(wolf), 0, 0.5f) << "home again";
}

TEST_F(MonsterReactionsTest, AScaredOneDrawsItsOffsetsFirst) {
    const Character& terror = SpawnPrey(3);
    const Monster& wolf = SpawnFighter(Calm({{"fleeDistance", 10}}));
    // The same seed is set twice: the test first draws the two numbers itself, then the controller
    // gets the same ones. Nothing else may draw in between. The order counts, as the first number
    // belongs to z and the second to x. Both are spread from -1 to 1 around a point 10 away from
    // the terror.
    SeedGameRand(7);
    const float z = 2 * RandomFraction() - 1, x = 2 * RandomFraction() - 1;
    SeedGameRand(7);
    GetController(wolf).ScareMe(terror.GetObjectId(), 1500);
    const Vec3 goal = wolf.GetPathTarget() - wolf.GetCoords();
    EXPECT_NEAR(goal.x, x - 10, 0.01f);
    EXPECT_NEAR(goal.z, z, 0.01f);
}

TEST_F(MonsterReactionsTest, SleepForgives) {
    auto& player = SpawnHunter<Player>(30);
    gGameEngine->GetPlayerManagerClient()->SetMainPlayer(player.GetObjectId());
    const Monster& wolf = SpawnFighter(kCalm);
    AngerManager& anger = GetController(wolf).GetAngerManager();
    GetController(wolf).BeginSleep();
    anger.SetAnger(player.GetObjectId(), 100);
    m_world.Frames(50);
    // Anger falls by a factor of e^-0.5 in the second that 50 frames take, from 100 to about 60.7.
    EXPECT_NEAR(anger.GetAnger(player.GetObjectId()), 100 * std::exp(-0.5f), 1);
}

// One skill follows another, which may be for somebody else.
TEST_F(MonsterReactionsTest, ABiteCanHaveASequel) {
    m_world.Record("lick", {{"Class", "Skill_AttackWeapon"}, {"skillMaxLevel", 1}, {"skillCooldownTime", 100}});
    for (const std::string behavior : {"", "UseOnSelf", "UseOnLeader", "UseOnAllies"}) {
        SCOPED_TRACE(behavior);
        Monster& prey = SpawnPrey(1.5f, {{"characterLife", 10000}});
        Monster &leader = SpawnFighter(kCalm, -3), &ally = SpawnFighter(kCalm, -2);
        Monster& wolf = SpawnFighter({}, 0,
                                     {{"skillName2", "lick"},
                                      {"skillLevel2", "1"},
                                      {"chainInitialSkill", "bite"},
                                      {"chainNextSkill", "lick"},
                                      {"chainBehavior", behavior}});
        if (behavior == "UseOnLeader") wolf.JoinMe(leader.GetObjectId(), -1, false, false);
        const ControllerMonster& mind = GetController(wolf);
        EXPECT_LT(WaitFor([&] { return mind.GetCurrentSkillID() == GetSkill(wolf, "lick"); }), kNever);
        // The ally at -2 is nearer to the wolf than the leader at -3 and is the one expected for
        // "UseOnAllies".
        const Monster* licked = behavior == "UseOnSelf" ? &wolf : behavior == "UseOnLeader" ? &leader : &ally;
        // A sequel has either an ally or an enemy, and the other id must be 0. An enemy left over
        // from the bite would show up here.
        EXPECT_EQ(mind.GetCurrentAlly(), behavior.empty() ? 0 : licked->GetObjectId());
        EXPECT_EQ(mind.GetCurrentEnemy(), behavior.empty() ? prey.GetObjectId() : 0);
        EXPECT_LT(
            WaitFor([&] { return GetState(wolf) == "Attack" && mind.GetCurrentSkillID() != GetSkill(wolf, "lick"); }),
            kNever)
            << "and on it goes";
        for (Monster* monster : {&prey, &leader, &ally, &wolf}) ObjectManager::DestroyObject(monster);
        m_world.Frames(2);
    }
}

TEST_F(MonsterReactionsTest, ASequelThatIsntReadyCostsNoTime) {
    m_world.Record("lick", {{"Class", "Skill_AttackWeapon"}, {"skillMaxLevel", 1}, {"skillCooldownTime", 100}});
    const Monster& prey = SpawnPrey(1.5f, {{"characterLife", 10000}});
    SpawnFighter(
        {}, 0,
        {{"skillName2", "lick"}, {"skillLevel2", "1"}, {"chainInitialSkill", "bite"}, {"chainNextSkill", "lick"}});
    m_world.Frames(500);
    // 500 frames take ten seconds, in which two bites a second make 20. At 10 points a bite that
    // is 200, so 150 leaves some slack, but not enough for a wolf that stands waiting for its
    // sequel.
    EXPECT_LT(prey.GetCurrentLife(), 10000 - 150) << "two bites a second";
}

TEST_F(MonsterReactionsTest, ASequelAndARageWaitForTheirTurnAndForTheEndOfAStun) {
    m_world.Record("rip", {{"Class", "Skill_AttackWeapon"}, {"skillMaxLevel", 1}, {"offensivePhysicalMin", 1000}});
    const auto getLoss = [this](const Entries& record, float distance, bool isHurt) {
        Monster& prey = SpawnPrey(distance, {{"characterLife", 100000}});
        Monster& wolf = SpawnFighter({{"minSwingPause", 1}, {"maxSwingPause", 1}}, 0,
                                     Join({{"skillName2", "rip"}, {"skillLevel2", "1"}}, record));
        // The lambda returns a number, so it uses EXPECT: an ASSERT would return without a value,
        // which doesn't compile here.
        EXPECT_LT(WaitFor([&] { return GetController(wolf).GetCurrentEnemy() != 0; }), kNever);
        if (isHurt) Hurt(wolf, 90);
        m_world.Frames(10);
        // The stun strikes ten frames after the wound that sets off the rage, which must be
        // neither lost nor spent twice.
        if (isHurt) Afflict(wolf, CombatAttributeType::Stun, 0.5f);
        m_world.Frames(500);
        const int loss = static_cast<int>(100000 - prey.GetCurrentLife());
        for (Monster* monster : {&prey, &wolf}) ObjectManager::DestroyObject(monster);
        m_world.Frames(2);
        return loss;
    };
    const int inTurn = getLoss({{"chainInitialSkill", "bite"}, {"chainNextSkill", "rip"}}, 1.5f, false);
    // A rip takes 1000 and a bite 10, so the loss counts both: 5050 means five rips and five
    // bites. The two may differ by one, as the time can run out between a bite and its sequel.
    EXPECT_NEAR(inTurn % 1000 / 10, inTurn / 1000, 1);
    EXPECT_GE(inTurn, 3000);
    // At 1.5 the wolf is already fighting when it is hurt, at 12 it is still on its way. One rip
    // is due in both cases.
    for (const float distance : {1.5f, 12.0f})
        EXPECT_EQ(getLoss({{"berserkSkillName", "rip"}}, distance, true) / 1000, 1) << distance;
}

TEST_F(MonsterReactionsTest, ARageEndsWithItsFight) {
    m_world.Record("rip", {{"Class", "Skill_AttackWeapon"}, {"skillMaxLevel", 1}, {"offensivePhysicalMin", 1000}});
    const Monster& first = SpawnPrey(12);
    Monster& wolf = SpawnFighter({}, 0, {{"skillName2", "rip"}, {"skillLevel2", "1"}, {"berserkSkillName", "rip"}});
    ASSERT_LT(WaitForState(wolf, "Pursue"), kNever);
    Hurt(wolf, 90);
    m_world.Frames(2);
    ObjectManager::DestroyObject(ObjectManager::GetObject(first.GetObjectId()));
    ASSERT_LT(WaitForState(wolf, "Idle"), kNever);
    // With its life restored, the wolf has no new cause for a rage, so a rip could only be left
    // over from the first fight. It would take 1000, far more than the 500 allowed.
    wolf.GetBio().SetCurrentLife(100);
    const Monster& next = SpawnPrey(3, {{"characterLife", 10000}});
    EXPECT_LT(WaitFor([&] { return next.GetCurrentLife() < 10000; }), kNever);
    EXPECT_GT(next.GetCurrentLife(), 9500);
}

TEST_F(MonsterReactionsTest, ItHealsAFriendInNeed) {
    Monster& friendly = SpawnFighter(kCalm, 3);
    const Character& hunter = SpawnPrey(30);
    // With no chance to answer the distress call, the healer can't go for the hunter instead, and
    // the heal is the one answer left.
    Monster& healer = SpawnFighter(Calm({{"healAllyHealthPercentage", 50}, {"ChanceToRespondToDistressCall", 0}}));
    GetController(healer).SetHealSkill(GetSkill(healer, "bite"), 60000);
    const auto call = [&] {
        healer.AllyAttacked(friendly.GetObjectId(), hunter.GetObjectId());
        return GetController(healer).GetCurrentAlly();
    };
    EXPECT_EQ(call(), 0u) << "it is well enough";
    Hurt(friendly, 60);
    EXPECT_EQ(call(), friendly.GetObjectId());
}

TEST_F(MonsterReactionsTest, WhoeverFindsNoRoomAtThePreyWaits) {
    // The single slot goes to the wolf that starts nearer, at 1 instead of -3. The prey has life
    // enough to outlast the whole wait, as its death would end the contest for the slot.
    const Character& prey = SpawnPrey(10, {{"numAttackSlots", 1}, {"characterLife", 100000}});
    const Monster& first = SpawnFighter({}, 1);
    const Monster& second = SpawnFighter({}, -3, {{"unarmedWaitingAnimation1", "clip.anm"}});
    ASSERT_LT(WaitForState(first, "Attack"), kNever);
    EXPECT_LT(WaitForState(second, "WaitToAttack"), kNever);
    bool walks = false;
    for (int frame = 0; frame < 500; ++frame, m_world.Frame())
        walks |= GetState(second) == "WaitToAttack" && second.GetActionState() == ActionState::Walk;
    EXPECT_TRUE(walks) << "it doesn't stand still meanwhile";
    ASSERT_TRUE(prey.IsAlive());
    ObjectManager::DestroyObject(first.GetObjectId());
    EXPECT_LT(WaitForState(second, "Attack"), kNever) << "there is room now";
}

// They see 15 metres.
TEST_F(MonsterReactionsTest, ACrowdWithoutRoomStaysAroundItsPrey) {
    const Character& prey = SpawnPrey(10, {{"numAttackSlots", 1}, {"characterLife", 100000}});
    std::vector<const Monster*> pack;
    // The pack starts at places 1 down to -4 with the prey at 10, so the last wolf is 14 away and
    // still sees it. During 30 seconds of jostling, nobody may drift beyond 20.
    for (int i = 0; i < 6; ++i) pack.push_back(&SpawnFighter({}, 1.0f - static_cast<float>(i)));
    float farthest = 0;
    for (int frame = 0; frame < 1500; ++frame, m_world.Frame()) {
        for (const Monster* wolf : pack)
            farthest = std::max(farthest, World::GetDistance(wolf->GetCoords(), prey.GetCoords()));
    }
    EXPECT_LT(farthest, 15 + 5);
}

TEST_F(MonsterReactionsTest, WhoeverCantReachItsPreyGoesHomeWhenItHasGone) {
    Monster& prey = SpawnPrey(10);
    // Both places are fenced in before the wolf appears, so the prey is out of reach before and
    // after its jump. At 90 it is also far out of sight, and the wolf has to stop waiting and walk
    // home.
    FenceIn(10, 1.5f);
    FenceIn(90, 1.5f);
    const Monster& wolf = SpawnFighter();
    ASSERT_LT(WaitForState(wolf, "WaitToAttack"), kNever);
    prey.TeleportToLocation(WorldCoords(m_world.At(TestWorld::kMiddle.x + 90, TestWorld::kMiddle.z)));
    EXPECT_LT(WaitForState(wolf, "Idle"), 15000);
    EXPECT_NEAR(GetPlace(wolf), 0, 0.5f);
}

}  // namespace GAME
