#pragma once

#include <map>
#include <string>

namespace GAME::sample {

// What the main player owns at one moment, so that a scene can tell later what has been added.
class Possessions {
public:
    Possessions();

    std::string GetGains() const;  // since construction: "23 gold, an Emberstone and 2 Health Potions"
    int GetGoldGained() const;     // below 0: spent

private:
    unsigned m_gold;
    std::map<std::string, int> m_counts;  // by the item's name
};

}  // namespace GAME::sample
