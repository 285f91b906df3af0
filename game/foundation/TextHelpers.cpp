/*
 * Cleans wide strings by copying the characters to keep into a new string, and turns integers into
 * text.
 */
#include "game/foundation/TextHelpers.h"

#include <algorithm>

namespace GAME {

std::wstring StripTextLineBreaks(const std::wstring& text) {
    std::wstring result;
    result.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        const wchar_t next = i + 1 < text.size() ? text[i + 1] : L'\0';
        if (text[i] == L'^' && (next == L'n' || next == L'N')) {
            // Skips the letter as well as the caret, so "a^nb" gives "ab". A caret at the very end
            // sees L'\0' as its next character and is kept.
            ++i;
        } else if (text[i] != L'\n' && text[i] != L'\r') {
            result += text[i];
        }
    }
    return result;
}

std::wstring TrimBracedText(const std::wstring& text) {
    constexpr const wchar_t* kEdge = L" {}";
    const size_t begin = std::min(text.find_first_not_of(kEdge), text.size());
    // A text of nothing but spaces and braces has an empty middle, so "{ }" gives "{}".
    const size_t end = begin == text.size() ? begin : text.find_last_not_of(kEdge) + 1;
    std::wstring result;
    for (size_t i = 0; i < text.size(); ++i) {
        const bool isMiddle = i >= begin && i < end;
        if (isMiddle || text[i] != L' ') result += text[i];
    }
    return result;
}

std::string IntToString(int number) { return std::to_string(number); }

}  // namespace GAME
