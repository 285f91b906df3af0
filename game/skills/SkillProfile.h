/*
 * Holds what a skill's record says, as plain values, as lists by level and as values derived from
 * them. Three macro lists are expanded here twice, once into getters and once into members, and
 * LoadProfile expands them again to fill those members, so the three always match. LoadProfile has
 * to run before the getters can give anything but defaults; after that, the only change made by
 * the code here is the id of the source entity, which arrives by event. Getters that take a level
 * fall back to a default where the record has no entry.
 */
#pragma once

#include <memory>
#include <string>
#include <type_traits>
#include <vector>

#include "engine/events/EventManager.h"
#include "engine/objects/Name.h"
#include "game/foundation/LevelList.h"
#include "game/skills/SkillModifierBlocks.h"
#include "game/skills/SkillProfileKeys.h"
#include "game/skills/SkillTypes.h"

namespace GAME {

// The attribute classes appear below only as references, so declaring them is enough, and a file
// that includes this header doesn't need their definitions.
class CharAttributeAccumulator;
class CharAttributeStore_Skill;
class CharAttributeStore_SkillPenalty;
class CharAttributeStore_SkillPenaltyReduction;
class CombatAttributeAccumulator;
class ConversionAttributeAccumulator;
class ConversionAttributeStore_Skill;
class DamageAttributeStore_Skill;
class DefenseAttributeStore_Skill;
class LoadTable;
class RacialBonus;
class RetaliationAttributeStore_Skill;
class SkillAttributeAccumulator;
class SkillAttributeStore_Skill;
// Declared ahead of its definition because the listener alias below already needs the name.
class SkillProfile;
// These enums are used by value and as list elements, which is possible here only because their
// underlying type is given. It must be the same in their definitions, or the compiler rejects
// them.
enum class CharacterBuff : int;
enum class CombatAttributeType : int;
enum class EquipmentHandTypes : int;
enum class Weapon_Type : int;
struct GameEvent_GenericEntityInitialUpdate;
struct RacialBonus_Damage;
struct RacialBonus_Defense;

using SkillProfileListener = EventHandler<SkillProfile, GameEvent_GenericEntityInitialUpdate>;

// The contents of a skill's record. Loaded once per record, owned by the game engine and read by every skill made from
// that record, on any thread. Levels count from 1.
class SkillProfile {
public:
    using TargetingMode = SkillTargetingMode;
    using DamageType = SkillDamageType;

    SkillProfile();  // every getter gives its default
    // Has to be defined where Stores is complete, because m_stores deletes it. A destructor
    // generated in this header would see just the declaration and fail to compile.
    ~SkillProfile();
    // The stores have a single owner and can't be copied with the profile, so code shares a
    // profile by reference or pointer.
    SkillProfile(const SkillProfile&) = delete;
    SkillProfile& operator=(const SkillProfile&) = delete;

    // Several lists are appended to and not replaced, so after a second call the qualifying
    // weapons, for example, would be in their list twice.
    void LoadProfile(const LoadTable&);  // call only once

    // --- Values as the record has them -------------------------------------------------------------------------------
    template <class T>
    using Returned = std::conditional_t<std::is_class_v<T>, const T&, T>;
// Returned gives a std::string or a list by const reference, which saves a copy, and a bool, a
// float or an enum by value. Such a reference points into the profile and is valid only as long as
// the profile is.
#define SKILL_PROFILE_GETTER(Type, member, Getter, key) \
    Returned<Type> Getter() const { return member; }
    // Entries of this list have one value for the whole skill. The names and numbers below have
    // one for each level, and where there is none, the getter gives s_noName or the default
    // written in the number's own entry.
    SKILL_PROFILE_VALUES(SKILL_PROFILE_GETTER)
#undef SKILL_PROFILE_GETTER

#define SKILL_PROFILE_GETTER(member, Getter, key) \
    const std::string& Getter(unsigned level) const { return GetAtLevel(member, level, s_noName); }
    SKILL_PROFILE_NAMES(SKILL_PROFILE_GETTER)
#undef SKILL_PROFILE_GETTER

#define SKILL_PROFILE_GETTER(Type, member, Getter, key, def, unit) \
    Type Getter(unsigned level) const { return GetAtLevel(member, level, def); }
    SKILL_PROFILE_NUMBERS(SKILL_PROFILE_GETTER)
#undef SKILL_PROFILE_GETTER

    // --- Derived values ----------------------------------------------------------------------------------------------
    const std::string& GetDisplayNameTag() const { return m_displayNameTag; }
    const std::string& GetBaseDescriptionTag() const { return m_baseDescriptionTag; }
    unsigned GetMaxLevel() const { return m_maxLevel; }
    unsigned GetUltimateLevel() const { return m_ultimateLevel; }  // never below the maximum
    unsigned GetMasteryLevelRequirement() const { return m_masteryLevelRequirement; }
    unsigned GetDevotionMaxLevel() const { return m_devotionMaxLevel; }
    int GetRequiredExperience(unsigned level) const;
    const std::vector<std::string>& GetSkillDependancies(bool& all) const;  // `all`: every one is needed, else any

    const std::vector<Weapon_Type>& GetQualifyingWeapons() const { return m_qualifyingWeapons; }  // empty: any weapon
    EquipmentHandTypes GetQualifyingDualWeapons() const { return m_qualifyingDualWeapons; }
    const std::vector<std::string>& GetQualifyingDamageTags() const { return m_qualifyingDamageTags; }
    bool IsQualifyingDamage(CombatAttributeType) const;
    bool IsQualifyingDamage(const std::vector<CombatAttributeType>&) const;  // one matching type is enough

    // The list of weapon percentages decides. LoadProfile empties a list that holds just a 0, so
    // {0} gives Own, while {0, 20} is kept and gives Weapon.
    DamageType GetUseDamageType() const { return m_weaponDamagePcts.empty() ? DamageType::Own : DamageType::Weapon; }
    int GetActorScaleTime() const { return m_actorScaleTime; }  // ms
    int GetChargeTime() const { return m_chargeTime; }          // ms
    unsigned GetNumberOfSpawnObjects() const { return static_cast<unsigned>(m_spawnObjects.size()); }
    const std::string& GetRadiusEffectName(unsigned level) const;  // level 0 gives the last one
    CharacterBuff GetCharBuffFxType() const { return m_charBuffFxType; }
    // The stored flag has the opposite sense, so a profile that hasn't been loaded includes racial
    // damage.
    bool IncludeRacialDamage() const { return !m_excludeRacialDamage; }
    TargetingMode GetTargetingMode() const { return m_targetingMode; }
    static int ResolveEnum_TargetingMode(const std::string& name);
    unsigned GetAlternateSourceLocationId() const { return m_alternateSourceLocationId; }  // 0 until the entity appears

    // The block belongs to the profile or is a shared default, so the caller needs no null check
    // and must not delete it.
    const SkillProfile_Modifiers& GetSkillModifierData(unsigned level) const;
    const SkillProfile_ProjectileModifiers& GetSkillProjectileModifierData(unsigned level) const;

    // Appends the records to preload before the skill is used.
    void GetCacheableResources(std::vector<std::string>&) const;

    // --- Attributes --------------------------------------------------------------------------------------------------
    const CharAttributeStore_Skill& GetCharAttrStore() const;
    const CharAttributeStore_SkillPenalty& GetCharAttrStorePenalty() const;
    const CharAttributeStore_SkillPenaltyReduction& GetCharAttrStorePenaltyReduction() const;
    const SkillAttributeStore_Skill& GetSkillAttrStore() const;
    const DamageAttributeStore_Skill& GetDamageAttrStore() const;
    const RetaliationAttributeStore_Skill& GetRetaliationAttrStore() const;
    const DefenseAttributeStore_Skill& GetDefenseAttrStore() const;
    const ConversionAttributeStore_Skill& GetConversionAttrStore() const;
    const RacialBonus& GetRacialBonus() const;

    void GetCharAttributes(CharAttributeAccumulator&, unsigned level) const;
    void GetCharAttributesPenalty(CharAttributeAccumulator&, unsigned level) const;
    void GetCharAttributesPenaltyReduction(CharAttributeAccumulator&, unsigned level) const;
    void GetSkillAttributes(SkillAttributeAccumulator&, unsigned level) const;
    void GetOffensiveDamageAttributes(CombatAttributeAccumulator&, unsigned level, float scale) const;
    void GetOffensiveModifierAttributes(CombatAttributeAccumulator&, unsigned level, float scale) const;
    void GetRetaliationAttributes(CombatAttributeAccumulator&, unsigned level) const;
    void GetRetaliationModifierAttributes(CombatAttributeAccumulator&, unsigned level) const;
    void GetDefenseAttributes(CombatAttributeAccumulator&, unsigned level) const;
    void GetConversionAttributes(ConversionAttributeAccumulator&, unsigned level, float scale) const;
    void GetRacialBonusDamage(const std::vector<std::string>& races, RacialBonus_Damage&, unsigned level,
                              float scale) const;
    void GetRacialBonusDefense(const std::vector<std::string>& races, RacialBonus_Defense&, unsigned level) const;

    // Notes the entity that the record names as the source of its projectiles.
    void OnGenericEntityInitialUpdate(const GameEvent_GenericEntityInitialUpdate&);

private:
    // Defined outside this header, so a change to what it contains doesn't recompile the files
    // that include the profile.
    struct Stores;

    void LoadLevels(const LoadTable&);
    void LoadQualifiers(const LoadTable&);
    void LoadStores(const LoadTable&);

    static const std::string s_noName;

// The braces set plain types such as bool and float to false or 0. Without them, the getters of a
// profile that hasn't been loaded would read indeterminate values.
#define SKILL_PROFILE_MEMBER(Type, member, Getter, key) Type member{};
    SKILL_PROFILE_VALUES(SKILL_PROFILE_MEMBER)
#undef SKILL_PROFILE_MEMBER
#define SKILL_PROFILE_MEMBER(member, Getter, key) std::vector<std::string> member;
    SKILL_PROFILE_NAMES(SKILL_PROFILE_MEMBER)
#undef SKILL_PROFILE_MEMBER
#define SKILL_PROFILE_MEMBER(Type, member, Getter, key, def, unit) std::vector<Type> member;
    SKILL_PROFILE_NUMBERS(SKILL_PROFILE_MEMBER)
#undef SKILL_PROFILE_MEMBER

    std::string m_displayNameTag = "Invalid Skill Profile";
    std::string m_baseDescriptionTag = "Invalid Skill Profile";
    unsigned m_maxLevel = 0, m_ultimateLevel = 0;
    unsigned m_masteryLevelRequirement = 0;
    unsigned m_devotionMaxLevel = 0;
    // A single entry is kept here although m_devotionMaxLevel is then 0, so ask that field, and
    // not the size of this list, whether the skill has devotion levels.
    std::vector<int> m_experienceLevels;
    std::vector<std::string> m_skillDependancies;
    bool m_needsAllDependancies = false;

    std::vector<Weapon_Type> m_qualifyingWeapons;
    EquipmentHandTypes m_qualifyingDualWeapons{};
    // Doesn't run parallel to the tags below, because one qualifier can add several types but just
    // one tag. Never use an index from one list in the other.
    std::vector<CombatAttributeType> m_qualifyingDamage;
    std::vector<std::string> m_qualifyingDamageTags;

    int m_actorScaleTime = 0, m_chargeTime = 0;  // ms
    std::vector<std::string> m_radiusEffectNames;
    CharacterBuff m_charBuffFxType{};
    bool m_excludeRacialDamage = false;
    TargetingMode m_targetingMode = TargetingMode::Default;

    // Index 0 belongs to level 1, and there can be fewer blocks than levels. Use the getters,
    // which take a level and cope with both.
    std::vector<SkillProfile_Modifiers> m_modifiers;
    std::vector<SkillProfile_ProjectileModifiers> m_projectileModifiers;
    std::unique_ptr<Stores> m_stores;

    std::string m_alternateSourceLocation;  // an entity of the world, by name
    unsigned m_alternateSourceLocationId = 0;
    // Members are destroyed in reverse order, so as the last one the listener goes first, while
    // the name and the id that its handler uses still exist. Keep it below them.
    SkillProfileListener m_listener;
};

}  // namespace GAME
