/*
 * One macro list names the statistic classes and is expanded twice here, into the enumerators of
 * CharAttributeClass and into a class alias for each entry, so names and numbers stay in step. A
 * class's number is also the index of its row in GetCharAttributeRows(), and the row's `create`
 * makes the attribute that a store then loads. The families above the list decide how an attribute
 * reaches the accumulator, how it jitters and scales, and which sum of the cost info it adds to.
 * The ranges at the end mark stretches of the list that stores load as a unit, so moving an entry
 * can take it in or out of a store.
 */
#pragma once

#include <memory>
#include <span>
#include <string>

#include "engine/data/LoadTable.h"
#include "game/attributes/AttributeClass.h"
#include "game/attributes/character/CharAttribute.h"

// The table of all statistic classes. Items, skills and affixes load in this order, so the order decides which jitter a
// seed gives to which attribute.

namespace GAME {

// The data that distinguishes one statistic class from another. Each attribute points to its own row.
struct CharAttributeRow {
    CharAttributeType type;
    // The stores also hand this member to their RecordRows, so that loading can pass over a row
    // that no record mentions without creating its attribute.
    RecordKey key;    // of the list of values, and of an affix's value
    const char* tag;  // the tooltip line; with an R at the end it shows a range
    // When false, LoadClasses passes 0 in place of the jitter percentage that its caller gave.
    // When true, the caller's percentage is used as it is, which may itself be 0.
    bool rolled;      // whether loot jitters it
    // The caller owns the result. It holds no numbers of a record yet, so LoadBaseTable comes
    // first, then the affix tables, and only then is IsNotEmpty() worth asking.
    std::unique_ptr<CharAttribute> (*create)();
};

// --- Families: how an attribute counts, in a fight and in the price of its item --------------------------------------

// An attribute that adds to the sum `kSum` of its item's cost info.
template <class Base, CostInfo_CharacterAttributes::Sum CostInfo_CharacterAttributes::*kSum>
class CharAttributePriced : public Base {
public:
    // The member pointer picks the sum at compile time, so the aliases below differ only in their
    // base and in the member they name. A Strength value, for example, goes to primaryAtt, a Life
    // value to secondaryAtt, and a DodgePercent value to bonus.
    void GetCostInfo(CostInfo_CharacterAttributes& cost) const override { Base::AddCost(cost.*kSum); }

protected:
    using Base::Base;
};

// A flat amount of a statistic. It names no cost sum itself: the aliases below wrap it in
// CharAttributePriced for that, while CharAttributeManaReserve derives from it directly to stay
// out of the price.
class CharAttributeValue : public CharAttribute {
public:
    void AddToAccumulator(CharAttributeAccumulator&, unsigned level) const override;

protected:
    using CharAttribute::CharAttribute;
};
using CharAttributeVal = CharAttributePriced<CharAttributeValue, &CostInfo_CharacterAttributes::bonus>;
using CharAttributeValPri = CharAttributePriced<CharAttributeValue, &CostInfo_CharacterAttributes::primaryAtt>;
using CharAttributeValSec = CharAttributePriced<CharAttributeValue, &CostInfo_CharacterAttributes::secondaryAtt>;

// A speed. Its jitter isn't rounded to whole numbers and never takes it below 0; scaling doesn't change it.
class CharAttributeValSpeed : public CharAttributeValue {
public:
    void AddJitter(float percent, RandomUniform* generator) override;
    // Both bounds have to follow the same rounding and the same floor as AddJitter. If one of the
    // three differed, an item could roll a speed outside the range that the _Min and _Max stores
    // hold for its affix.
    void MinJitter(float percent) override;
    void MaxJitter(float percent) override;
    // CharAttributeStore::ScaleAttributes calls this on everything it holds, so the empty body is
    // what exempts a speed. The speed modifiers derive from CharAttributeModifier and don't
    // inherit the exemption.
    void ScaleAttribute(float) override {}

protected:
    using CharAttributeValue::CharAttributeValue;
};
using CharAttributeAttackSpeed = CharAttributePriced<CharAttributeValSpeed, &CostInfo_CharacterAttributes::attackSpeed>;
using CharAttributeOtherSpeed = CharAttributePriced<CharAttributeValSpeed, &CostInfo_CharacterAttributes::otherSpeed>;

// A percentage modifier of a statistic. Slow resistance reduces those that slow a character down.
class CharAttributeModifier : public CharAttribute {
public:
    // Whether a slow is reduced depends on the accumulator's flag at the time of this call, so
    // SetDefenseModify and the defences have to be in place before a debuff is added.
    void AddToAccumulator(CharAttributeAccumulator&, unsigned level) const override;

protected:
    using CharAttribute::CharAttribute;
};
using CharAttributeMod = CharAttributePriced<CharAttributeModifier, &CostInfo_CharacterAttributes::bonusMod>;
using CharAttributePriMod = CharAttributePriced<CharAttributeModifier, &CostInfo_CharacterAttributes::primaryMod>;
using CharAttributeSecMod = CharAttributePriced<CharAttributeModifier, &CostInfo_CharacterAttributes::secondaryMod>;
using CharAttributeAttackSpeedMod =
    CharAttributePriced<CharAttributeModifier, &CostInfo_CharacterAttributes::attackSpeedMod>;
using CharAttributeOtherSpeedMod =
    CharAttributePriced<CharAttributeModifier, &CostInfo_CharacterAttributes::otherSpeedMod>;

// --- Families of one class -------------------------------------------------------------------------------------------

class CharAttributeManaReserve : public CharAttributeValue {
public:
    // Only the flat reserve is left out. Its percentage counterpart in the list is a
    // CharAttributeMod and adds to bonusMod.
    void GetCostInfo(CostInfo_CharacterAttributes&) const override {}  // adds nothing to an item's price

protected:
    using CharAttributeValue::CharAttributeValue;
};

// Keeps the number that the records give: it neither jitters nor scales, yet it is priced in the
// bonus sum like any CharAttributeVal. Its row is kFixed, so loading asks for no jitter anyway,
// but ScaleAttributes pays no heed to that flag and is stopped only by the empty override.
class CharAttributeLevelReduction : public CharAttributeVal {
public:
    void AddJitter(float, RandomUniform*) override {}
    void MinJitter(float) override {}
    void MaxJitter(float) override {}
    void ScaleAttribute(float) override {}

protected:
    using CharAttributeVal::CharAttributeVal;
};

// The speed of a weapon, which the tooltip describes with a text named in the weapon's record. Prefixes and suffixes
// don't change it.
class CharAttributeWeaponSpeed
    : public CharAttributePriced<CharAttributeValue, &CostInfo_CharacterAttributes::attackSpeed> {
public:
    void LoadBaseTable(const LoadTable& record) override;
    // All six affix loaders are empty, but LoadModifierTable isn't overridden. The modifier record
    // that CharAttributeStore_Equipment passes is therefore still read and can change the speed.
    void LoadPrefixTable(const LoadTable&, float, RandomUniform*) override {}
    void LoadSuffixTable(const LoadTable&, float, RandomUniform*) override {}
    void LoadPrefixTableMin(const LoadTable&, float) override {}
    void LoadSuffixTableMin(const LoadTable&, float) override {}
    void LoadPrefixTableMax(const LoadTable&, float) override {}
    void LoadSuffixTableMax(const LoadTable&, float) override {}
    void CreateText(unsigned level, TextList& first, TextList& second, bool changesOnly) const override;
    // Adds no line, so a text about the next level leaves the weapon's speed out.
    void CreateNextText(unsigned, unsigned, TextList&, TextList&) const override {}
    void CreateRangeText(const CharAttribute&, unsigned level, TextList& first, TextList& second) const override;
    // With this and the next three empty, the lowest, the highest and the rolled speed are the
    // same number, and scaling a store passes over it.
    void AddJitter(float, RandomUniform*) override {}
    void MinJitter(float) override {}
    void MaxJitter(float) override {}
    void ScaleAttribute(float) override {}

protected:
    using CharAttributePriced::CharAttributePriced;

private:
    // Belongs to the single weapon, unlike the tag of the row, which all attributes of the class
    // share.
    std::string m_speedTag;
};

// Changes run, attack and cast speed alike.
class CharAttributeTotalSpeedMod : public CharAttributeModifier {
public:
    void AddToAccumulator(CharAttributeAccumulator&, unsigned level) const override;
    // CharAttributePriced can name one sum only and would charge this modifier to a single kind of
    // speed, so the class has its own pricing instead of being wrapped.
    void GetCostInfo(CostInfo_CharacterAttributes&) const override;

protected:
    using CharAttributeModifier::CharAttributeModifier;
};

// --- The classes -----------------------------------------------------------------------------------------------------

// VAL(Strength, ...) is CharAttributeVal_Strength and reads "characterStrength"; MOD(Strength, ...) is
// CharAttributeMod_Strength and reads "characterStrengthModifier".
#define CHAR_ATTRIBUTES(VAL, MOD)                                                                              \
    VAL(Strength, CharAttributeValPri, "tagCharAttribute02", kRolled)                                          \
    VAL(Dexterity, CharAttributeValPri, "tagCharAttribute01", kRolled)                                         \
    VAL(Intelligence, CharAttributeValPri, "tagCharAttribute03", kRolled)                                      \
    VAL(Life, CharAttributeValSec, "tagCharAttribute04", kRolled)                                              \
    VAL(Mana, CharAttributeValSec, "tagCharAttribute05", kRolled)                                              \
    MOD(Strength, CharAttributePriMod, "tagCharAttribute02Modifier", kRolled)                                  \
    MOD(Dexterity, CharAttributePriMod, "tagCharAttribute01Modifier", kRolled)                                 \
    MOD(Intelligence, CharAttributePriMod, "tagCharAttribute03Modifier", kRolled)                              \
    MOD(Life, CharAttributeSecMod, "tagCharAttribute04Modifier", kRolled)                                      \
    MOD(Mana, CharAttributeSecMod, "tagCharAttribute05Modifier", kRolled)                                      \
    VAL(OffensiveAbility, CharAttributeValSec, "tagCharOffensiveAbility", kRolled)                             \
    VAL(DefensiveAbility, CharAttributeValSec, "tagCharDefensiveAbility", kRolled)                             \
    VAL(OffensiveAbilityModifier, CharAttributeVal, "tagCharOffensiveAbilityModifier", kRolled)                \
    VAL(DefensiveAbilityModifier, CharAttributeVal, "tagCharDefensiveAbilityModifier", kRolled)                \
    VAL(LifeRegen, CharAttributeValPri, "tagCharLifeRegen", kRolled)                                           \
    VAL(ManaRegen, CharAttributeValPri, "tagCharManaRegen", kFixed)                                            \
    MOD(LifeRegen, CharAttributePriMod, "tagCharLifeRegenModifier", kRolled)                                   \
    MOD(ManaRegen, CharAttributePriMod, "tagCharManaRegenModifier", kRolled)                                   \
    VAL(Constitution, CharAttributeValPri, "tagCharConstitution", kFixed)                                      \
    MOD(Constitution, CharAttributePriMod, "tagCharConstitutionModifier", kRolled)                             \
    MOD(TotalSpeed, CharAttributeTotalSpeedMod, "tagCharTotalSpeedModifier", kRolled)                          \
    VAL(AttackSpeed, CharAttributeAttackSpeed, "tagCharAttackSpeed", kFixed)                                   \
    MOD(AttackSpeed, CharAttributeAttackSpeedMod, "tagCharAttackSpeedModifier", kRolled)                       \
    VAL(SpellCastSpeed, CharAttributeAttackSpeed, "tagCharSpellCastSpeed", kFixed)                             \
    MOD(SpellCastSpeed, CharAttributeAttackSpeedMod, "tagCharSpellCastSpeedModifier", kRolled)                 \
    VAL(RunSpeed, CharAttributeOtherSpeed, "tagCharRunSpeed", kFixed)                                          \
    MOD(RunSpeed, CharAttributeOtherSpeedMod, "tagCharRunSpeedModifier", kRolled)                              \
    VAL(DefensiveBlockRecoveryReduction, CharAttributeVal, "tagCharDefensiveBlockRecoveryReduction", kRolled)  \
    VAL(EnergyAbsorptionPercent, CharAttributeVal, "tagCharEnergyAbsorptionPercent", kRolled)                  \
    VAL(DodgePercent, CharAttributeVal, "tagCharDodgePercent", kRolled)                                        \
    VAL(DeflectProjectile, CharAttributeVal, "tagCharDeflectProjectiles", kRolled)                             \
    VAL(IncreasedExperience, CharAttributeVal, "tagCharIncreasedExperience", kFixed)                           \
    VAL(LightRadius, CharAttributeVal, "tagCharLightRadius", kFixed)                                           \
    VAL(GlobalReqReduction, CharAttributeVal, "tagCharItemGlobalReduction", kFixed)                            \
    VAL(WeaponStrengthReqReduction, CharAttributeVal, "tagCharWeaponStrengthReqReduction", kFixed)             \
    VAL(WeaponDexterityReqReduction, CharAttributeVal, "tagCharWeaponDexterityReqReduction", kFixed)           \
    VAL(WeaponIntelligenceReqReduction, CharAttributeVal, "tagCharWeaponIntelligenceReqReduction", kFixed)     \
    VAL(MeleeStrengthReqReduction, CharAttributeVal, "tagCharMeleeStrengthReqReduction", kFixed)               \
    VAL(MeleeDexterityReqReduction, CharAttributeVal, "tagCharMeleeDexterityReqReduction", kFixed)             \
    VAL(MeleeIntelligenceReqReduction, CharAttributeVal, "tagCharMeleeIntelligenceReqReduction", kFixed)       \
    VAL(HuntingStrengthReqReduction, CharAttributeVal, "tagCharHuntingStrengthReqReduction", kFixed)           \
    VAL(HuntingDexterityReqReduction, CharAttributeVal, "tagCharHuntingDexterityReqReduction", kFixed)         \
    VAL(HuntingIntelligenceReqReduction, CharAttributeVal, "tagCharHuntingIntelligenceReqReduction", kFixed)   \
    VAL(StaffStrengthReqReduction, CharAttributeVal, "tagCharStaffStrengthReqReduction", kFixed)               \
    VAL(StaffDexterityReqReduction, CharAttributeVal, "tagCharStaffDexterityReqReduction", kFixed)             \
    VAL(StaffIntelligenceReqReduction, CharAttributeVal, "tagCharStaffIntelligenceReqReduction", kFixed)       \
    VAL(Weapon2HStrengthReqReduction, CharAttributeVal, "tagCharWeapon2HStrengthReqReduction", kFixed)         \
    VAL(Weapon2HDexterityReqReduction, CharAttributeVal, "tagCharWeapon2HDexterityReqReduction", kFixed)       \
    VAL(Weapon2HIntelligenceReqReduction, CharAttributeVal, "tagCharWeapon2HIntelligenceReqReduction", kFixed) \
    VAL(ShieldStrengthReqReduction, CharAttributeVal, "tagCharShieldStrengthReqReduction", kFixed)             \
    VAL(ShieldDexterityReqReduction, CharAttributeVal, "tagCharShieldDexterityReqReduction", kFixed)           \
    VAL(ShieldIntelligenceReqReduction, CharAttributeVal, "tagCharShieldIntelligenceReqReduction", kFixed)     \
    VAL(ArmorStrengthReqReduction, CharAttributeVal, "tagCharArmorStrengthReqReduction", kFixed)               \
    VAL(ArmorDexterityReqReduction, CharAttributeVal, "tagCharArmorDexterityReqReduction", kFixed)             \
    VAL(ArmorIntelligenceReqReduction, CharAttributeVal, "tagCharArmorIntelligenceReqReduction", kFixed)       \
    VAL(JewelryStrengthReqReduction, CharAttributeVal, "tagCharJewelryStrengthReqReduction", kFixed)           \
    VAL(JewelryDexterityReqReduction, CharAttributeVal, "tagCharJewelryDexterityReqReduction", kFixed)         \
    VAL(JewelryIntelligenceReqReduction, CharAttributeVal, "tagCharJewelryIntelligenceReqReduction", kFixed)   \
    VAL(LevelReqReduction, CharAttributeLevelReduction, "tagCharLevelReqReduction", kFixed)                    \
    VAL(ManaLimitReserve, CharAttributeManaReserve, "tagCharManaLimitReserve", kRolled)                        \
    MOD(ManaLimitReserve, CharAttributeMod, "tagCharManaLimitReserveModifier", kRolled)                        \
    VAL(ManaLimitReserveReduction, CharAttributeVal, "tagCharManaLimitReserveReduction", kRolled)              \
    MOD(ManaLimitReserveReduction, CharAttributeMod, "tagCharManaLimitReserveReductionModifier", kRolled)      \
    VAL(BaseAttackSpeed, CharAttributeWeaponSpeed, "CharacterBaseAttackSpeed", kFixed)

// Numbers count from 0 in the order of the list: Val_Strength is 0, Val_Mana is 4 and Mod_Strength
// is 5. They index the rows and are what ItemRecords::Mention() is asked about, so an entry put in
// the middle shifts the number of each one after it, and the rows must shift alike.
enum class CharAttributeClass : int {
// The two prefixes keep entries of one name apart: Life stands in the list as a VAL and as a MOD,
// and becomes Val_Life and Mod_Life.
#define CHAR_ATTRIBUTE_VAL(name, family, tag, rolled) Val_##name,
#define CHAR_ATTRIBUTE_MOD(name, family, tag, rolled) Mod_##name,
    CHAR_ATTRIBUTES(CHAR_ATTRIBUTE_VAL, CHAR_ATTRIBUTE_MOD)
#undef CHAR_ATTRIBUTE_VAL
#undef CHAR_ATTRIBUTE_MOD
};

std::span<const CharAttributeRow> GetCharAttributeRows();  // in the order of the classes
// Relies on the rows standing in the order of the enumerators: Val_Life is 3 and so gets the
// fourth row. Indexing a span isn't checked, so `number` must be a real enumerator.
inline const CharAttributeRow& GetRow(CharAttributeClass number) {
    return GetCharAttributeRows()[static_cast<size_t>(number)];
}

// Entries of one family differ by the class number alone. CharAttributeVal_Strength and
// CharAttributeVal_Dexterity both build on CharAttributeValPri, with the numbers 0 and 1.
#define CHAR_ATTRIBUTE_VAL(name, family, tag, rolled) \
    using CharAttributeVal_##name = AttributeOfClass<family, CharAttributeClass::Val_##name>;
#define CHAR_ATTRIBUTE_MOD(name, family, tag, rolled) \
    using CharAttributeMod_##name = AttributeOfClass<family, CharAttributeClass::Mod_##name>;
// The helper macros are undefined after each expansion, so that the next use of the list can give
// them another meaning.
CHAR_ATTRIBUTES(CHAR_ATTRIBUTE_VAL, CHAR_ATTRIBUTE_MOD)
#undef CHAR_ATTRIBUTE_VAL
#undef CHAR_ATTRIBUTE_MOD

// --- Which classes the stores load -----------------------------------------------------------------------------------

struct CharAttributeClasses {
    // Both ends are included, as LoadClasses runs while the row is at most `last`. A range is
    // valid only if `first` doesn't come after `last` in the list; otherwise nothing would load.
    CharAttributeClass first, last;
};

// An entry placed between these two is loaded by equipment, skills and affix bounds without
// further changes. One placed after LevelReqReduction is loaded only if another range covers it or
// a store names it.
inline constexpr CharAttributeClasses kStatistics{CharAttributeClass::Val_Strength,
                                                  CharAttributeClass::Val_LevelReqReduction};
// Relies on the value and its modifier being neighbours in the list; an entry put between them
// would load along with them. Skills keep this range in a store of its own, while equipment loads
// it right after its statistics.
inline constexpr CharAttributeClasses kManaReserves{CharAttributeClass::Val_ManaLimitReserve,
                                                    CharAttributeClass::Mod_ManaLimitReserve};
// CharAttributeStore_Equipment leaves these out, and CharAttributeStore_EquipmentPenaltyReduction
// reads them from the item's records instead. The affix bounds load all three ranges into one
// store.
inline constexpr CharAttributeClasses kManaReserveReductions{CharAttributeClass::Val_ManaLimitReserveReduction,
                                                             CharAttributeClass::Mod_ManaLimitReserveReduction};
// The speed of a weapon, Val_BaseAttackSpeed, is loaded by itself.

}  // namespace GAME
