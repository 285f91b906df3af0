#pragma once

// For source files that read one of our text files; heavy, so no header includes it.
#include <toml++/toml.h>

#include <optional>
#include <string>
#include <string_view>

namespace GAME {

// Nothing, and one log line with name, line and reason, when the text doesn't parse.
std::optional<toml::table> ParseToml(std::string_view text, const std::string& name);

}  // namespace GAME
