#pragma once

#include "engine/geometry/WorldPosition.h"

namespace GAME {

class Character;

enum class PathResult : int {
    Found = 0,
    OffMesh = 1,     // the target is no place, or the character stands where nobody can walk
    TooLong = 2,     // for the distance as the crow flies
    EndsTooFar = 3,  // from the target
    NoPath = 4,
};

// Where a character walks and whether it gets there. The navigation does the walking; this part finds the ways, orders
// the moves and tells the character's controller how they ended. Owned by the character.
class CharacterMovementManager {
public:
    using PathResult = GAME::PathResult;

    explicit CharacterMovementManager(Character& character) : m_character(character) {}

    // `tolerance`: how far beside the ground the target may lie, at least a metre; `range`: stop that far before it.
    // `maxRatio`: how much longer than the straight line, 0: any; `limit`: how far from the target it may end, below 0:
    // any. The last two may be null and are written only when a path is found.
    PathResult FindPath(const WorldVec3& target, float tolerance, float range, float maxRatio, float limit,
                        WorldVec3* end, float* distance) const;

    // A move that was ordered is reported once, by `Update`; one that was stopped or replaced isn't.
    bool MoveTo(const WorldVec3& target, float metresPerSecond);
    void SetSpeed(float metresPerSecond);
    void Stop();
    void PathEnded(bool reached);  // by the navigation
    void Update();

    bool IsMoving() const { return m_isMoving; }
    WorldVec3 GetMovementTarget() const { return m_target; }                      // no place when it doesn't move
    WorldVec3 GetStraightMoveToPoint(const WorldVec3& target) const;              // no place when there is none
    WorldVec3 GetPointAwayFromGoal(const WorldVec3& goal, float distance) const;  // on the path to it

    void DisableMovement();  // for good: figures of the interface, and pets that only stand for their kind
    bool IsDisabled() const { return m_isDisabled; }
    bool IsRegistered() const { return m_isRegistered; }  // with the navigation
    void SetRegistered(bool registered) { m_isRegistered = registered; }

private:
    enum class Report { None, Reached, Failed };

    Character& m_character;
    WorldVec3 m_target;
    Report m_report = Report::None;
    bool m_isMoving = false;
    bool m_isDisabled = false;
    bool m_isRegistered = false;
};

}  // namespace GAME
