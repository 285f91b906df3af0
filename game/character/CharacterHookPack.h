#pragma once

#include "engine/scripting/HookPack.h"

namespace GAME {

// The script hooks for a character's events.
class CharacterHookPack final : public HookPack {
public:
    enum Slot : unsigned {
        kOnDie = 1,      // victim, killer
        kOnHit = 2,      // defender, attacker
        kOnKillFoe = 3,  // killer, victim
        kOnAddItem = 6,  // the item
    };

    CharacterHookPack() : HookPack(7) {}

    // Loads the hooks from the record that the character's record names, or else from the character's record itself.
    void Load(unsigned characterId, const LoadTable& character);

protected:
    bool LoadHooks(unsigned objectId, const LoadTable& record) override;
};

}  // namespace GAME
