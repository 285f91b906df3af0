/*
 * Counts down the time of a channel and stops the skill when the time runs out or the caster is
 * dead. Each further use may set the time back to the full duration.
 */
#include "game/skills/activated/SkillChanneled.h"

#include <algorithm>

#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "game/character/Character.h"

namespace GAME {

REGISTER_CLASS(SkillChanneled, SkillActivatedSpell)

void SkillChanneled::Load(const LoadTable& record) {
    // A record with a duration of 0 still gives 20 ms, so a started channel counts as running.
    constexpr int kShortest = 20;  // ms
    SkillActivated::Load(record);
    m_duration = std::max(kShortest, SecondsToMs(record.GetFloat("duration")));
    m_canUseWhileMoving = record.GetBool("canUseWhileMoving");
    m_useResetsDuration = record.GetBool("useResetsDuration", true);
}

void SkillChanneled::Update(Character& character, int elapsedMs) {
    if (!character.IsAlive()) return StopSkill(character);
    Skill::Update(character, elapsedMs);
    // An idle channel leaves here, so running out stops the skill once: 30 ms left minus a frame
    // of 50 gives -20 and the stop, and the next frame returns.
    if (!IsRunning()) return;
    m_timeLeft -= elapsedMs;
    if (!IsRunning()) StopSkill(character);
}

// Called on each use of the skill, so this is where the duration is renewed.
bool SkillChanneled::GetValidTarget(const Character&, unsigned&, const WorldVec3&, bool, float) const {
    if (m_useResetsDuration && IsRunning()) m_timeLeft = m_duration;
    return true;
}

}  // namespace GAME
