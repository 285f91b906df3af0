#pragma once

#include <string>

#include "engine/objects/Object.h"

namespace GAME {

class RandomUniform;

// Base of the tables from which loot is picked. Whoever needs one makes it from its record, says for whom, asks once and
// destroys it.
class LootBase : public Object {
    GAME_CLASS(LootBase)
public:
    static constexpr int kMaxDepth = 5;  // how many tables may lead to each other

    // The records of an item and its affixes; nothing changes when the table has none.
    virtual void GetLootName(std::string& /*name*/, std::string& /*prefix*/, std::string& /*suffix*/, RandomUniform&,
                             int& /*depth*/) {}
    virtual void SetLevel(unsigned /*parentLevel*/, unsigned /*averagePlayerLevel*/) {}
    virtual void SetNoBrokenItems(bool request, bool value) {
        m_hasNoBrokenRequest = request;
        m_noBrokenItems = value;
    }

protected:
    bool m_hasNoBrokenRequest = false;
    bool m_noBrokenItems = true;
};

}  // namespace GAME
