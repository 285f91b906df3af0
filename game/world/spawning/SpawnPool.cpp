/*
 * Holds the normal and champion entries of a pool record and creates one monster from them per
 * call. CreateMonster first fixes the level, then chooses a list, picks an entry that fits the
 * level, and loads the monster with this pool as the resolver for its equations. Load must come
 * first, as it fills the lists and seeds the generator.
 */
#include "game/world/spawning/SpawnPool.h"

#include <algorithm>

#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/monsters/Monster.h"
#include "game/world/spawning/WeightedPick.h"

namespace GAME {

void SpawnPool::Load(const std::string& recordName) {
    if (!recordName.empty()) {
        constexpr const char* kFailure = "SpawnPool: Level Limit Equation load failure - {name} ({text})";
        const LoadTable& record = ObjectManager::GetLoadTable(recordName);
        m_championChance = record.GetFloat("championChance");
        m_entries = LoadPoolEntries(record, ProxyPoolRank::Normal, 0, kFailure);
        m_championEntries = LoadPoolEntries(record, ProxyPoolRank::Champion, 0, kFailure);
    }
    m_random = RandomUniform(gGameEngine->GetRandomGen().GenerateSeed());
}

void SpawnPool::Clear() {
    m_championChance = 0;
    m_entries.clear();
    m_championEntries.clear();
}

unsigned SpawnPool::CreateMonster(int minLevel, int maxLevel, const Region* home) {
    gGameEngine->GetPlayerInfo(m_playerInfo);
    // The maximum is applied last and wins if the range is reversed. An average of 12 in a range
    // of 15 to 20 gives 15.
    const int level = std::min(std::max(static_cast<int>(m_playerInfo.averagePlayerLevel), minLevel), maxLevel);
    // Equations read the level from here through ResolveEquationVariable, so it has to be stored
    // before the monster is loaded.
    m_playerInfo.averagePlayerLevel = static_cast<unsigned>(std::max(level, 0));

    // A chance of 0 never exceeds the draw. If no champion fits the level, the call returns 0 and
    // doesn't fall back to the normal entries.
    std::vector<ProxyPoolEntry>& entries =
        m_championChance > m_random.FGenerate(0, 100) ? m_championEntries : m_entries;
    const ProxyPoolEntry* entry = PickWeighted(
        entries, [level](const ProxyPoolEntry& candidate) { return candidate.IsFor(level); },
        [this](int weight) { return static_cast<int>(m_random.IGenerate(0, static_cast<unsigned>(weight))); });
    if (!entry) return 0;
    auto* monster = ObjectManager::CreateObjectFromFile<Monster>(entry->recordName, 0, false);
    if (!monster) return 0;
    LoadPoolMonster(*monster, *entry, *this, level, m_random);
    RegisterHero(*monster, home);
    return monster->GetObjectId();
}

bool SpawnPool::ResolveEquationVariable(const char* name, float& value) const {
    return m_playerInfo.ResolveEquationVariable(name, value);
}

}  // namespace GAME
