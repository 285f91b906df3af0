#pragma once

#include <memory>
#include <string>
#include <unordered_map>

#include "engine/core/Lock.h"
#include "engine/data/Text.h"
#include "engine/objects/Name.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/manager/SkillManagerBase.h"

namespace GAME {

class ItemSet;

// The skill profiles, shared by all skills of one record, and the item sets. Each is loaded once and lives until
// shutdown. Thread-safe: items load their skills and sets on the loot worker.
class SkillResources {
public:
    SkillResources();
    ~SkillResources();
    SkillResources(const SkillResources&) = delete;
    SkillResources& operator=(const SkillResources&) = delete;

    const SkillProfile* Load(const Name& name, const LoadTable& record);
    const SkillProfile* Get(const Name& name) const;  // the null profile when it isn't loaded
    const SkillProfile* GetNullProfile() const { return &m_nullProfile; }
    SkillManagerLite* GetDefaultManager() { return &m_defaultManager; }

    void LoadItemSet(const std::string& record);
    ItemSet* GetItemSet(const std::string& record) const;  // null: not loaded

    void Clear();

private:
    SkillProfile m_nullProfile;
    SkillManagerLite m_defaultManager;

    mutable CriticalSection m_profilesLock;
    std::unordered_map<Name, std::unique_ptr<SkillProfile>> m_profiles;
    mutable CriticalSection m_itemSetsLock;
    std::unordered_map<std::string, std::unique_ptr<ItemSet>, PathHash, PathEqual> m_itemSets;
};

}  // namespace GAME
