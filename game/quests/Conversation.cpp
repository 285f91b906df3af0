/*
 * Turns a conversation resource into a tree of steps with texts, and tells what can be said and
 * which icon belongs over the speaker. The constructor requests the data; Update builds the tree
 * once there is a main player, or without one on a dedicated server. Build reads the steps,
 * connects their links, lists their quest actions and finally loads the texts. After a failed
 * build there is no root, so no speech and no icon is reported until GetRoot has tried again with
 * success. The icon comes from quest actions first and from plain speeches last.
 */
#include "game/quests/Conversation.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/LocalizationManager.h"
#include "engine/data/Resource.h"
#include "engine/world/Actor.h"
#include "game/character/CharacterTypes.h"
#include "game/core/GameEngine.h"
#include "game/player/Player.h"
#include "game/quests/ConversationStep.h"
#include "game/quests/ConversationStore.h"
#include "game/quests/Quest2.h"
#include "game/quests/Quest2Task.h"
#include "game/quests/ScriptableActionKinds.h"

namespace GAME {
namespace {

constexpr unsigned kConversationMagic = 0x20564E43;  // "CNV "
constexpr int kOldestConversationVersion = 5;

using StepType = ConversationStepType;

}  // namespace

Conversation::Conversation(Actor* owner, const std::string& name)
    : m_owner(owner),
      m_name(name),
      m_resource(gEngine->GetConversationResources()->LoadResource(name)),
      m_texts(std::make_unique<PortableLocalization>()) {
    Preload();
}

Conversation::~Conversation() { gEngine->GetConversationResources()->UnloadResource(m_resource); }

// A conversation without a resource has an empty hash, which is static because a reference to it
// is returned.
const MD5Digest& Conversation::GetHash() const {
    static const MD5Digest kNone;
    return m_resource ? m_resource->GetHash() : kNone;
}

// --- Building -------------------------------------------------------------------------------------------------------

void Conversation::Preload() {
    gEngine->GetResourceLoader()->EnqueueResource(m_resource, /*priority=*/1, /*wait=*/true);
}

// A failed build is not repeated here, or its message would be logged in every update. GetRoot
// repeats it on demand.
void Conversation::Update(int) {
    if (m_loadState == LoadState::NotBuilt) LoadAndBuild();
}

void Conversation::LoadAndBuild() {
    // The load state stays as it is, so Update tries again until the player exists.
    if (!gGameEngine->GetMainPlayer() && !gEngine->IsDedicatedServer()) return;
    // Set in advance, so that every way out below leaves Failed behind unless the build succeeds.
    m_loadState = LoadState::Failed;
    if (!m_resource) return gEngine->Log(kLogFailure, "No resource data present for conversation %s!", m_name.c_str());
    m_resource->EnsureAvailable();
    BinaryReader reader(m_resource->GetData(), m_resource->GetDataSize(), m_name);
    if (Build(reader)) {
        m_loadState = LoadState::Built;
        TeachOwner();
    } else {
        // The list points at actions that the steps own, so it is emptied before the tree goes.
        m_questActions.clear();
        m_root.reset();
        gEngine->Log(kLogFailure, "Invalid resource data for conversation %s!", m_name.c_str());
    }
}

// The reads follow the layout of the data: magic, version, an unused word, id, the tree of steps,
// texts. None can be left out or moved, even if its value isn't needed. After false, LoadAndBuild
// throws away what was built.
bool Conversation::Build(BinaryReader& reader) {
    if (reader.ReadUInt32() != kConversationMagic) return false;
    const int version = reader.ReadInt32();
    if (version < kOldestConversationVersion) {
        gEngine->Log(kLogInvalid, "Conversation file is old version! (%i)", version);
        return false;
    }
    reader.ReadUInt32();  // unused
    m_id = reader.ReadUInt32();
    if (Player* player = gGameEngine->GetMainPlayer()) {
        player->GetConversationStore().RegisterConversation(m_id, GetHash());
    }
    m_questActions.clear();
    m_root = std::make_unique<ConversationStep>(this, nullptr);
    // One counter is passed by reference through the whole tree. EstablishLinks uses a step's text
    // number as its position in the list from ListSteps, so both must number the steps in the same
    // order.
    int textCounter = -1;
    m_root->Read(reader, version, textCounter);
    if (reader.HasFailed()) return false;
    // A link may point to a step in a later branch, so links are connected only when the whole
    // tree has been read.
    EstablishLinks();
    CollectQuestReferences(*m_root);
    return m_texts->Load(reader, m_name);
}

// Lists a step before the steps below it, and each branch to its end before the next. A root with
// the steps A and C, where A owns B, gives root 0, A 1, B 2, C 3. Links are not followed, so each
// step is listed once.
void Conversation::ListSteps(ConversationStep* step, std::vector<ConversationStep*>& out) {
    out.push_back(step);
    for (const auto& next : step->GetOwnSteps()) ListSteps(next.get(), out);
}

// Links are followed until a step has none, so a link that would close a cycle gets no target.
void Conversation::EstablishLinks() {
    std::vector<ConversationStep*> steps;  // indexed by text number
    ListSteps(m_root.get(), steps);
    for (ConversationStep* step : steps) {
        // A negative index becomes huge in this cast, so the one comparison below refuses it as
        // well as an index past the end. Such a link keeps no target.
        const auto index = static_cast<size_t>(step->m_linkIndex);
        if (step->m_type == StepType::Link && index < steps.size()) step->m_linkTarget = steps[index];
    }
    std::vector<const ConversationStep*> walkThatCame(steps.size());  // per step: the start of the walk that reached it
    for (ConversationStep* begin : steps) {
        // Each walk marks the steps that it passes. For 1 to 2 to 3 to 1, the walk from 1 marks
        // all three, finds its own mark at 1 and removes the target of 1, so 2 and 3 now end
        // there. The mark of an earlier walk means that the rest of the way has been checked, so
        // the walk stops without a change.
        for (ConversationStep* step = begin; step->m_linkTarget; step = step->m_linkTarget) {
            const ConversationStep*& walk = walkThatCame[static_cast<size_t>(step->m_text)];
            if (walk == begin) step->m_linkTarget = nullptr;
            if (walk) break;
            walk = begin;
        }
    }
}

// Stores plain pointers to actions that the steps own, so the list is valid only as long as the
// tree. Going through own steps lists an action once, however many links lead to it.
void Conversation::CollectQuestReferences(const ConversationStep& step) {
    if (const ScriptableActionCollection* actions = step.m_actions.get()) {
        for (const auto& action : actions->GetActions()) {
            if (const auto* questAction = dynamic_cast<const QuestTaskAction*>(action.get()))
                m_questActions.push_back(questAction);
        }
    }
    for (const auto& next : step.GetOwnSteps()) CollectQuestReferences(*next);
}

// Goes through all steps, available or not, so the owner is taught every skill that the
// conversation can make him cast. Owners that aren't characters are left out.
void Conversation::TeachOwner() {
    auto* owner = DynamicCast<Character>(m_owner);
    if (!owner) return;
    std::vector<ConversationStep*> steps;
    ListSteps(m_root.get(), steps);
    for (const ConversationStep* step : steps) {
        const ScriptableActionCollection* actions = step->m_actions.get();
        if (!actions) continue;
        for (const auto& action : actions->GetActions()) {
            if (action->GetType() == ScriptableActionType::CastSkill)
                static_cast<const ScriptableAction_CastSkill&>(*action).TeachTo(*owner);
        }
    }
}

// --- Speeches --------------------------------------------------------------------------------------------------------

ConversationStep* Conversation::GetRoot() {
    // Only a failed build is tried again. Before the first attempt this returns null, and Update
    // has to do the building.
    if (m_loadState == LoadState::Failed) LoadAndBuild();
    return m_root.get();
}

std::wstring Conversation::GetText(const ConversationStep* step, Character_Gender listener) const {
    const std::wstring* text = &m_texts->GetText(step->GetLocalizationIndex());
    // A step without a text of its own takes the first text found along its links. The step moves
    // on before the next text is fetched, and the loop ends because EstablishLinks has broken all
    // cycles.
    for (; text->empty() && step->GetLinkTarget(); text = &m_texts->GetText(step->GetLocalizationIndex()))
        step = step->GetLinkTarget();
    if (listener == Character_Gender::Unknown) return *text;
    return LocalizationManager::Instance().GenderizeText(listener == Character_Gender::Male, *text);
}

bool Conversation::HasText(int number) const { return !m_texts->GetText(number).empty(); }

// Looks only at the steps right below the root and stops at the first available speech, even if a
// later one is new. isNew is set to true but never to false, so the caller must clear it first.
bool Conversation::HasAvailableSpeech(bool* isNew) const {
    if (!m_root) return false;
    for (const auto& step : m_root->GetSteps()) {
        if (step->GetType() != StepType::Speech || !step->IsAvailable()) continue;
        if (isNew && step->IsNew()) *isNew = true;
        return true;
    }
    return false;
}

void Conversation::GetQuestTokens(std::vector<std::string>& out) const {
    if (m_root) m_root->GetQuestTokens(out);
}

void Conversation::LogStates(const ConversationStep* from) const {
    const std::string line(80, '-');
    gEngine->Log(kLogInfo, "%s", line.c_str());
    gEngine->Log(kLogInfo, "Conversation: %s [0x%08X]", m_name.c_str(), m_id);
    gEngine->Log(kLogInfo, "%s", line.c_str());
    // Without a starting step the whole tree is logged. If it isn't built, only the heading
    // appears.
    if (!from) from = m_root.get();
    if (from) from->LogState(0);
    gEngine->Log(kLogInfo, "%s", line.c_str());
}

// --- The icon over the speaker's head -------------------------------------------------------------------------------

Conversation::Punctuation Conversation::GetPunctuation() const {
    if (!m_root) return Punctuation::None;
    if (ReferencesQuests()) {
        Punctuation result = Punctuation::None;
        std::vector<const ConversationStep*> followedLinks;
        GetQuestPunctuation(*m_root, followedLinks, result);
        if (result != Punctuation::None) return result;
    }
    // No step that can be reached now has a quest action due. A quest that this conversation can
    // complete still shows as in progress, whether or not the completing step is available.
    for (const QuestTaskAction* action : m_questActions) {
        if (action->GetType() != ScriptableActionType::CompleteQuestTask) continue;
        const Quest2* quest = action->FindQuest();
        if (quest && quest->InProgress(false)) return Punctuation::QuestInProgress;
    }
    bool isNew = false;
    if (!HasAvailableSpeech(&isNew)) return Punctuation::None;
    return isNew ? Punctuation::NewSpeech : Punctuation::Speech;
}

// What the step does for quests when it is said.
static Conversation::Punctuation GetActionPunctuation(const ConversationStep& step) {
    using enum Conversation::Punctuation;
    Conversation::Punctuation result = None;
    const ScriptableActionCollection* actions = step.GetActions();
    if (!actions) return None;
    // A task that can be completed ends the search, since nothing outranks it. Any other due
    // action is only remembered, because a later one may still be completable.
    for (const auto& action : actions->GetActions()) {
        const auto* questAction = dynamic_cast<const QuestTaskAction*>(action.get());
        if (!questAction || !questAction->IsDue()) continue;
        const bool completes = questAction->GetType() == ScriptableActionType::CompleteQuestTask;
        if (completes && questAction->FindTask()->AreObjectivesMet()) return TaskCompletable;
        result = TaskAvailable;
    }
    return result;
}

// Only the first available speech counts, since only that one would be said. False if the step isn't available. Links
// may lead in a circle, so each is followed once.
bool Conversation::GetQuestPunctuation(const ConversationStep& step,
                                       std::vector<const ConversationStep*>& followedLinks, Punctuation& result) const {
    if (!step.IsAvailable()) return false;
    const Punctuation own = GetActionPunctuation(step);
    // The comparison uses the order in which the values of Punctuation are declared, so moving
    // them there changes which icon wins.
    result = std::max(result, own);  // a task that can be completed comes before one that can be begun
    if (own == Punctuation::TaskCompletable) return true;
    if (step.GetType() == StepType::Link) {
        // A link met again still counts as available, so the caller's search ends as it did the
        // first time.
        if (std::ranges::find(followedLinks, &step) != followedLinks.end()) return true;
        followedLinks.push_back(&step);
    }
    // Below a speech, links are not followed for the test in the loop, so a link there doesn't end
    // the search and the other answers are looked at too. Elsewhere a link to a speech counts as
    // that speech.
    const bool leadsToSpeeches = step.FollowLinks().GetType() != StepType::Speech;  // a speech leads to answers
    for (const auto& next : step.GetSteps()) {
        const ConversationStep& said = leadsToSpeeches ? next->FollowLinks() : *next;
        // With speeches A, B and C below the root, where A isn't available and B and C are, A is
        // passed over and B ends the loop. A task in C then gives no icon, even if it could be
        // completed.
        if (GetQuestPunctuation(*next, followedLinks, result) && said.GetType() == StepType::Speech) break;
    }
    return true;
}

}  // namespace GAME
