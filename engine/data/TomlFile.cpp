#include "engine/data/TomlFile.h"

#include "engine/core/Engine.h"

namespace GAME {

std::optional<toml::table> ParseToml(std::string_view text, const std::string& name) {
    try {
        return toml::parse(text);
    } catch (const toml::parse_error& error) {
        gEngine->Log(kLogFailure, "%s:%u: %s", name.c_str(), error.source().begin.line,
                     std::string(error.description()).c_str());
        return std::nullopt;
    }
}

}  // namespace GAME
