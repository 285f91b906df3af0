#pragma once

#include <optional>

#include "game/inventory/cursors/CursorHandler.h"

namespace GAME {

class InventorySack;
class Item;
enum class InterestedParty : int;

// Base of the handlers that hold an item. It can ask the player a question about that item: "yes" confirms, "no"
// cancels. The question is withdrawn when the item leaves the cursor, so that an answer can never apply to another
// item.
class ItemCursorHandler : public CursorHandler {
public:
    ~ItemCursorHandler() override { LetGo(); }

    void SetSource(ItemSource source) override { m_source = source; }
    void SetId(unsigned itemId) override { Hold(itemId); }
    unsigned GetId() const override { return m_itemId; }

    void Update() override;
    bool Escape() override { return !IsAsking() && CursorHandler::Escape(); }
    bool IsComplete() const override { return m_itemId == 0; }

protected:
    static constexpr int kShownBag = -1;  // bag index of the bag being shown

    // The three lists of a highlight query, independent of its argument order.
    struct Highlights {
        Rects &accepted, &neutral, &refused;
    };

    explicit ItemCursorHandler(unsigned panels) : CursorHandler(panels) {}

    void Hold(unsigned itemId);
    void LetGo() { Hold(0); }
    Item* GetItem() const;  // null: the cursor is empty, or the item is gone
    ItemSource GetSource() const { return m_source; }
    InventorySack* GetShownSack(ItemSource) const;  // null without a controller

    void Ask(InterestedParty, const char* tag);
    bool IsAsking() const { return m_asking.has_value(); }
    void WithdrawQuestion();
    virtual void OnConfirmed() {}  // Cancel is called afterwards

private:
    unsigned m_itemId = 0;
    ItemSource m_source = ItemSource::Inventory;
    std::optional<InterestedParty> m_asking;
};

}  // namespace GAME
