#pragma once

#include <memory>

#include "engine/world/Actor.h"

namespace GAME {

// A bare actor that designers place for scripts. It has a mesh only in the editor, so that it can be seen and picked.
class ScriptEntity : public Actor {
    GAME_CLASS(ScriptEntity)
public:
    ScriptEntity();
    ~ScriptEntity() override;

    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    void AddToScene(GraphicsSceneRenderer&, const Frustum*) override;
    const PhysicsMeshBase* GetPhysicsMesh() const override;
    void UpdateBoundingBox() override;
    bool OccludesPathing() const override { return m_blocksPathing; }
    unsigned GetNumHitBoxes() const override;
    OBBox GetHitBox(int index) const override;
    void GetIntersection(const Ray& regionRay, Intersection&, PhysicsSurface, bool) const override;
    bool IsStatic() const override { return m_blocksPathing; }
    bool ShouldServerSpawn(int) const override { return true; }

private:
    void LoadForEditor(const LoadTable&);
    bool IsPassedOver() const;
    const GraphicsMesh* GetEditorMesh() const;  // null without one

    std::unique_ptr<GraphicsMeshInstance> m_editorMesh;
    bool m_blocksPathing = false;  // never in the game
};

// An invisible obstacle for paths. The editor draws its circle.
class NavBlocker : public ScriptEntity {
    GAME_CLASS(NavBlocker)
public:
    NavBlocker();

    void Load(const LoadTable&) override;
    void UpdateBoundingBox() override;
    float GetExtents() const override { return m_radius; }
    void UpdateSelf(int elapsedMs) override;

private:
    float m_radius = 1;  // metres, at least 1
};

}  // namespace GAME
