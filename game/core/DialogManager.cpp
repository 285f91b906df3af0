/*
 * Queues dialogs and keeps the answers until the party that asked picks them up. Answer acts on
 * the front of m_dialogs, stores the reply in m_responses if one is wanted and brings the next
 * dialog to the front; GetResponseFor then hands out each reply once, oldest first within a party.
 */
#include "game/core/DialogManager.h"

#include <algorithm>

#include "engine/data/LocalizationManager.h"
#include "game/core/GameEngine.h"

namespace GAME {

void DialogManager::AddDialog(DialogType type, bool wantsAnswer, InterestedParty party, const std::string& tag,
                              bool modal, unsigned playerId, bool closable) {
    const LocalizationManager& texts = LocalizationManager::Instance();
    // Player 0 stands for no player, so the text gets no name.
    const std::wstring text =
        playerId != 0 ? texts.Localize(tag, gGameEngine->GetPlayerName(playerId)) : texts.Localize(tag);
    AddDialog(type, wantsAnswer, party, text, modal, closable);
}

void DialogManager::AddDialog(DialogType type, bool wantsAnswer, InterestedParty party, const std::wstring& text,
                              bool modal, bool closable) {
    m_dialogs.push_back({type, wantsAnswer, party, text, modal, closable});
}

int DialogManager::GetNumResponsesFor(InterestedParty party) const {
    return static_cast<int>(std::ranges::count(m_responses, party, &YesNoResponse::party));
}

YesNoResponse DialogManager::GetResponseFor(InterestedParty party) {
    const auto found = std::ranges::find(m_responses, party, &YesNoResponse::party);
    if (found == m_responses.end()) return {.party = party};
    // Copied first, since erase destroys the element.
    const YesNoResponse response = *found;
    m_responses.erase(found);
    return response;
}

size_t DialogManager::CountWaiting(InterestedParty party) const {
    return static_cast<size_t>(std::ranges::count(m_dialogs, party, &Dialog::party));
}

void DialogManager::Answer(unsigned char answer) {
    if (m_dialogs.empty()) return;
    const Dialog& dialog = m_dialogs.front();
    // The party is read before pop_front destroys the dialog. One that wants no answer simply
    // disappears.
    if (dialog.wantsAnswer) m_responses.push_back({.found = true, .party = dialog.party, .answer = answer});
    m_dialogs.pop_front();
}

void DialogManager::Withdraw(InterestedParty party) {
    std::erase_if(m_dialogs, [party](const Dialog& dialog) { return dialog.party == party; });
    // Replies not yet picked up go too, so an old one can't be taken for the answer to a later
    // question.
    std::erase_if(m_responses, [party](const YesNoResponse& response) { return response.party == party; });
}

void DialogManager::Clear() {
    m_dialogs.clear();
    m_responses.clear();
}

}  // namespace GAME
