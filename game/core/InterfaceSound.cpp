/*
 * Loads a sound when it is first needed and keeps it until released; the next use then loads it
 * again from the record.
 */
#include "game/core/InterfaceSound.h"

#include "engine/objects/ObjectManager.h"
#include "engine/sound/SoundPak.h"
#include "game/foundation/ObjectHelpers.h"

namespace GAME {

SoundPak* InterfaceSound::Get() {
    // A failed load leaves null, so the next call tries again.
    if (!m_sound) m_sound = LoadSoundPak(m_record);
    return m_sound;
}

void InterfaceSound::Play() {
    if (SoundPak* sound = Get()) sound->Play();
}

void InterfaceSound::PlayAt(const WorldVec3& place) {
    SoundPak* sound = Get();
    // A sound that is still playing is not restarted.
    if (sound && !sound->IsPlaying()) sound->Play(place);
}

void InterfaceSound::Release() {
    ObjectManager::DestroyObject(m_sound);
    m_sound = nullptr;
}

}  // namespace GAME
