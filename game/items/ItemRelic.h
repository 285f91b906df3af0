#pragma once

#include "game/items/Item.h"

namespace GAME {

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
    virtual bool TestCompatibility(const ItemRelic* other) const;  // an incomplete one of the same record

    unsigned GetParentItem() const { return 0; }  // the equipment that holds it; 0: none

private:
    unsigned m_completionLevel = 0;  // pieces needed
};

// What is spread on equipment to strengthen it.
class ItemEnchantment : public Item {
    GAME_CLASS(ItemEnchantment)
public:
    virtual bool CanBeUsedOn(Entity* /*target*/, bool, bool&) const { return false; }
    virtual bool UseOn(Item* /*target*/, bool /*isMainPlayer*/, bool& /*consumed*/) { return false; }  // like a relic
};

// What gives equipment the looks of something else.
class ItemTransmuter : public Item {
    GAME_CLASS(ItemTransmuter)
public:
    virtual bool UseOn(Item* /*target*/, bool /*isMainPlayer*/, bool& /*consumed*/) { return false; }  // like a relic
};

}  // namespace GAME
