#pragma once

#include "game/skills/activated/SkillActivatedSpell.h"

namespace GAME {

// A spell that lasts while its caster channels it, for a duration that each further use can renew. The subclass that
// starts the channel sets the remaining time.
class SkillChanneled : public SkillActivatedSpell {
    GAME_CLASS(SkillChanneled)

public:
    SkillChanneled() { m_state.enabled = true; }

    void Load(const LoadTable&) override;
    void Update(Character&, int elapsedMs) override;
    bool IsChanneled() const override { return true; }
    bool IsRunning() const override { return m_timeLeft > 0; }
    bool GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3&, bool useOwnPosition,
                        float radius) const override;
    // Whether it runs, and would go on if its caster walked now.
    virtual bool GoesOnWhileMoving() const { return m_canUseWhileMoving && IsRunning(); }

protected:
    int m_duration = 0;          // ms
    mutable int m_timeLeft = 0;  // ms, 0: not running
    bool m_canUseWhileMoving = false;

private:
    bool m_useResetsDuration = false;
};

}  // namespace GAME
