/*
 * Gives scenery its idle behaviour and three special kinds of it. Loading collects one primary
 * animation, up to five random ones and the sounds, and attaches one object drawn at random. After
 * the first update the idle animations form a chain: each plays once, and its end event on channel
 * 0 draws the next, so the per-frame update only has to serve the sounds. The floater adds a sine
 * offset to remembered rest coordinates, which only outside moves may change. The weather kind
 * breaks the chain, loops a single animation and reads the wind anew in each update.
 */
#include "game/world/scenery/Decoration.h"

#include <cmath>
#include <numbers>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/core/Random.h"
#include "engine/data/LoadTable.h"
#include "engine/data/Resource.h"
#include "engine/effects/WeatherManager.h"
#include "engine/graphics/AnimationEvents.h"
#include "engine/graphics/GraphicsEngine.h"
#include "engine/graphics/GraphicsMesh.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/character/Character.h"
#include "game/core/GameEngine.h"
#include "game/foundation/Chance.h"

namespace GAME {

REGISTER_CLASS(Decoration, Actor)
REGISTER_CLASS(Apparatus, Decoration)
REGISTER_CLASS(Floater, Decoration)
REGISTER_CLASS(WeatherDecoration, Decoration)

Decoration::~Decoration() {
    // Load stores these animations as raw pointers, so each one is given back here. A pointer put
    // into these members from elsewhere would be unloaded too.
    GraphicsEngine& graphics = *gEngine->GetGraphicsEngine();
    graphics.UnloadAnimation(m_animation);
    for (const RandomAnimation& random : m_randomAnimations) graphics.UnloadAnimation(random.animation);
}

// --- Loading --------------------------------------------------------------------------------------------------------

void Decoration::Load(const LoadTable& record) {
    Actor::Load(record);
    m_allowsPathing = record.GetBool("allowPathing");
    LoadAnimations(record);
    m_sounds.Load(record);
    LoadAnimationSounds(record);
    AttachRandomObject(record);
}

void Decoration::LoadAnimations(const LoadTable& record) {
    static constexpr RecordKey kKeys[][2] = {{"animation1", "animation1Chance"},
                                             {"animation2", "animation2Chance"},
                                             {"animation3", "animation3Chance"},
                                             {"animation4", "animation4Chance"},
                                             {"animation5", "animation5Chance"}};
    m_animation = record.LoadAnimation("animation");
    for (const auto& [animationKey, chanceKey] : kKeys) {
        // An entry needs both a chance above 0 and an animation that loads. The list therefore
        // holds no null pointers, and GetRandomAnimation can return an entry without checking it.
        const float chance = record.GetFloat(chanceKey);
        if (GraphicsAnim* animation = chance > 0 ? record.LoadAnimation(animationKey) : nullptr)
            m_randomAnimations.push_back({animation, chance});
    }
}

// Each sound's record key is the name of its animation event.
void Decoration::LoadAnimationSounds(const LoadTable& record) {
    static const Name kEvents[] = {"decorationSound1", "decorationSound2", "decorationSound3", "decorationSound4"};
    for (const Name& event : kEvents) {
        // The event's text doubles as the record key, and the chance sits under the same text with
        // a suffix, such as "decorationSound1Chance".
        const std::string sound = record.GetString(event.GetText());
        if (!sound.empty())
            m_animationSounds.Add(event, sound, record.GetFloat(event.GetText() + std::string("Chance")));
    }
}

// An empty name before the last non-empty one is a chance to attach nothing.
void Decoration::AttachRandomObject(const LoadTable& record) {
    static constexpr RecordKey kNames[] = {"attachObjectName1", "attachObjectName2", "attachObjectName3",
                                           "attachObjectName4"};
    static constexpr RecordKey kPoints[] = {"attachPoint1", "attachPoint2", "attachPoint3", "attachPoint4"};
    // Finds the last filled name, which bounds the draw. With only the first and third names
    // filled, `last` becomes 2, and drawing index 1 is the case that attaches nothing.
    int last = static_cast<int>(std::size(kNames)) - 1;
    while (last >= 0 && record.GetString(kNames[last]).empty()) --last;
    if (last < 0) return;
    const int picked = RandomInRange(0, last);
    // One index serves both arrays, so a name stays paired with its own attach point.
    AttachObject(record.GetString(kNames[picked]), record.GetString(kPoints[picked]));
}

// The new object sits exactly on the attach point, with no offset of its own. If the record yields
// no Entity, nothing is attached.
void Decoration::AttachObject(const std::string& record, const std::string& attachPoint) {
    if (auto* object = ObjectManager::CreateObjectFromFile<Entity>(record))
        Attach(object, Coords::Identity(), Name::Create(attachPoint), /*keepScale=*/false, /*upright=*/false);
}

bool Decoration::PreLoad(bool wait) {
    // Nothing below is queued until the base class reports that it is ready; until then the caller
    // gets false.
    if (!Actor::PreLoad(wait)) return false;
    const auto enqueue = [](GraphicsAnim* animation) {
        gEngine->GetResourceLoader()->EnqueueResource(animation, /*priority=*/1, /*wait=*/true);
    };
    enqueue(m_animation);
    for (const RandomAnimation& random : m_randomAnimations) enqueue(random.animation);
    m_animationSounds.PreLoad();
    m_sounds.PreLoad();
    return true;
}

// --- In the level ---------------------------------------------------------------------------------------------------

void Decoration::InitialUpdate() {
    Actor::InitialUpdate();
    m_sounds.Start();
    // Played once and not looped, because the end of this animation is what starts the chain in
    // AnimationCallback.
    PlayIdleAnimation(m_animation, /*loop=*/false);
}

void Decoration::UpdateSelf(int elapsedMs) {
    m_sounds.Update(*this, elapsedMs);
    Actor::UpdateSelf(elapsedMs);
}

void Decoration::AnimationCallback(int channel, const Name& event) {
    PlayAnimationSound(event);
    // Idle animations run on channel 0, so the end of an animation on another channel must not
    // start a new one. Without a primary animation the draw gives null, nothing is played and the
    // chain ends.
    if (channel == 0 && event == kAnimationEnd) PlayIdleAnimation(GetRandomAnimation(), /*loop=*/false);
    Actor::AnimationCallback(channel, event);
}

void Decoration::PlayIdleAnimation(GraphicsAnim* animation, bool loop) {
    if (animation) PlayAnimation(0, animation, loop, 1, kAnimationBlendMs);
}

// Walks through the chances with a single roll from 0 to 100. With chances of 20 and 30, a roll of
// 15 takes the first, 45 takes the second (45 - 20 = 25, within 30), and 70 passes both and falls
// back to the primary animation. If the chances add up to more than 100, the later entries get
// only what is left: after an 80, a 50 is worth 20.
GraphicsAnim* Decoration::GetRandomAnimation() const {
    if (!m_animation) return nullptr;
    const float roll = RandomShare() * 100;
    float passed = 0;
    for (const auto& [animation, chance] : m_randomAnimations) {
        if (roll - passed <= chance) return animation;
        passed += chance;
    }
    return m_animation;
}

WorldVec3 Decoration::GetMoveToPoint(unsigned characterId) const {
    WorldVec3 point = GetCoords();
    const auto* character = ObjectManager::GetObject<Character>(characterId);
    // Moves the point from the centre to this object's radius, on the side where the character is.
    // With an unknown character or no radius it stays at the centre.
    if (character && GetRadius() > 0) point.Translate(World::GetDirection(point, character->GetCoords()) * GetRadius());
    return point;
}

// --- Apparatus ------------------------------------------------------------------------------------------------------

void Apparatus::Load(const LoadTable& record) {
    Decoration::Load(record);
    m_pauseTimeMin = SecondsToMs(record.GetFloat("apparatusPauseTimeMin"));
    m_pauseTimeMax = SecondsToMs(record.GetFloat("apparatusPauseTimeMax"));
}

int Apparatus::GetPauseTime() const { return RandomInRange(m_pauseTimeMin, m_pauseTimeMax); }

// --- Floater --------------------------------------------------------------------------------------------------------

// From half to all of the limit, which is negative for a swing downwards.
static float DrawBobHeight(float limit) { return gGameEngine->GetRandomGen().FGenerate(0.5f * limit, limit); }

void Floater::Load(const LoadTable& record) {
    m_bobTime = SecondsToMs(record.GetFloat("bobTime", 2));
    m_bobMax = record.GetFloat("bobMax", 0.2f);
    m_alwaysBobs = record.GetBool("alwaysBob");
    Decoration::Load(record);
    // The first swing is symmetrical: if 0.15 is drawn, it runs from -0.15 to 0.15. The floater
    // therefore starts at the low end for a positive bobMax, not at its rest height.
    m_bobTo = DrawBobHeight(m_bobMax);
    m_bobFrom = -m_bobTo;
    m_bobElapsed = 0;
}

void Floater::OnAddToLevel(Level* level) {
    m_restCoords = GetCoords();
    Decoration::OnAddToLevel(level);
}

void Floater::OnMoveInLevel(Level* level) {
    // Without this return, the SetCoords call in UpdateSelf could turn a bobbed position into the
    // new rest position, and the floater would drift away.
    if (m_isBobbing) return;  // bobbing doesn't move the path obstacles
    m_restCoords = GetCoords();
    Decoration::OnMoveInLevel(level);
}

void Floater::UpdateSelf(int elapsedMs) {
    constexpr float kPi = std::numbers::pi_v<float>;
    Decoration::UpdateSelf(elapsedMs);
    // Rest coordinates without a region haven't been set yet. The current ones are adopted, and
    // bobbing starts with a later update.
    if (!m_restCoords.GetRegion()) {
        m_restCoords = GetCoords();
        return;
    }
    // An attached floater is left where its parent puts it. A swing time below 1 ms would also
    // make the division below meaningless.
    if (GetParent() || m_bobTime < 1) return;

    m_bobElapsed += elapsedMs;
    // BeginSwing drops the time by which the old swing was overrun. The height doesn't jump,
    // because the new swing starts at the height where the old one was to end.
    if (m_bobElapsed > m_bobTime) BeginSwing();
    const float share = static_cast<float>(m_bobElapsed) / static_cast<float>(m_bobTime);
    // The sine goes from -1 to 1 as the share goes from 0 to 1, so the motion is slow at both ends
    // and fastest in the middle. From -0.15 to 0.1, half the time gives 0.5 * 0.25 - 0.15 =
    // -0.025.
    const float height = (std::sin(share * kPi - kPi / 2) + 1) * 0.5f * (m_bobTo - m_bobFrom) + m_bobFrom;
    // Each update starts from the rest coordinates and not from the current ones, so the offsets
    // never add up.
    WorldCoords coords = m_restCoords;
    coords.TranslateInRegion({0, height, 0});
    m_isBobbing = true;
    SetCoords(coords);
    m_isBobbing = false;
}

// The new target gets the opposite sign of the last one, so the swings alternate. With a bobMax of
// 0.2, a swing that ended at 0.15 is followed by one to somewhere between -0.1 and -0.2.
void Floater::BeginSwing() {
    m_bobFrom = m_bobTo;
    m_bobTo = DrawBobHeight(m_bobTo > 0 ? -m_bobMax : m_bobMax);
    m_bobElapsed = 0;
    gEngine->GetWorld()->CreatePointDisturbance(GetCoords(), GetHalfExtents().Length(), /*strength=*/1, true,
                                                /*splashType=*/0);
}

// --- Weather decoration ---------------------------------------------------------------------------------------------

void WeatherDecoration::Load(const LoadTable& record) {
    Decoration::Load(record);
    m_animatesAtWindSpeed = record.GetBool("animateAtWindSpeed");
    m_windDirectionBone = record.CreateName("windDirectionBone");
    m_minWindMultiplier = record.GetFloat("minAnimateWindMultiplier");
    m_maxWindMultiplier = record.GetFloat("maxAnimateWindMultiplier", 1);
    m_captureRadius = record.GetFloat("captureRadius");
    m_funnelRadius = record.GetFloat("funnelRadius");
}

// A weather decoration keeps its first animation.
void WeatherDecoration::InitialUpdate() {
    Decoration::InitialUpdate();
    PlayIdleAnimation(GetRandomAnimation(), /*loop=*/true);
}

// Doesn't call the base version, whose handling of the end event would replace the looped
// animation with a new draw.
void WeatherDecoration::AnimationCallback(int, const Name& event) { PlayAnimationSound(event); }

void WeatherDecoration::UpdateSelf(int elapsedMs) {
    Decoration::UpdateSelf(elapsedMs);
    const float wind = gEngine->GetWeatherManager()->GetNormalizedWindStrength();
    // Blends linearly between the two multipliers. With 0.5 and 2, a wind strength of 0.5 gives
    // 1.5 * 0.5 + 0.5 = 1.25.
    SetAnimationSpeedMultiplier(
        0, m_animatesAtWindSpeed ? (m_maxWindMultiplier - m_minWindMultiplier) * wind + m_minWindMultiplier : 1);
    if (!m_windDirectionBone.IsEmpty()) FollowWindWithBone();
}

void WeatherDecoration::FollowWindWithBone() {
    GraphicsMeshInstance& instance = *GetMeshInstance();
    if (!GetCurrentAnimation()) {  // the engine calls TweakPose only while an animation plays
        SkeletalPose pose;
        TweakPose(pose);
        instance.SetPoseFromObjectSpace(pose);
    }
    // Without a mesh the bone position is zero, which puts the particle modifier at the object's
    // own coordinates.
    const GraphicsMesh* mesh = instance.GetMesh();
    const Vec3 bone =
        mesh ? mesh->GetBoneCoords(mesh->FindBone(m_windDirectionBone), instance.GetSkeletalPose()).origin : Vec3();
    WeatherManager& weather = *gEngine->GetWeatherManager();
    weather.RegisterParticleModifier(GetObjectId(), {.kind = 0,
                                                     .position = GetCoords().TransformPoint(bone * GetCurrentScale()),
                                                     .direction = weather.GetWindDirection(),
                                                     .captureRadius = m_captureRadius,
                                                     .funnelRadius = m_funnelRadius,
                                                     .strength = weather.GetNormalizedWindStrength()});
}

void WeatherDecoration::TweakPose(SkeletalPose& pose) {
    const GraphicsMesh* mesh = GetMeshInstance()->GetMesh();
    if (!mesh || m_windDirectionBone.IsEmpty()) return;
    const Coords wind = Coords::FromForwardUp({}, gEngine->GetWeatherManager()->GetWindDirection(), {0, 1, 0});
    // Only the object's orientation matters for a direction, so its position is cleared before the
    // axes are inverted.
    Coords axes = GetCoords().GetRegionCoords();
    axes.origin = {};
    const int bone = mesh->FindBone(m_windDirectionBone);
    // Expresses the wind in the object's own axes, so the bone follows the wind however the object
    // is turned. If the object already has the same axes as the wind, the product is the identity
    // and the bone keeps its rest coordinates.
    pose.SetBoneCoords(bone, mesh->GetBoneRestCoords(bone) * (axes.Inverse() * wind));
}

}  // namespace GAME
