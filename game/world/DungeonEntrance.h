#pragma once

#include <string>

#include "game/factions/FactionPack.h"
#include "game/world/FixedDoor.h"

namespace GAME {

class Player;

// A door to a distant place: once it is open, using it takes the player to one of the entrances that a designer linked
// with it, always the same one as the first time. It can require a standing with a faction.
class DungeonEntrance : public FixedDoor {
    GAME_CLASS(DungeonEntrance)
public:
    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    void InitialUpdate() override;
    void WriteReplicationData(NetPacketOutBuffer&) const override;
    void ReadReplicationData(NetPacketInBuffer&) override;
    void ApplyReplicationData() override;
    void SaveState(BinaryWriter&) override;
    void RestoreState(BinaryReader&, Restoration) override;
    void UpdateSelf(int elapsedMs) override;
    void RequestToUse(unsigned characterId) override;
    bool IsClosedByUse() const override { return false; }
    bool Open() override;
    bool Close() override;
    void CreatePathObstacles() override {}  // it never blocks a path
    void RemovePathObstacles() override {}

    virtual bool IsUniqueIdReceived() const { return m_uniqueIdReceived; }  // from the server or its set piece
    void SetParentsUniqueId(const UniqueId&);  // takes the id of the set piece that it represents

protected:
    void Pose(bool open) override;

private:
    bool HasStanding(const Player&) const;
    void SendThrough(Player&) const;

    SpecialFX m_openEffect;
    bool m_uniqueIdReceived = false;
    UniqueId m_receivedUniqueId;
    FactionType m_factionRequired = FactionType::Unknown;  // unknown: everybody may pass
    std::string m_factionStanding;                         // a faction level
};

}  // namespace GAME
