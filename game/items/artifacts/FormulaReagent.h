#pragma once

#include <optional>
#include <string>
#include <vector>

namespace GAME {

class Character;
class LoadTable;

// One ingredient of a formula: a quantity of items of any of several records. It owns an item of the first record for
// the crafting window to show, created on first use.
class FormulaReagent {
public:
    static constexpr unsigned kBaseSlot = 0;
    static constexpr const wchar_t* kNoName = L" ";  // for a reagent whose item can't be created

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

    // How many complete items of this reagent the character has in its bags and stashes.
    int Count(const Character&) const;
    void FindHeldRecord(const Character&, std::string& out) const;  // leaves `out` unchanged if none is held

    const Display& GetDisplay();  // the first call lowers the quantity to 1, unless the reagent is a quest item
    unsigned GetDisplayItemId() const { return m_display ? m_display->itemId : 0; }

private:
    std::vector<std::string> m_records;
    int m_quantity = 0;
    std::optional<Display> m_display;
};

}  // namespace GAME
