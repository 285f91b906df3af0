// A monster's attack, and what it does afterwards.
#include "engine/core/Random.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/character/AnimationSet.h"
#include "game/foundation/Chance.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"
#include "game/monsters/states/CombatStates.h"
#include "game/skills/TargetLeading.h"
#include "game/skills/activated/SkillActivatedSpell.h"
#include "game/skills/manager/SkillManager.h"
#include "game/world/DynamicBarrier.h"

namespace GAME {

namespace {

constexpr int kPatienceMs = 10000;

}  // namespace

// A monster that has run up to its enemy strikes in the same frame. With a long frame in between, it would never hit
// one that runs away.
void ControllerMonsterStateAttack::Begin(Monster& monster) {
    const bool hasRunUp = monster.IsMoving();
    m_repositions = m_hasSwung = false;
    m_nextEnemy = 0;
    m_stateMs = kPatienceMs;
    Idle();
    if (hasRunUp && IsReadyToSwing()) Swing(monster);
}

bool ControllerMonsterStateAttack::IsReadyToSwing() const {
    return !m_hasSwung && GetController()->GetSwingTimer() < 1;
}

void ControllerMonsterStateAttack::Swing(const Monster& monster) {
    m_hasSwung = true;
    GetController()->ResetSwingTimer();
    AttackEnemyOrReturn(monster);
}

// The monster waits for its swing timer before it attacks.
void ControllerMonsterStateAttack::Update(Monster& monster, int elapsedMs) {
    if (!GetController()->IsEnemyValid(GetCurrentEnemy())) return GoOn();
    const bool hasWaited = m_stateMs < kPatienceMs;
    m_stateMs -= elapsedMs;
    if (IsReadyToSwing()) {
        // After a wait the enemy may have walked off. Without one the monster strikes at once, or it would never hit an
        // enemy that runs away.
        if (hasWaited && !CloseEnoughToUseSkill(GetCurrentEnemy(), GetCurrentSkillID()))
            return Fight("Pursue", GetCurrentEnemy(), GetCurrentSkillID());
        Swing(monster);
    } else if (m_stateMs < 0) {
        SetState("Return");
    }
}

void ControllerMonsterStateAttack::AttackEnemyOrReturn(const Monster& monster) {
    const unsigned enemyId = GetCurrentEnemy(), skillId = GetCurrentSkillID();
    if (!GetController()->IsEnemyValid(enemyId)) return SetState("Return");
    const auto seed = static_cast<unsigned>(GameRand());
    const Entity* enemy = ValidateObjectId(enemyId, "Attack");
    if (!enemy) return;
    const auto* skill = ObjectManager::GetObject<Skill>(skillId);
    if (skill && GetController()->LeadTarget()) {
        const SkillManager& skills = monster.GetSkillManager();
        const bool firesWeapon = skills.IsRangedWeapon() && !DynamicCast<SkillActivatedSpell>(skill);
        const unsigned left = skills.GetLeftHandWeapon();
        const unsigned weaponId = !firesWeapon ? 0 : left != 0 ? left : skills.GetRightHandWeapon();
        const TargetLeadingData leading{true, monster.GetObjectId(), enemyId, weaponId, skillId};
        const WorldVec3 place = FindInterceptPoint(monster, *enemy, *skill, leading);
        if (place.GetRegion()) return UseSkill(enemyId, place, skillId, seed, leading);
    }
    UseSkill(enemyId, enemy->GetCoords(), skillId, seed, {});
}

WorldVec3 ControllerMonsterStateAttack::FindInterceptPoint(const Monster& monster, const Entity& enemy,
                                                           const Skill& skill, const TargetLeadingData& leading) const {
    constexpr float kLaunch = 0.3f;  // the share of the animation at which the shot is launched
    const float speed = GetProjectileSpeed(leading);
    if (speed == 0) return {};
    float delay = 0;
    const AnimationSet* clips = monster.GetAnimationSet();
    if (clips && DynamicCast<SkillActivated>(&skill) && monster.GetAttackSpeed() > 0) {
        delay = clips->GetDuration(AnimationSet_Type::Attack) / monster.GetAttackSpeed() * kLaunch;
    }
    Vec3 velocity;
    const auto* character = DynamicCast<Character>(&enemy);
    if (const WorldVec3 destination = character ? character->GetPathTarget() : WorldVec3(); destination.GetRegion()) {
        velocity = World::GetDirection(enemy.GetCoords(), destination) * character->GetSpeed();
    }
    WorldVec3 place = ComputeInterceptPoint(enemy.GetCoords(), velocity, monster.GetCoords(), speed, delay);
    if (place.GetRegion() && World::GetDistance(monster.GetCoords(), place) > skill.GetRange()) {
        const Vec3 direction = World::GetDirection(monster.GetCoords(), place);
        place = monster.GetCoords();
        place.Translate(direction * skill.GetRange());
    }
    return place;
}

// --- After the attack ------------------------------------------------------------------------------------------------

// While the monster waits for its swing timer, it is the idle animation that ends. While it runs to where it will see
// its enemy, it is the running one.
void ControllerMonsterStateAttack::ClipEnded(Monster& monster) {
    const unsigned enemyId = GetCurrentEnemy(), skillId = GetCurrentSkillID();
    if (monster.IsMoving() && IsEnemyHidden()) return;
    ControllerMonster& controller = *GetController();
    m_stateMs = kPatienceMs;
    if (TeleportToFarLeader(monster)) return;
    if (BuffSelf()) return GoOn();
    if (m_hasSwung && UseChainedSkill(monster, enemyId, skillId)) return;
    if (HasBarrierOpened(enemyId)) {
        controller.SetMostHatedEnemy(0);
        return SetState("Return");
    }
    if (m_nextEnemy != enemyId && controller.IsEnemyValid(m_nextEnemy))
        return MonsterFightState::EnemyFound(m_nextEnemy);
    const unsigned nextId = controller.ChooseBestSkill(enemyId, false);
    if (!CloseEnoughToUseSkill(enemyId, nextId)) return Fight("Pursue", enemyId, nextId);
    if (m_hasSwung && !m_repositions)
        m_repositions = RollPercent(controller.GetRandomRepositionChance()) && controller.CanMove();
    Fight(m_repositions && nextId == skillId ? "RepositionForAttack" : "Attack", enemyId, nextId);
}

bool ControllerMonsterStateAttack::UseChainedSkill(const Monster& monster, unsigned enemyId, unsigned skillId) {
    ControllerMonster& controller = *GetController();
    const unsigned nextId = controller.GetChainNextSkill();
    const auto* next = ObjectManager::GetObject<Skill>(nextId);
    if (!next || skillId != controller.GetChainInitialSkill() || controller.IsUnavailable(nextId)) return false;
    switch (controller.GetChainBehavior()) {
        case ChainedSkillBehavior::UseOnLeader:
            UseSkillOnAlly(monster.GetLeader(), nextId);
            break;
        case ChainedSkillBehavior::UseOnSelf:
            UseSkillOnAlly(monster.GetObjectId(), nextId);
            break;
        case ChainedSkillBehavior::UseOnAllies:
            UseSkillOnAlly(controller.ChooseBestAllyToBuff(next->GetBuffSkillName()), nextId);
            break;
        case ChainedSkillBehavior::None:
            controller.SetDueSkill(nextId);
            Fight("Attack", enemyId, nextId);
            return true;
    }
    GoOn();
    return true;
}

// A barrier is attacked only while it blocks the path to the real enemy, or when a leader has ordered it.
bool ControllerMonsterStateAttack::HasBarrierOpened(unsigned enemyId) const {
    const auto* barrier = ObjectManager::GetObject<DynamicBarrier>(enemyId);
    const unsigned preyId = GetController()->GetEnemyIgnoringMostHated();
    const bool isOrdered = preyId == 0 && GetMonster() && GetMonster()->GetLeader() != 0;
    return barrier && !isOrdered && IsBarrierBlocking(preyId) != barrier;
}

// --- Events during the attack ----------------------------------------------------------------------------------------

// A new enemy waits until the current blow is finished. Two enemies that hit the monster in turn would otherwise keep
// it from ever striking back.
void ControllerMonsterStateAttack::EnemyFound(unsigned enemyId) {
    const Monster* monster = GetMonster();
    const bool breaksItsWay = ObjectManager::GetObject<DynamicBarrier>(GetCurrentEnemy()) && IsBarrierBlocking(enemyId);
    if (breaksItsWay) return;
    if (m_hasSwung && monster && monster->GetActionState() == ActionState::Attack) {
        m_nextEnemy = enemyId;
    } else {
        MonsterFightState::EnemyFound(enemyId);
    }
}

void ControllerMonsterStateAttack::Attacked(unsigned attackerId) {
    ControllerMonster& controller = *GetController();
    if (controller.GetFleeBehavior() == FleeBehavior::OnDamage && controller.CanFlee()) Fight("Flee", attackerId, 0);
}

void ControllerMonsterStateAttack::AllyAttacked(unsigned allyId, unsigned) {
    if (!HealAllyWhenAttacked(allyId)) PlayRampageSound();
}

void ControllerMonsterStateAttack::RequestMove(unsigned requesterId, const WorldVec3& place) {
    if (requesterId != GetCurrentEnemy()) DefaultRequestMoveResponse(requesterId, place);
}

// The monster's shot has hit an obstacle, so it may reposition.
void ControllerMonsterStateAttack::ProjectileCollisionCallback(const ProjectileInfo&, const CollisionData&) {
    m_repositions = RollPercent(GetController()->GetRepositionChance()) && GetController()->CanMove();
}

}  // namespace GAME
