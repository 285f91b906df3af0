#pragma once

#include <initializer_list>
#include <string>
#include <vector>

namespace GAME {

enum class GameTextClass : int;
struct EquipmentStats;
struct GameTextLine;

// What a piece of equipment has rolled, in words. Armour, weapons and shields put the groups in their own order.
struct AttributeTexts {
    using Group = std::vector<std::wstring>;

    explicit AttributeTexts(const EquipmentStats&);
    void Append(std::vector<GameTextLine>& lines, GameTextClass, std::initializer_list<Group AttributeTexts::*>) const;

    Group weaponDamage, damage;    // the weapon's own, and all else
    Group attackSpeed, character;  // likewise
    Group armor, defense;          // likewise
    Group conversion, retaliation, skills, manaReserve;
};

}  // namespace GAME
