#pragma once

#include <string>

#include "engine/objects/Object.h"
#include "game/items/RandomizerWeightModifiers.h"

namespace GAME {

class AffixRandomizer;
class RandomUniform;

// Base of the tables from which loot is picked. Whoever needs one makes it from its record, says for whom, asks once
// and destroys it.
class LootBase : public Object {
    GAME_CLASS(LootBase)
public:
    static constexpr int kMaxDepth = 5;  // how many tables may lead to each other

    // Null, without a word, when the record is none of a table.
    static LootBase* CreateFromFile(const std::string& record);

    // The records of an item and its affixes. Without an entry to pick, the texts keep what they had.
    virtual void GetLootName(std::string& /*name*/, std::string& /*prefix*/, std::string& /*suffix*/, RandomUniform&,
                             int& /*depth*/) {}
    virtual void SetLevel(unsigned /*parentLevel*/, unsigned /*averagePlayerLevel*/) {}
    // Every entry in turn, with all affixes that it can have: for looking through a table.
    virtual void OverrideTest(std::string& /*name*/, std::string& /*prefix*/, std::string& /*suffix*/, RandomUniform&) {
    }
    virtual void SetNoBrokenItems(bool request, bool value) {
        m_hasNoBrokenRequest = request;
        m_noBrokenItems = value;
    }
    virtual void SetRandomizerWeightModifiers(const RandomizerWeightModifiers& modifiers) {
        m_weightModifiers = modifiers;
    }

protected:
    void SetUpRandomizer(AffixRandomizer&) const;

    bool m_hasNoBrokenRequest = false;
    bool m_noBrokenItems = true;
    RandomizerWeightModifiers m_weightModifiers;
};

}  // namespace GAME
