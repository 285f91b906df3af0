/*
 * Loads weapons and shields from their records, answers questions about their type and builds
 * their tooltips. Each Load calls its base class first and then reads its own fields. Weapon and
 * WeaponArmor each lay out a whole tooltip from the same stats and the same type tag; WeaponArmor
 * leaves a place under the kind line that the shield fills with its block values.
 */
#include "game/items/equipment/Weapon.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "engine/effects/EffectEntity.h"
#include "engine/input/InputState.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/foundation/GameText.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/inventory/EquipmentTypes.h"
#include "game/items/equipment/AttributeTexts.h"
#include "game/items/equipment/EquipmentStats.h"
#include "game/items/equipment/WeaponEnchantmentFx.h"

namespace GAME {

Weapon::Weapon(const EquipmentKind& kind) : ItemEquipment(kind) {}
// Defined here because the unique_ptr member needs the complete WeaponEnchantmentFx to delete it,
// and the header only declares that type.
Weapon::~Weapon() = default;

void Weapon::Load(const LoadTable& record) {
    ItemEquipment::Load(record);
    m_projectileName = record.GetString("basicProjectileName");
    m_piercingChance = record.GetFloat("piercingProjectile");
    m_swipeSound.SetRecord(record.GetString("swipeSound"));
    m_hitSound.SetRecord(record.GetString("hitSound"));
}

bool Weapon::IsRanged() const {
    return GetWeaponType() == Weapon_Type::Ranged1h || GetWeaponType() == Weapon_Type::Ranged2h;
}

// Goes by the hand types, not by the weapon type as IsRanged does. One shared bit is enough: a
// weapon with only the Staff bit counts as two-handed.
bool Weapon::IsTwoHanded() const {
    constexpr EquipmentHandTypes kTwoHanded =
        EquipmentHandTypes::Ranged2h | EquipmentHandTypes::Staff | EquipmentHandTypes::Melee2h;
    return (GetRightHandType() & kTwoHanded) != EquipmentHandTypes::None;
}

bool Weapon::CanStrike() const {
    return GetWeaponType() != Weapon_Type::Shield && GetWeaponType() != Weapon_Type::Offhand;
}

// --- Tooltip ---------------------------------------------------------------------------------------------------------

std::string Weapon::GetWeaponTypeTag(Weapon_Type type) {
    switch (type) {
        case Weapon_Type::Axe:
            return "tagOneHandedAxe";
        case Weapon_Type::Sword:
            return "tagOneHandedSword";
        case Weapon_Type::Mace:
            return "tagOneHandedMace";
        case Weapon_Type::Dagger:
            return "tagOneHandedDagger";
        case Weapon_Type::Scepter:
            return "tagOneHandedScepter";
        case Weapon_Type::Ranged2h:
            return "tagTwoHandedRifle";
        case Weapon_Type::Shield:
            return "tagShield";
        case Weapon_Type::Offhand:
            return "tagOffHand";
        case Weapon_Type::Ranged1h:
            return "tagOneHandedPistol";
        case Weapon_Type::Axe2h:
            return "tagTwoHandedAxe";
        case Weapon_Type::Sword2h:
            return "tagTwoHandedSword";
        case Weapon_Type::Mace2h:
            return "tagTwoHandedMace";
        // Any type without a case above ends here, so a new weapon type needs its own case to get
        // a name in the tooltip.
        default:
            return "tagWeaponUnknown";
    }
}

// The order of the calls is the order of the lines. The control key affects only the two
// damage-per-second parts, and it is read when the text is built, so the text has to be built
// again to follow the key.
void Weapon::CreateUIAttributeText(std::vector<GameTextLine>& lines) {
    using Texts = AttributeTexts;
    const Texts texts(GetStats());
    const bool isDetailed = gEngine->GetInputState()->IsControlKeyDown();
    AppendKindText(lines, GetWeaponTypeTag(GetWeaponType()));
    texts.Append(lines, GameTextClass::ItemBaseStats, {&Texts::weaponDamage});
    texts.Append(lines, GameTextClass::ItemRequirements, {&Texts::attackSpeed});
    AppendBlankGameTextLine(lines);
    GetUIDisplayText_DPS(lines, isDetailed);
    GetUIDisplayText_OffhandDPS(lines, isDetailed);
    AppendBlankGameTextLine(lines);
    texts.Append(lines, GameTextClass::ItemBonuses, {&Texts::damage, &Texts::conversion});
    GetUIDisplayText_RacialBonus(lines);
    texts.Append(
        lines, GameTextClass::ItemBonuses,
        {&Texts::character, &Texts::armor, &Texts::defense, &Texts::retaliation, &Texts::skills, &Texts::manaReserve});
}

// Differs from the weapon's tooltip in that it has no attack speed or damage-per-second lines and
// shows armor as a base stat instead of among the bonuses.
void WeaponArmor::CreateUIAttributeText(std::vector<GameTextLine>& lines) {
    using Texts = AttributeTexts;
    const Texts texts(GetStats());
    AppendKindText(lines, GetWeaponTypeTag(GetWeaponType()));
    GetUIArmorSpecificText(lines);
    texts.Append(lines, GameTextClass::ItemBaseStats, {&Texts::weaponDamage});
    AppendBlankGameTextLine(lines);
    texts.Append(lines, GameTextClass::ItemBaseStats, {&Texts::armor});
    texts.Append(lines, GameTextClass::ItemBonuses, {&Texts::damage, &Texts::conversion});
    GetUIDisplayText_RacialBonus(lines);
    texts.Append(lines, GameTextClass::ItemBonuses,
                 {&Texts::character, &Texts::defense, &Texts::retaliation, &Texts::skills, &Texts::manaReserve});
}

// --- Shields ---------------------------------------------------------------------------------------------------------

void WeaponArmor_Shield::Load(const LoadTable& record) {
    WeaponArmor::Load(record);
    m_blockChance = record.GetFloat("defensiveBlockChance");
    m_blockValue = record.GetFloat("defensiveBlock");
    m_blockAbsorption = record.GetFloat("blockAbsorption");
    m_recoveryTime = record.GetFloat("blockRecoveryTime");
    m_blockSound.SetRecord(record.GetString("blockSound"));
    // The stats get the four values too, so this has to follow the reads above. The order is
    // chance, value, absorption, recovery time.
    ChangeStats().costs.shield = {m_blockChance, m_blockValue, m_blockAbsorption, m_recoveryTime};
}

unsigned WeaponArmor_Shield::GetShieldRecoveryTime() const {
    // The clamp comes before the cast because a negative time would turn into a huge unsigned one:
    // -1 would become 4294967295.
    return static_cast<unsigned>(std::max(SecondsToMs(m_recoveryTime), 0));
}

void WeaponArmor_Shield::PlayBlockEffect(Character* character) const {
    // The record name is looked up at each block and not kept in a field.
    const std::string record = ObjectManager::GetLoadTable(GetObjectName()).GetString("blockEffect");
    EffectEntity* effect = CreateEffectEntityFromFile(record);
    if (!effect) return;
    // No id or pointer is kept here, so the effect has to see to its own deletion. It goes to the
    // left hand whichever hand the caller has in mind, and the character must not be null once
    // there is an effect.
    effect->MakeSelfDeletingChild();
    character->Attach(effect, Coords::Identity(), "L Hand", /*keepScale=*/false, /*upright=*/false);
}

void WeaponArmor_Shield::GetUIArmorSpecificText(std::vector<GameTextLine>& lines) const {
    // A shield that can't block gets neither line, even if it has a block value. The recovery time
    // is shown in seconds, as loaded, not in the milliseconds of GetShieldRecoveryTime.
    if (m_blockChance <= 0) return;
    const LocalizationManager& texts = LocalizationManager::Instance();
    lines.emplace_back(GameTextClass::ItemBaseStats, texts.Localize("tagShieldBlockInfo", m_blockChance, m_blockValue));
    lines.emplace_back(GameTextClass::ItemBaseStats, texts.Localize("ShieldBlockRecoveryTime", m_recoveryTime));
}

}  // namespace GAME
