#pragma once

#include <string>
#include <vector>

#include "engine/geometry/WorldPosition.h"
#include "engine/objects/UniqueId.h"
#include "game/core/GameActivity.h"
#include "game/core/GameTypes.h"

// How things of the world find the places that a designer linked with them, and take the main player there.

namespace GAME {

class Entity;

// Placed objects that belong together, and the ids of the groups below them.
struct LinkedGroup {
    std::string type;
    std::vector<UniqueId> members;
    std::vector<int> children;
};

// Of each group that contains the entity, in the order of the world file.
std::vector<LinkedGroup> GetGroupsOf(const Entity&);
LinkedGroup GetLinkedGroup(int id);  // without members when there is none

// Where a placed object stands, its level loaded or not. No place for an unknown one.
WorldVec3 GetRecordedPlace(const UniqueId&);

void TeleportMainPlayer(const WorldVec3& destination, TeleportEffect, bool resetTargetLevel);  // nowhere: stays

// Asks the main player once and takes him there when he says yes.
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
