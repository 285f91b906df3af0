/*
 * Implements the strikes that a weapon pool draws from, each of which can borrow from the pool,
 * its parent skill. The parent is held as an id and looked up at each use. Most queries take the
 * strike's own numbers first and then add the parent's, provided GetLender finds a parent that
 * lends its resources. A hit may arrive after another pool has drawn the strike, so ParentOfHit
 * switches to the pool the hit belongs to before damage is worked out. The basic attack also tells
 * its pool before the hits are announced and after they are applied.
 */
#include "game/skills/attacks/Skill_WPAttack.h"

#include <algorithm>
#include <utility>

#include "engine/objects/ObjectManager.h"
#include "game/attributes/RacialBonus.h"
#include "game/character/Character.h"
#include "game/combat/ParametersCombat.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/activated/SkillActivatedWeaponPool.h"
#include "game/skills/manager/SkillManager.h"
#include "game/skills/projectiles/ProjectileBase.h"

namespace GAME {

REGISTER_CLASS(Skill_WPAttack, SkillActivatedWeapon)
REGISTER_CLASS(Skill_WPAttack_BasicAttack, Skill_WPAttack)
REGISTER_CLASS(Skill_WPAttack_RadialCrit, Skill_WPAttack_BasicAttack)

// --- In the pool -----------------------------------------------------------------------------------------------------

unsigned Skill_WPAttack::GetChanceWeight(bool evenIfDisabled) const {
    // A weight of 0 keeps a disabled strike out of the draw. With evenIfDisabled, the caller gets
    // the weight it would have.
    if (!evenIfDisabled && !IsSkillEnabled()) return 0;
    // Cut off at 0 before the cast, as a weight of -3 would otherwise become 4294967293 and win
    // nearly every draw.
    return static_cast<unsigned>(std::max(GetSkillProfile().GetChanceWeight(GetCurrentLevel()), 0));
}

// The pool skill has already started, so the strike ignores mana and cooldown.
bool Skill_WPAttack::SetAvailability(Character& character, bool, bool) {
    return SkillActivatedWeapon::SetAvailability(character, /*ignoreMana=*/true, /*ignoreCooldown=*/true);
}

// --- Borrowing from the parent ---------------------------------------------------------------------------------------

void Skill_WPAttack::SetParentSkillId(unsigned skillId) {
    // The id is always stored, but a change is noted just when it differs from the old one.
    if (std::exchange(m_parentSkillId, skillId) != skillId) NoteChange();
}

// Gives null once the parent no longer exists, so each caller has to test the result.
Skill* Skill_WPAttack::GetParentSkill() const { return ObjectManager::GetObject<Skill>(m_parentSkillId); }

Skill* Skill_WPAttack::GetLender(bool forDisplay) const {
    // For display, the parent is a separate mock one, so that showing numbers doesn't touch the
    // parent used in combat.
    Skill* parent = forDisplay ? ObjectManager::GetObject<Skill>(m_mockParentSkillId) : GetParentSkill();
    return parent && parent->ShouldWpUseParentResources() ? parent : nullptr;
}

// The strike's total and its parent's both include the character's attributes, so those are subtracted once.
float Skill_WPAttack::GetTotalSkillAttribute(SkillAttributeType type, bool withChance) const {
    const float own = SkillActivatedWeapon::GetTotalSkillAttribute(type, true);
    const Skill* lender = GetLender();
    if (!lender) return own;
    // If the character has 10, the strike adds 5 and the parent adds 20, the totals are 15 and 30.
    // The result is 15 + 30 - 10 = 35, with the character's 10 counted once.
    return own + lender->GetTotalSkillAttribute(type, withChance) -
           GetManager().GetTotalSkillAttribute(type, withChance);
}

void Skill_WPAttack::GetSkillModifierData(SkillProfile_Modifiers& numbers, bool onlyIfEnabled) const {
    SkillActivatedWeapon::GetSkillModifierData(numbers, onlyIfEnabled);
    if (const Skill* lender = GetLender()) lender->GetSkillModifierData(numbers, true);
}

void Skill_WPAttack::GetSkillProjectileModifierData(SkillProfile_ProjectileModifiers& numbers,
                                                    bool onlyIfEnabled) const {
    SkillActivatedWeapon::GetSkillProjectileModifierData(numbers, onlyIfEnabled);
    if (const Skill* lender = GetLender()) lender->GetSkillProjectileModifierData(numbers, true);
}

void Skill_WPAttack::AddProjectileModifier(ProjectileBase* projectile) const {
    SkillActivatedWeapon::AddProjectileModifier(projectile);
    if (const Skill* lender = GetLender()) lender->AddProjectileModifier(projectile);
}

void Skill_WPAttack::AddProjectileEffects(ProjectileBase* projectile) const {
    // Asks the parent itself and not the lender, so the pool's effects show on the shot even if it
    // lends no resources.
    if (const Skill* parent = GetParentSkill()) parent->AddProjectileEffects(projectile);
    SkillActivatedWeapon::AddProjectileEffects(projectile);
}

void Skill_WPAttack::PlaySwipeSound(const WorldVec3& place) const {
    SkillActivatedWeapon::PlaySwipeSound(place);
    if (const Skill* lender = GetLender()) lender->PlaySwipeSound(place);
}

void Skill_WPAttack::PlayHitSound(const WorldVec3& place) const {
    SkillActivatedWeapon::PlayHitSound(place);
    if (const Skill* lender = GetLender()) lender->PlayHitSound(place);
}

void Skill_WPAttack::CreateTargetFx(const WorldCoords& place, bool fast) {
    SkillActivatedWeapon::CreateTargetFx(place, fast);
    if (Skill* lender = GetLender()) lender->CreateTargetFx(place, fast);
}

void Skill_WPAttack::CollectLocalOffensiveDamageAttributes(CombatAttributeAccumulator& sum, unsigned level) const {
    SkillActivatedWeapon::CollectLocalOffensiveDamageAttributes(sum, level);
    // The parent's part is taken at the parent's own level, since the level passed in is that of
    // the strike.
    if (const Skill* lender = GetLender(sum.IsUsedForDisplay()))
        lender->CollectLocalOffensiveDamageAttributes(sum, lender->GetCurrentLevel());
}

void Skill_WPAttack::CollectLocalOffensiveModifierAttributes(CombatAttributeAccumulator& sum, unsigned level) const {
    SkillActivatedWeapon::CollectLocalOffensiveModifierAttributes(sum, level);
    if (const Skill* lender = GetLender(sum.IsUsedForDisplay()))
        lender->CollectLocalOffensiveModifierAttributes(sum, lender->GetCurrentLevel());
}

// The parent's weapon damage percentage is a factor on the strike's. A factor of 0 applies only if the parent returns
// true.
bool Skill_WPAttack::CollectLocalWeaponDamage(float& percent, bool forDisplay) const {
    SkillActivatedWeapon::CollectLocalWeaponDamage(percent, forDisplay);
    const Skill* lender = GetLender(forDisplay);
    float factor = 0;
    // With 150 percent on the strike and 80 on the parent, the result is 150 * 0.8 = 120. If the
    // parent has no percentage, it returns false and leaves the factor at 0, and the strike keeps
    // its 150.
    if (lender && (lender->CollectLocalWeaponDamage(factor, forDisplay) || factor > 0)) percent *= factor * 0.01f;
    return false;
}

void Skill_WPAttack::CollectLocalConversionAttributes(ConversionAttributeAccumulator& sum, bool forDisplay) const {
    SkillActivatedWeapon::CollectLocalConversionAttributes(sum, forDisplay);
    if (const Skill* lender = GetLender(forDisplay)) lender->CollectLocalConversionAttributes(sum, forDisplay);
}

// The pool's bonus is left out if it already counts for all of the character's attacks, as with a charged pool.
void Skill_WPAttack::CollectLocalRacialBonusDamage(const std::vector<std::string>& races,
                                                   RacialBonus_Damage& sum) const {
    SkillActivatedWeapon::CollectLocalRacialBonusDamage(races, sum);
    const Skill* lender = GetLender();
    if (!lender) return;
    // A separate sum serves as a probe, so that the passive bonus is not added to the caller's. If
    // the probe finds 10 percent, for example, the local bonus is skipped, or it would count
    // twice.
    RacialBonus_Damage ofAllAttacks;
    lender->CollectPassiveRacialBonusDamage(races, ofAllAttacks);
    if (ofAllAttacks.percent == 0 && ofAllAttacks.absolute == 0) lender->CollectLocalRacialBonusDamage(races, sum);
}

void Skill_WPAttack::ClearHitIteration() {
    // The count lives in the parent, so the strikes drawn from one pool share it. Without a
    // parent, clearing and raising do nothing and the count reads 0.
    if (Skill* parent = GetParentSkill()) parent->ClearHitIteration();
}

void Skill_WPAttack::IncHitIteration() {
    if (Skill* parent = GetParentSkill()) parent->IncHitIteration();
}

int Skill_WPAttack::GetHitIteration() const {
    const Skill* parent = GetParentSkill();
    return parent ? parent->GetHitIteration() : 0;
}

int Skill_WPAttack::TakeHitIteration() const {
    const Skill* parent = GetParentSkill();
    return parent ? parent->TakeHitIteration() : 0;
}

// The shot notes its pool, because another pool may draw the strike before the shot hits.
void Skill_WPAttack::Prepare(ProjectileBase& projectile, ProjectileInfo& info, Character& owner, unsigned seed) const {
    if (const Skill* parent = GetParentSkill()) info.poolReference = parent->GetReferenceNumber();
    SkillActivatedWeapon::Prepare(projectile, info, owner, seed);
}

void Skill_WPAttack::TargetInformation(const ProjectileInfo& projectile, const WorldCoords& hit,
                                       const std::vector<unsigned>& targets) {
    // Has to be a named object: it must last until the call below is done, and a temporary would
    // be gone at the end of this line.
    const ParentOfHit parent(*this, projectile.poolReference);
    SkillActivatedWeapon::TargetInformation(projectile, hit, targets);
}

Skill_WPAttack::ParentOfHit::ParentOfHit(Skill_WPAttack& strike, unsigned poolReference)
    : m_strike(strike), m_present(strike.m_parentSkillId) {
    const Character* owner = strike.GetManager().GetParent();
    // A hit that names no pool, or a strike without an owner, keeps the present parent.
    if (!owner || poolReference == kNoSkillReference) return;
    const unsigned poolId = owner->GetSkillManager().GetSkillIdFromReference(poolReference);
    // Switches just when the reference still leads to a weapon pool. If the pool is gone, the hit
    // is worked out with the present parent.
    if (ObjectManager::GetObject<SkillActivatedWeaponPool>(poolId)) strike.SetParentSkillId(poolId);
}

// --- The strike ------------------------------------------------------------------------------------------------------

void Skill_WPAttack_BasicAttack::ActivateNow(Character& attacker, const Name& event, unsigned targetId,
                                             const WorldVec3& target) {
    StrikeWithWeapons(attacker, event, targetId, target);
}

SkillActivatedWeaponPool* Skill_WPAttack_BasicAttack::GetPool() const {
    return ObjectManager::GetObject<SkillActivatedWeaponPool>(GetParentSkillId());
}

void Skill_WPAttack_BasicAttack::AnnounceHits(SkillServicesBase& services, Character& attacker,
                                              const std::vector<unsigned>& targets, const AttackInfo& info) {
    // The pool is told first, so it can act before the hits go out.
    if (SkillActivatedWeaponPool* pool = GetPool()) pool->WPPreAttackCallback(attacker, targets, info);
    Skill_WPAttack::AnnounceHits(services, attacker, targets, info);
}

void Skill_WPAttack_BasicAttack::TargetResult(Character& attacker, const std::vector<unsigned>& targets,
                                              const AttackInfo& info) {
    // Comes before everything else here, because the damage, the lender and the pool below are all
    // found through the parent's id.
    const ParentOfHit parent(*this, TakePoolOfHit());
    info.melee ? ApplyMeleeDamage(attacker, targets, info) : ApplyRangedDamage(attacker, targets, info);
    // The strike's secondary skills go first, then the parent's if it lends. The cast gives both
    // entries the same type, which the braced list needs.
    for (Skill* skill : {static_cast<Skill*>(this), GetLender()})
        if (skill) skill->ActivateSecondarySkills(attacker, Name::noName, 0, targets, info.origin);
    // Asks GetPool and not GetLender, so the pool is told of the result even if it lends nothing.
    if (SkillActivatedWeaponPool* pool = GetPool()) pool->WPPostAttackCallback(attacker, targets, info);
}

void Skill_WPAttack_RadialCrit::OnHitTarget(Character& attacker, Entity& target, const ParametersCombat& attack,
                                            const AttackInfo& info) {
    // A modifier of exactly 1 leaves the hit on its target alone, while 1.5 also strikes around
    // it.
    if (attack.damageModifier > 1) StrikeAround(attacker, target, info);
}

}  // namespace GAME
