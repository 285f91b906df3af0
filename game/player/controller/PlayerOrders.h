#pragma once

#include <array>
#include <optional>
#include <utility>

#include "engine/geometry/WorldPosition.h"

namespace GAME {

struct PlayerOrder {
    enum class Giver { Key, SecondaryButton, PrimaryButton, Stick };

    Giver giver = Giver::Key;
    int press = 0;          // the number of the press for which it is given: the higher, the newer
    bool isHeldOn = false;  // a button or stick that stays down repeats it in every frame
    unsigned skillId = 0;   // 0: to use the target or, without one, to go to the place
    unsigned targetId = 0;
    WorldVec3 place;
    bool standStill = false;

    bool IsForThing() const { return skillId == 0 && targetId != 0; }  // or for an NPC
    bool IsWalk() const { return skillId == 0 && targetId == 0; }
};

// What a player has told his character to do, faster than it can be done. The player's controller owns it, and its
// states carry it out: the current order has set the state, and at most one other comes after it. `Judge` is the rule.
class PlayerOrders {
public:
    using Giver = PlayerOrder::Giver;

    // What the character does for the current order. Who rests is in the stage `Acts`, too.
    enum class Stage { Acts, Moves, Waits, Charges, Channels, ChannelsOnTheWay };

    // --- What is heard -----------------------------------------------------------------------------------------------
    void Hear(Giver, bool isHeldOn);  // the latest input, from which the next order is made
    void HearStick(const Vec3& direction, Stage);
    PlayerOrder Make(unsigned skillId, unsigned targetId, const WorldVec3& place, bool standStill) const {
        return {m_heard.giver, m_heard.press, m_heard.isHeldOn, skillId, targetId, place, standStill};
    }
    // Whether the latest input only repeats what it has asked for before the current order.
    bool IsOvertaken() const { return m_heard.isHeldOn && m_heard.press < m_current.press; }
    void NotePossible();                // the latest input asks for what can be done now
    void NoteSame(const PlayerOrder&);  // it asks for what is done already
    void NoteStrike();                  // the current order's skill begins

    // --- What is judged ----------------------------------------------------------------------------------------------
    // `AfterNext` also gives the current order's place to the one that comes after it.
    enum class Answer { AtOnce, AfterCurrent, AfterNext, Dropped };
    Answer Judge(const PlayerOrder&, Stage, bool isStrikeNear) const;

    // --- Orders ------------------------------------------------------------------------------------------------------
    void Accept(const PlayerOrder&);  // it sets the state, and nothing comes after it
    void Append(const PlayerOrder& order) { m_next = order; }
    bool HasNext() const { return m_next.has_value(); }
    std::optional<PlayerOrder> TakeNext() { return std::exchange(m_next, {}); }

private:
    struct Input {
        int press = 0;       // the number of the latest
        int struck = 0;      // the number of the latest that has had a strike
        int heardAt = 0;     // game time, as the next
        int possibleAt = 0;  // when it last asked for what could be done
        bool leads = false;  // the latest press has sent the character somewhere
    };
    Input& GetInput(const PlayerOrder& order) { return m_inputs[static_cast<size_t>(order.giver)]; }
    const Input& GetInput(const PlayerOrder& order) const { return m_inputs[static_cast<size_t>(order.giver)]; }
    const PlayerOrder& GetNewest() const { return m_next ? *m_next : m_current; }
    bool HasStruck(const PlayerOrder& order) const { return order.press <= GetInput(order).struck; }
    bool IsNewerHeld(const PlayerOrder&, bool isStrikeNear) const;
    bool MayGoOn(const PlayerOrder& held, Stage, bool isStrikeNear) const;
    bool KeepsTurn(const PlayerOrder& earlier, const PlayerOrder& strike) const;

    std::array<Input, 4> m_inputs;  // of each giver
    int m_numPresses = 0;
    PlayerOrder m_heard, m_current;
    std::optional<PlayerOrder> m_next;
    unsigned m_steeredInFrame = 0;
    Vec3 m_stickDirection;  // right after the newest press; zero: not known yet
};

}  // namespace GAME
