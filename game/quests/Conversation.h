#pragma once

#include <string>

namespace GAME {

class Actor;

// What a character or a fixed item has to say. Made and owned by the speaker, which builds it in its updates.
class Conversation {
public:
    enum class LoadState : int { NotBuilt = 0, Built = 1, Failed = 2 };
    // The icon over the speaker's head.
    enum class Punctuation : int {
        None = 0,
        TaskAvailable = 1,
        QuestInProgress = 2,
        TaskCompletable = 4,
        Speech = 5,
        NewSpeech = 6,
    };

    Conversation(Actor* /*owner*/, const std::string& name) : m_name(name) {}
    Conversation(const Conversation&) = delete;
    Conversation& operator=(const Conversation&) = delete;

    void LoadAndBuild() { m_loadState = LoadState::Failed; }
    LoadState GetLoadState() const { return m_loadState; }
    const std::string& GetName() const { return m_name; }
    Punctuation GetPunctuation() const { return Punctuation::None; }

private:
    std::string m_name;
    LoadState m_loadState = LoadState::NotBuilt;
};

}  // namespace GAME
