/*
 * Finds out which rows of a table a record has values for, keeps the answer with the record, and
 * gathers the answers for the records of one item.
 */
#include "game/attributes/RecordRows.h"

#include "engine/core/Lock.h"

namespace GAME {

RecordRows::Set RecordRows::GetMentioned(const LoadTable& record) const {
    // Held from the look-up to the copy, so that two threads can't fill the entry at once.
    CriticalSectionLock lock(LoadTable::GetDerivedLock());
    std::shared_ptr<const void>& known = record.Derived(this);
    if (!known) {
        auto mentioned = std::make_shared<Set>();
        for (const auto& [row, key] : m_keys) {
            if (record.HasKey(key)) mentioned->set(row);
        }
        known = std::move(mentioned);
    }
    return *static_cast<const Set*>(known.get());
}

ItemRecords::ItemRecords(const RecordRows& table, const LoadTable& own, const LoadTable* prefix,
                         const LoadTable* suffix, const LoadTable* modifier)
    : m_records{&own, prefix, suffix, modifier} {
    for (size_t i = 0; i < kCount; ++i) {
        if (m_records[i]) m_mentioned[i] = table.GetMentioned(*m_records[i]);
        // A null record's set is empty and adds no rows.
        m_mentionedByAny |= m_mentioned[i];
    }
}

}  // namespace GAME
