#pragma once

#include <memory>
#include <string>

#include "game/inventory/cursors/CursorHandler.h"
#include "tests/inventory/MainPlayerFixture.h"

namespace GAME {

// Drives a cursor as the inventory window of a host does.
class CursorFixture : public MainPlayerFixture {
protected:
    using Slot = EquipmentCtrlLocation;
    static constexpr ItemSource kBag = ItemSource::Inventory;
    static constexpr ItemSource kStash = ItemSource::PrivateStash;
    static constexpr ItemSource kTransfer = ItemSource::TransferStash;
    static constexpr ItemSource kSacks[] = {kBag, kStash, kTransfer};

    CursorFixture();
    void TearDown() override;

    InventorySack& GetSack(ItemSource) const;
    unsigned Put(ItemSource, const std::string& record, int column, int row, unsigned stack = 1);
    void EmptySacks();
    // The cells row by row, as the first letters of their records and the sizes of stacks: "h3 . . / p p ."
    std::string Show(ItemSource) const;
    int CountOnGround(const std::string& record) const;

    void PickUp(ItemSource, unsigned itemId);
    void TakeOff(Slot);
    void Use(ItemSource, unsigned itemId);  // the cursor is null when the item has no such mode
    void PointAt(float column, float row);  // the middle of that cell
    bool Click(ItemSource, float column, float row);

    static std::string GetQuestion();  // its tag; empty: none is open
    void Answer(unsigned char answer);
    static constexpr unsigned char kNo = 0, kYes = 1;

    // By column and row.
    static Rect Cells(float column, float row, float width = 1) { return {column * 32, row * 32, width * 32, 32}; }
    struct Highlights {
        std::vector<Rect> accepted, neutral, refused;
        bool operator==(const Highlights&) const = default;
    };
    Highlights GetHighlights(ItemSource, float column, float row);

    std::unique_ptr<CursorHandler> cursor;
};

}  // namespace GAME
