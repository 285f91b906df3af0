/*
 * Checks the small scenery of a level: decorations that move, sound and carry things, floaters,
 * wind vanes, painted ground, torches and props. The fixture turns on the recording of cues, and
 * WatchCues runs the world frame by frame and notes when a sound or a ripple comes; other tests
 * read voices, poses or coordinates straight after some frames. Objects that need a placement are
 * planned before Enter, and the others are placed or made directly. Where chance plays a part, a
 * test either repeats a seed to foretell the roll or checks a range over many tries.
 */
#include "engine/core/Random.h"
#include "engine/effects/WeatherManager.h"
#include "engine/graphics/Cue.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "game/effects/RadiusMagic.h"
#include "game/foundation/Chance.h"
#include "game/world/Prop.h"
#include "game/world/scenery/Decoration.h"
#include "game/world/scenery/Lights.h"
#include "game/world/scenery/TerrainDecoration.h"
#include "tests/world/VisitFixture.h"

namespace GAME {
namespace {

class DecorationTest : public VisitFixture {
protected:
    DecorationTest() {
        // The length of 3 s and the fall-off of 10 are what the times and distances in the sound
        // tests are worked out from.
        m_world.Record("creak", {{"Class", "SoundPak"}, {"length", 3}, {"falloff", 10}});
        gEngine->RecordCues(true);
    }

    // The frames, from now on, in which a cue of the kind comes.
    std::vector<int> WatchCues(Cue::Kind kind, int numFrames, int frameMs) {
        std::vector<int> frames;
        for (int frame = 1; frame <= numFrames; ++frame) {
            m_world.Frame(frameMs);
            if (std::ranges::count(gEngine->GetCues(), kind, &Cue::kind) > 0) frames.push_back(frame);
        }
        return frames;
    }
};

TEST_F(DecorationTest, OneRollChoosesTheNextIdleAnimation) {
    // missing.anm cannot be loaded, so its 40 must not take up room in the roll: open.anm has 0 to
    // 30 and close.anm the next 20, up to 50, not 70 to 90. animation3 has no chance of its own,
    // and what is left goes to the primary animation.
    const Entries candidates{{"animation1", "open.anm"}, {"animation1Chance", 30},   {"animation2", "missing.anm"},
                             {"animation2Chance", 40},   {"animation3", "idle.anm"}, {"animation5", "close.anm"},
                             {"animation5Chance", 20}};
    EXPECT_EQ(Place<Decoration>(candidates).GetRandomAnimation(), nullptr) << "without a primary one";

    Entries record = candidates;
    record.emplace_back("animation", "idle.anm");
    Decoration& decoration = Place<Decoration>(record);
    EXPECT_EQ(decoration.GetCurrentAnimation()->GetName(), "idle.anm");
    for (unsigned seed = 1; seed <= 50; ++seed) {
        // The generator is seeded twice with the same number, first to learn the roll and then to
        // let the decoration make it. This holds only while GetRandomAnimation uses its first draw
        // for the choice.
        SeedGameRand(seed * 7919);
        const float roll = RandomShare() * 100;
        SeedGameRand(seed * 7919);
        EXPECT_EQ(decoration.GetRandomAnimation()->GetName(), roll <= 30   ? "open.anm"
                                                              : roll <= 50 ? "close.anm"
                                                                           : "idle.anm");
    }
    // Without being asked, the decoration must also come to one of its other animations in time.
    EXPECT_TRUE(WaitFor([&] { return decoration.GetCurrentAnimation()->GetName() == "open.anm"; }));
}

TEST_F(DecorationTest, ItsAnimationMakesItsSoundsInEveryPass) {
    m_world.Record("swing.anm", {{"length", 30}, {"callbackNames", "decorationSound3"}, {"callbackFrames", 15}});
    Place<Decoration>({{"animation", "swing.anm"}, {"decorationSound3", "creak"}, {"decorationSound3Chance", 100}});
    // 150 frames of 20 ms are 3 s. The animation's 30 frames take one second, with the callback
    // half-way, so the sound comes near 0.5, 1.5 and 2.5 s.
    EXPECT_EQ(WatchCues(Cue::Kind::Sound, 150, 20).size(), 3u);
}

TEST_F(DecorationTest, APeriodicSoundThatStillPlaysIsSkipped) {
    m_world.Record("howl", {{"Class", "SoundPak"}, {"length", 6}});
    const struct {
        Entries record;
        std::vector<int> seconds;
    } cases[] = {
        {{{"periodicSound", "creak"}, {"soundPeriod", 4}}, {4, 8, 12}},
        {{{"periodicSound", "howl"}, {"soundPeriod", 4}}, {4, 12}},
        {{{"periodicSound", "creak"}, {"randomPeriod", true}, {"randomPeriodMin", 4.1f}, {"randomPeriodMax", 4.9f}},
         {5, 10}},
    };
    for (const auto& [record, seconds] : cases) {
        SoundObject& source = m_world.Spawn<SoundObject>(Write<SoundObject>(record));
        EXPECT_EQ(WatchCues(Cue::Kind::Sound, 12, 1000), seconds);
        // Removed, or its sounds would be counted in the next case too.
        ObjectManager::DestroyObject(&source);
    }
}

TEST_F(DecorationTest, AnAmbientLoopRunsWhileTheListenerIsNear) {
    const UniqueId id = Plan<Decoration>({{"ambientSound", "creak"}});
    // This one sounds on loading whether or not anybody is near, unlike the ambient loop of the
    // decoration. It is destroyed below so that the voices counted afterwards are the
    // decoration's.
    Plan<SoundObject>({{"periodicSound", "creak"}, {"startOnLoad", true}, {"soundPeriod", 0.001f}}, {90, 0, 0});
    Enter();
    EXPECT_EQ(CountVoices("creak"), 1) << "the other one, since it was loaded";
    ObjectManager::DestroyObject(FindAll<SoundObject>().at(0));
    // Just longer than the creak's 3 s, so that the voice already begun has ended.
    Seconds(3.1f);
    EXPECT_EQ(CountVoices("creak"), 0) << "nobody listens";

    SoundManager& sounds = *gEngine->GetSoundManager();
    // Eight times the fall-off of 10 is 80, and the two distances lie just on either side. At 81
    // the voice is still there but no longer loops, so it dies away instead of being cut off.
    for (const float distance : {79.0f, 81.0f}) {
        sounds.SetEarsPosition(At({distance, 0, 0}));
        m_world.Frames(3);
        ASSERT_EQ(CountVoices("creak"), 1);
        EXPECT_EQ(sounds.GetVoices()[0].loops, distance < 80) << "beyond eight fall-offs it fades";
    }
    Seconds(1);
    EXPECT_EQ(CountVoices("creak"), 0) << "it doesn't begin again and again";
    sounds.SetEarsPosition(At({}));
    m_world.Frame();
    EXPECT_EQ(CountVoices("creak"), 1);
    // The loop must end with its owner, even with the listener right beside it.
    ObjectManager::DestroyObject(Find<Entity>(id));
    m_world.Frame();
    EXPECT_EQ(CountVoices("creak"), 0);
}

TEST_F(DecorationTest, ItCarriesOneOfItsObjectsOrNoneButNeverItself) {
    m_world.Record("lamp", {{"Class", "LightAnchor"}});
    const std::string post = Write<Decoration>({{"attachObjectName2", "lamp"}});
    unsigned numLamps = 0;
    // Only the second name is filled, and the empty ones take part in the choice: about half of
    // the 100 posts get a lamp. The margin of 20 is four times the standard deviation of 5.
    for (int i = 0; i < 100; ++i) numLamps += m_world.Make<Decoration>(post).GetNumAttachedEntities();
    EXPECT_NEAR(numLamps, 50, 20);

    // A decoration that names itself must be refused, or making one would make another without
    // end.
    m_world.Record("mirror", {{"Class", "Decoration"}, {"attachObjectName1", "mirror"}});
    EXPECT_EQ(m_world.Make<Decoration>("mirror").GetNumAttachedEntities(), 0u);
}

TEST_F(DecorationTest, ItBlocksPathsUnlessItAllowsThemIsCarriedOrIsARing) {
    m_world.Record("sign", {{"Class", "Decoration"}, {"mesh", "wall.msh"}});
    const UniqueId wall = Plan<Decoration>({{"mesh", "wall.msh"}});
    // The sign has the same wall mesh and does not allow pathing itself, yet it must not block,
    // because it is carried.
    Plan<Decoration>({{"mesh", "wall.msh"}, {"allowPathing", true}, {"attachObjectName1", "sign"}}, {20, 0, 0});
    Enter();
    EXPECT_TRUE(IsBlocked());
    EXPECT_FALSE(IsBlocked({20, 0, 0}));
    EXPECT_EQ(Find<Decoration>(wall)->GetMoveToPoint(GetPlayerId()), At({0, 0, 1}));

    // The ring has the mesh that blocks in the first case, so the free path comes from its type.
    auto& ring = m_world.Make<RadiusMagic>(Write<RadiusMagic>({{"mesh", "wall.msh"}}));
    ring.SetEffect(5, 100);
    GetWorld().AddEntity(&ring, At({40, 0, 0}), true);
    m_world.Frames(2);
    EXPECT_FALSE(IsBlocked({40, 0, 0}));
}

TEST_F(DecorationTest, AFloaterBobsAboutWhereItWasPutLast) {
    Floater& floater = Place<Floater>({{"bobTime", 1}}, {0, 5, 0});
    const auto getHeight = [](const Floater& f) { return f.GetCoords().GetRegionPosition().y; };
    // It starts near the low end of its swing, about 0.1 or more below the height of 5 where it
    // was put.
    EXPECT_LT(getHeight(floater), 4.91f);
    for (int swing = 0; swing < 6; ++swing) {
        // Moved in the middle of the test, it must swing about the new height of 9 and not return
        // to 5. Swing 3 is a downward one, so it ends near 8.85.
        if (swing == 3) floater.SetCoords(WorldCoords(WorldVec3(&m_world.GetRegion(), {500, 9, 500})));
        // One swing takes the bobTime of 1 s, which is 50 frames of 20 ms. A single ripple in each
        // stretch shows that no turn is missed or doubled.
        EXPECT_EQ(WatchCues(Cue::Kind::Disturbance, swing == 0 ? 50 : 51, 20).size(), 1u) << "a ripple at each turn";
        const float offset = getHeight(floater) - (swing < 3 ? 5 : 9);
        EXPECT_NEAR(offset, swing % 2 == 0 ? 0.15f : -0.15f, 0.0501f) << swing;
    }
    // A bobTime of 0 must mean standing still, at exactly the height given.
    const Floater& still = Place<Floater>({{"bobTime", 0}}, {0, 5, 0});
    m_world.Frames(5);
    EXPECT_EQ(getHeight(still), 5);
}

TEST_F(DecorationTest, AVaneFollowsTheWindWithOrWithoutAnAnimation) {
    m_world.Record("vane.msh", {{"boneNames", {"vane"}}, {"boneCoords", {0, 4, 0, 0, 0, 0}}});
    const Entries vane{{"mesh", "vane.msh"}, {"windDirectionBone", "vane"}, {"captureRadius", 3}};
    Entries mill = vane;
    mill.insert(mill.end(), {{"animation", "idle.anm"},
                             {"animateAtWindSpeed", true},
                             {"minAnimateWindMultiplier", 0.5f},
                             {"maxAnimateWindMultiplier", 2}});
    // The two are turned by 90 and 180 degrees, so the bone needs a different turn in each to end
    // up facing the same wind.
    const UniqueId ids[] = {Plan<WeatherDecoration>(vane, {}, "turn=90"),
                            Plan<WeatherDecoration>(mill, {}, "turn=180")};
    WeatherManager& weather = *gEngine->GetWeatherManager();
    weather.SetWind({0, 0, 1}, 0.5f);
    Enter();
    Seconds(2);
    for (const UniqueId& id : ids) {
        auto& decoration = *Find<WeatherDecoration>(id);
        // The bone's pose is relative to the decoration, and multiplying by the decoration's
        // coordinates gives its direction in the world. It must point along z with the wind,
        // whatever the placement's turn.
        const WorldCoords bone =
            decoration.GetCoords() * *decoration.GetMeshInstance()->GetSkeletalPose().GetBoneCoords(0);
        EXPECT_NEAR(bone.GetForward().z, 1, 1e-5);
        // The modifier is filed under the decoration's object id and sits at the bone, 4 above the
        // ground, not at the decoration's origin.
        const ParticleModifier& modifier = weather.GetParticleModifiers().at(decoration.GetObjectId());
        EXPECT_LT(World::GetDistance(modifier.position, At({0, 4, 0})), 1e-4);
        EXPECT_EQ(modifier.captureRadius, 3);
    }
    // The wind strength of 0.5 lies half-way between the two multipliers: 0.5 + 0.5 * (2 - 0.5) =
    // 1.25.
    EXPECT_EQ(Find<Actor>(ids[1])->GetAnimationSpeedMultiplier(0), 1.25f);
}

TEST_F(DecorationTest, APatchComesWithThePlacement) {
    const UniqueId painted = Plan<TerrainDecoration>({}, {}, "data=010000000400000000ff0000");
    // A placement with no patch must load as well and report a width of 0.
    const UniqueId bare = Plan<TerrainDecoration>({}, {}, "data=00000000");
    Enter();
    EXPECT_EQ(Find<TerrainDecoration>(bare)->GetPatchWidth(), 0);
    TerrainDecoration& ground = *Find<TerrainDecoration>(painted);
    EXPECT_EQ(ground.GetPatchDepth(), 2);
    EXPECT_EQ(ground.GetOpacity(1, 0), 1);
    BinaryWriter written;
    ground.Write(written);
    // The placement's 24 hex digits are 12 bytes, and writing the patch gives the same number.
    EXPECT_EQ(written.GetData().size(), 12u);
}

TEST(TerrainDecorationInEditor, ItsPatchWaitsUntilTheDesignerStopsDragging) {
    TestWorld world({.editor = true});
    world.Record("ground", {{"Class", "TerrainDecoration"}});
    auto& ground = world.Spawn<TerrainDecoration>("ground");
    ground.SetOpacity(3, 3, 1);
    // Each change of place or size starts a wait of 1.5 s anew. One second after the move comes
    // the scaling; 1.4 s later the patch is still empty, although 2.4 s have passed since the
    // move, and one more frame of 100 ms completes the wait.
    ground.SetCoords(WorldCoords(world.At(500, 500)));
    world.Frames(10, 100);
    ground.SetScale(2);
    world.Frames(14, 100);
    EXPECT_EQ(ground.GetOpacity(3, 3), 0);
    world.Frame(100);
    EXPECT_EQ(ground.GetOpacity(3, 3), 1);
}

TEST_F(DecorationTest, TorchesFlickerInTheColourOfFireEachInItsOwnWay) {
    const LightTorch &first = Place<LightTorch>(), &second = Place<LightTorch>();
    // Both start outside the range expected, so the first frame sets them.
    float least = 2, most = 0;
    for (int i = 0; i < 200; ++i) {
        m_world.Frame();
        const Color& color = first.GetColor();
        // Green and blue are fixed shares of red, so it is enough to follow red for the
        // brightness.
        EXPECT_EQ(color, (Color{color.r, color.r * 0.5f, color.r * 0.16f, 1}));
        least = std::min(least, color.r);
        most = std::max(most, color.r);
    }
    // Two torches made alike must not flicker in step.
    EXPECT_NE(first.GetColor(), second.GetColor());
    EXPECT_GT(most - least, 0.1f);
    EXPECT_NEAR((most + least) / 2, 1, 0.3f);
}

TEST_F(DecorationTest, APropPlaysItsAnimationAndSoundWhenItIsTakenUp) {
    auto& drum = m_world.Make<Prop>(
        Write<Prop>({{"propAnimation", "open.anm"}, {"propAnimationSpeed", 2}, {"animationSound", "creak"}}));
    EXPECT_EQ(drum.GetCurrentAnimation(), nullptr);
    drum.AttachProp(*m_player);
    // open.anm lasts 1000 ms, and at speed 2 half of that is left. No frame may run before this
    // check, or some of it would be gone.
    EXPECT_EQ(drum.GetRemainingAnimationTime(), 500);
    ASSERT_EQ(CountVoices("creak"), 1);
    // The sound comes from where the player stands, since he holds the drum.
    EXPECT_EQ(gEngine->GetSoundManager()->GetVoices()[0].position, WorldVec3(m_player->GetCoords()));
    Seconds(2);
    drum.DetachProp(*m_player);
    EXPECT_NE(drum.GetCurrentAnimation(), nullptr);
}

}  // namespace
}  // namespace GAME
