#pragma once

#include <string>
#include <vector>

#include "engine/world/Actor.h"
#include "game/character/AnimationSet.h"
#include "game/world/scenery/SoundObject.h"

namespace GAME {

// The dressing of a level: it plays idle animations, makes sounds and may carry another object. Levels hold thousands,
// so an idle one does nothing in its update.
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

    // A mark for the host alone: the actor's visibility stays as it is.
    virtual void SetInvisible() { m_isInvisible = true; }
    virtual void SetVisible() { m_isInvisible = false; }
    virtual WorldVec3 GetMoveToPoint(unsigned characterId) const;  // where the character stands at it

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
        float chance;  // percent of the one roll that all share
    };

    void LoadAnimations(const LoadTable&);
    void LoadAnimationSounds(const LoadTable&);
    void AttachRandomObject(const LoadTable&);

    PlacedSounds m_sounds;
    bool m_isInvisible = false;
    bool m_allowsPathing = false;
    GraphicsAnim* m_animation = nullptr;  // the primary one: it gets the chance that the random ones leave
    std::vector<RandomAnimation> m_randomAnimations;
    AnimationSoundTable m_animationSounds;
};

// A machine that pauses between its runs.
class Apparatus : public Decoration {
    GAME_CLASS(Apparatus)
public:
    void Load(const LoadTable&) override;
    int GetPauseTime() const;  // ms, drawn anew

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

    bool AlwaysBobs() const { return m_alwaysBobs; }  // the record's wish to a host; it bobs either way

private:
    void BeginSwing();

    int m_bobTime = 0, m_bobElapsed = 0;  // ms of one swing, from one side to the other
    float m_bobMax = 0;                   // metres from the rest coordinates, like the next two
    float m_bobFrom = 0, m_bobTo = 0;
    bool m_alwaysBobs = false;
    bool m_isBobbing = false;  // the move that is under way is its own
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
    Name m_windDirectionBone;                                // points where the wind blows; empty: none
    float m_minWindMultiplier = 0, m_maxWindMultiplier = 1;  // animation speed in a calm and in the strongest wind
    float m_captureRadius = 0, m_funnelRadius = 0;           // metres
};

}  // namespace GAME
