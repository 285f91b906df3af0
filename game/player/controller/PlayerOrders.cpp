#include "game/player/controller/PlayerOrders.h"

#include "engine/core/Clock.h"
#include "engine/core/Engine.h"

namespace GAME {

// Whether a skill that waits comes before the strike that is ordered after it. A new choice of the same button and
// skill takes its place.
static bool KeepsTurn(const PlayerOrder& earlier, const PlayerOrder& strike) {
    using Giver = PlayerOrder::Giver;
    const bool isChosen = earlier.giver == Giver::Key || earlier.giver == Giver::SecondaryButton;
    const bool isSameChoice = earlier.giver == strike.giver && earlier.skillId == strike.skillId;
    return isChosen && !earlier.isHeldOn && !isSameChoice;
}

PlayerOrders::Answer PlayerOrders::Judge(const PlayerOrder& order, Stage stage, bool isStrikeNear) const {
    const PlayerOrder& newest = m_next ? *m_next : m_current;
    const bool isUnderWay = m_next || stage != Stage::Acts;
    const bool waitsForThing = stage == Stage::Waits && newest.IsForThing();
    const bool isOwn = order.giver == Giver::Key || (order.giver == newest.giver && !waitsForThing);

    // What is held on repeats its own order. It takes back no other, and ends no beam.
    if (order.isHeldOn && isUnderWay && !isOwn) return Answer::Dropped;
    if (order.isHeldOn && stage == Stage::Channels && order.skillId != m_current.skillId) return Answer::Dropped;
    // Neither a strike nor a walk cuts a charge short.
    if (stage == Stage::Charges && !order.IsForThing()) return Answer::AfterCurrent;
    // A skill that was chosen comes first, then the strike at somebody near.
    if (isStrikeNear) {
        if (m_next && KeepsTurn(*m_next, order)) return Answer::AfterNext;
        if (KeepsTurn(m_current, order)) return Answer::AfterCurrent;
    }
    // Any other order takes the place of all that wait.
    return Answer::AtOnce;
}

// A stick sends its direction in every frame. It gives a new order once it is turned, or let go and pushed again.
// Whoever first steers while an order waits means to go on after it.
void PlayerOrders::HearStick(const Vec3& direction, Stage stage) {
    constexpr int kLetGoMs = 200;
    constexpr float kSameWay = 0.7f;  // the cosine of 45 degrees
    const bool isFirst = m_stickDirection == Vec3();
    const bool wasHeld = GetGameTimeSince(std::exchange(m_steeredAt, gEngine->GetGameTime())) <= kLetGoMs;
    if (isFirst) m_stickDirection = direction;
    const bool isTurned = m_stickDirection.Dot(direction) < kSameWay;
    Hear(Giver::Stick, (wasHeld || (isFirst && stage == Stage::Waits)) && !isTurned);
}

void PlayerOrders::Accept(unsigned skillId, unsigned targetId) {
    m_current = Make(skillId, targetId, {}, /*standStill=*/false);
    m_next.reset();
    m_stickDirection = {};
}

void PlayerOrders::Append(const PlayerOrder& order) {
    m_next = order;
    m_stickDirection = {};
}

}  // namespace GAME
