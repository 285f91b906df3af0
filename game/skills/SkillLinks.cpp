/*
 * Follows a skill's links to its modifiers, base skills and secondary skills, which are held as
 * object ids and looked up when needed. Modifiers add their numbers to accumulators that the
 * caller passes in, so one call gathers a skill and what is attached to it. Secondary skills are
 * started and stopped along with the skill. The pet bonus is installed on the parent character at
 * a recorded level, and exactly that level has to be uninstalled before another goes on.
 */
#include <algorithm>

#include "engine/data/LocalizationManager.h"
#include "game/character/Character.h"
#include "game/player/PetBonus.h"
#include "game/skills/LinkedSkills.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/buffs/Skill_Mastery.h"
#include "game/skills/buffs/Skill_Modifier.h"
#include "game/skills/manager/SkillManager.h"
#include "game/skills/projectiles/ProjectileBase.h"
#include "game/skills/secondaries/SkillSecondary.h"
#include "game/skills/summoning/Skill_SpawnPet.h"

namespace GAME {

// --- Links -----------------------------------------------------------------------------------------------------------

void Skill::AddLink(std::vector<unsigned>& links, unsigned skillId) {
    // An id of 0 stands for no skill. Duplicates are not looked for, so callers must add each id
    // once, or a linked skill would be visited twice and add its numbers twice.
    if (skillId == 0) return;
    links.push_back(skillId);
    NoteChange();
}

void Skill::AddMastery(unsigned skillId) {
    // An id of 0 leaves the mastery that is already set in place.
    if (skillId != 0) m_masteryId = skillId;
}

bool Skill::IsSkillTheMasterySkill() const { return DynamicCast<Skill_Mastery>(this) != nullptr; }

bool Skill::IsSkillModifier() const { return DynamicCast<Skill_Modifier>(this) != nullptr; }

bool Skill::IsBaseSkillEnabled() const {
    // A skill without base skills counts as having an enabled one. Otherwise a single base skill
    // with a level is enough, whatever the state of the others.
    bool isEnabled = m_baseSkills.empty();
    ForEachSkill<Skill>(m_baseSkills, [&](Skill& skill) { isEnabled |= skill.GetCurrentLevel() != 0; });
    return isEnabled;
}

void Skill::GetModifierInfo(unsigned index, std::string& recordName, unsigned& level) const {
    // An index past the end, or an id that gives no modifier, leaves both outputs as they were, so
    // callers should set them beforehand.
    if (index >= m_modifiers.size()) return;
    if (const auto* modifier = ObjectManager::GetObject<Skill_Modifier>(m_modifiers[index])) {
        recordName = modifier->GetObjectName();
        level = modifier->GetCurrentLevel();
    }
}

std::wstring Skill::GetBaseNamesText() const {
    std::wstring names;
    ForEachSkill<Skill>(m_baseSkills, [&](Skill& skill) {
        // The names follow one another in link order with nothing put between them here; any
        // separator has to come from the format text.
        names += LocalizationManager::Instance().Localize("SkillBaseNamesFormat", skill.GetDisplayNameTag());
    });
    return names;
}

// Takes only the first base skill and returns its name tag, not the localized text that
// GetBaseNamesText builds.
std::string Skill::GetBaseNameText() const {
    const Skill* base = m_baseSkills.empty() ? nullptr : ObjectManager::GetObject<Skill>(m_baseSkills.front());
    return base ? base->GetDisplayNameTag() : std::string();
}

// --- What modifiers add ----------------------------------------------------------------------------------------------

// Calls the member function `collect` with `args` on each linked skill of class T.
template <class T, class Collector, class... Args>
static void CollectFrom(const std::vector<unsigned>& skills, Collector collect, Args&... args) {
    // The arguments are passed by reference, so all the skills add to the caller's one
    // accumulator. Passed by value, each would fill a copy that is then lost.
    ForEachSkill<T>(skills, [&](T& skill) { (skill.*collect)(args...); });
}

void Skill::AddModifierCharAttributes(CharAttributeAccumulator& sum, bool own, bool penalty) const {
    CollectFrom<Skill_Modifier>(m_modifiers, &Skill_Modifier::CollectModifierCharAttributes, sum, own, penalty);
}

void Skill::AddModifierSkillAttributes(SkillAttributeAccumulator& sum) const {
    CollectFrom<Skill_Modifier>(m_modifiers, &Skill_Modifier::CollectModifierSkillAttributes, sum);
}

void Skill::AddModifierOffensiveDamageAttributes(CombatAttributeAccumulator& sum, float scale) const {
    CollectFrom<Skill_Modifier>(m_modifiers, &Skill_Modifier::CollectModifierOffensiveDamageAttributes, sum, scale);
}

void Skill::AddModifierOffensiveModifierAttributes(CombatAttributeAccumulator& sum) const {
    CollectFrom<Skill_Modifier>(m_modifiers, &Skill_Modifier::CollectModifierOffensiveModifierAttributes, sum);
}

void Skill::AddModifierRacialBonusDamage(const std::vector<std::string>& races, RacialBonus_Damage& sum) const {
    CollectFrom<Skill_Modifier>(m_modifiers, &Skill_Modifier::CollectModifierRacialBonusDamage, races, sum);
}

void Skill::AddModifierRacialBonusDefense(const std::vector<std::string>& races, RacialBonus_Defense& sum) const {
    CollectFrom<Skill_Modifier>(m_modifiers, &Skill_Modifier::CollectModifierRacialBonusDefense, races, sum);
}

void Skill::AddModifierRetaliationAttributes(CombatAttributeAccumulator& sum) const {
    CollectFrom<Skill_Modifier>(m_modifiers, &Skill_Modifier::CollectModifierRetaliationAttributes, sum);
}

void Skill::AddModifierDefenseAttributes(CombatAttributeAccumulator& sum) const {
    CollectFrom<Skill_Modifier>(m_modifiers, &Skill_Modifier::CollectModifierDefenseAttributes, sum);
}

void Skill::AddModifierConversionAttributes(ConversionAttributeAccumulator& sum) const {
    CollectFrom<Skill_Modifier>(m_modifiers, &Skill_Modifier::CollectModifierConversionAttributes, sum);
}

void Skill::AddModifierFXChanges(std::vector<std::string>& changes) const {
    CollectFrom<Skill_Modifier>(m_modifiers, &Skill_Modifier::CollectModifierFXChanges, changes);
}

// Pet changes come from the secondary skills, unlike the other collectors here that go through the
// modifiers.
void Skill::AddModifierPetChanges(std::vector<std::string>& changes) const {
    CollectFrom<SkillSecondary_PetModifier>(m_secondarySkills, &SkillSecondary_PetModifier::CollectModifierPetChanges,
                                            changes);
}

// Goes from this skill to the base skills that spawn a pet, and lets the pet's own skill manager
// do the adding. Asking for the preloaded pet can create it; where there is none, nothing is
// added.
void Skill::AddPetPassiveOffensiveModifierAttributes(CombatAttributeAccumulator& sum) const {
    ForEachSkill<Skill_SpawnPet>(m_baseSkills, [&](Skill& skill) {
        if (const Character* pet = skill.GetPreloadedPet())
            pet->GetSkillManager().CollectAvailableOffensiveModifierAttributes(sum, GetObjectId());
    });
}

// --- Numbers per level -----------------------------------------------------------------------------------------------

void Skill::GetSkillModifierData(SkillProfile_Modifiers& numbers, int level, bool) const {
    // A skill without a level adds nothing, and its modifiers are not asked either.
    if (level < 1) return;
    numbers += GetSkillProfile().GetSkillModifierData(level);
    // The level is not passed on, because a modifier has a level of its own. Asking what the skill
    // would have at level 5 therefore still counts its modifiers as they are now.
    ForEachSkill<Skill_Modifier>(m_modifiers, [&](Skill& modifier) { modifier.GetSkillModifierData(numbers, true); });
}

void Skill::GetSkillModifierData(SkillProfile_Modifiers& numbers, bool onlyIfEnabled) const {
    GetSkillModifierData(numbers, static_cast<int>(GetCurrentLevel()), onlyIfEnabled);
}

void Skill::GetSkillProjectileModifierData(SkillProfile_ProjectileModifiers& numbers, int level, bool) const {
    if (level < 1) return;
    numbers += GetSkillProfile().GetSkillProjectileModifierData(level);
    ForEachSkill<Skill_Modifier>(m_modifiers,
                                 [&](Skill& modifier) { modifier.GetSkillProjectileModifierData(numbers, true); });
}

void Skill::GetSkillProjectileModifierData(SkillProfile_ProjectileModifiers& numbers, bool onlyIfEnabled) const {
    GetSkillProjectileModifierData(numbers, static_cast<int>(GetCurrentLevel()), onlyIfEnabled);
}

void Skill::AddProjectileModifier(ProjectileBase* projectile) const {
    // A projectile of a cast gets its numbers even if the skill is no longer enabled when this is
    // called.
    if (IsSkillEnabled() || projectile->IsFromCast()) AddOwnProjectileModifier(*projectile);
}

void Skill::AddOwnProjectileModifier(ProjectileBase& projectile) const {
    const SkillProfile_Modifiers numbers = GetModifierSum();
    // Two sums are kept apart. With a radius of 2 for the skill, 1 for an ordinary modifier and 4
    // for a Skill_ProjectileModifier, this one comes to 3 and the 4 goes into a separate entry
    // below. The second sum counts all of them and is used only for the piercing chance, which
    // belongs to the projectile as a whole.
    SkillProfile_ProjectileModifiers own = GetSkillProfile().GetSkillProjectileModifierData(GetCurrentLevel());
    ForEachSkill<Skill_Modifier>(m_modifiers, [&](const Skill_Modifier& modifier) {
        // Such a modifier is given its own entry at the end of this method, so adding it here
        // would count its explosion and fragments twice.
        const bool explodesByItself = DynamicCast<Skill_ProjectileModifier>(&modifier) != nullptr;
        if (!explodesByItself) modifier.GetSkillProjectileModifierData(own, /*onlyIfEnabled=*/true);
    });
    SkillProfile_ProjectileModifiers all;  // includes what a strike borrows from its pool
    GetSkillProjectileModifierData(all, /*onlyIfEnabled=*/false);
    projectile.AddProjectileModifier({.skillId = GetObjectId(),
                                      .explosionRadius = own.projectileExplosionRadius + numbers.explosionRadius,
                                      .fragmentsName = own.fragmentsName,
                                      .fragmentsMin = own.fragmentsLaunchNumberMin,
                                      .fragmentsMax = own.fragmentsLaunchNumberMax,
                                      .piercingChance = all.piercingChance + numbers.projectilePiercing});
    // A modifier that the cast has paid for counts for all its projectiles, even if the cast took the last mana.
    ForEachSkill<Skill_ProjectileModifier>(m_modifiers, [&](const Skill& modifier) {
        // The list holds what the latest payment covered, and a modifier that has lost its level
        // since then no longer counts as paid.
        const bool isPaid = projectile.IsFromCast() && modifier.GetCurrentLevel() != 0 &&
                            std::ranges::count(m_paidProjectileModifiers, modifier.GetObjectId()) != 0;
        if (isPaid || modifier.IsSkillEnabled()) modifier.AddOwnProjectileModifier(projectile);
    });
}

// --- Secondary skills ------------------------------------------------------------------------------------------------

void Skill::PrimaryActivateSecondarySkills(Character& caster, unsigned targetId, const std::vector<unsigned>& targets,
                                           const WorldVec3& point) {
    ForEachSkill<SkillSecondary>(
        m_secondarySkills, [&](SkillSecondary& skill) { skill.PrimaryActivateNow(caster, targetId, targets, point); });
}

void Skill::PrimaryStopSecondarySkills(Character& caster) {
    ForEachSkill<SkillSecondary>(m_secondarySkills, [&](SkillSecondary& skill) { skill.PrimaryStop(caster); });
}

// The event goes to all the secondary skills alike; nothing is picked out by event here.
void Skill::ActivateSecondarySkills(Character& caster, const Name& event, unsigned targetId,
                                    const std::vector<unsigned>& targets, const WorldVec3& point) {
    ForEachSkill<SkillSecondary>(
        m_secondarySkills, [&](SkillSecondary& skill) { skill.ActivateNow(caster, event, targetId, targets, point); });
}

// --- Pet bonus -------------------------------------------------------------------------------------------------------

// The level is recorded even on machines that don't control the character. From the first call on, the bonus follows
// each change of the skill's level and of its modifiers.
void Skill::InstallPetBonus() {
    // Stays set until RemovePetBonus, even if nothing can be installed now.
    m_givesPetBonus = true;
    Character* parent = GetManager().GetParent();
    const unsigned level = GetCurrentLevel();
    const bool isModifierOff = IsSkillModifier() && !IsSkillEnabled();  // without the weapon that it needs
    // Losing the level takes the bonus away. Being disabled does so only for a modifier; another
    // skill keeps what is installed.
    if (level == 0 || isModifierOff) UninstallOwnPetBonus();
    // Repeated calls at the same level do nothing, so the bonus can't pile up. On a step from 3 to
    // 4, the bonus is uninstalled at 3, installed at 4, and 4 is recorded.
    if (m_petBonus && parent && IsSkillEnabled() && level != m_petBonusLevel) {
        UninstallOwnPetBonus();
        m_petBonus->Install(*parent, level);
        m_petBonusLevel = level;
    }
    // Reached even when this skill has no bonus or no level, since each modifier decides about its
    // own.
    ForEachSkill<Skill_Modifier>(m_modifiers, [](Skill& modifier) { modifier.InstallPetBonus(); });
}

void Skill::RemovePetBonus() {
    m_givesPetBonus = false;
    UninstallOwnPetBonus();
    ForEachSkill<Skill_Modifier>(m_modifiers, [](Skill& modifier) { modifier.RemovePetBonus(); });
}

void Skill::UninstallOwnPetBonus() {
    Character* parent = GetManager().GetParent();
    // A recorded level other than 0 means that InstallPetBonus went through m_petBonus, so the
    // pointer is set. Uninstalling uses the recorded level, because the current one may have
    // changed since.
    if (m_petBonusLevel != 0 && parent) m_petBonus->Uninstall(*parent, m_petBonusLevel);
    m_petBonusLevel = 0;
}

}  // namespace GAME
