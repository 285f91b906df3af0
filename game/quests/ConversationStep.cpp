/*
 * Builds the tree of a conversation's steps from a binary stream and answers what can be said now,
 * with which text, button and voice. Read numbers the steps in file order, parents before
 * children, and each step owns those after it. A link hands questions on through m_linkTarget, but
 * the methods differ in when they go on. What has been heard is kept in two places: a flag for
 * this speaker and the main player's ConversationStore. For a random step, GetLocalizationIndex
 * draws a speech into m_said, and the voice methods and SetUsed then rely on that draw.
 */
#include "game/quests/ConversationStep.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/data/BinaryStream.h"
#include "game/character/CharacterTypes.h"
#include "game/core/GameEngine.h"
#include "game/foundation/Chance.h"
#include "game/player/Player.h"
#include "game/quests/Conversation.h"
#include "game/quests/ConversationStore.h"
#include "game/quests/Quest2.h"
#include "game/quests/ScriptableActionKinds.h"
#include "game/quests/ScriptableConditionKinds.h"

namespace GAME {
namespace {

constexpr unsigned kDeepestStep = 1000;  // a deeper tree means a damaged file
// Older files hold no voice name in a step; reading one from them would shift everything after it.
constexpr int kFirstVersionWithVoices = 6;
constexpr int kVoiceMode = 3;

template <class Collection>
std::unique_ptr<Collection> ReadCollection(BinaryReader& reader) {
    // A count of zero gives null instead of an empty collection, so the pointer itself tells
    // whether there is anything.
    const unsigned count = reader.ReadUInt32();
    if (count == 0) return nullptr;
    auto collection = std::make_unique<Collection>();
    collection->Read(count, reader);
    return collection;
}

// True if all quests that the actions begin or bring further are blocked: the server has completed them, so its guests
// can go on with them only in their own games.
bool AreForBlockedQuestsOnly(const ScriptableActionCollection& actions) {
    // Actions without a quest don't count either way: one of them beside a blocked quest gives
    // true, but alone it gives false. A single quest that isn't blocked gives false at once.
    bool serveQuests = false;
    for (const auto& action : actions.GetActions()) {
        const auto* questAction = dynamic_cast<const QuestTaskAction*>(action.get());
        const Quest2* quest = questAction ? questAction->FindQuest() : nullptr;
        if (quest && !quest->IsBlocked()) return false;
        serveQuests |= quest != nullptr;
    }
    return serveQuests;
}

const char* GetStepTypeName(ConversationStepType type) {
    constexpr const char* kNames[] = {"root",    "speech", "continue", "accept", "decline",
                                      "generic", "end",    "link",     "random"};
    // A negative type, such as the initial -1, becomes a huge unsigned number, so one comparison
    // catches both ends.
    const auto index = static_cast<unsigned>(type);
    return index < std::size(kNames) ? kNames[index] : "unknown";
}

}  // namespace

ConversationStep::ConversationStep(Conversation* conversation, ConversationStep* parent)
    : m_conversation(conversation), m_parent(parent), m_depth(parent ? parent->m_depth + 1 : 0) {}

ConversationStep::~ConversationStep() { gEngine->GetSoundManager()->Unload(m_voiceOver); }

void ConversationStep::Read(BinaryReader& reader, int version, int& textCounter) {
    // The counter is shared by the whole tree and goes up before the successors are read: if this
    // step gets 4, its first successor gets 5, and the second one a number after all that follows
    // the first.
    m_text = ++textCounter;
    const unsigned numSteps = reader.ReadUInt32();
    m_type = static_cast<Type>(reader.ReadInt32());
    // With nothing to continue to, the step gets the button and the sort order of an end.
    if (m_type == Type::Continue && numSteps == 0) m_type = Type::End;
    m_flags = reader.ReadUInt32();
    if (m_type == Type::Link) m_linkIndex = reader.ReadInt32();
    if (version >= kFirstVersionWithVoices) ReadVoiceOver(reader);
    m_conditions = ReadCollection<ScriptableConditionCollection>(reader);
    m_actions = ReadCollection<ScriptableActionCollection>(reader);

    // A step at depth 1000 may exist but can't have successors. The failure also keeps the loop
    // below from starting, which bounds the recursion here and in the other walks down the tree.
    if (numSteps > 0 && m_depth == kDeepestStep) reader.SetFailed();
    for (unsigned i = 0; i < numSteps && !reader.HasFailed(); ++i) {
        m_steps.push_back(std::make_unique<ConversationStep>(m_conversation, this));
        m_steps.back()->Read(reader, version, textCounter);
    }
}

void ConversationStep::ReadVoiceOver(BinaryReader& reader) {
    std::string name;
    reader.ReadString(name);
    if (name.empty() || !gEngine->GetSoundManager()->Load(name, m_voiceOver)) return;
    // Set only after a successful load, because GetVoice takes this mode as the sign that a speech
    // has a voice of its own.
    m_voiceOver.SetMode(kVoiceMode);
    m_voiceOver.PreLoad(0);
}

// --- Links: no chain of them leads back to itself -------------------------------------------------------------------

const ConversationStep& ConversationStep::FollowLinks() const {
    // A step without a target returns itself. If that is a link, the caller can tell by its type,
    // which is still Link.
    const ConversationStep* step = this;
    while (step->m_linkTarget) step = step->m_linkTarget;
    return *step;
}

ConversationStep& ConversationStep::FollowLinks() {
    // as_const selects the const overload; without it this method would call itself without end.
    return const_cast<ConversationStep&>(std::as_const(*this).FollowLinks());
}

const ConversationStep::Steps& ConversationStep::GetSteps() const {
    // The first step with successors wins: a link that has its own keeps them, and those of its
    // target are not added.
    const ConversationStep* step = this;
    while (step->m_steps.empty() && step->m_linkTarget) step = step->m_linkTarget;
    return step->m_steps;
}

// A step that serves only blocked quests gives nothing: no task begins, so the guest could ask for the same gift again
// and again.
ScriptableActionCollection* ConversationStep::GetActions() const {
    // Only the first step found with actions is tested for blocked quests. If it fails that test
    // the result is null, even if a target further on has other actions.
    const ConversationStep* step = this;
    while (step->m_linkTarget && (!step->m_actions || step->m_actions->GetActions().empty())) step = step->m_linkTarget;
    return step->m_actions && !AreForBlockedQuestsOnly(*step->m_actions) ? step->m_actions.get() : nullptr;
}

bool ConversationStep::IsAvailable() const {
    // Every step of the chain must pass, so a link to an unavailable step is unavailable too.
    for (const ConversationStep* step = this; step; step = step->m_linkTarget) {
        if ((step->m_flags & kUsableOnce) && step->IsUsed()) return false;
        if (step->m_conditions && !step->m_conditions->Evaluate(m_conversation->GetOwner(), false)) return false;
        // With no speech to choose, a random step falls back on its own text, so it is ruled out
        // only if that is empty as well.
        if (step->m_type == Type::Random && step->GetChoices().empty() && !m_conversation->HasText(step->m_text))
            return false;
    }
    return true;
}

std::vector<ConversationStep*> ConversationStep::GetChoices() const {
    std::vector<ConversationStep*> speeches;
    // Worked out afresh on each call, since conditions and used speeches change. The pointers
    // still belong to m_steps.
    for (const auto& step : m_steps)
        if (step->m_type == Type::Speech && step->IsAvailable()) speeches.push_back(step.get());
    return speeches;
}

std::string ConversationStep::GetTypeTag() const {
    // Judged by the end of the chain: a link to an Accept step gets the accept button. Type Link
    // is left only for a link without a target.
    switch (FollowLinks().m_type) {
        case Type::Continue:
        case Type::Link:
            return "tagContinue";
        case Type::Accept:
            return "tagAccept";
        case Type::Decline:
            return "tagDecline";
        case Type::End:
            return "tagEndConversation";
        default:
            return "";
    }
}

int ConversationStep::GetSortOrder() const {
    switch (FollowLinks().m_type) {
        case Type::Accept:
            return 0;
        case Type::Decline:
            return 1;
        case Type::Continue:
            return 2;
        case Type::Link:
            return 3;
        case Type::End:
            return 4;
        default:
            // In ascending order the other types come after the answers above.
            return 1000;
    }
}

// Speeches are left to the host, which stores them when they are heard. A step for a blocked quest is forgotten, so
// that the guest can use it again in his own game.
void ConversationStep::SetUsed(bool used) {
    for (ConversationStep* step = this; step; step = step->m_linkTarget) {
        if (used && step->m_type != Type::Speech && (step->m_flags & kUsableOnce)) step->Remember();
        // The chosen speech is stored under its own number, whatever its flags, as the random
        // step's number says nothing about which one was heard.
        if (used && step->m_said) step->m_said->Remember();
        // Must come after Remember, whose entry it takes back.
        if (used && step->ServesOnlyBlockedQuests()) step->Forget();
        // Set last, because Remember does nothing for a step that already counts as used. With
        // false only this flag is cleared, while the player's store keeps its entries.
        step->m_isUsed = used;
    }
}

// A random step has the voice of the speech that it has chosen, or its own if that speech has none.
SoundDescriptor* ConversationStep::GetVoice() {
    ConversationStep& step = FollowLinks();
    if (step.m_type == Type::Link) return nullptr;
    // m_said is null before the first draw and after a draw with no speech available; the step's
    // own voice is used then.
    const bool hasOwn = step.m_said && step.m_said->m_voiceOver.GetMode() == kVoiceMode;
    return hasOwn ? &step.m_said->m_voiceOver : &step.m_voiceOver;
}

void ConversationStep::PlayVO() {
    if (SoundDescriptor* voice = GetVoice()) gEngine->GetSoundManager()->Play2D(*voice);
}

void ConversationStep::StopVO() {
    // The voice is looked up again, so this reaches the one that PlayVO started only while m_said
    // is unchanged. Stop before drawing the next speech.
    if (SoundDescriptor* voice = GetVoice()) gEngine->GetSoundManager()->StopPlaying(*voice);
}

// --- Others ---------------------------------------------------------------------------------------------------------

// Several speakers may share a conversation. A speech that one of them has said counts as heard from all.
bool ConversationStep::IsUsed() const {
    const Player* player = gGameEngine->GetMainPlayer();
    return m_isUsed || (player && player->GetConversationStore().IsSpeechUsed(m_conversation->GetId(),
                                                                              static_cast<unsigned>(m_text)));
}

bool ConversationStep::ServesOnlyBlockedQuests() const {
    // The next steps are asked only if there are no actions at all. An answer that merely leads to
    // a blocked quest's step therefore counts, while one whose actions concern no quest does not.
    return m_actions ? AreForBlockedQuestsOnly(*m_actions)
                     : std::ranges::any_of(m_steps, &ConversationStep::ServesOnlyBlockedQuests);
}

void ConversationStep::Remember() const {
    Player* player = gGameEngine->GetMainPlayer();
    // The store appends without looking for duplicates, so this test keeps a step from being
    // listed twice.
    if (player && !IsUsed())
        player->GetConversationStore().AddSpeechToConversations(m_conversation->GetId(), static_cast<unsigned>(m_text));
}

void ConversationStep::Forget() const {
    if (Player* player = gGameEngine->GetMainPlayer())
        player->GetConversationStore().ForgetSpeech(m_conversation->GetId(), static_cast<unsigned>(m_text));
}

bool ConversationStep::IsNew() const { return !IsUsed() && !(m_flags & kNeverNew); }

int ConversationStep::GetLocalizationIndex() const {
    if (m_type != Type::Random) return m_text;
    const std::vector<ConversationStep*> speeches = GetChoices();
    // Each call draws again and changes m_said although the method is const, so a second call can
    // give another text than the one already shown.
    m_said = speeches.empty() ? nullptr : speeches[RandomIndex(speeches.size())];
    return m_said ? m_said->m_text : m_text;
}

void ConversationStep::GetQuestTokens(std::vector<std::string>& out) const {
    if (m_conditions) {
        for (const auto& condition : m_conditions->GetConditions()) {
            if (condition->GetType() != ScriptableConditionType::HasToken) continue;
            const std::string& token = static_cast<const ScriptableCondition_HasToken&>(*condition).GetToken();
            if (std::ranges::find(out, token) == out.end()) out.push_back(token);
        }
    }
    // Goes down the step's own successors and follows no links, so each step below is visited
    // once.
    for (const auto& step : m_steps) step->GetQuestTokens(out);
}

void ConversationStep::LogState(unsigned depth) const {
    constexpr size_t kLongestText = 60;
    std::string type = GetStepTypeName(m_type);
    std::wstring text;
    if (m_type == Type::Link) {
        type += ':' + std::to_string(m_linkIndex);
    } else {
        text = m_conversation->GetText(this, Character_Gender::Unknown);
    }
    // A text of 60 characters stays whole; one of 61 is cut to 60 and gets the dots.
    if (text.size() > kLongestText) text = text.substr(0, kLongestText) + L"...";
    const std::string indent = std::string(2 * depth, ' ') + (IsUsed() ? "> " : "  ");
    gEngine->Log(kLogInfo, " %s[%i] (%s) %s", indent.c_str(), m_text, type.c_str(), ToUtf8(text).c_str());
    for (const auto& step : m_steps) step->LogState(depth + 1);
}

}  // namespace GAME
