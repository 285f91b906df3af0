/*
 * Counts the main player's gold and items by name, and later subtracts that count from a fresh one
 * to put into words what was added.
 */
#include "host/hero/Possessions.h"

#include "game/items/Item.h"
#include "host/hero/Sight.h"
#include "host/ui/Words.h"

namespace GAME::sample {

Possessions::Possessions() : m_gold(GetPlayer().GetCurrentMoney()) {
    // Stacks of one name add up: stacks of 3 and 2 potions count as 5.
    for (const Item* item : GetBelongings()) m_counts[NameOf(*item)] += static_cast<int>(item->GetStackSize());
}

std::string Possessions::GetGains() const {
    std::vector<std::string> gains;
    if (GetGoldGained() > 0) gains.push_back(std::to_string(GetGoldGained()) + " gold");
    // Names that are missing now, or whose count fell, are left out of the gains.
    const Possessions now;
    for (const auto& [name, count] : now.m_counts) {
        const int gained = count - (m_counts.contains(name) ? m_counts.at(name) : 0);
        if (gained > 0) gains.push_back(Count(gained, name));
    }
    return List(gains);
}

// Spending wraps the unsigned difference around, and the cast brings it below 0: 75 now against
// 100 before gives -25.
int Possessions::GetGoldGained() const { return static_cast<int>(GetPlayer().GetCurrentMoney() - m_gold); }

}  // namespace GAME::sample
