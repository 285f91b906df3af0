#pragma once

#include <string>

#include "engine/objects/Object.h"

namespace GAME {

class RandomUniform;

// An older, self-contained kind of table: items, prefixes and suffixes. Other loot tables refer to it by name.
class LootTable : public Object {
    GAME_CLASS(LootTable)
public:
    void Load(const LoadTable&) override;
    bool ManualLoad(const std::string& record);  // false: the record isn't such a table
    void GetLootName(std::string& name, std::string& prefix, std::string& suffix, RandomUniform&) const;

private:
    struct Affixes;
    struct Record;

    static void GetRandomizerName(const Affixes&, std::string& out, RandomUniform&);
    static void ValidateSelectRandomizerRecursive(std::string& name, int depth, RandomUniform&);

    const Record* m_record = nullptr;
};

}  // namespace GAME
