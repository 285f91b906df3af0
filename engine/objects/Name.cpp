/*
 * Keeps one shared entry for each distinct text, so that a name is no more than a pointer to it;
 * the empty text has no entry. Constructing a name adds a text that is new, while Find only looks
 * it up. Lookups share the lock, and adding takes it alone.
 */
#include "engine/objects/Name.h"

#include <mutex>
#include <shared_mutex>
#include <unordered_map>

#include "engine/data/Text.h"

namespace GAME {

struct Name::Entry {
    std::string text;
    uint32_t hash;
};

struct Name::Table {
    std::shared_mutex mutex;
    // The keys point into the text of the entries, so an entry must neither move nor change its
    // text.
    std::unordered_map<std::string_view, Entry*> entries;

    // Never freed: names in static objects outlive everything else.
    static Table& Get() {
        static Table* table = new Table;
        return *table;
    }
};

// Initialized at compile time, so constructors of static objects can already use it.
constinit const Name Name::noName;

Name::Name(std::string_view text) {
    if (text.empty()) return;
    *this = Find(text);
    if (m_entry) return;
    Table& table = Table::Get();
    std::unique_lock lock(table.mutex);
    // Another thread may have added the text after Find released its lock, so it is looked up
    // again under the exclusive one.
    auto found = table.entries.find(text);
    if (found == table.entries.end()) {
        Entry* entry = new Entry{std::string(text), HashString(text)};
        found = table.entries.emplace(entry->text, entry).first;
    }
    m_entry = found->second;
}

// An unknown text gives the empty name.
Name Name::Find(std::string_view text) {
    Name name;
    Table& table = Table::Get();
    std::shared_lock lock(table.mutex);
    const auto found = table.entries.find(text);
    if (found != table.entries.end()) name.m_entry = found->second;
    return name;
}

const char* Name::GetText() const { return m_entry ? m_entry->text.c_str() : ""; }

size_t Name::GetHash() const { return m_entry ? m_entry->hash : 0; }

}  // namespace GAME
