/*
 * Records what a host would draw, and gathers the renderables of a scene. For triangles, a caller
 * locks vertices and indices, fills them, and then calls RenderTriangles, which moves both buffers
 * into the new record.
 */
#include "engine/graphics/GraphicsCanvas.h"

namespace GAME {

GraphicsRenderable::~GraphicsRenderable() = default;
void GraphicsRenderable::RenderPass(const RenderablePass&, const Name&, GraphicsCanvas&, const GraphicsSceneRenderer&) {
}

GraphicsCanvas::GraphicsCanvas(bool hasBuffers) : m_hasBuffers(hasBuffers) {}

void GraphicsCanvas::RenderRect(const Rect& dest, const Rect& source, GraphicsTexture* texture, const Color& color) {
    m_rects.push_back({dest, source, texture, color});
}

// The count is widened before the multiplication, so that a large buffer does not wrap at 32 bits.
// The memory starts zeroed, and another lock replaces the content.
void* GraphicsCanvas::LockVertices(unsigned count, unsigned stride) {
    if (!m_hasBuffers) return nullptr;
    m_vertexData.assign(static_cast<size_t>(count) * stride, std::byte{});
    return m_vertexData.data();
}

unsigned short* GraphicsCanvas::LockIndices(unsigned count) {
    if (!m_hasBuffers) return nullptr;
    m_indices.assign(count, 0);
    return m_indices.data();
}

void GraphicsCanvas::RenderTriangles(const std::string& shader, const ShaderValues& values, unsigned vertices,
                                     unsigned triangles) {
    // The move leaves both buffers empty, so a second call without new locks records no vertex or
    // index data.
    m_triangles.push_back({shader, values, vertices, triangles, std::move(m_vertexData), std::move(m_indices)});
}

GraphicsSceneRenderer::GraphicsSceneRenderer(const Vec3& viewAxis, const std::array<float, 16>& matrix,
                                             uint32_t renderFlags)
    : m_viewAxis(viewAxis), m_matrix(matrix), m_renderFlags(renderFlags) {}

void GraphicsSceneRenderer::AddRenderable(GraphicsRenderable* renderable, Region* region) {
    if (renderable) m_renderables.emplace_back(renderable, region);
}

// The range check comes first because shifting a 32-bit value by a negative number or by 32 and
// more is undefined.
bool GraphicsSceneRenderer::IsRenderFlagSet(int flag) const {
    return flag >= 0 && flag < 32 && (m_renderFlags >> flag & 1);
}

}  // namespace GAME
