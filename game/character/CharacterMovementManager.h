#pragma once

#include "engine/geometry/WorldPosition.h"

namespace GAME {

class Character;
class Entity;

enum class PathResult : int {
    Found = 0,
    OffMesh = 1,     // the target is invalid, or the character is off the navigation mesh
    TooLong = 2,     // relative to the straight-line distance
    EndsTooFar = 3,  // from the target
    NoPath = 4,
};

// Where a character walks and whether it gets there. The navigation does the walking; this part finds the paths, orders
// the moves, keeps them after a target that moves and tells the character's controller how they ended. Owned by the
// character.
class CharacterMovementManager {
public:
    using PathResult = GAME::PathResult;

    explicit CharacterMovementManager(Character& character) : m_character(character) {}

    // `tolerance`: how far off the navigation mesh the target may lie, at least a metre. `range`: stop this far before
    // the target. `maxRatio`: the longest path as a multiple of the straight line; 0: any. `limit`: how far from the
    // target the path may end; below 0: any. `end` and `distance` may be null and are written only when a path is
    // found.
    PathResult FindPath(const WorldVec3& target, float tolerance, float range, float maxRatio, float limit,
                        WorldVec3* end, float* distance) const;

    // `Update` reports the outcome of a move once; a move that was stopped or replaced isn't reported.
    bool MoveTo(const WorldVec3& target, float metresPerSecond);
    // Sets what the present move is for. It follows a target that moves. A player's move ends as soon as the target, or
    // the place that he goes to, is within reach; for others, the controller decides that.
    void SetPurpose(unsigned targetId, unsigned skillId);
    void SetSpeed(float metresPerSecond);
    void Stop();
    // Leads a copy to where its original is, without a visible jump. False if it needs one, because a wall is between.
    bool CorrectCopy(const WorldVec3& place);
    void PathEnded(bool reached);  // called by the navigation
    void Update(int elapsedMs);

    bool IsMoving() const { return m_isMoving; }
    bool IsUnderWay() const { return m_isMoving || m_report != Report::None; }  // until the controller has been told
    WorldVec3 GetMovementTarget() const { return m_goal; }            // without a region while it isn't moving
    WorldVec3 GetStraightMoveToPoint(const WorldVec3& target) const;  // without a region if there is none
    WorldVec3 GetPointAwayFromGoal(const WorldVec3& goal, float distance) const;  // on the path to the goal

    // Between the two centres: the skill's range, or a step to a character that is only visited. 0: there is no such
    // distance.
    float GetReach(const Entity* target, unsigned skillId) const;

    void DisableMovement();  // permanent; for interface figures and preview pets
    bool IsDisabled() const { return m_isDisabled; }
    bool IsRegistered() const { return m_isRegistered; }  // with the navigation
    void SetRegistered(bool registered) { m_isRegistered = registered; }

private:
    enum class Report { None, Reached, Failed };

    void UpdateMove(int elapsedMs);
    void TellController();  // how the move has ended
    void NoteTarget(const Character&);
    bool GoAfterTarget();
    bool IsPlayersPathRunningOut(int elapsedMs) const;
    bool IsPursuitOfCopy() const;
    bool IsTargetInReach() const;

    Character& m_character;
    WorldVec3 m_goal;
    unsigned m_targetId = 0, m_skillId = 0;  // of the move's purpose
    WorldVec3 m_targetPlace;                 // where the target stood when the path was found
    Vec3 m_besideTarget;                     // from there to the goal
    int m_followMs = 0;                      // until the path is renewed
    Report m_report = Report::None;
    bool m_isMoving = false;
    bool m_isDisabled = false;
    bool m_isRegistered = false;
};

}  // namespace GAME
