/*
 * Loads a sound when it is first needed and then keeps it for later calls. Playing and preloading
 * go through Get, which creates the object and remembers a failure by clearing the record name;
 * SetRecord makes a new attempt possible.
 */
#include "game/foundation/InterfaceSound.h"

#include "engine/objects/ObjectManager.h"
#include "engine/sound/SoundPak.h"
#include "game/foundation/ObjectHelpers.h"

namespace GAME {

void InterfaceSound::Destroy::operator()(SoundPak* sound) const { ObjectManager::DestroyObject(sound); }

void InterfaceSound::SetRecord(const std::string& record) {
    m_record = Name::Create(record);
    // Without this, Get would go on returning the previous record's sound.
    Release();
}

SoundPak* InterfaceSound::Get() const {
    if (!m_sound && !m_record.IsEmpty()) {
        m_sound.reset(LoadSoundPak(m_record.GetText()));
        if (!m_sound) m_record = Name::noName;  // don't try to load a missing sound again
    }
    return m_sound.get();
}

void InterfaceSound::PreLoad() const {
    if (SoundPak* sound = Get()) sound->PreLoad();
}

void InterfaceSound::Play() const {
    if (SoundPak* sound = Get()) sound->Play();
}

void InterfaceSound::Play(const WorldVec3& place) const {
    if (SoundPak* sound = Get()) sound->Play(place);
}

void InterfaceSound::PlayAt(const WorldVec3& place, bool loop) const {
    SoundPak* sound = Get();
    if (sound && !sound->IsPlaying()) sound->Play(place, loop);
}

void InterfaceSound::Fade(int ms) const {
    // Looks at m_sound rather than calling Get, so a fade never loads a sound.
    if (m_sound) m_sound->FadeLastPlayedSound(ms);
}

}  // namespace GAME
