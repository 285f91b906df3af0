/*
 * Reads a model's bones, attach points and hit boxes from parallel arrays in its record, and
 * answers queries in object space. A bone is known by its position in the bone list. Queries that
 * depend on movement take a SkeletalPose from the caller, so one mesh can serve many instances,
 * each with its own pose.
 */
#include "engine/graphics/GraphicsMesh.h"

#include <algorithm>

#include "engine/graphics/RecordFrames.h"

namespace GAME {

GraphicsMesh::GraphicsMesh(const std::string& fileName, const LoadTable& record)
    : Resource(fileName), m_hasPhysicsMesh(record.GetBool("physicsMesh")) {
    m_boundingBox.centre = ReadVectors(record, "boxCentre", 1).front();
    m_boundingBox.halfExtents = ReadVectors(record, "boxExtents", 1, {0.5f, 0.5f, 0.5f}).front();

    mem::vector<std::string> names, bones;
    record.GetStringArray("boneNames", names);
    std::vector<Coords> coords = ReadFrames(record, "boneCoords", names.size());
    // The bones must be complete before the attach points and hit boxes are read, because FindBone
    // searches this list to turn their bone names into numbers.
    for (size_t i = 0; i < names.size(); ++i) m_bones.push_back({Name::Create(names[i]), coords[i]});

    record.GetStringArray("attachNames", names);
    record.GetStringArray("attachBones", bones);
    // Keeps the two arrays equally long, so that bones[i] below exists for each name.
    bones.resize(names.size());
    coords = ReadFrames(record, "attachCoords", names.size());
    for (size_t i = 0; i < names.size(); ++i)
        m_attachPoints.push_back({Name::Create(names[i]), {FindBone(Name::Create(bones[i])), coords[i]}});

    record.GetStringArray("hitBones", bones);
    coords = ReadFrames(record, "hitCoords", bones.size());
    const std::vector<Vec3> extents = ReadVectors(record, "hitExtents", bones.size());
    for (size_t i = 0; i < bones.size(); ++i)
        m_hitBoxes.push_back({FindBone(Name::Create(bones[i])), coords[i], extents[i]});
}

// The list is filled only in the constructor, so the pointer stays valid as long as the mesh. With
// duplicate names, the first one wins.
const AttachPoint* GraphicsMesh::GetAttachPoint(const Name& name) const {
    const auto found = std::ranges::find(m_attachPoints, name, &std::pair<Name, AttachPoint>::first);
    return found == m_attachPoints.end() ? nullptr : &found->second;
}

int GraphicsMesh::FindBone(const Name& name) const {
    const auto found = std::ranges::find(m_bones, name, &Bone::name);
    return found == m_bones.end() ? -1 : static_cast<int>(found - m_bones.begin());
}

const Coords& GraphicsMesh::GetBoneRestCoords(int bone) const {
    return HasBone(bone) ? m_bones[bone].rest : Coords::Identity();
}

// A bone that the pose does not hold stays at rest; if its number is also out of range, the result
// is the identity.
const Coords& GraphicsMesh::GetBoneCoords(int bone, const SkeletalPose& pose) const {
    const Coords* posed = pose.GetBoneCoords(bone);
    return posed ? *posed : GetBoneRestCoords(bone);
}

// The offset is relative to the bone. With an unrotated bone at (0, 2, 0) and an offset of (0,
// 0.5, 0), the box is centred at (0, 2.5, 0).
OBBox GraphicsMesh::GetHitBox(unsigned index, const SkeletalPose& pose) const {
    if (index >= m_hitBoxes.size()) return {};
    const HitBox& box = m_hitBoxes[index];
    return {GetBoneCoords(box.bone, pose) * box.offset, box.halfExtents};
}

int GraphicsMesh::GetHitBoxBone(unsigned index) const {
    return index < m_hitBoxes.size() ? m_hitBoxes[index].bone : -1;
}

// Ragdolls keep their pose: no body moves a bone.
const GraphicsMesh::RigidBodyDescription& GraphicsMesh::GetRigidBodyDescription(int) const {
    static const RigidBodyDescription none;
    return none;
}

}  // namespace GAME
