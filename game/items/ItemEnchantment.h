#pragma once

#include "game/foundation/InterfaceSound.h"
#include "game/items/SocketedItem.h"

namespace GAME {

// What is spread on equipment to strengthen it. It takes the place of the enchantment that was there.
class ItemEnchantment : public SocketedItem {
    GAME_CLASS(ItemEnchantment)
public:
    static constexpr const char* kNameTag = "tagEnchantmentName";
    static constexpr const char* kUsableTag = "tagEnchantmentUsable";
    static constexpr const char* kUnusableTag = "tagEnchantmentUnusable";

    void Load(const LoadTable&) override;
    void OnDestroy() override;
    Item_Type GetItemType() const override;
    void SetEnchantmentLevel(unsigned level) { SetLevel(level); }

    virtual bool CanBeUsedOn(Entity* target, bool, bool& isEquipment) const;
    // Always false: it is never used up. The flag says whether it has to leave the place where it lay.
    virtual bool UseOn(Entity* target, bool playSound, bool& consumed);
    std::unique_ptr<CursorHandler> CreateSecondaryCursorHandler(const Character*) override;  // null: not strong enough

    void GetOffensiveDamageAttributes(CombatAttributeAccumulator&, float) const override;  // never scaled

    // Its effect on the weapon that has it, one for long blades and one for the rest, and where that sits.
    std::string GetLongFXName() const { return GetRecordText("longFX"); }
    std::string GetRoundFXName() const { return GetRecordText("roundFX"); }
    std::string GetAttachPointName() const { return GetRecordText("attachPointName"); }

    GraphicsTexture* GetBitmap() const override { return GetRecordTexture("bitmap"); }
    void GetBitmapName(std::string& out) const override { out = GetRecordText("bitmap"); }
    std::string GetHintTag() const override { return "tagCraftingItemType01"; }
    void GetUIDisplayText(const Character*, std::vector<GameTextLine>&) override;
    virtual void GetBoundUIDisplayText(const Character*, std::vector<GameTextLine>&,
                                       bool notAvailable);  // in the equipment's

private:
    InterfaceSound m_useSound;
};

}  // namespace GAME
