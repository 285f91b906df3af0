#pragma once

#include <string>
#include <vector>

namespace GAME {
class Actor;
class Skill;
}  // namespace GAME

// The game's texts and objects as plain English in UTF-8.

namespace GAME::sample {

std::string Plain(const std::wstring& text);  // without colour codes and spare blanks
std::string TextOf(const std::string& tag);
std::string NameOf(const Actor&);  // as it is: "Moor Wolf", "Anna"
std::string NameOf(const Skill&);
std::string Mention(const Actor&);  // within a sentence: "a Moor Wolf", "the Fen Beast", "Anna's Hound"

std::string Count(int number, const std::string& noun);   // "a sheep", "an axe", "3 potions"
std::string List(const std::vector<std::string>& parts);  // "this, that and the other"
std::string Join(const std::vector<std::string>& parts, const char* separator);

}  // namespace GAME::sample
