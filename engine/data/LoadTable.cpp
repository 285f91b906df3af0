/*
 * Turns the entries of a TOML table, or entries given in code, into a compact read-only record and
 * answers typed lookups by key. Parse converts each node to a RecordValue, Fill lays out the hash
 * slots, and AddValue stores each value as integer, float and text at once. The getters go through
 * FindValue or FindNumber, which both rest on FindValues and FindPlace. Each key's name is stored
 * as the value just before its first one, and the messages about wrong types rely on that
 * position.
 */
#include "engine/data/LoadTable.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <cmath>

#include "engine/core/Engine.h"
#include "engine/core/Lock.h"
#include "engine/core/Numbers.h"
#include "engine/data/Mistakes.h"
#include "engine/data/TomlFile.h"
#include "engine/graphics/GraphicsEngine.h"

namespace GAME {

namespace {

// The number that a text holds, if it holds nothing else.
std::optional<double> ParseNumber(std::string_view text) {
    // Booleans written as text count as numbers, so "true" reads as 1 through any numeric getter.
    if (text == "true") return 1.0;
    if (text == "false") return 0.0;
    // from_chars accepts a minus sign but no plus sign, so "+5" has to lose its plus first.
    if (text.starts_with('+')) text.remove_prefix(1);
    double number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The whole text must be consumed, so "5 m" is no number. from_chars also accepts "inf" and
    // "nan", which the last test turns away.
    if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(number)) return std::nullopt;
    return number;
}

// A finite double can still be too large for a float: 1e39 exceeds the float limit of about
// 3.4e38.
bool FitsFloat(double number) { return std::isfinite(static_cast<float>(number)); }

// Texts, numbers and booleans have a value; tables, dates and nested lists don't.
std::optional<RecordValue> ToRecordValue(const toml::node& node, const std::string& place) {
    const auto check = [&place](double number) {
        if (!FitsFloat(number)) gEngine->Log(kLogFailure, "%s: no finite number, read as 0.", place.c_str());
        return FitsFloat(number);
    };
    if (const auto* text = node.as_string()) {
        // A number too large for a float is only logged here. The text is kept as written, and
        // AddValue stores 0 as its number.
        if (const std::optional<double> number = ParseNumber(text->get())) check(*number);
        return RecordValue(text->get());
    }
    if (const auto* boolean = node.as_boolean()) return RecordValue(boolean->get());
    if (const auto* whole = node.as_integer()) return RecordValue(whole->get());
    if (const auto* real = node.as_floating_point())
        return check(real->get()) ? RecordValue(real->get()) : RecordValue(0);
    gEngine->Log(kLogFailure, "%s: neither text, number nor boolean, left out.", place.c_str());
    return std::nullopt;
}

}  // namespace

std::unique_ptr<LoadTable> LoadTable::Parse(std::string_view text, const std::string& name) {
    const std::optional<toml::table> file = ParseToml(text, name);
    if (!file) return nullptr;
    std::vector<Entry> entries;
    entries.reserve(file->size());
    for (const auto& [key, node] : *file) {
        const std::string place = name + ":" + std::to_string(node.source().begin.line);
        std::vector<RecordValue> values;
        // Values that can't be converted are left out of a list, so the ones after them move up by
        // one index.
        const auto add = [&](const toml::node& one) {
            if (auto value = ToRecordValue(one, place)) values.push_back(std::move(*value));
        };
        if (const toml::array* list = node.as_array()) {
            for (const toml::node& one : *list) add(one);
        } else {
            add(node);
            // A lone value that can't be used drops its key, so HasKey is false for it. An empty
            // list doesn't come this way and keeps its key with a count of 0.
            if (values.empty()) continue;
        }
        entries.emplace_back(key.str(), std::move(values));
    }
    auto record = std::make_unique<LoadTable>(entries);
    record->SetName(name);
    return record;
}

LoadTable::LoadTable(std::initializer_list<Entry> entries) { Fill({entries.begin(), entries.size()}); }

LoadTable::LoadTable(const std::vector<Entry>& entries) { Fill(entries); }

void LoadTable::Fill(std::span<const Entry> entries) {
    // The size is a power of two so that FindPlace can wrap with a mask, and larger than twice the
    // entries so that an empty slot always ends its search. Three entries give bit_ceil(7) = 8
    // slots; no entries give one.
    m_keys.resize(std::bit_ceil(2 * entries.size() + 1));
    for (const Entry& entry : entries) {
        if (entry.key.empty()) continue;
        AddValue(entry.key);  // for the log, the key's name stands before its first value
        // Keys that differ only in case share a hash and so a slot. The later entry takes the slot
        // over, while the values of the earlier one stay in m_values without a key.
        Key& key = m_keys[FindPlace(RecordKey(entry.key).GetHash())];
        // Must follow the AddValue for the name: m_values.size() is now the index of the first
        // real value, and first - 1 that of the name.
        key = {RecordKey(entry.key).GetHash(), static_cast<uint32_t>(m_values.size()),
               static_cast<uint32_t>(entry.values.size())};
        for (const RecordValue& value : entry.values) AddValue(value);
    }
    m_values.shrink_to_fit();
    m_texts.shrink_to_fit();
}

void LoadTable::AddValue(const RecordValue& value) {
    std::string text = value.m_text;
    std::optional<double> number = value.m_number;
    if (value.m_kind == RecordValue::Kind::Text) {
        number = ParseNumber(text);
    } else {
        // Large enough for both cases: an int64_t needs at most 20 characters, the shortest form
        // of a double at most 24. A boolean is of kind Whole, so its text becomes "1" or "0".
        char written[32];
        const auto end = value.m_kind == RecordValue::Kind::Whole
                             ? std::to_chars(written, std::end(written), static_cast<int64_t>(value.m_number)).ptr
                             : std::to_chars(written, std::end(written), value.m_number).ptr;
        text.assign(written, end);
    }
    // The value still counts as a number after this, so readers get 0 and not their default.
    if (number && !FitsFloat(*number)) number = 0;
    // The text is found by offset rather than by pointer because m_texts may move as it grows. The
    // offset is the size before the append below, so the two steps can't be swapped.
    m_values.push_back({ToInt(number.value_or(0)), static_cast<float>(number.value_or(0)),
                        static_cast<uint32_t>(m_texts.size()), static_cast<uint32_t>(text.size()), number.has_value()});
    m_texts += text;
}

// The key's slot, or the empty slot where it would be inserted.
size_t LoadTable::FindPlace(uint64_t hash) const {
    // Linear probing from the low bits of the hash. With 8 slots, a hash ending in binary 111
    // starts at slot 7 and goes on at slot 0. The table must not be empty, which callers check
    // first.
    size_t place = hash & (m_keys.size() - 1);
    while (m_keys[place].hash != hash && m_keys[place].hash != 0) place = (place + 1) & (m_keys.size() - 1);
    return place;
}

std::span<const LoadTable::Value> LoadTable::FindValues(RecordKey key) const {
    // A default-constructed record has no slots at all, so there is nothing to probe.
    if (m_keys.empty()) return {};
    const Key& found = m_keys[FindPlace(key.GetHash())];
    // An empty slot has a count of 0, so a missing key gives an empty span without a test of its
    // own, just like an empty list.
    return {m_values.data() + found.first, found.count};
}

const LoadTable::Value* LoadTable::FindValue(RecordKey key, unsigned index) const {
    const std::span<const Value> values = FindValues(key);
    // Clamps the index: in a list of three values, index 5 gives the one at index 2.
    return values.empty() ? nullptr : &values[std::min<size_t>(index, values.size() - 1)];
}

const LoadTable::Value* LoadTable::FindNumber(RecordKey key, unsigned index) const {
    const Value* value = FindValue(key, index);
    if (!value || value->isNumber) return value;
    // An empty text gives the default silently; only a text with something in it is reported.
    if (value->textLength > 0) {
        const Value& name = m_values[m_keys[FindPlace(key.GetHash())].first - 1];
        ReportMistake(m_name, "\"" + std::string(GetText(name)) + "\" takes a number, not \"" +
                                  std::string(GetText(*value)) + "\"");
    }
    return nullptr;
}

// Looks at the slot's hash and not at its count, so a key with an empty list is present.
bool LoadTable::HasKey(RecordKey key) const { return !m_keys.empty() && m_keys[FindPlace(key.GetHash())].hash != 0; }

bool LoadTable::Names(std::string_view file) const {
    // A linear scan over all stored texts, key names included. Comparing the lengths first spares
    // most of the path comparisons.
    return std::ranges::any_of(m_values, [&](const Value& value) {
        return value.textLength == file.size() && PathStringEqualsNoCase(GetText(value), file);
    });
}

int LoadTable::GetInt(RecordKey key, int def) const { return GetInt(key, 0, def); }

int LoadTable::GetInt(RecordKey key, unsigned index, int def) const {
    const Value* value = FindNumber(key, index);
    if (!value) return def;
    // A value such as 2.5 is reported but still returned as its integer form, not replaced by the
    // default.
    if (value->fraction != std::trunc(value->fraction)) {
        const Value& name = m_values[m_keys[FindPlace(key.GetHash())].first - 1];
        ReportMistake(
            m_name, "\"" + std::string(GetText(name)) + "\" takes a whole number, not " + std::string(GetText(*value)));
    }
    return value->whole;
}

float LoadTable::GetFloat(RecordKey key, float def) const { return GetFloat(key, 0, def); }

float LoadTable::GetFloat(RecordKey key, unsigned index, float def) const {
    const Value* value = FindNumber(key, index);
    return value ? value->fraction : def;
}

bool LoadTable::GetBool(RecordKey key, bool def) const {
    const Value* value = FindNumber(key);
    // Any number other than 0 is true, 0.5 included.
    return value ? value->fraction != 0 : def;
}

std::string LoadTable::GetString(RecordKey key, std::string_view def) const { return GetString(key, 0, def); }

std::string LoadTable::GetString(RecordKey key, unsigned index, std::string_view def) const {
    const Value* value = FindValue(key, index);
    // The supplied text takes precedence over the caller's default. It also stands in for a key
    // whose list is empty, since FindValue gives null for both.
    if (!value && m_getMissingText) return m_getMissingText();
    return std::string(value ? GetText(*value) : def);
}

void LoadTable::GetIntArray(RecordKey key, mem::vector<int>& values) const {
    values.clear();
    // Entries that aren't numbers become 0 instead of being skipped, so each index matches the
    // stored list.
    for (unsigned i = 0; i < FindValues(key).size(); ++i) values.push_back(GetInt(key, i, 0));
}

void LoadTable::GetFloatArray(RecordKey key, mem::vector<float>& values) const {
    values.clear();
    for (unsigned i = 0; i < FindValues(key).size(); ++i) {
        const Value* value = FindNumber(key, i);
        values.push_back(value ? value->fraction : 0);
    }
}

void LoadTable::GetStringArray(RecordKey key, mem::vector<std::string>& values) const {
    values.clear();
    for (const Value& value : FindValues(key)) values.emplace_back(GetText(value));
    if (values.empty() && m_getMissingText) values.push_back(m_getMissingText());
}

mem::vector<std::string> LoadTable::GetStringArray(RecordKey key) const {
    mem::vector<std::string> values;
    GetStringArray(key, values);
    return values;
}

Name LoadTable::CreateName(RecordKey key) const { return Name::Create(GetString(key)); }

GraphicsAnim* LoadTable::LoadAnimation(RecordKey key) const {
    const std::string name = GetString(key);
    // An empty name, whether stored or from a missing key, never reaches the graphics engine.
    return name.empty() ? nullptr : gEngine->GetGraphicsEngine()->LoadAnimation(name);
}

// The returned reference stays valid when other users add slots, because a forward_list doesn't
// move its elements. It ends with ForgetDerived or the record. The search and the insertion change
// shared state in a const method, so the lock has to cover the call itself as well as the use of
// the slot.
std::shared_ptr<const void>& LoadTable::Derived(const void* user) const {
    for (auto& [owner, slot] : m_derived) {
        if (owner == user) return slot;
    }
    return m_derived.emplace_front(user, nullptr).second;
}

CriticalSection& LoadTable::GetDerivedLock() {
    // One lock serves all records, so filling a slot of one record also holds up threads that work
    // on another.
    static CriticalSection criticalSection;
    return criticalSection;
}

}  // namespace GAME
