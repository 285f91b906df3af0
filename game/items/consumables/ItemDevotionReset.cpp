/*
 * Lets an item give back devotion points, but only while some are spent. `AllowUse`, `Use` and the
 * tooltip's last line all put the same question to the game engine, so they agree on when the item
 * works. The reset itself is left to the game's interface.
 */
#include "game/items/consumables/ItemDevotionReset.h"

#include "engine/data/LoadTable.h"
#include "game/character/Character.h"
#include "game/core/GameEngine.h"
#include "game/core/GameUIInterface.h"
#include "game/foundation/GameText.h"
#include "game/inventory/cursors/CursorHandlerItemUse.h"

namespace GAME {

REGISTER_CLASS(ItemDevotionReset, Item)

void ItemDevotionReset::Load(const LoadTable& record) {
    Consumable::Load(record);
    SetItemClassification(ItemClassification::Potion);
    // The line above gives the item the potion class whatever its record says, so the record's own
    // value is kept apart for `GetRecordClassification`.
    m_recordClassification = GameEngine::ResolveItemClassificationEnum(record.GetString("itemClassification"));
}

std::unique_ptr<CursorHandler> ItemDevotionReset::CreateSecondaryCursorHandler(const Character* character) {
    return AreRequirementsMet(character) ? std::make_unique<CursorHandlerDevotionReset>() : nullptr;
}

bool ItemDevotionReset::AllowUse(bool& consumed) const {
    return Item::AllowUse(consumed) && gGameEngine->DevotionPointsInUse();
}

void ItemDevotionReset::Use(Character* character) {
    // Asked again at the moment of use, so that a call with no point spent neither resets nor
    // plays the sound.
    if (!character || !character->IsMainPlayer() || !gGameEngine->DevotionPointsInUse()) return;
    if (GameUIInterface* ui = gGameEngine->GetUI()) ui->ResetDevotion();
    PlayUseSound();
}

void ItemDevotionReset::GetUIDisplayText(const Character* character, std::vector<GameTextLine>& lines) {
    Item::GetUIDisplayText(character, lines);
    AppendTagParagraph(GameTextClass::ItemBonuses, "tagDevotionReset", lines);
    AppendBlankGameTextLine(lines);
    GetUIRequirementText(character, lines);
    AppendDirections(gGameEngine->DevotionPointsInUse() ? "tagPotionDirections" : "tagDevotionNoPointsUsed", lines);
}

}  // namespace GAME
