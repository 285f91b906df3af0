/*
 * Relays a primary skill's calls down a tree of secondaries. Activation and stopping go straight
 * on, while the bonus and the pet modifier first work on the characters they are handed and then
 * activate the secondaries below them with the same list. The modifier looks pets up by object id,
 * so it can raise only those that already exist on this machine. Its numbers come from the pet's
 * skill or buff, its pet changes from its own record.
 */
#include "game/skills/secondaries/SkillSecondary.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/data/Mistakes.h"
#include "game/character/Character.h"
#include "game/player/PlayStats.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

REGISTER_CLASS(SkillSecondary, Skill)
REGISTER_CLASS(SkillSecondary_Bonus, SkillSecondary)
REGISTER_CLASS(SkillSecondary_PetModifier, SkillSecondary)

SkillSecondary::SkillSecondary() {
    m_classLabel = "^bSecondary Skill";
    m_acceptsDisruption = true;
}

// Checks neither level nor services here, so that the secondaries below are called even when this
// skill can't act itself.
void SkillSecondary::PrimaryActivateNow(Character& caster, unsigned targetId, const std::vector<unsigned>& targets,
                                        const WorldVec3& point) {
    PrimaryActivateSecondarySkills(caster, targetId, targets, point);
}

void SkillSecondary::PrimaryStop(Character& caster) { PrimaryStopSecondarySkills(caster); }

SkillServicesBase* SkillSecondary::GetServicesToAct() const {
    return IsSkillEnabled() ? GetManager().GetSkillServices() : nullptr;
}

void SkillSecondary::GiveBonus(Character& target) const { Skill::GiveBonus(target, PlayStatsLifeType::Unknown); }

// --- Bonus -----------------------------------------------------------------------------------------------------------

void SkillSecondary_Bonus::ActivateNow(Character& caster, const Name& event, unsigned,
                                       const std::vector<unsigned>& targets, const WorldVec3& point) {
    ForEachCharacter(targets, [this](Character& target) { GiveBonus(target); });
    ActivateSecondarySkills(caster, event, 0, targets, point);
}

// --- Pets ------------------------------------------------------------------------------------------------------------

// The modifier takes its numbers and texts from the pet's skill that it raises, or from the buff which that skill
// gives.
void SkillSecondary_PetModifier::Load(const LoadTable& record) {
    m_petSkillName = record.GetString("petSkillName");
    const std::string buffName = ObjectManager::GetLoadTable(m_petSkillName).GetString("buffSkillName");
    const std::string& resourceName = buffName.empty() ? m_petSkillName : buffName;
    const LoadTable& resources = ObjectManager::GetLoadTable(resourceName);
    m_resourceName = Name::Create(resourceName);
    LoadResources(resources);
    LoadOriginalSkillResource(resources);
    record.GetStringArray("petChanges", m_petChanges);
}

void SkillSecondary_PetModifier::ActivateNow(Character& caster, const Name& event, unsigned targetId,
                                             const std::vector<unsigned>& pets, const WorldVec3& point) {
    for (const unsigned id : pets) {
        const auto* pet = ObjectManager::GetObject<Character>(id);
        // A pet that doesn't exist on this machine is skipped silently; only an existing pet
        // without the named skill is reported.
        if (GetSkillLevel() <= 0 || !pet) continue;
        const unsigned skillId = pet->GetSkillManager().FindSkillId(m_petSkillName.c_str());
        if (auto* skill = ObjectManager::GetObject<Skill>(skillId))
            Raise(*skill);
        else if (!m_petSkillName.empty())
            ReportMistake(pet->GetObjectName(),
                          "it hasn't got \"" + m_petSkillName + "\", which \"" + GetObjectName() + "\" would raise");
    }
    ActivateSecondarySkills(caster, event, targetId, pets, point);
}

void SkillSecondary_PetModifier::Raise(Skill& petSkill) const {
    // Splits the level into the learned part and what is added to it: learned 3 and current 5 give
    // 3 and 2. A current level below the learned one gives 0, where a plain unsigned subtraction
    // would wrap round to a huge number.
    const unsigned learned = GetSkillLevel(), augmented = std::max(GetCurrentLevel(), learned) - learned;
    // This must come first, because the network branch reads the level back and adds to it: with 3
    // and 2, a pet's skill at 1 goes to 4 and then to 6, if nothing caps it.
    petSkill.IncrementSkillLevel(learned);
    if (!gEngine->IsNetworkServer() && !gEngine->IsNetworkClient())
        return petSkill.IncrementAugmentedSkillLevel(augmented);
    // The other machines are sent only the learned level of a pet's skill, so that is the one to raise.
    petSkill.SetSkillLevel(petSkill.GetSkillLevel() + augmented);
    petSkill.SendStateUpdate();
}

// The innermost one that has changes wins.
void SkillSecondary_PetModifier::CollectModifierPetChanges(std::vector<std::string>& changes) const {
    // Entries already in the list when it arrives also keep this skill's own changes out, so a
    // caller who wants those passes an empty list.
    if (!IsSkillEnabled()) return;
    AddModifierPetChanges(changes);
    if (changes.empty()) changes = m_petChanges;
}

}  // namespace GAME
