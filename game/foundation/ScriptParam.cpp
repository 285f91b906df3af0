/*
 * Turns script parameters into the tagged arguments of a Lua call, choosing by each parameter's
 * kind which one of its values to pass on.
 */
#include "game/foundation/ScriptParam.h"

namespace GAME {

void ScriptParamsToLuaArgs(const std::vector<ScriptParam>& params, const void*, LuaArgList& arguments) {
    arguments.clear();
    for (const ScriptParam& param : params) {
        switch (param.kind) {
            case 2:
                arguments.push_back({.tag = LuaArg::Tag::Boolean, .flag = param.flag != 0});
                break;
            case 3:
                arguments.push_back({.tag = LuaArg::Tag::Number, .number = param.number});
                break;
            case 4:
                arguments.push_back({.tag = LuaArg::Tag::String, .text = param.text});
                break;
            // A parameter of unknown kind still takes up a place, so the arguments after it keep
            // their positions.
            default:
                arguments.push_back({.tag = LuaArg::Tag::Number});
                break;
        }
    }
}

}  // namespace GAME
