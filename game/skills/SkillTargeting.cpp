/*
 * Decides whom a skill may act on: whether an id names a valid enemy or friend, which target to
 * take when none was chosen, and whether it is in range and in sight. The GetValid...Target
 * methods take the target id by reference and change it: a rejected id becomes 0, and a search
 * writes what it found. They rely on ValidateEnemy or the faction manager for a given id and on
 * FindAround for a search. Range and sight are separate checks that the searches here don't make.
 */
#include <algorithm>
#include <cmath>

#include "engine/core/Engine.h"
#include "engine/data/Text.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionManager.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/player/Player.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillTargets.h"
#include "game/world/scenery/Destructible.h"

namespace GAME {

// --- Valid enemies and friends ---------------------------------------------------------------------------------------

Entity* Skill::ResolveValidateTarget(unsigned id) {
    // An entity that exists but is outside the world, or whose class can't be attacked, gives null
    // just like an unknown id. Callers need to test only for null.
    Entity* entity = ObjectManager::GetObject<Entity>(id);
    return entity && entity->IsInWorld() && GameEngine::IsAttackableClass(entity) ? entity : nullptr;
}

// For a player, a converted character still counts by its original faction.
bool Skill::ValidateEnemy(const Character& user, unsigned id) const {
    // Destructibles count as enemies whatever the user's faction. Apart from them only characters
    // can pass.
    const Object* object = ObjectManager::GetObject(id);
    if (DynamicCast<Destructible>(object)) return true;
    const auto* target = DynamicCast<Character>(object);
    if (!target) return false;

    const FactionManager& factions = *gGameEngine->GetFactionManager();
    const bool useOriginal = DynamicCast<Player>(&user) != nullptr;
    // AreAllies may give no answer. If it gives one, that decides: non-allies are enemies unless
    // the target stands in a non-PvP area. Without an answer the faction check below decides.
    if (const std::optional<bool> areAllies = factions.AreAllies(user, *target, useOriginal))
        return !*areAllies && !gGameEngine->IsCharacterInNonPvpArea(target);
    // For a monster of faction A converted to B, a player's skill tests A, while another monster's
    // skill tests B.
    const FactionType faction = useOriginal ? target->GetOriginalFaction() : target->GetFaction();
    return factions.IsFoe(user.GetFactionPack(), faction, target->GetFactionPack());
}

// --- Searches: use the given target, or else find one nearby ---------------------------------------------------------

// By default a skill needs no target.
bool Skill::GetValidTarget(const Character&, unsigned& targetId, const WorldVec3&, bool, float) const {
    // Clearing the id keeps a leftover target from being used by a skill that needs none.
    targetId = 0;
    return true;
}

// Takes the first id in the order the search returns, without comparing distances; 0 means that
// nobody was found.
static unsigned FindEnemyNear(const Character& user, const WorldVec3& centre, float radius) {
    const std::vector<unsigned> ids = FindAround(user, centre, radius, false);
    return ids.empty() ? 0 : ids.front();
}

bool Skill::GetValidMeleeTarget(const Character& user, unsigned& targetId, const WorldVec3& place, bool useOwnPosition,
                                float radius, bool targetRequired) const {
    // With an optional target, finding nobody still succeeds and leaves the id at 0. If a target
    // is required, no search is made and the given id has to pass ValidateEnemy.
    if (targetId == 0 && !targetRequired) {
        if (radius > 0) targetId = FindEnemyNear(user, useOwnPosition ? user.GetCoords() : place, radius);
        return true;
    }
    if (ValidateEnemy(user, targetId)) return true;
    targetId = 0;
    return !targetRequired;
}

// The unnamed parameter is the own-position flag: a ranged search is centred on `place` regardless
// of it. A given id that isn't an enemy is cleared, and the skill then goes on without a target if
// none is required.
bool Skill::GetValidRangedTarget(const Character& user, unsigned& targetId, const WorldVec3& place, bool, float radius,
                                 bool targetRequired) const {
    if (targetId == 0 && radius > 0) {
        targetId = FindEnemyNear(user, place, radius);
        return true;
    }
    if (ValidateEnemy(user, targetId)) return true;
    targetId = 0;
    return !targetRequired;
}

bool Skill::GetValidFriendTarget(const Character& user, unsigned& targetId, const WorldVec3& place, bool useOwnPosition,
                                 float radius) const {
    // A given target that isn't a friend makes the call fail; it is not replaced by a search.
    if (targetId != 0) {
        if (gGameEngine->GetFactionManager()->IsFriend(user.GetObjectId(), targetId)) return true;
        targetId = 0;
        return false;
    }
    // Written as a negation so that a NaN radius is rejected too.
    if (!(radius > 0)) return false;
    // Pick the user itself only if no other friend is near.
    for (const unsigned id :
         KeepCharacters(FindAround(user, useOwnPosition ? user.GetCoords() : place, radius, true))) {
        // The user is stored but doesn't end the loop. If the user is 5, the ids 5, 7, 9 give 7,
        // and 5 alone gives 5.
        targetId = id;
        if (id != user.GetObjectId()) break;
    }
    return targetId != 0;
}

// --- Range and line of sight -----------------------------------------------------------------------------------------

bool Skill::IsTargetInRange(const Character& user, unsigned targetId, float range) const {
    const Actor* target = ObjectManager::GetObject<Actor>(targetId);
    if (!target) return false;
    // Measures the gap between the bodies, not their centres: at distance 5 with radii 0.5 and 1,
    // a range of 3.5 is enough. Overlapping bodies give a negative gap and are in range even at
    // range 0.
    return range >= World::GetDistance(user.GetCoords(), target->GetCoords()) - user.GetRadius() - target->GetRadius();
}

bool Skill::IsTargetInLOS(const WorldVec3& from, const WorldVec3& to) const {
    const float distance = World::GetDistance(from, to);
    // Two equal places have no direction for a ray, so they are handled before one is built. A
    // distance that isn't finite counts as out of sight.
    if (distance == 0) return true;
    return std::isfinite(distance) && gEngine->GetWorld()->CheckLOS({from, World::GetDirection(from, to)}, distance);
}

bool Skill::IsTargetInLOS(const Character& user, const WorldVec3& to) const {
    static const Name kHead = "HeadEffect";
    return IsTargetInLOS(user.GetAttachedCoords(kHead), to);
}

bool Skill::IsTargetInLOS(const Character& user, unsigned targetId) const {
    // Works for characters alone; the id of a barrel gives false. The ray goes from the user's
    // head to the middle of the target.
    const Character* target = ObjectManager::GetObject<Character>(targetId);
    return target && IsTargetInLOS(user, GetPlaceOfMass(*target));
}

// Each target that is out of sight is replaced by the last one. The resulting order matters: random picks index into
// it.
void Skill::FilterTargetsInLOS(const Character& user, std::vector<unsigned>& ids) const {
    for (size_t i = 0; i < ids.size();) {
        if (IsTargetInLOS(user, ids[i])) {
            ++i;
            continue;
        }
        // `i` stays where it is, because the id moved here hasn't been tested yet. With 2 out of
        // sight, 1, 2, 3, 4 becomes 1, 4, 3.
        ids[i] = ids.back();
        ids.pop_back();
    }
}

// --- Template classes ------------------------------------------------------------------------------------------------

bool Skill::IsSkillA(const RTTI_ClassInfo* classInfo) const {
    // Compares the class pointers themselves, so a class derived from a listed one doesn't match.
    return std::ranges::find(m_extras.Get().templateClasses, classInfo) != m_extras.Get().templateClasses.end();
}

bool Skill::IsSkillBlackListed(const std::string& recordName) const {
    return std::ranges::any_of(m_extras.Get().skillBlackList,
                               [&](const std::string& name) { return PathStringEqualsNoCase(name, recordName); });
}

}  // namespace GAME
