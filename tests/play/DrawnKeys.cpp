/*
 * Varies the records of a game by adding keys drawn from the tables below. A table belongs to one
 * kind of record, and GetLines finds it. A line is first taken or left for the whole game, then a
 * taken line is drawn again for each record, and finally each of its keys gets one of its values.
 * The result goes into a RecordText, which holds one line per key, so a drawn key replaces what
 * the record had. The draws share one sequence, so adding or moving a table line changes what a
 * seed gives.
 */
#include "tests/play/DrawnKeys.h"

#include <span>
#include <sstream>
#include <vector>

namespace GAME::play {
namespace {

// A line holds keys that belong together, each with the values from which a record draws.

constexpr const char* kMindKeys[] = {
    R"(LeaderBehavior = "LeadOnPatrol" | "LeadWhenEnemyIsSeen" | "LeadOnDamage")",
    "randomEmoteChance = 100; randomEmoteMinTime = 500; randomEmoteMaxTime = 3000",
    R"(RoamBehavior = "Roam"; MinTimeBeforeRoam = 500; MaxTimeBeforeRoam = 2000)",
    "MaxPursuitDistance = 20.0 | 50.0",
    R"(FleeBehavior = "FleeOnLowHealth" | "FleeOnDamage"; FleeTime = 1000; FleeTarget = "TowardsAllies" | "TowardsHome")",
    R"(BuffSelfBehavior = "WhenIdle" | "WhenEnemyIsSeen" | "WheneverPossible")",
    R"(BuffAllyBehavior = "WhenEnemyIsSeen" | "WheneverPossible")",
    "DodgeChance = 50; DodgeDelay = 1000",
    "RepositionChance = 30; randomRepositionChance = 10",
    "RandomAngerChance = 50",
    "ignorePetsChance = 100",
};

// Two of these lines set skillName4 and skillLevel4, and to the same values, so a record can get
// both without one spoiling the other. A further skill needs a number of its own.
constexpr const char* kMonsterKeys[] = {
    "hitThreshold = 5",
    R"(monsterClassification = "Champion" | "Hero" | "Quest")",
    "defensiveStun = 100.0; defensiveTrap = 100.0; defensiveFreeze = 100.0",
    "retaliationPhysicalMin = 5.0",
    R"(buffSelfSkillName = "play/glow.dbr"; skillName4 = "play/glow.dbr"; skillLevel4 = "1")",
    R"(dyingSkillName = "play/answer.dbr"; skillName4 = "play/glow.dbr"; skillLevel4 = "1"; skillName5 = "play/answer.dbr"; skillLevel5 = "1")",
    R"(chanceToEquipFinger1 = 100; chanceToEquipFinger1Item1 = 100; lootFinger1Item1 = "play/band.dbr")",
    R"(treasureProxyName = "play/treasure.dbr")",
    R"(attributeFileName = "records/creatures/monsters/bogspitterstats.dbr")",
    R"(distressCall = true; distressCallTime = 1.0; maxDistressCalls = 3)",
    R"(myFaction = "outlaws" | "user0"; factionBeasts = -8000; factionSurvivors = -1500)",
    R"(killBonus1Faction = "survivors" | "outlaws"; killBonus1Common = 900; killPenaltyCommon = 900)",
};

// The keys of a line come together, but their values are drawn independently: petLimit = 4 can go
// with petBurstSpawn = 1. Only " | " parts values, so the bracketed list with its commas is a
// single one.
constexpr const char* kSkillKeys[] = {
    "skillCooldownTime = 0.0 | 0.3 | 3.0",
    "weaponDamagePct = 0 | 30 | 200",
    "skillProjectileNumber = 1 | 5; numProjectiles = 1 | 5; projectileLaunchNumber = 1 | 3; projectileLaunchRotation = 30.0",
    "skillTargetNumber = 1 | 8; skillTargetRadius = 3.0 | 10.0",
    "skillActiveDuration = 1.0 | 8.0",
    "skillTargetInterval = 0.5 | 3.0",
    "petLimit = 1 | 4; petBurstSpawn = 1 | 3",
    "spawnObjectsTimeToLive = 4.0 | 0.0",
    "skillChargeLevel = 1 | 5; skillChargeMultipliers = [1.5, 2.0, 3.0]",
    R"(autoCastSkill = "play/answer.dbr"; autoCastController = "play/when1.dbr" | "play/when2.dbr" | "play/when3.dbr")",
    "offensiveSlowAttackSpeedMin = 60.0 | 110.0; offensiveSlowAttackSpeedDurationMin = 3.0",
    "offensiveSlowFireMin = 5.0; offensiveSlowFireDurationMin = 3.0",
    R"(petBonusName = "play/petbonus.dbr")",
};

// The first two lines set the same three keys. If a record draws both, the second replaces the
// first entirely, so "play/glow.dbr" stays with "play/when4.dbr".
constexpr const char* kItemKeys[] = {
    R"(itemSkillName = "play/answer.dbr"; itemSkillLevelEq = "1" | "2"; itemSkillAutoController = "play/when1.dbr" | "play/when2.dbr" | "play/when3.dbr")",
    R"(itemSkillName = "play/glow.dbr"; itemSkillLevelEq = "1" | "2"; itemSkillAutoController = "play/when4.dbr")",
    "augmentAllLevel = 1 | 2",
    "strengthRequirement = 18; characterStrength = 5 | -5",
    "characterLife = 100; characterLifeModifier = 20",
    "characterManaLimitReserve = 20; characterManaLimitReserveReduction = 150",
    "characterAttackSpeedModifier = 30 | -20",
    "defensiveStun = 100.0; defensiveTrap = 100.0; defensiveFreeze = 100.0",
    R"(itemSetName = "play/set.dbr")",
    "itemCost = 500",
    "offensiveTotalDamageModifier = 50 | -101",
};

// The first three lines overlap only in part, and the later one wins key by key. A record that
// draws both ambush lines ends with alertArea = 15.0 and maxGroupSize = 9, but keeps maxDelayTime
// = 1.0 from the earlier one.
constexpr const char* kCampKeys[] = {
    R"(Class = "ProxyMenu"; minWaitTime = 100; maxWaitTime = 400)",
    R"(Class = "ProxyAmbush"; alertArea = 60.0; maxDelayTime = 1.0; minSpawnTime = 0.2; maxSpawnTime = 0.5; maxGroupSize = 2)",
    R"(Class = "ProxyAmbush"; alertArea = 15.0; minGroupSize = 3; maxGroupSize = 9)",
    "placementExtents = 1.0 | 15.0",
    "chanceToRun = 50.0",
    R"(time1 = "Day" | "Night")",
};

// A minimum and its maximum share a line, so that neither is added without the other.
constexpr const char* kPoolKeys[] = {
    "spawnMin = 5; spawnMax = 8",
    "championChance = 50.0; championMin = 1; championMax = 2",
    "alwaysSpawn1 = true; limit1 = 2",
};

constexpr const char* kTrapKeys[] = {
    "skillDelay = 1.0 | 4.0",
    "timeToLive = 4.0 | 0.0",
};

constexpr const char* kThingKeys[] = {
    "autoClose = true; autoClosePeriod = 2.0",
    "openOnly = true; oneTimeUse = true",
    R"(locked = true; lockedTag = "tagGate"; lockedTextTag = "tagGate")",
    "oneWayDoor = true; reverseOneWayDirection = true | false",
    "RemoveObstaclesWhileOpen = true; pathableWhenOpen = true",
    R"(LockedRadius = 10.0; LockedClassification = "Common" | "Champion")",
    R"(perPartyMemberDropItemName = "records/items/crafting/greypelt.dbr")",
    R"(skillName = "play/trap_buff.dbr" | "play/trap_spawnmonster.dbr"; skillDelay = 1.0)",
    "shrineDormantTime = 3.0 | 60.0",
};

// The second line has the same text as one for monsters, so a game takes it for both kinds or for
// neither.
constexpr const char* kHeroKeys[] = {
    R"(attributeFileName = "play/herostats.dbr")",
    R"(chanceToEquipFinger1 = 100; chanceToEquipFinger1Item1 = 100; lootFinger1Item1 = "play/band.dbr")",
};

constexpr const char* kGameKeys[] = {
    "difficulty = 0 | 1 | 2",
    "playersFight = true",  // with each other
};

// A kind that is not in the map gets an empty span, and AddTo then leaves the record as it is. A
// new table has no effect until it is entered here.
std::span<const char* const> GetLines(RecordKind kind) {
    static const std::map<RecordKind, std::span<const char* const>> kLines = {
        {RecordKind::Mind, kMindKeys}, {RecordKind::Monster, kMonsterKeys}, {RecordKind::Skill, kSkillKeys},
        {RecordKind::Item, kItemKeys}, {RecordKind::Camp, kCampKeys},       {RecordKind::Pool, kPoolKeys},
        {RecordKind::Trap, kTrapKeys}, {RecordKind::Thing, kThingKeys},     {RecordKind::Hero, kHeroKeys},
        {RecordKind::Game, kGameKeys},
    };
    const auto found = kLines.find(kind);
    return found == kLines.end() ? std::span<const char* const>() : found->second;
}

// Gives at least one part, the whole text if the separator does not occur, so AddTo has a value to
// draw even where a key lists just one. The separator must not be empty, as begin would then never
// advance.
std::vector<std::string> Split(const std::string& text, const std::string& separator) {
    std::vector<std::string> parts;
    size_t begin = 0;
    for (size_t end; (end = text.find(separator, begin)) != std::string::npos; begin = end + separator.size())
        parts.push_back(text.substr(begin, end - begin));
    parts.push_back(text.substr(begin));
    return parts;
}

}  // namespace

// Stores the whole line under the text before its first " = ", so a later line for the same key
// replaces the earlier one. Lines without " = " and those that begin with # are dropped and do not
// come back in Get.
RecordText& RecordText::Set(std::string_view lines) {
    std::istringstream text{std::string(lines)};
    for (std::string line; std::getline(text, line);) {
        const size_t end = line.find(" = ");
        if (end != std::string::npos && line[0] != '#') m_lines[line.substr(0, end)] = line;
    }
    return *this;
}

std::string RecordText::Get() const {
    std::string text;
    for (const auto& [key, line] : m_lines) text += line + '\n';
    return text;
}

// Few enough that a failure's cause stands out.
bool DrawnKeys::IsTaken(std::string_view line) {
    constexpr unsigned kShareOfGames = 25;  // percent
    // Only the first question about a line draws; later ones get the remembered answer, whichever
    // record or kind asks. A taken line is told by its first key, such as spawnMin for the one
    // that also sets spawnMax.
    const auto [entry, isNew] = m_taken.try_emplace(line, false);
    if (isNew && (entry->second = m_chance.Is(kShareOfGames)))
        m_told += (m_told.empty() ? "" : ", ") + std::string(line.substr(0, line.find(" = ")));
    return entry->second;
}

void DrawnKeys::AddTo(RecordText& record, RecordKind kind) {
    constexpr unsigned kShareOfRecords = 60;  // percent
    for (const char* line : GetLines(kind)) {
        // With 25 percent of games and 60 percent of records, a line reaches about 15 percent of
        // the records overall. A line that the game leaves out costs no second draw.
        if (!IsTaken(line) || !m_chance.Is(kShareOfRecords)) continue;
        for (const std::string& key : Split(line, "; ")) {
            // The 3 is the length of " = ", which each key in the tables must therefore have. In
            // "petLimit = 1 | 4" it is found at 8, so the values begin at 11, and the record gets
            // "petLimit = 1" or "petLimit = 4".
            const size_t values = key.find(" = ") + 3;
            record.Set(key.substr(0, values) + m_chance.From(Split(key.substr(values), " | ")));
        }
    }
}

}  // namespace GAME::play
