/*
 * Keeps the list of items that a character wears, and keeps its model in line with that list.
 * AttachItemAction and DetachItemAction change the list, then the hands, and then tell the skill
 * manager, the animation and the listeners of the events. Items are held by id and looked up when
 * they are needed, so the code allows for one that is gone. A one-handed weapon in the left hand
 * may be shown in the right one; ForceRightHandAsNeeded records that in inRightHand, which the
 * hand getters and GetHandState read. AttachParent has to come first, since attaching and
 * detaching do nothing without a parent.
 */
#include "game/inventory/EquipManager.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/data/Text.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/foundation/GameEvents.h"
#include "game/inventory/Inventory.h"
#include "game/inventory/StashRules.h"
#include "game/items/equipment/Armor.h"
#include "game/items/equipment/Weapon.h"
#include "game/skills/manager/SkillManager.h"
#include "game/world/Prop.h"

namespace GAME {

namespace {

// Indexed by EquipLocations. An item at a location without an attach point is hidden.
struct WornPlace {
    const char* attachPoint;
    int defaultPiece;         // hidden while an item is worn here; -1: none
    const char* coordsPoint;  // where effects for this location start
};
// The order of the rows has to follow the enum. The number in a row is an index into
// kDefaultPieces and m_defaultPieceIds: the chest row has 2, and kDefaultPieces[2] is
// "defaultChestPiece".
constexpr WornPlace kPlaces[] = {
    {"R Hand", -1, "R Hand"},
    {"L Hand", -1, "L Hand"},
    {"Chest", 2, "Chest"},
    {"Legs", 3, "Legs"},
    {"Feet", 4, "Feet"},
    {"Head", 0, "Head"},
    {"", -1, "Head"},
    {"", -1, "R Hand"},
    {"Hands", 5, "Hands"},
    {"", -1, ""},
    {"", -1, "Head"},
    {"", -1, "Waist"},
    {"Shoulders", 1, "Shoulders"},
    {"Medal", -1, "Medal"},
};

// The pieces that show where nothing is worn.
struct DefaultPiece {
    RecordKey key;
    const char* attachPoint;
};
// Load stores the id of the piece made from row i in m_defaultPieceIds[i], so the number of rows
// has to equal kNumDefaultPieces. A piece may hang from another point than the item that replaces
// it: "Upper Body" here, "Chest" in kPlaces.
constexpr DefaultPiece kDefaultPieces[] = {
    {"defaultHeadPiece", "Head"}, {"defaultShouldersPiece", "Shoulders"}, {"defaultChestPiece", "Upper Body"},
    {"defaultLegsPiece", "Legs"}, {"defaultFeetPiece", "Lower Body"},     {"defaultHandsPiece", "Hands"},
};

// Gives null for a location outside the table. AttachItemAction then still lists the item, but
// doesn't attach it to the model.
const WornPlace* FindPlace(EquipLocations location) {
    const int place = static_cast<int>(location);
    return place >= 0 && place < static_cast<int>(std::size(kPlaces)) ? &kPlaces[place] : nullptr;
}

// The range test relies on the order of Weapon_Type: a type inserted between Axe and Scepter would
// count as one-handed. IsTwoHanded has the same dependency between Axe2h and Mace2h.
bool IsOneHanded(Weapon_Type type) {
    return (type >= Weapon_Type::Axe && type <= Weapon_Type::Scepter) || type == Weapon_Type::Ranged1h;
}

bool IsTwoHanded(Weapon_Type type) {
    return type == Weapon_Type::Ranged2h || type == Weapon_Type::Staff ||
           (type >= Weapon_Type::Axe2h && type <= Weapon_Type::Mace2h);
}

// Passes the id through if an object of class T is found under it, else gives 0, so callers
// needn't look the item up to learn its class.
template <class T>
unsigned IdIfA(unsigned itemId) {
    return ObjectManager::GetObject<T>(itemId) ? itemId : 0;
}

}  // namespace

// The item must not be null. Its hand flags are settled here once; an item that isn't a Weapon
// keeps both false, and so stays in the left hand when it is worn there.
EquipManagerContainer::EquipManagerContainer(const Item* item, EquipLocations location)
    : itemId(item->GetObjectId()), location(location) {
    const Weapon* weapon = DynamicCast<Weapon>(item);
    if (!weapon) return;
    oneHanded = IsOneHanded(weapon->GetWeaponType());
    twoHanded = IsTwoHanded(weapon->GetWeaponType());
}

void EquipManager::Load(const LoadTable& record) {
    for (int i = 0; i < kNumDefaultPieces; ++i) {
        Item* piece = CreateDefaultPiece(record.GetString(kDefaultPieces[i].key));
        // An empty or unusable name leaves the id as it was, 0 at first, which GetDefaultPiece
        // passes on as "no piece".
        if (!piece) continue;
        m_defaultPieceIds[i] = piece->GetObjectId();
        // Without a parent the piece is made but not attached, so AttachParent belongs before
        // Load.
        if (m_parent) piece->AttachItem(m_parent, kDefaultPieces[i].attachPoint);
    }
}

Item* EquipManager::CreateDefaultPiece(const std::string& record) const {
    return record.empty() ? nullptr : Item::CreateItem({.baseName = record});
}

void EquipManager::PreLoad(bool wait) {
    for (const EquipManagerContainer& worn : m_attachedItems) {
        // Relies on the flag set when the item was attached: items that aren't two-handed weapons
        // are skipped.
        Item* item = worn.twoHanded ? ObjectManager::GetObject<Item>(worn.itemId) : nullptr;
        if (item) item->PreLoad(wait);
    }
}

void EquipManager::AttachItemAction(unsigned itemId, EquipLocations location) {
    Item* item = ObjectManager::GetObject<Item>(itemId);
    if (!item || !m_parent) return;
    // An id may be in the list once at most, because DetachItemAction erases just the first entry
    // that it finds.
    if (HasItem(itemId)) {
        gEngine->Log(kLogInvalid, "EquipManager: Attempt to attach item twice (ID:%d)", static_cast<int>(itemId));
        return;
    }
    // The entry has to be in the list before the hands are sorted out and GetHandState is asked,
    // as both read the list.
    m_attachedItems.emplace_back(item, location);
    if (const WornPlace* place = FindPlace(location)) {
        item->AttachItem(m_parent, place->attachPoint);
        // An item in either hand can change where the left one is shown: if a dagger is alone on
        // the left, it is shown on the right, and attaching a sword on the right sends it back to
        // "L Hand".
        if (location == EquipLocations::RightHand || location == EquipLocations::LeftHand) ForceRightHandAsNeeded();
        if (Item* piece = ObjectManager::GetObject<Item>(GetDefaultPiece(location))) piece->SetVisibility(false);
    }
    m_parent->GetSkillManager().NoteChange();  // also marks the bio's totals as stale
    GameEvent_ItemAttach event;
    event.characterId = m_parent->GetObjectId();
    event.itemId = itemId;
    EventManager::Send(event);
    m_parent->SetAnimation(GetHandState());
    // SetWeaponEnchantment reaches just the weapons worn at the time of its call, so a weapon
    // attached later gets the current enchantment here.
    if (Weapon* weapon = ObjectManager::GetObject<Weapon>(itemId)) {
        weapon->SetWeaponEnchantment(m_parent, m_weaponEnchantment);
    }
}

void EquipManager::DetachItemAction(unsigned itemId) {
    Item* item = ObjectManager::GetObject<Item>(itemId);
    if (!item || !m_parent) return;
    // This concerns the weapon alone. m_weaponEnchantment is kept, so the next weapon to be
    // attached still gets it.
    if (Weapon* weapon = DynamicCast<Weapon>(item)) weapon->SetWeaponEnchantment(m_parent, "");
    const auto worn = std::ranges::find(m_attachedItems, itemId, &EquipManagerContainer::itemId);
    if (worn != m_attachedItems.end()) {
        // The default piece is looked up by the entry's location, so this has to come before the
        // entry is erased.
        if (Item* piece = ObjectManager::GetObject<Item>(GetDefaultPiece(worn->location))) piece->SetVisibility(true);
        m_attachedItems.erase(worn);
    }
    item->DetachItem(m_parent);
    // Runs after the erase, so that a freed right hand counts as empty: with a sword on the right
    // and a dagger on the left, detaching the sword moves the dagger over, and GetWeaponIdRight
    // then gives the dagger.
    ForceRightHandAsNeeded();
    m_parent->GetSkillManager().NoteChange();
    m_parent->SetAnimation(GetHandState());
    GameEvent_ItemDetach event;
    event.characterId = m_parent->GetObjectId();
    event.itemId = itemId;
    EventManager::Send(event);
}

void EquipManager::RemoveItem(const std::string& record) {
    // The ids are collected first because DetachItemAction erases from m_attachedItems, which
    // would invalidate the iterators of this loop.
    std::vector<unsigned> removed;
    for (const EquipManagerContainer& worn : m_attachedItems) {
        const Item* item = ObjectManager::GetObject<Item>(worn.itemId);
        if (item && PathStringEqualsNoCase(item->GetObjectName(), record)) removed.push_back(worn.itemId);
    }
    for (const unsigned itemId : removed) DetachItemAction(itemId);
}

// A one-handed weapon alone in the left hand moves to the right hand, and back when the right hand gets a weapon.
void EquipManager::ForceRightHandAsNeeded() {
    static const Name kRightHand("R Hand"), kLeftHand("L Hand");
    const auto find = [this](EquipLocations location) {
        return std::ranges::find(m_attachedItems, location, &EquipManagerContainer::location);
    };
    const auto left = find(EquipLocations::LeftHand);
    if (left == m_attachedItems.end()) return;
    // Both conditions are needed: a two-handed weapon or a shield stays on the left even when the
    // right hand is empty.
    const bool goesRight = left->oneHanded && find(EquipLocations::RightHand) == m_attachedItems.end();
    // Nothing is reattached when the item is already shown on the proper side, so calling this
    // again is harmless.
    if (goesRight == left->inRightHand) return;
    // Only the flag changes. The location stays LeftHand, so GetItemId(LeftHand) still finds the
    // weapon while GetWeaponIdLeft gives 0.
    left->inRightHand = goesRight;
    if (Item* item = ObjectManager::GetObject<Item>(left->itemId)) {
        // Needs a parent; both callers have checked that there is one.
        m_parent->Detach(item);
        m_parent->Attach(item, Coords::Identity(), goesRight ? kRightHand : kLeftHand, /*keepScale=*/false,
                         /*upright=*/false);
    }
}

unsigned EquipManager::GetDefaultPiece(EquipLocations location) const {
    const WornPlace* place = FindPlace(location);
    // The result is 0 for a location that has no default piece as well as for a piece that Load
    // couldn't make.
    return place && place->defaultPiece >= 0 ? m_defaultPieceIds[place->defaultPiece] : 0;
}

// Gives the item attached first if several share a location, as two rings do: EquipmentCtrl
// attaches both at Finger.
unsigned EquipManager::GetItemId(EquipLocations location) const {
    const auto worn = std::ranges::find(m_attachedItems, location, &EquipManagerContainer::location);
    return worn == m_attachedItems.end() ? 0 : worn->itemId;
}

unsigned EquipManager::GetWeaponIdRight() const {
    for (const EquipManagerContainer& worn : m_attachedItems) {
        // At most one entry should match, as inRightHand is set only while no item has the
        // location RightHand, and is cleared when one arrives.
        if (worn.location == EquipLocations::RightHand || worn.inRightHand) return worn.itemId;
    }
    return 0;
}

unsigned EquipManager::GetWeaponIdLeft() const {
    const auto left = std::ranges::find(m_attachedItems, EquipLocations::LeftHand, &EquipManagerContainer::location);
    return left == m_attachedItems.end() || left->inRightHand ? 0 : left->itemId;
}

unsigned EquipManager::GetRightHandWeapon() const { return IdIfA<Weapon>(GetWeaponIdRight()); }
unsigned EquipManager::GetLeftHandWeapon() const { return IdIfA<Weapon>(GetWeaponIdLeft()); }
unsigned EquipManager::GetLeftHandShield() const { return IdIfA<WeaponArmor_Shield>(GetWeaponIdLeft()); }
unsigned EquipManager::GetArmorId() const { return IdIfA<Armor>(GetItemId(EquipLocations::LeftHand)); }

EquipManager_HandState EquipManager::GetHandState() const {
    using State = EquipManager_HandState;
    // The left hand is asked first. A one-handed weapon worn there alone counts as the right one's
    // and isn't found here, so a lone sword on the left ends up as SingleHanded, and with a second
    // sword on the right as DualHanded.
    if (const Weapon* left = ObjectManager::GetObject<Weapon>(GetWeaponIdLeft())) {
        const Weapon_Type type = left->GetWeaponType();
        if (type == Weapon_Type::Staff) return State::Staff;
        if (type == Weapon_Type::Ranged1h) return State::DualRanged;
        // Has to follow the test for Ranged1h, which IsOneHanded accepts too. Other types on the
        // left leave the decision to the right hand.
        if (IsOneHanded(type)) return State::DualHanded;
    }
    const Weapon* right = ObjectManager::GetObject<Weapon>(GetWeaponIdRight());
    if (!right) return State::Unarmed;
    switch (right->GetWeaponType()) {
        case Weapon_Type::Axe:
        case Weapon_Type::Sword:
        case Weapon_Type::Mace:
        case Weapon_Type::Dagger:
        case Weapon_Type::Scepter:
        case Weapon_Type::Magical:
            return State::SingleHanded;
        case Weapon_Type::Spear:
            return State::Spear;
        case Weapon_Type::Ranged2h:
            return State::Ranged2h;
        case Weapon_Type::Staff:
            return State::Staff;
        case Weapon_Type::Ranged1h:
            return State::Ranged1h;
        case Weapon_Type::Axe2h:
        case Weapon_Type::Sword2h:
        case Weapon_Type::Mace2h:
            return State::Melee2h;
        default:
            return State::Unarmed;
    }
}

bool EquipManager::GetAttachCoords(EquipLocations location, WorldCoords& out) const {
    if (!m_parent) return false;
    // Set before the checks, so that a location without a usable point still yields the
    // character's position. Without a parent, `out` is left as it was.
    out = m_parent->GetCoords();
    const WornPlace* place = FindPlace(location);
    if (!place || !*place->coordsPoint || !m_parent->HasAttachPoint(place->coordsPoint)) return false;
    out = m_parent->GetAttachedCoords(place->coordsPoint);
    return true;
}

void EquipManager::GetAllAttachedItems(std::vector<unsigned>& out) const {
    for (const EquipManagerContainer& worn : m_attachedItems) out.push_back(worn.itemId);
}

void EquipManager::GetAllArmor(std::vector<unsigned>& out) const {
    for (const EquipManagerContainer& worn : m_attachedItems) {
        if (ObjectManager::GetObject<Armor>(worn.itemId)) out.push_back(worn.itemId);
    }
}

void EquipManager::GetAllNonWeapons(std::vector<unsigned>& out) const {
    for (const EquipManagerContainer& worn : m_attachedItems) {
        // An id whose object is gone isn't a Weapon either, so it is appended too; users of the
        // list have to allow for that.
        if (!ObjectManager::GetObject<Weapon>(worn.itemId)) out.push_back(worn.itemId);
    }
}

bool EquipManager::HasItem(unsigned itemId) const {
    return std::ranges::find(m_attachedItems, itemId, &EquipManagerContainer::itemId) != m_attachedItems.end();
}

bool EquipManager::HasItem(const std::string& record) const {
    return std::ranges::any_of(m_attachedItems, [&](const EquipManagerContainer& worn) {
        return FindItemOfRecord(worn.itemId, record) != nullptr;
    });
}

bool EquipManager::HasItemEquipped(const std::string& record, const std::vector<std::string>& prefixes,
                                   const std::vector<std::string>& suffixes, bool onlyComplete) const {
    // Affixes count here, as ignoreAffixes is false; GetItemCount leaves that choice to its
    // caller.
    return GetItemCount(record, prefixes, suffixes, onlyComplete, false) > 0;
}

int EquipManager::GetItemCount(const std::string& record, const std::vector<std::string>& prefixes,
                               const std::vector<std::string>& suffixes, bool onlyComplete, bool ignoreAffixes) const {
    return static_cast<int>(std::ranges::count_if(m_attachedItems, [&](const EquipManagerContainer& worn) {
        const Item* item = GetLiveItem(worn.itemId);
        return item && IsItemOfMake(*item, record, prefixes, suffixes, onlyComplete, ignoreAffixes);
    }));
}

void EquipManager::SetWeaponEnchantment(const std::string& record) {
    if (record == m_weaponEnchantment) return;
    // Stored even if no weapon is worn, since AttachItemAction reads it for weapons that come
    // later.
    m_weaponEnchantment = record;
    for (const EquipManagerContainer& worn : m_attachedItems) {
        if (Weapon* weapon = ObjectManager::GetObject<Weapon>(worn.itemId))
            weapon->SetWeaponEnchantment(m_parent, record);
    }
}

void EquipManager::GetCompatible(unsigned itemId, std::vector<unsigned>& out) const {
    std::vector<unsigned> worn;
    GetAllAttachedItems(worn);
    // An unknown id appends nothing; otherwise FindCompatible picks from the worn items.
    if (Item* item = ObjectManager::GetObject<Item>(itemId)) FindCompatible(worn, *item, out);
}

// --- Props -----------------------------------------------------------------------------------------------------------

void EquipManager::AddPropAttachment(Prop& prop) {
    if (!m_parent) return;
    HideAttachments(prop.GetAttachPoint());
    prop.AttachProp(*m_parent);
    // The attach point is copied, so that RemovePropAttachment can show the items again even when
    // the prop no longer exists. Adding the same prop again keeps the first entry.
    m_propAttachments.try_emplace(prop.GetObjectId(), prop.GetAttachPoint());
}

void EquipManager::RemovePropAttachment(unsigned propId) {
    const auto attachment = m_propAttachments.find(propId);
    if (attachment == m_propAttachments.end()) return;
    // Reads the attach point out of the entry, so it has to run before the erase.
    ShowAttachments(attachment->second);
    m_propAttachments.erase(attachment);
    if (Prop* prop = ObjectManager::GetObject<Prop>(propId)) prop->DetachProp(*m_parent);
}

// Items that are worn hidden stay hidden.
void EquipManager::SetAttachmentsVisible(const std::string& attachPoint, bool visible) const {
    for (const EquipManagerContainer& worn : m_attachedItems) {
        const WornPlace* place = FindPlace(worn.location);
        // Locations with an empty attach point are skipped, so a prop can't make an item visible
        // that is worn hidden.
        if (!place || !*place->attachPoint || attachPoint != place->attachPoint) continue;
        if (Item* item = ObjectManager::GetObject<Item>(worn.itemId)) item->SetVisibility(visible);
    }
}

unsigned EquipManager::CalculateAllocatedMemory() const {
    // An estimate: it uses capacities, since reserved space takes up memory too, but leaves out
    // the overhead of the map's nodes.
    size_t size = m_attachedItems.capacity() * sizeof(EquipManagerContainer) + m_weaponEnchantment.capacity();
    for (const auto& [propId, attachPoint] : m_propAttachments)
        size += sizeof propId + sizeof attachPoint + attachPoint.capacity();
    return static_cast<unsigned>(size);
}

}  // namespace GAME
