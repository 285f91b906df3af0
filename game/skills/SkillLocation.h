#pragma once

#include "engine/world/Actor.h"

namespace GAME {

// Marks a place in a level for skills and scripts, which learn of it through game events. Only the editor shows it.
class SkillLocation : public Actor {
    GAME_CLASS(SkillLocation)

public:
    ~SkillLocation() override;
    void Load(const LoadTable&) override;
    void InitialUpdate() override;
    void UpdateSelf(int elapsedMs) override;
    void DebugRender() override {}
};

}  // namespace GAME
