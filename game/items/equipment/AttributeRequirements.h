#pragma once

#include <array>
#include <span>
#include <vector>

namespace GAME {

class Character;
class Item;
enum class CharAttributeType : int;
struct GameTextLine;

// The strength, dexterity and intelligence that an item asks for, beside the character's level. Without a character
// only what nobody needs is met. The statistics named lower the strength that it needs; those for dexterity and
// intelligence follow each.
bool MeetsAttributeRequirements(const Item&, const Character*, std::span<const CharAttributeType> reductions = {});
void AppendAttributeRequirementText(const Item&, const Character*, std::vector<GameTextLine>&,
                                    std::span<const CharAttributeType> reductions = {});

}  // namespace GAME
