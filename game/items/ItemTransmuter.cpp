/*
 * Carries an appearance from one piece of equipment to another. Used while empty, a transmuter
 * notes the target's record and creates an item of its own from it; used again, it hands that
 * item, or itself if its record has a preset, to the equipment. The record name in the replica
 * info and the id of the held item describe the same appearance, so they are changed together.
 * UseOn runs the check of CanBeUsedOn itself before it changes anything.
 */
#include "game/items/ItemTransmuter.h"

#include <utility>

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/data/Text.h"
#include "engine/graphics/GraphicsEngine.h"
#include "engine/graphics/GraphicsMesh.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameTypes.h"
#include "game/foundation/GameText.h"
#include "game/inventory/cursors/CursorHandlerItemOnItem.h"
#include "game/items/equipment/Weapon.h"

namespace GAME {

REGISTER_CLASS(ItemTransmuter, Item)

void ItemTransmuter::Load(const LoadTable& record) {
    Item::Load(record);
    SetItemClassification(ItemClassification::Scroll);
}

// A transmuter without a preset keeps the appearance that it took in its replica info.
void ItemTransmuter::InitializeItem() {
    Item::InitializeItem();
    const std::string preset = GetPresetName();
    TakeLooks(preset.empty() ? GetRecord().transmuteName : preset);
}

void ItemTransmuter::OnDestroy() {
    // The held item belongs to the transmuter until UseOn hands it over, so it goes when the
    // transmuter does.
    ObjectManager::DestroyObject(m_looksId);
    Item::OnDestroy();
}

ItemEquipment* ItemTransmuter::GetTransmute() const { return ObjectManager::GetObject<ItemEquipment>(m_looksId); }

std::string ItemTransmuter::GetTransmuteTag() const {
    return ObjectManager::GetLoadTable(GetObjectName()).GetString("transmuteTag");
}

std::string ItemTransmuter::GetPresetName() const {
    return ObjectManager::GetLoadTable(GetObjectName()).GetString("transmuteDbr");
}

void ItemTransmuter::TakeLooks(const std::string& record) {
    ChangeRecord().transmuteName = record;
    // The id is cleared before the early returns, so an empty name or a failed creation leaves no
    // id of a destroyed item. After a failed creation the name stays set, but IsComplete is false.
    ObjectManager::DestroyObject(std::exchange(m_looksId, 0));
    if (record.empty()) return;
    ItemEquipment* looks = ObjectManager::CreateObjectFromFile<ItemEquipment>(record);
    if (!looks) return;
    m_looksId = looks->GetObjectId();
    // The held item may end up in equipment without the transmuter, so it has to carry the
    // soulbound state itself.
    if (IsSoulbound()) looks->SetSoulbound(true);
}

// --- Using it on another item ----------------------------------------------------------------------------------------

static std::string GetMeshFileName(ItemEquipment& item) {
    // The item must have a mesh instance. One without a mesh yields an empty name, so two such
    // items compare as equal in FitsLooks and are refused.
    const GraphicsMesh* mesh = item.GetMeshInstance()->GetMesh();
    return mesh ? mesh->GetFileName() : "";
}

// One-handed blades can take each other's appearance, and so can two-handed ones.
static int GetLooksGroup(const Weapon& weapon) {
    // The group is named by one of its members. A type not listed forms a group of its own and
    // matches only itself.
    switch (weapon.GetWeaponType()) {
        case Weapon_Type::Axe:
        case Weapon_Type::Sword:
        case Weapon_Type::Mace:
        case Weapon_Type::Dagger:
        case Weapon_Type::Scepter:
            return static_cast<int>(Weapon_Type::Sword);
        case Weapon_Type::Axe2h:
        case Weapon_Type::Sword2h:
        case Weapon_Type::Mace2h:
            return static_cast<int>(Weapon_Type::Sword2h);
        default:
            return static_cast<int>(weapon.GetWeaponType());
    }
}

bool ItemTransmuter::FitsLooks(ItemEquipment& target, ItemEquipment& looks) const {
    if (target.GetItemType() != looks.GetItemType()) return false;
    // The same mesh would change nothing visible, so the transmuter isn't spent on it.
    if (PathStringEqualsNoCase(GetMeshFileName(target), GetMeshFileName(looks))) return false;
    const Weapon* weapon = DynamicCast<Weapon>(&target);
    const Weapon* other = DynamicCast<Weapon>(&looks);
    if (!weapon || !other) return true;
    // Two weapons of unknown type would share a group through the default case, so they are ruled
    // out first.
    return weapon->GetWeaponType() != Weapon_Type::Unknown && GetLooksGroup(*weapon) == GetLooksGroup(*other);
}

bool ItemTransmuter::CanBeUsedOn(Entity* target, bool, bool& isUsable) const {
    ItemEquipment* equipment = DynamicCast<ItemEquipment>(target);
    ItemEquipment* looks = GetTransmute();
    // A filled transmuter needs a target that fits its appearance. An empty one takes an
    // appearance from equipment that has no transmute. Neither works once the transmuter sits in
    // equipment.
    isUsable = equipment && m_parentItem == 0 && (looks ? FitsLooks(*equipment, *looks) : !equipment->HasTransmute());
    return isUsable;
}

bool ItemTransmuter::UseOn(Entity* target, bool, bool& consumed) {
    bool isUsable = false;
    consumed = false;
    if (!CanBeUsedOn(target, false, isUsable)) return false;
    auto& equipment = static_cast<ItemEquipment&>(*target);
    ItemEquipment* looks = GetTransmute();
    if (!looks) {
        // Filling keeps the transmuter in its sack: nothing is consumed, and the target isn't
        // changed.
        TakeLooks(equipment.GetObjectName());
        return false;
    }
    consumed = true;
    if (!GetPresetName().empty()) {  // the equipment keeps the transmuter itself
        // Returns false although it is consumed: it leaves the sack, but the equipment now refers
        // to this object, so it must not be destroyed as used up.
        equipment.AddTransmute(this);
        return false;
    }
    // Ownership passes to the equipment. Clearing the id keeps OnDestroy from destroying the item
    // that was just handed over; TakeLooks with an empty name would destroy it at once.
    m_looksId = 0;
    ChangeRecord().transmuteName.clear();
    equipment.AddTransmute(looks);
    return true;
}

std::unique_ptr<CursorHandler> ItemTransmuter::CreateSecondaryCursorHandler(const Character*) {
    return std::make_unique<CursorHandlerTransmute>();
}

// --- Texts and bitmaps -----------------------------------------------------------------------------------------------

void ItemTransmuter::GetBitmapName(std::string& out) const {
    const LoadTable& record = ObjectManager::GetLoadTable(GetObjectName());
    out = IsComplete() ? record.GetString("fullBitmap") : record.GetString("emptyBitmap");
}

GraphicsTexture* ItemTransmuter::GetBitmap() const {
    std::string name;
    GetBitmapName(name);
    return gEngine->GetGraphicsEngine()->LoadTexture(name);
}

void ItemTransmuter::GetUIDisplayText(const Character* character, std::vector<GameTextLine>& lines) {
    AppendNameAndText(GameTextClass::ItemRelicDescription, lines);
    AppendSoulbound(lines);
    AppendBlankGameTextLine(lines);
    GetUIRequirementText(character, lines);
    // Unmet requirements take precedence, whether or not an appearance is held. Otherwise the hint
    // is to apply a held appearance or to capture one.
    AppendDirections(!AreRequirementsMet(character) ? "tagTransmuteUnusable"
                     : IsComplete()                 ? "tagTransmuteApply"
                                                    : "tagTransmuteCapture",
                     lines);
}

}  // namespace GAME
