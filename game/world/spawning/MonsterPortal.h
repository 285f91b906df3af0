#pragma once

#include <array>
#include <string>
#include <vector>

#include "engine/core/Random.h"
#include "engine/world/Actor.h"
#include "game/world/WornLook.h"
#include "game/world/spawning/ProxySelection.h"
#include "game/world/spawning/SpawnPool.h"

namespace GAME {

// The owner of a MonsterPortalSpawner.
class ISpawnOrigin {
public:
    virtual void GetSpawnCoords(WorldCoords&) const = 0;

protected:
    ~ISpawnOrigin() = default;
};

// Spawns monsters at its owner, one after another, while it is active. Except on the authority, it has no charges and
// does nothing.
class MonsterPortalSpawner {
public:
    void Load(const ISpawnOrigin& owner, const LoadTable&);
    void Start();  // picks a pool for the current time of day
    void Stop() { m_isActive = false; }
    void Update(int elapsedMs);

    bool IsExhausted() const { return m_chargesLeft == 0; }
    void RefillCharges() { m_chargesLeft = m_numSpawnCharges; }
    void SaveState(BinaryWriter&) const;
    void RestoreState(BinaryReader&);  // after Load

private:
    static constexpr int kUnlimited = -1;

    void SelectPool();
    bool HasRoom();  // for one more living monster
    void SpawnOne(RandomUniform&);
    void RemoveDead();

    const ISpawnOrigin* m_owner = nullptr;
    bool m_isRadial = false;                       // the monsters walk off in any direction
    int m_minSpawnDelay = 0, m_maxSpawnDelay = 0;  // ms
    unsigned m_maxPopulation = 0;                  // negative in the record: any number
    int m_numSpawnCharges = 0, m_chargesLeft = 0;
    int m_minSpawnLevel = 0, m_maxSpawnLevel = 0;
    float m_spawnRadius = 0;
    std::vector<ProxySelection> m_selections;

    SpawnPool m_pool;
    std::vector<unsigned> m_spawnedMonsters;
    int m_delayTimer = 0;
    bool m_isActive = false;
    bool m_isDay = false;  // as Update last saw it
};

// Opens and closes with the time of day, and lets monsters into the world while it is open. It closes for good when its
// last charge is used.
class MonsterPortal : public Actor, public ISpawnOrigin {
    GAME_CLASS(MonsterPortal)
public:
    enum class State : int { None = 0, Closed = 1, Closing = 2, Opening = 3, Open = 4 };

    void Load(const LoadTable&) override;
    void OnDestroy() override;
    void InitialUpdate() override;
    void UpdateSelf(int elapsedMs) override;
    bool ShouldSaveState() const override { return true; }
    void SaveState(BinaryWriter&) override;
    void RestoreState(BinaryReader&, Restoration) override;
    void GetSpawnCoords(WorldCoords& coords) const override { coords = GetCoords(); }

    State GetState() const { return m_state; }

private:
    struct Look {
        std::string effect, sound, transitionSound;
        std::array<std::string, 3> GetRecords() const { return {effect, sound, transitionSound}; }
    };

    bool ShouldBeOpen() const;
    void UpdateState(bool immediate);
    void Open();
    void Close();
    void EnterState(State, const Look&);

    MonsterPortalSpawner m_spawner;
    Look m_openLook, m_closedLook;
    WornLook m_wornLook;
    SpawnTime m_spawnTime = SpawnTime::Always;
    State m_state = State::None;
    int m_transitionTimer = 0;  // ms
    bool m_isEnabled = false;
    bool m_resetsOnChange = false;  // on the change between day and night
    bool m_isExhausted = false;
    unsigned m_numChanges = 0;  // changes of day and night, as of the last update
};

}  // namespace GAME
