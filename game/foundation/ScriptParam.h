#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/scripting/LuaFunction.h"

namespace GAME {

// A parameter that a quest file hands to a script. Its kind says which value counts: 2 the flag, 3 the number, 4 the
// text, any other the number 0.
struct ScriptParam {
    int kind = 0;
    uint32_t flag = 0;
    float number = 0;
    std::string text;
};

// Replaces `arguments` with one argument for each parameter, in order. `owner` is unused.
void ScriptParamsToLuaArgs(const std::vector<ScriptParam>& params, const void* owner, LuaArgList& arguments);

}  // namespace GAME
