#pragma once

#include <memory>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/core/Lock.h"
#include "engine/geometry/Geometry.h"
#include "engine/objects/UniqueId.h"

namespace GAME {

// Placed objects that a designer linked: patrol points, entrances of one dungeon, a boss and its teleport points.
class InstanceGroup {
public:
    explicit InstanceGroup(std::string type, std::vector<UniqueId> members);

    const std::string& GetType() const { return m_type; }  // compared exactly
    unsigned GetNumChildren() const { return static_cast<unsigned>(m_children.size()); }
    int GetChildId(unsigned index) const { return m_children[index]; }      // a group id
    void FillIdList(std::vector<UniqueId>& out) const { out = m_members; }  // in file order

private:
    friend class InstanceGroupManager;

    std::string m_type;
    std::vector<UniqueId> m_members;
    std::vector<int> m_children;
};

// Where a placed object stands, known while its level is unloaded.
struct EntityData {
    unsigned regionId = 0;
    Vec3 position;
};

// All groups of the world. They come from the world file and go with the world.
class InstanceGroupManager {
public:
    static InstanceGroupManager* Get();

    void LockGroupList() { m_lock.Enter(); }  // hold the lock while reading groups
    void UnlockGroupList() { m_lock.Leave(); }
    void GetGroupsThatContain(const UniqueId& member, std::vector<int>& out) const;  // in file order: the first counts
    InstanceGroup* GetGroup(int id) const;                                           // null: no such group
    const EntityData* GetEntityData(const UniqueId& object) const;                   // null: unknown object

    // Only an editor would need the class of the members.
    void AddGroupAffiliation(const std::string& type, const std::string&) { m_knownTypes.insert(type); }
    bool IsMisspelt(const std::string& type) const;  // almost a known one; any others are allowed

    // For the reader of the world file.
    int AddGroup(const std::string& type, std::vector<UniqueId> members);  // the new group's id
    void AddChild(int group, int child);
    void SetEntityData(const UniqueId& object, const EntityData& data);
    void Clear();

private:
    mutable CriticalSection m_lock;
    std::vector<std::unique_ptr<InstanceGroup>> m_groups;  // indexed by group id
    std::unordered_map<UniqueId, std::vector<int>> m_groupsByMember;
    std::unordered_map<UniqueId, EntityData> m_entityData;
    std::set<std::string> m_knownTypes;  // these outlast the world
};

}  // namespace GAME
