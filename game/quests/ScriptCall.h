#pragma once

#include <vector>

#include "engine/scripting/LuaFunction.h"
#include "game/foundation/ScriptParam.h"

namespace GAME {

class BinaryReader;

// A Lua function that a quest or conversation file names, with the parameters that go with it.
class ScriptCall {
public:
    enum class FlagSize { Byte, Word };  // size of a parameter's flag, which conditions store wider than actions

    void Read(BinaryReader&, const char* owner,
              FlagSize);  // the owner's kind, for the log when there is no such function

    bool IsBound() const { return m_function.IsBound(); }
    bool Run();  // whether it succeeded
    bool Ask(LuaObject& answer) const;
    const std::string& GetError() const { return m_function.GetError(); }  // of the last call that failed

private:
    mutable LuaFunction m_function;  // keeps its last error
    LuaArgList m_arguments;
};

}  // namespace GAME
