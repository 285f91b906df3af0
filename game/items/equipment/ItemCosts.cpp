/*
 * Makes the cost sums of an item available to formulas by name and writes them to the log. One
 * table pairs variable names with getters, which are built at compile time from chains of member
 * pointers, so resolving a name means finding its entry and reading the sums through it. A second
 * table lists the character sums, and both the total count and the log walk it. The sums are only
 * read here, so they must be filled in before a formula asks for them.
 */
#include "game/items/equipment/ItemCosts.h"

#include <initializer_list>
#include <string>

#include "engine/core/Engine.h"
#include "game/foundation/EquationAlgebra.h"

namespace GAME {

namespace {

using Statistics = CostInfo_CharacterAttributes;
using Sum = Statistics::Sum;

// Pairs a label with a pointer to a member rather than to an object, so one constant table serves
// all instances.
struct CharacterRow {
    const char* name;
    Sum Statistics::*sum;
};

// A sum that is missing here is left out of both GetCount and DumpCharacter. kVariables doesn't
// use this table, so a new sum needs its two entries there as well.
constexpr CharacterRow kCharacterRows[] = {
    {"primaryAtt", &Statistics::primaryAtt},
    {"secondaryAtt", &Statistics::secondaryAtt},
    {"bonus", &Statistics::bonus},
    {"primaryMod", &Statistics::primaryMod},
    {"secondaryMod", &Statistics::secondaryMod},
    {"bonusMod", &Statistics::bonusMod},
    {"attackSpeed", &Statistics::attackSpeed},
    {"otherSpeed", &Statistics::otherSpeed},
    {"attackSpeedMod", &Statistics::attackSpeedMod},
    {"otherSpeedMod", &Statistics::otherSpeedMod},
};

// Follows a chain of member pointers.
template <auto... kPath>
float Get(const ItemCosts& costs) {
    // This left fold applies the pointers from first to last: for {character, bonus, value} it
    // reads costs.character.bonus.value. Each pointer must therefore belong to the type that the
    // one before it yields. The cast lets integer counts pass through the same float signature as
    // the values.
    return static_cast<float>((costs.*....*kPath));
}

// Each instantiation is a plain function pointer of one signature, whatever the type or depth of
// the field, which is why they all fit in one table.
template <Sum Statistics::*kSum>
constexpr auto GetValue = &Get<&ItemCosts::character, kSum, &Sum::value>;
template <Sum Statistics::*kSum>
constexpr auto GetNumber = &Get<&ItemCosts::character, kSum, &Sum::count>;

template <auto kField>
constexpr auto GetSkills = &Get<&ItemCosts::skills, kField>;
template <auto kField>
constexpr auto GetDefense = &Get<&ItemCosts::defense, kField>;
template <auto kField>
constexpr auto GetDamage = &Get<&ItemCosts::damage, kField>;
// Takes pointers to members of CostInfo_DamageAttributes, which also apply to retaliation because
// its struct derives from that one.
template <auto kField>
constexpr auto GetRetaliation = &Get<&ItemCosts::retaliation, kField>;
template <auto kField>
constexpr auto GetShield = &Get<&ItemCosts::shield, kField>;

// Keeps a name in the table with the value 0, so that looking it up still finds an entry.
float GetNothing(const ItemCosts&) { return 0; }

using Skills = CostInfo_SkillAttributes;
using Defense = CostInfo_DefenseAttributes;
using Damage = CostInfo_DamageAttributes;
using Shield = CostInfo_ShieldAttributes;

// Formulas refer to these names as text, so renaming an entry cuts off the formulas that use it,
// and the compiler can't notice. The character sums come in pairs, a value and its count. Unlike
// the entries that read a single field, totalAttCount is computed by GetCount on each lookup.
const EquationVariables<ItemCosts> kVariables{
    {"charPrimaryAtt", GetValue<&Statistics::primaryAtt>},
    {"charPrimaryAttCount", GetNumber<&Statistics::primaryAtt>},
    {"charSecondaryAtt", GetValue<&Statistics::secondaryAtt>},
    {"charSecondaryAttCount", GetNumber<&Statistics::secondaryAtt>},
    {"charBonus", GetValue<&Statistics::bonus>},
    {"charBonusCount", GetNumber<&Statistics::bonus>},
    {"charPrimaryMod", GetValue<&Statistics::primaryMod>},
    {"charPrimaryModCount", GetNumber<&Statistics::primaryMod>},
    {"charSecondaryMod", GetValue<&Statistics::secondaryMod>},
    {"charSecondaryModCount", GetNumber<&Statistics::secondaryMod>},
    {"charBonusMod", GetValue<&Statistics::bonusMod>},
    {"charBonusModCount", GetNumber<&Statistics::bonusMod>},
    {"charAttackSpeed", GetValue<&Statistics::attackSpeed>},
    {"charAttackSpeedCount", GetNumber<&Statistics::attackSpeed>},
    {"charOtherSpeed", GetValue<&Statistics::otherSpeed>},
    {"charOtherSpeedCount", GetNumber<&Statistics::otherSpeed>},
    {"charAttackSpeedMod", GetValue<&Statistics::attackSpeedMod>},
    {"charAttackSpeedModCount", GetNumber<&Statistics::attackSpeedMod>},
    {"charOtherSpeedMod", GetValue<&Statistics::otherSpeedMod>},
    {"charOtherSpeedModCount", GetNumber<&Statistics::otherSpeedMod>},
    {"skillAttrBase", GetSkills<&Skills::base>},
    {"skillAttrBonus", GetSkills<&Skills::bonus>},
    {"skillAttrModifier", GetSkills<&Skills::modifier>},
    {"skillAttrBonusCount", GetSkills<&Skills::bonusCount>},
    {"defenseAttrArmor", GetDefense<&Defense::armor>},
    {"defenseAttrBase", GetDefense<&Defense::base>},
    {"defenseAttrBaseDuration", GetDefense<&Defense::baseDuration>},
    {"defenseAttrMod", GetDefense<&Defense::mod>},
    {"defenseAttrModDuration", GetDefense<&Defense::modDuration>},
    {"defenseAttrCount", GetDefense<&Defense::count>},
    {"damageAvgBase", GetDamage<&Damage::avgBase>},
    {"damageAvgPierceRatio", GetDamage<&Damage::avgPierceRatio>},
    {"damageAvgBonus", GetDamage<&Damage::avgBonus>},
    {"damageAvgOverTime", GetDamage<&Damage::avgOverTime>},
    {"damageMod", GetDamage<&Damage::mod>},
    {"damageModDur", GetDamage<&Damage::modDur>},
    {"damageCount", GetDamage<&Damage::count>},
    {"retaliationAvgBonus", GetRetaliation<&Damage::avgBonus>},
    {"retaliationAvgOverTime", GetRetaliation<&Damage::avgOverTime>},
    {"retaliationMod", GetRetaliation<&Damage::mod>},
    {"retaliationModDur", GetRetaliation<&Damage::modDur>},
    {"retaliationCount", GetRetaliation<&Damage::count>},
    {"conversionPercentage", &Get<&ItemCosts::conversion, &CostInfo_ConversionAttributes::percentage>},
    {"conversionCount", &Get<&ItemCosts::conversion, &CostInfo_ConversionAttributes::count>},
    {"skillAugmentLevel", &Get<&ItemCosts::augments, &CostInfo_SkillAugments::augmentLevel>},
    {"skillAugmentCount", &Get<&ItemCosts::augments, &CostInfo_SkillAugments::augmentCount>},
    {"shieldBlockChance", GetShield<&Shield::blockChance>},
    {"shieldBlockDefense", GetShield<&Shield::blockDefense>},
    {"shieldBlockAbsorption", GetShield<&Shield::blockAbsorption>},
    {"shieldBlockRecoveryTime", GetShield<&Shield::blockRecoveryTime>},
    // Formulas still name these, but nothing adds to them.
    {"charAttrBase", &GetNothing},
    {"charAttrBonus", &GetNothing},
    {"charAttrModifier", &GetNothing},
    {"charAttrSpeed", &GetNothing},
    {"charAttrBonusCount", &GetNothing},
    {"totalAttCount", [](const ItemCosts& costs) { return costs.GetCount(); }},
};

// --- Dump ------------------------------------------------------------------------------------------------------------

template <class Record>
struct Field {
    // The type of the member picks the constructor, so a caller writes just a name and a pointer.
    // Exactly one of the three pointers gets set, and DumpFields relies on that.
    Field(const char* name, float Record::*value) : name(name), value(value) {}
    Field(const char* name, int Record::*count) : name(name), count(count) {}
    Field(const char* name, unsigned Record::*number) : name(name), number(number) {}

    const char* name;
    float Record::*value = nullptr;
    int Record::*count = nullptr;
    unsigned Record::*number = nullptr;
};

// Logs a line for each field that isn't 0, with the name padded to `width`.
template <class Record>
void DumpFields(const Record& record, int width, std::initializer_list<Field<Record>> fields) {
    // The binding follows the order in which Field declares its members, so the two must change
    // together.
    for (const auto& [name, value, count, number] : fields) {
        // A float field ends its turn here even when it is 0. Going on would read through
        // `number`, which is null for such a field.
        if (value) {
            // The `*` takes the width from the arguments and the `-` pads on the right: with width
            // 12, "base" is followed by eight spaces.
            if (record.*value != 0) gEngine->Log(kLogInfo, "   %-*s= %f", width, name, record.*value);
            continue;
        }
        // Both integer kinds become an int, which is what %d reads.
        const int whole = count ? record.*count : static_cast<int>(record.*number);
        if (whole != 0) gEngine->Log(kLogInfo, "   %-*s= %d", width, name, whole);
    }
}

// Serves damage and retaliation alike. It leaves out avgBase and avgPierceRatio, which Dump logs
// itself, and for damage only.
void DumpDamage(const Damage& damage) {
    DumpFields<Damage>(damage, 16,
                       {{"avgBonus", &Damage::avgBonus},
                        {"avgOverTime", &Damage::avgOverTime},
                        {"mod", &Damage::mod},
                        {"modDur", &Damage::modDur},
                        {"count", &Damage::count}});
}

void DumpCharacter(const Statistics& character) {
    for (const auto& [name, sum] : kCharacterRows) {
        const auto& [value, count] = character.*sum;
        // Both must be 0 to skip the row, so a sum of 0 with a count of 2 is still logged.
        if (value == 0 && count == 0) continue;
        // The temporary string lives until the end of the whole statement, so its c_str() stays
        // valid during the call.
        gEngine->Log(kLogInfo, "   %-14s (%f)   %-21s (%d)", name, value, (std::string(name) + "Count").c_str(), count);
    }
}

}  // namespace

float ItemCosts::GetCount() const {
    // Adds up as integers and converts once at the end. Counts of 2 for damage, 1 for retaliation,
    // 1 for augments, 1 for skills, 3 for defense and 3 over the character rows give 11. The
    // shield has no count to add.
    unsigned count = damage.count + retaliation.count + augments.augmentCount +
                     static_cast<unsigned>(skills.bonusCount + defense.count);
    for (const CharacterRow& row : kCharacterRows) count += (character.*row.sum).count;
    return static_cast<float>(count);
}

// Passes this object along with the name, so the shared table holds no state and reads the sums as
// they are at the time of the call.
bool ItemCosts::ResolveEquationVariable(const char* name, float& value) const {
    return kVariables.Resolve(*this, name, value);
}

// The headings are logged even if every field under them is 0, so an empty section means that
// nothing was added there.
void ItemCosts::Dump() const {
    gEngine->Log(kLogInfo, "Character Cost Attributes");
    DumpCharacter(character);
    gEngine->Log(kLogInfo, "Skill Cost Attributes");
    DumpFields<Skills>(skills, 12,
                       {{"base", &Skills::base},
                        {"bonus", &Skills::bonus},
                        {"modifier", &Skills::modifier},
                        {"bonusCount", &Skills::bonusCount}});
    gEngine->Log(kLogInfo, "Defense Cost Attributes");
    DumpFields<Defense>(defense, 16,
                        {{"armor", &Defense::armor},
                         {"base", &Defense::base},
                         {"baseDuration", &Defense::baseDuration},
                         {"mod", &Defense::mod},
                         {"modDuration", &Defense::modDuration},
                         {"count", &Defense::count}});
    gEngine->Log(kLogInfo, "Damage Cost Attributes");
    // One number that isn't 0 is enough to log both, so the other may show as 0.
    if (damage.avgBase != 0 || damage.avgPierceRatio != 0)
        gEngine->Log(kLogInfo, "   avgBase (%f)  avgPierceRatio (%f)", damage.avgBase, damage.avgPierceRatio);
    DumpDamage(damage);
    gEngine->Log(kLogInfo, "Retaliation Cost Attributes");
    DumpDamage(retaliation);
    gEngine->Log(kLogInfo, "Augments Cost Attributes");
    DumpFields<CostInfo_SkillAugments>(augments, 16,
                                       {{"augmentLevel", &CostInfo_SkillAugments::augmentLevel},
                                        {"augmentCount", &CostInfo_SkillAugments::augmentCount}});
    gEngine->Log(kLogInfo, "Shield Cost Attributes");
    DumpFields<Shield>(shield, 20,
                       {{"blockChance", &Shield::blockChance},
                        {"blockDefense", &Shield::blockDefense},
                        {"blockAbsorption", &Shield::blockAbsorption},
                        {"blockRecoveryTime", &Shield::blockRecoveryTime}});
    // The count is a float, so 11 attributes show as 11.000000.
    gEngine->Log(kLogInfo, "Total Attr Count %f", GetCount());
}

void ItemCosts::DumpConversion() const {
    using Conversion = CostInfo_ConversionAttributes;
    // The count logged below is the one that the total in Dump leaves out.
    gEngine->Log(kLogInfo, "Conversion Cost Attributes");
    DumpFields<Conversion>(conversion, 16, {{"percentage", &Conversion::percentage}, {"count", &Conversion::count}});
}

}  // namespace GAME
