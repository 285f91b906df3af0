#pragma once

#include <memory>

#include "game/attributes/AttributePak.h"
#include "game/items/Item.h"

namespace GAME {

class PetBonus;
class RacialBonus;

// Base of the items that can be socketed in equipment: relics and enchantments. There it gives the wearer the
// attributes that its record has at its own level.
class SocketedItem : public Item {
public:
    SocketedItem();
    ~SocketedItem() override;

    void Load(const LoadTable&) override;
    virtual bool ItemUseFilter(const Entity* target) const;  // whether its record allows equipment of that class

    // An item that is socketed already can't be used on anything.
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
    unsigned GetCostAtLevel(unsigned level, bool withStack) const;  // levels beyond the list use the last price
    const AttributePak& GetAttributes() const { return m_attributes; }
    const RacialBonus* GetRacialBonus() const { return m_racialBonus.get(); }  // null if there is none, as for the next
    const PetBonus* GetPetBonus() const { return m_petBonus.get(); }

    // Returns the item itself if it is the last of its stack; otherwise splits one off as a copy. Null if the copy
    // can't be created.
    SocketedItem* TakeOneOfStack();

    std::string GetRarityTag() const;  // from the record; empty: common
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
