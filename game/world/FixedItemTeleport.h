#pragma once

#include <string>

#include "game/core/GameTypes.h"
#include "game/world/LockableItem.h"

namespace GAME {

// Either a boat, which takes a player to its other landing after a confirmation, or a player's own riftgate, which the
// game engine creates and lists. A riftgate removes itself once it is no longer listed.
class FixedItemTeleport : public LockableItem {
    GAME_CLASS(FixedItemTeleport)
public:
    using TeleportInfo = GAME::TeleportInfo;

    void Load(const LoadTable&) override;
    void InitialUpdate() override;
    void WriteReplicationData(NetPacketOutBuffer&) const override;
    void ReadReplicationData(NetPacketInBuffer&) override;
    void ApplyReplicationData() override;
    void UpdateSelf(int elapsedMs) override;
    std::wstring GetGameDescription(bool noColour, bool highlight) const override;
    bool IsOfInterest() const override { return !IsLocked() || !GetLockedTextTag().empty(); }
    void RequestToUse(unsigned characterId) override;
    WorldVec3 GetMoveToPoint(unsigned characterId) const override;

protected:
    void CreatePathObstacle() override;  // a riftgate has none

private:
    void UseBoat();
    void UseRiftgate(unsigned characterId);
    void UpdateRiftgate(int elapsedMs);
    void Vanish();

    bool m_staticPortal = false;  // a boat
    bool m_noObstaclesWhenLocked = false;
    std::string m_textTag;     // a boat's question
    std::wstring m_ownerName;  // of a riftgate
    int m_forgottenMs = 0;     // time since the game engine stopped listing it
    UniqueId m_replicatedId;   // zero: none received
};

// The portal at the end of the game. A player who passes through it has completed the level.
class FixedItemTyphonPortal : public LockableItem {
    GAME_CLASS(FixedItemTyphonPortal)
public:
    void InitialUpdate() override;
    void UpdateSelf(int elapsedMs) override;
    bool IsOfInterest() const override { return !IsLocked(); }
    void RequestToUse(unsigned characterId) override;
    WorldVec3 GetMoveToPoint(unsigned characterId) const override;

private:
    bool m_awaitingAnswer = false;
};

}  // namespace GAME
