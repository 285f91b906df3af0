/*
 * Starts looping particle effects on an actor and ends them on request or when their time is up;
 * the list holds only object ids, so an effect that no longer exists is simply not found.
 */
#include "game/character/AuraManager.h"

#include "engine/core/Numbers.h"
#include "engine/effects/EffectEntity.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/Actor.h"
#include "game/foundation/ObjectHelpers.h"

namespace GAME {

static void LetDieOut(unsigned auraId) {
    if (EffectEntity* effect = ObjectManager::GetObject<EffectEntity>(auraId)) effect->StopEmitting(true);
}

unsigned AuraManager::Add(Actor& actor, const std::string& record, bool permanent, int seconds) {
    EffectEntity* effect = CreateEffectEntityFromFile(record);
    if (!effect) return 0;
    effect->PreLoad(false);
    effect->SetLooping(true);
    actor.Attach(effect, Coords::Identity(), Name::noName, /*keepScale=*/false, /*upright=*/false);
    // The product is a double, so a large number of seconds can't overflow an int here.
    m_auras.push_back({effect->GetObjectId(), permanent, BoundMs(seconds * 1000.0)});
    return effect->GetObjectId();
}

void AuraManager::Remove(Actor&, unsigned auraId) {
    if (std::erase_if(m_auras, [auraId](const Aura& aura) { return aura.id == auraId; }) > 0) LetDieOut(auraId);
}

void AuraManager::Update(Actor&, int elapsedMs) {
    if (m_auras.empty()) return;
    std::erase_if(m_auras, [elapsedMs](Aura& aura) {
        // A permanent aura's time isn't counted. With 1000 ms left and updates of 400 ms, the
        // third one ends the aura.
        if (aura.isPermanent || (aura.msLeft -= elapsedMs) > 0) return false;
        LetDieOut(aura.id);
        return true;
    });
}

}  // namespace GAME
