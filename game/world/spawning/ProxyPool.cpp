/*
 * Works out how many monsters of which kind a proxy gets and creates them without placing them in
 * the world. LoadPoolTable has to run before RunPool, which works on the counts and entries that
 * loading leaves behind. RunPool changes both in place, adjusting the counts and using up the
 * limits, so a second run would start from the remains of the first. Ids of the created objects
 * collect in m_objects, and ReleaseUnplaced destroys what is still listed there at the end. The
 * accessory pool takes the same path with a single draw.
 */
#include "game/world/spawning/ProxyPool.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Numbers.h"
#include "engine/data/CountLimits.h"
#include "engine/data/LoadTable.h"
#include "engine/data/Mistakes.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/core/GameTypes.h"
#include "game/monsters/Monster.h"
#include "game/world/FixedItem.h"
#include "game/world/spawning/Proxy.h"
#include "game/world/spawning/WeightedPick.h"

namespace GAME {

// The pool's record, its equation record and the game balance record use the same key for a count.
struct ProxyPool::CountKind {
    // Also the stem of longer keys: "spawnMin" gives "spawnMinEquation" in the equation record and
    // "spawnMinModifier" in the game balance.
    const char* key;
    int GameAdjustment::Row::*addition;  // what the challenge adds
};

// Indexed by Count, so the rows must stay in the order of that enum.
const std::array<ProxyPool::CountKind, ProxyPool::kNumCounts> ProxyPool::s_countKinds{{
    {"spawnMin", &GameAdjustment::Row::spawnMin},
    {"spawnMax", &GameAdjustment::Row::spawnMax},
    {"championMin", &GameAdjustment::Row::championMin},
    {"championMax", &GameAdjustment::Row::championMax},
}};

static void PreLoadObjects(const std::vector<unsigned>& ids, bool wait) {
    for (const unsigned id : ids)
        if (auto* entity = ObjectManager::GetObject<Entity>(id)) entity->PreLoad(wait);
}

// --- Monsters -------------------------------------------------------------------------------------------------------

void ProxyPool::LoadPoolTable(const std::string& recordName) {
    m_recordName = recordName;
    // Without a record there are no entries, so a later RunPool has nothing to create, whatever
    // the counts become.
    if (recordName.empty()) return;
    const LoadTable& record = ObjectManager::GetLoadTable(recordName);
    const LoadTable& equations = ObjectManager::GetLoadTable(record.GetString("proxyPoolEquation"));
    for (int i = 0; i < kNumCounts; ++i) {
        const std::string key = s_countKinds[i].key;
        // Bounded here as well as in AdjustCounts, because the two maximums serve as default
        // limits below before any adjustment.
        m_counts[i] = BoundCount(std::max(record.GetInt(key), 0), kActorLimit, recordName);
        m_equations[i] = equations.GetString(key + "Equation");
    }
    m_championChance = record.GetFloat("championChance");
    m_ignoresGameBalance = record.GetBool("ignoreGameBalance");

    constexpr const char* kFailure = "-=- ProxyPool Limit Equation load failure : {name} ({text}) ";
    // The default limit is the count as the record has it. With a spawnMax of 5 that the game
    // balance later raises to 8, an entry without a limit of its own still comes at most 5 times.
    m_entries = LoadPoolEntries(record, ProxyPoolRank::Normal, m_counts[kSpawnMax], kFailure);
    m_championEntries = LoadPoolEntries(record, ProxyPoolRank::Champion, m_counts[kChampionMax], kFailure);
    ReportMissingLimits(m_entries, kSpawnMin, kSpawnMax);
    ReportMissingLimits(m_championEntries, kChampionMin, kChampionMax);
}

// The highest count is also the limit of each monster that has none of its own.
void ProxyPool::ReportMissingLimits(const std::vector<ProxyPoolEntry>& entries, int min, int max) const {
    const auto neverComes = [](const ProxyPoolEntry& entry) {
        // A hero that is already registered has limit 0 on purpose, so it doesn't count as a
        // mistake in the record.
        return entry.limit == 0 && !gGameEngine->IsProxyHeroBossRegistered(entry.recordName);
    };
    // A minimum asks for monsters, but with a maximum of 0 the entries without a limit inherit 0
    // and can't be picked.
    if (m_counts[min] == 0 || m_counts[max] != 0 || std::ranges::none_of(entries, neverComes)) return;
    ReportMistake(m_recordName,
                  std::string("without \"") + s_countKinds[max].key + "\" a monster needs a limit to come");
}

void ProxyPool::RunPool(int playerLevel) {
    RandomUniformLocked& chance = gGameEngine->GetRandomGen();
    // Levels come from a generator of their own, which takes its seed from the shared one.
    m_levels = RandomUniform(chance.GenerateSeed());
    AdjustCounts();

    if (m_championChance <= 0 || chance.FGenerate(0, 100) <= m_championChance) {
        SpawnAlways(m_championEntries, playerLevel);
        // Champions that always spawn aren't subtracted here, so they come on top of the drawn
        // number.
        SpawnPicked(m_championEntries, playerLevel, RandomInRange(m_counts[kChampionMin], m_counts[kChampionMax]));
        // Fills up to the minimum if some champions couldn't be created. With enough of them the
        // count is 0 or negative and nothing is picked.
        SpawnPicked(m_championEntries, playerLevel, m_counts[kChampionMin] - GetNumObjects());
    }
    // Monsters that are already in the pool count toward the total.
    SpawnAlways(m_entries, playerLevel);
    // With 3 champions present and a draw of 6 from the range 4 to 8, 3 more monsters are picked.
    SpawnPicked(m_entries, playerLevel, RandomInRange(m_counts[kSpawnMin], m_counts[kSpawnMax]) - GetNumObjects());
    SpawnPicked(m_entries, playerLevel, m_counts[kSpawnMin] - GetNumObjects());
}

// The order of the steps decides the result. A count of 4 with 2 from the game balance is 6, a
// modifier of 150 makes it 9, and a challenge addition of 1 makes it 10. An equation then gets
// this 10 as its input, and its result replaces it.
void ProxyPool::AdjustCounts() {
    const LoadTable& balance = gGameEngine->GetDatabase();
    const auto difficulty = static_cast<unsigned>(gEngine->GetGameInfo()->GetDifficulty());
    const GameAdjustment::Row& additions =
        gGameEngine->GetChallengeAdjustment().GetRow(gGameEngine->GetDifficultyRamp());
    for (int i = 0; i < kNumCounts; ++i) {
        int& count = m_counts[i];
        if (!m_ignoresGameBalance) {
            const std::string key = s_countKinds[i].key;
            count = ToInt(static_cast<float>(count) + balance.GetFloat(key, difficulty, 0));
            const float percent = balance.GetFloat(key + "Modifier", difficulty, 0);
            // A modifier of 0 or less leaves the count as it is, rather than removing the
            // monsters.
            if (percent > 0) count = ToInt(percent * 0.01f * static_cast<float>(count));
            // Added in 64 bits, so that the sum can't overflow an int.
            count = ToWhole<int>(int64_t{count} + additions.*s_countKinds[i].addition);
        }
        // This applies even to pools that ignore the game balance.
        if (!m_equations[i].empty()) count = m_owner.RunEquation(m_equations[i], count);
        count = BoundCount(std::max(count, 0), kActorLimit, m_recordName);
    }
}

void ProxyPool::SpawnAlways(std::vector<ProxyPoolEntry>& entries, int playerLevel) {
    for (ProxyPoolEntry& entry : entries) {
        if (!entry.alwaysSpawn || !entry.IsFor(playerLevel)) continue;
        // The limit comes straight from the record, and each turn of the loop below creates an
        // object.
        entry.limit = BoundCount(entry.limit, kActorLimit, m_recordName);
        // What is used up here is no longer there for the draw: a limit of 3 ends at 0, which
        // PickEntry passes over.
        for (; entry.limit > 0; --entry.limit) CreateObject(entry);
    }
}

void ProxyPool::SpawnPicked(std::vector<ProxyPoolEntry>& entries, int playerLevel, int count) {
    for (; count > 0; --count) {
        ProxyPoolEntry* entry = PickEntry(entries, playerLevel);
        if (!entry) return;
        // The limit goes down even if the creation then fails. A limit below 0 only moves further
        // away from 0, so it stays unlimited.
        --entry->limit;
        CreateObject(*entry);
    }
}

ProxyPoolEntry* ProxyPool::PickEntry(std::vector<ProxyPoolEntry>& entries, int playerLevel) const {
    const auto isLeft = [playerLevel](const ProxyPoolEntry& entry) {
        return entry.limit != 0 && entry.IsFor(playerLevel);
    };
    return PickWeighted(entries, isLeft, DrawUpTo);
}

void ProxyPool::CreateObject(const ProxyPoolEntry& entry) {
    // Champions and ordinary monsters share m_objects, so this bounds both together.
    if (GetNumObjects() >= kActorLimit.most) return LogCountBeyondLimit(kActorLimit, m_recordName);
    auto* entity = ObjectManager::CreateObjectFromFile<Entity>(entry.recordName, 0, false);
    auto* monster = DynamicCast<Monster>(entity);
    if (!monster) {
        gEngine->Log(kLogFailure,
                     entity ? "Proxy Pool (%s) tried to create a non-monster! (%s)"
                            : "Proxy Pool (%s) could not create object! (%s)",
                     m_recordName.c_str(), entry.recordName.c_str());
        ObjectManager::DestroyObject(entity);
        return;
    }
    // The level is based on the owner's player average; playerLevel only decides which entries
    // qualify.
    LoadPoolMonster(*monster, entry, m_owner, static_cast<int>(m_owner.ClampedPlayerAverage()), m_levels);
    m_objects.push_back(monster->GetObjectId());
}

void ProxyPool::RegisterHeroes() {
    // A second run would find this pool's own heroes registered and destroy them.
    if (std::exchange(m_hasRegisteredHeroes, true)) return;
    // Another pool may have registered the same hero after this one loaded its entries. Such
    // monsters must go before the rest are registered, or the pool would take its own for foreign
    // ones.
    std::erase_if(m_objects, [](unsigned id) {
        const auto* monster = ObjectManager::GetObject<Monster>(id);
        const bool isElsewhere = monster && gGameEngine->IsProxyHeroBossRegistered(monster->GetObjectName());
        if (isElsewhere) ObjectManager::DestroyObject(id);
        return isElsewhere;
    });
    for (const unsigned id : m_objects)
        if (const auto* monster = ObjectManager::GetObject<Monster>(id))
            RegisterHero(*monster, m_owner.GetLimitsLocation().GetRegion());
}

void ProxyPool::Preload(bool wait) { PreLoadObjects(m_objects, wait); }

void ReleaseUnplaced(const std::vector<unsigned>& ids) {
    for (const unsigned id : ids) {
        Object* object = ObjectManager::GetObject(id);
        const auto* monster = DynamicCast<Monster>(object);
        // The name and rank are read from the monster, so this has to happen before it is
        // destroyed.
        if (monster && gGameEngine && IsHero(*monster))
            gGameEngine->UnregisterProxyHeroBoss(monster->GetObjectName(), id);
        ObjectManager::DestroyObject(object);
    }
}

// --- Accessories ----------------------------------------------------------------------------------------------------

void ProxyAccessoryPool::LoadFromFile(const std::string& recordName) {
    constexpr int kSelections = 10;
    m_recordName = recordName;
    if (recordName.empty()) return;
    const LoadTable& record = ObjectManager::GetLoadTable(recordName);
    // A value of -1 becomes 4294967295, which no roll in RunPool exceeds.
    m_fixedItemChance = static_cast<unsigned>(record.GetInt("fixedItemChance"));
    for (int i = 1; i <= kSelections; ++i) {
        const std::string number = std::to_string(i);
        const std::string name = record.GetString("fixedItemName" + number);
        if (!name.empty()) m_selections.push_back({name, record.GetInt("fixedItemWeight" + number)});
    }
}

void ProxyAccessoryPool::RunPool(int playerLevel) {
    // With a chance of 40, a roll of 41 or more ends without an object.
    if (static_cast<unsigned>(DrawUpTo(100)) > m_fixedItemChance) return;
    const Selection* selection = PickWeighted(m_selections, kAnyItem, DrawUpTo);
    if (!selection) return;
    const auto* entity = ObjectManager::CreateObjectFromFile<Entity>(selection->recordName);
    if (!entity) {
        gEngine->Log(kLogFailure, "Proxy Pool (%s) could not create object (%s)", m_recordName.c_str(),
                     selection->recordName.c_str());
        return;
    }
    m_objects.push_back(entity->GetObjectId());
    // Only a FixedItem takes a level; another kind of entity stays in the pool without one.
    if (auto* item = ObjectManager::GetObject<FixedItem>(entity->GetObjectId()))
        item->SetProxyLevel(static_cast<unsigned>(playerLevel));
}

void ProxyAccessoryPool::PreLoad(bool wait) { PreLoadObjects(m_objects, wait); }

void ProxyAccessoryPool::RemoveObjectsNotPlaced() {
    // The list is emptied first, so a later call, such as the one from the destructor, doesn't
    // destroy the same ids again.
    for (const unsigned id : std::exchange(m_objects, {})) ObjectManager::DestroyObject(id);
}

}  // namespace GAME
