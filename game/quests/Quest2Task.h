#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/data/Text.h"

namespace GAME {

class BinaryReader;
class CheckedReader;
class CheckedWriter;
class IOStream;
class Quest2;
class ScriptableAction;
class ScriptableActionCollection;
class ScriptableCondition;
class ScriptableConditionCollection;
enum class ScriptableConditionType : int;

// Conditions and actions that stand together in a quest file, with a text of the quest.
class Quest2Clause {
public:
    explicit Quest2Clause(const Quest2* quest);
    virtual ~Quest2Clause();
    Quest2Clause(const Quest2Clause&) = delete;
    Quest2Clause& operator=(const Quest2Clause&) = delete;

    // True if there are no conditions. `skipWaits` ignores WaitForCompletion conditions.
    bool Evaluate(bool skipWaits = false) const;
    bool HasRewardActions() const;
    void Execute();                                       // activates, executes and deactivates its actions
    bool HasNewReward() const { return m_hasNewReward; }  // one that GameEvent_QuestRewards has yet to announce
    void NoteAnnouncement() { m_hasNewReward = false; }

protected:
    void ReadContents(BinaryReader&, int& textCounter);
    void NoteNewReward() { m_hasNewReward = HasRewardActions(); }
    const std::wstring& GetPlainText() const;
    const std::vector<std::unique_ptr<ScriptableCondition>>& GetConditions() const;
    const std::vector<std::unique_ptr<ScriptableAction>>& GetActions() const;

    std::unique_ptr<ScriptableConditionCollection> m_conditions;  // null: none
    std::unique_ptr<ScriptableActionCollection> m_actions;        // null: none

private:
    const Quest2* m_quest;
    int m_text = -1;
    bool m_hasNewReward = false;
};

// The actions that follow when a task begins or is complete. Owned by its task.
class Quest2Event final : public Quest2Clause {
public:
    using Quest2Clause::Quest2Clause;

    void Read(BinaryReader&, int& textCounter);
    std::wstring GetText() const;  // with the reward in words
};

// A goal of a task, and the actions that follow when it is met. Owned by its task.
class Quest2Objective final : public Quest2Clause {
public:
    enum class State : int { Unknown = 0, Met = 1, NotMet = 2 };

    using Quest2Clause::Quest2Clause;

    void Read(BinaryReader&, int& textCounter);
    std::wstring GetText() const;  // with the progress
    unsigned GetUid() const { return m_uid; }
    State GetState() const { return m_state; }  // as of the task's last update
    void SetState(State);                       // carries out its actions if it was not met before and is met now

    void Activate();  // its conditions start counting events
    void Deactivate();
    void Reset();
    void StreamState(IOStream*);
    void ReadProperties(CheckedReader&);
    void WriteProperties(CheckedWriter&) const;

    bool IsDirty() const;
    bool HasChanged();  // true if any condition has progressed since the last call
    void OnChanged();   // tells the player
    // Whether it has given its rewards in this round of its quest. They are announced when the task is complete.
    bool HasPaid() const { return m_isPaid && HasRewardActions(); }
    void RestorePayment();

private:
    void OnMet();

    unsigned m_uid = 0;
    State m_state = State::Unknown;
    bool m_isPaid = false;
};

enum class Quest2TaskState : int { Unavailable = 0, Available = 1, InProgress = 2, Complete = 3 };

// One step of a quest that players begin, work on and complete. Owned by its quest.
class Quest2Task {
public:
    using State = Quest2TaskState;

    Quest2Task(Quest2* quest, unsigned index);
    ~Quest2Task();
    Quest2Task(const Quest2Task&) = delete;
    Quest2Task& operator=(const Quest2Task&) = delete;

    void Read(BinaryReader&, int& textCounter, int version);
    const MD5Digest& GetHash() const { return m_hash; }  // of its data in the quest file; saved with the progress

    void StreamState(IOStream*);
    // `changed`: the task's definition differs from the saved one, so only its completion is restored.
    void ReadProperties(CheckedReader&, unsigned version, bool changed);
    void WriteProperties(CheckedWriter&) const;

    unsigned GetUid() const { return m_uid; }
    unsigned GetIndex() const { return m_index; }  // in its quest
    const std::wstring& GetName() const;
    const std::wstring& GetDescription() const;
    bool HasName() const { return !GetName().empty(); }
    const std::vector<std::unique_ptr<Quest2Objective>>& GetObjectives() const { return m_objectives; }
    Quest2Objective* GetObjectiveByUid(unsigned uid) const;
    const std::vector<std::unique_ptr<Quest2Event>>& GetStartEvents() const { return m_startEvents; }
    const std::vector<std::unique_ptr<Quest2Event>>& GetCompletionEvents() const { return m_completionEvents; }
    static bool IsObjectiveCondition(const ScriptableCondition*);  // true if it is shown to players as an objective
    // True if any whose conditions currently hold would give a reward.
    static bool HasRewardActions(const std::vector<std::unique_ptr<Quest2Objective>>&);
    static bool HasRewardActions(const std::vector<std::unique_ptr<Quest2Event>>&);

    State GetState() const { return m_isBlocked ? State::Unavailable : m_state; }
    bool IsAvailable() const { return m_state == State::Available; }
    bool IsStarting() const { return m_isStarting; }  // its start events are running; it is still available
    bool InProgress(bool ignoreBlocked) const;        // a block counts only on a client
    bool IsComplete() const { return m_state == State::Complete; }
    bool IsBlocked() const { return m_isBlocked && !IsComplete(); }
    bool IsBlocker() const { return m_isBlocker; }          // once the server has completed it, its quest is blocked
    bool DontPropagate() const { return m_dontPropagate; }  // completing it counts on this machine alone
    // The last round of a repeatable quest ended so recently that another machine may still report its end.
    bool HasJustEnded() const;
    bool AreObjectivesMet() const;
    bool IsDirty() const;

    void Start();
    // Without its events, the task gives no rewards and the other machines aren't told.
    void Complete(bool runEvents, bool tellOthers = true);
    void Reset();             // only when it is complete
    bool Update();            // called by the repository while in progress; true if anything changed
    void MpComplete();        // the server has done the quest already
    void NoteAnnouncement();  // called by its quest once its rewards are announced
    void Describe() const;

private:
    void RestoreState(State);
    void DeactivateObjectives();
    bool TakeInLastProgress();  // false if an objective's actions have ended the task
    void RunEvents(const std::vector<std::unique_ptr<Quest2Event>>&);

    Quest2* m_quest;
    unsigned m_index;
    unsigned m_uid = 0;
    int m_nameText = -1;
    int m_descriptionText = -1;
    std::vector<std::unique_ptr<Quest2Objective>> m_objectives;
    std::vector<std::unique_ptr<Quest2Event>> m_startEvents;
    std::vector<std::unique_ptr<Quest2Event>> m_completionEvents;
    MD5Digest m_hash;
    State m_state = State::Available;
    bool m_isCompletedHere = false;  // actually completed, not just marked as complete
    std::optional<int> m_endTime;    // the game time of its last completion; none: not in this game
    int m_numEnds = 0;               // how often it was completed in this game
    bool m_isStarting = false;
    bool m_isRestored = false;    // it was begun before the last load
    bool m_isCompleting = false;  // its completion events are running
    bool m_isBlocker = false;
    bool m_isBlocked = false;
    bool m_dontPropagate = false;
};

}  // namespace GAME
