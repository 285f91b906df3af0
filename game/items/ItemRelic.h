#pragma once

#include "game/items/Item.h"

namespace GAME {

class ItemEquipment;

// An item that is gathered in pieces of one record. Equipment can hold one; only complete ones stack.
class ItemRelic : public Item {
    GAME_CLASS(ItemRelic)
public:
    ItemRelic() { SetRelicLevel(1); }

    void Load(const LoadTable&) override;
    void InitializeItem() override;
    bool IsComplete() const override { return GetRelicLevel() >= m_completionLevel; }
    bool IncrementStack(unsigned count, unsigned& overflow) override;
    bool DecrementStack(unsigned count) override;
    bool IsStackFull() const override { return !IsComplete() || Item::IsStackFull(); }
    unsigned GetMaxStackSize() const override { return IsComplete() ? Item::GetMaxStackSize() : 1; }

    virtual void SetRelicLevel(unsigned);
    virtual unsigned GetRelicLevel() const { return GetRecord().var1; }  // pieces held
    virtual unsigned GetCompletionLevel() const { return m_completionLevel; }
    // Whether it adds its pieces to another relic or goes into equipment.
    virtual bool CanRelicBeUsedOn(Entity* target, bool allowEquipment, bool, bool& intoEmptySlot) const;
    // True: it is used up. The flag says whether it has to leave the place where it lay.
    virtual bool UseRelicOn(Item* /*target*/, bool /*isMainPlayer*/, bool& /*consumed*/, Character*,
                            unsigned /*reservedId*/) {
        return false;
    }
    void PlayCompleteSound() {}
    virtual bool TestCompatibility(const ItemRelic* other) const;  // an incomplete one of the same record

    // The equipment that holds it; 0: none.
    unsigned GetParentItem() const { return m_parentItem; }
    void SetParentItem(unsigned itemId) { m_parentItem = itemId; }
    void InstallOnCharacter(Character&) {}
    void RemoveFromCharacter(Character&) {}
    virtual GraphicsTexture* GetRelicOverlayBitmap(bool /*small*/) { return nullptr; }  // over the equipment's picture
    virtual void GetBoundUIDisplayText(const Character*, std::vector<GameTextLine>&, bool /*grayed*/) {}

private:
    unsigned m_completionLevel = 0;  // pieces needed
    unsigned m_parentItem = 0;
};

// What is spread on equipment to strengthen it.
class ItemEnchantment : public Item {
    GAME_CLASS(ItemEnchantment)
public:
    virtual bool CanBeUsedOn(Entity* /*target*/, bool, bool&) const { return false; }
    virtual bool UseOn(Item* /*target*/, bool /*isMainPlayer*/, bool& /*consumed*/) { return false; }  // like a relic

    unsigned GetParentItem() const { return m_parentItem; }  // like a relic
    void SetParentItem(unsigned itemId) { m_parentItem = itemId; }
    virtual void InstallOnCharacter(Character&) {}
    virtual void RemoveFromCharacter(Character&) {}
    virtual void GetBoundUIDisplayText(const Character*, std::vector<GameTextLine>&, bool /*notAvailable*/) {}

    // Its effect on the weapon that has it, one for long blades and one for the rest, and where that sits.
    std::string GetLongFXName() const { return {}; }
    std::string GetRoundFXName() const { return {}; }
    std::string GetAttachPointName() const { return {}; }

private:
    unsigned m_parentItem = 0;
};

// What gives equipment the looks of something else.
class ItemTransmuter : public Item {
    GAME_CLASS(ItemTransmuter)
public:
    virtual bool UseOn(Item* /*target*/, bool /*isMainPlayer*/, bool& /*consumed*/) { return false; }  // like a relic

    ItemEquipment* GetTransmute() const { return nullptr; }  // whose looks it gives; null: it has none yet
    std::string GetTransmuteTag() const { return {}; }
};

}  // namespace GAME
