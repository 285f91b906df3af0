/*
 * Reads from the record which of nine classes a mastery heads.
 */
#include "game/skills/buffs/Skill_Mastery.h"

#include "engine/data/LoadTable.h"

namespace GAME {

REGISTER_CLASS(Skill_Mastery, Skill_Passive)

void Skill_Mastery::Load(const LoadTable& record) {
    Skill::Load(record);
    const std::string name = record.GetString("MasteryEnumeration");
    for (unsigned i = 0; i < 9; ++i) {
        // "SkillClass03" gives 2; a name without a match leaves the value unchanged.
        if (name == "SkillClass0" + std::to_string(i + 1)) m_enumeration = i;
    }
}

}  // namespace GAME
