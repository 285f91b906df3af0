#pragma once

#include <array>
#include <span>
#include <vector>

namespace GAME {

class Character;
class Item;
enum class CharAttributeType : int;
struct GameTextLine;

// Checks the item's strength, dexterity and intelligence requirements. With a null character, true only if there are
// none. `reductions` are the attributes that lower the strength requirement; those for dexterity and intelligence are
// the two enum values after each.
bool MeetsAttributeRequirements(const Item&, const Character*, std::span<const CharAttributeType> reductions = {});
void AppendAttributeRequirementText(const Item&, const Character*, std::vector<GameTextLine>&,
                                    std::span<const CharAttributeType> reductions = {});

}  // namespace GAME
