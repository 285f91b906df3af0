#pragma once

#include <unordered_map>
#include <vector>

namespace GAME {

// The damage that each attacker has dealt to each defender, by which the experience of a kill is shared. Owned by the
// game engine and used on the authority.
class DamageRegistry {
public:
    void Register(unsigned defenderId, unsigned attackerId, float amount);  // for the player behind the attacker
    float GetTotal(unsigned defenderId) const;
    float GetByAttacker(unsigned attackerId, unsigned defenderId) const;

    void Forget(unsigned defenderId) { m_sums.erase(defenderId); }
    void ForgetGone();  // drops defenders that were removed without dying

private:
    struct Sum {
        unsigned attackerId;
        float amount;
    };
    std::unordered_map<unsigned, std::vector<Sum>> m_sums;  // by defender
};

}  // namespace GAME
