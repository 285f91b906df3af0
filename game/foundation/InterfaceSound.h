#pragma once

#include <string>

namespace GAME {

class SoundPak;
class WorldVec3;

// A sound that is made when it is first played: those of windows, items and doors, most of which are never heard.
class InterfaceSound {
public:
    InterfaceSound() = default;
    ~InterfaceSound() { Release(); }
    InterfaceSound(const InterfaceSound&) = delete;
    InterfaceSound& operator=(const InterfaceSound&) = delete;

    void SetRecord(const std::string& record) { m_record = record; }  // empty: silent
    SoundPak* Get();                                                  // makes it; null: there is none
    void PreLoad();                                                   // makes it ahead of its first play
    void Play();
    void Play(const WorldVec3& place);
    void PlayAt(const WorldVec3& place, bool loop = false);  // unless it still sounds
    void Fade(int ms);
    void Release();

private:
    std::string m_record;
    SoundPak* m_sound = nullptr;
};

}  // namespace GAME
