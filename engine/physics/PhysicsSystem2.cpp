/*
 * Moves the bodies of one actor through a fixed step. A body first gets half of the fall and its
 * damping, then flies to the first obstacle, is lifted out of the ground if it sank in, turns, and
 * finally gets the other half of the fall. Obstacles and ground both change the velocity and add
 * to a list of contacts, which the engine passes on once all bodies have moved. A body that has
 * lain calm long enough is skipped until a new position or velocity wakes it.
 */
#include "engine/physics/PhysicsSystem2.h"

#include <algorithm>
#include <cmath>

#include "engine/physics/PhysicsObstacles.h"
#include "engine/world/Actor.h"
#include "engine/world/Region.h"

namespace GAME {

namespace {

constexpr float kStep = PhysicsEngine::kStepMs / 1000.0f;  // seconds
// Takes 32 calm steps in a row, since 31 * 16 = 496 ms isn't enough. One step that isn't calm
// starts the count again.
constexpr int kRestMs = 500;
constexpr float kLeastRestSpeed = 0.05f;  // without it a body whose rest speeds are 0 would never come to rest
constexpr float kSoftImpact = 0.5f;       // metres per second; slower ones don't bounce
constexpr float kGroundSpinLoss = 5;      // per second
constexpr float kRollingShare = 0.7f;     // share of the speed along a surface that remains after a hard impact
// The cosine of about 45.6 degrees, the steepest slope that still counts.
constexpr float kSteepest = 0.7f;         // least upward component of the normal of a surface that a body can rest on

// A category of 0 makes a body that can touch others but that no mask selects.
struct CollisionRow {
    uint32_t category, mask;
};

// Indexed by collision type. Two bodies touch when the mover's mask contains the other's category.
constexpr CollisionRow kCollisionRows[] = {
    {kPhysicsCharacter, ~0u},
    {0, kPhysicsLevel},
    {kPhysicsProjectile, kPhysicsLevel},
    {kPhysicsProjectile, kPhysicsLevel | kPhysicsProjectile},
};

// How far the body reaches from its centre.
float GetReach(const PhysicsBodyParams& body, const Vec3& direction) {
    // Adding the projected half extents gives the distance to the farthest corner. With 0.4 to the
    // right, 0.3 up and a direction of 0.8, 0.6 along those axes it is 0.32 + 0.18 = 0.5. A sphere
    // takes its radius from x alone.
    const Vec3& half = body.halfExtents;
    if (body.shape == 1) return half.x * body.scale;
    const WorldCoords& axes = body.coords;
    return body.scale *
           (std::fabs(direction.Dot(axes.GetRight())) * half.x + std::fabs(direction.Dot(axes.GetUp())) * half.y +
            std::fabs(direction.Dot(axes.GetForward())) * half.z);
}

Vec3 GetGroundNormal(const Region& region, const Vec3& position) {
    if (region.GetInfo().heights.empty()) return {0, 1, 0};
    constexpr float kStride = 0.25f;
    // Compares the heights 0.25 to either side. A rise of 0.5 between them is a slope of 1, which
    // tilts the normal by 45 degrees away from the rise.
    const auto getSlope = [&](const Vec3& stride) {
        const float rise = region.GetGroundHeight(position + stride) - region.GetGroundHeight(position - stride);
        return std::isfinite(rise) ? rise / (2 * kStride) : 0;  // level at the edge of the region
    };
    return Vec3{-getSlope({kStride, 0, 0}), 1, -getSlope({0, 0, kStride})}.Normalized();
}

// Damping of 5 per second leaves 0.92 of the velocity after a step. Above 62.5 the factor would
// turn negative and reverse the motion, so it stops at 0.
void Damp(Vec3& velocity, float perSecond) { velocity *= std::max(0.0f, 1 - perSecond * kStep); }

// Reflects the velocity toward the surface, scaled by the material's elasticity; friction reduces the velocity along
// it.
Vec3 Bounce(const PhysicsBodyParams& body, const Vec3& velocity, const Vec3& normal) {
    const float impact = -velocity.Dot(normal);
    // A body that already moves away from the surface keeps its velocity.
    if (impact <= 0) return velocity;
    // A lying body gains about 0.16 metres per second from gravity in a step. That is below the
    // limit, so it stays down instead of hopping forever.
    const float restitution = impact < kSoftImpact ? 0 : body.restitution;
    const Vec3 along = velocity + normal * impact;
    const float speed = along.Length();
    // For a velocity of 4, -3, 0 on level ground with friction 0.2 and restitution 0.5, the impact
    // is 3 and the kept share 1 - 0.2 * 3 * 1.5 / 4 = 0.775, which gives 3.1, 1.5, 0.
    const float kept = speed > 0 ? std::max(kRollingShare, 1 - body.friction * impact * (1 + restitution) / speed) : 0;
    return along * kept + normal * (impact * restitution);
}

}  // namespace

PhysicsBody::PhysicsBody(const PhysicsBodyParams& params, const std::string& name, void* userData)
    : m_params(params), m_name(name), m_userData(userData) {}

void PhysicsBody::SetCoords(const WorldCoords& coords) {
    if (!coords.GetRegion() || !coords.GetRegionCoords().IsFinite()) return;
    m_params.coords = coords;
    // Wakes a resting body, as the other two setters do.
    m_calmMs = 0;
}

void PhysicsBody::SetLinearVelocity(const Vec3& velocity) {
    // A value that isn't finite would spread into the position with the next step.
    if (!velocity.IsFinite()) return;
    m_linearVelocity = velocity;
    m_calmMs = 0;
}

void PhysicsBody::SetAngularVelocity(const Vec3& velocity) {
    if (!velocity.IsFinite()) return;
    m_angularVelocity = velocity;
    m_calmMs = 0;
}

PhysicsBody* PhysicsSystem2::CreateBody(const PhysicsBodyParams& params, const std::string& name, void* userData) {
    PhysicsBodyParams own = params;
    // If only one of them is 0, both stand as given, so a body can have a mask but no category.
    if (own.category == 0 && own.mask == 0) {
        const CollisionRow& row = kCollisionRows[m_owner.GetCollisionType()];
        own.category = row.category;
        own.mask = row.mask;
    }
    // Each body has its own allocation, so the returned pointer stays valid when more are created.
    return m_bodies.emplace_back(std::make_unique<PhysicsBody>(own, name, userData)).get();
}

PhysicsBody* PhysicsSystem2::GetBody(unsigned index) const {
    return index < m_bodies.size() ? m_bodies[index].get() : nullptr;
}

uint32_t PhysicsSystem2::GetRivalCategories() const {
    uint32_t categories = 0;
    for (const auto& body : m_bodies) categories |= body->GetRivalCategories();
    return categories;
}

bool PhysicsSystem2::IsActive() const {
    // Fixed and disabled bodies don't keep the system active.
    return std::ranges::any_of(m_bodies, [](const auto& body) { return body->Moves() && body->m_calmMs < kRestMs; });
}

// Only the offset is applied, so the bodies keep their orientation. SetCoords wakes them, and
// ignores a place that lies outside every region.
void PhysicsSystem2::MoveAll(const WorldVec3& from, const WorldVec3& to) {
    for (const auto& body : m_bodies) {
        WorldCoords coords = body->GetCoords();
        coords.Translate(to - from);
        body->SetCoords(coords);
    }
}

void PhysicsSystem2::Step(std::vector<Contact>& contacts) {
    ++m_numSteps;
    for (size_t i = 0; i < m_bodies.size(); ++i) {
        if (m_bodies[i]->Moves() && m_bodies[i]->m_calmMs < kRestMs) MoveBody(static_cast<int>(i), contacts);
    }
}

void PhysicsSystem2::MoveBody(int index, std::vector<Contact>& contacts) {
    PhysicsBody& body = *m_bodies[index];
    PhysicsBodyParams& params = body.m_params;
    Vec3& velocity = body.m_linearVelocity;
    // Half of the fall counts before the move and half after it, which gives the exact parabola.
    const float halfFall = m_owner.IsGravityEnabled() ? PhysicsEngine::GetGravity() * kStep / 2 : 0;
    // From rest this gives 0.0785 metres per second and a path of 0.00126 m in the step, the same
    // as g * t * t / 2.
    velocity.y -= halfFall;
    Damp(velocity, params.linearDamping);
    Damp(body.m_angularVelocity, params.angularDamping);

    bool isLying = MoveToTouch(index, contacts);
    // Follows the move, which may have ended below the ground. It must run even if the body
    // already lies on something, hence no short circuit.
    isLying |= MeetGround(index, contacts);
    if (const float spin = body.m_angularVelocity.Length(); spin > 0) {
        params.coords.Rotate(body.m_angularVelocity / spin, spin * kStep);
        // Removes the rounding errors that many small rotations would add up.
        params.coords.Orthonormalize();
    }

    // Has to be tested before the second half of the fall, whose 0.078 metres per second alone
    // exceed kLeastRestSpeed and would keep a lying body awake.
    const bool isCalm = isLying && velocity.Length() <= std::max(params.restLinear, kLeastRestSpeed) &&
                        body.m_angularVelocity.Length() <= std::max(params.restAngular, kLeastRestSpeed);
    body.m_calmMs = isCalm ? body.m_calmMs + PhysicsEngine::kStepMs : 0;
    velocity.y -= halfFall;
}

// Moves the body until it touches something. True if it lies on top of that.
bool PhysicsSystem2::MoveToTouch(int index, std::vector<Contact>& contacts) {
    PhysicsBody& body = *m_bodies[index];
    PhysicsBodyParams& params = body.m_params;
    // Copied, because contacts report the velocity from before the bounce.
    const Vec3 velocity = body.m_linearVelocity, direction = velocity.Normalized();
    const float length = velocity.Length() * kStep, reach = GetReach(params, direction);
    if (length == 0) return false;

    const WorldRay way{params.coords, direction};
    // The ray starts at the centre, so it has to look ahead by the reach as well. Passed
    // categories are left out here, since they mustn't stop the body.
    const PhysicsTouch touch = FindTouch(m_owner, params.mask & ~body.m_passedCategories, way, length + reach);
    // Looks for what the body flies through, but no farther than the obstacle that stops it. If no
    // body has rivals in a passed category, the search is spared and nothing is reported.
    if (const uint32_t passed = params.mask & body.m_passedCategories & PhysicsEngine::Get()->GetRivalCategories()) {
        const PhysicsTouch met = FindTouch(m_owner, passed, way, std::min(length + reach, touch.distance));
        if (met.otherId != 0) Report(index, met.otherId, kSurfaceDefault, velocity, contacts);
    }
    const bool isTouching = std::isfinite(touch.distance);
    WorldVec3 place = params.coords;
    // Stops when the surface touches, not the centre: with a touch at 0.5 and a reach of 0.2 the
    // body moves 0.3. If the obstacle is already nearer than the reach, the body stays where it
    // is.
    place.Translate(direction * (isTouching ? std::max(0.0f, touch.distance - reach) : length));
    // A place without a region is beyond the edge of the world. The body then stays where it was
    // and bounces as if off an upright wall facing it.
    const bool isAtEdge = !place.GetRegion();
    if (!isAtEdge) params.coords.Translation(place);

    if (isTouching || isAtEdge) {
        const Vec3 back = Vec3{-direction.x, 0, -direction.z}.Normalized();
        // Walls and the edge of the world all have id 0, so passing straight from one to another
        // isn't a new contact.
        const bool isNew = !body.m_isTouching || body.m_touchedId != touch.otherId;
        if (isNew) Report(index, touch.otherId, kSurfaceDefault, velocity, contacts);
        body.m_linearVelocity = Bounce(params, velocity, isTouching ? touch.normal : back);
    }
    body.m_isTouching = isTouching || isAtEdge;
    body.m_touchedId = touch.otherId;
    return touch.normal.y > kSteepest;
}

// True if the body lies on the ground.
bool PhysicsSystem2::MeetGround(int index, std::vector<Contact>& contacts) {
    PhysicsBody& body = *m_bodies[index];
    PhysicsBodyParams& params = body.m_params;
    // Moves never leave a body without a region, so it is enough that the coordinates given to
    // CreateBody have one.
    const Region& region = *params.coords.GetRegion();
    const Vec3& position = params.coords.GetRegionPosition();
    const Vec3 velocity = body.m_linearVelocity;

    const bool isInWater = position.y < region.GetInfo().water;
    // Reported once, when the centre sinks below the surface; after the body has come out, the
    // next dive counts again.
    if (isInWater && !body.m_isInWater) Report(index, 0, kSurfaceWater, velocity, contacts);
    body.m_isInWater = isInWater;

    // A body that rises from the ground, or glides along it, isn't landing.
    constexpr float kLanding = 0.01f;  // metres per second
    const float lowest = region.GetGroundHeight(position) + GetReach(params, {0, 1, 0});
    // Without the second test an infinite height would count as ground above the body.
    const bool isLow = position.y <= lowest && std::isfinite(lowest);
    const Vec3 normal = isLow ? GetGroundNormal(region, position) : Vec3();
    // On level ground a lying body still passes this test in each step, because gravity has pushed
    // it down since the last one.
    const bool isOnGround = isLow && -velocity.Dot(normal) > kLanding;
    if (isOnGround) {
        if (!body.m_isOnGround) Report(index, 0, kSurfaceDefault, velocity, contacts);
        params.coords.TranslateInRegion({0, lowest - position.y, 0});
        body.m_linearVelocity = Bounce(params, velocity, normal);
        Damp(body.m_angularVelocity, kGroundSpinLoss);
    }
    body.m_isOnGround = isOnGround;
    return isOnGround;
}

void PhysicsSystem2::Report(int index, unsigned otherId, uint32_t surface, const Vec3& velocity,
                            std::vector<Contact>& contacts) const {
    const PhysicsBody& body = *m_bodies[index];
    // The entity pointer stays null until ReportContacts looks up the id. The spin is read here,
    // so this must be called before the ground slows it.
    if (body.m_params.reportsCollisions)
        contacts.push_back({otherId, {nullptr, surface, body.GetCoords(), velocity, body.GetAngularVelocity(), index}});
}

}  // namespace GAME
