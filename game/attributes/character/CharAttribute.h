#pragma once

#include <array>
#include <string>
#include <vector>

namespace GAME {

class CharAttributeAccumulator;
class LoadTable;
class RandomUniform;
struct CharAttributeRow;

// The statistics of a character. Formulas, records and peers know them by these numbers.
enum class CharAttributeType : int {
    Unknown = 0,
    Strength = 1,
    Dexterity = 2,
    Intelligence = 3,
    Life = 4,
    Mana = 5,
    LifeRegen = 6,
    ManaRegen = 7,
    ManaLimitReserve = 8,           // mana reserved by active skills
    ManaLimitReserveReduction = 9,  // percent of the reserve
    Constitution = 10,
    TotalSpeed = 11,  // only ever a modifier: of running, attacking and casting
    RunSpeed = 12,
    AttackSpeed = 13,
    SpellCastSpeed = 14,
    BaseAttackSpeed = 15,  // of a weapon
    OffensiveAbility = 16,
    OffensiveAbilityModifier = 17,  // a percentage, but stored as a value rather than a modifier
    DefensiveAbility = 18,
    DefensiveAbilityModifier = 19,
    DefensiveBlockRecoveryReduction = 20,
    EnergyAbsorptionPercent = 21,
    DodgePercent = 22,
    DeflectProjectile = 23,
    WeaponStrengthReqReduction = 24,  // percent, as are all down to GlobalReqReduction
    WeaponDexterityReqReduction = 25,
    WeaponIntelligenceReqReduction = 26,
    MeleeStrengthReqReduction = 27,
    MeleeDexterityReqReduction = 28,
    MeleeIntelligenceReqReduction = 29,
    HuntingStrengthReqReduction = 30,
    HuntingDexterityReqReduction = 31,
    HuntingIntelligenceReqReduction = 32,
    StaffStrengthReqReduction = 33,
    StaffDexterityReqReduction = 34,
    StaffIntelligenceReqReduction = 35,
    Weapon2HStrengthReqReduction = 36,
    Weapon2HDexterityReqReduction = 37,
    Weapon2HIntelligenceReqReduction = 38,
    ShieldStrengthReqReduction = 39,
    ShieldDexterityReqReduction = 40,
    ShieldIntelligenceReqReduction = 41,
    ArmorStrengthReqReduction = 42,
    ArmorDexterityReqReduction = 43,
    ArmorIntelligenceReqReduction = 44,
    JewelryStrengthReqReduction = 45,
    JewelryDexterityReqReduction = 46,
    JewelryIntelligenceReqReduction = 47,
    GlobalReqReduction = 48,  // of every kind of item
    LevelReqReduction = 49,
    IncreasedExperience = 50,
    LightRadius = 51,
};
constexpr int kNumCharAttributeTypes = 52;

// How much the statistics of an item are worth, for the formulas of its price and its requirements.
struct CostInfo_CharacterAttributes {
    struct Sum {
        float value = 0;
        unsigned count = 0;
    };
    Sum primaryAtt, secondaryAtt, bonus;
    Sum primaryMod, secondaryMod, bonusMod;
    Sum attackSpeed, otherSpeed, attackSpeedMod, otherSpeedMod;
};

// What an item, a skill or a character's own record gives to one statistic: a value per level, and one more from each
// record of an item's affixes. Each belongs to the store that loaded it. The classes for each statistic are in
// CharAttributeRows.h.
class CharAttribute {
public:
    using TextList = std::vector<std::wstring>;

    virtual ~CharAttribute() = default;

    virtual void LoadBaseTable(const LoadTable& record);

    // Jitters an affix's values by the percentage of its own record, and only if the caller's percentage is above 0.
    virtual void LoadPrefixTable(const LoadTable& record, float percent, RandomUniform* generator) {
        LoadAffix(kPrefix, record, percent, generator);
    }
    virtual void LoadSuffixTable(const LoadTable& record, float percent, RandomUniform* generator) {
        LoadAffix(kSuffix, record, percent, generator);
    }
    virtual void LoadModifierTable(const LoadTable& record, float percent, RandomUniform* generator) {
        LoadAffix(kModifier, record, percent, generator);
    }
    virtual void LoadPrefixTableMin(const LoadTable& record, float percent) {
        LoadAffix(kPrefix, record, percent, kMin);
    }
    virtual void LoadSuffixTableMin(const LoadTable& record, float percent) {
        LoadAffix(kSuffix, record, percent, kMin);
    }
    virtual void LoadModifierTableMin(const LoadTable& record, float percent) {
        LoadAffix(kModifier, record, percent, kMin);
    }
    virtual void LoadPrefixTableMax(const LoadTable& record, float percent) {
        LoadAffix(kPrefix, record, percent, kMax);
    }
    virtual void LoadSuffixTableMax(const LoadTable& record, float percent) {
        LoadAffix(kSuffix, record, percent, kMax);
    }
    virtual void LoadModifierTableMax(const LoadTable& record, float percent) {
        LoadAffix(kModifier, record, percent, kMax);
    }

    CharAttributeType GetType() const;
    bool IsOfSameClass(const CharAttribute& other) const { return m_row == other.m_row; }
    bool IsNotEmpty() const;
    float GetValue(unsigned level, bool changesOnly = false) const;  // the flag: 0 if the level below has the same

    // The weapon's speed goes to the first list, every other line to the second.
    virtual void CreateText(unsigned level, TextList& first, TextList& second, bool changesOnly) const;
    virtual void CreateNextText(unsigned level, unsigned nextLevel, TextList& first, TextList& second) const;
    virtual void CreateRangeText(const CharAttribute& maximum, unsigned level, TextList& first, TextList& second) const;

    virtual void AddToAccumulator(CharAttributeAccumulator&, unsigned level) const = 0;
    virtual void GetCostInfo(CostInfo_CharacterAttributes&) const = 0;

    void SetBaseValue(float value);   // replaces all per-level values
    void MoveBaseValue(float value);  // sets that of the first level, and changes the others by as much
    virtual void AddJitter(float percent, RandomUniform* generator);
    virtual void MinJitter(float percent);
    virtual void MaxJitter(float percent);
    virtual void ScaleAttribute(float percent);

    // Adds the other attribute's first-level and affix values. Returns false, and changes nothing, if the other is
    // empty or for a different statistic.
    bool MergeAttribute(const CharAttribute& other);

    unsigned CalculateAllocatedMemory() const;  // bytes of the list

protected:
    using CostSum = CostInfo_CharacterAttributes::Sum;

    void AddCost(CostSum& sum, unsigned times = 1) const;

    explicit CharAttribute(const CharAttributeRow& row) : m_row(&row) {}
    CharAttribute(const CharAttribute&) = default;

    std::vector<float> m_values;  // per level

private:
    enum Affix { kPrefix, kSuffix, kModifier, kNumAffixes };
    enum Bound { kMin, kMax };

    void LoadAffix(Affix affix, const LoadTable& record, float percent, RandomUniform* generator);
    void LoadAffix(Affix affix, const LoadTable& record, float percent, Bound bound);

    const CharAttributeRow* m_row;
    std::array<float, kNumAffixes> m_affixValues{};
};

}  // namespace GAME
