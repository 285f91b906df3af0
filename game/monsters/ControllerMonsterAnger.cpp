// How a monster sees enemies, gathers anger and picks its target.
#include <cmath>

#include "engine/core/Random.h"
#include "engine/navigation/NavManager.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionManager.h"
#include "game/foundation/Chance.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"
#include "game/player/Player.h"
#include "game/skills/projectiles/ProjectileBase.h"
#include "game/world/FixedItem.h"
#include "game/world/scenery/Destructible.h"

namespace GAME {

namespace {

// Whether the height difference is too large for one to see the other. A limit of 0 means no limit.
bool IsOutOfHeight(const Entity& a, const Entity& b, float limit) {
    // The test is on height alone and works in both directions. With a limit of 5, heights of 12
    // and 6 differ by 6 and fail, while a difference of exactly 5 still passes.
    return limit != 0 && std::abs((a.GetCoords() - b.GetCoords()).y) > limit;
}

}  // namespace

// The centre is a position within the monster's region, so the sphere must be used together with
// that same region. The callers here pass monster->GetRegion() beside it.
Sphere ControllerMonster::GetSight(float radius) const {
    const Monster* monster = GetMonster();
    return {monster ? monster->GetCoords().GetRegionPosition() : Vec3(), radius};
}

// Results are appended to out, which isn't cleared first. Foes and friends take different searches
// but share the checks in the loop: alive, within the height limit, right faction, and pet or not.
void ControllerMonster::GetCharactersInSphere(std::vector<Character*>& out, Region* region, const Sphere& sphere,
                                              bool foes, bool includePets) const {
    const Monster* monster = GetMonster();
    if (!monster || !region) return;
    // The one buffer serves all controllers. Nothing called while the loop below runs may come
    // back into this function, because the clear would empty the list being walked.
    static std::vector<Entity*> s_nearby;  // reused: every monster searches five times a second
    s_nearby.clear();
    if (foes) {
        FactionManager::GetPossibleFoes(s_nearby, *monster, region, sphere);
        Character::PrefetchForAnger(s_nearby);
    } else {
        GetEntitiesInSphere(s_nearby, region, sphere);
    }
    const FactionManager& factions = *gGameEngine->GetFactionManager();
    out.reserve(out.size() + s_nearby.size());
    for (Entity* entity : s_nearby) {
        // The monster itself is left out here, so the ally searches for buffs and healing can't
        // return it as its own friend.
        auto* other = entity == monster ? nullptr : DynamicCast<Character>(entity);
        if (!other || !other->IsAlive() || IsOutOfHeight(*monster, *other, m_behavior->maxYViewDistance)) continue;
        if (!(foes ? factions.IsFoe(monster, other, false) : factions.IsFriend(monster, other))) continue;
        // A character with a leader counts as a pet. Quest pets are kept even when pets are left
        // out.
        if (includePets || other->GetLeader() == 0 || other->IsQuestPet()) out.push_back(other);
    }
}

void ControllerMonster::GetFoesInSphere(std::vector<Character*>& out, Region* region, const Sphere& sphere,
                                        bool ignorePets) const {
    GetCharactersInSphere(out, region, sphere, true, !ignorePets);
}
void ControllerMonster::GetFriendsInSphere(std::vector<Character*>& out, Region* region, const Sphere& sphere,
                                           bool ignorePets) const {
    GetCharactersInSphere(out, region, sphere, false, !ignorePets);
}

// The distance is measured from the monster's home and not from where it stands. With a maximum of
// 30, a character 29 from home is in range and one at exactly 30 isn't, however near the monster
// is. A maximum of 0 returns true before the id is looked up, so even an id without an object
// passes.
bool ControllerMonster::InPursuitRange(unsigned characterId) const {
    if (m_behavior->maxPursuitDistance == 0) return true;
    const auto* character = ObjectManager::GetObject<Character>(characterId);
    const Monster* monster = GetMonster();
    if (!character || !monster || IsOutOfHeight(*monster, *character, m_behavior->maxYViewDistance)) return false;
    return World::GetDistance(GetHomePosition(), character->GetCoords()) < m_behavior->maxPursuitDistance;
}

// A destructible only has to be in the world and unbroken; faction and pursuit range don't matter
// for it. A character must also be alive, a foe and in pursuit range. Other kinds of entity are
// refused.
bool ControllerMonster::IsEnemyValid(unsigned enemyId) const {
    const auto* entity = ObjectManager::GetObject<Entity>(enemyId);
    if (!entity || !entity->IsInWorld()) return false;
    if (const auto* destructible = DynamicCast<Destructible>(entity)) return !destructible->IsBroken();
    const auto* character = DynamicCast<Character>(entity);
    return character && character->IsAlive() &&
           gGameEngine->GetFactionManager()->IsFoe(GetMonster(), character, false) && InPursuitRange(enemyId);
}

// --- Anger -----------------------------------------------------------------------------------------------------------

// Searches once, and adds the anger for all search intervals that have passed.
void ControllerMonster::AngerUpdate(int elapsedMs) {
    m_angerSightMs -= static_cast<float>(elapsedMs);
    const Monster* monster = GetMonster();
    // Without a monster the timer keeps running below zero, so the first search that does take
    // place also covers that time.
    if (m_angerSightMs >= 0 || !monster) return;

    m_anger.PrefetchEnemies();
    std::vector<Character*> seen;
    GetFoesInSphere(seen, monster->GetRegion(), GetSight(GetViewDistance()), m_ignoresPets);
    // The timer is negative here, so there is at least one step. For example, with a kSearchMs of
    // 200 and a timer at -450, 1 + 2.25 is cut to 3 steps, and adding 600 leaves 150 until the
    // next search.
    const int numSteps = static_cast<int>(1 - m_angerSightMs / kSearchMs);
    m_angerSightMs += static_cast<float>(numSteps * kSearchMs);
    for (const Character* enemy : seen) {
        if (!enemy->CausesAnger()) continue;
        float way = 0;
        // An enemy in plain sight is skipped if the way to it is too long. The path is searched
        // only when a pathing distance is set, and an enemy to which no path is found isn't
        // skipped.
        if (GetPathingViewDistance() > 0 &&
            NavManager::Get()->FindPath(monster->GetCoords(), enemy->GetCoords(), &way) &&
            way > GetPathingViewDistance()) {
            continue;
        }
        const float anger = ProcessAngerTarget(*enemy, kSearchMs);
        m_anger.AddAnger(enemy->GetObjectId(), anger * static_cast<float>(numSteps), true);
    }
    // This comes after the new anger is added and covers the same span of time, so forgiving keeps
    // pace with the anger however long the frame was.
    m_anger.Update(numSteps * kSearchMs, m_behavior->forgiveRate, m_ignoresPets, m_behavior->ignoreSleepingEnemies);
}

// Rates are per second: 200 ms at a rate of 5 gives 1. Inside the inner distance the rate is
// fixed. Beyond it the rate falls slightly with distance: with a view distance of 20, an enemy at
// 10 counts 1 - 0.5 * 0.1 = 0.95 of sightAngerRate, and one at the edge 0.9. An enemy outside the
// pursuit range gives 0.
float ControllerMonster::ProcessAngerTarget(const Character& enemy, int ms) {
    const Monster* monster = GetMonster();
    if (!monster || !InPursuitRange(enemy.GetObjectId())) return 0;
    const float distance = World::GetDistance(enemy.GetCoords(), monster->GetCoords());
    const float rate = distance < m_behavior->innerViewDistance
                           ? m_behavior->innerSightAngerRate
                           : (1 - distance / GetViewDistance() * 0.1f) * m_behavior->sightAngerRate;
    return static_cast<float>(ms) * 0.001f * rate;
}

// Anger at an attacking pet is shared with its master.
void ControllerMonster::UnderAttack(unsigned attackerId) {
    constexpr int kPauseMs = 500;
    // Without a master to share with, both parts below go to the attacker and add up to the full
    // anger. With an attackedAnger of 100 and a share of 0.25, a pet gets 75 and its master 25,
    // while a lone attacker gets 75 + 25.
    unsigned masterId = attackerId;
    const auto* attacker = ObjectManager::GetObject<Character>(attackerId);
    if (attacker && attacker->GetLeader() != 0 && (!m_ignoresPets || attacker->IsQuestPet())) {
        masterId = attacker->GetLeader();
    }
    // One of the two in range is enough, so a master far away is still blamed for a pet that is
    // near, and the reverse.
    if (!InPursuitRange(attackerId) && !InPursuitRange(masterId)) return;
    // Hits that come during the pause add no anger, so many quick hits don't count for more than
    // one. The state is still told of each of them below.
    if (m_attackedAngerMs <= 0) {
        m_attackedAngerMs = kPauseMs;
        const float share = m_behavior->petAngerTransference;
        m_anger.AddAnger(attackerId, m_behavior->attackedAnger * (1 - share), true);
        m_anger.AddAnger(masterId, m_behavior->attackedAnger * share, true);
    }
    GetExecutingState()->Attacked(attackerId);
}

void ControllerMonster::AllyAttacked(unsigned allyId, unsigned attackerId) {
    if (!InPursuitRange(attackerId) || !ShouldCareAboutDistressCall(allyId)) return;
    m_anger.AddAnger(attackerId, m_behavior->allyAttackedAnger, true);
    GetExecutingState()->AllyAttacked(allyId, attackerId);
}

// A caller that isn't a character is heeded only if it is a FixedItem, whatever the distress
// response is. A character's call is refused while there is no monster to compare it with.
bool ControllerMonster::ShouldCareAboutDistressCall(unsigned callerId) {
    const Object* object = ObjectManager::GetObject(callerId);
    const auto* caller = DynamicCast<Character>(object);
    const Monster* monster = GetMonster();
    if (!caller || !monster) return DynamicCast<FixedItem>(object) != nullptr;
    switch (m_behavior->distressResponse) {
        case DistressResponseBehavior::SameGroup:
            return caller->GetDistressCallGroup() == monster->GetDistressCallGroup();
        case DistressResponseBehavior::SameRace:
            return caller->GetRace() == monster->GetRace();
        case DistressResponseBehavior::All:
            break;
    }
    return true;
}

void ControllerMonster::TauntMe(float anger, unsigned taunterId) {
    if (InPursuitRange(taunterId)) m_anger.AddAnger(taunterId, anger, true);
}

// Only the first shot of a volley is reported: each further shot restarts the delay.
void ControllerMonster::ProjectileNotification(unsigned projectileId) {
    if (m_projectileMs > 0) {
        m_projectileMs = m_behavior->dodgeDelayMs;
        return;
    }
    // The state is told before the projectile is looked up, so it hears of the shot even if the
    // object is gone. In that case no anger is added and the delay doesn't start.
    GetExecutingState()->ProjectileNotification(projectileId);
    const auto* projectile = ObjectManager::GetObject<ProjectileBase>(projectileId);
    if (!projectile) return;
    if (const unsigned shooterId = projectile->GetInfo().ownerId) {
        m_anger.AddAnger(shooterId, m_behavior->projectileAnger, true);
    }
    m_projectileMs = m_behavior->dodgeDelayMs;
}

// Gives an idle monster a chance to turn on some enemy in view. Once that has succeeded,
// m_hadRandomAnger stops further rolls; a failed roll, a current enemy or an empty view only waits
// for the next evaluation.
void ControllerMonster::UpdateRandomAnger(int elapsedMs) {
    constexpr float kAnger = 100;
    if (m_hadRandomAnger) return;
    m_randomAngerMs -= elapsedMs;
    if (m_randomAngerMs >= 0) return;
    // The timer is set anew and not added to, so a long frame causes one roll and not several.
    m_randomAngerMs = m_behavior->randomAngerEvaluationMs;
    if (!RollPercent(m_behavior->randomAngerChance) || GetCurrentEnemy() != 0) return;
    const Character* enemy = PickRandomEnemyInView();
    if (!enemy) return;
    m_anger.AddAnger(enemy->GetObjectId(), kAnger, true);
    m_hadRandomAnger = true;
}

// Uses the same sight and pet rule as AngerUpdate, but not its path check. The empty case must be
// handled first, as the remainder by a size of 0 is undefined.
Character* ControllerMonster::PickRandomEnemyInView() const {
    const Monster* monster = GetMonster();
    std::vector<Character*> seen;
    if (monster) GetFoesInSphere(seen, monster->GetRegion(), GetSight(GetViewDistance()), m_ignoresPets);
    return seen.empty() ? nullptr : seen[static_cast<size_t>(GameRand()) % seen.size()];
}

void ControllerMonster::TransferAnger(ControllerMonster& other) { m_anger.TransferAnger(other.m_anger); }

// --- Finding enemies -------------------------------------------------------------------------------------------------

// Enemies beyond the monster's pursuit range don't count: it would ignore all others for one that it can't pursue.
Character* ControllerMonster::GetNewTarget() {
    const auto choose = [this](const AngerManager::Kind& isOfKind) {
        return m_anger.GetNewTarget(m_behavior->angerTolerance, m_behavior->ignoreSleepingEnemies, m_ignoresPets,
                                    m_behavior->petTargetLevelRange, m_behavior->petTargetLeastAttacked,
                                    m_behavior->petTargetGreatestHealth, isOfKind);
    };
    const auto isNear = [this](const Character& foe) { return InPursuitRange(foe.GetObjectId()); };
    Character* enemy = choose(isNear);
    const Monster* monster = enemy ? GetMonster() : nullptr;
    // Without an enemy, monster is null and isRooted false, so the next line returns before it
    // dereferences enemy.
    const bool isRooted = monster && (monster->IsImmobilized() || !CanMove());
    if (!isRooted || HasInReach(*enemy)) return enemy;
    // A monster that can't move prefers an enemy within its reach, even if it hates another more.
    Character* closer = choose([&](const Character& foe) { return isNear(foe) && HasInReach(foe); });
    // With nobody in reach, the most hated enemy is kept, so a rooted monster still has a target.
    return closer ? closer : enemy;
}

unsigned ControllerMonster::GetMostHatedEnemy() {
    const Character* enemy = GetNewTarget();
    return enemy ? enemy->GetObjectId() : 0;
}

void ControllerMonster::FindEnemy() {
    const Character* enemy = GetNewTarget();
    if (!enemy) return;
    m_isEngaged = true;
    GetExecutingState()->EnemyFound(enemy->GetObjectId());
}

// After a long frame, at most one missed search is made up for.
void ControllerMonster::FindEnemyUpdate(int elapsedMs) {
    constexpr int kMaxLooks = 2;
    m_findEnemyMs -= elapsedMs;
    CloseEnemy closest;
    // With a kSearchMs of 200, a timer at -250 gives two looks and ends at 150. A timer at -450 is
    // still at -50 after two looks; it is then set to 200 and the rest of the time is dropped.
    for (int look = 0; m_findEnemyMs < 0; ++look) {
        if (look == kMaxLooks) {
            m_findEnemyMs = kSearchMs;
            return;
        }
        m_findEnemyMs += kSearchMs;
        // The executing state is asked for again at each use, because reporting an enemy may have
        // switched it.
        if (GetExecutingState()->ShouldFindEnemy()) FindEnemy();
        if (ShouldFindClosestEnemy()) LookForClosestEnemy(closest);
    }
}

bool ControllerMonster::ShouldFindClosestEnemy() {
    return ShouldAlwaysLookForClosestEnemy() ||
           (m_behavior->enemyTooClose > 0 && GetExecutingState()->ShouldFindClosestEnemy() &&
            m_behavior->flee == FleeBehavior::WhenEnemyIsClose && CanFlee());
}

void ControllerMonster::LookForClosestEnemy(CloseEnemy& last) {
    constexpr float kTolerance = 0.1f;
    const Monster* monster = GetMonster();
    if (!monster) return;
    // The caller keeps last from one look to the next. If the monster hasn't moved between them,
    // the second look reuses the result and saves a search.
    if (last.seenFrom != monster->GetCoords()) {
        // The starting distance is the limit to beat. With enemyTooClose at 5, a foe measured at
        // 5.05 still counts and one at 5.2 doesn't. The id stays 0 if nobody qualifies.
        last = {monster->GetCoords(), 0, m_behavior->enemyTooClose + kTolerance};
        std::vector<Character*> foes;
        GetFoesInSphere(foes, monster->GetRegion(), GetSight(m_behavior->enemyTooClose), m_ignoresPets);
        for (const Character* foe : foes) {
            // A sleeping player still counts as awake here, so only other characters can be passed
            // over for sleeping.
            const bool isAsleep = foe->GetActionState() == ActionState::Sleep && !DynamicCast<Player>(foe);
            const float distance = World::GetDistance(monster->GetCoords(), foe->GetCoords());
            if (distance >= last.distance || (isAsleep && m_behavior->ignoreSleepingEnemies)) continue;
            last.id = foe->GetObjectId();
            last.distance = distance;
        }
    }
    // The foe is kept as an id and looked up again, since it may have gone between two looks.
    FindClosestEnemy(ObjectManager::GetObject<Character>(last.id), last.distance);
}

// If the override returns true, it has dealt with the enemy and the state isn't told.
void ControllerMonster::FindClosestEnemy(Character* enemy, float distance) {
    if (!enemy || ClosestEnemyFoundOverride(enemy->GetObjectId(), distance)) return;
    GetExecutingState()->ClosestEnemyFound(enemy->GetObjectId(), distance);
}

}  // namespace GAME
