/*
 * Keeps the linked groups of placed objects, with an index from member to group ids and the last
 * known place of objects. Methods that change this data take the lock themselves; the lookups
 * don't, so a reader holds it through LockGroupList for as long as it uses the returned pointers.
 */
#include "engine/world/InstanceGroups.h"

#include <algorithm>
#include <iterator>

#include "engine/data/Text.h"

namespace GAME {

// Makes spellings comparable regardless of order and case: "Patrol" becomes "aloprt".
static std::string SortLetters(std::string text) {
    std::ranges::transform(text, text.begin(), ToLowerAscii);
    std::ranges::sort(text);
    return text;
}

InstanceGroup::InstanceGroup(std::string type, std::vector<UniqueId> members)
    : m_type(std::move(type)), m_members(std::move(members)) {}

InstanceGroupManager* InstanceGroupManager::Get() {
    static InstanceGroupManager instance;
    return &instance;
}

// Appends to out without clearing it; an unknown member adds nothing.
void InstanceGroupManager::GetGroupsThatContain(const UniqueId& member, std::vector<int>& out) const {
    const auto found = m_groupsByMember.find(member);
    if (found != m_groupsByMember.end()) out.insert(out.end(), found->second.begin(), found->second.end());
}

InstanceGroup* InstanceGroupManager::GetGroup(int id) const {
    const auto index = static_cast<size_t>(id);
    return id >= 0 && index < m_groups.size() ? m_groups[index].get() : nullptr;
}

const EntityData* InstanceGroupManager::GetEntityData(const UniqueId& object) const {
    const auto found = m_entityData.find(object);
    return found != m_entityData.end() ? &found->second : nullptr;
}

// Fewer than a quarter of its letters differ from those of a known type, in whatever order and case.
bool InstanceGroupManager::IsMisspelt(const std::string& type) const {
    if (m_knownTypes.contains(type)) return false;
    const std::string letters = SortLetters(type);
    return std::ranges::any_of(m_knownTypes, [&letters](const std::string& known) {
        std::string different;
        std::ranges::set_symmetric_difference(letters, SortLetters(known), std::back_inserter(different));
        // A missing or extra letter counts once, a replaced one twice. Against "Patrol", "Patrl"
        // differs by 1 and 4 < 5 reports it; "Patrll" differs by 2 and 8 < 6 fails.
        return 4 * different.size() < letters.size();
    });
}

int InstanceGroupManager::AddGroup(const std::string& type, std::vector<UniqueId> members) {
    CriticalSectionLock lock(m_lock);
    const auto id = static_cast<int>(m_groups.size());
    for (const UniqueId& member : members) {
        std::vector<int>& groups = m_groupsByMember[member];
        // Ids only grow, so checking the last entry is enough to list a group once for a member
        // that occurs twice.
        if (groups.empty() || groups.back() != id) groups.push_back(id);
    }
    // Comes after the loop, which still reads members. The group lands at index id, as GetGroup
    // expects.
    m_groups.push_back(std::make_unique<InstanceGroup>(type, std::move(members)));
    return id;
}

void InstanceGroupManager::AddChild(int group, int child) {
    CriticalSectionLock lock(m_lock);
    // An unknown parent is ignored. The child id is stored unchecked, so it may name a group that
    // is added later.
    if (InstanceGroup* parent = GetGroup(group)) parent->m_children.push_back(child);
}

void InstanceGroupManager::SetEntityData(const UniqueId& object, const EntityData& data) {
    CriticalSectionLock lock(m_lock);
    m_entityData[object] = data;
}

void InstanceGroupManager::Clear() {
    CriticalSectionLock lock(m_lock);
    // Frees the groups, so pointers from GetGroup end here, and ids start again at 0.
    m_groups.clear();
    m_groupsByMember.clear();
    m_entityData.clear();
}

}  // namespace GAME
