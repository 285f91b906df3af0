#pragma once

#include <cstddef>
#include <cstdint>

namespace GAME {

constexpr size_t kCacheLine = 64;  // bytes

inline uintptr_t GetLine(const void* memory) { return reinterpret_cast<uintptr_t>(memory) / kCacheLine; }
inline uintptr_t GetEndLine(const void* memory, size_t size) {  // the first cache line past the memory
    return (reinterpret_cast<uintptr_t>(memory) + size + kCacheLine - 1) / kCacheLine;
}

inline void PrefetchAddress(uintptr_t address) {
    __builtin_prefetch(reinterpret_cast<const void*>(address));
    // Without this GCC treats a function that only prefetches as having no effect, and drops the calls.
    asm volatile("");
}

// Prefetches memory that is needed soon: in a large world, cache misses are most of the work. Any address is safe.
inline void Prefetch(const void* memory, size_t size) {
    const uintptr_t end = GetEndLine(memory, size);
    for (uintptr_t line = GetLine(memory); line < end; ++line) PrefetchAddress(line * kCacheLine);
}

// From one member of an object to the end of a later one.
template <class First, class Last>
size_t GetSizeOfMembers(const First& first, const Last& last) {
    return reinterpret_cast<uintptr_t>(&last + 1) - reinterpret_cast<uintptr_t>(&first);
}

template <class First, class Last>
void PrefetchMembers(const First& first, const Last& last) {
    Prefetch(&first, GetSizeOfMembers(first, last));
}

}  // namespace GAME
