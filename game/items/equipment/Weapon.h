/*
 * Declares the classes for everything held in a hand, with the shared behaviour in Weapon. Weapon
 * type and attack point come from the EquipmentKind given to the constructor, so most subclasses
 * consist of their class macro alone. WeaponArmor and its shield are the exceptions: they replace
 * the tooltip, and the shield also loads and hands out block values. Effects on the weapon are
 * kept as ids, and those of an enchantment sit in a separate object that the weapon owns.
 */
#pragma once

#include "game/foundation/InterfaceSound.h"
#include "game/items/equipment/ItemEquipment.h"
#include "game/items/equipment/WeaponTypes.h"

namespace GAME {

// A declaration is enough for the unique_ptr below as long as constructor and destructor are
// defined where the type is complete.
struct WeaponEnchantmentFx;

// Base of what is held in a hand, shields and off-hands included. In a hand it has a trail and an attack effect. A
// skill of the wielder can enchant it, which changes its colour, trail, sounds and projectiles.
class Weapon : public ItemEquipment {
    GAME_CLASS(Weapon)
public:
    // A subclass passes its own kind; the default serves a plain Weapon.
    explicit Weapon(const EquipmentKind& kind = kKind);
    ~Weapon() override;

    void Load(const LoadTable&) override;
    void OnDestroy() override;

    // Taken from the kind, so a subclass with the right kind needs no override. The same goes for
    // the attack point.
    virtual Weapon_Type GetWeaponType() const { return GetKind().weaponType; }
    // Static, so that a type can be named without a weapon at hand.
    static std::string GetWeaponTypeTag(Weapon_Type);
    bool IsRanged() const;
    // Independent of IsRanged: this one asks for the hand types, that one for the weapon type, so
    // both can be true.
    bool IsTwoHanded() const;
    bool CanStrike() const;  // false for shields and off-hands

    void AttachItem(Character*, const std::string& attachPoint) override;
    void DetachItem(Character*) override;
    virtual std::string GetAttackAttachpoint() const { return GetKind().attackPoint; }
    virtual void EnableWeaponTrail();  // while it swings
    virtual void DisableWeaponTrail();
    virtual void SwitchWeaponTrail(const std::string& record);                         // empty: none
    virtual void SetWeaponEnchantment(Character* wielder, const std::string& record);  // empty: none

    void PlaySwipeSound(const WorldVec3&) const;
    void PlayHitSound(const WorldVec3&) const;
    // Returns a reference, so copy the name if it has to outlast the weapon or its present
    // enchantment.
    const std::string& GetProjectileName() const;                           // a record; empty: it doesn't shoot
    float GetProjectilePiercingChance() const { return m_piercingChance; }  // percent

protected:
    void ClearWeaponEnchantment(Character* wielder);
    std::wstring GetNameText() const override { return GetNameWithAffixes(); }
    void CreateUIAttributeText(std::vector<GameTextLine>&) override;

private:
    static const EquipmentKind kKind;

    std::string GetOwnTrail() const;
    // The caller has to keep the returned id, as LetEffectEnd takes one to say which effect is
    // meant.
    unsigned AttachEffect(const std::string& record, const std::string& attachPoint);  // 0: there is none
    void LetEffectEnd(unsigned effectId, const Character* wielder);

    std::string m_projectileName;
    float m_piercingChance = 0;
    InterfaceSound m_swipeSound, m_hitSound;
    // Both start at 0, the value that AttachEffect uses for no effect.
    unsigned m_trailId = 0, m_attackEffectId = 0;
    // Null at first. Owned by this weapon alone, so it goes when the weapon goes.
    std::unique_ptr<WeaponEnchantmentFx> m_enchantment;
};

// --- Shields and off-hands -------------------------------------------------------------------------------------------

class WeaponArmor : public Weapon {
    EQUIPMENT_CLASS(WeaponArmor, Weapon)
protected:
    void CreateUIAttributeText(std::vector<GameTextLine>&) override;
    // Called by WeaponArmor's tooltip right after the kind line. Empty and not pure, so that an
    // off-hand needs no override.
    virtual void GetUIArmorSpecificText(std::vector<GameTextLine>&) const {}
};
// Uses WeaponArmor's tooltip as it is and adds no lines to it.
class WeaponArmor_Offhand : public WeaponArmor {
    EQUIPMENT_CLASS(WeaponArmor_Offhand, WeaponArmor)
};
class WeaponArmor_Shield : public WeaponArmor {
    EQUIPMENT_CLASS(WeaponArmor_Shield, WeaponArmor)
public:
    void Load(const LoadTable&) override;

    // This and the next two return the record's values as loaded, with no clamping, so a caller
    // that needs a range has to see to it.
    float GetShieldBlockChance() const { return m_blockChance; }  // percent
    float GetShieldDefense() const { return m_blockValue; }
    float GetShieldAbsorption() const { return m_blockAbsorption; }  // percent
    unsigned GetShieldRecoveryTime() const;                          // ms
    void PlayBlockEffect(Character*) const;
    void PlayBlockSound(const WorldVec3& place) const { m_blockSound.Play(place); }

protected:
    void GetUIArmorSpecificText(std::vector<GameTextLine>&) const override;

private:
    // Zero until Load has run. A block chance of 0 or less also keeps the block lines out of the
    // tooltip.
    float m_blockChance = 0, m_blockValue = 0, m_blockAbsorption = 0;
    // Kept in seconds for the tooltip; GetShieldRecoveryTime converts it at each call.
    float m_recoveryTime = 0;  // seconds
    InterfaceSound m_blockSound;
};

// --- Weapons ---------------------------------------------------------------------------------------------------------

class WeaponHunting : public Weapon {
    EQUIPMENT_CLASS(WeaponHunting, Weapon)
};
// Sharing a base with the ranged classes doesn't make it ranged, since IsRanged looks at the
// weapon type and not at the class.
class WeaponHunting_Spear : public WeaponHunting {
    EQUIPMENT_CLASS(WeaponHunting_Spear, WeaponHunting)
};
class WeaponHunting_Ranged1h : public WeaponHunting {
    EQUIPMENT_CLASS(WeaponHunting_Ranged1h, WeaponHunting)
};
class WeaponHunting_Ranged2h : public WeaponHunting {
    EQUIPMENT_CLASS(WeaponHunting_Ranged2h, WeaponHunting)
};

class WeaponMagical : public Weapon {
    EQUIPMENT_CLASS(WeaponMagical, Weapon)
};
class WeaponMagical_Staff : public WeaponMagical {
    EQUIPMENT_CLASS(WeaponMagical_Staff, WeaponMagical)
};

class WeaponMelee : public Weapon {
    EQUIPMENT_CLASS(WeaponMelee, Weapon)
};
class WeaponMelee_Sword : public WeaponMelee {
    EQUIPMENT_CLASS(WeaponMelee_Sword, WeaponMelee)
};
class WeaponMelee_Axe : public WeaponMelee {
    EQUIPMENT_CLASS(WeaponMelee_Axe, WeaponMelee)
};
class WeaponMelee_Mace : public WeaponMelee {
    EQUIPMENT_CLASS(WeaponMelee_Mace, WeaponMelee)
};
class WeaponMelee_Dagger : public WeaponMelee {
    EQUIPMENT_CLASS(WeaponMelee_Dagger, WeaponMelee)
};
class WeaponMelee_Scepter : public WeaponMelee {
    EQUIPMENT_CLASS(WeaponMelee_Scepter, WeaponMelee)
};
// Derives from the one-handed sword, so a cast to WeaponMelee_Sword accepts both; use IsTwoHanded
// to tell them apart. The axe and the mace below follow the same pattern.
class WeaponMelee_Sword2h : public WeaponMelee_Sword {
    EQUIPMENT_CLASS(WeaponMelee_Sword2h, WeaponMelee_Sword)
};
class WeaponMelee_Axe2h : public WeaponMelee_Axe {
    EQUIPMENT_CLASS(WeaponMelee_Axe2h, WeaponMelee_Axe)
};
class WeaponMelee_Mace2h : public WeaponMelee_Mace {
    EQUIPMENT_CLASS(WeaponMelee_Mace2h, WeaponMelee_Mace)
};

}  // namespace GAME
