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

// A character's side of combat: it resolves the attacks that the character takes, holds what goes on acting afterwards
// and what the character wears, and works out chances and abilities with the formulas of the character's combat record.
// Owned by the character.
class CombatManager final : public EquationAlgebraResolver {
public:
    CombatManager();
    ~CombatManager();
    CombatManager(const CombatManager&) = delete;
    CombatManager& operator=(const CombatManager&) = delete;

    void AssignParent(Character*);
    void Load(const LoadTable& characterRecord);
    void LoadRecord(const std::string& combatRecord);  // in place of the one before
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
    unsigned GetEquipmentArmorId() const;  // in the left hand; this and the next two: 0 for none
    unsigned GetRightHandWeapon() const;
    unsigned GetLeftHandWeapon() const;

    void GetHandHitDamage(CombatAttributeAccumulator&, float scale) const;  // adds the damage of bare hands
    void GetHandHitDamage(float& min, float& max) const;

    // --- An attack on the character ----------------------------------------------------------------------------------
    // True when it landed. The outcome is written into the block, whose damages are used up.
    bool TakeAttack(ParametersCombat&, SkillManager& defenderSkills, CharacterBio& defenderBio);

    // The one way in which damage of any kind reaches the character's life. False when all of it was absorbed.
    bool ApplyDamage(float amount, const PlayStatsDamageType&, CombatAttributeType,
                     const std::vector<unsigned>& skillIds);
    void ApplyLifeLeech(float percent) { m_attack.lifeLeechPercent += percent; }
    void Retaliation(const ParametersCombat& attack, SkillManager& defenderSkills);
    void ReflectCombatDamage(ParametersCombat& reflected, unsigned attackerId);
    void RecordHit(const Character* attacker, unsigned mainPlayerId, bool attackerIsMainPlayer,
                   float attackerOffensiveAbility);
    static void GiveBonus(const Bonus&, unsigned characterId);  // no life for a character that has none left

    void AddCombatFilter(CombatFilter*);  // harmless twice
    void RemoveCombatFilter(CombatFilter*);

    CombatAttributeRegion PickRegion(RandomUniform&) const;
    float GetRegionChance(CombatAttributeRegion) const;  // its weight
    bool CanIDodgeAttack(RandomUniform&) const;
    bool CanIDeflectProjectile(RandomUniform&) const;
    // What the hit is multiplied with: 0 for a miss, above 1 for a critical hit. Random is in [0, 1).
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
    float DesignerCalculateCriticalChance(float probabilityToHit) const;  // a fraction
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
    float GetRunSpeed(float speed) const;
    float GetAttackSpeed(float speed) const;
    float ContributeSpellCastSpeed(float speed) const;

private:
    class Resolution;

    // What damage on its way to the character's life asks for. A script may start another attack on the character
    // before this one has ended; it then has a record of its own.
    struct RunningAttack {
        unsigned attackerId = 0;  // stays after the attack
        float lifeLeechPercent = 0;
        float racialDefensePool = 0;  // absolute damage that is still absorbed
        unsigned nestedKillerId = 0;  // whose attack took the last life while this one was interrupted
    };

    float GetFixedDamage(CombatAttributeType type) const { return m_durationDamage.GetFixedDamage(type); }
    float GetTotal(CharAttributeType) const;
    float Evaluate(CombatFormula, float missing) const;
    bool Evades(CharAttributeType chance, const char* kind, const char* outcome, RandomUniform&) const;
    // The chance of a block, and whether it blocks.
    bool RollBlock(CombatFormula, const char* kind, float maxChance, float& chance, RandomUniform&) const;

    // Hands each filter to a function until that gives true. Filters may come and go meanwhile.
    template <class Ask>
    bool AskFilters(Ask ask) {
        bool isAnswered = false;
        ++m_numFilterWalks;
        for (size_t i = 0; i < m_filters.size() && !isAnswered; ++i) {
            if (m_filters[i]) isAnswered = ask(*m_filters[i]);
        }
        if (--m_numFilterWalks == 0) std::erase(m_filters, nullptr);
        return isAnswered;
    }

    Character* m_character = nullptr;
    int m_blockRecoveryMs = 0;  // no shield blocks meanwhile
    int m_combatMs = 0;         // until the character is out of combat
    CombatManager_State m_state = CombatManager_State::NotInCombat;
    int m_lastAttackTime = 0;
    DurationDamageManager m_durationDamage;

    const CombatRules* m_rules;  // never null
    std::unique_ptr<EquipManager> m_equipment;
    float m_handDamageMin = 0, m_handDamageMax = 0;
    float m_hitThreshold = 0;  // share of the life limit that makes the character react

    RunningAttack m_attack;
    int m_numRunningAttacks = 0;
    std::vector<CombatFilter*> m_filters;  // null: removed while filters are asked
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
