/*
 * Creates a set of effects in advance and fires them together at one place. Load() creates the
 * particle and mesh effects outside the world and keeps their ids; entering a level releases them,
 * plays the sound, shakes the camera, bends grass and places the decal. From then on the effects
 * no longer depend on the pack, which removes itself after a few seconds. Play() does all this in
 * one call.
 */
#include "game/effects/FxPak.h"

#include <utility>

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/effects/DecalTypeManager.h"
#include "engine/effects/EffectEntity.h"
#include "engine/events/EngineEvents.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/effects/FxMesh.h"
#include "game/foundation/ObjectHelpers.h"

namespace GAME {

REGISTER_CLASS(FxPak, Entity)

constexpr float kLeastFxPakValue = 0.0001f;  // below it there is no shake and no bent grass

FxPak::~FxPak() {
    if (m_decal) gEngine->GetDecalTypeManager()->Unload(m_decal);
}

void FxPak::Load(const LoadTable& record) {
    mem::vector<std::string> names;
    record.GetStringArray("particleEffectNames", names);
    // A name that yields no object is left out, so the lists hold only ids of effects that were
    // created.
    for (const std::string& name : names)
        if (const EffectEntity* effect = CreateEffectEntityFromFile(name))
            m_particleEffects.push_back(effect->GetObjectId());
    record.GetStringArray("meshEffectNames", names);
    for (const std::string& name : names)
        if (const FxMesh* effect = ObjectManager::CreateObjectFromFile<FxMesh>(name))
            m_meshEffects.push_back(effect->GetObjectId());
    m_sound.SetRecord(record.GetString("activateSound"));
    m_shakeSeconds = record.GetFloat("cameraShakeDuration");
    m_shakeAmplitude = record.GetFloat("cameraShakeAmplitude");
    m_disturbanceRadius = record.GetFloat("disturbanceRadius");
    m_decal = gEngine->GetDecalTypeManager()->Load(record.GetString("decal"));
}

bool FxPak::PreLoad(bool wait) {
    if (!Entity::PreLoad(wait)) return false;
    m_sound.PreLoad();
    for (const auto* effects : {&m_particleEffects, &m_meshEffects})
        for (const unsigned id : *effects)
            if (Entity* effect = ObjectManager::GetObject<Entity>(id)) effect->PreLoad(wait);
    return true;
}

void FxPak::OnAddToLevel(Level* level) {
    Entity::OnAddToLevel(level);
    // Runs on each entry into a level, but the lists are empty after the first, so the particles
    // and meshes are released once.
    ReleaseEffects();
    m_sound.Play(GetCoords());
    ShakeCamera();
    World* world = gEngine->GetWorld();
    if (m_disturbanceRadius > kLeastFxPakValue)
        world->CreatePointDisturbance(GetCoords(), m_disturbanceRadius, 5, true, 0);
    world->PlaceDecalOnGround(m_decal, GetCoords());
}

// Hands the effects over to the world.
void FxPak::ReleaseEffects() {
    const WorldCoords place = GetCoords();
    // The list is emptied as it is read. Otherwise OnDestroy() would destroy effects that are
    // playing in the world when the pack removes itself.
    for (const unsigned id : std::exchange(m_particleEffects, {})) {
        EffectEntity* effect = ObjectManager::GetObject<EffectEntity>(id);
        if (!effect) continue;
        // After the handover nobody here keeps the id to stop the emitter, so it mustn't loop.
        effect->SetLooping(false);
        effect->StartEmitting();
        effect->AddToWorld(place);
    }
    for (const unsigned id : std::exchange(m_meshEffects, {})) {
        FxMesh* effect = ObjectManager::GetObject<FxMesh>(id);
        if (!effect) continue;
        effect->AddToWorld(place);
        effect->Start();
    }
}

void FxPak::ShakeCamera() const {
    // DisableShake() works through this test, as it sets the duration to zero.
    if (m_shakeSeconds <= kLeastFxPakValue || m_shakeAmplitude <= kLeastFxPakValue) return;
    EventManager::Send(GameEvent_CameraShake{.durationMs = m_shakeSeconds * 1000,
                                             .amplitude = m_shakeAmplitude,
                                             .position = GetCoords(),
                                             .playerId = m_playerId});
}

void FxPak::UpdateSelf(int elapsedMs) {
    constexpr int kLifeMs = 3000;
    Entity::UpdateSelf(elapsedMs);
    m_age += elapsedMs;
    // The pack goes at the first update that takes its age past 3000 ms. In the editor it stays,
    // so that it can still be selected and edited.
    if (m_age > kLifeMs && IsInWorld() && !gEngine->IsEditor()) ObjectManager::DestroyObject(this);
}

void FxPak::UpdateBoundingBox() { SetRegionBoundingBox({GetCoords().GetRegionPosition(), {1, 1, 1}}); }

void FxPak::OnDestroy() {
    // Ids are left here only if the pack never fired; those effects have no other owner.
    for (auto* effects : {&m_particleEffects, &m_meshEffects})
        for (const unsigned id : std::exchange(*effects, {})) ObjectManager::DestroyObject(id);
    Entity::OnDestroy();
}

void FxPak::Play(const std::string& record, const WorldCoords& place) {
    if (record.empty() || !place.GetRegion()) return;
    FxPak* pak = ObjectManager::CreateObjectFromFile<FxPak>(record);
    // Entering the world is what fires the pack, so there is nothing more to start here. It then
    // looks after its own removal.
    if (pak) PlaceOrDestroy(pak, place);
}

}  // namespace GAME
