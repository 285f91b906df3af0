#pragma once

#include <string>
#include <vector>

#include "game/world/FixedItem.h"
#include "game/world/WornLook.h"

namespace GAME {

// Takes its user to a random one of the places that a designer linked with it. It activates some time after a player
// comes near. Of several alternatives in a level only one exists in a game.
class DynamicTeleporter : public FixedItem {
    GAME_CLASS(DynamicTeleporter)
public:
    void Load(const LoadTable&) override;
    void AppendDetailMapData(std::vector<MinimapGameNugget>&) override;
    void UpdateBoundingBox() override;
    void InitialUpdate() override;
    void WriteReplicationData(NetPacketOutBuffer&) const override;
    void ReadReplicationData(NetPacketInBuffer&) override;
    void ApplyReplicationData() override;
    void SaveState(BinaryWriter&) override;
    void RestoreState(BinaryReader&, Restoration) override;
    void UpdateSelf(int elapsedMs) override;
    bool IsOfInterest() const override { return m_teleporterState == State::Active; }
    void RequestToUse(unsigned characterId) override;
    WorldVec3 GetMoveToPoint(unsigned) const override { return GetCoords(); }

    virtual bool HasParentsUniqueId() const { return m_hasParentsUniqueId; }
    void SetParentsUniqueId(const UniqueId&);  // takes the id of the set piece that it represents
    void SetActive(bool);
    bool ResetsTargetLevel() const { return m_resetTargetLevel; }

protected:
    void StopEffects();

private:
    // The numbers are sent to peers.
    enum class State : int { NotSelected = 1, Dormant = 2, Activating = 3, Active = 4 };
    struct Look {
        std::string effect, sound, disturbance;
    };
    void Wear(const Look&);
    bool IsPlayerNear() const;

    State m_teleporterState = State::Dormant;
    Look m_activeLook, m_dormantLook;
    WornLook m_wornLook;
    unsigned m_disturbanceId = 0;
    float m_radius = 0;
    int m_activationTime = 0;  // ms; 0: it never activates by itself
    bool m_showOnMinimap = false;
    bool m_resetTargetLevel = false;
    bool m_hasParentsUniqueId = false;
    struct {
        State state{};
        UniqueId id;
    } m_replicated;
};

}  // namespace GAME
