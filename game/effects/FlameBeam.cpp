/*
 * Builds a straight beam as a row of points with a width at each one, and draws it as a flat
 * textured band turned towards the viewer. Generate() fills the point list for the wanted part of
 * the line, and RenderPass() turns every point into two vertices and every gap into two triangles.
 * Points and widths are parallel lists, so AddPoint() is the place where both grow.
 */
#include "game/effects/FlameBeam.h"

#include <algorithm>
#include <array>

#include "engine/core/Numbers.h"

namespace GAME {

REGISTER_CLASS(FlameBeam, LineEffect2)

namespace {

constexpr size_t kMostBeamPoints = 501;

// The vertex layout that the shader expects.
struct BeamVertex {
    Vec3 position;
    float u, v;
    std::array<uint8_t, 4> color;
};
// The size is passed to the canvas for each vertex, so padding or a new field would shift
// everything the shader reads: 12 + 8 + 4 bytes.
static_assert(sizeof(BeamVertex) == 24);

// Clamps after scaling, so a share of 1.2 gives 306 and then 255 instead of wrapping around.
uint8_t ToByte(float share) { return static_cast<uint8_t>(std::clamp(ToInt(share * 255), 0, 255)); }

}  // namespace

void FlameBeam::AddPoint(float distance, float width) {
    m_points.push_back(GetDirection() * distance);
    m_widths.push_back(width);
}

void FlameBeam::Generate(float startFraction, float endFraction) {
    constexpr float kWidth = 1.5f, kGrowth = 0.1f, kTip = 1;
    m_points.clear();
    m_widths.clear();
    const float start = GetLength() * startFraction, span = GetLength() * endFraction - start;
    // The caps at both ends take at most a tenth of the span each. With a span of 20 and a segment
    // length of 1, the cap is 1 and 18 points follow between the caps, their widths rising from
    // 1.5 to 3.2.
    const float cap = std::min(m_segmentLength, span * 0.1f);
    const unsigned count = ToUnsigned(span - 2 * cap);
    AddPoint(start, kWidth);
    AddPoint(start + cap, kWidth);
    for (unsigned i = 0; i < count; ++i) {
        // Divided inside the loop, so a count of zero never becomes a divisor.
        const float step = span / static_cast<float>(count);
        AddPoint(start + cap + static_cast<float>(i) * step, kWidth + kGrowth * static_cast<float>(i));
    }
    AddPoint(start + span - cap, kWidth);
    AddPoint(start + span, kTip);
}

void FlameBeam::RenderPass(const RenderablePass& pass, const Name&, GraphicsCanvas& canvas,
                           const GraphicsSceneRenderer& renderer) {
    const auto count = static_cast<unsigned>(std::min(m_points.size(), kMostBeamPoints));
    // Must come before the subtraction below: with no points, count - 1 would wrap to a huge
    // number.
    if (!GetRegion() || count < 2 || m_shader.empty()) return;
    const unsigned numSegments = count - 1;
    auto* vertices = static_cast<BeamVertex*>(canvas.LockVertices(2 * count, sizeof(BeamVertex)));
    unsigned short* indices = canvas.LockIndices(6 * numSegments);
    if (!vertices || !indices) return;

    // Perpendicular to both the beam and the view axis, which turns the band's broad side to the
    // viewer.
    const Vec3 side = renderer.GetViewAxis().Cross(GetDirection());
    for (unsigned i = 0; i < count; ++i) {
        const Vec3 place = pass.objectToRegion.TransformPoint(m_points[i]), half = side * (m_widths[i] / 2);
        const float v = m_points[i].Length() / m_textureStretch + m_textureOffset;
        const bool isEnd = i == 0 || i == numSegments;
        const std::array color{ToByte(m_color.r), ToByte(m_color.g), ToByte(m_color.b), ToByte(isEnd ? m_endAlpha : 1)};
        *vertices++ = {place + half, 0, v, color};
        *vertices++ = {place - half, 1, v, color};
    }
    // Point i owns vertices 2i and 2i + 1. For i = 1 the triangles are 2, 3, 1 and 0, 2, 1, which
    // wind the same way.
    for (unsigned i = 1; i < count; ++i)
        for (const unsigned vertex : {2 * i, 2 * i + 1, 2 * i - 1, 2 * i - 2, 2 * i, 2 * i - 1})
            *indices++ = static_cast<unsigned short>(vertex);
    canvas.RenderTriangles(m_shader, {renderer.GetMatrix(), m_texture}, 2 * count, 2 * numSegments);
}

}  // namespace GAME
