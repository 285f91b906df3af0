/*
 * Tests the ways a player comes to stand in another place: a teleport, a respawn, or the return of
 * a level that was taken away under him. The fixture builds a world with one more region at x =
 * 5000, spawns the player and makes him the main player. A typical test then starts a move, runs
 * frames and checks both the player's region and which levels are loaded. The calls only set the
 * move off; loading and arrival take frames, so the frame counts decide which stage a check sees.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/network/ConnectionManager.h"
#include "engine/world/LevelState.h"
#include "engine/world/World.h"
#include "game/character/AnimationSet.h"
#include "game/core/GameActivity.h"
#include "game/core/GameEngine.h"
#include "game/network/NetworkRegionLoader.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/Player.h"
#include "game/world/Travel.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

// Far from the player there is a region whose level isn't loaded.
class TeleportTest : public testing::Test {
protected:
    // The order matters: the record has to exist before Spawn can use it, and the player needs his
    // object id before he can be made the main player. m_world is a member and so is built before
    // this body touches gEngine and gGameEngine.
    TeleportTest() {
        m_world.Record("player", {{"Class", "Player"}, {"characterLife", 50}});
        m_far =
            gEngine->GetWorld()->AddRegion({.id = 2, .name = "far", .offset = {5000, 0, 0}, .size = {100, 50, 100}});
        m_player = &m_world.Spawn<Player>("player");
        gGameEngine->GetPlayerManagerClient()->SetMainPlayer(m_player->GetObjectId());
        m_world.Frame();
    }

    // The grave record is named in the game engine's settings, while the riftgate stands under a
    // fixed path. Both are here for the test that creates one of each; the others do without them.
    TestWorld m_world{
        {.gameEngine = {{"gravestoneRecord", "grave"}},
         .records = {{"grave", {{"Class", "FixedItemGravestone"}}},
                     {"records/level art/riftgates/riftgate_personal.dbr", {{"Class", "FixedItemTeleport"}}}}}};
    Region* m_far;
    Player* m_player;
};

// Target coordinates are those of the world: 5010 less the region's offset of 5000 gives the 10
// that is checked at the end. The second call aims at 5050 and would give 50, so the final
// position also shows that a teleport under way ignores a further one.
TEST_F(TeleportTest, ThePlayerArrivesInALoadedPlace) {
    gGameEngine->InitiatePlayerTeleport(5010, 0, 20, TeleportEffect::None, false);
    gGameEngine->InitiatePlayerTeleport(5050, 0, 20, TeleportEffect::None, false);  // he is on his way already
    // After three frames the player must still be in his old region and the far level must not be
    // loaded yet. Starting to load earlier would break this check.
    m_world.Frames(3, 100);
    EXPECT_TRUE(m_player->IsTeleporting());
    EXPECT_EQ(m_player->GetRegion(), &m_world.GetRegion());
    EXPECT_FALSE(m_far->IsLevelLoaded()) << "the screen is still closing";

    m_world.Frames(20, 100);
    EXPECT_TRUE(m_far->IsLevelLoaded());
    EXPECT_FALSE(m_player->IsTeleporting());
    EXPECT_EQ(m_player->GetRegion(), m_far);
    EXPECT_EQ(m_player->GetCoords().GetRegionPosition(), Vec3(10, 0, 20));
    // No activity with the number 1 may be left over once the player has arrived.
    EXPECT_EQ(ActivityManager::Get()->GetActivity(1), nullptr);
}

// A host unloads what isn't around the player, also what has just been loaded for him.
TEST_F(TeleportTest, TheLevelsAroundThePlayerAreThereWhateverTheHostHasUnloaded) {
    // Its box starts at x = 5100, just where the far region ends, so it counts as a neighbour of
    // the place he goes to.
    Region* next =
        gEngine->GetWorld()->AddRegion({.id = 3, .name = "next", .offset = {5100, 0, 0}, .size = {100, 50, 100}});
    // Plays the host: after each frame it unloads whatever isn't around the region the player is
    // in at that moment. During the teleport that is still the old region, so the far level gets
    // thrown out as soon as it is loaded and has to be there again on arrival.
    const auto frames = [&](int count) {
        for (int i = 0; i < count; ++i) {
            m_world.Frame(100);
            World& world = *gEngine->GetWorld();
            const std::vector<Region*> around = world.GetRegionsAround(m_player->GetRegion());
            // The loop walks a copy of the list, because unloading a level may change the world's
            // own list in the middle of the iteration.
            for (Region* region : std::vector(world.GetLoadedRegions())) {
                if (std::ranges::find(around, region) == around.end()) world.UnloadLevel(region);
            }
        }
    };
    gGameEngine->InitiatePlayerTeleport(5010, 0, 20, TeleportEffect::None, false);
    frames(20);
    EXPECT_EQ(m_player->GetRegion(), m_far);
    EXPECT_TRUE(m_far->IsLevelLoaded());
    EXPECT_TRUE(next->IsLevelLoaded());

    m_player->SetLifeState(LifeState::Dead);
    // The first region isn't around the far one, so the host has unloaded it by now. No frame runs
    // before the next check, which means StartRespawn itself has to bring the level back before it
    // returns.
    m_player->StartRespawn(WorldCoords(m_world.At(512, 512)));
    EXPECT_TRUE(m_world.GetRegion().IsLevelLoaded());
}

// As a host does that clears an arena of its dead boss.
TEST_F(TeleportTest, ALevelThatIsTakenAwayUnderThePlayerComesBack) {
    // Without this the test would not have the connection manager know the player as the local
    // one, as it is in a running game.
    gEngine->GetNetworkConnectionManager()->SetLocalPlayer(m_player->GetObjectId());
    Region& arena = m_world.GetRegion();
    World& world = *gEngine->GetWorld();
    m_world.Record("altar", {{"Class", "Entity"}});
    // The level is unloaded before its placements are set, so that the altar comes in with the
    // next loading of the level and can serve as a sign that it was really loaded again.
    world.UnloadLevel(&arena);
    arena.GetLevelState().SetPlacements({{.record = "altar", .coords = {.origin = {500, 0, 500}}}});
    // Both ways of taking the level away go through the same checks: the altar is gone at once,
    // and a single frame brings back the level with exactly one altar, not none and not two.
    for (const auto takeAway : {&World::UnloadLevel, &World::ResetLevel}) {
        (world.*takeAway)(&arena);
        EXPECT_EQ(m_world.CountObjects("altar"), 0);
        m_world.Frame();
        EXPECT_TRUE(arena.IsLevelLoaded());
        EXPECT_EQ(m_world.CountObjects("altar"), 1);

        // A level that merely counts as loaded isn't enough. The player also has to be able to
        // walk on it, so he is sent off and must have come more than one unit away from his start.
        const WorldVec3 start = m_player->GetCoords();
        m_world.Frames(2);
        m_player->MoveTo(m_world.At(520, 520), 0, AnimationSet_Type::Run, 5);
        m_world.Frames(50);
        EXPECT_GT(World::GetDistance(m_player->GetCoords(), start), 1);
    }
}

// The last argument of InitiatePlayerTeleport asks for the arena to be made ready again. The order
// of the two calls at the end is part of the test: the first finds the far region empty and clears
// it, and leaves the player there, so that the second finds somebody in it and must spare the
// thing.
TEST_F(TeleportTest, AnArenaIsMadeReadyAgainUnlessSomebodyIsThere) {
    m_world.Record("thing", {{"Class", "Entity"}});
    const auto isThingLeft = [&](int x) {
        Entity& thing = m_world.Make<Entity>("thing");
        gEngine->GetWorld()->LoadLevel(m_far);
        gEngine->GetWorld()->AddEntity(&thing, WorldVec3(m_far, {5, 0, 5}), true);
        // Only the id is kept for the check, since the reference dangles once the entity is
        // destroyed with the level.
        const unsigned id = thing.GetObjectId();
        gGameEngine->InitiatePlayerTeleport(x, 0, 20, TeleportEffect::None, true);
        m_world.Frames(20, 100);
        return ObjectManager::GetObject(id) != nullptr;
    };
    EXPECT_FALSE(isThingLeft(5010));
    EXPECT_EQ(m_player->GetRegion(), m_far);
    EXPECT_TRUE(isThingLeft(5050));
}

// Both objects belong to the player and lie in the far region before he asks for it to be made
// ready again. Unlike the plain entity of the test above they have to survive, with their ids,
// place and owner unchanged and still part of the world rather than merely alive.
TEST_F(TeleportTest, AnArenaKeepsTheGravesAndRiftgatesOfThePlayers) {
    const WorldCoords place(WorldVec3(m_far, {50, 0, 50}));
    gEngine->GetWorld()->LoadLevel(m_far);
    gGameEngine->CreateGravestone(place, m_player->GetObjectId(), 500);
    gGameEngine->CreateFixedItemTeleport(place, m_player->GetObjectId(), 501, "", 0);
    gGameEngine->InitiatePlayerTeleport(5010, 0, 20, TeleportEffect::None, true);
    m_world.Frames(20, 100);
    for (const unsigned id : {500, 501}) {
        const auto* thing = ObjectManager::GetObject<Entity>(id);
        ASSERT_NE(thing, nullptr) << id;
        EXPECT_EQ(thing->GetCoords(), place) << id;
        EXPECT_EQ(thing->GetOwner(), m_player->GetObjectId()) << id;
        EXPECT_TRUE(thing->IsInWorld()) << id;
    }
}

// The ceiling of a storey is the floor of the next, and two towers stand wall to wall. The cellar lies within the
// hall's own box, whose ground is in its middle, and the bottom of the pond lies in the box of the cave.
TEST_F(TeleportTest, EveryStoreyCanBeReached) {
    // The boxes overlap or touch on purpose. The hall starts at -20 and has its ground at 20, so
    // its floor is at height 0, where the box of its cellar (-10 to 0) ends. The pond starts at 0
    // with its ground at -3, and so its bottom lies at -3, inside the cave's box of -10 to 0.
    const RegionInfo regions[] = {
        {.id = 10, .name = "west, below", .offset = {7000, 0, 0}, .size = {100, 10, 100}},
        {.id = 11, .name = "west, above", .offset = {7000, 10, 0}, .size = {100, 10, 100}},
        {.id = 12, .name = "east, cellar", .offset = {7100, -10, 0}, .size = {100, 10, 100}},
        {.id = 14, .name = "east, below", .offset = {7100, 0, 0}, .size = {100, 10, 100}},
        {.id = 13, .name = "east, above", .offset = {7100, 10, 0}, .size = {100, 10, 100}},
        {.id = 15, .name = "hall", .offset = {8000, -20, 0}, .size = {100, 50, 100}, .ground = 20},
        {.id = 16, .name = "its cellar", .offset = {8000, -10, 0}, .size = {100, 10, 100}},
        {.id = 17, .name = "cave", .offset = {9000, -10, 0}, .size = {100, 10, 100}},
        {.id = 18, .name = "pond", .offset = {9000, 0, 0}, .size = {100, 10, 100}, .ground = -3},
    };
    // All regions are added before the first teleport, so that each target competes with its
    // neighbours from the start.
    for (const RegionInfo& info : regions) gEngine->GetWorld()->AddRegion(info);
    for (const RegionInfo& info : regions) {
        Region* region = gEngine->GetWorld()->GetRegionById(info.id);
        // Besides the middle, the places lie half a unit from a wall and a little above or below
        // the ground. The player must end up exactly on the ground: for the hall, y values of 20,
        // 20.3 and 19.8 all have to become 20.
        for (const Vec3& place : {Vec3{50, 0, 50}, {0.5f, 0.3f, 50}, {99.5f, -0.2f, 50}}) {
            TeleportMainPlayer({region, place + Vec3{0, info.ground, 0}}, TeleportEffect::None, false);
            m_world.Frames(20, 100);
            EXPECT_EQ(m_player->GetRegion(), region) << info.name << " at x = " << place.x;
            EXPECT_EQ(m_player->GetCoords().GetRegionPosition(), Vec3(place.x, info.ground, place.z)) << info.name;
        }
    }
}

// It rises beyond its box, which reaches two metres over the valley's.
TEST_F(TeleportTest, APlaceOnAHillIsNeitherInTheCellarBelowNorInTheValley) {
    // The hill's box reaches only from 0 to 8 although its ground is at 15. At x = 7065 the height
    // 15 is above that box but well within the valley's (0 to 32), and the hill must win all the
    // same. At x = 7030 the height 0 is both the bottom of the hill's box and the top of the
    // cellar's.
    World& world = *gEngine->GetWorld();
    const Region* hill = world.AddRegion({.id = 10, .offset = {7000, 0, 0}, .size = {66, 8, 64}, .ground = 15});
    world.AddRegion({.id = 11, .name = "cellar", .offset = {7000, -5, 0}, .size = {64, 5, 64}});
    world.AddRegion({.id = 12, .name = "valley", .offset = {7064, 0, 0}, .size = {64, 32, 64}});
    EXPECT_EQ(world.GetRegionContainingPoint(7030, 0, 30), hill);
    EXPECT_EQ(world.GetRegionContainingPoint(7065, 15, 30), hill);
}

TEST_F(TeleportTest, NowhereIsNoPlaceToGo) {
    gGameEngine->InitiatePlayerTeleport(-90, 0, 20, TeleportEffect::None, false);
    EXPECT_FALSE(m_player->IsTeleporting());
    EXPECT_TRUE(m_world.HasLogged("GameEngine: no region at teleport target (-90, 0, 20)"));
    // The message is an expected one, so it is taken out of the log before the test ends.
    m_world.ClearLogs();
}

TEST_F(TeleportTest, LeavingTheGameOrTheWorldEndsIt) {
    gGameEngine->InitiatePlayerTeleport(5010, 0, 20, TeleportEffect::None, false);
    // Six frames leave the teleport unfinished, so leaving the game has to cancel the player's
    // state and also remove his loader.
    m_world.Frames(6, 100);
    gGameEngine->ExitPlayingMode();
    EXPECT_FALSE(m_player->IsTeleporting());
    EXPECT_EQ(gGameEngine->FindNRLoader(m_player->GetObjectId()), nullptr);

    // The player object outlives ExitPlayingMode and is made the main player again, so that a
    // second teleport can start. This one loses its player halfway, and its activity has to notice
    // that within two frames. m_player dangles from the DestroyObject call on.
    gGameEngine->GetPlayerManagerClient()->SetMainPlayer(m_player->GetObjectId());
    gGameEngine->InitiatePlayerTeleport(5010, 0, 20, TeleportEffect::None, false);
    ObjectManager::DestroyObject(m_player);
    m_world.Frames(2, 100);
    EXPECT_EQ(ActivityManager::Get()->GetActivity(2), nullptr);
}

// Unlike a teleport, this activity only prepares the place: it becomes ready when the far level is
// loaded, while the player stays where he is. It then ends by itself a few frames later.
TEST_F(TeleportTest, RespawningOnlyLoads) {
    const unsigned id = gGameEngine->StartRespawnForLocalPlayer(WorldCoords(WorldVec3(m_far, {10, 0, 10})), 0, 15);
    const GameActivity* respawn = ActivityManager::Get()->GetActivity(id);
    ASSERT_NE(respawn, nullptr);
    EXPECT_FALSE(respawn->IsReady());
    m_world.Frames(8, 100);
    EXPECT_TRUE(respawn->IsReady());
    EXPECT_TRUE(m_far->IsLevelLoaded());
    EXPECT_EQ(m_player->GetRegion(), &m_world.GetRegion());
    m_world.Frames(6, 100);
    // Looked up by id again, because the pointer from above is no longer valid once the activity
    // is gone.
    EXPECT_EQ(ActivityManager::Get()->GetActivity(id), nullptr);
}

// The server holds a client's player back until both have loaded, moves him, and then lets the client go on.
TEST_F(TeleportTest, LoadersOfBothSidesWaitForEachOther) {
    constexpr unsigned kPlayer = 77;
    NonLocalServerNetworkRegionLoader loader;
    int calls = 0;
    std::function<void()> callback = [&calls] { ++calls; };
    // With the hold set, finished loading on both sides leads to the callback but not yet to a
    // done loader; that takes Release. The base loader further down has no hold and is done as
    // soon as its state says loaded.
    loader.SetHold(true);
    loader.AddCallback(&callback);
    loader.Initialize(WorldVec3(m_far, {10, 0, 10}), kPlayer, 0, 15);

    for (int i = 0; i < 10; ++i) loader.Update(20);
    EXPECT_TRUE(m_far->IsLevelLoaded());
    EXPECT_EQ(calls, 0) << "the client hasn't loaded";
    // Inbound states are matched to a loader by player id. The one for 12345 belongs to nobody
    // here and must do no harm; the one for 77 lets the loader go on.
    gGameEngine->CtoS_HandleNRLoaderStateChangeInbound(12345, kLoaderLoaded);
    gGameEngine->CtoS_HandleNRLoaderStateChangeInbound(kPlayer, kLoaderLoaded);
    for (int i = 0; i < 10; ++i) loader.Update(20);
    // Ten updates follow the client's report, yet the callback may run only once.
    EXPECT_EQ(calls, 1);
    EXPECT_FALSE(loader.IsDone());
    loader.Release();
    EXPECT_TRUE(loader.IsDone());

    NetworkRegionLoaderBase waiting;
    waiting.SetState(kLoaderLoaded);
    EXPECT_TRUE(waiting.IsDone());
    LocalServerNetworkRegionLoader nowhere;
    for (int i = 0; i < 2; ++i) nowhere.Update(20);
    EXPECT_TRUE(nowhere.IsDone()) << "there is nothing to load";
}

}  // namespace
}  // namespace GAME
