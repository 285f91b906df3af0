#include "game/attributes/RecordRows.h"

#include "engine/core/Lock.h"

namespace GAME {

namespace {

// What a record keeps, an entry for each table that was asked about.
using Answers = std::vector<std::pair<const RecordRows*, RecordRows::Set>>;

}  // namespace

RecordRows::Set RecordRows::GetMentioned(const LoadTable& record) const {
    CriticalSectionLock lock(LoadTable::GetDerivedLock());
    std::shared_ptr<const void>& kept = record.Derived();
    const Answers* known = static_cast<const Answers*>(kept.get());
    if (known) {
        for (const auto& [table, mentioned] : *known) {
            if (table == this) return mentioned;
        }
    }

    Set mentioned;
    for (const auto& [row, key] : m_keys) {
        if (record.HasKey(key)) mentioned.set(row);
    }
    auto answers = known ? std::make_shared<Answers>(*known) : std::make_shared<Answers>();
    answers->emplace_back(this, mentioned);
    kept = std::move(answers);
    return mentioned;
}

ItemRecords::ItemRecords(const RecordRows& table, const LoadTable& own, const LoadTable* prefix,
                         const LoadTable* suffix, const LoadTable* modifier)
    : m_records{&own, prefix, suffix, modifier} {
    for (size_t i = 0; i < kCount; ++i) {
        if (m_records[i]) m_mentioned[i] = table.GetMentioned(*m_records[i]);
        m_mentionedByAny |= m_mentioned[i];
    }
}

}  // namespace GAME
