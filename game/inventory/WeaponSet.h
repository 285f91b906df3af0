#pragma once

#include <array>

#include "game/inventory/EquipmentWearer.h"

namespace GAME {

enum class Hand : int { Right = 0, Left = 1 };

EquipmentHandTypes GetCompatibleHandTypes(EquipmentHandTypes);  // what the other hand may hold beside it
bool IsTwoHandedHandType(EquipmentHandTypes);

// The items in the two hands. A character has two weapon sets, of which one is active; the other's items stay in their
// slots but have no effect. Owned by `EquipmentCtrl`.
class WeaponSet {
public:
    WeaponSet(EquipmentWearer& wearer, bool isActive) : m_wearer(wearer), m_isActive(isActive) {}

    bool CanItemBePlaced(Hand, unsigned itemId, bool onlyIfEmpty) const;
    // Returns the displaced item. If two items would be displaced, nothing changes and the new id is returned. A
    // two-handed item is stored in one hand, and is also reported for the other hand while that is empty.
    unsigned PlaceItem(Hand, unsigned& itemId, bool silent);
    unsigned GetItem(Hand hand) const { return At(GetHolder(hand)).itemId; }
    bool IsBesideTwoHanded(Hand) const;  // the hand holds an item although the other hand's item is two-handed
    bool ContainsItem(unsigned itemId) const;
    bool RemoveItem(unsigned itemId);  // false: it isn't here

    // Per-hand forms of the operations above.
    bool CanItemBePlaced_HandRight(unsigned itemId, bool onlyIfEmpty) const {
        return CanItemBePlaced(Hand::Right, itemId, onlyIfEmpty);
    }
    bool CanItemBePlaced_HandLeft(unsigned itemId, bool onlyIfEmpty) const {
        return CanItemBePlaced(Hand::Left, itemId, onlyIfEmpty);
    }
    unsigned PlaceItem_HandRight(unsigned& itemId, bool silent) { return PlaceItem(Hand::Right, itemId, silent); }
    unsigned PlaceItem_HandLeft(unsigned& itemId, bool silent) { return PlaceItem(Hand::Left, itemId, silent); }
    unsigned GetItem_HandRight() const { return GetItem(Hand::Right); }
    unsigned GetItem_HandLeft() const { return GetItem(Hand::Left); }
    void ClearHandRight() { Clear(Hand::Right); }
    void ClearHandLeft() { Clear(Hand::Left); }
    bool IsHandTypeAllowedRight(EquipmentHandTypes type) const { return IsHandTypeAllowed(Hand::Right, type); }
    bool IsHandTypeAllowedLeft(EquipmentHandTypes type) const { return IsHandTypeAllowed(Hand::Left, type); }

    bool IsItemAttached(unsigned itemId) const;  // true if it is held here and takes effect
    void SetActive(bool active) { m_isActive = active; }
    void UpdateAttachments();  // call after any change that affects which items may be attached
    // For one hand. With `checkDualWield`, a second weapon is attached only if its left-hand type is in
    // `dualWieldTypes`.
    void UpdateHandAttachment(EquipmentInfo&, bool checkDualWield, EquipmentHandTypes dualWieldTypes);

    void WriteProperties(CheckedWriter&) const;
    void ReadProperties(CheckedReader&, unsigned version);
    void StreamProperties(IOStream*);

private:
    struct HeldItem : EquipmentInfo {
        EquipmentHandTypes type{};  // the item's type in that hand
    };

    HeldItem& At(Hand hand) { return m_hands[static_cast<int>(hand)]; }
    const HeldItem& At(Hand hand) const { return m_hands[static_cast<int>(hand)]; }
    bool IsHandTypeAllowed(Hand, EquipmentHandTypes) const;
    void Empty(HeldItem&);
    Hand GetHolder(Hand) const;  // the other hand if its two-handed item fills this one; else this hand
    void Clear(Hand hand) { Empty(At(GetHolder(hand))); }
    void RestoreItem(Hand, const EquippedItemRecord&);
    void DetachRestoredItems();  // of the inactive set

    EquipmentWearer& m_wearer;
    bool m_isActive;
    std::array<HeldItem, 2> m_hands;
};

}  // namespace GAME
