#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "game/factions/FactionPack.h"

namespace GAME {

// The levels of reputation, from nemesis to revered, and what the game-engine record says about each faction.
class FactionLevels {
public:
    void Load(const LoadTable& gameEngineRecord);

    float GetLevelValue(const std::string& levelName) const;  // -1 for any other name
    int GetLevel(float standing) const;  // the highest level whose value isn't above the standing; -1: none
    float GetDiscountMultiplier(float standing) const;
    std::string GetTag(float standing) const;
    void GetBounds(float standing, int& lower, int& upper) const;
    float Clamp(float standing) const;
    float GetMaxValue() const { return m_levels.empty() ? 0 : m_levels.back().value; }
    float GetMinValue() const { return m_levels.empty() ? 0 : m_levels.front().value; }

    bool IsHidden(FactionType type) const { return Holds(m_hidden, type); }
    bool IsStarting(FactionType type) const { return Holds(m_starting, type); }
    bool IsGainPossible(FactionType type) const { return !Holds(m_withoutGain, type); }
    bool IsGainPossibleIfNegative(FactionType type) const { return !Holds(m_withoutGainIfNegative, type); }

    const FactionPack& GetPack(FactionType) const;  // an empty one for a type without a standing

private:
    struct Level {
        float value = 0;
        std::string tag;
        std::string negativeTag;  // the tag for standings below 0; empty: no separate tag
        float discount = 1;
    };
    using FactionSet = std::array<bool, kNumFactions>;

    static bool Holds(const FactionSet& set, FactionType type) {
        return HasStanding(type) && set[static_cast<int>(type)];
    }

    std::vector<Level> m_levels;  // ascending
    FactionSet m_hidden{}, m_starting{}, m_withoutGain{}, m_withoutGainIfNegative{};
    std::array<std::unique_ptr<FactionPack>, kNumFactions> m_packs;
    FactionPack m_noPack;
};

}  // namespace GAME
