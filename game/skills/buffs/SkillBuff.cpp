#include "game/skills/buffs/SkillBuff.h"

#include "engine/objects/ObjectManager.h"
#include "game/monsters/Monster.h"
#include "game/skills/SkillManagerBase.h"
#include "game/skills/SkillServicesBase.h"

namespace GAME {

REGISTER_CLASS(SkillBuff, Skill)

SkillBuff::SkillBuff() {
    m_classLabel = "^bSkill Buff";
    m_ignoresMana = true;
}

// One that has run out stays until the machine that controls the bearer has it taken off everywhere.
void SkillBuff::Update(Character& character, int elapsedMs) {
    Skill::Update(character, elapsedMs);
    if (m_totalTime == 0) return;
    m_remainingTime -= elapsedMs;
    SkillServicesBase* services = GetManager().GetSkillServices();
    if (m_remainingTime < 0 && services) services->RemoveSkillBuff(GetObjectName(), true);
}

// An aura is renewed all the time: its time means something only to whom it belongs.
bool SkillBuff::ShowsTimeTo(unsigned viewerId) const {
    if (!m_isAura || viewerId == m_casterId) return true;
    const Pet* caster = ObjectManager::GetObject<Pet>(m_casterId);
    return caster && caster->GetLeader() == viewerId;
}

int SkillBuff::TrackableRemainingTime(unsigned viewerId) const { return ShowsTimeTo(viewerId) ? m_remainingTime : 0; }

int SkillBuff::TrackableTotalTime(unsigned viewerId) const {
    constexpr int kLongestUntimed = 1500;  // ms
    return m_totalTime > kLongestUntimed && ShowsTimeTo(viewerId) ? m_totalTime : 0;
}

}  // namespace GAME
