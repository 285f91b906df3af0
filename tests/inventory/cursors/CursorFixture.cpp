/*
 * Builds a player with a bag, a private stash and a transfer stash, and drives one cursor handler
 * through them. Items are created in the player's inventory, laid into a sack of three by two
 * cells of 32 pixels, then picked up, taken off or used, which replaces the handler in the shared
 * cursor. Much of what a handler does is sent as commands, so a test has to let frames run before
 * it counts. A sack's contents are read back as a short string.
 */
#include "tests/inventory/cursors/CursorFixture.h"

#include "game/core/DialogManager.h"
#include "game/inventory/Inventory.h"

namespace GAME {

CursorFixture::CursorFixture() {
    world.Record("huge.tex", {{"width", 128}, {"height", 32}});
    RecordItem("herb", "OneShot");
    RecordItem("leaf", "OneShot");
    // Two cells wide, where the mast is four wide and so wider than a sack; the ghost has no
    // bitmap.
    RecordItem("plank", "OneShot", {{"maxStackSize", 1}}, "wide.tex");
    RecordItem("mast", "OneShot", {}, "huge.tex");
    RecordItem("ghost", "OneShot", {}, "");
    RecordItem("cap", "ArmorProtective_Head");
    RecordItem("oath", "ArmorProtective_Head", {{"soulbound", true}});
    RecordItem("gift", "ArmorProtective_Head", {{"untradeable", true}});
    RecordItem("sword", "WeaponMelee_Sword");
    RecordItem("buckler", "WeaponArmor_Shield");
    RecordItem("axe", "WeaponMelee_Axe2h");
    const std::vector<LoadTable::Entry> relic = {
        {"head", true}, {"relicBitmap", "small.tex"}, {"shardBitmap", "small.tex"}};
    // The relic is complete with one piece, the fragment with three, so two fragments can still be
    // joined.
    for (const auto& [name, pieces] : {std::pair("relic", 1), {"fragment", 3}}) {
        std::vector<LoadTable::Entry> record = relic;
        record.emplace_back("completedRelicLevel", pieces);
        RecordItem(name, "ItemRelic", record);
    }
}

// What was taken out of a stash is the player's once its command has run.
void CursorFixture::TearDown() {
    cursor.reset();
    world.Frame();
}

InventorySack& CursorFixture::GetSack(ItemSource source) const {
    // -1 stands for the bag in focus, so the result changes with SetFocusSackNumber.
    if (source == kBag) return *bags->GetSack(-1);
    return source == kStash ? player->GetPrivateStash() : *gGameEngine->GetCurrentTransferSack();
}

unsigned CursorFixture::Put(ItemSource source, const std::string& record, int column, int row, unsigned stack) {
    const Vec2 position = GetSack(source).GridToPixels({static_cast<float>(column), static_cast<float>(row)});
    const unsigned itemId = Carry(record, stack);
    if (source == kBag) {
        bags->AddItem(position, itemId, -1, /*silent=*/true);
    } else {
        // For a stash the item has to leave the player's inventory first, or it would count as
        // carried too.
        player->GetInventory().RemoveItemFromInventory(itemId);
        GetSack(source).AddItem(position, Find(itemId), /*silent=*/true);
    }
    return itemId;
}

void CursorFixture::EmptySacks() {
    // The removal is sent while the handler still knows the id, since a handler that ends puts its
    // item back.
    if (cursor) controller->SendRemoveItemFromInventory(cursor->GetId());
    cursor.reset();
    world.Frame();
    GetSack(kBag).TakeAllItems(controller);
    GetSack(kStash).DestroyAllItems();
    GetSack(kTransfer).DestroyAllItems();
    world.Frame();
}

// Probes the top left corner of each cell, so a plank shows up twice, as "p p". An id without an
// object gives '?', and a stack of one gets no number.
std::string CursorFixture::Show(ItemSource source) const {
    std::string shown;
    for (const float y : {0.0f, 32.0f}) {
        for (const float x : {0.0f, 32.0f, 64.0f}) {
            const unsigned itemId = GetSack(source).GetItemUnderPoint({x, y});
            const Item* item = Find(itemId);
            if (!shown.empty()) shown += x == 0 ? " / " : " ";
            shown += item ? item->GetObjectName()[0] : itemId == 0 ? '.' : '?';
            if (item && item->GetStackSize() != 1) shown += std::to_string(item->GetStackSize());
        }
    }
    return shown;
}

// Adds up stack sizes, not objects: stacks of 2 and 3 on the ground give 5.
int CursorFixture::CountOnGround(const std::string& record) const {
    int count = 0;
    for (const unsigned id : ObjectManager::GetObjectIds()) {
        const Item* item = Find(id);
        if (item && item->IsInWorld() && item->GetObjectName() == record)
            count += static_cast<int>(item->GetStackSize());
    }
    return count;
}

void CursorFixture::PickUp(ItemSource source, unsigned itemId) {
    // The assignment ends the former handler before the new one gets its id, so what the former
    // one held is put back first.
    cursor = Find(itemId)->CreatePrimaryCursorHandler(player);
    cursor->SetPlayer(player);
    cursor->SetSource(source);
    cursor->SetId(itemId);
    if (source == kStash) player->RemoveItemFromPrivateStash(itemId);
    if (source == kTransfer) gGameEngine->RemoveItemFromTransfer(itemId);
    // An item from a stash isn't the player's yet; one from the bag already is and keeps its id.
    if (source != kBag) cursor->CreateAndStackIds();
    cursor->PrimaryInitialize();
}

void CursorFixture::TakeOff(Slot slot) {
    const unsigned itemId = equipment->GetItem(slot);
    cursor = Find(itemId)->CreatePrimaryCursorHandler(player);
    cursor->SetPlayer(player);
    cursor->SetEquipId(slot, itemId);
}

// Unlike PickUp, this takes nothing out of the sack: the item stays in its cell while a target is
// chosen.
void CursorFixture::Use(ItemSource source, unsigned itemId) {
    cursor = Find(itemId)->CreateSecondaryCursorHandler(player);
    if (!cursor) return;
    cursor->SetPlayer(player);
    cursor->SetSource(source);
    cursor->SetId(itemId);
    cursor->SecondaryInitialize();
}

// Column 0.5 in row 1 gives {32, 48}, the middle of a plank that covers columns 0 and 1.
void CursorFixture::PointAt(float column, float row) { cursor->SetRelativePosition({column * 32 + 16, row * 32 + 16}); }

bool CursorFixture::Click(ItemSource source, float column, float row) {
    PointAt(column, row);
    if (source == kBag) return cursor->PrimaryInventoryActivate();
    return source == kStash ? cursor->PrimaryStashActivate({}) : cursor->PrimaryTransferActivate({});
}

std::string CursorFixture::GetQuestion() {
    const Dialog* dialog = gGameEngine->GetDialogManager()->GetCurrentDialog();
    return dialog ? std::string(dialog->text.begin(), dialog->text.end()) : "";
}

void CursorFixture::Answer(unsigned char answer) {
    gGameEngine->GetDialogManager()->Answer(answer);
    // The handler learns of the answer in its Update, and the commands it then sends need the
    // frames.
    cursor->Update();
    world.Frames(2);
}

CursorFixture::Highlights CursorFixture::GetHighlights(ItemSource source, float column, float row) {
    PointAt(column, row);
    Highlights lists;
    unsigned itemUnderCursor = 0;
    // The bag takes the accepted list first, the stashes take the refused one first. The three
    // have one type, so a mix-up would compile.
    if (source == kBag) cursor->GetInventoryHighlights(lists.accepted, lists.neutral, lists.refused, itemUnderCursor);
    if (source == kStash) cursor->GetStashHighlights(lists.refused, lists.neutral, lists.accepted);
    if (source == kTransfer) cursor->GetTransferHighlights(lists.refused, lists.neutral, lists.accepted);
    return lists;
}

}  // namespace GAME
