#pragma once

#include <vector>

#include "engine/geometry/WorldPosition.h"

namespace GAME {

class Character;
class Entity;
class FactionManager;
class FactionPack;

// Finds targets for attacks, skills and controllers, for thousands of characters a second. Owned by the game engine.
class TargetQueries {
public:
    // The filter of a query. Destructibles always pass it.
    struct Wanted {
        const FactionPack& pack;  // of the seeker, or a copy
        unsigned excludeId;
        bool friends;  // false: foes
        bool includeHiding;
        bool ofAnyFaction = false;
    };

    explicit TargetQueries(const FactionManager& factions) : m_factions(factions) {}

    // Ids are appended in the world's order.
    void FindInRadius(const Wanted&, const WorldVec3& centre, float radius, std::vector<unsigned>& out);
    void FindInCone(const Wanted&, const WorldVec3& origin, const Vec3& direction, float angle, float distance,
                    std::vector<unsigned>& out);  // the full opening, in radians
    void FindAroundRay(const Wanted&, const WorldRay&, float length, float radius, std::vector<unsigned>& out);
    void FindInFrustum(const Wanted&, const WorldFrustum&, std::vector<unsigned>& out);

    static bool IsAttackableClass(const Entity*);
    static bool IsAliveOrIntact(const Entity*);
    static bool IsInNonPvpArea(const Character&);

private:
    void TakeWanted(const Wanted&, std::vector<unsigned>& out);
    bool IsWanted(const Wanted&, unsigned pvpPlayer, const Entity&) const;
    bool IsOnWantedSide(const Wanted&, unsigned pvpPlayer, const Character&) const;

    const FactionManager& m_factions;
    std::vector<Entity*> m_found;  // scratch list of the running query
};

}  // namespace GAME
