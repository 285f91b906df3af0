#pragma once

#include <optional>
#include <string>
#include <vector>

namespace GAME {

class Character;
class LoadTable;

// One of the things that a formula asks for: a quantity of any of some records. It owns an item of the first record,
// which the crafting window shows and which is made when that is first asked for.
class FormulaReagent {
public:
    static constexpr unsigned kBaseSlot = 0;
    static constexpr const wchar_t* kNoName = L" ";  // of a reagent that makes no item

    struct Display {
        std::wstring name;
        std::wstring hintName;  // the name, and what kind of item it is
        std::string bitmapName;
        unsigned itemId = 0;
    };

    void Load(const LoadTable& formula, unsigned slot);
    void Clear();

    int GetQuantity() const { return m_quantity; }  // 0: the slot asks for nothing
    bool HasRecords() const { return !m_records.empty(); }

    // What the character has of it, complete, in its bags and stashes.
    int Count(const Character&) const;
    void FindHeldRecord(const Character&, std::string& out) const;  // leaves it as it is when there is none

    const Display& GetDisplay();  // the first call lowers the quantity to 1, unless the reagent is a quest item
    unsigned GetDisplayItemId() const { return m_display ? m_display->itemId : 0; }

private:
    std::vector<std::string> m_records;
    int m_quantity = 0;
    std::optional<Display> m_display;
};

}  // namespace GAME
