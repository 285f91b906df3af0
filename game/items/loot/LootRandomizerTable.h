#pragma once

#include <string>
#include <vector>

#include "engine/objects/Object.h"
#include "game/items/loot/LootRecord.h"

namespace GAME {

// A weighted list of affixes, or of the bonuses that an artifact can have. Made for one pick.
class LootRandomizerTable : public Object {
    GAME_CLASS(LootRandomizerTable)
public:
    void Load(const LoadTable&) override;
    bool ManualLoad(const std::string& record);                      // false: the record isn't such a list
    void GetRandomizerName(std::string& out, RandomUniform&) const;  // always one draw; "" from an empty list
    const std::vector<WeightedNames::Entry>& GetAllEntries() const { return m_affixes->GetEntries(); }

private:
    const WeightedNames* m_affixes = &WeightedNames::kNone;  // cached in the record
};

// A LootRandomizerTable for items of one level: each affix applies to a range of levels.
class LootRandomizerTable_Dynamic : public Object {
    GAME_CLASS(LootRandomizerTable_Dynamic)
public:
    using Object::Load;
    void Load(const LoadTable&, int level);
    bool ManualLoad(const std::string& record, int level);
    void GetRandomizerName(std::string& out, RandomUniform&) const;

private:
    WeightedNames m_affixes;
};

}  // namespace GAME
