/*
 * Holds a quest's tasks and texts, loads them from the quest file, saves their progress and
 * announces completion and rewards. Progress calls change the tasks at once, while the events wait
 * for the next Update, which sends completion first, then rewards, and finally resets a repeatable
 * quest. Changes made through these calls mark the quest as dirty, and the tasks keep dirty flags
 * of their own.
 */
#include "game/quests/Quest2.h"

#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/CheckedStream.h"
#include "engine/data/LocalizationManager.h"
#include "game/foundation/GameEvents.h"
#include "game/quests/Quest2Task.h"

namespace GAME {
namespace {

constexpr unsigned kQuestMagic = 0x32545351;  // "QST2"
constexpr int kOldestQuestVersion = 7;

}  // namespace

Quest2::Quest2(const std::string& fileName) : m_fileName(fileName), m_texts(std::make_unique<PortableLocalization>()) {}
Quest2::~Quest2() = default;

bool Quest2::Load(BinaryReader& reader) {
    // Taken before anything is read, so that the digest covers the magic number and all the rest
    // of the data.
    m_hash = ComputeMD5(reader.GetData().data() + reader.GetPosition(), reader.GetBytesLeft());
    if (reader.ReadUInt32() != kQuestMagic) return false;
    const int version = reader.ReadInt32();
    if (version < kOldestQuestVersion) {
        gEngine->Log(kLogInvalid, "Quest file has incorrect version identifier! (%i)", version);
        return false;
    }
    // Must still be read, or the id and flags after it would come from the wrong bytes.
    reader.ReadUInt32();  // unused
    m_id = reader.ReadUInt32();
    m_flags = reader.ReadUInt32();

    const int numTasks = reader.ReadInt32();
    int textCounter = 1;  // the first two texts are the quest's group and name
    // A negative count reads no tasks, and a failed reader ends the loop however large the count
    // is.
    for (int i = 0; i < numTasks && !reader.HasFailed(); ++i) {
        m_tasks.push_back(std::make_unique<Quest2Task>(this, static_cast<unsigned>(i)));
        m_tasks.back()->Read(reader, textCounter, version);
        // emplace keeps the first of two tasks with the same number, so GetTaskByUid finds the
        // earlier one.
        m_tasksByUid.emplace(m_tasks.back()->GetUid(), m_tasks.back().get());
    }
    // The texts follow the tasks in the file. After a failure the tasks read so far remain, so the
    // caller must heed the result.
    return !reader.HasFailed() && m_texts->Load(reader, m_fileName);
}

void Quest2::Update() {
    const bool isOver = IsOver();
    // The flag is exchanged only once the quest is over, so it stays set until then and the event
    // goes out once per round.
    if (isOver && std::exchange(m_isCompletionPending, false)) {
        GameEvent_QuestCompleted event;
        event.questId = m_id;
        EventManager::Send(event);
    }
    if (!m_rewardTasks.empty()) {
        GameEvent_QuestRewards event;
        event.questId = m_id;
        // The swap empties the member before the event is sent, so rewards added by a handler wait
        // for the next update and aren't lost.
        event.taskUids.swap(m_rewardTasks);
        EventManager::Send(event);
        for (const unsigned uid : event.taskUids)
            if (Quest2Task* task = GetTaskByUid(uid)) task->NoteAnnouncement();
    }
    // Comes last, so that completion and rewards are announced before the tasks start afresh.
    // Reset also sets the pending flag for the next round.
    if (isOver && IsRepeatable()) Reset();
}

// --- Saving ---------------------------------------------------------------------------------------------------------

void Quest2::WriteProperties(CheckedWriter& writer) const {
    writer.WriteUInt32(GetNumTasks());
    for (const auto& task : m_tasks) {
        writer.WriteUInt32(task->GetUid());
        writer.WriteBytes16(task->GetHash().bytes);
        // A block of its own for each task lets the reader get past one that the quest file no
        // longer has.
        writer.BeginBlock(0);
        task->WriteProperties(writer);
        writer.EndBlock();
    }
    m_isDirty = false;
}

// Old saves hold the tasks in the order of the quest file, without their numbers.
void Quest2::ReadProperties(CheckedReader& reader, unsigned version) {
    const bool isNumbered = version >= 2;
    const unsigned count = isNumbered ? reader.ReadUInt32() : GetNumTasks();
    for (unsigned i = 0; i < count && !reader.HasFailed(); ++i) {
        // An unknown number gives null, but its digest and block are still gone through, so that
        // the next record starts in the right place.
        Quest2Task* task = isNumbered ? GetTaskByUid(reader.ReadUInt32()) : m_tasks[i].get();
        MD5Digest hash;
        reader.ReadBytes16(hash.bytes);
        reader.BeginBlock(0);
        // The last argument tells the task that its definition has changed since it was saved.
        if (task && !reader.HasFailed()) task->ReadProperties(reader, version, hash != task->GetHash());
        reader.EndBlock(false);
    }
    m_isDirty = false;
    m_isEndedEarly = false;
    // A quest that was saved with all tasks complete has had its announcement, so loading must not
    // cause a second one.
    m_isCompletionPending = !IsComplete(true);
    // Reset marks the quest as dirty again, so it has to come after the flags are cleared above.
    if (!m_isCompletionPending && IsRepeatable()) Reset();
}

bool Quest2::IsDirty() const {
    return m_isDirty || std::ranges::any_of(m_tasks, [](const auto& task) { return task->IsDirty(); });
}

// --- Queries ---------------------------------------------------------------------------------------------------------

const std::wstring& Quest2::GetText(int number) const { return m_texts->GetText(number); }

unsigned Quest2::GetNumInProgressTasks() const {
    return static_cast<unsigned>(
        std::ranges::count_if(m_tasks, [](const auto& task) { return task->InProgress(false); }));
}

Quest2Task* Quest2::GetTaskByIndex(int index) const {
    // The sign is tested first, because a negative index would turn into a huge size_t in the
    // comparison.
    return index >= 0 && static_cast<size_t>(index) < m_tasks.size() ? m_tasks[index].get() : nullptr;
}

Quest2Task* Quest2::GetTaskByUid(unsigned uid) const {
    const auto found = m_tasksByUid.find(uid);
    return found != m_tasksByUid.end() ? found->second : nullptr;
}

bool Quest2::InProgress(bool ignoreBlocked) const {
    return std::ranges::any_of(m_tasks, [=](const auto& task) { return task->InProgress(ignoreBlocked); });
}

bool Quest2::IsStarted() const {
    // A quest with only completed tasks counts as started too; Complete relies on this.
    return std::ranges::any_of(m_tasks, [](const auto& task) { return task->InProgress(false) || task->IsComplete(); });
}

bool Quest2::IsComplete(bool all) const {
    const auto isComplete = [](const auto& task) { return task->IsComplete(); };
    // With 2 of 3 tasks complete, `all` gives false and otherwise true. A quest without tasks is
    // complete for `all` but not otherwise.
    return all ? std::ranges::all_of(m_tasks, isComplete) : std::ranges::any_of(m_tasks, isComplete);
}

bool Quest2::IsBlocked() const {
    // One blocked task is enough to block the whole quest.
    return std::ranges::any_of(m_tasks, [](const auto& task) { return task->IsBlocked(); });
}

void Quest2::Describe() const {
    gEngine->Log(kLogInfo, "Quest %X (%i tasks)", m_id, static_cast<int>(GetNumTasks()));
    for (const auto& task : m_tasks) {
        gEngine->Log(kLogInfo, "%u: %s", task->GetIndex() + 1, ToUtf8(task->GetName()).c_str());
        task->Describe();
    }
}

// --- Progress --------------------------------------------------------------------------------------------------------

Quest2Task* Quest2::BeginTask(unsigned uid) {
    Quest2Task* task = GetTaskByUid(uid);
    if (!task) return nullptr;
    task->Start();
    // Set even if the task was already running, as its previous state isn't looked at.
    m_isDirty = true;
    return task;
}

Quest2Task* Quest2::CompleteTask(unsigned uid, bool tellOthers) {
    Quest2Task* task = GetTaskByUid(uid);
    if (!task) return nullptr;
    task->Complete(true, tellOthers);
    m_isDirty = true;
    return task;
}

void Quest2::Complete(bool runEvents) {
    // Must be worked out before the loop: afterwards the completed tasks would make IsStarted true
    // even for a quest that nobody had begun.
    m_isEndedEarly = IsRepeatable() && IsStarted();
    for (const auto& task : m_tasks) task->Complete(runEvents);
    m_isDirty = true;
}

void Quest2::Reset() {
    for (const auto& task : m_tasks) task->Reset();
    // Lets Update announce the completion once more when the quest is over again.
    m_isCompletionPending = true;
    m_isEndedEarly = false;
    m_isDirty = true;
}

void Quest2::MpComplete() {
    for (const auto& task : m_tasks) task->MpComplete();
}

}  // namespace GAME
