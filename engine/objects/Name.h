#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>

namespace GAME {

// An interned text, case-sensitive: copying and comparing cost a pointer. Animation events, attach points, bones.
class Name {
public:
    constexpr Name() = default;
    Name(const char* text) : Name(std::string_view(text)) {}
    static Name Create(const std::string& text) { return Name(std::string_view(text)); }

    // The name only if somebody has made it already; for texts from packets and files, which must not make new ones.
    static Name Find(std::string_view text);

    static const Name noName;  // the empty name

    const char* GetText() const;
    bool IsEmpty() const { return m_entry == nullptr; }
    bool operator==(const Name&) const = default;
    size_t GetHash() const;  // of the text, so the same in every run

private:
    struct Entry;
    struct Table;
    explicit Name(std::string_view text);

    const Entry* m_entry = nullptr;
};

}  // namespace GAME

template <>
struct std::hash<GAME::Name> {
    size_t operator()(const GAME::Name& name) const { return name.GetHash(); }
};
