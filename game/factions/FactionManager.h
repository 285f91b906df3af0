#pragma once

#include <optional>
#include <unordered_map>
#include <vector>

#include "game/factions/FactionPack.h"

namespace GAME {

class Character;
class Entity;
class Region;
struct Sphere;

// Decides whether two characters are friends or foes: by their faction packs, or in a PvP game by the parties of the
// players for whom both fight. Owned by the game engine.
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

    // The player for whom a character fights, directly or through its leaders; 0: none. It is remembered for characters
    // that no longer exist, since their effects can outlast them.
    unsigned GetPlayerBehind(unsigned characterId) const;
    unsigned GetResponsible(unsigned characterId) const;  // that player, or else the character itself
    void CharacterIsLeaving(const Character&);
    void ForgetGone() { m_gone.clear(); }

    // In a PvP game, two characters that fight for players are allies if these players are in one party.
    unsigned GetPvpPlayer(unsigned characterId) const;  // the player for whom it fights; 0: factions decide
    std::optional<bool> AreAllies(unsigned pvpPlayer, const Character& other) const;  // none: factions decide
    std::optional<bool> AreAllies(const Character& a, const Character& b, bool useOriginal) const;

    // For rules that are milder between players. True if both `a` and `b` count as players or fight for one; the ids
    // are those of the players.
    static bool GetPvpIds(const Character* a, const Character* b, unsigned& idA, unsigned& idB);

    // For the host: these change the main player's pack, by faction name.
    void SetFactionValue(const char* name, int value);
    void GiveFactionValue(const char* name, int amount);
    void UnlockFaction(const char* name);

    void SetAllInvisible(bool invisible) { m_allInvisible = invisible; }  // then nobody is a foe
    void SetDebug(bool on) { m_debug = on; }
    bool GetDebug() const { return m_debug; }

private:
    std::unordered_map<unsigned, unsigned> m_gone;  // characters that are gone, and the player behind each
    bool m_debug = false;
    bool m_allInvisible = false;
};

}  // namespace GAME
