#pragma once

#include <span>
#include <string>

namespace GAME {

// What the program's arguments say about a run.
struct HostSettings {
    int frames = 0;    // 0: until the fight is over
    int step = 16;     // ms of game time a frame
    int seed = 0;      // 0: every run differs
    int logLevel = 1;  // the lowest level that is printed
    bool combatLog = false;
    bool realtime = false;  // a frame lasts as long as its step; otherwise it takes as little time as it can
    bool help = false;

    // False when an argument is unknown or its number doesn't fit; then `fault` is a sentence about it.
    bool Read(std::span<const char* const> arguments, std::string& fault);
    static std::string GetHelp();
};

}  // namespace GAME
