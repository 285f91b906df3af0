#pragma once

#include "game/items/consumables/Consumable.h"

namespace GAME {

// Lets the main player take back the devotion points that it has spent. The host's interface carries that out.
class ItemDevotionReset : public Consumable {
    GAME_CLASS(ItemDevotionReset)
public:
    void Load(const LoadTable&) override;
    Item_Type GetItemType() const override { return Item_Type::DevotionReset; }
    ItemClassification GetRecordClassification() const { return m_recordClassification; }  // its rarity

    std::unique_ptr<CursorHandler> CreateSecondaryCursorHandler(const Character*) override;
    bool AllowUse(bool& consumed) const override;  // false while no point is spent
    void Use(Character*) override;
    void GetUIDisplayText(const Character*, std::vector<GameTextLine>&) override;

private:
    ItemClassification m_recordClassification{};
};

}  // namespace GAME
