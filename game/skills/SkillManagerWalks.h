/*
 * Visits the manager's skills in two ways. The non-const walks copy pointers to the end of the
 * shared `m_walkedSkills` and go over the copy, so a callback may change the source container or
 * start another walk. The const walk reads the containers directly, so its callback must not add
 * or remove skills.
 */
#pragma once

#include "engine/core/Prefetch.h"
#include "engine/objects/ObjectManager.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillManager.h"
#include "game/skills/buffs/SkillBuff.h"

// How the sources of `SkillManager` walk over its skills.

namespace GAME {

template <class Call>
void SkillManager::WalkFrom(size_t begin, Call&& call) {
    // Read once, because nested walks append past it: with 5 entries here, an inner walk of 3 uses
    // 5 to 7 and shrinks the vector back to 5.
    const size_t end = m_walkedSkills.size();
    constexpr size_t kAhead = 4, kSizeForFrame = 192;  // skills, and how much of their memory a frame looks at
    for (size_t i = begin; i < end; ++i) {
        if (i + kAhead < end) Prefetch(m_walkedSkills[i + kAhead], kSizeForFrame);
        // Indexed anew on each turn, since a nested walk may reallocate the vector.
        Skill& skill = *m_walkedSkills[i];
        // An earlier call may have destroyed this skill. The flag is read from the object, so its
        // memory must last until the walk ends.
        if (!skill.IsDestroyed()) call(skill);
    }
    m_walkedSkills.resize(begin);
}

template <class Call>
void SkillManager::ForEachSkillOf(const std::vector<Skill*>& skills, Call&& call) {
    const size_t begin = m_walkedSkills.size();
    m_walkedSkills.insert(m_walkedSkills.end(), skills.begin(), skills.end());
    WalkFrom(begin, call);
}

template <class Call>
void SkillManager::ForEachBuff(Call&& call) {
    const size_t begin = m_walkedSkills.size();
    for (const auto& [name, entry] : m_buffs) m_walkedSkills.push_back(entry.buff);
    WalkFrom(begin, [&](Skill& buff) { call(static_cast<SkillBuff&>(buff)); });
}

template <class Collect>
void SkillManager::ForEachContributor(Collect&& collect, unsigned exceptSkillId) const {
    // When the lookup gives null, nothing is left out.
    const Skill* except = ObjectManager::GetObject<Skill>(exceptSkillId);
    const auto collectFrom = [&](const std::vector<Skill*>& skills) {
        for (const Skill* skill : skills) {
            // Compares names, not pointers, so other instances with the same name are left out
            // too.
            const bool isLeftOut = except && skill->GetObjectName() == except->GetObjectName();
            if (!isLeftOut && skill->GetCurrentLevel() != 0) collect(*skill);
        }
    };
    collectFrom(m_activeSkills);
    for (const auto& [name, entry] : m_buffs) {
        // Buffs are matched by their map key and, unlike the skills, aren't tested for level 0.
        if (!except || name != except->GetBuffSkillName()) collect(*entry.buff);
    }
    collectFrom(m_itemSkills);
}

}  // namespace GAME
