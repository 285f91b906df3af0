// The statistics as text, for the log and the statistics overlay.
#include <cstdarg>
#include <cstdio>

#include "engine/core/Engine.h"
#include "game/combat/CombatTypes.h"
#include "game/player/PlayStats.h"

namespace GAME {

namespace {

class ReportLines {
public:
    [[gnu::format(printf, 2, 3)]] void Add(const char* format, ...) {
        char line[1024];
        va_list arguments;
        va_start(arguments, format);
        std::vsnprintf(line, sizeof line, format, arguments);
        va_end(arguments);
        m_lines.emplace_back(line);
    }
    void AddBlank() { m_lines.emplace_back(); }

    // One line for each kind, with a share of its sum. Gives the sum of all.
    template <class Map, class GetName>
    float AddKinds(const Map& sums, float factor, GetName getName) {
        float total = 0;
        for (const auto& [type, sum] : sums) {
            Add("         %s %.2f", std::string(getName(type)).c_str(), sum * factor);
            total += sum;
        }
        return total;
    }

    std::vector<std::string> Take() { return std::move(m_lines); }

private:
    std::vector<std::string> m_lines;
};

template <size_t Count, class Kind>
const char* PickName(const char* const (&names)[Count], Kind kind) {
    const auto index = static_cast<size_t>(kind);
    return index < Count ? names[index] : "Unknown";
}

std::string GetDamageTypeName(const PlayStatsDamageType& type) {
    constexpr const char* kNames[] = {"Unknown",     "CombatAttributeType", "Retaliation",      "Reflection",
                                      "RacialBonus", "BuffRadius",          "BuffAttackRadius", "BuffSelf"};
    const bool hasType = type.kind == PlayStatsDamageType::kCombatAttribute;
    return std::string(PickName(kNames, type.kind)) +
           "::" + (hasType ? GetCombatAttributeTypeName(type.combatType) : "Unknown");
}

// Spelled as the tools that read the log expect them.
const char* GetReductionName(PlayStatsDamageReductionType type) {
    constexpr const char* kNames[] = {"Unknown", "AbsorbtionProtection", "Absorbtion", "Protection", "ArmorRating",
                                      "Blocked", "ArmorAbsorbed",        "Resisted"};
    return PickName(kNames, type);
}

constexpr const char* kLifeNames[kNumPlayStatsLifeTypes] = {"Unknown", "Potion", "Skill", "Regeneration", "Shrine"};

}  // namespace

std::vector<std::string> PlayStats::GetRealTimeLines() const {
    constexpr float kPerSecond = 0.2f;  // of the last five seconds
    float recentDamage = 0, lifeGained = 0;
    for (const DamageOfSecond& damage : m_recentDamage) recentDamage += IsRecent(damage) ? damage.amount : 0;
    for (const float gained : m_lifeGained) lifeGained += gained;

    ReportLines lines;
    lines.Add("Play Statistics:");
    lines.Add("    Play Time:           %d min %d sec", m_playTime / 60, m_playTime % 60);
    lines.Add("    Total Score:         %d", GetScore());
    lines.Add("    Number of deaths:    %d", m_deaths);
    lines.Add("    Number of kills:     %d", m_kills);
    lines.Add("    Health potions used: %d", m_healthPotionsUsed);
    lines.Add("    Mana potions used:   %d", m_manaPotionsUsed);
    lines.Add("    Max. level achieved: %d", m_maxLevel);
    lines.AddBlank();
    lines.Add("    Damage per second: %0.2f", recentDamage * kPerSecond);
    lines.AddBlank();
    lines.Add("    Skills Used:");
    for (const auto& [skill, count] : m_skillsUsed) lines.Add("        %s : %d", skill.c_str(), count);
    lines.Add("    Life healed: %.2f", lifeGained);
    if (m_showsShield) lines.Add("    Shield block chance    : %.2f", m_shieldBlockChance);
    return lines.Take();
}

// In the first second the shares of a second are infinite or no numbers.
std::vector<std::string> PlayStats::GetLogLines() const {
    const float perSecond = 1 / static_cast<float>(m_playTime), kills = static_cast<float>(m_kills);
    const auto gained = static_cast<float>(m_experienceGained), lost = static_cast<float>(m_experienceLost);

    ReportLines lines;
    lines.Add("    Kills per second (whole game): %.2f", kills * perSecond);
    lines.Add("    Average hits per kill: %.2f", m_kills == 0 ? 0 : static_cast<float>(m_hitsInflicted) / kills);
    lines.Add("    Damage per second (whole game, by type)");
    lines.AddKinds(m_damageInflicted, perSecond, GetDamageTypeName);
    lines.AddBlank();
    lines.Add("  Damage Totals");
    lines.AddBlank();
    lines.Add("    Damage Inflicted (by type)");
    const float inflicted = lines.AddKinds(m_damageInflicted, 1, GetDamageTypeName);
    lines.Add("    Damage Inflicted (total)   %.2f", inflicted);
    lines.AddBlank();
    lines.Add("    Damage Received (by type)");
    const float received = lines.AddKinds(m_damageReceived, 1, GetDamageTypeName);
    lines.Add("    Damage Received (total)   %.2f", received);
    lines.Add("    Damage Reduction (by type)");
    const float reduced = lines.AddKinds(m_damageReduction, 1, GetReductionName);
    lines.Add("    Damage Reduction (total)   %.2f", reduced);
    lines.AddBlank();
    lines.Add("  Experience");
    lines.Add("         Total Gained %d", m_experienceGained);
    lines.Add("         Total Lost   %d", m_experienceLost);
    lines.Add("         Gained per second %.2f", gained * perSecond);
    lines.Add("         Lost per second   %.2f", lost * perSecond);
    lines.AddBlank();
    lines.Add("  Life healed (by type)");
    for (int type = 0; type < kNumPlayStatsLifeTypes; ++type) {
        if (m_lifeGained[type] != 0) lines.Add("         %s %.2f", kLifeNames[type], m_lifeGained[type]);
    }
    lines.AddBlank();
    lines.Add("  Mana used (total):      %.2f", m_manaUsed);
    lines.Add("  Mana used (per second): %.2f", m_manaUsed * perSecond);
    lines.AddBlank();
    lines.Add("  Critical hits inflicted: %d", m_criticalHitsInflicted);
    lines.Add("  Critical hits received:  %d", m_criticalHitsReceived);
    lines.Add("   Monster misses: %d", m_monsterMisses);
    lines.Add("   Player misses:  %d", m_playerMisses);
    return lines.Take();
}

void PlayStats::Dump() const {
    for (const std::string& line : GetRealTimeLines()) gEngine->Log(kLogInfo, "%s", line.c_str());
    for (const std::string& line : GetLogLines()) gEngine->Log(kLogInfo, "%s", line.c_str());
}

void PlayStats::Display() const {
    for (const std::string& line : GetRealTimeLines()) gEngine->AddStatisticText(line);
}

}  // namespace GAME
