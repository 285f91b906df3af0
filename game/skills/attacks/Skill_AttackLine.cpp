/*
 * Moves zones over the ground and at intervals strikes the enemies near them. ActivateNow
 * announces an empty list of targets, which TargetResult takes as the order to add a line; Update
 * then moves each line, and Check announces whoever is near, which TargetResult treats as a blow.
 * Each line has its own position, time and effects, and leaves m_lines when its time is up. The
 * template effects from PreLoad belong to the skill and are destroyed with it.
 */
#include "game/skills/attacks/Skill_AttackLine.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/effects/EffectEntity.h"
#include "engine/effects/TrailEffect.h"
#include "engine/sound/SoundPak.h"
#include "engine/world/World.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/manager/SkillManagerBase.h"

namespace GAME {

REGISTER_CLASS(Skill_AttackLine, SkillActivatedSpell)

// --- Resources -------------------------------------------------------------------------------------------------------

// A line with a time of 0 strikes once, at its start.
void Skill_AttackLine::Load(const LoadTable& record) {
    SpellAttack::Load(record);
    const float time = record.GetFloat("time");
    // A distance of 20 in 2 seconds gives 10 metres a second. A time of 0 would divide by zero, so
    // such a line stands still.
    m_speed = time > 0 ? record.GetFloat("distance") / time : 0;
    m_lifeTime = SecondsToMs(time);
    m_attackRadius = record.GetFloat("attackRadius");
    m_hitPeriod = SecondsToMs(record.GetFloat("hitPeriod"));
    // Filled by position, so the order has to match the fields of Records: trail, entity, sound.
    m_records = {record.GetString("trailEffect"), record.GetString("effectEntity"), record.GetString("loopSound")};
    m_startSound.SetRecord(record.GetString("startSound"));
}

void Skill_AttackLine::OnDestroy() {
    for (const unsigned id : {m_templateTrail, m_templateEntity, m_templateSound}) ObjectManager::DestroyObject(id);
    SpellAttack::OnDestroy();
}

// If the effect can't be created, its record name is cleared so that no line tries again.
template <class T>
void Skill_AttackLine::PreLoadEffect(unsigned& templateId, std::string& record) {
    if (record.empty()) return;
    // A template that still exists is used again, so repeated preloading doesn't pile up objects.
    auto* effect = ObjectManager::GetObject<T>(templateId);
    if (!effect) effect = ObjectManager::CreateObjectFromFile<T>(record);
    if (!effect) {
        gEngine->Log(kLogInvalid, "Skill_AttackLine::Unable to create %s (%s) for skill (%s)",
                     T::GetStaticClassInfo()->GetName(), record.c_str(), GetObjectName().c_str());
        return record.clear();
    }
    templateId = effect->GetObjectId();
    effect->PreLoad(false);
}

void Skill_AttackLine::PreLoad(bool wait) {
    SpellAttack::PreLoad(wait);
    m_startSound.PreLoad();
    // At level 0 no templates are created; a PreLoad at a higher level makes up for it.
    if (GetCurrentLevel() == 0) return;
    PreLoadEffect<TrailEffect>(m_templateTrail, m_records.trail);
    PreLoadEffect<EffectEntity>(m_templateEntity, m_records.entity);
    PreLoadEffect<SoundPak>(m_templateSound, m_records.sound);
}

// --- The launch ------------------------------------------------------------------------------------------------------

bool Skill_AttackLine::GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3& place,
                                      bool useOwnPosition, float radius) const {
    return Skill::GetValidTarget(user, targetId, place, useOwnPosition, radius);
}

void Skill_AttackLine::ActivateNow(Character& caster, const Name&, unsigned targetId, const WorldVec3& point) {
    if (!GetManager().GetSkillServices()) return;
    // The origin carries both the place and the heading of the new line. The heading is settled
    // here, and the line doesn't follow a target that moves later.
    Announce({}, {.origin = LookTowards(caster, caster.GetCoords(), point)});
    PrimaryActivateSecondarySkills(caster, targetId, {}, caster.GetCoords());
}

// A result without targets is the launch.
void Skill_AttackLine::TargetResult(Character& caster, const std::vector<unsigned>& targets, const AttackInfo& info) {
    if (!targets.empty()) {
        StrikeAudibly(caster, targets, info);
        return ActivateSecondarySkills(caster, Name::noName, 0, targets, info.origin);
    }
    // timeToCheck starts at 0, so the first step of the line already looks for enemies.
    Line& line = m_lines.emplace_back(Line{.frame = info.origin, .timeLeft = m_lifeTime});
    line.effects.Start(m_records, info.origin);
    m_startSound.Play(info.origin);
}

// --- Moving the lines ------------------------------------------------------------------------------------------------

void Skill_AttackLine::Update(Character& caster, int elapsedMs) {
    SpellAttack::Update(caster, elapsedMs);
    std::erase_if(m_lines, [&](Line& line) { return !Advance(caster, line, elapsedMs); });
}

// On a slow machine, a line that moves on for several hit periods in one frame would jump over its targets.
bool Skill_AttackLine::Advance(const Character& caster, Line& line, int elapsedMs) {
    // Splits a long frame into steps of at most one hit period. With a period of 100 and a frame
    // of 250 ms, the steps are 100, 100 and 50, and a new line checks after the first two, with 50
    // ms left until the next check. The limit to timeLeft keeps the line from moving on after its
    // end.
    int left = std::min(elapsedMs, line.timeLeft);
    // The body has to run once even if nothing is left: a line with a time of 0 gets its only
    // check from a step of 0.
    do {
        const int step = m_hitPeriod > 0 ? std::min(m_hitPeriod, left) : left;
        line.frame = MoveOverGround(line.frame, m_speed * static_cast<float>(step) * 0.001f);
        line.timeToCheck -= step;
        if (line.timeToCheck < 1) Check(caster, line);
        left -= step;
    } while (left > 0);
    line.effects.MoveTo(line.frame);

    constexpr int kFadeTime = 250;  // ms
    // This takes off the whole frame, not just the part used for moving, so the value may drop
    // below 0, which ends the line just as 0 does.
    line.timeLeft -= elapsedMs;
    if (line.timeLeft > 0) return true;
    line.effects.End(kFadeTime);
    return false;
}

void Skill_AttackLine::Check(const Character& caster, Line& line) {
    // Set anew instead of added to, so a late check doesn't bring the next one forward. With a
    // period of 0, each step checks.
    line.timeToCheck = m_hitPeriod;
    if (!GetManager().GetSkillServices()) return;
    const std::vector<unsigned> near = FindAround(caster, line.frame, m_attackRadius, false);
    // An empty list must not be announced, because TargetResult would take it for a launch and add
    // another line.
    if (!near.empty()) Announce(near, {.origin = line.frame});
    gEngine->GetWorld()->CreatePointDisturbance(line.frame, m_attackRadius, 5, true, 1);
}

void Skill_AttackLine::EndRunningEffects() {
    // Unlike a line that runs out, these get no time to fade.
    for (const Line& line : m_lines) line.effects.End(0);
    m_lines.clear();
}

}  // namespace GAME
