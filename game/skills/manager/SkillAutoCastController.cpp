/*
 * Decides when an auto-cast skill goes off. Each event passes through the same steps: check that
 * the target side can cast, tell the trigger what happened, tell the target who was involved, then
 * let AppraiseAndExecute test the trigger, roll the chance and cast. Update does this without an
 * event, for triggers that watch a state, and also lifts the limit of one cast per update. The
 * trigger and the target are created together from the record, and with either one missing no
 * event leads to a cast.
 */
#include "game/skills/manager/SkillAutoCastController.h"

#include <algorithm>

#include "engine/data/LoadTable.h"
#include "engine/data/Mistakes.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/items/Item.h"
#include "game/skills/attacks/Skill_WPAttack.h"
#include "game/skills/buffs/SkillBuff.h"
#include "game/skills/buffs/Skill_BuffRadius.h"
#include "game/skills/buffs/Skill_BuffSelf.h"
#include "game/skills/manager/SkillAutoCastTarget.h"
#include "game/skills/manager/SkillAutoCastTrigger.h"
#include "game/skills/secondaries/SkillSecondary.h"

namespace GAME {

SkillAutoCastController::SkillAutoCastController(Character& character, const std::string& record, unsigned ownerId,
                                                 unsigned skillId)
    : m_ownerId(ownerId),
      m_skillId(skillId),
      m_belongsToSkill(ownerId != 0 && !ObjectManager::GetObject<Item>(ownerId)) {
    // Without a skill both pointers stay null, so CanExecute is false and the events do nothing.
    if (skillId == 0) return;
    std::string conditionTag;
    float parameter = 0;
    // Must run before the trigger is created, because it may replace the parameter: a low-life
    // trigger with a `triggerParam` of 0 gets 25 here.
    GetParams(record, conditionTag, m_chanceToRun, parameter);
    const LoadTable& table = ObjectManager::GetLoadTable(record);
    const std::string trigger = table.GetString("triggerType"), target = table.GetString("targetType");
    m_trigger = SkillAutoCastTrigger::Create(trigger, {character, ownerId, parameter});
    m_target = SkillAutoCastTarget::Create(target, character, skillId, table.GetFloat("autoTargetRadius"));
    if (!m_trigger) ReportMistake(table.GetName(), "there is no \"triggerType\" \"" + trigger + "\"");
    if (!m_target) ReportMistake(table.GetName(), "there is no \"targetType\" \"" + target + "\"");
}

// Defined here because the header only declares the trigger and target types, and unique_ptr needs
// the complete types to delete them.
SkillAutoCastController::~SkillAutoCastController() = default;

void SkillAutoCastController::GetParams(const std::string& record, std::string& conditionTag, int& chance,
                                        float& parameter) {
    const LoadTable& table = ObjectManager::GetLoadTable(record);
    chance = table.GetInt("chanceToRun");
    parameter = table.GetFloat("triggerParam");
    conditionTag = SkillAutoCastTrigger::GetConditionTag(table.GetString("triggerType"), parameter);
}

// --- Events ----------------------------------------------------------------------------------------------------------

void SkillAutoCastController::Update() {
    if (m_target) m_target->AllowNext();
    // MustWait is false without a trigger, so the pointer is valid here.
    if (MustWait()) return m_trigger->HasDied();  // the trigger starts again, as after a death
    // Comes before the trigger's update, so that a trigger that fires once, such as OnEquip, stays
    // armed while the skill isn't ready.
    if (!CanExecute()) return;
    m_trigger->Update();
    AppraiseAndExecute();
}

void SkillAutoCastController::HasDied() {
    if (m_trigger) m_trigger->HasDied();
}

void SkillAutoCastController::HitByEnemy(unsigned attackerId, ParametersCombatStyle style, float factor, bool blocked) {
    if ((m_belongsToSkill && !IsOwnerActive()) || !CanExecute()) return;
    m_trigger->HitByEnemy(attackerId, style, factor, blocked);
    // The enemy is stored even if the trigger doesn't fire. A low-life trigger that fires in a
    // later Update can thus aim at the last attacker.
    m_target->SetEnemy(attackerId);
    m_target->SetAttachItem(m_trigger->GetRelatedId());
    AppraiseAndExecute();
}

void SkillAutoCastController::AttackingEnemy(unsigned actingSkillId, unsigned targetId, unsigned weapon1,
                                             unsigned weapon2, float factor) {
    if (!IsOwnersDoing(actingSkillId, true) || !CanExecute()) return;
    m_trigger->AttackingEnemy(targetId, weapon1, weapon2, factor);
    m_target->SetEnemy(targetId);
    AppraiseAndExecute();
}

void SkillAutoCastController::CastingBuff(unsigned targetId) {
    if (!CanExecute()) return;
    m_trigger->CastingBuff(targetId);
    m_target->SetAlly(targetId);
    AppraiseAndExecute();
}

void SkillAutoCastController::CastingDebuf(unsigned targetId) {
    if (!CanExecute()) return;
    m_trigger->CastingDebuf(targetId);
    m_target->SetEnemy(targetId);
    AppraiseAndExecute();
}

void SkillAutoCastController::EnemyDeath(unsigned actingSkillId, unsigned enemyId) {
    // Kills by a secondary skill don't count here unless the owner is active, whereas its attacks
    // do count in AttackingEnemy.
    if (!IsOwnersDoing(actingSkillId, false) || !CanExecute()) return;
    m_trigger->EnemyDeath(enemyId);
    // This enemy is normally dead already. The "Enemy" target then looks for another one near the
    // body.
    m_target->SetEnemy(enemyId);
    AppraiseAndExecute();
}

// --- Deciding to cast ------------------------------------------------------------------------------------------------

bool SkillAutoCastController::IsOwnerActive() const {
    const auto* owner = ObjectManager::GetObject<Skill>(m_ownerId);
    return owner && owner->GetActiveState().active;
}

// Whether the acting skill is the owner, or the owner's buff, pooled strike or secondary skill. Always true while the
// owner is active, and if the owner is an item.
bool SkillAutoCastController::IsOwnersDoing(unsigned actingSkillId, bool countsSecondarySkills) const {
    if (!m_belongsToSkill || actingSkillId == m_ownerId || IsOwnerActive()) return true;
    const auto* skill = ObjectManager::GetObject<Skill>(actingSkillId);
    // A buff or a pooled strike is judged by its parent alone; the base skills are looked at only
    // for secondary skills.
    if (const auto* buff = DynamicCast<SkillBuff>(skill)) return buff->GetParentSkillId() == m_ownerId;
    if (const auto* strike = DynamicCast<Skill_WPAttack>(skill)) return strike->GetParentSkillId() == m_ownerId;
    return countsSecondarySkills && DynamicCast<SkillSecondary>(skill) &&
           std::ranges::find(skill->GetBaseSkills(), m_ownerId) != skill->GetBaseSkills().end();
}

// An item's lasting buff waits while the wearer holds the wrong weapon, or while another item has the same aura on. It
// is cast again afterwards, because the wearer can't cast it himself.
bool SkillAutoCastController::MustWait() const {
    const auto* skill = m_belongsToSkill || !m_trigger ? nullptr : ObjectManager::GetObject<Skill>(m_skillId);
    const bool hasNoTimeLimit =
        skill && (skill->GetTrackableType() == TrackType::Toggled || DynamicCast<Skill_BuffSelfShield>(skill));
    if (hasNoTimeLimit && !skill->QualifyingWeapon()) return true;
    const auto* aura = DynamicCast<Skill_BuffRadiusToggled>(skill);
    return aura && aura->IsOnByAnotherItem();
}

bool SkillAutoCastController::CanExecute() const { return m_trigger && m_target && m_target->CanExecute(); }

void SkillAutoCastController::AppraiseAndExecute() {
    if (!m_trigger->IsTriggered()) return;
    // Reset before the roll, so a failed roll uses up the event. A low-life trigger sets itself
    // again at its next update and so gets another roll.
    m_trigger->Reset();
    // With a chance of 30, a roll of 30 still casts and 31 doesn't. A chance of 0 or less skips
    // the roll.
    if (m_chanceToRun > 0 && m_chanceToRun < gGameEngine->GetRandomGen().IGenerate(0, 100)) return;
    if (m_target->CanExecute()) m_target->Execute();
}

}  // namespace GAME
