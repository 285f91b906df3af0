/*
 * Runs an effect that is attached to an item and emits while physics simulates that item. Load
 * creates it stopped, and Update starts or stops it when the simulation state changes. The effect
 * is held by id and looked up at each use, so one that no longer exists is skipped.
 */
#include "game/items/ItemTrail.h"

#include <utility>

#include "engine/data/LoadTable.h"
#include "engine/effects/EffectEntity.h"
#include "engine/objects/ObjectManager.h"
#include "game/foundation/ObjectHelpers.h"

namespace GAME {

void ItemTrail::Load(Entity& item, const LoadTable& record) {
    // Loading again replaces the earlier effect instead of leaving it attached.
    Destroy();
    EffectEntity* effect = CreateEffectEntityFromFile(record.GetString("trailEffect"));
    if (!effect) return;
    m_effectId = effect->GetObjectId();
    effect->StopEmitting();
    item.Attach(effect, Coords::Identity(), Name::noName, /*keepScale=*/false, /*upright=*/false);
}

void ItemTrail::PreLoad(bool wait) const {
    if (auto* effect = ObjectManager::GetObject<EffectEntity>(m_effectId)) effect->PreLoad(wait);
}

void ItemTrail::Update(const Entity& item) {
    const bool isSimulated = item.PhysicsIsSimulated();
    // The exchange stores the new state even if there is no effect.
    if (std::exchange(m_wasSimulated, isSimulated) == isSimulated) return;
    auto* effect = ObjectManager::GetObject<EffectEntity>(m_effectId);
    if (!effect) return;
    if (isSimulated) {
        effect->StartEmitting();
    } else {
        effect->StopEmitting();
    }
}

void ItemTrail::Destroy() { ObjectManager::DestroyObject(std::exchange(m_effectId, 0)); }

}  // namespace GAME
