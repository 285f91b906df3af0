/*
 * Ages lines between two points and works out how far they have travelled. LineEffect advances age
 * and travel and builds the straight lines; ChaosBeam and Lightning2 pass it their end points and
 * rebuild the lines when an end, the beam count or the origin of the strike changes. Points and
 * box corners are relative to m_start. A strike destroys itself by age, while a beam lasts until
 * Liberate.
 */
#include "engine/effects/LineEffect.h"

#include <algorithm>
#include <limits>

#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"

namespace GAME {

namespace {
constexpr int kTravelTime = 100;  // ms from start to end
constexpr int kStrikeLife = 300;  // ms for which a strike is visible
constexpr float kSkyHeight = 20;  // metres above its target at which a strike from the sky begins
}  // namespace

REGISTER_CLASS(LineEffect, Entity)
REGISTER_CLASS(ChaosBeam, LineEffect)
REGISTER_CLASS(Lightning2, LineEffect)

Color LineEffect::ReadColor(const LoadTable& record) {
    // Maps 0 to 255 onto 0 to 1; 51 becomes 0.2.
    const auto part = [&](RecordKey key) { return static_cast<float>(record.GetInt(key)) / 255; };
    return {part("Red256"), part("Green256"), part("Blue256"), part("Alpha256")};
}

void LineEffect::Load(const LoadTable& record) {
    Entity::Load(record);
    m_color = ReadColor(record);
    m_width = record.GetFloat("Width");
    m_textureStretch = record.GetFloat("TextureStretch");
    m_texture = record.GetString("Texture");
    m_shader = record.GetString("Shader");
}

void LineEffect::UpdateBoundingBox() { SetBoxAround(m_start, m_boxMin, m_boxMax); }

void LineEffect::UpdateSelf(int elapsedMs) {
    UnattendedEntity::UpdateSelf(elapsedMs);
    if (m_isPaused) return;
    // A line that pauses at its target keeps exactly the age it had on arrival, however long the frame.
    const int step = m_pausesAtTarget ? std::min(elapsedMs, kTravelTime - m_travelTime) : elapsedMs;
    // With 90 ms travelled and a 50 ms frame, a line that pauses at its target steps only 10 ms.
    // The age stops at the largest int instead of overflowing.
    m_age += std::min(step, std::numeric_limits<int>::max() - m_age);
    m_travelTime = std::min(m_travelTime + step, kTravelTime);
    // Equal integers divide to exactly 1, which IsFinished relies on.
    m_travel = static_cast<float>(m_travelTime) / kTravelTime;
}

void LineEffect::SetTopBottomPercent(float top, float bottom) {
    m_topPercent = top;
    m_bottomPercent = bottom;
}

void LineEffect::SetPause(bool paused) {
    m_isPaused = paused;
    // If this stayed set, the step would be 0 after arrival and the line would never age again.
    if (!paused) m_pausesAtTarget = false;
}

void LineEffect::SetStraightLines(const WorldVec3& from, const WorldVec3& to, int count) {
    m_start = from;
    m_end = to;
    m_lines.clear();
    if (!from.GetRegion() || !to.GetRegion()) return;
    const Vec3 way = to - from;
    m_lines.assign(static_cast<size_t>(count), {Vec3{}, way});
    m_boxMin = {};
    m_boxMax = way;
    UpdateBoundingBox();
}

void ChaosBeam::SetEndPoints(const WorldVec3& from, const WorldVec3& to) { SetStraightLines(from, to, m_numBeams); }

void ChaosBeam::SetNumBeams(int count) {
    // Never negative, so the cast to size_t in SetStraightLines can't turn it into a huge count.
    m_numBeams = std::clamp(count, 0, kMaxBeams);
    SetEndPoints(m_start, m_end);
}

void ChaosBeam::Liberate() { ObjectManager::DestroyObject(this); }

void Lightning2::OnAddToWorld() {
    // Unless it comes from the sky, a strike begins at its own coordinates, so its lines are
    // rebuilt once it has a place in the world.
    LineEffect::OnAddToWorld();
    Strike();
}

void Lightning2::SetEnd(const WorldVec3& end) {
    m_target = end;
    Strike();
}

void Lightning2::SetFromSky(bool fromSky) {
    m_isFromSky = fromSky;
    Strike();
}

void Lightning2::Strike() {
    WorldVec3 from = GetCoords();
    if (m_isFromSky) {
        from = m_target;
        from.TranslateInRegion({0, kSkyHeight, 0});
    }
    SetStraightLines(from, m_target, 1);
}

void Lightning2::UpdateSelf(int elapsedMs) {
    LineEffect::UpdateSelf(elapsedMs);
    // A strike told in time to pause at its target stays at 100 ms, so it lasts until
    // SetPause(false).
    if (m_age >= kStrikeLife) ObjectManager::DestroyObject(this);
}

}  // namespace GAME
