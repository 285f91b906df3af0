/*
 * Throws pieces of debris from a point and lets them fall, sound and fade on their own.
 * GibEffectEntity creates the gibs while loading, which spreads the work away from the moment of
 * the burst, and its first update flings them into the world. Each Gib keeps its launch velocity
 * until its physics body exists, then counts down its lifetime, fades and destroys itself. The
 * burst holds the gibs' ids only up to the launch.
 */
#include "game/effects/GibEffectEntity.h"

#include <algorithm>
#include <numbers>
#include <utility>

#include "engine/core/Numbers.h"
#include "engine/data/CountLimits.h"
#include "engine/data/LoadTable.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "engine/objects/ObjectManager.h"
#include "engine/physics/PhysicsSystem2.h"
#include "game/foundation/Chance.h"
#include "game/foundation/ObjectHelpers.h"

namespace GAME {

REGISTER_CLASS(Gib, Actor)
REGISTER_CLASS(GibEffectEntity, EffectEntity)

static float DrawBetween(float min, float max) { return RandomShare() * (max - min) + min; }

// --- Gib -------------------------------------------------------------------------------------------------------------

void Gib::Load(const LoadTable& record) {
    Actor::Load(record);
    m_groundSound.SetRecord(record.GetString("impactGroundSound"));
    m_waterSound.SetRecord(record.GetString("impactWaterSound"));
}

bool Gib::PreLoad(bool wait) {
    m_groundSound.PreLoad();
    m_waterSound.PreLoad();
    return Actor::PreLoad(wait);
}

// Only the lifetime is bounded, not the scale itself: a scale of 0.3 lasts 5000 ms like one of
// 0.5, and a scale of 3 lasts 20000 ms like one of 2.
void Gib::SetSize(float scale) {
    constexpr float kLifetime = 10000;  // ms, for a gib of scale 1
    SetScale(scale);
    m_lifetime = ToInt(std::clamp(scale, 0.5f, 2.0f) * kLifetime);
}

void Gib::Launch(const Vec3& velocity, const Vec3& spin) {
    m_velocity = velocity;
    m_spin = spin;
    // Comes last, because PhysicsSetup() reads both stored values when it prepares the body.
    SetPhysicsSimulation(kThrownSimulation);
}

bool Gib::PhysicsSetup(PhysicsSystem2* system) {
    Actor::PhysicsSetup(system);
    if (PhysicsBody* body = system->GetBody(0)) {
        body->SetLinearVelocity(m_velocity);
        body->SetAngularVelocity(m_spin);
    }
    return true;
}

void Gib::UpdateSelf(int elapsedMs) {
    constexpr float kFadeSeconds = 3;
    // Two stages: the lifetime runs out and starts the fade once, then each update waits for the
    // mesh to report that it is faded. Destroying the gib at the end of its lifetime would make it
    // pop out of view.
    if (m_isFading) {
        if (GetMeshInstance()->GetIsFaded()) ObjectManager::DestroyObject(this);
    } else {
        m_lifetime -= elapsedMs;
        if (m_lifetime < 1) {
            m_lifetime = 0;
            m_isFading = true;
            GetMeshInstance()->BeginFade(255, 255, 255, kFadeSeconds);
        }
    }
    m_soundCooldown = std::max(m_soundCooldown - elapsedMs, 0);
    Actor::UpdateSelf(elapsedMs);
}

void Gib::CollisionCallback(const CollisionData& collision) {
    constexpr int kSoundCooldown = 1000;  // ms
    Actor::CollisionCallback(collision);
    // Hits on another object make no sound, nor do hits in the second after a sound, so a rolling
    // piece doesn't rattle. A fading gib is silent too, since its lifetime is 0. Water without a
    // sound of its own uses the ground sound.
    if (collision.other || m_soundCooldown > 0 || m_lifetime < 1) return;
    (collision.surface == kSurfaceWater && m_waterSound.Get() ? m_waterSound : m_groundSound).Play(GetCoords());
    m_soundCooldown = kSoundCooldown;
}

// --- GibEffectEntity -------------------------------------------------------------------------------------------------

void GibEffectEntity::Load(const LoadTable& record) {
    EffectEntity::Load(record);
    const int count = RandomInRange(BoundCount(record.GetInt("minGibs"), kActorLimit, record.GetName()),
                                    BoundCount(record.GetInt("maxGibs"), kActorLimit, record.GetName()));
    const float minScale = record.GetFloat("minGibScale"), maxScale = record.GetFloat("maxGibScale");
    const bool isNameUsedAgain = record.GetBool("multipleGibs");
    std::vector<std::string> names;
    record.GetStringArray("gibNames", names);
    // Caches every candidate, even those that the draw below doesn't choose.
    for (const std::string& name : names) ObjectManager::CacheEx(name);
    // Unless names may repeat, each draw uses one up, and the loop ends when none are left: three
    // names with a count of five give three gibs.
    for (int i = 0; i < count && !names.empty(); ++i) {
        std::string& name = names[RandomInRange(0, static_cast<int>(names.size()) - 1)];
        if (Gib* gib = ObjectManager::CreateObjectFromFile<Gib>(name)) {
            gib->SetSize(DrawBetween(minScale, maxScale));
            m_gibs.push_back(gib->GetObjectId());
        }
        if (isNameUsedAgain) continue;
        // Moves the drawn name to the end and removes it there, which is cheap as order doesn't
        // matter. The reference is not to be used after this.
        std::swap(name, names.back());
        names.pop_back();
    }
    m_minSpeed = record.GetFloat("minGibSpeed");
    m_maxSpeed = record.GetFloat("maxGibSpeed");
    m_launchDistance = record.GetFloat("launchDistance", 1);
    m_collideWithEachOther = record.GetBool("selfCollide", true);
}

bool GibEffectEntity::PreLoad(bool wait) {
    if (!EffectEntity::PreLoad(wait)) return false;
    for (const unsigned id : m_gibs)
        if (Gib* gib = ObjectManager::GetObject<Gib>(id)) gib->PreLoad(wait);
    return true;
}

void GibEffectEntity::InitialUpdate() {
    EffectEntity::InitialUpdate();
    // Empties the list, so that OnDestroy() leaves gibs alone that are already flying.
    for (const unsigned id : std::exchange(m_gibs, {}))
        if (Gib* gib = ObjectManager::GetObject<Gib>(id)) Fling(*gib);
}

void GibEffectEntity::Fling(Gib& gib) {
    constexpr float kFullTurn = 2 * std::numbers::pi_v<float>;
    Vec3 direction, spin;
    direction.x = DrawBetween(-1, 1);
    // Never negative, so pieces fly level or upwards, not into the ground.
    direction.y = DrawBetween(0, 1);
    direction.z = DrawBetween(-1, 1);
    direction.Normalize();
    WorldCoords place = GetCoords();
    // Starts each piece away from the centre along its own direction, so that they don't all
    // overlap at the launch.
    place.Translate(direction * m_launchDistance);
    // A gib whose place isn't valid is gone after this call and mustn't be touched.
    if (!PlaceOrDestroy(&gib, place)) return;
    // The common owner is what marks the gibs of one burst as belonging together.
    if (!m_collideWithEachOther) gib.SetOwner(GetObjectId());
    const Vec3 velocity = direction * DrawBetween(m_minSpeed, m_maxSpeed);
    for (float* axis : {&spin.x, &spin.y, &spin.z}) *axis = DrawBetween(0, kFullTurn);
    gib.Launch(velocity, spin);
}

void GibEffectEntity::OnDestroy() {
    // Gibs that were never flung are in no world and would otherwise remain.
    for (const unsigned id : std::exchange(m_gibs, {})) ObjectManager::DestroyObject(id);
    EffectEntity::OnDestroy();
}

}  // namespace GAME
