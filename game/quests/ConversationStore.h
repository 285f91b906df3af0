#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "engine/data/Text.h"

namespace GAME {

class CheckedReader;
class CheckedWriter;

// Which speeches of which conversations a player has heard. A member of the player.
class ConversationStore {
public:
    // Called by a conversation when it is built, with the digest of its file. Speeches heard in another version of the
    // file are forgotten.
    void RegisterConversation(unsigned id, const MD5Digest& hash);
    void AddSpeechToConversations(unsigned id, unsigned speech);  // ignored unless the conversation is registered
    void ForgetSpeech(unsigned id, unsigned speech);
    bool IsSpeechUsed(unsigned id, unsigned speech) const;

    void ReadProperties(CheckedReader&);  // what is registered already stays as it is
    void WriteProperties(CheckedWriter&) const;
    void LogConversations() const;

private:
    struct Entry {
        MD5Digest hash;
        std::vector<uint16_t> heardSpeeches;
    };
    std::map<unsigned, Entry> m_conversations;  // by id
};

}  // namespace GAME
