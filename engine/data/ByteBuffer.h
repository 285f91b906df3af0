#pragma once

#include <cstddef>
#include <cstring>
#include <memory>
#include <span>
#include <utility>

namespace GAME {

// An append-only byte buffer that stores values as they lie in memory. The stream writers are built on it.
class ByteBuffer {
public:
    ByteBuffer() = default;
    ByteBuffer(ByteBuffer&& other) noexcept { *this = std::move(other); }
    ByteBuffer& operator=(ByteBuffer&& other) noexcept {
        std::swap(m_bytes, other.m_bytes);
        std::swap(m_size, other.m_size);
        std::swap(m_capacity, other.m_capacity);
        return *this;
    }

    void Append(const auto& value) { std::memcpy(Extend(sizeof value), &value, sizeof value); }
    void Append(const void* bytes, size_t size) {
        if (size > 0) std::memcpy(Extend(size), bytes, size);
    }

    size_t GetSize() const { return m_size; }
    std::span<std::byte> GetData() { return {m_bytes.get(), m_size}; }
    std::span<const std::byte> GetData() const { return {m_bytes.get(), m_size}; }

private:
    std::byte* Extend(size_t size) {
        if (m_capacity - m_size < size) Grow(size);
        m_size += size;
        return m_bytes.get() + m_size - size;
    }

    void Grow(size_t size) {
        m_capacity = 2 * m_capacity + size;
        auto bytes = std::make_unique_for_overwrite<std::byte[]>(m_capacity);
        if (m_size > 0) std::memcpy(bytes.get(), m_bytes.get(), m_size);
        m_bytes = std::move(bytes);
    }

    std::unique_ptr<std::byte[]> m_bytes;  // not a vector, which would zero its storage first
    size_t m_size = 0;
    size_t m_capacity = 0;
};

}  // namespace GAME
