/*
 * Formats the attributes of a piece of equipment into groups once, in the constructor, after which
 * Append copies chosen groups in the order that the caller lists them.
 */
#include "game/items/equipment/AttributeTexts.h"

#include <algorithm>

#include "game/foundation/GameText.h"
#include "game/foundation/LevelList.h"
#include "game/items/equipment/EquipmentStats.h"

namespace GAME {

AttributeTexts::AttributeTexts(const EquipmentStats& stats) {
    Group unused;
    stats.damage.CreateText(weaponDamage, damage, kItemLevel, /*onlyIfChanged=*/false, /*modified=*/false);
    stats.character.CreateText(attackSpeed, character, kItemLevel, false);
    stats.defense.CreateText(armor, defense, kItemLevel, false);
    stats.conversion.CreateText(conversion, kItemLevel);
    // Both outputs are the same group, so base values and the rest are shown together.
    stats.retaliation.CreateText(retaliation, retaliation, kItemLevel, /*onlyIfChanged=*/false, /*modified=*/false);
    stats.skills.CreateText(skills, kItemLevel, false);
    // The store fills two groups, but only the second has a place in the tooltip.
    stats.penaltyReduction.CreateText(unused, manaReserve, kItemLevel, false);
}

void AttributeTexts::Append(std::vector<GameTextLine>& lines, GameTextClass style,
                            std::initializer_list<Group AttributeTexts::*> groups) const {
    for (const auto group : groups) AppendGameTextLines(this->*group, style, lines);
}

bool ChangesAtLevel(const std::vector<int>& list, unsigned level) {
    // With three entries, level 5 is cut to 3 and compared with 2. Level 0 or an empty list gives
    // false.
    const unsigned entry = std::min(level, static_cast<unsigned>(list.size()));
    return entry > 0 && GetAtLevel(list, entry, 0) != GetAtLevel(list, entry - 1, 0);
}

}  // namespace GAME
