#pragma once

#include "game/world/spawning/Proxy.h"

namespace GAME {

// Keeps its monsters back until a player comes near, then lets them out in groups.
class ProxyAmbush : public Proxy {
    GAME_CLASS(ProxyAmbush)
public:
    void Load(const LoadTable&) override;
    void UpdateSelf(int elapsedMs) override;
    void SaveState(BinaryWriter&) override;
    void RestoreState(BinaryReader&, Restoration) override;
    void GetPlacedObjects(std::vector<unsigned>& out) const override;  // appends; includes those still waiting

    bool IsAlert() const;  // a player is near
    void PlaceNextObject();

private:
    struct Range {
        int min = 0, max = 0;
        int Draw() const;
    };
    static Range ReadTimeRange(const LoadTable&, const std::string& key);  // in ms

    void PoolComplete(ProxyPool& pool, const std::vector<WorldCoords>& places) override { KeepWaiting(pool, places); }
    void ForgetDead();

    float m_alertArea = 0;  // metres
    Range m_delayTime;      // from the alert to the first group
    Range m_spawnTime;      // from group to group
    Range m_groupSize;
    unsigned m_spawnThreshold = 0;  // no new group while more than these are alive; negative in the record: no limit

    int m_spawnTimer = 0, m_delayTimer = 0;
    bool m_isAlerted = false;
};

// Lets its monsters out one by one, as a backdrop.
class ProxyMenu : public Proxy {
    GAME_CLASS(ProxyMenu)
public:
    void Load(const LoadTable&) override;
    void UpdateSelf(int elapsedMs) override;
    void SaveState(BinaryWriter&) override;
    void RestoreState(BinaryReader&, Restoration) override;

    bool PlaceNextObject();  // true: nothing more is to come

private:
    void PoolComplete(ProxyPool& pool, const std::vector<WorldCoords>& places) override { KeepWaiting(pool, places); }
    void StartWait();

    int m_minWaitTime = 1000, m_maxWaitTime = 3000;  // ms
    int m_waitTimer = 0;
};

}  // namespace GAME
