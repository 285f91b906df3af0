#pragma once

#include <optional>
#include <utility>

#include "engine/geometry/WorldPosition.h"

namespace GAME {

struct PlayerOrder {
    enum class Giver { Key, SecondaryButton, PrimaryButton, Stick };

    Giver giver = Giver::Key;
    bool isHeldOn = false;  // a button or stick that stays down repeats it in every frame
    unsigned skillId = 0;   // 0: to use the target or, without one, to go to the place
    unsigned targetId = 0;
    WorldVec3 place;
    bool standStill = false;

    bool IsForThing() const { return skillId == 0 && targetId != 0; }  // or for an NPC
};

// What a player has told his character to do, faster than it can be done. The player's controller owns it, and its
// states carry it out: the current order has set the state, and at most one other comes after it. `Judge` is the rule.
class PlayerOrders {
public:
    using Giver = PlayerOrder::Giver;

    // What the character does for the current order. Who rests is in the stage `Acts`, too.
    enum class Stage { Acts, Moves, Waits, Charges, Channels };
    // `AfterNext` also gives the current order's place to the one that comes after it.
    enum class Answer { AtOnce, AfterCurrent, AfterNext, Dropped };
    Answer Judge(const PlayerOrder&, Stage, bool isStrikeNear) const;

    // --- The latest input, from which an order is made ---------------------------------------------------------------
    void Hear(Giver giver, bool isHeldOn) { m_heard = {.giver = giver, .isHeldOn = isHeldOn}; }
    void HearStick(const Vec3& direction, Stage);
    PlayerOrder Make(unsigned skillId, unsigned targetId, const WorldVec3& place, bool standStill) const {
        return {m_heard.giver, m_heard.isHeldOn, skillId, targetId, place, standStill};
    }

    // --- Orders ------------------------------------------------------------------------------------------------------
    void Accept(unsigned skillId, unsigned targetId);  // the latest input sets the state, and nothing comes after it
    void Append(const PlayerOrder&);
    bool HasNext() const { return m_next.has_value(); }
    std::optional<PlayerOrder> TakeNext() { return std::exchange(m_next, {}); }

private:
    PlayerOrder m_heard, m_current;
    std::optional<PlayerOrder> m_next;
    int m_steeredAt = 0;    // game time
    Vec3 m_stickDirection;  // right after the newest order; zero: not known yet
};

}  // namespace GAME
