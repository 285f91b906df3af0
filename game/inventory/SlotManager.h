#pragma once

#include <string>
#include <vector>

#include "engine/geometry/WorldPosition.h"

namespace GAME {

class Character;

// Slots around one character, so that others who approach it spread out instead of piling up. A holder keeps its slot
// until it releases it, dies, or loses it to a nearer character of the same size. A character owns two managers: for
// attackers and for defenders.
class SlotManager {
public:
    explicit SlotManager(Character& owner) : m_owner(owner) {}
    SlotManager(const SlotManager&) = delete;
    SlotManager& operator=(const SlotManager&) = delete;

    void SetNumSlots(unsigned count);  // frees all slots
    // `position` has no region if no slot is available. The radius is in metres; `skipMoveTest` also accepts slots that
    // the requester can't walk to.
    void RequestSlot(WorldVec3& position, unsigned requesterId, float radius, bool skipMoveTest);
    void ReleaseSlot(unsigned requesterId);
    bool IsAnyHeld() const;
    // Whether a third character keeps the requester from that place.
    bool IsSomebodyStandingAt(const WorldVec3&, const Character& requester) const;
    void DebugRender() const;
    unsigned CalculateAllocatedMemory() const;

private:
    struct Slot {
        unsigned holderId = 0;
        float holderRadius = 0;  // the radius that its holder has requested
        WorldVec3 position;      // at the radius of the last request
    };
    struct Candidate {
        Slot* slot;
        float distance;  // squared, from the requester
    };

    WorldVec3 CalculateSlotPosition(unsigned index, float radius) const;
    void CalculateSlotPositions(float radius);
    WorldVec3 GetHoldersPlace(const Slot&) const;
    void FreeSlots(unsigned requesterId);
    Slot* FindNearest(const std::vector<Candidate>&, const Character& requester, bool skipMoveTest,
                      bool skipBodyTest) const;

    Character& m_owner;
    std::vector<Slot> m_slots;  // none until the first request
    WorldVec3 m_cachedCenter;   // the centre and radius for which the positions were computed
    float m_cachedRadius = 0;
    unsigned m_numSlots = 0;
};

}  // namespace GAME
