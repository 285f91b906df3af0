/*
 * Plays a mesh animation as an effect, with a brightness fade that runs beside it. LoadResources()
 * gets mesh and animation, Start() sets off both the animation and the fade, and UpdateSelf()
 * advances them each frame. The two end independently: AnimationCallback() notes the end of the
 * animation, UpdateFade() that of the fade, and the effect destroys itself in the world when both
 * are over.
 */
#include "game/effects/FxMesh.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/data/Resource.h"
#include "engine/graphics/AnimationEvents.h"
#include "engine/graphics/GraphicsEngine.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "engine/objects/ObjectManager.h"
#include "game/foundation/ObjectHelpers.h"

namespace GAME {

REGISTER_CLASS(FxMesh, Fx)

FxMesh::FxMesh() = default;

// The animation was obtained from the graphics engine and goes back there; the mesh instance
// belongs to this object and is freed with it.
FxMesh::~FxMesh() {
    if (m_animation) gEngine->GetGraphicsEngine()->UnloadAnimation(m_animation);
}

void FxMesh::Load(const LoadTable& record) {
    Fx::Load(record);
    m_meshName = record.GetString("meshName");
    m_animationName = record.GetString("animationName");
    m_attachPoint = record.GetString("attachPoint");
    m_loops = record.GetBool("loop");
    m_speed = record.GetFloat("speed");
    m_fadeInTime = SecondsToMs(record.GetFloat("fadeInTime"));
    m_fadeOutTime = SecondsToMs(record.GetFloat("fadeOutTime"));
    m_sustainTime = SecondsToMs(record.GetFloat("sustainTime"));
    for (const std::string key : {"sound1", "sound2", "sound3", "sound4"})
        m_sounds.Add(Name::Create(key), record.GetString(key), 100);
    SetStationaryAttachment(record.GetBool("stationaryAttachment"));
}

// Both PreLoad() and Start() call this, so each part is skipped if it is already there.
void FxMesh::LoadResources() {
    if (!m_animation) m_animation = gEngine->GetGraphicsEngine()->LoadAnimation(m_animationName);
    if (m_mesh || m_meshName.empty()) return;
    m_mesh = std::make_unique<GraphicsMeshInstance>();
    m_mesh->SetMesh(m_meshName);
    for (unsigned channel = 0; channel < m_mesh->GetNumChannels(); ++channel)
        m_mesh->BindChannel(static_cast<int>(channel), this);
}

bool FxMesh::PreLoad(bool wait) {
    if (!Fx::PreLoad(wait)) return false;
    LoadResources();
    if (m_mesh) m_mesh->PreLoad(wait);
    gEngine->GetResourceLoader()->EnqueueResource(m_animation, /*priority=*/0, wait);
    m_sounds.PreLoad();
    return true;
}

// Without a mesh there is nothing that could fade.
void FxMesh::Start() {
    LoadResources();
    m_isActive = true;
    m_isComplete = false;
    m_fadeTimer = m_fadeInTime;
    // One positive time is enough to run all phases. With times of 0, 2000 and 500 ms, the first
    // update shows full brightness and moves on to the sustain phase.
    m_fade = m_mesh && std::max({m_fadeInTime, m_sustainTime, m_fadeOutTime}) > 0 ? Fade::In : Fade::None;
    // Without mesh or animation the flag for the ended animation stays true, so UpdateSelf() waits
    // for the fade alone.
    if (!m_mesh || !m_animation) return;
    m_mesh->PlayAnimation(0, m_animation, m_loops, m_speed);
    m_hasAnimationEnded = false;
}

void FxMesh::Stop() {
    m_isActive = false;
    EndAnimation();
    m_isComplete = true;
}

void FxMesh::EndAnimation() {
    if (m_mesh && m_animation) m_mesh->StopChannel(0);
    m_hasAnimationEnded = true;
}

void FxMesh::AddToWorld(const WorldCoords& place) { PlaceOrDestroy(this, place); }

void FxMesh::InitialUpdate() {
    Fx::InitialUpdate();
    // Whoever placed the effect may have started it already, as FxPak does; a second start would
    // reset animation and fade. A stopped effect stays stopped.
    if (!m_isActive && !m_isComplete) Start();
}

void FxMesh::UpdateSelf(int elapsedMs) {
    Fx::UpdateSelf(elapsedMs);
    if (m_mesh) {
        UpdateFade(elapsedMs);
        m_mesh->Update(elapsedMs);
    }
    // A looping animation doesn't set the flag by itself, so such an effect lives until Stop() is
    // called, whatever its fade does.
    if (!IsInWorld() || !m_hasAnimationEnded || m_fade != Fade::None) return;
    m_isComplete = true;
    m_isActive = false;
    ObjectManager::DestroyObject(this);
}

void FxMesh::UpdateFade(int elapsedMs) {
    if (m_fade == Fade::None) return;
    // Time beyond the end of a phase is dropped: with 5 ms left and a frame of 16 ms, the next
    // phase still starts with its whole time.
    m_fadeTimer -= elapsedMs;
    const bool isOver = m_fadeTimer < 1;
    switch (m_fade) {
        case Fade::None:
            break;
        case Fade::In:
            SetBrightness(m_fadeTimer, m_fadeInTime, true);
            if (!isOver) break;
            m_fade = Fade::Sustain;
            m_fadeTimer = m_sustainTime;
            break;
        case Fade::Sustain:
            if (!isOver) break;
            m_fade = m_fadeOutTime < 1 ? Fade::None : Fade::Out;
            m_fadeTimer = m_fadeOutTime;
            break;
        case Fade::Out:
            SetBrightness(m_fadeTimer, m_fadeOutTime, false);
            if (isOver) m_fade = Fade::None;
            break;
    }
}

// With 250 of 1000 ms left, the brightness is 0.75 when rising and 0.25 when falling. A phase
// without length counts as finished, which also avoids a division by zero. Alpha stays 1.
void FxMesh::SetBrightness(int timeLeft, int wholeTime, bool rising) {
    const float left =
        wholeTime > 0 ? std::clamp(static_cast<float>(timeLeft) / static_cast<float>(wholeTime), 0.0f, 1.0f) : 0;
    const float brightness = rising ? 1 - left : left;
    m_mesh->SetDiffuseColor({brightness, brightness, brightness, 1});
}

void FxMesh::AnimationCallback(int channel, const Name& event) {
    Fx::AnimationCallback(channel, event);
    if (event == kAnimationEnd) {
        if (!m_loops) EndAnimation();
    } else if (IsInWorld()) {
        m_sounds.Play(event, GetMyWorldCoords());
    }
}

void FxMesh::AddToScene(GraphicsSceneRenderer& renderer, const Frustum* frustum) {
    // Stop() clears the active flag, so the mesh vanishes from the scene at once, even in the
    // middle of a fade.
    if (!m_isActive || !m_mesh) return;
    Fx::AddToScene(renderer, frustum);
    // Set anew for each scene, because the followed entity may have moved.
    m_mesh->SetObjectToRegionCoords(GetMyRegionCoords());
    m_mesh->PrepareForRendering();
    renderer.AddRenderable(m_mesh.get(), GetRegion());
}

void FxMesh::UpdateBoundingBox() {
    const Coords coords = GetMyRegionCoords();
    // Without a mesh a box with half extents of 1 stands in, so that the effect still has bounds.
    if (!m_mesh) return SetRegionBoundingBox({coords.origin, {1, 1, 1}});
    const ABBox box = m_mesh->GetObjectSpaceBoundingBox();
    Coords centre;
    centre.origin = box.centre;
    // The mesh's box is turned and moved with the effect first; the result is the upright box
    // around it.
    SetRegionBoundingBox(GetBounds(OBBox{coords * centre, box.halfExtents}));
}

}  // namespace GAME
