/*
 * Accepts lasting effects for one character, spends them as time passes and passes the results on
 * to the character as damage, visual effects and loss of control. Damage lives in m_damages, one
 * record per type and attacker, and fixed values in m_fixed, one record per type; m_fixedValues
 * caches what m_fixed yields and has to be renewed when those records change. A full update marks
 * the tenths that are due, deals their damage and only then removes them. Additions clear
 * m_isQuiet; while it is set, the update in the header skips all of this.
 */
#include "game/combat/duration/DurationDamageManager.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/Footprint.h"
#include "engine/objects/ObjectManager.h"
#include "engine/physics/PhysicsUtil.h"
#include "game/character/Character.h"
#include "game/combat/CombatFeedback.h"
#include "game/combat/CombatManager.h"
#include "game/combat/duration/DamageTimeline.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionManager.h"
#include "game/items/Bonus.h"
#include "game/player/PlayStats.h"

namespace GAME {

namespace {

// Type 5 gives 32. The mask has 64 bits, so a type must be below 64 for the shift to be defined.
constexpr uint64_t GetBit(CombatAttributeType type) { return uint64_t{1} << static_cast<int>(type); }

// Validates data from other machines, which may send anything.
bool IsPossible(const DurationDamageInfo& info) {
    // NaN already fails the comparisons, so isfinite is there to refuse infinity. An effective
    // value of 0 is allowed, as stacking may leave nothing of a contribution.
    return info.base > 0 && std::isfinite(info.base) && info.effective >= 0 && std::isfinite(info.effective) &&
           info.duration >= 1 && std::isfinite(info.duration);
}

void ForEachPossible(CombatAttributeType type, const DurationDamageGroups& groups, auto add) {
    // The cast turns a negative type into a huge number, so one comparison covers both ends of the
    // range. The type later serves as a shift count and as an index into m_fixedValues.
    if (type == CombatAttributeType::Unknown || static_cast<unsigned>(type) >= kNumCombatAttributeTypes) return;
    for (const std::vector<DurationDamageInfo>& group : groups) {
        for (const DurationDamageInfo& info : group) {
            if (IsPossible(info)) add(info);
        }
    }
}

}  // namespace

// Defined here, like the destructor, because the vectors need the complete record classes, which
// the header only declares.
DurationDamageManager::DurationDamageManager() = default;

DurationDamageManager::~DurationDamageManager() = default;

// Has to run before anything is added, since Takes uses m_character without a null check.
void DurationDamageManager::AssignParents(Character* character, CombatManager* combatManager) {
    m_character = character;
    m_combatManager = combatManager;
}

// --- Adding ----------------------------------------------------------------------------------------------------------

bool DurationDamageManager::Takes(float value, float seconds) const {
    return value > 0 && seconds > 0 && m_character->IsAlive() && !m_character->IsInvincible();
}

// Scales only crowd control between players in PvP: 2 seconds at a multiplier of 0.5 become 1. The
// attacker is the one set last, so SetAttacker has to come before the additions. A negative
// multiplier counts as 0.
float DurationDamageManager::ModifyDuration(CombatAttributeType type, float seconds) const {
    if (!IsCrowdControl(type)) return seconds;
    const Character* attacker = ObjectManager::GetObject<Character>(m_attackerId);
    unsigned playerA, playerB;
    if (!attacker || !FactionManager::GetPvpIds(m_character, attacker, playerA, playerB)) return seconds;
    return seconds * std::max(gGameEngine->GetPvpCrowdControlDurationMultiplier(), 0.0f);
}

void DurationDamageManager::BeginNewAttack(ParametersCombatStyle style) {
    using enum ParametersCombatStyle;
    if (style != Retaliation && style != Debuff && style != Reflection) RemoveDamages(CombatAttributeType::Sleep);
}

void DurationDamageManager::RemoveDamages(CombatAttributeType type) {
    // m_isQuiet needs no change: it is false as long as m_fixed holds a record, so the next update
    // still runs in full, sees the value 0 and stops the effect.
    if (std::erase_if(m_fixed, [type](const auto& record) { return record.GetType() == type; })) RenewFixedValues();
}

void DurationDamageManager::AddDamage(CombatAttributeType type, float damagePerSecond, float seconds, unsigned sourceId,
                                      unsigned skillId, float modifier) {
    if (!Takes(damagePerSecond, seconds)) return;
    // The visual effect starts at once, although the damage itself waits for EndAttack.
    AddDamageEffect(type);
    // Records work in tenths of a second: 50 damage per second is stored as 5 per tenth.
    const float damage = damagePerSecond * 0.1f;
    GetRecord(type, m_attackerId).Add(ModifyDuration(type, seconds), {damage, damage, modifier, sourceId, skillId});
}

void DurationDamageManager::AddFixedDamage(CombatAttributeType type, float value, float seconds, unsigned sourceId,
                                           unsigned skillId) {
    if (!Takes(value, seconds)) return;
    // Unlike damage, the value isn't divided by ten: it holds during each tenth instead of adding
    // up.
    GetFixedRecord(type).Add(ModifyDuration(type, seconds), {value, value, 0, sourceId, skillId});
}

void DurationDamageManager::Hold(CombatAttributeType type, float seconds) {
    // The value 1 is enough for UpdateInvoluntaryEffect, which only tests for more than 0.
    // ModifyDuration is left out, so no PvP multiplier changes the time.
    if (Takes(1, seconds)) GetFixedRecord(type).Add(seconds, {1, 1});
    // This ends the attack for every record, so additions of an attack that is still open take
    // effect here too.
    EndAttack();
}

// Finds the record or creates an empty one. The reference holds only until the next record is
// added or removed, so callers use it at once and look it up again for the next addition.
DurationDamageRecord& DurationDamageManager::GetRecord(CombatAttributeType type, unsigned attackerId) {
    m_isQuiet = false;
    const auto found = std::ranges::find_if(m_damages, [=](const DurationDamageRecord& record) {
        return record.GetType() == type && record.GetAttackerId() == attackerId;
    });
    return found != m_damages.end() ? *found : m_damages.emplace_back(type, attackerId);
}

FixedDurationDamageRecord& DurationDamageManager::GetFixedRecord(CombatAttributeType type) {
    m_isQuiet = false;
    const auto found = std::ranges::find(m_fixed, type, &FixedDurationDamageRecord::GetType);
    return found != m_fixed.end() ? *found : m_fixed.emplace_back(type);
}

void DurationDamageManager::EndAttack() {
    for (DurationDamageRecord& record : m_damages) record.EndAttack();
    bool hasFixed = false;
    // The operator |= doesn't short-circuit, so EndAttack runs on every record even after one has
    // returned true.
    for (FixedDurationDamageRecord& record : m_fixed) hasFixed |= record.EndAttack();
    if (hasFixed) RenewFixedValues();
}

void DurationDamageManager::RemoveAllDamages() {
    // Dropping comes first, so that the update below finds no values and no records and stops
    // whatever is running.
    Drop();
    UpdateFxAndInfluence();
}

void DurationDamageManager::ImDead() {
    // The reverse order of RemoveAllDamages: effects are brought up to date while the values still
    // exist. After the drop, the involuntary effect and the influence are merely forgotten,
    // without a call to StopInvoluntaryEffect; only the visual effects are stopped.
    UpdateFxAndInfluence();
    Drop();
    m_influence = m_involuntaryEffect = {};
    UpdateDamageEffects();
}

void DurationDamageManager::Drop() {
    m_damages.clear();
    m_fixed.clear();
    // Tells a running ExecuteDamage that its index is void. An empty list wouldn't be proof
    // enough, because new records may arrive right after the drop.
    ++m_numDrops;
    RenewFixedValues();
}

// --- Current values --------------------------------------------------------------------------------------------------

void DurationDamageManager::RenewFixedValues() {
    const auto getSlows = [this] {
        return std::pair(GetFixedDamage(CombatAttributeType::AttackSpeed),
                         GetFixedDamage(CombatAttributeType::RunSpeed));
    };
    // Must be read before the cache is cleared. Speeds are recomputed only if one of the two slows
    // really differs afterwards.
    const auto before = getSlows();
    // A type whose record is gone isn't visited by the loop, so its old value would stay without
    // this.
    m_fixedValues.fill(0);
    for (const FixedDurationDamageRecord& record : m_fixed) {
        m_fixedValues[static_cast<int>(record.GetType())] = record.GetCurrentValue();
    }
    if (getSlows() != before) SetSpeedDirty();
}

int DurationDamageManager::GetFixedDamageDuration(CombatAttributeType type) const {
    const auto found = std::ranges::find(m_fixed, type, &FixedDurationDamageRecord::GetType);
    return found != m_fixed.end() ? found->GetDurationMs() : 0;
}

bool DurationDamageManager::IsPoisoned() const {
    return std::ranges::find(m_damages, CombatAttributeType::Poison, &DurationDamageRecord::GetType) != m_damages.end();
}

void DurationDamageManager::GetDamageData(std::vector<DamageData>& out) const {
    const auto append = [&out](const DurationDamageRecord& record) {
        out.push_back({static_cast<unsigned>(record.GetType()), record.GetTotal(), record.GetDurationMs()});
    };
    std::ranges::for_each(m_damages, append);
    std::ranges::for_each(m_fixed, append);
}

unsigned DurationDamageManager::CalculateAllocatedMemory() const {
    // Capacity rather than size, because reserved slots take up memory as well.
    size_t size =
        m_damages.capacity() * sizeof(DurationDamageRecord) + m_fixed.capacity() * sizeof(FixedDurationDamageRecord);
    for (const DurationDamageRecord& record : m_damages) size += record.CalculateAllocatedMemory();
    for (const DurationDamageRecord& record : m_fixed) size += record.CalculateAllocatedMemory();
    return static_cast<unsigned>(size);
}

// --- The frame -------------------------------------------------------------------------------------------------------

void DurationDamageManager::AddToFootprint(Footprint& footprint) const {
    // While quiet, Update touches just these two members.
    if (m_isQuiet) return footprint.AddMembers(m_textMs, m_isQuiet);
    footprint.Add(this);
    footprint.Add(m_damages.data(), m_damages.size() * sizeof(DurationDamageRecord));
    footprint.Add(m_fixed.data(), m_fixed.size() * sizeof(FixedDurationDamageRecord));
}

bool DurationDamageManager::IsQuiet() const {
    // A speed update that has just happened also keeps the manager awake: the flag is cleared in
    // ProcessDamage, which a quiet update doesn't reach. Likewise, summed damage must wait for its
    // text, and running effects for the update that stops them.
    return m_damages.empty() && m_fixed.empty() && m_damageEffects == 0 && !m_isSpeedDirty && !GetSpeedUpdate() &&
           m_textDamage == 0 && m_textModifier == 0 && m_involuntaryEffect == CombatAttributeType::Unknown &&
           m_influence == CombatAttributeType::Unknown;
}

void DurationDamageManager::UpdateDamages(int elapsedMs) {
    for (DurationDamageRecord& record : m_damages) record.Advance(elapsedMs);
    for (DurationDamageRecord& record : m_fixed) record.Advance(elapsedMs);
    // Comes before the damage, so that GetSpeedUpdate is already valid in ExecuteDamage. A slow
    // that changes later in this update, for example in Consume, sets the dirty flag again and is
    // handled by the next one.
    ProcessDamage(elapsedMs);
    float modifier = 0;
    const float damage = ExecuteDamage(modifier);
    ShowText(elapsedMs, damage, modifier);
    Consume();
    m_isQuiet = IsQuiet();
}

void DurationDamageManager::ProcessDamage(int) { m_hasSpeedUpdate = std::exchange(m_isSpeedDirty, false); }

// A tick may kill the character, and its death may add records or drop them all, so no reference to a record is held
// while damage is dealt.
float DurationDamageManager::ExecuteDamage(float& maxModifier) {
    float total = 0;
    bool isHurt = false;
    UpdateFxAndInfluence();
    const unsigned numDrops = m_numDrops;
    // Works by index and reads the size again each round, because DealDamage may make the vector
    // grow and move its elements.
    for (size_t i = 0; i < m_damages.size() && m_numDrops == numDrops && !m_character->IsDestroyed(); ++i) {
        if (!m_damages[i].IsDue()) continue;
        std::vector<unsigned> skillIds;
        const float damage = m_damages[i].Collect(skillIds, maxModifier);
        total += damage;
        // Type and attacker are copied into the arguments before the call, so they survive a drop
        // inside it.
        if (damage > 0) isHurt |= DealDamage(m_damages[i].GetType(), m_damages[i].GetAttackerId(), damage, skillIds);
    }
    if (isHurt && m_character->IsAlive()) {
        m_character->SetRagdollData({.type = 0, .strength = 1, .amplification = 0}, false);
    }
    if (GetSpeedUpdate()) m_character->ForceSpeedUpdate();
    // The total includes drained mana, for which DealDamage returns false, so this call can happen
    // without the character being hurt.
    if (total > 0) m_character->OnDurationDamage();
    return total;
}

bool DurationDamageManager::DealDamage(CombatAttributeType type, unsigned attackerId, float damage,
                                       const std::vector<unsigned>& skillIds) {
    // The last attacker gets the kill, so ticks after the killing one don't change the last attacker.
    const float life = m_character->GetCurrentLife();
    if (life > 0) m_character->SetLastAttackerId(attackerId);
    if (type == CombatAttributeType::ManaLeach) {
        // Taken before the subtraction, so the attacker gains no more than there was: a drain of
        // 30 from 12 mana gives 12.
        const float mana = std::min(damage, m_character->GetCurrentMana());
        m_character->SubtractMana(damage);
        CombatManager::GiveBonus({.bonusManaPoints = mana}, attackerId);
        return false;
    }
    // ApplyDamage isn't passed the attacker, so it has to be set first.
    m_combatManager->SetAttacker(attackerId);
    const bool isHurt =
        m_combatManager->ApplyDamage(damage, {PlayStatsDamageType::kCombatAttribute, type}, type, skillIds);
    if (isHurt && type == CombatAttributeType::LifeLeach) {
        // `life` dates from before the damage: a hit of 40 on 25 remaining life returns 25.
        CombatManager::GiveBonus({.bonusLifePoints = std::min(damage, life)}, attackerId);
    }
    return isHurt;
}

void DurationDamageManager::ShowText(int elapsedMs, float damage, float modifier) {
    m_textDamage += damage;
    m_textModifier = std::max(m_textModifier, modifier);
    m_textMs += elapsedMs;
    // Ticks are summed for a second and shown as one number: ten ticks of 5 appear as 50. The
    // clock restarts from 0, so time beyond the second isn't carried over.
    if (m_textMs < kTextPauseMs) return;
    CombatFeedback::ShowDamageOverTime(*m_character, m_attackerId, m_textDamage, m_textModifier);
    m_textMs = 0;
    m_textDamage = m_textModifier = 0;
}

void DurationDamageManager::Consume() {
    const auto consume = [](auto& records) {
        bool isAnyDue = false;
        for (DurationDamageRecord& record : records) {
            // Asked before Consume, which removes the due tenths. Fixed values can only change
            // through passing time if some tenth was due.
            isAnyDue |= record.IsDue();
            record.Consume();
        }
        std::erase_if(records, [](const DurationDamageRecord& record) { return record.IsOver(); });
        return isAnyDue;
    };
    consume(m_damages);
    if (consume(m_fixed)) RenewFixedValues();
}

// --- Visual and involuntary effects ----------------------------------------------------------------------------------

void DurationDamageManager::UpdateFxAndInfluence() {
    // Has to precede UpdateInfluence, which does nothing while an involuntary effect runs.
    UpdateInvoluntaryEffect();
    UpdateInfluence();
    UpdateDamageEffects();
}

void DurationDamageManager::UpdateInvoluntaryEffect() {
    using enum CombatAttributeType;
    // The order is the priority: of a freeze and a stun at the same time, only the freeze runs,
    // and the stun follows if it lasts longer.
    constexpr CombatAttributeType kStrongestFirst[] = {Immobilize, Petrify, Freeze,    Trap,
                                                       Sleep,      Stun,    Knockdown, TakeHit};
    const auto strongest =
        std::ranges::find_if(kStrongestFirst, [this](CombatAttributeType type) { return GetFixedDamage(type) > 0; });
    const CombatAttributeType effect = strongest != std::end(kStrongestFirst) ? *strongest : Unknown;
    if (effect == m_involuntaryEffect) return;
    // Forgetting the influence lets it start again afterwards: if a stun of 2 seconds interrupts a
    // fear with 5 left, UpdateInfluence restarts the fear with about 3.
    m_influence = Unknown;
    // The new effect is stored before the character is called. Either call may receive Unknown:
    // the stop if nothing was running, the start if nothing follows.
    m_character->StopInvoluntaryEffect(std::exchange(m_involuntaryEffect, effect));
    m_character->StartInvoluntaryEffect(effect);
}

// Starts fear or confusion. The character is given the duration and ends the effect itself.
void DurationDamageManager::UpdateInfluence() {
    using enum CombatAttributeType;
    if (m_involuntaryEffect != Unknown) return;
    CombatAttributeType influence = Unknown;
    if (GetFixedDamage(Fear) > 0) influence = Fear;
    // Tested last, so confusion wins over fear when both are active.
    if (GetFixedDamage(Confusion) > 0) influence = Confusion;
    if (influence == m_influence) return;
    m_influence = influence;
    if (influence == Confusion) m_character->CombatExertInfluenceConfusion(GetFixedDamageDuration(Confusion));
    if (influence == Fear) m_character->CombatExertInfluenceFear(GetFixedDamageDuration(Fear));
}

void DurationDamageManager::UpdateDamageEffects() {
    uint64_t wanted = 0;
    const auto start = [&](const DurationDamageRecord& record) {
        wanted |= GetBit(record.GetType());
        AddDamageEffect(record.GetType());
    };
    std::ranges::for_each(m_fixed, start);
    std::ranges::for_each(m_damages, start);
    // Each round handles the lowest set bit and then clears it: binary 10100 stops type 2, then
    // type 4.
    for (uint64_t ended = m_damageEffects & ~wanted; ended; ended &= ended - 1) {
        m_character->StopDamageEffect(static_cast<CombatAttributeType>(std::countr_zero(ended)));
    }
    m_damageEffects = wanted;
}

// An effect started without a record lasts only until the next UpdateDamageEffects, which stops
// every type that no record wants. Clearing m_isQuiet makes sure that this update comes.
void DurationDamageManager::AddDamageEffect(CombatAttributeType type) {
    if (m_damageEffects & GetBit(type)) return;
    m_isQuiet = false;
    m_damageEffects |= GetBit(type);
    m_character->StartDamageEffect(type);
}

// --- Replication -----------------------------------------------------------------------------------------------------

void DurationDamageManager::GetDamageReplica(std::vector<DurationDamageReplication>& out) const {
    for (const DurationDamageRecord& record : m_damages) {
        DurationDamageGroups groups = record.GetReplica();
        if (groups.empty()) continue;
        out.push_back({static_cast<unsigned>(record.GetType()), record.GetAttackerId(), std::move(groups)});
    }
}

void DurationDamageManager::GetFixedDamageReplica(std::vector<FixedDurationDamageReplication>& out) const {
    for (const FixedDurationDamageRecord& record : m_fixed) {
        DurationDamageGroups groups = record.GetReplica();
        if (!groups.empty()) out.push_back({static_cast<unsigned>(record.GetType()), std::move(groups)});
    }
}

void DurationDamageManager::SetDamageReplica(const std::vector<DurationDamageReplication>& records) {
    for (const DurationDamageReplication& record : records)
        AddDamageReplication(static_cast<CombatAttributeType>(record.type), record.attackerId, record.groups);
}

void DurationDamageManager::SetFixedDamageReplica(const std::vector<FixedDurationDamageReplication>& records) {
    for (const FixedDurationDamageReplication& record : records)
        AddFixedDamageReplication(static_cast<CombatAttributeType>(record.type), record.groups);
}

// Takes and ModifyDuration aren't applied to replicas; the duration is used as it was sent. The
// record is looked up inside the callback, so data without a single possible entry creates none.
void DurationDamageManager::AddDamageReplication(CombatAttributeType type, unsigned attackerId,
                                                 const DurationDamageGroups& groups) {
    ForEachPossible(type, groups,
                    [&](const DurationDamageInfo& info) { GetRecord(type, attackerId).AddReplica(info); });
}

void DurationDamageManager::AddFixedDamageReplication(CombatAttributeType type, const DurationDamageGroups& groups) {
    ForEachPossible(type, groups, [&](const DurationDamageInfo& info) { GetFixedRecord(type).AddReplica(info); });
    // Replicas don't pass through EndAttack here, so the cache has to be renewed directly.
    RenewFixedValues();
}

}  // namespace GAME
