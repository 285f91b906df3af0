#pragma once

#include <memory>
#include <string>
#include <vector>

namespace GAME {

// The lowest and highest values that one affix can roll, for tooltips that show it as a range.
class AttributeRange {
public:
    AttributeRange();
    ~AttributeRange();
    AttributeRange(const AttributeRange&) = delete;
    AttributeRange& operator=(const AttributeRange&) = delete;

    void LoadAffix(const std::string& recordName);  // does nothing if the record is missing
    // Damage and retaliation go to the first list; statistics, defences and skills to the second.
    void CreateText(std::vector<std::wstring>& first, std::vector<std::wstring>& second, unsigned level) const;

private:
    struct Stores;

    std::unique_ptr<Stores> m_stores;
};

}  // namespace GAME
