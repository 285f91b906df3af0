// What the hero does in the windows, with the cursor.
#include "game/inventory/hotslots/PlayerHotSlotCtrl.h"
#include "game/items/Item.h"
#include "game/skills/manager/SkillManager.h"
#include "host/hero/Hero.h"
#include "host/ui/Interface.h"

namespace GAME::sample {
namespace {

constexpr int kGestureMs = 500;  // long enough for a click's commands to run

// The script keeps the bare pointer across frames, so the text behind item has to live as long as
// the script does.
Script UntilOwned(const char* item) {
    co_await Goal(std::string("the hero to own ") + item);
    while (!FindOwn(item)) co_await NextFrame();
}

}  // namespace

Script Hero::PutOnBar(const char* skill) {
    PlayerHotSlotCtrl& bar = GetPlayer().GetPlayerHotSlotCtrl();
    // Becomes the first slot without an option: with 0 and 1 taken, it is 2. The bar must have a
    // free slot.
    unsigned slot = 0;
    while (bar.GetHotSlotOption(slot)) ++slot;
    m_ui.cursor.PickUpSkill(GetPlayer().GetSkillManager().FindSkillId(skill));
    bar.SetHotSlot(slot, m_ui.cursor->GetOption());
    // The slot was filled from the cursor's option directly and not by a drop, so the skill is
    // taken off the cursor here.
    m_ui.cursor->Cancel();
    co_await NextFrame();
}

Script Hero::Buy(const char* item) {
    // The condition makes the purchase itself, and is tried in each frame until the offer is there
    // and Buy succeeds.
    co_await Until("the purchase", [&] {
        const Item* offer = m_ui.market.FindOffer(item);
        return offer && m_ui.market.Buy(*offer);
    });
    co_await Pause(kGestureMs);
    co_await UntilOwned(item);
}

// What comes onto the cursor in exchange goes into the first bag.
Script Hero::Drag(const char* item, std::function<bool()> drop) {
    co_await UntilOwned(item);
    m_ui.cursor.PickUp(*FindOwn(item));
    // Called exactly once, right after the item was picked up; the result tells whether the target
    // accepted it.
    const bool isTaken = drop();
    if (!m_ui.cursor.IsEmpty()) m_ui.cursor->QuickDropInInventory(/*sackIndex=*/0);
    // The result is settled by now: true passes without a wait, while false can't change any more,
    // so the scene runs into its time limit and the fault names this goal.
    co_await Until("a place that takes the item", [=] { return isTaken; });
    co_await Pause(kGestureMs);
}

Script Hero::Wear(const char* item, EquipmentCtrlLocation slot) {
    return Drag(item, [this, slot] { return m_ui.cursor->PrimaryEquipActivate(slot); });
}

Script Hero::Sell(const char* item) {
    return Drag(item, [this] {
        m_ui.cursor->SetMarketId(m_ui.market.GetOwnerId());
        return m_ui.cursor->PrimaryMarketActivate();
    });
}

Script Hero::Stash(const char* item) {
    // A closed stash counts as a refusal, and Drag then puts the item back into the first bag.
    return Drag(item, [this] { return m_ui.stash.IsOpen() && m_ui.cursor->QuickDropInTransfer(/*sackIndex=*/0); });
}

Script Hero::Offer(const char* item) {
    return Drag(item, [this] { return m_ui.cursor->PrimaryTradeActivate(); });
}

Script Hero::Use(const char* item) {
    co_await UntilOwned(item);
    m_ui.cursor.Use(*FindOwn(item));
    co_await Pause(kGestureMs);
}

Script Hero::UseOnWorn(const char* item, EquipmentCtrlLocation slot) {
    co_await UntilOwned(item);
    co_await Goal(std::string(item) + " to be used up");
    // The item is looked up anew in each round, since a use may consume it. If the hero owns
    // several, the loop goes on until none is left.
    while (Item* unused = FindOwn(item)) {
        m_ui.cursor.Use(*unused);
        // An item that stays on the cursor after Use is applied to the worn piece. If the cursor
        // is still not empty after that, the script expects a question from the game, and Agree
        // waits for it and says yes.
        if (!m_ui.cursor.IsEmpty()) m_ui.cursor->PrimaryEquipActivate(slot);
        if (!m_ui.cursor.IsEmpty()) co_await Agree();
        co_await Pause(kGestureMs);
    }
}

}  // namespace GAME::sample
