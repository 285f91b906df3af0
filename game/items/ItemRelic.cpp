/*
 * Handles relics that are gathered in pieces, with the number of pieces kept as the relic level.
 * UseRelicOn asks CanRelicBeUsedOn, then either adds pieces to an unfinished relic through
 * AddPiecesTo or puts one relic into equipment that has none. Much depends on completion: a
 * complete relic can stack, has its skills loaded and gives them to its wearer. A change that
 * completes a relic must therefore be followed by LoadSkillAugment, as in InitializeItem and
 * AddToRelicLevel.
 */
#include "game/items/ItemRelic.h"

#include <algorithm>
#include <utility>

#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/core/GameTypes.h"
#include "game/foundation/GameText.h"
#include "game/foundation/RecordNumbers.h"
#include "game/inventory/cursors/CursorHandlerItemOnItem.h"
#include "game/items/equipment/EquipmentStats.h"
#include "game/items/equipment/ItemEquipment.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

REGISTER_CLASS(ItemRelic, Item)
REGISTER_CLASS(ItemCharm, ItemRelic)

constinit const ItemRelic::Tags ItemRelic::kComponent{
    .incomplete = "tagComponentIncomplete",
    .complete = "tagComponentComplete",
    .number = "tagComponentNumber",
    .help = "tagComponentHelp",
    .hint = "tagCraftingItemType01",
};
constinit const ItemRelic::Tags ItemCharm::kSupplies{
    .incomplete = "tagSuppliesIncomplete",
    .complete = "tagSuppliesComplete",
    .number = "tagSuppliesNumber",
    .help = "tagSuppliesHelp",
    .hint = "tagCraftingItemType02",
};

void ItemRelic::Load(const LoadTable& record) {
    SocketedItem::Load(record);
    SetItemClassification(ItemClassification::Relic);
    m_completionLevel = ReadUnsigned(record, "completedRelicLevel");
    m_relicToRelicSound.SetRecord(record.GetString("relicToRelicSound"));
    m_relicToItemSound.SetRecord(record.GetString("relicToItemSound"));
    m_completeSound.SetRecord(record.GetString("relicCompleteSound"));
}

void ItemRelic::InitializeItem() {
    SocketedItem::InitializeItem();
    // Level 0 would count as used up in UseRelicOn. The level is set before completion is tested,
    // so a relic that needs a single piece gets its skills at once.
    if (GetRelicLevel() == 0) SetRelicLevel(1);  // a fresh piece has no level in its replica info
    if (IsComplete()) LoadSkillAugment();
}

void ItemRelic::OnDestroy() {
    m_skillAugment.Clear();
    SocketedItem::OnDestroy();
}

void ItemRelic::LoadSkillAugment() {
    // Clearing first lets this run again without keeping the skills of the previous load.
    m_skillAugment.Clear();
    m_skillAugment.Load(ObjectManager::GetLoadTable(GetObjectName()), this);
    m_skillAugment.CreateItemSkills();
}

// An unfinished relic refuses to stack, and overflow is then left as it was.
bool ItemRelic::IncrementStack(unsigned count, unsigned& overflow) {
    return IsComplete() && Item::IncrementStack(count, overflow);
}

bool ItemRelic::DecrementStack(unsigned count) { return IsComplete() && Item::DecrementStack(count); }

// --- Using it on another item ----------------------------------------------------------------------------------------

unsigned ItemRelic::AddToRelicLevel(unsigned pieces, bool playSound) {
    if (IsComplete()) return 0;
    // The test above keeps this unsigned subtraction from wrapping around. With 3 pieces needed, 2
    // present and 2 offered, 1 is added and 1 is returned as left over.
    const unsigned added = std::min(pieces, m_completionLevel - GetRelicLevel());
    SetRelicLevel(GetRelicLevel() + added);
    if (IsComplete()) LoadSkillAugment();
    if (playSound) (IsComplete() ? m_completeSound : m_relicToRelicSound).Play();
    return pieces - added;
}

// The two must share a record, and the other one must still lack pieces. Whether this relic is
// complete doesn't matter here.
bool ItemRelic::TestCompatibility(const ItemRelic* other) const {
    return other->GetObjectName() == GetObjectName() && !other->IsComplete();
}

// An unfinished relic can be added to a loose one, while a complete relic needs equipment as its
// target. Equipment that holds a relic accepts just the missing pieces of that relic. The use
// filter is asked for an empty slot alone, and intoEmptySlot is true even if the filter then
// refuses.
bool ItemRelic::CanRelicBeUsedOn(Entity* target, bool allowEquipment, bool, bool& intoEmptySlot) const {
    intoEmptySlot = false;
    if (target == this || GetParentItem() != 0) return false;
    const ItemRelic* relic = DynamicCast<ItemRelic>(target);
    if (relic && !IsComplete()) return TestCompatibility(relic);
    const ItemEquipment* equipment = DynamicCast<ItemEquipment>(target);
    if (!equipment || !allowEquipment) return false;
    if (const ItemRelic* held = equipment->GetRelic()) return TestCompatibility(held);
    intoEmptySlot = true;
    return ItemUseFilter(target);
}

bool ItemRelic::UseRelicOn(Entity* target, bool playSound, bool& consumed, Character* user, unsigned splitItemId) {
    bool intoEmptySlot = false;
    consumed = false;
    if (CanRelicBeUsedOn(target, /*allowEquipment=*/true, /*ignored=*/false, intoEmptySlot)) {
        auto* equipment = DynamicCast<ItemEquipment>(target);
        bool isUsed = false;
        if (!intoEmptySlot) {
            // This can't be null: without an empty slot the test succeeds just when it has found
            // an unfinished relic, either in the equipment or as the target itself.
            ItemRelic* unfinished = equipment ? equipment->GetRelic() : DynamicCast<ItemRelic>(target);
            isUsed = AddPiecesTo(*unfinished, user, splitItemId, playSound);
        } else if (auto* one = static_cast<ItemRelic*>(TakeOneOfStack())) {
            equipment->AddRelic(one);
            isUsed = true;
            // A relic that moves into the equipment as this very object is consumed but not used
            // up, so the result stays false: the object lives on in its new place.
            consumed = one == this;
        }
        // This comes on top of the sound that AddToRelicLevel plays when pieces go into a relic
        // held by equipment.
        if (isUsed && equipment && playSound) m_relicToItemSound.Play();
    }
    const bool isUsedUp = GetRelicLevel() == 0;
    consumed = consumed || isUsedUp;
    return isUsedUp;
}

// A complete relic swaps seeds with the unfinished one, so in effect it takes that one's place and the old pieces come
// back.
bool ItemRelic::AddPiecesTo(ItemRelic& unfinished, Character* user, unsigned splitItemId, bool playSound) {
    const unsigned pieces = GetRelicLevel();
    // Must be worked out before the unfinished relic gains its pieces. If 3 are needed, a complete
    // relic used on one with 2 gives 1 and has 2 left, which is the old level of the other.
    const unsigned left = pieces - std::min(pieces, m_completionLevel - unfinished.GetRelicLevel());
    const bool isStack = GetStackSize() > 1;
    Item* rest = nullptr;
    // A stack gives up one whole relic, so what is left of that one needs an item of its own. It
    // is created before anything is changed, because it can fail or have no user to go to, and
    // then both relics must stay as they are.
    if (isStack && left > 0) {
        ItemReplicaInfo info = GetRecord();
        info.itemId = splitItemId;
        info.stackSize = 1;
        info.var1 = left;
        // The leftover stands for the old pieces, so it takes their seed, read here before the
        // swap.
        if (IsComplete()) info.seed = unfinished.GetRecord().seed;
        rest = user ? CreateItem(info) : nullptr;
        if (!rest) return false;
    }

    // The swap has to precede SetRelicLevel below, after which a single relic with pieces left no
    // longer counts as complete.
    if (IsComplete()) std::swap(ChangeRecord().seed, unfinished.ChangeRecord().seed);
    unfinished.AddToRelicLevel(pieces, playSound);
    // A relic inside equipment has changed its level and perhaps its seed, so the replica info of
    // the item that holds it is brought up to date. A loose relic has no holder.
    if (auto* holder = ObjectManager::GetObject<Item>(unfinished.GetParentItem())) holder->UpdateReplicaInfo();
    if (isStack) {
        Item::DecrementStack(1);
    } else {
        // A single relic becomes the leftover itself. At 0 nothing remains, and UseRelicOn reports
        // it as used up.
        SetRelicLevel(left);
    }
    if (rest) user->GiveItemToCharacter(rest, /*quiet=*/false);
    return true;
}

// The cursor is also given to a character who doesn't meet the requirements; the handler is told
// so instead.
std::unique_ptr<CursorHandler> ItemRelic::CreateSecondaryCursorHandler(const Character* character) {
    return std::make_unique<CursorHandlerRelicCombine>(AreRequirementsMet(character));
}

// --- On the wearer ---------------------------------------------------------------------------------------------------

void ItemRelic::InstallOnCharacter(Character& character) {
    // Remembers what was really installed, so that RemoveFromCharacter undoes exactly that even if
    // completion has changed in between.
    m_areSkillsInstalled = IsComplete();
    if (m_areSkillsInstalled) {
        m_skillAugment.Install(character, kItemLevel);
        m_skillAugment.AddItemSkills(character, GetObjectId(), kItemLevel, true);
    }
    SocketedItem::InstallOnCharacter(character);
}

void ItemRelic::RemoveFromCharacter(Character& character) {
    // Clearing the flag here keeps a second call from removing the skills twice. They are found by
    // the object id under which they were added.
    if (std::exchange(m_areSkillsInstalled, false)) {
        m_skillAugment.Remove(character, kItemLevel);
        character.GetSkillManager().RemoveItemSkills(GetObjectId());
    }
    SocketedItem::RemoveFromCharacter(character);
}

void ItemRelic::GetConversionAttributes(ConversionAttributeAccumulator& sum) const {
    GetAttributes().GetConversionAttributes(sum, GetLevel());
}

// --- Texts and bitmaps -----------------------------------------------------------------------------------------------

GraphicsTexture* ItemRelic::GetBitmap() const { return GetRecordTexture(IsComplete() ? "relicBitmap" : "shardBitmap"); }

GraphicsTexture* ItemRelic::GetRelicOverlayBitmap(bool small) {
    // The bitmap is kept until the relic passes between unfinished and complete, as the two states
    // use different ones.
    if (!m_overlay || m_isOverlayComplete != IsComplete()) ReloadOverlayBitmap(small);
    return m_overlay;
}

void ItemRelic::ReloadOverlayBitmap(bool) {
    m_isOverlayComplete = IsComplete();
    const char* key = m_isOverlayComplete ? "itemOverlayBitmap" : "itemOverlayBitmapPartial";
    // A record without an overlay for this state falls back to the ordinary bitmap.
    m_overlay = GetRecordText(key).empty() ? GetBitmap() : GetRecordTexture(key);
}

// A complete relic shows no count. An unfinished one with 2 of 3 pieces passes 2 and 3 to the
// text, and a rarity, if there is one, goes in front.
std::wstring ItemRelic::GetNumberText() const {
    const LocalizationManager& texts = LocalizationManager::Instance();
    const std::string rarity = GetRarityTag();
    if (IsComplete() && rarity.empty()) return texts.Localize("SimpleStringFormat", m_tags.complete);
    if (IsComplete()) return texts.Localize("SimpleStringsFormat", rarity, m_tags.complete);
    if (rarity.empty()) return texts.Localize(m_tags.number, m_tags.incomplete, GetRelicLevel(), m_completionLevel);
    return texts.Localize("tagComponentNumberRare", rarity, m_tags.incomplete, GetRelicLevel(), m_completionLevel);
}

void ItemRelic::AppendSkillText(GameTextClass augments, GameTextClass skills, std::vector<GameTextLine>& lines) const {
    m_skillAugment.GetAugmentText(augments, lines, kItemLevel, /*strip=*/false, /*changesOnly=*/false);
    m_skillAugment.GetItemSkillText(skills, lines, kItemLevel, false);
}

void ItemRelic::GetUIDisplayText(const Character* character, std::vector<GameTextLine>& lines) {
    AppendNameAndText(GameTextClass::ItemRelicDescription, lines);
    lines.emplace_back(GameTextClass::ItemRelicNumber, GetNumberText());
    AppendBlankGameTextLine(lines);
    if (!GetCraftingDisplay()) {
        AppendBonusText(GameTextClass::ItemRelicBonus, lines, false);
        // Skills are loaded on completion, so an unfinished relic has none to list.
        if (IsComplete()) AppendSkillText(GameTextClass::ItemRelicBonus, GameTextClass::ItemSetBonuses, lines);
        AppendBlankGameTextLine(lines);
        GetUIRequirementText(character, lines);
    }
    // Unmet requirements give an unfinished relic the text about combining, and a complete one the
    // error.
    AppendDirections(AreRequirementsMet(character) ? m_tags.help
                     : IsComplete()                ? "tagComponentError"
                                                   : "tagComponentCombine",
                     lines);
}

void ItemRelic::GetBoundUIDisplayText(const Character*, std::vector<GameTextLine>& lines, bool grayed) {
    const GameTextClass bonus = grayed ? GameTextClass::GrayStats2 : GameTextClass::ItemRelicBonus;
    GetUIGameDescription(lines);
    // Restyles the line that the call above has just added, so the list must not be empty here.
    lines.back().style = grayed ? GameTextClass::ItemRelicNameDisabled : GameTextClass::ItemRelicName;
    lines.emplace_back(grayed ? GameTextClass::GrayStats1 : GameTextClass::ItemRelicNumber, GetNumberText());
    AppendBlankGameTextLine(lines);
    AppendBonusText(bonus, lines, grayed);
    // Leaves before the blank line, which would otherwise end the text of an unfinished relic with
    // nothing below it.
    if (!IsComplete()) return;
    AppendBlankGameTextLine(lines);
    AppendSkillText(bonus, grayed ? GameTextClass::GrayStats3 : GameTextClass::ItemSetBonuses, lines);
}

}  // namespace GAME
