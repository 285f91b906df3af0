#pragma once

#include <string>
#include <string_view>

namespace GAME {

// For a mistake in a game's data that does harm: logs it as a failure, once, behind the name of the record or file that
// has it. Call it where the value is read, not in each frame. Without a source nothing is logged: the value is no
// file's. Thread-safe.
void ReportMistake(std::string_view source, const std::string& mistake);

}  // namespace GAME
