/*
 * Keeps one effect by object id and looks it up for each call, so an effect that has gone is
 * skipped. LoadFX comes first, as it sets the owner from which ReleaseFx later detaches the
 * effect.
 */
#include "game/effects/SpecialFX.h"

#include <utility>

#include "engine/effects/EffectEntity.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/Actor.h"
#include "game/foundation/ObjectHelpers.h"

namespace GAME {

EffectEntity* SpecialFX::GetEffect() const { return ObjectManager::GetObject<EffectEntity>(m_effectId); }

void SpecialFX::LoadFX(const std::string& record, Actor* owner, const Name& attachPoint) {
    // Without this, loading a second record would leave the first effect attached with nobody
    // holding its id.
    DeleteFx();
    m_name = record;
    m_owner = owner;
    EffectEntity* effect = CreateEffectEntityFromFile(record);
    if (!effect) return;
    m_effectId = effect->GetObjectId();
    effect->StopEmitting();
    owner->Attach(effect, Coords::Identity(), attachPoint, /*keepScale=*/false, /*upright=*/false);
}

void SpecialFX::StartFx() {
    EffectEntity* effect = GetEffect();
    if (!effect) return;
    effect->StartEmitting();
    m_hasStarted = true;
}

void SpecialFX::StopFx() {
    if (EffectEntity* effect = GetEffect()) effect->StopEmitting();
}

void SpecialFX::ReleaseFx(const WorldCoords& place) {
    EffectEntity* effect = GetEffect();
    if (!effect) return;
    // The flag outlasts StopFx, so an effect that was stopped before is still released rather than
    // destroyed.
    if (!m_hasStarted) return DeleteFx();
    m_owner->Detach(effect);
    effect->AddToWorld(place);
    m_effectId = 0;
}

void SpecialFX::DeleteFx() {
    // The id is cleared in the same step, so a second call passes 0.
    ObjectManager::DestroyObject(std::exchange(m_effectId, 0));
    m_hasStarted = false;
}

void SpecialFX::PreLoad(bool wait) {
    if (EffectEntity* effect = GetEffect()) effect->PreLoad(wait);
}

void SpecialFX::Reset() {
    if (EffectEntity* effect = GetEffect()) effect->Reset();
}

}  // namespace GAME
