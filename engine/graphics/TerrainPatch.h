#pragma once

#include <cstddef>
#include <vector>

#include "engine/geometry/WorldPosition.h"

namespace GAME {

class BinaryReader;
class BinaryWriter;
class GraphicsMeshInstance;
class GraphicsSceneRenderer;

// A piece of painted ground that a decoration lays over the terrain. The game only carries its data.
class TerrainPatchBase {
public:
    virtual ~TerrainPatchBase();
    virtual void Read(BinaryReader&);
    virtual void Write(BinaryWriter&) const;
    virtual bool HasData() const;
    virtual void Initialize();
    virtual void Update(int elapsedMs);
    virtual void SetCoords(const WorldCoords&);
    virtual void CreateGeometry(const WorldVec3&, GraphicsMeshInstance*, const Vec3& scale, bool dirty);
    virtual void AddToScene(GraphicsSceneRenderer&, const Frustum*);
    virtual void PreDeviceReset();
    virtual void PostDeviceReset(const WorldVec3&, GraphicsMeshInstance*, const Vec3& scale);

    // Outside the patch nothing is painted, and painting does nothing.
    float GetOpacity(int x, int z) const;
    void SetOpacity(int x, int z, float opacity);
    int GetWidth() const { return m_width; }
    int GetDepth() const { return m_depth; }

protected:
    void Resize(int width, int depth);

private:
    WorldCoords m_coords;
    std::vector<std::byte> m_data;  // as it was read
    int m_width = 0, m_depth = 0;
    std::vector<float> m_opacity;   // over x, then z
};

class TerrainPatch : public TerrainPatchBase {  // in the editor, where it can be painted
public:
    TerrainPatch();
};

class TerrainPatchRT : public TerrainPatchBase {};  // in the game

}  // namespace GAME
