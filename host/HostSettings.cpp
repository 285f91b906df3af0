#include "host/HostSettings.h"

#include <algorithm>
#include <charconv>
#include <string_view>

namespace GAME {
namespace {

// An argument sets a flag, or a number that follows it.
struct Argument {
    std::string_view name, valueName, help;
    int HostSettings::*number = nullptr;
    bool HostSettings::*flag = nullptr;
};

constexpr Argument kArguments[] = {
    {"--frames", "N", "play N frames; 0: until the fight is over (0)", &HostSettings::frames},
    {"--step", "MS", "milliseconds of game time a frame (16)", &HostSettings::step},
    {"--seed", "N", "play the same game each time; 0: another one each time (0)", &HostSettings::seed},
    {"--log", "LEVEL", "print log lines from this level on; 0: all of them (1)", &HostSettings::logLevel},
    {"--combat-log", "", "print how each attack is worked out", nullptr, &HostSettings::combatLog},
    {"--realtime", "", "play at the game's own speed, not as fast as possible", nullptr, &HostSettings::realtime},
    {"--help", "", "print this", nullptr, &HostSettings::help},
};

bool ReadNumber(std::string_view text, int& number) {
    const char* const end = text.data() + text.size();
    const auto [stop, fault] = std::from_chars(text.data(), end, number);
    return fault == std::errc() && stop == end && number >= 0;
}

}  // namespace

bool HostSettings::Read(std::span<const char* const> arguments, std::string& fault) {
    for (size_t i = 0; i < arguments.size(); ++i) {
        const std::string_view name = arguments[i];
        const auto argument = std::ranges::find(kArguments, name, &Argument::name);
        if (argument == std::end(kArguments)) {
            fault = "There is no argument " + std::string(name) + "; --help lists them.";
            return false;
        }
        if (argument->flag) {
            this->*argument->flag = true;
        } else if (++i == arguments.size() || !ReadNumber(arguments[i], this->*argument->number)) {
            fault = std::string(name) + " needs a whole number from 0 on.";
            return false;
        }
    }
    return true;
}

std::string HostSettings::GetHelp() {
    std::string text = "Plays the sample game without a window and prints a summary.\n\n";
    for (const Argument& argument : kArguments) {
        std::string line = "  " + std::string(argument.name) + " " + std::string(argument.valueName);
        line.resize(20, ' ');
        text += line + std::string(argument.help) + "\n";
    }
    return text;
}

}  // namespace GAME
