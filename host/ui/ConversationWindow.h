#pragma once

#include <vector>

#include "game/quests/ConversationStep.h"
#include "host/ui/Windows.h"

namespace GAME {
class Conversation;
}

namespace GAME::sample {

class Narrator;

// Plays a conversation, which the library leaves to its host: says a speech, offers the answers to it, and carries out
// what each of them does. It closes when a speech has no answers or an answer leads to no speech.
class ConversationWindow : public Window {
public:
    explicit ConversationWindow(Narrator& story) : m_story(story) {}

    void Begin(unsigned speakerId, Conversation&);
    bool Answer(ConversationStepType);                    // gives the first answer of that type; false: there is none
    int GetNumSpeeches() const { return m_numSpeeches; }  // that it has said so far

private:
    void SayFirstAvailable(const ConversationStep::Steps& speeches);
    void CarryOut(ConversationStep&);
    std::string Quote(const ConversationStep&) const;

    Narrator& m_story;
    Conversation* m_conversation = nullptr;  // the speaker's
    std::vector<ConversationStep*> m_answers;
    int m_numSpeeches = 0;
};

}  // namespace GAME::sample
