#include "game/monsters/ControllerMonster.h"

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/core/Random.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/InstanceGroups.h"
#include "engine/world/UniqueIdMap.h"
#include "game/character/AnimationSet.h"
#include "game/core/GameEngine.h"
#include "game/foundation/Chance.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/inventory/SlotManager.h"
#include "game/monsters/Monster.h"
#include "game/quests/FactionManager.h"
#include "game/skills/Skill.h"
#include "game/world/spawning/Proxy.h"

namespace GAME {

REGISTER_CLASS(ControllerMonster, ControllerAI)

ControllerMonster::ControllerMonster() : m_emoteMs(PickTime(5000, 10000)) {}
ControllerMonster::~ControllerMonster() { ObjectManager::DestroyObject(m_treasureProxy); }

Monster* ControllerMonster::GetMonster() const { return ObjectManager::GetObject<Monster>(GetParentId()); }

int ControllerMonster::PickTime(int minMs, int maxMs) const {
    return gGameEngine ? gGameEngine->GetRandomGen().IGenerate(minMs, maxMs) : minMs;
}

void ControllerMonster::Load(const LoadTable& record) {
    ControllerAI::Load(record);
    m_behavior = &MonsterBehavior::Get(record);
    ResetSwingTimer();
}

void ControllerMonster::ResetSwingTimer() {
    m_swingMs = PickTime(m_behavior->minSwingPauseMs, m_behavior->maxSwingPauseMs);
}

void ControllerMonster::InitializeStates() {
    const Monster* monster = GetMonster();
    SetState(monster && monster->IsAlive() ? "Startup" : "Dead");
}

// --- Patrols ---------------------------------------------------------------------------------------------------------

// A placed monster patrols where its own group says, one from a proxy where the proxy's group does, and whoever else
// was spawned brings its points along.
void ControllerMonster::PostParentAttached() {
    Monster* monster = GetMonster();
    if (!monster) return;
    m_anger.SetOwner(monster->GetObjectId());
    if (monster->HasUniqueID()) {
        FillPatrolPoints(monster->GetUniqueID(), "Patrollers");
    } else if (const Proxy* proxy = GetProxy()) {
        FillPatrolPoints(proxy->GetUniqueID(), "ProxyPatrollers");
        monster->SetPatrolPoints(m_patrolPoints);
    } else {
        m_patrolPoints = monster->GetPatrolPoints();
    }
}

void ControllerMonster::FillPatrolPoints(const UniqueId& member, const char* groupType) {
    InstanceGroupManager& groups = *InstanceGroupManager::Get();
    groups.LockGroupList();
    std::vector<int> ids;
    groups.GetGroupsThatContain(member, ids);
    for (const int id : ids) {
        const InstanceGroup* group = groups.GetGroup(id);
        if (!group || group->GetType() != groupType) continue;
        for (unsigned i = 0; i < group->GetNumChildren(); ++i) {
            const InstanceGroup* child = groups.GetGroup(group->GetChildId(i));
            if (child && child->GetType() == "Patrol Points") child->FillIdList(m_patrolPoints);
        }
    }
    groups.UnlockGroupList();
}

Proxy* ControllerMonster::GetProxy() const { return DynamicCast<Proxy>(UniqueIdMap::Get()->GetEntity(m_proxyId)); }

// --- The frame -------------------------------------------------------------------------------------------------------

void ControllerMonster::Update(int elapsedMs) {
    Monster* monster = GetMonster();
    if (monster && std::exchange(m_isFirstUpdate, false)) {
        const int delay = ToInt(monster->GetDeathFromEnemyDelay() * 1000);
        if (delay != 0) m_deathDelayMs = delay;
    }
    if (monster && !IsInState("Dying") && !IsInState("Dead")) UpdateMind(*monster, elapsedMs);
    if (IsDestroyed()) return;
    m_loot.Update(elapsedMs);
    ControllerAI::Update(elapsedMs);
}

// A monster that dies in one of the steps does nothing more: a heal or a buff would interrupt its death, which would
// then begin, and drop loot, once more.
void ControllerMonster::UpdateMind(Monster& monster, int elapsedMs) {
    const auto isRunningOut = [elapsedMs](int& ms) { return ms > 0 && (ms -= elapsedMs) <= 0; };

    CountDown(monster, elapsedMs);
    UpdateEmotes(monster, elapsedMs);
    if (isRunningOut(m_lifetimeMs)) KillMe(monster.GetDismissBehavior());
    if (!monster.IsAlive()) return;
    if (isRunningOut(m_healMs)) TryToHealAlly();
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

void ControllerMonster::CountDown(const Monster& monster, int elapsedMs) {
    const auto countDown = [elapsedMs](int& ms) {
        if (ms > 0) ms -= elapsedMs;
    };
    m_ignorePetsMs -= elapsedMs;
    if (m_ignorePetsMs <= 0) {
        m_ignorePetsMs = m_behavior->ignorePetsIntervalMs;
        m_ignoresPets = static_cast<unsigned>(GameRand() % 101) < m_behavior->ignorePetsChance;
    }
    if (monster.GetActionState() != ActionState::Attack) countDown(m_swingMs);
    for (SpecialAttackSkill& special : m_specialAttacks) {
        countDown(special.delayLeft);
        if (m_isEngaged) countDown(special.timeoutLeft);
    }
    countDown(m_projectileMs);
    countDown(m_fleeMs);
    countDown(m_scaredMs);
}

void ControllerMonster::UpdateEmotes(const Monster& monster, int elapsedMs) {
    if (m_emoteMs > 0) m_emoteMs -= elapsedMs;
    if (m_emoteMs > 0) return;
    m_emoteMs = PickTime(m_behavior->minEmoteMs, m_behavior->maxEmoteMs);
    if (RollPercent(m_behavior->emoteChance) && monster.CanPlayAnimation(AnimationSet_Type::Emote)) {
        AddTemporaryState("Emote");
    }
}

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
            return KillMe(monster.GetDismissBehavior());
        }
    }
}

void ControllerMonster::DebugRender() {
    ControllerAI::DebugRender();
    m_anger.DebugRender();
}

// --- What others do to it --------------------------------------------------------------------------------------------

void ControllerMonster::Confuse(int ms) { GetExecutingState()->Confused(ms); }
void ControllerMonster::BeginStun() { GetExecutingState()->BeginStun(); }
void ControllerMonster::EndStun() { GetExecutingState()->EndStun(); }
void ControllerMonster::BeginKnockdown() { GetExecutingState()->BeginKnockdown(); }
void ControllerMonster::EndKnockdown() { GetExecutingState()->EndKnockdown(); }
void ControllerMonster::BeginTakeHit() { GetExecutingState()->BeginTakeHit(); }
void ControllerMonster::EndTakeHit() { GetExecutingState()->EndTakeHit(); }
void ControllerMonster::BeginSleep() { GetExecutingState()->BeginSleep(); }
void ControllerMonster::EndSleep() { GetExecutingState()->EndSleep(); }
void ControllerMonster::BeginImmobilize() { GetExecutingState()->BeginImmobilize(); }
void ControllerMonster::EndImmobilize() { GetExecutingState()->EndImmobilize(); }
void ControllerMonster::BeginTrap() { GetExecutingState()->BeginTrap(); }
void ControllerMonster::EndTrap() { GetExecutingState()->EndTrap(); }

// Only a longer fright replaces the present one.
void ControllerMonster::ScareMe(unsigned scarerId, float ms) {
    if (!GetExecutingState()->RespondsToFear() || ms <= static_cast<float>(m_scaredMs)) return;
    m_scaredMs = ToInt(ms);
    SetState("Scared", {scarerId, 0, 0, {}});
}

bool ControllerMonster::CanFlee() const {
    return m_fleeCount < m_behavior->maxFleeCount && m_fleeMs <= 0 && RollPercent(m_behavior->fleeChance);
}

// --- Where it is at home ---------------------------------------------------------------------------------------------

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
    if (GetExecutingState()->UsePathPositionAsHome()) return monster->GetCoords();
    const auto* leader = ObjectManager::GetObject<Character>(monster->GetLeader());
    if (leader && const_cast<ControllerMonster*>(this)->CanMove()) return leader->GetPathPosition();
    return monster->GetSpawnPoint();
}

void ControllerMonster::TeleportToLeader(Character* leader) {
    const Monster* monster = GetMonster();
    if (!leader || !monster) return;
    constexpr float kGap = 0.5f;
    WorldVec3 place;
    leader->GetDefenseSlots().RequestSlot(place, monster->GetObjectId(),
                                          monster->GetRadius() + leader->GetRadius() + kGap, true);
    if (!place.GetRegion()) return;
    Teleport(WorldCoords(place));
    GoToIdleState();
}

}  // namespace GAME
