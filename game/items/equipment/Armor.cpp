/*
 * Gives worn armour the mesh and textures that its record holds for the wearer's body, and lists
 * its rolled attributes for the tooltip. Attaching first runs the virtual SetArmorGender, which
 * chooses the record keys and ends in ChangeArmorMesh, and only then the base class's attaching;
 * detaching likewise resets the look first. Vestments and clothing also hand a second look, read
 * by GetGarment, to the wearer's GarmentManager, and withdraw it with empty names when they come
 * off. Looks are read from the item's record at the time they are needed, so nothing about them is
 * stored in these classes.
 */
#include "game/items/equipment/Armor.h"

#include <algorithm>

#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/character/CharacterTypes.h"
#include "game/character/GarmentManager.h"
#include "game/core/GameEngine.h"
#include "game/foundation/GameText.h"
#include "game/items/ItemRelic.h"
#include "game/items/equipment/AttributeTexts.h"

namespace GAME {

void Armor::Load(const LoadTable& record) {
    ItemEquipment::Load(record);
    m_blockSound.SetRecord(record.GetString("blockSound"));
    m_impactSound.SetRecord(record.GetString("armorImpactSound"));
}

// --- Appearance on the wearer ----------------------------------------------------------------------------------------

namespace {

// Pairs a body with the keys, not the values, under which an item record keeps its look, so one
// table serves all armour.
struct BodyLook {
    Character_Gender body;
    RecordKey mesh, baseTexture, bumpTexture;
};
// The keys are spelled out because they follow two patterns: the first three rows end in "Mesh" or
// "Texture", the last three in "MeshName" or "TextureName". They must match the records letter for
// letter.
constexpr BodyLook kBodyLooks[] = {
    {Character_Gender::Male, "armorMaleMesh", "armorMaleBaseTexture", "armorMaleBumpTexture"},
    {Character_Gender::Female, "armorFemaleMesh", "armorFemaleBaseTexture", "armorFemaleBumpTexture"},
    {Character_Gender::Native, "armorNativeMesh", "armorNativeBaseTexture", "armorNativeBumpTexture"},
    {Character_Gender::BodyTypeA, "armorSatyrMeshName", "armorSatyrBaseTextureName", "armorSatyrBumpTextureName"},
    {Character_Gender::BodyTypeB, "armorJackalManMeshName", "armorJackalManBaseTextureName",
     "armorJackalManBumpTextureName"},
    {Character_Gender::BodyTypeC, "armorTigermanMeshName", "armorTigermanBaseTextureName",
     "armorTigermanBumpTextureName"},
};

}  // namespace

// With a transmute, the source item is dressed for this wearer instead of this one, and the base
// class then updates the transmute from it. If the source is not an Armor, nothing changes.
// Otherwise the wearer's body selects a row of kBodyLooks.
void Armor::SetArmorGender(Character* wearer) {
    if (HasTransmute()) {
        Armor* source = DynamicCast<Armor>(GetTransmuteSource());
        if (!source) return;
        source->SetArmorGender(wearer);
        // The call must name the base class. The virtual UpdateTransmute would come back to
        // SetArmorGender while the item is worn, and the two would call each other without end.
        ItemEquipment::UpdateTransmute();
        return;
    }
    const auto* look = std::ranges::find(kBodyLooks, wearer->GetGender(), &BodyLook::body);
    // A body without a row gets empty names, so the item falls back to its own mesh instead of
    // keeping the look of an earlier wearer.
    if (look == std::end(kBodyLooks)) return ChangeArmorMesh("", "", "");
    const LoadTable& record = ObjectManager::GetLoadTable(GetObjectName());
    ChangeArmorMesh(record.GetString(look->mesh), record.GetString(look->baseTexture),
                    record.GetString(look->bumpTexture));
}

void Armor::ResetArmorGender(Character*) { ChangeArmorMesh("", "", ""); }

void Armor::ChangeArmorMesh(const std::string& mesh, const std::string& baseTexture, const std::string& bumpTexture) {
    // An empty mesh also discards the texture names, because those were made for the body's mesh.
    // For example, a record with a base texture but no mesh for this body leads to RestoreMesh and
    // two empty texture names.
    if (mesh.empty()) {
        RestoreMesh();
    } else {
        SetMesh(mesh);
    }
    SetBaseTexture(mesh.empty() ? "" : baseTexture);
    SetBumpTexture(mesh.empty() ? "" : bumpTexture);
}

// SetArmorGender is virtual, so a chest piece also sets the wearer's breast support here.
void Armor::AttachItem(Character* wearer, const std::string& attachPoint) {
    SetArmorGender(wearer);
    ItemEquipment::AttachItem(wearer, attachPoint);
}

void Armor::DetachItem(Character* wearer) {
    ResetArmorGender(wearer);
    ItemEquipment::DetachItem(wearer);
}

void Armor::UpdateTransmute() {
    // Only an item whose parent is a character has a body to fit; for any other parent just the
    // base class's part runs.
    if (Character* wearer = DynamicCast<Character>(GetParent())) SetArmorGender(wearer);
    ItemEquipment::UpdateTransmute();
}

// --- Tooltip ---------------------------------------------------------------------------------------------------------

std::string Armor::GetArmorClass() const {
    // The comparison is exact, including case: "Heavy" gives tagArmorClass03, while "heavy" gives
    // an empty tag.
    const std::string name = ObjectManager::GetLoadTable(GetObjectName()).GetString("armorClassification");
    if (name == "Caster") return "tagArmorClass01";
    if (name == "Light") return "tagArmorClass02";
    if (name == "Heavy") return "tagArmorClass03";
    return "";
}

// The order of the calls is the order of the lines. All groups are formatted at once by
// AttributeTexts; the racial bonus comes from elsewhere, so the bonuses are appended in two parts
// around it.
void Armor::CreateUIAttributeText(std::vector<GameTextLine>& lines) {
    using Texts = AttributeTexts;
    const Texts texts(GetStats());
    AppendKindText(lines, GetArmorClass(), GetItemTypeTag(GetItemType()));
    texts.Append(lines, GameTextClass::ItemBaseStats, {&Texts::armor});
    AppendBlankGameTextLine(lines);
    texts.Append(lines, GameTextClass::ItemBonuses, {&Texts::weaponDamage, &Texts::damage, &Texts::conversion});
    GetUIDisplayText_RacialBonus(lines);
    texts.Append(lines, GameTextClass::ItemBonuses,
                 {&Texts::attackSpeed, &Texts::character, &Texts::defense, &Texts::retaliation, &Texts::skills,
                  &Texts::manaReserve});
}

// --- Subclasses with special behaviour -------------------------------------------------------------------------------

GraphicsTexture* ArmorJewelry::GetUIBitmapOverlay() const {
    ItemRelic* relic = GetRelic();
    return relic ? relic->GetRelicOverlayBitmap(true) : nullptr;
}

void ArmorJewelry_Medal::AttachItem(Character* wearer, const std::string& attachPoint) {
    ArmorJewelry::AttachItem(wearer, attachPoint);
    // The medal is attached in either case; without this flag in its record it is merely hidden.
    if (!ObjectManager::GetLoadTable(GetObjectName()).GetBool("medalVisible")) SetVisibility(false);
}

// Builds the keys from kind, body and part: "vestment" on a female wearer reads
// "vestmentFemaleMesh" and its two textures. Any body that is neither male nor female uses the
// "Native" keys, unlike SetArmorGender, which has rows for further bodies.
ArmorMisc::GarmentLook ArmorMisc::GetGarment(const Character& wearer, const std::string& kind) const {
    const Character_Gender body = wearer.GetGender();
    const std::string prefix = kind + (body == Character_Gender::Male     ? "Male"
                                       : body == Character_Gender::Female ? "Female"
                                                                          : "Native");
    const LoadTable& record = ObjectManager::GetLoadTable(GetObjectName());
    // The view points into a temporary string, which lives until GetString has returned.
    const auto read = [&](const char* part) { return record.GetString(std::string_view(prefix + part)); };
    return {read("Mesh"), read("BaseTexture"), read("BumpTexture")};
}

// A vestment changes the body's own mesh, so nothing is attached.
void ArmorMisc_Vestment::AttachItem(Character* wearer, const std::string&) {
    const GarmentLook look = GetGarment(*wearer, "vestment");
    SetVestment(wearer, look.mesh, look.baseTexture, look.bumpTexture);
    // The caller's attach point is dropped in favour of an empty one, whereas clothing passes its
    // own on.
    ArmorMisc::AttachItem(wearer, "");
}

void ArmorMisc_Vestment::DetachItem(Character* wearer) {
    SetVestment(wearer, "", "", "");
    ArmorMisc::DetachItem(wearer);
}

void ArmorMisc_Vestment::SetVestment(Character* wearer, const std::string& mesh, const std::string& baseTexture,
                                     const std::string& bumpTexture) {
    wearer->GetGarmentManager().SetVestment(*wearer, mesh, baseTexture, bumpTexture);
}

void ArmorMisc_Clothing::AttachItem(Character* wearer, const std::string& attachPoint) {
    const GarmentLook look = GetGarment(*wearer, "clothing");
    SetClothing(wearer, look.mesh, look.baseTexture, look.bumpTexture);
    ArmorMisc::AttachItem(wearer, attachPoint);
}

void ArmorMisc_Clothing::DetachItem(Character* wearer) {
    SetClothing(wearer, "", "", "");
    ArmorMisc::DetachItem(wearer);
}

void ArmorMisc_Clothing::SetClothing(Character* wearer, const std::string& mesh, const std::string& baseTexture,
                                     const std::string& bumpTexture) {
    wearer->GetGarmentManager().SetClothing(*wearer, mesh, baseTexture, bumpTexture);
}

// The support is set after the base class's part whatever that did, even if it found no look for
// this body. ResetArmorGender must undo it, or it would stay on the wearer after the chest piece
// is gone.
void ArmorProtective_Chest::SetArmorGender(Character* wearer) {
    ArmorProtective::SetArmorGender(wearer);
    wearer->SetBreastSupport(1);
}

void ArmorProtective_Chest::ResetArmorGender(Character* wearer) {
    ArmorProtective::ResetArmorGender(wearer);
    wearer->SetBreastSupport(0);
}

void ArmorProtective_Hands::Load(const LoadTable& record) {
    ArmorProtective::Load(record);
    // Without a game engine there are no constants to read, so the hands load normally but get no
    // item animation.
    if (gGameEngine) SetItemAnimation(gGameEngine->GetConstants().itemHandsAnimationName);
}

}  // namespace GAME
