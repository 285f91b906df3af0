#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/network/CharacterAction.h"
#include "game/character/actions/CharacterActionFilter.h"

namespace GAME {

class Footprint;

// Runs a character's current action. Owned by the character; the controller hands it the next action.
//
// Actions may start and stop others from their own start, callback and end. A replaced action is freed when the
// outermost call of the handler returns, and a start that is requested during another start is deferred until that one
// has finished.
class CharacterActionHandler {
public:
    static constexpr int kMaxStarts = 100;  // per call, to end an endless chain of actions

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
    void ShowTo(int host) const;  // sends a lasting action to a machine that meets the character
    std::string GetActionAsString() const;
    void AddToFootprint(Footprint&) const;
    unsigned CalculateAllocatedMemory() const;

private:
    class Call;

    std::unique_ptr<CharacterAction> m_current;
    std::unique_ptr<FilterFunction<CharacterAction>> m_filter;
    std::vector<std::unique_ptr<CharacterAction>> m_deferred;  // requested during another start
    std::vector<std::unique_ptr<CharacterAction>> m_ended;     // may still have calls on the stack
    int m_numCalls = 0;
    bool m_isStarting = false;
};

}  // namespace GAME
