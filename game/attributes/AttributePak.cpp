/*
 * Bundles seven attribute stores behind one object and passes each request on to those that it
 * concerns. Loading fills the stores from one record, with a random generator lent to them for
 * that time if values are to be rolled. Afterwards the getters add the numbers of a level to the
 * caller's accumulators, and the text methods collect lines from the stores through a Tooltip. The
 * order of the calls matters twice: in loading it fixes which draw goes to which store, and in the
 * texts it fixes the order of the lines.
 */
#include "game/attributes/AttributePak.h"

#include "engine/core/Random.h"
#include "engine/objects/ObjectManager.h"
#include "game/attributes/ConversionAttribute.h"
#include "game/attributes/character/CharAttributeStore.h"
#include "game/attributes/damage/DamageAttributeStore.h"
#include "game/attributes/defense/DefenseAttributeStore.h"
#include "game/attributes/defense/RetaliationAttributeStore.h"
#include "game/foundation/GameText.h"
#include "game/skills/SkillAttributes.h"

namespace GAME {

// Defined here because the header only declares the store classes. A store added to it also needs
// its line in LoadFromTable, SetRandomGen and both text methods, which name the stores one by one.
struct AttributePak::Stores {
    CharAttributeStore_Skill character;
    CharAttributeStore_SkillPenaltyReduction penaltyReduction;
    SkillAttributeStore_Skill skill;
    DamageAttributeStore_Skill damage;
    RetaliationAttributeStore_Skill retaliation;
    DefenseAttributeStore_Skill defense;
    ConversionAttributeStore_Skill conversion;
};

namespace {

// Collects tooltip lines: each store writes into two lists, and the first is appended before the second.
class Tooltip {
public:
    // Both append functions must keep the same signature, since one pointer stands for either.
    Tooltip(GameTextClass style, std::vector<GameTextLine>& lines, bool strip)
        : m_style(style), m_lines(lines), m_append(strip ? &AppendStrippedGameTextLines : &AppendGameTextLines) {}

    // The lists are new for each call, so the second list of one store comes before the first list
    // of the next. A store that writes two headings and one detail gives heading, heading, detail,
    // and only then does the next store begin.
    void Add(auto write) {
        std::vector<std::wstring> first, second;
        write(first, second);
        m_append(first, m_style, m_lines);
        m_append(second, m_style, m_lines);
    }

private:
    GameTextClass m_style;
    std::vector<GameTextLine>& m_lines;
    decltype(&AppendGameTextLines) m_append;
};

}  // namespace

AttributePak::AttributePak() : m_stores(std::make_unique<Stores>()) {}

// Has to stand where Stores is complete, because the unique_ptr deletes it here.
AttributePak::~AttributePak() = default;

void AttributePak::LoadFromDatabase(const std::string& recordName, unsigned seed, bool randomize, unsigned parentId) {
    const LoadTable& record = ObjectManager::GetLoadTable(recordName);
    if (!randomize) {
        // A jitter of 0 percent, and no generator is set, so the seed goes unused.
        LoadFromTable(record, 0, parentId);
        return;
    }
    RandomUniform generator(seed);
    // The generator must be set before loading, as the stores take their draws while they load.
    SetRandomGen(&generator);
    LoadFromTable(record, record.GetFloat("lootRandomizerJitter"), parentId);
    // The generator is a local variable, so the stores must let go of its address before it ends.
    SetRandomGen(nullptr);
}

// The stores draw from one generator, so their order decides what a seed gives.
void AttributePak::LoadFromTable(const LoadTable& record, float jitterPercent, unsigned parentId) {
    m_stores->character.Load(record, jitterPercent);
    // Takes no jitter percentage, unlike the other stores.
    m_stores->penaltyReduction.Load(record);
    m_stores->skill.Load(record, jitterPercent);
    // The parent is set before Load, so that it is already in place when the attributes are read;
    // the same holds for retaliation below.
    m_stores->damage.SetParent(parentId);
    m_stores->damage.Load(record, jitterPercent);
    m_stores->retaliation.SetParent(parentId);
    m_stores->retaliation.Load(record, jitterPercent);
    m_stores->defense.Load(record, jitterPercent);
    m_stores->conversion.Load(record, jitterPercent);
}

// Takes null as well, which is how LoadFromDatabase ends the loan. Whoever calls LoadFromTable
// directly and wants rolled values must set and clear the generator in the same way.
void AttributePak::SetRandomGen(RandomUniform* generator) {
    m_stores->character.SetRandomGen(generator);
    m_stores->penaltyReduction.SetRandomGen(generator);
    m_stores->skill.SetRandomGen(generator);
    m_stores->damage.SetRandomGen(generator);
    m_stores->retaliation.SetRandomGen(generator);
    m_stores->defense.SetRandomGen(generator);
    m_stores->conversion.SetRandomGen(generator);
}

// Two stores feed the same accumulator, so the reductions of penalties arrive along with the
// statistics.
void AttributePak::GetCharAttributes(CharAttributeAccumulator& accumulator, unsigned level) const {
    m_stores->character.AddToAccumulator(accumulator, level);
    m_stores->penaltyReduction.AddToAccumulator(accumulator, level);
}

void AttributePak::GetSkillAttributes(SkillAttributeAccumulator& accumulator, unsigned level) const {
    m_stores->skill.AddToAccumulator(accumulator, level, 1);
}

// The caller's scale reaches only the damage itself; the modifiers, which have their own method,
// are added with a fixed 1.
void AttributePak::GetOffensiveDamageAttributes(CombatAttributeAccumulator& accumulator, unsigned level,
                                                float scale) const {
    m_stores->damage.AddDamageToAccumulator(accumulator, level, scale);
}

void AttributePak::GetOffensiveModifierAttributes(CombatAttributeAccumulator& accumulator, unsigned level) const {
    m_stores->damage.AddModifierToAccumulator(accumulator, level, 1);
}

// Unlike offensive damage, which callers fetch in two calls, damage and modifiers are added
// together here.
void AttributePak::GetRetaliationAttributes(CombatAttributeAccumulator& accumulator, unsigned level) const {
    m_stores->retaliation.AddDamageToAccumulator(accumulator, level, 1);
    m_stores->retaliation.AddModifierToAccumulator(accumulator, level, 1);
}

void AttributePak::GetDefenseAttributes(CombatAttributeAccumulator& accumulator, unsigned level) const {
    m_stores->defense.AddToAccumulator(accumulator, level);
}

void AttributePak::GetConversionAttributes(ConversionAttributeAccumulator& accumulator, unsigned level) const {
    m_stores->conversion.AddToAccumulator(accumulator, level, 1);
}

// Can be const although it sets something in a store: the constness of the pack doesn't extend to
// what m_stores points to.
void AttributePak::SetDefensiveCombatRegion(CombatAttributeRegion region) const {
    m_stores->defense.SetCombatRegion(region);
}

void AttributePak::GetUIDisplayText(unsigned level, GameTextClass style, std::vector<GameTextLine>& lines, bool strip,
                                    bool changesOnly) const {
    const Stores& stores = *m_stores;
    Tooltip tooltip(style, lines, strip);
    tooltip.Add([&](auto& first, auto& second) { stores.damage.CreateText(first, second, level, changesOnly, false); });
    // Conversions and skills write a single list; the second stays empty and appends nothing.
    tooltip.Add([&](auto& first, auto&) { stores.conversion.CreateText(first, level, changesOnly); });
    tooltip.Add([&](auto& first, auto& second) { stores.character.CreateText(first, second, level, changesOnly); });
    tooltip.Add([&](auto& first, auto& second) { stores.defense.CreateText(first, second, level, changesOnly); });
    tooltip.Add(
        [&](auto& first, auto& second) { stores.retaliation.CreateText(first, second, level, changesOnly, false); });
    tooltip.Add([&](auto& first, auto&) { stores.skill.CreateText(first, level, changesOnly); });
    tooltip.Add(
        [&](auto& first, auto& second) { stores.penaltyReduction.CreateText(first, second, level, changesOnly); });
}

void AttributePak::GetUIDisplayNextText(unsigned level, unsigned nextLevel, GameTextClass style,
                                        std::vector<GameTextLine>& lines) const {
    const Stores& stores = *m_stores;
    // Has no `strip` parameter: these lines always go through the stripping function.
    Tooltip tooltip(style, lines, true);
    tooltip.Add(
        [&](auto& first, auto& second) { stores.damage.CreateNextText(first, second, level, nextLevel, false); });
    tooltip.Add([&](auto& first, auto&) { stores.conversion.CreateNextText(first, level, nextLevel); });
    tooltip.Add([&](auto& first, auto& second) { stores.character.CreateNextText(first, second, level, nextLevel); });
    tooltip.Add([&](auto& first, auto& second) { stores.defense.CreateNextText(first, second, level, nextLevel); });
    tooltip.Add(
        [&](auto& first, auto& second) { stores.retaliation.CreateNextText(first, second, level, nextLevel, false); });
    tooltip.Add([&](auto& first, auto&) { stores.skill.CreateNextText(first, level, nextLevel); });
    tooltip.Add(
        [&](auto& first, auto& second) { stores.penaltyReduction.CreateNextText(first, second, level, nextLevel); });
}

// The other pack is changed, as its stores are passed on to be emptied into these. Its conversion
// and penaltyReduction stores are not touched, and neither are this pack's.
void AttributePak::Merge(AttributePak& other) {
    m_stores->character.MergeStore(other.m_stores->character);
    m_stores->skill.MergeStore(other.m_stores->skill);
    m_stores->damage.MergeStore(other.m_stores->damage);
    m_stores->retaliation.MergeStore(other.m_stores->retaliation);
    m_stores->defense.MergeStore(other.m_stores->defense);
}

// The references returned from here on point into the pack, so they must not outlive it.
CharAttributeStore_Skill& AttributePak::GetCharStore() { return m_stores->character; }

SkillAttributeStore_Skill& AttributePak::GetSkillStore() { return m_stores->skill; }

DamageAttributeStore_Skill& AttributePak::GetDamageStore() { return m_stores->damage; }

RetaliationAttributeStore_Skill& AttributePak::GetRetaliationStore() { return m_stores->retaliation; }

DefenseAttributeStore_Skill& AttributePak::GetDefenseStore() { return m_stores->defense; }

}  // namespace GAME
