#pragma once

#include <algorithm>

#include "engine/data/LoadTable.h"

namespace GAME {

// For what can't be negative, such as a level, a price or a weight: 0 where the record has a negative number.
inline unsigned ReadUnsigned(const LoadTable& record, RecordKey key) {
    return static_cast<unsigned>(std::max(record.GetInt(key), 0));
}

}  // namespace GAME
