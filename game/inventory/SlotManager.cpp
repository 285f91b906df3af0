/*
 * Hands out places on a circle around one character and remembers who holds which. RequestSlot
 * drives it all: it refreshes the positions for the owner's place and the requested radius, frees
 * stale slots, sorts the usable ones by distance and picks the first that passes the tests.
 * Positions are cached for one radius at a time, so each slot also remembers the radius its holder
 * asked for. A nearer requester can displace a holder, whose controller is then told and may ask
 * again; a file-wide id keeps that second request from displacing somebody in turn.
 */
#include "game/inventory/SlotManager.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/graphics/DebugRenderManager.h"
#include "engine/navigation/NavManager.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/character/controller/ControllerBaseCharacter.h"
#include "game/foundation/ObjectHelpers.h"

namespace GAME {

namespace {

// The character that is being told that it lost its slot. It may not displace another in turn, or two could displace
// each other forever.
unsigned s_displacedId = 0;

// LostSlot may lead to another request, and so back to this function, before it returns. The outer
// id is therefore kept and put back instead of being cleared.
void TellDisplaced(const Character& displaced) {
    auto* controller = displaced.GetControllerAs<ControllerBaseCharacter>();
    if (!controller) return;
    const unsigned outerId = std::exchange(s_displacedId, displaced.GetObjectId());
    controller->LostSlot();
    s_displacedId = outerId;
}

// Left squared, because the callers only compare it with other squares.
float GetSquaredDistance(const Character& character, const WorldVec3& place) {
    return (place - character.GetCoords()).LengthSquared();
}

}  // namespace

// The radius of 0 marks the cache as stale. RequestSlot refuses 0, so the next request is sure to
// build the slots; otherwise it could match the old cache and find no slots.
void SlotManager::SetNumSlots(unsigned count) {
    m_numSlots = count;
    m_slots.clear();
    m_cachedRadius = 0;
}

// Slot 0 lies on the +x side, the others follow at equal angles.
WorldVec3 SlotManager::CalculateSlotPosition(unsigned index, float radius) const {
    // This also covers a count of 0, which the next line would divide by.
    if (index >= m_numSlots) return {};
    const float share = static_cast<float>(index) / static_cast<float>(m_numSlots);
    // A share of a full turn in radians. With 8 slots, index 2 has the share 0.25, a quarter turn,
    // and with radius 3 lies 3 metres towards +z.
    const auto angle = static_cast<float>(share * 6.2831854820251465);
    WorldVec3 position = m_owner.GetCoords();
    position.Translate({std::cos(angle) * radius, 0, std::sin(angle) * radius});
    // Must follow the shift, since the floor there may be higher or lower than under the owner.
    position.PutOnFloor();
    return position;
}

void SlotManager::CalculateSlotPositions(float radius) {
    const WorldVec3& center = m_owner.GetCoords();
    // Nothing to do while the owner stands still and the radius stays the same.
    if (radius == m_cachedRadius && center == m_cachedCenter) return;
    m_cachedRadius = radius;
    m_cachedCenter = center;
    // Resizing keeps the existing elements, so holders keep their slots when the owner moves.
    m_slots.resize(m_numSlots);
    for (unsigned i = 0; i < m_numSlots; ++i) m_slots[i].position = CalculateSlotPosition(i, radius);
}

// The stored position fits only the radius of the last request. A holder with another radius is
// measured against the place that it is really heading for.
WorldVec3 SlotManager::GetHoldersPlace(const Slot& slot) const {
    if (slot.holderRadius == m_cachedRadius) return slot.position;
    // The index comes from the address, so `slot` must be an element of `m_slots` and not a copy.
    return CalculateSlotPosition(static_cast<unsigned>(&slot - m_slots.data()), slot.holderRadius);
}

// The requester gives up its own slot too. It can then be given the nearest one again, and it
// never holds two.
void SlotManager::FreeSlots(unsigned requesterId) {
    for (Slot& slot : m_slots) {
        const Character* holder = ObjectManager::GetObject<Character>(slot.holderId);
        if (slot.holderId == requesterId || !holder || !holder->IsAlive()) slot.holderId = 0;
    }
}

bool SlotManager::IsSomebodyStandingAt(const WorldVec3& place, const Character& requester) const {
    std::vector<Character*> nearby;
    // The sphere only gathers candidates; the distance test below decides. With extents of 1 and
    // 0.5, somebody blocks the place if nearer than 1.5, that is below 2.25 squared.
    GetEntitiesInSphere(nearby, place.GetRegion(), {place.GetRegionPosition(), requester.GetExtents()});
    return std::ranges::any_of(nearby, [&](const Character* other) {
        const float apart = other->GetExtents() + requester.GetExtents();
        return other != &requester && other != &m_owner && other->IsAlive() && !other->IsMoving() &&
               GetSquaredDistance(*other, place) < apart * apart;
    });
}

SlotManager::Slot* SlotManager::FindNearest(const std::vector<Candidate>& candidates, const Character& requester,
                                            bool skipMoveTest, bool skipBodyTest) const {
    // The candidates must be sorted by distance, because the first that passes is returned.
    for (const auto& [slot, distance] : candidates) {
        if (!skipBodyTest && IsSomebodyStandingAt(slot->position, requester)) continue;
        if (skipMoveTest || requester.CanMoveTo(slot->position, 0, nullptr)) return slot;
    }
    return nullptr;
}

void SlotManager::RequestSlot(WorldVec3& position, unsigned requesterId, float radius, bool skipMoveTest) {
    // Cleared first, so that every early return reports that there is no slot.
    position = {};
    const Character* requester = ObjectManager::GetObject<Character>(requesterId);
    if (!requester || radius == 0) return;
    CalculateSlotPositions(radius);
    FreeSlots(requesterId);

    std::vector<Candidate> free, held;
    for (Slot& slot : m_slots) {
        if (!NavManager::Get()->IsPointOnPathMesh(slot.position)) continue;
        const float distance = GetSquaredDistance(*requester, slot.position);
        const Character* holder = ObjectManager::GetObject<Character>(slot.holderId);
        if (!holder) {
            // A held slot changes hands only if the requester is strictly nearer. If the holder is
            // 4 metres from its place and the requester 3, then 9 < 16 and it is offered; at equal
            // distance the holder stays.
            free.push_back({&slot, distance});
        } else if (requesterId != s_displacedId && holder->GetExtents() == requester->GetExtents() &&
                   distance < GetSquaredDistance(*holder, GetHoldersPlace(slot))) {
            held.push_back({&slot, distance});
        }
    }
    std::ranges::stable_sort(free, {}, &Candidate::distance);
    std::ranges::stable_sort(held, {}, &Candidate::distance);
    // Somebody may stand in a free slot: players hold none, and a holder needn't stand in its own. Such a slot is given
    // only if there is no other.
    Slot* slot = nullptr;
    // The order is free, then held, both without bodies in the way, and then the same two again
    // with bodies ignored.
    for (const bool skipBodyTest : {false, true}) {
        if (!slot) slot = FindNearest(free, *requester, skipMoveTest, skipBodyTest);
        if (!slot) slot = FindNearest(held, *requester, skipMoveTest, skipBodyTest);
    }
    if (!slot) return;

    const Character* displaced = ObjectManager::GetObject<Character>(slot->holderId);
    slot->holderId = requesterId;
    slot->holderRadius = radius;
    position = slot->position;
    // Comes last, because LostSlot may request a slot again and must find this one already taken.
    if (displaced) TellDisplaced(*displaced);
}

void SlotManager::ReleaseSlot(unsigned requesterId) {
    const auto slot = std::ranges::find(m_slots, requesterId, &Slot::holderId);
    if (slot != m_slots.end()) slot->holderId = 0;
}

// Holders that have died or gone still count until the next request, which frees their slots.
bool SlotManager::IsAnyHeld() const {
    return std::ranges::any_of(m_slots, [](const Slot& slot) { return slot.holderId != 0; });
}

// The circles use the owner's own radius, not that of a request, so they show the directions of
// the slots rather than the exact places.
void SlotManager::DebugRender() const {
    constexpr Color kWhite{1, 1, 1, 1};
    for (unsigned i = 0; i < m_numSlots; ++i) {
        const WorldVec3 place = CalculateSlotPosition(i, m_owner.GetRadius());
        gEngine->GetDebugRenderManager()->RenderCircleXZ(place.GetRegion(), place.GetRegionPosition(), 1, kWhite);
    }
}

unsigned SlotManager::CalculateAllocatedMemory() const {
    return static_cast<unsigned>(m_slots.capacity() * sizeof(Slot));
}

}  // namespace GAME
