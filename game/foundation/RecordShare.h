#pragma once

#include <memory>

#include "engine/core/Lock.h"
#include "engine/data/LoadTable.h"

namespace GAME {

// A T built from the record on first request and shared by all objects made from that record. It lives as long as the
// record. Thread-safe.
template <class T>
const T& GetSharedFromRecord(const LoadTable& record) {
    static constexpr char kUser = 0;
    CriticalSectionLock lock(LoadTable::GetDerivedLock());
    std::shared_ptr<const void>& slot = record.Derived(&kUser);
    if (!slot) slot = std::make_shared<const T>(record);
    return *static_cast<const T*>(slot.get());
}

}  // namespace GAME
