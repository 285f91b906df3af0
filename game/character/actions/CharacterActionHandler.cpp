/*
 * Runs a character's actions one at a time and owns them. Execute ends the current action and
 * starts the next; an action requested while another is starting is queued, and the outer Execute
 * runs it afterwards. Ended actions move to m_ended and are freed when the outermost Call guard
 * goes, so an action can be replaced from inside its own methods.
 */
#include "game/character/actions/CharacterActionHandler.h"

#include <algorithm>
#include <utility>

#include "engine/core/Footprint.h"
#include "engine/network/ConnectionManager.h"
#include "engine/network/NetPacket.h"
#include "game/character/actions/CharacterActionBase.h"

namespace GAME {

// A scope guard for one call into the running action. The outermost one frees the actions that ended meanwhile.
class CharacterActionHandler::Call {
public:
    explicit Call(CharacterActionHandler& handler) : m_handler(handler) { ++m_handler.m_numCalls; }
    ~Call() {
        // An inner guard frees nothing, because an outer call may still be running in an action
        // that has ended.
        if (--m_handler.m_numCalls == 0) m_handler.m_ended.clear();
    }
    Call(const Call&) = delete;
    Call& operator=(const Call&) = delete;

private:
    CharacterActionHandler& m_handler;
};

// Takes ownership at once; with no budget left, the action is destroyed without having run.
// Queuing an action costs one from the budget passed in, and so does starting it.
void CharacterActionHandler::Execute(CharacterAction* action, int& budget) {
    std::unique_ptr<CharacterAction> next(action);
    const Call call(*this);
    while (next && budget > 0) {
        --budget;
        if (m_isStarting) {
            m_deferred.push_back(std::move(next));
            return;
        }
        m_isStarting = true;
        // Runs with m_isStarting set, so an action requested by the old one's Finish is queued as
        // well.
        Stop();
        m_current = std::move(next);
        m_current->Execute();
        m_isStarting = false;
        if (m_deferred.empty()) return;
        next = std::move(m_deferred.front());
        m_deferred.erase(m_deferred.begin());
    }
    // Reached when the budget is spent. The outermost call drops what is still queued, so that it
    // can't start after some later, unrelated action; a nested call leaves the queue alone.
    if (!m_isStarting) m_deferred.clear();
}

void CharacterActionHandler::Stop() {
    if (!m_current) return;
    const Call call(*this);
    // Moved out before Finish, so a nested Stop finds no current action and Finish isn't called
    // twice from here. The reference stays valid even if m_ended grows, since only the pointers
    // move.
    m_ended.push_back(std::move(m_current));
    CharacterAction& ended = *m_ended.back();
    ended.Finish();
}

// Swaps the action without calling Finish on the old one or Execute on the new one, which the
// handler now owns.
void CharacterActionHandler::SetCurrentAction(CharacterAction* action) {
    const Call call(*this);
    m_ended.push_back(std::move(m_current));
    m_current.reset(action);
}

void CharacterActionHandler::AnimationCallback(const Name& event) {
    if (!m_current) return;
    // The event may make the action replace itself; the guard keeps it alive until its callback
    // returns.
    const Call call(*this);
    m_current->AnimationCallback(event);
}

CharacterActionPermission CharacterActionHandler::QueryActionPermission(CharacterAction* newAction,
                                                                        CharacterAction* queued) const {
    return m_current ? m_current->QueryActionPermission(newAction, queued) : CharacterActionPermission::Allow;
}

// Sends only the actions that last. Moves and attacks are part of a character's replica.
void CharacterActionHandler::ShowTo(int host) const {
    using enum CharacterActionType;
    constexpr CharacterActionType kLasting[] = {LongIdle,      Chat,      PlayAnimation, TakeStun,
                                                TakeKnockdown, TakeSleep, Immobilize,    TakeTrap};
    if (!IsActive() || std::ranges::find(kLasting, CharacterActionType{GetActionType()}) == std::end(kLasting)) return;
    // The packet belongs to this function. It is null for an action that has none to send, as
    // CharacterActionBase does by default.
    const std::unique_ptr<NetPacket> packet(m_current->GetNetPacket());
    if (packet) GetConnections().SendToHost(packet.get(), host);
}

std::string CharacterActionHandler::GetActionAsString() const {
    return "Current Action: " + (m_current ? m_current->ToString() : "(no text)");
}

void CharacterActionHandler::AddToFootprint(Footprint& footprint) const {
    footprint.Add(&m_current);
    footprint.Add(m_current.get());
}

// An estimate: the running action counts with the size of its base class, and queued ones only
// with their pointers.
unsigned CharacterActionHandler::CalculateAllocatedMemory() const {
    const size_t current = m_current ? sizeof(CharacterActionBase) : 0;
    return static_cast<unsigned>(current + m_deferred.size() * sizeof(CharacterAction*));
}

}  // namespace GAME
