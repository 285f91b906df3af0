#pragma once

#include <string>

#include "game/player/controller/ControllerAIStateT.h"

namespace GAME {

class ControllerMonster;
class Monster;

// What all states of monsters have in common: how they take crowd control, panic and the orders of quests, and the
// default reactions. A state tells with `GetNotices` what it takes notice of, and overrides what it answers in a way of
// its own. Its steps (`Begin` to `End`) get the monster and are left out when that is gone.
class ControllerMonsterStateBase : public ControllerAIStateBase {
public:
    void OnBegin() override;
    void OnUpdate(int elapsedMs) override;
    void OnEnd() override;
    void HandleEvent(const Name& animationEvent) override;

    bool ShouldFindEnemy() override { return Notices(kSeekEnemy); }
    bool ShouldFindClosestEnemy() override { return Notices(kSeekClosestEnemy); }
    void EnemyFound(unsigned enemyId) override;
    void ClosestEnemyFound(unsigned enemyId, float distance) override;
    void Attacked(unsigned attackerId) override;
    void AllyAttacked(unsigned allyId, unsigned attackerId) override;
    void LowHealth() override;
    void AllyDied(unsigned allyId) override;
    void AllyNeedsHelp(unsigned enemyId, unsigned otherId) override;
    void RequestAttack(unsigned requesterId, unsigned targetId) override;
    void RequestMove(unsigned requesterId, const WorldVec3&) override;
    void Confused(int ms) override;
    void ProjectileNotification(unsigned projectileId) override;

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
    // What a state may take notice of. The first two make it look for enemies.
    enum Notice : unsigned {
        kNothing = 0,
        kSeekEnemy = 1 << 0,
        kSeekClosestEnemy = 1 << 1,
        kEnemyFound = 1 << 2,
        kClosestEnemyFound = 1 << 3,
        kAttacked = 1 << 4,
        kAllyAttacked = 1 << 5,
        kLowHealth = 1 << 6,
        kAllyDied = 1 << 7,
        kAllyNeedsHelp = 1 << 8,
        kRequestAttack = 1 << 9,
        kRequestMove = 1 << 10,
        kConfused = 1 << 11,
        kProjectile = 1 << 12,
        kEverything = (1 << 13) - 1,
    };
    static constexpr float kArrived = 0.025f;  // metres from a place

    explicit ControllerMonsterStateBase(ControllerMonster&);

    virtual unsigned GetNotices() const { return kNothing; }
    bool Notices(unsigned notice) const { return (GetNotices() & notice) != 0; }

    virtual void Begin(Monster&) {}
    virtual void Update(Monster&, int /*elapsedMs*/) {}
    virtual void ClipEnded(Monster&) {}
    virtual void End(Monster&) {}

    // Crowd control begins. States that nothing can shake do nothing here.
    virtual void Suffer(const char* state);

    ControllerMonster& GetMonsterController() const;
    Monster* GetMonster() const;  // null when it is gone

    // --- Short ways --------------------------------------------------------------------------------------------------
    void Run(const Monster&, const WorldVec3&);  // as fast as it can
    void Play(AnimationSet_Type, bool loop = false);
    void Fight(const char* state, unsigned enemyId, unsigned skillId);  // goes on with that state against the enemy
    void Pursue(unsigned enemyId);                                      // with the best skill
    void UseSkillOnAlly(unsigned allyId, unsigned skillId);             // before it goes on
    bool BuffSelf();                                                    // whether it has a buff to use
    bool TeleportToFarLeader(Monster&);                                 // whether it had fallen behind
    // Some place around the centre that it can go to and that is at least that far from it.
    bool PickMovePoint(WorldVec3& out, const Monster&, float minRadius, const WorldVec3& centre, float maxRadius,
                       float minDistance) const;
    WorldVec3 PickPointAwayFrom(const Monster&, const Entity& enemy) const;  // at the distance of a flight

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
    void PlayRampageSound();  // by its chance

private:
    bool BuffAlly();  // when it does so at the sight of enemies
};

// Base of the states of a monster controller class `C` that drives monsters of class `M`.
template <class C, class M>
class ControllerMonsterState : public ControllerAIStateT<C, M, ControllerMonsterStateBase> {
public:
    using ControllerAIStateT<C, M, ControllerMonsterStateBase>::ControllerAIStateT;
};

using MonsterState = ControllerMonsterState<ControllerMonster, Monster>;

// Somewhere between the radii around the centre: a place in a loaded level that the character can go to, farther from
// it than the least distance and not higher or lower than the limit; 0: any height. False after five tries.
bool PickRandomMovePoint(WorldVec3& out, const Character&, float minRadius, const WorldVec3& centre, float maxRadius,
                         float minDistance, float maxHeight);

}  // namespace GAME
