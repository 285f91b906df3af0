/*
 * Walks a conversation as a tree in which speeches and answers alternate. Begin and Answer both
 * pass a list of candidate speeches to SayFirstAvailable, which says one and gathers its answers,
 * or closes the window. The steps' actions run on the conversation's owner as the walk goes on.
 * The gathered answers are plain pointers into the tree, so the conversation must outlive them.
 */
#include "host/ui/ConversationWindow.h"

#include <algorithm>

#include "game/core/GameEngine.h"
#include "game/player/Player.h"
#include "game/quests/Conversation.h"
#include "game/quests/ConversationStore.h"
#include "game/quests/ScriptableAction.h"
#include "host/ui/Narrator.h"
#include "host/ui/Words.h"

namespace GAME::sample {

void ConversationWindow::Begin(unsigned speakerId, Conversation& conversation) {
    Open(speakerId);
    m_conversation = &conversation;
    SayFirstAvailable(conversation.GetRoot()->GetSteps());
}

void ConversationWindow::SayFirstAvailable(const ConversationStep::Steps& speeches) {
    // Cleared before the search, so that no old answer can be given when no speech is found.
    m_answers.clear();
    const auto found = std::ranges::find_if(speeches, &ConversationStep::IsAvailable);
    if (found == speeches.end()) return Close();

    ConversationStep& speech = **found;
    // Links may chain. If A links to B and B to C, the store gets C's text number, while the
    // quote, the actions and the answers are still asked of A.
    const ConversationStep* heard = &speech;
    while (heard->GetLinkTarget()) heard = heard->GetLinkTarget();
    m_story.Tell(NameOf(*m_conversation->GetOwner()), ": ", Quote(speech));
    gGameEngine->GetMainPlayer()->GetConversationStore().AddSpeechToConversations(
        m_conversation->GetId(), static_cast<unsigned>(heard->GetTextNumber()));
    // The actions come before the answers are gathered, because they may change which answers are
    // available.
    CarryOut(speech);
    ++m_numSpeeches;

    for (const auto& answer : speech.GetSteps()) {
        const bool isSpeech = answer->GetType() == ConversationStepType::Speech;  // that a random one may say
        if (!isSpeech && answer->IsAvailable()) m_answers.push_back(answer.get());
    }
    // Stable, so answers of equal order keep their place in the tree. That settles which one
    // Answer takes when two have the same type.
    std::ranges::stable_sort(m_answers, {}, &ConversationStep::GetSortOrder);
    if (m_answers.empty()) Close();
}

// What an answer offers to the speaker may be gone by now.
bool ConversationWindow::Answer(ConversationStepType type) {
    if (!IsOpen()) return false;  // the speaker may be gone, and the answers with it
    const auto found = std::ranges::find_if(m_answers, [type](const ConversationStep* answer) {
        return answer->GetType() == type && answer->IsAvailable();
    });
    if (found == m_answers.end()) return false;

    // This refers to the step, not to the list's element, so it outlasts the clearing of the list
    // in SayFirstAvailable.
    ConversationStep& answer = **found;
    std::string others;
    for (const ConversationStep* other : m_answers) {
        if (other != &answer) others += " (and not: " + Quote(*other) + ")";
    }
    m_story.Tell(NameOf(*gGameEngine->GetMainPlayer()), ": ", Quote(answer), others);
    CarryOut(answer);
    SayFirstAvailable(answer.GetSteps());
    return true;
}

void ConversationWindow::CarryOut(ConversationStep& step) {
    step.PlayVO();
    step.SetUsed(true);
    if (ScriptableActionCollection* actions = step.GetActions()) {
        actions->OnActivate();
        actions->Execute(m_conversation->GetOwner());
        actions->OnDeactivate();
    }
}

std::string ConversationWindow::Quote(const ConversationStep& step) const {
    return '"' + Plain(m_conversation->GetText(&step, gGameEngine->GetMainPlayer()->GetGender())) + '"';
}

}  // namespace GAME::sample
