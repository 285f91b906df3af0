/*
 * Presents a lore note, and on its use puts a copy into the main player's codex and grants the
 * experience bonus. Whether the note is known isn't stored in it: IsKnown asks the codex by the
 * note's object name, and the answer governs the note's visibility, its use and its tooltip. A
 * note can therefore be rewarded only until its copy is in the codex.
 */
#include "game/items/story/ItemNote.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "engine/graphics/Cue.h"
#include "game/core/GameEngine.h"
#include "game/core/GameUIInterface.h"
#include "game/foundation/GameEvents.h"
#include "game/foundation/GameText.h"
#include "game/inventory/cursors/CursorHandlerItemUse.h"
#include "game/items/Bonus.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"

namespace GAME {

REGISTER_CLASS(ItemNote, Item)

ItemNote::ItemNote() { SetItemClassification(ItemClassification::Lore); }

void ItemNote::Load(const LoadTable& record) {
    PicturedItem::Load(record);
    // Set again after the base class has loaded, so that the note counts as lore whatever that
    // load did to the classification.
    SetItemClassification(ItemClassification::Lore);
    SetBitmapName(record.GetString("noteBitmap"));
    m_width = record.GetInt("noteWidth", kDefaultWidth);
    m_codexTitleTag = record.GetString("codexTitle");
    m_codexSubHeadingTag = record.GetString("subHeading");
    const auto difficulty = static_cast<unsigned>(gEngine->GetGameInfo()->GetDifficulty());
    // A negative bonus becomes 0, as the cast would otherwise turn it into a huge one.
    m_experience = static_cast<unsigned>(std::max(0, record.GetInt("experienceBonus", difficulty, 0)));
}

void ItemNote::InitialUpdate() {
    // Without a main player there is no codex to ask, and the visibility stays as it is.
    if (gGameEngine->GetMainPlayer()) SetVisibility(!IsKnown());
    PicturedItem::InitialUpdate();
}

bool ItemNote::IsKnown() const {
    const Player* player = gGameEngine->GetMainPlayer();
    return player && player->GetItemInLoreCodex(GetObjectName()) != 0;
}

// --- Reading ---------------------------------------------------------------------------------------------------------

std::unique_ptr<CursorHandler> ItemNote::CreateSecondaryCursorHandler(const Character* character) {
    return AreRequirementsMet(character) ? std::make_unique<CursorHandlerItemUse>() : nullptr;
}

// The base check runs first, so it handles the consumed flag for known notes too.
bool ItemNote::AllowUse(bool& consumed) const { return Item::AllowUse(consumed) && !IsKnown(); }

// The same record makes the same class.
ItemNote* ItemNote::CreateCodexCopy() const { return static_cast<ItemNote*>(CreateCopy()); }

void ItemNote::Use(Character* character) {
    Player* reader = gGameEngine->GetMainPlayer();
    // Tested here as well as in AllowUse, so a direct call for a known note gives no second copy,
    // count or bonus.
    if (!character || !reader || IsKnown()) return;
    reader->GetPlayStats().CollectedLoreNote();
    // The bonus depends on the copy: if none can be made, the note stays unknown, and each further
    // use would pay again.
    if (ItemNote* copy = CreateCodexCopy()) {
        reader->AddItemToLoreCodex(copy);
        // Sent once the copy is in the codex, and with the copy's id rather than this item's.
        EventManager::Send(GameEvent_LoreNote{.noteId = copy->GetObjectId(), .isNew = true});
        if (m_experience != 0) GiveExperience(*reader);
    }
    // The reward goes to the main player whoever used the note, but the interface reacts only if
    // that player is the user.
    if (GameUIInterface* ui = gGameEngine->GetUI(); ui && character == reader) ui->NoteRead();
}

void ItemNote::GiveExperience(Character& reader) const {
    const LocalizationManager& texts = LocalizationManager::Instance();
    reader.ReceiveExperience(m_experience, ExperienceSource::Other, /*exact=*/false);
    // Shows the record's bonus, not a value returned by ReceiveExperience.
    gEngine->ShowCinematicText(texts.LocalizeWithoutParams("tagLoreBonus"),
                               texts.Localize("ExperienceFormat", m_experience), CinematicTextType::Bonus,
                               {1, 1, 1, 1});
}

// --- Texts -----------------------------------------------------------------------------------------------------------

void ItemNote::GetUIDisplayText(const Character*, std::vector<GameTextLine>& lines) {
    GetUIGameDescription(lines);
    AppendExcerpt(lines);
    if (!IsKnown()) {
        AppendDirections("tagNoteHelp", lines);
    } else if (!AreTextDirectionsSuppressed()) {
        AppendTagParagraph(GameTextClass::ItemDirections, "tagNoteKnown", lines);
    }
}

// Appends the first sentence of the note's text, or nothing if no sentence ends in it.
void ItemNote::AppendExcerpt(std::vector<GameTextLine>& lines) const {
    const LocalizationManager& texts = LocalizationManager::Instance();
    const std::wstring text = texts.LocalizeWithoutParams(GetItemTextTag());
    // The largest size_t, so any separator found is smaller and std::min needs no special first
    // case.
    size_t length = std::wstring::npos;
    // The earliest separator wins, whatever their order. In "Run! They come.", the full stop gives
    // a length of 15 and the exclamation mark 4, so the excerpt is "Run!" with its mark.
    for (const std::wstring& separator : texts.GetSentenceSeperators()) {
        if (const size_t position = text.find(separator); position != std::wstring::npos)
            length = std::min(length, position + separator.size());
    }
    if (length == std::wstring::npos) return;
    lines.emplace_back(GameTextClass::ItemDescription, texts.Localize("tagNoteExcerpt", text.substr(0, length)), true);
}

}  // namespace GAME
