#pragma once

#include <memory>
#include <string>

#include "engine/objects/Name.h"

namespace GAME {

class SoundPak;
class WorldVec3;

// A sound that a game object owns. It is loaded on first use, since most are never played, and ends with its owner; one
// that doesn't loop is still heard to its end.
class InterfaceSound {
public:
    void SetRecord(const std::string& record);  // replaces the sound; empty: silent
    SoundPak* Get() const;                      // loads the sound; null if there is none
    void PreLoad() const;                       // loads the sound ahead of its first use
    void Play() const;
    void Play(const WorldVec3& place) const;
    void PlayAt(const WorldVec3& place, bool loop = false) const;  // does nothing while it is still playing
    void Fade(int ms) const;
    void Release() { m_sound.reset(); }

private:
    struct Destroy {
        void operator()(SoundPak*) const;
    };
    mutable Name m_record;
    mutable std::unique_ptr<SoundPak, Destroy> m_sound;
};

}  // namespace GAME
