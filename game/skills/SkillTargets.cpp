#include "game/skills/SkillTargets.h"

#include "game/core/GameEngine.h"

namespace GAME {

std::vector<unsigned> FindAround(const Character& centre, float radius, bool friends, unsigned exceptId) {
    return FindAround(centre, centre.GetCoords(), radius, friends, exceptId);
}

std::vector<unsigned> FindAround(const Character& seeker, const WorldVec3& centre, float radius, bool friends,
                                 unsigned exceptId) {
    std::vector<unsigned> ids;
    gGameEngine->GetTargetsInRadius(seeker.GetFactionPack(), centre, radius, ids, exceptId, friends,
                                    /*includeHiding=*/false);
    return ids;
}

std::vector<unsigned> KeepCharacters(const std::vector<unsigned>& ids) {
    std::vector<unsigned> characters;
    ForEachCharacter(ids, [&](const Character& character) { characters.push_back(character.GetObjectId()); });
    return characters;
}

}  // namespace GAME
