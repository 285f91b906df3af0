/*
 * Carries one step of a quest from available through in progress to complete. Read builds the
 * start events, objectives and completion events; Start runs the first, Update evaluates the
 * objectives until all are met, and Complete runs the last. An objective's actions may end the
 * task or begin it anew while a loop over the objectives is still going, which is why m_numEnds is
 * compared around them. Restoring a saved state doesn't activate the objectives; that takes a call
 * of Start, which skips the start events if the task is no longer available.
 */
#include "game/quests/Quest2Task.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/core/Engine.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/CheckedStream.h"
#include "engine/data/IOStream.h"
#include "game/core/GameEngine.h"
#include "game/foundation/GameEvents.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/network/MessageDelay.h"
#include "game/quests/Quest2.h"
#include "game/quests/ScriptableAction.h"
#include "game/quests/ScriptableCondition.h"

namespace GAME {
namespace {

constexpr unsigned kRepeatableQuestTutorialPage = 55;

template <class Clause>
void ReadClauses(BinaryReader& reader, const Quest2* quest, int& textCounter,
                 std::vector<std::unique_ptr<Clause>>& out) {
    // A count of zero or below gives no clauses. A reader that fails ends the loop, so a damaged
    // count can't run on, but the clause being read at that moment stays in the list.
    const int count = reader.ReadInt32();
    for (int i = 0; i < count && !reader.HasFailed(); ++i) {
        out.push_back(std::make_unique<Clause>(quest));
        out.back()->Read(reader, textCounter);
    }
}

constexpr auto kGivesReward = [](const auto& clause) { return clause->HasRewardActions() && clause->Evaluate(); };
constexpr auto kHasNewReward = [](const auto& clause) { return clause->HasNewReward(); };

// A stored -1 arrives as 4294967295, is above 3 and becomes Available, so a loaded state can't
// index past the names in Describe.
Quest2TaskState ToTaskState(unsigned stored) {
    return stored <= 3 ? static_cast<Quest2TaskState>(stored) : Quest2TaskState::Available;
}

}  // namespace

Quest2Task::Quest2Task(Quest2* quest, unsigned index) : m_quest(quest), m_index(index) {}
Quest2Task::~Quest2Task() = default;

void Quest2Task::Read(BinaryReader& reader, int& textCounter, int version) {
    const size_t begin = reader.GetPosition();
    // Texts are numbered by their order in the file: with a counter of 4 on entry, the name is 5,
    // the description is 6, and the clauses take the counter on from there. Reading the parts in
    // another order would mix up the texts.
    m_nameText = ++textCounter;
    m_descriptionText = ++textCounter;
    m_uid = reader.ReadUInt32();
    reader.ReadUInt32();  // unused
    ReadClauses(reader, m_quest, textCounter, m_startEvents);
    ReadClauses(reader, m_quest, textCounter, m_objectives);
    ReadClauses(reader, m_quest, textCounter, m_completionEvents);
    // The flags are left out: changing them must not cost players their progress.
    m_hash = ComputeMD5(reader.GetData().data() + begin, reader.GetPosition() - begin);
    // Files of version 7 have neither flag and those of version 8 only the first. A flag that
    // isn't read keeps its default of false.
    if (version >= 8) m_isBlocker = reader.ReadByte() != 0;
    if (version >= 9) m_dontPropagate = reader.ReadByte() != 0;
}

// --- Saving ---------------------------------------------------------------------------------------------------------

// The task may be running already. Its objectives then forget their progress and their payments.
void Quest2Task::RestoreState(State state) {
    m_state = state;
    for (const auto& objective : m_objectives) objective->Reset();
    if (state != State::InProgress) DeactivateObjectives();
}

void Quest2Task::StreamState(IOStream* stream) {
    int state = static_cast<int>(m_state);
    stream->Stream("s", state);
    // This must come before the objectives are streamed, since it resets them and would otherwise
    // wipe what they have just loaded.
    if (stream->IsReading()) RestoreState(ToTaskState(static_cast<unsigned>(state)));
    for (const auto& objective : m_objectives) objective->StreamState(stream);
}

void Quest2Task::ReadProperties(CheckedReader& reader, unsigned version, bool changed) {
    const State stored = ToTaskState(reader.ReadUInt32());
    // Saves before version 3 lack this byte, and their tasks count as completed here.
    const bool isCompletedHere = version < 3 || reader.ReadByte() == 1;
    // Nothing has been assigned yet, so a record that is cut off here leaves the task as it was.
    if (reader.HasFailed()) return;
    m_isCompletedHere = isCompletedHere;
    // If the definition has changed, a stored InProgress is dropped and the task keeps its present
    // state, while Complete is taken over. The rest of the record is then left unread.
    if (!changed || stored == State::Complete) RestoreState(stored);
    if (changed) return;
    for (const auto& objective : m_objectives) objective->ReadProperties(reader);
    // The list has no count and runs to the end of the bytes. With 0 and 2 stored, the first and
    // third objectives get their payment back; an index beyond the present objectives is skipped.
    while (reader.GetBytesLeft() >= sizeof(uint32_t)) {
        const uint32_t index = reader.ReadUInt32();
        if (index < m_objectives.size()) m_objectives[index]->RestorePayment();
    }
}

// The list of objectives that have given their rewards comes last, where older versions of the game skip it.
void Quest2Task::WriteProperties(CheckedWriter& writer) const {
    // Writes m_state rather than GetState(), which would turn a blocked task into an Unavailable
    // one and lose the guest's own progress.
    writer.WriteUInt32(static_cast<unsigned>(m_state));
    writer.WriteBool(m_isCompletedHere);
    for (const auto& objective : m_objectives) objective->WriteProperties(writer);
    if (m_state != State::InProgress) return;
    for (uint32_t i = 0; i < m_objectives.size(); ++i)
        if (m_objectives[i]->HasPaid()) writer.WriteUInt32(i);
}

bool Quest2Task::IsDirty() const {
    return std::ranges::any_of(m_objectives, [](const auto& objective) { return objective->IsDirty(); });
}

// --- Queries ---------------------------------------------------------------------------------------------------------

const std::wstring& Quest2Task::GetName() const { return m_quest->GetText(m_nameText); }
const std::wstring& Quest2Task::GetDescription() const { return m_quest->GetText(m_descriptionText); }

Quest2Objective* Quest2Task::GetObjectiveByUid(unsigned uid) const {
    const auto found =
        std::ranges::find_if(m_objectives, [uid](const auto& objective) { return objective->GetUid() == uid; });
    return found != m_objectives.end() ? found->get() : nullptr;
}

bool Quest2Task::IsObjectiveCondition(const ScriptableCondition* condition) {
    switch (condition->GetType()) {
        using enum ScriptableConditionType;
        case IsLevel:
        case HasFaction:
        case HasToken:
        case HasMoney:
        case HasItem:
        case HasKilled:
            return true;
        default:
            return false;
    }
}

bool Quest2Task::HasRewardActions(const std::vector<std::unique_ptr<Quest2Objective>>& objectives) {
    return std::ranges::any_of(objectives, kGivesReward);
}

bool Quest2Task::HasRewardActions(const std::vector<std::unique_ptr<Quest2Event>>& events) {
    return std::ranges::any_of(events, kGivesReward);
}

bool Quest2Task::InProgress(bool ignoreBlocked) const {
    return m_state == State::InProgress && (!m_isBlocked || ignoreBlocked || gGameEngine->IsServerOrSingle());
}

bool Quest2Task::HasJustEnded() const { return m_endTime && GetGameTimeSince(*m_endTime) < kLongestMessageDelayMs; }

bool Quest2Task::AreObjectivesMet() const {
    // Also true for a task without objectives.
    return std::ranges::all_of(m_objectives, [](const auto& objective) { return objective->Evaluate(true); });
}

void Quest2Task::Describe() const {
    constexpr const char* kNames[] = {"[UNAVAILABLE]", "[AVAILABLE]", "[IN PROGRESS]", "[COMPLETE]"};
    gEngine->Log(kLogInfo, "%s", kNames[static_cast<int>(m_state)]);
}

// --- Progress --------------------------------------------------------------------------------------------------------

void Quest2Task::RunEvents(const std::vector<std::unique_ptr<Quest2Event>>& events) {
    // The conditions are checked just before each event runs, so the actions of one event can
    // decide whether a later one follows.
    for (const auto& event : events)
        if (event->Evaluate()) event->Execute();
}

void Quest2Task::DeactivateObjectives() {
    for (const auto& objective : m_objectives) objective->Deactivate();
}

void Quest2Task::Start() {
    // Must be taken before m_state changes below. For a restored task the start events don't run a
    // second time, and Update waits until there is a main player.
    m_isRestored = !IsAvailable();
    if (IsAvailable() && !m_isBlocked) {
        if (m_quest->IsRepeatable()) gGameEngine->UnlockTutorialPage(kRepeatableQuestTutorialPage, true);
        m_isStarting = true;
        RunEvents(m_startEvents);
        m_isStarting = false;
        if (std::ranges::any_of(m_startEvents, kHasNewReward)) m_quest->RegisterTaskRewards(m_uid);
    }
    // A blocked task gets this state too, but its objectives stay inactive.
    m_state = State::InProgress;
    if (m_isBlocked) return;
    for (const auto& objective : m_objectives) objective->Activate();
}

// A speech or another machine may complete the task before an update has noticed that an objective is met. Objectives
// with a WaitForCompletion condition are met only now.
bool Quest2Task::TakeInLastProgress() {
    using enum Quest2Objective::State;
    const int numEnds = m_numEnds;
    for (const auto& objective : m_objectives) {
        if (objective->GetState() == Met || !objective->Evaluate(/*skipWaits=*/true)) continue;
        if (objective->HasChanged()) objective->OnChanged();
        objective->SetState(Met);
        // The actions may have completed the task and begun it again, and then m_state reads
        // InProgress as before. Only the counter shows it, going from 0 to 1, say; the caller must
        // then leave the new round alone.
        if (m_numEnds != numEnds) return false;
    }
    return true;
}

void Quest2Task::Complete(bool runEvents, bool tellOthers) {
    // While the completion events run, m_isCompleting turns away a nested call, so they can't set
    // themselves off again.
    if (m_isCompleting || IsBlocked()) return;  // a guest completes a blocked task in his own game
    const State before = m_state;
    if (before == State::Available && m_quest->IsRepeatable()) return;
    if (runEvents && before == State::InProgress && !TakeInLastProgress()) return;
    m_state = State::Complete;
    // A task that wasn't in progress is merely marked: no events run, and m_isCompletedHere and
    // m_endTime stay as they were.
    if (before != State::InProgress) return;

    m_isCompletedHere = true;
    ++m_numEnds;
    m_endTime = GetGameTime();
    DeactivateObjectives();  // before the events, which may begin the task anew
    if (runEvents) {
        m_isCompleting = true;
        RunEvents(m_completionEvents);
        m_isCompleting = false;
    }
    // Looked at even if no events ran, because objectives may have given rewards earlier in the
    // round.
    if (std::ranges::any_of(m_objectives, kHasNewReward) || std::ranges::any_of(m_completionEvents, kHasNewReward))
        m_quest->RegisterTaskRewards(m_uid);
    if (runEvents && tellOthers && gEngine->IsNetworkEnabled())
        gGameEngine->QuestCommandCompleteQuestTask(m_quest->GetFileName(), m_uid);
}

// The server has completed the quest, so this guest can't go on with it here. He keeps his progress for his own game.
void Quest2Task::MpComplete() {
    // m_state is left alone, so WriteProperties goes on saving the real progress while GetState()
    // reports Unavailable.
    m_isBlocked = true;
    DeactivateObjectives();
}

// Clears the marks that Start and Complete look at, so that rewards already announced aren't
// registered again.
void Quest2Task::NoteAnnouncement() {
    for (const auto& event : m_startEvents) event->NoteAnnouncement();
    for (const auto& objective : m_objectives) objective->NoteAnnouncement();
    for (const auto& event : m_completionEvents) event->NoteAnnouncement();
}

// m_endTime and m_numEnds survive, so HasJustEnded can still answer for the round before.
void Quest2Task::Reset() {
    if (!IsComplete()) return;
    for (const auto& objective : m_objectives) objective->Reset();
    m_state = State::Available;
}

bool Quest2Task::Update() {
    using enum Quest2Objective::State;
    // A task without objectives is never completed from here, only by a direct call of Complete.
    if (m_isBlocked || m_objectives.empty()) return false;
    if (m_isRestored && !gGameEngine->GetMainPlayer()) return false;  // the game is still being loaded
    bool hasChanged = false;
    bool notify = false;
    bool areAllMet = true;
    const int numEnds = m_numEnds;
    for (const auto& objective : m_objectives) {
        const bool isMet = objective->Evaluate();
        const Quest2Objective::State before = objective->GetState();
        // An objective that is still Unknown counts as news whether met or not, but by itself
        // doesn't ask for a notification.
        const bool isNews = before != (isMet ? Met : NotMet);
        // HasChanged() stands first so that it is called in any case: it reports progress since
        // its last call, and a skipped call would let old progress turn up later. Going from 10 to
        // 11 of 10 stays silent, as the objective was met before and still is.
        if (objective->HasChanged() && (isNews || !isMet)) {  // progress beyond the goal isn't announced
            hasChanged = true;
            notify = false;
            if (!IsComplete()) objective->OnChanged();
        }
        if (isNews) {
            hasChanged = true;
            notify = notify || before != Unknown;
            objective->SetState(isMet ? Met : NotMet);
            // Going on would judge the new round by results of the old one and could complete it
            // at once.
            if (m_numEnds != numEnds) return true;  // its actions have ended the task, which may have begun anew
        }
        areAllMet = areAllMet && isMet;
    }
    if (!hasChanged) return false;

    GameEvent_QuestUpdated event;
    event.questId = m_quest->GetId();
    event.taskUid = m_uid;
    event.notify = notify;
    EventManager::Send(event);
    if (areAllMet) Complete(true);
    return true;
}

}  // namespace GAME
