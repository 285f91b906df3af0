/*
 * Defines the item skill methods: lookups return 0, false or null, and adding or removing skills
 * has no effect.
 */
#include "game/skills/SkillManager.h"

namespace GAME {

bool SkillManager::IsItemSkillActive(const std::string&) const { return {}; }
unsigned SkillManager::FindItemSkillId(const char*) const { return {}; }
unsigned SkillManager::FindItemSkillIdByItem(const char*, const char*, EquipmentCtrlLocation, bool) const { return {}; }
unsigned SkillManager::FindCachedItemSkillIdbyItem(const char*, const char*, EquipmentCtrlLocation, bool) const {
    return {};
}
// The `unsigned&` isn't written, so the caller's id stays.
void SkillManager::ResolveItemSkillId(const std::string&, unsigned&, const std::string&, EquipmentCtrlLocation,
                                      bool) const {}
void SkillManager::AddItemSkills(unsigned, const std::vector<ItemSkillInfo>&, bool) {}
void SkillManager::RemoveItemSkills(unsigned) {}
void SkillManager::StoreCachedItemSkill(Skill*) {}
// Returns null, so a caller must test the pointer before use. `StoreCachedItemSkill` above doesn't
// keep the pointer it gets.
Skill* SkillManager::RetrieveCachedItemSkill(const std::string&, const std::string&, EquipmentCtrlLocation, bool,
                                             bool) {
    return {};
}

}  // namespace GAME
