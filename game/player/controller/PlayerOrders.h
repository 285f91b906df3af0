#pragma once

#include <optional>
#include <utility>

#include "engine/geometry/WorldPosition.h"

namespace GAME {

struct PlayerOrder {
    enum class Giver { Key, SecondaryButton, PrimaryButton, Stick };

    Giver giver = Giver::Key;
    bool isHeldOn = false;  // a button or stick that stays down repeats it in every frame
    unsigned skillId = 0;   // 0: to go to the place
    unsigned targetId = 0;
    WorldVec3 place;
    bool standStill = false;
};

// What a player has told his character to do, who can't do it as fast. The player's controller owns it, and its states
// carry it out: the current order has set the state, and at most one other comes after it. The rule:
//
//   - The newest order takes the place of those that wait for the running action.
//   - A skill that was chosen with a key or the secondary button keeps its turn before a strike at somebody near.
//   - What a button or stick repeats because it is held on takes back no order but its own. A stick that is turned or
//     pushed anew gives a new order.
class PlayerOrders {
public:
    using Giver = PlayerOrder::Giver;

    // --- The latest input, which a state accepts or ignores ----------------------------------------------------------
    void Hear(Giver giver, bool isHeldOn) { m_heard = {.giver = giver, .isHeldOn = isHeldOn}; }
    void HearStick(const Vec3& direction, bool isStrikeWaiting);
    bool IsHeldOn() const { return m_heard.isHeldOn; }
    // Whether it only repeats what is older than an order that is still under way. Then it is as if nobody heard it.
    bool IgnoresRepetition(bool isUnderWay);
    PlayerOrder Make(unsigned skillId, unsigned targetId, const WorldVec3& place, bool standStill) const {
        return {m_heard.giver, m_heard.isHeldOn, skillId, targetId, place, standStill};
    }

    // --- Orders ------------------------------------------------------------------------------------------------------
    void Accept(unsigned skillId);  // the latest input sets the state, and nothing comes after it
    void Append(const PlayerOrder& next) { m_next = next; }
    // While the current order waits: whether a strike at somebody near comes after it, or after the next one.
    bool KeepsTurnBefore(const PlayerOrder& strike) const { return KeepsTurn(m_current, strike); }
    bool KeepsNextBefore(const PlayerOrder& strike) const { return m_next && KeepsTurn(*m_next, strike); }
    bool HasNext() const { return m_next.has_value(); }
    std::optional<PlayerOrder> TakeNext() { return std::exchange(m_next, {}); }

private:
    static bool KeepsTurn(const PlayerOrder& earlier, const PlayerOrder& strike);

    PlayerOrder m_heard, m_current;
    std::optional<PlayerOrder> m_next;
    int m_steeredAt = 0;    // game time
    Vec3 m_stickDirection;  // right after the current order; zero: not known yet
};

}  // namespace GAME
