#include "engine/data/TomlFile.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "engine/core/Engine.h"

namespace GAME {

namespace {

// Each part of a dotted key is a table within a table, and the library walks them by recursion.
constexpr int kMaxKeyParts = 64;

// The index of the last character of the string whose opening quote is at `begin`.
size_t FindEndOfString(std::string_view text, size_t begin) {
    const char quote = text[begin];
    const bool isMultiLine = text.substr(begin, 3) == std::string(3, quote);
    const std::string end(isMultiLine ? 3 : 1, quote);
    size_t place = begin + end.size();
    while (place < text.size() && !text.substr(place).starts_with(end))
        place += quote == '"' && text[place] == '\\' ? 2 : 1;
    // The contents of a multi-line string may end in quotes.
    return isMultiLine ? std::min(text.find_first_not_of(quote, place), text.size()) - 1 : place;
}

// The index of the first key or table name with too many parts, or npos. A key within an inline table continues the key
// of that table. Values need no exception: none has more than one dot outside of quotes.
size_t FindOverlongKey(std::string_view text) {
    std::vector<int> outerDots{0};  // dots in the key of each open inline table
    int keyDots = 0, dots = 0;
    for (size_t place = 0; place < text.size(); ++place) {
        switch (text[place]) {
            case '"':
            case '\'':
                place = FindEndOfString(text, place);
                break;
            case '#':
                place = std::min(text.find('\n', place), text.size()) - 1;
                break;
            case '.':
                if (outerDots.back() + ++dots >= kMaxKeyParts) return place;
                break;
            case '=':
                keyDots = outerDots.back() + std::exchange(dots, 0);
                break;
            case '{':
                outerDots.push_back(keyDots);
                break;
            case '}':
                keyDots = outerDots.back();
                if (outerDots.size() > 1) outerDots.pop_back();
                break;
            case ',':
            case '\n':
                dots = 0;
                break;
        }
    }
    return std::string_view::npos;
}

}  // namespace

std::optional<toml::table> ParseToml(std::string_view text, const std::string& name) {
    if (const size_t place = FindOverlongKey(text); place != std::string_view::npos) {
        const auto line = static_cast<unsigned>(std::ranges::count(text.substr(0, place), '\n')) + 1;
        gEngine->Log(kLogFailure, "%s:%u: a key has more than %d parts", name.c_str(), line, kMaxKeyParts);
        return std::nullopt;
    }
    try {
        return toml::parse(text);
    } catch (const toml::parse_error& error) {
        gEngine->Log(kLogFailure, "%s:%u: %s", name.c_str(), error.source().begin.line,
                     std::string(error.description()).c_str());
        return std::nullopt;
    }
}

}  // namespace GAME
