#include "engine/navigation/Crowd.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/Prefetch.h"
#include "engine/navigation/NavManager.h"
#include "engine/navigation/PathSearch.h"
#include "engine/world/Actor.h"
#include "engine/world/World.h"

namespace GAME {

constexpr int kSecond = 1000;  // ms
constexpr int kStuckMs = 1500;
constexpr double kProgress = 0.01;  // metres that count as getting on
constexpr double kTouch = 0.01;     // metres by which two may overlap
constexpr double kAsideSpeed = 3;   // metres per second

void Crowd::Add(Actor& actor) {
    if (Find(actor)) return;
    if (m_unused.empty()) {
        m_unused.push_back(static_cast<int>(m_walkers.size()));
        m_walkers.emplace_back();
    }
    const int index = m_unused.back();
    m_unused.pop_back();
    actor.m_walker = index;
    m_walkers[index].actor = &actor;
    Activate(index);

    CROWD::CrowdAgentParams params;
    params.radius = actor.GetExtents();
    params.height = actor.GetHeight();
    actor.CrowdAgentCreated(actor.GetCoords().GetRegionPosition(), actor.GetMotion(), params);
    if (IsStill(index, actor)) m_walkers[index].params = params;
}

void Crowd::Remove(Actor& actor) {
    const int index = std::exchange(actor.m_walker, -1);
    if (index < 0) return;
    const bool isActive = m_walkers[index].isActive;
    m_walkers[index] = Walker();
    m_walkers[index].isActive = isActive;
    m_unused.push_back(index);
}

Crowd::Walker* Crowd::Find(const Actor& actor) { return actor.m_walker < 0 ? nullptr : &m_walkers[actor.m_walker]; }

bool Crowd::Move(const Actor& actor, const Path& path, float speed) {
    Walker* walker = Find(actor);
    if (!walker || path.points.empty()) return false;
    walker->way.clear();
    for (const WorldVec3& point : path.points) walker->way.push_back(m_mesh.Locate(point));
    walker->next = walker->way.size() > 1 ? 1 : 0;
    walker->isMoving = true;
    ++walker->order;
    walker->shortest = std::numeric_limits<double>::infinity();
    walker->stuckMs = 0;
    SetSpeed(actor, speed);
    Activate(static_cast<int>(walker - m_walkers.data()));
    return true;
}

void Crowd::SetSpeed(const Actor& actor, float speed) {
    if (Walker* walker = Find(actor)) walker->speed = std::isfinite(speed) ? std::max(speed, 0.0f) : 0;
}

void Crowd::Stop(const Actor& actor) {
    Walker* walker = Find(actor);
    if (!walker || !walker->isMoving) return;
    walker->isMoving = false;
    ++walker->order;
    walker->actor->SetMotion({});
}

void Crowd::Activate(int index) {
    if (!std::exchange(m_walkers[index].isActive, true)) m_active.push_back(index);
}

void Crowd::Update(int elapsedMs) {
    TellOnceASecond(elapsedMs);
    // Who is added or sent by a callback has its first turn in the next frame.
    const size_t count = m_active.size();
    size_t numKept = 0;
    for (size_t i = 0; i < count; ++i) {
        PrefetchWalkers(i + 1, count);
        const int index = m_active[i];
        if (m_walkers[index].isMoving) Walk(index, elapsedMs);
        if (m_walkers[index].actor && !m_walkers[index].isSettled) MakeRoom(index, elapsedMs);
        m_walkers[index].isActive =
            m_walkers[index].isMoving || (m_walkers[index].actor && !m_walkers[index].isSettled);
        if (m_walkers[index].isActive) m_active[numKept++] = index;
    }
    m_active.erase(m_active.begin() + numKept, m_active.begin() + count);
    m_newObstacles.clear();
}

void Crowd::PrefetchWalkers(size_t next, size_t count) const {
    if (next + 2 < count) {
        const Walker& walker = m_walkers[m_active[next + 2]];
        Prefetch(walker.actor, Entity::kSizeForMove);
        Prefetch(walker.way.data(), sizeof(PathSpot));
    }
    if (next < count) {
        if (const Actor* actor = m_walkers[m_active[next]].actor) gEngine->GetWorld()->PrefetchNeighbours(*actor);
    }
}

// A share of them in each frame.
void Crowd::TellOnceASecond(int elapsedMs) {
    m_tellShare += m_walkers.size() * std::clamp(elapsedMs, 0, kSecond);
    for (; m_tellShare >= kSecond; m_tellShare -= kSecond) {
        const size_t index = m_nextToTell++ % m_walkers.size();
        Actor* actor = m_walkers[index].actor;
        if (!actor) continue;
        CROWD::CrowdAgentParams params = m_walkers[index].params;
        actor->CrowdAgentUpdate(params);
        if (m_walkers[index].actor == actor) m_walkers[index].params = params;
    }
}

void Crowd::Walk(int index, int elapsedMs) {
    Walker& walker = m_walkers[index];
    Actor& actor = *walker.actor;
    PathSpot spot = m_mesh.Locate(actor.GetCoords());
    if (!actor.IsInWorld() || spot.floor < 0 || !FindWayAroundNewObstacles(walker, spot)) return EndOrder(index, false);

    const PathSpot start = spot;
    for (double left = double(walker.speed) * elapsedMs / 1000; walker.next < walker.way.size(); ++walker.next) {
        const PathSpot& next = walker.way[walker.next];
        const double distance = GetDistance(spot, next);
        if (distance > left) {
            spot = GetSpotBetween(spot, next, left / distance);
            break;
        }
        left -= distance;
        spot = next;
    }
    const bool reached = walker.next == walker.way.size();
    const bool isStuck = !reached && IsStuck(walker, spot, elapsedMs);
    const unsigned order = walker.order;

    if (const double distance = GetDistance(start, spot); distance > 0) {
        const WorldVec3 place = m_mesh.GetPlace(spot);
        if (!place.GetRegion()) return EndOrder(index, false);
        const float x = static_cast<float>((spot.x - start.x) / distance),
                    z = static_cast<float>((spot.z - start.z) / distance);
        const Vec3 direction{x, 0, z};
        const Vec3 velocity = direction * walker.speed;
        walker.isSettled = false;
        actor.SetMotion(velocity);
        const Coords coords{.right = {z, 0, -x}, .forward = direction, .origin = place.GetRegionPosition()};
        gEngine->GetWorld()->SetCoords(&actor, {place.GetRegion(), coords});
        if (IsStill(index, actor)) actor.CrowdAgentMoved(place.GetRegionPosition(), velocity);
        // The callbacks may have taken it away, stopped it or sent it elsewhere.
        if (!IsStill(index, actor) || m_walkers[index].order != order) return;
    }
    // With somebody standing in the goal a step beside it is as near as one gets.
    const Walker& now = m_walkers[index];
    if (reached || isStuck)
        EndOrder(index, reached || GetDistance(spot, now.way.back()) <= now.params.radius + PathMesh::kReach);
}

// False: something has closed the way, and there is no other.
bool Crowd::FindWayAroundNewObstacles(Walker& walker, const PathSpot& spot) {
    const auto isClosed = [&] {
        for (const unsigned obstacle : m_newObstacles) {
            const PathSpot* from = &spot;
            for (size_t i = walker.next; i < walker.way.size(); from = &walker.way[i++]) {
                if (m_mesh.IsInTheWay(obstacle, *from, walker.way[i])) return true;
            }
        }
        return false;
    };
    if (m_newObstacles.empty() || !isClosed()) return true;
    if (m_search.Find(spot, walker.way.back(), 0) != PathSearch::Result::Found) return false;
    walker.way = m_search.GetWay();
    walker.next = 1;
    return true;
}

// Somebody who doesn't give way can stand in the goal, or in a passage.
bool Crowd::IsStuck(Walker& walker, const PathSpot& spot, int elapsedMs) {
    double left = GetDistance(spot, walker.way[walker.next]);
    for (size_t i = walker.next + 1; i < walker.way.size(); ++i) left += GetDistance(walker.way[i - 1], walker.way[i]);
    if (left < walker.shortest - kProgress || walker.speed == 0) {
        walker.shortest = left;
        walker.stuckMs = 0;
    } else {
        walker.stuckMs += elapsedMs;
    }
    return walker.stuckMs >= kStuckMs;
}

void Crowd::EndOrder(int index, bool reached) {
    Actor& actor = *m_walkers[index].actor;
    m_walkers[index].isMoving = false;
    actor.SetMotion({});
    actor.CrowdAgentPathEnded(reached);
}

// Parts it from those who stand in it. Only who has moved asks, so a resting crowd costs nothing.
void Crowd::MakeRoom(int index, int elapsedMs) {
    m_walkers[index].isSettled = true;
    const Actor& actor = *m_walkers[index].actor;
    if (!actor.IsInWorld() || actor.GetCrowdGroup() < 0) return;
    m_near.clear();
    const Sphere around{actor.GetCoords().GetRegionPosition(), m_walkers[index].params.radius};
    gEngine->GetWorld()->GetEntitiesInSphere(m_near, actor.GetRegion(), around, false, 2);
    // Callbacks can take walkers away, but the memory of a destroyed one lasts until the end of the frame.
    for (const Entity* entity : m_near) {
        const int other = entity->m_walker;
        if (other < 0 || entity == &actor || GetOverlap(index, other) < kTouch) continue;
        if (GivesWay(index, other)) {
            StepAside(index, other, elapsedMs);
        } else if (IsStill(index, actor) && GivesWay(other, index)) {
            StepAside(other, index, elapsedMs);
        }
        if (!IsStill(index, actor)) return;
    }
}

double Crowd::GetOverlap(int index, int other) {
    const Walker &a = m_walkers[index], &b = m_walkers[other];
    const PathSpot from = m_mesh.Locate(a.actor->GetCoords()), to = m_mesh.Locate(b.actor->GetCoords());
    if (from.floor != to.floor || b.actor->GetCrowdGroup() < 0) return 0;
    return a.params.radius + b.params.radius - GetDistance(from, to);
}

bool Crowd::GivesWay(int index, int other) {
    if (!m_walkers[index].actor || !m_walkers[other].actor) return false;
    const auto state = [&](int walker) { return m_walkers[walker].isMoving ? CROWD::kMoving : CROWD::kStanding; };
    return m_walkers[index].actor->CrowdAgentDepenetrate(state(index), index, state(other), other);
}

// Out of the other; who walks goes around it rather than back.
void Crowd::StepAside(int index, int other, int elapsedMs) {
    if (!m_walkers[index].actor || !m_walkers[other].actor) return;
    Walker& walker = m_walkers[index];
    const PathSpot from = m_mesh.Locate(walker.actor->GetCoords()),
                   centre = m_mesh.Locate(m_walkers[other].actor->GetCoords());
    double x = from.x - centre.x, z = from.z - centre.z;
    const double distance = std::hypot(x, z);
    // Two in the same spot part in a direction of their own.
    x = distance > 0 ? x / distance : std::cos(index);
    z = distance > 0 ? z / distance : std::sin(index);
    if (walker.isMoving) {
        const PathSpot& next = walker.way[walker.next];
        const double side = x * (next.z - from.z) - z * (next.x - from.x) < 0 ? -1 : 1;
        const double awayX = x, awayZ = z;
        x -= side * awayZ;
        z += side * awayX;
    }
    const double speed = std::max<double>(kAsideSpeed, walker.isMoving ? walker.speed : 0);
    const double step = std::min(GetOverlap(index, other), speed * elapsedMs / 1000);
    const PathSpot to{from.x + x * step, from.z + z * step, from.floor};
    if (!m_mesh.IsFree(to) || !m_mesh.IsFree(from, to)) return;
    if (walker.isMoving && !m_mesh.IsFree(to, walker.way[walker.next])) return;
    walker.isSettled = false;
    Activate(index);
    WorldCoords coords = walker.actor->GetCoords();
    coords.Translation(m_mesh.GetPlace(to));
    gEngine->GetWorld()->SetCoords(walker.actor, coords);
}

}  // namespace GAME
