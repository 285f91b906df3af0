#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/combat/CombatTypes.h"
#include "game/combat/duration/DurationDamageManager.h"
#include "game/foundation/EquationAlgebra.h"

namespace GAME {

class Character;
class CharacterBio;
class CombatAttributeAccumulator;
class CombatFilter;
class EquipManager;
class Footprint;
class LoadTable;
class ParametersCombat;
class RandomUniform;
class SkillManager;
class WorldCoords;
enum class CharAttributeType : int;
enum class CombatFormula : int;
enum class EquipLocations : int;
enum class EquipManager_HandState : int;
struct Bonus;
struct CombatRules;
struct EquipManagerContainer;
struct PlayStatsDamageType;

// A character's side of combat: it resolves the attacks that the character takes, holds its damage over time and its
// equipment, and works out chances and abilities with the formulas of the character's combat record. Owned by the
// character.
class CombatManager final : public EquationAlgebraResolver {
public:
    CombatManager();
    ~CombatManager();
    CombatManager(const CombatManager&) = delete;
    CombatManager& operator=(const CombatManager&) = delete;

    void AssignParent(Character*);
    void Load(const LoadTable& characterRecord);
    void LoadRecord(const std::string& combatRecord);  // replaces the previous combat rules
    void PreLoad(bool wait);
    void Update(int elapsedMs, CharacterBio&);  // once a frame
    void AddToFootprint(Footprint&) const;
    void ImDying();
    void ImDead() {}  // `ImDying` has ended all that acted on the character
    unsigned CalculateAllocatedMemory() const;

    Character* GetCharacter() const { return m_character; }
    DurationDamageManager& GetDurationDamageMgr() { return m_durationDamage; }
    const DurationDamageManager& GetDurationDamageMgr() const { return m_durationDamage; }
    CombatManager_State GetCombatState() const { return m_state; }
    void SetCombatState(CombatManager_State, int ms, unsigned /*id*/);
    int GetLastAttackTime() const { return m_lastAttackTime; }  // game time
    unsigned GetAttackerId() const { return m_attack.attackerId; }
    void SetAttacker(unsigned id) { m_attack.attackerId = id; }
    bool IsPoisoned() const { return m_durationDamage.IsPoisoned(); }
    void ForceSpeedUpdate();

    // --- What the character wears ------------------------------------------------------------------------------------
    EquipManager& GetEquipManager() { return *m_equipment; }
    const EquipManager& GetEquipManager() const { return *m_equipment; }
    const std::vector<EquipManagerContainer>& GetAttachedItems() const;
    void AttachItemAction(unsigned itemId, EquipLocations);
    void DetachItemAction(unsigned itemId);
    bool GetAttachCoords(EquipLocations, WorldCoords&) const;
    EquipManager_HandState GetHandState() const;
    unsigned GetEquipmentArmorId() const;  // in the left hand; 0: none
    unsigned GetRightHandWeapon() const;   // 0: none
    unsigned GetLeftHandWeapon() const;    // 0: none

    void GetHandHitDamage(CombatAttributeAccumulator&, float scale) const;  // adds the damage of bare hands
    void GetHandHitDamage(float& min, float& max) const;

    // --- An attack on the character ----------------------------------------------------------------------------------
    // Returns whether the attack landed. The outcome is written into the parameters, and their damages are consumed.
    bool TakeAttack(ParametersCombat&, SkillManager& defenderSkills, CharacterBio& defenderBio);

    // All damage to the character's life goes through here. Returns false if all of it was absorbed.
    bool ApplyDamage(float amount, const PlayStatsDamageType&, CombatAttributeType,
                     const std::vector<unsigned>& skillIds);
    void ApplyLifeLeech(float percent) { m_attack.lifeLeechPercent += percent; }
    void Retaliation(const ParametersCombat& attack, SkillManager& defenderSkills);
    void ReflectCombatDamage(ParametersCombat& reflected, unsigned attackerId);
    void RecordHit(const Character* attacker, unsigned mainPlayerId, bool attackerIsMainPlayer,
                   float attackerOffensiveAbility);
    static void GiveBonus(const Bonus&, unsigned characterId);  // a life bonus is ignored at 0 life

    void AddCombatFilter(CombatFilter*);  // adding one twice is harmless
    void RemoveCombatFilter(CombatFilter*);

    CombatAttributeRegion PickRegion(RandomUniform&) const;
    float GetRegionChance(CombatAttributeRegion) const;  // its weight among the regions
    bool CanIDodgeAttack(RandomUniform&) const;
    bool CanIDeflectProjectile(RandomUniform&) const;
    // The damage multiplier of a hit: 0 for a miss, above 1 for a critical hit. `random` is in [0, 1).
    float CalculateDamageModifier(float probabilityToHit, float random, unsigned& band) const;

    // --- The formulas of the combat record: each takes its stated default when there is none -------------------------
    float DesignerCalculatePhysicalDamage(float damage) const;
    float DesignerCalculatePhysicalDurationDamage(float damage) const;
    float DesignerCalculatePhysicalDamagePercentage(float damage) const;
    float DesignerCalculatePhysicalDamageBonus() const;
    float DesignerCalculatePierceDamage(float damage) const;
    float DesignerCalculateMagicalDamage(float damage) const;
    float DesignerCalculateMagicalDurationDamage(float damage) const;
    float DesignerCalculatePhysicalDamageDefense(float damage, float protection, float absorption, float bonus) const;
    float DesignerCalculateOffensiveAbility(float bonus) const;
    float DesignerCalculateDefensiveAbility(float bonus) const;
    float DesignerCalculateProbabilityToHit(float offensiveAbility, float defensiveAbility) const;
    float DesignerCalculateCriticalChance(float probabilityToHit) const;  // 0 to 1, not percent
    bool DesignerCalculateMeleeBlockChance(float chance, float modifiers, float probabilityToHit, float& blockChance,
                                           RandomUniform&) const;  // true: blocked
    bool DesignerCalculateProjectileBlockChance(float chance, float modifiers, float probabilityToHit,
                                                RandomUniform&) const;
    float DesignerCalculateShieldBlockDamageReduction(float damage, float blockValue, float absorption) const;
    bool ResolveEquationVariable(const char* name, float& value) const override;

    // --- What slows and reductions do to the character ---------------------------------------------------------------
    float ContributeOffensiveAbility(float ability) const;
    float ContributeDefensiveAbility(float ability) const;
    float ContributeOffensiveReduction() const { return GetFixedDamage(CombatAttributeType::OffensiveReduction); }
    float ContributeDefensiveReduction() const { return GetFixedDamage(CombatAttributeType::DefensiveReduction); }
    float ContributeFumbleDamage() const { return GetFixedDamage(CombatAttributeType::Fumble); }
    float ContributeProjectileFumbleDamage() const { return GetFixedDamage(CombatAttributeType::ProjectileFumble); }
    float ContributeTotalDamageReductionPercent() const {
        return GetFixedDamage(CombatAttributeType::TotalDamageReductionPercent);
    }
    float ContributeTotalDamageReductionAbsolute() const {
        return GetFixedDamage(CombatAttributeType::TotalDamageReductionAbsolute);
    }
    float ContributePhysicalDamageReductionPercent() const {
        return GetFixedDamage(CombatAttributeType::PhysicalDamageReductionPercent);
    }
    float ContributeElementalDamageReductionPercent() const {
        return GetFixedDamage(CombatAttributeType::ElementalDamageReductionPercent);
    }
    float ContributeTotalResistanceReductionPercent() const {
        return GetFixedDamage(CombatAttributeType::TotalResistanceReductionPercent);
    }
    float ContributeTotalResistanceReductionAbsolute() const {
        return GetFixedDamage(CombatAttributeType::TotalResistanceReductionAbsolute);
    }
    float ContributePhysicalResistanceReductionPercent() const {
        return GetFixedDamage(CombatAttributeType::PhysicalResistanceReductionPercent);
    }
    float ContributePhysicalResistanceReductionAbsolute() const {
        return GetFixedDamage(CombatAttributeType::PhysicalResistanceReductionAbsolute);
    }
    float ContributeElementalResistanceReductionPercent() const {
        return GetFixedDamage(CombatAttributeType::ElementalResistanceReductionPercent);
    }
    float ContributeElementalResistanceReductionAbsolute() const {
        return GetFixedDamage(CombatAttributeType::ElementalResistanceReductionAbsolute);
    }
    float GetResistance(CombatAttributeType) const;  // percent, at most 100; from all sources
    float GetRunSpeed(float speed) const;
    float GetAttackSpeed(float speed) const;
    float ContributeSpellCastSpeed(float speed) const;

private:
    class Resolution;

    // The state of the current attack that `ApplyDamage` needs. A script may start another attack on the character
    // before this one has ended; the nested attack gets its own RunningAttack.
    struct RunningAttack {
        unsigned attackerId = 0;  // kept after the attack ends
        float lifeLeechPercent = 0;
        float racialDefensePool = 0;  // absolute damage that can still be absorbed
        unsigned nestedKillerId = 0;  // the attacker whose nested attack killed the character
    };

    float GetFixedDamage(CombatAttributeType type) const { return m_durationDamage.GetFixedDamage(type); }
    float GetTotal(CharAttributeType) const;
    void ProcessDefenses(CombatAttributeAccumulator&) const;  // makes the character's own defences final
    float Evaluate(CombatFormula, float missing) const;
    bool Evades(CharAttributeType chance, const char* kind, const char* outcome, RandomUniform&) const;
    // Computes the block chance into `chance` and rolls it. Returns whether the attack is blocked.
    bool RollBlock(CombatFormula, const char* kind, float maxChance, float& chance, RandomUniform&) const;

    // Calls `ask` with each filter until it returns true. Filters may be added and removed during the calls.
    bool AskFilters(auto ask) {
        bool isAnswered = false;
        ++m_numFilterWalks;
        for (size_t i = 0; i < m_filters.size() && !isAnswered; ++i) {
            if (m_filters[i]) isAnswered = ask(*m_filters[i]);
        }
        if (--m_numFilterWalks == 0) std::erase(m_filters, nullptr);
        return isAnswered;
    }

    Character* m_character = nullptr;
    int m_blockRecoveryMs = 0;  // until the shield can block again
    int m_combatMs = 0;         // until the character is out of combat
    CombatManager_State m_state = CombatManager_State::NotInCombat;
    int m_lastAttackTime = 0;
    DurationDamageManager m_durationDamage;

    const CombatRules* m_rules;  // never null
    std::unique_ptr<EquipManager> m_equipment;
    float m_handDamageMin = 0, m_handDamageMax = 0;
    float m_hitThreshold = 0;  // the share of the life limit that a hit must take to cause a hit reaction

    RunningAttack m_attack;
    int m_numRunningAttacks = 0;
    std::vector<CombatFilter*> m_filters;  // an entry is null if it was removed during AskFilters
    int m_numFilterWalks = 0;

    // Variables of the formulas, set by the calculations.
    static const EquationVariables<CombatManager> s_variables;
    mutable float m_physicalDamageDV = 0, m_pierceDamageDV = 0, m_magicalDamageDV = 0;
    mutable float m_sumProtectionDV = 0, m_sumAbsorptionDV = 0, m_bonusDV = 0;
    mutable float m_offensiveAbilityDV = 0, m_offensiveAbilityModifierDV = 0;
    mutable float m_defensiveAbilityDV = 0, m_defensiveAbilityModifierDV = 0, m_probabilityToHitDV = 0;
    mutable float m_blockChanceDV = 0, m_blockChanceModifierDV = 0;
    mutable float m_shieldDefenseDV = 0, m_shieldAbsorptionDV = 0, m_damageDV = 0;
    float m_lastTotalDamage = 0;
};

}  // namespace GAME
