/*
 * Decides which item goes into which equipment slot of a character, and saves and restores the
 * slots. Hands are handed on to one of two weapon sets, of which one is active; other locations
 * live in m_slots, with kSlots giving the classes that fit and the place to attach at.
 * AutoInsertItem and SmartAutoInsert choose a location and then go through PlaceItem or
 * PlaceInHand, which swap the new item with the old one. m_wearer attaches and detaches items for
 * the slots, and AttributesHaveChanged goes over them again when something that requirements
 * depend on has changed. On loading, the active set has to be known before items are restored.
 */
#include "game/inventory/EquipmentCtrl.h"

#include <algorithm>
#include <iterator>

#include "engine/data/CheckedStream.h"
#include "engine/data/IOStream.h"
#include "engine/objects/ObjectManager.h"
#include "game/items/ItemRelic.h"
#include "game/player/Player.h"

namespace GAME {

namespace {

using Location = EquipmentCtrlLocation;

// Indexed by location. An item of any of the classes fits; SmartAutoInsert matches only the first class.
struct EquipmentSlot {
    const char* tag;
    EquipLocations attachLocation = EquipLocations::None;
    std::array<const char*, 3> classes = {};
};
// The order has to follow EquipmentCtrlLocation. Row 0 also serves locations out of range. The two
// hand rows have neither an attach location nor classes, because the weapon sets handle hands.
constexpr EquipmentSlot kSlots[] = {
    {"tagSlotUnknown"},
    {"tagSlotHead", EquipLocations::Head, {"ArmorProtective_Head"}},
    {"tagSlotNeck", EquipLocations::Neck, {"ArmorJewelry_Amulet"}},
    {"tagSlotChest", EquipLocations::Chest, {"ArmorProtective_Chest", "ArmorMisc_Vestment", "ArmorMisc_Clothing"}},
    {"tagSlotLegs", EquipLocations::Legs, {"ArmorProtective_Legs"}},
    {"tagSlotFeet", EquipLocations::Feet, {"ArmorProtective_Feet"}},
    {"tagSlotRing1", EquipLocations::Finger, {"ArmorJewelry_Ring"}},
    {"tagSlotRing2", EquipLocations::Finger, {"ArmorJewelry_Ring"}},
    {"tagSlotHands", EquipLocations::Hands, {"ArmorProtective_Hands", "ArmorJewelry_Bracelet"}},
    {"tagSlotRightHand"},
    {"tagSlotLeftHand"},
    {"tagSlotRelic", EquipLocations::Artifact, {"ItemArtifact"}},
    {"tagSlotWaist", EquipLocations::Waist, {"ArmorProtective_Waist"}},
    {"tagSlotShoulders", EquipLocations::Shoulders, {"ArmorProtective_Shoulders"}},
    {"tagSlotMedal", EquipLocations::Medal, {"ArmorJewelry_Medal"}},
};

// In the order in which items are attached.
constexpr Location kWornLocations[] = {
    Location::Head,    Location::Neck,  Location::Artifact, Location::Chest, Location::Feet,      Location::Finger1,
    Location::Finger2, Location::Hands, Location::Legs,     Location::Waist, Location::Shoulders, Location::Medal,
};

// In save order. The artifact follows these; in one of the stream formats it follows the weapons.
constexpr Location kSavedLocations[] = {
    Location::Head,    Location::Neck,    Location::Chest, Location::Legs,      Location::Feet,  Location::Hands,
    Location::Finger1, Location::Finger2, Location::Waist, Location::Shoulders, Location::Medal,
};

// The conversion to unsigned turns a negative location into a huge index, so one comparison covers
// both ends; either way the result is row 0, with "tagSlotUnknown" and no classes.
const EquipmentSlot& GetSlot(Location location) {
    const auto index = static_cast<unsigned>(location);
    return kSlots[index < std::size(kSlots) ? index : 0];
}

bool IsHand(Location location) { return location == Location::HandRight || location == Location::HandLeft; }
// Whatever isn't HandRight counts as left, so callers ask IsHand first.
Hand GetHand(Location location) { return location == Location::HandRight ? Hand::Right : Hand::Left; }

bool IsOfClass(const Item& item, const char* name) {
    // The unfilled entries of a slot's classes are null and match nothing, so Fits can go through
    // the whole array.
    return name && item.GetRTTIClassInfo()->IsA(RTTI_ClassInfo::Find(name));
}

}  // namespace

std::string EquipmentCtrl::GetEquipmentLocationTag(EquipmentCtrlLocation location) { return GetSlot(location).tag; }

// --- Slots -----------------------------------------------------------------------------------------------------------

bool EquipmentCtrl::CanItemBePlaced(EquipmentCtrlLocation location, unsigned itemId, bool&) const {
    return Fits(location, itemId, /*onlyIfEmpty=*/false);
}

// Tells whether the item may go into the location, without changing anything. With onlyIfEmpty
// false an occupied slot is fine, since PlaceItem swaps. Hands are judged by the active weapon set
// alone. A location without classes accepts nothing.
bool EquipmentCtrl::Fits(EquipmentCtrlLocation location, unsigned itemId, bool onlyIfEmpty) const {
    if (IsHand(location)) return GetActiveSet().CanItemBePlaced(GetHand(location), itemId, onlyIfEmpty);
    const Item* item = ObjectManager::GetObject<Item>(itemId);
    if (!item || (onlyIfEmpty && GetItem(location) != 0)) return false;
    const auto isOfClass = [item](const char* name) { return IsOfClass(*item, name); };
    return std::ranges::any_of(GetSlot(location).classes, isOfClass) && AreRequirementsMet(item);
}

// An item whose requirements aren't met is detached again when the slots are next checked.
void EquipmentCtrl::PlaceItem(EquipmentCtrlLocation location, unsigned& itemId, bool silent) {
    if (IsHand(location)) return PlaceInHand(GetHand(location), itemId, false, silent);
    const EquipLocations attachLocation = GetSlot(location).attachLocation;
    Item* item = ObjectManager::GetObject<Item>(itemId);
    // A location without an attach place, or an id that belongs to no item, changes nothing and
    // leaves itemId as it was. The id 0 is allowed and empties the slot. The item's class isn't
    // checked here, so callers ask Fits or CanItemBePlaced first.
    if (attachLocation == EquipLocations::None || (itemId != 0 && !item)) return;
    if (item && !silent) item->PlayDropSound();
    EquipmentInfo& slot = At(location);
    m_wearer.ForgetTrials();
    // The old item has to be detached while the slot still holds its id, so this comes before the
    // swap.
    m_wearer.Detach(slot);
    // The caller gets the displaced item back through itemId: if the slot holds 7 and 12 is
    // placed, the slot then holds 12 and itemId is 7, or 0 if the slot was empty.
    std::swap(slot.itemId, itemId);
    if (item) m_wearer.Attach(slot, attachLocation);
}

unsigned EquipmentCtrl::GetItem(EquipmentCtrlLocation location) const {
    if (IsHand(location)) return GetActiveSet().GetItem(GetHand(location));
    const auto index = static_cast<unsigned>(location);
    // An index past the end gives 0, the same as an empty slot.
    return index < m_slots.size() ? m_slots[index].itemId : 0;
}

bool EquipmentCtrl::CanItemBePlaced_HandRight(unsigned itemId, bool onlyIfEmpty, bool otherSet) const {
    return GetSet(otherSet).CanItemBePlaced(Hand::Right, itemId, onlyIfEmpty);
}
bool EquipmentCtrl::CanItemBePlaced_HandLeft(unsigned itemId, bool onlyIfEmpty, bool otherSet) const {
    return GetSet(otherSet).CanItemBePlaced(Hand::Left, itemId, onlyIfEmpty);
}
void EquipmentCtrl::PlaceItem_HandRight(unsigned& itemId, bool otherSet, bool silent) {
    PlaceInHand(Hand::Right, itemId, otherSet, silent);
}
void EquipmentCtrl::PlaceItem_HandLeft(unsigned& itemId, bool otherSet, bool silent) {
    PlaceInHand(Hand::Left, itemId, otherSet, silent);
}

void EquipmentCtrl::PlaceInHand(Hand hand, unsigned& itemId, bool otherSet, bool silent) {
    // otherSet is relative to the active set: with the alternate set active, otherSet true means
    // the primary one, and false the alternate one.
    const bool intoAlternate = m_useAlternate != otherSet;
    m_wearer.ForgetTrials();
    (intoAlternate ? m_alternateSet : m_primarySet).PlaceItem(hand, itemId, silent);
    // Placing into the alternate set also enables the player's alternate configuration; a wearer
    // that isn't a Player is left alone.
    Player* player = intoAlternate ? DynamicCast<Player>(m_wearer.GetCharacter()) : nullptr;
    if (player) player->EnableAlternateConfig();
}

// Puts the item into the first empty slot that it fits: worn locations in table order, then the
// right hand, then the left. The search stops at the first success, which matters because
// PlaceItem overwrites this method's copy of itemId. A second ring finds Finger1 taken and goes to
// Finger2.
bool EquipmentCtrl::AutoInsertItem(unsigned itemId) {
    const auto insert = [&](Location location) {
        if (!Fits(location, itemId, /*onlyIfEmpty=*/true)) return false;
        PlaceItem(location, itemId, true);
        return true;
    };
    return std::ranges::any_of(kWornLocations, insert) || insert(Location::HandRight) || insert(Location::HandLeft);
}

bool EquipmentCtrl::SmartAutoInsert(unsigned itemId, std::vector<unsigned>& displaced) {
    displaced.clear();
    const Item* item = ObjectManager::GetObject<Item>(itemId);
    if (!item || !AreRequirementsMet(item)) return false;
    const auto replace = [&](Location location) {
        PlaceItem(location, itemId);
        // PlaceItem has swapped the ids, so itemId now names the item that came out. It is 0 if
        // the slot was empty, so users of the list have to expect a 0.
        displaced.push_back(itemId);
        return true;
    };

    const bool isRing = IsOfClass(*item, GetSlot(Location::Finger1).classes[0]);
    if (isRing) {
        const bool hasRings = ObjectManager::GetObject<Item>(GetItem(Location::Finger1)) ||
                              ObjectManager::GetObject<Item>(GetItem(Location::Finger2));
        // Two locations take rings, so they can't go through the loop below, which would stop at
        // Finger1. The first ring goes to Finger1; once a finger is filled, the new one takes
        // Finger2.
        return replace(hasRings ? Location::Finger2 : Location::Finger1);
    }
    for (const Location location : kWornLocations) {
        if (IsOfClass(*item, GetSlot(location).classes[0])) return replace(location);
    }

    const WeaponSet& set = GetActiveSet();
    const bool fitsRight = set.CanItemBePlaced(Hand::Right, itemId, false);
    const bool fitsLeft = set.CanItemBePlaced(Hand::Left, itemId, false);
    // Looks the items up rather than testing the ids for 0, so an id whose object is gone counts
    // as a free hand.
    const bool onlyLeftIsFree =
        !ObjectManager::GetObject<Item>(GetItem_HandLeft()) && ObjectManager::GetObject<Item>(GetItem_HandRight());
    if (!fitsRight && !fitsLeft) return false;
    // The right hand is preferred unless the item fits both and just the left is free: with a
    // sword on the right and nothing on the left, a dagger that fits either hand goes left and
    // displaces nothing.
    ReplaceWeapon(fitsRight && !(fitsLeft && onlyLeftIsFree) ? Hand::Right : Hand::Left, *item, displaced);
    return true;
}

void EquipmentCtrl::ReplaceWeapon(Hand hand, const Item& item, std::vector<unsigned>& displaced) {
    const WeaponSet& set = GetActiveSet();
    const bool isRight = hand == Hand::Right;
    const unsigned own = set.GetItem(hand), other = set.GetItem(isRight ? Hand::Left : Hand::Right);
    const bool needsBoth = IsTwoHandedHandType(isRight ? item.GetRightHandType() : item.GetLeftHandType());
    // A two-handed item aimed at an empty hand pushes out what the other hand holds: with own 0
    // and other 8, the list gets 8.
    displaced.push_back(needsBoth && own == 0 ? other : own);
    // Here the hands are left as they are and the item isn't placed; the list just names both ids.
    // A two-handed item aimed at a hand with 5 while the other holds 8 gives 5 and 8.
    if ((needsBoth && own != 0 && other != 0 && other != own) || set.IsBesideTwoHanded(hand)) {
        displaced.push_back(other);
        return;
    }
    // A copy, because PlaceInHand writes the displaced id into it. That id can be dropped, as
    // `displaced` was filled above.
    unsigned itemId = item.GetObjectId();
    PlaceInHand(hand, itemId, /*otherSet=*/false, /*silent=*/false);
}

bool EquipmentCtrl::RemoveItem(unsigned itemId) {
    if (!ContainsItem(itemId)) return itemId == 0;  // the id 0 means an empty slot, which can be emptied
    m_wearer.ForgetTrials();
    const auto slot = std::ranges::find(m_slots, itemId, &EquipmentInfo::itemId);
    // Not in a worn slot, so it must be in a weapon set; the alternate set is tried only if the
    // primary one didn't have it.
    if (slot == m_slots.end()) return m_primarySet.RemoveItem(itemId) || m_alternateSet.RemoveItem(itemId);
    // Detach works on the slot's current item, so the slot is cleared afterwards.
    m_wearer.Detach(*slot);
    *slot = {};
    return true;
}

bool EquipmentCtrl::ContainsItem(unsigned itemId) const {
    // Empty slots hold the id 0, so without the first test 0 would be found in them.
    return itemId != 0 && (std::ranges::count(m_slots, itemId, &EquipmentInfo::itemId) != 0 ||
                           m_primarySet.ContainsItem(itemId) || m_alternateSet.ContainsItem(itemId));
}

bool EquipmentCtrl::IsEquipSlotEmpty(unsigned itemId) const {
    const auto fits = [&](Location location) { return Fits(location, itemId, /*onlyIfEmpty=*/true); };
    return std::ranges::any_of(kWornLocations, fits) || fits(Location::HandRight) || fits(Location::HandLeft);
}

bool EquipmentCtrl::IsItemAttached(unsigned itemId) const {
    const auto slot = std::ranges::find(m_slots, itemId, &EquipmentInfo::itemId);
    // Being in a slot isn't enough: an item whose requirements aren't met stays there without
    // being attached.
    if (slot != m_slots.end()) return slot->attached;
    return m_primarySet.IsItemAttached(itemId) || m_alternateSet.IsItemAttached(itemId);
}

EquipmentCtrlLocation EquipmentCtrl::GetEquippedLocation(unsigned itemId, bool& inAlternateSet) const {
    inAlternateSet = false;
    // A relic is located through the item that it is part of, so the search goes on with the id of
    // that parent.
    if (const auto* relic = ObjectManager::GetObject<ItemRelic>(itemId)) itemId = relic->GetParentItem();
    if (!ObjectManager::GetObject<Item>(itemId)) return Location::None;
    for (const Location location : kWornLocations) {
        if (location != Location::Hands && At(location).itemId == itemId) return location;
    }
    const auto findIn = [itemId](const WeaponSet& set) {  // a two-handed item counts as the left hand's
        if (set.GetItem(Hand::Left) == itemId) return Location::HandLeft;
        return set.GetItem(Hand::Right) == itemId ? Location::HandRight : Location::None;
    };
    // The primary set is searched first, whichever set is active; inAlternateSet becomes true only
    // for an item found in the alternate one.
    const Location primary = findIn(m_primarySet);
    if (primary != Location::None) return primary;
    const Location alternate = findIn(m_alternateSet);
    inAlternateSet = alternate != Location::None;
    return alternate;
}

// --- Attached items --------------------------------------------------------------------------------------------------

void EquipmentCtrl::AttributesHaveChanged() {
    // Comes before the refreshes, so that the items are checked against renewed totals.
    m_wearer.RenewTotals();
    m_wearer.EndTrials();
    for (const Location location : kWornLocations) {
        m_wearer.Refresh(At(location), GetSlot(location).attachLocation, true);
    }
    // Both sets are updated, since the inactive one may still have weapons to detach.
    m_primarySet.UpdateAttachments();
    m_alternateSet.UpdateAttachments();
}

void EquipmentCtrl::SetIgnoreRequirements(bool ignore) {
    // The new setting can change which items may stay attached, so the slots are checked again at
    // once. SetAllowDualWeapons does the same.
    m_wearer.ignoresRequirements = ignore;
    AttributesHaveChanged();
}

void EquipmentCtrl::SetAllowDualWeapons(EquipmentHandTypes types) {
    m_wearer.dualWieldTypes = types;
    AttributesHaveChanged();
}

// The old set's weapons are detached before the new set's are attached.
void EquipmentCtrl::SetAlternateEquipment(bool alternate) {
    m_useAlternate = alternate;
    m_wearer.ForgetTrials();
    // Changes which set is active before the old set is updated. That extra update is needed
    // because AttributesHaveChanged starts with the primary set: on a switch back to it, its
    // weapons would otherwise be attached while the alternate ones still were.
    ActivateSets();
    (alternate ? m_primarySet : m_alternateSet).UpdateAttachments();
    AttributesHaveChanged();
}

void EquipmentCtrl::ActivateSets() {
    // The two flags are opposites, so exactly one set is active.
    m_primarySet.SetActive(!m_useAlternate);
    m_alternateSet.SetActive(m_useAlternate);
}

// --- Saves -----------------------------------------------------------------------------------------------------------

void EquipmentCtrl::WriteProperties(CheckedWriter& writer) const {
    // ReadProperties reads in exactly this order, so a change here needs the same change there,
    // and breaks saves written before unless the version tells them apart.
    writer.WriteBool(m_useAlternate);
    for (const Location location : kSavedLocations) EquippedItemRecord(At(location)).WriteProperties(writer);
    EquippedItemRecord(At(Location::Artifact)).WriteProperties(writer);
    m_primarySet.WriteProperties(writer);
    m_alternateSet.WriteProperties(writer);
}

void EquipmentCtrl::ReadProperties(CheckedReader& reader, unsigned version) {
    const auto readSlot = [&](Location location) {
        EquippedItemRecord record;
        record.ReadProperties(reader, version);
        RestoreItem(location, record);
    };
    // The flag comes first in the data and is applied at once, so that the sets already know which
    // one is active when their weapons are read.
    m_useAlternate = reader.ReadBool();
    ActivateSets();
    std::ranges::for_each(kSavedLocations, readSlot);
    readSlot(Location::Artifact);
    m_primarySet.ReadProperties(reader, version);
    m_alternateSet.ReadProperties(reader, version);
}

void EquipmentCtrl::StreamProperties(IOStream* stream) {
    unsigned version = 1;
    stream->Begin();
    stream->Stream("useAlternate", m_useAlternate);
    stream->Stream("equipmentCtrlIOStreamVersion", version);
    // When reading, m_useAlternate has just been replaced, so the sets are told before their
    // contents are streamed. When writing, this just repeats the current state.
    ActivateSets();
    for (const Location location : kSavedLocations) StreamSlot(stream, location);
    m_primarySet.StreamProperties(stream);
    m_alternateSet.StreamProperties(stream);
    StreamSlot(stream, Location::Artifact);
    stream->End();
}

void EquipmentCtrl::StreamSlot(IOStream* stream, EquipmentCtrlLocation location) {
    // Starts as a copy of the slot, which is what gets written. When reading, the stream fills the
    // record instead, and RestoreItem carries it over into the slot.
    EquippedItemRecord record(At(location));
    record.StreamEquippedItem(stream);
    if (stream->IsReading()) RestoreItem(location, record);
}

// An item whose requirements aren't met is attached briefly, so that the hot slots find the skills that it grants.
void EquipmentCtrl::RestoreItem(EquipmentCtrlLocation location, const EquippedItemRecord& record) {
    EquipmentInfo& slot = At(location);
    // If nothing could be restored, there is no item to attach. Otherwise the slot holds the item,
    // and slot.attached says whether it is to stay attached.
    if (!m_wearer.Restore(record, slot)) return;
    // Calls the character directly and leaves slot.attached alone, so the next line can still tell
    // whether the item has to come off again.
    m_wearer.GetCharacter()->AttachItemAction(slot.itemId, GetSlot(location).attachLocation);
    if (!slot.attached) m_wearer.GetCharacter()->DetachItemAction(slot.itemId);
}

}  // namespace GAME
