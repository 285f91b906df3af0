/*
 * Puts an enchantment on a piece of equipment and writes its tooltips. UseOn repeats the test of
 * CanBeUsedOn, takes one item off the stack and hands that object to the equipment. A loose
 * enchantment shows its name, rarity, bonuses, requirements and directions, while one shown on its
 * equipment lists just its attributes, racial bonus and pet bonus.
 */
#include "game/items/ItemEnchantment.h"

#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "game/attributes/RacialBonus.h"
#include "game/core/GameTypes.h"
#include "game/foundation/GameText.h"
#include "game/inventory/cursors/CursorHandlerItemOnItem.h"
#include "game/items/equipment/ItemEquipment.h"
#include "game/player/PetBonus.h"

namespace GAME {

REGISTER_CLASS(ItemEnchantment, Item)

void ItemEnchantment::Load(const LoadTable& record) {
    SocketedItem::Load(record);
    SetItemClassification(ItemClassification::Enchantment);
    m_useSound.SetRecord(record.GetString("useSound"));
}

// isEquipment is set even when the answer is false, so a caller can tell a wrong kind of target
// from equipment that is refused. An enchantment that already sits in another item is refused too.
bool ItemEnchantment::CanBeUsedOn(Entity* target, bool, bool& isEquipment) const {
    isEquipment = DynamicCast<ItemEquipment>(target) != nullptr;
    return isEquipment && GetParentItem() == 0 && ItemUseFilter(target);
}

bool ItemEnchantment::UseOn(Entity* target, bool playSound, bool& consumed) {
    bool isEquipment = false;
    consumed = false;
    if (!CanBeUsedOn(target, false, isEquipment)) return false;
    auto* one = static_cast<ItemEnchantment*>(TakeOneOfStack());
    // Nothing has been given to the equipment yet, so this failure leaves the target as it was and
    // consumed false.
    if (!one) return false;
    static_cast<ItemEquipment*>(target)->AddEnchantment(one);
    consumed = one == this;
    if (playSound) m_useSound.Play();
    return false;
}

std::unique_ptr<CursorHandler> ItemEnchantment::CreateSecondaryCursorHandler(const Character* character) {
    return AreRequirementsMet(character) ? std::make_unique<CursorHandlerEnchant>() : nullptr;
}

// The caller's factor is dropped: a call with 0.5 adds the same damage as one with 1.
void ItemEnchantment::GetOffensiveDamageAttributes(CombatAttributeAccumulator& sum, float) const {
    SocketedItem::GetOffensiveDamageAttributes(sum, 1);
}

// --- Texts -----------------------------------------------------------------------------------------------------------

void ItemEnchantment::GetUIDisplayText(const Character* character, std::vector<GameTextLine>& lines) {
    AppendNameAndText(GameTextClass::ItemRelicDescription, lines);
    AppendSoulbound(lines);
    lines.emplace_back(GameTextClass::ItemRelicNumber,
                       LocalizationManager::Instance().Localize("SimpleStringsFormat", GetRarityTag(), kNameTag));
    AppendBlankGameTextLine(lines);
    // In the crafting display the bonuses and requirements are left out, but the directions still
    // follow.
    if (!GetCraftingDisplay()) {
        AppendBonusText(GameTextClass::ItemRelicBonus, lines, false);
        AppendBlankGameTextLine(lines);
        GetUIRequirementText(character, lines);
    }
    AppendDirections(AreRequirementsMet(character) ? kUsableTag : kUnusableTag, lines);
}

// notAvailable changes the style of the lines, not which lines are written.
void ItemEnchantment::GetBoundUIDisplayText(const Character*, std::vector<GameTextLine>& lines, bool notAvailable) {
    const GameTextClass style =
        notAvailable ? GameTextClass::ItemEnchantmentStatsNotAvailable : GameTextClass::ItemEnchantmentStats;
    GetAttributes().GetUIDisplayText(GetLevel(), style, lines, /*strip=*/true, /*changesOnly=*/false);
    if (GetRacialBonus()) GetRacialBonus()->CreateNextText(0, GetLevel(), style, lines);
    if (GetPetBonus()) GetPetBonus()->GetUIDisplayText(style, lines, 1, /*strip=*/true, /*append=*/false);
}

}  // namespace GAME
