// The items socketed in equipment: a relic, an enchantment and a transmute.

#include <array>

#include "engine/effects/EffectEntity.h"
#include "engine/graphics/GraphicsMesh.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "engine/objects/ObjectManager.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/items/ItemEnchantment.h"
#include "game/items/ItemRelic.h"
#include "game/items/ItemTransmuter.h"
#include "game/items/equipment/ItemEquipment.h"
#include "game/items/equipment/Weapon.h"
#include "game/player/Player.h"

namespace GAME {

namespace {

// If the created item isn't a T, destroys it and returns null.
template <class T>
T* CreateSocketed(const ItemReplicaInfo& info) {
    // A record name can lead to any kind of item. One of the wrong kind has no owner, so it must
    // be destroyed here.
    Item* item = Item::CreateItem(info);
    T* socketed = DynamicCast<T>(item);
    if (!socketed) ObjectManager::DestroyObject(item);
    return socketed;
}

// The map leads from an item's id to the id of its copy. Null if there is no entry or the id
// doesn't lead to equipment.
ItemEquipment* FindCopy(const std::map<unsigned, unsigned>& copies, unsigned itemId) {
    const auto copy = copies.find(itemId);
    return copy != copies.end() ? ObjectManager::GetObject<ItemEquipment>(copy->second) : nullptr;
}

}  // namespace

// Looked up on each call and never stored. Items not held by a player have no copy. The methods
// below call themselves on the copy, which ends because a copy's own id isn't expected as a key in
// the map.
ItemEquipment* ItemEquipment::GetDisplayCopy() const {
    const Player* player = DynamicCast<Player>(GetCharacter());
    return player ? FindCopy(player->GetDisplayPlayerItemMap(), GetObjectId()) : nullptr;
}

ItemEquipment* ItemEquipment::GetPaperDollCopy() const {
    const Player* player = DynamicCast<Player>(GetCharacter());
    return player ? FindCopy(player->GetPaperDollItemMap(), GetObjectId()) : nullptr;
}

// --- Relic -----------------------------------------------------------------------------------------------------------

ItemRelic* ItemEquipment::GetRelic() const { return ObjectManager::GetObject<ItemRelic>(m_relicId); }

void ItemEquipment::AddRelic(const std::string& relicName, const std::string& relicBonus, unsigned var1,
                             unsigned relicSeed) {
    // The copy builds its own relic from the same names and seeds, since one relic object can have
    // only one parent item.
    if (ItemEquipment* copy = GetDisplayCopy()) copy->AddRelic(relicName, relicBonus, var1, relicSeed);
    DestroyRelic();
    if (relicName.empty()) return;
    // Written before the relic is created, so the record holds the names and seeds even if
    // creation gives nothing.
    ItemReplicaInfo& record = ChangeRecord();
    record.relicName = relicName;
    record.relicBonus = relicBonus;
    record.var1 = var1;
    record.relicSeed = relicSeed;
    auto* relic =
        CreateSocketed<ItemRelic>({.baseName = relicName, .seed = relicSeed, .relicBonus = relicBonus, .var1 = var1});
    if (relic) InsertRelic(*relic);
}

void ItemEquipment::AddRelic(ItemRelic* relic) {
    // Without this check, adding the relic that is already socketed would destroy it in
    // DestroyRelic and then use it.
    if (relic == GetRelic()) return;
    const ItemReplicaInfo& info = relic->GetRecord();
    if (ItemEquipment* copy = GetDisplayCopy()) copy->AddRelic(info.baseName, info.relicBonus, info.var1, info.seed);
    // The old relic must go before InsertRelic overwrites m_relicId, or nothing would lead to it
    // any more. From here on the equipment owns the new relic.
    DestroyRelic();
    NoteRelic(*relic);
    InsertRelic(*relic);
}

// Expects an empty socket and leaves the record to the caller. The relic's effects are installed
// only if somebody has the equipment; NotifyWearer comes last, when everything is in place.
void ItemEquipment::InsertRelic(ItemRelic& relic) {
    m_relicId = relic.GetObjectId();
    relic.SetParentItem(GetObjectId());
    if (Character* wearer = GetCharacter()) relic.InstallOnCharacter(*wearer);
    NotifyWearer();
}

// Translates between two uses of the same record type: the relic's own baseName and seed become
// relicName and relicSeed here, while relicBonus and var1 keep their names.
void ItemEquipment::NoteRelic(const ItemRelic& relic) {
    const ItemReplicaInfo& info = relic.GetRecord();
    ItemReplicaInfo& record = ChangeRecord();
    record.relicName = info.baseName;
    record.relicBonus = info.relicBonus;
    record.var1 = info.var1;
    record.relicSeed = info.seed;
}

// Leaves the record as it is, unlike RemoveRelic. The id is cleared first, so GetRelic already
// gives null while the relic is taken off and destroyed.
void ItemEquipment::DestroyRelic() {
    ItemRelic* relic = GetRelic();
    m_relicId = 0;
    if (!relic) return;
    // Must come before the destruction, as the relic itself takes its effects off the wearer.
    if (Character* wearer = GetCharacter()) relic->RemoveFromCharacter(*wearer);
    ObjectManager::DestroyObject(relic);
    NotifyWearer();
}

// Hands the relic to the caller, who owns it from then on. Null if the socket is empty, and then
// nothing changes.
ItemRelic* ItemEquipment::RemoveRelic() {
    ItemRelic* relic = GetRelic();
    if (!relic) return nullptr;
    if (Character* wearer = GetCharacter()) relic->RemoveFromCharacter(*wearer);
    // The copy's relic is a separate object that no one asked for, so it is destroyed instead of
    // returned.
    if (ItemEquipment* copy = GetDisplayCopy()) ObjectManager::DestroyObject(copy->RemoveRelic());
    ItemReplicaInfo& record = ChangeRecord();
    record.relicName.clear();
    record.relicBonus.clear();
    record.var1 = record.relicSeed = 0;
    m_relicId = 0;
    // The relic lives on outside the equipment, so it must no longer name it as its parent.
    relic->SetParentItem(0);
    NotifyWearer();
    return relic;
}

// --- Enchantment -----------------------------------------------------------------------------------------------------

ItemEnchantment* ItemEquipment::GetEnchantment() const {
    return ObjectManager::GetObject<ItemEnchantment>(m_enchantmentId);
}

void ItemEquipment::AddEnchantment(const std::string& enchantmentName, unsigned enchantmentLevel,
                                   unsigned enchantmentSeed) {
    // Enchantments are mirrored on both copies, relics only on the display copy.
    for (ItemEquipment* copy : {GetDisplayCopy(), GetPaperDollCopy()}) {
        if (copy) copy->AddEnchantment(enchantmentName, enchantmentLevel, enchantmentSeed);
    }
    DestroyEnchantment();
    if (enchantmentName.empty()) return;
    ItemReplicaInfo& record = ChangeRecord();
    record.enchantmentName = enchantmentName;
    record.enchantmentLevel = enchantmentLevel;
    record.enchantmentSeed = enchantmentSeed;
    // The level travels in var1, where NoteEnchantment reads it back.
    auto* enchantment = CreateSocketed<ItemEnchantment>(
        {.baseName = enchantmentName, .seed = enchantmentSeed, .var1 = enchantmentLevel});
    if (enchantment) InsertEnchantment(*enchantment);
}

void ItemEquipment::AddEnchantment(ItemEnchantment* enchantment) {
    // As with relics, adding the enchantment already in place would otherwise destroy it.
    if (enchantment == GetEnchantment()) return;
    // A copy of the record, not a reference, because the id is changed. With it cleared, the
    // enchantments made for the copies don't carry the item id of the original.
    ItemReplicaInfo info = enchantment->GetRecord();
    info.itemId = 0;
    for (ItemEquipment* copy : {GetDisplayCopy(), GetPaperDollCopy()}) {
        // Each copy gets an enchantment of its own. A shared one would change its parent with each
        // insertion and be destroyed by the first item that drops it.
        auto* copied = copy ? CreateSocketed<ItemEnchantment>(info) : nullptr;
        if (copied) copy->AddEnchantment(copied);
    }
    DestroyEnchantment();
    NoteEnchantment(*enchantment);
    InsertEnchantment(*enchantment);
}

void ItemEquipment::InsertEnchantment(ItemEnchantment& enchantment) {
    m_enchantmentId = enchantment.GetObjectId();
    enchantment.SetParentItem(GetObjectId());
    // A soulbound enchantment binds the equipment too. RemoveEnchantment doesn't undo this.
    if (enchantment.IsSoulbound()) SetSoulbound(true);
    if (Character* wearer = GetCharacter()) enchantment.InstallOnCharacter(*wearer);
    NotifyWearer();
}

// An enchantment stores its level in var1, where equipment stores the level of its relic.
void ItemEquipment::NoteEnchantment(const ItemEnchantment& enchantment) {
    const ItemReplicaInfo& info = enchantment.GetRecord();
    ItemReplicaInfo& record = ChangeRecord();
    record.enchantmentName = info.baseName;
    record.enchantmentLevel = info.var1;
    record.enchantmentSeed = info.seed;
}

void ItemEquipment::DestroyEnchantment() {
    ItemEnchantment* enchantment = GetEnchantment();
    m_enchantmentId = 0;
    // Stands before the null check, so the effect goes even if the id no longer leads to an
    // enchantment. UpdateFX creates no new effect while the old id is set.
    DestroyFX();
    if (!enchantment) return;
    if (Character* wearer = GetCharacter()) enchantment->RemoveFromCharacter(*wearer);
    ObjectManager::DestroyObject(enchantment);
    NotifyWearer();
}

// Works like RemoveRelic: the caller owns the result, and the enchantments of both copies are
// destroyed.
ItemEnchantment* ItemEquipment::RemoveEnchantment() {
    ItemEnchantment* enchantment = GetEnchantment();
    if (!enchantment) return nullptr;
    if (Character* wearer = GetCharacter()) enchantment->RemoveFromCharacter(*wearer);
    for (ItemEquipment* copy : {GetDisplayCopy(), GetPaperDollCopy()}) {
        if (copy) ObjectManager::DestroyObject(copy->RemoveEnchantment());
    }
    ItemReplicaInfo& record = ChangeRecord();
    record.enchantmentName.clear();
    record.enchantmentLevel = record.enchantmentSeed = 0;
    m_enchantmentId = 0;
    DestroyFX();
    enchantment->SetParentItem(0);
    NotifyWearer();
    return enchantment;
}

// Brings the equipment in line with socketed items whose own records have changed. The objects
// stay the same; only the record, the relic of the display copy and the effects on the wearer are
// renewed.
void ItemEquipment::UpdateReplicaInfo() {
    Character* wearer = GetCharacter();
    if (ItemRelic* relic = GetRelic()) {
        NoteRelic(*relic);
        // Read after NoteRelic, so the copy gets the new values.
        const ItemReplicaInfo& info = GetRecord();
        if (ItemEquipment* copy = GetDisplayCopy())
            copy->AddRelic(info.relicName, info.relicBonus, info.var1, info.relicSeed);
        if (wearer) {
            // Taken off before it is installed again, so the effects aren't applied twice.
            relic->RemoveFromCharacter(*wearer);
            relic->InstallOnCharacter(*wearer);
        }
    }
    if (ItemEnchantment* enchantment = GetEnchantment()) {
        NoteEnchantment(*enchantment);
        if (wearer) {
            enchantment->RemoveFromCharacter(*wearer);
            enchantment->InstallOnCharacter(*wearer);
        }
    }
    NotifyWearer();
}

// --- The enchantment's effect ----------------------------------------------------------------------------------------

static bool HasLongEffect(Weapon_Type type) {
    switch (type) {
        case Weapon_Type::Sword:
        case Weapon_Type::Sword2h:
        case Weapon_Type::Dagger:
        case Weapon_Type::Axe2h:
        case Weapon_Type::Mace2h:
        case Weapon_Type::Spear:
        case Weapon_Type::Ranged2h:
        case Weapon_Type::Staff:
            return true;
        default:
            return false;
    }
}

void ItemEquipment::UpdateFX() {
    // Can be called repeatedly: once an effect exists, nothing happens. If an attempt below fails,
    // the id stays 0 and the next call tries again.
    if (m_enchantmentId == 0 || m_enchantmentEffectId != 0) return;
    const ItemEnchantment* enchantment = GetEnchantment();
    const Weapon* weapon = DynamicCast<Weapon>(this);
    if (!enchantment || !weapon) return;
    const Weapon_Type type = weapon->GetWeaponType();
    if (type == Weapon_Type::Shield || type == Weapon_Type::Offhand) return;

    const std::string effectName = HasLongEffect(type) ? enchantment->GetLongFXName() : enchantment->GetRoundFXName();
    const std::string ownPoint = enchantment->GetAttachPointName();
    // The enchantment may name its own attach point; otherwise a common one is used. A mesh
    // without that point gets no effect.
    const Name attachPoint = ownPoint.empty() ? Name("EnchantPFX") : Name::Create(ownPoint);
    if (effectName.empty() || !HasAttachPoint(attachPoint)) return;
    EffectEntity* effect = CreateEffectEntityFromFile(effectName);
    if (!effect) return;
    // Kept so that DestroyFX can find the effect when the enchantment goes.
    m_enchantmentEffectId = effect->GetObjectId();
    Attach(effect, Coords::Identity(), attachPoint, /*keepScale=*/false, /*upright=*/false);
    effect->Reset();
}

void ItemEquipment::DestroyFX() {
    ObjectManager::DestroyObject(m_enchantmentEffectId);
    m_enchantmentEffectId = 0;
}

// --- Transmute -------------------------------------------------------------------------------------------------------

Item* ItemEquipment::GetTransmute() const { return ObjectManager::GetObject<Item>(m_transmuteId); }

void ItemEquipment::AddTransmute(const std::string& name) {
    // An empty name changes nothing, while a null item passed to the other overload removes the
    // present transmute.
    if (!name.empty()) AddTransmute(CreateItem({.baseName = name}));
}

// Takes ownership of the item, which RemoveTransmute later destroys. The early return keeps the
// present transmute from being destroyed and then used.
void ItemEquipment::AddTransmute(Item* item) {
    if (item == GetTransmute()) return;
    if (HasTransmute()) RemoveTransmute();
    if (!item) return;
    m_transmuteId = item->GetObjectId();
    if (auto* transmuter = DynamicCast<ItemTransmuter>(item)) transmuter->SetParentItem(GetObjectId());
    // The paper doll's copy creates its own transmute by name, since this one belongs to this
    // item.
    if (ItemEquipment* copy = GetPaperDollCopy()) copy->AddTransmute(item->GetObjectName());
    if (item->IsSoulbound()) SetSoulbound(true);
    UpdateTransmute();
    // Must follow RemoveTransmute, which clears the name.
    ChangeRecord().transmuteName = item->GetObjectName();
}

// A transmuter only carries the equipment whose looks are wanted; any other transmute is that
// equipment itself. Null if it is neither.
ItemEquipment* ItemEquipment::GetTransmuteSource() const {
    Item* transmute = GetTransmute();
    if (const auto* transmuter = DynamicCast<ItemTransmuter>(transmute)) return transmuter->GetTransmute();
    return DynamicCast<ItemEquipment>(transmute);
}

// Needs m_transmuteId to be set. Only mesh and textures are taken over, so the statistics stay
// those of this item. Without a source the looks don't change.
void ItemEquipment::UpdateTransmute() {
    ItemEquipment* source = GetTransmuteSource();
    if (!source) return;
    const GraphicsMeshInstance& looks = *source->GetMeshInstance();
    SetMesh(looks.GetMesh() ? looks.GetMesh()->GetFileName() : std::string());
    SetBaseTexture(looks.GetBaseTexture());
    SetBumpTexture(looks.GetBumpTexture());
}

// Destroys the transmute instead of returning it as RemoveRelic does. The recorded name is cleared
// and the mesh restored even if the transmute can't be found.
void ItemEquipment::RemoveTransmute() {
    if (Item* transmute = GetTransmute()) {
        if (ItemEquipment* copy = GetPaperDollCopy()) copy->RemoveTransmute();
        ObjectManager::DestroyObject(transmute);
        m_transmuteId = 0;
    }
    ChangeRecord().transmuteName.clear();
    RestoreMesh();
    SetBaseTexture("");
    SetBumpTexture("");
}

}  // namespace GAME
