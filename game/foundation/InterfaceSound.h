#pragma once

#include <string>

namespace GAME {

class SoundPak;
class WorldVec3;

// A sound that is loaded on first use. For the sounds of windows, items and doors, most of which are never played.
class InterfaceSound {
public:
    InterfaceSound() = default;
    ~InterfaceSound() { Release(); }
    InterfaceSound(const InterfaceSound&) = delete;
    InterfaceSound& operator=(const InterfaceSound&) = delete;

    void SetRecord(const std::string& record) { m_record = record; }  // empty: silent
    SoundPak* Get();                                                  // loads the sound; null if there is none
    void PreLoad();                                                   // loads the sound ahead of its first use
    void Play();
    void Play(const WorldVec3& place);
    void PlayAt(const WorldVec3& place, bool loop = false);  // does nothing while it is still playing
    void Fade(int ms);
    void Release();

private:
    std::string m_record;
    SoundPak* m_sound = nullptr;
};

}  // namespace GAME
