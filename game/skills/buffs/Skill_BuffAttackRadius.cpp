/*
 * Strikes enemies around a caster, or around a chosen point, in pulses for as long as an aura is
 * on. Update charges the caster, asks m_pulse whether a pulse is due and sends out targets or
 * projectiles; TargetResult later turns a list of targets into strikes. The timed auras add an end
 * to this, and IntervalAttackAura replaces the fixed pulse with one from the skill's numbers and
 * leaves its content to SendPulse. Lightning puts a delay between TargetResult and the strike by
 * queueing it in m_strikes, while the drop variant launches projectiles whose hits are reported
 * through TargetInformation.
 */
#include "game/skills/buffs/Skill_BuffAttackRadius.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/effects/LineEffect.h"
#include "engine/world/World.h"
#include "game/combat/CombatTypes.h"
#include "game/core/GameEngine.h"
#include "game/foundation/Chance.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/SkillTextWriter.h"
#include "game/skills/manager/SkillManagerBase.h"
#include "game/skills/manager/SkillServicesBase.h"
#include "game/skills/projectiles/ProjectileBase.h"

namespace GAME {

REGISTER_CLASS(Skill_BuffAttackRadiusToggled, SkillActivatedBuffSelf)
REGISTER_CLASS(Skill_BuffAttackRadiusDuration, Skill_BuffAttackRadiusToggled)
REGISTER_CLASS(Skill_BuffAttackRadiusLightning, Skill_BuffAttackRadiusDuration)
REGISTER_CLASS(Skill_BuffAttackRadiusDrop, Skill_BuffAttackRadiusDuration)

// --- Until it is switched off ----------------------------------------------------------------------------------------

void Skill_BuffAttackRadiusToggled::ActivateNow(Character& caster, const Name& event, unsigned targetId,
                                                const WorldVec3& target) {
    // Kept because later pulses come from Update, which knows no event. SendStrikes needs it to
    // look up the weapons afresh at each pulse.
    m_weaponEvent = event;
    SwitchedBuffSelf::ActivateNow(caster, event, targetId, target);
}

void Skill_BuffAttackRadiusToggled::Update(Character& caster, int elapsedMs) {
    Skill::Update(caster, elapsedMs);
    // Paying comes before the test below, so an aura that is switched off during payment sends no
    // strikes in the same update. The pulse advances only while the aura is on.
    PayWhileActive(caster, elapsedMs);
    if (IsOnHere() && m_pulse.IsDue(elapsedMs, kPulseInterval)) SendStrikes(caster, FindEnemies(caster));
}

std::vector<unsigned> Skill_BuffAttackRadiusToggled::FindEnemies(const Character& caster) const {
    return FindAround(caster, GetModifierSum().targetRadius, false);
}

// Strikes with the weapons that the caster holds now, which may have changed since he switched the aura on.
void Skill_BuffAttackRadiusToggled::SendStrikes(const Character& caster, const std::vector<unsigned>& targets) {
    AttackInfo info{.origin = caster.GetCoords()};
    // The timed auras don't store an event when they are activated, so for them this is skipped
    // and both weapon fields keep their defaults.
    if (m_weaponEvent) GetWeaponIdsForCallback(*m_weaponEvent, info.weapon1, info.weapon2);
    SendTargets(targets, info);
}

void Skill_BuffAttackRadiusToggled::TargetResult(Character& caster, const std::vector<unsigned>& targets,
                                                 const AttackInfo& info) {
    if (targets.empty()) return;
    Strike strike = Strike::From(info, ParametersCombatStyle::Direct);
    strike.suppressCritEffects = info.suppressCritEffects;
    StrikeTargets(caster, KeepCharacters(targets), strike);
    // The secondary skills get the list as it arrived, not the one that KeepCharacters filtered
    // for the strike.
    ActivateSecondarySkills(caster, Name::noName, 0, targets, info.origin);
}

SkillContribution Skill_BuffAttackRadiusToggled::GetContributions() const {
    using enum SkillContribution;
    return m_activeState.active ? Statistics | Penalties | SkillAttributes | ModifierSkillAttributes | Defense : None;
}

// A pulse comes once a second, so the average hit is already the damage per second while the aura
// is on. It is then scaled by the share of time that the aura runs. With hits of 100 to 200, 10
// seconds active, a cooldown of 30 and a reduction of 0.5, that is 150 * 10 / (0.5 * 30) = 100.
float Skill_BuffAttackRadiusToggled::CalculateDPS(SkillAttackInfo& info) const {
    const SkillProfile_Modifiers numbers = GetModifierSum();
    info.shownMin = info.min1;
    info.shownMax = info.max1;
    float damage = (info.min1 + info.max1) / 2;
    // A reduction of 1 would make the divisor zero. An aura without a duration, or with a cooldown
    // no longer than its duration, counts as running all the time.
    if (info.cooldownReduction < 1 && numbers.activeDuration > 0 && numbers.cooldownTime > numbers.activeDuration)
        damage = damage * numbers.activeDuration / ((1 - info.cooldownReduction) * numbers.cooldownTime);
    return RoundHalfUp(damage);
}

// --- For a time ------------------------------------------------------------------------------------------------------

void Skill_BuffAttackRadiusDuration::ActivateNow(Character&, const Name&, unsigned, const WorldVec3& target) {
    if (!IsDecidedHere()) return;
    m_targetPoint = target;
    // A fresh pulse, so that what was left of the countdown from the previous run doesn't shift
    // the pulses of this one.
    m_pulse = {};
    SwitchOnForItsTime();
}

void Skill_BuffAttackRadiusDuration::Update(Character& caster, int elapsedMs) {
    // The pulse goes before the check for the end, so one that falls due in the aura's last update
    // is still sent.
    Skill_BuffAttackRadiusToggled::Update(caster, elapsedMs);
    EndWhenItsTimePassed(elapsedMs);
}

// Separate from Update because IntervalAttackAura needs the same ending without the fixed
// one-second pulse.
void Skill_BuffAttackRadiusDuration::EndWhenItsTimePassed(int elapsedMs) {
    if (IsOnHere() && HasItsTimePassed(elapsedMs)) SwitchOff();
}

// --- At an interval of its own ---------------------------------------------------------------------------------------

// In seconds. An aura whose interval is below a millisecond pulses as often as the other auras.
static float GetPulseInterval(const SkillProfile_Modifiers& numbers) {
    // The result must be positive: CalculateDPS divides by it, and Update uses it as the pulse
    // length. An interval of 0.0004 seconds comes to 0 ms and is therefore replaced by 1 second.
    return SecondsToMs(numbers.targetInterval) > 0 ? numbers.targetInterval : 1;
}

void IntervalAttackAura::Update(Character& caster, int elapsedMs) {
    // Goes straight to Skill::Update. The Update of the parent classes would run the one-second
    // pulse on the same m_pulse and charge the caster a second time.
    Skill::Update(caster, elapsedMs);
    PayWhileActive(caster, elapsedMs);
    if (!IsOnHere()) return;
    if (m_pulse.IsDueOnTime(elapsedMs, SecondsToMs(GetPulseInterval(GetModifierSum())))) SendPulse(caster);
    EndWhenItsTimePassed(elapsedMs);
}

float IntervalAttackAura::CalculateDPS(SkillAttackInfo& info) const {
    const SkillProfile_Modifiers numbers = GetModifierSum();
    info.shownMin = info.min1;
    info.shownMax = info.max1;
    const float damage = (info.min1 + info.max1) / 2;
    const float interval = GetPulseInterval(numbers);
    if (numbers.cooldownTime > numbers.activeDuration && info.cooldownReduction < 1) {
        return RoundHalfUp((damage * (numbers.activeDuration / interval) + 1) /
                           ((1 - info.cooldownReduction) * numbers.cooldownTime));
    }
    // With a full cooldown reduction, or a cooldown no longer than the duration, the average hit
    // is simply spread over one interval. Hits of 50 to 100 every 0.5 seconds give 75 / 0.5 = 150.
    return RoundHalfUp(damage / interval);
}

static void WriteInterval(SkillTextWriter writer, float interval) {
    writer.Add("SkillSecondFormat", interval, "Interval");
}

void IntervalAttackAura::CreateUISpecializedText2(GameTextClass style, std::vector<GameTextLine>& lines) const {
    // At level 0 there is no present interval to show, but the text of the parent class is still
    // written.
    if (const unsigned level = GetCurrentLevel()) {
        WriteInterval({SkillTextWriter::Text::Present, style, lines},
                      GetSkillProfile().GetSkillModifierData(level).targetInterval);
    }
    Skill_BuffAttackRadiusDuration::CreateUISpecializedText2(style, lines);
}

void IntervalAttackAura::CreateUINextSpecializedText2(std::vector<GameTextLine>& lines, int level,
                                                      GameTextClass style) const {
    // A negative level, which is the default, stands for the current one.
    const unsigned present = level < 0 ? GetCurrentLevel() : static_cast<unsigned>(level);
    const SkillProfile& profile = GetSkillProfile();
    const float interval = profile.GetSkillModifierData(present + 1).targetInterval;
    // The line appears only if there is a next level and the interval changes with it. Going from
    // 2 seconds to 2 seconds writes nothing.
    if (GetMaxLevel() > present && interval != profile.GetSkillModifierData(present).targetInterval)
        WriteInterval({SkillTextWriter::Text::Next, GetNextTextStyle(style), lines}, interval);
    Skill_BuffAttackRadiusDuration::CreateUINextSpecializedText2(lines, level, style);
}

// --- Lightning -------------------------------------------------------------------------------------------------------

void Skill_BuffAttackRadiusLightning::SendPulse(Character& caster) {
    std::vector<unsigned> enemies = FindEnemies(caster);
    // Clamped because a negative number would turn into a huge size_t below and let every enemy
    // through. At 0 nobody is chosen.
    const int limit = std::max(GetModifierSum().targetNumber, 0);
    if (enemies.size() > static_cast<size_t>(limit)) {
        std::vector<unsigned> chosen(limit);
        // Draws without repeats, so no enemy is chosen twice in a pulse. Of 7 enemies with a limit
        // of 3, three different ones remain; 2 enemies would both be kept and this step skipped.
        PickRandomDistinct(limit, chosen.data(), enemies.data(), enemies.data() + enemies.size());
        enemies = std::move(chosen);
    }
    SendStrikes(caster, enemies);
}

// Deals no damage itself. It creates the visible lightning for each target and queues a strike,
// which Update carries out once that lightning has finished.
void Skill_BuffAttackRadiusLightning::TargetResult(Character& caster, const std::vector<unsigned>& targets,
                                                   const AttackInfo& info) {
    const std::string& record = GetSkillProfile().GetLightningName();
    RandomUniform seeds = MakeGenerator(info.seed);
    ForEachCharacter(targets, [&](const Character& target) {
        unsigned lightningId = 0;
        // If no lightning is named or it can't be created, the id stays 0 and the strike has
        // nothing to wait for.
        auto* lightning = record.empty() ? nullptr : ObjectManager::CreateObjectFromFile<Lightning2>(record);
        if (lightning) {
            lightningId = lightning->GetObjectId();
            lightning->SetEnd(target.GetCoords());
            lightning->SetFromSky(true);
            gEngine->GetWorld()->AddEntity(lightning, target.GetCoords(), true);
        }
        // Ids are stored instead of pointers, as target and lightning may both be gone when the
        // strike falls due. A seed is drawn for each target, with or without lightning, so the
        // same info.seed and target order give the same seeds.
        m_strikes.push_back({target.GetObjectId(), lightningId, seeds.GenerateSeed()});
        PlayHitSound(caster.GetCoords());
    });
    // These start at once and don't wait for the lightning to land.
    ActivateSecondarySkills(caster, Name::noName, 0, targets, info.origin);
}

// Lightning that was already called still strikes after the aura is switched off.
void Skill_BuffAttackRadiusLightning::Update(Character& caster, int elapsedMs) {
    IntervalAttackAura::Update(caster, elapsedMs);
    // Due strikes are first moved out of m_strikes and dealt afterwards, so nothing that a strike
    // sets off can alter the list while it is being walked.
    std::vector<PendingStrike> struck;
    std::erase_if(m_strikes, [&](const PendingStrike& strike) {
        const auto* lightning = ObjectManager::GetObject<Lightning2>(strike.lightningId);
        // Keeps waiting only while the lightning exists and is unfinished and the target still
        // exists. A strike whose target has vanished also leaves the queue here, and is dropped
        // below when KeepCharacters returns nothing.
        if (lightning && !lightning->IsFinished() && ObjectManager::GetObject(strike.targetId)) return false;
        struck.push_back(strike);
        return true;
    });
    for (const PendingStrike& strike : struck) {
        const std::vector<unsigned> target = KeepCharacters({strike.targetId});
        if (target.empty()) continue;
        CameraShake(caster);
        // The origin is where the caster stands now, not where he stood when the lightning was
        // called. The seed is the one drawn at that time.
        StrikeTargets(caster, target,
                      {.style = ParametersCombatStyle::Direct, .origin = caster.GetCoords(), .seed = strike.seed});
    }
}

// --- Projectiles from above ------------------------------------------------------------------------------------------

void Skill_BuffAttackRadiusDrop::Load(const LoadTable& record) {
    IntervalAttackAura::Load(record);
    m_dropRadius = record.GetFloat("dropRadius");
    m_dropHeight = record.GetFloat("dropHeight");
    m_dropVariation = record.GetFloat("dropVariation");
    // The targeting mode comes from the skill profile, so it is asked after the parent's Load.
    if (IsAimedAtPoint()) m_skillType = Skill_Type::Aimed;
}

bool Skill_BuffAttackRadiusDrop::IsAimedAtPoint() const {
    return GetSkillProfile().GetTargetingMode() == SkillTargetingMode::Point;
}

void Skill_BuffAttackRadiusDrop::ActivateNow(Character& caster, const Name& event, unsigned targetId,
                                             const WorldVec3& target) {
    WorldVec3 aboveTarget = target;
    aboveTarget.TranslateInRegion({0, 1, 0});
    // Sight is tested to a point one metre above the target, so that the ground there doesn't
    // itself block the line. If it fails, nothing is switched on. Auras that aren't aimed skip the
    // test.
    if (IsAimedAtPoint() && !IsTargetInLOS(caster, aboveTarget)) return;
    IntervalAttackAura::ActivateNow(caster, event, targetId, target);
}

void Skill_BuffAttackRadiusDrop::SendPulse(Character& caster) {
    // At least one projectile falls per pulse, even if the skill's numbers give none.
    const int count = std::max(GetModifierSum().projectileLaunchNumber, 1);
    for (int i = 0; i < count; ++i) {
        // An aimed aura stays at the point of the cast, while the others follow the caster as he
        // moves.
        const WorldVec3 groundPoint = DrawGroundPoint(IsAimedAtPoint() ? GetTargetPoint() : caster.GetCoords());
        // A point outside every region is given up and not drawn again, so a pulse can drop fewer
        // projectiles than count.
        if (!groundPoint.GetRegion()) continue;
        const WorldCoords start(DrawStart(groundPoint));
        GetManager().GetSkillServices()->SendCreateProjectile(this, start, 0, groundPoint,
                                                              gGameEngine->GetRandomGen().GenerateSeed(), 0, 0);
    }
}

// A step in the horizontal plane, with y as height. Angle 0 and distance 5 give {5, 0, 0}.
static Vec3 GetSideStep(float angle, float distance) {
    return {std::cos(angle) * distance, 0, std::sin(angle) * distance};
}

constexpr float kFullCircle = 6.2831855f;

WorldVec3 Skill_BuffAttackRadiusDrop::DrawGroundPoint(const WorldVec3& centre) const {
    constexpr float kLeastDistance = 1;
    // Spreads the distance evenly between 1 and the radius: with a radius of 8 and a share of 0.5
    // it is 0.5 * 7 + 1 = 4.5. As the distance and not the area is even, drops lie denser near the
    // centre.
    const float distance = RandomShare() * (GetModifierSum().targetRadius - kLeastDistance) + kLeastDistance;
    const float angle = RandomShare() * kFullCircle;
    WorldVec3 point = centre;
    point.Translate(FollowGround(centre, GetSideStep(angle, distance)));
    return point;
}

WorldVec3 Skill_BuffAttackRadiusDrop::DrawStart(WorldVec3 groundPoint) const {
    // Even between height minus variation and height plus variation: 10 and 2 give 8 to 12.
    const auto drawHeight = [this] { return RandomShare() * 2 * m_dropVariation + (m_dropHeight - m_dropVariation); };
    // Without a drop radius the projectile starts straight above its ground point. Otherwise the
    // start is also moved sideways, so that it comes down at a slant.
    if (!(m_dropRadius > 0)) {
        groundPoint.TranslateInRegion({0, drawHeight(), 0});
        return groundPoint;
    }
    const float angle = RandomShare() * kFullCircle;
    Vec3 step = GetSideStep(angle, RandomShare() * m_dropRadius);
    step.y = drawHeight();
    groundPoint.Translate(step);
    return groundPoint;
}

void Skill_BuffAttackRadiusDrop::CreateProjectile(Character& owner, const WorldCoords& launch, unsigned targetId,
                                                  const WorldVec3& aimPoint, unsigned weapon1, unsigned weapon2,
                                                  unsigned projectileId, unsigned seed) {
    if (weapon1 != 0) PlayHitSound(launch);
    CreateOwnProjectile(owner, launch, targetId, aimPoint, weapon1, weapon2, projectileId, seed);
}

void Skill_BuffAttackRadiusDrop::TargetInformation(const ProjectileInfo& projectile, const WorldCoords& hit,
                                                   const std::vector<unsigned>& targets) {
    // SendPulse sends no targets of its own. Those that a projectile has hit are passed on here.
    SendSpellHits(projectile, hit, targets);
}

}  // namespace GAME
