/*
 * Casts the skill named in the item's record for the character that uses the item. `m_skill`
 * finds, casts and describes the skill, while this class adds the sound and the rules for items
 * that last.
 */
#include "game/items/consumables/ItemUsableSkill.h"

#include "engine/data/LoadTable.h"
#include "game/core/GameEngine.h"
#include "game/core/GameTypes.h"
#include "game/inventory/cursors/CursorHandlerItemUse.h"
#include "game/player/Player.h"

namespace GAME {

REGISTER_CLASS(ItemUsableSkill, Item)

void ItemUsableSkill::Load(const LoadTable& record) {
    Consumable::Load(record);
    SetItemClassification(ItemClassification::Scroll);
    m_skill.Load(record);
    m_isInfinite = record.GetBool("infiniteUse");
}

void ItemUsableSkill::Use(Character* character) {
    if (!character) return;
    PlayUseSoundAt(*character);
    m_skill.Cast(*character);
}

// An item that is used up casts at any time. One that lasts waits until its skill is available.
bool ItemUsableSkill::AllowUse(bool& consumed) const {
    // The result is dropped; the call matters for what it may write to `consumed`, which an
    // infinite item then overrides with false.
    Item::AllowUse(consumed);
    if (!m_isInfinite) return true;
    consumed = false;
    const Player* user = gGameEngine->GetMainPlayer();
    // With no main player there is no skill to ask about, so the use is allowed.
    return !user || m_skill.IsAvailable(*user);
}

std::unique_ptr<CursorHandler> ItemUsableSkill::CreateSecondaryCursorHandler(const Character* character) {
    return AreRequirementsMet(character) ? std::make_unique<CursorHandlerItemUse>() : nullptr;
}

void ItemUsableSkill::GetUIDisplayText(const Character* character, std::vector<GameTextLine>& lines) {
    Item::GetUIDisplayText(character, lines);
    m_skill.AppendText(*this, character, "tagItemUseDirections", lines);
}

}  // namespace GAME
