#pragma once

#include <map>
#include <string>
#include <string_view>

#include "tests/play/Chance.h"

namespace GAME::play {

// A record that is written: a line for each key. A line that is set again replaces the earlier one.
class RecordText {
public:
    RecordText& Set(std::string_view lines);
    std::string Get() const;

private:
    std::map<std::string, std::string> m_lines;  // by key
};

// What a record may set beside its usual keys.
enum class RecordKind { None, Mind, Monster, Skill, Item, Camp, Pool, Trap, Thing, Hero, Game };

// The settings of one game: some lines of each table in DrawnKeys.cpp, which some of its records have.
class DrawnKeys {
public:
    explicit DrawnKeys(unsigned seed) : m_chance(seed) {}

    void AddTo(RecordText&, RecordKind);
    const std::string& Describe() const { return m_told; }  // the keys that this game has
    Chance& GetChance() { return m_chance; }

private:
    bool IsTaken(std::string_view line);  // in this game

    Chance m_chance;
    std::map<std::string_view, bool> m_taken;
    std::string m_told;
};

}  // namespace GAME::play
