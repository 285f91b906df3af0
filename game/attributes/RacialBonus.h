#pragma once

#include <memory>
#include <string>
#include <vector>

namespace GAME {

class LoadTable;
enum class GameTextClass : int;
struct GameTextLine;

// Sums over all bonuses that match the other side's races. Callers start them at 0.
struct RacialBonus_Damage {
    float percent = 0;
    float absolute = 0;
};
struct RacialBonus_Defense {
    float percent = 0;
    float absolute = 0;
};

// More damage to some races, or less from them, as an item, a skill or an attribute pack has it.
class RacialBonus {
public:
    static std::unique_ptr<RacialBonus> CreateFromRecord(const LoadTable& record);  // null if the record has none
    void Load(const LoadTable& record);

    const std::vector<std::string>& GetRaces() const { return m_races; }
    void ContributeDamage(const std::vector<std::string>& targetRaces, RacialBonus_Damage& sum, unsigned level,
                          float scale) const;
    void ContributeDefense(const std::vector<std::string>& attackerRaces, RacialBonus_Defense& sum,
                           unsigned level) const;

    // Merges in a bonus for the same races. Returns false, and changes nothing, if the two can't be merged.
    bool Merge(const RacialBonus& other);

    void CreateText(unsigned level, GameTextClass style, std::vector<GameTextLine>& lines) const;
    void CreateNextText(unsigned level, unsigned nextLevel, GameTextClass style,
                        std::vector<GameTextLine>& lines) const;  // what changes

private:
    struct Kind;
    static const Kind s_kinds[4];

    std::vector<std::string> m_races;
    std::vector<float> m_percentDamage, m_absoluteDamage;  // per level
    std::vector<float> m_percentDefense, m_absoluteDefense;
};

}  // namespace GAME
