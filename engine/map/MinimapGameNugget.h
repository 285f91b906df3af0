#pragma once

#include <string>
#include <utility>

#include "engine/geometry/WorldPosition.h"

namespace GAME {

class GraphicsTexture;

// An entry of the map. Game classes append theirs, the game engine collects them for the host.
struct MinimapGameNugget {
    enum Kind {
        kPlayer = 0,  // also the local one
        kPartyMember = 1,
        kNpc = 2,
        kTeleporter = 3,
        kRespawnPoint = 4,
        kShrine = 5,
        kAreaOfInterest = 6,
        kMerchant = 7,
        kQuestText = 8,
        kSkillReallocator = 10,
        kEnchanter = 11,
        kOwnGrave = 12,
        kCaravan = 13,
        kQuestArea = 14,
        kCrafter = 15,
        kStaticShrine = 16,
    };

    // An entry at these coordinates, facing along their forward axis.
    static MinimapGameNugget At(const WorldCoords& coords, Kind kind, std::wstring label) {
        return {.kind = kind, .label = std::move(label), .position = coords, .direction = coords.GetForward()};
    }

    bool localPlayer = false;
    int kind = kPlayer;
    std::wstring label;
    WorldVec3 position;
    Vec3 direction;
    GraphicsTexture* texture = nullptr;
    float rotation = 0;
    bool rotate = false;
    float offsetX = 0, offsetY = 0;  // area pictures
    float scale = 1.0f;
};

}  // namespace GAME
