#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>

namespace GAME {

// An interned, case-sensitive string, as cheap to copy and compare as a pointer. Used for animation events, attach
// points and bones.
class Name {
public:
    constexpr Name() = default;
    Name(const char* text) : Name(std::string_view(text)) {}
    static Name Create(const std::string& text) { return Name(std::string_view(text)); }

    // Looks up an existing name without creating one; for texts from packets and files, which must not add names.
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
