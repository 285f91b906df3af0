/*
 * Keeps one item per learned formula record, along with a value, and saves and restores the list.
 * Add is the way into the list both for newly learned formulas and for those that Read recreates
 * from a file. The list owns its items, so Clear and a duplicate in Add destroy them. Changes and
 * Find take the lock shared with the worker, whereas GetIds and Write don't and belong on the
 * thread that makes the changes.
 */
#include "game/core/saves/LearnedFormulas.h"

#include <algorithm>
#include <utility>

#include "engine/data/CheckedStream.h"
#include "engine/data/Text.h"
#include "engine/objects/ObjectManager.h"
#include "game/items/Item.h"

namespace GAME {

namespace {

constexpr uint32_t kFormulasMark = 0x464D5246;  // "FRMF"
constexpr uint32_t kFormulasVersion = 1;
constexpr uint32_t kFormulaBlock = 19;

}  // namespace

bool LearnedFormulas::Add(unsigned formulaItemId, unsigned value) {
    const Item* item = ObjectManager::GetObject<Item>(formulaItemId);
    if (!item) return false;
    const CriticalSectionLock lock(m_lock);
    const auto known = std::ranges::find_if(m_formulas, [item](const Formula& formula) {
        return PathStringEqualsNoCase(formula.record, item->GetObjectName());
    });
    // A record is listed only once. If it is known, the first item stays, so ids handed out by
    // Find remain valid, and only the value is replaced. The new item is destroyed, unless it is
    // the listed item itself, so callers must not use its id afterwards.
    if (known == m_formulas.end()) {
        m_formulas.push_back({item->GetObjectName(), formulaItemId, value});
        return true;
    }
    known->value = value;
    if (known->itemId != formulaItemId) ObjectManager::DestroyObject(formulaItemId);
    return true;
}

unsigned LearnedFormulas::Find(const std::string& record) const {
    const CriticalSectionLock lock(m_lock);
    for (const Formula& formula : m_formulas)
        if (PathStringEqualsNoCase(formula.record, record)) return formula.itemId;
    return 0;
}

std::vector<unsigned> LearnedFormulas::GetIds() const {
    std::vector<unsigned> ids;
    for (const Formula& formula : m_formulas) ids.push_back(formula.itemId);
    return ids;
}

void LearnedFormulas::Write(CheckedWriter& writer) const {
    // Items that no longer exist are left out before the count is written, so the count matches
    // the entries that follow.
    std::vector<std::pair<const Item*, unsigned>> items;
    for (const Formula& formula : m_formulas)
        if (const Item* item = ObjectManager::GetObject<Item>(formula.itemId)) items.emplace_back(item, formula.value);

    writer.WriteUInt32(kFormulasMark);
    writer.WriteUInt32(kFormulasVersion);
    writer.BeginBlock(kFormulaBlock);
    writer.WriteUInt32(ItemReplicaInfo::kSaveVersion);
    writer.WriteUInt32(static_cast<uint32_t>(items.size()));
    for (const auto& [item, value] : items) {
        ItemReplicaInfo info;
        item->GetItemReplicaInfo(info);
        info.WriteProperties(writer);
        writer.WriteUInt32(value);
    }
    writer.EndBlock();
}

bool LearnedFormulas::Read(CheckedReader& reader) {
    if (reader.ReadUInt32() != kFormulasMark || reader.ReadUInt32() != kFormulasVersion ||
        !reader.BeginBlock(kFormulaBlock))
        return false;
    const uint32_t itemVersion = reader.ReadUInt32();
    const uint32_t numFormulas = reader.ReadUInt32();
    std::vector<std::pair<ItemReplicaInfo, unsigned>> formulas;
    // Stopping at the first failure keeps a damaged count, which could be in the billions, from
    // growing the list endlessly.
    for (uint32_t i = 0; i < numFormulas && !reader.HasFailed(); ++i) {
        auto& [info, value] = formulas.emplace_back();
        info.ReadProperties(reader, itemVersion);
        value = reader.ReadUInt32();
    }
    if (!reader.EndBlock(true) || itemVersion > ItemReplicaInfo::kSaveVersion) return false;

    // Everything has been read and checked by now, so a refused file leaves the present formulas
    // as they were.
    Clear();
    for (const auto& [info, value] : formulas)
        if (const Item* item = Item::CreateItem(info)) Add(item->GetObjectId(), value);
    return true;
}

void LearnedFormulas::Clear() {
    const CriticalSectionLock lock(m_lock);
    // The list is emptied before the first item is destroyed, and the lock is held until the last
    // one is, so Find can't return the id of a destroyed item.
    for (const Formula& formula : std::exchange(m_formulas, {})) ObjectManager::DestroyObject(formula.itemId);
}

}  // namespace GAME
