/*
 * Sums damage per defender and per responsible attacker. Register replaces the attacker's id by
 * the one that GetResponsible returns, so hits of 30 and 20 from two attackers with the same
 * responsible id form one sum of 50.
 */
#include "game/core/rules/DamageRegistry.h"

#include <algorithm>

#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionManager.h"

namespace GAME {

void DamageRegistry::Register(unsigned defenderId, unsigned attackerId, float amount) {
    const unsigned responsibleId = gGameEngine->GetFactionManager()->GetResponsible(attackerId);
    std::vector<Sum>& sums = m_sums[defenderId];
    const auto known = std::ranges::find(sums, responsibleId, &Sum::attackerId);
    if (known != sums.end())
        known->amount += amount;
    else
        sums.push_back({responsibleId, amount});
}

float DamageRegistry::GetTotal(unsigned defenderId) const {
    const auto found = m_sums.find(defenderId);
    float total = 0;
    if (found != m_sums.end())
        for (const Sum& sum : found->second) total += sum.amount;
    return total;
}

float DamageRegistry::GetByAttacker(unsigned attackerId, unsigned defenderId) const {
    const auto found = m_sums.find(defenderId);
    if (found == m_sums.end()) return 0;
    // The id has to be a responsible one, as stored by Register; an id without a sum gives 0.
    const auto sum = std::ranges::find(found->second, attackerId, &Sum::attackerId);
    return sum == found->second.end() ? 0 : sum->amount;
}

void DamageRegistry::ForgetGone() {
    // Only vanished defenders are dropped; sums of attackers that are gone stay with the remaining
    // defenders.
    std::erase_if(m_sums, [](const auto& entry) { return !ObjectManager::GetObject(entry.first); });
}

}  // namespace GAME
