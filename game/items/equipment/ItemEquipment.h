#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "game/items/Item.h"
#include "game/items/equipment/EquipmentKind.h"
#include "game/items/equipment/ItemSkillAugment.h"

namespace GAME {

class ItemEnchantment;
class ItemRelic;
class ItemSet;
class PetBonus;
class RacialBonus;
struct EquipmentStats;

// Base of what a character wears or wields. It never stacks. Its attributes are rolled from its record, its affixes and
// its seed, to the same values on every machine. It has sockets for a relic, an enchantment and a transmute (another
// item's appearance).
class ItemEquipment : public Item {
    GAME_CLASS(ItemEquipment)
public:
    explicit ItemEquipment(const EquipmentKind& kind = kPlain);
    ~ItemEquipment() override;

    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    void InitializeItem() override;
    void OnDestroy() override;
    void UpdateSelf(int elapsedMs) override;
    void FastUpdate(int elapsedMs) override;

    bool IncrementStack(unsigned, unsigned&) override { return false; }
    bool DecrementStack(unsigned) override { return false; }
    bool IsStackFull() const override { return true; }
    unsigned GetMaxStackSize() const override { return 1; }

    // --- Type and properties -----------------------------------------------------------------------------------------
    Item_Type GetItemType() const override { return m_kind.itemType; }
    Market_TypeEnum GetItemMarketType() const override { return m_kind.marketType; }
    EquipmentHandTypes GetRightHandType() const override { return m_kind.rightHand; }
    EquipmentHandTypes GetLeftHandType() const override { return m_kind.leftHand; }
    const EquipmentStats& GetStats() const { return *m_stats; }
    CombatAttributeRegion GetProtectionRegion() const { return m_kind.protectionRegion; }
    virtual std::string GetAttachPoint() const { return m_attachPoint; }  // on the wearer; empty: hidden
    GraphicsTexture* GetBitmap() const override;
    void GetBitmapName(std::string& out) const override { out = GetOwnBitmap(); }
    GraphicsTexture* GetUIBitmapOverlay() const override;

    // --- Requirements and price -------------------------------------------------------------------------------------
    // The requirements of socketed items count too.
    unsigned GetLevelRequirement() const override;
    unsigned GetStrengthRequirement() const override;
    unsigned GetDexterityRequirement() const override;
    unsigned GetIntelligenceRequirement() const override;
    bool AreRequirementsMet(const Character*) const override;
    unsigned GetItemCost(bool withStack) const override;
    float GetTotalAttrCostCount() const override;
    void DumpCostAttributes() const override;
    bool ResolveEquationVariable(const char* name, float& value) const override;

    // Null, an empty text or one that doesn't compile clears the formula.
    void SetItemCostEquation(const char* text);
    void SetStrengthEquation(const char* text);
    void SetDexterityEquation(const char* text);
    void SetIntelligenceEquation(const char* text);
    void SetLevelRequirementEquation(const char* text);

    // --- Attributes given to the wearer ------------------------------------------------------------------------------
    void GetCharAttributes(CharAttributeAccumulator&) const override;
    void GetSkillAttributes(SkillAttributeAccumulator&) const override;
    void GetOffensiveDamageAttributes(CombatAttributeAccumulator&, float scale) const override;
    void GetOffensiveModifierAttributes(CombatAttributeAccumulator&) const override;
    void GetRetaliationAttributes(CombatAttributeAccumulator&) const override;
    void GetDefenseAttributes(CombatAttributeAccumulator&) const override;
    void GetConversionAttributes(ConversionAttributeAccumulator&) const override;
    void ContributeRacialBonusDamage(const std::vector<std::string>& races, RacialBonus_Damage&,
                                     float scale) const override;
    void ContributeRacialBonusDefense(const std::vector<std::string>& races, RacialBonus_Defense&) const override;
    void AttachItem(Character*, const std::string& attachPoint) override;
    void DetachItem(Character*) override;

    // --- Socketed items ----------------------------------------------------------------------------------------------
    // The equipment owns what is added, and destroys what it replaces; adding what it already holds does nothing. Its
    // replica info names what it holds. Changes to a worn item are also applied to the copies that the interface shows.
    void AddRelic(const std::string& relicName, const std::string& relicBonus, unsigned var1, unsigned relicSeed);
    void AddRelic(ItemRelic* relic);
    ItemRelic* RemoveRelic();  // the caller owns it; null: there was none
    ItemRelic* GetRelic() const;
    bool HasRelic() const { return GetRelic() != nullptr; }

    void AddEnchantment(const std::string& enchantmentName, unsigned enchantmentLevel, unsigned enchantmentSeed);
    void AddEnchantment(ItemEnchantment* enchantment);
    ItemEnchantment* RemoveEnchantment();  // as RemoveRelic
    ItemEnchantment* GetEnchantment() const;
    bool HasEnchantment() const { return GetEnchantment() != nullptr; }

    void AddTransmute(const std::string& name);
    void AddTransmute(Item* item);
    void RemoveTransmute();
    Item* GetTransmute() const;
    bool HasTransmute() const { return GetTransmute() != nullptr; }
    virtual void UpdateTransmute();  // applies the transmute's appearance
    void UpdateReplicaInfo() override;

    // --- Tooltip ----------------------------------------------------------------------------------------------------
    void SetEquippedItems(const std::vector<unsigned>& itemIds, const std::string& tag, bool flag) override;
    void SetFocusThisFrame(bool focus) override { m_isFocused = focus; }
    void GetUIDisplayText(const Character*, std::vector<GameTextLine>&) override;
    void GetUIRequirementText(const Character*, std::vector<GameTextLine>&) const override;

    // Steps of the roll: each adds the bonus of one record to those that the item has.
    void CreateItemRacialBonus(const LoadTable* record);
    void CreateItemPetBonus(const std::string& recordName, float jitterPercent);

    void UpdateFX();                    // attaches the effect of an enchanted weapon
    void CompareDPS(const Character*);  // with what that character holds; the DPS texts show the result

    // Parts of the attribute text. `second` selects the value without relic and enchantment.
    void GetUIDisplayText_DPS(std::vector<GameTextLine>&, bool second) const;
    void GetUIDisplayText_OffhandDPS(std::vector<GameTextLine>&, bool second) const;
    void GetUIDisplayText_RacialBonus(std::vector<GameTextLine>&) const;
    void GetUIDisplayText_PetBonus(std::vector<GameTextLine>&) const;

protected:
    static const EquipmentKind kPlain;

    virtual void InitializeEquipmentSpecial(const LoadTable* /*prefix*/, const LoadTable* /*suffix*/,
                                            const LoadTable* /*modifier*/) {}  // the last step of the roll
    virtual void CreateUIAttributeText(std::vector<GameTextLine>&) {}          // the subclass's attribute text

    // The first line: whether it is enchanted, how rare it is, and what it is.
    void AppendKindText(std::vector<GameTextLine>&, const std::string& typeTag) const;
    void AppendKindText(std::vector<GameTextLine>&, const std::string& classTag, const std::string& typeTag) const;
    std::wstring GetNameWithAffixes() const;

    const EquipmentKind& GetKind() const { return m_kind; }
    ItemEquipment* GetTransmuteSource() const;  // the item whose appearance it has; null: its own
    EquipmentStats& ChangeStats() { return *m_stats; }
    const std::string& GetNameTag() const { return m_nameTag; }
    const std::string& GetQualityTag() const { return m_qualityTag; }
    const std::string& GetStyleTag() const { return m_styleTag; }
    const std::string& GetPrefixTag() const { return m_prefix.nameTag; }
    const std::string& GetSuffixTag() const { return m_suffix.nameTag; }

private:
    struct Affix {
        std::string nameTag;
        bool isNameHidden = false;
        unsigned cost = 0;
        float damageScale = 0;  // percent
        int levelRequirement = 0;
    };

    const std::string& GetOwnBitmap() const;
    ItemSet* GetItemSet() const;  // null: it belongs to none

    // The roll
    void Roll(const LoadTable& own);
    void ForgetRoll(const LoadTable& record);
    void LoadAffix(Affix& affix, const LoadTable* record);
    void ApplyFormulas();

    // What the roll gives to a wearer
    void InstallSkills(Character&) const;
    void RemoveSkills(Character&) const;
    void InstallPetBonuses(Character&) const;
    void RemovePetBonuses(Character&) const;

    void ForEachSocketed(auto call) const;  // the relic, then the enchantment
    void UpdateSet(Character&, void (Character::*change)(const std::string& set, const std::string& item),
                   void (ItemSet::*changeSkills)(Character&, int pieces) const) const;

    // Socketed items
    ItemEquipment* GetDisplayCopy() const;  // on the display player and on the paper doll; null: there is none
    ItemEquipment* GetPaperDollCopy() const;
    void InsertRelic(ItemRelic& relic);
    void DestroyRelic();
    void NoteRelic(const ItemRelic& relic);  // stores it in the replica info, as does the next
    void InsertEnchantment(ItemEnchantment& enchantment);
    void DestroyEnchantment();
    void NoteEnchantment(const ItemEnchantment& enchantment);
    void DestroyFX();

    void AppendDPS(std::vector<GameTextLine>&, const char* tag, float difference) const;
    bool IsCompared() const;
    bool IsComparedBare() const;

    static const EquationVariables<ItemEquipment> s_variables;

    const EquipmentKind& m_kind;
    std::unique_ptr<EquipmentStats> m_stats;
    std::string m_nameTag, m_qualityTag, m_styleTag;
    std::string m_bitmap, m_bitmapFemale;
    std::string m_itemSetName;
    std::string m_attachPoint;
    Affix m_prefix, m_suffix;
    ItemSkillAugment m_skillAugment;
    std::vector<std::unique_ptr<RacialBonus>> m_racialBonuses;
    std::vector<std::unique_ptr<PetBonus>> m_petBonuses;       // one per record; these are installed
    std::vector<std::unique_ptr<PetBonus>> m_shownPetBonuses;  // for the tooltip: merged by pet type

    const EquationAlgebra* m_costFormula = nullptr;  // all formulas are shared
    const EquationAlgebra* m_strengthFormula = nullptr;
    const EquationAlgebra* m_dexterityFormula = nullptr;
    const EquationAlgebra* m_intelligenceFormula = nullptr;
    const EquationAlgebra* m_levelFormula = nullptr;
    float m_attributeScalePercent = 0;
    float m_marketAdjustmentPercent = 0;
    unsigned m_petBonusCost = 0;
    unsigned m_formulaCost = 0;

    unsigned m_relicId = 0, m_enchantmentId = 0, m_transmuteId = 0;
    unsigned m_enchantmentEffectId = 0;

    // The difference in damage per second from the equipped weapons.
    struct Comparison {
        float mainHand = 0, mainHandBare = 0;  // bare: without relics and enchantments
        float offHand = 0, offHandBare = 0;
        bool hasOffHand = false;
    };
    Comparison m_comparison;
    std::vector<unsigned> m_equippedItems, m_comparedItems;
    std::string m_comparisonTag;
    bool m_comparisonFlag = false;
    bool m_isFocused = true;  // got the focus since the last comparison
};

}  // namespace GAME
