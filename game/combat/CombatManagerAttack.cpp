// How an attack on the character is resolved.

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/core/Numbers.h"
#include "engine/objects/ObjectManager.h"
#include "game/attributes/RacialBonus.h"
#include "game/attributes/character/CharAttribute.h"
#include "game/character/Character.h"
#include "game/character/CharacterBio.h"
#include "game/combat/CombatFeedback.h"
#include "game/combat/CombatFilter.h"
#include "game/combat/CombatLog.h"
#include "game/combat/CombatManager.h"
#include "game/combat/CombatRules.h"
#include "game/combat/ParametersCombat.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionManager.h"
#include "game/inventory/EquipManager.h"
#include "game/items/Bonus.h"
#include "game/items/equipment/Weapon.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

// Resolves one attack. Scripts, skills and retaliation may destroy either character meanwhile; their memory stays valid
// until the end of the frame.
class CombatManager::Resolution {
public:
    // The manager must have a character. The initializers run in the order in which the members
    // are declared, so m_defender and m_attacker have to stand before m_feedback. m_damage refers
    // to the attack's own accumulator, so what happens to it here also changes the caller's
    // attack. The life is noted before anything can hurt the defender; leech and the question of
    // who killed it compare with this value.
    Resolution(CombatManager& manager, ParametersCombat& attack, SkillManager& skills, CharacterBio& bio)
        : m_manager(manager),
          m_defender(*manager.m_character),
          m_skills(skills),
          m_bio(bio),
          m_attack(attack),
          m_damage(attack.GetDamage()),
          m_attacker(ObjectManager::GetObject<Character>(attack.attackerId)),
          m_feedback(m_defender, m_attacker, attack.attackerId),
          m_generator(attack.randoms.MakeGenerator(AttackRandoms::kResolution)),
          m_lifeBefore(m_defender.GetCurrentLife()) {}

    // TakeAttack calls the steps in this order. They communicate through m_hit: the first ones
    // settle its modifier, ReduceDamage sets whether it was blocked, DealDamage fills in the
    // damage and ShowHit reports the result.
    void Begin();
    void AvoidAttack();
    void AskForInvulnerability();
    void GatherDefenses();
    // The modifier starts at 1, so an attack that makes no roll counts as landed.
    bool HasLanded() const { return m_hit.modifier > 0; }
    void ReduceDamage();
    void DealDamage();
    void ShowHit();
    void AnswerAttack();
    void End();
    // False if the defender had no life left to begin with, so that a kill isn't credited twice.
    bool HasTakenLastLife() const { return m_lifeBefore > 0 && m_defender.GetCurrentLife() <= 0; }

private:
    // Retaliation and reflection don't trigger further retaliation or reflection.
    bool IsAnswer() const {
        return m_attack.style == ParametersCombatStyle::Retaliation ||
               m_attack.style == ParametersCombatStyle::Reflection;
    }
    bool IsMelee() const { return m_attack.style == ParametersCombatStyle::Melee; }
    // Explosive projectiles can be neither deflected nor blocked.
    bool Explodes() const { return m_attack.explosionRadius > 0; }

    void AvoidBlow();
    void AvoidProjectile();
    void RollToHit();
    void NoteMiss(const char* logLine);
    void ResistReflection();
    void KeepForReflection();
    void Block();
    void PushRagdoll();
    void CountForPlayers();
    void AbsorbEnergy();
    void Reflect();
    void LeechLife();

    CombatManager& m_manager;
    Character& m_defender;
    SkillManager& m_skills;
    CharacterBio& m_bio;
    ParametersCombat& m_attack;
    CombatAttributeAccumulator& m_damage;
    Character* m_attacker;  // null if the attacker no longer exists
    CombatFeedback m_feedback;
    // Serves the rolls to fumble, dodge, deflect, hit and block. The region is drawn from the
    // accumulator's own generator instead.
    RandomUniform m_generator;
    const float m_lifeBefore;

    CombatHit m_hit;
    float m_damageOverTime = 0;
    // Set by RollToHit. Block uses it for melee and ranged attacks only, and these can't land
    // without that roll.
    float m_probabilityToHit = 0;
    float m_racialDefensePercent = 0;

    // Reflection needs the attack as it arrived. The attack is copied only when it will be reflected; until then the
    // m_arrived members keep the original of everything that has changed.
    float m_reflectPercent = 0;
    float m_arrivedModifier = 0;
    unsigned m_arrivedChance = 0;  // the state of the attack's random generator
    CombatAttributeRegion m_arrivedRegion{};
    std::unique_ptr<ParametersCombat> m_reflected;
};

bool CombatManager::TakeAttack(ParametersCombat& attack, SkillManager& defenderSkills, CharacterBio& defenderBio) {
    // Noted even if the attack is then refused because the character is dead.
    m_lastAttackTime = GetGameTime();
    if (!m_character || !m_character->IsAlive()) return false;
    // A copy of the state of the attack that this one may be interrupting. If none is running, it
    // holds leftovers of the last attack and is simply dropped.
    const RunningAttack interrupted = m_attack;
    const unsigned interruptedOwner = m_durationDamage.GetAttacker();
    ++m_numRunningAttacks;

    Resolution resolution(*this, attack, defenderSkills, defenderBio);
    resolution.Begin();
    resolution.AvoidAttack();
    resolution.AskForInvulnerability();
    resolution.GatherDefenses();
    // Asked only after GatherDefenses, because resistance to reflection can still bring the
    // modifier down to 0 there.
    const bool hasLanded = resolution.HasLanded();
    if (hasLanded) {
        resolution.ReduceDamage();
        resolution.DealDamage();
        resolution.ShowHit();
    }
    // Runs for missed attacks too: they can still be reflected and still alert the defender.
    resolution.AnswerAttack();
    resolution.End();

    // Another attack is still running, so this one was nested. The outer attack gets its attacker,
    // leech and racial pool back. After the outermost attack nothing is restored, which is why
    // GetAttackerId keeps returning its attacker.
    if (--m_numRunningAttacks > 0) {
        m_attack = interrupted;
        m_durationDamage.SetAttacker(interruptedOwner);
        // The character's last attacker gets the kill.
        if (resolution.HasTakenLastLife()) m_attack.nestedKillerId = m_character->GetAttackerId();
        // If A's attack sets off one by B that kills the character, B stays the last attacker,
        // although A's attack goes on and ends later. Otherwise the role returns to the attacker
        // of the outer attack.
        m_character->SetLastAttackerId(m_attack.nestedKillerId ? m_attack.nestedKillerId : m_attack.attackerId);
    }
    return hasLanded;
}

void CombatManager::Resolution::Begin() {
    m_defender.ResetAbsEffects();
    // Also resets the leech, the racial pool and the nested killer, so nothing carries over from
    // an earlier attack.
    m_manager.m_attack = {.attackerId = m_attack.attackerId};

    m_arrivedModifier = m_attack.damageModifier;
    // Has to be saved before PickRegion draws from this generator below.
    m_arrivedChance = m_damage.GetRandomGen().GetState();
    m_arrivedRegion = m_damage.GetRegion();
    // KeepForReflection rebuilds an attack from its fields and damages but not from defences. An
    // attack that already brings defences is therefore copied whole, before the defender's are
    // mixed in.
    if (m_damage.HasDefenses() && !IsAnswer()) m_reflected = std::make_unique<ParametersCombat>(m_attack);
    m_damage.SetRegion(m_manager.PickRegion(m_damage.GetRandomGen()));

    m_manager.m_state = CombatManager_State::InCombat;
    m_manager.m_combatMs = gGameEngine->GetCombatIdleTime();
    m_manager.m_durationDamage.SetAttacker(m_attack.attackerId);
    m_manager.m_durationDamage.BeginNewAttack(m_attack.style);

    LOG_COMBAT("combat\n");
    LOG_COMBAT("[\n");
    // Racial defence depends on the attacker's race. If the attacker is gone, both the percentage
    // and the pool stay 0.
    if (m_attacker) {
        RacialBonus_Defense racialDefense;
        m_defender.ContributeRacialBonusDefense(m_attacker->GetRace(), racialDefense);
        m_racialDefensePercent = racialDefense.percent;
        m_manager.m_attack.racialDefensePool = racialDefense.absolute;
        LOG_COMBAT("    attackerName = %s\n", m_attacker->GetObjectName().c_str());
    }
    LOG_COMBAT("    attackerID = %d\n", static_cast<int>(m_attack.attackerId));
    LOG_COMBAT("    defenderName = %s\n", m_defender.GetObjectName().c_str());
    LOG_COMBAT("    defenderID = %d\n", static_cast<int>(m_defender.GetObjectId()));
}

// --- Whether it hits -------------------------------------------------------------------------------------------------

void CombatManager::Resolution::AvoidAttack() {
    LOG_COMBAT("%s", GetCombatStyleLine(m_attack.style));
    // Only melee and ranged attacks can be avoided by more than the roll to hit. Retaliation and
    // reflection keep the modifier of 1, and debuffs take over the modifier and band they arrive
    // with, so none of these is rolled.
    switch (m_attack.style) {
        case ParametersCombatStyle::Melee:
            return AvoidBlow();
        case ParametersCombatStyle::Ranged:
            return AvoidProjectile();
        case ParametersCombatStyle::Retaliation:
        case ParametersCombatStyle::Reflection:
            return;
        case ParametersCombatStyle::Debuff:
        case ParametersCombatStyle::DebuffHit:
            m_hit.modifier = m_attack.damageModifier;
            m_hit.band = m_attack.critBand;
            return;
        default:
            return RollToHit();
    }
}

void CombatManager::Resolution::AvoidBlow() {
    // A chance of 30 fumbles on a draw below 30. A chance of 0 uses up no draw, which matters
    // because the later rolls continue the same sequence.
    if (m_attack.fumbleChance > 0 && m_attack.fumbleChance > m_generator.FGenerate(0, 100)) {
        m_hit.modifier = 0;
        // The fumble is the attacker's, so the word appears over it and not over the defender.
        if (m_attacker) m_feedback.ShowWord(CombatWord::Fumble, *m_attacker);
        LOG_COMBAT("    ^yFumble Chance (%f) caused a miss\n", m_attack.fumbleChance);
    } else if (m_manager.CanIDodgeAttack(m_generator)) {
        m_hit.modifier = 0;
        m_feedback.ShowWord(CombatWord::Dodge);
        LOG_COMBAT("    ^yDefender Dodged Attack\n");
    } else {
        RollToHit();
        if (m_hit.modifier == 0) NoteMiss("    ^Attacker Missed Attack\n");
    }
}

void CombatManager::Resolution::AvoidProjectile() {
    // The fumble was already decided when the attack arrived, so nothing is rolled for it. The
    // deflection roll that follows is made for explosive projectiles too, but has no effect on
    // them.
    if (m_attack.projectileFumbled) {
        m_hit.modifier = 0;
        LOG_COMBAT("    ^yAttacker Fumbled Attack\n");
    } else if (m_manager.CanIDeflectProjectile(m_generator) && !Explodes()) {
        m_hit.modifier = 0;
        m_feedback.ShowWord(CombatWord::Deflect);
        LOG_COMBAT("    ^yDefender Deflected Attack\n");
    } else {
        RollToHit();
        if (m_hit.modifier == 0) NoteMiss("    ^yAttacker Missed Attack\n");
    }
}

void CombatManager::Resolution::RollToHit() {
    // Comes before the roll, so misses are recorded as well.
    m_manager.RecordHit(m_attacker, m_feedback.GetMainPlayerId(), m_feedback.IsMainPlayersAttack(),
                        m_attack.offensiveAbility);
    m_probabilityToHit = m_manager.DesignerCalculateProbabilityToHit(m_attack.offensiveAbility,
                                                                     m_manager.DesignerCalculateDefensiveAbility(0));
    // Also writes the hit band, which later selects the style of a critical hit's text.
    m_hit.modifier = m_manager.CalculateDamageModifier(m_probabilityToHit, m_generator.FGenerate(0, 1), m_hit.band);
    // Lets code that is handed the attack, such as UnderAttack, see the rolled modifier. The one
    // it arrived with is kept in m_arrivedModifier for reflection.
    m_attack.damageModifier = m_hit.modifier;
}

void CombatManager::Resolution::NoteMiss(const char* logLine) {
    // Only failed rolls are counted as misses; fumbles, dodges and deflections don't come here.
    if (m_attacker) m_attacker->GetPlayStats().IMissed();
    m_defender.GetPlayStats().IWasMissed();
    m_feedback.ShowWord(CombatWord::Miss);
    LOG_COMBAT("%s", logLine);
}

void CombatManager::Resolution::AskForInvulnerability() {
    // The filters are asked by the attacker's race, so without an attacker there is nothing to
    // ask. The walk stops at the first filter that grants invulnerability.
    if (!HasLanded() || !m_attacker) return;
    const std::vector<std::string>& races = m_attacker->GetRace();
    if (!m_manager.AskFilters([&](const CombatFilter& filter) { return filter.ProvidesInvulnerability(races); }))
        return;
    m_hit.modifier = 0;
    m_feedback.ShowWord(CombatWord::Invulnerable);
    LOG_COMBAT("    ^ySkill provided Invulnerability\n");
}

// --- The defender's defences -----------------------------------------------------------------------------------------

void CombatManager::Resolution::GatherDefenses() {
    // Done for misses as well, because the reflect percentage read below applies to them too.
    m_defender.GetAllDefenseAttributes(m_damage);
    if (m_attack.style == ParametersCombatStyle::Reflection) ResistReflection();
    m_reflectPercent = m_damage.GetTotalDefenseType(CombatAttributeType::Reflect);
    if (m_reflectPercent > 0 && !m_reflected && !IsAnswer()) KeepForReflection();
}

void CombatManager::Resolution::ResistReflection() {
    const float resistance = m_damage.GetTotalDefenseType(CombatAttributeType::PercentReflectionResistance);
    // A resistance of 40 turns a modifier of 1 into 0.6. From 100 up the modifier is 0 and the
    // reflection no longer lands.
    m_hit.modifier *= std::max(1 - resistance * 0.01f, 0.0f);
}

// Called before ReduceDamage changes the damages, so what is cloned is still the attack as it
// arrived.
void CombatManager::Resolution::KeepForReflection() {
    // Copies just the plain fields of the attack. Its damages are owned by the accumulator and are
    // cloned one by one below.
    m_reflected = std::make_unique<ParametersCombat>(static_cast<const AttackFields&>(m_attack));
    m_reflected->damageModifier = m_arrivedModifier;
    CombatAttributeAccumulator& damage = m_reflected->GetDamage();
    for (const auto& attribute : m_damage.GetDamage()) damage.AddDamage(attribute->Clone());
    damage.SetSeed(m_damage.GetSeed());
    // Follows SetSeed so that the saved state has the last word. The reflected attack then draws
    // the same numbers as the original would have.
    damage.GetRandomGen().SetState(m_arrivedChance);
    damage.SetRegion(m_arrivedRegion);
}

void CombatManager::Resolution::ReduceDamage() {
    // The bonus is for critical hits only: 1.5 with a bonus of 0.25 becomes 1.75, while a modifier
    // of 1 stays.
    if (m_hit.modifier > 1) m_hit.modifier += m_attack.critDamageBonus;
    m_damage.ProcessBluntDamageModifier(m_hit.modifier);
    // Must precede Block, which reads its block modifiers from these defences.
    m_manager.ProcessDefenses(m_damage);
    Block();
    if (m_racialDefensePercent > 0) {
        // Only the percentage is applied here. The absolute part waits in racialDefensePool.
        m_damage.ReduceDamage(m_racialDefensePercent);
        LOG_COMBAT("    ^yRacial Bonus Percent Defense = %f\n", m_racialDefensePercent);
    }
    m_damage.ExecuteDefense();

    unsigned playerA, playerB;
    if (m_attacker && FactionManager::GetPvpIds(&m_defender, m_attacker, playerA, playerB)) {
        const float multiplier = gGameEngine->GetPvpDamageMultiplier();
        // Comes after ExecuteDefense and so cuts what the defences have left. A multiplier of 0.75
        // takes off 25 percent. One above 1 takes off nothing, so it can't raise the damage.
        m_damage.ReduceDamage(std::max(100 - multiplier * 100, 0.0f));
        LOG_COMBAT("    ^yPvP Damage Multiplier = %f\n", multiplier);
    }
}

void CombatManager::Resolution::Block() {
    // While the shield recovers, there is no block and no roll.
    if (m_manager.m_blockRecoveryMs > 0) return;
    const unsigned shieldId = m_manager.m_equipment->GetLeftHandShield();
    const auto* shield = ObjectManager::GetObject<WeaponArmor_Shield>(shieldId);
    if (!shield) return;
    const float modifiers = m_damage.GetTotalDefenseType(CombatAttributeType::BlockModifier);
    const float ownChance = shield->GetShieldBlockChance();
    if (IsMelee()) {
        // Filled by the call but not needed afterwards; the result of the roll is what counts.
        float chance;
        m_hit.blocked =
            m_manager.DesignerCalculateMeleeBlockChance(ownChance, modifiers, m_probabilityToHit, chance, m_generator);
    } else if (m_attack.style == ParametersCombatStyle::Ranged && !Explodes()) {
        m_hit.blocked =
            m_manager.DesignerCalculateProjectileBlockChance(ownChance, modifiers, m_probabilityToHit, m_generator);
    }
    if (!m_hit.blocked) return;

    const float amountModifier = m_damage.GetTotalDefenseType(CombatAttributeType::BlockAmountModifier);
    // A modifier of 20 turns a shield defence of 100 into 120, and one of -100 or less leaves 0.
    // The shield's absorption isn't scaled.
    const float share = std::max(1 + amountModifier * 0.01f, 0.0f);
    m_damage.DamageReductionByShield(m_defender, shield->GetShieldDefense() * share, shield->GetShieldAbsorption());
    m_attack.blocked = true;
    shield->PlayBlockEffect(&m_defender);
    shield->PlayBlockSound(m_defender.GetCoords());
    const auto recovery = static_cast<float>(shield->GetShieldRecoveryTime());
    const float reduction = m_manager.GetTotal(CharAttributeType::DefensiveBlockRecoveryReduction);
    // A recovery of 3000 ms with a reduction of 20 percent lasts 2400 ms. Update counts it down.
    m_manager.m_blockRecoveryMs = BoundMs(recovery - recovery * reduction * 0.01f);
    LOG_COMBAT("    ^yDefender Blocked Attack\n");
}

// --- Dealing the damage ----------------------------------------------------------------------------------------------

void CombatManager::Resolution::DealDamage() {
    // The totals are taken before the damage is dealt; the log, the statistics and the texts rely
    // on them.
    m_damage.GetTotalDamage(&m_defender, m_hit.damage, m_damageOverTime);
    LOG_COMBAT("    Total Damage:  Absolute (%f), Over Time (%f)", m_hit.damage, m_damageOverTime);
    // Set before PushRagdoll evaluates its formula, since this is one of the variables for
    // formulas.
    m_manager.m_lastTotalDamage = m_hit.damage;
    // The push is stored before any damage is dealt, because that damage may kill the defender.
    PushRagdoll();

    // Must be set before ExecuteDamage, so that the damage is dealt under the right skill.
    m_damage.SetSource(m_attack.skillId);
    m_damage.ExecuteDamage(m_defender);
    // Looked up again because dealing the damage may have destroyed the attacker. The old pointer
    // would still be readable but would stand for an object that is gone.
    m_attacker = ObjectManager::GetObject<Character>(m_attack.attackerId);
    LOG_COMBAT("    ^bRacial Bonus Damage:  (%f)", m_attack.racialBonusDamage);
    // Dealing damage and calling skills can both destroy the defender, so this is checked after
    // each of them.
    if (m_defender.IsDestroyed()) return;
    m_defender.FireAbsEffect();
    m_skills.UnderAttack(m_attack);
    if (m_defender.IsDestroyed()) return;
    // Dealt separately and not part of m_hit.damage, so the number shown over the defender leaves
    // it out.
    m_manager.ApplyDamage(m_attack.racialBonusDamage, {PlayStatsDamageType::kRacialBonus, {}},
                          CombatAttributeType::Unknown, {m_attack.skillId});
    CountForPlayers();
}

void CombatManager::Resolution::PushRagdoll() {
    const CombatRules& rules = *m_manager.m_rules;
    // With limits of 10 and 50, a strength of 5 becomes 10 and one of 80 becomes 50. Without a
    // formula the strength is 0 and so rises to the minimum.
    const float strength = std::max(m_manager.Evaluate(CombatFormula::PhysicsStrength, 0), rules.physicsStrengthMin);
    m_attack.physicsMotion.strength = std::min(strength, rules.physicsStrengthMax);
    m_defender.SetRagdollData(m_attack.physicsMotion, false);
}

void CombatManager::Resolution::CountForPlayers() {
    if (!DynamicCast<Player>(m_attacker)) return;
    PlayStats& stats = m_attacker->GetPlayStats();
    // Damage over time is counted only if there is no instant damage: 40 at once and 100 over time
    // count as 40.
    const float inflicted = m_hit.damage != 0 ? m_hit.damage : m_damageOverTime;
    if (inflicted != 0) stats.TallyDamageInflicted(inflicted, {PlayStatsDamageType::kCombatAttribute, {}});
    if (m_attack.racialBonusDamage != 0) {
        stats.TallyDamageInflicted(m_attack.racialBonusDamage, {PlayStatsDamageType::kRacialBonus, {}});
    }
    if (m_hit.modifier > 1) {
        stats.InflictCriticalHit();
        m_defender.GetPlayStats().ReceiveCriticalHit();
    }
}

void CombatManager::Resolution::ShowHit() {
    LOG_COMBAT("    criticalStrike = %f\n", m_hit.modifier);
    LOG_COMBAT("    regionHit = %s\n", GetCombatRegionName(m_damage.GetRegion()));
    if (!m_defender.IsDestroyed()) {
        if (IsMelee()) m_feedback.PlayImpact();
        // Damage below 1 gets no critical effects, just as ShowDamage gives an unblocked hit of
        // that size no number.
        if (m_hit.modifier > 1 && !m_attack.suppressCritEffects && m_hit.damage >= 1) {
            m_feedback.PlayCriticalHit(m_attack.style, *m_manager.m_rules);
        }
        const float lifeLimit = m_bio.GetLifeLimit();
        // With a threshold of 0.25 and a life limit of 400, a hit of 100 causes a reaction of
        // strength 0.25. Players don't get one.
        if (!DynamicCast<Player>(&m_defender) && m_hit.damage >= m_manager.m_hitThreshold * lifeLimit) {
            m_defender.CombatCausedHitReaction(m_hit.damage / lifeLimit);
        }
        m_feedback.ShowDamage(m_hit);
    }
    // Done even if the defender is destroyed. The reflected attack isn't affected, as it has its
    // own damages.
    m_damage.Clear();
    LOG_COMBAT("\n");
}

// --- After the hit ---------------------------------------------------------------------------------------------------

void CombatManager::Resolution::AnswerAttack() {
    if (m_defender.IsDestroyed()) return;
    // Comes before the test for answers, so energy is absorbed from retaliation and reflection
    // too.
    AbsorbEnergy();
    // Without this, two characters that both retaliate or reflect could answer each other without
    // end.
    if (IsAnswer()) return;
    if (IsMelee() && HasLanded()) m_manager.Retaliation(m_attack, m_skills);
    if (m_defender.IsDestroyed()) return;
    if (m_attack.style != ParametersCombatStyle::Debuff) m_defender.UnderAttack(m_attack.attackerId);
    // Retaliation and UnderAttack may have destroyed the defender. A positive percentage means
    // that m_reflected exists, because answers have already returned and GatherDefenses kept a
    // copy for the rest.
    if (m_reflectPercent > 0 && !m_defender.IsDestroyed()) Reflect();
}

void CombatManager::Resolution::AbsorbEnergy() {
    const float percent = m_manager.GetTotal(CharAttributeType::EnergyAbsorptionPercent);
    const float mana = percent * 0.01f * m_attack.energyCost;
    // 20 percent of a cost of 50 gives 10 mana. The percentage is tested as well because two
    // negative factors would give a positive product.
    if (percent > 0 && mana > 0) m_bio.AddManaSlow(mana);
}

void CombatManager::Resolution::Reflect() {
    LOG_COMBAT("    ^b%f%% Damage Reflected\n", m_reflectPercent);
    // The answer carries neither the racial bonus nor an energy cost that its target could absorb.
    m_reflected->racialBonusDamage = m_reflected->energyCost = 0;
    CombatAttributeAccumulator& damage = m_reflected->GetDamage();
    damage.FilterReflectDamage();
    // The percentage applies to the damages as they arrived, before the defender's defences and
    // block reduced them.
    damage.ScaleDamage(m_reflectPercent);
    m_manager.ReflectCombatDamage(*m_reflected, m_attack.attackerId);
}

void CombatManager::Resolution::LeechLife() {
    const float percent = m_manager.m_attack.lifeLeechPercent;
    Character* attacker = ObjectManager::GetObject<Character>(m_attack.attackerId);
    // Leech is based on the life the defender has actually lost since the attack began: a drop
    // from 500 to 420 at 10 percent returns 8.
    const float amount = percent * 0.01f * (m_lifeBefore - m_defender.GetCurrentLife());
    if (!(percent > 0) || !attacker || !(amount > 0)) return;
    LOG_COMBAT("    ^b%f%% Life Leech return %f Life\n", percent, amount);
    GiveBonus({.bonusLifePoints = amount}, m_attack.attackerId);
}

void CombatManager::Resolution::End() {
    // Comes before the check for a destroyed defender, so a killing blow still returns life.
    LeechLife();
    // What is left of the pool was meant for this attack and must not absorb later damage.
    m_manager.m_attack.racialDefensePool = 0;
    LOG_COMBAT("]\n");
    m_manager.m_durationDamage.EndAttack();
    if (m_defender.IsDestroyed()) return;
    m_defender.DisarmAbsEffects();
    m_defender.OnAttacked();
}

}  // namespace GAME
