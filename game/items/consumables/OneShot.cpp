// The parts that all one-shots share: effects on the ground, automatic pickup, and the common part of their use.

#include "game/items/consumables/OneShot.h"

#include <algorithm>

#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/effects/EffectEntity.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/core/GameEngine.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/player/PlayStats.h"

namespace GAME {

REGISTER_CLASS(OneShot, Item)

OneShot::OneShot(const Kind& kind) : m_kind(kind) {
    // Gives the item its class before any record is loaded. `Load` sets it again.
    if (m_kind.classification) SetItemClassification(*m_kind.classification);
}

void OneShot::Load(const LoadTable& record) {
    Consumable::Load(record);
    // Has to follow `Consumable::Load`, so that the kind's class has the last word. A kind without
    // one leaves the class as it is.
    if (m_kind.classification) SetItemClassification(*m_kind.classification);
    m_buttonUpBitmap = record.GetString("bitmapButtonUp");
    m_buttonDownBitmap = record.GetString("bitmapButtonDown");
    m_bonus.Load(record);
    // A negative time counts as no delay.
    m_useDelayMs = std::max(0, SecondsToMs(record.GetFloat("useDelayTime")));
    m_trail.Load(*this, record);
    m_pickupEffect = record.GetString("pickupEffect");
    m_loopingEffect = record.GetString("loopingEffect");
    for (const std::string* effect : {&m_pickupEffect, &m_loopingEffect}) {
        if (!effect->empty()) ObjectManager::CacheEx(*effect);
    }
}

bool OneShot::PreLoad(bool wait) {
    if (!Consumable::PreLoad(wait)) return false;
    // Reached only once the base is ready. The trail's own result isn't passed on, so it doesn't
    // hold the item back.
    m_trail.PreLoad(wait);
    return true;
}

void OneShot::OnDestroy() {
    m_trail.Destroy();
    ObjectManager::DestroyObject(m_loopingEffectId);
    Consumable::OnDestroy();
}

// --- On the ground ---------------------------------------------------------------------------------------------------

void OneShot::InitialUpdate() {
    Consumable::InitialUpdate();
    if (m_loopingEffectId == 0) StartLoopingEffect();  // it keeps the effect when it enters the world again
}

void OneShot::StartLoopingEffect() {
    // If no effect comes back, the id stays 0 and the next `InitialUpdate` tries again.
    EffectEntity* effect = CreateEffectEntityFromFile(m_loopingEffect);
    if (!effect) return;
    m_loopingEffectId = effect->GetObjectId();
    effect->SetLooping(true);
    effect->StartEmitting();
    Attach(effect, Coords::Identity(), Name::noName, /*keepScale=*/false, /*upright=*/false);
}

void OneShot::UpdateSelf(int elapsedMs) {
    Consumable::UpdateSelf(elapsedMs);
    m_trail.Update(*this);
    // May end below 0: from 750 with updates of 16 ms, 46 of them leave 14 and the next leaves -2.
    // `CanAutoPickup` therefore tests for more than 0, not for 0 itself.
    if (m_autoPickupDelayMs > 0) m_autoPickupDelayMs -= elapsedMs;
}

float OneShot::GetAutoPickupRadius() const {
    return gGameEngine->GetMainPlayer() && CheckPlayerVisibility() ? m_kind.autoPickupRadius : 0;
}

bool OneShot::CanAutoPickup() const {
    if (m_kind.autoPickupRadius == 0 || m_autoPickupDelayMs > 0) return false;
    // Keeps an item that the player has dropped from returning to the bags by itself. `OnDropped`
    // stored the dropper's id for this; gold reports 0 instead, because its `var1` holds the
    // amount.
    return gGameEngine->GetMainPlayer() && GetDropperId() != gGameEngine->GetPlayerId();
}

// --- Using it --------------------------------------------------------------------------------------------------------

void OneShot::OnPickup(Character* character) {
    Consumable::OnPickup(character);
    if (EffectEntity* effect = CreateEffectEntityFromFile(m_pickupEffect)) {
        effect->StartEmitting();
        effect->AddToWorld(GetCoords());
    }
}

void OneShot::OnDropped(Character* character) {
    // Without a character, the id of the earlier dropper stays.
    if (character) ChangeRecord().var1 = character->GetObjectId();
}

void OneShot::Use(Character* character) {
    if (!character) return;
    // The sound and the count come before `TakeEffect`, the one step that the kinds override, so
    // they needn't repeat either.
    PlayUseSoundAt(*character);
    character->GetPlayStats().IncrementPotion(this);
    TakeEffect(*character);
}

void OneShot::GiveBonus(Character& user) const { user.TakeBonus(m_bonus, true, m_kind.lifeType); }

// Every machine runs the use; only the user's own reports it.
void OneShot::SendBonusToServer(const Character& user) const {
    // Without this test, a use that runs on four machines would be reported four times.
    if (user.IsMainPlayer()) gGameEngine->HandleBonusToServerOutbound(m_bonus, user.GetCoords(), user.GetObjectId());
}

}  // namespace GAME
