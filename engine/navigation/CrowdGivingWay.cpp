// Separates overlapping walkers. A moving walker goes around the other. A standing one steps to unoccupied ground
// without pushing anyone, so a pack comes to rest after one such step each.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/navigation/Crowd.h"
#include "engine/network/ConnectionManager.h"
#include "engine/world/Actor.h"

namespace GAME {

namespace {

constexpr double kTouch = 0.01;    // metres by which two walkers may overlap
constexpr double kSqueeze = 0.15;  // the overlap allowed when a walker would have to leave its neighbours to get free
constexpr double kWedged = 0.3;    // metres of overlap, left from earlier steps, at which a pack has no gap
constexpr int kOneSideMs = 200;    // blocked by a standing walker for this long, a walker keeps to one side of it
constexpr int kJostledMs = 300;    // after it last had to go around another walker
constexpr double kTrail = 0.5;     // metres at which its trail is drawn along behind a jostled walker
constexpr double kAsideSpeed = 3;  // metres per second, at least
constexpr double kPartingTime = 0.2;    // seconds that two take to part who walk the same way
constexpr double kLongestAside = 1.5;   // seconds
constexpr double kFarthestRoom = 40;    // metres; without room within this radius a walker stays where it is
constexpr double kCornerCutting = 2.5;  // metres from a corner within which a jostled walker may skip it

struct Heading {
    double x, z;
};

// In which a walker leaves the spot of another, in radians. No other walker has the same on any machine, or players who
// arrive there at once would leave it together, each on his own machine.
double GetOwnDirection(const Actor& walker) { return walker.GetObjectId(); }

Heading GetHeading(const PathSpot& from, const PathSpot& to, const Actor& walker) {
    const double distance = GetDistance(from, to);
    if (distance == 0) return {std::cos(GetOwnDirection(walker)), std::sin(GetOwnDirection(walker))};
    return {(to.x - from.x) / distance, (to.z - from.z) / distance};
}

}  // namespace

bool Crowd::TakesGround(int index) const {
    const Actor* actor = m_walkers[index].actor;
    return actor && actor->IsInWorld() && actor->IsEnabled() && actor->IsVisible() && !actor->PhysicsIsSimulated() &&
           actor->GetCrowdGroup() >= 0;
}

// Only a walker that has moved checks for overlaps, so a resting crowd costs nothing.
void Crowd::MakeRoom(int index, int elapsedMs) {
    if (!TakesGround(index)) return;
    m_grid.FindOverlapping(m_touching, index, m_walkers[index].spot, kTouch);
    const auto isWalking = [&](int other) { return m_walkers[other].state == State::Walking; };
    if (std::ranges::none_of(m_touching, isWalking)) m_walkers[index].progress.pushesThrough = false;
    for (const int other : m_touching) {
        const auto [first, second] = std::minmax(index, other, [&](int a, int b) { return LeavesSpotTo(a, b); });
        if (GivesWay(first, second)) {
            GiveWay(first, second, elapsedMs);
        } else if (GivesWay(second, first)) {
            GiveWay(second, first, elapsedMs);
        }
    }
}

// Of two who have arrived in the same spot, the same one leaves it on all machines, whoever came first there.
bool Crowd::LeavesSpotTo(int index, int other) const {
    const Actor *actor = m_walkers[index].actor, *otherActor = m_walkers[other].actor;
    const bool areInOneSpot = GetDistance(m_grid.GetSpot(index), m_grid.GetSpot(other)) == 0;
    return areInOneSpot && actor && otherActor && actor->GetObjectId() > otherActor->GetObjectId();
}

// Earlier callbacks may have moved or removed either walker, and the callback made here may do so too.
bool Crowd::GivesWay(int index, int other) {
    const auto areInEachOther = [&] {
        return m_grid.GetOverlap(index, other) >= kTouch && TakesGround(index) && TakesGround(other);
    };
    const auto getState = [&](int walker) {
        return m_walkers[walker].state == State::Walking ? CROWD::kMoving : CROWD::kStanding;
    };
    const auto isRooted = [&](int walker) { return (m_walkers[walker].params.flags & CROWD::kRooted) != 0; };
    if (!areInEachOther() || isRooted(index) || RunsThrough(index, other)) return false;
    const bool isPassed = m_walkers[index].state == State::Walking && RunsThrough(other, index);
    return isPassed || isRooted(other) ||
           (m_walkers[index].actor->CrowdAgentDepenetrate(getState(index), index, getState(other), other) &&
            areInEachOther());
}

// Lighter companions don't divert whoever is on the move, unless they stand where he is going: a player's pets would
// push him about.
bool Crowd::RunsThrough(int index, int other) const {
    const CROWD::CrowdAgentParams &own = m_walkers[index].params, &others = m_walkers[other].params;
    const bool areCompanions = own.avoidGroup == others.avoidGroup && (own.avoidMask & others.avoidGroup) == 0;
    if (m_walkers[index].state != State::Walking || !areCompanions || own.weight <= others.weight) return false;
    const Hindrance hindrance = GetHindrance(index, other, /*elapsedMs=*/0);
    return hindrance == Hindrance::Walker || hindrance == Hindrance::Bystander;
}

// The walker stands where its own machine has put it, so those of this machine step out of it. A slight overlap is
// left, or fighters would slide about during their blows.
void Crowd::MakeRoomFor(int index, int elapsedMs) {
    constexpr double kSlight = 0.3;  // metres
    m_grid.FindOverlapping(m_touching, index, m_walkers[index].spot, kSlight);
    for (const int other : m_touching) {
        const Actor* actor = m_walkers[other].actor;
        const bool isOurs = actor && GetConnections().IsControlledHere(actor->GetObjectId());
        if (isOurs && GivesWay(other, index)) GiveWay(other, index, elapsedMs);
    }
}

void Crowd::GiveWay(int index, int other, int elapsedMs) {
    const Walker& walker = m_walkers[index];
    const bool stands = walker.state == State::Resting || walker.state == State::Halted;
    if (walker.isDisplaced || (stands && walker.correction.ms > 0)) return;
    if (stands) return StepOutOf(index, other);
    const bool pushesThrough = walker.progress.pushesThrough && m_walkers[other].state == State::Walking;
    if (walker.state == State::Walking && !pushesThrough) GoAround(index, other, elapsedMs);
}

// --- Moving walkers --------------------------------------------------------------------------------------------------

// Steps away from the other walker, and equally far sideways. Beside one who walks too, none of it leads ahead, or the
// two would be faster than one alone.
void Crowd::GoAround(int index, int other, int elapsedMs) {
    Walker& walker = m_walkers[index];
    if (walker.next == walker.path.size()) return;
    const PathSpot from = walker.spot;
    const Heading away = GetHeading(m_grid.GetSpot(other), from, *walker.actor);
    const Heading course = GetHeading(from, walker.path[walker.next], *walker.actor);
    if (const double frontality = -(away.x * course.x + away.z * course.z); frontality > walker.progress.frontality) {
        walker.progress.frontality = frontality;
        walker.progress.hindrance = GetHindrance(index, other, elapsedMs);
    }

    const double side = ChooseSide(index, other, away.x * course.z - away.z * course.x < 0 ? -1 : 1);
    const double step = std::min(m_grid.GetOverlap(index, other), GetSpeedAside(index, other) * elapsedMs / 1000);
    const Heading aside{away.x - side * away.z, away.z + side * away.x};
    const bool isOtherWalking = m_walkers[other].state == State::Walking;
    const double ahead = isOtherWalking ? std::max(aside.x * course.x + aside.z * course.z, 0.0) : 0;
    const PathSpot to{from.x + (aside.x - ahead * course.x) * step, from.z + (aside.z - ahead * course.z) * step,
                      from.floor};
    if (!m_mesh.CanStep(from, to) || !RejoinPath(walker, to)) return;
    NoteJostling(walker);
    PutAt(index, to, walker.actor->GetCoords().GetRegionCoords());
}

// As fast as the two approach each other: a pack that runs the same way would hop to and fro if it hurried. Who is
// lighter hurries, or pets would run inside their master.
double Crowd::GetSpeedAside(int index, int other) const {
    const Walker &walker = m_walkers[index], &hindrance = m_walkers[other];
    const double fastest = std::max<double>(kAsideSpeed, walker.speed);
    if (walker.params.weight < hindrance.params.weight) return fastest;
    const Vec3 approach = walker.actor->GetMotion() - hindrance.actor->GetMotion();
    return std::min(fastest, std::max<double>(approach.Length(), m_grid.GetOverlap(index, other) / kPartingTime));
}

void Crowd::NoteJostling(Walker& walker) {
    const PathSpot& spot = walker.spot;
    const Vec3 forward = walker.actor->GetCoords().GetForward();
    if (walker.jostledMs <= 0) walker.trail = {spot.x - forward.x * kTrail, spot.z - forward.z * kTrail, spot.floor};
    walker.jostledMs = kJostledMs;
}

// A jostled walker is pushed to and fro, and would whirl round if it faced each of its steps. It faces where it gets.
Vec3 Crowd::ChooseFacing(Walker& walker, const PathSpot& spot, const Vec3& direction, int elapsedMs) {
    if (walker.jostledMs <= 0) return direction;
    walker.jostledMs -= elapsedMs;
    const PathSpot from = walker.trail;
    const double distance = GetDistance(from, spot);
    if (distance == 0) return direction;
    walker.trail = GetSpotBetween(spot, from, std::min(kTrail / distance, 1.0));
    return {static_cast<float>((spot.x - from.x) / distance), 0, static_cast<float>((spot.z - from.z) / distance)};
}

// The side on which the path continues can change with each step. So a walker that gets nowhere keeps to one side,
// where no obstacle stands beside the other.
double Crowd::ChooseSide(int index, int other, double pathSide) {
    Progress& progress = m_walkers[index].progress;
    const bool isHeldUp = progress.blockedMs >= kOneSideMs;
    if (progress.chosenSide == 0 && isHeldUp)
        progress.chosenSide = HasRoomBeside(other, index, pathSide) ? pathSide : -pathSide;
    return progress.chosenSide != 0 ? progress.chosenSide : pathSide;
}

// Aims the walker at a corner of its path that it can reach from there. All paths around a corner bend at the same
// spot, and not every walker can reach it, so one that is near a corner and sees beyond it has passed it.
bool Crowd::RejoinPath(Walker& walker, const PathSpot& from) {
    const PathSpot& corner = walker.path[walker.next];
    const bool isAtCorner = walker.next + 1 < walker.path.size() && GetDistance(from, corner) < kCornerCutting;
    if (!isAtCorner || !m_mesh.IsFree(from, walker.path[walker.next + 1])) return m_mesh.IsFree(from, corner);
    ++walker.next;
    return true;
}

// Whether obstacles leave room for the walker on that side of the other.
bool Crowd::HasRoomBeside(int other, int index, double side) {
    const PathSpot &spot = m_grid.GetSpot(other), &from = m_walkers[index].spot;
    const Heading towards = GetHeading(spot, from, *m_walkers[index].actor);
    const double apart = GetDistance(spot, from) + m_grid.GetOverlap(index, other);
    return m_mesh.IsFree({spot.x - side * towards.z * apart, spot.z + side * towards.x * apart, spot.floor});
}

Crowd::Hindrance Crowd::GetHindrance(int index, int other, int elapsedMs) const {
    const Walker &walker = m_walkers[index], &hindrance = m_walkers[other];
    if (hindrance.state == State::Walking) return Hindrance::Walker;
    const PathSpot& goal = walker.path.back();
    const double overlap = m_grid.GetOverlap(index, other);
    const bool hasSameGoal = !hindrance.path.empty() && GetDistance(hindrance.path.back(), goal) <= PathMesh::kReach;
    const bool isWedged = overlap > double(walker.speed) * elapsedMs / 1000 + kWedged;
    if (hasSameGoal && isWedged) return Hindrance::Pack;
    const double nearest = GetDistance(m_grid.GetSpot(other), m_grid.GetSpot(index)) + overlap;
    return GetDistance(m_grid.GetSpot(other), goal) < nearest ? Hindrance::Occupant : Hindrance::Bystander;
}

// --- Standing walkers ------------------------------------------------------------------------------------------------

void Crowd::StepOutOf(int index, int other) {
    Walker& walker = m_walkers[index];
    const PathSpot& from = walker.spot;
    const Heading away = GetHeading(m_grid.GetSpot(other), from, *walker.actor);
    const double overlap = m_grid.GetOverlap(index, other);
    if (TryToClaim(index, {from.x + away.x * overlap, from.z + away.z * overlap, from.floor})) return;
    if (overlap <= kSqueeze) return;
    walker.searchedRadius = 0;
    Enter(index, State::SeekingRoom);
}

// Tries one ring of spots per frame. Outer rings are coarser, so that none has more than about fifty spots.
void Crowd::SeekRoom(int index) {
    Walker& walker = m_walkers[index];
    if (!TakesGround(index) || walker.searchedRadius > kFarthestRoom || !IsTaken(index, walker.spot, kSqueeze)) {
        walker.state = State::Resting;
        return;
    }
    const double spacing = std::max(0.25, walker.searchedRadius / 8);
    walker.searchedRadius += spacing;
    const double turn = spacing / walker.searchedRadius, first = GetOwnDirection(*walker.actor);
    for (double angle = 0; angle < 2 * std::numbers::pi; angle += turn) {
        if (TryToClaim(index, GetSpotAround(walker.spot, walker.searchedRadius, first + angle))) return;
    }
}

bool Crowd::IsTaken(int index, const PathSpot& spot, double depth) {
    m_grid.FindOverlapping(m_takers, index, spot, depth);
    return std::ranges::any_of(m_takers, [&](int other) { return TakesGround(other); });
}

// Once a spot is claimed, other walkers treat the walker as standing there.
bool Crowd::TryToClaim(int index, const PathSpot& spot) {
    Walker& walker = m_walkers[index];
    if (IsTaken(index, spot, kTouch) || !m_mesh.CanStep(walker.spot, spot)) return false;
    m_grid.Place(index, spot, walker.params.radius);
    walker.speed = static_cast<float>(std::max(kAsideSpeed, GetDistance(walker.spot, spot) / kLongestAside));
    Enter(index, State::SteppingAside);
    return true;
}

void Crowd::StepAside(int index, int elapsedMs) {
    Walker& walker = m_walkers[index];
    const PathSpot claim = m_grid.GetSpot(index);
    const double left = GetDistance(walker.spot, claim), step = double(walker.speed) * elapsedMs / 1000;
    const PathSpot to = step < left ? GetSpotBetween(walker.spot, claim, step / left) : claim;
    if (to == claim) walker.state = State::Halted;
    const bool isOpen = TakesGround(index) && m_mesh.IsFree(walker.spot, to);
    if (isOpen && PutAt(index, to, walker.actor->GetCoords().GetRegionCoords())) return;
    NotePlace(index);  // gives up the claim
    walker.state = State::Halted;
}

}  // namespace GAME
