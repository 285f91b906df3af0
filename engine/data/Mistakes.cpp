/*
 * Passes a mistake in the data to the engine's log, provided an engine and a source exist.
 */
#include "engine/data/Mistakes.h"

#include "engine/core/Engine.h"

namespace GAME {

void ReportMistake(std::string_view source, const std::string& mistake) {
    if (gEngine && !source.empty()) gEngine->GetLog().LogOnce(kLogFailure, std::string(source) + ": " + mistake);
}

}  // namespace GAME
