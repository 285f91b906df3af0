#pragma once

#include <deque>
#include <string>
#include <vector>

#include "game/core/GameTypes.h"

namespace GAME {

struct Dialog {
    DialogType type = DialogType::Message;
    bool wantsAnswer = false;
    InterestedParty party = InterestedParty::Travel;
    std::wstring text;
    bool modal = true;
    bool closable = true;
};

// A queue of questions and messages for the player. The game adds them, the host shows the current one and answers it,
// and the code that asked collects the answer. Owned by the game engine.
class DialogManager {
public:
    void AddDialog(DialogType, bool wantsAnswer, InterestedParty, const std::string& tag, bool modal, unsigned playerId,
                   bool closable);  // the text names the player, unless the id is 0
    void AddDialog(DialogType, bool wantsAnswer, InterestedParty, const std::wstring& text, bool modal, bool closable);

    int GetNumResponsesFor(InterestedParty) const;
    YesNoResponse GetResponseFor(InterestedParty);  // removes and returns the oldest response

    size_t CountWaiting(InterestedParty) const;  // of that party's dialogs
    const Dialog* GetCurrentDialog() const { return m_dialogs.empty() ? nullptr : &m_dialogs.front(); }
    void Answer(unsigned char answer);  // closes the current dialog; keeps the answer only if it wants one

    void Withdraw(InterestedParty);  // closes that party's dialogs unanswered, and drops its uncollected answers
    void Clear();                    // when play ends

private:
    std::deque<Dialog> m_dialogs;  // the current one first
    std::vector<YesNoResponse> m_responses;
};

}  // namespace GAME
