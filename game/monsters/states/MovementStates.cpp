/*
 * Moves monsters that aren't fighting: a state chooses a point, checks that it can be reached,
 * starts a walk or run, and names its successor through SetState when the path ends or fails or a
 * timer runs out. Followers circulate between FollowLeader, DefendLeader, Wander and WanderPause.
 * Return is the common fallback when a leader or patrol route is lost, and it decides afresh where
 * the monster belongs. Timers are in milliseconds and count down in Update. SetState is the last
 * thing a path through a method does, so helpers that may call it return a bool telling their
 * callers to stop.
 */
#include "game/monsters/states/MovementStates.h"

#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/Random.h"
#include "engine/navigation/NavManager.h"
#include "engine/world/UniqueIdMap.h"
#include "engine/world/World.h"
#include "game/character/AnimationSet.h"
#include "game/foundation/Chance.h"
#include "game/inventory/SlotManager.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"
#include "game/world/places/PatrolPoint.h"

namespace GAME {

// --- Roam ------------------------------------------------------------------------------------------------------------

void ControllerMonsterStateRoam::Begin(Monster& monster) {
    if (!StartRoaming(monster)) SetState("Idle");
}

// Picks around the spawn point, not around where the monster stands, so that several legs in a row
// don't add up to a drift away from it.
bool ControllerMonsterStateRoam::StartRoaming(const Monster& monster) {
    WorldVec3 place;
    if (!PickMovePoint(place, monster, 2 * monster.GetRadius(), monster.GetSpawnPoint(),
                       GetController()->GetRoamDistance(), GetController()->GetMinRoamDistance())) {
        return false;
    }
    WalkTo(GetController()->GetClosestMovePoint(place), 0);
    return true;
}

// The roll comes first, so a new place is only sought in 20 of 100 arrivals; the other 80, and a
// roll that finds no place, end in Idle. If a place is always found, a roam averages 1 / (1 - 0.2)
// = 1.25 legs. A failed path comes here too and gets the same chance.
void ControllerMonsterStateRoam::EndOfPathReached() {
    constexpr unsigned kChanceToGoOn = 20;
    const Monster* monster = GetMonster();
    if (monster && !(RollPercent(kChanceToGoOn) && StartRoaming(*monster))) SetState("Idle");
}

// --- Wander ----------------------------------------------------------------------------------------------------------

void ControllerMonsterStateWander::Begin(Monster& monster) {
    const Entity* leader = FindLeader(monster.GetLeader(), "FollowLeader");
    if (!leader) return SetState("Return");
    WorldVec3 place;
    // The centre is the leader's present position, and the spacing is the sum of both radii, so
    // that the two bodies don't overlap.
    if (!PickMovePoint(place, monster, leader->GetRadius() + monster.GetRadius(), leader->GetCoords(),
                       GetController()->GetWanderDistance(), GetController()->GetMinWanderDistance())) {
        return SetState("Idle");
    }
    WalkTo(GetController()->GetClosestMovePoint(place), 0);
}

// Both Wander states call this on each update. A caller that gets true must do nothing more,
// because a second SetState would compete with the one made here.
bool ControllerMonsterStateWander::CheckLeaderAndWanderDistance(const Monster& monster) {
    const Entity* leader = FindLeader(monster.GetLeader(), "Wander");
    if (!leader) {
        SetState("Return");
        return true;
    }
    // The gap is measured between the edges of the bodies. With centres 10 apart and radii 1 and
    // 0.5 it is 8.5: a wander distance of 8 sends the monster to Return, one of 9 lets it stay.
    const float gap =
        World::GetDistance(monster.GetCoords(), leader->GetCoords()) - (leader->GetRadius() + monster.GetRadius());
    if (gap <= GetController()->GetWanderDistance()) return false;
    SetState("Return", ControllerAIStateData::ForAlly(leader->GetObjectId()));
    return true;
}

void ControllerMonsterStateWanderPause::Begin(Monster&) {
    Idle();
    // 3 to 9999 ms for a non-negative draw.
    m_pauseMs = GameRand() % 9997 + 3;
}

void ControllerMonsterStateWanderPause::Update(Monster& monster, int elapsedMs) {
    // The leader is checked before the timer, since that check may already have left this state.
    if (CheckLeaderAndWanderDistance(monster)) return;
    m_pauseMs -= elapsedMs;
    if (m_pauseMs < 0) SetState("Wander");
}

// --- Return ----------------------------------------------------------------------------------------------------------

void ControllerMonsterStateReturn::Begin(Monster& monster) {
    ControllerMonster& controller = *GetController();
    // The order of the checks below is their priority: a leader comes before the leash, the leash
    // before enemies, and enemies before going home.
    if (!controller.CanMove()) return SetState("Idle");
    // FollowLeader compares this ally with the monster's leader on each update, so the data has to
    // name the leader of this moment.
    if (const auto* leader = ObjectManager::GetObject<Entity>(monster.GetLeader()))
        return SetState("FollowLeader", ControllerAIStateData::ForAlly(leader->GetObjectId()));

    const WorldVec3 home = controller.GetHomePosition();
    // A monster off its leash forgets its enemies and runs home, even in the walking variant. This
    // must precede the enemy check, or the most hated enemy would draw it straight out again.
    if (controller.IsOffItsLeash()) {
        controller.ClearAnger();
        return Run(monster, home);
    }
    const unsigned enemyId = controller.GetMostHatedEnemy();
    if (controller.IsEnemyValid(enemyId)) return Pursue(enemyId);
    if (monster.AlreadyThere(home, kArrived)) return SetState("Idle");
    if (!monster.CanMoveTo(monster.GetSpawnPoint())) {
        gEngine->Log(kLogInvalid, "Monster %s can't return home.", monster.GetObjectName().c_str());
        // The monster adopts the place where it stands. Otherwise the next return would fail on
        // the same unreachable point.
        monster.SetSpawnPoint(monster.GetCoords());
        return EndOfPathReached();
    }
    if (ShouldWalk()) {
        WalkTo(monster.GetSpawnPoint(), 0);
    } else {
        Run(monster, monster.GetSpawnPoint());
    }
}

// --- Patrol ----------------------------------------------------------------------------------------------------------

void ControllerMonsterStatePatrol::Begin(Monster& monster) {
    ControllerMonster& controller = *GetController();
    // A rest left over from an earlier patrol would make Resume stand idle.
    m_pauseMs = 0;
    if (!controller.CanMove() || !monster.CanWalk()) return SetState("Idle");
    // The patrol starts at the closest point, wherever it was broken off before. A negative index
    // means that there is none.
    const int closest = GetClosest(controller.GetPatrolPoints());
    if (closest < 0) return SetState("Return");
    controller.SetCurrentPatrolPoint(static_cast<unsigned>(closest));
    if (!MoveToCurrentPatrolPoint()) return SetState("Return");
    // Followers are called only once the monster is really on its way.
    if (controller.GetLeaderBehavior() == LeaderBehavior::OnPatrol) CallForFollowers();
}

void ControllerMonsterStatePatrol::Resume(Monster&) {
    // A non-zero pause means that the monster was interrupted during a rest, which then goes on
    // with the time that was left. Zero means that it was under way, so the path has to be
    // requested again.
    if (m_pauseMs != 0) return Idle();
    if (!MoveToCurrentPatrolPoint()) SetState("Return");
}

void ControllerMonsterStatePatrol::Update(Monster& monster, int elapsedMs) {
    if (GoToLeader(monster) || m_pauseMs < 1) return;
    // A rest of 500 ms with updates of 200 ms goes 300, 100, -100 and ends in the third update.
    // The remainder is then set to 0 because Resume takes any other value for a rest.
    m_pauseMs -= elapsedMs;
    if (m_pauseMs >= 1) return;
    m_pauseMs = 0;
    MoveToNextPatrolPoint();
}

// A failed path is treated like an arrival, so one blocked point doesn't stop the patrol. A drawn
// rest of 0 ms counts as no rest.
void ControllerMonsterStatePatrol::EndOfPathReached() {
    const ControllerMonster& controller = *GetController();
    m_pauseMs = 0;
    if (RollPercent(controller.GetChanceToIdleOnPatrol())) {
        m_pauseMs = RandomInRange(controller.GetMinPatrolIdleTime(), controller.GetMaxPatrolIdleTime());
    }
    if (m_pauseMs != 0) {
        Idle();
    } else {
        MoveToNextPatrolPoint();
    }
}

// Anywhere within its radius.
static WorldVec3 PickPlaceAt(const PatrolPoint& point) {
    constexpr float kLeastRadius = 0.01f;
    WorldVec3 place = point.GetCoords();
    if (point.GetRadius() > kLeastRadius) NavManager::Get()->FindRandomPointInRadius(place, point.GetRadius(), place);
    return place;
}

// Tries each point once, beginning with the current one and wrapping around: with 4 points and
// current 2 the order is 2, 3, 0, 1. An index past the end, which is any index if the list is
// empty, gives false.
bool ControllerMonsterStatePatrol::MoveToCurrentPatrolPoint() {
    constexpr float kTooClose = 1;
    const std::vector<UniqueId>& points = GetController()->GetPatrolPoints();
    const unsigned current = GetController()->GetCurrentPatrolPoint();
    const Monster* monster = GetMonster();
    if (!monster || !monster->GetRegion() || current >= points.size()) return false;
    for (size_t i = 0; i < points.size(); ++i) {
        const UniqueId& id = points[(current + i) % points.size()];
        const auto* point = DynamicCast<PatrolPoint>(UniqueIdMap::Get()->GetEntity(id));
        if (!point || !point->GetRegion()) continue;
        // Skips the point where the monster already stands, as that path would end at once. A
        // patrol with a single point therefore ends in Return after the arrival there.
        if (World::GetDistance(monster->GetCoords(), point->GetCoords()) <= kTooClose) continue;
        const WorldVec3 place = PickPlaceAt(*point);
        // The test applies to the random place within the point's radius, so a point skipped now
        // may be accepted on a later lap.
        if (!monster->CanMoveTo(place)) continue;
        if (point->ShouldRunTo()) {
            Run(*monster, place);
        } else {
            WalkTo(place, 0);
        }
        return true;
    }
    return false;
}

void ControllerMonsterStatePatrol::MoveToNextPatrolPoint() {
    const size_t count = GetController()->GetPatrolPoints().size();
    // Guards the modulo against an empty list; the move below then fails and leads to Return.
    if (count > 0) {
        GetController()->SetCurrentPatrolPoint((GetController()->GetCurrentPatrolPoint() + 1) %
                                               static_cast<unsigned>(count));
    }
    if (!MoveToCurrentPatrolPoint()) SetState("Return");
}

// --- With a leader ---------------------------------------------------------------------------------------------------

void MonsterFollowState::AllyDied(unsigned allyId) {
    // Compared first, so that nothing the default response does to the state's data can affect the
    // result.
    const bool wasLeader = allyId == GetCurrentAlly();
    DefaultAllyDiedResponse(allyId);
    if (wasLeader) SetState("Return");
}

// A monster whose leader no longer exists goes home at once. One whose leader is dead waits, until its next update
// releases it.
bool MonsterFollowState::CanFollow(const Entity* leader) {
    // Only a Character can count as dead; a leader of another kind is followed as long as it
    // exists.
    const bool isDead = DynamicCast<Character>(leader) && !IsAlive(leader->GetObjectId());
    if (leader && !isDead) return true;
    SetState(leader ? "Idle" : "Return");
    return false;
}

bool MonsterFollowState::FindPlaceAtLeader(Monster& monster, WorldVec3& out) {
    constexpr float kNextToIt = 2;  // metres from a place that somebody else has taken
    const auto* leader = ObjectManager::GetObject<Character>(monster.GetLeader());
    if (!leader) return false;
    out = monster.GetMoveToPoint(leader->GetObjectId(), 0, leader->GetCoords());
    if (!out.GetRegion()) return false;
    // If somebody else stands in the slot, coming near it is enough, or the monster would keep
    // pushing towards a place it can't have. With a radius of 0.5 the tolerance grows from 0.5 to
    // 2.5.
    const float gap = leader->GetDefenseSlots().IsSomebodyStandingAt(out, monster) ? kNextToIt : 0;
    return !monster.AlreadyThere(out, monster.GetRadius() + gap) && monster.CanMoveTo(out);
}

void ControllerMonsterStateFollowLeader::Begin(Monster& monster) {
    if (!CanFollow(FindLeader(monster.GetLeader(), "FollowLeader"))) return;
    WorldVec3 place;
    // No place to go to usually means that the monster is close enough, so it counts as an arrival
    // and leads to DefendLeader, which clears the anger itself.
    if (!FindPlaceAtLeader(monster, place)) return EndOfPathReached();
    GetController()->ClearAnger();
    MoveTo(place, GetCurrentAlly(), 0, AnimationSet_Type::Run, monster.GetRunSpeed());
}

void ControllerMonsterStateFollowLeader::Update(Monster& monster, int) {
    const unsigned allyId = GetCurrentAlly();
    // Also catches a change of leader: Return reads the leader anew and starts FollowLeader with
    // the right ally.
    if (monster.GetLeader() != allyId || !IsAlive(allyId)) return SetState("Return");
    TeleportToFarLeader(monster);
}

// 300 to 699 ms. The test looks for a slot and a path, so it isn't made on every update.
int ControllerMonsterStateDefendLeader::GetNewTestDistanceInterval() { return GameRand() % 400 + 300; }

void ControllerMonsterStateDefendLeader::Begin(Monster&) {
    if (!CanFollow(FindLeader(GetCurrentAlly(), "DefendLeader"))) return;
    GetController()->ClearAnger();
    m_distanceMs = GetNewTestDistanceInterval();
    Idle();
    // 3000 to 9999 ms. Only Begin draws this, so a leader who keeps moving off, and thereby causes
    // a new FollowLeader and DefendLeader, postpones the stroll.
    m_wanderMs = GameRand() % 7000 + 3000;
}

void ControllerMonsterStateDefendLeader::Update(Monster& monster, int elapsedMs) {
    const unsigned leaderId = monster.GetLeader();
    const Entity* leader = FindLeader(leaderId, "DefendLeader");
    if (!leader) return SetState("Return");
    if (!IsAlive(leaderId) || !leader->IsInWorld()) return SetState("Idle");
    TeleportToFarLeader(monster);
    m_distanceMs -= elapsedMs;
    if (m_distanceMs < 0) {
        WorldVec3 place;
        // A place is found only if the leader has moved far enough for the slot to be out of
        // tolerance. If not, the monster stays and a new interval starts.
        if (FindPlaceAtLeader(monster, place))
            return SetState("FollowLeader", ControllerAIStateData::ForAlly(leaderId));
        m_distanceMs = GetNewTestDistanceInterval();
    }
    m_wanderMs -= elapsedMs;
    if (m_wanderMs < 0) SetState("Wander");
}

// The leader may have released the monster on the way.
void ControllerMonsterStateMove::EndOfPathReached() {
    const Monster* monster = GetMonster();
    SetState(monster && monster->GetLeader() == 0 ? "Return" : "Idle");
}

void ControllerMonsterStateMove::Begin(Monster& monster) {
    const WorldVec3& place = m_controller.GetMoveTerrainPoint();
    if (!monster.CanMoveTo(place)) return SetState("Idle");
    // The sound is played only for an order that can be carried out.
    monster.PlayNetSound(monster.GetPetAcknowledgeSound());
    Run(monster, place);
}

// --- Flee ------------------------------------------------------------------------------------------------------------

void ControllerMonsterStateFlee::Begin(Monster& monster) {
    GetController()->IncrementFleeCount();
    m_hasFled = m_isPlayingClip = false;
    // The sound chance is rolled only if the animation roll fails. With chances of 30 and 50, 30%
    // get the clip with its sound, 35% the sound alone and 35% neither. A monster that wins the
    // first roll but has no such clip flees at once and silently.
    if (RollPercent(monster.GetFleeAnimChance())) {
        m_isPlayingClip = monster.CanPlayAnimation(AnimationSet_Type::Flee);
        if (m_isPlayingClip) {
            Play(AnimationSet_Type::Flee);
            monster.PlayNetSound(monster.GetFleeSound());
        }
    } else if (RollPercent(monster.GetFleeSoundChance())) {
        monster.PlayNetSound(monster.GetFleeSound());
    }
    if (!m_isPlayingClip) DoFlee(monster);
}

void ControllerMonsterStateFlee::DoFlee(const Monster& monster) {
    WorldVec3 place;
    // Also tells End whether a flight took place. If none did, the anger and the spawn point stay
    // as they are.
    m_hasFled = PickFleePoint(monster, place) && !monster.AlreadyThere(place, kArrived) && monster.CanMoveTo(place);
    if (!m_hasFled) return SetState("Idle");
    // The time starts here and not in Begin, so the opening clip doesn't shorten the flight.
    m_fleeMs = GetController()->GetFleeTime();
    const bool hasClip = monster.CanPlayAnimation(AnimationSet_Type::Flee);
    MoveTo(place, 0, 0, hasClip ? AnimationSet_Type::Flee : AnimationSet_Type::Run, monster.GetRunSpeed());
}

bool ControllerMonsterStateFlee::PickFleePoint(const Monster& monster, WorldVec3& out) const {
    const auto* enemy = ObjectManager::GetObject<Character>(GetCurrentEnemy());
    if (!enemy) return false;
    const FleeTarget target = GetController()->GetFleeTarget();
    if (target == FleeTarget::TowardsHome) {
        out = GetController()->GetHomePosition();
        return true;
    }
    const Vec3 away = World::GetDirection(enemy->GetCoords(), monster.GetCoords());
    // If no ally is suitable, the monster flees straight from the enemy.
    if (target != FleeTarget::TowardsAllies || !FindPointBehindAlly(monster, away, out)) {
        out = PickPointAwayFrom(monster, *enemy);
    }
    return true;
}

bool ControllerMonsterStateFlee::FindPointBehindAlly(const Monster& monster, const Vec3& away, WorldVec3& out) const {
    constexpr float kTooClose = 3;
    const WorldVec3 home = GetController()->GetHomePosition();
    std::vector<Character*> friends;
    // The search is centred on home, not on the monster.
    GetController()->GetCharactersInSphere(friends, home.GetRegion(),
                                           {home.GetRegionPosition(), GetController()->GetRoamDistance()},
                                           /*foes=*/false, /*includePets=*/true);
    for (const Character* ally : friends) {
        const Vec3 way = ally->GetCoords() - monster.GetCoords();
        const float distance = way.Length();
        // A positive dot product means that the ally lies on the side away from the enemy. The
        // least distance also keeps the division by distance below from being one by zero.
        if (!DynamicCast<Monster>(ally) || way.Dot(away) <= 0 || distance <= kTooClose) continue;
        const float least = monster.GetRadius() + ally->GetRadius();
        // One to two times the sum of the radii. With radii 1 and 0.5 and an ally 10 away, the
        // target is 11.5 to 13 along the line through the ally.
        const float beyond = (1 + RandomFraction()) * least;
        out = monster.GetCoords();
        out.TranslateToFloor(way + way / distance * beyond);
        return true;
    }
    return false;
}

void ControllerMonsterStateFlee::Update(Monster&, int elapsedMs) {
    if (m_isPlayingClip) return;
    m_fleeMs -= elapsedMs;
    if (m_fleeMs < 0) SetState("Idle");
}

void ControllerMonsterStateFlee::ClipEnded(Monster& monster) {
    // Clearing the flag here makes only the opening clip start the flight; clips that end during
    // the run are ignored.
    if (std::exchange(m_isPlayingClip, false)) DoFlee(monster);
}

void ControllerMonsterStateFlee::End(Monster& monster) {
    ControllerMonster& controller = *GetController();
    controller.ResetFleeTimer();
    if (!m_hasFled) return;
    if (controller.GetClearAngerWhenFleeing()) controller.ClearAnger();
    if (controller.GetResetOriginAfterFleeing()) monster.SetSpawnPoint(monster.GetCoords());
}

}  // namespace GAME
