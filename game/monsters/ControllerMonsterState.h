#pragma once

#include <string>

#include "game/character/controller/ControllerAIStateT.h"

namespace GAME {

class ControllerMonster;
class Monster;

// What all states of monsters have in common: how they take crowd control, panic and quest commands, and the default
// reactions. A state lists the events that it reacts to in `GetNotices`, and overrides the reactions that differ from
// the default. Its steps (`Begin` to `End`) receive the monster and are skipped if it no longer exists.
//
// A monster is at home at its spawn point or with its leader, and its leash is measured from there. A state whose way
// leads it elsewhere answers `UsePathPositionAsHome` with true: home then moves along, and stays where the state ends.
class ControllerMonsterStateBase : public ControllerAIStateBase {
public:
    void OnBegin() override;
    void OnUpdate(int elapsedMs) override;
    void OnEnd() override;
    void HandleEvent(const Name& animationEvent) override;
    bool CloseEnoughToUseSkill(unsigned targetId, unsigned skillId) override;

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
    void OnReplacedWhileAside() override { m_wasPutAside = false; }

protected:
    // The events that a state may react to. The first two make it search for enemies.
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
    virtual void Resume(Monster& monster) { Begin(monster); }  // after a temporary state
    virtual void Update(Monster&, int /*elapsedMs*/) {}
    virtual void ClipEnded(Monster&) {}
    virtual void End(Monster&) {}

    // Called when crowd control begins. States that are immune override it to do nothing.
    virtual void Suffer(const char* state);

    ControllerMonster& GetMonsterController() const;
    Monster* GetMonster() const;  // null when it is gone

    // --- Shortcuts ---------------------------------------------------------------------------------------------------
    void Run(const Monster&, const WorldVec3&);  // at full speed
    void Play(AnimationSet_Type, bool loop = false);
    void Fight(const char* state, unsigned enemyId, unsigned skillId);  // switches to that state against the enemy
    void Pursue(unsigned enemyId);                                      // with the best skill
    void GoOn();                                                        // with the fight, or back to its leader or home
    void UseSkillOnAlly(unsigned allyId, unsigned skillId);             // as a temporary state
    bool BuffSelf();                                                    // true if it had a buff to use
    bool TeleportToFarLeader(Monster&);                                 // true if it was too far from its leader
    bool GoToLeader(const Monster&);                                    // true if it has a living leader
    bool IsWhereItStrolls(const Monster&) const;                        // around its spawn point
    bool HasStrayed(const Monster&) const;                              // was saved during a pursuit, far from home
    static Entity* FindLeader(unsigned id, const char* state);          // null: none, or it is gone, which is logged
    // PickRandomMovePoint with the controller's height limit.
    bool PickMovePoint(WorldVec3& out, const Monster&, float minRadius, const WorldVec3& centre, float maxRadius,
                       float minDistance) const;
    WorldVec3 PickPointAwayFrom(const Monster&, const Entity& enemy) const;  // at the flee distance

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
    bool DefaultRequestConversationResponse(unsigned askerId);  // true if the state has changed
    void DefaultConfusedResponse(int ms);
    void DefaultProjectileNotificationResponse(unsigned projectileId);
    void CallForFollowers();
    bool HealAllyWhenAttacked(unsigned allyId);  // true if it heals
    bool ShouldBuffSelf() const;
    void JoinLeader(unsigned leaderId);
    void PlayRampageSound();  // rolls the sound's chance

private:
    bool BuffAlly();  // for monsters that buff on seeing an enemy

    bool m_wasPutAside = false;    // the state was interrupted by a temporary one
    bool m_isChannelling = false;  // the clip that has ended belongs to a skill that goes on
};

// Base of the states of a monster controller class `C` that drives monsters of class `M`.
template <class C, class M>
class ControllerMonsterState : public ControllerAIStateT<C, M, ControllerMonsterStateBase> {
public:
    using ControllerAIStateT<C, M, ControllerMonsterStateBase>::ControllerAIStateT;
};

using MonsterState = ControllerMonsterState<ControllerMonster, Monster>;

// Picks a random point between the two radii around the centre. The point must be in a loaded level, reachable, more
// than `minDistance` from the character and within `maxHeight` of its height (0: any). Returns false after five failed
// tries.
bool PickRandomMovePoint(WorldVec3& out, const Character&, float minRadius, const WorldVec3& centre, float maxRadius,
                         float minDistance, float maxHeight);

}  // namespace GAME
