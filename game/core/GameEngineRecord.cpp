/*
 * Reads the game engine's record and spreads its values over the members of m_parts, then answers
 * questions from them. LoadFromDatabase has to run first, because it also stores the record's
 * address that GetDatabase returns. Most of the other methods are plain lookups in the loaded
 * names, factions and attribute paks. Two things do not come from that record: FillClassArray
 * builds the class tags by counting, and GetSkillNameTag reads a skill's own record when it is
 * first asked for.
 */
#include <algorithm>
#include <numbers>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/core/GameEngineParts.h"
#include "game/foundation/GameText.h"

namespace GAME {
namespace {

constexpr const char* kGameEngineRecord = "records/game/gameengine.dbr";

constexpr float kRadiansPerDegree = std::numbers::pi_v<float> / 180;

// The field holds the name of another record, from which the pak is then loaded. An empty name
// leaves the pak as it was.
void LoadAttributes(AttributePak& pak, const LoadTable& gameEngineRecord, RecordKey key) {
    const std::string name = gameEngineRecord.GetString(key);
    if (!name.empty()) pak.LoadFromDatabase(name, 0, false, 0);
}

// Names of the four record fields that become the columns of one GameAdjustment. The order of the
// members must match the order of the strings in kChallengeKeys.
struct AdjustmentKeys {
    RecordKey spawnMin, spawnMax, championMin, championMax;
};
// The order is fixed by use: entry 0 is for ordinary modes and entry 1 for kSurvivalMode.
// LoadFromDatabase stores the results under the same index, and GetChallengeAdjustment picks by
// it.
constexpr AdjustmentKeys kChallengeKeys[] = {
    {"challengeSpawnMin", "challengeSpawnMax", "challengeChampionMin", "challengeChampionMax"},
    {"survivalChallengeSpawnMin", "survivalChallengeSpawnMax", "survivalChallengeChampionMin",
     "survivalChallengeChampionMax"},
};

// Turns four separate lists into rows, one row per index. With spawnMin {1, 2, 3}, spawnMax {4, 5}
// and two empty champion lists, the rows are {1, 4, 0, 0}, {2, 5, 0, 0} and {3, 0, 0, 0}.
GameAdjustment ReadAdjustment(const LoadTable& record, const AdjustmentKeys& keys) {
    std::vector<int> spawnMin, spawnMax, championMin, championMax;
    record.GetIntArray(keys.spawnMin, spawnMin);
    record.GetIntArray(keys.spawnMax, spawnMax);
    record.GetIntArray(keys.championMin, championMin);
    record.GetIntArray(keys.championMax, championMax);

    // The lists may differ in length, so an index past the end of a shorter one reads as 0.
    const auto at = [](const std::vector<int>& list, size_t index) { return index < list.size() ? list[index] : 0; };
    GameAdjustment adjustment;
    // The longest list sets the number of rows. The 1 in the list keeps at least one row, filled
    // with zeros when all four fields are empty, so row 0 exists in each adjustment read here.
    adjustment.rows.resize(
        std::max({size_t{1}, spawnMin.size(), spawnMax.size(), championMin.size(), championMax.size()}));
    for (size_t i = 0; i < adjustment.rows.size(); ++i) {
        // The values are assigned by position, so their order must follow the members of the row
        // type.
        adjustment.rows[i] = {at(spawnMin, i), at(spawnMax, i), at(championMin, i), at(championMax, i)};
    }
    return adjustment;
}

}  // namespace

void GameEngine::LoadFromDatabase() {
    const LoadTable& record = ObjectManager::GetLoadTable(kGameEngineRecord);
    // Only the address is kept, so the table held by ObjectManager must outlive each use of
    // GetDatabase.
    m_parts->record = &record;
    // The constants are read only if this call succeeds and otherwise keep their earlier values.
    // The lines below read the record in either case.
    if (ObjectManager::LoadTableFile(kGameEngineRecord)) m_constants.Load(record);
    m_parts->names.Load(record);
    m_parts->factions.Load(record);
    m_parts->experience.Load(record);
    m_parts->transferStash.LoadFromRecord(record);
    // The loop runs over the adjustments but also indexes kChallengeKeys, so a longer
    // challengeAdjustments needs a matching entry there.
    for (size_t i = 0; i < m_parts->challengeAdjustments.size(); ++i) {
        m_parts->challengeAdjustments[i] = ReadAdjustment(record, kChallengeKeys[i]);
    }
    LoadAttributes(m_parts->petAttributes, record, "petAttributePak");
    LoadAttributes(m_parts->playerAttributes, record, "playerAttributePak");
    LoadAttributes(m_parts->monsterAttributes, record, "monsterAttributePak");
    LoadAttributes(m_parts->rampAttributes, record, "difficultyRampAttributePak");
    LoadAttributes(m_parts->survivalRampAttributes, record, "survivalRampAttributePak");
    // Loading only names the sounds' records; the Play methods below start them.
    m_parts->marketPurchaseSound.SetRecord(record.GetString("marketPurchaseSound"));
    m_parts->marketSaleSound.SetRecord(record.GetString("marketSaleSound"));
    m_parts->learnFormulaSound.SetRecord(record.GetString("learnFormulaSoundName"));
    m_parts->errorSound.SetRecord(record.GetString("errorSound"));
    // The record holds degrees and the camera takes radians: the default of 45 becomes about
    // 0.785.
    m_parts->camera.SetCameraPitch(record.GetFloat("cameraPitch", 45.0f) * kRadiansPerDegree);
    std::vector<std::string> achievementGroups;
    record.GetStringArray("achievementGroups", achievementGroups);
    m_parts->achievements.LoadGroups(achievementGroups);
}

const LoadTable& GameEngine::GetDatabase() const { return *m_parts->record; }

// The paks belong to m_parts, so callers must not delete them. A later LoadFromDatabase changes
// them in place, behind pointers already handed out.
const AttributePak* GameEngine::GetPetAttributePak() const { return &m_parts->petAttributes; }
const AttributePak* GameEngine::GetPlayerAttributePak() const { return &m_parts->playerAttributes; }
const AttributePak* GameEngine::GetMonsterAttributePak() const { return &m_parts->monsterAttributes; }
// Any mode other than kSurvivalMode gets the ordinary ramp.
const AttributePak* GameEngine::GetRampAttributePak(int gameMode) const {
    return gameMode == kSurvivalMode ? &m_parts->survivalRampAttributes : &m_parts->rampAttributes;
}

void GameEngine::PlayMarketPurchaseSound() { m_parts->marketPurchaseSound.Play(); }
void GameEngine::PlayMarketSaleSound() { m_parts->marketSaleSound.Play(); }
void GameEngine::PlayLearnFormulaSound() { m_parts->learnFormulaSound.Play(); }
void GameEngine::PlayErrorSound() { m_parts->errorSound.Play(); }

// --- Kinds of items, monsters and chests -----------------------------------------------------------------------------

ItemClassification GameEngine::ResolveItemClassificationEnum(const std::string& word) {
    return RecordNames::FindItemClassification(word);
}

MonsterClassification GameEngine::ResolveMonsterClassificationEnum(const std::string& word) {
    return RecordNames::FindMonsterClassification(word);
}

ChestClassification GameEngine::ResolveChestClassificationEnum(const std::string& word) {
    // Chests share the words of monsters. The cast is right only while both enums give the same
    // number to the same word, so they must be changed together.
    return static_cast<ChestClassification>(RecordNames::FindMonsterClassification(word));
}

// Returns a tag to be localized, not a text to show. Classifications without a case here, such as
// Common, give an empty string, which callers have to expect.
std::string GameEngine::GetItemClassificationName(ItemClassification classification) const {
    switch (classification) {
        case ItemClassification::Magical:
            return "tagMagic";
        case ItemClassification::Rare:
            return "tagRare";
        case ItemClassification::Epic:
            return "tagEpic";
        case ItemClassification::Legendary:
            return "tagLegend";
        default:
            return "";
    }
}

std::wstring GameEngine::GetItemColorText(ItemClassification classification) const {
    return m_parts->names.GetItemColor(classification);
}

std::string GameEngine::GetItemSparkleName(ItemClassification classification) const {
    return m_parts->names.GetItemSparkle(classification);
}

// Works by offset: a classification with the value 2 gives the entry two places after
// ItemNameCommon. The item name entries of GameTextClass must therefore keep the order of
// ItemClassification. A value outside Common to Lore gives ItemNameCommon itself.
GameTextClass GameEngine::GetItemTextClass(ItemClassification classification) const {
    const bool isKnown = classification >= ItemClassification::Common && classification <= ItemClassification::Lore;
    return static_cast<GameTextClass>((isKnown ? static_cast<int>(classification) : 0) +
                                      static_cast<int>(GameTextClass::ItemNameCommon));
}

std::wstring GameEngine::GetMonsterColorText(MonsterClassification classification) const {
    return m_parts->names.GetMonsterColor(classification);
}

// When the classification has no modifiers, out is left untouched, so the caller must fill it with
// sensible values beforehand. GetChestLootWeightModifiers keeps the same rule.
void GameEngine::GetMonsterLootWeightModifiers(MonsterClassification classification,
                                               RandomizerWeightModifiers& out) const {
    if (const RandomizerWeightModifiers* modifiers = m_parts->names.GetMonsterLoot(classification)) out = *modifiers;
}

void GameEngine::GetChestLootWeightModifiers(ChestClassification classification, RandomizerWeightModifiers& out) const {
    if (const RandomizerWeightModifiers* modifiers = m_parts->names.GetChestLoot(classification)) out = *modifiers;
}

// --- Races, classes, skills ------------------------------------------------------------------------------------------

std::string GameEngine::GetMonsterRaceTagSingular(const std::string& race) const {
    return m_parts->names.GetRaceTagSingular(race);
}

std::string GameEngine::GetMonsterRaceTagPlural(const std::string& race) const {
    return m_parts->names.GetRaceTagPlural(race);
}

// The tag of a class holds the numbers of its masteries, counted from 1: "tagSkillClassName0809".
void GameEngine::FillClassArray() {
    // The fixed "0" gives two digits only up to a mastery index of 8, which becomes "09"; the tags
    // rely on kNumMasteries being at most 9.
    const auto getDigits = [](unsigned mastery) { return "0" + std::to_string(mastery + 1); };
    for (unsigned a = 0; a < RecordNames::kNumMasteries; ++a) {
        // A single mastery is stored as a pair with itself, and the one-argument GetClassTag reads
        // it back in the same way.
        SetClassEntry(a, a, "tagSkillClassName" + getDigits(a));
        // Starting at a + 1 sets each pair once, with the lower index first. Three masteries would
        // give six entries: 0, 0-1, 0-2, 1, 1-2 and 2.
        for (unsigned b = a + 1; b < RecordNames::kNumMasteries; ++b) {
            SetClassEntry(a, b, "tagSkillClassName" + getDigits(a) + getDigits(b));
        }
    }
}

void GameEngine::SetClassEntry(unsigned a, unsigned b, const std::string& tag) {
    m_parts->names.SetClassTag(a, b, tag);
}
std::string GameEngine::GetClassTag(unsigned mastery) const { return GetClassTag(mastery, mastery); }
std::string GameEngine::GetClassTag(unsigned a, unsigned b) const { return m_parts->names.GetClassTag(a, b); }

const GameAdjustment& GameEngine::GetChallengeAdjustment() const {
    // The indexes 0 and 1 must stay in step with the order of kChallengeKeys. The mode is asked
    // for at each call, so the answer follows a change of mode.
    return m_parts->challengeAdjustments[gEngine->GetGameInfo()->GetMode() == kSurvivalMode ? 1 : 0];
}

// Not const, because it fills a cache. The returned reference points into that cache, not to a
// copy.
const std::string& GameEngine::GetSkillNameTag(const std::string& skillRecord) {
    // One lookup both finds and creates the entry. A skill without a display name is cached as an
    // empty string, so its record is not read again either.
    const auto [entry, isNew] = m_parts->skillNameTags.try_emplace(skillRecord);
    if (isNew) entry->second = ObjectManager::GetLoadTable(skillRecord).GetString("skillDisplayName");
    return entry->second;
}

// --- Factions --------------------------------------------------------------------------------------------------------

float GameEngine::GetFactionLevelValue(const std::string& levelName) const {
    // Goes from a level's name to its value. The methods below that take a standing go the other
    // way, from a number to the discount, tag, bounds or level that belong to it.
    return m_parts->factions.GetLevelValue(levelName);
}

float GameEngine::GetFactionDiscountMultiplier(float standing) const {
    return m_parts->factions.GetDiscountMultiplier(standing);
}

void GameEngine::GetFactionLevelTag(float standing, std::string& tag) const {
    tag = m_parts->factions.GetTag(standing);
}

void GameEngine::GetFactionLevelBounds(float standing, int& lower, int& upper) const {
    m_parts->factions.GetBounds(standing, lower, upper);
}

int GameEngine::FactionValueToLevel(float standing) const { return m_parts->factions.GetLevel(standing); }
float GameEngine::FactionClamp(float standing) const { return m_parts->factions.Clamp(standing); }
float GameEngine::GetMaxReputationValue() const { return m_parts->factions.GetMaxValue(); }
bool GameEngine::IsHiddenFaction(FactionType type) const { return m_parts->factions.IsHidden(type); }
bool GameEngine::IsStartingFaction(FactionType type) const { return m_parts->factions.IsStarting(type); }
bool GameEngine::IsReputationGainPossible(FactionType type) const { return m_parts->factions.IsGainPossible(type); }

bool GameEngine::IsReputationGainPossibleIfNegative(FactionType type) const {
    return m_parts->factions.IsGainPossibleIfNegative(type);
}

std::string GameEngine::GetFactionTierReward(FactionType type, int tier) const {
    // The reward, the icons and the display flag come from the faction's own pack, while the rules
    // above are asked of the factions as a whole.
    return m_parts->factions.GetPack(type).GetTierReward(tier);
}

std::string GameEngine::GetFactionIcon(FactionType type) const {
    return m_parts->factions.GetPack(type).GetFactionIcon();
}

std::string GameEngine::GetFactionLargeIcon(FactionType type) const {
    return m_parts->factions.GetPack(type).GetFactionLargeIcon();
}

bool GameEngine::GetFactionDisplay(FactionType type) const { return m_parts->factions.GetPack(type).GetDisplay(); }

}  // namespace GAME
