#pragma once

#include <unordered_map>
#include <vector>

namespace GAME {

// How much each attacker has hurt whom: the experience of a kill is shared out by it. Owned by the game engine and used
// where the server decides.
class DamageRegistry {
public:
    void Register(unsigned defenderId, unsigned attackerId,
                  float amount);  // a pet's counts for the player who leads it
    float GetTotal(unsigned defenderId) const;
    float GetByAttacker(unsigned attackerId, unsigned defenderId) const;

    void Forget(unsigned defenderId) { m_sums.erase(defenderId); }
    void ForgetGone();  // defenders who left without dying
    void Clear() { m_sums.clear(); }

private:
    struct Sum {
        unsigned attackerId;
        float amount;
    };
    std::unordered_map<unsigned, std::vector<Sum>> m_sums;  // by defender
};

}  // namespace GAME
