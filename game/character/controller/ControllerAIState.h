#pragma once

#include <string>

#include "engine/geometry/WorldPosition.h"

namespace GAME {

class Name;
enum class AnimationSet_Type : int;
enum class ItemSource : int;
struct CollisionData;
struct ProjectileInfo;

// The parameters of a state change.
class ControllerAIStateData {
public:
    ControllerAIStateData() = default;
    ControllerAIStateData(unsigned enemyId, unsigned allyId, unsigned skillId, const WorldVec3& pointOfInterest)
        : m_enemyId(enemyId), m_allyId(allyId), m_skillId(skillId), m_pointOfInterest(pointOfInterest) {}
    static ControllerAIStateData ForEnemy(unsigned enemyId, unsigned skillId = 0) { return {enemyId, 0, skillId, {}}; }
    static ControllerAIStateData ForAlly(unsigned allyId, unsigned skillId = 0) { return {0, allyId, skillId, {}}; }
    static ControllerAIStateData ForPoint(const WorldVec3& point, unsigned skillId = 0) {
        return {0, 0, skillId, point};
    }
    static ControllerAIStateData ForStun(int ms) {
        ControllerAIStateData data;
        data.m_stunMs = ms;
        return data;
    }

    unsigned GetEnemyID() const { return m_enemyId; }
    unsigned GetAllyID() const { return m_allyId; }
    unsigned GetSkillID() const { return m_skillId; }
    const WorldVec3& GetPointOfInterest() const { return m_pointOfInterest; }
    int GetStunMs() const { return m_stunMs; }  // 0: whatever has begun the stun also ends it

private:
    unsigned m_enemyId = 0, m_allyId = 0, m_skillId = 0;
    int m_stunMs = 0;
    WorldVec3 m_pointOfInterest;
};

// One state of an AI controller: what the character is doing, and how it responds to events meanwhile. The controller
// owns its states, begins and ends them, and forwards every event to them. Events that a state doesn't override are
// ignored.
class ControllerAIState {
public:
    virtual ~ControllerAIState() = default;
    virtual void DebugRender() {}

    // --- Enemies and friends -----------------------------------------------------------------------------------------
    virtual bool CloseEnoughToUseSkill(unsigned targetId, unsigned skillId) = 0;
    virtual bool ShouldFindEnemy() { return false; }
    virtual bool ShouldFindClosestEnemy() { return false; }
    virtual void EnemyFound(unsigned /*enemyId*/) {}
    virtual void ClosestEnemyFound(unsigned /*enemyId*/, float /*distance*/) {}
    virtual void Attacked(unsigned /*attackerId*/) {}
    virtual void AllyAttacked(unsigned /*allyId*/, unsigned /*attackerId*/) {}
    virtual void LowHealth() {}
    virtual void AllyDied(unsigned /*allyId*/) {}
    virtual void AllyNeedsHelp(unsigned /*allyId*/, unsigned /*attackerId*/) {}

    // --- Its own character -------------------------------------------------------------------------------------------
    virtual void HandleEvent(const Name& /*animationEvent*/) {}
    virtual void EndOfPathReached() {}
    virtual void PathFailed() {}
    virtual void LostSlot() {}

    // --- Requests ----------------------------------------------------------------------------------------------------
    virtual void RequestAttack(unsigned /*requesterId*/, unsigned /*targetId*/) {}
    virtual void RequestMove(unsigned /*requesterId*/, const WorldVec3&) {}
    virtual bool RequestConversation(unsigned /*characterId*/) { return false; }
    virtual bool IsAvailableForSidelineConversations() { return false; }
    virtual void RequestSidelineConversation(const WorldVec3&) {}
    virtual void NotifySidelineDialogThread() {}
    virtual void NotifySidelineConversationEnd() {}
    virtual void QuestCommandMove(const std::string& /*idTag*/, unsigned /*targetId*/, const WorldVec3&) {}
    virtual void QuestCommandWalk(unsigned /*targetId*/, const WorldVec3&) {}
    virtual void QuestCommandPlayAnimation(const std::string& /*idTag*/, AnimationSet_Type, bool /*looping*/) {}
    virtual void QuestCommandUseSkill(unsigned /*skillId*/, unsigned /*targetId*/, unsigned /*otherId*/) {}
    virtual void QuestCommandOrient(unsigned /*targetId*/, const WorldVec3&) {}
    virtual void ProjectileNotification(unsigned /*projectileId*/) {}
    virtual void ProjectileCollisionCallback(const ProjectileInfo&, const CollisionData&) {}
    virtual void ChatCommandUseSkill(unsigned /*skillId*/, unsigned /*targetId*/, unsigned /*otherId*/) {}

    // --- Effects on the character ------------------------------------------------------------------------------------
    virtual void StunMe(int ms) = 0;
    virtual void KnockMeDown() = 0;
    virtual void Panic(unsigned /*attackerId*/) {}
    virtual void WakeUp(unsigned /*attackerId*/) {}
    virtual void CharacterIsDying() {}
    virtual void CharacterIsDead() = 0;
    virtual void Confused(int /*ms*/) {}
    virtual void BeginImmobilize() {}
    virtual void EndImmobilize() {}
    virtual void BeginTrap() {}
    virtual void EndTrap() {}
    virtual void BeginStun() {}
    virtual void EndStun() {}
    virtual void BeginSleep() {}
    virtual void EndSleep() {}
    virtual void BeginKnockdown() {}
    virtual void EndKnockdown() {}
    virtual void BeginTakeHit() {}
    virtual void EndTakeHit() {}
    virtual bool RespondsToFear() { return false; }
    virtual bool UsePathPositionAsHome() { return false; }

    // --- Player input: each returns whether it was handled -----------------------------------------------------------
    virtual bool SelectPrimaryAction(bool, bool, bool, const WorldVec3&, unsigned& /*targetId*/, bool) { return false; }
    virtual bool SelectSecondaryAction(bool, bool, const WorldVec3&, unsigned& /*targetId*/, bool) { return false; }
    virtual bool SelectJoystickAction(const WorldVec3&, bool) { return false; }
    virtual bool ActivateSuperSkill(bool, bool, const WorldVec3&, unsigned& /*targetId*/) { return false; }
    virtual bool RequestUseItem(unsigned /*itemId*/, ItemSource, bool /*destroy*/) { return false; }
    virtual bool RequestReleasePet(unsigned /*petId*/) { return false; }
    virtual bool RequestUseItemOn(unsigned /*itemId*/, unsigned /*targetId*/, ItemSource) { return false; }

    // --- The state itself --------------------------------------------------------------------------------------------
    virtual bool Done() const = 0;  // a temporary state ends when this is true
    virtual void SetDone(bool) = 0;
    virtual void OnBegin() = 0;
    virtual void OnEnd() = 0;  // may set the next state by itself
    virtual void OnUpdate(int elapsedMs) = 0;
    virtual void SkillUsed(unsigned /*skillId*/) {}

    virtual void DoorOpened() {}
    virtual void DoorClosed() {}
    virtual float GetSkillUseTolerance(unsigned /*targetId*/) { return 0.5f; }  // metres beyond the skill's reach

    // --- As the current state ----------------------------------------------------------------------------------------
    virtual bool MayBePutAside() const { return true; }  // whether a timer's temporary state may interrupt it
    // True if only the state's own end frees the character; quest commands then wait for that.
    virtual bool HoldsCharacter() const { return false; }
    // True for what is done to the character: the next controller goes on with it.
    virtual bool OutlastsController() const { return false; }
    // While temporary states run, the current state changes without `OnEnd` and `OnBegin`. These are called instead.
    virtual void OnReplacedWhileAside() {}
    virtual void OnSetWhileAside() {}
};

}  // namespace GAME
