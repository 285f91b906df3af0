/*
 * Ties one voice to an entity in the world. StartPlaying only notes the request, and the next
 * UpdateSelf starts the voice at the entity's current place.
 */
#include "engine/sound/SoundEntity.h"

#include "engine/core/Engine.h"
#include "engine/objects/ObjectManager.h"
#include "engine/sound/SoundManager.h"

namespace GAME {

REGISTER_CLASS(SoundEntity, Entity)

void SoundEntity::StartPlaying(bool loop) {
    m_isWaiting = true;
    m_loops = loop;
}

void SoundEntity::StopPlaying(int fadeMs) {
    // Also cancels a start that no update has carried out yet.
    m_isWaiting = false;
    gEngine->GetSoundManager()->FadeVoice(m_voice, fadeMs);
}

void SoundEntity::UpdateSelf(int elapsedMs) {
    UnattendedEntity::UpdateSelf(elapsedMs);
    SoundManager& sounds = *gEngine->GetSoundManager();
    if (m_isWaiting && !m_record.empty()) {
        sounds.StopVoice(m_voice);
        m_voice = sounds.StartVoice(m_record, GetCoords(), m_loops, GetObjectId());
    }
    m_isWaiting = false;
    // Comes after the start above, or a new sound would be destroyed before it was heard.
    if (m_removesItself && !sounds.FindVoice(m_voice)) ObjectManager::DestroyObject(this);
}

void SoundEntity::OnDestroy() {
    if (m_voice) gEngine->GetSoundManager()->ReleaseVoice(m_voice);
    UnattendedEntity::OnDestroy();
}

}  // namespace GAME
