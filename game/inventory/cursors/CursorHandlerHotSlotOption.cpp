/*
 * Keeps the carried option and its picture in step by sending every change through SetOption, so
 * that an empty cursor has neither.
 */
#include "game/inventory/cursors/CursorHandlerHotSlotOption.h"

#include "engine/core/Engine.h"
#include "engine/graphics/GraphicsEngine.h"
#include "engine/objects/ObjectManager.h"
#include "game/inventory/hotslots/HotSlotOptionSkill.h"
#include "game/skills/Skill.h"

namespace GAME {

CursorHandlerHotSlotOption::~CursorHandlerHotSlotOption() {
    if (gEngine) gEngine->GetGraphicsEngine()->UnloadTexture(m_picture);
}

void CursorHandlerHotSlotOption::SetId(unsigned skillId) {
    if (!ObjectManager::GetObject<Skill>(skillId)) return SetOption(nullptr);
    auto option = std::make_unique<HotSlotOptionSkill>(skillId);
    // The option gets the player as known at this moment, so SetPlayer has to come before SetId.
    option->SetPlayer(GetPlayer());
    SetOption(option.release());
}

void CursorHandlerHotSlotOption::SetOption(HotSlotOption* option) {
    // Resetting to the pointer already owned would delete the option that is read below.
    if (option != m_option.get()) m_option.reset(option);
    GraphicsEngine& graphics = *gEngine->GetGraphicsEngine();
    graphics.UnloadTexture(m_picture);
    m_picture = option ? graphics.LoadTexture(option->GetBitmapNameUp()) : nullptr;
}

bool CursorHandlerHotSlotOption::Cancel() {
    SetOption(nullptr);
    return true;
}

}  // namespace GAME
