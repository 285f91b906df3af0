#pragma once

#include <array>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/data/Text.h"
#include "game/core/GameTypes.h"
#include "game/items/RandomizerWeightModifiers.h"

namespace GAME {

class LoadTable;

// What the game-engine record says about kinds of items, monsters and chests, about races and masteries. Read by the
// loot worker too, so it doesn't change after loading.
class RecordNames {
public:
    static constexpr unsigned kNumMasteries = 9;

    void Load(const LoadTable& gameEngineRecord);

    static ItemClassification FindItemClassification(const std::string& word);        // Common for an unknown word
    static MonsterClassification FindMonsterClassification(const std::string& word);  // Common for an unknown word

    std::wstring GetItemColor(ItemClassification) const;  // a colour code with '^', empty for none
    std::string GetItemSparkle(ItemClassification) const;
    std::wstring GetMonsterColor(MonsterClassification) const;

    // Null when the record says nothing about that kind.
    const RandomizerWeightModifiers* GetMonsterLoot(MonsterClassification) const;
    const RandomizerWeightModifiers* GetChestLoot(ChestClassification) const;

    std::string GetRaceTagSingular(const std::string& race) const { return FindRaceTag(race, m_raceTagsSingular); }
    std::string GetRaceTagPlural(const std::string& race) const { return FindRaceTag(race, m_raceTagsPlural); }

    // A class is one mastery or a pair; a pair has one tag in either order.
    void SetClassTag(unsigned a, unsigned b, const std::string& tag);
    std::string GetClassTag(unsigned a, unsigned b) const;

private:
    static constexpr size_t kNumItemKinds = 14, kNumMonsterKinds = 5;
    using LootModifiers = std::array<std::optional<RandomizerWeightModifiers>, kNumMonsterKinds>;

    std::string FindRaceTag(const std::string& race, const std::vector<std::string>& tags) const;

    std::array<std::wstring, kNumItemKinds> m_itemColors;
    std::array<std::string, kNumItemKinds> m_itemSparkles;
    std::array<std::wstring, kNumMonsterKinds> m_monsterColors;
    LootModifiers m_monsterLoot, m_chestLoot;
    std::vector<std::string> m_races, m_raceTagsSingular, m_raceTagsPlural;
    std::array<std::array<std::string, kNumMasteries>, kNumMasteries> m_classTags;  // [lower][higher]
};

}  // namespace GAME
