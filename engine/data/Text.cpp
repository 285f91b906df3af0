/*
 * Converts wide strings to and from UTF-8 and UTF-16, compares and hashes paths without regard to
 * letter case or slash direction, and computes MD5 digests. The conversions treat a wchar_t as one
 * whole code point and put U+FFFD in place of what isn't a valid character, so they report no
 * errors. Path comparison and hash share FoldPath, so paths that compare equal hash alike.
 * ComputeMD5 feeds full blocks to AddMD5Block, then a padded tail, with the state carried from
 * block to block.
 */
#include "engine/data/Text.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace GAME {

namespace {

constexpr char32_t kReplacement = 0xFFFD;
constexpr char32_t kLastCharacter = 0x10FFFF;

constexpr bool IsSurrogate(char32_t c) { return c >= 0xD800 && c <= 0xDFFF; }
constexpr char32_t Sound(char32_t c) { return IsSurrogate(c) || c > kLastCharacter ? kReplacement : c; }

void AppendUtf8(std::string& text, char32_t c) {
    if (c < 0x80) {
        text += static_cast<char>(c);
        return;
    }
    const int following = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
    // The lead byte begins with one set bit per byte of the sequence; the cast drops the higher
    // bits. U+20AC has two following bytes: 0xE0 | 0x2 gives E2, then come 82 and AC.
    text += static_cast<char>((0xFF << (7 - following)) | c >> 6 * following);
    for (int i = following - 1; i >= 0; --i) text += static_cast<char>(0x80 | (c >> 6 * i & 0x3F));
}

// Reads one character and advances past it; of a malformed sequence only the valid prefix is skipped.
char32_t ReadUtf8(std::string_view text, size_t& position) {
    const auto first = static_cast<uint8_t>(text[position++]);
    if (first < 0x80) return first;
    const int following = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : 1;
    // C0 and C1 could begin only overlong forms, 80 to BF are following bytes, and F5 upward would
    // pass U+10FFFF. One byte is consumed.
    if (first < 0xC2 || first > 0xF4) return kReplacement;
    char32_t c = first & (0x3F >> following);
    for (int i = 0; i < following; ++i) {
        if (position == text.size()) return kReplacement;
        const auto next = static_cast<uint8_t>(text[position]);
        // The offending byte isn't consumed, so it starts the next character: E2 41 gives U+FFFD
        // and then 'A'.
        if ((next & 0xC0) != 0x80) return kReplacement;
        // Overlong encodings, surrogates and code points above U+10FFFF can be recognized by the second byte.
        if (i == 0 && ((first == 0xE0 && next < 0xA0) || (first == 0xED && next > 0x9F) ||
                       (first == 0xF0 && next < 0x90) || (first == 0xF4 && next > 0x8F))) {
            return kReplacement;
        }
        c = c << 6 | (next & 0x3F);
        ++position;
    }
    return c;
}

constexpr char FoldPath(char c) { return c == '\\' ? '/' : ToLowerAscii(c); }

}  // namespace

std::string ToUtf8(std::wstring_view text) {
    std::string result;
    result.reserve(text.size());
    for (const wchar_t c : text) AppendUtf8(result, Sound(static_cast<char32_t>(c)));
    return result;
}

std::wstring FromUtf8(std::string_view text) {
    std::wstring result;
    result.reserve(text.size());
    for (size_t position = 0; position < text.size();) result += static_cast<wchar_t>(ReadUtf8(text, position));
    return result;
}

std::u16string ToUtf16(std::wstring_view text) {
    std::u16string result;
    result.reserve(text.size());
    for (const wchar_t wide : text) {
        const char32_t c = Sound(static_cast<char32_t>(wide));
        if (c < 0x10000) {
            result += static_cast<char16_t>(c);
        } else {
            // U+1F600 becomes D83D DE00: 0xF600 >> 10 is 0x3D, and the low ten bits are 0x200.
            // Subtracting 0x10000 doesn't change those.
            result += static_cast<char16_t>(0xD800 | (c - 0x10000) >> 10);
            result += static_cast<char16_t>(0xDC00 | (c & 0x3FF));
        }
    }
    return result;
}

std::wstring FromUtf16(std::u16string_view text) {
    std::wstring result;
    result.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        char32_t c = text[i];
        // A surrogate without its partner fails this test and becomes U+FFFD below; a pair
        // consumes two units.
        if (c >= 0xD800 && c < 0xDC00 && i + 1 < text.size() && text[i + 1] >= 0xDC00 && text[i + 1] < 0xE000) {
            c = 0x10000 + ((c & 0x3FF) << 10 | (text[++i] & 0x3FF));
        }
        result += static_cast<wchar_t>(Sound(c));
    }
    return result;
}

// Compares from the end, where record names usually differ.
bool PathStringEqualsNoCase(std::string_view a, std::string_view b) {
    if (a.size() != b.size()) return false;
    for (size_t i = a.size(); i-- > 0;) {
        if (a[i] != b[i] && FoldPath(a[i]) != FoldPath(b[i])) return false;
    }
    return true;
}

// Eight characters at a time, because each multiplication waits for the one before.
size_t PathHash::operator()(std::string_view path) const {
    uint64_t hash = path.size();
    for (size_t i = 0; i < path.size(); i += 8) {
        uint64_t word = 0;
        for (const char c : path.substr(i, 8)) word = word << 8 | static_cast<uint8_t>(FoldPath(c));
        hash = (hash ^ word) * 0x9E3779B97F4A7C15u;
        // Multiplication carries differences only upward, so the high half is folded back into the
        // low bits.
        hash ^= hash >> 32;
    }
    return hash;
}

bool PathInList(const std::string& name, const std::vector<std::string>& list) {
    return std::ranges::any_of(list, [&](const std::string& entry) { return PathStringEqualsNoCase(name, entry); });
}

// Compares pairs until one matches, so the cost grows with the product of the sizes. An empty list
// gives false.
bool PathListsIntersect(const std::vector<std::string>& a, const std::vector<std::string>& b) {
    return std::ranges::any_of(a, [&](const std::string& name) { return PathInList(name, b); });
}

void NormalizePathInPlace(std::string& path) { std::ranges::transform(path, path.begin(), FoldPath); }

// Uses the opposite slash direction to NormalizePathInPlace: "Records/A" becomes "records\a".
std::string MakeLowerBackslashPath(const std::string& path) {
    std::string result = path;
    std::ranges::transform(path, result.begin(), [](char c) { return c == '/' ? '\\' : ToLowerAscii(c); });
    return result;
}

namespace {

constexpr uint32_t kMD5Sines[64] = {
    0xD76AA478, 0xE8C7B756, 0x242070DB, 0xC1BDCEEE, 0xF57C0FAF, 0x4787C62A, 0xA8304613, 0xFD469501,
    0x698098D8, 0x8B44F7AF, 0xFFFF5BB1, 0x895CD7BE, 0x6B901122, 0xFD987193, 0xA679438E, 0x49B40821,
    0xF61E2562, 0xC040B340, 0x265E5A51, 0xE9B6C7AA, 0xD62F105D, 0x02441453, 0xD8A1E681, 0xE7D3FBC8,
    0x21E1CDE6, 0xC33707D6, 0xF4D50D87, 0x455A14ED, 0xA9E3E905, 0xFCEFA3F8, 0x676F02D9, 0x8D2A4C8A,
    0xFFFA3942, 0x8771F681, 0x6D9D6122, 0xFDE5380C, 0xA4BEEA44, 0x4BDECFA9, 0xF6BB4B60, 0xBEBFBC70,
    0x289B7EC6, 0xEAA127FA, 0xD4EF3085, 0x04881D05, 0xD9D4D039, 0xE6DB99E5, 0x1FA27CF8, 0xC4AC5665,
    0xF4292244, 0x432AFF97, 0xAB9423A7, 0xFC93A039, 0x655B59C3, 0x8F0CCC92, 0xFFEFF47D, 0x85845DD1,
    0x6FA87E4F, 0xFE2CE6E0, 0xA3014314, 0x4E0811A1, 0xF7537E82, 0xBD3AF235, 0x2AD7D2BB, 0xEB86D391};
constexpr int kMD5Rotations[4][4] = {{7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};

// Mixes the next 64 bytes into the state.
void AddMD5Block(uint32_t (&state)[4], const uint8_t* block) {
    uint32_t words[16];
    for (int i = 0; i < 16; ++i) {
        // Words are little-endian whatever the machine. The top byte is widened first, since
        // shifting it as an int could reach the sign bit.
        words[i] = block[4 * i] | block[4 * i + 1] << 8 | block[4 * i + 2] << 16 | uint32_t{block[4 * i + 3]} << 24;
    }
    auto [a, b, c, d] = state;
    for (int i = 0; i < 64; ++i) {
        uint32_t mixed = 0;
        int word = 0;
        // Each round of 16 steps has its own mixing function and word order. Step 16 takes word 81
        // % 16 = 1, step 32 word 101 % 16 = 5, step 48 word 336 % 16 = 0.
        switch (i / 16) {
            case 0:
                mixed = (b & c) | (~b & d);
                word = i;
                break;
            case 1:
                mixed = (d & b) | (~d & c);
                word = 5 * i + 1;
                break;
            case 2:
                mixed = b ^ c ^ d;
                word = 3 * i + 5;
                break;
            default:
                mixed = c ^ (b | ~d);
                word = 7 * i;
                break;
        }
        const uint32_t sum = a + mixed + kMD5Sines[i] + words[word % 16];
        // The values move one place along; b still holds its old value when the rotated sum is
        // added to it.
        a = d;
        d = c;
        c = b;
        b += std::rotl(sum, kMD5Rotations[i / 16][i % 4]);
    }
    state[0] += a;
    state[1] += b;
    state[2] += c;
    state[3] += d;
}

}  // namespace

MD5Digest ComputeMD5(const void* data, size_t size) {
    uint32_t state[4] = {0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476};
    const auto* bytes = static_cast<const uint8_t*>(data);
    const size_t whole = size / 64 * 64;
    for (size_t i = 0; i < whole; i += 64) AddMD5Block(state, bytes + i);

    // The remaining bytes, a set bit, zero padding and the length in bits fill one or two more blocks.
    uint8_t tail[128] = {};
    const size_t rest = size - whole;
    // Empty input may come with a null pointer, which memcpy must not get.
    if (rest > 0) std::memcpy(tail, bytes + whole, rest);
    tail[rest] = 0x80;
    // The marker and the length need nine bytes: with 55 left over they just fit into 64, with 56
    // they need a second block.
    const size_t tailSize = rest < 56 ? 64 : 128;
    const uint64_t bits = uint64_t{size} * 8;
    for (int i = 0; i < 8; ++i) tail[tailSize - 8 + i] = static_cast<uint8_t>(bits >> 8 * i);
    for (size_t i = 0; i < tailSize; i += 64) AddMD5Block(state, tail + i);

    MD5Digest digest;
    // The low byte of each word comes first: byte 5 is bits 8 to 15 of state[1].
    for (int i = 0; i < 16; ++i) digest.bytes[i] = static_cast<uint8_t>(state[i / 4] >> 8 * (i % 4));
    return digest;
}

}  // namespace GAME
