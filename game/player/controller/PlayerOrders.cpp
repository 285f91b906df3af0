#include "game/player/controller/PlayerOrders.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/core/Engine.h"

namespace GAME {

static constexpr int kLetGoMs = 200;  // an input that is silent for longer was let go

// --- What is heard ---------------------------------------------------------------------------------------------------

void PlayerOrders::Hear(Giver giver, bool isHeldOn) {
    m_heard = {.giver = giver, .isHeldOn = isHeldOn};
    Input& input = GetInput(m_heard);
    input.heardAt = gEngine->GetGameTime();
    if (!isHeldOn || giver == Giver::Key) {  // a key gives a new order each time
        input.press = ++m_numPresses;
        input.leads = false;
        m_stickDirection = {};
    }
    m_heard.press = input.press;
}

// A stick sends its direction in every frame. It gives a new press once it is turned, or let go and pushed again.
// Whoever first steers while an order waits means to go on after it.
void PlayerOrders::HearStick(const Vec3& direction, Stage stage) {
    constexpr float kSameWay = 0.7f;  // the cosine of 45 degrees
    const Input& stick = GetInput({.giver = Giver::Stick});
    const bool isSilent = GetGameTimeSince(stick.heardAt) > kLetGoMs;
    const unsigned frame = gEngine->GetFrameNumber(), last = std::exchange(m_steeredInFrame, frame);
    const bool isPushed = isSilent && frame - last > 1;  // not only a long frame
    const bool isTurned = m_stickDirection != Vec3() && m_stickDirection.Dot(direction) < kSameWay;
    const bool isFirst = isPushed && stick.press < GetNewest().press;
    Hear(Giver::Stick, !isPushed && !isTurned);
    if (m_stickDirection == Vec3()) m_stickDirection = direction;
    m_heard.isHeldOn |= isFirst && stage == Stage::Waits;
}

void PlayerOrders::NotePossible() { GetInput(m_heard).possibleAt = gEngine->GetGameTime(); }

void PlayerOrders::NoteSame(const PlayerOrder& order) {
    NotePossible();
    if (order.press > m_current.press) m_current = order;
}

void PlayerOrders::NoteStrike() { GetInput(m_current).struck = m_current.press; }

// --- What is judged --------------------------------------------------------------------------------------------------

PlayerOrders::Answer PlayerOrders::Judge(const PlayerOrder& order, Stage stage, bool isStrikeNear) const {
    if (order.isHeldOn && !MayGoOn(order, stage, isStrikeNear)) return Answer::Dropped;
    // Neither a strike nor a walk cuts a charge short.
    if (stage == Stage::Charges && !order.IsForThing()) return Answer::AfterCurrent;
    // A skill that was chosen comes first, then the strike at somebody near.
    if (stage == Stage::Waits && isStrikeNear) {
        if (m_next && KeepsTurn(*m_next, order)) return Answer::AfterNext;
        if (KeepsTurn(m_current, order)) return Answer::AfterCurrent;
    }
    // Any other order takes the place of all that wait.
    return Answer::AtOnce;
}

// What is held repeats its order while nothing newer is held or under way. It takes back nothing else that waits for
// its first turn, and ends no other beam.
bool PlayerOrders::MayGoOn(const PlayerOrder& held, Stage stage, bool isStrikeNear) const {
    if (stage == Stage::ChannelsOnTheWay) return held.IsWalk();  // he walks with his beam, which goes on by itself
    const PlayerOrder& newest = GetNewest();
    const bool isUnderWay = m_next || stage != Stage::Acts;
    const bool isOlder = isUnderWay && held.press < newest.press;
    const bool isOwn = held.giver == Giver::Key || (held.giver == newest.giver && !newest.IsForThing());
    const bool isBehind = stage == Stage::Waits && !isOwn && (newest.IsForThing() || !HasStruck(newest));
    const bool endsBeam = stage == Stage::Channels && held.skillId != m_current.skillId;
    return !IsNewerHeld(held, isStrikeNear) && !isOlder && !isBehind && !endsBeam;
}

// What can't be done keeps nobody from anything else. But whoever has gone where a press has sent him stays there while
// it is held, and only strikes whom he reaches, or he would run to and fro.
bool PlayerOrders::IsNewerHeld(const PlayerOrder& order, bool isStrikeNear) const {
    return std::ranges::any_of(m_inputs, [&](const Input& input) {
        const int since = input.leads && !isStrikeNear ? input.heardAt : input.possibleAt;
        return input.press > order.press && GetGameTimeSince(since) <= kLetGoMs;
    });
}

// Whether a skill that was chosen comes before the strike that is ordered after it, because its press has had no strike
// yet. A new choice of the same button and skill takes its place.
bool PlayerOrders::KeepsTurn(const PlayerOrder& earlier, const PlayerOrder& strike) const {
    const bool isChosen = earlier.giver == Giver::Key || earlier.giver == Giver::SecondaryButton;
    const bool isSameChoice = earlier.giver == strike.giver && earlier.skillId == strike.skillId;
    return isChosen && !HasStruck(earlier) && !isSameChoice;
}

void PlayerOrders::Accept(const PlayerOrder& order) {
    Input& input = GetInput(order);
    input.possibleAt = gEngine->GetGameTime();
    input.leads = order.IsWalk();
    m_current = order;
    m_next.reset();
}

}  // namespace GAME
