// The states that every monster controller has. A state is reached by its name alone.
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/states/CombatStates.h"
#include "game/monsters/states/MovementStates.h"
#include "game/monsters/states/QuestStates.h"
#include "game/monsters/states/ReactionStates.h"

namespace GAME {

// The names must match the strings given to SetState, Fight and IsInState, such as "Flee" or
// "Pursue"; the compiler doesn't notice a mismatch. Each controller gets one object per name, so a
// state's fields keep their values from its last visit unless Begin resets them.
void ControllerMonster::RegisterStates() {
    AddState("Startup", new ControllerMonsterStateStartup(this));
    AddState("Idle", new ControllerMonsterStateIdle(this));
    AddState("Pursue", new ControllerMonsterStatePursue(this));
    // This class derives from the pursuit but is registered as a state of its own, with its own
    // fields.
    AddState("NavigateObstacle", new ControllerMonsterStateNavigateObstacle(this));
    AddState("Attack", new ControllerMonsterStateAttack(this));
    AddState("RepositionForAttack", new ControllerMonsterStateRepositionForAttack(this));
    AddState("WaitToAttack", new ControllerMonsterStateWaitToAttack(this));

    AddState("Roam", new ControllerMonsterStateRoam(this));
    AddState("Wander", new ControllerMonsterStateWander(this));
    AddState("WanderPause", new ControllerMonsterStateWanderPause(this));
    // The name differs from the class here, as it does for "Sleeping" below; callers use the name.
    AddState("Return", new ControllerMonsterStateReturnFast(this));
    AddState("Patrol", new ControllerMonsterStatePatrol(this));
    AddState("FollowLeader", new ControllerMonsterStateFollowLeader(this));
    AddState("DefendLeader", new ControllerMonsterStateDefendLeader(this));
    // The place must be set with SetMoveTerrainPoint before this state is entered.
    AddState("Move", new ControllerMonsterStateMove(this));
    AddState("Flee", new ControllerMonsterStateFlee(this));

    AddState("DodgeAttack", new ControllerMonsterStateDodgeAttack(this));
    AddState("Paralyze", new ControllerMonsterStateParalyze(this));
    AddState("Panic", new ControllerMonsterStatePanic(this));
    AddState("Scared", new ControllerMonsterStateScared(this));
    // The confused time must be stored on the controller before this state is entered.
    AddState("Confused", new ControllerMonsterStateConfused(this));
    AddState("Immobile", new ControllerMonsterStateImmobile(this));
    AddState("Trapped", new ControllerMonsterStateTrapped(this));
    AddState("TrappedAttack", new ControllerMonsterStateTrappedAttack(this));
    AddState("Stunned", new ControllerMonsterStateStunned(this));
    AddState("TakeHit", new ControllerMonsterStateTakeHit(this));
    AddState("Sleeping", new ControllerMonsterStateSleep(this));
    AddState("KnockedDown", new ControllerMonsterStateKnockedDown(this));
    AddState("GettingUp", new ControllerMonsterStateGettingUp(this));
    AddState("Dying", new ControllerMonsterStateDying(this));
    AddState("Dead", new ControllerMonsterStateDead(this));

    AddState("QuestMove", new ControllerMonsterStateQuestMove(this));
    AddState("QuestWalk", new ControllerMonsterStateQuestWalk(this));
    AddState("QuestPlayAnimation", new ControllerMonsterStateQuestPlayAnimation(this));
    AddState("QuestUseSkill", new ControllerMonsterStateQuestUseSkill(this));
}

// These are entered through AddTemporaryState with a name and state data, not through SetState. An
// alert, for example, is added after Pursue has been set. The overload used here takes the state
// object and only registers it.
void ControllerMonster::RegisterTemporaryStates() {
    AddTemporaryState("UseSkillOnAlly", new ControllerMonsterStateUseSkillOnAlly(this));
    AddTemporaryState("UseSkillOnPoint", new ControllerMonsterStateUseSkillOnPoint(this));
    AddTemporaryState("AlertBeforePursue", new ControllerMonsterStateAlertBeforePursue(this));
    AddTemporaryState("Emote", new ControllerMonsterStateEmote(this));
}

}  // namespace GAME
