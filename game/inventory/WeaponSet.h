#pragma once

#include <array>

#include "game/inventory/EquipmentWearer.h"

namespace GAME {

enum class Hand : int { Right = 0, Left = 1 };

EquipmentHandTypes GetCompatibleHandTypes(EquipmentHandTypes);  // what the other hand may hold beside it
bool IsTwoHandedHandType(EquipmentHandTypes);

// What the two hands hold. A character has two such sets, of which one is active; the things of the other one stay in
// their places and don't count. Owned by the equipment control.
class WeaponSet {
public:
    WeaponSet(const EquipmentWearer& wearer, bool isActive) : m_wearer(wearer), m_isActive(isActive) {}

    bool CanItemBePlaced(Hand, unsigned itemId, bool onlyIfEmpty) const;
    // Hands back what was there, or the new id when that would be two items: then nothing changes. A thing for both
    // hands lies in one of them, and is told as that of the other one while that is empty.
    unsigned PlaceItem(Hand, unsigned& itemId, bool silent);
    unsigned GetItem(Hand hand) const { return At(GetHolder(hand)).itemId; }
    bool IsBesideTwoHanded(Hand) const;  // it holds something although the other one's item needs both
    bool ContainsItem(unsigned itemId) const;
    bool RemoveItem(unsigned itemId);  // false: it isn't here

    // The same by the name of the hand.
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

    bool IsItemAttached(unsigned itemId) const;  // it is held here and counts
    void SetActive(bool active) { m_isActive = active; }
    void UpdateAttachments();  // after anything has changed that decides what counts
    // Of one hand. With the check, a second weapon counts only when its left-hand type is among the given ones.
    void UpdateHandAttachment(EquipmentInfo&, bool checkDualWield, EquipmentHandTypes dualWieldTypes);

    void WriteProperties(CheckedWriter&) const;
    void ReadProperties(CheckedReader&, unsigned version);
    void StreamProperties(IOStream*);

private:
    struct HeldItem : EquipmentInfo {
        EquipmentHandTypes type{};  // as that hand holds it
    };

    HeldItem& At(Hand hand) { return m_hands[static_cast<int>(hand)]; }
    const HeldItem& At(Hand hand) const { return m_hands[static_cast<int>(hand)]; }
    bool IsHandTypeAllowed(Hand, EquipmentHandTypes) const;
    void Empty(HeldItem&);
    Hand GetHolder(Hand) const;  // of the item that fills this hand
    void Clear(Hand hand) { Empty(At(GetHolder(hand))); }
    void RestoreItem(Hand, const EquippedItemRecord&);

    const EquipmentWearer& m_wearer;
    bool m_isActive;
    std::array<HeldItem, 2> m_hands;
};

}  // namespace GAME
