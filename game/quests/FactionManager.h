#pragma once

#include <vector>

#include "game/quests/FactionPack.h"

namespace GAME {

class Character;
class Entity;
class Region;
struct Sphere;

// Who is friend or foe of whom: by the faction packs, and between players of a player-versus-player game by their
// parties. Owned by the game engine.
class FactionManager {
public:
    bool IsFriend(unsigned idA, unsigned idB) const;
    bool IsFriend(const Character* a, const Character* b) const;
    bool IsFriend(const FactionPack& a, FactionType type, const FactionPack& b) const {
        return a.IsFriend(type, b.GetValue(a.GetFaction()));
    }

    bool IsFoe(unsigned idA, unsigned idB, bool useOriginal) const;  // of b: the faction it had before it was converted
    bool IsFoe(const Character* a, const Character* b, bool useOriginal) const;
    bool IsFoe(const FactionPack& a, FactionType type, const FactionPack& b) const {
        return !m_allInvisible && a.IsFoe(type, b.GetValue(a.GetFaction()));
    }

    // Appends the entities in the sphere in the world's order: all that are foes of the character, and few others.
    static void GetPossibleFoes(std::vector<Entity*>& out, const Character&, Region*, const Sphere&);

    static FactionType InvisibleFaction() { return FactionType::Invisible; }

    // The players whose parties decide between two characters; false when their factions do.
    static bool GetPvpIds(const Character* a, const Character* b, unsigned& idA, unsigned& idB);

    // For the host, by a faction's name, on the main player's pack.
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
