#pragma once

#include <string>
#include <vector>

namespace GAME {

class Character;
class Item;
class LoadTable;
class Skill;
struct GameTextLine;

// The skill that a scroll or a like item casts. It is one of the user's own: a character that lacks it casts nothing.
class ScrollSkill {
public:
    void Load(const LoadTable& itemRecord);
    void Cast(Character& user) const;

    // What follows the item's name in its tooltip: the skill, the requirements, and how to use it.
    void AppendText(const Item&, const Character*, const char* directionsTag, std::vector<GameTextLine>&) const;

private:
    const Skill* Find(const Character&) const;  // null: the character lacks it

    std::string m_skillName;
};

}  // namespace GAME
