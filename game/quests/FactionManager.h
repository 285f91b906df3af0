#pragma once

#include <vector>

#include "game/quests/FactionPack.h"

namespace GAME {

class Character;
class Entity;
class Region;
struct Sphere;

// Decides whether two characters are friends or foes: by their faction packs, or by their parties for players in a PvP
// game. Owned by the game engine.
class FactionManager {
public:
    bool IsFriend(unsigned idA, unsigned idB) const;
    bool IsFriend(const Character* a, const Character* b) const;
    bool IsFriend(const FactionPack& a, FactionType type, const FactionPack& b) const {
        return a.IsFriend(type, b.GetValue(a.GetFaction()));
    }

    bool IsFoe(unsigned idA, unsigned idB, bool useOriginal) const;  // useOriginal: b's faction before any conversion
    bool IsFoe(const Character* a, const Character* b, bool useOriginal) const;
    bool IsFoe(const FactionPack& a, FactionType type, const FactionPack& b) const {
        return !m_allInvisible && a.IsFoe(type, b.GetValue(a.GetFaction()));
    }

    // Appends the entities in the sphere in the world's order: all that are foes of the character, and few others.
    static void GetPossibleFoes(std::vector<Entity*>& out, const Character&, Region*, const Sphere&);

    static FactionType InvisibleFaction() { return FactionType::Invisible; }

    // The ids of the players whose parties decide hostility between two characters; false if factions decide it.
    static bool GetPvpIds(const Character* a, const Character* b, unsigned& idA, unsigned& idB);

    // For the host: these change the main player's pack, by faction name.
    void SetFactionValue(const char* name, int value);
    void GiveFactionValue(const char* name, int amount);
    void UnlockFaction(const char* name);

    void SetAllInvisible(bool invisible) { m_allInvisible = invisible; }  // then nobody is a foe
    void SetDebug(bool on) { m_debug = on; }
    bool GetDebug() const { return m_debug; }

private:
    bool m_debug = false;
    bool m_allInvisible = false;
};

}  // namespace GAME
