#pragma once

#include <string>

#include "game/player/controller/ControllerAIStateT.h"

namespace GAME {

class ControllerMonster;
class Monster;

// What all states of monsters have in common: how they take crowd control, panic and the orders of quests, and the
// default reactions, which each state calls from the notifications that it doesn't answer in a way of its own.
class ControllerMonsterStateBase : public ControllerAIStateBase {
public:
    void QuestCommandMove(const std::string& idTag, unsigned targetId, const WorldVec3&) override;
    void QuestCommandWalk(unsigned targetId, const WorldVec3&) override;
    void QuestCommandPlayAnimation(const std::string& idTag, AnimationSet_Type, bool looping) override;
    void QuestCommandUseSkill(unsigned skillId, unsigned targetId, unsigned placeId) override;
    void Panic(unsigned attackerId) override;
    void BeginImmobilize() override { Suffer("Immobile"); }
    void BeginTrap() override { Suffer("Trapped"); }
    void BeginStun() override { Suffer("Stunned"); }
    void BeginSleep() override { Suffer("Sleeping"); }
    void BeginKnockdown() override { Suffer("KnockedDown"); }
    void BeginTakeHit() override { Suffer("TakeHit"); }
    bool RespondsToFear() override { return true; }
    void SkillUsed(unsigned skillId) override;

protected:
    explicit ControllerMonsterStateBase(ControllerMonster&);

    ControllerMonster& GetMonsterController() const;
    Monster* GetMonster() const;  // null when it is gone

    void DefaultPanicResponse(unsigned attackerId);
    void DefaultQuestCommandMoveResponse(const std::string& idTag, unsigned targetId, const WorldVec3&);
    void DefaultQuestCommandWalkResponse(unsigned targetId, const WorldVec3&);
    void DefaultQuestCommandPlayAnimationResponse(const std::string& idTag, AnimationSet_Type, bool looping);
    void DefaultQuestCommandUseSkillResponse(unsigned skillId, unsigned targetId, unsigned placeId);

    // In states/DefaultReactions.cpp.
    void DefaultEnemyFoundResponse(unsigned enemyId);
    void DefaultClosestEnemyFoundResponse(unsigned enemyId, float distance);
    void DefaultAttackedResponse(unsigned attackerId);
    void DefaultAllyAttackedResponse(unsigned allyId, unsigned attackerId);
    void DefaultLowHealthResponse();
    void DefaultAllyDiedResponse(unsigned allyId);
    void DefaultAllyNeedsHelpResponse(unsigned enemyId, unsigned otherId);
    void DefaultRequestAttackResponse(unsigned requesterId, unsigned targetId);
    void DefaultRequestMoveResponse(unsigned requesterId, const WorldVec3&);
    bool DefaultRequestConversationResponse(unsigned askerId);  // whether the state has changed
    void DefaultConfusedResponse(int ms);
    void DefaultProjectileNotificationResponse(unsigned projectileId);
    void CallForFollowers();
    bool HealAllyWhenAttacked(unsigned allyId);  // whether it does
    bool ShouldBuffSelf() const;
    void JoinLeader(unsigned leaderId);

private:
    void Suffer(const char* state);
};

// Base of the states of a monster controller class `C` that drives monsters of class `M`.
template <class C, class M>
class ControllerMonsterState : public ControllerAIStateT<C, M, ControllerMonsterStateBase> {
public:
    using ControllerAIStateT<C, M, ControllerMonsterStateBase>::ControllerAIStateT;
};

}  // namespace GAME
