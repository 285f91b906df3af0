#pragma once

#include "game/inventory/HotSlotTypes.h"

namespace GAME {

class CheckedReader;
class CheckedWriter;
class Player;

// What the interface shows of a slot.
enum class HotSlotOptionStatus : int {
    Unavailable = 0,
    Ready = 1,
    CoolingDown = 2,
    NotEnoughMana = 3,
    NoneCarried = 4,
    NotReady = 5,
    WrongWeapon = 6,
};

// What lies in a slot: a skill, a kind of potion or a scroll.
class HotSlotOption {
public:
    using SLOT_TYPE = GAME::SLOT_TYPE;

    explicit HotSlotOption(SLOT_TYPE type) : m_storedType(type) {}
    virtual ~HotSlotOption() = default;

    virtual unsigned GetSkillId() const { return 0; }
    SLOT_TYPE GetType() const { return m_storedType; }

private:
    SLOT_TYPE m_storedType;
};

// The player's bar of skills, potions and scrolls. A member of the player.
class PlayerHotSlotCtrl {
public:
    explicit PlayerHotSlotCtrl(Player*) {}
    virtual ~PlayerHotSlotCtrl() = default;

    void Update(int /*elapsedMs*/) {}
    void SetToDefaults() {}
    bool IsInDefaultState() const { return true; }

    // The activated option that waits for its target, which it then does no more. The first one gives the mouse
    // button's when none waits.
    HotSlotOption* GetActiveSlotOption(bool /*primary*/) { return nullptr; }
    HotSlotOption* GetActiveSlotOption() { return nullptr; }
    HotSlotOptionStatus GetSecondaryStatus() const { return HotSlotOptionStatus::Unavailable; }
    void ActivateSecondarySlot() {}
    void SetDisableHotSlotsOverride(bool disable) { m_isDisabled = disable; }  // the mouse buttons only move then
    bool GetDisableHotSlotsOverride() const { return m_isDisabled; }

    void WriteProperties(CheckedWriter&) const;
    void ReadProperties(CheckedReader&, unsigned version);

private:
    bool m_isDisabled = false;
};

}  // namespace GAME
