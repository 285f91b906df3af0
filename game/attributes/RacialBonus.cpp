/*
 * Gives damage and defense values that count only against certain races. A record fills the list
 * of races and four lists of values per level. In combat, the values for a level go into the
 * caller's sum if the other side has one of the races. Loading, merging and texts loop over one
 * table of value kinds, while the two sums name their lists directly.
 */
#include "game/attributes/RacialBonus.h"

#include <algorithm>

#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "game/core/GameEngine.h"
#include "game/foundation/GameText.h"
#include "game/foundation/LevelList.h"

namespace GAME {

// The four kinds of values, in the order of their texts.
struct RacialBonus::Kind {
    std::vector<float> RacialBonus::*values;
    RecordKey key;
    const char* tag;
};

const RacialBonus::Kind RacialBonus::s_kinds[] = {
    {&RacialBonus::m_percentDamage, "racialBonusPercentDamage", "RacialBonusPercentDamage"},
    {&RacialBonus::m_absoluteDamage, "racialBonusAbsoluteDamage", "RacialBonusAbsoluteDamage"},
    {&RacialBonus::m_percentDefense, "racialBonusPercentDefense", "RacialBonusPercentDefense"},
    {&RacialBonus::m_absoluteDefense, "racialBonusAbsoluteDefense", "RacialBonusAbsoluteDefense"},
};

namespace {

float GetValue(const std::vector<float>& values, unsigned level) { return GetAtLevel(values, level, 0.0f); }

// Merging adds up only the first values, and only if `own` has a single level. True if that would drop a non-zero value
// of `other`.
bool WouldLoseValues(const std::vector<float>& own, const std::vector<float>& other) {
    // With own {10}, an other of {5, 7} gives true, as the 7 would go missing, while {5, 0} gives
    // false. An empty own list takes nothing, so there any non-zero value counts. The minimum
    // below keeps the start within an empty other list.
    const size_t added = own.size() == 1 ? 1 : 0;
    return std::any_of(other.begin() + std::min(added, other.size()), other.end(),
                       [](float value) { return value != 0; });
}

std::wstring GetText(const char* tag, float value, const std::string& race) {
    const std::string raceTag = gGameEngine ? gGameEngine->GetMonsterRaceTagPlural(race) : race;
    return LocalizationManager::Instance().Localize(tag, value, raceTag);
}

}  // namespace

std::unique_ptr<RacialBonus> RacialBonus::CreateFromRecord(const LoadTable& record) {
    auto bonus = std::make_unique<RacialBonus>();
    bonus->Load(record);
    // A list of zeros counts as values here, and a list of races alone is enough below.
    const bool hasValues =
        std::ranges::any_of(s_kinds, [&bonus](const Kind& kind) { return !((*bonus).*kind.values).empty(); });
    // The move is needed: an operand of a conditional expression isn't moved implicitly, and a
    // unique_ptr can't be copied.
    return hasValues || !bonus->m_races.empty() ? std::move(bonus) : nullptr;
}

void RacialBonus::Load(const LoadTable& record) {
    record.GetStringArray("racialBonusRace", m_races);
    for (const Kind& kind : s_kinds) record.GetFloatArray(kind.key, this->*kind.values);
}

void RacialBonus::ContributeDamage(const std::vector<std::string>& targetRaces, RacialBonus_Damage& sum, unsigned level,
                                   float scale) const {
    if (!PathListsIntersect(m_races, targetRaces)) return;
    // The scale applies to both values: 20 percent at a scale of 0.5 adds 10.
    sum.percent += GetValue(m_percentDamage, level) * scale;
    sum.absolute += GetValue(m_absoluteDamage, level) * scale;
}

void RacialBonus::ContributeDefense(const std::vector<std::string>& attackerRaces, RacialBonus_Defense& sum,
                                    unsigned level) const {
    if (!PathListsIntersect(m_races, attackerRaces)) return;
    sum.percent += GetValue(m_percentDefense, level);
    sum.absolute += GetValue(m_absoluteDefense, level);
}

bool RacialBonus::Merge(const RacialBonus& other) {
    std::vector<std::string> otherRaces = other.m_races;
    // Once sorted, the lists compare equal in whatever order the two records name the races.
    std::ranges::sort(m_races);
    std::ranges::sort(otherRaces);
    if (m_races != otherRaces) return false;
    // All kinds are checked before one is changed; otherwise a failure at the third would leave
    // the first two already merged.
    for (const Kind& kind : s_kinds) {
        if (WouldLoseValues(this->*kind.values, other.*kind.values)) return false;
    }
    for (const Kind& kind : s_kinds) {
        std::vector<float>& own = this->*kind.values;
        const std::vector<float>& added = other.*kind.values;
        if (own.size() == 1 && !added.empty()) own[0] += added[0];
    }
    return true;
}

void RacialBonus::CreateText(unsigned level, GameTextClass style, std::vector<GameTextLine>& lines) const {
    for (const Kind& kind : s_kinds) {
        const float value = GetValue(this->*kind.values, level);
        // A kind without a value gets no line, the others one line per race: two kinds and three
        // races make six.
        if (value == 0) continue;
        for (const std::string& race : m_races) lines.emplace_back(style, GetText(kind.tag, value, race));
    }
}

void RacialBonus::CreateNextText(unsigned level, unsigned nextLevel, GameTextClass style,
                                 std::vector<GameTextLine>& lines) const {
    for (const Kind& kind : s_kinds) {
        const float value = GetValue(this->*kind.values, nextLevel);
        // The line shows the next level's value, not the difference, and appears even if that
        // value is 0.
        if (value == GetValue(this->*kind.values, level)) continue;
        for (const std::string& race : m_races) {
            lines.emplace_back(style,
                               LocalizationManager::Instance().LocalizerFormatStrip(GetText(kind.tag, value, race)));
        }
    }
}

}  // namespace GAME
