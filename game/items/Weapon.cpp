/*
 * Loads what weapons add to equipment and sorts them by weapon type. IsRanged and CanStrike rest
 * on the virtual GetWeaponType, so a subclass takes part by overriding that alone. Shields also
 * pass their block values on to the equipment stats.
 */
#include "game/items/Weapon.h"

#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "game/items/EquipmentStats.h"

namespace GAME {

REGISTER_CLASS(Weapon, ItemEquipment)
REGISTER_CLASS(WeaponArmor, Weapon)
REGISTER_CLASS(WeaponArmor_Offhand, WeaponArmor)
REGISTER_CLASS(WeaponArmor_Shield, WeaponArmor)

constinit const EquipmentKind Weapon::kWeapon{
    .costFormula = "weaponCostEquation",
    .requirementReductions = {CharAttributeType::WeaponStrengthReqReduction},
};

void Weapon::Load(const LoadTable& record) {
    ItemEquipment::Load(record);
    m_projectileName = record.GetString("basicProjectileName");
    m_piercingChance = record.GetFloat("piercingProjectile");
}

bool Weapon::IsRanged() const {
    // A plain Weapon reports Unknown and is therefore not ranged.
    return GetWeaponType() == Weapon_Type::Ranged1h || GetWeaponType() == Weapon_Type::Ranged2h;
}

bool Weapon::CanStrike() const {
    // Works by exclusion, so Unknown counts as able to strike.
    return GetWeaponType() != Weapon_Type::Shield && GetWeaponType() != Weapon_Type::Offhand;
}

void WeaponArmor_Shield::Load(const LoadTable& record) {
    WeaponArmor::Load(record);
    m_blockChance = record.GetFloat("defensiveBlockChance");
    m_blockValue = record.GetFloat("defensiveBlock");
    m_blockAbsorption = record.GetFloat("blockAbsorption");
    m_recoveryTime = record.GetFloat("blockRecoveryTime");
    // Copies the values just read, so it has to follow them. The recovery time goes in as seconds.
    ChangeStats().costs.shield = {m_blockChance, m_blockValue, m_blockAbsorption, m_recoveryTime};
}

// 1.5 seconds are returned as 1500.
unsigned WeaponArmor_Shield::GetShieldRecoveryTime() const { return ToUnsigned(m_recoveryTime * 1000); }

}  // namespace GAME
