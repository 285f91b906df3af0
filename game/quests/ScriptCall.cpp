/*
 * Binds a Lua function named in a data file to arguments that are converted once, at reading. Run
 * and Ask then call it with those same arguments as often as needed; Ask also hands back the
 * result.
 */
#include "game/quests/ScriptCall.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/data/BinaryStream.h"

namespace GAME {

void ScriptCall::Read(BinaryReader& reader, const char* owner, FlagSize flagSize) {
    std::string name;
    reader.ReadString(name);
    // Without a parenthesis find() gives npos and min() keeps the full length; "open(1)" becomes
    // "open".
    name.resize(std::min(name.find('('), name.size()));  // some files give an argument list as well
    if (!name.empty()) {
        m_function = LuaGlue::GetFunction(gEngine->GetLuaState(), name);
        // An unknown function is only logged. The parameters are still read, so the reader ends up
        // behind this call.
        if (!IsBound()) gEngine->Log(kLogScript, "%s: Lua function '%s' does not exist!", owner, name.c_str());
    }

    std::vector<ScriptParam> parameters;
    for (unsigned count = reader.ReadUInt32(); count > 0 && !reader.HasFailed(); --count) {
        ScriptParam& parameter = parameters.emplace_back();
        parameter.kind = reader.ReadInt32();
        // The width must match the file, or all later fields are read from the wrong place.
        parameter.flag = flagSize == FlagSize::Word ? reader.ReadUInt32() : reader.ReadByte();
        parameter.number = reader.ReadFloat();
        reader.ReadString(parameter.text);
    }
    ScriptParamsToLuaArgs(parameters, this, m_arguments);
}

bool ScriptCall::Run() { return m_function.Call(m_arguments, LuaTracebackHandler); }
bool ScriptCall::Ask(LuaObject& answer) const {
    return m_function.CallWithResult(m_arguments, answer, LuaTracebackHandler);
}

}  // namespace GAME
