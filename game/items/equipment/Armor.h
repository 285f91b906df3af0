/*
 * Declares the tree of wearable classes that are not weapons: jewellery, garments and protective
 * armour, all rooted in Armor. Armor's AttachItem, DetachItem and UpdateTransmute drive the
 * virtual SetArmorGender and ResetArmorGender. A subclass changes its effect on the wearer by
 * overriding that pair, as the chest does, or attaching itself, as medals, vestments and clothing
 * do. Many subclasses add no behaviour and exist to carry an EquipmentKind of their own.
 */
#pragma once

#include "game/foundation/InterfaceSound.h"
#include "game/items/equipment/ItemEquipment.h"

namespace GAME {

// Base of clothes, armour and jewellery. While worn, it takes the appearance that fits the wearer's body.
class Armor : public ItemEquipment {
    // Gives the class its own static kKind and a constructor that hands a kind down to the base.
    // The most derived class supplies the default, so a new ArmorJewelry_Ring passes the ring's
    // kind through ArmorJewelry and Armor. The macro ends in a private section, hence the access
    // specifier after it wherever members follow.
    EQUIPMENT_CLASS(Armor, ItemEquipment)
public:
    void Load(const LoadTable&) override;

    // The wearer must not be null, since its body decides the look. An override should call the
    // base version, which does the actual change of mesh.
    virtual void SetArmorGender(Character* wearer);
    virtual void ResetArmorGender(Character* wearer);
    void ChangeArmorMesh(const std::string& mesh, const std::string& baseTexture,
                         const std::string& bumpTexture);  // an empty mesh restores its own
    void AttachItem(Character*, const std::string& attachPoint) override;
    void DetachItem(Character*) override;
    // Fits the look again if the item's parent is a character, then lets the base class do its
    // part.
    void UpdateTransmute() override;

    void PlayBlockSound(const WorldVec3& place) const { m_blockSound.Play(place); }
    void PlayImpactSound(const WorldVec3& place) const { m_impactSound.Play(place); }
    std::string GetArmorClass() const;  // a tag: caster's, light or heavy; empty: none of them

protected:
    std::wstring GetNameText() const override { return GetNameWithAffixes(); }
    void CreateUIAttributeText(std::vector<GameTextLine>&) override;

private:
    // Load sets their records from the keys blockSound and armorImpactSound; until then they have
    // none from this class.
    InterfaceSound m_blockSound, m_impactSound;
};

// --- Jewellery -------------------------------------------------------------------------------------------------------

class ArmorJewelry : public Armor {
    EQUIPMENT_CLASS(ArmorJewelry, Armor)
public:
    // One hint serves all jewellery: ring, bracelet, amulet and medal inherit it.
    std::string GetHintTag() const override { return "tagCraftingItemType03"; }
    // Null if the item holds no relic, so callers must check.
    GraphicsTexture* GetUIBitmapOverlay() const override;
};
class ArmorJewelry_Ring : public ArmorJewelry {
    EQUIPMENT_CLASS(ArmorJewelry_Ring, ArmorJewelry)
};
class ArmorJewelry_Bracelet : public ArmorJewelry {
    EQUIPMENT_CLASS(ArmorJewelry_Bracelet, ArmorJewelry)
};
class ArmorJewelry_Amulet : public ArmorJewelry {
    EQUIPMENT_CLASS(ArmorJewelry_Amulet, ArmorJewelry)
};
class ArmorJewelry_Medal : public ArmorJewelry {
    EQUIPMENT_CLASS(ArmorJewelry_Medal, ArmorJewelry)
public:
    void AttachItem(Character*, const std::string& attachPoint) override;
};

// --- Clothes, which change what the wearer's own body looks like -----------------------------------------------------

class ArmorMisc : public Armor {
    EQUIPMENT_CLASS(ArmorMisc, Armor)
protected:
    // The three names belong together, as the textures are made for that mesh; they are copies and
    // stay valid apart from the record.
    struct GarmentLook {
        std::string mesh, baseTexture, bumpTexture;
    };
    GarmentLook GetGarment(const Character&, const std::string& kind) const;  // `kind` is the prefix of the record keys
};
class ArmorMisc_Vestment : public ArmorMisc {
    EQUIPMENT_CLASS(ArmorMisc_Vestment, ArmorMisc)
public:
    void AttachItem(Character*, const std::string& attachPoint) override;
    void DetachItem(Character*) override;
    // An empty mesh takes the vestment off.
    virtual void SetVestment(Character*, const std::string& mesh, const std::string& baseTexture,
                             const std::string& bumpTexture);
};
class ArmorMisc_Clothing : public ArmorMisc {
    EQUIPMENT_CLASS(ArmorMisc_Clothing, ArmorMisc)
public:
    void AttachItem(Character*, const std::string& attachPoint) override;
    void DetachItem(Character*) override;
    // As with a vestment, an empty mesh takes the clothing off; DetachItem relies on it.
    virtual void SetClothing(Character*, const std::string& mesh, const std::string& baseTexture,
                             const std::string& bumpTexture);
};

// --- Armour ----------------------------------------------------------------------------------------------------------

class ArmorProtective : public Armor {
    EQUIPMENT_CLASS(ArmorProtective, Armor)
};
class ArmorProtective_Head : public ArmorProtective {
    EQUIPMENT_CLASS(ArmorProtective_Head, ArmorProtective)
};
class ArmorProtective_Chest : public ArmorProtective {
    EQUIPMENT_CLASS(ArmorProtective_Chest, ArmorProtective)
public:
    // This pair also switches the wearer's breast support on and off.
    void SetArmorGender(Character* wearer) override;
    void ResetArmorGender(Character* wearer) override;
};
class ArmorProtective_Hands : public ArmorProtective {
    EQUIPMENT_CLASS(ArmorProtective_Hands, ArmorProtective)
public:
    void Load(const LoadTable&) override;
};
class ArmorProtective_Legs : public ArmorProtective {
    EQUIPMENT_CLASS(ArmorProtective_Legs, ArmorProtective)
};
class ArmorProtective_Feet : public ArmorProtective {
    EQUIPMENT_CLASS(ArmorProtective_Feet, ArmorProtective)
};
class ArmorProtective_Waist : public ArmorProtective {
    EQUIPMENT_CLASS(ArmorProtective_Waist, ArmorProtective)
};
class ArmorProtective_Shoulders : public ArmorProtective {
    EQUIPMENT_CLASS(ArmorProtective_Shoulders, ArmorProtective)
};

}  // namespace GAME
