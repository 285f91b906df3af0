#pragma once

#include <string>

#include "engine/objects/Object.h"
#include "game/items/RandomizerWeightModifiers.h"

namespace GAME {

class AffixRandomizer;
class RandomUniform;

// Base of the loot tables. The caller creates one from its record, sets the levels, picks once and destroys it.
class LootBase : public Object {
    GAME_CLASS(LootBase)
public:
    static constexpr int kMaxDepth = 5;  // the longest chain of tables that refer to each other

    // Null, without logging, if the record isn't a loot table.
    static LootBase* CreateFromFile(const std::string& record);

    // Picks the records of an item and its affixes. If there is no entry to pick, the strings stay unchanged.
    virtual void GetLootName(std::string& /*name*/, std::string& /*prefix*/, std::string& /*suffix*/, RandomUniform&,
                             int& /*depth*/) {}
    virtual void SetLevel(unsigned /*parentLevel*/, unsigned /*averagePlayerLevel*/) {}
    // For inspecting a table: returns each entry in turn, with all the affixes that it can have.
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
