#pragma once

#include <array>

#include "game/attributes/RecordRows.h"
#include "game/attributes/defense/DefenseAttribute.h"

namespace GAME {

// The armour of an item: the protection from its own record and its affixes, for the body region that it covers. Every
// store has one, even with no protection. The absorption percentage comes from the game engine.
class DefenseAttribute_BaseProtectionAbsorption : public DefenseAttribute {
public:
    DefenseAttribute_BaseProtectionAbsorption();

    // Creates an item's armour, with the affixes' contributions jittered.
    static std::unique_ptr<DefenseAttribute> Create_BaseAbsorptionProtection(const ItemRecords& records,
                                                                             float jitterPercent,
                                                                             RandomUniform* generator,
                                                                             CombatAttributeRegion region);

    bool LoadFromTable(const LoadTable& record, bool keepEmpty) override;
    void LoadFromTable(const ItemRecords& records);

    void CreateText(unsigned level, TextList& first, TextList& second, bool changesOnly) const override;
    void CreateNextText(unsigned, unsigned, TextList&, TextList&) const override {}
    void CreateRangeText(const DefenseAttribute& maximum, unsigned level, TextList& first,
                         TextList& second) const override;

    void AddToAccumulator(CombatAttributeAccumulator&, unsigned level, bool force) const override;
    void GetCostInfo(CostInfo_DefenseAttributes&) const override;

    // Scaling changes the record's own protection, jitter only what affixes add.
    void ScaleAttribute(float percent) override;
    void AddJitter(float percent, RandomUniform* generator) override;
    void MinJitter(float percent) override;
    void MaxJitter(float percent) override;
    void SetRegion(CombatAttributeRegion region) override { m_region = region; }

protected:
    bool RepeatsLevel(unsigned level) const;  // has the protection of the level below
    float GetProtection(unsigned level) const;
    float GetBonusProtection(unsigned level) const;

private:
    static constexpr size_t kNumAffixes = ItemRecords::kCount - 1;
    using AffixValues = std::array<float, kNumAffixes>;

    void JitterAffixes(float percent, auto change);

    float m_absorption = 0;                              // percent
    std::vector<float> m_protection, m_bonusProtection;  // per level
    AffixValues m_affixProtection{}, m_affixBonusProtection{};
    CombatAttributeRegion m_region{};
};

// The armour of a skill or an affix, which texts show as a bonus.
class DefenseAttribute_SkillProtectionAbsorption : public DefenseAttribute_BaseProtectionAbsorption {
public:
    void CreateText(unsigned level, TextList& first, TextList& second, bool changesOnly) const override;
    void CreateNextText(unsigned level, unsigned nextLevel, TextList& first, TextList& second) const override;
};

}  // namespace GAME
