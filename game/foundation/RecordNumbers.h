#pragma once

#include <algorithm>
#include <string>

#include "engine/data/LoadTable.h"
#include "engine/data/Mistakes.h"

namespace GAME {

// For what can't be negative, such as a level, a price or a weight: 0 where the record has a negative number.
inline unsigned ReadUnsigned(const LoadTable& record, RecordKey key) {
    return static_cast<unsigned>(std::max(record.GetInt(key), 0));
}

// A name of a list under numbered keys. The list ends at the first that is empty, and what comes behind it is lost.
inline std::string ReadNumbered(const LoadTable& record, const std::string& key, unsigned number) {
    std::string name = record.GetString(key + std::to_string(number));
    if (name.empty() && !record.GetString(key + std::to_string(number + 1)).empty())
        ReportMistake(record.GetName(), "without \"" + key + std::to_string(number) + "\" the list ends there");
    return name;
}

// Reports the first name that stands behind the last number of a list.
inline void ReportBeyond(const LoadTable& record, const std::string& key, unsigned last) {
    const std::string first = key + std::to_string(last + 1);
    if (!record.GetString(first).empty())
        ReportMistake(record.GetName(), "\"" + first + "\" is lost: the list ends at " + std::to_string(last));
}

}  // namespace GAME
