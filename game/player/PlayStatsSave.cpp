/*
 * Saves and loads the statistics of a player, and streams part of them under names.
 * WriteProperties and ReadProperties share one field list, VisitSaved, so both directions keep the
 * same order and the same version rules. Writing uses the current version, while reading uses the
 * version its caller passes in. StreamProperties keeps a separate list, so a new field may have to
 * be added in both places.
 */
#include <string>

#include "engine/data/CheckedStream.h"
#include "engine/data/IOStream.h"
#include "engine/data/SavedFields.h"
#include "game/player/PlayStats.h"

namespace GAME {

// Raise this when a field is added, and visit the new field only from that version on; otherwise
// older saves would be read out of step.
static constexpr unsigned kPlayStatsVersion = 7;

// The saved fields in file order; each version has added some.
template <class Stats, class Visit>
void PlayStats::VisitSaved(Stats& stats, unsigned version, Visit visit) {
    constexpr size_t kNumDifficulties = 3;
    // The number of difficulties isn't among the visited fields, so an empty list must be filled
    // before the loops, or their fields would be skipped.
    if (stats.m_difficulties.empty()) stats.m_difficulties.resize(kNumDifficulties);

    visit(stats.m_playTime, stats.m_deaths, stats.m_kills, stats.m_experienceFromKills, stats.m_healthPotionsUsed,
          stats.m_manaPotionsUsed, stats.m_maxLevel, stats.m_hitsReceived, stats.m_hitsInflicted,
          stats.m_criticalHitsInflicted, stats.m_criticalHitsReceived, stats.m_greatestDamageInflicted);
    for (Difficulty& difficulty : stats.m_difficulties) {
        std::wstring forgotten;  // old saves have texts here, which are no longer used, in place of tags
        if (version < 4) {
            // The old text still has to be read, because the fields after it follow directly in
            // the file.
            visit(forgotten);
            difficulty.greatestKilledName.clear();
        } else {
            visit(difficulty.greatestKilledName);
        }
        visit(difficulty.greatestKilledLevel, difficulty.greatestKilledLifeAndMana);
        // Versions from 5 on have two tags here, versions 2 to 4 have two texts that are read and
        // dropped, and earlier ones have nothing.
        if (version >= 5) {
            visit(difficulty.lastHitName, difficulty.lastHitByName);
        } else if (version >= 2) {
            visit(forgotten, forgotten);
            difficulty.lastHitName.clear();
            difficulty.lastHitByName.clear();
        }
    }
    // Version 2 has four numbers between the champion kills and the greatest damage received,
    // where later versions have two values. Earlier versions have none of these fields.
    if (version == 2) {
        unsigned forgotten[4] = {};
        visit(stats.m_championKills, forgotten[0], forgotten[1], forgotten[2], forgotten[3],
              stats.m_greatestDamageReceived);
    }
    if (version > 2) {
        visit(stats.m_championKills, stats.m_lastHitValue, stats.m_lastHitByValue, stats.m_greatestDamageReceived);
    }
    if (version >= 6) {
        visit(stats.m_heroKills, stats.m_itemsCrafted, stats.m_relicsCrafted, stats.m_transcendentRelicsCrafted,
              stats.m_mythicalRelicsCrafted, stats.m_shrinesRestored, stats.m_oneShotChestsOpened,
              stats.m_loreNotesCollected);
    }
    // The boss kills have their own loop at the end, so the fields of version 6 keep their places.
    if (version >= 7) {
        for (Difficulty& difficulty : stats.m_difficulties) visit(difficulty.bossKills);
    }
}

void PlayStats::WriteProperties(CheckedWriter& writer) const { VisitSaved(*this, kPlayStatsVersion, SaveTo(writer)); }

// The version must be the one the data was written with, as it alone decides which fields are
// expected.
void PlayStats::ReadProperties(CheckedReader& reader, unsigned version) {
    VisitSaved(*this, version, LoadFrom(reader));
}

// The names are the same for each difficulty, which hosts rely on.
void PlayStats::StreamProperties(IOStream& stream) {
    if (m_difficulties.empty()) m_difficulties.resize(3);
    stream.Begin();
    stream.Stream("playTimeInSeconds", m_playTime);
    stream.Stream("numberOfDeaths", m_deaths);
    stream.Stream("numberOfKills", m_kills);
    stream.Stream("experienceFromKills", m_experienceFromKills);
    stream.Stream("healthPotionsUsed", m_healthPotionsUsed);
    stream.Stream("manaPotionsUsed", m_manaPotionsUsed);
    stream.Stream("maxLevel", m_maxLevel);
    stream.Stream("numHitsReceived", m_hitsReceived);
    stream.Stream("numHitsInflicted", m_hitsInflicted);
    stream.Stream("greatestDamageInflicted", m_greatestDamageInflicted);
    for (Difficulty& difficulty : m_difficulties) {
        // The "[i]" is literal text and no index is put in, so only the order tells the
        // difficulties apart.
        stream.Stream("greatestMonsterKilledName[i]", difficulty.greatestKilledName);
        stream.Stream("greatestMonsterKilledLevel[i]", difficulty.greatestKilledLevel);
        stream.Stream("greatestMonsterKilledLifeAndMana[i]", difficulty.greatestKilledLifeAndMana);
    }
    stream.Stream("criticalHitsInflicted", m_criticalHitsInflicted);
    stream.Stream("criticalHitsReceived", m_criticalHitsReceived);
    stream.End();
}

}  // namespace GAME
