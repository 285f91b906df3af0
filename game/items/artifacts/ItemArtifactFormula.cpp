/*
 * Reads a blueprint from its record, shows and prices it, and teaches it to the main player. The
 * result is represented by a preview item, which GetPreview creates on first need and then finds
 * by the id in m_previewId; the tooltip, the validity check and GetArtifactInfo all depend on it.
 * ListReagents merges slots that show the same name, and both the tooltip and GetMaximumCraftable
 * work from that list. For the price, GetCreationCost stores the player's level and the equation
 * reads it back through ResolveEquationVariable.
 */
#include "game/items/artifacts/ItemArtifactFormula.h"

#include <algorithm>
#include <limits>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "engine/graphics/Cue.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/core/GameEngine.h"
#include "game/foundation/GameText.h"
#include "game/foundation/RecordNumbers.h"
#include "game/inventory/Inventory.h"
#include "game/inventory/cursors/CursorHandlerItemUse.h"
#include "game/items/ItemRelic.h"
#include "game/items/artifacts/ItemArtifact.h"
#include "game/network/CraftingInfo.h"

namespace GAME {

REGISTER_CLASS(ItemArtifactFormula, Item)

ItemArtifactFormula::ItemArtifactFormula() { SetItemClassification(ItemClassification::ArtifactFormula); }

void ItemArtifactFormula::Load(const LoadTable& record) {
    PicturedItem::Load(record);
    SetItemClassification(ItemClassification::ArtifactFormula);
    SetBitmapName(record.GetString("artifactFormulaBitmapName"));
    m_artifactName = record.GetString("artifactName");
    m_previewName = record.GetString("forcedRandomArtifactName");
    m_completesRelic = record.GetBool("forcedRelicCompletion");
    if (!m_costEquation.Compile(record.GetString("artifactCreationCost").c_str())) {
        gEngine->Log(kLogFailure, "-=- Equation load failure : artifactCostEquation ");
        // A field that does not compile as an equation is read as a plain number, which
        // GetCreationCost returns while the equation is empty.
        m_costFallback = ReadUnsigned(record, "artifactCreationCost");
    }
    const int quantity = record.GetInt("artifactCreateQuantity");
    if (quantity < 0)
        gEngine->Log(kLogFailure, "%s asks for %d items: none is made.", GetObjectName().c_str(), quantity);
    // The outer max turns a negative quantity into 0: a record with -3 is logged above and makes
    // nothing.
    m_createQuantity = std::max(BoundCount(quantity, kCraftedItemLimit, GetObjectName()), 0);
    for (unsigned slot = 0; slot < kNumSlots; ++slot) m_reagents[slot].Load(record, slot);
}

void ItemArtifactFormula::InitialUpdate() {
    SetVisibility(!IsKnown());
    PicturedItem::InitialUpdate();
}

void ItemArtifactFormula::OnDestroy() {
    for (FormulaReagent& reagent : m_reagents) reagent.Clear();
    // Leaves 0 and not an empty optional, so a later GetPreview takes it that there is no preview
    // and does not create one during destruction. The value_or covers a preview that was never
    // made.
    ObjectManager::DestroyObject(std::exchange(m_previewId, 0).value_or(0));
    PicturedItem::OnDestroy();
}

// --- Learning --------------------------------------------------------------------------------------------------------

namespace {

// Returns a colour code to put before the name. AnnounceLearned asks for the name without colour,
// so this code decides how it looks.
const wchar_t* GetLearnedColour(ItemClassification classification) {
    switch (classification) {
        case ItemClassification::Magical:
            return L"^y";
        case ItemClassification::Rare:
            return L"^g";
        case ItemClassification::Epic:
            return L"^b";
        case ItemClassification::Legendary:
            return L"^p";
        case ItemClassification::Relic:
            return L"^o";
        case ItemClassification::Artifact:
            return L"^c";
        default:
            return L"^s";
    }
}

}  // namespace

// Compares by record name, so knowing one copy of a formula makes the others known too.
bool ItemArtifactFormula::IsKnown() const { return gGameEngine->IsItemInFormulas(GetObjectName()) != 0; }

std::unique_ptr<CursorHandler> ItemArtifactFormula::CreateSecondaryCursorHandler(const Character* character) {
    return AreRequirementsMet(character) ? std::make_unique<CursorHandlerItemUse>() : nullptr;
}

bool ItemArtifactFormula::AllowUse(bool& consumed) const {
    // IsBluePrintValid can create the preview, so this const check may have that side effect; the
    // base check comes first and can spare it.
    return Item::AllowUse(consumed) && IsBluePrintValid() && !IsKnown();
}

void ItemArtifactFormula::Use(Character* character) {
    // Repeats the IsKnown test of AllowUse, so a direct call cannot teach the formula twice.
    if (!character || !character->IsMainPlayer() || IsKnown()) return;
    // The engine is given the id of a copy, which does not depend on what becomes of the used
    // item. Without a copy nothing is learned, announced or played.
    const Item* copy = CreateCopy();
    if (!copy) return;
    gGameEngine->AddItemToFormulas(copy->GetObjectId(), 0);
    AnnounceLearned();
    gGameEngine->PlayLearnFormulaSound();
}

// The name is that of the item as it would be crafted: the preview has another seed, and may have been completed.
void ItemArtifactFormula::AnnounceLearned() const {
    ItemReplicaInfo info;
    GetArtifactInfo(info);
    // GetArtifactInfo filled in the preview's id. It must not be reused: this item is temporary
    // and is destroyed as soon as its name has been read.
    info.itemId = 0;
    Item* crafted = CreateItem(info);
    if (!crafted) return;
    const std::wstring name = GetLearnedColour(crafted->GetItemClassification()) +
                              crafted->GetGameDescription(/*noColour=*/true, /*highlight=*/true);
    ObjectManager::DestroyObject(crafted);
    const LocalizationManager& texts = LocalizationManager::Instance();
    gEngine->ShowCinematicText(texts.LocalizeWithoutParams("tagFormulaLearned"),
                               texts.Localize("tagFormulaLearn01", name), CinematicTextType::Formula,
                               {0.9f, 0.9f, 1, 1});
}

// --- The crafted item ------------------------------------------------------------------------------------------------

Item* ItemArtifactFormula::GetPreview() const {
    // Three states: no value means not tried yet, 0 means tried without a result, and another
    // number is the preview's id. A failed attempt is thus not repeated on later calls.
    if (!m_previewId) {
        const Item* preview = LoadArtifact();
        m_previewId = preview ? preview->GetObjectId() : 0;
    }
    return ObjectManager::GetObject<Item>(*m_previewId);
}

Item* ItemArtifactFormula::LoadArtifact() const {
    if (m_artifactName.empty()) return nullptr;
    // A preview name takes precedence, but without an artifact name there is no preview at all.
    Item* preview = CreateItem({.baseName = m_previewName.empty() ? m_artifactName : m_previewName});
    if (!preview) return nullptr;
    // Null unless the record demands completion and the item really is a relic.
    ItemRelic* relicToComplete = m_completesRelic ? DynamicCast<ItemRelic>(preview) : nullptr;
    if (relicToComplete) relicToComplete->MakeComplete();
    // Marks items whose final properties the preview cannot show: completed relics, artifacts, and
    // whatever is displayed in place of a random result.
    preview->SetCraftedRandom(relicToComplete || DynamicCast<ItemArtifact>(preview) || !m_previewName.empty());
    // A preview has no preview: formulas may make each other.
    if (auto* formula = DynamicCast<ItemArtifactFormula>(preview)) formula->m_previewId = 0;
    return preview;
}

bool ItemArtifactFormula::IsBluePrintValid() const {
    const auto asksForSomething = [](const FormulaReagent& reagent) { return reagent.GetQuantity() > 0; };
    // The reagents are tested first, so a formula that asks for nothing does not create a preview
    // here.
    return std::ranges::any_of(m_reagents, asksForSomething) && GetPreview();
}

unsigned ItemArtifactFormula::GetArtifact() const {
    const Item* preview = GetPreview();
    return preview ? preview->GetObjectId() : 0;
}

// Testing m_previewId first keeps this query from creating the preview. It asks whether there is a
// value, so a stored 0 passes and is left to the lookup.
bool ItemArtifactFormula::IsValidArtifact() const { return m_previewId && GetPreview(); }

void ItemArtifactFormula::GetArtifactInfo(ItemReplicaInfo& info) const {
    const Item* preview = GetPreview();
    if (!preview) return;
    info.itemId = preview->GetObjectId();
    info.baseName = preview->GetObjectName();
    // The crafted item takes the seed of the formula. The cleared bonus below makes an artifact
    // draw its own from its table. Without a preview the caller's info is left unchanged.
    info.seed = GetRecord().seed;
    info.relicBonus.clear();
}

void ItemArtifactFormula::GetArtifactDatabase(std::string& out) const {
    GetPreview();  // IsValidArtifact tells afterwards whether the record makes an item
    // Gives the artifact's own record even if another one is previewed, whereas GetArtifactInfo
    // gives the previewed record.
    out = m_artifactName;
}

// --- Reagents --------------------------------------------------------------------------------------------------------

unsigned ItemArtifactFormula::GetCreationCost(const Character* character) const {
    // Must be set before Evaluate, because ResolveEquationVariable has no character to ask.
    // Without a character the level counts as 0.
    m_playerLevel = character ? character->GetCharLevel() : 0;
    if (m_costEquation.IsEmpty()) return m_costFallback;
    // The added 0.5 rounds to the nearest whole number, and the result is at least 1: a value of
    // 0.2 costs 1. The fallback above has no such minimum and can be 0.
    return std::max(1u, ToUnsigned(m_costEquation.Evaluate(*this) + 0.5f));
}

bool ItemArtifactFormula::ResolveEquationVariable(const char* name, float& value) const {
    if (!IsSameEquationVariable(name, "playerLevel")) return false;
    value = static_cast<float>(m_playerLevel);
    return true;
}

std::vector<ReagentEntry> ItemArtifactFormula::ListReagents(const Character* holder) const {
    std::vector<ReagentEntry> entries;
    for (FormulaReagent& reagent : m_reagents) {
        if (!reagent.HasRecords()) continue;
        const int quantity = reagent.GetQuantity();  // read before GetDisplay can lower it
        const std::wstring& name = reagent.GetDisplay().name;
        // Slots without a name are never merged, since a shared lack of a name does not mean that
        // they want the same item.
        const auto same =
            name == FormulaReagent::kNoName ? entries.end() : std::ranges::find(entries, name, &ReagentEntry::name);
        if (same == entries.end()) {
            // The held count is taken from the first slot of a name; later slots add just their
            // quantity, or the same items would count twice. Two slots needing 2 and 3 of
            // something held 10 times give one entry with count 10 and quantity 5.
            entries.emplace_back(name, holder ? reagent.Count(*holder) : 0, quantity);
        } else {
            // Stops at the largest int instead of overflowing: at 2 below that limit, a quantity
            // of 5 adds 2.
            same->quantity += std::min(quantity, std::numeric_limits<int>::max() - same->quantity);
        }
    }
    return entries;
}

int ItemArtifactFormula::GetMaximumCraftable(const Character* character) const {
    const std::vector<ReagentEntry> entries = ListReagents(character);
    const auto getCraftable = [](const ReagentEntry& entry) { return entry.count / entry.quantity; };
    // The scarcest reagent decides: 10 held of 5 needed and 3 held of 1 needed give 2 and 3, so 2
    // can be made. An empty list is handled first because min requires an element.
    return entries.empty() ? 0 : getCraftable(std::ranges::min(entries, {}, getCraftable));
}

unsigned ItemArtifactFormula::GetItemId(const Character& character, const std::string& record) const {
    for (const unsigned itemId : character.GetInventory().GetInventoryItems()) {
        // The first match in inventory order wins.
        if (FindItemOfRecord(itemId, record)) return itemId;
    }
    return 0;
}

// --- Tooltip ---------------------------------------------------------------------------------------------------------

void ItemArtifactFormula::GetUIDisplayText(const Character* character, std::vector<GameTextLine>& lines) {
    GetUIGameDescription(lines);
    if (!GetItemTextTag().empty())
        lines.emplace_back(
            GameTextClass::ArtifactFormulaDescription,
            LocalizationManager::Instance().LocalizeStripColorTags("SimpleStringFormat", GetItemTextTag()), true);
    AppendReagents(lines);
    AppendPreview(character, lines);
    if (IsKnown()) {
        AppendTagParagraph(GameTextClass::ArtifactCraft, "tagFormulaLearn03", lines).flag = true;
    } else if (ShowsDirections()) {
        AppendTagParagraph(GameTextClass::ArtifactCraft, "tagCraftingLearn", lines);
    }
}

void ItemArtifactFormula::AppendReagents(std::vector<GameTextLine>& lines) const {
    AppendTagParagraph(GameTextClass::ArtifactFormulaReagents, "tagCraftingComponentRequired", lines);
    // No holder is passed, as the tooltip prints the needed quantity and not the held count.
    for (const ReagentEntry& entry : ListReagents(nullptr)) {
        const std::wstring name = LocalizationManager::Instance().LocalizerFormatStrip(entry.name);
        lines.emplace_back(GameTextClass::ArtifactFormulaReagentAvailable,
                           name + L" (" + std::to_wstring(entry.quantity) + L")");
    }
}

void ItemArtifactFormula::AppendPreview(const Character* character, std::vector<GameTextLine>& lines) const {
    AppendTagParagraph(GameTextClass::ArtifactCraft, "tagCraftingCreate", lines);
    Item* preview = GetPreview();
    if (!preview) return;
    AppendBlankGameTextLine(lines);
    // An artifact has its own text for this place, with the name styled as a title and no
    // directions, so it skips the suppression below.
    if (auto* artifact = DynamicCast<ItemArtifact>(preview)) return artifact->GetBoundUIDisplayText(character, lines);
    preview->SuppressTextDirections(true);
    preview->GetUIDisplayText(character, lines);
    // The preview is kept and reused, so the suppression must end with this text.
    preview->SuppressTextDirections(false);
}

}  // namespace GAME
