#include "game/foundation/InterfaceSound.h"

#include "engine/objects/ObjectManager.h"
#include "engine/sound/SoundPak.h"
#include "game/foundation/ObjectHelpers.h"

namespace GAME {

SoundPak* InterfaceSound::Get() {
    if (!m_sound && !m_record.empty()) {
        m_sound = LoadSoundPak(m_record);
        if (!m_sound) m_record.clear();  // don't try to load a missing sound again
    }
    return m_sound;
}

void InterfaceSound::PreLoad() {
    if (SoundPak* sound = Get()) sound->PreLoad();
}

void InterfaceSound::Play() {
    if (SoundPak* sound = Get()) sound->Play();
}

void InterfaceSound::Play(const WorldVec3& place) {
    if (SoundPak* sound = Get()) sound->Play(place);
}

void InterfaceSound::PlayAt(const WorldVec3& place, bool loop) {
    SoundPak* sound = Get();
    if (sound && !sound->IsPlaying()) sound->Play(place, loop);
}

void InterfaceSound::Fade(int ms) {
    if (m_sound) m_sound->FadeLastPlayedSound(ms);
}

void InterfaceSound::Release() {
    ObjectManager::DestroyObject(m_sound);
    m_sound = nullptr;
}

}  // namespace GAME
