#pragma once

#include <cstddef>

namespace GAME {

// Asks for memory that is needed soon: in a large world the wait for it is most of the work. Harmless with any address.
inline void Prefetch(const void* memory, size_t size) {
    constexpr size_t kLine = 64;
    for (size_t i = 0; i < size; i += kLine) __builtin_prefetch(static_cast<const char*>(memory) + i);
}

}  // namespace GAME
