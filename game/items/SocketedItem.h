#pragma once

#include <memory>

#include "game/combat/AttributePak.h"
#include "game/items/Item.h"

namespace GAME {

class ItemEquipment;
class PetBonus;
class RacialBonus;

// Base of what can be set into equipment: relics and enchantments. There it gives whoever wears the equipment what its
// record has at its own level.
class SocketedItem : public Item {
public:
    SocketedItem();
    ~SocketedItem() override;

    void Load(const LoadTable&) override;
    virtual bool ItemUseFilter(const Entity* target) const;  // whether its record allows equipment of that class

    // What equipment holds can't be used on anything.
    unsigned GetParentItem() const override { return m_parentItem; }
    void SetParentItem(unsigned itemId);
    virtual void InstallOnCharacter(Character&);
    virtual void RemoveFromCharacter(Character&);

    bool AreRequirementsMet(const Character*) const override;
    void GetUIRequirementText(const Character*, std::vector<GameTextLine>&) const override;
    unsigned GetItemCost(bool withStack) const override { return GetCostAtLevel(GetLevel(), withStack); }

    void GetCharAttributes(CharAttributeAccumulator&) const override;
    void GetSkillAttributes(SkillAttributeAccumulator&) const override;
    void GetOffensiveDamageAttributes(CombatAttributeAccumulator&, float scale) const override;
    void GetOffensiveModifierAttributes(CombatAttributeAccumulator&) const override;
    void GetRetaliationAttributes(CombatAttributeAccumulator&) const override;
    void GetDefenseAttributes(CombatAttributeAccumulator&) const override;
    void ContributeRacialBonusDamage(const std::vector<std::string>& races, RacialBonus_Damage&,
                                     float scale) const override;
    void ContributeRacialBonusDefense(const std::vector<std::string>& races, RacialBonus_Defense&) const override;

protected:
    unsigned GetLevel() const;
    void SetLevel(unsigned level) { ChangeRecord().var1 = level; }
    unsigned GetCostAtLevel(unsigned level, bool withStack) const;  // the last price for levels that have none
    const AttributePak& GetAttributes() const { return m_attributes; }
    const RacialBonus* GetRacialBonus() const { return m_racialBonus.get(); }  // null: none, like the next
    const PetBonus* GetPetBonus() const { return m_petBonus.get(); }

    // The item itself when it is the last of its stack, else one like it, which the stack then lacks. Null: it couldn't
    // be made.
    SocketedItem* TakeOneOfStack();

    std::string GetRarityTag() const;  // what its record says of it; empty: common
    std::string GetRecordText(const char* key) const;
    GraphicsTexture* GetRecordTexture(const char* key) const;
    void AppendBonusText(GameTextClass, std::vector<GameTextLine>&, bool strip) const;

private:
    AttributePak m_attributes;
    std::unique_ptr<RacialBonus> m_racialBonus;
    std::unique_ptr<PetBonus> m_petBonus;
    unsigned m_parentItem = 0;
};

}  // namespace GAME
