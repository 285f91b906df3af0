#pragma once

#include <string>

namespace GAME {

class SoundPak;

// A sound of the windows, made when it is first played.
class InterfaceSound {
public:
    InterfaceSound() = default;
    ~InterfaceSound() { Release(); }
    InterfaceSound(const InterfaceSound&) = delete;
    InterfaceSound& operator=(const InterfaceSound&) = delete;

    void SetRecord(const std::string& record) { m_record = record; }  // empty: silent
    void Play();
    void Release();

private:
    std::string m_record;
    SoundPak* m_sound = nullptr;
};

}  // namespace GAME
