#pragma once

#include <memory>

#include "engine/core/Lock.h"
#include "engine/data/LoadTable.h"

namespace GAME {

// A T made from a record when somebody first asks for it, then shared by everything that the record makes. It lives as
// long as the record. Any thread.
template <class T>
const T& GetSharedFromRecord(const LoadTable& record) {
    static constexpr char kUser = 0;
    CriticalSectionLock lock(LoadTable::GetDerivedLock());
    std::shared_ptr<const void>& slot = record.Derived(&kUser);
    if (!slot) slot = std::make_shared<const T>(record);
    return *static_cast<const T*>(slot.get());
}

}  // namespace GAME
