#pragma once

#include <string>

#include "engine/world/Actor.h"
#include "game/foundation/InterfaceSound.h"

namespace GAME {

// A loop that runs while the listener is near.
class SoundAmbient {
public:
    ~SoundAmbient() { StopSound(); }

    void Load(const LoadTable&);
    void Load(const std::string& soundRecord);
    void PreLoad() const { m_sound.PreLoad(); }
    void StartSound() { m_isActive = true; }
    void StopSound();
    void Update(const WorldCoords&, int elapsedMs);
    bool GetQuickUpdateCheck() const { return m_isActive && m_sound.Get(); }  // false: Update has nothing to do

private:
    bool m_isActive = false;
    float m_falloff = 0;  // metres; cached from the sound, since it is needed every frame
    InterfaceSound m_sound;
};

// A sound that is played again after every pause.
class SoundPeriodic {
public:
    void Load(const LoadTable&);
    void PreLoad() const { m_sound.PreLoad(); }
    void StartSound();
    void StopSound() { m_isActive = false; }
    void Update(const WorldCoords&, int elapsedMs);
    void InitializeSoundPeriod();                            // begins a pause
    bool GetQuickUpdateCheck() const { return m_isActive; }  // false: Update has nothing to do

private:
    bool m_isActive = false;
    bool m_isPeriodRandom = false;
    int m_period = 0, m_periodMin = 0, m_periodMax = 0;  // ms
    int m_countdown = 0;                                 // ms
    InterfaceSound m_sound;
};

// The ambient and the periodic sound of one placed object. A member of that object.
class PlacedSounds {
public:
    void Load(const LoadTable&);
    void PreLoad();
    void Start();
    void Stop();
    // Inline for the early exit: most owners are silent, and levels hold thousands of them.
    void Update(const Entity& owner, int elapsedMs) {
        if (m_isAudible) UpdateBoth(owner.GetCoords(), elapsedMs);
    }

private:
    void UpdateBoth(const WorldCoords&, int elapsedMs);

    bool m_isAudible = false;  // one of the two sounds is loaded and started
    SoundAmbient m_ambient;
    SoundPeriodic m_periodic;
};

// An invisible source of sounds in a level.
class SoundObject : public Actor {
    GAME_CLASS(SoundObject)
public:
    ~SoundObject() override;

    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    bool OccludesPathing() const override { return false; }
    void InitialUpdate() override;
    void UpdateSelf(int elapsedMs) override;

private:
    bool m_startsOnLoad = false;
    PlacedSounds m_sounds;
};

}  // namespace GAME
