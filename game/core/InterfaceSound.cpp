#include "game/core/InterfaceSound.h"

#include "engine/objects/ObjectManager.h"
#include "engine/sound/SoundPak.h"
#include "game/foundation/ObjectHelpers.h"

namespace GAME {

void InterfaceSound::Play() {
    if (!m_sound) m_sound = LoadSoundPak(m_record);
    if (m_sound) m_sound->Play();
}

void InterfaceSound::Release() {
    ObjectManager::DestroyObject(m_sound);
    m_sound = nullptr;
}

}  // namespace GAME
