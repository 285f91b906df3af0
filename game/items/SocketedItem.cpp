/*
 * Gives relics and enchantments their common behaviour: which equipment accepts them, what they
 * cost, and what they add to a wearer. Attributes and racial bonus are loaded once and evaluated
 * at the item's current level whenever a total is gathered, while the pet bonus is installed on
 * and removed from the character explicitly. The level lives in the item's record data, not in a
 * field of this class. Permissions and display texts are read from the load table on demand.
 */
#include "game/items/SocketedItem.h"

#include <algorithm>
#include <cstdint>
#include <limits>

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/graphics/GraphicsEngine.h"
#include "engine/objects/ObjectManager.h"
#include "game/attributes/RacialBonus.h"
#include "game/combat/CombatTypes.h"
#include "game/core/GameEngine.h"
#include "game/items/equipment/Armor.h"
#include "game/items/equipment/AttributeRequirements.h"
#include "game/items/equipment/Weapon.h"
#include "game/player/PetBonus.h"

namespace GAME {

// Installing, uninstalling and the bonus text all use this level, so they agree with each other
// whatever level the item itself has.
static constexpr unsigned kSocketedPetBonusLevel = 1;

SocketedItem::SocketedItem() { SetLevel(1); }
// Defined here because the header only forward-declares PetBonus and RacialBonus, and unique_ptr
// needs the complete types to delete them.
SocketedItem::~SocketedItem() = default;

void SocketedItem::Load(const LoadTable& record) {
    Item::Load(record);
    m_attributes.LoadFromTable(record, 0, 0);
    m_racialBonus = RacialBonus::CreateFromRecord(record);
    // Without this, loading a record that names no pet bonus would keep the one from the record
    // before.
    m_petBonus.reset();
    if (const std::string petBonus = record.GetString("petBonusName"); !petBonus.empty()) {
        m_petBonus = std::make_unique<PetBonus>();
        m_petBonus->Load(petBonus, 0);
    }
}

// var1 is 0 in an item that was never initialized.
unsigned SocketedItem::GetLevel() const { return std::max(1u, GetRecord().var1); }

// --- Equipment that accepts it ---------------------------------------------------------------------------------------

namespace {

// Pairs a class of equipment with the boolean key that permits it in the socketed item's own
// record.
struct SocketRow {
    const RTTI_ClassInfo* equipment;
    RecordKey permission;
};
// The first matching class counts, so two-handed weapons come before their base classes.
constexpr SocketRow kSocketRows[] = {
    {&ArmorJewelry_Amulet::classInfo, "amulet"},      {&ArmorJewelry_Bracelet::classInfo, "bracelet"},
    {&ArmorJewelry_Ring::classInfo, "ring"},          {&ArmorJewelry_Medal::classInfo, "medal"},
    {&ArmorProtective_Hands::classInfo, "hands"},     {&ArmorProtective_Head::classInfo, "head"},
    {&ArmorProtective_Feet::classInfo, "feet"},       {&ArmorProtective_Chest::classInfo, "chest"},
    {&ArmorProtective_Legs::classInfo, "legs"},       {&ArmorProtective_Shoulders::classInfo, "shoulders"},
    {&ArmorProtective_Waist::classInfo, "waist"},     {&WeaponArmor_Shield::classInfo, "shield"},
    {&WeaponArmor_Offhand::classInfo, "offhand"},     {&WeaponHunting_Ranged2h::classInfo, "ranged2h"},
    {&WeaponHunting_Spear::classInfo, "spear"},       {&WeaponMagical_Staff::classInfo, "staff"},
    {&WeaponMelee_Axe2h::classInfo, "axe2h"},         {&WeaponMelee_Mace2h::classInfo, "mace2h"},
    {&WeaponMelee_Sword2h::classInfo, "sword2h"},     {&WeaponMelee_Axe::classInfo, "axe"},
    {&WeaponMelee_Mace::classInfo, "mace"},           {&WeaponMelee_Sword::classInfo, "sword"},
    {&WeaponMelee_Dagger::classInfo, "dagger"},       {&WeaponMelee_Scepter::classInfo, "scepter"},
    {&WeaponHunting_Ranged1h::classInfo, "ranged1h"},
};

}  // namespace

bool SocketedItem::ItemUseFilter(const Entity* target) const {
    if (!target) return false;
    // IsA also accepts derived classes, so a new row must stand before the row of any class it
    // derives from, or it is never reached.
    const auto* row = std::ranges::find_if(
        kSocketRows, [target](const SocketRow& row) { return target->GetRTTIClassInfo()->IsA(row.equipment); });
    // The end check must come first, since `row` can't be dereferenced when no class matched. Such
    // a target is refused. The permission comes from this item's record, not from the target's.
    return row != std::end(kSocketRows) && ObjectManager::GetLoadTable(GetObjectName()).GetBool(row->permission);
}

SocketedItem* SocketedItem::TakeOneOfStack() {
    // A stack of 0 or 1 is handed over whole, so callers must be ready to get this very object
    // back.
    if (GetStackSize() < 2) return this;
    auto* one = static_cast<SocketedItem*>(CreateCopy());  // the same record makes the same class
    // Leaving before the decrement keeps the stack complete when the copy fails.
    if (!one) return nullptr;
    // The copy is set to a single item whatever size it was created with: from a stack of 5, one
    // leaves and 4 remain here.
    one->SetStackSize(1);
    Item::DecrementStack(1);  // the base version also works on incomplete relics
    return one;
}

void SocketedItem::SetParentItem(unsigned itemId) {
    NoteChange();
    m_parentItem = itemId;
    // The id is stored even if it resolves to no equipment. In that case, as when the parent is
    // cleared, the defensive attributes fall back to the fully protected region instead of the
    // parent's.
    const ItemEquipment* parent = ObjectManager::GetObject<ItemEquipment>(itemId);
    m_attributes.SetDefensiveCombatRegion(parent ? parent->GetProtectionRegion()
                                                 : CombatAttributeRegion::FullyProtected);
}

void SocketedItem::InstallOnCharacter(Character& character) {
    // Only the pet bonus is pushed to the character here; the other attributes are collected
    // through the Get and Contribute methods below. Each install needs a matching
    // RemoveFromCharacter with the same character.
    if (m_petBonus) m_petBonus->Install(character, kSocketedPetBonusLevel);
}

void SocketedItem::RemoveFromCharacter(Character& character) {
    if (m_petBonus) m_petBonus->Uninstall(character, kSocketedPetBonusLevel);
}

// --- Requirements and price ------------------------------------------------------------------------------------------

bool SocketedItem::AreRequirementsMet(const Character* character) const {
    // The base requirements are tested first, and the attribute requirements are only evaluated if
    // those hold.
    return Item::AreRequirementsMet(character) && MeetsAttributeRequirements(*this, character);
}

void SocketedItem::GetUIRequirementText(const Character* character, std::vector<GameTextLine>& lines) const {
    Item::GetUIRequirementText(character, lines);
    AppendAttributeRequirementText(*this, character, lines);
}

unsigned SocketedItem::GetCostAtLevel(unsigned level, bool withStack) const {
    const std::vector<int>& costs = GetItemCosts();
    // Levels count from 1 and the list from 0. With prices 100, 250 and 600, level 2 costs 250,
    // while level 5 and also level 0 cost 600. An empty list gives a base of 0.
    const int base = costs.empty() ? 0 : level == 0 || level > costs.size() ? costs.back() : costs[level - 1];
    // The pointer is null for an item without a pet bonus.
    const uint64_t cost = GetCostWithPetBonuses(base, {m_petBonus.get()});
    // Multiplied in 64 bits so that a large stack can't wrap: 3 items at 2,000,000,000 make
    // 6,000,000,000, which is then capped at 4,294,967,295.
    const uint64_t total = withStack ? cost * GetStackSize() : cost;
    return static_cast<unsigned>(std::min<uint64_t>(total, std::numeric_limits<unsigned>::max()));
}

// --- Attributes ------------------------------------------------------------------------------------------------------

void SocketedItem::GetCharAttributes(CharAttributeAccumulator& sum) const {
    // The level is read at the time of the call, here and in the methods below, so a changed level
    // counts in the next total without loading again.
    m_attributes.GetCharAttributes(sum, GetLevel());
}
void SocketedItem::GetSkillAttributes(SkillAttributeAccumulator& sum) const {
    m_attributes.GetSkillAttributes(sum, GetLevel());
}
void SocketedItem::GetOffensiveDamageAttributes(CombatAttributeAccumulator& sum, float scale) const {
    m_attributes.GetOffensiveDamageAttributes(sum, GetLevel(), scale);
}
void SocketedItem::GetOffensiveModifierAttributes(CombatAttributeAccumulator& sum) const {
    m_attributes.GetOffensiveModifierAttributes(sum, GetLevel());
}
void SocketedItem::GetRetaliationAttributes(CombatAttributeAccumulator& sum) const {
    m_attributes.GetRetaliationAttributes(sum, GetLevel());
}
void SocketedItem::GetDefenseAttributes(CombatAttributeAccumulator& sum) const {
    m_attributes.GetDefenseAttributes(sum, GetLevel());
}
void SocketedItem::ContributeRacialBonusDamage(const std::vector<std::string>& races, RacialBonus_Damage& sum,
                                               float scale) const {
    // An item without a racial bonus leaves the sum as it is.
    if (m_racialBonus) m_racialBonus->ContributeDamage(races, sum, GetLevel(), scale);
}
void SocketedItem::ContributeRacialBonusDefense(const std::vector<std::string>& races, RacialBonus_Defense& sum) const {
    if (m_racialBonus) m_racialBonus->ContributeDefense(races, sum, GetLevel());
}

// --- Texts and bitmaps -----------------------------------------------------------------------------------------------

std::string SocketedItem::GetRarityTag() const {
    // The classification name comes from the game engine, so without one there is no tag.
    if (!gGameEngine) return "";
    // Goes from the record's text to the enum and from there to the name.
    return gGameEngine->GetItemClassificationName(
        GameEngine::ResolveItemClassificationEnum(GetRecordText("itemClassification")));
}

std::string SocketedItem::GetRecordText(const char* key) const {
    // Looked up by the object's record name on each call, so subclasses can show a text without
    // keeping a field for it.
    return ObjectManager::GetLoadTable(GetObjectName()).GetString(std::string_view(key));
}

GraphicsTexture* SocketedItem::GetRecordTexture(const char* key) const {
    return gEngine->GetGraphicsEngine()->LoadTexture(GetRecordText(key));
}

void SocketedItem::AppendBonusText(GameTextClass style, std::vector<GameTextLine>& lines, bool strip) const {
    // The lines are appended in a fixed order: attributes, racial bonus, pet bonus. The first two
    // use the item's level, the last its own constant.
    m_attributes.GetUIDisplayText(GetLevel(), style, lines, strip, false);
    if (m_racialBonus) m_racialBonus->CreateText(GetLevel(), style, lines);
    if (m_petBonus) m_petBonus->GetUIDisplayText(style, lines, kSocketedPetBonusLevel, strip, false);
}

}  // namespace GAME
