#pragma once

#include <utility>
#include <vector>

#include "engine/data/Resource.h"
#include "engine/geometry/Geometry.h"
#include "engine/graphics/SkeletalPose.h"
#include "engine/objects/Name.h"

namespace GAME {

class LoadTable;

// Marks a mesh whose actor can fall as a ragdoll. The game only passes it on.
class PhysicsMeshBase {};

struct AttachPoint {
    int bone = -1;  // -1: the mesh itself
    Coords offset;
};

// A model as the game knows it: bones, attach points, hit boxes. Shared; owned by GraphicsEngine.
class GraphicsMesh : public Resource {
public:
    // The bones that one body of a ragdoll moves, with their coordinates relative to that body.
    struct RigidBodyDescription {
        struct Part {
            int bone = -1;
            Coords offset;
        };
        Part first, second;
        std::vector<Part> further;
    };

    GraphicsMesh(const std::string& fileName, const LoadTable& record);

    const AttachPoint* GetAttachPoint(const Name&) const;          // null: no such point
    const ABBox& GetBoundingBox() const { return m_boundingBox; }  // object space

    int FindBone(const Name&) const;                  // -1: none
    const Coords& GetBoneRestCoords(int bone) const;  // object space
    const Coords& GetBoneCoords(int bone, const SkeletalPose&) const;
    unsigned GetNumBones() const { return static_cast<unsigned>(m_bones.size()); }

    unsigned GetNumHitBoxes() const { return static_cast<unsigned>(m_hitBoxes.size()); }
    OBBox GetHitBox(unsigned index, const SkeletalPose&) const;  // object space, follows its bone
    int GetHitBoxBone(unsigned index) const;

    const RigidBodyDescription& GetRigidBodyDescription(int body) const;
    const PhysicsMeshBase* GetPhysicsMesh() const { return m_hasPhysicsMesh ? &m_physicsMesh : nullptr; }

private:
    bool HasBone(int bone) const { return bone >= 0 && static_cast<size_t>(bone) < m_bones.size(); }

    struct Bone {
        Name name;
        Coords rest;
    };
    struct HitBox {
        int bone = -1;
        Coords offset;
        Vec3 halfExtents;
    };

    ABBox m_boundingBox;
    std::vector<Bone> m_bones;
    std::vector<std::pair<Name, AttachPoint>> m_attachPoints;
    std::vector<HitBox> m_hitBoxes;
    PhysicsMeshBase m_physicsMesh;
    bool m_hasPhysicsMesh = false;
};

}  // namespace GAME
