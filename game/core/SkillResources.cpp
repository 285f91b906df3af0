/*
 * Caches skill profiles and item sets by name and hands out plain pointers to them. The maps own
 * the objects, so these pointers are valid only until Clear.
 */
#include "game/core/SkillResources.h"

#include "engine/objects/ObjectManager.h"
#include "game/items/equipment/ItemSet.h"

namespace GAME {

// ItemSet is only declared in the header, and destroying a unique_ptr to it needs the full type,
// so both are defined here.
SkillResources::SkillResources() = default;
SkillResources::~SkillResources() = default;

// The profile is registered before it loads: it may load other profiles that refer back to it.
const SkillProfile* SkillResources::Load(const Name& name, const LoadTable& record) {
    const CriticalSectionLock lock(m_profilesLock);
    std::unique_ptr<SkillProfile>& profile = m_profiles[name];
    if (profile) return profile.get();
    profile = std::make_unique<SkillProfile>();
    SkillProfile* loading = profile.get();
    // The lock stays held while the profile loads, so it has to be re-entrant for a nested Load,
    // which may return a profile that is still being filled.
    loading->LoadProfile(record);
    return loading;
}

const SkillProfile* SkillResources::Get(const Name& name) const {
    const CriticalSectionLock lock(m_profilesLock);
    const auto found = m_profiles.find(name);
    return found != m_profiles.end() ? found->second.get() : &m_nullProfile;
}

void SkillResources::LoadItemSet(const std::string& record) {
    const CriticalSectionLock lock(m_itemSetsLock);
    if (record.empty() || m_itemSets.contains(record)) return;
    ItemSet& set = *m_itemSets.emplace(record, std::make_unique<ItemSet>()).first->second;
    set.SetId(ObjectManager::CreateObjectID());
    set.LoadFromDatabase(record);
}

ItemSet* SkillResources::GetItemSet(const std::string& record) const {
    const CriticalSectionLock lock(m_itemSetsLock);
    const auto found = m_itemSets.find(record);
    return found != m_itemSets.end() ? found->second.get() : nullptr;
}

void SkillResources::Clear() {
    {
        // This lock is released before the next is taken, so Clear never holds both.
        const CriticalSectionLock lock(m_itemSetsLock);
        m_itemSets.clear();
    }
    const CriticalSectionLock lock(m_profilesLock);
    m_profiles.clear();
}

}  // namespace GAME
