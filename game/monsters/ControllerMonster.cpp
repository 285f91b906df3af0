/*
 * Drives a monster from frame to frame: it counts timers down, starts heals, emotes and buffs when
 * they are due, and leaves the rest of the behavior to the current state. Update makes sure that
 * the states exist, runs UpdateMind for a living monster, and then updates the loot and the base
 * class. The monster is looked up by its parent id and can be gone, which is why so many methods
 * test it first. Crowd control goes to the executing state, and its end also to a suspended one.
 */
#include "game/monsters/ControllerMonster.h"

#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/Footprint.h"
#include "engine/core/Numbers.h"
#include "engine/core/Random.h"
#include "engine/data/LoadTable.h"
#include "engine/data/Mistakes.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/UniqueIdMap.h"
#include "engine/world/World.h"
#include "game/character/AnimationSet.h"
#include "game/character/CharacterMovementManager.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionManager.h"
#include "game/foundation/Chance.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/inventory/SlotManager.h"
#include "game/monsters/Monster.h"
#include "game/skills/Skill.h"
#include "game/world/Travel.h"
#include "game/world/spawning/Proxy.h"

namespace GAME {

REGISTER_CLASS(ControllerMonster, ControllerAI)

ControllerMonster::ControllerMonster()
    : m_emoteMs(PickTime(5000, 10000)), m_unloadingHandler(this, &ControllerMonster::OnLevelUnloading) {
    GetEquipmentCtrl().SetIgnoreRequirements(true);
}
// A treasure proxy still held here hasn't been placed in the world, so it goes with the
// controller.
ControllerMonster::~ControllerMonster() { ObjectManager::DestroyObject(m_treasureProxy); }

Monster* ControllerMonster::GetMonster() const { return ObjectManager::GetObject<Monster>(GetParentId()); }

// It reads no member, because the constructor calls it while the members are still being
// initialized. Without a game engine it gives the shortest time.
int ControllerMonster::PickTime(int minMs, int maxMs) const {
    return gGameEngine ? gGameEngine->GetRandomGen().IGenerate(minMs, maxMs) : minMs;
}

void ControllerMonster::Load(const LoadTable& record) {
    ControllerAI::Load(record);
    m_behavior = &MonsterBehavior::Get(record);
    m_chances = m_behavior->chances;
    // This has to follow the change of m_behavior, whose limits it picks from.
    ResetSwingTimer();
}

void ControllerMonster::ResetSwingTimer() {
    m_swingMs = PickTime(m_behavior->minSwingPauseMs, m_behavior->maxSwingPauseMs);
}

void ControllerMonster::InitializeStates() {
    const Monster* monster = GetMonster();
    // A missing monster counts as dead, and one that is already dead skips its startup.
    SetState(monster && monster->IsAlive() ? "Startup" : "Dead");
}

bool ControllerMonster::MayChangeState() const {
    const Monster* monster = GetMonster();
    return monster && monster->IsAlive() && HasStates() && !GetCurrentState()->HoldsCharacter();
}

// Takes what belongs to the monster rather than to its controller. The monster doesn't appear a second time, nor use
// its initial skill again.
void ControllerMonster::TakeOver(ControllerMonster& last) {
    // A lifetime of 0 means no limit. It isn't taken over, so a limit already set on this
    // controller stays.
    if (last.m_lifetimeMs > 0) m_lifetimeMs = last.m_lifetimeMs;
    m_scaredMs = last.m_scaredMs;
    m_confusedMs = last.m_confusedMs;
    m_fleeCount = last.m_fleeCount;
    m_followersJoined = last.m_followersJoined;
    m_order = std::exchange(last.m_order, {});
    // The proxy is moved, not copied. Otherwise the last controller's destructor would destroy the
    // one that this controller now holds.
    m_treasureProxy = std::exchange(last.m_treasureProxy, 0);
    const bool hasAppeared = last.HasStates() && !last.IsInState("Startup");
    m_playsStartupAnimation = !hasAppeared && last.m_playsStartupAnimation;
    if (hasAppeared) m_initialSkill = 0;
    if (!last.IsInState("Startup")) TakeOverState(last);
}

void ControllerMonster::ForgetDeadMonster() {
    m_defaultSkill = m_normalSkill = m_berserkSkill = m_dyingSkill = m_initialSkill = m_healSkill = 0;
    m_chainInitialSkill = m_chainNextSkill = m_dueSkill = 0;
    m_chainBehavior = {};
    m_buffSelfSkills = m_buffOtherSkills = {};
    m_specialAttacks = {};
    m_healMs = m_scaredMs = m_confusedMs = 0;
    m_isHealDue = m_isLowHealthDue = m_needsDeathUpdate = false;
    ForgetOrder();
    // The next Update then reads the death delay of the new monster.
    m_isFirstUpdate = true;
    // Without its loot HasLootDropped answers false again, as it should for a monster that hasn't
    // died yet.
    m_loot.reset();
    m_unloadingHandler.UnRegister();
}

// --- Patrols ---------------------------------------------------------------------------------------------------------

// A placed monster takes its patrol points from its own group, and one from a proxy from the proxy's group. Any other
// spawned monster brings its own points.
void ControllerMonster::PostParentAttached() {
    Monster* monster = GetMonster();
    if (!monster) return;
    m_anger.SetOwner(monster->GetObjectId());
    if (monster->HasUniqueID()) {
        FillPatrolPoints(*monster, "Patrollers");
    } else if (const Proxy* proxy = GetProxy()) {
        FillPatrolPoints(*proxy, "ProxyPatrollers");
        monster->SetPatrolPoints(m_patrolPoints);
    } else {
        m_patrolPoints = monster->GetPatrolPoints();
    }
}

void ControllerMonster::FillPatrolPoints(const Entity& member, const char* groupType) {
    for (const LinkedGroup& group : GetGroupsOf(member)) {
        if (group.type != groupType) continue;
        for (const int id : group.children) {
            LinkedGroup child = GetLinkedGroup(id);
            // Each matching child replaces the points found before, so with several the last one
            // counts. The child is a local object, so its members can be moved out.
            if (child.type == "Patrol Points") m_patrolPoints = std::move(child.members);
        }
    }
    if (!m_patrolPoints.empty() && m_behavior->roam == RoamBehavior::Never)
        ReportMistake(GetObjectName(), "it has patrol points, but no \"RoamBehavior\" that would make it set out");
}

Proxy* ControllerMonster::GetProxy() const { return DynamicCast<Proxy>(UniqueIdMap::Get()->GetEntity(m_proxyId)); }

// --- The frame -------------------------------------------------------------------------------------------------------

void ControllerMonster::Update(int elapsedMs) {
    EnsureInitialUpdate();  // the timers need the states
    Monster* monster = GetMonster();
    // The flag is tested after the monster, so it isn't used up while there is none. A delay of 0
    // leaves the last value, at first -1, which UpdateDeathFromEnemy takes as already over.
    if (monster && std::exchange(m_isFirstUpdate, false)) {
        const int delay = SecondsToMs(monster->GetDeathFromEnemyDelay());
        if (delay != 0) m_deathDelayMs = delay;
    }
    if (monster && monster->IsAlive() && !IsInState("Dying") && !IsInState("Dead")) UpdateMind(*monster, elapsedMs);
    // A step of UpdateMind may have destroyed the controller, and then neither its loot nor its
    // states may run.
    if (IsDestroyed()) return;
    // From here on everything also runs for a dying or dead monster: the dying skill needs its
    // time limit, and the loot exists only after death.
    if (m_dyingSkillMs > 0) m_dyingSkillMs -= elapsedMs;
    if (m_loot) m_loot->Update(elapsedMs);
    ControllerAI::Update(elapsedMs);
}

// A monster that dies in one of the steps does nothing more: a heal or a buff would interrupt its death, which would
// then begin, and drop loot, once more.
void ControllerMonster::UpdateMind(Monster& monster, int elapsedMs) {
    CountDown(monster, elapsedMs);
    UpdateEmotes(monster, elapsedMs);
    // Time is subtracted only from a running lifetime. With 10 ms left, a frame of 16 ms makes it
    // -6 and kills the monster; the next frame finds it below zero and does nothing.
    if (m_lifetimeMs > 0 && (m_lifetimeMs -= elapsedMs) <= 0) KillMe(monster.GetDismissBehavior());
    if (!monster.IsAlive()) return;
    UpdateHealing(monster, elapsedMs);
    UpdateLowHealth(monster);
    if (m_order.IsSet()) RepeatOrder();
    if (m_attackedAngerMs > 0) m_attackedAngerMs -= elapsedMs;
    UpdateRandomAnger(elapsedMs);
    UpdateDeathFromEnemy(monster, elapsedMs);
    if (!monster.IsAlive()) return;

    AngerUpdate(elapsedMs);
    FindEnemyUpdate(elapsedMs);
    if (monster.GetShowAngerLevels()) ShowAngerLevels();
    if (AngerManager::m_sbShowCurrentEnemy) DebugRender();
    if (monster.IsAlive()) UpdateBuffs(monster, elapsedMs);
}

// Most countdowns stop at or just below zero, so their users test for "not above zero" rather than
// for zero itself.
void ControllerMonster::CountDown(const Monster& monster, int elapsedMs) {
    const auto countDown = [elapsedMs](int& ms) {
        if (ms > 0) ms -= elapsedMs;
    };
    m_ignorePetsMs -= elapsedMs;
    if (m_ignorePetsMs <= 0) {
        m_ignorePetsMs = m_behavior->ignorePetsIntervalMs;
        // The result holds for the whole interval, so the monster doesn't waver between pets and
        // other foes from frame to frame. The roll gives 0 to 100: a chance of 30 holds for 0 to
        // 29, and a chance of 0 for none.
        m_ignoresPets = static_cast<unsigned>(GameRand() % 101) < m_behavior->ignorePetsChance;
    }
    // Time spent striking doesn't shorten the pause between attacks.
    if (!IsStriking(monster)) countDown(m_swingMs);
    for (SpecialAttackSkill& special : m_specialAttacks) {
        countDown(special.delayLeft);
        if (m_isEngaged) countDown(special.timeoutLeft);
    }
    countDown(m_projectileMs);
    countDown(m_fleeMs);
    countDown(m_scaredMs);
}

bool ControllerMonster::IsStriking(const Monster& monster) { return monster.GetActionState() == ActionState::Attack; }

void ControllerMonster::UpdateEmotes(const Monster& monster, int elapsedMs) {
    if (m_emoteMs > 0) m_emoteMs -= elapsedMs;
    if (m_emoteMs > 0 || IsStriking(monster)) return;
    // The timer restarts before the roll, so a failed roll, or a state that can't be put aside,
    // costs a whole interval. An attack only delays the emote, because the return above leaves the
    // timer run out.
    m_emoteMs = PickTime(m_behavior->minEmoteMs, m_behavior->maxEmoteMs);
    if (RollPercent(m_behavior->emoteChance) && monster.CanPlayAnimation(AnimationSet_Type::Emote) &&
        GetCurrentState()->MayBePutAside() && !HasTemporaryState("Emote")) {
        AddTemporaryState("Emote");
    }
}

// The timer restarts only with a heal. So a heal that is due waits until the skill is ready and the state may be
// interrupted.
void ControllerMonster::UpdateHealing(const Monster& monster, int elapsedMs) {
    // Once the time has run out, this line no longer changes the flag, so the heal stays due in
    // later frames until it is tried.
    if (m_healMs > 0) m_isHealDue = (m_healMs -= elapsedMs) <= 0;
    if (!m_isHealDue || IsStriking(monster) || !GetCurrentState()->MayBePutAside()) return;
    if (IsUnavailable(m_healSkill)) return;
    m_isHealDue = false;
    TryToHealAlly();
}

void ControllerMonster::UpdateLowHealth(const Monster& monster) {
    if (!m_isLowHealthDue) return;
    if (monster.HasLowLife()) {
        // The state is told again in each frame until it clears the flag through SetLowHealthDue
        // or the monster's life recovers.
        GetExecutingState()->LowHealth();
    } else {
        m_isLowHealthDue = false;
    }
}

void ControllerMonster::RepeatOrder() {
    // The order is copied and forgotten before it is repeated. A state that still can't carry it
    // out may put it off again during the request, and forgetting it afterwards would lose it.
    const LeaderOrder order = m_order.Get();
    ForgetOrder();
    if (order.targetId != 0) {
        RequestAttack(order.requesterId, order.targetId);
    } else {
        RequestMove(order.requesterId, order.place);
    }
}

// A range of 0 turns this off. The delay and the check interval run side by side, so checks that
// come up during the delay pass without a search. At 16 ms a frame, the 200 ms between searches
// end with the 13th frame, at -8.
void ControllerMonster::UpdateDeathFromEnemy(const Monster& monster, int elapsedMs) {
    if (monster.GetDeathFromEnemyRange() == 0) return;
    if (m_deathDelayMs > 0) m_deathDelayMs -= elapsedMs;
    m_deathCheckMs -= elapsedMs;
    if (m_deathCheckMs >= 0) return;
    m_deathCheckMs = kSearchMs;
    if (m_deathDelayMs <= 0) DieIfEnemyInRange(monster);
}

void ControllerMonster::DieIfEnemyInRange(const Monster& monster) {
    std::vector<Character*> nearby;
    GetEntitiesInSphere(nearby, monster.GetRegion(), GetSight(monster.GetDeathFromEnemyRange()));
    for (const Character* character : nearby) {
        if (gGameEngine->GetFactionManager()->IsFoe(&monster, character, false)) {
            // One foe is enough, and returning at once keeps a second one from killing the monster
            // again.
            return KillMe(monster.GetDismissBehavior());
        }
    }
}

void ControllerMonster::AddToFootprint(Footprint& footprint) const {
    footprint.AddMembers(m_behavior, m_loot);
    ControllerAI::AddToFootprint(footprint);
}

void ControllerMonster::DebugRender() {
    ControllerAI::DebugRender();
    m_anger.DebugRender();
}

// --- Effects on the monster ------------------------------------------------------------------------------------------

// A monster can be killed before its first update.
void ControllerMonster::BeginDeath() {
    EnsureInitialUpdate();
    ControllerAI::BeginDeath();
}

// The state that waits for the end of the effect may have been suspended for a temporary state, so both are told.
void ControllerMonster::EndCrowdControl(void (ControllerAIState::*end)()) {
    // Both states are read before either is told, because the first call may switch states. If
    // they are the same, it is told only once.
    ControllerAIState *executing = GetExecutingState(), *current = GetCurrentState();
    (executing->*end)();
    if (current != executing) (current->*end)();
}

// If something else has ended the last confusion early, its remaining time doesn't count towards this one.
void ControllerMonster::Confuse(int ms) {
    // This asks the current state, not the executing one, so a confusion suspended for a temporary
    // state still counts as going on.
    if (GetCurrentState() != GetState("Confused")) m_confusedMs = 0;
    GetExecutingState()->Confused(ms);
}
void ControllerMonster::BeginStun() { GetExecutingState()->BeginStun(); }
void ControllerMonster::EndStun() { EndCrowdControl(&ControllerAIState::EndStun); }
void ControllerMonster::BeginKnockdown() { GetExecutingState()->BeginKnockdown(); }
void ControllerMonster::EndKnockdown() { EndCrowdControl(&ControllerAIState::EndKnockdown); }
void ControllerMonster::BeginTakeHit() { GetExecutingState()->BeginTakeHit(); }
void ControllerMonster::EndTakeHit() { EndCrowdControl(&ControllerAIState::EndTakeHit); }
void ControllerMonster::BeginSleep() { GetExecutingState()->BeginSleep(); }
void ControllerMonster::EndSleep() { EndCrowdControl(&ControllerAIState::EndSleep); }
void ControllerMonster::BeginImmobilize() { GetExecutingState()->BeginImmobilize(); }
// An immobilization and a trap hold the body even after their state, as when a stun follows. So their ends free it in
// any state.
void ControllerMonster::EndImmobilize() {
    RemoveImmobilize();
    EndCrowdControl(&ControllerAIState::EndImmobilize);
}
void ControllerMonster::BeginTrap() { GetExecutingState()->BeginTrap(); }
void ControllerMonster::EndTrap() {
    RemoveTrap();
    EndCrowdControl(&ControllerAIState::EndTrap);
}

// Only a longer fear replaces the current one.
void ControllerMonster::ScareMe(unsigned scarerId, float ms) {
    if (!GetExecutingState()->RespondsToFear() || ms <= static_cast<float>(m_scaredMs)) return;
    // The time is set before the state, so StillScared already answers for this fear when the
    // state begins. With 4000 ms left, a fear of 3000 is ignored and one of 5000 replaces the rest
    // instead of adding to it.
    m_scaredMs = BoundMs(ms);
    SetState("Scared", ControllerAIStateData::ForEnemy(scarerId));
}

void ControllerMonster::BeginDyingSkill() {
    constexpr int kLongestMs = 2000;
    // This is an upper limit: HasEndedDyingSkill becomes true after two seconds of updates even if
    // the skill doesn't get to strike.
    m_dyingSkillMs = kLongestMs;
    SetNeedsDeathUpdate(true);
}

bool ControllerMonster::CanFlee() {
    // With a maximum of 2, counts of 0 and 1 pass. The chance is rolled anew at each call, so a
    // decision to flee should ask only once; a monster that has used up its flights or still waits
    // doesn't roll.
    return m_fleeCount < m_behavior->maxFleeCount && m_fleeMs <= 0 && RollPercent(m_chances.flee) && CanMove();
}

// --- The home position -----------------------------------------------------------------------------------------------

bool ControllerMonster::CanMove() {
    const Monster* monster = GetMonster();
    return monster &&
           (monster->CanPlayAnimation(AnimationSet_Type::Walk) || monster->CanPlayAnimation(AnimationSet_Type::Run)) &&
           !monster->DisallowsMovement();
}

WorldVec3 ControllerMonster::GetHomePosition() const {
    const Monster* monster = GetMonster();
    if (!monster) {
        gEngine->Log(kLogInvalid, "ControllerMonster::GetHomePosition() : No monster!");
        return {};
    }
    // Such a state makes home the place where the monster stands, so IsOffItsLeash measures no
    // distance while it executes.
    if (GetExecutingState()->UsePathPositionAsHome()) return monster->GetCoords();
    // Home is with the head of the pack. If it were with the next leader, each follower in a chain could stray farther.
    const Character* head = monster->GetHeadOfPack();
    // A monster that can't move couldn't follow its pack, so its home stays at its spawn point.
    // The cast is needed because CanMove isn't declared const.
    if (head && const_cast<ControllerMonster*>(this)->CanMove()) return head->GetPathPosition();
    return monster->GetSpawnPoint();
}

bool ControllerMonster::IsOffItsLeash() const {
    const Monster* monster = GetMonster();
    const float leash = m_behavior->maxPursuitDistance;
    if (!monster || leash == 0) return false;
    const WorldVec3 home = GetHomePosition();
    // The way home is asked for only beyond the leash. A monster that can't get back doesn't count
    // as off it, since sending it home would lead nowhere.
    return World::GetDistance(home, monster->GetCoords()) > leash && monster->CanMoveTo(home);
}

void ControllerMonster::TeleportToLeader(Character* leader) {
    const Monster* monster = GetMonster();
    if (!leader || !monster) return;
    constexpr float kGap = 0.5f;
    WorldVec3 place;
    // The distance keeps the two bodies apart: radii of 0.5 and 1 with the gap give 2. A place
    // without a region means that none was found, here or by the straight move below, and then the
    // monster stays where it is.
    leader->GetDefenseSlots().RequestSlot(place, monster->GetObjectId(),
                                          monster->GetRadius() + leader->GetRadius() + kGap, true);
    if (place.GetRegion()) place = leader->GetMovementManager().GetStraightMoveToPoint(place);  // on his side of a wall
    if (place.GetRegion()) TeleportAndRest(WorldCoords(place));
}

// The monster forgets its orders and enemies, which belong to the place that it leaves. A stun or another crowd control
// goes on.
void ControllerMonster::TeleportAndRest(const WorldCoords& place) {
    ForgetOrder();
    ClearAnger();
    Teleport(place);
    // Flee and Scared are asked for by name, so they end here even if they may not be put aside.
    // Their reason stays behind at the old place.
    const bool isFleeing = IsInState("Flee") || IsInState("Scared");
    if (isFleeing || GetCurrentState()->MayBePutAside()) GoToIdleState();
}

}  // namespace GAME
