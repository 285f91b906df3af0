/*
 * Keeps a list of enemies with the anger at each, and picks a target from it. AddAnger raises one
 * enemy at the expense of the rest, Update lets all anger fade and drops enemies that no longer
 * count, and GetNewTarget ranks those that remain. A most-hated enemy is kept outside the list and
 * is asked for first. Characters are stored by id and looked up again at each use, so one that has
 * disappeared shows up as null. Level, life and distance are snapshots that the ranking reads, so
 * they are as old as the last Update or the enemy's entry into the list.
 */
#include "game/character/AngerManager.h"

#include <algorithm>
#include <cstdlib>
#include <tuple>

#include "engine/core/Engine.h"
#include "engine/core/Format.h"
#include "engine/core/Prefetch.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/character/Character.h"
#include "game/core/EntryPoints.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionManager.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"
#include "game/world/DynamicBarrier.h"

namespace GAME {

namespace {

constexpr float kMaxAnger = 100;
constexpr float kForgivenShare = 0.7f;  // this share of new anger is taken from the other enemies
constexpr float kMaxDistance = 50;      // metres
constexpr float kLoyalty = 1.2f;        // factor on the anger at the current target

// A sleeping player doesn't count as asleep here, so ignoring sleepers never spares players.
bool IsSleepingCreature(const Character& enemy) {
    return enemy.GetActionState() == ActionState::Sleep && !DynamicCast<Player>(&enemy);
}

bool IsPlainPet(const Character& enemy) { return enemy.GetLeader() != 0 && !enemy.IsQuestPet(); }

bool IsIgnored(const Character& enemy, bool ignoreSleeping, bool ignorePets) {
    return (ignoreSleeping && IsSleepingCreature(enemy)) || (ignorePets && IsPlainPet(enemy));
}

bool IsFriend(const Character* owner, const Character& enemy) {
    return owner && gGameEngine && gGameEngine->GetFactionManager()->IsFriend(owner, &enemy);
}

// The null test must come first, as the later ones use the enemy. Without an owner, friendship and
// distance are not considered. A barrier counts as an enemy even if it causes no anger.
bool IsToBeForgotten(const Character* enemy, const Character* owner, bool ignoreSleeping) {
    if (!enemy || !enemy->IsAlive() || !enemy->IsInWorld()) return true;
    if (!enemy->CausesAnger() && !DynamicCast<DynamicBarrier>(enemy)) return true;
    if (ignoreSleeping && IsSleepingCreature(*enemy)) return true;
    return IsFriend(owner, *enemy) ||
           (owner && World::GetDistance(owner->GetCoords(), enemy->GetCoords()) > kMaxDistance);
}

Character* FindCharacter(unsigned id) { return ObjectManager::GetObject<Character>(id); }

}  // namespace

bool AngerManager::m_sbShowCurrentEnemy = false;

const AngerManager::Enemy* AngerManager::Find(unsigned enemyId) const {
    const auto found = std::ranges::find(m_enemies, enemyId, &Enemy::id);
    return found == m_enemies.end() ? nullptr : &*found;
}

// The reference points into the vector and is valid only until the list next grows or shrinks.
AngerManager::Enemy& AngerManager::GetOrAdd(unsigned enemyId) {
    const auto found = std::ranges::find(m_enemies, enemyId, &Enemy::id);
    if (found != m_enemies.end()) return *found;
    Enemy& enemy = m_enemies.emplace_back(Enemy{.id = enemyId});
    const Character *character = FindCharacter(enemyId), *owner = FindCharacter(m_ownerId);
    // If either character can't be found, level, life and distance stay 0 until an Update fills
    // them in.
    if (character && owner) LookAt(enemy, *character, *owner);
    return enemy;
}

void AngerManager::AddAnger(unsigned enemyId, float amount, bool ignoreSleeping) {
    const Character* character = FindCharacter(enemyId);
    if (IsToBeForgotten(character, FindCharacter(m_ownerId), ignoreSleeping)) return;
    const float added = amount * character->GetAngerMultiplier();
    Enemy& enemy = GetOrAdd(enemyId);
    // Computed before the loop, because the loop lowers this enemy too and the result is then
    // overwritten. With anger 50 at A and 20 at B, adding 10 to A at multiplier 1 gives A 60. The
    // forgiven part is 0.7 * 10 / 2 = 3.5, since the divisor counts A as well, and B drops to
    // 16.5.
    const float anger = std::min(enemy.anger + added, kMaxAnger);
    const float forgiven = kForgivenShare * added / static_cast<float>(m_enemies.size());
    for (Enemy& each : m_enemies) each.anger -= forgiven;
    enemy.anger = anger;
}

void AngerManager::Update(int elapsedMs, float forgiveRate, bool ignorePets, bool ignoreSleeping) {
    const Character* owner = FindCharacter(m_ownerId);
    const Character* target = FindCharacter(m_currentTarget);
    // A missing target already makes the first test true, so the second never dereferences null.
    // The second adds the pets, which the first doesn't cover.
    if (IsToBeForgotten(target, owner, ignoreSleeping) || IsIgnored(*target, ignoreSleeping, ignorePets))
        ClearCurrentTarget();

    // The rate is in points per second: 500 ms at a rate of 2 takes away 1 point.
    const float forgiven = static_cast<float>(elapsedMs) * 0.001f * forgiveRate;
    size_t numKept = 0;
    // Works on a copy and packs the kept entries to the front. The write position never passes the
    // read position, so no unread entry is overwritten.
    for (Enemy enemy : m_enemies) {
        enemy.anger -= forgiven;
        // Anger of exactly 0 is kept. AddAnger can push others below 0, and they stay listed until
        // this line drops them.
        if (enemy.anger < 0) continue;
        const Character* character = FindCharacter(enemy.id);
        if (IsToBeForgotten(character, owner, ignoreSleeping)) continue;
        if (owner) LookAt(enemy, *character, *owner);
        m_enemies[numKept++] = enemy;
    }
    m_enemies.resize(numKept);
}

void AngerManager::LookAt(Enemy& enemy, const Character& character, const Character& owner) {
    const float limit = character.GetLifeLimit();
    enemy.level = static_cast<int>(character.GetCharLevel());
    // A life limit of 0 would divide by zero, so it counts as 0 percent.
    enemy.lifePercent = limit > 0 ? character.GetCurrentLife() / limit * 100 : 0;
    enemy.distance = World::GetDistance(owner.GetCoords(), character.GetCoords());
}

// A dead most-hated enemy is forgotten; otherwise the monster would stay at the corpse for ever.
Character* AngerManager::GetMostHatedEnemy(bool ignorePets) {
    Character* enemy = FindCharacter(m_mostHated);
    if (!enemy || !enemy->IsAlive() || !enemy->IsInWorld()) m_mostHated = 0;
    // The test for 0 guards the dereferences after it, because a null enemy has just reset the id.
    // A spared enemy keeps its id and can be returned again once it is no longer spared.
    const bool isSpared =
        m_mostHated == 0 || IsFriend(FindCharacter(m_ownerId), *enemy) || (ignorePets && IsPlainPet(*enemy));
    return isSpared ? nullptr : enemy;
}

Character* AngerManager::GetNewTarget(float tolerance, bool ignoreSleeping, bool ignorePets, int levelRange,
                                      bool leastAttacked, bool greatestHealth, const Kind& isOfKind) {
    Character* mostHated = GetMostHatedEnemy(ignorePets);
    // Skips the tests for tolerance, sleep and level, and leaves the current target as it was.
    if (mostHated && (!isOfKind || isOfKind(*mostHated))) return mostHated;

    const Character* owner = FindCharacter(m_ownerId);
    const int ownLevel = owner ? static_cast<int>(owner->GetCharLevel()) : 0;
    // The loop below dereferences each character without a test, so ids that find nothing must be
    // gone by then.
    std::erase_if(m_enemies, [](const Enemy& enemy) {
        const Character* character = FindCharacter(enemy.id);
        return !character || !character->IsAlive();
    });

    // Preference, in order: fewer hits taken, more life, more anger, shorter distance, older object.
    using Rank = std::tuple<unsigned, float, float, float, unsigned>;
    Character* best = nullptr;
    Rank bestRank;
    for (const Enemy& enemy : m_enemies) {
        Character* character = FindCharacter(enemy.id);
        // The bonus keeps the monster from switching back and forth: 50 at the current target
        // counts as 60 and beats 55 at another. It also helps to reach the tolerance.
        const float anger = enemy.anger * (enemy.id == m_currentTarget ? kLoyalty : 1);
        if (IsIgnored(*character, ignoreSleeping, ignorePets) || anger < tolerance ||
            std::abs(enemy.level - ownLevel) > levelRange || (isOfKind && !isOfKind(*character))) {
            continue;
        }
        // The smallest rank wins, so life and anger, where more is better, are negated. A
        // criterion that is switched off gives 0 for everyone and so decides nothing.
        const Rank rank(leastAttacked ? character->GetPlayStats().GetHitsReceived() : 0,
                        greatestHealth ? -enemy.lifePercent : 0, -anger, enemy.distance, enemy.id);
        // The test of best lets the first candidate in, whose rank could otherwise lose to the
        // zeros of the initial one.
        if (best && bestRank <= rank) continue;
        best = character;
        bestRank = rank;
    }
    if (best) m_currentTarget = best->GetObjectId();
    return best;
}

bool AngerManager::ShouldRemoveEnemy(unsigned enemyId, bool ignoreSleeping) const {
    return IsToBeForgotten(FindCharacter(enemyId), FindCharacter(m_ownerId), ignoreSleeping);
}

void AngerManager::SetMostHatedEnemy(unsigned enemyId) {
    m_mostHated = enemyId;
    // The enemy leaves the list, so its anger is lost and it is reachable only as the most hated.
    RemoveEnemy(enemyId);
}

float AngerManager::GetAnger(unsigned enemyId) const {
    const Enemy* enemy = Find(enemyId);
    return enemy ? enemy->anger : 0;
}

// Adds the enemy if it isn't listed, and neither limits the value nor lowers the anger at others.
void AngerManager::SetAnger(unsigned enemyId, float anger) { GetOrAdd(enemyId).anger = anger; }

void AngerManager::RemoveEnemy(unsigned enemyId) {
    std::erase_if(m_enemies, [enemyId](const Enemy& enemy) { return enemy.id == enemyId; });
}

// Negative if another enemy is hated more: 30 against 45 gives -15. Without others the result is
// the enemy's own anger.
float AngerManager::GetAngerDiff(unsigned enemyId) const {
    float highest = 0;
    for (const Enemy& enemy : m_enemies) {
        if (enemy.id != enemyId) highest = std::max(highest, enemy.anger);
    }
    return GetAnger(enemyId) - highest;
}

// Replaces the other's list instead of merging. Owner and current target stay the other's own, and
// the copied distances are measured from this owner until the other's next Update.
void AngerManager::TransferAnger(AngerManager& other) const {
    if (&other == this) return;
    other.m_mostHated = m_mostHated;
    other.m_enemies = m_enemies;
}

void AngerManager::Clear() {
    m_enemies.clear();
    m_mostHated = 0;
    m_currentTarget = 0;
}

void AngerManager::PrefetchEnemies() const { Prefetch(m_enemies.data(), m_enemies.size() * sizeof(Enemy)); }

void AngerManager::ShowAngerLevels() const {
    for (const Enemy& enemy : m_enemies) Show(enemy);
}

void AngerManager::DebugRender() const {
    if (const Enemy* enemy = Find(m_currentTarget)) Show(*enemy);
}

void AngerManager::Show(const Enemy& enemy) {
    const Character* character = FindCharacter(enemy.id);
    if (!character) return;
    gEngine->AddStatisticText(character->GetObjectName() + Format(" : %.1f", enemy.anger));
}

}  // namespace GAME
