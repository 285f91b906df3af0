#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "game/inventory/EquipmentTypes.h"

namespace GAME {

class Character;
class Item;
class LoadTable;
class Prop;
class WorldCoords;

// One worn item and its location.
struct EquipManagerContainer {
    EquipManagerContainer(const Item*, EquipLocations);

    unsigned itemId;
    EquipLocations location;
    bool oneHanded = false;    // may be shown in the right hand
    bool inRightHand = false;  // a left-hand item that is shown in the right hand
    bool twoHanded = false;
};

// The items attached to a character, in order of attachment, and how it holds its weapons. Owned by the character's
// `CombatManager`. `EquipmentCtrl` decides what may be worn.
class EquipManager {
public:
    EquipManager() = default;
    EquipManager(const EquipManager&) = delete;
    EquipManager& operator=(const EquipManager&) = delete;

    void AttachParent(Character* parent) { m_parent = parent; }
    void Load(const LoadTable&);
    void PreLoad(bool wait);
    Item* CreateDefaultPiece(const std::string& record) const;  // null: the name is empty or makes no item

    void AttachItemAction(unsigned itemId, EquipLocations);
    void DetachItemAction(unsigned itemId);
    void RemoveItem(const std::string& record);  // takes off every item of that record

    // Object ids, 0 for none. A one-handed weapon alone in the left hand counts as the right one's.
    unsigned GetItemId(EquipLocations) const;
    unsigned GetBodyArmor() const { return GetItemId(EquipLocations::Chest); }
    unsigned GetRightHandWeapon() const;
    unsigned GetLeftHandWeapon() const;
    unsigned GetLeftHandShield() const;
    unsigned GetArmorId() const;        // the left-hand item, if it is an `Armor`
    unsigned GetWeaponIdRight() const;  // the hand's item, whatever its class
    unsigned GetWeaponIdLeft() const;   // the hand's item, whatever its class
    EquipManager_HandState GetHandState() const;
    bool GetAttachCoords(EquipLocations, WorldCoords&) const;  // false: gives the character's own coordinates

    const std::vector<EquipManagerContainer>& GetAttachedItems() const { return m_attachedItems; }
    void GetAllAttachedItems(std::vector<unsigned>& out) const;  // these append
    void GetAllArmor(std::vector<unsigned>& out) const;
    void GetAllNonWeapons(std::vector<unsigned>& out) const;
    bool HasItem(unsigned itemId) const;
    bool HasItem(const std::string& record) const;
    bool HasItemEquipped(const std::string& record, const std::vector<std::string>& prefixes,
                         const std::vector<std::string>& suffixes, bool onlyComplete) const;
    int GetItemCount(const std::string& record, const std::vector<std::string>& prefixes,
                     const std::vector<std::string>& suffixes, bool onlyComplete, bool ignoreAffixes) const;

    // Appends the items that can take that relic.
    void GetCompatible(unsigned itemId, std::vector<unsigned>& out) const;

    // Attaches a prop, and hides the item worn at its attach point meanwhile.
    void AddPropAttachment(Prop&);
    void RemovePropAttachment(unsigned propId);
    void SetWeaponEnchantment(const std::string& record);
    unsigned CalculateAllocatedMemory() const;

protected:
    void HideAttachments(const std::string& attachPoint) const { SetAttachmentsVisible(attachPoint, false); }
    void ShowAttachments(const std::string& attachPoint) const { SetAttachmentsVisible(attachPoint, true); }

private:
    static constexpr int kNumDefaultPieces = 6;

    void ForceRightHandAsNeeded();
    void SetAttachmentsVisible(const std::string& attachPoint, bool visible) const;
    unsigned GetDefaultPiece(EquipLocations) const;  // shown while nothing is worn there

    Character* m_parent = nullptr;
    std::vector<EquipManagerContainer> m_attachedItems;
    std::map<unsigned, std::string> m_propAttachments;  // attach points, by prop
    std::array<unsigned, kNumDefaultPieces> m_defaultPieceIds{};
    std::string m_weaponEnchantment;
};

}  // namespace GAME
