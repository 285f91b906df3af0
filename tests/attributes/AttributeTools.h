#pragma once

#include <array>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/core/Random.h"
#include "engine/data/LoadTable.h"
#include "tests/TestWorld.h"

namespace GAME {

inline const char* GetTag(const auto& row) {
    if constexpr (requires { row.displayTag; })
        return row.displayTag;
    else
        return row.tag;
}

// Texts that tell the tag and the values of each class.
template <class Row>
void SetAttributeTexts(TestWorld& world, std::span<const Row> rows, const std::wstring& value = L" %d",
                       const std::wstring& range = L" %d-%d") {
    for (const Row& row : rows) {
        const std::string tag = GetTag(row);
        const std::wstring text(tag.begin(), tag.end());
        world.Text(tag, text + value);
        world.Text(tag + "R", text + range);
    }
}

// The lines of a store at a level.
template <class Store>
std::vector<std::wstring> Describe(const Store& store, unsigned level = 1, bool changesOnly = false) {
    std::vector<std::wstring> first, second;
    store.CreateText(first, second, level, changesOnly);
    first.insert(first.end(), second.begin(), second.end());
    return first;
}

// The lines that the least and the most roll of an affix make together.
template <class Least, class Most>
std::vector<std::wstring> DescribeRange(const Least& least, const Most& most) {
    std::vector<std::wstring> first, second;
    for (size_t i = 0; i < least.GetAttributes().size(); ++i) {
        least.GetAttributes()[i]->CreateRangeText(*most.GetAttributes().at(i), 1, first, second);
    }
    first.insert(first.end(), second.begin(), second.end());
    return first;
}

// The records of one item, made up from a seed: each mentions a few of the given keys, some its own jitter, and
// affixes may be missing.
class MadeUpItem {
public:
    MadeUpItem(unsigned seed, std::span<const std::string> keys, size_t keysPerRecord = 4) : m_chance(seed) {
        for (std::unique_ptr<LoadTable>& record : m_records) {
            if (&record != &m_records[0] && Pick(4) == 0) continue;
            std::vector<LoadTable::Entry> entries;
            for (size_t i = 0; i < keysPerRecord; ++i) {
                std::vector<RecordValue> values;
                for (unsigned level = 0; level <= Pick(3); ++level)
                    values.emplace_back(static_cast<int>(Pick(80)) - 10);
                entries.emplace_back(keys[Pick(static_cast<unsigned>(keys.size()))], std::move(values));
            }
            if (Pick(3) > 0) entries.emplace_back("lootRandomizerJitter", RecordValue(static_cast<int>(Pick(90))));
            record = std::make_unique<LoadTable>(entries);
        }
    }

    const LoadTable& GetOwn() const { return *m_records[0]; }
    const LoadTable* Get(size_t record) const { return m_records[record].get(); }
    std::array<const LoadTable*, 4> GetRecords() const { return {Get(0), Get(1), Get(2), Get(3)}; }

private:
    unsigned Pick(unsigned count) { return m_chance.Next() % count; }

    RandomUniform m_chance;
    std::array<std::unique_ptr<LoadTable>, 4> m_records;
};

}  // namespace GAME
