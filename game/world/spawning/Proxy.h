#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/world/Actor.h"
#include "game/core/GameTypes.h"
#include "game/factions/FactionPack.h"
#include "game/foundation/EquationAlgebra.h"
#include "game/quests/HookPacks.h"

namespace GAME {

class Monster;
class ProxyAccessoryPool;
class ProxyPool;
struct ProxySelection;

// An invisible spawn point for monsters, and perhaps a chest among them. It picks and creates them as it loads, and
// places them around itself as soon as the ground is loaded and its conditions are met. Only the authority creates
// anything.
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
    bool HasMoreToPlace() const;  // it has yet to run and may do so now, or some of its monsters wait

    void RunProxy();    // places the created objects, if its conditions allow
    void DelayedRun();  // runs a proxy that is in the Delayed state
    void Disable() { GiveUp(State::Disabled); }
    void Reset();  // replaces this proxy by a new one of the same record
    // Uses the monster level limits at this position instead of the proxy's own. Call before Load.
    void SetLimitsLocation(const WorldVec3& place) { m_limitsLocation = place; }
    void AddUniqueIdToEntity(Entity&) const;  // so that a monster knows where it comes from
    WorldVec3 GetLimitsLocation() const;      // the proxy's own position unless another was set

    State GetState() const { return m_state; }
    unsigned ClampedPlayerAverage() const { return m_clampedPlayerAverage; }  // the player level it spawns for
    // The objects that are created but not yet placed. Without such a pool `out` is unchanged.
    void GetPrimaryObjects(std::vector<unsigned>& out) const;
    void GetAccessoryObjects(std::vector<unsigned>& out) const;

    // Returns `value` if the equation can't be evaluated.
    int RunEquation(const std::string& equation, int value) const;
    bool ResolveEquationVariable(const char* name, float& value) const override;

protected:
    // A monster that has been created and has a position, but enters the world later.
    struct Waiting {
        unsigned objectId = 0;
        WorldCoords place;
    };

    // Called with the positions found for a pool's objects, which may be fewer than the objects. Objects left in the
    // pool are destroyed with it.
    virtual void PoolComplete(ProxyPool&, const std::vector<WorldCoords>& places);
    virtual void AccessoryComplete(ProxyAccessoryPool&, const std::vector<WorldCoords>& places);

    void KeepWaiting(ProxyPool&, const std::vector<WorldCoords>& places);  // those with a position wait
    void TellOrigin(Monster&) const;  // sets the monster's proxy and the size of its group

    // Both are saved with the level.
    std::vector<unsigned> m_placedObjects;
    std::vector<Waiting> m_waiting;

private:
    bool IsMarkOnly() const;  // true in the editor and on clients, where it spawns nothing
    void SetDesignerLimits(const std::string& limitsFile);
    bool EvaluateLimit(const LoadTable&, const char* limit, unsigned& level) const;
    void InitializePools(const LoadTable&, bool hasAccessory);
    std::string ChoosePool(const std::vector<ProxySelection>&, bool isUnified) const;
    void GiveUp(State);   // its monsters never come
    bool MayRun() const;  // the difficulty and the main player's standing allow it
    bool HasRequiredStanding() const;
    std::vector<WorldCoords> SelectPoolLocations(size_t count) const;
    void PlaceObjects(std::vector<unsigned>& ids, const std::vector<WorldCoords>& places);
    static void SaveWaiting(BinaryWriter&, const Waiting&);
    void RestoreWaiting(BinaryReader&);
    void DestroyWaiting();

    State m_state = State::Ready;
    PlayerInfo m_playerInfo;  // as of Load
    unsigned m_clampedPlayerAverage = 0;
    mutable int m_poolValue = 0;  // input of the formula being evaluated
    WorldVec3 m_limitsLocation;

    float m_chanceToRun = 0;         // percent; 0: always
    float m_placementExtents = 2.5;  // metres
    int m_difficultyAtLeast = 0;
    FactionType m_factionRequired = FactionType::Unknown;
    std::string m_factionStanding;  // a faction level, to be reached from below or from above
    bool m_factionGreaterThan = false;

    ProxyHookPack m_hooks;
    bool m_awaitsPool = false;  // all its pools are for another time of day
    std::unique_ptr<ProxyPool> m_pool;
    std::unique_ptr<ProxyAccessoryPool> m_accessoryPool;
    unsigned m_numSiblings = 0;  // the size of the group, whether its monsters are placed or wait
};

}  // namespace GAME
