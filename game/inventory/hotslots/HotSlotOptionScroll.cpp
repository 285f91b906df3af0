/*
 * Implements the hot slot for one kind of scroll, identified by m_scrollName. That name is the key
 * for using, counting and cooldowns in the inventory controller. The pictures and the default text
 * are copies kept in the option and saved with it, so it can be shown without a scroll at hand.
 * Validate depends on GetStatus, which makes the status decide whether the slot survives.
 */
#include "game/inventory/hotslots/HotSlotOptionScroll.h"

#include "engine/data/CheckedStream.h"
#include "engine/data/IOStream.h"
#include "engine/data/SavedFields.h"
#include "game/foundation/GameText.h"
#include "game/inventory/Inventory.h"
#include "game/inventory/PlayerInventoryCtrl.h"
#include "game/player/Player.h"

namespace GAME {

HotSlotOptionScroll::HotSlotOptionScroll(const HotSlotOption* source) {
    DeepCopy(source);
    // A null source or another kind of option leaves the name, pictures and text empty, though
    // DeepCopy has taken over the type of a source that isn't null.
    const auto* scroll = dynamic_cast<const HotSlotOptionScroll*>(source);
    if (!scroll) return;
    m_scrollName = scroll->m_scrollName;
    SetInfo(scroll->m_bitmapUpName, scroll->m_bitmapDownName, scroll->m_defaultText);
}

void HotSlotOptionScroll::SetInfo(const std::string& bitmapUp, const std::string& bitmapDown,
                                  const std::wstring& text) {
    m_bitmapUpName = bitmapUp;
    m_bitmapDownName = bitmapDown;
    m_defaultText = text;
}

bool HotSlotOptionScroll::HasSameContent(const HotSlotOption& other) const {
    const auto* scroll = dynamic_cast<const HotSlotOptionScroll*>(&other);
    // Only the name counts: two options with different pictures or texts are still equal.
    return scroll && scroll->m_scrollName == m_scrollName;
}

// Stricter than for potions. When the last scroll is gone, or the status is NotReady or
// Unavailable, the option is invalid; a running cooldown doesn't matter.
HotSlotOption::ValidationResult HotSlotOptionScroll::Validate() const {
    const HotSlotOptionStatus status = GetStatus();
    const bool isUsable = status == HotSlotOptionStatus::Ready || status == HotSlotOptionStatus::CoolingDown;
    return isUsable ? ValidationResult::Valid : ValidationResult::Invalid;
}

void HotSlotOptionScroll::Activate(bool, bool, bool& needsTarget, bool& activated) {
    PlayerInventoryCtrl* bags = GetInventoryCtrl();
    needsTarget = false;
    // The order matters: a controller implies a player, so GetPlayer may be dereferenced after the
    // first test. A failed use gives no warning here.
    activated = bags && GetPlayer()->IsAlive() && bags->UsePotionOfType(m_scrollName);
}

// --- What the interface shows ----------------------------------------------------------------------------------------

// A scroll on the cursor is in no bag, but is still carried.
HotSlotOptionStatus HotSlotOptionScroll::GetStatus() const {
    const PlayerInventoryCtrl* bags = GetInventoryCtrl();
    if (!bags) return HotSlotOptionStatus::Unavailable;
    // The count is tried first, and the inventory is searched by name only when it finds nothing.
    if (GetNumberAvailable() <= 0 && !GetPlayer()->GetInventory().IsItemInInventory(m_scrollName))
        return HotSlotOptionStatus::NoneCarried;
    if (!bags->IsOneShotReady(m_scrollName)) return HotSlotOptionStatus::NotReady;
    return GetCooldownCompletion() > 0 ? HotSlotOptionStatus::CoolingDown : HotSlotOptionStatus::Ready;
}

float HotSlotOptionScroll::GetCooldownCompletion() const {
    const PlayerInventoryCtrl* bags = GetInventoryCtrl();
    if (!bags) return 1;
    // A scroll in the shared group takes its times from the Scroll slot type, so using one such
    // scroll shows on the slots of the others. The rest are timed by their own name. Both values
    // must come from the same source, or the share would be meaningless.
    if (bags->UsesSharedCooldown(m_scrollName))
        return GetShareElapsed(bags->GetCurrentCooldown(SLOT_TYPE::Scroll), bags->GetTotalCooldown(SLOT_TYPE::Scroll));
    return GetShareElapsed(bags->GetCurrentCooldown(m_scrollName), bags->GetTotalCooldown(m_scrollName));
}

int HotSlotOptionScroll::GetNumberAvailable() const {
    const PlayerInventoryCtrl* bags = GetInventoryCtrl();
    return bags ? bags->GetTotalPotions(m_scrollName) : 0;
}

void HotSlotOptionScroll::GetRolloverText(std::vector<GameTextLine>& lines) const {
    const PlayerInventoryCtrl* bags = GetInventoryCtrl();
    // The saved text stands in when there is no controller or it has no text for this scroll.
    if (!bags || !bags->GetPotionTextOfType(m_scrollName, lines))
        lines.emplace_back(GameTextClass::ItemNameScroll, m_defaultText);
}

// --- Saves -----------------------------------------------------------------------------------------------------------

void HotSlotOptionScroll::StreamProperties(IOStream* stream) {
    // The base writes the type only when saving, while the four fields below go through the same
    // calls in both directions.
    HotSlotOption::StreamProperties(stream);
    stream->Stream("scrollName", m_scrollName);
    stream->Stream("bitmapUpName", m_bitmapUpName);
    stream->Stream("bitmapDownName", m_bitmapDownName);
    stream->Stream("defaultText", m_defaultText);
}

void HotSlotOptionScroll::ReadProperties(CheckedReader& reader) {
    // Doesn't read the type that WriteProperties puts first, since the caller has consumed it to
    // create this option. The four fields must keep the same order in both functions.
    LoadFrom(reader)(m_scrollName, m_bitmapUpName, m_bitmapDownName, m_defaultText);
}

void HotSlotOptionScroll::WriteProperties(CheckedWriter& writer) const {
    HotSlotOption::WriteProperties(writer);
    SaveTo(writer)(m_scrollName, m_bitmapUpName, m_bitmapDownName, m_defaultText);
}

}  // namespace GAME
