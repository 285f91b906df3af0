#pragma once

#include <string>
#include <vector>

#include "engine/world/Actor.h"
#include "game/character/AnimationSet.h"
#include "game/world/scenery/SoundObject.h"

namespace GAME {

// A piece of scenery: it plays idle animations, makes sounds and may carry another object. Levels hold thousands, so an
// idle one does nothing in its update.
class Decoration : public Actor {
    GAME_CLASS(Decoration)
public:
    ~Decoration() override;

    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    void InitialUpdate() override;
    bool IsStatic() const override { return !m_allowsPathing; }
    void AnimationCallback(int channel, const Name& event) override;
    bool IncludeInMinimap() const override { return true; }
    void UpdateSelf(int elapsedMs) override;

    // Only a flag for the host: the actor's visibility doesn't change.
    virtual void SetInvisible() { m_isInvisible = true; }
    virtual void SetVisible() { m_isInvisible = false; }
    virtual WorldVec3 GetMoveToPoint(unsigned characterId) const;  // where a character stands next to it

    bool IsInvisible() const { return m_isInvisible; }
    GraphicsAnim* GetRandomAnimation() const;  // null without a primary animation
    void AttachObject(const std::string& record, const std::string& attachPoint);

protected:
    void PlayIdleAnimation(GraphicsAnim*, bool loop);  // nothing for null
    void PlayAnimationSound(const Name& event) { m_animationSounds.Play(event, GetCoords()); }
    void StopSounds() { m_sounds.Stop(); }

private:
    struct RandomAnimation {
        GraphicsAnim* animation;
        float chance;  // percent; all entries share one roll
    };

    void LoadAnimations(const LoadTable&);
    void LoadAnimationSounds(const LoadTable&);
    void AttachRandomObject(const LoadTable&);

    PlacedSounds m_sounds;
    bool m_isInvisible = false;
    bool m_allowsPathing = false;
    GraphicsAnim* m_animation = nullptr;  // the primary animation, played when no random one is picked
    std::vector<RandomAnimation> m_randomAnimations;
    AnimationSoundTable m_animationSounds;
};

// A machine that pauses between its runs.
class Apparatus : public Decoration {
    GAME_CLASS(Apparatus)
public:
    void Load(const LoadTable&) override;
    int GetPauseTime() const;  // ms, a new random draw each call

private:
    int m_pauseTimeMin = 0, m_pauseTimeMax = 0;  // ms
};

// Bobs up and down on water, in swings of random height.
class Floater : public Decoration {
    GAME_CLASS(Floater)
public:
    void Load(const LoadTable&) override;
    void OnAddToLevel(Level*) override;
    void OnMoveInLevel(Level*) override;
    void UpdateSelf(int elapsedMs) override;

    bool AlwaysBobs() const { return m_alwaysBobs; }  // a hint for the host; it bobs either way

private:
    void BeginSwing();

    int m_bobTime = 0, m_bobElapsed = 0;  // ms of one swing, from one side to the other
    float m_bobMax = 0;                   // metres from the rest coordinates
    float m_bobFrom = 0, m_bobTo = 0;     // metres from the rest coordinates
    bool m_alwaysBobs = false;
    bool m_isBobbing = false;  // set while it moves itself
    WorldCoords m_restCoords;
};

// Moves with the wind, and may bend the weather's particles.
class WeatherDecoration : public Decoration {
    GAME_CLASS(WeatherDecoration)
public:
    void Load(const LoadTable&) override;
    void InitialUpdate() override;
    void AnimationCallback(int channel, const Name& event) override;
    void UpdateSelf(int elapsedMs) override;
    void TweakPose(SkeletalPose&) override;

private:
    void FollowWindWithBone();

    bool m_animatesAtWindSpeed = false;
    Name m_windDirectionBone;                                // points along the wind; empty: none
    float m_minWindMultiplier = 0, m_maxWindMultiplier = 1;  // animation speed in a calm and in the strongest wind
    float m_captureRadius = 0, m_funnelRadius = 0;           // metres
};

}  // namespace GAME
