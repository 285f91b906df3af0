/*
 * Defines the buff and replica methods of the manager with empty bodies, so creating, dispelling
 * or taking down a buff through them leaves the manager as it was.
 */
#include "game/skills/SkillManager.h"

namespace GAME {

void SkillManager::CreateRemoveSkillBuff(const SkillBuffTransfer&, bool) {}
void SkillManager::CreateSkillBuff(const SkillBuffReplica&, bool) {}
void SkillManager::RemoveSkillBuffs() {}
void SkillManager::DispelSkillBuffs() {}
void SkillManager::DispelSkillDeBuffs() {}
void SkillManager::ResetBuffSkillCasterId() {}
// The replica getters neither clear nor fill the caller's vector: one that arrives with 3 entries
// leaves with the same 3.
void SkillManager::GetSkillReplica(std::vector<SkillReplica>&) const {}
void SkillManager::SetSkillReplica(const std::vector<SkillReplica>&) {}
void SkillManager::GetItemSkillReplica(std::vector<SkillReplica>&) const {}
void SkillManager::SetItemSkillReplica(const std::vector<SkillReplica>&) {}
void SkillManager::GetSkillBuffReplica(std::vector<SkillBuffReplica>&) const {}
void SkillManager::SetSkillBuffReplica(const std::vector<SkillBuffReplica>&) {}
void SkillManager::GetSkillServicesReplica(std::vector<SkillBuffTransfer>&) const {}
void SkillManager::SetSkillServicesReplica(const std::vector<SkillBuffTransfer>&) {}
void SkillManager::TakeDownBuff(BuffEntry&, bool) {}

}  // namespace GAME
