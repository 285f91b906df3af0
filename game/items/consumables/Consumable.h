#pragma once

#include "game/foundation/InterfaceSound.h"
#include "game/items/PicturedItem.h"

namespace GAME {

class SoundPak;

// Base of the items that have an effect and a sound when used. The caller of `Use` takes the unit off the stack.
class Consumable : public PicturedItem {
public:
    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;

    virtual SoundPak* GetUseSound() const { return m_useSound.Get(); }  // null: it is silent

protected:
    void PlayUseSound() { m_useSound.Play(); }
    void PlayUseSoundAt(const Character& user);

private:
    InterfaceSound m_useSound;
};

}  // namespace GAME
