/*
 * Turns a skill's record into the values a SkillProfile holds, and answers the questions about
 * them that need more than a plain getter. LoadProfile reads the macro lists first, with the Read
 * overload picked by each member's type, then the special cases, the levels, the qualifiers and
 * the stores. Units are converted during loading, so readers get milliseconds and radians without
 * further work. Values per level are looked up with GetAtLevel and a fallback. If the record names
 * a source entity, the profile finally registers for the event that tells it the entity's id.
 */
#include "game/skills/SkillProfile.h"

#include <algorithm>

#include "engine/core/Numbers.h"
#include "engine/data/CountLimits.h"
#include "engine/data/LoadTable.h"
#include "engine/data/Mistakes.h"
#include "game/character/Character.h"
#include "game/combat/CombatTypes.h"
#include "game/core/EntryPoints.h"
#include "game/core/GameEngine.h"
#include "game/foundation/GameEvents.h"
#include "game/foundation/RecordWords.h"
#include "game/inventory/EquipmentTypes.h"
#include "game/items/equipment/WeaponTypes.h"

namespace GAME {
namespace {

// --- Reading values by their type ------------------------------------------------------------------------------------

void Read(const LoadTable& record, RecordKey key, std::string& value) { value = record.GetString(key); }
// The overloads share one name so that the macros in LoadProfile can write the same call for every
// member and leave the choice to the compiler. A member of a new type needs an overload here.
void Read(const LoadTable& record, RecordKey key, Name& value) { value = record.CreateName(key); }
void Read(const LoadTable& record, RecordKey key, bool& value) { value = record.GetBool(key); }
void Read(const LoadTable& record, RecordKey key, float& value) { value = record.GetFloat(key); }
void Read(const LoadTable& record, RecordKey key, std::vector<std::string>& values) {
    record.GetStringArray(key, values);
}
void Read(const LoadTable& record, RecordKey key, std::vector<float>& values) { record.GetFloatArray(key, values); }

// The unit of a number in the record. Times are stored as milliseconds, angles as radians.
enum class Unit { Plain, Seconds, Degrees, Projectiles, Actors };

void Read(const LoadTable& record, RecordKey key, std::vector<float>& values, Unit unit) {
    record.GetFloatArray(key, values);
    for (float& value : values) {
        // 1.5 seconds become 1500, and 90 degrees become 90 * 3.1415927 / 180, about 1.5708. The
        // other units leave a float as it is.
        if (unit == Unit::Seconds) value *= 1000;
        if (unit == Unit::Degrees) value = value * 3.1415927f * 0.0055555557f;
    }
}

void Read(const LoadTable& record, RecordKey key, std::vector<int>& values, Unit unit) {
    if (unit == Unit::Seconds) {
        // Read as floats because an int can't hold a fraction: 0.25 seconds must reach SecondsToMs
        // as 0.25 and not as 0. The results are appended, so the list has to be empty beforehand.
        std::vector<float> times;
        record.GetFloatArray(key, times);
        for (const float seconds : times) values.push_back(SecondsToMs(seconds));
        return;
    }
    record.GetIntArray(key, values);
    if (unit == Unit::Plain) return;
    // Whatever isn't Projectiles gets the actor limit, so a new unit for whole numbers needs its
    // own case here.
    const CountLimit& limit = unit == Unit::Projectiles ? kProjectileLimit : kActorLimit;
    // std::max raises anything below -limit.most to that value before BoundCount sees it. With a
    // limit of 50, a count of -200 arrives there as -50.
    for (int& count : values) count = BoundCount(std::max(count, -limit.most), limit, record.GetName());
}

// --- Weapon and damage requirements ----------------------------------------------------------------------------------

struct WeaponKey {
    RecordKey key;
    Weapon_Type type;
};
constexpr WeaponKey kWeaponKeys[] = {
    {"Sword", Weapon_Type::Sword},     {"Axe", Weapon_Type::Axe},         {"Ranged2h", Weapon_Type::Ranged2h},
    {"Spear", Weapon_Type::Spear},     {"Mace", Weapon_Type::Mace},       {"Dagger", Weapon_Type::Dagger},
    {"Scepter", Weapon_Type::Scepter}, {"Staff", Weapon_Type::Staff},     {"Magical", Weapon_Type::Magical},
    {"Shield", Weapon_Type::Shield},   {"Offhand", Weapon_Type::Offhand}, {"Ranged1h", Weapon_Type::Ranged1h},
    {"Unarmed", Weapon_Type::Unarmed}, {"Sword2h", Weapon_Type::Sword2h}, {"Axe2h", Weapon_Type::Axe2h},
    {"Mace2h", Weapon_Type::Mace2h},
};

struct HandsKey {
    RecordKey key;
    EquipmentHandTypes hands;
};
// The values are bits that LoadQualifiers combines, so one entry can stand for two kinds, as the
// last one does.
constexpr HandsKey kHandsKeys[] = {
    {"dualWieldOnly", EquipmentHandTypes::MeleeLeft},
    {"dualRangedOnly", EquipmentHandTypes::Ranged1hLeft},
    {"dualRangedOrRanged2hOnly", EquipmentHandTypes::Ranged1hLeft | EquipmentHandTypes::Ranged2h},
};

struct DamageKey {
    RecordKey key;
    const char* tag;
    CombatAttributeType types[3];  // Unknown ends the list
};
// Types that a row leaves out are zero-initialised, and the loop in LoadQualifiers relies on that
// value being Unknown. A row gives one tag however many types it has: the elemental one adds three
// types but a single tag.
constexpr DamageKey kDamageKeys[] = {
    {"physicalDamageQualifier", "tagQualifyingDamagePhysical", {CombatAttributeType::Physical}},
    {"pierceDamageQualifier", "tagQualifyingDamagePierce", {CombatAttributeType::Pierce}},
    {"lightningDamageQualifier", "tagQualifyingDamageLightning", {CombatAttributeType::Lightning}},
    {"fireDamageQualifier", "tagQualifyingDamageFire", {CombatAttributeType::Fire}},
    {"coldDamageQualifier", "tagQualifyingDamageCold", {CombatAttributeType::Cold}},
    {"poisonDamageQualifier", "tagQualifyingDamagePoison", {CombatAttributeType::Poison}},
    {"lifeDamageQualifier", "tagQualifyingDamageLife", {CombatAttributeType::Life}},
    {"bleedingDamageQualifier", "tagQualifyingDamageBleeding", {CombatAttributeType::Bleeding}},
    {"elementalDamageQualifier",
     "tagQualifyingDamageElemental",
     {CombatAttributeType::Fire, CombatAttributeType::Cold, CombatAttributeType::Lightning}},
    {"aetherDamageQualifier", "tagQualifyingDamageAether", {CombatAttributeType::Aether}},
    {"chaosDamageQualifier", "tagQualifyingDamageChaos", {CombatAttributeType::Chaos}},
};

}  // namespace

// Getters return this by reference where a level has no name, so it must outlive the call. A local
// string would leave them with a dangling reference.
const std::string SkillProfile::s_noName;

// The same macro lists that declare the members and getters in the class do the reading here, so a
// new entry in a list is stored, loaded and readable without a change to this method.
void SkillProfile::LoadProfile(const LoadTable& record) {
#define SKILL_PROFILE_READ(Type, member, Getter, key) Read(record, key, member);
    SKILL_PROFILE_VALUES(SKILL_PROFILE_READ)
#undef SKILL_PROFILE_READ
#define SKILL_PROFILE_READ(member, Getter, key) Read(record, key, member);
    SKILL_PROFILE_NAMES(SKILL_PROFILE_READ)
#undef SKILL_PROFILE_READ
#define SKILL_PROFILE_READ(Type, member, Getter, key, def, unit) Read(record, key, member, Unit::unit);
    SKILL_PROFILE_NUMBERS(SKILL_PROFILE_READ)
#undef SKILL_PROFILE_READ

    m_displayNameTag = record.GetString("skillDisplayName");
    m_baseDescriptionTag = record.GetString("skillBaseDescription");
    record.GetStringArray("skillDependancy", m_skillDependancies);
    m_needsAllDependancies = record.GetBool("skillDependancyAll");
    m_actorScaleTime = SecondsToMs(record.GetFloat("actorScaleTime"));
    m_chargeTime = SecondsToMs(record.GetFloat("skillChargeTime", 1));
    m_charBuffFxType = Character::ConvertFxBuffName(record.GetString("charBuffFxType"));
    m_excludeRacialDamage = record.GetBool("excludeRacialDamage");
    m_targetingMode = static_cast<TargetingMode>(ResolveEnum_TargetingMode(record.GetString("targetingMode")));

    // A single 0 means that the skill doesn't use the weapon at all.
    if (m_weaponDamagePcts == std::vector<float>{0}) m_weaponDamagePcts.clear();
    record.GetStringArray("radiusEffectName", m_radiusEffectNames);
    // Keeps at least one entry, so that the list's size is a valid level for GetRadiusEffectName.
    // The size of an empty list would be 0, and levels count from 1.
    if (m_radiusEffectNames.empty()) m_radiusEffectNames.emplace_back();

    LoadLevels(record);
    LoadQualifiers(record);
    LoadStores(record);

    m_alternateSourceLocation = record.GetString("alternateSourceLocation");
    // Comes after the name is set, because the handler compares the events with it. Without a name
    // the profile doesn't register, and the id stays 0.
    if (!m_alternateSourceLocation.empty()) m_listener.Register();
}

void SkillProfile::LoadLevels(const LoadTable& record) {
    // A negative entry becomes 0 before it is stored as unsigned, where -1 would turn into a huge
    // level.
    m_maxLevel = std::max(record.GetInt("skillMaxLevel"), 0);
    // With a maximum of 12, an entry of 22 gives 22, while an entry of 5 is raised to 12.
    m_ultimateLevel = std::max<unsigned>(std::max(record.GetInt("skillUltimateLevel"), 0), m_maxLevel);
    m_masteryLevelRequirement = gGameEngine->GetSkillMasteryLevel(std::max(record.GetInt("skillTier"), 0));
    record.GetIntArray("skillExperienceLevels", m_experienceLevels);
    // Five entries give a devotion maximum of 5. One entry or none gives 0, and
    // GetRequiredExperience then answers 0 for every level.
    m_devotionMaxLevel = m_experienceLevels.size() > 1 ? static_cast<unsigned>(m_experienceLevels.size()) : 0;

    // Levels past the longest list use the last entries, so they need no blocks of their own.
    const unsigned count = std::max(m_ultimateLevel, m_devotionMaxLevel);
    const unsigned numGiven = SkillProfile_Modifiers::CountEntries(record);
    const unsigned numGivenForProjectiles = SkillProfile_ProjectileModifiers::CountEntries(record);
    // A record without levels isn't reported for that alone. It also has to give modifier entries
    // or a tier, which would have no effect without levels. Loading goes on either way.
    if (count == 0 && (numGiven + numGivenForProjectiles > 0 || record.HasKey("skillTier")))
        ReportMistake(record.GetName(), "without \"skillMaxLevel\" nobody can learn it, and most values do nothing");
    // The smaller number counts: 10 levels with 4 entries load 4 blocks, and 3 levels with 8
    // entries load 3.
    m_modifiers.resize(std::min(count, numGiven));
    for (unsigned i = 0; i < m_modifiers.size(); ++i) m_modifiers[i].Load(record, i);
    m_projectileModifiers.resize(std::min(count, numGivenForProjectiles));
    for (unsigned i = 0; i < m_projectileModifiers.size(); ++i) m_projectileModifiers[i].Load(record, i);
}

void SkillProfile::LoadQualifiers(const LoadTable& record) {
    for (const WeaponKey& weapon : kWeaponKeys) {
        if (record.GetBool(weapon.key)) m_qualifyingWeapons.push_back(weapon.type);
    }
    for (const HandsKey& hands : kHandsKeys) {
        if (record.GetBool(hands.key)) m_qualifyingDualWeapons |= hands.hands;
    }
    for (const DamageKey& damage : kDamageKeys) {
        if (!record.GetBool(damage.key)) continue;
        m_qualifyingDamageTags.emplace_back(damage.tag);
        for (const CombatAttributeType type : damage.types) {
            if (type != CombatAttributeType::Unknown) m_qualifyingDamage.push_back(type);
        }
    }
}

int SkillProfile::ResolveEnum_TargetingMode(const std::string& name) {
    // LoadProfile casts the result to TargetingMode without a check, so the numbers that ReadWord
    // gives for these words have to agree with the enum. Change the two together.
    return ReadWord<int>(name, {"Default", "Point", "Object", "Target"});
}

void SkillProfile::OnGenericEntityInitialUpdate(const GameEvent_GenericEntityInitialUpdate& event) {
    // Each match overwrites the id, so if several entities have this name, the last one to appear
    // counts.
    if (PathStringEqualsNoCase(event.objectName, m_alternateSourceLocation))
        m_alternateSourceLocationId = event.objectId;
}

int SkillProfile::GetRequiredExperience(unsigned level) const {
    // Level 0 is treated as level 1. With the entries 100, 250 and 600, levels 0 and 1 both need
    // 100, and level 2 needs 250.
    return m_devotionMaxLevel > 1 ? GetAtLevel(m_experienceLevels, std::max(level, 1u), 0) : 0;
}

const std::vector<std::string>& SkillProfile::GetSkillDependancies(bool& all) const {
    all = m_needsAllDependancies;
    return m_skillDependancies;
}

const std::string& SkillProfile::GetRadiusEffectName(unsigned level) const {
    // As levels count from 1, the size of the list is also the level of its last entry: with three
    // names, level 0 is looked up as level 3.
    const size_t last = m_radiusEffectNames.size();
    return GetAtLevel(m_radiusEffectNames, level == 0 ? static_cast<unsigned>(last) : level, s_noName);
}

bool SkillProfile::IsQualifyingDamage(CombatAttributeType type) const {
    // An empty list means that the skill sets no condition, so every type qualifies.
    return m_qualifyingDamage.empty() || std::ranges::find(m_qualifyingDamage, type) != m_qualifyingDamage.end();
}

bool SkillProfile::IsQualifyingDamage(const std::vector<CombatAttributeType>& types) const {
    // With no types to test the answer is false, even for a skill that sets no condition, because
    // any_of needs an element to accept.
    return std::ranges::any_of(types, [this](CombatAttributeType type) { return IsQualifyingDamage(type); });
}

const SkillProfile_Modifiers& SkillProfile::GetSkillModifierData(unsigned level) const {
    // Static because it is returned by reference and has to exist after the call. A level without
    // a block gets these default values.
    static constexpr SkillProfile_Modifiers kNone;
    return GetAtLevel(m_modifiers, level, kNone);
}

const SkillProfile_ProjectileModifiers& SkillProfile::GetSkillProjectileModifierData(unsigned level) const {
    static const SkillProfile_ProjectileModifiers none;
    return GetAtLevel(m_projectileModifiers, level, none);
}

void SkillProfile::GetCacheableResources(std::vector<std::string>& out) const {
    // Both lists go in whole, not just the entry for one level. What the caller already has in
    // `out` is kept, and duplicates aren't removed.
    out.insert(out.end(), m_chargeAuraNames.begin(), m_chargeAuraNames.end());
    out.insert(out.end(), m_targetFxPakNames.begin(), m_targetFxPakNames.end());
    if (!m_activeAuraName.empty()) out.push_back(m_activeAuraName);
    if (!m_lightningName.empty()) out.push_back(m_lightningName);
}

}  // namespace GAME
