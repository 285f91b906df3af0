#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/core/saves/SharedFile.h"

namespace GAME {

class InventorySack;
class LoadTable;
struct Vec2;

// The stash that all characters of a machine share, for passing items between them. Owned by the game engine; it owns
// the item copies in it.
class TransferStash final : public SharedFile {
public:
    using Sacks = std::vector<std::unique_ptr<InventorySack>>;

    TransferStash();
    ~TransferStash() override;
    void LoadFromRecord(const LoadTable& gameEngineRecord);  // number and size of its sacks

    const Sacks& GetSacks() const { return m_sacks; }
    InventorySack* GetCurrentSack() const { return GetSack(m_currentSack); }  // the one that is shown
    unsigned GetCurrentSackIndex() const { return m_currentSack; }
    void SetCurrentSackIndex(unsigned index);

    // Stores a copy; the caller keeps the original. False: no such item or sack, no room, or the item can't be
    // transferred.
    bool AddItem(unsigned sackIndex, const Vec2& position, unsigned itemId, bool silent);
    bool AddItem(unsigned itemId, unsigned sackIndex, bool silent);
    bool RemoveItem(unsigned itemId);  // doesn't destroy the item
    int TakeItem(unsigned itemId, int count, bool byStack, bool byRelicLevel, bool destroyTaken);
    int TakeItem(const std::string& record, int count, bool byStack, bool byRelicLevel, bool destroyTaken);
    int GetItemCount(const std::string& record, const std::vector<std::string>& prefixes,
                     const std::vector<std::string>& suffixes, std::vector<unsigned>& foundIds, bool onlyComplete,
                     bool ignoreAffixes) const;
    void GetCompatible(unsigned itemId, std::vector<unsigned>& out) const;

    void Write(CheckedWriter&) const override;
    bool Read(CheckedReader&) override;

private:
    struct StoredItem;

    InventorySack* GetSack(unsigned index) const { return index < m_sacks.size() ? m_sacks[index].get() : nullptr; }
    InventorySack* FindSackWith(unsigned itemId) const;
    void Restore(const StoredItem&);
    void Clear() override;

    Sacks m_sacks;
    unsigned m_currentSack = 0;
};

}  // namespace GAME
