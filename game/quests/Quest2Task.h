#pragma once

namespace GAME {

// What a task of a quest asks for, with the conditions that decide it. Owned by its task.
class Quest2Objective {
public:
    bool Evaluate(bool /*skipWaits*/) const { return false; }
};

// One step of a quest that players begin, work on and complete. Owned by its quest.
class Quest2Task {
public:
    bool InProgress(bool /*ignoreBlocked*/) const { return false; }
    bool IsComplete() const { return false; }
    bool DontPropagate() const { return false; }  // completing it counts on this machine alone
    bool AreObjectivesMet() const { return false; }
    Quest2Objective* GetObjectiveByUid(unsigned /*uid*/) const { return nullptr; }
};

}  // namespace GAME
