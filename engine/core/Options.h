#pragma once

#include <array>

namespace GAME {

// The player's settings, as far as the game's rules and messages ask for them.
class Options {
public:
    enum BoolName {
        SecondaryClickSells = 0,  // with a merchant open
        FloatingCombatText = 2,
        CriticalMultiplierText = 3,
        CriticalCameraShake = 8,
    };
    enum QualityName {
        ShadowQuality = 6,  // 3: the player's light casts shadows
    };

    bool GetBool(BoolName name) const { return IsKnown(name, m_bools) && m_bools[name]; }
    void SetBool(BoolName name, bool value);
    int GetQuality(QualityName name) const { return IsKnown(name, m_qualities) ? m_qualities[name] : 0; }
    void SetQuality(QualityName name, int value);

private:
    static bool IsKnown(int name, const auto& values) { return name >= 0 && name < static_cast<int>(values.size()); }

    std::array<bool, 16> m_bools{false, false, true, false, false, false, false, false, true};
    std::array<int, 16> m_qualities{};
};

}  // namespace GAME
