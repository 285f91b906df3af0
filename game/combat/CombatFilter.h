#pragma once

#include <string>
#include <vector>

namespace GAME {

enum class CombatAttributeType : int;

// Lets a buff or passive skill change the damage that its character takes. An implementation may add and remove itself
// at any time, through `Character::AddCombatFilter` and `RemoveCombatFilter`.
class CombatFilter {
public:
    virtual float ModifyDamage(float damage, CombatAttributeType type) = 0;  // returns the remaining damage
    virtual bool ProvidesInvulnerability(const std::vector<std::string>& /*attackerRaces*/) const { return false; }

protected:
    ~CombatFilter() = default;
};

}  // namespace GAME
