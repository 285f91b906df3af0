#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/world/Actor.h"
#include "game/core/GameTypes.h"
#include "game/foundation/EquationAlgebra.h"
#include "game/quests/FactionPack.h"
#include "game/quests/HookPacks.h"

namespace GAME {

class ProxyAccessoryPool;
class ProxyPool;
struct ProxySelection;

// An unseen mark in a level where monsters appear, and perhaps a chest among them. It chooses and makes them as it
// loads, and places them around itself as soon as there is ground and its conditions are met. Only the authority has
// more than the mark.
class Proxy : public Actor, public EquationAlgebraResolver {
    GAME_CLASS(Proxy)
public:
    // Saved by its number.
    enum class State : int {
        Ready = 0,
        Delayed = 1,  // until DelayedRun
        Disabled = 2,
        NotSelected = 3,  // another one of its group runs in this game
        NoPool = 4,
        LostChance = 5,
        HasRun = 6
    };

    Proxy();
    ~Proxy() override;

    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    void OnDestroy() override;
    bool OccludesPathing() const override { return false; }
    void InitialUpdate() override;
    bool ShouldServerSpawn(int) const override { return false; }
    bool ShouldSaveState() const override { return true; }
    void SaveState(BinaryWriter&) override;
    void RestoreState(BinaryReader&, Restoration) override;
    Visibility GetVisibility() const override;
    void UpdateSelf(int elapsedMs) override;

    virtual void GetPlacedObjects(std::vector<unsigned>& out) const { out = m_placedObjects; }
    virtual bool HasMoreToPlace() const { return m_state == State::Ready || m_state == State::Delayed; }

    void RunProxy();    // places what it has made, unless something forbids it
    void DelayedRun();  // for one that waits for it
    void Disable() { m_state = State::Disabled; }
    void Reset();  // a new one of the same record takes its place
    // The place whose monster levels hold instead of its own. Before it loads.
    void SetLimitsLocation(const WorldVec3& place) { m_limitsLocation = place; }
    void AddUniqueIdToEntity(Entity&) const;  // so that a monster knows where it comes from

    State GetState() const { return m_state; }
    unsigned ClampedPlayerAverage() const { return m_clampedPlayerAverage; }  // the player level it spawns for
    // Made, but not placed. Without such a pool `out` stays as it is.
    void GetPrimaryObjects(std::vector<unsigned>& out) const;
    void GetAccessoryObjects(std::vector<unsigned>& out) const;

    int RunEquation(const std::string& equation, int value) const;  // the value itself when it can't be worked out
    bool ResolveEquationVariable(const char* name, float& value) const override;

protected:
    // With the places found for a pool's objects, which may be fewer. What they leave in the pool goes with it.
    virtual void PoolComplete(ProxyPool&, const std::vector<WorldCoords>& places);
    virtual void AccessoryComplete(ProxyAccessoryPool&, const std::vector<WorldCoords>& places);

    std::vector<WorldCoords> SelectPoolLocations(size_t count) const;

private:
    bool IsMarkOnly() const;  // in the editor and on clients
    void SetDesignerLimits(const std::string& limitsFile);
    bool EvaluateLimit(const LoadTable&, const char* limit, unsigned& level) const;
    void InitializePools(const LoadTable&);
    std::string ChoosePool(const std::vector<ProxySelection>&, bool isUnified) const;
    bool HasRequiredStanding() const;
    void PlaceObjects(std::vector<unsigned>& ids, const std::vector<WorldCoords>& places);

    State m_state = State::Ready;
    PlayerInfo m_playerInfo;  // as it loaded
    unsigned m_clampedPlayerAverage = 0;
    mutable int m_poolValue = 0;  // of the formula that is being worked out
    WorldVec3 m_limitsLocation;

    float m_chanceToRun = 0;         // percent; 0: always
    float m_placementExtents = 2.5;  // metres
    int m_difficultyAtLeast = 0;
    FactionType m_factionRequired = FactionType::Unknown;
    std::string m_factionStanding;  // a faction level, to be reached from below or from above
    bool m_factionGreaterThan = false;

    ProxyHookPack m_hooks;
    std::unique_ptr<ProxyPool> m_pool;
    std::unique_ptr<ProxyAccessoryPool> m_accessoryPool;
    std::vector<unsigned> m_placedObjects;
};

}  // namespace GAME
