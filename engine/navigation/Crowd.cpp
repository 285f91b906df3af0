#include "engine/navigation/Crowd.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/Prefetch.h"
#include "engine/navigation/NavManager.h"
#include "engine/navigation/PathSearch.h"
#include "engine/world/Actor.h"
#include "engine/world/World.h"

namespace GAME {

constexpr int kSecond = 1000;       // ms
constexpr int kStuckMs = 1500;      // blocked by a standing walker for this long, a walker gives up
constexpr int kOccupiedMs = 200;    // kept from its goal by a walker who stands there, it stops after this long
constexpr int kPatienceMs = 3000;   // blocked by moving walkers for this long, a walker pushes through
constexpr double kProgress = 0.01;  // metres that count as progress

// --- Orders ----------------------------------------------------------------------------------------------------------

void Crowd::Add(Actor& actor) {
    if (actor.m_walker >= 0) return;
    if (m_unused.empty()) {
        m_unused.push_back(static_cast<int>(m_walkers.size()));
        m_walkers.emplace_back();
    }
    const int index = m_unused.back();
    m_unused.pop_back();
    actor.m_walker = index;
    m_walkers[index].actor = &actor;
    NotePlace(index);
    Enter(index, State::Halted);

    CROWD::CrowdAgentParams params;
    params.radius = actor.GetExtents();
    params.height = actor.GetHeight();
    actor.CrowdAgentCreated(actor.GetCoords().GetRegionPosition(), actor.GetMotion(), params);
    if (IsStill(index, actor)) SetParams(index, params);
}

void Crowd::Remove(Actor& actor) {
    const int index = std::exchange(actor.m_walker, -1);
    if (index < 0) return;
    m_walkers[index] = {.isActive = m_walkers[index].isActive};
    m_grid.Remove(index);
    m_unused.push_back(index);
}

bool Crowd::Move(const Actor& actor, const Path& path, float speed) {
    const int index = actor.m_walker;
    if (index < 0 || path.points.empty()) return false;
    Walker& walker = m_walkers[index];
    walker.path.clear();
    for (const WorldVec3& point : path.points) walker.path.push_back(m_mesh.Locate(point));
    walker.next = walker.path.size() > 1 ? 1 : 0;
    walker.progress = {};
    ++walker.order;
    NotePlace(index);
    Enter(index, State::Walking);
    SetSpeed(actor, speed);
    return true;
}

static Vec3 GetDirection(const PathSpot& from, const PathSpot& to) {
    const double distance = GetDistance(from, to);
    if (!(distance > 0)) return {};
    return {static_cast<float>((to.x - from.x) / distance), 0, static_cast<float>((to.z - from.z) / distance)};
}

// The walker's progress is carried over, so that one that is blocked gives up even though its goal moves. It may have
// just reached the end of the old path, or the pack around its old goal, and must not stop there.
bool Crowd::Redirect(const Actor& actor, const Path& path) {
    const int index = actor.m_walker;
    if (index < 0) return false;
    const Walker& walker = m_walkers[index];
    const double wayLeft = GetWayLeft(walker, walker.spot);
    Progress progress = walker.progress;
    if (!Move(actor, path, walker.speed)) return false;
    progress.leastLeft += GetWayLeft(walker, walker.spot) - wayLeft;
    progress.hindrance = Hindrance::Nobody;
    m_walkers[index].progress = progress;
    walker.actor->SetMotion(GetDirection(walker.spot, walker.path[walker.next]) * walker.speed);
    return true;
}

void Crowd::SetSpeed(const Actor& actor, float speed) {
    if (actor.m_walker < 0 || m_walkers[actor.m_walker].state != State::Walking) return;
    m_walkers[actor.m_walker].speed = std::isfinite(speed) ? std::max(speed, 0.0f) : 0;
}

void Crowd::Stop(const Actor& actor) {
    if (actor.m_walker < 0 || m_walkers[actor.m_walker].state != State::Walking) return;
    Walker& walker = m_walkers[actor.m_walker];
    walker.state = State::Halted;
    walker.path.clear();
    ++walker.order;
    walker.actor->SetMotion({});
}

// The slower, the better it looks, but it should be over before the walker's next move.
bool Crowd::Correct(const Actor& actor, const WorldVec3& place) {
    constexpr int kLeastMs = 300, kMsPerMetre = 200;
    const int index = actor.m_walker;
    if (index < 0) return false;
    Walker& walker = m_walkers[index];
    const PathSpot &from = walker.spot, to = m_mesh.Locate(place);
    if (!m_mesh.CanStep(from, to)) return false;
    const int ms = std::max(kLeastMs, static_cast<int>(GetDistance(from, to) * kMsPerMetre));
    walker.correction = {static_cast<float>(to.x - from.x), static_cast<float>(to.z - from.z), ms};
    if (walker.state != State::Walking) Enter(index, State::Halted);
    return true;
}

// Also called for the crowd's own moves, and for turns on the spot.
void Crowd::CoordsChanged(const Entity& entity) {
    const int index = entity.m_walker;
    Walker& walker = m_walkers[index];
    if (walker.place == entity.GetCoords()) return;
    NotePlace(index);
    walker.correction = {};
    walker.jostledMs = 0;
    walker.isDisplaced = true;
    if (walker.state == State::Walking) return;
    walker.path.clear();
    Enter(index, State::Halted);
}

void Crowd::Enter(int index, State state) {
    m_walkers[index].state = state;
    if (!std::exchange(m_walkers[index].isActive, true)) m_active.push_back(index);
}

void Crowd::SetParams(int index, const CROWD::CrowdAgentParams& params) {
    m_walkers[index].params = params;
    m_grid.Place(index, m_grid.GetSpot(index), params.radius);
}

void Crowd::NotePlace(int index) {
    Walker& walker = m_walkers[index];
    walker.place = walker.actor->GetCoords();
    walker.spot = m_mesh.Locate(walker.place);
    walker.isDisplaced = false;
    m_grid.Place(index, walker.spot, walker.params.radius);
}

// --- The frame -------------------------------------------------------------------------------------------------------

void Crowd::Update(int elapsedMs) {
    TellOnceASecond(elapsedMs);
    // Walkers and obstacles added by a callback are handled in the next frame.
    const size_t count = m_active.size(), numObstacles = m_newObstacles.size();
    size_t numKept = 0;
    for (size_t i = 0; i < count; ++i) {
        PrefetchWalkers(i + 1, count);
        const int index = m_active[i];
        TakeTurn(index, elapsedMs);
        m_walkers[index].isActive = m_walkers[index].state != State::Resting;
        if (m_walkers[index].isActive) m_active[numKept++] = index;
    }
    m_active.erase(m_active.begin() + numKept, m_active.begin() + count);
    m_newObstacles.erase(m_newObstacles.begin(), m_newObstacles.begin() + numObstacles);
}

void Crowd::PrefetchWalkers(size_t next, size_t count) const {
    // Prefetches in stages: each stage reads what the previous one fetched some iterations earlier.
    if (next + 8 < count) Prefetch(&m_walkers[m_active[next + 8]], sizeof(Walker));
    if (next + 4 < count) {
        const Walker& walker = m_walkers[m_active[next + 4]];
        Prefetch(walker.actor, Entity::kSizeForMove);
        Prefetch(walker.path.data(), sizeof(PathSpot));
    }
    if (const Actor* actor = next + 1 < count ? m_walkers[m_active[next + 1]].actor : nullptr) {
        gEngine->GetWorld()->PrefetchNeighbours(*actor);
        actor->PrefetchForMove();
    }
}

// Gives each walker a CrowdAgentUpdate once a second, spread evenly over the frames.
void Crowd::TellOnceASecond(int elapsedMs) {
    m_tellShare += m_walkers.size() * std::clamp(elapsedMs, 0, kSecond);
    for (; m_tellShare >= kSecond; m_tellShare -= kSecond) {
        const int index = static_cast<int>(m_nextToTell++ % m_walkers.size());
        Actor* actor = m_walkers[index].actor;
        if (!actor) continue;
        CROWD::CrowdAgentParams params = m_walkers[index].params;
        actor->CrowdAgentUpdate(params);
        if (!IsStill(index, *actor)) continue;
        SetParams(index, params);
        NoteAppearance(index);
    }
}

// Somebody may stand by now where a walker was invisible or disabled.
void Crowd::NoteAppearance(int index) {
    Walker& walker = m_walkers[index];
    const bool tookGround = std::exchange(walker.tookGround, TakesGround(index));
    if (walker.tookGround && !tookGround && walker.state == State::Resting) Enter(index, State::Halted);
}

void Crowd::TakeTurn(int index, int elapsedMs) {
    GoOnCorrecting(index, elapsedMs);
    switch (m_walkers[index].state) {
        case State::Resting:
            return;
        case State::Walking:
            Walk(index, elapsedMs);
            return MakeRoom(index, elapsedMs);
        case State::Halted:
            // A walker that is displaced every frame, by a leap or a push, makes room only once that has ended.
            if (std::exchange(m_walkers[index].isDisplaced, false) || m_walkers[index].correction.ms > 0) return;
            m_walkers[index].state = State::Resting;
            return MakeRoom(index, elapsedMs);
        case State::SeekingRoom:
            return SeekRoom(index);
        case State::SteppingAside:
            return StepAside(index, elapsedMs);
    }
}

// A walker follows its path meanwhile. One that stands is left in its new place, and others make room there.
void Crowd::GoOnCorrecting(int index, int elapsedMs) {
    Walker& walker = m_walkers[index];
    Correction& left = walker.correction;
    if (left.ms == 0) return;
    const float share = std::min(1.0f, static_cast<float>(elapsedMs) / static_cast<float>(left.ms));
    const PathSpot from = walker.spot, to{from.x + left.x * share, from.z + left.z * share, from.floor};
    left = {left.x * (1 - share), left.z * (1 - share), std::max(left.ms - elapsedMs, 0)};
    const bool isUnderWay = walker.state == State::Walking && walker.next < walker.path.size();
    if (!m_mesh.CanStep(from, to) || (isUnderWay && !RejoinPath(walker, to))) return;
    const bool isInPlace = walker.state == State::Halted && left.ms == 0;
    if (isInPlace) walker.state = State::Resting;
    m_grid.Place(index, to, walker.params.radius);
    PutAt(index, to, walker.actor->GetCoords().GetRegionCoords());
    if (isInPlace) MakeRoomFor(index, elapsedMs);
}

// --- Walking ---------------------------------------------------------------------------------------------------------

void Crowd::Walk(int index, int elapsedMs) {
    Walker& walker = m_walkers[index];
    Actor& actor = *walker.actor;
    if (!actor.IsInWorld() || walker.spot.floor < 0 || !KeepPathOpen(index)) return EndOrder(index, false);
    if (walker.progress.hindrance == Hindrance::Pack) return EndOrder(index, true);  // it can't get any closer

    const PathSpot start = walker.spot, spot = Advance(walker, elapsedMs);
    const bool reached = walker.next == walker.path.size();
    const bool isStuck = !reached && IsStuck(walker, spot, elapsedMs);
    const unsigned order = walker.order;

    if (const Vec3 direction = GetDirection(start, spot); direction != Vec3()) {
        const Vec3 velocity = direction * walker.speed;
        actor.SetMotion(velocity);
        const Vec3 course = ChooseFacing(walker, spot, direction, elapsedMs);
        // Whoever arrives has no time left to turn in.
        const Vec3 facing = reached ? course : actor.CrowdAgentTurn(course, elapsedMs);
        const Coords axes{.right = {facing.z, 0, -facing.x}, .forward = facing};
        if (!PutAt(index, spot, axes)) return EndOrder(index, false);
        if (IsStill(index, actor)) actor.CrowdAgentMoved(actor.GetCoords().GetRegionPosition(), velocity);
        // The callbacks may have removed the walker, stopped it or given it a new order.
        if (!IsStill(index, actor) || m_walkers[index].order != order) return;
    }
    // When another walker occupies the goal, a step away from it counts as arrival.
    const Walker& now = m_walkers[index];
    if (reached || isStuck)
        EndOrder(index, reached || GetDistance(spot, now.path.back()) <= now.params.radius + PathMesh::kReach);
}

// Searches again for a walker that was displaced, or whose path a new obstacle blocks. False if there is no path.
bool Crowd::KeepPathOpen(int index) {
    Walker& walker = m_walkers[index];
    if (!std::exchange(walker.isDisplaced, false) && !IsPathClosed(walker)) return true;
    if (m_search.Find(walker.spot, walker.path.back(), 0) != PathSearch::Result::Found) return false;
    walker.path = m_search.GetPath();
    walker.next = 1;
    walker.progress = {};
    return true;
}

bool Crowd::IsPathClosed(const Walker& walker) {
    for (const unsigned obstacle : m_newObstacles) {
        const PathSpot* from = &walker.spot;
        for (size_t i = walker.next; i < walker.path.size(); from = &walker.path[i++]) {
            if (m_mesh.IsInTheWay(obstacle, *from, walker.path[i])) return true;
        }
    }
    return false;
}

// Advances past the corners that the walker reaches in this time, and returns its new spot.
PathSpot Crowd::Advance(Walker& walker, int elapsedMs) {
    PathSpot spot = walker.spot;
    for (double left = double(walker.speed) * elapsedMs / kSecond; walker.next < walker.path.size(); ++walker.next) {
        const PathSpot& next = walker.path[walker.next];
        const double distance = GetDistance(spot, next);
        if (distance > left) return GetSpotBetween(spot, next, left / distance);
        left -= distance;
        spot = next;
    }
    return spot;
}

double Crowd::GetWayLeft(const Walker& walker, const PathSpot& spot) {
    const auto rest = std::span(walker.path).subspan(std::min(walker.next, walker.path.size()));
    return rest.empty() ? 0 : GetDistance(spot, rest.front()) + GetLength(rest);
}

// Only standing walkers make a walker give up; moving ones don't.
bool Crowd::IsStuck(Walker& walker, const PathSpot& spot, int elapsedMs) {
    const double left = GetWayLeft(walker, spot);
    Progress& progress = walker.progress;
    const Hindrance hindrance = std::exchange(progress.hindrance, Hindrance::Nobody);
    progress.frontality = 0;
    if (left < progress.leastLeft - kProgress || walker.speed == 0) {
        progress = {.leastLeft = left, .pushesThrough = progress.pushesThrough};
        return false;
    }
    progress.noGainMs += elapsedMs;
    if (progress.noGainMs >= kPatienceMs) progress.pushesThrough = true;
    const bool isOccupied = hindrance == Hindrance::Occupant;
    if (hindrance == Hindrance::Bystander || isOccupied) progress.blockedMs += elapsedMs;
    return progress.blockedMs >= (isOccupied ? kOccupiedMs : kStuckMs);
}

// Does nothing and returns false if the ground there isn't loaded. Otherwise runs the actor's callbacks.
bool Crowd::PutAt(int index, const PathSpot& spot, const Coords& axes) {
    const WorldVec3 place = m_mesh.GetPlace(spot);
    if (!place.GetRegion()) return false;
    Walker& walker = m_walkers[index];
    walker.place = place;
    walker.spot = m_mesh.Locate(place);  // rounded like the actor's coordinates
    if (walker.state == State::Walking) m_grid.Place(index, walker.spot, walker.params.radius);
    gEngine->GetWorld()->SetCoords(walker.actor, WorldCoords(place, axes));
    return true;
}

void Crowd::EndOrder(int index, bool reached) {
    Actor& actor = *m_walkers[index].actor;
    m_walkers[index].state = State::Halted;
    if (!reached) m_walkers[index].path.clear();
    actor.SetMotion({});
    actor.CrowdAgentPathEnded(reached);
}

}  // namespace GAME
