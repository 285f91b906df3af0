/*
 * Reads the command line into HostSettings with the help of one table, which also yields the help
 * text. Read finds each argument by name, and the type of the member it points to picks the
 * ReadValue overload that checks and stores the value. Rules that involve several settings are
 * checked after the last argument, so the order of arguments doesn't matter. A new setting of a
 * known type needs only a member and a row in the table.
 */
#include "host/HostSettings.h"

#include <algorithm>
#include <charconv>
#include <string_view>
#include <variant>

namespace GAME::sample {
namespace {

// An argument sets a flag, or a setting to the value that follows it.
struct Argument {
    // An empty valueName marks a flag, which takes no value from the command line.
    std::string_view name, valueName, help;
    std::variant<bool HostSettings::*, int HostSettings::*, std::string HostSettings::*,
                 std::optional<Endpoint> HostSettings::*>
        setting;
};

// The defaults in brackets are plain text; they have to be changed together with the initial
// values in the header.
constexpr Argument kArguments[] = {
    {"--seed", "N", "play the same adventure each time; 0: draw a seed (0)", &HostSettings::seed},
    {"--frames", "N", "play N frames; 0: until the adventure is over (0)", &HostSettings::frames},
    {"--step", "MS", "milliseconds of game time a frame, 1 to 250 (16)", &HostSettings::step},
    {"--realtime", "", "play at the game's own speed, as network games always do", &HostSettings::realtime},
    {"--log", "LEVEL", "print log lines from this level on; 0: all of them (1)", &HostSettings::logLevel},
    {"--combat-log", "", "print how each attack is worked out", &HostSettings::combatLog},
    {"--data-folder", "FOLDER", "read the game from there (data)", &HostSettings::dataFolder},
    {"--save-folder", "FOLDER", "keep the saves there, not in a temporary folder", &HostSettings::saveFolder},
    {"--serve", "ADDRESS:PORT", "wait 30 s for a guest and fight the pack together; port 0: any", &HostSettings::serve},
    {"--dedicated", "", "serve without a hero, for one guest or two", &HostSettings::dedicated},
    {"--join", "ADDRESS:PORT", "be that guest", &HostSettings::join},
    {"--help", "", "print this", &HostSettings::help},
};

bool ReadValue(std::string_view, bool& flag) { return flag = true; }

// The whole text must be a number: "12x" stops early, "" holds no digits, and both are refused. So
// is "-3", though it has been stored by then.
bool ReadValue(std::string_view text, int& number) {
    const char* end = text.data() + text.size();
    const auto [stop, fault] = std::from_chars(text.data(), end, number);
    return fault == std::errc() && stop == end && number >= 0;
}

bool ReadValue(std::string_view text, std::string& folder) {
    folder = text;
    return !folder.empty();
}

bool ReadValue(std::string_view text, std::optional<Endpoint>& endpoint) {
    constexpr int kLastPort = 65535;
    // The last colon separates the port, so an address may contain colons itself: "::1:7000" gives
    // the address "::1" and port 7000.
    const size_t colon = text.rfind(':');
    if (colon == std::string_view::npos) return false;
    endpoint = Endpoint{.address = std::string(text.substr(0, colon))};
    return ReadValue(text.substr(colon + 1), endpoint->port) && endpoint->port <= kLastPort;
}

// Reports the first contradiction only; an empty text means that there is none.
const char* FindContradiction(const HostSettings& settings) {
    constexpr int kLongestStep = 250;
    if (settings.step < 1 || settings.step > kLongestStep) return "--step must lie between 1 and 250.";
    if (settings.serve && settings.join) return "--serve and --join exclude each other.";
    if (settings.dedicated && !settings.serve) return "--dedicated needs --serve.";
    return "";
}

}  // namespace

bool HostSettings::Read(std::span<const char* const> arguments, std::string& fault) {
    for (size_t i = 0; i < arguments.size(); ++i) {
        const std::string name = arguments[i];
        const auto argument = std::ranges::find(kArguments, name, &Argument::name);
        if (argument == std::end(kArguments)) {
            fault = "There is no argument " + name + "; --help lists them.";
            return false;
        }
        const bool takesValue = !argument->valueName.empty();
        // The index moves on only for arguments that take a value, so a flag doesn't swallow its
        // neighbour. If the value is missing, it reads as empty, which every overload but the one
        // for flags refuses. A repeated argument overwrites the earlier one.
        const std::string_view value = takesValue && ++i < arguments.size() ? arguments[i] : "";
        if (!std::visit([&](auto setting) { return ReadValue(value, this->*setting); }, argument->setting)) {
            fault = name + " needs " + std::string(argument->valueName) + ", not \"" + std::string(value) + "\".";
            return false;
        }
    }
    fault = FindContradiction(*this);
    return fault.empty();
}

std::string HostSettings::GetHelp() {
    constexpr size_t kHelpColumn = 26;
    std::string text = "Plays a short adventure without a window and tells it.\n\n";
    for (const Argument& argument : kArguments) {
        std::string line = "  " + std::string(argument.name) + " " + std::string(argument.valueName);
        // Pads the line to column 26 but would also cut a longer one. The longest now, such as "
        // --serve ADDRESS:PORT", has 22 characters.
        line.resize(kHelpColumn, ' ');
        text += line + std::string(argument.help) + "\n";
    }
    return text;
}

}  // namespace GAME::sample
