#pragma once

namespace GAME {

class Crowd {};

}  // namespace GAME
