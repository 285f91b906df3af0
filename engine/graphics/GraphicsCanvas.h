#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "engine/geometry/Geometry.h"

namespace GAME {

// What a rendering host hands to the game: a canvas, the scene being drawn, and the interface of things in a scene.
// Nothing here draws. The canvas records its calls, so that tests can inspect them.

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

    // Both locks return null unless the canvas was created with buffers. The data is used by the next RenderTriangles.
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

// Notified when the graphics device is lost and restored. Registered with the engine.
struct ResetObject {
    virtual void PreDeviceReset() = 0;
    virtual void PostDeviceReset() = 0;

protected:
    ~ResetObject() = default;
};

}  // namespace GAME
