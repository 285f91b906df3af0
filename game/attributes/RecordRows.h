#pragma once

#include <array>
#include <bitset>
#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "engine/data/LoadTable.h"

namespace GAME {

// Which rows of one table of attribute classes a record mentions: those for which it has a value. Items try hundreds of
// classes on up to four records for a handful of hits, so each record keeps the answer. Each table has one such object,
// for as long as the program runs.
class RecordRows {
public:
    using Set = std::bitset<128>;

    // `valueKeys` are the keys of a row that count: a record mentions the row if it has a value for one of them.
    template <class Row>
    RecordRows(std::span<const Row> rows, std::initializer_list<RecordKey Row::*> valueKeys) {
        for (size_t row = 0; row < rows.size(); ++row) {
            for (const auto key : valueKeys) m_keys.emplace_back(row, rows[row].*key);
        }
    }
    RecordRows(const RecordRows&) = delete;
    RecordRows& operator=(const RecordRows&) = delete;

    Set GetMentioned(const LoadTable& record) const;

private:
    std::vector<std::pair<size_t, RecordKey>> m_keys;
};

// Percent by which the values in an item's own record are jittered, whatever the record says.
inline constexpr float kItemJitter = 20;

// The jitter percentage used to show an affix's minimum and maximum: the affix's own, or else kItemJitter.
inline float GetRangeJitter(const LoadTable& affix) { return affix.GetFloat("lootRandomizerJitter", kItemJitter); }

// The records that an item is rolled from: its own and those of its prefix, suffix and modifier, which may be null. An
// object with a single record is read as an item without affixes.
class ItemRecords {
public:
    static constexpr size_t kCount = 4;

    ItemRecords(const RecordRows& table, const LoadTable& own, const LoadTable* prefix = nullptr,
                const LoadTable* suffix = nullptr, const LoadTable* modifier = nullptr);

    const LoadTable& GetOwn() const { return *m_records[0]; }
    const LoadTable* GetPrefix() const { return m_records[1]; }
    const LoadTable* GetSuffix() const { return m_records[2]; }
    const LoadTable* GetModifier() const { return m_records[3]; }
    const LoadTable* Get(size_t record) const { return m_records[record]; }

    bool Mention(size_t row) const { return m_mentionedByAny[row]; }

    // Loads the attribute of one row from each record, and merges each into the first earlier one that accepts it. The
    // result is indexed by record; absent and merged attributes are null.
    //
    // `load` returns the attribute of one record, jittered by the given percentage, or null. The percentage is
    // `ownJitter` for the item's own record; each affix record names its own.
    template <class Attribute, class Load>
    std::array<std::unique_ptr<Attribute>, kCount> LoadMerged(size_t row, float ownJitter, Load load,
                                                              bool (Attribute::*merge)(const Attribute&)) const {
        std::array<std::unique_ptr<Attribute>, kCount> attributes;
        for (size_t i = 0; i < kCount; ++i) {
            if (!m_mentioned[i][row]) continue;
            attributes[i] = load(*m_records[i], i == 0 ? ownJitter : m_records[i]->GetFloat("lootRandomizerJitter"));
        }
        for (size_t i = 0; i < kCount; ++i) {
            for (size_t later = i + 1; attributes[i] && later < kCount; ++later) {
                if (attributes[later] && ((*attributes[i]).*merge)(*attributes[later])) attributes[later].reset();
            }
        }
        return attributes;
    }

private:
    std::array<const LoadTable*, kCount> m_records;
    std::array<RecordRows::Set, kCount> m_mentioned;
    RecordRows::Set m_mentionedByAny;
};

}  // namespace GAME
