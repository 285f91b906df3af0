#pragma once

#include "engine/geometry/WorldPosition.h"
#include "engine/objects/Object.h"

namespace GAME {

// A set of sounds from one record, of which one plays at a time. Owned by its creator and destroyed through the object
// manager. Destruction or the next Play stops a loop; a one-shot sound plays to its end.
class SoundPak : public Object {
    GAME_CLASS(SoundPak)

public:
    bool PreLoad(int priority = 0);
    void Play();                                     // without a position: interface sounds, voice lines
    void Play(const WorldVec3&, bool loop = false);  // without a region: silent
    bool IsPlaying() const;                          // a fading sound still plays
    void Stop();
    void FadeLastPlayedSound(int fadeMs);  // the pack may be destroyed right after
    void LoopLastPlayedSound();            // also one that fades; one that has ended stays silent
    void Track(unsigned objectId);         // the sound follows the object while that exists
    void StopTracking() { Track(0); }
    WorldVec3 GetPlayLocation(const WorldCoords&) const;
    float GetFalloff() const;  // metres

    void OnDestroy() override;

private:
    unsigned m_voice = 0;  // the last voice started
    unsigned m_trackedId = 0;
};

}  // namespace GAME
