/*
 * Counts what a character does and suffers, and computes a score from the counts. Play time comes
 * in as milliseconds and is kept in whole seconds, which also date the recent damage. Some figures
 * are kept for each difficulty and picked by the game's present one, while the rest are totals.
 * For a score, the formula of the game mode is evaluated against this object, which looks up the
 * formula's variables by name in a static table.
 */
#include "game/player/PlayStats.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/core/Footprint.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameTypes.h"
#include "game/items/ItemTypes.h"
#include "game/items/consumables/OneShot.h"

namespace GAME {

namespace {

// Must exceed the highest difficulty the game can report, because OfDifficulty doesn't check its
// index.
constexpr int kNumDifficulties = 3;

// A float holds every whole number only up to 16,777,216; larger counts reach the formulas
// rounded.
float ToFloat(unsigned count) { return static_cast<float>(count); }

}  // namespace

// These names are the ones that formulas in the records can use, so renaming one breaks the
// formulas that contain it. Counts need a conversion; the two damage figures are floats already
// and are given as plain members.
const EquationVariables<PlayStats> PlayStats::s_variables{
    {"numberOfDeaths", [](const PlayStats& stats) { return ToFloat(stats.m_deaths); }},
    {"experienceFromKills", [](const PlayStats& stats) { return ToFloat(stats.m_experienceFromKills); }},
    {"numberOfKills", [](const PlayStats& stats) { return ToFloat(stats.m_kills); }},
    {"numberOfChampionKills", [](const PlayStats& stats) { return ToFloat(stats.m_championKills); }},
    {"healthPotionsUsed", [](const PlayStats& stats) { return ToFloat(stats.m_healthPotionsUsed); }},
    {"manaPotionsUsed", [](const PlayStats& stats) { return ToFloat(stats.m_manaPotionsUsed); }},
    {"maxLevel", [](const PlayStats& stats) { return ToFloat(stats.m_maxLevel); }},
    {"greatestDamageInflicted", &PlayStats::m_greatestDamageInflicted},
    {"greatestDamageReceived", &PlayStats::m_greatestDamageReceived},
    {"playTimeInMinutes", [](const PlayStats& stats) { return ToFloat(stats.GetPlayTimeInMinutes()); }},
};

void PlayStats::AddToFootprint(Footprint& footprint) const { footprint.AddMembers(m_playTimeRest, m_lifeGained); }

// With a rest of 2350 ms, the play time grows by 2 seconds and 350 ms stay for the next update, so
// no time is lost.
void PlayStats::CountSeconds() {
    m_playTime += static_cast<unsigned>(m_playTimeRest / 1000);
    m_playTimeRest %= 1000;
}

// The list is created on first use, even by a getter, which is why it is mutable. The non-const
// overload calls this one and casts the const away.
const PlayStats::Difficulty& PlayStats::OfDifficulty() const {
    if (m_difficulties.empty()) m_difficulties.resize(kNumDifficulties);
    return m_difficulties[gEngine->GetGameInfo()->GetDifficulty()];
}

void PlayStats::IncrementKills(unsigned experience, unsigned hits, MonsterClassification classification) {
    m_experienceFromKills += experience;
    m_hitsInflicted += hits;
    ++m_kills;
    if (classification == MonsterClassification::Hero) ++m_heroKills;
    // Relies on the order of the enum: a hero counts as a hero and as a champion, and so does
    // every higher class as a champion. Boss kills are also counted for the present difficulty.
    if (classification >= MonsterClassification::Hero) ++m_championKills;
    if (classification == MonsterClassification::Boss) ++OfDifficulty().bossKills;
}

void PlayStats::IncrementPotion(const OneShot* item) {
    if (DynamicCast<OneShot_PotionHealth>(item)) ++m_healthPotionsUsed;
    if (DynamicCast<OneShot_PotionMana>(item)) ++m_manaPotionsUsed;
}

void PlayStats::ICraftedRelic(ItemArtifactClass artifactClass) {
    ++m_relicsCrafted;
    if (artifactClass == ItemArtifactClass::Greater) ++m_transcendentRelicsCrafted;
    if (artifactClass == ItemArtifactClass::Divine) ++m_mythicalRelicsCrafted;
}

// Unlike OfDifficulty, this never creates the list. A negative number becomes a huge one in the
// cast, so it gives 0, as does a list that is still empty.
unsigned PlayStats::GetNumberOfBossKills(int difficulty) const {
    return static_cast<size_t>(difficulty) < m_difficulties.size() ? m_difficulties[difficulty].bossKills : 0;
}

void PlayStats::TallyRecentDamage(float amount) {
    // Damage within one second shares an entry: hits of 30 and 20 in second 9 are stored as a
    // single 50.
    if (!m_recentDamage.empty() && m_recentDamage.back().second == m_playTime) {
        m_recentDamage.back().amount += amount;
        return;
    }
    // Old entries go only when damage opens a new second, so a reader still has to test each with
    // IsRecent. At second 10, those of seconds 5 to 9 stay, which limits the list to six with the
    // new one.
    std::erase_if(m_recentDamage, [this](const DamageOfSecond& damage) { return !IsRecent(damage); });
    m_recentDamage.push_back({m_playTime, amount});
}

void PlayStats::TallyDamageInflicted(float amount, const PlayStatsDamageType& type) {
    m_damageInflicted[type] += amount;
    TallyRecentDamage(amount);
    // Other kinds, such as retaliation, count in the sums and the recent damage but can't set the
    // record for the greatest single amount.
    if (type.kind == PlayStatsDamageType::kCombatAttribute) {
        m_greatestDamageInflicted = std::max(m_greatestDamageInflicted, amount);
    }
}

void PlayStats::TallyDamageReceived(float amount, const PlayStatsDamageType& type) {
    m_damageReceived[type] += amount;
    if (type.kind == PlayStatsDamageType::kCombatAttribute) {
        m_greatestDamageReceived = std::max(m_greatestDamageReceived, amount);
    }
}

// The name is stored for the present difficulty, the value once for all of them.
void PlayStats::SetLastMonsterHitName(const std::string& name, float value) {
    OfDifficulty().lastHitName = name;
    m_lastHitValue = value;
}

void PlayStats::SetLastMonsterHitByName(const std::string& name, float value) {
    OfDifficulty().lastHitByName = name;
    m_lastHitByValue = value;
}

void PlayStats::GetLastMonsterHit(std::string& name, float& value) const {
    name = OfDifficulty().lastHitName;
    value = m_lastHitValue;
}

void PlayStats::GetLastMonsterHitBy(std::string& name, float& value) const {
    name = OfDifficulty().lastHitByName;
    value = m_lastHitByValue;
}

void PlayStats::ScoreFormulas::Load(const LoadTable& record) {
    const auto compile = [](EquationAlgebra& formula, const std::string& text) {
        // Compiling only non-empty texts lets records be loaded on top of each other: one with
        // just a survival formula leaves the normal one alone.
        if (!text.empty()) formula.Compile(text.c_str());
    };
    compile(normal, record.GetString("scoreEquation"));
    compile(survival, record.GetString("survivalScoreEquation"));
}

void PlayStats::ScoreFormulas::LoadGameRecord() {
    if (const LoadTable* record = ObjectManager::LoadTableFile("records/game/playerscore.dbr")) Load(*record);
}

void PlayStats::OnPreRun(const GameEvent_PreRun&) { m_scoreFormulas.Edit().LoadGameRecord(); }

void PlayStats::Load(const LoadTable& record) { m_scoreFormulas.Edit().Load(record); }

int PlayStats::GetScore() const {
    constexpr int kSurvival = 1;
    // Loading is put off until a score is needed; the formulas are mutable so that this const
    // method can do it.
    if (!m_scoreFormulas.IsSet()) m_scoreFormulas.Edit().LoadGameRecord();
    const bool isSurvival = gEngine->GetGameInfo()->GetMode() == kSurvival;
    const ScoreFormulas& formulas = m_scoreFormulas.Get();
    return ToInt((isSurvival ? formulas.survival : formulas.normal).Evaluate(*this));
}

bool PlayStats::ResolveEquationVariable(const char* name, float& value) const {
    return s_variables.Resolve(*this, name, value);
}

}  // namespace GAME
