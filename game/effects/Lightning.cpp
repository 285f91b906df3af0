/*
 * Draws jagged bolts between two points and lets them grow, stand and withdraw. SetTarget() draws
 * a lifetime for each bolt and calls Generate(), which builds its points by repeated halving.
 * UpdateSelf() then derives the visible part from the shared age, may throw off a tendril, clears
 * bolts that have expired and destroys the object once all are empty. Entry i of the bolt list
 * describes entry i of the line list, so both must grow together and neither may lose an entry
 * alone.
 */
#include "game/effects/Lightning.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/core/Clock.h"
#include "engine/core/Numbers.h"
#include "engine/data/CountLimits.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/foundation/Chance.h"
#include "game/foundation/ObjectHelpers.h"

namespace GAME {

REGISTER_CLASS(Lightning, LineEffect)

Lightning::Lightning() {
    m_width = 1.4f;
    m_textureStretch = 24;
}

void Lightning::Load(const LoadTable& record) {
    LineEffect::Load(record);
    // Kept apart because Generate() and SetValues() overwrite the current colour; SetTarget()
    // starts from the record's colour each time.
    m_boltColor = m_color;
    m_isFromSky = record.GetBool("fromSky");
    m_hasTendrils = record.GetBool("generateTendrils");
    m_numberOfBolts = BoundCount(record.GetInt("numberOfBolts"), kProjectileLimit, record.GetName());
    m_timeMin = SecondsToMs(record.GetFloat("timeMin"));
    m_timeMax = SecondsToMs(record.GetFloat("timeMax"));
}

void Lightning::SetValues(const Color& color, float width, float textureStretch, const std::string& texture,
                          const std::string& shader) {
    m_color = color;
    m_width = width;
    m_textureStretch = textureStretch;
    SetTexture(texture);
    m_shader = shader;
}

// --- Bolts -----------------------------------------------------------------------------------------------------------

void Lightning::SetTarget(const WorldVec3& from, const WorldVec3& to) {
    constexpr float kSkyHeight = 20;  // metres
    WorldVec3 start = from;
    if (m_isFromSky) {
        // A bolt from the sky ignores the given start and falls straight down on the target from
        // 20 metres above it.
        start = to;
        start.TranslateInRegion({0, kSkyHeight, 0});
    }
    for (int i = 0; i < m_numberOfBolts; ++i) {
        // Evenly spread between both limits: with 200 and 600 ms, a share of 0.5 gives 400 ms.
        const float lifetime =
            RandomShare() * static_cast<float>(m_timeMax - m_timeMin) + static_cast<float>(m_timeMin);
        Generate(start, to, m_hasTendrils, 0, m_boltColor, BoundMs(lifetime));
    }
}

void Lightning::Generate(const WorldVec3& from, const WorldVec3& to, bool tendrils, int startAge, const Color& color,
                         int lifetimeMs, float) {
    constexpr int kDepth = 4;
    const Vec3 way = to - from;
    // Tested before anything is changed, so an unusable target adds no bolt.
    if (!way.IsFinite()) return;
    m_start = from;
    m_end = to;
    m_hasTendrils = tendrils;
    m_color = color;
    // All bolts share this age, so another bolt restarts the clock for those that exist.
    m_age = startAge;
    m_boxMin = {-5, 0, -5};
    m_boxMax = {5, 20, 5};
    m_bolts.push_back({lifetimeMs, m_defaultFade});
    // The new line begins with one point at the origin, since points are relative to the start.
    // The recursion adds only the end of each piece.
    RecursiveGenerate(m_lines.emplace_back(1), {}, way, kDepth);
}

// Displaces the midpoint of the segment, then recurses into both halves. Short segments stay straight.
void Lightning::RecursiveGenerate(std::vector<Vec3>& bolt, const Vec3& start, const Vec3& end, int depth) {
    constexpr float kShortest = 2;  // metres
    const float length = (end - start).Length();
    if (length < kShortest || depth <= 0) {
        m_boxMin = {std::min(m_boxMin.x, end.x), std::min(m_boxMin.y, end.y), std::min(m_boxMin.z, end.z)};
        m_boxMax = {std::max(m_boxMax.x, end.x), std::max(m_boxMax.y, end.y), std::max(m_boxMax.z, end.z)};
        bolt.push_back(end);
        return;
    }
    const Vec3 direction = (end - start) / length;
    const Vec3 side = Vec3::Perpendicular(direction), otherSide = side.Cross(direction);
    const float angle = RandomShare() * 2 * std::numbers::pi_v<float>;
    const float noise = PerlinNoise1D(RandomShare() * 100 + static_cast<float>(GetGameTime()) * 0.02f);
    // Apart from the noise, this lies within half a unit either way, which moves the middle by up
    // to a tenth of the length: 1 metre for a segment of 10.
    const float amount = noise * 0.25f + (RandomShare() - 0.5f);
    // Two perpendicular sides and a random angle let the bolt bend in every direction around its
    // line, not just in one plane.
    const Vec3 aside = side * std::cos(angle) + otherSide * std::sin(angle);
    const Vec3 middle = (start + end) / 2 + aside * (amount * length * 0.2f);
    RecursiveGenerate(bolt, start, middle, depth - 1);
    RecursiveGenerate(bolt, middle, end, depth - 1);
}

// --- Updating --------------------------------------------------------------------------------------------------------

void Lightning::UpdateSelf(int elapsedMs) {
    UpdateBoundingBox();
    LineEffect::UpdateSelf(elapsedMs);

    // The first bolt with a lifetime determines the progress of all of them.
    const auto first = std::ranges::find_if(m_bolts, [](const LightningBolt& bolt) { return bolt.lifetime > 0; });
    if (first != m_bolts.end()) {
        GrowAndShrink(*first);
        ThrowTendril(static_cast<size_t>(first - m_bolts.begin()));
    }
    bool isOver = true;
    for (size_t i = 0; i < m_bolts.size(); ++i) {
        LightningBolt& bolt = m_bolts[i];
        bolt.fade = GetTopPercent() - GetBottomPercent();
        if (bolt.lifetime > 0 && bolt.lifetime < m_age) {
            // The zero keeps the bolt from being chosen as the leading one again. Its points are
            // cleared but the entry stays, so that the indices of both lists still match.
            bolt.lifetime = 0;
            m_lines[i].clear();
        }
        isOver &= m_lines[i].empty();
    }
    if (isOver) ObjectManager::DestroyObject(this);
}

bool Lightning::IsEndless() const {
    for (size_t i = 0; i < m_bolts.size(); ++i) {
        // Expiry applies only to positive lifetimes, so a bolt that has none but still has points
        // will not end by itself.
        if (m_bolts[i].lifetime <= 0 && !m_lines[i].empty()) return true;
    }
    return false;
}

// Grows in the first quarter of its life and withdraws in the last.
void Lightning::GrowAndShrink(const LightningBolt& bolt) {
    const float left = 1 - std::min(static_cast<float>(m_age) / static_cast<float>(bolt.lifetime), 1.0f);
    // With a lifetime of 1000 ms, the top is at 0.5 at an age of 125, the whole bolt shows at 500,
    // and at 875 the bottom has reached 0.5.
    SetTopBottomPercent(left > 0.75f ? 1 - (left - 0.75f) * 4 : 1, left < 0.25f ? 1 - left * 4 : 0);
}

// Occasionally a short bolt branches off from the bolt's current tip.
void Lightning::ThrowTendril(size_t bolt) {
    // The bolt passed in still has a lifetime, so its line hasn't been cleared and the subtraction
    // can't wrap. With 17 points and half the way travelled, this is point 8.
    const int point = ToInt(static_cast<float>(m_lines[bolt].size() - 1) * GetTravelPercentage());
    if (!m_hasTendrils || point == m_lastTendrilPoint) return;
    // Noted before the draw, so each point that the tip reaches gets a single chance of one in
    // four, however many frames it stays there.
    m_lastTendrilPoint = point;
    if (RandomShare() * 100 <= 75) return;
    const WorldVec3 end = GetTendrilDest();
    if (!GetTendrilSrc().GetRegion() || !end.GetRegion()) return;
    auto* tendril = ObjectManager::CreateObject<Lightning>("Lightning");
    if (!tendril) return;
    // The tendril takes over the age and lifetime, so it withdraws along with its bolt. It throws
    // none itself, which keeps the branching from running on.
    tendril->Generate(GetTendrilSrc(), end, false, m_age, m_color, m_bolts[bolt].lifetime);
    tendril->SetValues(m_color, m_width, m_textureStretch, m_texture, m_shader);
    PlaceOrDestroy(tendril, GetCoords());
}

WorldVec3 Lightning::GetTendrilDest() const {
    // Ends between 0.25 and 1 metre from the bolt's end, at the same height; a share of 0.5 gives
    // 0.625 metres.
    const float radius = RandomShare() * 0.75f + 0.25f, angle = RandomShare() * 2 * std::numbers::pi_v<float>;
    WorldVec3 place = m_end;
    place.TranslateInRegion({radius * std::cos(angle), 0, radius * std::sin(angle)});
    return place;
}

float Lightning::GetFadeMultiplier(int bolt) {
    // UpdateSelf() sets this value to the visible share of the bolt, so it dims while it grows or
    // withdraws.
    return bolt >= 0 && static_cast<size_t>(bolt) < m_bolts.size() ? m_bolts[bolt].fade
                                                                   : LineEffect::GetFadeMultiplier(bolt);
}

}  // namespace GAME
