#pragma once

#include <utility>
#include <vector>

#include "engine/geometry/Geometry.h"

namespace GAME {

// The coordinates of the bones that differ from the rest pose. A value type; an empty one is the mesh's rest pose.
class SkeletalPose {
public:
    void SetBoneCoords(int bone, const Coords& coords);  // object space; a negative bone is ignored
    const Coords* GetBoneCoords(int bone) const;         // null: as in the rest pose
    bool IsEmpty() const { return m_bones.empty(); }

    const std::vector<std::pair<int, Coords>>& GetBones() const { return m_bones; }  // sorted by bone

private:
    std::vector<std::pair<int, Coords>> m_bones;
};

}  // namespace GAME
