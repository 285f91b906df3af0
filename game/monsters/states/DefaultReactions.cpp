#include "game/monsters/ControllerMonsterState.h"

namespace GAME {

void ControllerMonsterStateBase::DefaultEnemyFoundResponse(unsigned) {}
void ControllerMonsterStateBase::DefaultClosestEnemyFoundResponse(unsigned, float) {}
void ControllerMonsterStateBase::DefaultAttackedResponse(unsigned) {}
void ControllerMonsterStateBase::DefaultAllyAttackedResponse(unsigned, unsigned) {}
void ControllerMonsterStateBase::DefaultLowHealthResponse() {}
void ControllerMonsterStateBase::DefaultAllyDiedResponse(unsigned) {}
void ControllerMonsterStateBase::DefaultAllyNeedsHelpResponse(unsigned, unsigned) {}
void ControllerMonsterStateBase::DefaultRequestAttackResponse(unsigned, unsigned) {}
void ControllerMonsterStateBase::DefaultRequestMoveResponse(unsigned, const WorldVec3&) {}
bool ControllerMonsterStateBase::DefaultRequestConversationResponse(unsigned) { return false; }
void ControllerMonsterStateBase::DefaultConfusedResponse(int) {}
void ControllerMonsterStateBase::DefaultProjectileNotificationResponse(unsigned) {}
void ControllerMonsterStateBase::CallForFollowers() {}
bool ControllerMonsterStateBase::HealAllyWhenAttacked(unsigned) { return false; }
bool ControllerMonsterStateBase::ShouldBuffSelf() const { return false; }
void ControllerMonsterStateBase::JoinLeader(unsigned) {}

}  // namespace GAME
