#pragma once

namespace GAME {

class PathMesh {};

}  // namespace GAME
