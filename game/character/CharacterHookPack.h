#pragma once

#include "engine/scripting/HookPack.h"

namespace GAME {

// The scripts of a character's moments.
class CharacterHookPack final : public HookPack {
public:
    enum Slot : unsigned {
        kOnDie = 1,      // the dead one, its killer
        kOnHit = 2,      // defender, attacker
        kOnKillFoe = 3,  // killer, the dead one
        kOnAddItem = 6,  // the item
    };

    CharacterHookPack() : HookPack(7) {}

    // From the record that the character's own one names, or from that one itself.
    void Load(unsigned characterId, const LoadTable& character);

protected:
    bool LoadHooks(unsigned objectId, const LoadTable& record) override;
};

}  // namespace GAME
