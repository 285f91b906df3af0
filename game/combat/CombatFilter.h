#pragma once

#include <string>
#include <vector>

namespace GAME {

enum class CombatAttributeType : int;

// What a buff or passive skill does to the damage that its character takes. Whoever implements it adds and removes
// itself through `Character::AddCombatFilter` and `RemoveCombatFilter`, at any time.
class CombatFilter {
public:
    virtual float ModifyDamage(float damage, CombatAttributeType type) = 0;  // what is left of it
    virtual bool ProvidesInvulnerability(const std::vector<std::string>& /*attackerRaces*/) const { return false; }

protected:
    ~CombatFilter() = default;
};

}  // namespace GAME
