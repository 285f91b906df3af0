#pragma once

namespace GAME {

class Quest2Task;

// A quest of the world. Owned by the quest repository.
class Quest2 {
public:
    bool InProgress(bool /*ignoreBlocked*/) const { return false; }
    bool IsBlocked() const { return false; }
    Quest2Task* GetTaskByUid(unsigned /*uid*/) const { return nullptr; }
};

}  // namespace GAME
