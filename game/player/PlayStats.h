#pragma once

#include <array>
#include <compare>
#include <map>
#include <string>
#include <vector>

#include "game/foundation/EquationAlgebra.h"
#include "game/foundation/Seldom.h"

namespace GAME {

class CheckedReader;
class CheckedWriter;
class Footprint;
class IOStream;
class LoadTable;
class OneShot;
struct GameEvent_PreRun;

enum class CombatAttributeType : int;
enum class ItemArtifactClass : int;
enum class MonsterClassification : int;

// Where damage came from. The combat type only matters for the first kind.
struct PlayStatsDamageType {
    enum Kind : int {
        kNone = 0,
        kCombatAttribute = 1,
        kRetaliation = 2,
        kReflection = 3,
        kRacialBonus = 4,
        kBuffRadius = 5,
        kBuffAttackRadius = 6,
        kBuffSelf = 7,
    };

    Kind kind = kNone;
    CombatAttributeType combatType{};

    auto operator<=>(const PlayStatsDamageType&) const = default;
};

enum class PlayStatsDamageReductionType : int {
    Unknown = 0,
    AbsorptionProtection = 1,
    Absorption = 2,
    Protection = 3,
    ArmorRating = 4,
    Blocked = 5,
    ArmorAbsorbed = 6,
    Resisted = 7,
};

// The source of healing.
enum class PlayStatsLifeType : int { Unknown = 0, Potion = 1, Skill = 2, Regeneration = 3, Shrine = 4 };
constexpr int kNumPlayStatsLifeTypes = 5;

// What a character has done and suffered so far. Owned by the character; the code that causes an event counts it here.
// Kills and hits by name are kept for each difficulty.
class PlayStats final : public EquationAlgebraResolver {
public:
    void Update(int elapsedMs) {
        m_isReportStale = true;
        m_playTimeRest += elapsedMs;
        if (m_playTimeRest >= 1000) CountSeconds();
    }

    void AddToFootprint(Footprint&) const;

    void IncrementDeaths() { ++m_deaths; }
    void ResetDeaths() { m_deaths = 0; }
    void IncrementKills(unsigned experience, unsigned hits, MonsterClassification);
    void IncrementLevel() { ++m_maxLevel; }
    void IncrementPotion(const OneShot*);  // ignores items that aren't potions
    void ICrafted() { ++m_itemsCrafted; }
    void ICraftedRelic(ItemArtifactClass);
    void UnlockedDevotionShrine() { ++m_shrinesRestored; }
    void OpenedOneShotChest() { ++m_oneShotChestsOpened; }
    void CollectedLoreNote() { ++m_loreNotesCollected; }
    void SetGreatestMonsterKilledName(const std::string& name) { OfDifficulty().greatestKilledName = name; }
    void SetGreatestMonsterKilledLevel(unsigned level) { OfDifficulty().greatestKilledLevel = level; }
    void SetGreatestMonsterKilledLifeAndMana(unsigned sum) { OfDifficulty().greatestKilledLifeAndMana = sum; }

    void ReceiveHit() { ++m_hitsReceived; }
    void TallyDamageInflicted(float amount, const PlayStatsDamageType&);
    void TallyDamageReceived(float amount, const PlayStatsDamageType&);
    void TallyDamageReduction(float amount, PlayStatsDamageReductionType type) { m_damageReduction[type] += amount; }
    void SetLastMonsterHitName(const std::string& name, float value);
    void SetLastMonsterHitByName(const std::string& name, float value);
    void GetLastMonsterHit(std::string& name, float& value) const;
    void GetLastMonsterHitBy(std::string& name, float& value) const;
    void InflictCriticalHit() { ++m_criticalHitsInflicted; }
    void ReceiveCriticalHit() { ++m_criticalHitsReceived; }
    void IMissed() { ++m_playerMisses; }
    void IWasMissed() { ++m_monsterMisses; }
    void SetShieldBlockChance(float chance) { m_showsShield = true, m_shieldBlockChance = chance; }
    void DisableShieldBlockChance() { m_showsShield = false; }

    void GainExperience(unsigned amount) { m_experienceGained += amount; }
    void LoseExperience(unsigned amount) { m_experienceLost -= static_cast<int>(amount); }
    void GainLife(float amount, PlayStatsLifeType type) { m_lifeGained[static_cast<int>(type)] += amount; }
    void UseMana(float amount) { m_manaUsed += amount; }
    void SkillUsed(const std::string& record) { ++m_skillsUsed[record]; }

    unsigned GetPlayTimeInMinutes() const { return m_playTime / 60; }
    unsigned GetNumberOfDeaths() const { return m_deaths; }
    unsigned GetNumberOfMonsterKills() const { return m_kills; }
    unsigned GetNumberOfChampionKills() const { return m_championKills; }
    unsigned GetNumberOfHeroKills() const { return m_heroKills; }
    unsigned GetNumberOfBossKills() const { return OfDifficulty().bossKills; }  // at the present difficulty
    unsigned GetNumberOfBossKills(int difficulty) const;
    unsigned GetNumberOfItemsCrafted() const { return m_itemsCrafted; }
    unsigned GetNumberOfRelicsCrafted() const { return m_relicsCrafted; }  // of every rank
    unsigned GetNumberOfTranscendentRelicsCrafted() const { return m_transcendentRelicsCrafted; }
    unsigned GetNumberOfMythicalRelicsCrafted() const { return m_mythicalRelicsCrafted; }
    unsigned GetNumberOfShrinesRestored() const { return m_shrinesRestored; }
    unsigned GetNumberOfOneShotChestsOpened() const { return m_oneShotChestsOpened; }
    unsigned GetNumberOfLoreNotesCollected() const { return m_loreNotesCollected; }
    unsigned GetHitsReceived() const { return m_hitsReceived; }
    unsigned GetCriticalHitsInflicted() const { return m_criticalHitsInflicted; }
    unsigned GetPlayerMisses() const { return m_playerMisses; }
    unsigned GetMonsterMisses() const { return m_monsterMisses; }
    float GetGreatestDamageInflicted() const { return m_greatestDamageInflicted; }
    float GetGreatestDamageReceived() const { return m_greatestDamageReceived; }
    float GetDamageInflicted(const PlayStatsDamageType& type) const { return Find(m_damageInflicted, type); }
    float GetDamageReceived(const PlayStatsDamageType& type) const { return Find(m_damageReceived, type); }
    unsigned GetExperienceGained() const { return m_experienceGained; }
    float GetLifeGained(PlayStatsLifeType type) const { return m_lifeGained[static_cast<int>(type)]; }
    float GetManaUsed() const { return m_manaUsed; }
    unsigned GetSkillUses(const std::string& record) const { return Find(m_skillsUsed, record); }
    const std::string& GetGreatestMonsterKilledName() const { return OfDifficulty().greatestKilledName; }
    unsigned GetGreatestMonsterKilledLevel() const { return OfDifficulty().greatestKilledLevel; }
    unsigned GetGreatestMonsterKilledLifeAndMana() const { return OfDifficulty().greatestKilledLifeAndMana; }

    // The score formulas. Without OnPreRun or Load, the game's record is loaded when the first score is computed.
    void OnPreRun(const GameEvent_PreRun&);  // loads the game's record
    void Load(const LoadTable&);             // an empty text keeps the current formula
    int GetScore() const;                    // by the game mode's formula; 0 without one
    bool ResolveEquationVariable(const char* name, float& value) const override;

    // A report in two parts: the real-time figures, then everything. It is rebuilt on demand, at most once after each
    // `Update`; lines that were added to it last until the rebuild.
    void UpdateStrings();
    [[gnu::format(printf, 2, 3)]] void AddRealTimeString(const char* format, ...);
    [[gnu::format(printf, 2, 3)]] void AddLogString(const char* format, ...);
    const std::vector<std::string>& GetRealTimeLines();
    const std::vector<std::string>& GetLogLines();
    void Dump();     // both parts to the log
    void Display();  // the first part to the statistics overlay, for this frame

    void WriteProperties(CheckedWriter&) const;
    void ReadProperties(CheckedReader&, unsigned version);  // fields that an older version lacks keep their values
    void StreamProperties(IOStream&);                       // as named values, for hosts

private:
    struct Difficulty {
        std::string greatestKilledName;
        unsigned greatestKilledLevel = 0;
        unsigned greatestKilledLifeAndMana = 0;
        unsigned bossKills = 0;
        std::string lastHitName, lastHitByName;
    };

    struct DamageOfSecond {
        unsigned second;  // of play time
        float amount;
    };

    struct ScoreFormulas {
        void Load(const LoadTable&);
        void LoadGameRecord();

        EquationAlgebra normal, survival;
    };

    struct Report {
        std::vector<std::string> realTimeLines, logLines;
    };

    template <class Map>
    static typename Map::mapped_type Find(const Map& map, const typename Map::key_type& key) {
        const auto found = map.find(key);
        return found == map.end() ? typename Map::mapped_type{} : found->second;
    }

    void AddRealTimeLines();
    void AddLogLines();
    template <class Map, class GetName>
    float AddLogKinds(const Map& sums, float factor, GetName);

    void CountSeconds();
    void TallyRecentDamage(float amount);
    bool IsRecent(const DamageOfSecond& damage) const { return m_playTime - damage.second <= 5; }
    template <class Stats, class Visit>
    static void VisitSaved(Stats&, unsigned version, Visit);
    const Difficulty& OfDifficulty() const;
    Difficulty& OfDifficulty() { return const_cast<Difficulty&>(std::as_const(*this).OfDifficulty()); }

    static const EquationVariables<PlayStats> s_variables;

    int m_playTimeRest = 0;   // remainder in ms, below one second
    unsigned m_playTime = 0;  // seconds
    std::array<float, kNumPlayStatsLifeTypes> m_lifeGained{};
    unsigned m_deaths = 0;
    unsigned m_kills = 0, m_championKills = 0, m_heroKills = 0;
    unsigned m_experienceFromKills = 0;
    unsigned m_healthPotionsUsed = 0, m_manaPotionsUsed = 0;
    unsigned m_maxLevel = 1;
    unsigned m_itemsCrafted = 0, m_relicsCrafted = 0, m_transcendentRelicsCrafted = 0, m_mythicalRelicsCrafted = 0;
    unsigned m_shrinesRestored = 0;
    unsigned m_oneShotChestsOpened = 0, m_loreNotesCollected = 0;
    unsigned m_hitsReceived = 0, m_hitsInflicted = 0;
    float m_greatestDamageInflicted = 0, m_greatestDamageReceived = 0;
    unsigned m_criticalHitsInflicted = 0, m_criticalHitsReceived = 0;
    unsigned m_playerMisses = 0, m_monsterMisses = 0;  // attacks of this character, and on it
    float m_lastHitValue = 0, m_lastHitByValue = 0;
    unsigned m_experienceGained = 0;
    int m_experienceLost = 0;  // 0 or negative
    float m_manaUsed = 0;
    bool m_showsShield = false;
    bool m_isReportStale = true;
    float m_shieldBlockChance = 0;
    mutable std::vector<Difficulty> m_difficulties;  // empty until first used
    std::vector<DamageOfSecond> m_recentDamage;      // of the last seconds, oldest first
    std::map<PlayStatsDamageType, float> m_damageInflicted, m_damageReceived;
    std::map<PlayStatsDamageReductionType, float> m_damageReduction;
    std::map<std::string, unsigned> m_skillsUsed;
    // Only players need these two.
    mutable Seldom<ScoreFormulas> m_scoreFormulas;
    Seldom<Report> m_report;
};

}  // namespace GAME
