#pragma once

// For source files that read our TOML files. It is slow to compile, so no header includes it.
#include <toml++/toml.h>

#include <optional>
#include <string>
#include <string_view>

namespace GAME {

// If the text doesn't parse, logs name, line and reason and returns nullopt.
std::optional<toml::table> ParseToml(std::string_view text, const std::string& name);

}  // namespace GAME
