#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/data/Text.h"

namespace GAME {

class BinaryReader;
class CheckedReader;
class CheckedWriter;
class PortableLocalization;
class Quest2Task;

// A quest of the world: its definition from the quest file, and the player's progress. Owned by the quest repository.
class Quest2 {
public:
    explicit Quest2(const std::string& fileName);  // the name is normalised
    ~Quest2();
    Quest2(const Quest2&) = delete;
    Quest2& operator=(const Quest2&) = delete;

    bool Load(BinaryReader&);
    void Update();  // called by the repository: announces rewards and completion

    void ReadProperties(CheckedReader&, unsigned version);
    void WriteProperties(CheckedWriter&) const;
    bool IsDirty() const;  // progress was made since the last save or load

    unsigned GetId() const { return m_id; }
    const std::string& GetFileName() const { return m_fileName; }
    const MD5Digest& GetHash() const { return m_hash; }  // of the file
    const std::wstring& GetGroup() const { return GetText(0); }
    const std::wstring& GetName() const { return GetText(1); }
    const std::wstring& GetText(int number) const;

    unsigned GetNumTasks() const { return static_cast<unsigned>(m_tasks.size()); }
    unsigned GetNumInProgressTasks() const;
    const std::vector<std::unique_ptr<Quest2Task>>& GetTasks() const { return m_tasks; }
    Quest2Task* GetTaskByIndex(int index) const;   // null: none
    Quest2Task* GetTaskByUid(unsigned uid) const;  // null: none

    bool InProgress(bool ignoreBlocked) const;  // any task, as Quest2Task::InProgress
    bool IsStarted() const;
    bool IsComplete(bool all) const;                                    // all of its tasks, or any
    bool IsOver() const { return m_isEndedEarly || IsComplete(true); }  // a repeatable one soon starts anew
    bool IsBlocked() const;
    bool IsRepeatable() const { return (m_flags & kRepeatable) != 0; }  // starts anew once it is complete

    Quest2Task* BeginTask(unsigned uid);                             // null: there is no such task
    Quest2Task* CompleteTask(unsigned uid, bool tellOthers = true);  // null: there is no such task
    void Complete(bool runEvents);
    void Reset();
    void MpComplete();  // the server has already completed the quest
    void RegisterTaskRewards(unsigned uid) { m_rewardTasks.push_back(uid); }
    void Describe() const;

private:
    static constexpr unsigned kRepeatable = 4;

    const std::string m_fileName;
    const std::unique_ptr<PortableLocalization> m_texts;
    unsigned m_id = 0;
    unsigned m_flags = 0;
    MD5Digest m_hash;
    std::vector<std::unique_ptr<Quest2Task>> m_tasks;
    std::unordered_map<unsigned, Quest2Task*> m_tasksByUid;
    std::vector<unsigned> m_rewardTasks;  // tasks whose rewards are yet to be announced
    bool m_isCompletionPending = true;    // completion has not been announced yet
    bool m_isEndedEarly = false;          // a repeatable quest was completed by a command, not task by task
    mutable bool m_isDirty = false;
};

}  // namespace GAME
