#pragma once

#include <cstddef>
#include <cstdint>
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
    virtual bool HasData() const { return !m_opacities.empty(); }
    virtual void Initialize();
    virtual void Update(int /*elapsedMs*/) {}
    virtual void SetCoords(const WorldCoords& coords) { m_coords = coords; }
    virtual void CreateGeometry(const WorldVec3&, GraphicsMeshInstance*, const Vec3& /*scale*/, bool /*dirty*/) {}
    virtual void AddToScene(GraphicsSceneRenderer&, const Frustum*) {}
    virtual void PreDeviceReset() {}
    virtual void PostDeviceReset(const WorldVec3&, GraphicsMeshInstance*, const Vec3& /*scale*/) {}

    const WorldCoords& GetCoords() const { return m_coords; }

    // Outside the patch nothing is painted, and painting does nothing.
    float GetOpacity(int x, int z) const;
    void SetOpacity(int x, int z, float opacity);
    int GetWidth() const { return m_width; }
    int GetDepth() const { return m_width; }

protected:
    explicit TerrainPatchBase(int width) : m_width(width) {}

private:
    bool IsInside(int x, int z) const { return x >= 0 && x < m_width && z >= 0 && z < m_width; }
    size_t GetCell(int x, int z) const { return static_cast<size_t>(z) * m_width + x; }

    WorldCoords m_coords;
    int m_width;                       // cells on each side
    std::vector<uint8_t> m_opacities;  // over x, then z; empty until something is painted. Kept as it was read.
};

// The editor's patch, which can be painted.
class TerrainPatch : public TerrainPatchBase {
public:
    TerrainPatch() : TerrainPatchBase(16) {}
};

// The game's patch, which only holds its loaded data.
class TerrainPatchRT : public TerrainPatchBase {
public:
    TerrainPatchRT() : TerrainPatchBase(0) {}
};

}  // namespace GAME
