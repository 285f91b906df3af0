/*
 * Keeps the items of a character's two hands and decides which may be held together. Each hand
 * stores an item id and the type the item has in that hand, and the type of one hand limits the
 * other. CanItemBePlaced only asks; PlaceItem makes the exchange without checking types or
 * requirements, so callers have to ask first. Only the active set attaches its items to the
 * character, and UpdateAttachments brings that up to date. Loading restores both hands, attaches
 * them briefly and then detaches those that aren't marked as attached.
 */
#include "game/inventory/WeaponSet.h"

#include <algorithm>

#include "engine/data/CheckedStream.h"
#include "engine/data/IOStream.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/items/Item.h"

namespace GAME {

namespace {

using HandTypes = EquipmentHandTypes;

// Records are read in this order, so the first belongs to the right hand.
constexpr Hand kHands[] = {Hand::Right, Hand::Left};

// These left-hand types require a dual-wield skill.
constexpr HandTypes kDualWieldTypes = HandTypes::MeleeLeft | HandTypes::Ranged1hLeft;
// Types that need no skill. IsHandTypeAllowed adds the dual-wield types that the wearer has.
constexpr HandTypes kFreeTypes = HandTypes::MeleeRight | HandTypes::Ranged2h | HandTypes::Spear | HandTypes::Staff |
                                 HandTypes::Shield | HandTypes::Ranged1hRight | HandTypes::Offhand | HandTypes::Melee2h;

constexpr Hand GetOther(Hand hand) { return hand == Hand::Right ? Hand::Left : Hand::Right; }

// The same item can have a different type in each hand, so the type must be asked for again when
// the hand changes.
HandTypes GetHandType(const Item& item, Hand hand) {
    return hand == Hand::Right ? item.GetRightHandType() : item.GetLeftHandType();
}

EquipLocations GetHandLocation(Hand hand) {
    return hand == Hand::Right ? EquipLocations::RightHand : EquipLocations::LeftHand;
}

}  // namespace

// Works only for a single type. An empty hand has None and reaches the default, so it restricts
// nothing. Dual-wield skills aren't considered here.
EquipmentHandTypes GetCompatibleHandTypes(EquipmentHandTypes type) {
    switch (type) {
        case HandTypes::MeleeLeft:
            return HandTypes::MeleeRight;
        case HandTypes::MeleeRight:
            return HandTypes::MeleeLeft | HandTypes::Shield | HandTypes::Offhand;
        case HandTypes::Spear:
            return HandTypes::Shield | HandTypes::Offhand;
        case HandTypes::Shield:
        case HandTypes::Offhand:
            return HandTypes::MeleeRight | HandTypes::Spear | HandTypes::Ranged1hRight;
        case HandTypes::Ranged1hLeft:
            return HandTypes::Ranged1hRight;
        case HandTypes::Ranged1hRight:
            return HandTypes::Ranged1hLeft | HandTypes::Shield | HandTypes::Offhand;
        case HandTypes::Ranged2h:
        case HandTypes::Staff:
        case HandTypes::Melee2h:
            return HandTypes::None;
        default:
            return HandTypes::All;
    }
}

bool IsTwoHandedHandType(EquipmentHandTypes type) {
    return type == HandTypes::Ranged2h || type == HandTypes::Staff || type == HandTypes::Melee2h;
}

// Any type is allowed beside a two-handed item, because that item is displaced.
bool WeaponSet::IsHandTypeAllowed(Hand hand, EquipmentHandTypes type) const {
    // Other bits of the wearer's types are masked out, so a skill can unlock only the two
    // left-hand types.
    HandTypes allowed = kFreeTypes | (m_wearer.dualWieldTypes & kDualWieldTypes);
    const HandTypes other = At(GetOther(hand)).type;
    // With a spear in the right hand, the left is limited to a shield or an offhand. A left melee
    // weapon is then refused even if the skill is there.
    if (!IsTwoHandedHandType(other) && !IsTwoHandedHandType(type)) allowed = allowed & GetCompatibleHandTypes(other);
    // One permitted type is enough if the item has several. An item without a type for this hand
    // is always refused.
    return (type & allowed) != HandTypes::None;
}

bool WeaponSet::CanItemBePlaced(Hand hand, unsigned itemId, bool onlyIfEmpty) const {
    const Item* item = ObjectManager::GetObject<Item>(itemId);
    if (!item) return false;
    const HandTypes type = GetHandType(*item, hand);
    // Here nothing may be displaced, so a two-handed item needs both hands empty. Otherwise an
    // occupied hand is no obstacle, as PlaceItem gives the old item back.
    if (onlyIfEmpty) {
        if (GetItem(hand) != 0) return false;
        if (IsTwoHandedHandType(type) && GetItem(GetOther(hand)) != 0) return false;
    }
    return IsHandTypeAllowed(hand, type) && m_wearer.AreRequirementsMet(item);
}

// Exchanges the hand's item for `itemId`, which afterwards names the displaced one, or 0. An id of
// 0 just empties the hand.
unsigned WeaponSet::PlaceItem(Hand hand, unsigned& itemId, bool silent) {
    Item* item = ObjectManager::GetObject<Item>(itemId);
    // Returning the id unchanged means that nothing was placed. Beside a two-handed item an
    // occupied hand can only be emptied, not refilled.
    if (itemId != 0 && (!item || IsBesideTwoHanded(hand))) return itemId;
    if (item && !silent) item->PlayDropSound();

    const HandTypes type = item ? GetHandType(*item, hand) : HandTypes::None;
    unsigned displaced = GetItem(hand);
    Clear(hand);
    // Only one item can be handed back. If this hand was empty, a two-handed item pushes out the
    // one in the other hand. If it wasn't, the other hand keeps its item, which IsBesideTwoHanded
    // then reports.
    if (displaced == 0 && IsTwoHandedHandType(type)) {
        displaced = GetItem(GetOther(hand));
        Clear(GetOther(hand));
    }
    HeldItem& held = At(hand);
    held.itemId = itemId;
    held.type = type;
    // An inactive set only remembers the item.
    if (item && m_isActive) m_wearer.Attach(held, GetHandLocation(hand));
    itemId = displaced;
    return displaced;
}

// The reset wipes the id, so the item must be detached before it.
void WeaponSet::Empty(HeldItem& held) {
    m_wearer.Detach(held);
    held = {};
}

// An empty hand beside a two-handed item is represented by the hand that holds that item. In all
// other cases a hand stands for itself.
Hand WeaponSet::GetHolder(Hand hand) const {
    return At(hand).itemId == 0 && IsTwoHandedHandType(At(GetOther(hand)).type) ? GetOther(hand) : hand;
}

bool WeaponSet::IsBesideTwoHanded(Hand hand) const {
    return At(hand).itemId != 0 && IsTwoHandedHandType(At(GetOther(hand)).type);
}

// False means that neither hand had the item and nothing was detached.
bool WeaponSet::RemoveItem(unsigned itemId) {
    const auto held = std::ranges::find(m_hands, itemId, &HeldItem::itemId);
    if (held == m_hands.end()) return false;
    Empty(*held);
    return true;
}

bool WeaponSet::ContainsItem(unsigned itemId) const {
    return std::ranges::count(m_hands, itemId, &HeldItem::itemId) != 0;
}

// An item can be in the set without being attached, for example while the set is inactive.
bool WeaponSet::IsItemAttached(unsigned itemId) const {
    for (const HeldItem& held : m_hands) {
        if (held.itemId == itemId) return held.attached;
    }
    return false;
}

// Only the left hand is checked against the skills, because both dual-wield types are left-hand
// types.
void WeaponSet::UpdateAttachments() {
    UpdateHandAttachment(At(Hand::Right), /*checkDualWield=*/false, m_wearer.dualWieldTypes);
    UpdateHandAttachment(At(Hand::Left), /*checkDualWield=*/true, m_wearer.dualWieldTypes);
}

void WeaponSet::UpdateHandAttachment(EquipmentInfo& held, bool checkDualWield, EquipmentHandTypes dualWieldTypes) {
    const Item* item = checkDualWield ? ObjectManager::GetObject<Item>(held.itemId) : nullptr;
    // If the skill for the left item is lost, the item stays in the set and only its attachment is
    // withdrawn. Without an item there is nothing to forbid.
    const bool isAllowed = !item || HasHandTypes(dualWieldTypes, item->GetLeftHandType() & kDualWieldTypes);
    // The hand is recognised by its address, so `held` must be one of this set's own entries and
    // not a copy.
    const Hand hand = &held == &At(Hand::Right) ? Hand::Right : Hand::Left;
    m_wearer.Refresh(held, GetHandLocation(hand), m_isActive && isAllowed);
}

// --- Saves -----------------------------------------------------------------------------------------------------------

// The set's flag is written only because the format has it. Which set is active follows from EquipmentCtrl's own flag.
void WeaponSet::WriteProperties(CheckedWriter& writer) const {
    // Inverted: true stands for the inactive set. ReadProperties must still read it to reach the
    // records.
    writer.WriteBool(!m_isActive);
    for (const HeldItem& held : m_hands) EquippedItemRecord(held).WriteProperties(writer);
}

void WeaponSet::ReadProperties(CheckedReader& reader, unsigned version) {
    reader.ReadBool();
    for (const Hand hand : kHands) {
        EquippedItemRecord record;
        record.ReadProperties(reader, version);
        RestoreItem(hand, record);
    }
    // Comes after both hands, so that the two items are attached together for a moment and can
    // count towards the same item set.
    DetachRestoredItems();
}

void WeaponSet::StreamProperties(IOStream* stream) {
    bool isInactive = !m_isActive;
    stream->Begin();
    stream->Stream("alternate", isInactive);
    for (const Hand hand : kHands) {
        // Filled from the hand in both directions. When reading, the stream's values replace it
        // before RestoreItem uses it.
        EquippedItemRecord record(At(hand));
        record.StreamEquippedItem(stream);
        if (stream->IsReading()) RestoreItem(hand, record);
    }
    if (stream->IsReading()) DetachRestoredItems();
    stream->End();
}

// Even inactive items are attached briefly, so that the character registers the skills that they and their sets grant.
void WeaponSet::RestoreItem(Hand hand, const EquippedItemRecord& record) {
    HeldItem& held = At(hand);
    Item* item = m_wearer.Restore(record, held);
    // No item could be restored, so there is nothing to attach and the type isn't set.
    if (!item) return;
    item->SetIgnoreItemSkillCache(true);
    // The type isn't taken from the record but derived again from the item and the hand.
    held.type = GetHandType(*item, hand);
    m_wearer.GetCharacter()->AttachItemAction(held.itemId, GetHandLocation(hand));
}

void WeaponSet::DetachRestoredItems() {
    for (const HeldItem& held : m_hands) {
        // Items marked as attached stay on the character; the others were attached only by
        // RestoreItem.
        if (held.itemId != 0 && !held.attached) m_wearer.GetCharacter()->DetachItemAction(held.itemId);
    }
}

}  // namespace GAME
