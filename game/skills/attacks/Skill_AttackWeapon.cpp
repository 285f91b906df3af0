/*
 * Carries out weapon strikes and their variants: charges, hidden runs, strikes around the target,
 * spread shots and a strike without weapons. An optional run comes first: WarmUpStart charges the
 * cost and sets the mark m_warmUpWasActive, WarmUpEnd stops the run, and ActivateNow reads the
 * mark to treat the strike as already paid. TargetResult then applies the damage and sets off the
 * secondary skills. The derived classes wrap these calls with side effects of their own, and the
 * order matters wherever the base call sets or clears a flag they read. As long as m_isWarmingUp
 * is set, the mark is set too.
 */
#include "game/skills/attacks/Skill_AttackWeapon.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/effects/LineEffect.h"
#include "engine/world/World.h"
#include "game/character/Character.h"
#include "game/core/GameEngine.h"
#include "game/skills/LinkedSkills.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/buffs/Skill_MeleeModifier.h"
#include "game/skills/manager/SkillManager.h"
#include "game/skills/manager/SkillServicesBase.h"

namespace GAME {

REGISTER_CLASS(Skill_AttackWeapon, SkillActivatedWeapon)
REGISTER_CLASS(Skill_AttackWeaponCharge, Skill_AttackWeapon)
REGISTER_CLASS(Skill_AttackWeaponBlink, Skill_AttackWeaponCharge)
REGISTER_CLASS(Skill_AttackWeaponRadius, Skill_AttackWeapon)
REGISTER_CLASS(Skill_AttackWeaponRangedSpread, Skill_AttackWeapon)
REGISTER_CLASS(Skill_AttackInherent, SkillActivatedWeapon)

// --- The strike ------------------------------------------------------------------------------------------------------

Skill_AttackWeapon::Skill_AttackWeapon() {
    m_classLabel = "^bWeapon Attack";
    m_isPrimary = m_isSecondary = true;
    m_usesDefaultWhenOutOfMana = m_usesDefaultWhenCoolingDown = true;
}

void Skill_AttackWeapon::ActivateNow(Character& attacker, const Name& event, unsigned targetId,
                                     const WorldVec3& target) {
    // The run has already been charged in WarmUpStart, so without this the same attack would cost
    // twice.
    if (m_warmUpWasActive) CountAsPaid();
    // TargetResult isn't told the animation event, so it is kept here for the secondary skills.
    m_lastCallbackName = event;
    StrikeWithWeapons(attacker, event, targetId, target);
}

void Skill_AttackWeapon::TargetResult(Character& attacker, const std::vector<unsigned>& targets,
                                      const AttackInfo& info) {
    info.melee ? ApplyMeleeDamage(attacker, targets, info) : ApplyRangedDamage(attacker, targets, info);
    ActivateSecondarySkills(attacker, m_lastCallbackName, 0, targets, info.origin);
    // A shot may belong to an earlier use, so only a melee hit clears the mark here. The end of the action clears it in
    // any case.
    if (info.melee && !m_isWarmingUp) m_warmUpWasActive = false;
}

void Skill_AttackWeapon::Cancel(Character& character) {
    SkillActivatedWeapon::Cancel(character);
    // The call is virtual, so a charge or a blink also undoes its own part of the run. The mark is
    // cleared afterwards, because WarmUpEnd leaves it set for the coming strike.
    if (m_isWarmingUp) WarmUpEnd(character);
    m_warmUpWasActive = false;
}

// Once the granting item is unequipped, the action can't find the skill to end the warm-up, so it ends here.
void Skill_AttackWeapon::UnInstall(Character* character) {
    if (character && m_warmUpWasActive) Cancel(*character);
    SkillActivatedWeapon::UnInstall(character);
}

// --- The warm-up -----------------------------------------------------------------------------------------------------

void Skill_AttackWeapon::SetWarmingUp(Character& character, bool on) {
    m_isWarmingUp = on;
    // The flag is set before NoteChange, because GetContributions answers from it.
    WarmUpEffect(character, on);
    NoteChange();
}

// Chasing a moving target issues one move order after another. Together they count as one run, which is paid for once.
bool Skill_AttackWeapon::WarmUpStart(Character& character) {
    if (!MayBegin() || !GetSkillProfile().AllowsWarmUp()) return false;
    // A run that ended in this same frame is continued. If WarmUpEnd came in frame 500, a start in
    // frame 500 plays no sound and costs nothing, while a start in frame 501 is a new run and is
    // charged again.
    const bool goesOn = m_isWarmingUp || m_warmUpEndFrame == gEngine->GetFrameNumber();
    if (!goesOn) {
        PlayWarmUpSound(character.GetCoords());
        CreateWarmUpFx(character.GetCoords());
        Charge();
    }
    SetWarmingUp(character, true);
    m_warmUpWasActive = true;
    return true;
}

void Skill_AttackWeapon::WarmUpEnd(Character& character) {
    // A repeated call must not move m_warmUpEndFrame forward, or a later start in that frame would
    // pass for the same run and go unpaid.
    if (!m_isWarmingUp) return;
    SetWarmingUp(character, false);
    m_warmUpEndFrame = gEngine->GetFrameNumber();
}

SkillContribution Skill_AttackWeapon::GetContributions() const {
    using enum SkillContribution;
    // The skill contributes to its user just for the length of the run. By the time of the strike,
    // after WarmUpEnd, this is None again.
    return m_isWarmingUp ? Statistics | Penalties | Defense : None;
}

// --- Charge ----------------------------------------------------------------------------------------------------------

Skill_AttackWeaponCharge::Skill_AttackWeaponCharge() {
    m_classLabel = "^bMelee Weapon Attack with Charge";
    // The base constructor has switched this on. The fallback during cooldown stays on.
    m_usesDefaultWhenOutOfMana = false;
}

bool Skill_AttackWeaponCharge::WarmUpStart(Character& character) {
    character.SetPathingPushThru(true);
    return Skill_AttackWeapon::WarmUpStart(character);
}

void Skill_AttackWeaponCharge::WarmUpEnd(Character& character) {
    character.SetPathingPushThru(false);
    Skill_AttackWeapon::WarmUpEnd(character);
}

void Skill_AttackWeaponCharge::Cancel(Character& character) {
    character.SetPathingPushThru(false);
    Skill_AttackWeapon::Cancel(character);
}

void Skill_AttackWeaponCharge::ActivateNow(Character& attacker, const Name& event, unsigned targetId,
                                           const WorldVec3& target) {
    Skill_AttackWeapon::ActivateNow(attacker, event, targetId, target);
    // The modifiers join a strike that follows a run. One made without a run is a plain weapon
    // strike.
    if (!GetWarmUpWasActive()) return;
    ForEachSkill<Skill_MeleeModifier>(GetModifiers(), [&](Skill_MeleeModifier& modifier) {
        modifier.ActivateModifierAttack(attacker, targetId, target);
    });
}

// --- Blink -----------------------------------------------------------------------------------------------------------

bool Skill_AttackWeaponBlink::WarmUpStart(Character& character) {
    const bool hasStarted = Skill_AttackWeaponCharge::WarmUpStart(character);
    // The base call sets the flag, so it has to come first. The flag is tested and not hasStarted,
    // so a refused start hides nobody unless a run is already going on.
    if (IsWarmingUp()) character.SetVisibility(false);
    return hasStarted;
}

void Skill_AttackWeaponBlink::WarmUpEnd(Character& character) {
    Skill_AttackWeaponCharge::WarmUpEnd(character);
    character.SetVisibility(true);
}

void Skill_AttackWeaponBlink::Cancel(Character& character) {
    // The mark is tested before the base call, which clears it. It is still set after the run has
    // ended, so cancelling between run and strike also shows the character.
    if (GetWarmUpWasActive()) character.SetVisibility(true);
    Skill_AttackWeaponCharge::Cancel(character);
}

// Looks through the character's own skills and those granted by items, since the manager keeps
// them in two lists. A blink counts as hiding while its run lasts, not while its mark waits for
// the strike.
bool Skill_AttackWeaponBlink::Hides(const Character& character) {
    const auto isRunning = [](const Skill* skill) {
        const auto* blink = DynamicCast<Skill_AttackWeaponBlink>(skill);
        return blink && blink->IsWarmingUp();
    };
    const SkillManager& skills = character.GetSkillManager();
    return std::ranges::any_of(skills.GetSkillList(), isRunning) ||
           std::ranges::any_of(skills.GetItemSkillList(), isRunning);
}

// --- Radius ----------------------------------------------------------------------------------------------------------

static void StrikeWithLightning(const std::string& record, const WorldVec3& place) {
    // A skill without a lightning record takes the null path and shows no effect.
    auto* lightning = record.empty() ? nullptr : ObjectManager::CreateObjectFromFile<Lightning2>(record);
    if (!lightning) return;
    lightning->SetEnd(place);
    lightning->SetFromSky(true);
    gEngine->GetWorld()->AddEntity(lightning, place, true);
}

void Skill_AttackWeaponRadius::OnHitTarget(Character& attacker, Entity& target, const ParametersCombat&,
                                           const AttackInfo& info) {
    // Copied before the strike, so that the lightning comes down where the target stood when it
    // was hit, whatever StrikeAround does to it. No lightning appears if StrikeAround returns
    // false.
    const WorldVec3 place = target.GetCoords();
    if (StrikeAround(attacker, target, info)) StrikeWithLightning(GetSkillProfile().GetLightningName(), place);
}

// --- Ranged spread ---------------------------------------------------------------------------------------------------

void Skill_AttackWeaponRangedSpread::Load(const LoadTable& record) {
    Skill_AttackWeapon::Load(record);
    m_driftMin = record.GetFloat("driftMin", 0.5f);
    m_driftMax = record.GetFloat("driftMax", 2);
}

// Moves an aim point that is too close to the attacker out in front of it.
static void KeepAway(WorldVec3& point, const WorldCoords& attacker, const WorldCoords& launch) {
    // The limit grows with the distance from the attacker to the launch point. If that is 1.5
    // metres, the limit is 3: a point 2 metres away is moved to 3 metres ahead and 1 metre up, and
    // a point 3 metres away stays.
    const float nearest = 2 * World::GetDistance(attacker, launch);
    if (World::GetDistance(point, attacker) >= nearest) return;
    point = attacker;
    point.TranslateInRegion(attacker.GetForward() * nearest + Vec3{0, 1, 0});
}

// Even shots drift to the right and odd ones to the left, and both drift onwards. With sideways
// 1.5 and onwards 1, shot 1 moves 1.5 metres left and 1 forward. The height of both axes is
// dropped to keep the step level. FollowGround then fits it to the terrain, and the point sinks by
// up to half a metre.
void Skill_AttackWeaponRangedSpread::Drift(WorldVec3& point, const WorldCoords& attacker, int shot) const {
    RandomUniformLocked& random = gGameEngine->GetRandomGen();
    const float sideways = random.FGenerate(m_driftMin, m_driftMax);
    const float onwards = random.FGenerate(m_driftMin, m_driftMax);
    const Vec3& right = attacker.GetRight();
    const Vec3& forward = attacker.GetForward();
    const Vec3 step =
        Vec3{right.x, 0, right.z} * (shot % 2 == 0 ? sideways : -sideways) + Vec3{forward.x, 0, forward.z} * onwards;
    point.TranslateInRegion(FollowGround(point, step) + Vec3{0, random.FGenerate(-0.5f, 0), 0});
}

bool Skill_AttackWeaponRangedSpread::ExecuteRangedAttack(Character& character, const WorldCoords& launch,
                                                         unsigned targetId, const WorldVec3& target, unsigned weapon1,
                                                         unsigned weapon2) {
    SkillServicesBase* services = GetManager().GetSkillServices();
    const int count = GetSkillProfile().GetNumberOfProjectiles(GetCurrentLevel());
    if (!services || count < 1) return false;

    const Entity* entity = ResolveValidateTarget(targetId);
    const WorldVec3 aim = entity ? WorldVec3(entity->GetCoords()) : target;
    const WorldCoords& attacker = character.GetCoords();
    for (int i = 0; i < count; ++i) {
        // Each shot starts again from the same aim, so the drifts don't add up from shot to shot.
        WorldVec3 point = aim;
        // The first shot at a real target keeps its exact aim even at close range. With three
        // projectiles, shot 0 goes at the target, shot 1 to the left and shot 2 to the right.
        if (!entity || i > 0) KeepAway(point, attacker, launch);
        if (i > 0) Drift(point, attacker, i);
        // The first shot alone carries the target's id. The others fly at a place, and each shot
        // gets a seed of its own.
        services->SendCreateProjectile(this, launch, i == 0 ? targetId : 0, point,
                                       gGameEngine->GetRandomGen().GenerateSeed(), weapon1, weapon2);
    }
    return true;
}

// --- Without weapons -------------------------------------------------------------------------------------------------

Skill_AttackInherent::Skill_AttackInherent() {
    m_classLabel = "^bMelee Attack non weapon";
    m_isPrimary = m_isSecondary = true;
}

void Skill_AttackInherent::ActivateNow(Character& attacker, const Name&, unsigned targetId, const WorldVec3& target) {
    // The zeros stand in the place of the two weapon ids, as no weapon takes part.
    ExecuteMeleeAttack(attacker, targetId, target, 0, 0);
}

void Skill_AttackInherent::TargetResult(Character& attacker, const std::vector<unsigned>& targets,
                                        const AttackInfo& info) {
    ApplyMeleeDamageInherent(attacker, targets, info.origin, info.seed);
    ActivateSecondarySkills(attacker, Name::noName, 0, targets, info.origin);
}

}  // namespace GAME
