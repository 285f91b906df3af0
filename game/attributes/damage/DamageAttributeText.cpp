// What tooltips tell about each family. A line is put together from localized pieces, which bring their own spaces.

#include "engine/data/LocalizationManager.h"
#include "game/attributes/AttributeNumbers.h"
#include "game/attributes/damage/DamageClasses.h"
#include "game/combat/CombatTypes.h"

namespace GAME {

using AttributeNumbers::GetValue;

namespace {

constexpr DamageFormats kOverTimeFormats{"DamageSingleFormatTime", "DamageSingleFormatSecond", "DamageRangeFormatTime"};

template <class... Args>
std::wstring Localize(std::string_view tag, const Args&... args) {
    return LocalizationManager::Instance().Localize(tag, args...);
}

std::wstring AsItStands(std::string_view tag) { return LocalizationManager::Instance().LocalizeWithoutParams(tag); }

// Equal ends are written as one number, and exactly 1 has a format of its own for the singular. So
// 3-5 uses the range format, 4-4 the single one and 1-1 the one for 1.
std::wstring GetNumberText(const ValueRange& number, const DamageFormats& formats) {
    if (number.min != number.max) return Localize(formats.range, number.min, number.max);
    return Localize(number.min == 1 ? formats.one : formats.single, number.min);
}

// Both tags are needed because the range text takes two numbers and the plain one a single number.
std::wstring GetRange(float least, float most, std::string_view tag, std::string_view rangeTag) {
    return least != most ? Localize(rangeTag, least, most) : Localize(tag, least);
}

// The roll range of an affix's base physical damage, as "(lowest)-(highest)".
std::wstring GetPhysicalRangeText(const ValueRange& least, const ValueRange& most) {
    // The line is left out only if both ends are empty. If just the lowest roll is zero, it is
    // still written as the first bracket.
    if (least == ValueRange{} && most == ValueRange{}) return L"";
    return L"(" + GetNumberText(least, kAmountFormats) + L")-(" + GetNumberText(most, kAmountFormats) + L")" +
           AsItStands("DamageBasePhysical");
}

// An empty string is how the GetText family says that there is nothing to show, so it must not
// become a blank line.
void AddLine(DamageAttribute::TextList& lines, std::wstring line) {
    if (!line.empty()) lines.push_back(std::move(line));
}

}  // namespace

void DamageAttribute::CreateText(TextList& first, TextList& second, unsigned level, bool onlyIfChanged,
                                 bool modified) const {
    // At a level that repeats the one before, the pierce ratio line is left out together with the
    // damage line.
    if (onlyIfChanged && RepeatsLevel(level)) return;
    TextList& lines = IsBaseDamage() ? first : second;
    AddLine(lines, GetText(level, modified));
    // The pierce ratio gets its own line right after the damage, in the same list, and does not
    // depend on whether the damage produced a line.
    const float pierceRatio = GetShownPierceRatio(level);
    if (pierceRatio > 0) lines.push_back(Localize("DamageBasePierceRatio", pierceRatio));
}

void DamageAttribute::CreateNextText(TextList& first, TextList& second, unsigned level, unsigned nextLevel,
                                     bool modified) const {
    TextList& lines = IsBaseDamage() ? first : second;
    AddLine(lines, GetNextText(level, nextLevel, modified));
    const float pierceRatio = GetShownPierceRatio(nextLevel);
    // The ratio is mentioned only when it grows: 10 to 15 adds a line with 15, while an equal or
    // lower ratio adds none.
    if (pierceRatio > GetShownPierceRatio(level)) lines.push_back(Localize("DamageBasePierceRatio", pierceRatio));
}

void DamageAttribute::CreateRangeText(const DamageAttribute& maximum, TextList& first, TextList& second,
                                      unsigned level) const {
    // Attributes of different classes have no common range, so this one is written with its
    // ordinary text and the maximum is ignored. The check also protects the GetRangeText
    // overrides, which read the maximum as an attribute of their own class.
    if (!IsOfSameClass(maximum)) return CreateText(first, second, level, /*onlyIfChanged=*/false, /*modified=*/false);
    TextList& lines = IsBaseDamage() ? first : second;
    AddLine(lines, GetRangeText(maximum, level));
    const float least = GetShownPierceRatio(level), most = maximum.GetShownPierceRatio(level);
    if (least > 0 || most > 0) {
        lines.push_back(GetRange(least, most, "DamageBasePierceRatio", "DamageBasePierceRatioR"));
    }
}

std::wstring DamageAttribute::GetPrefix(unsigned level) const {
    // In a group the heading already gives the chance, so the indent takes its place. Otherwise an
    // attribute without a chance of its own gets no prefix.
    if (m_hidesChance) return AsItStands("tagIndent");
    const float chance = GetChance(level);
    return chance > 0 ? Localize(m_row->chanceTag, chance) : L"";
}

// Range texts are found by adding R to the display tag, so a class that shows ranges needs both
// texts. The pair ImprovedTimeFormat and ImprovedTimeFormatR follows the same pattern.
std::string DamageAttribute::GetRangeTag() const { return std::string(m_row->displayTag) + 'R'; }

// --- Instant damage --------------------------------------------------------------------------------------------------

std::string DamageAttributeAbs::GetTag(CombatAttributeType converted) const {
    switch (converted) {
        case CombatAttributeType::Physical:
            return "DamageBonusPhysical";
        case CombatAttributeType::Pierce:
            return "DamagePierce";
        case CombatAttributeType::Cold:
            return "DamageCold";
        case CombatAttributeType::Fire:
            return "DamageFire";
        case CombatAttributeType::Poison:
            return "DamagePoison";
        case CombatAttributeType::Lightning:
            return "DamageLightning";
        case CombatAttributeType::Life:
            return "DamageLife";
        case CombatAttributeType::Chaos:
            return "DamageChaos";
        case CombatAttributeType::Aether:
            return "DamageAether";
        case CombatAttributeType::LifeLeach:
            return "DamageLifeLeech";
        case CombatAttributeType::ElementalGroup:
            return "DamageElemental";
        default:
            return "";
    }
}

// The number is localized first and then inserted into the localized text of the damage type.
std::wstring DamageAttributeAbs::Describe(const ValueRange& damage, bool modified) const {
    // The type stored for modified text matters only when the modified number is shown. Unknown
    // means that none was stored, and the row's own tag is used.
    const bool isConverted = modified && m_modifiedType != CombatAttributeType::Unknown;
    return Localize(isConverted ? GetTag(m_modifiedType) : m_row->displayTag, GetNumberText(damage, *m_formats));
}

std::wstring DamageAttributeAbs::GetText(unsigned level, bool modified) const {
    // A modified maximum of 0 counts as not computed, so the recorded values of the level are
    // shown instead. Describe is told which of the two it gets, since the recorded values must
    // keep the recorded type.
    const bool showsModified = modified && m_modified.max != 0;
    const ValueRange damage = showsModified ? m_modified : m_values.Get(level);
    return damage == ValueRange{} ? L"" : GetPrefix(level) + Describe(damage, showsModified);
}

std::wstring DamageAttributeAbs::GetNextText(unsigned level, unsigned nextLevel, bool modified) const {
    // Both sides of the comparison come from the same source. Setting a modified number against a
    // recorded one would report a change that the level did not cause.
    const bool showsModified = modified && m_nextModified.max != 0;
    const ValueRange damage = showsModified ? m_modified : m_values.Get(level);
    const ValueRange nextDamage = showsModified ? m_nextModified : m_values.Get(nextLevel);
    // The chance is compared as well: the same damage with a chance that goes from 10 to 15 still
    // deserves a line, because the prefix differs.
    if (damage == nextDamage && GetChance(level) == GetChance(nextLevel)) return L"";
    return GetPrefix(nextLevel) + DescribeNext(nextDamage, showsModified);
}

std::wstring DamageAttributeAbs::GetRangeText(const DamageAttribute& maximum, unsigned level) const {
    const ValueRange least = m_values.Get(level), most = maximum.GetValueV().Get(level);
    if (least == ValueRange{} && most == ValueRange{}) return L"";
    // The format for exactly 1 is replaced by the general one, so a 1 inside a range is written
    // like its neighbors.
    const DamageFormats formats{m_formats->single, m_formats->single, m_formats->range};
    const std::wstring leastText = GetNumberText(least, formats), mostText = GetNumberText(most, formats);
    // The finished texts are compared, not the values. Two values that differ but are written
    // alike give one number instead of a range with equal ends.
    return GetPrefix(level) + (leastText != mostText ? Localize(GetRangeTag(), leastText, mostText)
                                                     : Localize(m_row->displayTag, leastText));
}

// --- Damage over time ------------------------------------------------------------------------------------------------

std::wstring DamageAttributeDur::GetAmountText(const ValueRange& damage, const ValueRange& duration) const {
    // The values are amounts per second, and the text shows the total over the duration. Damage of
    // 10-20 over 3-5 seconds becomes 30-100: the lower ends are multiplied with each other, and so
    // are the upper ends.
    return GetNumberText({duration.min * damage.min, duration.max * damage.max}, kAmountFormats);
}

// A fixed value holds for the whole duration and does not add up over time, so it is not
// multiplied.
std::wstring DamageAttributeDurFixed::GetAmountText(const ValueRange& value, const ValueRange&) const {
    return GetNumberText(value, kAmountFormats);
}

std::wstring DamageAttributeDur::Describe(const ValueRange& damage, const ValueRange& duration) const {
    // Over exactly one second the total equals the rate, so the text can say per second instead of
    // naming a duration. A duration of 1-2 does not qualify.
    const bool isOneSecond = duration == ValueRange{1, 1};
    return GetAmountText(damage, duration) + AsItStands(m_row->displayTag) +
           (isOneSecond ? AsItStands("tagPerSecond") : GetNumberText(duration, kOverTimeFormats));
}

std::wstring DamageAttributeDurFixed::Describe(const ValueRange& value, const ValueRange& duration) const {
    return GetAmountText(value, duration) + AsItStands(m_row->displayTag) + GetNumberText(duration, kTimeFormats);
}

std::wstring DamageAttributeDur::GetText(unsigned level, bool modified) const {
    const ValueRange damage = modified && m_modified.max != 0 ? m_modified : m_values.Get(level);
    const ValueRange duration = m_durations.Get(level);
    // Damage without a duration, or a duration without damage, has no effect to tell about and
    // gives no line.
    if (damage == ValueRange{} || duration == ValueRange{}) return L"";
    return GetPrefix(level) + Describe(damage, duration);
}

std::wstring DamageAttributeDur::GetNextText(unsigned level, unsigned nextLevel, bool modified) const {
    const bool showsModified = modified && m_nextModified.max != 0;
    const ValueRange damage = showsModified ? m_modified : m_values.Get(level);
    const ValueRange nextDamage = showsModified ? m_nextModified : m_values.Get(nextLevel);
    const ValueRange nextDuration = m_durations.Get(nextLevel);
    // A longer duration is a change too, even at the same damage, because it raises the total: 10
    // per second over 3 and then 4 seconds goes from 30 to 40.
    const bool isSame =
        damage == nextDamage && m_durations.Get(level) == nextDuration && GetChance(level) == GetChance(nextLevel);
    return isSame ? L"" : GetPrefix(nextLevel) + Describe(nextDamage, nextDuration);
}

std::wstring DamageAttributeDur::GetRangeText(const DamageAttribute& maximum, unsigned level) const {
    const ValueRange damage = m_values.Get(level), duration = m_durations.Get(level);
    const ValueRange mostDamage = maximum.GetValueV().Get(level), mostDuration = maximum.GetDurationV().Get(level);
    // An end counts only if it has both damage and duration, but one such end is enough for the
    // line. The other end is then written with whatever it has.
    const bool hasLeast = damage != ValueRange{} && duration != ValueRange{};
    const bool hasMost = mostDamage != ValueRange{} && mostDuration != ValueRange{};
    if (!hasLeast && !hasMost) return L"";
    // Amounts and durations get separate pairs of brackets. A lowest roll of 10-20 over 3 seconds
    // and a highest of 15-25 over 4 give amounts of 30-60 and 60-100, followed by the durations 3
    // and 4.
    return GetPrefix(level) + L"(" + GetAmountText(damage, duration) + L")-(" +
           GetAmountText(mostDamage, mostDuration) + L")" + AsItStands(m_row->displayTag) + L"(" +
           GetNumberText(duration, kOverTimeFormats) + L")-(" + GetNumberText(mostDuration, kOverTimeFormats) + L")";
}

// --- Modifiers -------------------------------------------------------------------------------------------------------

std::wstring DamageAttributeAbsMod::GetText(unsigned level, bool) const {
    const float percent = GetValue(m_modifiers, level);
    // Zero alone means nothing to show, so a negative percentage still gets its line.
    return percent == 0 ? L"" : GetPrefix(level) + Localize(m_row->displayTag, percent);
}

std::wstring DamageAttributeAbsMod::GetNextText(unsigned level, unsigned nextLevel, bool) const {
    const float percent = GetValue(m_modifiers, nextLevel);
    // The line is skipped only if neither the percentage nor the chance changes. Otherwise it
    // gives the whole new percentage, not the difference.
    if (percent == GetValue(m_modifiers, level) && GetChance(level) == GetChance(nextLevel)) return L"";
    return GetPrefix(nextLevel) + Localize(m_row->displayTag, percent);
}

std::wstring DamageAttributeAbsMod::GetRangeText(const DamageAttribute& maximum, unsigned level) const {
    const float least = GetValue(m_modifiers, level);
    const float most = GetValue(maximum.GetValueModifier(), level);
    return least == 0 && most == 0 ? L"" : GetPrefix(level) + GetRange(least, most, m_row->displayTag, GetRangeTag());
}

std::wstring DamageAttributeDurMod::Describe(float percent, float durationPercent) const {
    // A row may have a special name for an effect that just lasts longer. With a damage percentage
    // of 0 and a duration of 30, that name goes into the text about duration. With 20 and 30, or
    // without such a name, the damage percentage comes first and the duration is appended.
    if (!(percent > 0) && m_row->lengthenedTag)
        return Localize("IncreasedDuration", durationPercent, m_row->lengthenedTag);
    std::wstring text = Localize(m_row->displayTag, percent);
    if (durationPercent > 0) text += Localize("ImprovedTimeFormat", durationPercent);
    return text;
}

std::wstring DamageAttributeDurMod::GetText(unsigned level, bool) const {
    const float percent = GetValue(m_modifiers, level);
    const float durationPercent = GetValue(m_durationModifiers, level);
    // Either percentage is enough for a line, and Describe decides how the two are combined.
    return percent == 0 && durationPercent == 0 ? L"" : GetPrefix(level) + Describe(percent, durationPercent);
}

std::wstring DamageAttributeDurMod::GetNextText(unsigned level, unsigned nextLevel, bool) const {
    const float percent = GetValue(m_modifiers, nextLevel);
    const float durationPercent = GetValue(m_durationModifiers, nextLevel);
    // Damage, duration and chance must all stay the same for the line to be dropped, since each of
    // them appears in it.
    const bool isSame = percent == GetValue(m_modifiers, level) &&
                        durationPercent == GetValue(m_durationModifiers, level) &&
                        GetChance(level) == GetChance(nextLevel);
    return isSame ? L"" : GetPrefix(nextLevel) + Describe(percent, durationPercent);
}

std::wstring DamageAttributeDurMod::GetRangeText(const DamageAttribute& maximum, unsigned level) const {
    const float least = GetValue(m_modifiers, level);
    const float most = GetValue(maximum.GetValueModifier(), level);
    const float leastDuration = GetValue(m_durationModifiers, level);
    const float mostDuration = GetValue(maximum.GetDurationModifier(), level);
    if (least == 0 && most == 0 && leastDuration == 0 && mostDuration == 0) return L"";
    // The damage percentages open the line even if both are 0 and only the duration changes. In
    // that case GetRange writes a single 0.
    std::wstring text = GetPrefix(level) + GetRange(least, most, m_row->displayTag, GetRangeTag());
    // One positive end is enough to add the duration, so a roll from 0 to 15 is shown in full.
    if (leastDuration > 0 || mostDuration > 0) {
        text += GetRange(leastDuration, mostDuration, "ImprovedTimeFormat", "ImprovedTimeFormatR");
    }
    return text;
}

// --- Classes with their own texts ------------------------------------------------------------------------------------

std::wstring DamageAttribute_BasePhysical::GetText(unsigned, bool) const {
    // This class has one range for every level. The second test covers a range that starts at 0,
    // such as 0-5, while 0-0 gives no line.
    if (!(m_damage.min > 0 || m_damage.max > m_damage.min)) return L"";
    return GetNumberText(m_damage, kAmountFormats) + AsItStands(m_row->displayTag);
}

std::wstring DamageAttribute_BasePhysical::GetRangeText(const DamageAttribute& maximum, unsigned) const {
    // The cast relies on CreateRangeText, which compares the classes before it calls this.
    return GetPhysicalRangeText(m_damage, static_cast<const DamageAttribute_BasePhysical&>(maximum).m_damage);
}

// The words here are fixed and the flag is ignored, so a modified type does not change the name of
// the damage.
std::wstring DamageAttributePhysical::Describe(const ValueRange& damage, bool) const {
    return GetNumberText(damage, kAmountFormats) + AsItStands("DamagePhysicalChance");
}

std::wstring DamageAttributePhysical::DescribeNext(const ValueRange& damage, bool) const {
    return GetNumberText(damage, kAmountFormats) + AsItStands("DamageBasePhysical");
}

std::wstring DamageAttributePhysical::GetRangeText(const DamageAttribute& maximum, unsigned level) const {
    const std::wstring text = GetPhysicalRangeText(m_values.Get(level), maximum.GetValueV().Get(level));
    // The prefix is added only to a text that exists. Otherwise a lone chance or indent would pass
    // as a line.
    return text.empty() ? text : GetPrefix(level) + text;
}

void DamageAttributeManaBurn::CreateText(TextList& first, TextList& second, unsigned level, bool onlyIfChanged,
                                         bool modified) const {
    // The damage and the ratio can change at different levels. If the ratio changed, or repeats
    // are allowed, the base class handles the text. If the ratio stayed the same but RepeatsLevel
    // finds another change, the line is written without the ratio. If nothing changed, no line is
    // written.
    if (!onlyIfChanged || !AttributeNumbers::RepeatsLevel(level, {{m_damageRatios}})) {
        DamageAttributeAbsBonus::CreateText(first, second, level, onlyIfChanged, modified);
    } else if (!RepeatsLevel(level)) {
        // The qualified call skips this class's own GetText, which would append the ratio again.
        AddLine(second, DamageAttributeAbsBonus::GetText(level, modified));
    }
}

std::wstring DamageAttributeManaBurn::GetText(unsigned level, bool modified) const {
    std::wstring text = DamageAttributeAbsBonus::GetText(level, modified);
    const float ratio = GetValue(m_damageRatios, level);
    // The ratio continues the line of the burned amount and stands alone if that amount gives no
    // text.
    if (ratio > 0) text += Localize("DamageManaBurnRatio", ratio);
    return text;
}

std::wstring DamageAttributeManaBurn::GetNextText(unsigned level, unsigned nextLevel, bool modified) const {
    std::wstring text = DamageAttributeAbsBonus::GetNextText(level, nextLevel, modified);
    const float ratio = GetDamageRatio(nextLevel);
    // The ratio is compared separately from the amount. If it goes from 50 to 60 while the amount
    // stays the same, the line consists of the ratio alone. A ratio that falls is reported too.
    if (ratio != GetDamageRatio(level)) text += Localize("DamageManaBurnRatio", ratio);
    return text;
}

std::wstring DamageAttributeTaunt::Describe(const ValueRange& threat, bool) const {
    // The text names no number, just one of two phrases chosen by the upper end: 100 gets the
    // row's own phrase and 99 the weaker one.
    return AsItStands(threat.max >= 100 ? m_row->displayTag : "DamageThreat");
}

}  // namespace GAME
