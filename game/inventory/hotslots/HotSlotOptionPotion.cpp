/*
 * Implements the hot slot for a kind of potion, which stores nothing beyond its type. Names and
 * pictures come from two buttons shared by all options, while counts, cooldowns and drinking go
 * through the inventory controller. Without a controller the slot shows as unavailable and does
 * nothing.
 */
#include "game/inventory/hotslots/HotSlotOptionPotion.h"

#include "game/foundation/GameText.h"
#include "game/inventory/PlayerInventoryCtrl.h"
#include "game/player/Player.h"

namespace GAME {

namespace {

struct PotionButton {
    std::string bitmapUpName, bitmapDownName;
    std::wstring displayName;
};

// Any type other than HealthPotion, even Unknown, gets the mana button.
PotionButton& GetPotionButton(SLOT_TYPE type) {
    static PotionButton s_health, s_mana;
    return type == SLOT_TYPE::HealthPotion ? s_health : s_mana;
}

}  // namespace

void HotSlotOptionPotion::SetDefaultPotionData(SLOT_TYPE type, const std::string& bitmapUp,
                                               const std::string& bitmapDown, const std::wstring& displayName) {
    // Options look their button up at each call, so existing ones change as well. Pointers
    // obtained earlier from the bitmap getters may no longer be valid.
    GetPotionButton(type) = {bitmapUp, bitmapDown, displayName};
}

HotSlotOption::ValidationResult HotSlotOptionPotion::Validate() const {
    // A potion slot stays valid when no potion is left. Unknown results from copying a null
    // source.
    return GetType() == SLOT_TYPE::Unknown ? ValidationResult::Invalid : ValidationResult::Valid;
}

void HotSlotOptionPotion::Activate(bool, bool, bool& needsTarget, bool& activated) {
    constexpr float kLeastFill = 0.8f, kMostFill = 1.2f;  // of the maximum, after drinking
    // Set first, so that the early return leaves both outputs defined. Potions don't ask for a
    // target.
    needsTarget = activated = false;
    PlayerInventoryCtrl* bags = GetInventoryCtrl();
    // A controller implies a player, so GetPlayer needs no test of its own.
    if (!bags || !GetPlayer()->IsAlive()) return;
    // For a maximum of 1000, the two limits stand for 800 and 1200.
    activated = bags->UsePotionOfType(GetType(), kLeastFill, kMostFill);
    if (!activated) bags->WarnOfMissingPotion(GetType());
}

HotSlotOptionStatus HotSlotOptionPotion::GetStatus() const {
    // Has to come first: without a controller the count below would be 0 and pass for NoneCarried.
    if (!GetController()) return HotSlotOptionStatus::Unavailable;
    if (GetNumberAvailable() == 0) return HotSlotOptionStatus::NoneCarried;
    return GetCooldownCompletion() > 0 ? HotSlotOptionStatus::CoolingDown : HotSlotOptionStatus::Ready;
}

float HotSlotOptionPotion::GetCooldownCompletion() const {
    const PlayerInventoryCtrl* bags = GetInventoryCtrl();
    // A total of 0 gives 0, which GetStatus reads as ready.
    return bags ? GetShareElapsed(bags->GetCurrentCooldown(GetType()), bags->GetTotalCooldown(GetType())) : 1;
}

int HotSlotOptionPotion::GetNumberAvailable() const {
    const PlayerInventoryCtrl* bags = GetInventoryCtrl();
    return bags ? bags->GetTotalPotions(GetType()) : 0;
}

const char* HotSlotOptionPotion::GetBitmapNameUp() const { return GetPotionButton(GetType()).bitmapUpName.c_str(); }
const char* HotSlotOptionPotion::GetBitmapNameDown() const { return GetPotionButton(GetType()).bitmapDownName.c_str(); }

void HotSlotOptionPotion::GetRolloverText(std::vector<GameTextLine>& lines) const {
    lines.emplace_back(GameTextClass::ItemNamePotion, GetPotionButton(GetType()).displayName);
}

void HotSlotOptionPotion::GetDisplayName(std::wstring& out, bool) const {
    out = GetPotionButton(GetType()).displayName;
}

}  // namespace GAME
