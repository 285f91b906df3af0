#pragma once

#include "engine/world/Actor.h"

namespace GAME {

class GraphicsAnim;

// Walks from where it was placed to a point that its record names, and back again, as long as the game runs.
class Wanderer : public Actor {
    GAME_CLASS(Wanderer)

public:
    void Load(const LoadTable&) override;
    bool OccludesPathing() const override { return false; }
    bool IsStatic() const override { return false; }
    bool GetIsPartOfLevel() const override { return false; }
    void InitialUpdate() override;
    void OnDestroy() override;
    void CrowdAgentPathEnded(bool reached) override;

private:
    void SetOut();
    std::string GetShownName() const;

    Vec3 m_way;  // of the next walk, as the crow flies
    float m_speed = 0;
    GraphicsAnim* m_walkAnimation = nullptr;
    WorldVec3 m_start;
    float m_length = 0;
    int m_startTime = 0;
};

}  // namespace GAME
