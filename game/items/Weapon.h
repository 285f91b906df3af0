#pragma once

#include "game/items/ItemEquipment.h"
#include "game/items/WeaponTypes.h"

namespace GAME {

enum class EquipmentHandTypes : int;

// What is held in a hand, shields and off-hands included.
class Weapon : public ItemEquipment {
    GAME_CLASS(Weapon)
public:
    explicit Weapon(const EquipmentKind& kind = kWeapon) : ItemEquipment(kind) {}

    void Load(const LoadTable&) override;

    virtual Weapon_Type GetWeaponType() const { return Weapon_Type::Unknown; }
    virtual void SetWeaponEnchantment(Character*, const std::string& /*record*/) {}  // empty: none
    void EnableWeaponTrail() {}
    void DisableWeaponTrail() {}
    void PlaySwipeSound(const WorldVec3&) const {}
    void PlayHitSound(const WorldVec3&) const {}
    const std::string& GetProjectileName() const { return m_projectileName; }  // a record; empty: it doesn't shoot
    float GetProjectilePiercingChance() const { return m_piercingChance; }     // percent

    bool IsRanged() const;
    bool CanStrike() const;  // neither a shield nor an off-hand

protected:
    static const EquipmentKind kWeapon;

private:
    std::string m_projectileName;
    float m_piercingChance = 0;
};

class WeaponArmor : public Weapon {
    GAME_CLASS(WeaponArmor)
};

// What is held beside a weapon to make it stronger. It doesn't strike itself.
class WeaponArmor_Offhand : public WeaponArmor {
    GAME_CLASS(WeaponArmor_Offhand)
public:
    Weapon_Type GetWeaponType() const override { return Weapon_Type::Offhand; }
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
