#pragma once

#include "game/items/Item.h"

namespace GAME {

class ItemEquipment;

// An item that gives equipment another appearance: the one its record names, or the one it took from the item that it
// was used on while empty.
class ItemTransmuter : public Item {
    GAME_CLASS(ItemTransmuter)
public:
    void Load(const LoadTable&) override;
    void InitializeItem() override;
    void OnDestroy() override;
    Item_Type GetItemType() const override { return Item_Type::Transmuter; }
    bool IsComplete() const override { return GetTransmute() != nullptr; }
    unsigned GetMaxStackSize() const override { return 1; }  // each holds its own appearance

    ItemEquipment* GetTransmute() const;  // the item whose appearance it gives; null: none yet
    std::string GetTransmuteTag() const;
    unsigned GetParentItem() const override { return m_parentItem; }  // once in equipment, it can't be used again
    void SetParentItem(unsigned itemId) {
        NoteChange();
        m_parentItem = itemId;
    }

    virtual bool CanBeUsedOn(Entity* target, bool, bool& isUsable) const;
    // Returns true if the transmuter is used up. `consumed` is true if the caller must remove it from its sack.
    virtual bool UseOn(Entity* target, bool, bool& consumed);
    std::unique_ptr<CursorHandler> CreateSecondaryCursorHandler(const Character*) override;

    GraphicsTexture* GetBitmap() const override;
    void GetBitmapName(std::string& out) const override;
    void GetUIDisplayText(const Character*, std::vector<GameTextLine>&) override;

private:
    bool FitsLooks(ItemEquipment& target, ItemEquipment& looks) const;
    std::string GetPresetName() const;
    void TakeLooks(const std::string& record);  // replaces the held appearance; empty: none

    unsigned m_looksId = 0;
    unsigned m_parentItem = 0;
};

}  // namespace GAME
