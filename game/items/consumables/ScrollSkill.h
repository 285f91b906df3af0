#pragma once

#include <string>
#include <vector>

namespace GAME {

class Character;
class Item;
class LoadTable;
class Skill;
struct GameTextLine;

// The skill that a scroll or similar item casts. The user must have the skill already; otherwise nothing is cast.
class ScrollSkill {
public:
    void Load(const LoadTable& itemRecord);
    void Cast(Character& user) const;
    bool IsAvailable(const Character& user) const;  // also true if there is nothing to cast

    // What follows the item's name in its tooltip: the skill, the requirements, and how to use it.
    void AppendText(const Item&, const Character*, const char* directionsTag, std::vector<GameTextLine>&) const;

private:
    const Skill* Find(const Character&) const;  // null: the character lacks it

    std::string m_skillName;
};

}  // namespace GAME
