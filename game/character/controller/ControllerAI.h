#pragma once

#include <cstddef>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "game/character/controller/ControllerAIState.h"
#include "game/character/controller/ControllerCombat.h"

namespace GAME {

class BinaryReader;
class BinaryWriter;
struct TargetLeadingData;

// Base of the controllers that are state machines. The current state receives everything that happens to the character.
// Temporary states can interrupt it, one after the other, and afterwards it begins again. The controller also issues
// the actions that states ask for. A state that has ordered a move always hears once how it ended, also when somebody
// else has stopped it; see `MoveStopped`.
class ControllerAI : public ControllerCombat {
    GAME_CLASS(ControllerAI)
public:
    ControllerAI();
    ~ControllerAI() override;
    void Load(const LoadTable&) override;
    void InitialUpdate() override;
    void Update(int elapsedMs) override;
    void AddToFootprint(Footprint&) const override;
    void DebugRender() override;

    // --- Forwarded to the state --------------------------------------------------------------------------------------
    void HandleEvent(const Name& animationEvent) override;
    void LowHealth() override;
    void EndOfPathReached() override;
    void PathFailed() override;
    void LostSlot() override;
    void ProjectileNotification(unsigned projectileId) override;
    void ProjectileCollisionCallback(const ProjectileInfo&, const CollisionData&) override;
    void StunMe(int ms) override;
    void BeginDeath() override;
    void UnderAttack(unsigned attackerId) override;
    void AllyAttacked(unsigned allyId, unsigned attackerId) override;
    void CharacterIsDying() override;
    void CharacterIsDead() override;
    void RequestAttack(unsigned requesterId, unsigned targetId);
    void RequestMove(unsigned requesterId, const WorldVec3&);
    bool RequestConversation(unsigned characterId);
    bool IsAvailableForSidelineConversations();
    void RequestSidelineConversation(const WorldVec3&);
    void NotifySidelineDialogThread();
    void NotifySidelineConversationEnd();

    // --- Virtual operations of its own -------------------------------------------------------------------------------
    using ControllerCombat::KnockMeDown;
    virtual void KnockMeDown();
    virtual void Panic(unsigned attackerId);
    virtual void WakeUp(unsigned attackerId);
    virtual void FactionChanged() {}
    virtual void QuestCommandMove(const std::string& idTag, unsigned targetId, const WorldVec3&, bool allowInterrupts);
    virtual void QuestCommandWalk(unsigned targetId, const WorldVec3&, bool allowInterrupts);
    virtual void QuestCommandPlayAnimation(const std::string& idTag, AnimationSet_Type, bool looping,
                                           bool allowInterrupts);
    virtual void QuestCommandUseSkill(unsigned skillId, unsigned targetId, unsigned otherId, bool allowInterrupts);
    virtual void QuestCommandOrient(unsigned targetId, const WorldVec3&, bool allowInterrupts);
    virtual void ChatCommandUseSkill(unsigned skillId, unsigned targetId, unsigned otherId, bool);
    virtual bool CanMove() { return false; }
    virtual void MoveStopped() { PathFailed(); }  // by something other than the state that ordered it
    virtual void Die(bool overkilled);
    virtual void RegisterStates() {}  // with AddState; the first one is set by InitializeStates
    virtual void RegisterTemporaryStates() {}
    virtual void InitializeStates() {}

    // --- States ------------------------------------------------------------------------------------------------------
    // Registering takes ownership. A replaced state may still be running, so it is kept until the controller is
    // destroyed; a replaced temporary state, until an update in which it is neither running nor queued.
    void AddState(std::string_view name, ControllerAIState*);
    void AddTemporaryState(std::string_view name, ControllerAIState*);
    void AddTemporaryState(std::string_view name, std::nullptr_t) = delete;  // `{}` would select this one
    ControllerAIState* GetState(std::string_view name) const;                // null: not registered

    // Ends the current state and begins the named one. While temporary states run, the new state becomes current but
    // doesn't begin yet.
    void SetState(std::string_view name, const ControllerAIStateData& = {});
    // Ends the current state, which begins again after the temporary one. If another temporary state is running, the
    // new one is queued.
    void AddTemporaryState(std::string_view name, const ControllerAIStateData& = {});
    void ClearTemporaryStates() { m_temporaryStates.clear(); }  // without ending them
    // A controller without a state yet begins by itself.
    void GoToIdleState() {
        if (HasStates()) SetState("Idle");
    }

    ControllerAIState* GetExecutingState() const { return GetExecuting().state; }
    const char* GetExecutingStateName() const;  // null before the first state
    bool HasStates() const { return GetCurrentState() != m_preStartState.get(); }
    // False for a temporary state, and for a state that was replaced by AddState while it runs.
    bool IsInState(std::string_view name) const {
        return m_currentState.name == name && GetState(name) == GetExecutingState();
    }
    bool HasTemporaryState(std::string_view name) const;                         // running or queued
    ControllerAIState* GetCurrentState() const { return m_currentState.state; }  // even while temporary states run
    bool IsPuttingStateAside() const { return m_isPuttingStateAside; }           // ended only for a temporary state

    const ControllerAIStateData& GetCurrentStateData() const;
    unsigned GetCurrentEnemy() const { return GetCurrentStateData().GetEnemyID(); }
    unsigned GetCurrentAlly() const { return GetCurrentStateData().GetAllyID(); }
    unsigned GetCurrentSkillID() const { return GetCurrentStateData().GetSkillID(); }
    const WorldVec3& GetCurrentPointOfInterest() const { return GetCurrentStateData().GetPointOfInterest(); }

    // --- Actions of its character ------------------------------------------------------------------------------------
    void Idle();
    void LongIdle();
    void MoveTo(const WorldVec3&, unsigned targetId, unsigned skillId, AnimationSet_Type, float speed);
    void WalkTo(const WorldVec3&, unsigned targetId);
    void PickUp(unsigned itemId);
    void Use(unsigned objectId);
    void UseSkill(unsigned targetId, const WorldVec3&, unsigned skillReference, unsigned seed,
                  const TargetLeadingData&);
    void TakeStun();
    void TakeSleep();
    void TakeKnockdown();
    void TakeHit();
    void Immobilize();
    void TakeTrap();
    void Chat(unsigned partnerId);
    void LookAt(unsigned targetId);
    void PlayAnimation(AnimationSet_Type, const Name&, float speed, bool loop, unsigned iteration);

    // --- Commands to its character -----------------------------------------------------------------------------------
    void RemoveImmobilize();
    void RemoveTrap();
    void RemoveKnockdown();
    void SetCausesAnger(bool);
    void SetInvincible(bool);
    void SetFaction(int faction);

    // --- Choosing a character: null for none. With a buff name, NPCs and bearers of that buff are skipped ------------
    Character* FindClosest(const std::vector<Character*>&) const;
    Character* FindClosest(const std::vector<Character*>&, const std::string& buffName) const;
    Character* FindStrongest(const std::vector<Character*>&, const std::string& buffName) const;  // by life
    Character* FindWeakest(const std::vector<Character*>&, const std::string& buffName) const;    // by share of life

    // --- Perception --------------------------------------------------------------------------------------------------
    Character* GetAI() const { return GetCharacter(); }
    bool IsMoving() const;
    float GetViewDistance() const { return m_viewDistance; }  // metres
    float GetPathingViewDistance() const { return m_pathingViewDistance; }
    void SetConversationDisinterest(int ms) { m_conversationDisinterestMs = ms; }

    // --- Quest commands ----------------------------------------------------------------------------------------------
    // A quest command that arrived before the controller had started, or while its level was closing. It is repeated in
    // the next update.
    struct PreloadQuestAction {
        enum class Kind : int { Move = 0, Walk = 1, PlayAnimation = 2, UseSkill = 3, Orient = 4 };

        Kind kind;
        unsigned id = 0;  // the target's
        WorldVec3 position;
        bool allowInterrupts = false;
        bool looping = false;
        AnimationSet_Type animation{};
        unsigned skillId = 0, otherId = 0;
        std::string idTag;
    };
    void AddPreloadQuestAction(const PreloadQuestAction& command) { m_preloadQuestActions.push_back(command); }
    // Part of a level's saved state. The id may name no controller.
    static void SavePreloadQuestActions(BinaryWriter&, unsigned controllerId);
    static void RestorePreloadQuestActions(BinaryReader&, unsigned controllerId);

    bool GetAllowQuestInterruptions() const { return m_allowQuestInterruptions; }
    void SetMoveTerrainPoint(const WorldVec3& place) { m_moveTerrainPoint = place; }
    const WorldVec3& GetMoveTerrainPoint() const { return m_moveTerrainPoint; }
    void SetQuestAnimation(AnimationSet_Type type, bool looping) {
        m_questAnimation = type;
        m_questAnimationLooping = looping;
    }
    AnimationSet_Type GetQuestAnimation() const { return m_questAnimation; }
    bool GetQuestAnimationLooping() const { return m_questAnimationLooping; }
    void SetQuestMoveIdTag(const std::string& tag) { m_questMoveIdTag = tag; }
    const std::string& GetQuestMoveIdTag() const { return m_questMoveIdTag; }
    void SetQuestMoveIdTagNext(const std::string& tag) { m_questMoveIdTagNext = tag; }
    const std::string& GetQuestMoveIdTagNext() const { return m_questMoveIdTagNext; }
    void SetQuestAnimationIdTag(const std::string& tag) { m_questAnimationIdTag = tag; }
    const std::string& GetQuestAnimationIdTag() const { return m_questAnimationIdTag; }

protected:
    void StopMove();         // the state's, also one that still waits for the running action
    void BeginStateAgain();  // as after a temporary state
    // Called when this controller replaces the last one. Crowd control continues, and so do quest commands that wait.
    // Anything else ends with the last controller.
    void TakeOverState(ControllerAI& last);

private:
    // A monster has forty states, so their names are interned, and they are kept in a plain list.
    struct RegisteredState {
        std::string_view name;
        std::unique_ptr<ControllerAIState> state;
    };
    using StateList = std::vector<RegisteredState>;
    struct NamedState {
        std::string_view name;
        ControllerAIState* state = nullptr;
    };
    struct TemporaryState : NamedState {
        ControllerAIStateData data;
        unsigned number;  // tells one run of a state from the next
    };

    template <class Action, class... Arguments>
    void Act(const Arguments&...);
    template <class Command>
    void Release(void (Character::*release)());

    static NamedState Find(const StateList&, std::string_view name);  // a null state: not registered
    // Returns the state that had the name before, or null.
    static std::unique_ptr<ControllerAIState> Register(StateList&, std::string_view name, ControllerAIState*);
    const NamedState& GetExecuting() const {
        return m_temporaryStates.empty() ? m_currentState : m_temporaryStates.front();
    }
    void BeginExecutingState();
    void NoticeStoppedMove();
    void GiveUpSkill(unsigned skillId);
    void EndTemporaryState();
    void FreeReplacedStates();
    void LeaveEnemy();  // releases the slot at the enemy
    void LeaveAlly();   // releases the slot at the ally
    ControllerAIState* GetQuestCommandReceiver() const;
    void RepeatQuestCommands();
    void RepeatQuestCommand(const PreloadQuestAction&);

    // The members that every update reads are kept together.
    NamedState m_currentState;
    std::vector<TemporaryState> m_temporaryStates;  // the first one runs
    std::vector<std::unique_ptr<ControllerAIState>> m_replacedTemporaryStates;
    std::vector<PreloadQuestAction> m_preloadQuestActions;
    int m_conversationDisinterestMs = 0;
    bool m_awaitsMove = false;  // the executing state has ordered a move, and hasn't heard how it ended
    ControllerAIStateData m_currentStateData;

    StateList m_states, m_temporaryStateKinds;
    std::vector<std::unique_ptr<ControllerAIState>> m_replacedStates;
    unsigned m_numTemporaryStates = 0;  // number added so far
    unsigned m_numStateChanges = 0;
    bool m_isPuttingStateAside = false;
    std::unique_ptr<ControllerAIState> m_preStartState;  // keeps the quest commands that come too early

    float m_viewDistance = 20, m_pathingViewDistance = 0;

    WorldVec3 m_moveTerrainPoint;
    AnimationSet_Type m_questAnimation{};
    bool m_questAnimationLooping = false;
    bool m_allowQuestInterruptions = false;
    std::string m_questMoveIdTag, m_questMoveIdTagNext, m_questAnimationIdTag;
};

}  // namespace GAME
