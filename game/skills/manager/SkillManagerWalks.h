#pragma once

#include "engine/objects/ObjectManager.h"
#include "game/skills/Skill.h"
#include "game/skills/buffs/SkillBuff.h"
#include "game/skills/manager/SkillManager.h"

// The iteration helpers of `SkillManager`, shared by its source files.

namespace GAME {

// Calls `call` with each skill of s_walkedSkills from `begin` on, including destroyed ones, and its index in the walk.
void SkillManager::WalkFrom(size_t begin, auto&& call) {
    const size_t end = s_walkedSkills.size();
    for (size_t i = begin; i < end; ++i) call(*s_walkedSkills[i], i - begin);
    s_walkedSkills.resize(begin);
}

void SkillManager::ForEachSkillOf(const std::vector<Skill*>& skills, auto&& call) {
    if (skills.empty()) return;
    const size_t begin = s_walkedSkills.size();
    s_walkedSkills.insert(s_walkedSkills.end(), skills.begin(), skills.end());
    WalkFrom(begin, [&](Skill& skill, size_t) {
        if (!skill.IsDestroyed()) call(skill);
    });
}

// A change of the list wakes all skills, so the indices of the resting ones stay valid throughout the walk.
void SkillManager::ForEachAwakeSkill(auto&& call) {
    if (m_rest.count == m_activeSkills.size()) return;
    const size_t begin = s_walkedSkills.size();
    s_walkedSkills.insert(s_walkedSkills.end(), m_activeSkills.begin(), m_activeSkills.end());
    WalkFrom(begin, [&](Skill& skill, size_t place) {
        if (!m_rest.Has(place) && !skill.IsDestroyed()) call(skill, place);
    });
}

void SkillManager::ForEachBuff(auto&& call) {
    if (m_buffs.empty()) return;
    const size_t begin = s_walkedSkills.size();
    for (const auto& [name, entry] : m_buffs) s_walkedSkills.push_back(entry.buff);
    WalkFrom(begin, [&](Skill& buff, size_t) {
        if (!buff.IsDestroyed()) call(static_cast<SkillBuff&>(buff));
    });
}

void SkillManager::ForEachContributor(auto&& collect, unsigned exceptSkillId) const {
    const Skill* except = ObjectManager::GetObject<Skill>(exceptSkillId);
    const auto collectFrom = [&](const std::vector<Skill*>& skills) {
        for (const Skill* skill : skills) {
            const bool isLeftOut = except && skill->GetObjectName() == except->GetObjectName();
            if (!isLeftOut && skill->GetCurrentLevel() != 0) collect(*skill);
        }
    };
    collectFrom(m_activeSkills);
    for (const auto& [name, entry] : m_buffs) {
        if (!except || name != except->GetBuffSkillName()) collect(*entry.buff);
    }
    collectFrom(m_itemSkills);
}

}  // namespace GAME
