#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/items/PicturedItem.h"

namespace GAME {

// A crafted item that is worn in a slot of its own. Its wearer gets what its own record has and what the record of its
// completion bonus has. The bonus is rolled once, and travels as the `relicBonus` of its `ItemReplicaInfo`.
class ItemArtifact : public PicturedItem {
    GAME_CLASS(ItemArtifact)
public:
    using ItemArtifactClass = GAME::ItemArtifactClass;

    ItemArtifact();
    ~ItemArtifact() override;

    void Load(const LoadTable&) override;
    void InitializeItem() override;
    void OnDestroy() override;
    Item_Type GetItemType() const override { return Item_Type::Artifact; }
    Market_TypeEnum GetItemMarketType() const override;
    ItemArtifactClass GetArtifactClass() const { return m_class; }

    bool IncrementStack(unsigned, unsigned&) override { return false; }
    bool DecrementStack(unsigned) override { return false; }
    bool IsStackFull() const override { return true; }
    unsigned GetMaxStackSize() const override { return 1; }

    bool AreRequirementsMet(const Character*) const override;
    void GetUIRequirementText(const Character*, std::vector<GameTextLine>&) const override;
    unsigned GetItemCost(bool withStack) const override;

    void AttachItem(Character*, const std::string& attachPoint) override;
    void DetachItem(Character*) override;
    void GetCharAttributes(CharAttributeAccumulator&) const override;
    void GetSkillAttributes(SkillAttributeAccumulator&) const override;
    void GetOffensiveDamageAttributes(CombatAttributeAccumulator&, float scale) const override;
    void GetOffensiveModifierAttributes(CombatAttributeAccumulator&) const override;
    void GetRetaliationAttributes(CombatAttributeAccumulator&) const override;
    void GetDefenseAttributes(CombatAttributeAccumulator&) const override;
    void GetConversionAttributes(ConversionAttributeAccumulator&) const override;
    void ContributeRacialBonusDamage(const std::vector<std::string>& races, RacialBonus_Damage&,
                                     float scale) const override;
    virtual void ContributeRacialBonusDamage(const std::vector<std::string>& races, RacialBonus_Damage&) const;
    void ContributeRacialBonusDefense(const std::vector<std::string>& races, RacialBonus_Defense&) const override;

    std::string GetHintTag() const override { return "tagCraftingItemType00"; }
    void GetUIDisplayText(const Character*, std::vector<GameTextLine>&) override;
    virtual void GetBoundUIDisplayText(const Character*, std::vector<GameTextLine>&);  // for its formula's tooltip

private:
    struct Powers;  // the attributes and skills from one record

    void Roll(const LoadTable& record);
    void RollBonusName(const std::string& tableName);
    void InstallOn(Character&) const;
    void RemoveFrom(Character&) const;

    void AppendHead(std::vector<GameTextLine>&) const;
    void AppendPowers(const Character*, std::vector<GameTextLine>&) const;
    void AppendCompletionBonus(std::vector<GameTextLine>&) const;

    ItemArtifactClass m_class = ItemArtifactClass::Lesser;
    std::unique_ptr<Powers> m_own, m_bonus;  // never null
};

}  // namespace GAME
