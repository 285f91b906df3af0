#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "engine/geometry/Geometry.h"

namespace GAME {

// What a host that draws hands to the game: a canvas, the scene being drawn, and who wants to be in it.
// Nothing here draws. The canvas keeps what it was told, so a test can look at it.

class GraphicsCanvas;
class GraphicsSceneRenderer;
class GraphicsTexture;
class Name;
class Region;

struct ShaderValues {
    std::array<float, 16> objectToScreenMatrix{};
    std::string baseTexture;
};

struct RenderablePass {
    Coords objectToRegion;
};

// Something that can be part of a scene.
class GraphicsRenderable {
public:
    virtual ~GraphicsRenderable();
    virtual void RenderPass(const RenderablePass&, const Name& pass, GraphicsCanvas&, const GraphicsSceneRenderer&);
};

class GraphicsCanvas {
public:
    struct DrawnRect {
        Rect dest, source;
        GraphicsTexture* texture = nullptr;
        Color color;
    };
    struct DrawnTriangles {
        std::string shader;
        ShaderValues values;
        unsigned vertices = 0, triangles = 0;
        std::vector<std::byte> vertexData;
        std::vector<uint16_t> indices;
    };

    explicit GraphicsCanvas(bool hasBuffers = false);

    void RenderRect(const Rect& dest, const Rect& source, GraphicsTexture*, const Color&);

    // Both null unless the canvas was made with buffers. What was written belongs to the next RenderTriangles.
    void* LockVertices(unsigned count, unsigned stride);
    unsigned short* LockIndices(unsigned count);
    void RenderTriangles(const std::string& shader, const ShaderValues&, unsigned vertices, unsigned triangles);

    const std::vector<DrawnRect>& GetRects() const { return m_rects; }
    const std::vector<DrawnTriangles>& GetTriangles() const { return m_triangles; }

private:
    bool m_hasBuffers;
    std::vector<std::byte> m_vertexData;
    std::vector<uint16_t> m_indices;
    std::vector<DrawnRect> m_rects;
    std::vector<DrawnTriangles> m_triangles;
};

// The scene of one view while it is put together.
class GraphicsSceneRenderer {
public:
    GraphicsSceneRenderer(const Vec3& viewAxis = {0, 0, 1}, const std::array<float, 16>& matrix = {},
                          uint32_t renderFlags = 0);

    void AddRenderable(GraphicsRenderable*, Region*);
    bool IsRenderFlagSet(int flag) const;  // flag: number of the bit
    const Vec3& GetViewAxis() const { return m_viewAxis; }
    const std::array<float, 16>& GetMatrix() const { return m_matrix; }

    const std::vector<std::pair<GraphicsRenderable*, Region*>>& GetRenderables() const { return m_renderables; }

private:
    Vec3 m_viewAxis;
    std::array<float, 16> m_matrix;
    uint32_t m_renderFlags;
    std::vector<std::pair<GraphicsRenderable*, Region*>> m_renderables;
};

// Told when the graphics device is lost and back again. Registered with the engine.
struct ResetObject {
    virtual void PreDeviceReset() = 0;
    virtual void PostDeviceReset() = 0;

protected:
    ~ResetObject() = default;
};

}  // namespace GAME
