#pragma once

#include <string>
#include <utility>
#include <vector>

namespace GAME {

class CombatAttributeAccumulator;
class ConversionAttributeAccumulator;
class LoadTable;
class RandomUniform;
enum class CombatAttributeType : int;

// What conversions add to the price of an item.
struct CostInfo_ConversionAttributes {
    float percentage = 0;
    unsigned count = 0;
};

// A rule that turns a share of one damage type into another, or takes it away.
class ConversionAttribute {
public:
    bool LoadFromTable(const LoadTable& record);  // false: the record has no such rule
    void AddJitter(float percent, RandomUniform* generator);
    bool Merge(const ConversionAttribute& other);  // only rules of one level for the same two types

    CombatAttributeType GetInputType() const { return m_inputType; }
    CombatAttributeType GetOutputType() const { return m_outputType; }
    float GetPercentage(unsigned level) const;  // level 0 and those past the end: the last entry

    // Nothing at 0 percent and, with `changesOnly`, where the level below has the same.
    void CreateText(std::vector<std::wstring>& lines, unsigned level, bool changesOnly = false) const;
    void CreateNextText(std::vector<std::wstring>& lines, unsigned /*level*/, unsigned nextLevel) const {
        CreateText(lines, nextLevel);
    }

private:
    CombatAttributeType m_inputType{};
    CombatAttributeType m_outputType{};  // 0: the damage is removed
    std::vector<float> m_percentages;    // per level
};

// The rules of an item or a skill. Its owner lends it a generator while it loads; without one nothing is jittered.
class ConversionAttributeStore {
public:
    ConversionAttributeStore() = default;
    ConversionAttributeStore(const ConversionAttributeStore&) = delete;
    ConversionAttributeStore& operator=(const ConversionAttributeStore&) = delete;

    void SetRandomGen(RandomUniform* generator) { m_generator = generator; }
    void Clear() { m_rules.clear(); }
    const std::vector<ConversionAttribute>& GetRules() const { return m_rules; }

    void AddToAccumulator(ConversionAttributeAccumulator&, unsigned level, float scale) const;
    void GetCostInfo(CostInfo_ConversionAttributes& cost) const;
    void CreateText(std::vector<std::wstring>& lines, unsigned level, bool changesOnly = false) const;
    void CreateNextText(std::vector<std::wstring>& lines, unsigned level, unsigned nextLevel) const;

protected:
    void Add(const LoadTable& record, float jitterPercent);

    std::vector<ConversionAttribute> m_rules;

private:
    RandomUniform* m_generator = nullptr;
};

class ConversionAttributeStore_Skill : public ConversionAttributeStore {
public:
    void Load(const LoadTable& record, float jitterPercent);
};

class ConversionAttributeStore_Equipment : public ConversionAttributeStore {
public:
    void Load(const LoadTable& base, const LoadTable* prefix, const LoadTable* suffix, const LoadTable* modifier);
};

// A remainder below this, left after a damage's conversions, is a rounding error.
inline constexpr float kNoConversionShare = 0.001f;  // percent

// The conversions of one input type: a share from 0 to 1 for each output type, in the order in which they were added.
struct ConversionData {
    CombatAttributeType inputType{};
    std::vector<std::pair<CombatAttributeType, float>> conversions;
    float total = 0;
};

// All rules that act on one attack.
class ConversionAttributeAccumulator {
public:
    using Data = ConversionData;

    void AddAttribute(CombatAttributeType inputType, CombatAttributeType outputType, float fraction);
    void Weigh();                                    // scales down the shares of a type that add up to more than 1
    void Apply(CombatAttributeAccumulator& attack);  // calls Weigh, converts the damages, then clears itself
    const std::vector<Data>& GetData() const { return m_data; }
    void Clear() { m_data.clear(); }

private:
    std::vector<Data> m_data;
};

}  // namespace GAME
