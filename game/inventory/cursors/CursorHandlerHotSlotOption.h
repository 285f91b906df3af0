#pragma once

#include <memory>

#include "game/inventory/cursors/CursorHandler.h"
#include "game/inventory/hotslots/HotSlotOption.h"

namespace GAME {

// Carries a skill, potion or scroll to the hot-slot bar. The host makes it, hands its option to the bar, which keeps a
// copy, and cancels it.
class CursorHandlerHotSlotOption : public CursorHandler {
public:
    CursorHandlerHotSlotOption() : CursorHandler(kHotSlots) {}
    ~CursorHandlerHotSlotOption() override;

    void SetId(unsigned skillId) override;    // an id that isn't a skill empties the cursor
    void SetOption(HotSlotOption*) override;  // takes ownership
    HotSlotOption* GetOption() const override { return m_option.get(); }

    bool Cancel() override;
    bool IsComplete() const override { return !m_option; }
    void ActivateWorld() override { Cancel(); }
    void Render(GraphicsCanvas& canvas) const override { RenderPicture(canvas, m_picture, /*scaled=*/false); }

private:
    std::unique_ptr<HotSlotOption> m_option;
    GraphicsTexture* m_picture = nullptr;
};

}  // namespace GAME
