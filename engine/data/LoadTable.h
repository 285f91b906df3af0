#pragma once

#include <concepts>
#include <cstdint>
#include <forward_list>
#include <functional>
#include <initializer_list>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/core/Containers.h"
#include "engine/data/Text.h"
#include "engine/objects/Name.h"

namespace GAME {

class CriticalSection;
class GraphicsAnim;

// The key of a value in a record, without regard to case. It carries only its hash, which the compiler works out for a
// literal. Keys that are chosen or built at run time are passed as std::string or std::string_view.
class RecordKey {
public:
    template <size_t N>
    consteval RecordKey(const char (&text)[N]) : m_hash(Hash({text, N - 1})) {}
    template <class Text>
    requires std::convertible_to<Text, std::string_view>
    constexpr RecordKey(const Text& text) : m_hash(Hash(text)) {}

    constexpr uint64_t GetHash() const { return m_hash; }

private:
    // 64-bit FNV-1a: wide enough that no two keys of the game collide.
    static constexpr uint64_t Hash(std::string_view text) {
        uint64_t hash = 0xCBF29CE484222325u;
        for (const char c : text) hash = (hash ^ static_cast<uint8_t>(ToLowerAscii(c))) * 0x100000001B3u;
        return hash;
    }

    uint64_t m_hash;
};

// One value of a record written in C++: LoadTable{{"Class", "Monster"}, {"levels", {1, 2}}}.
class RecordValue {
public:
    RecordValue(const char* text) : m_text(text), m_kind(Kind::Text) {}
    RecordValue(std::string text) : m_text(std::move(text)), m_kind(Kind::Text) {}
    RecordValue(bool value) : m_number(value), m_kind(Kind::Whole) {}
    template <std::integral Number>
    RecordValue(Number value) : m_number(static_cast<double>(value)), m_kind(Kind::Whole) {}
    template <std::floating_point Number>
    RecordValue(Number value) : m_number(value), m_kind(Kind::Fraction) {}

private:
    friend class LoadTable;
    enum class Kind { Text, Whole, Fraction };

    std::string m_text;
    double m_number = 0;
    Kind m_kind;
};

// One record: a flat list of keys with one or more values. Read-only once loaded, shared between threads, alive until
// the engine shuts down. Each value is stored as integer, float and text, so reading converts nothing.
//
// The default is returned for a missing key, an empty list or a text that isn't a number; a stored 0 or empty text is a
// value. A list read as one value gives its first entry. A text that is read as a number is reported as a mistake.
class LoadTable {
public:
    struct Entry {
        Entry(std::string_view key, RecordValue value) : key(key), values{std::move(value)} {}
        Entry(std::string_view key, std::initializer_list<RecordValue> values) : key(key), values(values) {}
        Entry(std::string_view key, std::vector<RecordValue> values) : key(key), values(std::move(values)) {}

        std::string key;
        std::vector<RecordValue> values;
    };

    LoadTable() = default;
    LoadTable(std::initializer_list<Entry> entries);
    explicit LoadTable(const std::vector<Entry>& entries);

    // A record from the text of its file; null and one log line when it doesn't parse.
    static std::unique_ptr<LoadTable> Parse(std::string_view text, const std::string& name);

    const std::string& GetName() const { return m_name; }  // for the log; empty unless the object manager has it
    void SetName(const std::string& name) { m_name = name; }

    // For tests and tools, which can't know every key: the function supplies the text of any key that the record lacks.
    void SetTextOfMissingKeys(std::function<std::string()> getText) { m_getMissingText = std::move(getText); }

    bool HasKey(RecordKey key) const;  // distinguishes a missing key from an empty value
    bool Names(std::string_view file) const;
    int GetInt(RecordKey key, int def = 0) const;
    float GetFloat(RecordKey key, float def = 0) const;
    bool GetBool(RecordKey key, bool def = false) const;
    std::string GetString(RecordKey key, std::string_view def = "") const;

    // One entry of a list. An index past the end gives the last entry, so to iterate over a list, read it as an array.
    int GetInt(RecordKey key, unsigned index, int def) const;
    float GetFloat(RecordKey key, unsigned index, float def) const;
    std::string GetString(RecordKey key, unsigned index, std::string_view def) const;

    // Lists always replace the contents: empty for a missing key, a single value is a list of one.
    void GetIntArray(RecordKey key, mem::vector<int>& values) const;
    void GetFloatArray(RecordKey key, mem::vector<float>& values) const;
    void GetStringArray(RecordKey key, mem::vector<std::string>& values) const;
    mem::vector<std::string> GetStringArray(RecordKey key) const;

    Name CreateName(RecordKey key) const;              // Name::noName when missing or empty
    GraphicsAnim* LoadAnimation(RecordKey key) const;  // null when missing

    // A cache slot for data that game code derives from the record, such as which attributes it mentions. Each user has
    // its own slot, keyed by an address of its choice, which lasts as long as the record. Hold GetDerivedLock while
    // reading or filling it.
    std::shared_ptr<const void>& Derived(const void* user = nullptr) const;
    void ForgetDerived() const { m_derived.clear(); }
    static CriticalSection& GetDerivedLock();

private:
    struct Value {
        int whole = 0;
        float fraction = 0;
        uint32_t text = 0;  // offset in m_texts
        uint32_t textLength : 31 = 0;
        uint32_t isNumber : 1 = 0;
    };
    struct Key {
        uint64_t hash = 0;   // 0: an empty slot
        uint32_t first = 0;  // index of the key's first value
        uint32_t count = 0;
    };

    void Fill(std::span<const Entry> entries);
    void AddValue(const RecordValue& value);
    std::string_view GetText(const Value& value) const { return {m_texts.data() + value.text, value.textLength}; }
    size_t FindPlace(uint64_t hash) const;
    const Value* FindValue(RecordKey key, unsigned index = 0) const;
    const Value* FindNumber(RecordKey key, unsigned index = 0) const;  // null for a text too, which is reported
    std::span<const Value> FindValues(RecordKey key) const;

    std::vector<Key> m_keys;  // open-addressed by hash, at most half full
    std::vector<Value> m_values;
    std::string m_texts;
    std::string m_name;
    std::function<std::string()> m_getMissingText;  // set only by tests and tools
    mutable std::forward_list<std::pair<const void*, std::shared_ptr<const void>>> m_derived;
};

}  // namespace GAME
