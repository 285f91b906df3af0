// A player's pathfinding.
#include "engine/core/Engine.h"
#include "engine/navigation/NavManager.h"
#include "engine/world/World.h"
#include "game/character/CharacterMovementManager.h"
#include "game/core/GameEngine.h"
#include "game/player/Player.h"

namespace GAME {

// Players always run at their present speed. The speed in the order comes from the player's own machine, where slows
// begin and end at other moments.
void Player::MoveTo(const WorldVec3& destination, float blendTime, AnimationSet_Type animation, float) {
    Character::MoveTo(destination, blendTime, animation, GetRunSpeed());
}

bool Player::CanMoveTo(const WorldVec3& target, float tolerance, float* distance) const {
    return GetMovementManager().FindPath(target, tolerance, 0, m_maxMoveToRatio, -1, nullptr, distance) ==
           PathResult::Found;
}

// On a client, the copies of other players may go where nothing is loaded.
void Player::TeleportToLocation(const WorldCoords& coords) {
    if (IsMainPlayer() || !gEngine->IsNetworkClient()) gEngine->GetWorld()->LoadLevelsAround(coords.GetRegion());
    Character::TeleportToLocation(coords);
}

// With a gamepad the path must end exactly at the target.
PathResult Player::FindPath(const WorldVec3& target, float range, WorldVec3& end) const {
    constexpr float kTolerance = 10;
    const float limit = IsMainPlayer() && gGameEngine->GetInputMode() != 0 ? 0.0f : -1.0f;
    return GetMovementManager().FindPath(target, kTolerance, range, m_maxMoveToRatio, limit, &end, nullptr);
}

// The first point is skipped: it is the player's own place.
void Player::GetNearSpawnCoords(WorldCoords& out) const {
    out = GetCoords();
    std::vector<WorldVec3> points;
    if (!NavManager::Get()->FillPointSet(points, out, 16, std::vector<float>(5, 2), /*nearFirst=*/true,
                                         /*keepReserved=*/false))
        return;
    for (size_t i = 1; i < points.size(); ++i)
        if (CanMoveTo(points[i])) {
            out = WorldCoords(points[i]);
            return;
        }
}

void Player::JumpToNextSpawnPoint() {
    TeleportToLocation(gEngine->GetWorld()->GetPlayerSpawnPoint(++m_spawnPointIndex));
}

// A player's body falls where it died: the camera and the grave stay with it.
void Player::PhysicsUpdate(PhysicsSystem2* system) {
    if (GetPhysicsSimulation() == kRagdollSimulation) {
        UpdateRagdoll(*system);
    } else {
        Character::PhysicsUpdate(system);
    }
}

void Player::CrowdAgentCreated(const Vec3& position, const Vec3& velocity, CROWD::CrowdAgentParams& params) {
    Character::CrowdAgentCreated(position, velocity, params);
    params.avoidGroup = 1;
    params.avoidMask = 2;
    params.weight += 1;
    params.flags |= 0x2044;
}

}  // namespace GAME
