/*
 * Carries out skills whose effect happens once: dispelling, giving a bonus and shortening
 * cooldowns. SingleTargetSkill brings the first two to their target, either directly or by a
 * projectile whose hits arrive in TargetInformation. TargetResult then applies the effect to the
 * ids it is given and hands the same ids to the secondary skills. The cooldown skill does its work
 * in ActivateNow instead, and afterwards only reports the caster as its target.
 */
#include "game/skills/buffs/Skill_InstantEffects.h"

#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "game/combat/CombatTypes.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionManager.h"
#include "game/foundation/LevelList.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/SkillTextWriter.h"
#include "game/skills/manager/SkillManagerBase.h"
#include "game/skills/manager/SkillServicesBase.h"
#include "game/skills/projectiles/ProjectileBase.h"

namespace GAME {

// The registered parents leave out SingleTargetSkill, the template that stands between
// Skill_DispelMagic and SkillActivatedSpell in C++.
REGISTER_CLASS(Skill_DispelMagic, SkillActivatedSpell)
REGISTER_CLASS(Skill_GiveBonus, SkillActivated)
REGISTER_CLASS(Skill_RefreshCooldown, SkillActivatedBuffSelf)

// --- One target ------------------------------------------------------------------------------------------------------

template <class Base>
void SingleTargetSkill<Base>::ActivateNow(Character& caster, const Name& event, unsigned targetId,
                                          const WorldVec3& target) {
    // The record decides the way: without a projectile name the target is dealt with at once. The
    // this-> is needed throughout the template, because members of a dependent base aren't found
    // by their bare names.
    if (this->GetProjectileName().empty()) return this->SendTargetInReach(caster, targetId);
    if (SkillServicesBase* services = this->GetManager().GetSkillServices()) {
        services->SendCreateProjectile(this, this->GetCoordsFromCallback(caster, event), targetId, target,
                                       gGameEngine->GetRandomGen().GenerateSeed(), 0, 0);
    }
}

// The template's bodies are in this source file, so a class elsewhere that derives from it with
// another Base would not link unless they move to the header or are instantiated here.
template <class Base>
void SingleTargetSkill<Base>::CreateProjectile(Character& owner, const WorldCoords& launch, unsigned targetId,
                                               const WorldVec3& aimPoint, unsigned weapon1, unsigned weapon2,
                                               unsigned projectileId, unsigned seed) {
    this->PlayHitSound(launch);
    this->CreateOwnProjectile(owner, launch, targetId, aimPoint, weapon1, weapon2, projectileId, seed);
}

template <class Base>
void SingleTargetSkill<Base>::TargetInformation(const ProjectileInfo& projectile, const WorldCoords&,
                                                const std::vector<unsigned>& targets) {
    // A projectile that hit nobody sends no result, so TargetResult and its secondary skills don't
    // run for it.
    if (targets.empty()) return;
    this->SendProjectileHits(projectile, targets,
                             {.origin = projectile.launchCoords,
                              .weapon1 = projectile.sourceId,
                              .weapon2 = projectile.alternateSourceId,
                              .seed = gGameEngine->GetRandomGen().GenerateSeed()});
}

template <class Base>
bool SingleTargetSkill<Base>::GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3& place,
                                             bool useOwnPosition, float radius) const {
    // A projectile needs no target to be launched, so targetId is left as it came.
    if (!this->GetProjectileName().empty()) return true;
    const auto* target = ObjectManager::GetObject<Character>(targetId);
    // A character who is in the world is accepted as he is, friend or enemy. Only without one is a
    // friend looked for, and as targetId is passed by reference, that search can replace it.
    return (target && target->IsInWorld()) || this->GetValidFriendTarget(user, targetId, place, useOwnPosition, radius);
}

// --- Dispel ----------------------------------------------------------------------------------------------------------

Skill_DispelMagic::Skill_DispelMagic() {
    m_classLabel = "^bDispel Magic";
    m_targetType = SkillTargetType::Anybody;
    m_isSecondary = true;
}

void Skill_DispelMagic::Load(const LoadTable& record) {
    SingleTargetSkill::Load(record);
    m_dispelsDamageOverTime = record.GetBool("dispelDamageOverTime");
}

void Skill_DispelMagic::TargetFriendInformation(const ProjectileInfo& projectile, const WorldCoords& hit,
                                                const std::vector<unsigned>& targets) {
    // Friends take the same path as other targets, since TargetResult itself tells friends from
    // enemies.
    TargetInformation(projectile, hit, targets);
}

void Skill_DispelMagic::TargetResult(Character& caster, const std::vector<unsigned>& targets, const AttackInfo& info) {
    if (targets.empty()) return;
    std::vector<unsigned> enemies;
    ForEachCharacter(targets, [&](Character& target) {
        // A friend leaves the lambda here, so he is never added to the enemies and never struck.
        if (gGameEngine->GetFactionManager()->IsFriend(&caster, &target)) return DispelFriend(target);
        target.DispelSkillBuffs();
        enemies.push_back(target.GetObjectId());
    });
    // Strikes only after the whole list has been dispelled, so enemies meet the blow without the
    // buffs that were taken off them.
    StrikeTargets(caster, enemies, {.style = ParametersCombatStyle::Direct, .origin = info.origin, .seed = info.seed});
    ForEachCharacter(enemies, [this](Character& enemy) {
        PlayHitSound(enemy.GetCoords());
        const std::string& aura = GetSkillProfile().GetSpellAuraName();
        // The aura's length depends on the skill's level and is cut to whole seconds for AddAura.
        const int seconds = ToInt(GetSkillProfile().GetSpellAuraDuration(GetCurrentLevel()));
        if (!aura.empty()) enemy.AddAura(aura, false, seconds);
    });
    // Gets all targets, friends included, not just the enemies struck above.
    ActivateSecondarySkills(caster, Name::noName, 0, targets, info.origin);
}

void Skill_DispelMagic::DispelFriend(Character& target) {
    target.DispelSkillDeBuffs();
    if (m_dispelsDamageOverTime) target.DispelDamageOverTime();
    CreateTargetFx(target.GetCoords(), false);
}

// --- Bonus -----------------------------------------------------------------------------------------------------------

Skill_GiveBonus::Skill_GiveBonus() {
    m_classLabel = "^bGive Instant Bonus";
    m_isSecondary = true;
}

void Skill_GiveBonus::TargetResult(Character& caster, const std::vector<unsigned>& targets, const AttackInfo& info) {
    if (targets.empty()) return;
    PlayHitSound(caster.GetCoords());
    ForEachCharacter(targets, [this](Character& target) {
        // The dead get neither effect nor bonus, but their ids still go to the secondary skills
        // below.
        if (!target.IsAlive()) return;
        CreateTargetFx(target.GetCoords(), false);
        GiveBonus(target);
    });
    ActivateSecondarySkills(caster, Name::noName, 0, targets, info.origin);
}

// --- Cooldowns -------------------------------------------------------------------------------------------------------

Skill_RefreshCooldown::Skill_RefreshCooldown() {
    m_classLabel = "^bRefresh Cooldown of Skills";
    m_isSecondary = true;
}

void Skill_RefreshCooldown::Load(const LoadTable& record) {
    SkillActivatedBuffSelf::Load(record);
    record.GetFloatArray("refreshTime", m_refreshTimes);
}

int Skill_RefreshCooldown::GetRefreshTime(unsigned level) const {
    // Negative times become 0, which ends cooldowns entirely: 2.5 s gives 2500 ms, while -3 s
    // gives 0.
    return std::max(SecondsToMs(GetAtLevel(m_refreshTimes, level, 0.0f)), 0);
}

void Skill_RefreshCooldown::ActivateNow(Character& caster, const Name&, unsigned, const WorldVec3&) {
    PlayHitSound(caster.GetCoords());
    CreateTargetFx(caster.GetCoords(), false);
    // Done before the services are asked for, so cooldowns are refreshed even when there are none
    // and no result is sent.
    GetManager().RefreshCooldown(GetRefreshTime(GetCurrentLevel()));
    if (SkillServicesBase* services = GetManager().GetSkillServices())
        services->SendTargetResult(this, {caster.GetObjectId()}, {.origin = caster.GetCoords()});
}

// 0 ms gets a text of its own, because it stands for a full refresh and "0 seconds" would read as
// no effect.
static void WriteRefreshTime(SkillTextWriter writer, int ms) {
    if (ms > 0)
        writer.Add("tagSkillRefreshTime", static_cast<float>(ms) * 0.001f);
    else
        writer.Add("SimpleStringFormat", "tagSkillRefreshTimeInfinate");
}

void Skill_RefreshCooldown::CreateUISpecializedText1(GameTextClass style, std::vector<GameTextLine>& lines) const {
    // An unlearned skill, at level 0, gets no line of its own, only those of the parent.
    if (const unsigned level = GetCurrentLevel())
        WriteRefreshTime({SkillTextWriter::Text::Present, style, lines}, GetRefreshTime(level));
    SkillActivatedBuffSelf::CreateUISpecializedText1(style, lines);
}

void Skill_RefreshCooldown::CreateUINextSpecializedText1(std::vector<GameTextLine>& lines, int level,
                                                         GameTextClass style) const {
    // A negative level, the default, means the current one.
    const unsigned present = level < 0 ? GetCurrentLevel() : static_cast<unsigned>(level);
    // Writes a line only if the next level exists and changes the time. With 5 s at levels 1 and 2
    // and 8 s at level 3, level 1 shows nothing and level 2 announces 8 s.
    if (GetMaxLevel() > present && GetRefreshTime(present + 1) != GetRefreshTime(present)) {
        WriteRefreshTime({SkillTextWriter::Text::Next, GetNextTextStyle(style), lines}, GetRefreshTime(present + 1));
    }
    SkillActivatedBuffSelf::CreateUINextSpecializedText1(lines, level, style);
}

}  // namespace GAME
