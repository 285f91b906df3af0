/*
 * Checks the game's own effects, from meshes, packs and lightning to flames, debris and rings:
 * when they appear, what they set off and when they are gone. A test records the data of an
 * effect, spawns it in a TestWorld and steps through frames. Most lifetimes are measured with
 * WaitForEnd, which polls by object id because these effects delete themselves. Sounds, camera
 * shakes and drawing are read back from the engine's voices, captured events, recorded cues and a
 * canvas.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <string>
#include <vector>

#include "engine/core/Engine.h"
#include "engine/effects/EffectEntity.h"
#include "engine/graphics/Cue.h"
#include "engine/graphics/GraphicsCanvas.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "engine/sound/SoundManager.h"
#include "engine/world/World.h"
#include "game/character/Character.h"
#include "game/core/GameEngine.h"
#include "game/effects/FlameBeam.h"
#include "game/effects/FxMesh.h"
#include "game/effects/FxPak.h"
#include "game/effects/GibEffectEntity.h"
#include "game/effects/Lightning.h"
#include "game/effects/PFxManager.h"
#include "game/effects/RadiusMagic.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

class GameEffects : public testing::Test {
protected:
    static bool Exists(unsigned id) { return ObjectManager::GetObject(id) != nullptr; }
    // Milliseconds until it is gone; 0: it is still there after 30 seconds.
    int WaitForEnd(unsigned id) {
        // Steps of 50 ms, so the result is rounded up to the next 50. Callers that only want to
        // know whether an effect ends compare with 0.
        for (int ms = 50; ms <= 30000; ms += 50) {
            m_world.Frame(50);
            if (!Exists(id)) return ms;
        }
        return 0;
    }
    // Ids of those of a class, in the order in which they were made.
    template <class T>
    std::vector<unsigned> FindAll() {
        // Searches a sphere of radius 400 around the middle of the region. Effects placed farther
        // away, or never added to the world, aren't found.
        std::vector<Entity*> entities;
        gEngine->GetWorld()->GetEntitiesInSphere(entities, &m_world.GetRegion(), {TestWorld::kMiddle, 400});
        std::vector<unsigned> ids;
        for (const Entity* entity : entities)
            if (DynamicCast<T>(entity)) ids.push_back(entity->GetObjectId());
        return ids;
    }

    TestWorld m_world;
};

// --- Meshes ----------------------------------------------------------------------------------------------------------

TEST_F(GameEffects, AMeshBrightensStaysAndDarkens) {
    m_world.Record("ring.msh", {});
    // The animation calls "sound1" at its third frame, and the effect's record maps that name to
    // "chime".
    m_world.Record("ring.anm", {{"length", 15}, {"callbackNames", {"sound1"}}, {"callbackFrames", {3}}});
    m_world.Record("chime", {{"Class", "SoundPak"}});
    // Lives two seconds: brighter until 500 ms, full until 1500 ms, darker until 2000 ms.
    m_world.Record("ring", {{"Class", "FxMesh"},
                            {"meshName", "ring.msh"},
                            {"animationName", "ring.anm"},
                            {"speed", 1},
                            {"sound1", "chime"},
                            {"fadeInTime", 0.5},
                            {"sustainTime", 1},
                            {"fadeOutTime", 0.5}});
    FxMesh& ring = m_world.Spawn<FxMesh>("ring");
    const unsigned id = ring.GetObjectId();
    const auto getBrightness = [&] { return ring.GetMeshInstance()->GetDiffuseColor().r; };
    m_world.Frames(5, 50);
    // 250 ms are half of the fade-in. One frame of 50 ms changes the brightness by 0.1, so the
    // tolerance allows for being one frame off.
    EXPECT_NEAR(getBrightness(), 0.5f, 0.11f);
    EXPECT_THAT(gEngine->GetSoundManager()->GetVoices(), SizeIs(1));
    // Now at 1000 ms, in the middle of the sustained part.
    m_world.Frames(15, 50);
    EXPECT_EQ(getBrightness(), 1);
    // Now at 1750 ms, halfway through the fade-out, with 250 ms left to live.
    m_world.Frames(15, 50);
    EXPECT_NEAR(getBrightness(), 0.5f, 0.11f);
    EXPECT_NEAR(WaitForEnd(id), 250, 100);

    m_world.Record("lasting",
                   {{"Class", "FxMesh"}, {"meshName", "ring.msh"}, {"animationName", "ring.anm"}, {"loop", true}});
    FxMesh& lasting = m_world.Spawn<FxMesh>("lasting");
    const unsigned lastingId = lasting.GetObjectId();
    // Without an end of its own it outlasts the whole 30 seconds of waiting. Only Stop lets it go.
    EXPECT_EQ(WaitForEnd(lastingId), 0);
    lasting.Stop();
    EXPECT_GT(WaitForEnd(lastingId), 0);
}

TEST_F(GameEffects, OneThatShowsNothingIsOverAtOnce) {
    // Has no mesh, so its long fade-in mustn't keep it alive for good.
    m_world.Record("nothing", {{"Class", "FxMesh"}, {"fadeInTime", 5}});
    EXPECT_GT(WaitForEnd(m_world.Spawn<FxMesh>("nothing").GetObjectId()), 0);
}

// --- Packs -----------------------------------------------------------------------------------------------------------

TEST_F(GameEffects, APackGoesOffWhereItIsPut) {
    auto& shakes = m_world.Capture<GameEvent_CameraShake>();
    // Runs for five seconds in all, 2 of emitting and 3 for the last particles. The waits at the
    // end of the test add up to that.
    m_world.Record("smoke", {{"Class", "EffectEntity"}, {"emitTime", 2}, {"particleLife", 3}, {"looping", true}});
    m_world.Record("bang", {{"Class", "SoundPak"}});
    // The empty second name must be skipped: just one EffectEntity is found below.
    m_world.Record("burst", {{"Class", "FxPak"},
                             {"particleEffectNames", {"smoke", ""}},
                             {"activateSound", "bang"},
                             {"cameraShakeDuration", 2},
                             {"cameraShakeAmplitude", 0.5},
                             {"disturbanceRadius", 3},
                             {"decal", "scorch"}});
    // Has to come before the pack is played, since the cues are read from what gets recorded.
    gEngine->RecordCues(true);
    const WorldVec3 place = m_world.At(500, 520);
    FxPak::Play("burst", WorldCoords(place));
    // Neither a pack without a name nor one without a place may do anything. The single shake and
    // the single pack found below show that both were ignored.
    FxPak::Play("", WorldCoords(place));
    FxPak::Play("burst", {});
    ASSERT_THAT(shakes, SizeIs(1));
    EXPECT_EQ(shakes[0].durationMs, 2000);
    EXPECT_EQ(shakes[0].position, place);
    std::vector<Cue::Kind> cues;
    for (const Cue& cue : gEngine->GetCues()) cues.push_back(cue.kind);
    // Asks only that these three kinds are among the cues, because the effects may leave others
    // too.
    EXPECT_THAT(cues, testing::IsSupersetOf({Cue::Kind::Disturbance, Cue::Kind::Decal, Cue::Kind::Sound}));

    const std::vector<unsigned> paks = FindAll<FxPak>(), smoke = FindAll<EffectEntity>();
    ASSERT_THAT(paks, SizeIs(1));
    ASSERT_THAT(smoke, SizeIs(1));
    EXPECT_NEAR(WaitForEnd(paks[0]), 3050, 50);
    EXPECT_TRUE(Exists(smoke[0])) << "what it set off plays on";
    // The smoke ends by its own time: about 3050 ms until the pack is gone plus 1950 ms here make
    // its five seconds.
    EXPECT_NEAR(WaitForEnd(smoke[0]), 1950, 100);
}

TEST_F(GameEffects, APackThatIsNeverPutAnywhereTakesItsEffectsAlong) {
    m_world.Record("smoke", {{"Class", "EffectEntity"}});
    m_world.Record("burst", {{"Class", "FxPak"}, {"particleEffectNames", "smoke"}});
    const unsigned numObjects = ObjectManager::GetNumObjects();
    // Making the pack also makes the effects it names. It never enters the world and so never
    // hands them over, and destroying it has to destroy them, or the count would stay higher than
    // before.
    ObjectManager::DestroyObject(&m_world.Make<FxPak>("burst"));
    EXPECT_EQ(ObjectManager::GetNumObjects(), numObjects);
}

// --- On characters ---------------------------------------------------------------------------------------------------

TEST_F(GameEffects, WhatACharacterWearsDiesOutBeforeItGoes) {
    m_world.Record("glow", {{"Class", "EffectEntity"}, {"looping", true}, {"particleLife", 0.5}});
    m_world.Record("halo", {{"Class", "FxMesh"}, {"attachPoint", "Head"}});
    m_world.Record("witch", {{"Class", "Character"}, {"characterLife", 10}});
    Character& witch = m_world.Spawn<Character>("witch");
    // 0 stands for no effect. It is the answer to an empty name, and to a record of another class
    // than the one asked for.
    EXPECT_EQ(witch.AddParticleEffect("", "Head"), 0u);
    EXPECT_EQ(witch.AddMeshEffect("glow"), 0u) << "of another class";

    unsigned glow = witch.AddParticleEffect("glow", "Head");
    // Removing an effect sets the caller's variable to 0, so a copy of the id is needed to follow
    // the effect afterwards.
    const unsigned glowId = glow;
    witch.StartParticleEffect(glow);
    // Starting it a second time mustn't attach it twice.
    witch.StartParticleEffect(glow);
    EXPECT_EQ(witch.GetNumAttachedEntities(), 1u);
    m_world.Frames(10);
    witch.RemoveParticleEffect(glow);
    EXPECT_EQ(glow, 0u);
    m_world.Frame(400);
    EXPECT_TRUE(Exists(glowId)) << "its last particles still live";
    // 800 ms after the removal, well past the 500 ms that a particle lives.
    m_world.Frames(4, 100);
    EXPECT_FALSE(Exists(glowId));

    unsigned halo = witch.AddMeshEffect("halo");
    const unsigned haloId = halo;
    // Nothing of it is visible yet, so unlike the glow it needn't fade and is gone with the next
    // frame.
    witch.RemoveMeshEffect(halo);
    EXPECT_EQ(halo, 0u);
    m_world.Frame();
    EXPECT_FALSE(Exists(haloId)) << "it was never started";
    // Both effects were removed, so the manager must hold no entries any more.
    EXPECT_EQ(witch.GetPFxManager().CalculateAllocatedMemory(), 0u);
    m_world.ClearLogs();
}

// --- Lines -----------------------------------------------------------------------------------------------------------

TEST_F(GameEffects, LightningStrikesAndIsOverWithItsLastBolt) {
    m_world.Record("storm", {{"Class", "Lightning"},
                             {"numberOfBolts", 3},
                             {"timeMin", 0.2},
                             {"timeMax", 0.6},
                             {"fromSky", true},
                             {"generateTendrils", true}});
    // Lifetimes lie between "timeMin" and "timeMax" and can differ from one strike to the next, so
    // the limits are tried on ten of them.
    for (int i = 0; i < 10; ++i) {
        Lightning& storm = m_world.Make<Lightning>("storm");
        const unsigned id = storm.GetObjectId();
        const WorldVec3 target = m_world.At(500, 500);
        storm.SetTarget(m_world.At(480, 500), target);
        // Coming from the sky replaces the given start: the source lies 20 above the target, not
        // at 480.
        EXPECT_EQ(storm.GetTendrilSrc() - target, (Vec3{0, 20, 0}));
        gEngine->GetWorld()->AddEntity(&storm, target, true);
        EXPECT_FALSE(storm.HasReachedTarget());
        m_world.Frames(3, 50);
        EXPECT_TRUE(storm.HasReachedTarget());
        // Adds the 150 ms already run. If the lightning never ended, the wait would give 0 and the
        // sum of 150 would fall below the lower limit.
        const int life = 150 + WaitForEnd(id);
        EXPECT_GE(life, 200);
        // The longest time is 600 ms; the rest leaves room for whole frames.
        EXPECT_LE(life, 700);
    }
    m_world.Frames(20, 50);
    EXPECT_THAT(FindAll<Lightning>(), IsEmpty()) << "nor do its tendrils stay";
}

// Points and widths as a canvas gets them.
TEST_F(GameEffects, AFlameWidensOnItsWay) {
    m_world.Record("flame", {{"Class", "FlameBeam"}, {"segmentLength", 2}, {"TextureStretch", 5}, {"Shader", "fire"}});
    FlameBeam& flame = m_world.Spawn<FlameBeam>("flame");
    flame.SetStart(m_world.At(512, 512));
    flame.SetEnd(m_world.At(512, 522));
    flame.Generate();
    // Only the first canvas has buffers. Drawing to the other must do nothing rather than fail.
    GraphicsCanvas canvas(true), withoutBuffers;
    // Looks straight down while the flame runs along z, so its width lies along x.
    const GraphicsSceneRenderer scene({0, -1, 0});
    flame.RenderPass({}, Name::noName, withoutBuffers, scene);
    EXPECT_THAT(withoutBuffers.GetTriangles(), IsEmpty());
    flame.RenderPass({}, Name::noName, canvas, scene);
    ASSERT_THAT(canvas.GetTriangles(), SizeIs(1));
    const GraphicsCanvas::DrawnTriangles& drawn = canvas.GetTriangles()[0];
    // Twelve pairs of vertices, one on each side of the flame. As a strip, 24 vertices give 24 - 2
    // = 22 triangles.
    EXPECT_EQ(drawn.vertices, 24u);
    EXPECT_EQ(drawn.triangles, 22u);
    EXPECT_EQ(drawn.shader, "fire");
    std::vector<float> distances, widths;
    const auto* values = reinterpret_cast<const float*>(drawn.vertexData.data());
    // A vertex takes six floats, with x at 0 and z at 2. Each step takes one pair: the distance
    // comes from its first vertex, the width from the difference in x between the two.
    for (unsigned i = 0; i < drawn.vertices; i += 2) {
        distances.push_back(values[i * 6 + 2]);
        widths.push_back(std::abs(values[i * 6] - values[(i + 1) * 6]));
    }
    // Three overlapping pieces: the start from 0 to 1, the middle from 1 to 9.75 in steps of 1.25,
    // and the tip from 9 to 10. That is why the distance falls once, from 9.75 back to 9.
    EXPECT_THAT(distances, ElementsAre(0, 1, 1, 2.25f, 3.5f, 4.75f, 6, 7.25f, 8.5f, 9.75f, 9, 10));
    EXPECT_FLOAT_EQ(widths.front(), 1.5f);
    // Index 9 is the last pair of the middle piece, at distance 9.75. The flame has widened from
    // 1.5 to 2.2 there, before the tip narrows to 1.
    EXPECT_FLOAT_EQ(widths[9], 2.2f);
    EXPECT_FLOAT_EQ(widths.back(), 1);
}

// --- Debris and rings ------------------------------------------------------------------------------------------------

TEST_F(GameEffects, ABurstFlingsDifferentPieces) {
    for (const char* piece : {"arm", "leg", "head"})
        m_world.Record(piece,
                       {{"Class", "Gib"}, {"actorRadius", 0.1}, {"actorHeight", 0.2}, {"impactGroundSound", "thud"}});
    m_world.Record("thud", {{"Class", "SoundPak"}});
    // Asks for four to six pieces but names only three. Each name is used once at most, so exactly
    // three different pieces fly.
    m_world.Record("burst", {{"Class", "GibEffectEntity"},
                             {"emitTime", 0.1},
                             {"minGibs", 4},
                             {"maxGibs", 6},
                             {"minGibScale", 0.3},
                             {"maxGibScale", 0.3},
                             {"minGibSpeed", 2},
                             {"maxGibSpeed", 4},
                             {"gibNames", {"arm", "leg", "head"}}});
    m_world.Make<GibEffectEntity>("burst").AddToWorld(WorldCoords(m_world.At(512, 512)));
    m_world.Frames(5);
    // Taken as ids, because the pieces delete themselves before the test ends.
    const std::vector<unsigned> gibs = FindAll<Gib>();
    std::vector<std::string> names;
    for (const unsigned id : gibs) names.push_back(ObjectManager::GetObject(id)->GetObjectName());
    EXPECT_THAT(names, testing::UnorderedElementsAre("arm", "leg", "head"));
    m_world.Frames(100);
    EXPECT_GT(World::GetDistance(ObjectManager::GetObject<Gib>(gibs[0])->GetCoords(), m_world.At(512, 512)), 0.5f);
    // The 105 frames so far, of 20 ms each, make the 2100 ms added here.
    EXPECT_NEAR(2100 + WaitForEnd(gibs[0]), 8000, 200) << "five seconds, and three to fade";
    m_world.Frames(10);
    EXPECT_THAT(FindAll<Gib>(), IsEmpty());
}

TEST_F(GameEffects, PiecesSoundWhereTheyLand) {
    m_world.Record("thud", {{"Class", "SoundPak"}});
    m_world.Record("splash", {{"Class", "SoundPak"}});
    m_world.Record("dry", {{"Class", "Gib"}, {"impactGroundSound", "thud"}});
    m_world.Record("wet", {{"Class", "Gib"}, {"impactGroundSound", "thud"}, {"impactWaterSound", "splash"}});
    // "dry" has no sound for water and falls back to the one for the ground. "wet" has both and
    // must pick by surface.
    const struct {
        const char* gib;
        uint32_t surface;
        const char* sound;
    } cases[] = {{"dry", kSurfaceDefault, "thud"},
                 {"dry", kSurfaceWater, "thud"},
                 {"wet", kSurfaceDefault, "thud"},
                 {"wet", kSurfaceWater, "splash"}};
    for (const auto& c : cases) {
        Gib& gib = m_world.Spawn<Gib>(c.gib);
        gib.SetSize(1);
        gib.CollisionCallback({.surface = c.surface});
        // No frame passes between the two hits, so the second must stay silent.
        gib.CollisionCallback({.surface = c.surface});
        const auto voices = gEngine->GetSoundManager()->GetVoices();
        ASSERT_THAT(voices, SizeIs(1)) << "two hits close together are heard as one";
        EXPECT_EQ(voices[0].record, c.sound);
        // Ten seconds let the voice end, so the next row can again expect exactly one.
        m_world.Frames(10, 1000);
    }
}

TEST_F(GameEffects, ARingGrowsToTwiceItsRadius) {
    m_world.Record("ring", {{"Class", "RadiusMagic"}});
    RadiusMagic& ring = m_world.Spawn<RadiusMagic>("ring");
    const unsigned id = ring.GetObjectId();
    // Radius 5 at 100 ms for each unit: the ring grows to 10, twice the radius, and needs 1000 ms
    // for it.
    ring.SetEffect(5, 100);
    m_world.Frames(5, 50);
    float radius = 0, strength[4] = {};
    EXPECT_TRUE(ring.GetShaderParam("radius", 0, 0, radius));
    // A quarter of the time has passed, so the ring has a quarter of its final radius of 10.
    EXPECT_FLOAT_EQ(radius, 2.5f);
    EXPECT_TRUE(ring.GetShaderParamFloat4("strength", 0, 0, strength));
    EXPECT_THAT(strength, ElementsAre(0.028125f, 0, 0, 0.028125f));
    // The strength has four values and is refused when asked for as a single one.
    EXPECT_FALSE(ring.GetShaderParam("strength", 0, 0, radius));
    // 1000 ms of growing, and the ring is gone one frame of 50 ms later.
    EXPECT_EQ(250 + WaitForEnd(id), 1050);
}

TEST_F(GameEffects, ARingThatDoesNotGrowIsWholeAndEndsAtOnce) {
    m_world.Record("ring", {{"Class", "RadiusMagic"}});
    // With no time for each unit, or a negative one, there is no growth to wait for. Both must
    // give a finished ring instead of a division by zero or a shrinking radius.
    for (const float msPerUnit : {0.0f, -5.0f}) {
        RadiusMagic& ring = m_world.Spawn<RadiusMagic>("ring");
        ring.SetEffect(5, msPerUnit);
        float strength[4] = {};
        ring.GetShaderParamFloat4("strength", 0, 0, strength);
        // Already full size, twice 5, before any frame has run, with its strength used up. The
        // first frame then removes it.
        EXPECT_EQ(ring.GetCurrentRadius(), 10);
        EXPECT_EQ(strength[0], 0);
        EXPECT_EQ(WaitForEnd(ring.GetObjectId()), 50);
    }
}

}  // namespace
}  // namespace GAME
