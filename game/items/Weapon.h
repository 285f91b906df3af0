#pragma once

#include "game/items/ItemEquipment.h"
#include "game/items/WeaponTypes.h"

namespace GAME {

enum class EquipmentHandTypes : int;

// What is held in a hand, shields and off-hands included.
class Weapon : public ItemEquipment {
    GAME_CLASS(Weapon)
public:
    virtual Weapon_Type GetWeaponType() const { return Weapon_Type::Unknown; }
    virtual void SetWeaponEnchantment(Character*, const std::string& /*record*/) {}  // empty: none
    void DisableWeaponTrail() {}

    bool IsRanged() const;
};

class WeaponArmor : public Weapon {
    GAME_CLASS(WeaponArmor)
};

class WeaponArmor_Shield : public WeaponArmor {
    GAME_CLASS(WeaponArmor_Shield)
public:
    void Load(const LoadTable&) override;
    Weapon_Type GetWeaponType() const override { return Weapon_Type::Shield; }

    float GetShieldBlockChance() const { return m_blockChance; }  // percent
    float GetShieldDefense() const { return m_blockValue; }
    float GetShieldAbsorption() const { return m_blockAbsorption; }  // percent
    unsigned GetShieldRecoveryTime() const;                          // ms
    void PlayBlockEffect(Character*) const {}
    void PlayBlockSound(const WorldVec3&) const {}

private:
    float m_blockChance = 0, m_blockValue = 0, m_blockAbsorption = 0;
    float m_recoveryTime = 0;  // seconds
};

}  // namespace GAME
