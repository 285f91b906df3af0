#pragma once

#include <array>
#include <memory>
#include <vector>

#include "game/inventory/hotslots/HotSlotOption.h"

namespace GAME {

class HotSlotOptionSkill;

// The player's bar of skills, potions and scrolls; a member of the player. The host fills and activates the slots, and
// the states of the player's controller ask it what a mouse button does. Equal options in several slots are one object.
// An index beyond the bar is an empty slot.
class PlayerHotSlotCtrl {
public:
    static constexpr unsigned kNumSlots = 36;
    // Each mouse button has two consecutive slots: for the primary weapon set and for the alternate set.
    static constexpr unsigned kPrimarySlot = 10, kSecondarySlot = 12;
    static constexpr unsigned kHealthPotionSlot = 24, kManaPotionSlot = 25;  // these accept only their own potion type

    explicit PlayerHotSlotCtrl(Player* player = nullptr) : m_player(player) {}
    PlayerHotSlotCtrl(const PlayerHotSlotCtrl&);  // copies the options too
    PlayerHotSlotCtrl& operator=(const PlayerHotSlotCtrl&) = delete;
    virtual ~PlayerHotSlotCtrl() = default;

    void SetPlayer(Player* player) { m_player = player; }
    void Update(int elapsedMs);  // drops what can't be used any more, and refills the slots that are never empty
    void SetToDefaults();        // fills the empty slots with a new player's defaults
    bool IsInDefaultState() const;
    bool HoldsSkill(unsigned skillId) const;

    // --- Slots by index ----------------------------------------------------------------------------------------------
    void SetHotSlot(unsigned index, const HotSlotOption*);  // keeps a copy; null empties the slot
    HotSlotOption* GetHotSlotOption(unsigned index) const { return m_player ? At(index) : nullptr; }
    void ActivateHotSlot(unsigned index, bool targetingOnly);
    bool IsHotSlotActive(unsigned index) const;  // it was just used, or waits for its target
    HotSlotOptionStatus GetSlotStatus(unsigned index) const;

    // --- The mouse buttons, for the active weapon set. An option that isn't used at once stays active. ---------------
    void SetPrimarySlot(const HotSlotOption* option) { SetHotSlot(ForWeaponSet(kPrimarySlot), option); }
    HotSlotOption* GetPrimarySlot() const { return At(ForWeaponSet(kPrimarySlot)); }
    void ActivatePrimarySlot() { Activate(ForWeaponSet(kPrimarySlot), /*targetingOnly=*/true); }
    bool IsPrimarySlotActive() const { return IsActiveOption(GetPrimarySlot()); }
    HotSlotOptionStatus GetPrimaryStatus() const { return GetSlotStatus(ForWeaponSet(kPrimarySlot)); }

    void SetSecondarySlot(const HotSlotOption* option) { SetHotSlot(ForWeaponSet(kSecondarySlot), option); }
    HotSlotOption* GetSecondarySlot() const { return At(ForWeaponSet(kSecondarySlot)); }
    void ActivateSecondarySlot() { Activate(ForWeaponSet(kSecondarySlot), /*targetingOnly=*/true); }
    bool IsSecondarySlotActive() const { return IsActiveOption(GetSecondarySlot()); }
    HotSlotOptionStatus GetSecondaryStatus() const { return GetSlotStatus(ForWeaponSet(kSecondarySlot)); }

    // The buttons have no skills apart from their slots.
    void SetPrimarySkillId(unsigned) {}
    void SetSecondarySkillId(unsigned) {}
    unsigned GetPrimarySkillId() const { return 0; }
    unsigned GetSecondarySkillId() const { return 0; }

    // --- The potion slots --------------------------------------------------------------------------------------------
    HotSlotOption* GetHealthPotionSlot() const { return At(kHealthPotionSlot); }
    void ActivateHealthPotionSlot() { ActivateHotSlot(kHealthPotionSlot, /*targetingOnly=*/true); }
    bool IsHealthPotionSlotActive() const { return IsActiveOption(GetHealthPotionSlot()); }
    HotSlotOptionStatus GetHealthPotionStatus() const { return GetSlotStatus(kHealthPotionSlot); }

    HotSlotOption* GetManaPotionSlot() const { return At(kManaPotionSlot); }
    void ActivateManaPotionSlot() { ActivateHotSlot(kManaPotionSlot, /*targetingOnly=*/true); }
    bool IsManaPotionSlotActive() const { return IsActiveOption(GetManaPotionSlot()); }
    HotSlotOptionStatus GetManaPotionStatus() const { return GetSlotStatus(kManaPotionSlot); }

    // --- The active option: it was activated and waits for the next click --------------------------------------------
    bool IsAnySlotActive() const { return m_activeOption != nullptr; }
    bool IsAnyActiveTargetingNeeded() const { return m_isTargetingNeeded; }
    HotSlotOption* GetActiveSlotOption() const { return m_activeOption; }
    // Returns and deactivates the active option; without one, the button's option.
    HotSlotOption* GetActiveSlotOption(bool primary);
    bool DeactivateActiveSlot();  // false: none was active

    void SetPreventMovement(bool prevent) { m_preventsMovement = prevent; }  // skills are used where the player stands
    // While disabled, the mouse buttons only move the player.
    void SetDisableHotSlotsOverride(bool disable) { m_isDisabled = disable; }
    bool GetDisableHotSlotsOverride() const { return m_isDisabled; }

    // --- Saves. Skills and equipment are read before the bar, which finds its skills among them. ---------------------
    void WriteProperties(CheckedWriter&) const;
    void ReadProperties(CheckedReader&, unsigned version);

private:
    HotSlotOption* At(unsigned index) const { return index < kNumSlots ? m_slots[index].get() : nullptr; }
    unsigned ForWeaponSet(unsigned buttonSlot) const;
    bool IsActiveOption(const HotSlotOption*) const;
    void Activate(unsigned index, bool targetingOnly);

    void Validate();
    void Rebind(const std::vector<HotSlotOptionSkill*>&);
    void RefillFixedSlots();
    void SetToDefault(unsigned index, SLOT_TYPE);
    unsigned GetDefaultSkillId() const;

    Player* m_player;
    std::array<std::shared_ptr<HotSlotOption>, kNumSlots> m_slots;
    HotSlotOption* m_activeOption = nullptr;  // points to a slot's option
    bool m_isTargetingNeeded = false;
    bool m_preventsMovement = false;
    bool m_isDisabled = false;
    int m_validationCountdownMs = 0;
};

}  // namespace GAME
