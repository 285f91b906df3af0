#pragma once

#include "game/inventory/hotslots/HotSlotOption.h"

namespace GAME {

// All health potions or all mana potions in the player's bags. It drinks the one that fits best what is missing.
class HotSlotOptionPotion : public HotSlotOption {
public:
    explicit HotSlotOptionPotion(SLOT_TYPE type) : HotSlotOption(type) {}
    explicit HotSlotOptionPotion(const HotSlotOption* source) { DeepCopy(source); }

    // How all options of the type look; empty until the host says it.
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
