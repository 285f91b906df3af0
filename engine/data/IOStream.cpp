/*
 * Keeps named values in a TOML tree in memory and moves them in or out through the same calls. A
 * stack holds the open blocks, and each call works on the innermost: writing goes through Add,
 * reading through Take, which counts what was read of each key. Values under one key must be read
 * in the order they were written, while different keys may be read in any order. Begin and End
 * must pair.
 */
#include "engine/data/IOStream.h"

#include <cassert>
#include <map>
#include <sstream>
#include <vector>

#include "engine/data/Text.h"
#include "engine/data/TomlFile.h"

namespace GAME {

namespace {

constexpr const char* kBlockKey = "block";

}  // namespace

// A key with one value holds it, a key with several holds them as a list.
struct PropertyStream::Tree {
    struct Block {
        // Points into the tree. Add changes only the innermost table, so the lists that hold open
        // blocks don't move meanwhile.
        toml::table* values;
        size_t left = 0;                                   // number of values not yet read
        std::map<std::string, size_t, std::less<>> taken;  // how many of each key were read
        bool missed = false;                               // the last read found nothing
    };

    bool isReading = false;
    toml::table root;
    toml::table nothing;        // stands in for a missing block
    std::vector<Block> blocks;  // the open ones, the innermost last

    void Open(toml::table& values) {
        Block block{&values};
        // Each item of a list counts: a = 1 and b = [2, 3] make 3 values.
        for (const auto& [key, value] : values) block.left += value.is_array() ? value.as_array()->size() : 1;
        blocks.push_back(std::move(block));
    }

    const toml::node* Take(std::string_view key) {
        Block& block = blocks.back();
        const toml::node* node = block.values->get(key);
        if (node) {
            // Starts at 0 and is the index of the next item. A key holding [5, 7] gives 5, then 7,
            // then null; a single value is given once.
            size_t& taken = block.taken.try_emplace(std::string(key)).first->second;
            if (const toml::array* list = node->as_array()) {
                node = list->get(taken);
            } else if (taken > 0) {
                node = nullptr;
            }
            // Counts only what was found, so `left` can't drop below 0.
            if (node) ++taken, --block.left;
        }
        block.missed = !node;
        return node;
    }

    template <class T>
    toml::node& Add(std::string_view key, T&& value) {
        toml::table& values = *blocks.back().values;
        toml::node* node = values.get(key);
        if (!node) return values.insert(key, std::forward<T>(value)).first->second;
        // A second value turns the first into a list: 1 followed by 2 becomes [1, 2]. The first is
        // moved out before insert_or_assign replaces its node.
        if (!node->is_array()) {
            toml::array list;
            node->visit([&](auto& first) { list.push_back(std::move(first)); });
            node = &values.insert_or_assign(key, std::move(list)).first->second;
        }
        toml::array& list = *node->as_array();
        list.push_back(std::forward<T>(value));
        // Refers to the stored node, not a copy, so that Begin can open the new table in place.
        return list.back();
    }

    template <class T>
    void Stream(const char* key, T& value) {
        if (!isReading) {
            Add(key, value);
        } else {
            const toml::node* node = Take(key);
            // A value of an unsuitable type, such as text where a number is wanted, also reads as
            // the default, but counts as taken.
            value = node ? node->value<T>().value_or(T()) : T();
        }
    }
};

PropertyStream::PropertyStream() : m_tree(std::make_unique<Tree>()) { m_tree->Open(m_tree->root); }

PropertyStream::PropertyStream(std::string_view text, const std::string& name) : m_tree(std::make_unique<Tree>()) {
    m_tree->isReading = true;
    m_tree->root = ParseToml(text, name).value_or(toml::table());
    // Must follow the assignment of the root, because Open counts the values present at that
    // moment.
    m_tree->Open(m_tree->root);
}

PropertyStream::~PropertyStream() = default;

std::string PropertyStream::GetText() const {
    std::ostringstream text;
    text << m_tree->root << '\n';
    return text.str();
}

void PropertyStream::Begin() {
    if (!m_tree->isReading) {
        m_tree->Open(*m_tree->Add(kBlockKey, toml::table()).as_table());
    } else {
        const toml::node* node = m_tree->Take(kBlockKey);
        // A missing block, or a value that isn't a table, opens the empty table instead. Reads
        // inside then give defaults, and End still has a block to close.
        m_tree->Open(node && node->is_table() ? const_cast<toml::table&>(*node->as_table()) : m_tree->nothing);
    }
}

void PropertyStream::End() {
    // The root block stays open, since every access uses blocks.back().
    assert(m_tree->blocks.size() > 1);
    m_tree->blocks.pop_back();
}

bool PropertyStream::IsReading() const { return m_tree->isReading; }

// The text has to be valid UTF-8, whatever the game holds.
void PropertyStream::Stream(const char* key, std::string& value) {
    if (!IsReading()) {
        m_tree->Add(key, ToUtf8(FromUtf8(value)));
    } else {
        m_tree->Stream(key, value);
    }
}

void PropertyStream::Stream(const char* key, std::wstring& value) {
    std::string text = ToUtf8(value);
    // When reading, this replaces the text made from the old value, which is then converted back.
    m_tree->Stream(key, text);
    if (IsReading()) value = FromUtf8(text);
}

void PropertyStream::Stream(const char* key, bool& value) { m_tree->Stream(key, value); }
void PropertyStream::Stream(const char* key, int& value) { m_tree->Stream(key, value); }
void PropertyStream::Stream(const char* key, unsigned& value) { m_tree->Stream(key, value); }
void PropertyStream::Stream(const char* key, float& value) { m_tree->Stream(key, value); }

bool PropertyStream::AtEnd() const {
    const Tree::Block& block = m_tree->blocks.back();
    // `left` covers all keys, so it can stay above 0 when the key of a loop has run out; `missed`
    // ends that loop. If a stored count says 1000 but 3 values exist, the fourth read sets it.
    return block.left == 0 || block.missed;
}

}  // namespace GAME
