#include "game/player/controller/PlayerOrders.h"

#include "engine/core/Clock.h"
#include "engine/core/Engine.h"

namespace GAME {

// A stick sends its direction in every frame. Whoever steers while a strike waits goes on with that right after it, so
// only a turn takes the strike back.
void PlayerOrders::HearStick(const Vec3& direction, bool isStrikeWaiting) {
    constexpr int kLetGoMs = 200;
    constexpr float kSameWay = 0.7f;  // the cosine of 45 degrees
    const bool wasHeld = GetGameTimeSince(std::exchange(m_steeredAt, gEngine->GetGameTime())) <= kLetGoMs;
    if (m_stickDirection == Vec3()) m_stickDirection = direction;
    const bool isTurned = m_stickDirection.Dot(direction) < kSameWay;
    Hear(Giver::Stick, (wasHeld || isStrikeWaiting) && !isTurned);
}

bool PlayerOrders::IgnoresRepetition(bool isUnderWay) {
    const Giver newest = m_next ? m_next->giver : m_current.giver;
    if (!m_heard.isHeldOn || m_heard.giver == newest || !(isUnderWay || m_next)) return false;
    m_heard = m_current;
    return true;
}

void PlayerOrders::Accept(unsigned skillId) {
    m_current = m_heard;
    m_current.skillId = skillId;
    m_next.reset();
    m_stickDirection = {};
}

bool PlayerOrders::KeepsTurn(const PlayerOrder& earlier, const PlayerOrder& strike) {
    const bool isChosen = earlier.giver == Giver::Key || earlier.giver == Giver::SecondaryButton;
    const bool isSameChoice = earlier.giver == strike.giver && earlier.skillId == strike.skillId;
    return isChosen && !earlier.isHeldOn && !isSameChoice;
}

}  // namespace GAME
