/*
 * Builds the lines of tooltips and holds the look of each style. The append functions add to the
 * end of the caller's list, and the paragraph form first separates the new line from what is
 * there. GameTextStyles is filled once from a record by Load and then read by style number, with
 * entry 0 as the fallback.
 */
#include "game/foundation/GameText.h"

#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"

namespace GAME {

namespace {

// Expanded from the same list as GameTextClass, so a key's index equals its enumerator's value.
constexpr std::string_view kStyleKeys[] = {
#define GAME_TEXT_KEY(name) #name,
    GAME_TEXT_CLASSES(GAME_TEXT_KEY)
#undef GAME_TEXT_KEY
};

}  // namespace

void AppendBlankGameTextLine(std::vector<GameTextLine>& lines) {
    // A separator is recognised by its Default style, not by its text.
    if (lines.empty() || lines.back().style == GameTextClass::Default) return;
    lines.emplace_back(GameTextClass::Default, L" ");
}

// The reference holds only until the list grows again.
GameTextLine& AppendTagLine(GameTextClass style, const char* tag, std::vector<GameTextLine>& lines) {
    return lines.emplace_back(style, LocalizationManager::Instance().LocalizeWithoutParams(tag));
}

GameTextLine& AppendTagParagraph(GameTextClass style, const char* tag, std::vector<GameTextLine>& lines) {
    AppendBlankGameTextLine(lines);
    return AppendTagLine(style, tag, lines);
}

unsigned AppendGameTextLines(const std::vector<std::wstring>& texts, GameTextClass style,
                             std::vector<GameTextLine>& lines) {
    for (const std::wstring& text : texts) lines.emplace_back(style, text);
    return static_cast<unsigned>(texts.size());
}

unsigned AppendStrippedGameTextLines(const std::vector<std::wstring>& texts, GameTextClass style,
                                     std::vector<GameTextLine>& lines) {
    const LocalizationManager& localization = LocalizationManager::Instance();
    for (const std::wstring& text : texts) lines.emplace_back(style, localization.LocalizerFormatStrip(text));
    return static_cast<unsigned>(texts.size());
}

void GameTextStyles::Load(const LoadTable& gameEngineRecord) {
    for (size_t i = 0; i < m_styles.size(); ++i) {
        const std::string key(kStyleKeys[i]);
        // Entry 0 must be read first, as its name is the fallback for the others. The indent isn't
        // inherited from it.
        m_styles[i].name = gameEngineRecord.GetString(key, m_styles[0].name);
        m_styles[i].indent = gameEngineRecord.GetInt(key + "Indent");
    }
}

const GameTextStyles::Style& GameTextStyles::Get(GameTextClass style) const {
    const auto number = static_cast<size_t>(style);
    // A negative number becomes a huge size_t, so one comparison covers both ends: -1 and 80 both
    // give entry 0.
    return m_styles[number < m_styles.size() ? number : 0];
}

}  // namespace GAME
