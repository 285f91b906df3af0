// The bosses that fight alone, and the one in chains.
#include <limits>

#include "engine/graphics/GraphicsMeshInstance.h"
#include "game/character/AnimationSet.h"
#include "game/effects/FxPak.h"
#include "game/foundation/GameEvents.h"
#include "game/inventory/EquipManager.h"
#include "game/monsters/bosses/Cerberus.h"
#include "game/monsters/bosses/Hades.h"
#include "game/monsters/bosses/Ormenos.h"
#include "game/monsters/bosses/TyphonChained.h"
#include "game/skills/attacks/Skill_AttackTelekinesis.h"
#include "game/skills/projectiles/ProjectileTelekinesis.h"
#include "game/world/FixedItemTeleport.h"
#include "tests/monsters/bosses/BossFixture.h"

namespace GAME {

using testing::IsEmpty;
using testing::SizeIs;

// --- The roar --------------------------------------------------------------------------------------------------------

class CerberusTest : public BossFixture {
protected:
    // Both skills are buffs on the boss itself and last long enough to be seen after the roar. The
    // chance is left to the caller: a high one brings the roar soon, a lower one leaves time to
    // fight in between.
    Monster& SpawnCerberus(int roarChance) {
        for (const char* name : {"growl", "howl"})
            AddSkill(name, "Skill_BuffSelfDuration", {{"skillActiveDuration", 9}});
        return Place(AddBoss("Cerberus", "ControllerCerberus", {},
                             Join(Knows({"growl", "howl"}),
                                  {{"roarChance", roarChance}, {"roarSkill1", "growl"}, {"roarSkill2", "howl"}})));
    }
    // A buff counts as on while its skill can be tracked on the boss itself.
    static bool IsOn(const Monster& boss, const char* skill) {
        return ObjectManager::GetObject<Skill>(GetSkill(boss, skill))->IsTrackable(boss.GetObjectId());
    }
};

TEST_F(CerberusTest, ItRoarsWithBothSkillsAndFightsOn) {
    // The prey needs enough life to outlast several rounds of bites.
    const Character& prey = SpawnPrey(2, {{"characterLife", 10000}});
    const Monster& boss = SpawnCerberus(20);
    ASSERT_LT(WaitForState(boss, "Roar"), kNever);
    // The two skills come one after the other within a single roar: the growl first, and the howl
    // by the time the boss leaves the state.
    EXPECT_LT(WaitFor([&] { return IsOn(boss, "growl"); }), 500);
    EXPECT_FALSE(IsOn(boss, "howl"));
    EXPECT_LT(WaitFor([&] { return GetState(boss) != "Roar"; }), 1000);
    EXPECT_TRUE(IsOn(boss, "howl"));
    // The life is read after the roar, so a loss from here on shows that the boss bites again.
    const float life = prey.GetCurrentLife();
    EXPECT_LT(WaitFor([&] { return prey.GetCurrentLife() < life; }), kNever);

    ASSERT_LT(WaitForState(boss, "Roar"), kNever);
    // The stun begins and ends without a frame between, which takes the boss out of the roar
    // before the roar has finished by itself.
    GetController(boss).BeginStun();
    GetController(boss).EndStun();
    EXPECT_EQ(WaitForState(boss, "Roar"), kNever) << "a broken-off roar never comes again";
}

TEST_F(CerberusTest, ItDoesNotRoarAtAnEnemyThatIsGone) {
    Character& prey = SpawnPrey(2);
    const Monster& boss = SpawnCerberus(1000);
    ASSERT_LT(WaitForState(boss, "Roar"), kNever);
    // The first roar has to be over, or the wait at the end would see that one.
    ASSERT_LT(WaitFor([&] { return GetState(boss) != "Roar"; }), kNever);
    // The attack is set by hand so that the state surely holds the id of the prey, which is then
    // destroyed before the controller's next update. With a chance this high, a roar would soon
    // follow if the enemy were still there.
    GetController(boss).SetState("Attack", ControllerAIStateData::ForEnemy(prey.GetObjectId(), GetSkill(boss, "bite")));
    ObjectManager::DestroyObject(&prey);
    EXPECT_EQ(WaitForState(boss, "Roar"), kNever);
}

TEST_F(CerberusTest, ItRoarsAgainWhenItHasRisenFromARoar) {
    SpawnPrey(2, {{"characterLife", 10000}});
    Monster& model = SpawnCerberus(1000);
    // This model serves just to get the name of a complete Cerberus record. The boss below names
    // it as its bones, so a second Cerberus rises from that record when the first dies.
    const std::string bones = model.GetObjectName();
    ObjectManager::DestroyObject(&model);
    Monster& boss = Place(
        AddBoss("Cerberus", "ControllerCerberus", {},
                Join(Knows({"growl", "howl"}),
                     {{"roarChance", 1000}, {"roarSkill1", "growl"}, {"roarSkill2", "howl"}, {"bonesName", bones}})));
    ASSERT_LT(WaitForState(boss, "Roar"), kNever);
    // The blow falls during the roar, so the boss dies with the roar unfinished. The risen one
    // must not inherit that and has to roar by itself.
    Hurt(boss, 1000);
    ASSERT_LT(WaitFor([&] { return FindAll<Cerberus>().size() == 2; }), kNever);
    // The comparison serves as an index: if the first entry is the dead boss it gives 1, otherwise
    // 0, so the other one of the two is taken.
    const Monster* risen = FindAll<Cerberus>()[FindAll<Cerberus>()[0] == &boss];
    EXPECT_LT(WaitForState(*risen, "Roar"), kNever);
}

// --- Two stages ------------------------------------------------------------------------------------------------------

class HadesTest : public BossFixture {
protected:
    // Stage 0 stands for a boss without stages. The frame gives the controller its chance to set
    // the life before a test reads it.
    Monster& SpawnStage(int stage, int life) {
        Monster& boss = Place(AddBoss("Hades", "ControllerHades", {{"stageNum", stage}},
                                      {{"characterLife", life}, {"invincible", stage == 2}}));
        m_world.Frame();
        return boss;
    }
};

TEST_F(HadesTest, TheSecondStageBeginsWithTheHalfThatTheFirstLeft) {
    // This value is static and outlives a boss and even a test, so it is cleared to begin from a
    // known state.
    ControllerHades::m_nPrevHealth = 0;
    EXPECT_EQ(SpawnStage(2, 3000).GetCurrentLife(), 3000) << "nothing is remembered yet";

    Monster &first = SpawnStage(1, 1001), &ordinary = SpawnStage(0, 1001);
    // Exactly half of 1001 is left, and that is still enough to live; the next blow takes it below
    // half.
    Hurt(first, 500.5f);
    m_world.Frame();
    EXPECT_TRUE(first.IsAlive());
    Hurt(first, 400);
    Hurt(ordinary, 900);
    EXPECT_LT(WaitForState(first, "Dead"), kNever);
    // This one has 101 of 1001 left, far below half, and lives on because it has no stages.
    EXPECT_TRUE(ordinary.IsAlive());

    // Half of 1001 is 500.5, cut to 500. The 100.5 that were left after the last blow play no
    // part.
    EXPECT_EQ(SpawnStage(2, 3000).GetCurrentLife(), 500) << "although it is invincible";
    // The remembered half can lower the life but not raise it: 300 is less than 500, so it stays.
    EXPECT_EQ(SpawnStage(2, 300).GetCurrentLife(), 300);

    Monster& struckDown = SpawnStage(1, 2000);
    // A single blow beyond the whole life skips the point where half is left, yet half of 2000 has
    // to be remembered, in place of the 500 from before.
    Hurt(struckDown, 5000);
    EXPECT_LT(WaitForState(struckDown, "Dead"), kNever);
    EXPECT_EQ(SpawnStage(2, 3000).GetCurrentLife(), 1000) << "its own first stage's, not that of an earlier fight";
}

// --- The sickle and the chains ---------------------------------------------------------------------------------------

class ChainsTest : public BossFixture {
protected:
    ChainsTest() {
        m_world.Record("smoke", {{"Class", "EffectEntity"}});
        m_world.Record("chains", {{"Class", "TyphonChains"}, {"burstFX", "spark"}, {"dissolveEffect", "smoke"}});
        m_world.Record("rock", {{"Class", "ProjectileTelekinesis"}, {"actorRadius", 0.3}, {"projectileVelocity", 10}});
        // The chains break at frame 10 and the portal opens at frame 20, so a test can look at the
        // scene between the two.
        m_world.Record(
            "break.anm",
            {{"length", 30}, {"callbackNames", {"BreakTheChains", "OpenPortal"}}, {"callbackFrames", {10, 20}}});
    }

    // The boss stands 10 from the middle, from where the distances in the tests are counted. The
    // name of the chains can be that of a record of another class, to try the scene without them.
    Monster& PlaceTyphon(const char* chains = "chains") {
        return Place(AddBoss("TyphonChained", "ControllerTyphonChained",
                             {{"randomEmoteMinTime", 100}, {"randomEmoteMaxTime", 100}},
                             {{"chains", chains},
                              {"unarmedChatAnimation1", "break.anm"},
                              {"unarmedEmoteAnimation1", "clip.anm"},
                              {"dissolveEffect", "smoke"}}),
                     10);
    }
    // An empty hand gives 0.
    static unsigned GetRightHand(const Monster& monster) {
        return monster.GetCombatManager().GetEquipManager().GetItemId(EquipLocations::RightHand);
    }
};

TEST_F(ChainsTest, TheChainLaserTakesTheSickleForGood) {
    m_world.Record("laser", {{"Class", "ChainLaserBeam"}});
    m_world.Record("sickle", {{"Class", "Item"}});
    AddSkill("chain laser", "Skill_OrmenosChainLaser", {{"chainLaserBeam", "laser"}});
    PlaceTyphon();
    Place(AddBoss("Ormenos", "ControllerOrmenos", {},
                  Join(Knows({"chain laser"}), {{"sickleExplosion", "spark"},
                                                {"chanceToEquipRightHand", 100},
                                                {"chanceToEquipRightHandItem1", 1},
                                                {"lootRightHandItem1", "sickle"}})));
    // Reloading replaces the objects, so the boss is looked up anew and earlier references to it
    // must not be used. The check for effects makes sure that loading doesn't show the explosion
    // of the sickle again.
    const auto reload = [&]() -> Monster& {
        ReloadLevel();
        m_world.Frames(2);
        EXPECT_THAT(FindAll<FxPak>(), IsEmpty());
        return *FindAll<Ormenos>().at(0);
    };
    m_world.Frames(2);
    // The sickle has to survive a reload while the boss still holds it; otherwise the empty hand
    // at the end would prove nothing.
    Monster& boss = reload();
    ASSERT_NE(GetRightHand(boss), 0u);
    GetController(boss).QuestCommandUseSkill(GetSkill(boss, "chain laser"), 0, 0, false);
    EXPECT_LT(WaitFor([&] { return GetRightHand(boss) == 0; }), kNever);
    EXPECT_THAT(FindAll<FxPak>(), SizeIs(1));

    // The record gives the sickle with a chance of 100, so a boss that rolled its equipment again
    // on loading would have it back. The second round shows that the empty hand is also saved from
    // a boss that was itself loaded.
    for (int i = 0; i < 2; ++i) EXPECT_EQ(GetRightHand(reload()), 0u);
    EXPECT_FALSE(m_world.HasLogged("not found"));
}

TEST_F(ChainsTest, OrmenosThrowsToTheEndAndHisRocksExplodeWithHim) {
    AddSkill("throw", "Skill_AttackTelekinesis", {{"distanceProfile", "Boss"}, {"headVelocity", 4}});
    const Character& prey = SpawnPrey(-8, {{"causesAnger", false}});
    // The rock at 4 is the one to be picked up. The other two stand on either side of the reach of
    // the final explosion, which lies between 29 and 35.
    const auto &held = Place<ProjectileTelekinesis>("rock", 4), &near = Place<ProjectileTelekinesis>("rock", 29),
               &far = Place<ProjectileTelekinesis>("rock", 35);
    Monster& boss =
        Place(AddBoss("Ormenos", "ControllerOrmenos", {{"minSwingPause", 9}, {"maxSwingPause", 9}}, Knows({"throw"})));
    m_world.Frames(2);
    auto& skill = *ObjectManager::GetObject<Skill_AttackTelekinesis>(GetSkill(boss, "throw"));
    GetController(boss).SetState("Attack", ControllerAIStateData::ForEnemy(prey.GetObjectId(), skill.GetObjectId()));
    // The swipe is called directly, so the test doesn't depend on an animation to pick up the
    // rock.
    skill.SwipeAction(boss, "Swipe", 0, {});
    ASSERT_TRUE(held.IsInUse());
    // The end of the animation doesn't end the attack while a rock is held. Once Cancel has let go
    // of it, the same event leads on to the pursuit.
    GetController(boss).HandleEvent("End");
    EXPECT_EQ(GetState(boss), "Attack");
    skill.Cancel(boss);
    GetController(boss).HandleEvent("End");
    EXPECT_EQ(GetState(boss), "Pursue") << "to bite";

    GetController(boss).KillMe(false);
    EXPECT_FALSE(near.IsVisible());
    EXPECT_TRUE(far.IsVisible());
}

TEST_F(ChainsTest, AQuestBreaksTheChainsAndSendsTheBossToThePortal) {
    // The captures have to stand before the commands, or an early event would be missed.
    const auto& animations = m_world.Capture<GameEvent_QuestAnimationCompleted>();
    const auto& moves = m_world.Capture<GameEvent_QuestMoveCompleted>();
    const std::string teleporter = AddRecord("FixedItemTeleport", {{"staticPortal", true}, {"locked", true}});
    // Seen from the boss at 10 these are 35 and 50 away, and just the nearer one is to be
    // unlocked.
    const auto &near = Place<FixedItemTeleport>(teleporter, 45), &far = Place<FixedItemTeleport>(teleporter, 60);
    Monster& boss = PlaceTyphon();
    SpawnPrey(8);
    // Neither the enemy nearby nor this blow may stir the boss: twelve seconds later it is still
    // chained and alive.
    Hurt(boss, 1000);
    m_world.Frames(600);
    EXPECT_EQ(GetState(boss), "Chained");
    EXPECT_TRUE(boss.IsAlive());

    auto* chains = DynamicCast<TyphonChains>(boss.GetAttachedEntity(0));
    ASSERT_TRUE(chains);
    GetController(boss).SetQuestAnimationIdTag("earlier");
    // The command asks for a loop, yet the animation must finish once and lead on to the walk.
    GetController(boss).QuestCommandPlayAnimation("break", AnimationSet_Type::Special, /*looping=*/true, false);
    // The bursts appear at frame 10 of the animation, when the portal is still locked, since its
    // callback comes at frame 20.
    EXPECT_LT(WaitFor([&] { return FindAll<FxPak>().size() == 3; }), 500);
    EXPECT_EQ(chains->GetNumAttachedEntities(), 1u);
    EXPECT_TRUE(near.IsLocked());
    EXPECT_LT(WaitForState(boss, "WaitToWalk"), 1000);
    EXPECT_TRUE(chains->GetMeshInstance()->GetIsDissolved());
    EXPECT_FALSE(near.IsLocked());
    EXPECT_TRUE(far.IsLocked());

    GetController(boss).QuestCommandMove("go", 0, m_world.At(530, 512), false);
    m_world.Frames(500);
    // The middle lies at 512, so the target of 530 is a place of 18.
    EXPECT_NEAR(GetPlace(boss), 18, 0.5f);
    ASSERT_THAT(animations, SizeIs(1));
    // The event carries the tag that was set before the command, not the name "break". No tag was
    // set for the move, so its tag is empty and not "go".
    EXPECT_EQ(animations[0].idTag, "earlier");
    ASSERT_THAT(moves, SizeIs(1));
    EXPECT_EQ(moves[0].idTag, "");

    // The animation of the fixture has no such callback, so it is sent by hand.
    boss.AnimationCallback(0, "EnterPortal");
    m_world.Frames(2);
    EXPECT_TRUE(boss.GetMeshInstance()->GetIsDissolved());
}

TEST_F(ChainsTest, TheSceneGoesOnWhereverItsLevelWasLeft) {
    const auto& moves = m_world.Capture<GameEvent_QuestMoveCompleted>();
    PlaceTyphon();
    m_world.Frames(5);
    // Each reload makes a new boss, so a reference from an earlier one is dead after the next
    // call.
    const auto reload = [&]() -> TyphonChained& {
        ReloadLevel();
        m_world.Frames(2);
        return *FindAll<TyphonChained>().at(0);
    };
    EXPECT_EQ(GetState(reload()), "Chained");
    EXPECT_TRUE(reload().GetChains());
    GetController(reload()).QuestCommandPlayAnimation("", AnimationSet_Type::Special, /*looping=*/false, false);
    // Two frames leave the animation short of frame 10, so the level is saved while the chains
    // still hold. After loading, the scene has to play from there to the end without a new
    // command.
    m_world.Frames(2);
    EXPECT_LT(WaitForState(reload(), "WaitToWalk"), 1000) << "its chains break again";
    EXPECT_EQ(GetState(reload()), "WaitToWalk");
    EXPECT_FALSE(reload().GetChains());

    GetController(reload()).QuestCommandMove("go", 0, m_world.At(560, 512), false);
    // The way from 10 to 48 takes longer than this one second, so the level is left in the middle
    // of the walk. The boss must then arrive, and report it, without being told again.
    m_world.Frames(50);
    const TyphonChained& walker = reload();
    EXPECT_LT(GetPlace(walker), 40);
    EXPECT_LT(WaitFor([&] { return !moves.empty(); }), kNever);
    EXPECT_NEAR(GetPlace(walker), 48, 0.5f);

    FindAll<TyphonChained>().at(0)->AnimationCallback(0, "EnterPortal");
    m_world.Frames(5);
    EXPECT_FALSE(walker.IsVisible());
    // A boss that has gone through the portal must not reappear when its level is loaded.
    EXPECT_FALSE(reload().IsVisible());
}

TEST_F(ChainsTest, WithoutChainsTheSceneGoesOn) {
    // The record "spark" stands in the place of the chains but isn't of their class, and no
    // callback that needs chains may stop the scene.
    const Monster& boss = PlaceTyphon("spark");
    GetController(boss).QuestCommandPlayAnimation("", AnimationSet_Type::Special, /*looping=*/false, false);
    EXPECT_LT(WaitForState(boss, "WaitToWalk"), kNever);
    m_world.Make<Monster>(PlaceTyphon().GetObjectName());  // its chains are never attached, and mustn't be left over
}

TEST(OrmenosDropZoneTest, OnlyTheEditorCanPickIt) {
    for (const bool isEditor : {false, true}) {
        // The mode belongs to the world, so each round needs a world of its own.
        TestWorld world({.editor = isEditor});
        world.Record("zone", {{"Class", "OrmenosDropZone"}, {"radius", 5}});
        const auto& zone = world.Spawn<OrmenosDropZone>("zone");
        EXPECT_EQ(zone.IsVisible(), isEditor);
        // A ray that hits nothing leaves the distance of a new Intersection at infinity.
        constexpr float kMiss = std::numeric_limits<float>::infinity();
        // The rays run along x against a radius of 5. At 3 to the side the sphere reaches 4 along
        // x, since 25 - 9 = 16, so a ray from -10 meets it at -4, after 6. From inside the
        // distance is 0. At 6 to the side the ray passes by, and from 6 along x the sphere lies
        // behind it.
        const std::pair<Vec3, float> cases[] = {
            {{-10, 0, 3}, 6}, {{1, 0, 0}, 0}, {{-10, 0, 6}, kMiss}, {{6, 0, 0}, kMiss}};
        for (const auto& [from, distance] : cases) {
            Intersection hit;
            zone.GetIntersection({TestWorld::kMiddle + from, {1, 0, 0}}, hit, kSurfaceNone);
            EXPECT_EQ(hit.distance, isEditor ? distance : kMiss);
        }
    }
}

}  // namespace GAME
