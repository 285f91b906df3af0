#pragma once

#include "engine/world/Actor.h"
#include "game/character/AnimationSet.h"

namespace GAME {

// A prop that a skill moves through the air. The skill makes it, starts it, waits until it is ready and lets it go;
// then it fades and ends by itself.
class Puppet : public Actor {
    GAME_CLASS(Puppet)
public:
    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    void AnimationCallback(int channel, const Name& event) override;
    void UpdateSelf(int elapsedMs) override;

    virtual bool IsReady() const { return m_state == State::Ready; }
    virtual void StartAnimating();
    virtual void FadeIn();
    virtual void FadeOut();
    virtual void ReleaseToWorld();

private:
    enum class State : int { None = 0, Starting = 1, Ready = 2, Ending = 3, Released = 4 };

    bool Play(AnimationSingle&, bool loop);
    void BecomeReady();
    void Release();
    void UpdateFade(int elapsedMs);

    AnimationSingle m_startAnimation, m_idleAnimation, m_endAnimation;
    int m_fadeInMs = 0, m_fadeOutMs = 0;
    int m_fadeMs = 0;  // remaining time of the running fade
    bool m_isFadingIn = false;
    State m_state = State::None;
};

}  // namespace GAME
