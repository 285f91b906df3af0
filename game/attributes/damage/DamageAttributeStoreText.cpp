// The tooltip lines of a whole store, and the numbers in them that depend on the player.

#include "engine/core/Numbers.h"
#include "engine/data/LocalizationManager.h"
#include "engine/objects/ObjectManager.h"
#include "game/attributes/ConversionAttribute.h"
#include "game/attributes/damage/DamageAttribute.h"
#include "game/attributes/damage/DamageAttributeStore.h"
#include "game/attributes/damage/ShownAttack.h"
#include "game/core/GameEngine.h"
#include "game/player/Player.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

namespace {

using TextList = DamageAttributeStore::TextList;

// Writes a group's lines under a heading that gives the group's chance.
template <class Write>
void WriteGroup(TextList& lines, const DamageAttributeStore::AttributeList& group, float chance, const char* chanceTag,
                const char* alwaysTag, Write write) {
    // The lines are collected here first because the heading has to precede them and is written
    // only if there is at least one. Both lists then go below that heading, base damage first.
    TextList first, second;
    for (const auto& attribute : group) {
        // While this is set, the attribute's prefix is an indent instead of its own chance, since
        // the heading gives the chance of the group. It is switched off again so that the
        // attribute's later texts are not indented.
        attribute->SetHideChanceIndentLine(true);
        write(*attribute, first, second);
        attribute->SetHideChanceIndentLine(false);
    }
    if (first.empty() && second.empty()) return;
    const LocalizationManager& texts = LocalizationManager::Instance();
    // From 100 percent on, the heading carries no number. A chance of 99.5 still gets the percent
    // heading.
    lines.push_back(chance < 100 ? texts.Localize(chanceTag, chance) : texts.LocalizeWithoutParams(alwaysTag));
    lines.insert(lines.end(), first.begin(), first.end());
    lines.insert(lines.end(), second.begin(), second.end());
}

ValueRange GetRange(const CombatAttribute& damage) {
    ValueRange range;
    damage.GetMinMaxDamage(range.min, range.max, damage.GetType(), damage.GetDuration(), true);
    return range;
}

// Adds what one attribute deals, if there is a range to show of it.
void AddPart(ShownAttack& shown, DamageAttribute& attribute) {
    // New damage is appended to the accumulator, so what lies beyond the old size belongs to this
    // attribute. With 3 entries before and 5 after, entries 3 and 4 are its own.
    const size_t numBefore = shown.attack.GetDamage().size();
    // The attribute is added without force. ProcessText has switched procs on by now, and it
    // switches them off after the last part.
    attribute.AddDamageToAccumulator(shown.attack, shown.level, false, 1);
    ShownAttack::Part part{&attribute, {}};
    for (size_t i = numBefore; i < shown.attack.GetDamage().size(); ++i) {
        CombatAttribute& damage = *shown.attack.GetDamage()[i];
        if (GetRange(damage) == ValueRange{}) continue;
        if (shown.isOfPet) damage.SetProcess(false);
        // The part merely points at damage that the accumulator owns, so whoever replaces a damage
        // there has to update this pointer too, as Convert does.
        part.damages.push_back(&damage);
    }
    // Parts without damage are left out, which lets ShowPart call front() on the rest.
    if (!part.damages.empty()) shown.parts.push_back(std::move(part));
}

// One attribute can deal several damages but has one line, so their ranges are added up: 10-20 and
// 5-5 show as 15-25. Rounding follows the addition, because 1.4 and 1.4 make 2.8 and show as 3,
// while rounding them one by one would give 2.
void ShowPart(const ShownAttack::Part& part, bool isNextLevel) {
    ValueRange total;
    for (const CombatAttribute* damage : part.damages) {
        const ValueRange range = GetRange(*damage);
        total.min += range.min;
        total.max += range.max;
    }
    const ValueRange rounded{RoundHalfUp(total.min), RoundHalfUp(total.max)}, none;
    // One of the two slots receives the numbers and the other zeros. The texts read a maximum of 0
    // as no modified value and fall back to the recorded ones.
    const ValueRange& current = isNextLevel ? none : rounded;
    const ValueRange& next = isNextLevel ? rounded : none;
    part.attribute->SetModifiedMinMax(current.min, current.max);
    part.attribute->SetNextModifiedMinMax(next.min, next.max);
    // The first damage tells the type to name, which after Convert may differ from the attribute's
    // own. An elemental group keeps its name whatever its first damage is.
    if (part.attribute->GetType() != CombatAttributeType::ElementalGroup) {
        part.attribute->SetModifiedType(part.damages.front()->GetType());
    }
}

// Damage is shown as another type only if all of it is converted.
void Convert(ShownAttack& shown, const ConversionData& conversion, CombatAttribute*& damage) {
    // A damage is converted once at most, so a second conversion cannot pick up the result of the
    // first.
    if (damage->GetConverted()) return;
    if (!CombatAttributeAccumulator::IsConversionCompatibleType(damage->GetType(), conversion.inputType)) return;
    for (const auto& [outputType, share] : conversion.conversions) {
        // The share is a fraction, and the left side is the percentage that stays unconverted: 0.6
        // leaves 40, and 1 leaves 0. An output is skipped if that remainder reaches the limit.
        if (100 - share * 100 >= kNoConversionShare) continue;
        if (!CombatAttributeAccumulator::IsDurationCompatibleType(damage->GetDamageType(), outputType)) continue;
        std::unique_ptr<CombatAttribute> converted =
            CombatAttributeAccumulator::ConvertCombatAttributeForDisplay(outputType, damage->GetDamageType());
        if (!converted) return;
        // The values are copied before ReplaceDamage, while the old damage is certain to exist.
        // The raw pointer is taken before the move empties the unique_ptr.
        converted->Copy(*damage);
        CombatAttribute* replacement = converted.get();
        shown.attack.ReplaceDamage(damage, std::move(converted));
        // This parameter refers to the pointer inside the part, so the assignment makes ShowPart
        // read the converted damage.
        damage = replacement;
        return;
    }
}

void ConvertDamage(ShownAttack& shown) {
    ConversionAttributeAccumulator conversions;
    shown.skill.CollectLocalConversionAttributes(conversions, false);
    conversions.Weigh();
    for (const ConversionData& conversion : conversions.GetData()) {
        for (ShownAttack::Part& part : shown.parts) {
            // Damage that comes by a chance of its own or through a group keeps its type in the
            // text.
            if (part.attribute->GetChance(shown.level) != 0 || part.attribute->HasGlobalChance()) continue;
            for (CombatAttribute*& damage : part.damages) Convert(shown, conversion, damage);
        }
    }
}

// The order decides which bonuses count. The skill's own modifiers act on the original types, then
// the conversion changes the types, and the bonuses of the player or pet act on the result. If
// fire becomes cold in between, the second pass meets cold damage.
void ModifyDamage(ShownAttack& shown) {
    shown.skill.CollectLocalOffensiveModifierAttributes(shown.attack, shown.level);
    shown.skill.AddPetPassiveOffensiveModifierAttributes(shown.attack);
    shown.attack.ModifyDamage();

    ConvertDamage(shown);

    if (shown.isOfPet) {
        gGameEngine->ContributePetBonusOffensiveModifierAttributes(shown.player.GetObjectId(), {}, shown.attack);
    } else {
        shown.player.GetSkillManager().CollectAvailableOffensiveModifierAttributes(shown.attack,
                                                                                   shown.skill.GetObjectId());
    }
    shown.attack.ModifyDamage();
}

}  // namespace

// --- Lines -----------------------------------------------------------------------------------------------------------

void DamageAttributeStore::WriteLines(TextList& first, TextList& second, float groupChance, auto write) const {
    // Both groups write to the second list, even their base damage, so that their lines stay
    // together under the heading. Ungrouped attributes choose between the lists themselves.
    WriteGroup(second, m_allOfGroup, groupChance, "GlobalPercentChanceOfAllTag", "GlobalChanceOfAllTag", write);
    WriteGroup(second, m_oneOfGroup, groupChance, "GlobalPercentChanceOfOneTag", "GlobalChanceOfOneTag", write);
    for (const auto& attribute : m_attributes) write(*attribute, first, second);
}

void DamageAttributeStore::CreateText(TextList& first, TextList& second, unsigned level, bool onlyIfChanged,
                                      bool modified) const {
    const float chance = GetGlobalChance(level);
    // Level 1 has no level before it to compare with.
    const bool hasNewChance = level > 1 && chance != GetGlobalChance(level - 1);
    WriteLines(first, second, chance, [&](const auto& attribute, TextList& base, TextList& others) {
        // A group whose chance changed must repeat its lines even if the damage is the same. If
        // the chance rises from 20 to 25 and the members wrote nothing, WriteGroup would drop the
        // heading along with the new chance.
        const bool mayRepeat = !onlyIfChanged || (hasNewChance && attribute.JoinsGlobalGroup());
        attribute.CreateText(base, others, level, !mayRepeat, modified);
    });
}

void DamageAttributeStore::CreateNextText(TextList& first, TextList& second, unsigned level, unsigned nextLevel,
                                          bool modified) const {
    WriteLines(first, second, GetGlobalChance(nextLevel), [&](const auto& attribute, TextList& base, TextList& others) {
        attribute.CreateNextText(base, others, level, nextLevel, modified);
    });
}

// --- Numbers ---------------------------------------------------------------------------------------------------------

void DamageAttributeStore::ProcessText(unsigned skillId, unsigned level, unsigned nextLevel) const {
    ProcessText(skillId, level, nextLevel, &ModifyDamage);
}

void DamageAttributeStore::ProcessText(unsigned skillId, unsigned level, unsigned nextLevel,
                                       void (*modify)(ShownAttack&)) const {
    auto* skill = ObjectManager::GetObject<Skill>(skillId);
    Player* player = gGameEngine ? gGameEngine->GetMainPlayer() : nullptr;
    // Without the skill or a main player nothing is computed, and the attributes keep the modified
    // values they had.
    if (!skill || !player) return;

    ShownAttack shown{*skill, *player, nextLevel ? nextLevel : level, skill->GetSkillProfile().GetPetBonusScaling()};
    shown.attack.SetIncludeProcs(true);
    for (const AttributeList* list : {&m_attributes, &m_allOfGroup, &m_oneOfGroup}) {
        for (const auto& attribute : *list) AddPart(shown, *attribute);
    }

    // The attributes' damage counts in full; modifiers are weighted by their chance.
    shown.attack.SetModifyProcs(true);
    shown.attack.SetIncludeProcs(false);
    modify(shown);
    // The parts point into this attack, so the ranges read by ShowPart reflect the processing done
    // here. Showing them earlier would miss it.
    shown.attack.ProcessDamage(*player, {}, 0, 0);
    for (const ShownAttack::Part& part : shown.parts) ShowPart(part, nextLevel != 0);
}

}  // namespace GAME
