#pragma once

#include <array>
#include <string>
#include <vector>

#include "game/inventory/WeaponSet.h"

namespace GAME {

// The slots for armour and jewellery, each of which has operations under its own name.
// clang-format off
#define GAME_WORN_SLOTS(SLOT)                                               \
    SLOT(Head) SLOT(Neck) SLOT(Medal) SLOT(Artifact) SLOT(Chest) SLOT(Legs) \
    SLOT(Feet) SLOT(Finger1) SLOT(Finger2) SLOT(Hands) SLOT(Waist) SLOT(Shoulders)
// clang-format on

// A character's equipment slots: one for each kind of armour and jewellery, and two weapon sets. It decides what may go
// where and which items are attached (take effect); the character attaches and detaches them through commands. Owned by
// the character's controller. Only players fill theirs.
class EquipmentCtrl {
public:
    using EquipmentInfo = GAME::EquipmentInfo;
    using WeaponSet = GAME::WeaponSet;

    EquipmentCtrl() = default;
    EquipmentCtrl(const EquipmentCtrl&) = delete;
    EquipmentCtrl& operator=(const EquipmentCtrl&) = delete;
    virtual ~EquipmentCtrl() = default;

    void SetParent(Character* parent) { m_wearer.SetParent(parent); }
    void SetController(ControllerCharacter* controller) { m_wearer.SetController(controller); }
    static std::string GetEquipmentLocationTag(EquipmentCtrlLocation);

    // --- Slots -------------------------------------------------------------------------------------------------------
    // The hand locations refer to the active weapon set. PlaceItem equips at once and returns the previous item in
    // `itemId`, 0 for none; an id that doesn't exist changes nothing. The slot need not be empty. The bool reference is
    // unused.
    bool CanItemBePlaced(EquipmentCtrlLocation, unsigned itemId, bool&) const;
    void PlaceItem(EquipmentCtrlLocation, unsigned& itemId, bool silent = false);
    unsigned GetItem(EquipmentCtrlLocation) const;  // 0: none

#define GAME_WORN_SLOT_OPERATIONS(name)                                                                 \
    bool CanItemBePlaced_##name(unsigned itemId, bool onlyIfEmpty) const {                              \
        return Fits(Location::name, itemId, onlyIfEmpty);                                               \
    }                                                                                                   \
    void PlaceItem_##name(unsigned& itemId, bool silent) { PlaceItem(Location::name, itemId, silent); } \
    unsigned GetItem_##name() const { return GetItem(Location::name); }
    GAME_WORN_SLOTS(GAME_WORN_SLOT_OPERATIONS)
#undef GAME_WORN_SLOT_OPERATIONS

    bool CanItemBePlaced_HandRight(unsigned itemId, bool onlyIfEmpty, bool otherSet) const;
    bool CanItemBePlaced_HandLeft(unsigned itemId, bool onlyIfEmpty, bool otherSet) const;
    void PlaceItem_HandRight(unsigned& itemId, bool otherSet, bool silent);
    void PlaceItem_HandLeft(unsigned& itemId, bool otherSet, bool silent);
    unsigned GetItem_HandRight() const { return GetActiveSet().GetItem(Hand::Right); }
    unsigned GetItem_HandLeft() const { return GetActiveSet().GetItem(Hand::Left); }

    bool AutoInsertItem(unsigned itemId);  // into an empty slot; false: there is none for it
    // Equips the item in its slot, even an occupied one, and lists the displaced items (0 for an empty slot). If two
    // weapons would be displaced, nothing is placed: the caller must take them off first.
    bool SmartAutoInsert(unsigned itemId, std::vector<unsigned>& displaced);
    bool RemoveItem(unsigned itemId);              // false: it isn't worn
    bool ContainsItem(unsigned itemId) const;      // in a slot or in either set of weapons
    bool IsEquipSlotEmpty(unsigned itemId) const;  // true if a slot for this item is empty
    bool IsItemAttached(unsigned itemId) const;    // true if it is worn and takes effect
    // The location of an item, or of the equipment that holds a relic. Gloves give None: saved hot slots rely on that.
    EquipmentCtrlLocation GetEquippedLocation(unsigned itemId, bool& inAlternateSet) const;

    // --- Attached items ----------------------------------------------------------------------------------------------
    bool AreRequirementsMet(const Item* item) const { return m_wearer.AreRequirementsMet(item); }
    void SetIgnoreRequirements(bool);
    void AttributesHaveChanged();  // checks again which items meet their requirements
    void SetAllowDualWeapons(EquipmentHandTypes);
    void SetAlternateEquipment(bool);
    const WeaponSet& GetWeaponSet(bool alternate) const { return alternate ? m_alternateSet : m_primarySet; }
    bool GetIsAlternate() const { return m_useAlternate; }  // true: the alternate weapon set is active

    // --- Saves -------------------------------------------------------------------------------------------------------
    void WriteProperties(CheckedWriter&) const;
    void ReadProperties(CheckedReader&, unsigned version);
    void StreamProperties(IOStream*);

private:
    using Location = EquipmentCtrlLocation;
    static constexpr int kNumLocations = 15;

    EquipmentInfo& At(Location location) { return m_slots[static_cast<int>(location)]; }
    const EquipmentInfo& At(Location location) const { return m_slots[static_cast<int>(location)]; }
    WeaponSet& GetActiveSet() { return m_useAlternate ? m_alternateSet : m_primarySet; }
    const WeaponSet& GetActiveSet() const { return m_useAlternate ? m_alternateSet : m_primarySet; }
    const WeaponSet& GetSet(bool other) const { return m_useAlternate != other ? m_alternateSet : m_primarySet; }
    bool Fits(Location, unsigned itemId, bool onlyIfEmpty) const;
    void PlaceInHand(Hand, unsigned& itemId, bool otherSet, bool silent);
    void ReplaceWeapon(Hand, const Item&, std::vector<unsigned>& displaced);
    void ActivateSets();
    void RestoreItem(Location, const EquippedItemRecord&);
    void StreamSlot(IOStream*, Location);

    EquipmentWearer m_wearer;
    bool m_useAlternate = false;
    std::array<EquipmentInfo, kNumLocations> m_slots;  // by location; the hands are in the weapon sets
    WeaponSet m_primarySet{m_wearer, true};
    WeaponSet m_alternateSet{m_wearer, false};
};

}  // namespace GAME
