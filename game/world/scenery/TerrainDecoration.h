#pragma once

#include <memory>

#include "engine/graphics/GraphicsCanvas.h"
#include "game/world/scenery/Decoration.h"

namespace GAME {

class TerrainPatchBase;

// A decoration with a patch of painted ground. The editor paints it; the game gets it with the placement.
class TerrainDecoration : public Decoration, public ResetObject {
    GAME_CLASS(TerrainDecoration)
public:
    TerrainDecoration();
    ~TerrainDecoration() override;

    void Load(const LoadTable&) override;
    void Read(BinaryReader&) override;
    void Write(BinaryWriter&) override;
    void OnAddToLevel(Level*) override;
    void OnMoveInLevel(Level*) override;
    void AddToScene(GraphicsSceneRenderer&, const Frustum*) override;
    void InitialUpdate() override;
    void UpdateSelf(int elapsedMs) override;
    void SetScale(float) override;
    void SetScale(const Vec3&) override;
    void PreDeviceReset() override;
    void PostDeviceReset() override;

    // Without a patch, and while its geometry waits to be rebuilt, nothing is painted and painting does nothing.
    float GetOpacity(int x, int z) const;
    void SetOpacity(int x, int z, float opacity);
    int GetPatchWidth() const;  // cells; 0 without a patch
    int GetPatchDepth() const;
    void CreateGeometry();
    bool IsForcedPaintable() const { return m_isForcedPaintable; }  // a hint for the editor

private:
    bool IsPatchReady() const { return m_patch && m_rebuildCountdown < 1; }
    void UpdateRebuild(int elapsedMs);

    std::unique_ptr<TerrainPatchBase> m_patch;
    bool m_isGeometryDirty = false;  // the patch has read data since its geometry was built
    bool m_hasTransformChanged = false;
    int m_rebuildCountdown = 0;  // ms
    bool m_isForcedPaintable = false;
};

}  // namespace GAME
