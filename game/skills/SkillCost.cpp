/*
 * Works out what a use of the skill costs, takes the mana, runs the cooldown and decides whether
 * the skill can be used now. Mana cost, cooldown and the skill's own attributes come from one cost
 * basis, which is rebuilt when the manager's change count differs from the one it was built with.
 * Charge pays first and then starts the cooldown, EndCooldown counts it down, and SetAvailability
 * compares both with the present state and leaves a single reason. Without a manager the change
 * count is 0, which turns the caching off.
 */
#include <algorithm>

#include "engine/core/Numbers.h"
#include "engine/network/ConnectionManager.h"
#include "game/core/EntryPoints.h"
#include "game/core/GameEngine.h"
#include "game/inventory/EquipmentTypes.h"
#include "game/items/equipment/WeaponTypes.h"
#include "game/skills/LinkedSkills.h"
#include "game/skills/SkillCostBasis.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/buffs/Skill_Modifier.h"
#include "game/skills/manager/SkillManagerBase.h"

namespace GAME {
namespace {

constexpr float kShortestCooldown = 0.1f;  // ms

// 25 percent takes 80 down to 60. Above 100 percent the result is negative, so callers have to
// deal with that themselves.
float Reduce(float amount, float percent) { return (1 - percent * 0.01f) * amount; }

// Without the floor, a large reduction would give mana back: 120 percent off 50 is -10, which
// becomes 0.
float ReduceManaCost(float cost, float percent) { return std::max(Reduce(cost, percent), 0.0f); }

}  // namespace

// --- Mana ------------------------------------------------------------------------------------------------------------

void Skill::Charge() {
    SubtractManaCost();
    StartCooldown();
}

float Skill::GetManaCost() const {
    return ReduceManaCost(GetCostBasis().numbers.manaCost,
                          GetTotalSkillAttribute(SkillAttributeType::ManaCostReduction, true));
}

// Leaves out chance-based reductions, so that the skill's availability doesn't flicker from frame to frame.
float Skill::GetCertainManaCost() const {
    return ReduceManaCost(GetCostBasis().numbers.manaCost,
                          GetTotalSkillAttribute(SkillAttributeType::ManaCostReduction, false));
}

bool Skill::IsManaAvailable() const { return GetManager().GetCurrentMana() >= GetCertainManaCost(); }

void Skill::SubtractManaCost() {
    // The modifiers enabled at this moment are noted before the mana is taken, because
    // AddOwnProjectileModifier later goes by this list for projectiles of the cast. Clearing it
    // first drops what the previous use paid for.
    m_paidProjectileModifiers.clear();
    ForEachSkill<Skill_ProjectileModifier>(m_modifiers, [this](const Skill& modifier) {
        if (modifier.IsSkillEnabled()) m_paidProjectileModifiers.push_back(modifier.GetObjectId());
    });
    GetManager().SubtractMana(GetManaCost());
}

// --- Paying once for each use ----------------------------------------------------------------------------------------

int Skill::TakeHitIteration() const { return m_hitIteration == 1 ? m_hitIteration++ : 0; }

// A use whose hit has announced nothing pays at a later one.
void Skill::EndHit() {
    if (GetHitIteration() == 1) ClearHitIteration();
}

// True once for each use: at 0 or 1 the count moves to 2 and the use is still to be paid, at 2 it
// has been paid already. TakeHitIteration also leaves 2 behind when it hands out its 1, so after
// that this returns false.
bool Skill::CountAsPaid() {
    constexpr int kPaid = 2;
    return std::exchange(m_hitIteration, kPaid) < kPaid;
}

// --- Cooldown --------------------------------------------------------------------------------------------------------

float Skill::GetCooldownTime() const {
    const float time = GetCostBasis().numbers.cooldownTime * 1000;
    // Neither the skill's own cooldown reduction nor the character's shortens the cooldown of an
    // item skill.
    if (m_isItemSkill) return time;
    // Not held at 0 as the mana cost is: 110 percent off 2000 ms gives -200, which StartCooldown
    // then ignores.
    return Reduce(time, GetTotalSkillAttribute(SkillAttributeType::CooldownReduction, true));
}

void Skill::StartCooldown() {
    const float time = GetCooldownTime();
    if (time > kShortestCooldown) ReplaceCooldownTime(time, 0);
}

void Skill::ReplaceCooldownTime(float remainingMs, float totalMs) {
    // A call can lengthen a running cooldown but not shorten it: with 3000 ms left, a request for
    // 2000 changes nothing. The negated comparison also turns away NaN.
    if (!(remainingMs > 0) || remainingMs <= static_cast<float>(m_cooldownRemaining)) return;
    m_cooldownRemaining = BoundMs(remainingMs);
    // Without a total, the remaining time is the whole, so completion starts at 0. With 3000 ms
    // remaining of a total of 10000 it starts at 0.7.
    m_cooldownTotal = totalMs > 0 ? BoundMs(totalMs) : m_cooldownRemaining;
    m_reason = Skill_UseQuery::CoolingDown;
    m_isCoolingDown = true;
    if (m_manager) m_manager->WakeSkills();
}

void Skill::ApplyDisruptionCooldownTime(float ms) {
    if (m_acceptsDisruption) ReplaceCooldownTime(ms, 0);
}

void Skill::EndCooldown(int ms) {
    // Zero or a negative time ends the cooldown at once. Otherwise it counts down and stops at 0:
    // 500 less 200 leaves 300, 500 less 700 leaves 0. The cooling-down flag follows at the next
    // SetAvailability.
    m_cooldownRemaining = ms > 0 ? static_cast<int>(std::max<int64_t>(int64_t{m_cooldownRemaining} - ms, 0)) : 0;
}

// With 1500 ms left of 2000 this is 0.25. A total of 0 means that no cooldown has been set, which
// counts as complete and must not be divided by.
float Skill::GetCooldownCompletion() const {
    if (m_cooldownTotal <= 0) return 1;
    return 1 - static_cast<float>(m_cooldownRemaining) / static_cast<float>(m_cooldownTotal);
}

// --- Availability ----------------------------------------------------------------------------------------------------

// Called every frame. Everything but mana and cooldown is cached until the manager's change count changes.
bool Skill::SetAvailability(Character&, bool ignoreMana, bool ignoreCooldown) {
    const unsigned changeCount = GetManagersChangeCount();
    if (changeCount == 0 || m_needsChangeCount != changeCount) WorkOutNeeds();
    const bool isOutOfMana = m_neededMana > 0 && GetManager().GetCurrentMana() < m_neededMana;
    // Wakes the skills only on the change to being out of mana, not on each frame that stays
    // there.
    if (isOutOfMana && !m_isOutOfMana && m_manager) m_manager->WakeSkills();
    m_isOutOfMana = isOutOfMana;
    m_isCoolingDown = m_cooldownRemaining > 0;

    // The order decides which reason is reported when several hold. The ignore arguments affect
    // only the reason: the flags keep the true state, which UseDefaultWhenUnavailable reads.
    if (m_isOutOfMana && !ignoreMana)
        m_reason = Skill_UseQuery::NotEnoughMana;
    else if (m_isCoolingDown && !ignoreCooldown)
        m_reason = Skill_UseQuery::CoolingDown;
    else if (m_isWeaponWrong)
        m_reason = Skill_UseQuery::WrongWeapon;
    else if (!m_hasLevel)
        m_reason = Skill_UseQuery::NoLevel;
    else
        m_reason = Skill_UseQuery::Available;
    return m_reason == Skill_UseQuery::Available;
}

// On the machines that don't control the character, the skill is enabled again only when the owner announces it.
void Skill::SetDisabled() {
    m_reason = Skill_UseQuery::NoLevel;
    m_state.enabled = false;
    if (m_manager) m_manager->WakeSkills();
}

void Skill::WorkOutNeeds() {
    m_needsChangeCount = GetManagersChangeCount();
    const bool wasUsed = m_costBasis != nullptr;  // most skills of a monster are never used
    m_neededMana = GetCertainManaCost();
    // GetCertainManaCost has built a cost basis as a side effect. It is dropped again if there was
    // none before, since only the mana figure is needed here.
    if (!wasUsed) m_costBasis.reset();
    m_hasLevel = GetCurrentLevel() != 0;
    m_isWeaponWrong = !QualifyingWeapon() || !QualifyingHandState();
}

unsigned Skill::GetManagersChangeCount() const { return m_manager ? m_manager->GetChangeCount() : 0; }

bool Skill::UseDefaultWhenUnavailable() const {
    return m_isWeaponWrong || (m_isOutOfMana && m_usesDefaultWhenOutOfMana) ||
           (m_isCoolingDown && m_usesDefaultWhenCoolingDown);
}

bool Skill::IsSkillEnabled() const {
    return (m_state.enabled && m_state.level > 0) || GetWarmUpWasActive() || m_projectilesEnabled;
}

// A copy begins what its original has begun, however late. By then the original may already wait for the cooldown.
bool Skill::MayBegin() const {
    const Character* parent = GetManager().GetParent();
    const bool isCopy = parent && !GetConnections().IsControlledHere(parent->GetObjectId());
    return IsSkillEnabled() || (isCopy && m_state.level > 0);
}

bool Skill::QualifyingWeapon() const {
    const std::vector<Weapon_Type>& qualifying = GetSkillProfile().GetQualifyingWeapons();
    if (qualifying.empty()) return true;
    Weapon_Type right = Weapon_Type::Unknown, left = Weapon_Type::Unknown;
    GetManager().GetWeaponTypes(right, left);
    return IsQualifyingWeapons(right, left, qualifying);
}

bool Skill::IsQualifyingWeapons(Weapon_Type a, Weapon_Type b, const std::vector<Weapon_Type>& qualifying) {
    return qualifying.empty() ||
           std::ranges::any_of(qualifying, [=](Weapon_Type type) { return type == a || type == b; });
}

bool Skill::QualifyingHandState() const {
    constexpr EquipmentHandTypes kDualRangedOrRanged2h =
        EquipmentHandTypes::Ranged1hLeft | EquipmentHandTypes::Ranged2h;
    const EquipmentHandTypes wanted = GetSkillProfile().GetQualifyingDualWeapons();
    const bool wantsNoWeapons = GetSkillProfile().GetQualifyingNoWeapons();
    if (wanted == EquipmentHandTypes::None && !wantsNoWeapons) return true;

    const EquipManager_HandState hands = GetManager().GetHandState();
    bool qualifies = true;
    if (HasHandTypes(wanted, EquipmentHandTypes::MeleeLeft)) qualifies = hands == EquipManager_HandState::DualHanded;
    if (HasHandTypes(wanted, EquipmentHandTypes::Ranged1hLeft))
        qualifies = qualifies && hands == EquipManager_HandState::DualRanged;
    // Replaces the earlier result instead of narrowing it. A skill that wants both Ranged1hLeft
    // and Ranged2h was held to DualRanged by the test above, but a two-handed ranged weapon must
    // pass as well.
    if (HasHandTypes(wanted, kDualRangedOrRanged2h))
        qualifies = hands == EquipManager_HandState::DualRanged || hands == EquipManager_HandState::Ranged2h;
    return qualifies && (!wantsNoWeapons || hands == EquipManager_HandState::Unarmed);
}

EquipmentHandTypes Skill::AllowDualWieldWeapons() const {
    return GetCurrentLevel() > 0 ? GetSkillProfile().GetQualifyingDualWeapons() : EquipmentHandTypes::None;
}

float Skill::GetRange() const {
    const GameConstants& constants = gGameEngine->GetConstants();
    switch (GetRangeProfile()) {
        case Skill_RangeProfile::Melee:
            return constants.meleeRange;
        case Skill_RangeProfile::Short:
            return constants.shortRange;
        case Skill_RangeProfile::Moderate:
            return constants.moderateRange;
        case Skill_RangeProfile::Long:
            return constants.longRange;
        case Skill_RangeProfile::Maximum:
            return constants.maximumRange;
        case Skill_RangeProfile::Boss:
            return constants.bossRange;
    }
    return 1;
}

// --- The cost basis --------------------------------------------------------------------------------------------------

const Skill::CostBasis& Skill::GetCostBasis() const {
    const unsigned changeCount = GetManagersChangeCount();
    if (!m_costBasis) m_costBasis = std::make_unique<CostBasis>();
    if (changeCount == 0 || m_costBasis->changeCount != changeCount) {
        // Starts from an empty basis because the collecting calls add to what they are given;
        // filling the old one again would count everything twice.
        CostBasis basis;
        basis.changeCount = changeCount;
        GetSkillModifierData(basis.numbers, true);
        basis.attributes.LeaveChancesOut();
        CollectSkillAttributes(basis.attributes);
        *m_costBasis = basis;
    }
    return *m_costBasis;
}

SkillProfile_Modifiers Skill::GetModifierSum() const { return GetCostBasis().numbers; }

int Skill::GetActiveDuration() const { return SecondsToMs(GetCostBasis().numbers.activeDuration); }

void Skill::CollectSkillAttributes(SkillAttributeAccumulator& sum) const {
    GetSkillProfile().GetSkillAttributes(sum, GetCurrentLevel());
    AddModifierSkillAttributes(sum);
}

float Skill::GetTotalSkillAttribute(SkillAttributeType type, bool withChance) const {
    const SkillAttributeAccumulator& certain = GetCostBasis().attributes;
    const float ofCharacter = GetManager().GetTotalSkillAttribute(type, withChance);
    if (!withChance || !certain.HasChances()) return certain.GetValue(type, false) + ofCharacter;

    // A new seed for each call means that two calls can give different totals, so a cost should be
    // asked for once and kept. Only the skill's own part is rolled here; the character's part
    // comes from the manager.
    SkillAttributeAccumulator rolled(gGameEngine->GetRandomGen().GenerateSeed());
    CollectSkillAttributes(rolled);
    return rolled.GetValue(type, true) + ofCharacter;
}

}  // namespace GAME
