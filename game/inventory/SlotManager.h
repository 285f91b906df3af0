#pragma once

#include <string>
#include <vector>

#include "engine/geometry/WorldPosition.h"

namespace GAME {

class Character;

// Places around one character, so that those who come for it spread instead of piling up. Each keeps its place until it
// gives it back, dies or loses it to somebody nearer of its own size. A character owns two: for attackers and for
// defenders.
class SlotManager {
public:
    explicit SlotManager(Character& owner) : m_owner(owner) {}
    SlotManager(const SlotManager&) = delete;
    SlotManager& operator=(const SlotManager&) = delete;

    void SetNumSlots(unsigned count);  // all free
    // No region when there is no place for the requester. Radius in metres; the last argument takes any place, also one
    // that can't be walked to.
    void RequestSlot(WorldVec3& position, unsigned requesterId, float radius, bool skipMoveTest);
    void ReleaseSlot(unsigned requesterId);
    void DebugRender() const;
    unsigned CalculateAllocatedMemory() const;

private:
    struct Slot {
        unsigned holderId = 0;
        WorldVec3 position;        // at the radius of the last request
        WorldVec3 holderPosition;  // at the radius of its holder's request
    };
    struct Candidate {
        Slot* slot;
        float distance;  // squared, from the requester
    };

    WorldVec3 CalculateSlotPosition(unsigned index, float radius) const;
    void CalculateSlotPositions(float radius);
    void FreeSlots(unsigned requesterId);
    static Slot* FindNearest(std::vector<Candidate>&, const Character& requester, bool skipMoveTest);

    Character& m_owner;
    std::vector<Slot> m_slots;  // none until the first request
    WorldVec3 m_cachedCenter;   // where and for which radius the places were worked out
    float m_cachedRadius = 0;
    unsigned m_numSlots = 0;
};

}  // namespace GAME
