#pragma once

#include "game/items/Item.h"

namespace GAME {

class ItemEquipment;

// What gives equipment the looks of something else: those that its record names, or those that it was used on while it
// had none.
class ItemTransmuter : public Item {
    GAME_CLASS(ItemTransmuter)
public:
    void Load(const LoadTable&) override;
    void InitializeItem() override;
    void OnDestroy() override;
    Item_Type GetItemType() const override;
    bool IsComplete() const override { return GetTransmute() != nullptr; }
    unsigned GetMaxStackSize() const override { return 1; }  // each has looks of its own

    ItemEquipment* GetTransmute() const;  // whose looks it gives; null: it has none yet
    std::string GetTransmuteTag() const;
    unsigned GetParentItem() const override { return m_parentItem; }  // held by equipment, it serves no other
    void SetParentItem(unsigned itemId) { m_parentItem = itemId; }

    virtual bool CanBeUsedOn(Entity* target, bool, bool& isUsable) const;
    // True: it is used up. The flag says whether it has to leave the place where it lay.
    virtual bool UseOn(Entity* target, bool, bool& consumed);
    std::unique_ptr<CursorHandler> CreateSecondaryCursorHandler(const Character*) override;

    GraphicsTexture* GetBitmap() const override;
    void GetBitmapName(std::string& out) const override;
    void GetUIDisplayText(const Character*, std::vector<GameTextLine>&) override;

private:
    bool FitsLooks(ItemEquipment& target, ItemEquipment& looks) const;
    std::string GetPresetName() const;
    void TakeLooks(const std::string& record);  // replaces those that it has; empty: none

    unsigned m_looksId = 0;
    unsigned m_parentItem = 0;
};

}  // namespace GAME
