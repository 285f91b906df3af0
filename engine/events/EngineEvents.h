#pragma once

#include "engine/events/EventManager.h"
#include "engine/geometry/WorldPosition.h"

// The events that the engine itself sends.
namespace GAME {

// A game starts.
struct GameEvent_PreRun : GameEvent {
    static constexpr int kNumber = 6;
};

struct GameEvent_CameraShake : GameEvent {
    static constexpr int kNumber = 7;
    float durationMs = 0;
    float amplitude = 0;
    WorldVec3 position;
    unsigned playerId = 0;  // 0: every player nearby
};

// A level is about to be saved and unloaded. What a listener adds to the region now is saved with it.
struct GameEvent_LevelUnloading : GameEvent {
    static constexpr int kNumber = 62;
    const Region* region = nullptr;
};

// A level is unloaded, and its next load starts from the placements. What a listener adds to the region waits for that.
struct GameEvent_LevelReset : GameEvent {
    static constexpr int kNumber = 63;
    const Region* region = nullptr;
};

}  // namespace GAME
