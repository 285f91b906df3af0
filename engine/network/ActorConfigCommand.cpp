/*
 * Defines the command's virtual destructor, which does no work of its own.
 */
#include "engine/network/ActorConfigCommand.h"

namespace GAME {

ActorConfigCommand::~ActorConfigCommand() = default;

}  // namespace GAME
