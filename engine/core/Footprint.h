#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "engine/core/Prefetch.h"

namespace GAME {

// The cache lines that a recurring piece of work reads. Code that chases pointers waits for each line in turn; with a
// footprint they can all be prefetched at once. It is only a hint: a missing line, or one in memory that has since been
// freed, costs time but changes no result.
class Footprint {
public:
    void Clear() { m_numLines = 0; }
    void Add(const void* memory, size_t size) {  // ignores null, and lines that don't fit
        if (!memory || size == 0) return;
        const uintptr_t end = GetEndLine(memory, size);
        for (uintptr_t line = GetLine(memory); line < end && m_numLines < m_lines.size(); ++line)
            m_lines[m_numLines++] = static_cast<int32_t>(line * kCacheLine - GetAddress());
    }
    template <class T>
    void Add(const T* object) {
        Add(object, sizeof(T));
    }
    template <class First, class Last>
    void AddMembers(const First& first, const Last& last) {  // two members of one object and all between
        Add(&first, GetSizeOfMembers(first, last));
    }

    void Prefetch() const {
#pragma GCC unroll 4
        for (uint32_t i = 0; i < m_numLines; ++i) PrefetchAddress(GetAddress() + static_cast<uintptr_t>(m_lines[i]));
    }

private:
    uintptr_t GetAddress() const { return reinterpret_cast<uintptr_t>(this); }

    uint32_t m_numLines = 0;
    // Byte offsets from this object: half the size of pointers. Half of the monsters in a battle need over 60 lines.
    std::array<int32_t, 95> m_lines;
};

}  // namespace GAME
