#pragma once

#include <array>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/events/EventManager.h"
#include "engine/geometry/Geometry.h"
#include "engine/objects/UniqueId.h"
#include "game/character/AngerManager.h"
#include "game/character/controller/ControllerAI.h"
#include "game/foundation/Seldom.h"
#include "game/items/loot/LootContainer.h"
#include "game/monsters/MonsterBehavior.h"

namespace GAME {

class Entity;
class Monster;
class Proxy;

// A skill that a monster uses now and then in place of its normal attack. Times are milliseconds.
struct SpecialAttackSkill {
    unsigned skillId = 0;
    int timeout = 0;      // from finding the first enemy to the first use
    int delay = 0;        // between two uses
    int delayLeft = 0;    // ms, always counts down
    int timeoutLeft = 0;  // ms, counts down only in a fight
    unsigned chance = 0;  // percent
    SkillUseRange range{};
};

// What a leader has told a monster to do. Without a target it is to go to the place.
struct LeaderOrder {
    unsigned requesterId = 0, targetId = 0;
    WorldVec3 place;
};

// The controller of a monster, made from the record that the monster's record names. It gathers anger, picks enemies
// and skills, sends and answers distress calls, and drops the monster's loot; its states decide what to do with all
// that. Allies, pets and bosses have controllers derived from it.
class ControllerMonster : public ControllerAI, public ILootContainer {
    GAME_CLASS(ControllerMonster)
public:
    static constexpr unsigned kNumSpecialAttacks = 5;
    static constexpr unsigned kNumBuffs = 3;

    ControllerMonster();
    ~ControllerMonster() override;

    Monster* GetMonster() const;  // null when it is gone

    void Load(const LoadTable&) override;
    void PostParentAttached() override;
    void Update(int elapsedMs) override;
    void AddToFootprint(Footprint&) const override;
    void DebugRender() override;
    void RegisterStates() override;
    void RegisterTemporaryStates() override;
    void InitializeStates() override;
    // Whether outside code may set a state now: the states are registered, and the monster is neither killed nor held.
    bool MayChangeState() const;
    void TakeOver(ControllerMonster& last);  // replaces the last controller of its monster
    void ForgetDeadMonster();                // resets skills, loot and timers before it drives another monster

    // --- What happens to the monster --------------------------------------------------------------------------------
    void ProjectileNotification(unsigned projectileId) override;
    void UnderAttack(unsigned attackerId) override;
    void AllyAttacked(unsigned allyId, unsigned attackerId) override;
    void FactionChanged() override { ClearAnger(); }
    void MoveStopped() override { BeginStateAgain(); }
    void ScareMe(unsigned scarerId, float ms) override;
    void TauntMe(float anger, unsigned taunterId) override;
    void BeginDeath() override;
    void Confuse(int ms);
    void BeginStun() override;  // these are forwarded to the current state
    void EndStun() override;
    void BeginKnockdown() override;
    void EndKnockdown() override;
    void BeginTakeHit() override;
    void EndTakeHit() override;
    void BeginSleep() override;
    void EndSleep() override;
    void BeginImmobilize() override;
    void EndImmobilize() override;
    void BeginTrap() override;
    void EndTrap() override;

    // --- Virtual operations of its own -------------------------------------------------------------------------------
    virtual float ProcessAngerTarget(const Character&, int ms);  // the anger from seeing it for that time
    virtual unsigned GetMostHatedEnemy();                        // the enemy it would attack now; 0: none
    virtual bool ShouldCareAboutDistressCall(unsigned callerId);
    virtual void TransferAnger(ControllerMonster& other);
    virtual void Teleported(const WorldCoords&) {}
    virtual unsigned ChooseBestSkillOverride(unsigned /*targetId*/, bool /*checkReach*/) {
        return 0;
    }  // 0: no override
    virtual bool ClosestEnemyFoundOverride(unsigned /*enemyId*/, float /*distance*/) { return false; }  // true: handled
    virtual bool ShouldAlwaysLookForClosestEnemy() { return false; }
    virtual void AngerUpdate(int elapsedMs);
    virtual void FindEnemy();
    virtual void SkillsWereReplaced() {}  // called after a monster spawned from the dead one's bones takes over

    // --- Friends and foes -------------------------------------------------------------------------------------------
    // Appends the living characters that the monster can see, in the world's order. Quest pets don't count as pets.
    void GetCharactersInSphere(std::vector<Character*>& out, Region*, const Sphere&, bool foes, bool includePets) const;
    void GetFoesInSphere(std::vector<Character*>& out, Region*, const Sphere&, bool ignorePets) const;
    void GetFriendsInSphere(std::vector<Character*>& out, Region*, const Sphere&, bool ignorePets) const;
    bool InPursuitRange(unsigned characterId) const;
    bool IsEnemyValid(unsigned enemyId) const;  // destructibles are valid too
    void FindEnemyUpdate(int elapsedMs);
    void FindClosestEnemy(Character*, float distance);
    Character* PickRandomEnemyInView() const;  // null: none
    AngerManager& GetAngerManager() { return m_anger; }
    void SetMostHatedEnemy(unsigned enemyId) { m_anger.SetMostHatedEnemy(enemyId); }
    unsigned GetEnemyIgnoringMostHated() const { return m_anger.GetCurrentTargetNotMostHated(); }
    // Forgets all enemies, which ends the fight.
    void ClearAnger() {
        m_anger.Clear();
        m_dueSkill = 0;
    }
    // Whether the monster was told to attack it, or has to break it on its way.
    bool IsChosenEnemy(unsigned id) const { return id != 0 && id == m_anger.GetMostHatedEnemyId(); }
    void NewLeader(unsigned /*leaderId*/) { ClearAnger(); }
    void ShowAngerLevels() const { m_anger.ShowAngerLevels(); }
    bool ShouldIgnorePets() const { return m_ignoresPets; }

    // --- Choosing skills: ids, 0 for none ---------------------------------------------------------------------------
    unsigned ChooseBestSkill(unsigned targetId, bool checkReach);
    static bool IsUnavailable(unsigned skillId);  // the skill exists, but can't be used now
    // A berserk or chained skill, which is the best one until it is used or the fight ends. It is also dropped when the
    // monster finds no way to its enemy, because another skill may reach farther.
    void SetDueSkill(unsigned id) { m_dueSkill = id; }
    bool IsSkillInProperRange(unsigned targetId, SkillUseRange) const;
    unsigned ChooseBestBuffSelfSkill() const;
    unsigned ChooseBestAllyToBuff(const std::string& buffName) const;  // returns a character's id
    void TryToHealAlly();
    bool ShouldHealAlly(unsigned /*allyId*/) const { return m_healMs <= 0; }
    bool LeadTarget() const;           // whether to aim ahead of a moving target
    void SkillUsed(unsigned skillId);  // starts the skill's delay
    void EnableSkills(bool enable) { m_skillsEnabled = enable; }
    bool AreSkillsEnabled() const { return m_skillsEnabled; }

    // The monster sets these from its record.
    void SetDefaultAttackSkill(unsigned id) { m_defaultSkill = id; }
    void SetNormalAttackSkill(unsigned id) { m_normalSkill = id; }
    void SetBerserkSkill(unsigned id) { m_berserkSkill = id; }
    void SetDyingSkill(unsigned id) { m_dyingSkill = id; }
    void SetInitialSkill(unsigned id) { m_initialSkill = id; }
    void SetHealSkill(unsigned id, int delayMs) { m_healSkill = id, m_healDelayMs = delayMs; }
    void SetBuffSelfSkill(unsigned id) { m_buffSelfSkills[0] = id; }
    void SetBuffSelf2Skill(unsigned id) { m_buffSelfSkills[1] = id; }
    void SetBuffSelf3Skill(unsigned id) { m_buffSelfSkills[2] = id; }
    void SetBuffOtherSkill(unsigned id) { m_buffOtherSkills[0] = id; }
    void SetBuffOther2Skill(unsigned id) { m_buffOtherSkills[1] = id; }
    void SetBuffOther3Skill(unsigned id) { m_buffOtherSkills[2] = id; }
    void SetChainInitialSkill(unsigned id) { m_chainInitialSkill = id; }
    void SetChainNextSkill(unsigned id) { m_chainNextSkill = id; }
    void SetChainBehavior(ChainedSkillBehavior behavior) { m_chainBehavior = behavior; }
    void SetSpecialAttackSkill(unsigned index, const SpecialAttackSkill&);  // restarts its countdowns
    void SetSkillRanges(float shortMin, float shortMax, float mediumMin, float mediumMax, float longMin, float longMax);

    unsigned GetDefaultSkillId() const { return m_defaultSkill; }
    unsigned GetNormalSkillId() const { return m_normalSkill; }
    unsigned GetBerserkSkillId() const { return m_berserkSkill; }
    unsigned GetDyingSkillId() const { return m_dyingSkill; }
    unsigned GetInitialSkillId() const { return m_initialSkill; }
    unsigned GetHealSkillId() const { return m_healSkill; }
    unsigned GetBuffSelfSkillId() const { return m_buffSelfSkills[0]; }
    unsigned GetBuffSelf2SkillId() const { return m_buffSelfSkills[1]; }
    unsigned GetBuffSelf3SkillId() const { return m_buffSelfSkills[2]; }
    unsigned GetBuffOtherSkillId() const { return m_buffOtherSkills[0]; }
    unsigned GetBuffOther2SkillId() const { return m_buffOtherSkills[1]; }
    unsigned GetBuffOther3SkillId() const { return m_buffOtherSkills[2]; }
    unsigned GetChainInitialSkill() const { return m_chainInitialSkill; }
    unsigned GetChainNextSkill() const { return m_chainNextSkill; }
    ChainedSkillBehavior GetChainBehavior() const { return m_chainBehavior; }
    const SpecialAttackSkill& GetSpecialAttackSkillInfo(unsigned index) const { return m_specialAttacks[index]; }
    unsigned GetSpecialAttackSkillId(unsigned index) const { return m_specialAttacks[index].skillId; }
    float GetShortRangeMin() const { return GetRange(SkillUseRange::Short).min; }
    float GetShortRangeMax() const { return GetRange(SkillUseRange::Short).max; }
    float GetMediumRangeMin() const { return GetRange(SkillUseRange::Medium).min; }
    float GetMediumRangeMax() const { return GetRange(SkillUseRange::Medium).max; }
    float GetLongRangeMin() const { return GetRange(SkillUseRange::Long).min; }
    float GetLongRangeMax() const { return GetRange(SkillUseRange::Long).max; }

    // --- Moving -----------------------------------------------------------------------------------------------------
    bool CanMove() override;
    WorldVec3 GetHomePosition() const;
    bool IsOffItsLeash() const;  // too far from home to fight, and able to go back
    void TeleportToLeader(Character* leader);
    void TeleportAndRest(const WorldCoords&);  // teleports there, and gives up what it was doing
    const std::vector<UniqueId>& GetPatrolPoints() const { return m_patrolPoints; }
    void ReplacePatrolPoints(const std::vector<UniqueId>& points) { m_patrolPoints = points, m_patrolPoint = 0; }
    unsigned GetCurrentPatrolPoint() const { return m_patrolPoint; }
    void SetCurrentPatrolPoint(unsigned index) { m_patrolPoint = index; }
    void SetProxyId(const UniqueId& id) { m_proxyId = id; }  // the proxy that spawned the monster
    Proxy* GetProxy() const;                                 // null: it isn't loaded, or there is none

    // --- Loot -------------------------------------------------------------------------------------------------------
    void DropLoot();  // once, when the monster dies
    bool HasLootDropped() const { return m_loot && m_loot->IsDone(); }
    void GetDropMiscItems(std::vector<ItemReplicaInfo>& out) const;  // a fresh roll at each call
    void WriteSimulationInformation() const;
    // The treasure that appears where the monster dies. An existing treasure proxy is kept unless `replace` is set.
    void SetTreasureProxy(const std::string& record, bool replace);
    Proxy* GetTreasureProxy() const;  // null: none, or it has been placed
    void PlaceTreasureProxy();        // the world then owns it
    WorldCoords GetLootDropCoords() const override;
    float GetLootDropRadius() const override { return 0; }
    unsigned GetLootDropGroup() const override { return GetObjectId(); }

    // --- State that its states share --------------------------------------------------------------------------------
    bool CanFlee();  // rolls its chance
    void IncrementFleeCount() { ++m_fleeCount; }
    void ResetFleeTimer() { m_fleeMs = m_behavior->fleeDelayMs; }
    bool StillScared() const { return m_scaredMs > 0; }
    // Keeps an order that the current state can't carry out. A new order replaces an older one.
    void PutOffOrder(const LeaderOrder& order) { m_order.Edit() = order; }
    void ForgetOrder() { m_order.Reset(); }
    void SetLowHealthDue(bool isDue) { m_isLowHealthDue = isDue; }  // low life that the state can't answer yet
    bool ShouldPlayRallyOrAlert() { return std::exchange(m_isRallyOrAlertDue, false); }
    int GetConfusedTime() const { return m_confusedMs; }
    void SetConfusedTime(int ms) { m_confusedMs = ms; }
    int GetSwingTimer() const { return m_swingMs; }  // ms until the next attack
    void ZeroSwingTimer() { m_swingMs = 0; }
    void ResetSwingTimer();
    int GetFollowersJoined() const { return m_followersJoined; }
    void SetFollowersJoined(int count) { m_followersJoined = count; }
    bool CanPlayStartupAnim() const { return m_playsStartupAnimation; }
    void SetPlayStartupAnim(bool play) { m_playsStartupAnimation = play; }
    int GetLifeTime() const { return m_lifetimeMs; }  // ms until the monster dies by itself; 0: never
    void SetLifetime(int ms) { m_lifetimeMs = ms; }
    bool NeedsDeathUpdate() const override { return m_needsDeathUpdate; }
    void SetNeedsDeathUpdate(bool needs) { m_needsDeathUpdate = needs; }
    void BeginDyingSkill();  // gives it time to strike
    bool HasEndedDyingSkill() const { return m_dyingSkillMs <= 0; }

    // --- Its record -------------------------------------------------------------------------------------------------
    const MonsterChances& GetChances() const { return m_chances; }
    int GetPursuitTime() const { return m_behavior->pursuitMs; }
    float GetMaxPursuitDistance() const { return m_behavior->maxPursuitDistance; }
    FleeBehavior GetFleeBehavior() const { return m_behavior->flee; }
    FleeTarget GetFleeTarget() const { return m_behavior->fleeTarget; }
    unsigned GetFleeChance() const { return m_chances.flee; }
    int GetFleeTime() const { return m_behavior->fleeMs; }
    float GetFleeDistance() const { return m_behavior->fleeDistance; }
    bool GetClearAngerWhenFleeing() const { return m_behavior->clearAngerWhenFleeing; }
    bool GetResetOriginAfterFleeing() const { return m_behavior->resetOriginAfterFleeing; }
    RoamBehavior GetRoamBehavior() const { return m_behavior->roam; }
    SkillUseBehavior GetBuffSelfBehavior() const { return m_behavior->buffSelf; }
    SkillUseBehavior GetBuffAllyBehavior() const { return m_behavior->buffAlly; }
    SkillUseBehavior GetDebuffEnemyBehavior() const { return m_behavior->debuffEnemy; }
    unsigned GetChanceToRespondToDistressCall() const { return m_behavior->chanceToRespondToDistressCall; }
    const std::string& GetDistressResponseGroup() const { return m_behavior->distressResponseGroup; }
    DistressResponseBehavior GetDistressResponseBehavior() const { return m_behavior->distressResponse; }
    unsigned GetHealLeaderHealthPercentage() const { return m_behavior->healLeaderHealthPercentage; }
    unsigned GetHealAllyHealthPercentage() const { return m_behavior->healAllyHealthPercentage; }
    LeaderBehavior GetLeaderBehavior() const { return m_behavior->leader; }
    float GetLeaderDistance() const { return m_behavior->leaderDistance; }
    int GetMaxFollowers() const { return m_behavior->maxFollowers; }
    float GetMinWanderDistance() const { return m_behavior->minWanderDistance; }
    float GetWanderDistance() const { return m_behavior->wanderDistance; }
    float GetMinRoamDistance() const { return m_behavior->minRoamDistance; }
    float GetRoamDistance() const { return m_behavior->roamDistance; }
    float GetTeleportToLeaderDistance() const { return m_behavior->teleportToLeaderDistance; }
    unsigned GetChanceToIdleOnPatrol() const { return m_behavior->chanceToIdleOnPatrol; }
    int GetMinPatrolIdleTime() const { return m_behavior->minPatrolIdleMs; }
    int GetMaxPatrolIdleTime() const { return m_behavior->maxPatrolIdleMs; }
    float GetInnerViewDistance() const { return m_behavior->innerViewDistance; }
    float GetMaxYViewDistance() const { return m_behavior->maxYViewDistance; }
    int GetMinTimeBeforeRoam() const { return m_behavior->minMsBeforeRoam; }
    int GetMaxTimeBeforeRoam() const { return m_behavior->maxMsBeforeRoam; }
    float GetDodgeDistance() const { return m_behavior->dodgeDistance; }
    float GetDodgeChance() const { return static_cast<float>(m_chances.dodge); }
    float GetMinDodgeDistance() const { return m_behavior->minDodgeDistance; }
    unsigned GetRepositionChance() const { return m_behavior->repositionChance; }
    unsigned GetRandomRepositionChance() const { return m_chances.randomReposition; }
    bool IgnoreSleepingEnemies() const { return m_behavior->ignoreSleepingEnemies; }
    float GetAngerTolerance() const { return m_behavior->angerTolerance; }
    float GetEnemyTooCloseDistance() const { return m_behavior->enemyTooClose; }
    unsigned GetIgnorePetChance() const { return m_behavior->ignorePetsChance; }
    int GetIgnorePetInterval() const { return m_behavior->ignorePetsIntervalMs; }

protected:
    int PickTime(int minMs, int maxMs) const;
    void SetChances(const MonsterChances& chances) { m_chances = chances; }

private:
    static constexpr int kSearchMs = 200;  // between two searches for enemies
    static constexpr int kBuffCheckMs = 4000;

    struct Range {
        float min = 0, max = 0;  // metres
    };
    // The nearest enemy found by a search.
    struct CloseEnemy {
        WorldVec3 seenFrom;
        unsigned id = 0;
        float distance = 0;
    };

    const Range& GetRange(SkillUseRange range) const { return m_ranges[static_cast<int>(range)]; }
    void FillPatrolPoints(const Entity& member, const char* groupType);

    // The steps of an update
    void UpdateMind(Monster&, int elapsedMs);
    void CountDown(const Monster&, int elapsedMs);
    static bool IsStriking(const Monster&);  // emotes, heals and buffs wait for the end of an attack
    void UpdateEmotes(const Monster&, int elapsedMs);
    void UpdateHealing(const Monster&, int elapsedMs);
    void UpdateLowHealth(const Monster&);
    void RepeatOrder();
    void UpdateRandomAnger(int elapsedMs);
    void UpdateDeathFromEnemy(const Monster&, int elapsedMs);
    void DieIfEnemyInRange(const Monster&);
    bool ShouldFindClosestEnemy();
    void LookForClosestEnemy(CloseEnemy& last);
    void UpdateBuffs(const Monster&, int elapsedMs);
    void BuffSelf();
    void BuffAlly();

    void EndCrowdControl(void (ControllerAIState::*end)());
    Sphere GetSight(float radius) const;  // around the monster
    Character* GetNewTarget();
    bool HasInReach(const Character& foe) const;  // whether one of its attacks reaches the foe
    bool IsDueSkillBest(unsigned targetId, bool checkReach);
    void UseSkillOnAlly(unsigned allyId, unsigned skillId);
    void OnLevelUnloading(const GameEvent_LevelUnloading&);

    // The members that every update reads are kept together.
    const MonsterBehavior* m_behavior = &MonsterBehavior::GetDefault();
    std::array<SpecialAttackSkill, kNumSpecialAttacks> m_specialAttacks;
    int m_ignorePetsMs = 5000;
    int m_swingMs = 0, m_fleeMs = 0, m_scaredMs = 0;
    int m_projectileMs = 0, m_attackedAngerMs = 0;
    int m_emoteMs, m_lifetimeMs = 0, m_healMs = 0, m_buffCheckMs = kBuffCheckMs;
    int m_randomAngerMs = 3000;
    int m_deathCheckMs = kSearchMs, m_deathDelayMs = -1, m_dyingSkillMs = 0;
    int m_findEnemyMs = 0;
    float m_angerSightMs = 0;
    bool m_isFirstUpdate = true;
    bool m_isEngaged = false;  // it has found its first enemy
    bool m_hadRandomAnger = false;
    bool m_isHealDue = false, m_isLowHealthDue = false;
    bool m_ignoresPets = false;
    bool m_skillsEnabled = true;
    bool m_isRallyOrAlertDue = true;
    bool m_playsStartupAnimation = false;
    bool m_needsDeathUpdate = false;
    Seldom<LeaderOrder> m_order;

    AngerManager m_anger;
    std::unique_ptr<LootContainer> m_loot;  // null until the monster dies
    unsigned m_treasureProxy = 0;
    EventHandler<ControllerMonster, GameEvent_LevelUnloading> m_unloadingHandler;  // registered when the monster dies

    MonsterChances m_chances = m_behavior->chances;
    unsigned m_fleeCount = 0;
    int m_confusedMs = 0;
    int m_followersJoined = 0;
    std::vector<UniqueId> m_patrolPoints;
    unsigned m_patrolPoint = 0;
    UniqueId m_proxyId;

    unsigned m_defaultSkill = 0, m_normalSkill = 0, m_berserkSkill = 0, m_dyingSkill = 0, m_initialSkill = 0;
    unsigned m_dueSkill = 0, m_healSkill = 0;
    int m_healDelayMs = 0;
    std::array<unsigned, kNumBuffs> m_buffSelfSkills{}, m_buffOtherSkills{};
    unsigned m_chainInitialSkill = 0, m_chainNextSkill = 0;
    ChainedSkillBehavior m_chainBehavior{};
    std::array<Range, 4> m_ranges{{{0, 20}, {0, 4}, {4, 8}, {8, 16}}};  // by SkillUseRange
};

}  // namespace GAME
