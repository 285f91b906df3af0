#pragma once

#include <iosfwd>
#include <string>

namespace GAME {

class Character;
class Skill;

void TellLine(std::ostream& story, const std::string& line);  // with the time of the game

// What somebody who edits the sample game's records wants to read about them.

std::string GetSkillName(const Skill&);
std::string DescribeCharacter(const Character&);  // one line
void LogSkillTexts(const Character&);             // at the present and at the next level, as players read them
void LogItemTexts();                              // a weapon's attributes and the ranges of an affix

}  // namespace GAME
