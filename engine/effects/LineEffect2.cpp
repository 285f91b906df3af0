/*
 * Keeps a straight beam as a row of points relative to its start. Setting either end updates the
 * direction, and Generate spaces points along the part of the beam between two fractions of its
 * length. Call Generate after moving an end, since the setters leave the old points in place.
 */
#include "engine/effects/LineEffect2.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/effects/LineEffect.h"

namespace GAME {

REGISTER_CLASS(LineEffect2, Entity)

void LineEffect2::Load(const LoadTable& record) {
    Entity::Load(record);
    m_color = LineEffect::ReadColor(record);
    m_segmentLength = record.GetFloat("segmentLength", 1);
    m_endAlpha = record.GetFloat("endAlpha");
    m_textureStretch = record.GetFloat("TextureStretch");
    m_textureOffset = record.GetFloat("textureOffset");
    m_texture = record.GetString("Texture");
    m_shader = record.GetString("Shader");
}

void LineEffect2::SetStart(const WorldVec3& start) {
    m_start = start;
    UpdateDirection();
}

void LineEffect2::SetEnd(const WorldVec3& end) {
    m_end = end;
    UpdateDirection();
}

void LineEffect2::UpdateDirection() {
    if (GetLength() > 0) m_direction = (m_end - m_start).Normalized();
}

float LineEffect2::GetLength() const {
    return m_start.GetRegion() && m_end.GetRegion() ? (m_end - m_start).Length() : 0;
}

void LineEffect2::Generate(float startFraction, float endFraction) {
    constexpr float kMaxSegments = 500;  // what one strip can show
    m_points.clear();
    const float length = GetLength();
    const float span = (endFraction - startFraction) * length;
    // Written this way round so that a NaN span returns too, like reversed fractions or an end
    // without a region.
    if (!(span > 0)) return;
    // A span of 10 with segment length 3 gives 4 segments of 2.5 and so 5 points. A segment length
    // of 0 gives infinity, which the clamp turns into 500.
    const int count = ToInt(std::clamp(std::ceil(span / m_segmentLength), 1.0f, kMaxSegments));
    for (int i = 0; i <= count; ++i)
        m_points.push_back(m_direction *
                           (startFraction * length + span * static_cast<float>(i) / static_cast<float>(count)));
}

void LineEffect2::UpdateBoundingBox() { SetBoxAround(m_start, {}, m_direction * GetLength()); }

}  // namespace GAME
