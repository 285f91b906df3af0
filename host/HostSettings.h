#pragma once

#include <optional>
#include <span>
#include <string>

namespace GAME::sample {

struct Endpoint {
    std::string address;
    int port = 0;
};

// The settings of a run, from the command line.
struct HostSettings {
    int frames = 0;    // 0: until the adventure is over
    int step = 16;     // ms of game time per frame
    int seed = 0;      // 0: a random seed
    int logLevel = 1;  // the lowest level that is printed
    bool combatLog = false;
    bool realtime = false;  // true: a frame lasts as long as its step; false: as fast as possible
    std::string dataFolder = "data";
    std::string saveFolder;  // empty: a temporary one
    std::optional<Endpoint> serve, join;
    bool dedicated = false;
    bool help = false;

    // False when an argument is unknown, lacks its value or contradicts another; then `fault` describes the error.
    bool Read(std::span<const char* const> arguments, std::string& fault);
    static std::string GetHelp();
};

}  // namespace GAME::sample
