#pragma once

#include <initializer_list>
#include <string>
#include <vector>

namespace GAME {

enum class GameTextClass : int;
struct EquipmentStats;
struct GameTextLine;

// The text lines for the attributes that a piece of equipment has rolled, in groups. Armour, weapons and shields each
// order the groups differently.
struct AttributeTexts {
    using Group = std::vector<std::wstring>;

    explicit AttributeTexts(const EquipmentStats&);
    void Append(std::vector<GameTextLine>& lines, GameTextClass, std::initializer_list<Group AttributeTexts::*>) const;

    Group weaponDamage, damage;  // in each pair: the item's base value, then all others
    Group attackSpeed, character;
    Group armor, defense;
    Group conversion, retaliation, skills, manaReserve;
};

// True if a per-level list has a different entry for this level than for the one below. Beyond the end of the list its
// last two entries are compared, as for attributes. The texts of item sets show only what another piece changes.
bool ChangesAtLevel(const std::vector<int>& list, unsigned level);

}  // namespace GAME
