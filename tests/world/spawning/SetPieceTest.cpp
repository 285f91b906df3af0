/*
 * Builds scenes from set pieces and checks where their contents stand, how they are turned, and
 * that a scene is the same at later visits. PlaceScene writes a pool record, places a set piece
 * that uses it and runs a few frames, after which GetOffsets reads positions relative to the
 * middle. Scenes share one spot, so tests that need a clean one destroy what the last scene left.
 * The last tests run without the fixture in an editor world, where a set piece shows a preview as
 * attached entities.
 */
#include "engine/navigation/NavManager.h"
#include "game/world/scenery/Decoration.h"
#include "game/world/spawning/SetPiece.h"
#include "tests/world/spawning/SpawnFixture.h"

namespace GAME {
namespace {

class SetPieceTest : public SpawnFixture {
protected:
    // Two kinds of things of the same size, half a metre in radius, that can be told apart by
    // record name.
    SetPieceTest() {
        m_world.Record("tent", {{"Class", "Decoration"}, {"mesh", "wall.msh"}, {"actorRadius", 0.5f}});
        m_world.Record("fire", {{"Class", "Decoration"}, {"mesh", "wall.msh"}, {"actorRadius", 0.5f}});
    }

    // The pool goes into the second slot with the first left empty, so a gap in the numbering is
    // covered by every scene made here. The default chance of 100 makes the scene certain.
    SetPiece& PlaceScene(const Entries& pool, float chance = 100) {
        // A new name per call keeps a scene from using the pool of an earlier one.
        const std::string name = "scene" + std::to_string(++m_numScenes);
        m_world.Record(name, LoadTable(pool));
        SetPiece& scene = Place<SetPiece>({{"placementChance", chance}, {"pool2", name}, {"weight2", 1}});
        // The contents appear a little after the set piece itself has been placed.
        m_world.Frames(3);
        return scene;
    }
    // Metres from the middle, of everything that was placed.
    std::vector<Vec3> GetOffsets(const std::string& record) {
        std::vector<Actor*> actors;
        // The radius of 60 is larger than any scene in these tests.
        GetEntitiesInSphere(actors, &m_world.GetRegion(), {TestWorld::kMiddle, 60});
        std::vector<Vec3> offsets;
        for (const Actor* actor : actors)
            if (actor->GetObjectName() == record)
                offsets.push_back(actor->GetCoords().GetRegionPosition() - TestWorld::kMiddle);
        return offsets;
    }

private:
    int m_numScenes = 0;
};

TEST_F(SetPieceTest, ItsDecorationsBlockPaths) {
    m_world.Record("stone", {{"Class", "Decoration"}});
    m_world.Record("grass", {{"Class", "Decoration"}, {"allowPathing", true}});
    // Both are placed with blockPathing1 set, so what differs is the record's own allowPathing: it
    // keeps the grass from blocking, and the spot stays on the path mesh.
    for (const std::string record : {"grass", "stone"}) {
        PlaceScene({{"placementRadius", 12},
                    {"minToPlace", 1},
                    {"maxToPlace", 1},
                    {"object1", record},
                    {"weight1", 1},
                    {"blockPathing1", true}});
        const WorldVec3 place(&m_world.GetRegion(), TestWorld::kMiddle + GetOffsets(record).at(0));
        EXPECT_EQ(NavManager::Get()->IsPointOnPathMesh(place), record == "grass");
    }
}

TEST_F(SetPieceTest, TheSchemeArrangesTheScene) {
    // Bounds on the tents' distance from the middle, for a radius of 12. Ring and Camp put them on
    // the rim, give or take a metre, while a grid may reach slightly beyond the radius.
    const struct {
        const char* scheme;
        float nearest, farthest;  // tents
    } cases[] = {{"", 0, 12.5f}, {"Grid", 0, 13.5f}, {"Ring", 11, 13}, {"Camp", 11, 13}};
    for (const auto& c : cases) {
        // The limits of 4 and 1 add up to the five to place, so each scene has four tents and one
        // fire. The fire's huge weight makes it almost certain to be drawn first.
        const unsigned scene = PlaceScene({{"placementScheme", c.scheme},
                                           {"placementRadius", 12},
                                           {"minToPlace", 5},
                                           {"maxToPlace", 5},
                                           {"object1", "tent"},
                                           {"weight1", 1},
                                           {"limit1", 4},
                                           {"tags1", "perimeter"},
                                           {"object2", "fire"},
                                           {"weight2", 100000},
                                           {"limit2", 1},
                                           {"tags2", "main"}})
                                   .GetObjectId();
        const std::vector<Vec3> tents = GetOffsets("tent"), fires = GetOffsets("fire");
        EXPECT_EQ(tents.size(), 4u) << c.scheme;
        ASSERT_EQ(fires.size(), 1u) << c.scheme;
        for (const Vec3& tent : tents) {
            EXPECT_GE(tent.Length(), c.nearest) << c.scheme;
            EXPECT_LE(tent.Length(), c.farthest) << c.scheme;
        }
        // In a camp the thing tagged "main" belongs near the middle, inside the ring of those
        // tagged "perimeter".
        if (std::string(c.scheme) == "Camp") EXPECT_LT(fires.front().Length(), 6);
        std::vector<Actor*> actors;
        GetEntitiesInSphere(actors, &m_world.GetRegion(), {TestWorld::kMiddle, 60});
        for (Actor* actor : actors)
            if (actor != m_player) ObjectManager::DestroyObject(actor);
        ObjectManager::DestroyObject(scene);
        m_world.Frame();
    }
}

TEST_F(SetPieceTest, TheRuleTurnsEachThing) {
    // Each rule has a check on two cosines: 1 for outwards means facing away from the middle, -1
    // facing it, and 0 standing sideways. Rules that turn things at random accept anything here
    // and are told apart by the later checks.
    const struct {
        const char* rule;
        bool isUpright;
        bool (*isRight)(float outwards, float along);  // how far it faces away from the middle, and along the scene
    } cases[] = {
        {"", true, [](float, float along) { return along > 0.999f; }},
        {"Y", true, [](float, float) { return true; }},
        {"XYZ", false, [](float, float) { return true; }},
        {"Aligned", true, [](float out, float) { return std::abs(out) < 0.001f || out > 0.999f; }},
        {"FaceOut", true, [](float out, float) { return out > 0.999f; }},
        {"FaceIn", true, [](float out, float) { return out < -0.999f; }},
    };
    for (const auto& [rule, isUpright, isRight] : cases) {
        const unsigned scene = PlaceScene({{"placementScheme", "Ring"},
                                           {"placementRadius", 12},
                                           {"minToPlace", 8},
                                           {"maxToPlace", 8},
                                           {"object1", "tent"},
                                           {"weight1", 1},
                                           {"rotation1", rule}})
                                   .GetObjectId();
        std::vector<Decoration*> tents;
        GetEntitiesInSphere(tents, &m_world.GetRegion(), {TestWorld::kMiddle, 60});
        ASSERT_EQ(tents.size(), 8u) << rule;
        std::vector<float> directions;
        int numUpright = 0;
        for (Decoration* tent : tents) {
            const Coords axes = tent->GetCoords().GetRegionCoords();
            // Height is left out, so that sloping or uneven placement doesn't change the
            // direction.
            Vec3 way = axes.origin - TestWorld::kMiddle;
            way.y = 0;
            EXPECT_TRUE(isRight(axes.forward.Dot(way.Normalized()), axes.forward.z)) << rule;
            numUpright += axes.up.y > 0.999f;
            // Up and forward must stay at right angles, however a thing is tilted.
            EXPECT_NEAR(axes.up.Dot(axes.forward), 0, 0.001f) << rule;
            directions.push_back(axes.forward.x);
            ObjectManager::DestroyObject(tent);
        }
        // Only XYZ may tilt things. For that rule it is enough that one of the eight isn't
        // upright.
        EXPECT_EQ(numUpright == 8, isUpright) << rule;
        const auto [least, most] = std::ranges::minmax(directions);
        // Without a rule all tents face the same way, so there is no spread. Each named rule must
        // give different directions around the ring.
        EXPECT_EQ(most - least > 0.1f, *rule != 0) << rule;
        ObjectManager::DestroyObject(scene);
        m_world.Frame();
    }
}

TEST_F(SetPieceTest, PartsStandAtTheirOwnPlaces) {
    // One part with two names brings both a tent and a wolf to the same position.
    m_world.Record(
        "gate",
        {{"Class", "SetPiecePart"}, {"names", {"tent", "wolf"}}, {"positionX", 6}, {"positionZ", -2}, {"weight", 1}});
    PlaceScene({{"placementRadius", 5}, {"parts", "gate"}, {"minParts", 1}});
    ASSERT_EQ(GetOffsets("tent").size(), 1u);
    // The position is used exactly as written, measured from the scene's middle. It is about 6.3
    // away and so outside the placement radius of 5, which doesn't apply to parts.
    EXPECT_EQ(GetOffsets("tent").front(), (Vec3{6, 0, -2}));
    EXPECT_EQ(Count("wolf"), 1);
}

TEST_F(SetPieceTest, WithoutRoomOnlyWhatMustStandsThere) {
    // A buffer of 5 within a radius of 1 leaves room for a single tent. Unforced, one of three
    // comes. Forced, all three come on top of that one, which makes 4.
    for (const bool force : {false, true}) {
        PlaceScene({{"placementRadius", 1},
                    {"minToPlace", 3},
                    {"maxToPlace", 3},
                    {"object1", "tent"},
                    {"weight1", 1},
                    {"buffer1", 5},
                    {"force1", force}});
        EXPECT_EQ(GetOffsets("tent").size(), force ? 4u : 1u);
    }
    // Both messages come from the two tents that were left out of the first scene. Forced ones
    // report nothing.
    EXPECT_EQ(m_world.CountLogged("SetPiece failed to spawn object, out of space! (tent)"), 2);
}

TEST_F(SetPieceTest, ASceneComesOnceAndSpawnsItsProxies) {
    m_world.Record("den", {{"Class", "Proxy"}, {"pool1", AddPool()}, {"weight1", 1}});
    // The object of the pool is itself a proxy, so the wolf shows that things placed by a scene
    // get to run.
    SetPiece& scene =
        PlaceScene({{"placementRadius", 5}, {"minToPlace", 1}, {"maxToPlace", 1}, {"object1", "den"}, {"weight1", 1}});
    EXPECT_EQ(scene.GetState(), SetPiece::State::Spawned);
    EXPECT_EQ(Count(), 1);
    // The restored scene has its own state and doesn't build again, so there is still one wolf.
    EXPECT_EQ(Reload(scene).GetState(), SetPiece::State::Restored);
    m_world.Frames(5);
    EXPECT_EQ(Count(), 1);
    // A negative chance means that the scene doesn't come, even with an empty pool.
    EXPECT_EQ(PlaceScene({}, -1).GetState(), SetPiece::State::LostChance);
}

TEST_F(SetPieceTest, TheSceneStandsAtEveryVisit) {
    m_world.Record("stone", {{"Class", "Decoration"}});
    PlaceScene({{"placementRadius", 12}, {"minToPlace", 3}, {"maxToPlace", 3}, {"object1", "stone"}, {"weight1", 1}});
    const std::vector<Vec3> stones = GetOffsets("stone");
    ASSERT_EQ(stones.size(), 3u);
    ReloadLevel();
    // The same places exactly, but in any order, since a search in a sphere promises none.
    EXPECT_THAT(GetOffsets("stone"), testing::UnorderedElementsAreArray(stones));
    // The path mesh has to be blocked again after the reload, not just the first time.
    for (const Vec3& stone : stones)
        EXPECT_FALSE(NavManager::Get()->IsPointOnPathMesh({&m_world.GetRegion(), TestWorld::kMiddle + stone}));
}

TEST_F(SetPieceTest, TheTownsfolkOfASceneAreThereAtEveryVisit) {
    m_world.Record("smith", {{"Class", "Npc"}});
    m_world.Record("trader", {{"Class", "NpcMerchant"}});
    // Two to place with a limit of one each gives exactly one smith and one trader.
    PlaceScene({{"placementRadius", 12},
                {"minToPlace", 2},
                {"maxToPlace", 2},
                {"object1", "smith"},
                {"weight1", 1},
                {"limit1", 1},
                {"object2", "trader"},
                {"weight2", 1},
                {"limit2", 1}});
    const std::vector<Vec3> smiths = GetOffsets("smith");
    ASSERT_EQ(smiths.size(), 1u);
    ReloadLevel();
    EXPECT_EQ(GetOffsets("smith"), smiths);
    EXPECT_EQ(GetOffsets("trader").size(), 1u);
}

TEST_F(SetPieceTest, ASceneThatWasSavedBeforeItAppearedIsTheSameLater) {
    // Without a minimum the number is drawn at random, so the test compares with what was made and
    // not with a fixed count.
    m_world.Record("crowd", {{"placementRadius", 40}, {"maxToPlace", 40}, {"object1", "fire"}, {"weight1", 1}});
    const auto& scene = Place<SetPiece>({{"placementChance", 100}, {"pool1", "crowd"}, {"weight1", 1}});
    // The objects are made when the set piece is loaded but are not in the world yet. CountObjects
    // sees them there, GetOffsets doesn't.
    const int numMade = m_world.CountObjects("fire");
    EXPECT_GT(numMade, 0);
    EXPECT_TRUE(GetOffsets("fire").empty());
    // Saved at this point, the scene has to make the same number again and not draw a new one.
    Reload(scene);
    m_world.Frames(3);
    EXPECT_EQ(std::ssize(GetOffsets("fire")), numMade);
}

TEST_F(SetPieceTest, ASavedSeedThatFreezesTheGeneratorIsDrawnAnew) {
    m_world.Record("pair", {{"minToPlace", 20}, {"maxToPlace", 20}, {"object1", {"fire", "tent"}}, {"weight1", 1}});
    // A saved state written by hand: a bool and then the seed, in the order in which RestoreState
    // reads them.
    BinaryWriter state;
    state.WriteBool(false);
    state.WriteUInt32(2147483647);
    BinaryReader reader(state.GetData().data(), state.GetData().size());
    // Created without loading, because the state has to be restored before LoadObjectData makes
    // the contents from the seed.
    auto* scene = ObjectManager::CreateObjectFromFile<SetPiece>(
        Write<SetPiece>({{"placementChance", 100}, {"pool1", "pair"}, {"weight1", 1}}), 0, /*load=*/false);
    scene->RestoreState(reader, Entity::kBeforeLoad);
    ObjectManager::LoadObjectData(scene);
    // Twenty things are drawn from two names. A generator that is stuck would choose the same one
    // each time and give 0 or 20 tents, while 2 to 18 leaves ample room for chance.
    EXPECT_NEAR(m_world.CountObjects("tent"), 10, 8);
    ObjectManager::DestroyObject(scene);
}

TEST_F(SetPieceTest, ANegativeLimitIsNoneAndANegativeWeightIsZero) {
    // Together the two parts weigh -1000000 if the negative weight is added as it is. Counted as
    // zero, it leaves "always" as the one part that can be drawn.
    m_world.Record("never", {{"Class", "SetPiecePart"}, {"names", "fire"}, {"weight", -2000000}});
    m_world.Record("always", {{"Class", "SetPiecePart"}, {"names", "chest"}, {"weight", 1000000}});
    PlaceScene({{"placementRadius", 12},
                {"minToPlace", 3},
                {"maxToPlace", 3},
                {"object1", "fire"},
                {"weight1", -5},
                {"object2", "tent"},
                {"weight2", 1},
                {"limit2", -1},
                {"parts", {"never", "always"}},
                {"minParts", 1},
                {"maxParts", 1}});
    // The fire's weight of -5 counts as zero, so the three are tents, and a limit of -1 doesn't
    // hold them back.
    EXPECT_EQ(GetOffsets("tent").size(), 3u);
    EXPECT_EQ(GetOffsets("chest").size(), 1u);
    EXPECT_TRUE(GetOffsets("fire").empty());
}

TEST_F(SetPieceTest, OneThatHoldsItsOwnKindMakesNoneOfThem) {
    // The pool names the very set piece that uses it. Without a check, making one hall would make
    // four more, and so on without end.
    m_world.Record("mirrors", {{"minToPlace", 4}, {"maxToPlace", 4}, {"object1", "hall"}, {"weight1", 1}});
    m_world.Record("hall", {{"Class", "SetPiece"}, {"placementChance", 100}, {"pool1", "mirrors"}, {"weight1", 1}});
    m_world.Spawn<SetPiece>("hall");
    m_world.Frames(3);
    EXPECT_EQ(m_world.CountObjects("hall"), 1);
    // Reported once, although the pool asks for four.
    EXPECT_EQ(m_world.CountLogged("leads back to itself"), 1);
}

TEST_F(SetPieceTest, ThingsStandUprightUnderOneThatPointsUpOrDown) {
    m_world.Record("one",
                   {{"placementRadius", 9}, {"minToPlace", 1}, {"maxToPlace", 1}, {"object1", "tent"}, {"weight1", 1}});
    const std::string record = Write<SetPiece>({{"placementChance", 100}, {"pool1", "one"}, {"weight1", 1}});
    for (const float y : {1.0f, -1.0f}) {
        auto& scene = m_world.Spawn<SetPiece>(record);
        // The axes are right, up and forward, so the scene looks straight up or straight down.
        // Forward then has no horizontal part from which a direction on the ground could be taken.
        scene.SetCoords(WorldCoords(&m_world.GetRegion(), {{1, 0, 0}, {0, 0, -y}, {0, y, 0}, TestWorld::kMiddle}));
        m_world.Frames(3);
    }
    std::vector<Decoration*> tents;
    GetEntitiesInSphere(tents, &m_world.GetRegion(), {TestWorld::kMiddle, 20});
    ASSERT_EQ(tents.size(), 2u);
    // The direction comes from the right axis instead, which is the same in both scenes.
    for (const Decoration* tent : tents) EXPECT_EQ(tent->GetCoords().GetRegionCoords().right, (Vec3{1, 0, 0}));
}

// --- In the editor --------------------------------------------------------------------------------------------------

TEST(SetPieceEditorTest, ItShowsWhatMayAppearAndArrangesItAnewAfterAMove) {
    TestWorld world({.editor = true});
    world.Record("tent", {{"Class", "Decoration"}, {"actorRadius", 0.5f}});
    world.Record("camp", {{"placementRadius", 10},
                          {"minToPlace", 4},
                          {"maxToPlace", 4},
                          {"object1", "tent"},
                          {"weight1", 1},
                          {"limit1", 4}});
    // With a chance of -1 the scene would not come in the game. The editor shows its contents all
    // the same.
    world.Record("scene", {{"Class", "SetPiece"}, {"placementChance", -1}, {"pool1", "camp"}, {"weight1", 1}});
    auto& scene = world.Spawn<SetPiece>("scene");
    world.Frames(2);
    ASSERT_EQ(scene.GetNumAttachedEntities(), 4u);
    // Kept relative to the scene, so that the move alone doesn't count as a difference.
    const Vec3 before = scene.GetAttachedEntity(0)->GetCoords() - scene.GetCoords();
    EXPECT_LE(before.Length(), 10);

    scene.SetCoords(WorldCoords(world.At(100, 100)));
    // The preview goes at once with the move and is built again only after a while, which is why
    // many frames follow.
    EXPECT_EQ(scene.GetNumAttachedEntities(), 0u);
    world.Frames(160);
    ASSERT_EQ(scene.GetNumAttachedEntities(), 4u);
    EXPECT_NE(scene.GetAttachedEntity(0)->GetCoords() - scene.GetCoords(), before);
}

TEST(SetPieceEditorTest, APreviewHoldsNoSetPieceThatItIsPartOf) {
    TestWorld world({.editor = true});
    // Each of the two holds the other, so the way back to the start leads through a second set
    // piece. Forcing the objects keeps a lack of room from hiding a wrong count.
    for (const auto& [name, inner] : {std::pair<std::string, const char*>{"hall", "room"}, {"room", "hall"}}) {
        world.Record(name + " pool",
                     {{"minToPlace", 2}, {"maxToPlace", 2}, {"object1", inner}, {"weight1", 1}, {"force1", true}});
        world.Record(name, {{"Class", "SetPiece"}, {"pool1", name + " pool"}, {"weight1", 1}});
    }
    world.Spawn<SetPiece>("hall");
    world.Frames(5);
    // The hall shows its two rooms, but these show no hall inside, so the outer one remains the
    // only one.
    EXPECT_EQ(world.CountObjects("room"), 2);
    EXPECT_EQ(world.CountObjects("hall"), 1);
}

TEST(SetPieceEditorTest, ARayHitsTheBallAroundItOrNothing) {
    TestWorld world({.editor = true});
    world.Record("scene", {{"Class", "SetPiece"}});
    const auto& scene = world.Spawn<SetPiece>("scene");
    Intersection hit;
    scene.GetIntersection({TestWorld::kMiddle + Vec3{0, 5, 0}, {0, -1, 0}}, hit, {}, false);
    // The ray starts 5 above the middle and meets the ball 4 further down, so its radius is 1.
    EXPECT_FLOAT_EQ(hit.distance, 4);
    // Two to the side, the ray misses the ball. The same hit is passed again, so a miss has to
    // overwrite the earlier distance with infinity.
    scene.GetIntersection({TestWorld::kMiddle + Vec3{2, 5, 0}, {0, -1, 0}}, hit, {}, false);
    EXPECT_EQ(hit.distance, std::numeric_limits<float>::infinity());
}

}  // namespace
}  // namespace GAME
