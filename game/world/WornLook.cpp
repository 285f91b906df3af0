/*
 * Attaches an effect and a sound to an actor and remembers them by object id, not by pointer, so
 * that an entity which has gone in the meantime is just not found. PutOn begins with TakeOff, so
 * that a new look replaces the former one.
 */
#include "game/world/WornLook.h"

#include <utility>

#include "engine/effects/EffectEntity.h"
#include "engine/objects/ObjectManager.h"
#include "engine/sound/SoundEntity.h"
#include "engine/world/Actor.h"
#include "game/foundation/ObjectHelpers.h"

namespace GAME {

static unsigned PutOnto(Actor& actor, Entity& worn) {
    actor.Attach(&worn, Coords::Identity(), Name::noName, /*keepScale=*/false, /*upright=*/false);
    return worn.GetObjectId();
}

void WornLook::PutOn(Actor& actor, const std::string& effectRecord, const std::string& soundRecord) {
    TakeOff();
    // If no effect can be created, m_effectId stays 0, as TakeOff left it, and the sound is still
    // tried.
    if (EffectEntity* effect = CreateEffectEntityFromFile(effectRecord)) {
        effect->StartEmitting();
        m_effectId = PutOnto(actor, *effect);
    }
    if (!soundRecord.empty()) {
        auto* sound = ObjectManager::CreateObject<SoundEntity>("SoundEntity");
        sound->SetSoundPak(soundRecord);
        sound->StartPlaying(true);
        m_soundId = PutOnto(actor, *sound);
    }
}

void WornLook::TakeOff() {
    constexpr int kFadeMs = 3000;
    // The id is cleared as it is read, so a second TakeOff finds nothing to stop.
    if (auto* effect = ObjectManager::GetObject<EffectEntity>(std::exchange(m_effectId, 0))) {
        effect->StopEmitting();
        effect->MakeSelfDeletingChild();
    }
    if (auto* sound = ObjectManager::GetObject<SoundEntity>(std::exchange(m_soundId, 0))) {
        // The sound needs 3 seconds to fade, so it isn't destroyed here. As its id is forgotten,
        // it has to delete itself.
        sound->StopPlaying(kFadeMs);
        sound->MakeSelfDeletingChild();
    }
}

EffectEntity* WornLook::GetEffect() const { return ObjectManager::GetObject<EffectEntity>(m_effectId); }

void AttachSoundOnce(Actor& actor, const std::string& soundRecord) {
    if (soundRecord.empty()) return;
    auto* sound = ObjectManager::CreateObject<SoundEntity>("SoundEntity");
    sound->SetSoundPak(soundRecord);
    sound->StartPlaying(false);
    // No id is kept, so nothing could remove the sound later; it has to do so itself.
    sound->MakeSelfDeletingChild();
    PutOnto(actor, *sound);
}

}  // namespace GAME
