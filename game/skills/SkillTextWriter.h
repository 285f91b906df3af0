#pragma once

#include <string>
#include <vector>

#include "engine/data/LocalizationManager.h"
#include "game/foundation/GameText.h"

namespace GAME {

// The condition under which a number gets a line. Several: only if it is more than 1.
enum class NumberTest { NotZero, Positive, Several };
inline constexpr NumberTest kNotZero = NumberTest::NotZero, kPositive = NumberTest::Positive;

// A line of a skill's text that shows one number. The current level's text has the line if the number passes `now`; the
// next level's text, if the number's increase passes `next`.
struct SkillTextRow {
    NumberTest now;
    NumberTest next;
    const char* format;
    const char* label = nullptr;  // a tag, the second argument of formats that take one
};

// Writes the lines of a skill, for its present level or, without colours, for what its next level changes. One
// description serves both texts.
class SkillTextWriter {
public:
    enum class Text { Present, Next };

    SkillTextWriter(Text text, GameTextClass style, std::vector<GameTextLine>& lines)
        : m_text(text), m_style(style), m_lines(lines) {}

    bool IsNext() const { return m_text == Text::Next; }

    template <class Number>
    void AddRow(const SkillTextRow& row, Number number, Number presentNumber) {
        if (!Holds(IsNext() ? row.next : row.now, number, IsNext() ? presentNumber : Number{})) return;
        if (row.label)
            Add(row.format, number, row.label);
        else
            Add(row.format, number);
    }

    template <class... Args>
    void Add(const char* format, const Args&... args) {
        AddText(LocalizationManager::Instance().Localize(format, args...));
    }
    void AddText(const std::wstring& text) {
        AddColoured(IsNext() ? LocalizationManager::Instance().LocalizerFormatStrip(text) : text);
    }
    void AddColoured(const std::wstring& text) { m_lines.emplace_back(m_style, text); }
    void AddBlank() { AppendBlankGameTextLine(m_lines); }

    GameTextClass GetStyle() const { return m_style; }
    void SetStyle(GameTextClass style) { m_style = style; }
    std::vector<GameTextLine>& GetLines() const { return m_lines; }

private:
    template <class Number>
    static bool Holds(NumberTest test, Number number, Number before) {
        if (test == NumberTest::Several) return number != before && (number > 1 || before > 1);
        return test == NumberTest::NotZero ? number != before : number > before;
    }

    Text m_text;
    GameTextClass m_style;
    std::vector<GameTextLine>& m_lines;
};

}  // namespace GAME
