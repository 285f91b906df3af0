// Monsters that lie in ambush or never move, and what else lives or seems to.
#include "engine/core/Engine.h"
#include "engine/graphics/GraphicsAnim.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "engine/world/World.h"
#include "game/items/Item.h"
#include "game/monsters/AmbientCharacter.h"
#include "game/monsters/Puppet.h"
#include "tests/monsters/FightingFixture.h"

namespace GAME {

using testing::AnyOf;

// Runs short scenes with monsters under the hidden, stationary and totem controllers, and with a
// guard, ambient characters and a puppet. Each scene writes its records, spawns from them, lets a
// number of frames pass and then looks at state, life, place or animation. The numbers given to
// the spawning helpers are metres from the middle along x, and the scenes depend on which of them
// lie within a controller's reach.
class MonsterControllersTest : public FightingFixture {};

TEST_F(MonsterControllersTest, AHiddenOneWaitsUntilAFoeIsClose) {
    Character& foe = SpawnPrey(5.1f);
    // A friend, nearer than the foe will ever be before the ambush, to show that closeness alone
    // isn't enough.
    SpawnFighter({}, 2);
    const Monster& ambusher = SpawnFighter({}, 0, {{"unarmedSpawnAnimation1", "clip.anm"}}, "ControllerMonsterHidden");
    m_world.Frames(50);
    EXPECT_EQ(GetState(ambusher), "Startup");
    EXPECT_FALSE(ambusher.GetPoppedOut()) << "nobody but a friend is close";

    // From 5.1 to 4.8, so the distance that wakes the ambusher must lie between the two.
    foe.SetPathPosition(foe.GetCoords().TransformPoint({-0.3f, 0, 0}));
    m_world.Frames(2);
    EXPECT_TRUE(ambusher.GetPoppedOut());
    // Popping out and leaving "Startup" are two steps: the flag is set first, and the state lasts
    // while the spawn animation plays.
    EXPECT_EQ(GetState(ambusher), "Startup") << "while it appears";
    m_world.Frames(30);
    EXPECT_THAT(GetState(ambusher), AnyOf("Pursue", "Attack"));

    ambusher.GetMonsterController()->SetState("Startup");
    EXPECT_EQ(GetState(ambusher), "Idle") << "it can't hide again";

    // At 60 it has no foe near, so it is the stun that brings it out of hiding. Once that is over
    // it must be idle, not back in "Startup".
    Monster& stunned = SpawnFighter({}, 60, {}, "ControllerMonsterHidden");
    Afflict(stunned, CombatAttributeType::Stun, 1);
    m_world.Frames(60);
    ASSERT_EQ(GetState(stunned), "Idle");
    stunned.GetMonsterController()->SetState("Startup");
    EXPECT_EQ(GetState(stunned), "Idle") << "nor can this one";
}

TEST_F(MonsterControllersTest, AStationaryOneFightsWhoeverIsInReach) {
    for (const char* mind : {"ControllerStationaryMonster", "ControllerTotem"}) {
        // Out of reach at -6, and there before the other prey, so for 100 frames the totem has
        // somebody to hate but nobody to hit.
        const Character& far = SpawnPrey(-6);
        // Told to flee when an enemy is close, which must have no effect on one that can't move;
        // the check of its place below covers this too.
        const Monster& totem = SpawnFighter({{"FleeBehavior", "FleeWhenEnemyClose"}}, 0, {}, mind);
        m_world.Frames(100);
        EXPECT_EQ(GetState(totem), "Idle") << mind;
        // The order is dropped at once: the state is read without a frame in between.
        totem.GetMonsterController()->QuestCommandMove("away", 0, m_world.At(500, 500), true);
        EXPECT_EQ(GetState(totem), "Idle") << mind;

        const Character& close = SpawnPrey(1.2f);
        EXPECT_LT(WaitFor([&] { return !close.IsAlive(); }), kNever) << mind << ", though it hates the other more";
        EXPECT_EQ(far.GetCurrentLife(), far.GetLifeLimit());
        ObjectManager::DestroyObject(far.GetObjectId());
        EXPECT_NEAR(GetPlace(totem), 0, 0.01f);

        // Called directly, with no frame between them, so what is tested is the way back from the
        // ground and not how it got there.
        totem.GetMonsterController()->BeginKnockdown();
        totem.GetMonsterController()->EndKnockdown();
        EXPECT_LT(WaitForState(totem, "Idle"), kNever) << "it gets up again";
        // The next controller is tried on the same spot, so whatever is left of this round would
        // stand within its reach.
        ObjectManager::DestroyObject(totem.GetObjectId());
        ObjectManager::DestroyObject(close.GetObjectId());
        m_world.Frame();
    }
}

TEST_F(MonsterControllersTest, NothingHurtsAGuard) {
    // The record says outright that it is not invincible, and 100 damage meets a life of 10. What
    // saves it must therefore be the Guard class and not its data.
    auto& guard = m_world.Spawn<Guard>(AddRecord("Guard", {{"characterLife", 10}, {"invincible", false}}));
    m_world.Frame();
    Hurt(guard, 100);
    m_world.Frames(10);
    EXPECT_TRUE(guard.IsAlive());
}

TEST_F(MonsterControllersTest, AStoogeLeavesSomethingBehind) {
    m_world.Record("stuffing", {{"Class", "Item"}, {"cannotPickUp", false}});
    // Both characters get the same loot and skill entries and differ in their controller type
    // alone.
    const auto spawn = [&](const char* type) -> AmbientCharacter& {
        auto& character = m_world.Spawn<AmbientCharacter>(AddRecord("AmbientCharacter", {{"characterLife", 10},
                                                                                         {"controllerType", type},
                                                                                         {"chanceToEquipMisc2", 10},
                                                                                         {"chanceToEquipMisc2Item1", 1},
                                                                                         {"lootMisc2Item1", "stuffing"},
                                                                                         {"skillName1", "bite"},
                                                                                         {"skillLevel1", "1"},
                                                                                         {"skill1", "bite"}}));
        m_world.Frames(2);
        return character;
    };
    // This type gives it no controller at all, and an id of 0 says so.
    EXPECT_EQ(spawn("Wise").GetControllerId(), 0u);

    AmbientCharacter& dummy = spawn("Stooge");
    // "skill1" refers by name to a skill from the numbered list above it, so an id other than 0
    // means that the name was found there.
    EXPECT_NE(dummy.GetSkillId1(), 0u);
    Hurt(dummy, 100);
    EXPECT_LT(WaitFor([&] { return dummy.GetLifeState() == LifeState::Dead; }), kNever);
    m_world.Frame();
    std::vector<Entity*> nearby;
    // The sphere returns entities of all kinds, the characters included, hence the cast to pick
    // out the items. The living one has the same loot entries, so a count of exactly 1 also means
    // that it has dropped nothing.
    gEngine->GetWorld()->GetEntitiesInSphere(nearby, &m_world.GetRegion(), {TestWorld::kMiddle, 20});
    EXPECT_EQ(std::ranges::count_if(nearby, [](const Entity* entity) { return DynamicCast<Item>(entity) != nullptr; }),
              1);
}

TEST_F(MonsterControllersTest, AmbientCharactersIdleAsOnOtherMachines) {
    m_world.Record("idle.anm", {{"length", 30}});
    // Once with no controller type named and once with one, as the idle animation must not depend
    // on it.
    for (const char* type : {"", "Stooge"}) {
        const auto& bird = m_world.Spawn<AmbientCharacter>(
            AddRecord("AmbientCharacter", {{"controllerType", type},
                                           {"characterLife", 10},
                                           {"unarmedSpawnAnimation1", "clip.anm"},
                                           {"unarmedAttackIdleAnimation1", "idle.anm"}}));
        // Long enough for the spawn animation to end; until then that would be the current one.
        m_world.Frames(200);
        const GraphicsAnim* animation = bird.GetCurrentAnimation();
        // With no animation at all, the empty name makes the check fail instead of crashing the
        // test.
        EXPECT_EQ(animation ? animation->GetName() : "", "idle.anm") << type;
    }
}

TEST_F(MonsterControllersTest, APuppetPlaysItsPartAndFades) {
    auto& puppet = m_world.Spawn<Puppet>(AddRecord(
        "Puppet",
        {{"startAnimation", "clip.anm"}, {"startAnimationSpeed", 1}, {"fadeInTime", 0.5}, {"fadeOutTime", 0.1}}));
    // The puppet deletes itself in the end, and the reference is then no longer valid, so the last
    // checks look it up by its id.
    const unsigned id = puppet.GetObjectId();
    puppet.StartAnimating();
    // One step of 250 ms is half of the fade-in time of 0.5 s, so the colour should have reached
    // 0.5.
    m_world.Frame(250);
    EXPECT_NEAR(puppet.GetMeshInstance()->GetDiffuseColor().r, 0.5f, 0.01f);
    EXPECT_FALSE(puppet.IsReady());
    m_world.Frames(20);
    EXPECT_TRUE(puppet.IsReady());
    puppet.ReleaseToWorld();
    // The fade-out takes 0.1 s: after 3 frames it is still under way, after 8 it is over and the
    // puppet is gone.
    m_world.Frames(3);
    EXPECT_NE(ObjectManager::GetObject(id), nullptr);
    m_world.Frames(5);
    EXPECT_EQ(ObjectManager::GetObject(id), nullptr);
}

}  // namespace GAME
