// The statistics as text, for the log and the statistics overlay.
#include <cstdarg>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/Format.h"
#include "game/combat/CombatTypes.h"
#include "game/player/PlayStats.h"

namespace GAME {

namespace {

// Turns an enum value into its text by using it as an index into the table. Count is deduced from
// the array, so the bound follows the table when names are added or removed.
template <size_t Count, class Kind>
const char* PickName(const char* const (&names)[Count], Kind kind) {
    // A negative value becomes a huge size_t here, so the single comparison below catches values
    // on both sides of the table.
    const auto index = static_cast<size_t>(kind);
    return index < Count ? names[index] : "Unknown";
}

// Builds a two-part name, the kind and the attribute, joined by "::". Only the kind
// kCombatAttribute carries a meaningful combatType; the others get "Unknown" as second part, so
// kind 2 gives "Retaliation::Unknown".
std::string GetDamageTypeName(const PlayStatsDamageType& type) {
    // A name's position must equal the numeric value of its kind, so a change in the enum needs
    // the same change here.
    constexpr const char* kNames[] = {"Unknown",     "CombatAttributeType", "Retaliation",      "Reflection",
                                      "RacialBonus", "BuffRadius",          "BuffAttackRadius", "BuffSelf"};
    const bool hasType = type.kind == PlayStatsDamageType::kCombatAttribute;
    // The first part is made a std::string so that + joins texts; two plain character pointers
    // can't be added.
    return std::string(PickName(kNames, type.kind)) +
           "::" + (hasType ? GetCombatAttributeTypeName(type.combatType) : "Unknown");
}

// Spelled as the tools that read the log expect them.
const char* GetReductionName(PlayStatsDamageReductionType type) {
    constexpr const char* kNames[] = {"Unknown", "AbsorbtionProtection", "Absorbtion", "Protection", "ArmorRating",
                                      "Blocked", "ArmorAbsorbed",        "Resisted"};
    // The array is local, but the pointer returned leads to a string literal, which lives as long
    // as the program.
    return PickName(kNames, type);
}

// The size is fixed by the enum's count: one name too many doesn't compile, while a missing one
// would leave a null pointer, which AddLogLines would hand to %s.
constexpr const char* kLifeNames[kNumPlayStatsLifeTypes] = {"Unknown", "Potion", "Skill", "Regeneration", "Shrine"};

}  // namespace

// Formats like printf, so the arguments must match the format, and text that may contain a percent
// sign belongs in an argument, not in the format.
void PlayStats::AddRealTimeString(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    m_report.Edit().realTimeLines.push_back(FormatV(format, arguments));
    va_end(arguments);
}

void PlayStats::AddLogString(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    m_report.Edit().logLines.push_back(FormatV(format, arguments));
    va_end(arguments);
}

// Writes one line for each kind, with its sum multiplied by `factor`. Returns the total of all sums.
template <class Map, class GetName>
float PlayStats::AddLogKinds(const Map& sums, float factor, GetName getName) {
    // The total is kept without the factor, although the lines are scaled: a sum of 50 with a
    // factor of 0.1 prints 5.00 and adds 50.
    float total = 0;
    for (const auto& [type, sum] : sums) {
        // getName may return a std::string or a character pointer; wrapping it accepts both, and
        // the temporary lives until the call has returned.
        AddLogString("         %s %.2f", std::string(getName(type)).c_str(), sum * factor);
        total += sum;
    }
    return total;
}

// Rebuilds both lists together, and only if m_isReportStale is set. The exchange reads and clears
// the flag in one step, so repeated getters cost nothing until the flag is set again.
void PlayStats::UpdateStrings() {
    if (!std::exchange(m_isReportStale, false)) return;
    // The functions below only append, so the old lines must go first or each rebuild would add to
    // them.
    m_report.Edit() = {};
    AddRealTimeLines();
    AddLogLines();
}

void PlayStats::AddRealTimeLines() {
    constexpr float kPerSecond = 0.2f;  // averaged over the last five seconds
    float recentDamage = 0, lifeGained = 0;
    // The buffer can still hold entries that are too old; IsRecent leaves them out of the sum.
    // With 250 damage in the window, the line below shows 50.00.
    for (const DamageOfSecond& damage : m_recentDamage) recentDamage += IsRecent(damage) ? damage.amount : 0;
    for (const float gained : m_lifeGained) lifeGained += gained;

    AddRealTimeString("Play Statistics:");
    // Minutes aren't split into hours: 3725 seconds give 62 min 5 sec.
    AddRealTimeString("    Play Time:           %d min %d sec", m_playTime / 60, m_playTime % 60);
    AddRealTimeString("    Total Score:         %d", GetScore());
    AddRealTimeString("    Number of deaths:    %d", m_deaths);
    AddRealTimeString("    Number of kills:     %d", m_kills);
    AddRealTimeString("    Health potions used: %d", m_healthPotionsUsed);
    AddRealTimeString("    Mana potions used:   %d", m_manaPotionsUsed);
    AddRealTimeString("    Max. level achieved: %d", m_maxLevel);
    AddRealTimeString("%s", "");
    AddRealTimeString("    Damage per second: %0.2f", recentDamage * kPerSecond);
    AddRealTimeString("%s", "");
    AddRealTimeString("    Skills Used:");
    for (const auto& [skill, count] : m_skillsUsed) AddRealTimeString("        %s : %d", skill.c_str(), count);
    AddRealTimeString("    Life healed: %.2f", lifeGained);
    if (m_showsShield) AddRealTimeString("    Shield block chance    : %.2f", m_shieldBlockChance);
}

// During the first second of play, the per-second rates are infinite or NaN.
void PlayStats::AddLogLines() {
    // The reciprocal is taken once and multiplied in below: 30 kills in 120 seconds give 0.25 per
    // second.
    const float perSecond = 1 / static_cast<float>(m_playTime), kills = static_cast<float>(m_kills);
    const auto gained = static_cast<float>(m_experienceGained), lost = static_cast<float>(m_experienceLost);

    AddLogString("    Kills per second (whole game): %.2f", kills * perSecond);
    // Without a kill the average is shown as 0 instead of dividing by zero. The int 0 takes the
    // float type of the other branch, so it still fits %.2f.
    AddLogString("    Average hits per kill: %.2f", m_kills == 0 ? 0 : static_cast<float>(m_hitsInflicted) / kills);
    AddLogString("    Damage per second (whole game, by type)");
    // The returned total is ignored, since this section lists only the rates; the same map is
    // walked again below with a factor of 1 for the sums.
    AddLogKinds(m_damageInflicted, perSecond, GetDamageTypeName);
    AddLogString("%s", "");
    AddLogString("  Damage Totals");
    AddLogString("%s", "");
    AddLogString("    Damage Inflicted (by type)");
    const float inflicted = AddLogKinds(m_damageInflicted, 1, GetDamageTypeName);
    AddLogString("    Damage Inflicted (total)   %.2f", inflicted);
    AddLogString("%s", "");
    AddLogString("    Damage Received (by type)");
    const float received = AddLogKinds(m_damageReceived, 1, GetDamageTypeName);
    AddLogString("    Damage Received (total)   %.2f", received);
    AddLogString("    Damage Reduction (by type)");
    const float reduced = AddLogKinds(m_damageReduction, 1, GetReductionName);
    AddLogString("    Damage Reduction (total)   %.2f", reduced);
    AddLogString("%s", "");
    AddLogString("  Experience");
    AddLogString("         Total Gained %d", m_experienceGained);
    AddLogString("         Total Lost   %d", m_experienceLost);
    AddLogString("         Gained per second %.2f", gained * perSecond);
    AddLogString("         Lost per second   %.2f", lost * perSecond);
    AddLogString("%s", "");
    AddLogString("  Life healed (by type)");
    for (int type = 0; type < kNumPlayStatsLifeTypes; ++type) {
        // Kinds that gave no life are left out, unlike in the real-time report, which adds all of
        // them into one number.
        if (m_lifeGained[type] != 0) AddLogString("         %s %.2f", kLifeNames[type], m_lifeGained[type]);
    }
    AddLogString("%s", "");
    AddLogString("  Mana used (total):      %.2f", m_manaUsed);
    AddLogString("  Mana used (per second): %.2f", m_manaUsed * perSecond);
    AddLogString("%s", "");
    AddLogString("  Critical hits inflicted: %d", m_criticalHitsInflicted);
    AddLogString("  Critical hits received:  %d", m_criticalHitsReceived);
    AddLogString("   Monster misses: %d", m_monsterMisses);
    AddLogString("   Player misses:  %d", m_playerMisses);
}

// The reference leads into the report itself, so copy the lines if they must outlast the next
// rebuild.
const std::vector<std::string>& PlayStats::GetRealTimeLines() {
    UpdateStrings();
    return m_report.Get().realTimeLines;
}

const std::vector<std::string>& PlayStats::GetLogLines() {
    UpdateStrings();
    return m_report.Get().logLines;
}

void PlayStats::Dump() {
    // The line is passed as an argument because it is already formatted; a percent sign in a skill
    // name would otherwise be read as a format.
    for (const std::string& line : GetRealTimeLines()) gEngine->Log(kLogInfo, "%s", line.c_str());
    for (const std::string& line : GetLogLines()) gEngine->Log(kLogInfo, "%s", line.c_str());
}

// Shows only the real-time lines; the longer log lines appear only through Dump or GetLogLines.
void PlayStats::Display() {
    for (const std::string& line : GetRealTimeLines()) gEngine->AddStatisticText(line);
}

}  // namespace GAME
