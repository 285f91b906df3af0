#pragma once

#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/objects/Name.h"
#include "engine/objects/Object.h"
#include "game/foundation/Seldom.h"
#include "game/skills/SkillModifierBlocks.h"
#include "game/skills/SkillTypes.h"

namespace GAME {

class CharAttributeAccumulator;
class Character;
class CombatAttributeAccumulator;
class CombatDisplayAccumulator;
class ConversionAttributeAccumulator;
class Entity;
class Footprint;
class ParametersCombat;
class PetBonus;
class ProjectileBase;
class Prop;
class RandomUniform;
class SkillActivated;
class SkillAttributeAccumulator;
class SkillManagerBase;
class SkillProfile;
class SkillServicesBase;
class SkillTextWriter;
class SoundPak;
enum class AnimationSet_Type : int;
enum class EquipmentHandTypes : int;
enum class GameTextClass : int;
enum class ParametersCombatStyle : int;
enum class PlayStatsLifeType : int;
enum class Weapon_Type : int;
struct GameTextLine;
struct PhysicsMotion;
struct ProjectileInfo;
struct RacialBonus_Damage;
struct RacialBonus_Defense;

// Base of everything a character can do or have as a skill: attacks, spells, buffs, passives, modifiers, masteries.
// The object manager owns it and the `SkillManager` of a character holds it; what its record says is in a profile that
// all skills of that record share. A skill without a manager or a profile works with the game engine's defaults.
//
// Other objects are held by id: they may be gone at any time. Sounds, props and preview pets are made when they are
// first asked for.
class Skill : public Object {
    GAME_CLASS(Skill)

public:
    using Skill_Type = GAME::Skill_Type;
    using Skill_UseQuery = GAME::Skill_UseQuery;
    using TrackType = GAME::TrackType;
    using AffinityList = std::vector<std::pair<AffinityType, unsigned>>;

    Skill();

    // --- Virtual operations ------------------------------------------------------------------------------------------
    void Load(const LoadTable&) override;
    unsigned CalculateMemoryUsage() const override;
    unsigned CalculateAllocatedMemory() const override;
    ~Skill() override;
    void OnDestroy() override;
    virtual void Install(Character*);
    virtual void UnInstall(Character*);
    // Ends the effects that only further updates would have ended: bolts, beams, waves, walls, pending hits. Called
    // when no update will follow, because the skill is uninstalled or destroyed or its character is dead. Overrides
    // must not use the manager.
    virtual void EndRunningEffects() {}
    virtual int GetSkillGroup() const { return 0; }  // 0: none
    static constexpr int kWeaponAttacks = 1;

    virtual void IncrementSkillLevel(unsigned amount);  // up to the maximum that can be learned
    virtual void SetSkillLevel(unsigned level);
    virtual bool DecrementSkillLevel();
    virtual void IncrementAugmentedSkillLevel(unsigned amount);
    virtual void SetAugmentedSkillLevel(unsigned level);
    virtual void DecrementAugmentedSkillLevel(unsigned amount);
    virtual void SkillLevelChange();
    virtual void AddExperience(unsigned amount);
    virtual void ClampExperience();
    virtual void IncrementDevotionLevel();

    virtual void LoadResources(const LoadTable&);  // overrides call their base first
    virtual void PreLoad(bool wait);
    virtual void CacheResources();
    virtual void ReleaseResources() {}  // records stay loaded until the engine ends
    virtual void Update(Character&, int elapsedMs);

    virtual std::wstring CreateUISkillName(bool withEquipLocation) const;
    virtual void CreateUISkillName(GameTextClass, std::vector<GameTextLine>&) const;
    virtual void CreateUISkillHeading(std::vector<GameTextLine>&, GameTextClass) const;
    virtual void CreateUINameText(GameTextClass, std::vector<GameTextLine>&) const;
    virtual void CreateUIParameterText(std::vector<GameTextLine>&, GameTextClass) const;
    virtual void CreateUINextParameterText(std::vector<GameTextLine>&) const;
    virtual void CreateUISpecializedText1(GameTextClass, std::vector<GameTextLine>&) const;
    virtual void CreateUISpecializedText2(GameTextClass, std::vector<GameTextLine>&) const;
    // Level -1 is the current one; the default style is the skill's own.
    virtual void CreateUINextSpecializedText1(std::vector<GameTextLine>&, int level = -1, GameTextClass = {}) const;
    virtual void CreateUINextSpecializedText2(std::vector<GameTextLine>&, int level = -1, GameTextClass = {}) const;
    virtual void CreateUIModifierText(GameTextClass, std::vector<GameTextLine>&,
                                      const std::vector<std::wstring>& extraLines) const;
    virtual void CreateUINextModifierText(std::vector<GameTextLine>&, const std::vector<std::wstring>& extraLines,
                                          int level = -1, GameTextClass = {}) const;
    virtual void CreateUIShortSummaryText(GameTextClass, std::vector<GameTextLine>&, bool full) const;
    virtual void CreateUINextShortSummaryText(GameTextClass, std::vector<GameTextLine>&, bool full) const;
    virtual const char* GetTargetRadiusTag() const { return "TargetRadius"; }
    virtual const char* GetExplosionRadiusTag() const { return "ExplosionRadius"; }

    virtual void OnHitActivation(Character&, const ParametersCombat&) {}
    virtual void OnMoved() {}
    virtual unsigned GetCurrentLevel() const;  // 0 while unlearned, whatever the level bonuses
    virtual unsigned GetChanceWeight(bool) const { return 0; }
    virtual bool IsSkillOnHitActive() const { return false; }
    virtual bool IsTrackable(unsigned /*viewerId*/) const { return false; }
    virtual bool IsTempTrackable(unsigned /*viewerId*/) const { return false; }
    virtual bool HasIconDisplay(unsigned viewerId) const { return IsTrackable(viewerId); }
    virtual int TrackableRemainingTime(unsigned /*viewerId*/) const { return 0; }  // ms
    virtual int TrackableTotalTime(unsigned /*viewerId*/) const { return 0; }
    virtual TrackType GetTrackableType() const { return TrackType::Time; }

    virtual Skill_RangeProfile GetRangeProfile() const { return m_rangeProfile; }
    virtual float GetRange() const;                                      // metres
    virtual void EndCooldown(int ms);                                    // 0 or less ends the whole cooldown
    virtual void ReplaceCooldownTime(float remainingMs, float totalMs);  // never shortens a cooldown
    virtual void ApplyDisruptionCooldownTime(float ms);
    virtual bool SetAvailability(Character&, bool ignoreMana, bool ignoreCooldown);
    virtual void SetDisabled();
    virtual float GetTotalSkillAttribute(SkillAttributeType, bool withChance) const;

    // These add the numbers of the skill and of its modifiers; nothing below level 1. The sum is cached: an override
    // that depends on more than levels, enabled flags and links must raise the manager's change count.
    virtual void GetSkillModifierData(SkillProfile_Modifiers&, int level, bool onlyIfEnabled) const;
    virtual void GetSkillModifierData(SkillProfile_Modifiers&, bool onlyIfEnabled) const;
    virtual void GetSkillProjectileModifierData(SkillProfile_ProjectileModifiers&, int level, bool onlyIfEnabled) const;
    virtual void GetSkillProjectileModifierData(SkillProfile_ProjectileModifiers&, bool onlyIfEnabled) const;
    virtual void AddProjectileModifier(ProjectileBase*) const;
    virtual void AddProjectileEffects(ProjectileBase*) const {}

    virtual void PlaySwipeSound(const WorldVec3&) const;
    virtual void PlayHitSound(const WorldVec3&) const;
    virtual void PlaySkillSound1(const WorldVec3&) const;
    virtual void PlaySkillSound2(const WorldVec3&) const;
    virtual void PlayWeaponSwipeSound(Character&, const Name& event) const;
    virtual void ParticleEffect1(Character&, bool start);
    virtual void ParticleEffect2(Character&, bool start);
    virtual void ParticleEffect3(Character&, bool start);
    virtual void WarmUpEffect(Character&, bool start);
    virtual void CreateTargetFx(const WorldCoords&, bool fast);
    virtual void CreateWarmUpFx(const WorldCoords&);
    virtual void CreateEndBuffOtherFx(const WorldCoords&);
    virtual void CreateEndBuffSelfFx(const WorldCoords&);

    virtual void CollectLocalOffensiveDamageAttributes(CombatAttributeAccumulator&, unsigned level) const;
    virtual void CollectLocalOffensiveModifierAttributes(CombatAttributeAccumulator&, unsigned level) const;
    virtual bool CollectLocalWeaponDamage(float& percent, bool forDisplay) const;
    virtual void CollectLocalConversionAttributes(ConversionAttributeAccumulator&, bool) const;
    virtual void CollectLocalRacialBonusDamage(const std::vector<std::string>& races, RacialBonus_Damage&) const;
    virtual void CollectLocalRetaliationModifierAttributes(CombatAttributeAccumulator&, unsigned level) const;

    // What the skill and its modifiers add to the character, as selected by `GetContributions`.
    virtual void CollectPassiveCharAttributes(CharAttributeAccumulator&) const;
    virtual void CollectPassiveSkillAttributes(SkillAttributeAccumulator&) const;
    virtual void CollectPassiveOffensiveDamageAttributes(CombatAttributeAccumulator&, float scale) const;
    virtual void CollectPassiveOffensiveModifierAttributes(CombatAttributeAccumulator&) const;
    virtual void CollectPassiveRetaliationAttributes(CombatAttributeAccumulator&) const;
    virtual void CollectPassiveDefenseAttributes(CombatAttributeAccumulator&) const;
    virtual void CollectPassiveConversionAttributes(ConversionAttributeAccumulator&) const;
    virtual void CollectPassiveRacialBonusDamage(const std::vector<std::string>& races, RacialBonus_Damage&) const;
    virtual void CollectPassiveRacialBonusDefense(const std::vector<std::string>& races, RacialBonus_Defense&) const;

    // Callbacks for the commands that arrive on every machine, and for the reports of projectiles.
    virtual void TargetInformation(const ProjectileInfo&, const WorldCoords&, const std::vector<unsigned>&) {}
    virtual void TargetFriendInformation(const ProjectileInfo&, const WorldCoords&, const std::vector<unsigned>&) {}
    virtual void TargetResult(Character&, const std::vector<unsigned>& /*targets*/, const AttackInfo&) {}
    virtual void CreateProjectile(Character&, const WorldCoords& /*launch*/, unsigned /*targetId*/,
                                  const WorldVec3& /*aimPoint*/, unsigned /*weapon1*/, unsigned /*weapon2*/,
                                  unsigned /*projectileId*/, unsigned /*seed*/) {}
    virtual void SkillSpawnObject(Character&, const WorldCoords&, unsigned /*targetId*/,
                                  const std::vector<WorldCoords>& /*places*/, const std::vector<unsigned>& /*ids*/,
                                  unsigned /*weapon1*/, unsigned /*weapon2*/, unsigned /*seed*/) {}
    virtual void Cancel(Character&);
    virtual void StopSkill(Character&) {}
    virtual void DispellSelfBuff(Character&) {}

    virtual bool IsRepeatable() const { return m_isRepeatable; }
    virtual bool GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3&, bool useOwnPosition,
                                float radius) const;
    virtual bool IsTargetInRange(const Character& user, unsigned targetId, float range) const;
    virtual bool GetRequiresLOS() const { return false; }
    virtual bool IsTargetInLOS(const WorldVec3& from, const WorldVec3& to) const;
    virtual bool IsTargetInLOS(const Character& user, const WorldVec3& to) const;
    virtual bool IsTargetInLOS(const Character& user, unsigned targetId) const;
    virtual void FilterTargetsInLOS(const Character& user, std::vector<unsigned>& ids) const;
    virtual void CollectWeaponDamageFromModifiers(unsigned level, float& percent) const;
    virtual void CollectCombatParameters(const Character& attacker, const Entity* target, ParametersCombatStyle,
                                         unsigned weapon1, unsigned weapon2, ParametersCombat&, float damagePercent,
                                         bool noHandHit);
    virtual bool ShouldMonsterSkillBeInterruptedWhilePursuing() const { return true; }
    virtual void ReceiveStateUpdate(const SkillState&, bool force);
    virtual void ReceiveActiveUpdate(Character&, const SkillActiveState&, bool silent);
    virtual void HandleExclusiveSkill();
    virtual bool IsActive() const { return false; }
    virtual bool IsValidTarget(unsigned /*targetId*/) const { return true; }
    virtual bool OnTargetInvalid() { return false; }
    virtual bool OnPathFailed() { return false; }
    virtual bool GetWarmUpWasActive() const { return false; }
    // The first thing that a use announces during a hit pays for it; everything else is free. The hit iteration is 1
    // during a hit as long as the use is unpaid, 0 outside of such hits, and higher once the use is paid.
    virtual void ClearHitIteration() { m_hitIteration = 0; }  // a use begins
    virtual void IncHitIteration() { ++m_hitIteration; }      // a hit begins
    virtual int GetHitIteration() const { return m_hitIteration; }
    virtual int TakeHitIteration() const;  // for an announcement: 1 if it pays, else 0
    void EndHit();
    virtual void GetWeaponIdsForCallback(const Name& event, unsigned& weapon1, unsigned& weapon2) const;
    virtual bool IsChanneled() const { return false; }
    virtual bool IsRunning() const { return false; }
    virtual bool IsPassive() const { return false; }
    virtual bool CanSkillBeQueued() const { return true; }
    virtual void PreLoadPet();  // replaces the preview pets with those of the current level
    virtual void SetAutocastSkill(Skill*, const std::string& controller, bool quiet);
    virtual void SetPetAutocast(Skill*, const std::string& controller);
    virtual float CalculateDPS(SkillAttackInfo&) const { return 0; }
    virtual void InitRagDollData(PhysicsMotion&, const WorldCoords& from, const WorldCoords& to) const;
    virtual void PreLoadResources() {}  // called at each change of level

    // --- Idle skills -------------------------------------------------------------------------------------------------
    // Most skills of a monster have nothing to do, so its manager lets them rest: it skips them in `Update` and
    // `Moved`. A skill is idle if those two calls would change nothing as long as the manager's change count stays the
    // same, the mana suffices and the character has no pets. Anything else that gives it work must call the manager's
    // `WakeSkills`.
    //
    // A class that overrides `Update`, `OnMoved` or `SetAvailability` never rests, unless it overrides `IsIdle` as
    // well.
    virtual bool IsIdle() const { return m_cooldownRemaining <= 0 && !m_isOutOfMana; }
    bool MayRest() const { return m_knowsWhenIdle && IsIdle(); }
    float GetNeededMana() const { return m_neededMana; }  // as of the last update
    template <class T>
    void NoteClass() {  // called by the class registry
        if constexpr (requires { &T::IsIdle, &T::Update, &T::OnMoved, &T::SetAvailability; }) {
            m_knowsWhenIdle = IsDeclaredBelow(&T::IsIdle, &T::Update) && IsDeclaredBelow(&T::IsIdle, &T::OnMoved) &&
                              IsDeclaredBelow(&T::IsIdle, &T::SetAvailability);
        }
    }

    void AddToFootprint(Footprint&) const;
    // --- Owner and profile -------------------------------------------------------------------------------------------
    SkillManagerBase& GetManager() const;
    bool HasManager() const { return m_manager != nullptr; }
    void SetManager(SkillManagerBase*);
    const SkillProfile& GetSkillProfile() const;
    const Name& GetResourceName() const { return m_resourceName; }
    const std::string& GetBuffSkillName() const { return m_buffSkillName; }
    const char* GetClassLabel() const { return m_classLabel; }
    void LoadOriginalSkillResource(const LoadTable&);
    void LoadSounds();
    bool IsUninstalled() const { return m_isUninstalled; }  // an uninstalled skill starts nothing

    unsigned GetReferenceNumber() const { return m_referenceNumber; }  // assigned by its manager
    void SetReferenceNumber(unsigned reference) { m_referenceNumber = reference; }
    unsigned GetTimesTakenOff() const { return m_timesTakenOff; }  // how often the item that grants it was taken off
    void CountTakingOff() { ++m_timesTakenOff; }

    // --- Levels ------------------------------------------------------------------------------------------------------
    int GetSkillLevel() const { return m_state.level; }  // as learned
    unsigned GetMaxLevel() const;
    unsigned GetUltimateLevel() const;
    bool IsAugmented() const { return m_augmentedLevel > 0; }
    unsigned GetAugmentedSkillLevel() const { return m_augmentedLevel; }
    unsigned GetMasteryLevelRequirement() const;
    int GetMasteryLevel() const;
    unsigned GetDevotionLevel() const { return m_state.devotionLevel; }
    void SetDevotionLevel(unsigned level);
    unsigned GetDevotionMaxLevel() const;
    unsigned GetDevotionExperience() const { return m_state.devotionExperience; }
    unsigned GetRequiredExperience(unsigned level) const;
    unsigned GetDevotionParent() const { return m_devotionParent; }  // the skill that this devotion skill is bound to
    void SetDevotionParent(unsigned skillId) { m_devotionParent = skillId; }

    // --- Cost, cooldown, availability --------------------------------------------------------------------------------
    SkillProfile_Modifiers GetModifierSum() const;  // GetSkillModifierData at the current level, cached
    void Charge();                                  // pays for one use: takes mana and starts the cooldown
    float GetManaCost() const;                      // rolls its chances at each call
    bool IsManaAvailable() const;
    void SubtractManaCost();
    float GetCooldownTime() const;  // ms; rolls its chances at each call
    int GetActiveDuration() const;  // ms
    void StartCooldown();
    float GetCooldownCompletion() const;                              // 1 or more: ready
    int GetCooldownRemaining() const { return m_cooldownRemaining; }  // ms; none when not above 0
    int GetCooldownTotal() const { return m_cooldownTotal; }
    Skill_UseQuery GetReason() const { return m_reason; }
    bool UseDefaultWhenUnavailable() const;
    bool IsSkillEnabled() const;
    bool MayBegin() const;     // a gesture or a warm-up
    void EnableProjectiles();  // counts as enabled, even unlearned, until it launches a projectile itself
    void DisableProjectiles();
    bool QualifyingWeapon() const;
    static bool IsQualifyingWeapons(Weapon_Type, Weapon_Type, const std::vector<Weapon_Type>& qualifying);
    bool QualifyingHandState() const;
    EquipmentHandTypes AllowDualWieldWeapons() const;
    bool NeedsAttackSlot() const { return GetRangeProfile() == Skill_RangeProfile::Melee; }
    void SetIgnoreMana(bool ignore) { m_ignoresMana = ignore; }

    // --- Linked skills: ids in the order in which they were added; 0 is ignored, the same id twice counts twice ------
    void AddMastery(unsigned skillId);
    unsigned GetMasteryId() const { return m_masteryId; }
    void AddModifier(unsigned skillId) { AddLink(m_modifiers, skillId); }
    void AddSecondarySkill(unsigned skillId) { AddLink(m_secondarySkills, skillId); }
    void AddBaseSkill(unsigned skillId) { AddLink(m_baseSkills, skillId); }
    const std::vector<unsigned>& GetModifiers() const { return m_modifiers; }
    const std::vector<unsigned>& GetSecondarySkills() const { return m_secondarySkills; }
    const std::vector<unsigned>& GetBaseSkills() const { return m_baseSkills; }
    void GetModifierInfo(unsigned index, std::string& recordName, unsigned& level) const;
    bool IsBaseSkillEnabled() const;  // a base skill has a level, or there are no base skills
    bool IsSkillTheMasterySkill() const;
    bool IsSkillModifier() const;
    std::wstring GetBaseNamesText() const;
    std::string GetBaseNameText() const;

    void AddModifierCharAttributes(CharAttributeAccumulator&, bool own, bool penalty) const;
    void AddModifierSkillAttributes(SkillAttributeAccumulator&) const;
    void AddModifierOffensiveDamageAttributes(CombatAttributeAccumulator&, float scale) const;
    void AddModifierOffensiveModifierAttributes(CombatAttributeAccumulator&) const;
    void AddModifierRacialBonusDamage(const std::vector<std::string>& races, RacialBonus_Damage&) const;
    void AddModifierRacialBonusDefense(const std::vector<std::string>& races, RacialBonus_Defense&) const;
    void AddModifierRetaliationAttributes(CombatAttributeAccumulator&) const;
    void AddModifierDefenseAttributes(CombatAttributeAccumulator&) const;
    void AddModifierConversionAttributes(ConversionAttributeAccumulator&) const;
    void AddModifierFXChanges(std::vector<std::string>&) const;
    void AddModifierPetChanges(std::vector<std::string>&) const;  // of the secondary skills
    void AddPetPassiveOffensiveModifierAttributes(CombatAttributeAccumulator&) const;

    void PrimaryActivateSecondarySkills(Character&, unsigned targetId, const std::vector<unsigned>& targets,
                                        const WorldVec3&);
    void PrimaryStopSecondarySkills(Character&);
    void ActivateSecondarySkills(Character&, const Name& event, unsigned targetId, const std::vector<unsigned>& targets,
                                 const WorldVec3&);

    // --- Auto-cast skills --------------------------------------------------------------------------------------------
    Skill* GetAutoCastSkill() const;  // the one that this skill casts; null: none
    const std::string& GetAutoCastControllerName() const { return m_extras.Get().autoCastController; }
    bool HasAutocastSkill() const { return GetAutoCastSkill() != nullptr; }
    bool HasAutocastInDbr() const { return m_ownAutoCastSkill != 0; }
    const std::string& GetTemplateAutoCast() const { return m_extras.Get().templateAutoCast; }
    const std::wstring& GetAutoActivationText() const { return m_extras.Get().autoActivationText; }
    void SetAutoActivationText(const std::wstring& text) { SetExtra(&Extras::autoActivationText, text); }
    void SetChanceOnRun(int percent) { m_chanceOnRun = percent; }

    // --- State -------------------------------------------------------------------------------------------------------
    const SkillState& GetSkillState() const { return m_state; }
    const SkillActiveState& GetActiveState() const { return m_activeState; }
    void SendStateUpdate();
    void SendActiveStateUpdate();
    bool IsControllingSkill() const;  // whether this machine controls the character

    // --- Kind and purpose --------------------------------------------------------------------------------------------
    Skill_Type GetSkillType() const { return m_skillType; }
    bool IsPrimary() const { return m_isPrimary; }  // whether it may be put on that attack button
    bool IsSecondary() const { return m_isSecondary; }
    bool ShouldWpUseParentResources() const { return m_wpUsesParentResources; }
    bool IsDefaultSkill() const { return m_isDefaultSkill; }
    bool IsSkillA(const RTTI_ClassInfo*) const;  // whether its templates make it count as that class
    bool IsSkillBlackListed(const std::string& recordName) const;
    Skill_Operation GetSkillOperation() const { return m_operation; }
    void SetSkillOperation(Skill_Operation operation) { m_operation = operation; }
    void SetAsTempSkill() { m_isTemporary = true; }
    void SetAsItemSkill() { m_isItemSkill = true; }
    void SetAsItemSkillAuto() { m_isItemSkill = m_isItemSkillAuto = true; }
    void SetAsGrantedSkillAuto() { m_isGrantedSkillAuto = true; }
    void SetAsStaticSkill() { m_isStatic = true; }
    bool IsTempSkill() const { return m_isTemporary; }
    bool IsItemSkill() const { return m_isItemSkill; }
    bool IsItemSkillAuto() const { return m_isItemSkillAuto; }
    bool IsStaticSkill() const { return m_isStatic; }
    unsigned GetItemSkillItemId() const { return m_itemId; }  // the item that grants it
    void SetItemSkillItemId(unsigned itemId) { m_itemId = itemId; }
    void SetHotBarView(bool hotBar) { m_isHotBarView = hotBar; }  // the next texts are made for the hot bar

    const std::string& GetDisplayNameTag() const;
    const std::string& GetBaseDescriptionTag() const;
    const std::vector<std::string>& GetSkillDependancies(bool& all) const;
    const AffinityList& GetAffinityDependencies() const { return m_extras.Get().affinityDependencies; }
    void SetAffinityDepedency(const AffinityList& affinities) { SetExtra(&Extras::affinityDependencies, affinities); }
    const AffinityList& GetAffinityBonus() const { return m_extras.Get().affinityBonus; }
    void SetAffinityBonus(const AffinityList& affinities) { SetExtra(&Extras::affinityBonus, affinities); }
    const std::vector<std::string>& GetConstellationDependencies() const {
        return m_extras.Get().constellationDependencies;
    }
    void SetConstellationDependencies(const std::vector<std::string>& names) {
        SetExtra(&Extras::constellationDependencies, names);
    }
    bool GetConstellationSelfLocked() const { return m_isConstellationSelfLocked; }
    void SetConstellationSelfLocked(bool locked) { m_isConstellationSelfLocked = locked; }

    // --- Pets --------------------------------------------------------------------------------------------------------
    bool IsPetDisplayable() const;
    float GetPetExtents() const;  // metres, including a margin
    void InstallPetBonus();
    void RemovePetBonus();
    void CreateUIPetText(Character& pet, unsigned level, GameTextClass, std::vector<GameTextLine>&) const;
    void CreateUINextPetText(Character& pet, unsigned level, GameTextClass, std::vector<GameTextLine>&) const;

    // --- Targets -----------------------------------------------------------------------------------------------------
    bool ValidateEnemy(const Character& user, unsigned id) const;
    bool GetValidMeleeTarget(const Character& user, unsigned& targetId, const WorldVec3&, bool useOwnPosition,
                             float radius, bool targetRequired) const;
    bool GetValidRangedTarget(const Character& user, unsigned& targetId, const WorldVec3&, bool, float radius,
                              bool targetRequired) const;
    bool GetValidFriendTarget(const Character& user, unsigned& targetId, const WorldVec3&, bool useOwnPosition,
                              float radius) const;
    static Entity* ResolveValidateTarget(unsigned id);  // in the world and attackable, else null

    // The generator for all rolls of an attack or a projectile. A seed that would freeze it is replaced by 1.
    static RandomUniform MakeGenerator(unsigned attackSeed);

    // --- Weapon damage for texts -------------------------------------------------------------------------------------
    void CollectWeaponParameters(Character*, unsigned weapon1, unsigned weapon2, unsigned level,
                                 CombatDisplayAccumulator&) const;
    void CollectWeaponDamage(float& min1, float& max1, float& min2, float& max2, unsigned level) const;

    // --- Presentation ------------------------------------------------------------------------------------------------
    void PlayWarmUpSound(const WorldVec3&) const;
    void PlayActivateSound(const WorldVec3&) const;
    void PlayDeactivateSound(const WorldVec3&) const;
    void PlayCastSound(const WorldVec3&) const;
    void PlayUnCastSound(const WorldVec3&) const;
    void PlayCastSounds(const WorldVec3&, bool cast) const;
    void PlayActivatedSounds(const WorldVec3&, bool on) const;
    Prop* GetProp1() const { return GetProp(0); }
    Prop* GetProp2() const { return GetProp(1); }
    bool StartSpecialAnimation(Character&, float speed, bool loop);
    bool StartNormalAnimation(Character&, AnimationSet_Type, const Name& event, float speed, bool loop, unsigned flags);
    void CaptureAnimationRagDollInfo(const Character&);
    void ApplyActiveWorldVisualEffects(Character&, bool on);
    void ApplyCastVisualEffects(Character&, bool on);
    void ApplyActivatedVisualEffects(Character&, bool on);
    void ApplyBuffSelfEffects(Character&, bool on);
    void ApplyBuffOtherEffects(Character&, bool on);
    const std::string& GetBuffSelfCharFxPakName() const;
    const std::string& GetBuffOtherCharFxPakName() const;
    static WorldCoords GetCoordsFromCallback(const Character&, const Name& event);
    static void GetWeaponIdsForCallback(const SkillManagerBase& owner, const Name& event, unsigned& weapon1,
                                        unsigned& weapon2);  // the weapons that strike at an animation event; 0: none

protected:
    // Code that changes the result must call `NoteChange`, as `SetActiveState` does.
    virtual SkillContribution GetContributions() const { return SkillContribution::None; }
    void NoteChange();                             // call when the skill's contribution to its character changes
    void SetActiveState(const SkillActiveState&);  // on this machine only; an exclusive skill ends the one before

    // Tells every machine, including this one, to switch the skill on or off. Does nothing without skill services.
    void SendActivity(bool active, bool transition = false) const;
    void SwitchOffAtOnce(Character*);  // on this machine, if it is active
    void GiveBonus(Character&) const;  // gives the life and mana bonus of the current level
    void GiveBonus(Character&, PlayStatsLifeType) const;
    SkillBuffTransfer MakeBuff(const Character& caster, const std::string& buffName, int timeToLive, bool aura) const;
    void LoadBuffResources(const LoadTable& ownRecord);    // for skills that only apply a buff: uses the buff's record
    void AddOwnProjectileModifier(ProjectileBase&) const;  // whether or not the skill is enabled
    void AddSkillLevel(unsigned amount);
    void SubtractSkillLevel(unsigned amount);

    Character* GetPreloadedPet() const;           // the current level's pet, for texts; null: none
    Character* GetNextLevelPreloadedPet() const;  // null if it is the same as the current level's
    PetBonus* GetPetBonus() const { return m_petBonus.get(); }
    SoundPak* GetSound(SkillSound) const;                 // null: none
    GameTextClass GetNextTextStyle(GameTextClass) const;  // Default selects the style of next-level lines

    // The parameters of `StrikeTargets`.
    struct Strike {
        enum class Effect { Always, OnHit, None };  // None: the skill shows its own hit effect, or has none

        ParametersCombatStyle style;
        WorldCoords origin;
        unsigned weapon1 = 0, weapon2 = 0;          // the weapons whose damage counts
        unsigned usedWeapon1 = 0, usedWeapon2 = 0;  // the weapons that the attacker strikes with
        unsigned seed = 0;
        float damagePercent = 0;
        bool fumbled = false;
        bool suppressCritEffects = false;
        bool atCentreOfMass = false;  // targets are thrown from the attacker's centre of mass
        bool withoutThrow = false;    // leaves the attack's physics motion unchanged
        Effect effect = Effect::Always;

        static Strike From(const AttackInfo&, ParametersCombatStyle);  // copies the origin, weapons and seed
    };
    using OnHit = std::function<void(Entity& target, const ParametersCombat&)>;
    // Attacks each valid target, in order and from one seed: collects the combat parameters, sets the throw, shows the
    // effect and sends the attack. Calls `onHit` for each target that was hit and returns their number.
    int StrikeTargets(Character& attacker, const std::vector<unsigned>& targets, const Strike&, const OnHit& = {});

    // Tells every machine, including this one, whom the skill reaches, with a new seed for the draws of its hits. An
    // empty list announces the launch of something that strikes later. Does nothing without skill services.
    void Announce(const std::vector<unsigned>& targets, AttackInfo) const;
    // Sends the targets that a projectile of the skill has hit, if its owner still exists. The hit costs nothing: the
    // launch has paid.
    void SendProjectileHits(const ProjectileInfo&, const std::vector<unsigned>& targets, const AttackInfo&);
    // Announces the targets that a weapon or a projectile has hit. An override can make further announcements first:
    // every machine receives them before this hit.
    virtual void AnnounceHits(SkillServicesBase&, Character& attacker, const std::vector<unsigned>& targets,
                              const AttackInfo&);

    // For skills that pay without announcing a hit.
    bool CountAsPaid();  // false: the current use was paid already
    void ChargeOnce() {
        if (CountAsPaid()) Charge();
    }

    void StopWeaponTrails() const;

    // The lines of a level's text below its heading. The attributes are shown at `attributeLevel`, which may differ
    // from the skill's level.
    void CreateUILevelText(std::vector<GameTextLine>&, GameTextClass, unsigned attributeLevel) const;
    void CreateUINextLevelText(std::vector<GameTextLine>&, unsigned attributeLevel, unsigned nextAttributeLevel) const;

    // --- What the constructors of subclasses set ---------------------------------------------------------------------
    void SetAsDefaultSkill();  // a default skill is available from the start
    const char* m_classLabel = "^r--- Invalid Type ----";
    Skill_Type m_skillType = Skill_Type::Aimed;
    bool m_isPrimary = false, m_isSecondary = false;
    bool m_isRepeatable = true;
    bool m_usesDefaultWhenOutOfMana = false, m_usesDefaultWhenCoolingDown = false;
    bool m_acceptsDisruption = false;
    bool m_wpUsesParentResources = true;
    bool m_isDefaultSkill = false;
    bool m_ignoresMana = false;

    // --- What subclasses read and write ------------------------------------------------------------------------------
    Name m_resourceName;          // the record that its profile comes from
    std::string m_buffSkillName;  // the buff's record, for skills that load their resources from one
    Skill_RangeProfile m_rangeProfile = Skill_RangeProfile::Melee;
    // The members from here to the cooldown are read every frame, so they are kept together.
    Skill_UseQuery m_reason = Skill_UseQuery::Available;
    SkillState m_state;
    SkillActiveState m_activeState;
    const SkillProfile* m_profile = nullptr;

private:
    // The cached inputs of cost and cooldown, valid until the manager's change count changes.
    struct CostBasis;

    // Members that few skills need, and hardly any skill of a monster.
    struct Extras {
        std::wstring autoActivationText;
        std::string autoCastController, templateAutoCast;
        std::vector<const RTTI_ClassInfo*> templateClasses;
        std::vector<std::string> skillBlackList;
        AffinityList affinityDependencies, affinityBonus;
        std::vector<std::string> constellationDependencies;
        std::string endBuffOtherFxPak;  // placed when the buff on another character ends
        std::string clipRagDollEffect;  // the ragdoll effect named by the attack animation
    };
    template <class T>
    void SetExtra(T Extras::*member, const std::type_identity_t<T>& value) {
        if (m_extras.Get().*member != value) m_extras.Edit().*member = value;
    }

    // An object that belongs to the skill and is made when it's first asked for.
    struct OnDemand {
        unsigned id = 0;
        bool isMade = false;
    };
    // Whether the class that declares the first member is the class that declares the second, or derives from it.
    template <class A, class Lower, class B, class Upper>
    static constexpr bool IsDeclaredBelow(A Lower::*, B Upper::*) {
        return std::is_base_of_v<Upper, Lower>;
    }
    template <class T>
    T* GetOrMake(OnDemand&, const std::string& record) const;
    static void Destroy(OnDemand&);

    void AddLink(std::vector<unsigned>& links, unsigned skillId);
    void ChangeSkillLevel(int64_t level);
    void ChangeAugmentedLevel(int64_t level);
    void UpdateReasonForLevel();
    bool Contributes(SkillContribution) const;
    void LoadAutoCastSkill(const LoadTable&);
    void SetAsAutoCastOf(const std::string& controller);
    void AddControllerOfLink();
    void TakeOwnAutoCastSkillOffLists();
    void PassLevelOn(Skill& autoCastSkill, unsigned level);
    void LoadTemplateClasses(const LoadTable&);
    void UninstallOwnPetBonus();
    void CollectSkillAttributes(SkillAttributeAccumulator&) const;
    Prop* GetProp(int index) const;
    Character* GetPreviewPet(OnDemand&, const std::string& record) const;
    const CostBasis& GetCostBasis() const;
    unsigned GetManagersChangeCount() const;  // 0: the manager keeps no count
    float GetCertainManaCost() const;
    void WorkOutNeeds();
    bool IsShownAsMainPlayers() const;

    RacialBonus_Damage GetRacialBonusDamage(const Character& striker, const Entity* target, unsigned weapon1,
                                            unsigned weapon2) const;
    // Returns the crit damage bonus.
    float ModifyAndConvert(const Character& striker, CombatAttributeAccumulator&) const;
    const SkillActivated* GetStrikingSkill() const;

    void PlaySound(SkillSound, const WorldVec3&) const;
    void ApplyBuffEffects(bool on, const std::string& (Skill::*getFxPakName)() const);

    // Texts. The writer knows whether they describe the current level or what the next level changes.
    struct AttributeTexts;
    std::wstring GetShownName() const;
    bool IsInItemText() const { return m_isItemSkill && !m_isHotBarView; }
    bool IsGranted() const {  // rather than learned
        return m_isItemSkill || m_isGrantedSkillAuto || m_operation != Skill_Operation::None;
    }
    std::wstring GetGrantedText() const;
    bool HasLevelText(unsigned level) const;
    void WriteChances(SkillTextWriter, unsigned level, unsigned presentLevel) const;
    void WriteEffects(SkillTextWriter, unsigned level, unsigned presentLevel) const;
    void WriteWeaponDamage(SkillTextWriter&, unsigned level) const;
    void WritePet(SkillTextWriter&, Character& pet, unsigned level) const;
    void WriteTimeToLive(SkillTextWriter, unsigned level) const;
    void PreparePreview(Character& pet) const;
    void AppendAutoCastText(std::vector<GameTextLine>&) const;

    SkillManagerBase* m_manager = nullptr;
    unsigned m_needsChangeCount = 0;  // the manager's count at the last WorkOutNeeds; 0: never
    float m_neededMana = 0;           // without chance-based reductions
    bool m_hasLevel = false;
    bool m_knowsWhenIdle = false;
    bool m_isWeaponWrong = false;
    bool m_isOutOfMana = false, m_isCoolingDown = false;  // as of the last SetAvailability
    int m_cooldownRemaining = 0, m_cooldownTotal = 0;     // ms

    mutable std::unique_ptr<CostBasis> m_costBasis;
    unsigned m_augmentedLevel = 0;  // what items and buffs add to the learned level
    unsigned m_referenceNumber = kNoSkillReference;
    unsigned m_timesTakenOff = 0;

    unsigned m_masteryId = 0;
    std::vector<unsigned> m_modifiers, m_secondarySkills, m_baseSkills;
    std::vector<unsigned> m_paidProjectileModifiers;  // those enabled when the cost was last paid
    unsigned m_devotionParent = 0;
    mutable int m_hitIteration = 0;
    bool m_projectilesEnabled = false;

    bool m_isUninstalled = false;
    bool m_isTemporary = false;
    bool m_isItemSkill = false, m_isItemSkillAuto = false, m_isGrantedSkillAuto = false;
    bool m_isHotBarView = false;
    bool m_isStatic = false;
    bool m_isConstellationSelfLocked = false;
    bool m_isPassingLevelOn = false;
    mutable bool m_isBeingDescribed = false;
    Skill_Operation m_operation = Skill_Operation::None;
    unsigned m_itemId = 0;

    Seldom<Extras> m_extras;
    int m_chanceOnRun = 0;
    unsigned m_autoCastSkill = 0;
    unsigned m_ownAutoCastSkill = 0;  // the auto-cast skill from its record; owned

    std::unique_ptr<PetBonus> m_petBonus;
    unsigned m_petBonusLevel = 0;  // the level at which the pet bonus is installed
    bool m_givesPetBonus = false;  // while the skill is learned and enabled

    mutable OnDemand m_sounds[kNumSkillSounds];
    mutable OnDemand m_props[2];
    mutable OnDemand m_preloadedPet, m_nextLevelPreloadedPet;

    // Ids of the particle effects on the character; 0: none.
    unsigned m_particleEffects[3] = {};
    unsigned m_warmUpEffect = 0;
    unsigned m_castEffect = 0;
    unsigned m_activatedAura = 0;
    unsigned m_worldAura = 0;  // an entity id
};

}  // namespace GAME
