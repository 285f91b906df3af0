#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/network/CharacterAction.h"
#include "game/player/actions/CharacterActionFilter.h"

namespace GAME {

class Footprint;

// Runs the one action that its character is about. Owned by the character; the controller hands it the next action.
//
// Actions may start and stop others from their own start, callback and end. One that was replaced is freed when the
// outermost call of the handler returns, and a start that was asked for during a start waits for its turn.
class CharacterActionHandler {
public:
    static constexpr int kMaxStarts = 100;  // in one call, so that a chain of actions ends

    CharacterActionHandler() = default;
    CharacterActionHandler(const CharacterActionHandler&) = delete;
    CharacterActionHandler& operator=(const CharacterActionHandler&) = delete;

    void Execute(CharacterAction* action, int& budget);  // takes ownership; the budget counts down with each start
    void Stop();
    void AnimationCallback(const Name& event);

    bool IsActive() const { return m_current && m_current->IsActive(); }
    int GetActionType() const { return m_current ? m_current->GetType() : 0; }
    float GetBlendTime() const { return m_current ? m_current->GetBlendTime() : 0; }  // ms
    CharacterActionPermission QueryActionPermission(CharacterAction* newAction, CharacterAction* queued) const;
    void SetCurrentAction(CharacterAction* action);  // takes ownership, without starting it
    void SetActionFilter(FilterFunction<CharacterAction>* filter) { m_filter.reset(filter); }  // kept for the host
    std::string GetActionAsString() const;
    void AddToFootprint(Footprint&) const;
    unsigned CalculateAllocatedMemory() const;

private:
    class Call;

    std::unique_ptr<CharacterAction> m_current;
    std::unique_ptr<FilterFunction<CharacterAction>> m_filter;
    std::vector<std::unique_ptr<CharacterAction>> m_deferred;  // starts that wait for the running one
    std::vector<std::unique_ptr<CharacterAction>> m_ended;     // may still have calls on the stack
    int m_numCalls = 0;
    bool m_isStarting = false;
};

}  // namespace GAME
