#pragma once

#include "game/world/FixedItem.h"
#include "game/world/StateLook.h"

namespace GAME {

// A fixed item that shows its lock: it looks closed while it is locked and open otherwise. Its obstacles follow its
// pose.
class LockableItem : public FixedItem {
public:
    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    void AnimationCallback(int channel, const Name& event) override;
    void SetLock(bool) override;

protected:
    void SetOperation(bool quiet);  // plays the animation for its lock state; quiet: without sound and effect
    void PoseOperation() { GetLook().PoseAtEnd(*this); }

private:
    StateLook& GetLook() { return IsLocked() ? m_closedLook : m_openLook; }

    StateLook m_closedLook, m_openLook;
};

}  // namespace GAME
