/*
 * Creates up to three objects, a trail, an effect entity and a sound, and afterwards knows them
 * only by id. `Start` must come first, since the other methods look the objects up by those ids
 * and skip the ones that no longer exist. `MoveTo` and `Span` can then be called as the effect
 * travels, until `End` lets go of all three.
 */
#include "game/skills/attacks/TravellingEffects.h"

#include "engine/core/Engine.h"
#include "engine/effects/EffectEntity.h"
#include "engine/effects/TrailEffect.h"
#include "engine/objects/ObjectManager.h"
#include "engine/sound/SoundPak.h"
#include "engine/world/World.h"
#include "game/foundation/ObjectHelpers.h"

namespace GAME {

void TravellingEffects::Start(const Records& records, const WorldCoords& place) {
    if (auto* trail = ObjectManager::CreateObjectFromFile<TrailEffect>(records.trail)) {
        m_trailId = trail->GetObjectId();
        PlaceOrDestroy(trail, place);
        trail->SetLowEfficiencyMode();
        trail->Start();
    }
    if (EffectEntity* entity = CreateEffectEntityFromFile(records.entity)) {
        m_entityId = entity->GetObjectId();
        entity->AddToWorld(place, false);
        entity->StartEmitting();
    }
    if (SoundPak* sound = LoadSoundPak(records.sound)) {
        m_soundId = sound->GetObjectId();
        sound->Play(place, true);
        // The sound is made last because it needs the id of what it follows: the entity if there
        // is one, otherwise the trail.
        sound->Track(m_entityId != 0 ? m_entityId : m_trailId);
    }
}

// The sound isn't moved here, as it already tracks one of these two.
void TravellingEffects::MoveTo(const WorldCoords& place) const {
    for (const unsigned id : {m_trailId, m_entityId}) {
        if (auto* entity = ObjectManager::GetObject<Entity>(id)) gEngine->GetWorld()->SetCoords(entity, place);
    }
}

void TravellingEffects::Span(const WorldVec3& left, const WorldVec3& right) const {
    if (auto* trail = ObjectManager::GetObject<TrailEffect>(m_trailId)) trail->SetAnchorPoints(left, right);
    if (auto* entity = ObjectManager::GetObject<EffectEntity>(m_entityId)) {
        entity->SetAnchored(true);
        entity->SetAnchor1(left);
        entity->SetAnchor2(right);
    }
}

void TravellingEffects::End(int fadeMs) const {
    if (auto* sound = ObjectManager::GetObject<SoundPak>(m_soundId)) {
        if (fadeMs > 0) sound->FadeLastPlayedSound(fadeMs);
        ObjectManager::DestroyObject(sound);
    }
    if (auto* trail = ObjectManager::GetObject<TrailEffect>(m_trailId)) trail->Liberate();
    auto* entity = ObjectManager::GetObject<EffectEntity>(m_entityId);
    // An entity in the world only stops emitting; one that isn't there is destroyed at once.
    if (entity) entity->IsInWorld() ? entity->StopEmitting(true) : ObjectManager::DestroyObject(entity);
}

}  // namespace GAME
