/*
 * Reports a count that BoundCount is cutting, naming the source, the things counted and the limit
 * through LogOnce.
 */
#include "engine/data/CountLimits.h"

#include <string>

#include "engine/core/Engine.h"

namespace GAME {

void LogCountBeyondLimit(const CountLimit& limit, std::string_view source) {
    gEngine->GetLog().LogOnce(kLogFailure, std::string(source) + " asks for too many " + limit.things + ": cut to " +
                                               std::to_string(limit.most));
}

}  // namespace GAME
