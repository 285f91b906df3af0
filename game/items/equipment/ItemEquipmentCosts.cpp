// The price and the requirements of equipment. Both are computed from its rolled attributes.

#include <algorithm>
#include <string>
#include <unordered_map>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/Lock.h"
#include "engine/core/Numbers.h"
#include "game/foundation/Formulas.h"
#include "game/items/ItemEnchantment.h"
#include "game/items/ItemRelic.h"
#include "game/items/equipment/AttributeRequirements.h"
#include "game/items/equipment/EquipmentStats.h"
#include "game/items/equipment/ItemEquipment.h"

namespace GAME {

// --- Formulas --------------------------------------------------------------------------------------------------------

// All items of a kind have the same few formulas, so each text is compiled once. Null if there is no text or it doesn't
// compile.
static const EquationAlgebra* GetFormula(const char* text, const char* name) {
    // Guards s_formulas, as equipment may be set up on several threads. A text missing or empty is
    // turned away below before the lock is taken.
    static CriticalSection s_lock;
    // Items keep plain pointers to these entries. That works because an unordered_map never moves
    // its elements when it grows, and entries are never erased. Erasing one would leave each item
    // that uses it with a dangling pointer.
    static std::unordered_map<std::string, EquationAlgebra> s_formulas;
    if (!text || !*text) return nullptr;
    const CriticalSectionLock lock(s_lock);
    const auto known = s_formulas.find(text);
    if (known != s_formulas.end()) return &known->second;
    EquationAlgebra formula = CompileFormula(text, name, "-=- Item Equation load failure : {name} ");
    // A text that doesn't compile isn't stored, so the next item with it compiles it again. The
    // key is the text alone: two equations with the same text share one entry, compiled under the
    // name that came first.
    return formula.IsEmpty() ? nullptr : &s_formulas.emplace(text, std::move(formula)).first->second;
}

// The formula belongs to the cache, not to the item. Setting a formula computes nothing;
// ApplyFormulas must run afterwards.
void ItemEquipment::SetItemCostEquation(const char* text) { m_costFormula = GetFormula(text, "itemCostEquation"); }
void ItemEquipment::SetStrengthEquation(const char* text) {
    m_strengthFormula = GetFormula(text, "itemStrengthEquation");
}
void ItemEquipment::SetDexterityEquation(const char* text) {
    m_dexterityFormula = GetFormula(text, "itemDexterityEquation");
}
void ItemEquipment::SetIntelligenceEquation(const char* text) {
    m_intelligenceFormula = GetFormula(text, "itemIntelligenceEquation");
}
void ItemEquipment::SetLevelRequirementEquation(const char* text) {
    m_levelFormula = GetFormula(text, "levelRequirementEquation");
}

// The names a formula may use for values of the item itself. A lambda converts whole numbers to
// float; a float member can be named directly.
const EquationVariables<ItemEquipment> ItemEquipment::s_variables{
    {"itemLevel", [](const ItemEquipment& item) { return static_cast<float>(item.GetItemLevel()); }},
    {"itemBaseCost", [](const ItemEquipment& item) { return static_cast<float>(item.GetBaseItemCost()); }},
    {"itemAttrScale", &ItemEquipment::m_attributeScalePercent},
    {"itemPrefixCost", [](const ItemEquipment& item) { return static_cast<float>(item.m_prefix.cost); }},
    {"itemSuffixCost", [](const ItemEquipment& item) { return static_cast<float>(item.m_suffix.cost); }},
    {"petBonusCost", [](const ItemEquipment& item) { return static_cast<float>(item.m_petBonusCost); }},
};

// The cost statistics are asked first, so they win if a name is known to both.
bool ItemEquipment::ResolveEquationVariable(const char* name, float& value) const {
    return m_stats->costs.ResolveEquationVariable(name, value) || s_variables.Resolve(*this, name, value);
}

// Requirements given in the record are kept; formulas only fill in the missing ones.
void ItemEquipment::ApplyFormulas() {
    // Without a formula the cost is 0, and so is m_formulaCost whatever the adjustment.
    const float cost = m_costFormula ? m_costFormula->Evaluate(*this) : 0;
    const float adjustment = m_marketAdjustmentPercent + GetItemCostScale();
    // Both percentages are summed before they are applied. A cost of 250 with 15 and 5 percent
    // becomes 250 + 250 * 20 * 0.01 = 300; the 0.5 rounds to the nearest whole number.
    m_formulaCost = ToUnsigned(cost + cost * adjustment * 0.01f + 0.5f);

    // Zero means that no requirement was given. A negative result is raised to 0 before rounding.
    // A filled requirement counts as given from then on, so a second call leaves it alone, while
    // the cost is computed anew.
    const auto fill = [this](unsigned& requirement, const EquationAlgebra* formula) {
        if (requirement == 0 && formula) requirement = ToUnsigned(std::max(formula->Evaluate(*this), 0.0f) + 0.5f);
    };
    fill(m_strengthRequirement, m_strengthFormula);
    fill(m_dexterityRequirement, m_dexterityFormula);
    fill(m_intelligenceRequirement, m_intelligenceFormula);
    fill(m_levelRequirement, m_levelFormula);
}

// --- Price -----------------------------------------------------------------------------------------------------------

float ItemEquipment::GetTotalAttrCostCount() const { return m_stats->costs.GetCount(); }

// A base cost other than 0 replaces the formula's price. Its percentages are read on each call,
// whereas m_formulaCost already contains those of the last ApplyFormulas. With a base of 150 and
// 10 percent the price is 165.
unsigned ItemEquipment::GetItemCost(bool withStack) const {
    unsigned cost = m_formulaCost;
    if (const float base = static_cast<float>(GetBaseItemCost()); base != 0)
        cost = ToUnsigned(base * (m_marketAdjustmentPercent + GetItemCostScale()) * 0.01f + base);
    // Socketed items are added after the percentages, so the equipment's adjustment doesn't scale
    // their prices.
    if (const ItemRelic* relic = GetRelic()) cost += relic->GetItemCost(withStack);
    if (const ItemEnchantment* enchantment = GetEnchantment()) cost += enchantment->GetItemCost(false);
    return cost;
}

void ItemEquipment::DumpCostAttributes() const {
    Item::DumpCostAttributes();
    m_stats->costs.Dump();
    if (!m_costFormula) return;
    // Evaluated afresh and without the percentages, so it can differ from m_formulaCost.
    const float cost = m_costFormula->Evaluate(*this);
    gEngine->Log(kLogInfo, "^bCalculated Cost: %f, Rounded Cost: %f", cost,
                 static_cast<double>(ToUnsigned(cost + 0.5f)));
}

// --- Requirements ----------------------------------------------------------------------------------------------------

// The highest of the item's own requirement and those of its socketed items.
template <class Item, class... Socketed>
static unsigned GetHighest(unsigned own, unsigned (Item::*get)() const, const Socketed*... socketed) {
    // An empty socket counts as 0. An own requirement of 20, a relic with 35 and no enchantment
    // give max(20, 35, 0) = 35.
    return std::max({own, (socketed ? (socketed->*get)() : 0)...});
}

unsigned ItemEquipment::GetLevelRequirement() const {
    return GetHighest(m_levelRequirement, &Item::GetLevelRequirement, GetRelic(), GetEnchantment());
}
unsigned ItemEquipment::GetStrengthRequirement() const {
    return GetHighest(m_strengthRequirement, &Item::GetStrengthRequirement, GetRelic(), GetEnchantment());
}
unsigned ItemEquipment::GetDexterityRequirement() const {
    return GetHighest(m_dexterityRequirement, &Item::GetDexterityRequirement, GetRelic(), GetEnchantment());
}
unsigned ItemEquipment::GetIntelligenceRequirement() const {
    return GetHighest(m_intelligenceRequirement, &Item::GetIntelligenceRequirement, GetRelic(), GetEnchantment());
}

// The base class decides first; attributes are checked only if it agrees. The reductions of the
// item's kind go into this check and into the text below, so both must use the same ones.
bool ItemEquipment::AreRequirementsMet(const Character* character) const {
    return Item::AreRequirementsMet(character) &&
           MeetsAttributeRequirements(*this, character, m_kind.requirementReductions);
}

void ItemEquipment::GetUIRequirementText(const Character* character, std::vector<GameTextLine>& lines) const {
    Item::GetUIRequirementText(character, lines);
    AppendAttributeRequirementText(*this, character, lines, m_kind.requirementReductions);
}

}  // namespace GAME
