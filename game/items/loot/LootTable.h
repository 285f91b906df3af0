#pragma once

#include <string>

#include "engine/objects/Object.h"

namespace GAME {

class RandomUniform;

// An older kind of table, complete in itself: items, prefixes and suffixes. Found where the names of other loot lead.
class LootTable : public Object {
    GAME_CLASS(LootTable)
public:
    void Load(const LoadTable&) override;
    bool ManualLoad(const std::string& record);  // false: it is no such table
    void GetLootName(std::string& name, std::string& prefix, std::string& suffix, RandomUniform&) const;

private:
    struct Affixes;
    struct Record;

    static void GetRandomizerName(const Affixes&, std::string& out, RandomUniform&);
    static void ValidateSelectRandomizerRecursive(std::string& name, int depth, RandomUniform&);

    const Record* m_record = nullptr;
};

}  // namespace GAME
