/*
 * Maps a faction standing to a level and its tag, discount and bounds, all from one record. Load
 * combines parallel lists into m_levels, then fills four sets of faction flags and one pack per
 * faction. The lookups by standing share GetLevel, where -1 means below the lowest level, and each
 * caller handles that case before it indexes m_levels.
 */
#include "game/core/rules/FactionLevels.h"

#include <algorithm>
#include <cmath>
#include <string_view>

#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"

namespace GAME {
namespace {

// The position links a name to the entry at the same index in factionLevelValues. The names must
// be lower-case, since GetLevelValue converts only its argument.
constexpr std::string_view kLevelNames[] = {"nemesis",  "hated",     "despised", "tolerated",
                                            "friendly", "respected", "honored",  "revered"};

std::array<bool, kNumFactions> ReadFactions(const LoadTable& record, RecordKey key) {
    std::array<bool, kNumFactions> set{};
    for (const std::string& name : record.GetStringArray(key)) {
        const FactionType type = FactionPack::GetFactionFromString(name, record.GetName());
        if (HasStanding(type)) set[static_cast<int>(type)] = true;
    }
    return set;
}

}  // namespace

void FactionLevels::Load(const LoadTable& record) {
    std::vector<float> values, discounts;
    std::vector<std::string> tags, negativeTags;
    record.GetFloatArray("factionLevelValues", values);
    record.GetFloatArray("factionLevelDiscounts", discounts);
    record.GetStringArray("factionLevelTags", tags);
    record.GetStringArray("factionLevelNegativeTags", negativeTags);

    // The value list sets the number of levels, up to the eight names; where another list is
    // shorter, the level keeps its tag and gets a discount of 1.
    m_levels.resize(std::min(values.size(), std::size(kLevelNames)));
    for (size_t i = 0; i < m_levels.size(); ++i) {
        m_levels[i].value = values[i];
        if (i < tags.size()) m_levels[i].tag = tags[i];
        if (i < negativeTags.size()) m_levels[i].negativeTag = negativeTags[i];
        m_levels[i].discount = i < discounts.size() ? discounts[i] : 1;
    }

    m_hidden = ReadFactions(record, "hiddenFactions");
    m_starting = ReadFactions(record, "startingFactions");
    m_withoutGain = ReadFactions(record, "noReputationGainFactions");
    m_withoutGainIfNegative = ReadFactions(record, "noReputationGainIfNegativeFactions");

    std::vector<std::string> packRecords;
    record.GetStringArray("factionRecords", packRecords);
    // The position in factionRecords is the faction type. A faction without a record still gets a
    // pack, just not a loaded one.
    for (int i = 0; i < kNumFactions; ++i) {
        m_packs[i] = std::make_unique<FactionPack>(static_cast<FactionType>(i));
        if (static_cast<size_t>(i) >= packRecords.size()) continue;
        if (const LoadTable* pack = ObjectManager::LoadTableFile(packRecords[i])) m_packs[i]->Load(*pack);
    }
}

float FactionLevels::GetLevelValue(const std::string& levelName) const {
    for (size_t i = 0; i < m_levels.size(); ++i) {
        const auto isSame = [](char a, char b) { return ToLowerAscii(a) == b; };
        if (std::ranges::equal(levelName, kLevelNames[i], isSame)) return m_levels[i].value;
    }
    return -1;
}

int FactionLevels::GetLevel(float standing) const {
    // The search needs ascending values, and a value itself belongs to its level. With values
    // -100, 0 and 100, a standing of 0 finds index 2 and gives level 1, while -150 gives -1.
    const auto above = std::ranges::upper_bound(m_levels, standing, {}, &Level::value);
    return static_cast<int>(above - m_levels.begin()) - 1;
}

float FactionLevels::GetDiscountMultiplier(float standing) const {
    const int level = GetLevel(standing);
    return level < 0 ? 1 : m_levels[level].discount;
}

std::string FactionLevels::GetTag(float standing) const {
    const int index = GetLevel(standing);
    if (index < 0) return {};
    const Level& level = m_levels[index];
    return standing < 0 && !level.negativeTag.empty() ? level.negativeTag : level.tag;
}

void FactionLevels::GetBounds(float standing, int& lower, int& upper) const {
    lower = upper = 0;
    const int level = GetLevel(standing);
    if (level < 0) return;
    lower = ToInt(m_levels[level].value);
    // The top level has no next one, so both bounds are its own value: with 0, 100 and 500, a
    // standing of 600 gives 500 and 500.
    upper = ToInt(m_levels[std::min<size_t>(level + 1, m_levels.size() - 1)].value);
}

float FactionLevels::Clamp(float standing) const {
    // NaN fails the comparisons in clamp and would pass through unchanged, so it becomes 0 first.
    return std::clamp(std::isnan(standing) ? 0 : standing, GetMinValue(), GetMaxValue());
}

const FactionPack& FactionLevels::GetPack(FactionType type) const {
    if (!HasStanding(type) || !m_packs[static_cast<int>(type)]) return m_noPack;
    return *m_packs[static_cast<int>(type)];
}

}  // namespace GAME
