#pragma once

#include "game/inventory/hotslots/HotSlotOption.h"

namespace GAME {

// All health potions or all mana potions in the player's bags. Activating it drinks the one that best fits the missing
// life or mana.
class HotSlotOptionPotion : public HotSlotOption {
public:
    explicit HotSlotOptionPotion(SLOT_TYPE type) : HotSlotOption(type) {}
    explicit HotSlotOptionPotion(const HotSlotOption* source) { DeepCopy(source); }

    // The appearance of all options of the type; empty until the host sets it.
    static void SetDefaultPotionData(SLOT_TYPE, const std::string& bitmapUp, const std::string& bitmapDown,
                                     const std::wstring& displayName);

    ValidationResult Validate() const override;
    void Activate(bool targetingOnly, bool preventMovement, bool& needsTarget, bool& activated) override;

    HotSlotOptionStatus GetStatus() const override;
    float GetCooldownCompletion() const override;
    int GetNumberAvailable() const override;
    const char* GetBitmapNameUp() const override;
    const char* GetBitmapNameDown() const override;
    void GetRolloverText(std::vector<GameTextLine>&) const override;
    void GetDisplayName(std::wstring& out, bool) const override;
};

}  // namespace GAME
