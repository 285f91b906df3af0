/*
 * Reads one ingredient slot of a formula, counts what a character holds of it, and prepares an
 * item to display. The listed records are alternatives: counts add up over all of them, while the
 * display uses the first. The display is built once and kept until Clear, which Load also calls.
 */
#include "game/items/artifacts/FormulaReagent.h"

#include <algorithm>

#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/items/ItemRelic.h"

namespace GAME {

namespace {

int CountHeld(const Character& character, const std::string& record) {
    // The call needs a list to fill with ids; only the count is used here.
    std::vector<unsigned> ids;
    return character.GetItemCountInStashes(record, {}, {}, ids, /*onlyComplete=*/true, /*ignoreAffixes=*/true);
}

}  // namespace

// The keys are "reagentBaseQuantity" and "reagentBaseBaseName", then "reagent1Quantity", "reagent1BaseName" and so on.
void FormulaReagent::Load(const LoadTable& formula, unsigned slot) {
    // Destroys the display item of the earlier formula, so a reagent can be loaded again.
    Clear();
    const std::string key = "reagent" + (slot == kBaseSlot ? "Base" : std::to_string(slot));
    m_quantity = std::max(0, formula.GetInt(key + "Quantity"));
    // Only the base slot can ask for more than one: a quantity of 3 stays 3 there and becomes 1 in
    // a numbered slot. Negative values have already become 0.
    if (slot != kBaseSlot) m_quantity = std::min(m_quantity, 1);
    // A slot that asks for nothing keeps no records, so its count is 0.
    if (m_quantity > 0) formula.GetStringArray(key + "BaseName", m_records);
    if (HasRecords()) ObjectManager::CacheEx(m_records.front());
}

void FormulaReagent::Clear() {
    // Must come before the reset, which forgets the item's id.
    ObjectManager::DestroyObject(GetDisplayItemId());
    *this = {};
}

int FormulaReagent::Count(const Character& character) const {
    int count = 0;
    for (const std::string& record : m_records) count += CountHeld(character, record);
    return count;
}

void FormulaReagent::FindHeldRecord(const Character& character, std::string& out) const {
    const auto held =
        std::ranges::find_if(m_records, [&](const std::string& record) { return CountHeld(character, record) > 0; });
    // The earliest record in the list wins if several are held.
    if (held != m_records.end()) out = *held;
}

const FormulaReagent::Display& FormulaReagent::GetDisplay() {
    if (m_display) return *m_display;
    // Stored before the item is created, so a failure is remembered too and not tried again at
    // each call.
    Display& display = m_display.emplace(Display{});
    Item* item = HasRecords() ? ObjectManager::CreateObjectFromFile<Item>(m_records.front()) : nullptr;
    if (!item) {
        display.name = kNoName;
        display.bitmapName = " ";
        return display;
    }

    item->SuppressTextDirections(true);
    item->SetCraftingDisplay(true);
    if (auto* relic = DynamicCast<ItemRelic>(item)) relic->MakeComplete();
    // Records exist only if the quantity was above 0, so this can lower it but never raise it.
    // Quest items keep their full quantity.
    if (item->GetItemType() != Item_Type::QuestItem) m_quantity = 1;

    display.itemId = item->GetObjectId();
    display.name = item->GetGameDescription(/*noColour=*/true, /*highlight=*/false);
    display.hintName =
        display.name + LocalizationManager::Instance().Localize("SimpleStringFormat", item->GetHintTag());
    item->GetBitmapName(display.bitmapName);
    return display;
}

}  // namespace GAME
