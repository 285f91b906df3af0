#pragma once

#include <string>

#include "game/items/PicturedItem.h"

namespace GAME {

// A page of the game's lore. The main player reads it once, and has a copy in the codex from then on.
class ItemNote : public PicturedItem {
    GAME_CLASS(ItemNote)
public:
    ItemNote();

    void Load(const LoadTable&) override;
    void InitialUpdate() override;  // hides a note that was already read
    Item_Type GetItemType() const override { return Item_Type::Note; }
    bool CanBePlacedInTransferStash() const override { return false; }

    std::unique_ptr<CursorHandler> CreateSecondaryCursorHandler(const Character*) override;
    bool AllowUse(bool& consumed) const override;
    void Use(Character*) override;      // rewards the main player, whoever uses it
    ItemNote* CreateCodexCopy() const;  // null: it couldn't be made

    const std::string& GetCodexTitleTag() const { return m_codexTitleTag; }
    const std::string& GetCodexSubHeadingTag() const { return m_codexSubHeadingTag; }
    void GetUIDisplayText(const Character*, std::vector<GameTextLine>&) override;
    void GetRolloverSize(float& width, float& /*height*/) const override { width = static_cast<float>(m_width); }

private:
    static constexpr int kDefaultWidth = 350;

    bool IsKnown() const;  // false without a main player
    void GiveExperience(Character& reader) const;
    void AppendExcerpt(std::vector<GameTextLine>&) const;

    std::string m_codexTitleTag, m_codexSubHeadingTag;
    int m_width = kDefaultWidth;  // of its tooltip, in pixels
    unsigned m_experience = 0;    // for the difficulty at the note's creation
};

}  // namespace GAME
