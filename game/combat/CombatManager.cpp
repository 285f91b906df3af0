/*
 * Keeps a character's combat state between attacks: timers, equipment, filters and the slows and
 * reductions acting on it. AssignParent hands the character to the equipment and the duration
 * damage and must come before GetResistance, which uses the character unchecked. Load and
 * LoadRecord then supply the hit threshold and the rules, and Update runs the timers down. The
 * functions for abilities, speeds and resistances store nothing; they work out their result at
 * each call from what the duration damage currently holds.
 */
#include "game/combat/CombatManager.h"

#include <algorithm>

#include "engine/core/Footprint.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/combat/CombatAttributeAccumulator.h"
#include "game/combat/CombatRules.h"
#include "game/foundation/RecordShare.h"
#include "game/inventory/EquipManager.h"

namespace GAME {

namespace {

// What m_rules points to until LoadRecord is called, so that the rules can be read without a null
// test.
const CombatRules kNoRules;

// A slow of 30 percent turns a speed of 2 into 1.4.
float SlowDown(float speed, float percent) { return (1 - percent * 0.01f) * speed; }

}  // namespace

CombatManager::CombatManager() : m_rules(&kNoRules), m_equipment(std::make_unique<EquipManager>()) {}

// Defined here because the header only declares EquipManager, and unique_ptr needs the complete
// type to delete it.
CombatManager::~CombatManager() = default;

void CombatManager::AssignParent(Character* character) {
    m_character = character;
    m_equipment->AttachParent(character);
    m_durationDamage.AssignParents(character, this);
}

void CombatManager::Load(const LoadTable& characterRecord) {
    m_equipment->Load(characterRecord);
    // The record holds a whole percentage: 25 becomes a share of 0.25.
    m_hitThreshold = static_cast<float>(characterRecord.GetInt("hitThreshold")) * 0.01f;
    // Bare hands do exactly 1 damage whatever the record says. Before Load the range is 0 to 0.
    m_handDamageMin = m_handDamageMax = 1;
}

void CombatManager::LoadRecord(const std::string& combatRecord) {
    // Only a pointer is kept; the manager doesn't own the rules.
    m_rules = &GetSharedFromRecord<CombatRules>(ObjectManager::GetLoadTable(combatRecord));
}

void CombatManager::PreLoad(bool wait) { m_equipment->PreLoad(wait); }

// The timers may end below 0: 10 ms left and a frame of 16 ms give -6. Code that reads them must
// therefore compare with 0 by order, not by equality.
void CombatManager::Update(int elapsedMs, CharacterBio&) {
    if (m_blockRecoveryMs > 0) m_blockRecoveryMs -= elapsedMs;
    m_durationDamage.Update(elapsedMs);
    if (m_combatMs > 0) m_combatMs -= elapsedMs;
    if (m_combatMs <= 0) m_state = CombatManager_State::NotInCombat;
}

void CombatManager::AddToFootprint(Footprint& footprint) const {
    footprint.AddMembers(m_blockRecoveryMs, m_lastAttackTime);
    m_durationDamage.AddToFootprint(footprint);
}

void CombatManager::ImDying() {
    m_durationDamage.ImDead();
    m_state = CombatManager_State::NotInCombat;
    m_combatMs = 0;
}

void CombatManager::SetCombatState(CombatManager_State state, int ms, unsigned) {
    m_state = state;
    // Leaving combat keeps the old time. That has no effect on the state, because when the time
    // runs out Update can only set NotInCombat again.
    if (state != CombatManager_State::NotInCombat) m_combatMs = ms;
}

void CombatManager::ForceSpeedUpdate() {
    if (m_character) m_character->ForceSpeedUpdate();
}

unsigned CombatManager::CalculateAllocatedMemory() const {
    // Counts the reserved capacity of the filter list, not just the entries in use.
    return static_cast<unsigned>(sizeof(EquipManager) + m_filters.capacity() * sizeof(CombatFilter*)) +
           m_equipment->CalculateAllocatedMemory() + m_durationDamage.CalculateAllocatedMemory();
}

// --- What the character wears ----------------------------------------------------------------------------------------

const std::vector<EquipManagerContainer>& CombatManager::GetAttachedItems() const {
    return m_equipment->GetAttachedItems();
}

void CombatManager::AttachItemAction(unsigned itemId, EquipLocations location) {
    m_equipment->AttachItemAction(itemId, location);
}

void CombatManager::DetachItemAction(unsigned itemId) { m_equipment->DetachItemAction(itemId); }

bool CombatManager::GetAttachCoords(EquipLocations location, WorldCoords& coords) const {
    return m_equipment->GetAttachCoords(location, coords);
}

EquipManager_HandState CombatManager::GetHandState() const { return m_equipment->GetHandState(); }

unsigned CombatManager::GetEquipmentArmorId() const { return m_equipment->GetArmorId(); }

unsigned CombatManager::GetRightHandWeapon() const { return m_equipment->GetRightHandWeapon(); }

unsigned CombatManager::GetLeftHandWeapon() const { return m_equipment->GetLeftHandWeapon(); }

void CombatManager::GetHandHitDamage(CombatAttributeAccumulator& damages, float scale) const {
    // The accumulator takes ownership of the new attribute, which has the same range that the
    // other overload returns.
    damages.AddDamage(std::make_unique<CombatAttributeDamage_BasePhysical>(1.0f, 0.0f, m_handDamageMin, m_handDamageMax,
                                                                           true, scale));
}

void CombatManager::GetHandHitDamage(float& min, float& max) const {
    min = m_handDamageMin;
    max = m_handDamageMax;
}

// --- Filters ---------------------------------------------------------------------------------------------------------

void CombatManager::AddCombatFilter(CombatFilter* filter) {
    // Null is refused because a null entry marks a removed filter. A filter added during a walk
    // goes to the end and is still asked in that walk, unless an earlier one answers.
    if (filter && std::ranges::find(m_filters, filter) == m_filters.end()) m_filters.push_back(filter);
}

void CombatManager::RemoveCombatFilter(CombatFilter* filter) {
    // Erasing during a walk would shift the later entries and make the walk skip one. If A of {A,
    // B, C} removed itself, B would move to index 0 while the walk went on to index 1, which is C.
    // The entry is nulled instead, and the outermost AskFilters erases it. Walks can nest, hence a
    // counter and not a flag.
    if (m_numFilterWalks > 0) {
        std::ranges::replace(m_filters, filter, nullptr);
    } else {
        std::erase(m_filters, filter);
    }
}

// --- What slows and reductions do to the character -------------------------------------------------------------------

void CombatManager::ProcessDefenses(CombatAttributeAccumulator& defenses) const {
    using enum CombatAttributeType;
    // Filled by position, so the order must follow the fields of ReductionInfo.
    const ReductionInfo reductions{
        GetFixedDamage(TotalResistanceReductionAbsolute),     GetFixedDamage(TotalResistanceReductionPercent),
        GetFixedDamage(PhysicalResistanceReductionAbsolute),  GetFixedDamage(PhysicalResistanceReductionPercent),
        GetFixedDamage(ElementalResistanceReductionAbsolute), GetFixedDamage(ElementalResistanceReductionPercent),
    };
    defenses.ProcessDefense(*m_character, reductions, 0, GetFixedDamage(DefensiveReduction));
}

float CombatManager::GetResistance(CombatAttributeType type) const {
    // A throwaway accumulator takes the same path as an attack: gather the defences, make them
    // final, then read the total. Reading before ProcessDefenses would miss the reductions. Only
    // the top is capped: 130 gives 100, while a negative resistance is returned as it is.
    CombatAttributeAccumulator defenses;
    defenses.SetSeed(1);  // uses up no other generator's draws
    m_character->GetAllDefenseAttributes(defenses);
    ProcessDefenses(defenses);
    return std::min(defenses.GetTotalDefenseType(type), 100.0f);
}

float CombatManager::ContributeOffensiveAbility(float ability) const {
    // The reduction is an amount, not a percentage: an ability of 300 reduced by 80 leaves 220. It
    // stops at 0.
    return std::max(ability - GetFixedDamage(CombatAttributeType::OffensiveAbility), 0.0f);
}

float CombatManager::ContributeDefensiveAbility(float ability) const {
    return std::max(ability - GetFixedDamage(CombatAttributeType::DefensiveAbility), 0.0f);
}

float CombatManager::GetRunSpeed(float speed) const {
    // Unlike the abilities, speeds are reduced by a percentage.
    return SlowDown(speed, GetFixedDamage(CombatAttributeType::RunSpeed));
}

float CombatManager::GetAttackSpeed(float speed) const {
    return SlowDown(speed, GetFixedDamage(CombatAttributeType::AttackSpeed));
}

// The attack-speed slow also slows casting; there is no slow of its own for it.
float CombatManager::ContributeSpellCastSpeed(float speed) const { return GetAttackSpeed(speed); }

}  // namespace GAME
