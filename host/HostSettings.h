#pragma once

#include <optional>
#include <span>
#include <string>

namespace GAME::sample {

struct Endpoint {
    std::string address;
    int port = 0;
};

// What the program's arguments say about a run.
struct HostSettings {
    int frames = 0;    // 0: until the adventure is over
    int step = 16;     // ms of game time a frame
    int seed = 0;      // 0: one is drawn
    int logLevel = 1;  // the lowest level that is printed
    bool combatLog = false;
    bool realtime = false;  // a frame lasts as long as its step; otherwise it takes as little time as it can
    std::string dataFolder = "data";
    std::string saveFolder;  // empty: a temporary one
    std::optional<Endpoint> serve, join;
    bool dedicated = false;
    bool help = false;

    // False when an argument is unknown, lacks its value or contradicts another; then `fault` is a sentence about it.
    bool Read(std::span<const char* const> arguments, std::string& fault);
    static std::string GetHelp();
};

}  // namespace GAME::sample
