#pragma once

#include <string>
#include <vector>

#include "engine/geometry/WorldPosition.h"
#include "engine/objects/UniqueId.h"
#include "game/core/GameActivity.h"
#include "game/core/GameTypes.h"

// Helpers for world objects that find their linked destinations and teleport the main player there.

namespace GAME {

class Entity;

// Placed objects that belong together, and the ids of the groups below them.
struct LinkedGroup {
    std::string type;
    std::vector<UniqueId> members;
    std::vector<int> children;
};

// The groups that contain the entity, in the order of the world file.
std::vector<LinkedGroup> GetGroupsOf(const Entity&);
LinkedGroup GetLinkedGroup(int id);  // without members when there is none

// The position of a placed object, whether or not its level is loaded. It has no region if the object is unknown.
WorldVec3 GetRecordedPlace(const UniqueId&);

// Ignores an invalid position.
void TeleportMainPlayer(const WorldVec3& destination, TeleportEffect, bool resetTargetLevel);

// Asks the main player for confirmation, and teleports on "yes".
class TeleportDialogHandler final : public GameActivity {
public:
    TeleportDialogHandler(const WorldVec3& destination, const std::string& textTag)
        : m_destination(destination), m_textTag(textTag) {}

    void Update(int elapsedMs) override;
    bool IsFinished() const override { return m_isFinished; }

private:
    WorldVec3 m_destination;
    std::string m_textTag;
    bool m_isAsked = false;
    bool m_isFinished = false;
};

}  // namespace GAME
