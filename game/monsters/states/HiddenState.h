#pragma once

#include "game/monsters/ControllerMonsterState.h"

namespace GAME {

class ControllerMonsterHidden;

// Waits unseen until an enemy comes close, then pops out and pursues it.
class ControllerMonsterStateHidden : public ControllerMonsterState<ControllerMonsterHidden, Monster> {
public:
    using ControllerMonsterState::ControllerMonsterState;
    bool MayBePutAside() const override { return false; }

protected:
    void Begin(Monster&) override;
    void Update(Monster&, int elapsedMs) override;
    void ClipEnded(Monster&) override;
    void End(Monster&) override;

private:
    void PopOut(Monster&);

    unsigned m_targetId = 0;  // the enemy being ambushed; 0: none yet
};

// The state runs on the server only. On clients the monster's spawn animation brings this along.
void FadeInFromAmbush(Monster&);

}  // namespace GAME
