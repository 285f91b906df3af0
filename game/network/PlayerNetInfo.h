#pragma once

#include <string>
#include <vector>

#include "engine/core/GameInfo.h"
#include "engine/geometry/WorldPosition.h"

namespace GAME {

// From where this machine has the player, or from where he was last reported to be if he isn't here. A report can be
// out of date, and a guest's can be a lie.
float GetDistanceToPlayer(unsigned playerId, const WorldVec3& reportedPlace, const WorldVec3&);

// What every machine knows of a player at any moment. Sent often, so it holds only what changes all the time.
struct PlayerNetHeartbeatInfo {
    unsigned playerId = 0;
    float health = 0, maxHealth = 0;
    float mana = 0, maxMana = 0;
    int level = 0;
    int partyId = 0;  // the leader's player id; 0: in no party
    WorldVec3 position;
    std::string areaNameTag;
    std::string classTag;
    std::vector<std::string> statusSkills;  // record names
};

// The full summary of a player, for the list of players.
struct PlayerNetBasicInfo {
    PlayerNetBasicInfo() = default;
    PlayerNetBasicInfo(const PlayerNetBasicInfo&) = default;
    PlayerNetBasicInfo& operator=(const PlayerNetBasicInfo&) = default;
    PlayerNetBasicInfo& operator=(const PlayerNetHeartbeatInfo& info) {
        heartbeat = info;
        return *this;
    }
    virtual ~PlayerNetBasicInfo() = default;

    int ChecksumInventory() const;  // over the equipment's record names, independent of their order

    PlayerNetHeartbeatInfo heartbeat;
    std::wstring name;
    std::string playerTexture;
    std::string factionData;
    std::vector<unsigned> activeQuests;
    std::vector<GameInfoAttachedInventoryItem> equipment;
    unsigned itemLevel = 0;
    int language = 0;
    bool isMale = false;
};

}  // namespace GAME
