// The tooltip of equipment, with how a weapon compares to what is worn.

#include <cmath>

#include "engine/core/Engine.h"
#include "engine/data/LocalizationManager.h"
#include "engine/input/InputState.h"
#include "game/attributes/RacialBonus.h"
#include "game/core/GameEngine.h"
#include "game/foundation/GameText.h"
#include "game/inventory/EquipmentTypes.h"
#include "game/items/ItemEnchantment.h"
#include "game/items/ItemRelic.h"
#include "game/items/ItemTransmuter.h"
#include "game/items/equipment/EquipmentStats.h"
#include "game/items/equipment/ItemEquipment.h"
#include "game/items/equipment/ItemSet.h"
#include "game/items/equipment/Weapon.h"
#include "game/player/PetBonus.h"
#include "game/player/Player.h"

namespace GAME {

// The order of the calls is the order of the lines on screen. Optional parts add their own blank
// line first, so a part left out leaves no gap.
void ItemEquipment::GetUIDisplayText(const Character* character, std::vector<GameTextLine>& lines) {
    Item::GetUIDisplayText(character, lines);
    // A transmuter brings its own text; other transmutes share a general one.
    if (const Item* transmute = GetTransmute()) {
        const auto* transmuter = DynamicCast<ItemTransmuter>(transmute);
        lines.emplace_back(GameTextClass::ItemBaseStats,
                           LocalizationManager::Instance().LocalizeWithoutParams(
                               transmuter ? transmuter->GetTransmuteTag() : std::string("tagTransmuted")));
    }
    // Done before the attribute text, because the damage lines read their numbers from
    // m_comparison.
    if (!m_equippedItems.empty() && DynamicCast<Weapon>(this)) CompareDPS(character);
    CreateUIAttributeText(lines);
    if (IsCraftedRandom())
        lines.emplace_back(GameTextClass::ItemBonuses, LocalizationManager::Instance().Localize("tagCraftingRandom"),
                           true);
    m_skillAugment.GetAugmentText(GameTextClass::ItemBonuses, lines, kItemLevel, /*strip=*/false,
                                  /*changesOnly=*/false);
    GetUIDisplayText_PetBonus(lines);
    m_skillAugment.GetItemSkillText(GameTextClass::ItemBonuses, lines, kItemLevel, false);

    if (const ItemSet* set = GetItemSet()) {
        AppendBlankGameTextLine(lines);
        // Without a character no pieces count as owned, so the set is still listed but with
        // nothing fulfilled.
        set->GetUIDisplayText(character ? character->GetItemsInSet(m_itemSetName) : std::vector<std::string>(), lines);
    }
    // While the player compares without relics and enchantments, their texts are grayed to show
    // that they don't count.
    const bool isGrayed = IsComparedBare();
    if (ItemRelic* relic = GetRelic()) {
        AppendBlankGameTextLine(lines);
        relic->GetBoundUIDisplayText(character, lines, isGrayed);
    }
    if (ItemEnchantment* enchantment = GetEnchantment()) {
        AppendBlankGameTextLine(lines);
        enchantment->GetBoundUIDisplayText(character, lines, isGrayed);
    }
    // The crafting display leaves the requirements out.
    if (!GetCraftingDisplay()) {
        AppendBlankGameTextLine(lines);
        GetUIRequirementText(character, lines);
    }
    if (ShowsHideTooltip()) {
        AppendBlankGameTextLine(lines);
        lines.emplace_back(GameTextClass::ItemDirections, LocalizationManager::Instance().Localize("tagHideTooltip"));
    }
}

std::wstring ItemEquipment::GetNameWithAffixes() const {
    // The localized format receives the tags in the order prefix, quality, style, name, suffix.
    return LocalizationManager::Instance().Localize("tagItemNameOrder", GetPrefixTag(), GetQualityTag(), GetStyleTag(),
                                                    GetNameTag(), GetSuffixTag());
}

static std::string GetRarityTag(const ItemEquipment& item) {
    // Without a game engine the rarity is left empty, so the text can still be built.
    return gGameEngine ? gGameEngine->GetItemClassificationName(item.GetItemClassification()) : "";
}

void ItemEquipment::AppendKindText(std::vector<GameTextLine>& lines, const std::string& typeTag) const {
    // An item without an enchantment passes an empty first tag, so the format still gets its three
    // parts.
    lines.emplace_back(GameTextClass::ArtifactClass,
                       LocalizationManager::Instance().Localize(
                           "TripleStringFormat", HasEnchantment() ? "tagEnchanted" : "", GetRarityTag(*this), typeTag));
}

// The same with the class before the type, which takes a format with four parts.
void ItemEquipment::AppendKindText(std::vector<GameTextLine>& lines, const std::string& classTag,
                                   const std::string& typeTag) const {
    lines.emplace_back(GameTextClass::ArtifactClass, LocalizationManager::Instance().Localize(
                                                         "QuadStringFormat", HasEnchantment() ? "tagEnchanted" : "",
                                                         GetRarityTag(*this), classTag, typeTag));
}

void ItemEquipment::GetUIDisplayText_RacialBonus(std::vector<GameTextLine>& lines) const {
    for (const auto& bonus : m_racialBonuses) bonus->CreateText(kItemLevel, GameTextClass::ItemBonuses, lines);
}

void ItemEquipment::GetUIDisplayText_PetBonus(std::vector<GameTextLine>& lines) const {
    for (const auto& bonus : m_shownPetBonuses)
        bonus->GetUIDisplayText(GameTextClass::PetBonus, lines, kItemLevel, /*strip=*/false, /*append=*/false);
}

// --- Comparison with the equipped weapons ----------------------------------------------------------------------------

void ItemEquipment::SetEquippedItems(const std::vector<unsigned>& itemIds, const std::string& tag, bool flag) {
    // Only stores the input. CompareDPS notices a changed list by itself and computes the numbers
    // at the next tooltip.
    m_equippedItems = itemIds;
    m_comparisonTag = tag;
    m_comparisonFlag = flag;
}

// True while the player holds the key that leaves relics and enchantments out of the comparison.
bool ItemEquipment::IsComparedBare() const {
    const Weapon* weapon = DynamicCast<Weapon>(this);
    // Shields and offhands are never compared bare, even though they are weapons by class.
    if (!weapon || weapon->GetWeaponType() == Weapon_Type::Shield || weapon->GetWeaponType() == Weapon_Type::Offhand)
        return false;
    // The key alone isn't enough: there must be equipped items to compare with, or the flag from
    // SetEquippedItems.
    return gEngine->GetInputState()->IsControlKeyDown() && (m_comparisonFlag || !m_equippedItems.empty());
}

// The comparison computes two sets of attributes per hand, so it is cached while the tooltip stays open.
void ItemEquipment::CompareDPS(const Character* character) {
    // Computes once after the item gains focus and again when the equipped items change. Otherwise
    // the numbers in m_comparison are reused.
    if (!m_isFocused && m_equippedItems == m_comparedItems) return;
    m_isFocused = false;
    m_comparedItems = m_equippedItems;
    // Reset first, since CompareItems runs only for a player. Otherwise an off hand from an
    // earlier comparison would still be shown.
    m_comparison.hasOffHand = false;
    if (const Player* player = DynamicCast<Player>(character))
        player->CompareItems(GetObjectId(), m_comparison.mainHand, m_comparison.mainHandBare, m_comparison.offHand,
                             m_comparison.offHandBare, m_comparison.hasOffHand);
}

// Needs equipped items and a tag. An item shown under tagItemCompareEquipped gets no difference
// lines.
bool ItemEquipment::IsCompared() const {
    return !m_comparisonTag.empty() && m_comparisonTag != "tagItemCompareEquipped" && !m_equippedItems.empty();
}

void ItemEquipment::AppendDPS(std::vector<GameTextLine>& lines, const char* tag, float difference) const {
    // Rounded before the sign is chosen, so color and number agree. 12.6 gives 13 with a green
    // plus, -3.2 gives -3 in red with its own minus, and -0.3 gives 0 with a plain plus.
    const double rounded = std::floor(difference + 0.5f);
    const std::wstring sign = rounded > 0 ? L"^g+" : rounded < 0 ? L"^r" : L"+";
    lines.emplace_back(GameTextClass::ItemBaseStats, sign + LocalizationManager::Instance().Localize(tag, rounded));
}

void ItemEquipment::GetUIDisplayText_DPS(std::vector<GameTextLine>& lines, bool second) const {
    constexpr unsigned kTutorialPage = 48;
    if (!IsCompared()) return;
    // Reached only if a comparison is shown, so the tutorial page unlocks the first time the
    // player sees one.
    if (gGameEngine) gGameEngine->UnlockTutorialPage(kTutorialPage, true);
    // The second line shows the bare numbers, without relics and enchantments.
    AppendDPS(lines, "DamagePerSecond", second ? m_comparison.mainHandBare : m_comparison.mainHand);
}

void ItemEquipment::GetUIDisplayText_OffhandDPS(std::vector<GameTextLine>& lines, bool second) const {
    // Hand types are bit flags, so one test below covers all three.
    constexpr EquipmentHandTypes kTwoHanded =
        EquipmentHandTypes::Ranged2h | EquipmentHandTypes::Staff | EquipmentHandTypes::Melee2h;
    if (!m_comparison.hasOffHand || !IsCompared()) return;
    // A two-handed weapon gets no line for the off hand, even if the comparison has a number for
    // it.
    if ((GetRightHandType() & kTwoHanded) != EquipmentHandTypes::None) return;
    AppendDPS(lines, "DamagePerSecondOffHand", second ? m_comparison.offHandBare : m_comparison.offHand);
}

}  // namespace GAME
