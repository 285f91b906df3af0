// What designers place and the game never shows.
#include "engine/graphics/DebugRenderManager.h"
#include "engine/graphics/GraphicsCanvas.h"
#include "game/world/places/AreaOfInterest.h"
#include "game/world/places/BindingInteractable.h"
#include "game/world/places/NpcWanderPoint.h"
#include "game/world/places/PatrolPoint.h"
#include "game/world/places/ScriptEntity.h"
#include "game/world/scenery/SoundObject.h"
#include "tests/world/VisitFixture.h"

namespace GAME {
namespace {

using MarkersTest = VisitFixture;

TEST_F(MarkersTest, OnlyTheBlockerIsInTheWay) {
    Plan<NavBlocker>({{"radius", 3}});
    // These entries offer a mesh and ask for pathing, so a kind that took them up during the game
    // would block the ground at x = 20.
    const Entries withMesh{{"mesh", "wall.msh"}, {"editorMesh", "wall.msh"}, {"pathing", true}};
    const UniqueId others[] = {Plan<AreaOfInterest>(withMesh, {20, 0, 0}), Plan<PatrolPoint>(withMesh, {20, 0, 0}),
                               Plan<SoundObject>(withMesh, {20, 0, 0}), Plan<NpcWanderPoint>(withMesh, {20, 0, 0})};
    const UniqueId script = Plan<ScriptEntity>(withMesh, {20, 0, 0});
    Enter({0, 0, 10});
    EXPECT_TRUE(IsBlocked({2.5f, 0, 0}));
    EXPECT_FALSE(IsBlocked({4, 0, 0}));
    EXPECT_FALSE(IsBlocked({20, 0, 0}));
    for (const UniqueId& id : others) EXPECT_FALSE(Find<Entity>(id)->IsVisible());

    Intersection hit;
    // The ray runs straight towards the script entity and still misses. Without its editor mesh
    // the entity keeps a plain box of 1 to each side.
    Find<Entity>(script)->GetIntersection({kCentre, {1, 0, 0}}, hit, kSurfaceNone, false);
    EXPECT_TRUE(std::isinf(hit.distance));
    EXPECT_EQ(Find<Entity>(script)->GetRegionBoundingBox(), (ABBox{kCentre + Vec3{20, 0, 0}, {1, 1, 1}}));

    // A radius below 1 is raised to 1, for the extents and for the height.
    const auto& small = Place<NavBlocker>({{"radius", 0.5f}});
    EXPECT_EQ(small.GetExtents(), 1);
    EXPECT_EQ(small.GetHeight(), 1);
}

TEST_F(MarkersTest, OfUniqueScriptEntitiesOneExists) {
    for (int i = 0; i < 4; ++i) Plan<ScriptEntity>({});
    // Three of the four planned entities share the group, and a single one of them may come into
    // the level. With the one outside the group that makes two.
    PlanLine(R"(group id=camps type="Unique Entities" members=1,2,3)");
    Enter();
    EXPECT_EQ(FindAll<ScriptEntity>().size(), 2u) << "one of the three, and the one without a group";
}

class MarkersInEditorTest : public VisitFixture {
protected:
    MarkersInEditorTest() : VisitFixture({.editor = true}) {}
};

TEST_F(MarkersInEditorTest, DesignersSeeAndFilterThem) {
    const unsigned point = Place<PatrolPoint>().GetObjectId();
    const SoundObject& sound = Place<SoundObject>();
    EXPECT_TRUE(sound.IsVisible());
    // This is a reference to the live list, so the last check sees the entry vanish with its
    // object without asking the filter again.
    const auto& filtered = EditorFilter::Get()->GetObjects();
    EXPECT_EQ(filtered.at(point), 5);
    EXPECT_EQ(filtered.at(sound.GetObjectId()), 2);
    ObjectManager::DestroyObject(point);
    m_world.Frame();
    EXPECT_FALSE(filtered.contains(point));

    EXPECT_EQ(Place<AreaOfInterest>({{"radius", 7}}).GetCurrentScale(), 7);
    EXPECT_FALSE(Place<StaticRespawner>().IsBindingEnabled());

    // The blocker itself stays invisible even in the editor; with debug rendering on it is drawn
    // as a shape of its own radius instead.
    gEngine->GetDebugRenderManager()->SetEnabled(true);
    EXPECT_FALSE(Place<NavBlocker>({{"radius", 3}}).IsVisible());
    EXPECT_EQ(gEngine->GetDebugRenderManager()->GetShapes().at(0).radius, 3);
}

TEST_F(MarkersInEditorTest, AScriptEntityIsShownAndPickedByItsEditorMesh) {
    // Scaled by 2 the extents are {2, 2, 6}, and the turn by 90 degrees lays the long side along
    // x. So 2.5 is blocked along x but free along z, and a ray from 10 away meets the box after 10
    // - 6 = 4.
    m_world.Record("arrow.msh", {{"boxExtents", {1, 1, 3}}, {"hitBones", {""}}, {"hitExtents", {1, 1, 3}}});
    const UniqueId id =
        Plan<ScriptEntity>({{"editorMesh", "arrow.msh"}, {"editorScale", 2}, {"pathing", true}}, {}, "turn=90");
    Enter({0, 0, 10});
    ScriptEntity& entity = *Find<ScriptEntity>(id);
    EXPECT_NEAR(entity.GetRegionBoundingBox().halfExtents.x, 6, 1e-4);
    EXPECT_TRUE(IsBlocked({2.5f, 0, 0}));
    EXPECT_FALSE(IsBlocked({0, 0, 2.5f}));

    Intersection hit;
    entity.GetIntersection({kCentre - Vec3{10, 0, 0}, {1, 0, 0}}, hit, kSurfaceNone, false);
    EXPECT_NEAR(hit.distance, 4, 1e-4);
    EXPECT_NEAR(hit.point.x, kCentre.x - 6, 1e-4);
    // The editor mesh joins a scene whose flags have this bit and stays out of one without flags.
    for (const uint32_t flags : {0u, 1u << 8}) {
        GraphicsSceneRenderer renderer({0, 0, 1}, {}, flags);
        entity.AddToScene(renderer, nullptr);
        EXPECT_EQ(renderer.GetRenderables().size(), flags ? 1u : 0u);
    }
}

TEST_F(MarkersInEditorTest, EveryKindOfPlacedObjectLivesThere) {
    // The kinds share one plain record with nothing but a mesh, so they have to cope with defaults
    // for the rest. The object is looked up by id after three frames, because one that removed
    // itself would leave a dead reference.
    for (const std::string kind : {"StaticMarker", "StaticRespawner",   "StaticTeleporter",
                                   "StaticShrine", "AreaOfInterest",    "ScriptEntity",
                                   "NavBlocker",   "Decoration",        "Apparatus",
                                   "Floater",      "WeatherDecoration", "TerrainDecoration",
                                   "Destructible", "PhysicsDecoration", "Rubble",
                                   "LightAnchor",  "LightTorch",        "SoundObject",
                                   "Prop",         "GMIActor_Icy"}) {
        m_world.Record(kind, {{"Class", kind}, {"mesh", "wall.msh"}});
        const unsigned id = m_world.Spawn<Entity>(kind).GetObjectId();
        m_world.Frames(3);
        EXPECT_NE(ObjectManager::GetObject(id), nullptr) << kind;
    }
}

}  // namespace
}  // namespace GAME
