#pragma once

#include "game/foundation/InterfaceSound.h"
#include "game/items/SocketedItem.h"

namespace GAME {

// An item that is applied to equipment to strengthen it. It replaces any previous enchantment.
class ItemEnchantment : public SocketedItem {
    GAME_CLASS(ItemEnchantment)
public:
    static constexpr const char* kNameTag = "tagEnchantmentName";
    static constexpr const char* kUsableTag = "tagEnchantmentUsable";
    static constexpr const char* kUnusableTag = "tagEnchantmentUnusable";

    void Load(const LoadTable&) override;
    Item_Type GetItemType() const override { return Item_Type::Enchantment; }
    void SetEnchantmentLevel(unsigned level) { SetLevel(level); }

    virtual bool CanBeUsedOn(Entity* target, bool, bool& isEquipment) const;
    // Always returns false, since the item is never used up. `consumed` is true if this object itself went into the
    // equipment, so that the caller must remove it from its sack.
    virtual bool UseOn(Entity* target, bool playSound, bool& consumed);
    // Null if the character doesn't meet the requirements.
    std::unique_ptr<CursorHandler> CreateSecondaryCursorHandler(const Character*) override;

    void GetOffensiveDamageAttributes(CombatAttributeAccumulator&, float) const override;  // never scaled

    // The effects on the enchanted weapon, one for long blades and one for the rest, and their attach point.
    std::string GetLongFXName() const { return GetRecordText("longFX"); }
    std::string GetRoundFXName() const { return GetRecordText("roundFX"); }
    std::string GetAttachPointName() const { return GetRecordText("attachPointName"); }

    GraphicsTexture* GetBitmap() const override { return GetRecordTexture("bitmap"); }
    void GetBitmapName(std::string& out) const override { out = GetRecordText("bitmap"); }
    std::string GetHintTag() const override { return "tagCraftingItemType01"; }
    void GetUIDisplayText(const Character*, std::vector<GameTextLine>&) override;
    virtual void GetBoundUIDisplayText(const Character*, std::vector<GameTextLine>&,
                                       bool notAvailable);  // for the equipment's tooltip

private:
    InterfaceSound m_useSound;
};

}  // namespace GAME
