#pragma once

#include <initializer_list>
#include <memory>
#include <string>
#include <vector>

struct lua_State;
extern "C" typedef int (*lua_CFunction)(lua_State*);

namespace GAME {

class LuaFunction;
class LuaReference;

// One argument of a call. Its tag says which of the values counts.
struct LuaArg {
    enum class Tag { Nil, Boolean, Number, String };

    Tag tag = Tag::Nil;
    bool flag = false;
    double number = 0;
    std::string text;
};
using LuaArgList = std::vector<LuaArg>;

// The gateway to Lua. Game code calls scripts through this header only, and only on the game thread.
class LuaGlue {
public:
    static constexpr unsigned kTraceCalls = 4;

    // Finds Lua's entry points in the running program, whether they have the form of 5.1, 5.2 or LuaJIT. False when no
    // Lua is loaded: every function then stays unbound and the game runs on.
    static bool BindModule();
    // BindModule with a custom symbol look-up.
    static bool BindModule(void* (*findSymbol)(const char* name));

    // A global or dotted name ("quests.onStart"); unbound when there is no such function.
    static LuaFunction GetFunction(lua_State* lua, const std::string& name);

    // Call right before closing a Lua state: everything bound to it becomes unbound.
    static void ForgetState(lua_State* lua);

    // With kTraceCalls each binding and call prints a line through the script's own print.
    static void SetTrace(unsigned flags);
    static unsigned GetTrace();
};

// A value that a script returned, kept alive until it is released. Copies share it.
class LuaObject {
public:
    bool ToBoolean() const;  // as Lua sees it: everything but false and nil is true
    float ToNumber() const;
    std::string ToString() const;
    bool IsNil() const;
    void Release() { m_reference.reset(); }

    // Pops the top of the stack into the object.
    static void SetFromTop(lua_State* lua, LuaObject& object);

private:
    template <class Result, class Read>
    Result Inspect(Result missing, Read read) const;

    std::shared_ptr<LuaReference> m_reference;
};

// A Lua function bound by name. Copies share the reference that keeps it alive.
class LuaFunction {
public:
    LuaFunction() = default;
    explicit LuaFunction(const std::string& name) : m_name(name) {}  // still unbound

    bool IsBound() const;
    const std::string& GetName() const { return m_name; }
    const std::string& GetError() const { return m_error; }  // of the last call that failed
    void Release() { m_reference.reset(); }

    // An unbound function isn't called: false.
    bool Call(const LuaArgList& arguments, lua_CFunction handler);
    bool CallWithResult(const LuaArgList& arguments, LuaObject& result, lua_CFunction handler);
    bool Call(unsigned id);
    bool Call(unsigned id1, unsigned id2);
    // Returns whether the call succeeded; `result` is true only for the boolean true.
    bool CallForBool(unsigned id, bool& result);
    bool CallForBool(unsigned id1, unsigned id2, bool& result);

    // Calls what lies on the stack: the handler if there is one, the function, its arguments. After a failure the error
    // text is kept and the stack is clean.
    bool PerformCall(lua_State* lua, int arguments, int results, lua_CFunction handler);

private:
    friend class LuaGlue;

    lua_State* PushFunction(size_t arguments, lua_CFunction handler);  // null: unbound, or the stack is full
    bool CallWithList(const LuaArgList& arguments, int results, lua_CFunction handler);
    bool CallWithIds(std::initializer_list<unsigned> ids, int results);

    std::string m_name;
    std::string m_error;
    std::shared_ptr<LuaReference> m_reference;
};

// Error handler of protected calls: the error, then the call stack with its upvalues and locals.
int LuaTracebackHandler(lua_State* lua);

void PushLuaObjectId(lua_State* lua, unsigned id);
void PopLuaBool(lua_State* lua, bool& value);  // false for anything but a boolean

}  // namespace GAME
