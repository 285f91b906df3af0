#pragma once

#include "engine/world/Actor.h"

namespace GAME {

// Marks in a level where players may appear. Only the editor shows it.
class PlayerSpawnPoint : public Actor {
    GAME_CLASS(PlayerSpawnPoint)
public:
    bool OccludesPathing() const override { return false; }
    void InitialUpdate() override;
    bool IsStatic() const override { return false; }
    bool ShouldServerSpawn(int /*host*/) const override { return false; }
};

}  // namespace GAME
