#include "game/combat/CombatManager.h"

#include "game/inventory/EquipManager.h"

namespace GAME {

class DurationDamageRecord {};
class FixedDurationDamageRecord {};
struct CombatRules {};

DurationDamageManager::DurationDamageManager() = default;
DurationDamageManager::~DurationDamageManager() = default;

CombatManager::CombatManager() : m_equipment(std::make_unique<EquipManager>()) {}
CombatManager::~CombatManager() = default;
bool CombatManager::ResolveEquationVariable(const char*, float&) const { return false; }

}  // namespace GAME
