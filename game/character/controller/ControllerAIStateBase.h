#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "game/character/controller/ControllerAIState.h"

namespace GAME {

class Character;
class ControllerAI;
class DynamicBarrier;
class Entity;
class Name;
class Skill;
struct TargetLeadingData;
struct UniqueId;

// What all states share, whatever character they drive: shortcuts for actions and state changes, the use of a skill,
// and searches around the character. States derive from `ControllerAIStateT`, which adds the classes that they drive.
class ControllerAIStateBase : public ControllerAIState {
public:
    bool CloseEnoughToUseSkill(unsigned targetId, unsigned skillId) override;
    void StunMe(int ms) override;
    void KnockMeDown() override;
    void CharacterIsDead() override;
    bool Done() const override { return m_isDone; }
    void SetDone(bool done) override { m_isDone = done; }

protected:
    explicit ControllerAIStateBase(ControllerAI& controller) : m_controller(controller) {}

    // --- Acting ------------------------------------------------------------------------------------------------------
    void Idle();
    void LongIdle();
    void MoveTo(const WorldVec3&, unsigned targetId, unsigned skillId, AnimationSet_Type, float speed);
    void WalkTo(const WorldVec3&, unsigned targetId);
    void PickUp(unsigned itemId);
    void Use(unsigned objectId);
    void TakeStun();
    void TakeKnockdown();
    void TakeHit();
    void TakeSleep();
    void Chat(unsigned partnerId);
    void LookAt(unsigned targetId);
    void PlayAnimation(AnimationSet_Type, const Name&, float speed, bool loop, unsigned iteration);
    void Die(bool overkilled);
    void KillMe(bool overkilled);
    // Repositions the character instead if the skill needs a line of sight and has none.
    void UseSkill(unsigned targetId, const WorldVec3&, unsigned skillId, unsigned seed, const TargetLeadingData&);
    // Whether the current skill needs a line of sight and has none.
    bool IsSightBlocked(const Character& user, unsigned targetId, const WorldVec3& target) const;

    // --- States ------------------------------------------------------------------------------------------------------
    void SetState(std::string_view name, const ControllerAIStateData& = {});
    void AddTemporaryState(std::string_view name, const ControllerAIStateData& = {});
    void ClearTemporaryStates();
    unsigned GetCurrentEnemy() const;
    unsigned GetCurrentAlly() const;
    unsigned GetCurrentSkillID() const;
    const WorldVec3& GetPointOfInterest() const;

    // --- Looking around ----------------------------------------------------------------------------------------------
    float GetViewDistance() const;
    static Entity* ValidateObjectId(unsigned id, const std::string& context);  // logs and returns null if invalid
    static bool IsAlive(unsigned characterId);
    // Searches within the view distance, in the world's order. The list is cleared first.
    void FindAlliesInSight(std::vector<Character*>& out) const;
    void FindAlliesOfType(std::vector<Character*>& out, const std::string& recordName) const;
    void FindEnemiesInSight(std::vector<Character*>& out) const;
    bool IsPathClear(unsigned /*targetId*/, Entity*& /*blocker*/) const { return true; }
    static bool BlocksPath(const Entity*);
    DynamicBarrier* IsBarrierBlocking(unsigned targetId) const;  // the nearest hostile one in the path, or null
    int GetClosest(const std::vector<UniqueId>&) const;          // the index, or -1 if none has a position

    ControllerAI& m_controller;

private:
    Character* FindCharacter() const;  // null when it is gone
    void Reposition(const Character&, const WorldVec3& target);
    template <class Test>
    void FindCharactersInSight(std::vector<Character*>& out, Test) const;

    bool m_isDone = false;
};

}  // namespace GAME
