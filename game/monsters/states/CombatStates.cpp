/*
 * Moves a monster through a fight, from its first appearance and idling to pursuing an enemy,
 * getting round obstacles and waiting for room. The states pass control by name with SetState or
 * Fight, and Fight also hands on the enemy and the skill that the next state reads back with
 * GetCurrentEnemy and GetCurrentSkillID. Pursue is the hub: it ends in an attack when the enemy is
 * in reach, and otherwise falls back to NavigateObstacle, RepositionForAttack or WaitToAttack,
 * which lead back to it. After a call that has changed the state, a method should return at once,
 * which is why many helpers report this with true.
 */
#include "game/monsters/states/CombatStates.h"

#include <cmath>
#include <numbers>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/world/World.h"
#include "game/character/AnimationSet.h"
#include "game/foundation/Chance.h"
#include "game/inventory/SlotManager.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"
#include "game/network/commands/CharacterCommands.h"
#include "game/skills/Skill.h"
#include "game/world/DynamicBarrier.h"

namespace GAME {

// --- Startup ---------------------------------------------------------------------------------------------------------

void ControllerMonsterStateStartup::Begin(Monster& monster) {
    if (GetController()->CanPlayStartupAnim() && monster.CanPlayAnimation(AnimationSet_Type::Spawn)) {
        // If Begin runs again while the monster is appearing, the exchange yields true and the
        // animation isn't started a second time. In both cases ClipEnded finishes the startup.
        if (!std::exchange(m_isAppearing, true)) Play(AnimationSet_Type::Spawn);
        return;
    }
    SetState(HasStrayed(monster) ? "Return" : "Idle");
    UseInitialSkillIfSet();
}

void ControllerMonsterStateStartup::ClipEnded(Monster&) {
    SetState("Idle");
    // Without a spawn animation, Begin has already used the initial skill, so the flag prevents a
    // second use.
    if (m_isAppearing) UseInitialSkillIfSet();
}

void ControllerMonsterStateStartup::End(Monster& monster) {
    // Applies to every way out of the startup: a monster that is still invisible at this point is
    // shown by command.
    if (!monster.IsVisible()) SendCommand<ShowCharacterConfigCmd>(monster.GetObjectId(), true);
}

void ControllerMonsterStateStartup::UseInitialSkillIfSet() {
    const unsigned skillId = GetController()->GetInitialSkillId();
    if (skillId != 0) UseSkillOnAlly(m_controller.GetParentId(), skillId);
}

// --- Idle ------------------------------------------------------------------------------------------------------------

void ControllerMonsterStateIdle::Begin(Monster& monster) {
    // Remembered so that Update can tell a monster that has lost its leader, which returns, from
    // one that never had any.
    m_hadLeader = monster.GetLeader() != 0;
    if (GoToLeader(monster)) return;
    ControllerMonster& controller = *GetController();
    controller.SetDueSkill(0);
    // The leash counts only for a monster that has no leader, can move and isn't in the area where
    // it strolls.
    const bool isAtLarge = monster.GetLeader() == 0 && controller.CanMove() && !IsWhereItStrolls(monster);
    if (isAtLarge && controller.IsOffItsLeash()) return SetState("Return");
    Idle();
    m_roamMs = 0;
    // With patrol points the time stays 0, so the first update with any elapsed time sends the
    // monster on patrol.
    if (!controller.GetPatrolPoints().empty()) return;
    const auto least = static_cast<float>(controller.GetMinTimeBeforeRoam());
    const auto most = static_cast<float>(controller.GetMaxTimeBeforeRoam());
    // Picks a time between the two limits: with 2000 and 6000 ms, a fraction of 0.25 gives 2000 +
    // 0.25 * 4000 = 3000 ms.
    m_roamMs = BoundMs(least + RandomFraction() * (most - least));
}

void ControllerMonsterStateIdle::Update(Monster& monster, int elapsedMs) {
    if (GetController()->CanMove() && GoToLeader(monster)) return;  // the monster has got a leader
    if (m_hadLeader && monster.GetLeader() == 0) return SetState("Return");
    StartedRoaming(elapsedMs);
}

// Returns true once the time has run out and another state was requested. The time runs only while
// the monster may roam and can move, so a monster that is held in place doesn't use it up.
bool ControllerMonsterStateIdle::StartedRoaming(int elapsedMs) {
    constexpr int kRetryMs = 1000;
    ControllerMonster& controller = *GetController();
    const Monster* monster = GetMonster();
    if (!monster || controller.GetRoamBehavior() != RoamBehavior::Roam || !controller.CanMove()) return false;
    m_roamMs -= elapsedMs;
    if (m_roamMs >= 0) return false;
    if (monster->GetLeader() != 0) {
        SetState("Wander");
    } else {
        SetState(controller.GetPatrolPoints().empty() ? "Roam" : "Patrol");
    }
    // A monster that finds nowhere to roam to would otherwise try again in every frame.
    if (m_roamMs <= 0) m_roamMs = kRetryMs;
    return true;
}

// --- In a fight ------------------------------------------------------------------------------------------------------

void MonsterFightState::EnemyFound(unsigned enemyId) {
    // Finding the same enemy again must not restart the pursuit or the attack that is under way.
    if (enemyId == GetCurrentEnemy()) return;
    const unsigned skillId = GetController()->ChooseBestSkill(enemyId, false);
    if (!AttackIfClose(enemyId, skillId)) Fight("Pursue", enemyId, skillId);
}

void MonsterFightState::RequestAttack(unsigned requesterId, unsigned targetId) {
    if (requesterId != GetCurrentEnemy()) DefaultRequestAttackResponse(requesterId, targetId);
}

// True means that the monster has already gone over to the attack state, so the caller must not
// request another one. False leaves the state as it was.
bool MonsterFightState::AttackIfClose(unsigned enemyId, unsigned skillId) {
    if (!CloseEnoughToUseSkill(enemyId, skillId)) return false;
    Fight("Attack", enemyId, skillId);
    return true;
}

// Also false if the monster or the enemy no longer exists, so false alone doesn't prove that there
// is an enemy in sight.
bool MonsterFightState::IsEnemyHidden() const {
    const Monster* monster = GetMonster();
    const auto* enemy = ObjectManager::GetObject<Entity>(GetCurrentEnemy());
    return monster && enemy && IsSightBlocked(*monster, enemy->GetObjectId(), enemy->GetCoords());
}

// --- Pursue ----------------------------------------------------------------------------------------------------------

namespace {

constexpr int kSkillCheckMs = 200;

// Where a monster has to stand to use a skill on an enemy. The result has no region if there is no room.
WorldVec3 GetAttackPoint(Monster& monster, unsigned enemyId, unsigned skillId) {
    const auto* enemy = ObjectManager::GetObject<Entity>(enemyId);
    return enemy ? monster.GetMoveToPoint(enemyId, skillId, enemy->GetCoords()) : WorldVec3();
}

}  // namespace

void ControllerMonsterStatePursue::Begin(Monster& monster) {
    const unsigned enemyId = GetCurrentEnemy(), skillId = GetCurrentSkillID();
    // A missing skill alone doesn't stop the pursuit. It does so only when skills are disabled as
    // well.
    const bool isDisarmed = skillId == 0 && !GetController()->AreSkillsEnabled();
    if (isDisarmed || !GetController()->CanMove()) return SetState("Idle");
    if (!GetController()->IsEnemyValid(enemyId)) return SetState("Return");
    const WorldVec3 place = GetAttackPoint(monster, enemyId, skillId);
    // Room is checked before reach, so a monster without a place goes to GoWithoutRoom even if it
    // stands near enough to strike.
    if (!place.GetRegion()) return GoWithoutRoom();
    if (AttackIfClose(enemyId, skillId)) return;
    // Moving wouldn't bring this monster any closer, so it gives up instead of starting a path to
    // where it already stands.
    if (monster.AlreadyThere(place, kArrived)) {
        gEngine->Log(kLogInvalid, "ControllerMonsterStatePursue: At attack point but not close enough to use skill!");
        return SetState("Idle");
    }
    if (!monster.CanMoveTo(place)) return Fight("NavigateObstacle", enemyId, skillId);
    Approach(monster, place);
    m_pursuitMs = GetController()->GetPursuitTime();
    m_skillMs = kSkillCheckMs;
}

// Without room or a path for a special attack, the monster uses its normal one, if that needs no place beside the
// enemy.
void ControllerMonsterStatePursue::GoWithoutRoom() {
    const unsigned enemyId = GetCurrentEnemy(), skillId = GetCurrentSkillID();
    const unsigned normalId = GetController()->GetNormalSkillId();
    // The default skill stands in when the monster has no normal one.
    const unsigned usualId = normalId != 0 ? normalId : GetController()->GetDefaultSkillId();
    const auto* usual = ObjectManager::GetObject<Skill>(usualId);
    const bool needsNoPlace = usual && !usual->NeedsAttackSlot() && !ControllerMonster::IsUnavailable(usualId);
    if (needsNoPlace && AttackIfClose(enemyId, usualId)) return;
    // Only a different skill may restart the pursuit. With the same one, Begin would find no room
    // again and come straight back here, without end.
    if (needsNoPlace && usualId != skillId) return Fight("Pursue", enemyId, usualId);
    Fight("WaitToAttack", enemyId, skillId);
}

// The time left isn't renewed: with a full pursuit time after each emote and buff, a pursuit would never end.
void ControllerMonsterStatePursue::Resume(Monster& monster) {
    const int timeLeft = m_pursuitMs;
    Begin(monster);
    m_pursuitMs = timeLeft;
}

// Within its walk distance the monster walks instead of running.
void ControllerMonsterStatePursue::Approach(const Monster& monster, const WorldVec3& place) {
    const float walkDistance = monster.GetWalkDistance();
    // Kept for TakeAnotherPlace, which later asks whether somebody else is standing there.
    m_goal = place;
    // A walk distance of 0 turns walking off. With 4, a place 3 metres away is walked to and one 5
    // metres away is run to.
    m_isWalking = walkDistance > 0 && World::GetDistance(monster.GetCoords(), place) <= walkDistance;
    MoveTo(place, GetCurrentEnemy(), GetCurrentSkillID(),
           m_isWalking ? monster.GetWalkAnimationType() : AnimationSet_Type::Run,
           monster.GetRunSpeed() * (m_isWalking ? monster.GetWalkSpeed() : 1));
}

void ControllerMonsterStatePursue::Update(Monster& monster, int elapsedMs) {
    const unsigned enemyId = GetCurrentEnemy(), skillId = GetCurrentSkillID();
    // Cleared in each update, so PathFailed counts only the failures that follow one another
    // without an update in between.
    m_numPathFailures = 0;
    // A pursuit time of 0 means no limit: the countdown on the right is then not even evaluated.
    if (GetController()->GetPursuitTime() != 0 && (m_pursuitMs -= elapsedMs) < 0) return SetState("Return");
    if (!GetController()->IsEnemyValid(enemyId)) return SetState("Return");
    // The first three calls return true when they have changed the state, and the order lets the
    // skill be changed before the old one is used. A monster that already runs needs nothing more.
    if (ChooseAnotherSkill(monster, elapsedMs) || TurnToBarrier() || AttackIfClose(enemyId, skillId) || !m_isWalking)
        return;

    const WorldVec3 destination = monster.GetPathTarget();
    if (!destination.GetRegion()) return;
    // The path's target may have moved on with the enemy. With a walk distance of 4 the monster
    // keeps walking while the target is 3.5 metres away, and starts to run at 4.2. It doesn't go
    // back to walking until the next Approach.
    if (World::GetDistance(monster.GetCoords(), destination) <= monster.GetWalkDistance()) return;
    m_isWalking = false;
    MoveTo(destination, enemyId, skillId, AnimationSet_Type::Run, 1);
}

// Changing the skill restarts the pursuit, and with it the wait for room. So a monster that is held up by others, who
// may push it to and fro, changes only to a skill that reaches the enemy from where it stands.
bool ControllerMonsterStatePursue::ChooseAnotherSkill(const Monster& monster, int elapsedMs) {
    constexpr float kHeldUp = 0.1f;  // metres closer between two checks
    m_skillMs -= elapsedMs;
    if (m_skillMs >= 0) return false;
    m_skillMs = kSkillCheckMs;
    // Stored at each check, even if the skill then stays the same, so the progress is measured
    // from one check to the next.
    const WorldVec3 lastPlace = std::exchange(m_placeAtCheck, monster.GetCoords());
    const unsigned enemyId = GetCurrentEnemy(), skillId = GetCurrentSkillID();
    const auto* enemy = ObjectManager::GetObject<Entity>(enemyId);
    const auto* skill = ObjectManager::GetObject<Skill>(skillId);
    if (!enemy || !skill || !skill->ShouldMonsterSkillBeInterruptedWhilePursuing()) return false;
    const auto getWay = [&](const WorldVec3& from) { return World::GetDistance(from, enemy->GetCoords()); };
    // Both distances are taken to where the enemy is now, so its own movement doesn't count as
    // progress. From 6.00 to 5.95 metres the gain is 0.05, less than 0.1, and the monster is held
    // up. At the first check there is no earlier place, and it isn't.
    const bool isHeldUp = lastPlace.GetRegion() && getWay(lastPlace) - getWay(monster.GetCoords()) < kHeldUp;
    const unsigned bestId = GetController()->ChooseBestSkill(enemyId, false);
    if (bestId == skillId || (isHeldUp && !CloseEnoughToUseSkill(enemyId, bestId))) return false;
    // As in Resume, the time left is carried over the restart. Otherwise a monster that keeps
    // changing its skill could pursue for ever.
    const int timeLeft = m_pursuitMs;
    Fight("Pursue", enemyId, bestId);
    m_pursuitMs = timeLeft;
    return true;
}

// An enemy that was chosen for the monster remains its target, and is attacked once the way is free.
bool ControllerMonsterStatePursue::TurnToBarrier() {
    const unsigned enemyId = GetCurrentEnemy();
    const DynamicBarrier* barrier = IsBarrierBlocking(enemyId);
    if (!barrier) return false;
    // The attack state takes this hatred back with SetMostHatedEnemy(0) once the barrier no longer
    // blocks the way to the enemy behind it.
    if (!GetController()->IsChosenEnemy(enemyId)) GetController()->SetMostHatedEnemy(barrier->GetObjectId());
    Pursue(barrier->GetObjectId());
    return true;
}

void ControllerMonsterStatePursue::AllyAttacked(unsigned allyId, unsigned attackerId) {
    const Monster* monster = GetMonster();
    // During a pursuit, only a monster with a leader reacts to an attack on an ally. Others keep
    // to their enemy.
    if (monster && monster->GetLeader() != 0) DefaultAllyAttackedResponse(allyId, attackerId);
}

// Somebody may have stopped in its place since it began to run, such as the master of a pet. False: there is no other.
bool ControllerMonsterStatePursue::TakeAnotherPlace() {
    Monster* monster = GetMonster();
    const auto* enemy = ObjectManager::GetObject<Character>(GetCurrentEnemy());
    if (!monster || !enemy || !enemy->GetAttackSlots().IsSomebodyStandingAt(m_goal, *monster)) return false;
    const WorldVec3 place = GetAttackPoint(*monster, enemy->GetObjectId(), GetCurrentSkillID());
    // A place where the monster already stands is no alternative, since it has just failed to
    // attack from there.
    if (!place.GetRegion() || monster->AlreadyThere(place, kArrived)) return false;
    // The new place has to be free too, or the monster would run from one occupied place to the
    // next.
    if (enemy->GetAttackSlots().IsSomebodyStandingAt(place, *monster)) return false;
    Approach(*monster, place);
    return true;
}

void ControllerMonsterStatePursue::LeavePlaceAtEnemy() {
    auto* enemy = ObjectManager::GetObject<Character>(GetCurrentEnemy());
    if (enemy) enemy->ReleaseAttackSlot(m_controller.GetParentId());
}

void ControllerMonsterStatePursue::EndOfPathReached() {
    const unsigned enemyId = GetCurrentEnemy(), skillId = GetCurrentSkillID();
    if (AttackIfClose(enemyId, skillId)) return;
    // Other places around an enemy exist only for characters. For anything else that can't be
    // reached from here, the monster goes back.
    if (!ObjectManager::GetObject<Character>(enemyId)) return SetState("Return");
    if (TakeAnotherPlace()) return;
    // The slot is given back before the monster moves off, so that it doesn't keep a place that
    // others could use.
    LeavePlaceAtEnemy();
    Fight("RepositionForAttack", enemyId, skillId);
}

void ControllerMonsterStatePursue::PathFailed() {
    constexpr int kMaxFailures = 5;
    // Failures one to four may each try another place, and the fifth ends the pursuit. If there is
    // no other place, the monster repositions even after the first failure.
    if (++m_numPathFailures < kMaxFailures && TakeAnotherPlace()) return;
    LeavePlaceAtEnemy();
    if (m_numPathFailures >= kMaxFailures) return SetState("Return");
    Fight("RepositionForAttack", GetCurrentEnemy(), GetCurrentSkillID());
}

void ControllerMonsterStatePursue::LostSlot() {
    const unsigned enemyId = GetCurrentEnemy();
    Monster* monster = GetMonster();
    if (!monster) return;
    const bool hasEnemy = ObjectManager::GetObject<Character>(enemyId) != nullptr;
    const WorldVec3 place = hasEnemy ? GetAttackPoint(*monster, enemyId, GetCurrentSkillID()) : WorldVec3();
    // While a place can still be found, the pursuit simply goes on. Otherwise the monster waits
    // with skill 0, which does no harm to the wait, because LookForRoom chooses a skill anew.
    if (!GetController()->GetClosestMovePoint(place).GetRegion()) Fight("WaitToAttack", enemyId, 0);
}

// --- NavigateObstacle ------------------------------------------------------------------------------------------------

void ControllerMonsterStateNavigateObstacle::Begin(Monster& monster) {
    constexpr int kNumSides = 7;
    const unsigned enemyId = GetCurrentEnemy();
    const Entity* enemy = ValidateObjectId(enemyId, "NavigateObstacle");
    // Only characters are asked whether they live, so a barrier passes this test.
    if (!enemy || (DynamicCast<Character>(enemy) && !IsAlive(enemyId))) return SetState("Return");
    const WorldVec3 place = GetAttackPoint(monster, enemyId, GetCurrentSkillID());
    if (!place.GetRegion()) return SetState("Idle");
    if (!monster.AlreadyThere(place, kArrived) && monster.CanMoveTo(place)) {
        return MoveTo(place, 0, 0, AnimationSet_Type::Run, 1);
    }
    // The points lie on a ring around the attack point, seven of them about 51 degrees apart. For
    // a monster of radius 0.5 the ring has radius 1.5, and the first two offsets are (1.5, 0, 0)
    // and about (0.94, 0, 1.17). The first reachable point is taken, not the nearest.
    const float radius = monster.GetRadius() + 1;
    for (int i = 0; i < kNumSides; ++i) {
        const float angle = static_cast<float>(i) * 2 * std::numbers::pi_v<float> / kNumSides;
        WorldVec3 side = place;
        side.Translate({radius * std::cos(angle), 0, radius * std::sin(angle)});
        if (monster.CanMoveTo(side, 1)) return MoveTo(side, 0, 0, AnimationSet_Type::Run, 1);
    }
    GetController()->ClearAnger();
    SetState("Idle");
}

void ControllerMonsterStateNavigateObstacle::Update(Monster&, int) {
    const unsigned enemyId = GetCurrentEnemy(), skillId = GetCurrentSkillID();
    // Each update leaves this state, either for the attack or for a new pursuit, which checks the
    // path to the enemy afresh.
    if (!AttackIfClose(enemyId, skillId)) Fight("Pursue", enemyId, skillId);
}

// --- RepositionForAttack ---------------------------------------------------------------------------------------------

// Monsters that wait for room scatter. One whose enemy is beyond its view distance goes half the way towards it, or
// home if the enemy is far away and forgotten. One that has to see its enemy runs to it until it does.
void ControllerMonsterStateRepositionForAttack::Begin(Monster& monster) {
    constexpr float kLeast = 3, kMost = 5;  // metres
    constexpr float kFar = 2;               // view distances
    GetController()->SetDueSkill(0);
    const unsigned enemyId = GetCurrentEnemy();
    const auto* enemy = ObjectManager::GetObject<Entity>(enemyId);
    const Vec3 way = enemy ? enemy->GetCoords() - monster.GetCoords() : Vec3();
    // An enemy that was chosen for the monster is never forgotten, even without any anger towards
    // it.
    const bool isForgotten =
        GetController()->GetAngerManager().GetAnger(enemyId) <= 0 && !GetController()->IsChosenEnemy(enemyId);
    // With a view distance of 15 metres, a forgotten enemy is given up beyond 30. A missing enemy
    // has a way of length 0 and doesn't lead to a return here.
    if (isForgotten && way.Length() > kFar * GetViewDistance()) return SetState("Return");
    WorldVec3 place;
    if (!PickMovePoint(place, monster, kLeast, monster.GetCoords(), kMost, kLeast)) return SetState("Return");
    // A hidden enemy is approached along the whole way, one out of view along half of it: at 20
    // metres with a view distance of 15, the goal is 10 metres ahead. If there is no floor or path
    // to that point, the place picked above remains.
    if (const bool isHidden = IsEnemyHidden(); isHidden || way.Length() > GetViewDistance()) {
        WorldVec3 nearer = monster.GetCoords();
        if (nearer.TranslateToFloor(way * (isHidden ? 1 : 0.5f)) && monster.CanMoveTo(nearer)) place = nearer;
    }
    MoveTo(GetController()->GetClosestMovePoint(place), 0, 0, AnimationSet_Type::Run, 1);
}

void ControllerMonsterStateRepositionForAttack::Update(Monster& monster, int) {
    if (!GetController()->IsEnemyValid(GetCurrentEnemy())) return SetState("Return");
    // A monster that has stopped for whatever reason is treated as having arrived, or it would
    // stay in this state without moving.
    if (!monster.IsMoving()) return EndOfPathReached();
    TryToAttack();
}

// After a team's super attack the monster has no current skill until it pursues again.
bool ControllerMonsterStateRepositionForAttack::TryToAttack() {
    return GetCurrentSkillID() != 0 && !IsEnemyHidden() && AttackIfClose(GetCurrentEnemy(), GetCurrentSkillID());
}

void ControllerMonsterStateRepositionForAttack::EndOfPathReached() {
    if (!TryToAttack()) Pursue(GetCurrentEnemy());
}

// --- WaitToAttack ----------------------------------------------------------------------------------------------------

namespace {

// Looks for room about three times a second, not in every frame.
constexpr int kLookForRoomMs = 333;
constexpr int kLoiterMs = 1000;

}  // namespace

void ControllerMonsterStateWaitToAttack::Begin(Monster& monster) {
    GetController()->SetDueSkill(0);
    // A centre without a region tells StartRoaming to choose a new circle for this wait.
    m_loiterCentre = {};
    m_loiterRadius = 0;
    // Still positive when EmoteOrRoam runs below, so the wait begins with standing idle and not
    // with a walk.
    m_loiterMs = kLoiterMs;
    m_waitingMs = 0;
    m_lookMs = kLookForRoomMs;
    if (!EmoteOrRoam(monster)) SetState("Idle");
}

// Returns false only if a walk was due and no place was found. The callers then go to Idle.
bool ControllerMonsterStateWaitToAttack::EmoteOrRoam(const Monster& monster) {
    if (m_waitingMs <= 0) m_waitingMs = monster.GetWaitingAnimDelay();
    if (m_loiterMs > 0) {
        Idle();
        return true;
    }
    m_loiterMs = kLoiterMs;
    return StartRoaming(monster);
}

bool ControllerMonsterStateWaitToAttack::StartRoaming(const Monster& monster) {
    constexpr int kMaxTries = 3;
    const auto* enemy = ObjectManager::GetObject<Character>(GetCurrentEnemy());
    if (!enemy) return false;
    // Chosen once per wait, so later walks keep to the same circle instead of drifting with the
    // monster.
    if (!m_loiterCentre.GetRegion()) ChooseLoiterCircle(monster, *enemy);
    for (int i = 0; i < kMaxTries; ++i) {
        WorldVec3 place;
        if (!PickMovePoint(place, monster, m_loiterRadius, m_loiterCentre, m_loiterRadius, 0)) continue;
        WalkTo(place, 0);
        return true;
    }
    return false;
}

// A monster that stands too close goes around the enemy to the other side.
void ControllerMonsterStateWaitToAttack::ChooseLoiterCircle(const Monster& monster, const Entity& enemy) {
    constexpr float kClose = 4;
    const Vec3 way = enemy.GetCoords() - monster.GetCoords();
    const float distance = way.Length();
    // With the enemy 10 metres away, the monster loiters within 5 metres of where it stands. At 3
    // metres the radius is 4 * 0.5 = 2, and the centre lies 3 metres behind the enemy, 6 from the
    // monster.
    m_loiterRadius = (distance < kClose ? kClose : distance) * 0.5f;
    m_loiterCentre = monster.GetCoords();
    if (distance >= kClose) return;
    m_loiterCentre = enemy.GetCoords();
    m_loiterCentre.Translate(way);
}

void ControllerMonsterStateWaitToAttack::Update(Monster& monster, int elapsedMs) {
    m_lookMs -= elapsedMs;
    // A successful look has already changed the state, so the timers of this wait no longer
    // matter.
    if (m_lookMs < 0 && LookForRoom(monster)) return;
    if (m_waitingMs > 0) m_waitingMs -= elapsedMs;
    if (m_loiterMs > 0) m_loiterMs -= elapsedMs;
}

bool ControllerMonsterStateWaitToAttack::LookForRoom(Monster& monster) {
    constexpr unsigned kRepositionChance = 50;
    m_lookMs = kLookForRoomMs;
    if (TeleportToFarLeader(monster)) return true;
    const unsigned enemyId = GetCurrentEnemy();
    ControllerMonster& controller = *GetController();
    if (!controller.IsEnemyValid(enemyId)) {
        SetState("Return");
        // True although no room was found, because the state has changed and Update has to stop.
        return true;
    }
    const unsigned skillId = controller.ChooseBestSkill(enemyId, false);
    const WorldVec3 place = controller.GetClosestMovePoint(GetAttackPoint(monster, enemyId, skillId));
    // Without room, half of the looks on average leave the monster waiting. At one look every 333
    // ms it thus repositions after about two thirds of a second on average, and waiting monsters
    // don't all set off at once.
    if (!place.GetRegion() && !RollPercent(kRepositionChance)) return false;
    Fight(place.GetRegion() ? "Pursue" : "RepositionForAttack", enemyId, skillId);
    return true;
}

void ControllerMonsterStateWaitToAttack::EndOfPathReached() {
    const Monster* monster = GetMonster();
    if (monster && !EmoteOrRoam(*monster)) SetState("Idle");
}

void ControllerMonsterStateWaitToAttack::ClipEnded(Monster& monster) {
    if (m_waitingMs <= 0 || !monster.CanPlayAnimation(AnimationSet_Type::Waiting)) return;
    if (!StartRoaming(monster)) SetState("Idle");
}

void ControllerMonsterStateWaitToAttack::RequestAttack(unsigned requesterId, unsigned targetId) {
    // Here the target is compared, not the requester: being asked to attack the enemy it already
    // waits for changes nothing.
    if (targetId != GetCurrentEnemy()) DefaultRequestAttackResponse(requesterId, targetId);
}

}  // namespace GAME
