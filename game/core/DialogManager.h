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

// Questions and messages that the player has to answer, one after the other. The game adds them, the host shows the
// current one and answers it, and whoever asked takes the answer. Owned by the game engine.
class DialogManager {
public:
    void AddDialog(DialogType, bool wantsAnswer, InterestedParty, const std::string& tag, bool modal, unsigned playerId,
                   bool closable);  // the text names the player, unless the id is 0
    void AddDialog(DialogType, bool wantsAnswer, InterestedParty, const std::wstring& text, bool modal, bool closable);

    int GetNumResponsesFor(InterestedParty) const;
    YesNoResponse GetResponseFor(InterestedParty);  // takes the oldest out

    const Dialog* GetCurrentDialog() const { return m_dialogs.empty() ? nullptr : &m_dialogs.front(); }
    void Answer(unsigned char answer);  // closes it; the answer is kept only if one is wanted

    void Withdraw(InterestedParty);  // its dialogs close unanswered, and the answers that it hasn't taken are dropped
    void Clear();                    // when play ends

private:
    std::deque<Dialog> m_dialogs;  // the current one first
    std::vector<YesNoResponse> m_responses;
};

}  // namespace GAME
