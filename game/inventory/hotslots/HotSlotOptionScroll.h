#pragma once

#include "game/inventory/hotslots/HotSlotOption.h"

namespace GAME {

// The scrolls of one record in the player's bags. It leaves the bar with the last of them.
class HotSlotOptionScroll : public HotSlotOption {
public:
    explicit HotSlotOptionScroll(const std::string& scrollName)
        : HotSlotOption(SLOT_TYPE::Scroll), m_scrollName(scrollName) {}
    explicit HotSlotOptionScroll(const HotSlotOption* source);  // from another class, copies only player and type

    void SetInfo(const std::string& bitmapUp, const std::string& bitmapDown, const std::wstring& text);

    ValidationResult Validate() const override;
    void Activate(bool targetingOnly, bool preventMovement, bool& needsTarget, bool& activated) override;

    HotSlotOptionStatus GetStatus() const override;
    float GetCooldownCompletion() const override;
    int GetNumberAvailable() const override;
    const char* GetBitmapNameUp() const override { return m_bitmapUpName.c_str(); }
    const char* GetBitmapNameDown() const override { return m_bitmapDownName.c_str(); }
    void GetRolloverText(std::vector<GameTextLine>&) const override;
    void GetDisplayName(std::wstring& out, bool) const override { out = m_defaultText; }

    void StreamProperties(IOStream*) override;
    void ReadProperties(CheckedReader&) override;
    void WriteProperties(CheckedWriter&) const override;

private:
    bool HasSameContent(const HotSlotOption&) const override;

    std::string m_scrollName;  // the record
    std::string m_bitmapUpName, m_bitmapDownName;
    std::wstring m_defaultText;
};

}  // namespace GAME
