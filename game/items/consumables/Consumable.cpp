/*
 * Gives an item a picture and a use sound: Load names both, PreLoad prepares the sound, and
 * PlayUseSoundAt plays it at the user's position.
 */
#include "game/items/consumables/Consumable.h"

#include "engine/data/LoadTable.h"
#include "engine/sound/SoundPak.h"
#include "game/character/Character.h"

namespace GAME {

void Consumable::Load(const LoadTable& record) {
    PicturedItem::Load(record);
    SetBitmapName(record.GetString("bitmap"));
    m_useSound.SetRecord(record.GetString("useSound"));
}

bool Consumable::PreLoad(bool wait) {
    if (!PicturedItem::PreLoad(wait)) return false;
    // A missing sound does not make preloading fail.
    if (SoundPak* sound = GetUseSound()) sound->PreLoad();
    return true;
}

void Consumable::PlayUseSoundAt(const Character& user) { m_useSound.Play(user.GetCoords()); }

}  // namespace GAME
