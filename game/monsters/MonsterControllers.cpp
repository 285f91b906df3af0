/*
 * Sets up the monster controllers that differ from the common one by their table of named states.
 * A controller fills that table in RegisterStates, and states hand over to each other by name
 * through SetState. The ambusher keeps the common table and puts its own state under "Startup".
 * The stationary controller builds the whole table itself, so that a pursuit is a single attempt
 * to attack and the names that stand for movement lead back to "Idle".
 */
#include "game/monsters/MonsterControllers.h"

#include "engine/data/LoadTable.h"
#include "engine/world/Entity.h"
#include "game/character/Character.h"
#include "game/monsters/states/CombatStates.h"
#include "game/monsters/states/HiddenState.h"
#include "game/monsters/states/QuestStates.h"
#include "game/monsters/states/ReactionStates.h"

namespace GAME {

REGISTER_CLASS(ControllerAlly, ControllerMonster)
REGISTER_CLASS(ControllerPet, ControllerMonster)
REGISTER_CLASS(ControllerMonsterHidden, ControllerMonster)
REGISTER_CLASS(ControllerStationaryMonster, ControllerMonster)
REGISTER_CLASS(ControllerTotem, ControllerStationaryMonster)

// --- In ambush -------------------------------------------------------------------------------------------------------

void ControllerMonsterHidden::Load(const LoadTable& record) {
    ControllerMonster::Load(record);
    m_appearDistance = record.GetFloat("appearDistance", 5);
}

void ControllerMonsterHidden::RegisterStates() {
    ControllerMonster::RegisterStates();
    AddState("Startup", new ControllerMonsterStateHidden(this));
}

// --- Rooted to the spot ----------------------------------------------------------------------------------------------

namespace {

class StationaryIdleState final : public ControllerMonsterStateIdle {
public:
    using ControllerMonsterStateIdle::ControllerMonsterStateIdle;

protected:
    // The base class's Begin isn't called, so Idle() is all that happens on entry.
    void Begin(Monster&) override { Idle(); }
};

class StationaryPursueState final : public MonsterFightState {
public:
    using MonsterFightState::MonsterFightState;

protected:
    unsigned GetNotices() const override { return kSeekEnemy; }
    void Begin(Monster&) override {
        const unsigned enemyId = GetCurrentEnemy();
        const Entity* enemy = ValidateObjectId(enemyId, "Pursue");
        // Only a Character can count as dead here. An enemy of another kind goes straight to the
        // test of reach.
        const bool isDead = DynamicCast<Character>(enemy) && !IsAlive(enemyId);
        // The order of the tests keeps AttackIfClose from being called for an enemy that is gone
        // or dead. If it returns false, the monster gives up at once, since it can't walk closer.
        if (!enemy || isDead || !AttackIfClose(enemyId, GetCurrentSkillID())) SetState("Idle");
    }
};

// Replaces every state that would move the monster.
class GoIdleState final : public MonsterState {
public:
    using MonsterState::MonsterState;

protected:
    void Begin(Monster&) override { SetState("Idle"); }
};

}  // namespace

void ControllerStationaryMonster::RegisterStates() {
    // ControllerMonster::RegisterStates isn't called, so this is the full list: a state that
    // stationary monsters and totems are to have must be added here too.
    AddState("Startup", new ControllerMonsterStateStartup(this));
    AddState("Idle", new StationaryIdleState(this));
    AddState("Pursue", new StationaryPursueState(this));
    AddState("Attack", new ControllerMonsterStateAttack(this));
    for (const char* name : {"Flee", "Return", "FollowLeader", "DefendLeader", "Move"}) {
        AddState(name, new GoIdleState(this));
    }
    AddState("Dying", new ControllerMonsterStateDying(this));
    AddState("Dead", new ControllerMonsterStateDead(this));
    AddState("Stunned", new ControllerMonsterStateStunned(this));
    AddState("KnockedDown", new ControllerMonsterStateKnockedDown(this));
    AddState("GettingUp", new ControllerMonsterStateGettingUp(this));
    AddState("Paralyze", new ControllerMonsterStateParalyze(this));
    AddState("Confused", new ControllerMonsterStateConfused(this));
    AddState("Immobile", new ControllerMonsterStateImmobile(this));
    AddState("QuestPlayAnimation", new ControllerMonsterStateQuestPlayAnimation(this));
    AddState("QuestUseSkill", new ControllerMonsterStateQuestUseSkill(this));
}

}  // namespace GAME
