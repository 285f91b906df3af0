/*
 * Plays a prop's life as a chain of states: a start animation, a looping idle, an end animation,
 * then a fade after which the object destroys itself. The end of an animation moves the chain on
 * through AnimationCallback, while UpdateSelf runs the fades and the final removal. An animation
 * that can't be played is skipped, so the chain never waits for an end event that won't come.
 */
#include "game/monsters/Puppet.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/graphics/AnimationEvents.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"

namespace GAME {

REGISTER_CLASS(Puppet, Actor)

void Puppet::Load(const LoadTable& record) {
    Actor::Load(record);
    m_startAnimation.Load(record.GetString("startAnimation"), record.GetFloat("startAnimationSpeed"));
    m_idleAnimation.Load(record.GetString("idleAnimation"), record.GetFloat("idleAnimationSpeed"));
    m_endAnimation.Load(record.GetString("endAnimation"), record.GetFloat("endAnimationSpeed"));
    m_fadeInMs = SecondsToMs(record.GetFloat("fadeInTime"));
    m_fadeOutMs = SecondsToMs(record.GetFloat("fadeOutTime"));
}

bool Puppet::PreLoad(bool wait) {
    if (!Actor::PreLoad(wait)) return false;
    for (AnimationSingle* animation : {&m_startAnimation, &m_idleAnimation, &m_endAnimation}) animation->PreLoad(wait);
    return true;
}

bool Puppet::Play(AnimationSingle& animation, bool loop) { return animation.Play(*this, Name::noName, 1, loop, 0); }

void Puppet::StartAnimating() {
    FadeIn();
    if (Play(m_startAnimation, false)) {
        m_state = State::Starting;
    } else {
        BecomeReady();
    }
}

void Puppet::ReleaseToWorld() {
    if (Play(m_endAnimation, false)) {
        m_state = State::Ending;
    } else {
        Release();
    }
}

void Puppet::BecomeReady() {
    Play(m_idleAnimation, true);
    m_state = State::Ready;
}
void Puppet::Release() {
    FadeOut();
    m_state = State::Released;
}

void Puppet::FadeIn() {
    m_isFadingIn = true;
    m_fadeMs = m_fadeInMs;
}
void Puppet::FadeOut() {
    m_isFadingIn = false;
    m_fadeMs = m_fadeOutMs;
}

void Puppet::AnimationCallback(int channel, const Name& event) {
    Actor::AnimationCallback(channel, event);
    // The looping idle animation may end a round too, but in the Ready state that changes nothing.
    if (channel != 0 || event != kAnimationEnd) return;
    if (m_state == State::Starting) {
        BecomeReady();
    } else if (m_state == State::Ending) {
        Release();
    }
}

void Puppet::UpdateSelf(int elapsedMs) {
    Actor::UpdateSelf(elapsedMs);
    if (m_fadeMs > 0) UpdateFade(elapsedMs);
    // A fade-out time of 0 leaves no fade to run, so the prop goes in the first update after its
    // release.
    if (m_state != State::Released || m_fadeMs >= 1) return;
    m_state = State::None;
    gEngine->GetWorld()->RemoveEntity(this);
    // This must stay the last step, since the object may be gone afterwards.
    ObjectManager::DestroyObject(this);
}

void Puppet::UpdateFade(int elapsedMs) {
    m_fadeMs -= elapsedMs;
    // The divisor can't be 0, because a fade only runs if its duration was above 0. Fading in over
    // 1000 ms, after 250 ms 750 are left: left is 0.75 and light 0.25. The last step may take the
    // time below 0, which the clamp below absorbs.
    const float left = static_cast<float>(m_fadeMs) / static_cast<float>(m_isFadingIn ? m_fadeInMs : m_fadeOutMs);
    const float light = std::clamp(m_isFadingIn ? 1 - left : left, 0.0f, 1.0f);
    GetMeshInstance()->SetDiffuseColor({light, light, light, 1});
}

}  // namespace GAME
