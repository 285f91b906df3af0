#pragma once

#include <algorithm>
#include <initializer_list>
#include <string>
#include <string_view>

#include "engine/data/LoadTable.h"
#include "engine/data/Mistakes.h"

namespace GAME {

// The value of an enum that a word of a record stands for: `words` are those of its values from 0 on. An unknown word
// and an empty one, which a missing key gives, mean `other`. Where a missing key means something else, the caller gives
// GetString that word as its default.
template <class Value, class Words = std::initializer_list<std::string_view>>
Value ReadWord(std::string_view word, const Words& words, Value other = {}) {
    const auto found = std::ranges::find_if(words, [word](std::string_view known) { return known == word; });
    return word.empty() || found == std::end(words) ? other : static_cast<Value>(found - std::begin(words));
}

// The same for a key whose words are all known: another one is a mistake.
template <class Value, class Words = std::initializer_list<std::string_view>>
Value ReadWord(const LoadTable& record, RecordKey key, const Words& words, Value other = {}) {
    const std::string word = record.GetString(key);
    if (!word.empty() && std::ranges::find(words, std::string_view(word)) == std::end(words)) {
        std::string known;
        for (const std::string_view each : words) known += (known.empty() ? "\"" : ", \"") + std::string(each) + '"';
        ReportMistake(record.GetName(), "\"" + word + "\" isn't one of " + known);
    }
    return ReadWord(word, words, other);
}

}  // namespace GAME
