/*
 * Keeps, for each conversation id, the digest of its file and the numbers of the speeches heard,
 * and saves and restores them. RegisterConversation has to come first, since adding a speech to an
 * unknown id does nothing. ReadProperties and WriteProperties must keep the same field order.
 */
#include "game/quests/ConversationStore.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/data/CheckedStream.h"

namespace GAME {

void ConversationStore::RegisterConversation(unsigned id, const MD5Digest& hash) {
    // try_emplace leaves a known entry alone, so speeches already heard survive another
    // registration with the same digest.
    Entry& entry = m_conversations.try_emplace(id, Entry{hash, {}}).first->second;
    if (entry.hash != hash) entry = {hash, {}};
}

void ConversationStore::AddSpeechToConversations(unsigned id, unsigned speech) {
    const auto found = m_conversations.find(id);
    // Duplicates are not filtered here. Numbers are kept in 16 bits, so they must stay below 65536
    // to be found again.
    if (found != m_conversations.end()) found->second.heardSpeeches.push_back(static_cast<uint16_t>(speech));
}

bool ConversationStore::IsSpeechUsed(unsigned id, unsigned speech) const {
    const auto found = m_conversations.find(id);
    return found != m_conversations.end() &&
           std::ranges::find(found->second.heardSpeeches, speech) != found->second.heardSpeeches.end();
}

void ConversationStore::ForgetSpeech(unsigned id, unsigned speech) {
    const auto found = m_conversations.find(id);
    // Removes every copy of the number, so the speech counts as unheard even if it was added
    // twice.
    if (found != m_conversations.end()) std::erase(found->second.heardSpeeches, speech);
}

void ConversationStore::ReadProperties(CheckedReader& reader) {
    const unsigned count = reader.ReadUInt32();
    for (unsigned i = 0; i < count && !reader.HasFailed(); ++i) {
        const unsigned id = reader.ReadUInt32();
        Entry entry;
        reader.ReadBytes16(entry.hash.bytes);
        const unsigned numHeard = reader.ReadUInt32();
        // Checked before the resize, so that a damaged count can't cause a huge allocation: 10
        // bytes left allow at most 5 speeches.
        if (numHeard > reader.GetBytesLeft() / sizeof(uint16_t)) return reader.SetFailed();
        entry.heardSpeeches.resize(numHeard);
        for (uint16_t& speech : entry.heardSpeeches) speech = reader.ReadUInt16();
        // An entry that loses to a registered one has still been read in full, which leaves the
        // reader at the next.
        m_conversations.try_emplace(id, std::move(entry));
    }
}

void ConversationStore::WriteProperties(CheckedWriter& writer) const {
    writer.WriteUInt32(static_cast<unsigned>(m_conversations.size()));
    for (const auto& [id, entry] : m_conversations) {
        writer.WriteUInt32(id);
        writer.WriteBytes16(entry.hash.bytes);
        writer.WriteUInt32(static_cast<unsigned>(entry.heardSpeeches.size()));
        for (const uint16_t speech : entry.heardSpeeches) writer.WriteUInt16(speech);
    }
}

void ConversationStore::LogConversations() const {
    gEngine->Log(kLogDetail, "%zu conversations known", m_conversations.size());
    for (const auto& [id, entry] : m_conversations) {
        std::string speeches;
        for (const uint16_t speech : entry.heardSpeeches) speeches += ' ' + std::to_string(speech);
        gEngine->Log(kLogDetail, "[0x%08X]%s", id, speeches.c_str());
    }
}

}  // namespace GAME
