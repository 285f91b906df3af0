#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace GAME {

enum class Language : int32_t { None = -1, English = 0 };

// Wide text is std::wstring in memory and 16-bit units wherever it is stored or sent. What can't be converted becomes
// the replacement character.
std::string ToUtf8(std::wstring_view text);
std::wstring FromUtf8(std::string_view text);
std::u16string ToUtf16(std::wstring_view text);
std::wstring FromUtf16(std::u16string_view text);

// Record names compare case-insensitively, and '/' equals '\\'.
bool PathStringEqualsNoCase(std::string_view a, std::string_view b);
bool PathInList(const std::string& name, const std::vector<std::string>& list);
bool PathListsIntersect(const std::vector<std::string>& a, const std::vector<std::string>& b);
void NormalizePathInPlace(std::string& path);                 // lower case, '/'
std::string MakeLowerBackslashPath(const std::string& path);  // lower case, '\\'

constexpr char ToLowerAscii(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; }

// Hash for maps keyed by record or file name, so that look-ups needn't normalize the name.
struct PathHash {
    using is_transparent = void;
    size_t operator()(std::string_view path) const;
};
struct PathEqual {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const { return PathStringEqualsNoCase(a, b); }
};

// 32-bit FNV-1a over the bytes.
constexpr uint32_t HashString(std::string_view text) {
    uint32_t hash = 0x811C9DC5u;
    for (const char c : text) hash = (hash ^ static_cast<uint8_t>(c)) * 16777619u;
    return hash;
}

struct MD5Digest {
    uint8_t bytes[16] = {};
    bool operator==(const MD5Digest&) const = default;
    auto operator<=>(const MD5Digest&) const = default;
};

MD5Digest ComputeMD5(const void* data, size_t size);

}  // namespace GAME
