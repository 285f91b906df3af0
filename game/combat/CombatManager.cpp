#include "game/combat/CombatManager.h"

#include "game/inventory/EquipManager.h"

namespace GAME {

class DurationDamageRecord {};
class FixedDurationDamageRecord {};
struct CombatRules {};

DurationDamageManager::DurationDamageManager() = default;
DurationDamageManager::~DurationDamageManager() = default;
void DurationDamageManager::AddDamage(CombatAttributeType, float, float, unsigned, unsigned, float) {}
void DurationDamageManager::AddFixedDamage(CombatAttributeType, float, float, unsigned, unsigned) {}

CombatManager::CombatManager() : m_equipment(std::make_unique<EquipManager>()) {}
CombatManager::~CombatManager() = default;
bool CombatManager::ResolveEquationVariable(const char*, float&) const { return false; }

bool CombatManager::ApplyDamage(float, const PlayStatsDamageType&, CombatAttributeType, const std::vector<unsigned>&) {
    return false;
}
float CombatManager::DesignerCalculatePhysicalDamage(float damage) const { return damage; }
float CombatManager::DesignerCalculatePhysicalDurationDamage(float damage) const { return damage; }
float CombatManager::DesignerCalculatePierceDamage(float damage) const { return damage; }
float CombatManager::DesignerCalculateMagicalDamage(float damage) const { return damage; }
float CombatManager::DesignerCalculateMagicalDurationDamage(float damage) const { return damage; }
float CombatManager::DesignerCalculatePhysicalDamageDefense(float damage, float, float, float) const { return damage; }
float CombatManager::DesignerCalculateShieldBlockDamageReduction(float damage, float, float) const { return damage; }

}  // namespace GAME
