#pragma once

#include <array>
#include <string>
#include <utility>
#include <vector>

#include "engine/core/Random.h"
#include "game/world/spawning/ProxyPoolEntry.h"

namespace GAME {

class Proxy;

// Destroys monsters that haven't been placed, and lets the heroes among them spawn elsewhere.
void ReleaseUnplaced(const std::vector<unsigned>& ids);

// The monsters of one spawn proxy, which owns the pool: how many of which kind spawn, depending on players and
// difficulty. They are created at once; those that the proxy doesn't take out and place are destroyed with the pool.
class ProxyPool {
public:
    explicit ProxyPool(const Proxy& owner) : m_owner(owner) {}
    ~ProxyPool() { ReleaseObjects(); }
    ProxyPool(const ProxyPool&) = delete;
    ProxyPool& operator=(const ProxyPool&) = delete;

    void LoadPoolTable(const std::string& record);
    void RunPool(int playerLevel);
    void RegisterHeroes();  // keeps them for this pool, and removes those that have spawned elsewhere
    void Preload(bool wait);
    void ReleaseObjects() { ReleaseUnplaced(std::exchange(m_objects, {})); }

    std::vector<unsigned>& GetObjects() { return m_objects; }

private:
    enum Count : int { kSpawnMin, kSpawnMax, kChampionMin, kChampionMax, kNumCounts };
    struct CountKind;
    static const std::array<CountKind, kNumCounts> s_countKinds;

    void AdjustCounts();
    void ReportMissingLimits(const std::vector<ProxyPoolEntry>&, int min, int max) const;
    int GetNumObjects() const { return static_cast<int>(m_objects.size()); }
    void SpawnAlways(std::vector<ProxyPoolEntry>&, int playerLevel);
    void SpawnPicked(std::vector<ProxyPoolEntry>&, int playerLevel, int count);  // fewer when nothing is left to pick
    ProxyPoolEntry* PickEntry(std::vector<ProxyPoolEntry>&, int playerLevel) const;
    void CreateObject(const ProxyPoolEntry&);

    const Proxy& m_owner;
    std::string m_recordName;
    std::array<int, kNumCounts> m_counts{};
    std::array<std::string, kNumCounts> m_equations;  // in place of a count; empty: none
    float m_championChance = 0;                       // percent; 0: always
    bool m_ignoresGameBalance = false;
    std::vector<ProxyPoolEntry> m_entries, m_championEntries;
    RandomUniform m_levels;
    std::vector<unsigned> m_objects;
    bool m_hasRegisteredHeroes = false;
};

// A chest or the like among the monsters of a proxy, which owns the pool.
class ProxyAccessoryPool {
public:
    ProxyAccessoryPool() = default;
    ~ProxyAccessoryPool() { RemoveObjectsNotPlaced(); }
    ProxyAccessoryPool(const ProxyAccessoryPool&) = delete;
    ProxyAccessoryPool& operator=(const ProxyAccessoryPool&) = delete;

    void SetParent(Proxy* parent) { m_parent = parent; }
    Proxy* GetParent() const { return m_parent; }

    void LoadFromFile(const std::string& record);
    void RunPool(int playerLevel);  // creates one object, or none
    void PreLoad(bool wait);
    void RemoveObjectsNotPlaced();

    std::vector<unsigned>& GetObjects() { return m_objects; }

private:
    struct Selection {
        std::string recordName;
        int weight = 0;
    };

    Proxy* m_parent = nullptr;
    std::string m_recordName;
    unsigned m_fixedItemChance = 0;  // percent; negative in the record: always
    std::vector<Selection> m_selections;
    std::vector<unsigned> m_objects;
};

}  // namespace GAME
