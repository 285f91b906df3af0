/*
 * Calls Lua through a table of entry points that is filled at run time, so one build works with
 * several Lua versions. BindModule has to succeed first; GetFunction then resolves a name and
 * stores the function in Lua's registry through a LuaReference. A call pushes handler, function
 * and arguments, and PerformCall runs them protected and tidies the stack. LuaReference also lists
 * its live instances, so that ForgetState can cut them off from a state about to close.
 */
#include "engine/scripting/LuaFunction.h"

#include <dlfcn.h>

#include <algorithm>
#include <lua.hpp>
#include <string_view>
#include <unordered_set>

#include "engine/core/Engine.h"

namespace GAME {

namespace {

// Lua's functions as found in the running program. Where 5.2 renamed one, the new function fills the old one's field.
struct LuaModule {
    decltype(&lua_gettop) gettop;
    decltype(&lua_settop) settop;
    decltype(&lua_remove) remove;
    decltype(&lua_checkstack) checkstack;
    decltype(&lua_type) type;
    decltype(&lua_typename) type_name;
    decltype(&lua_toboolean) toboolean;
    decltype(&lua_tolstring) tolstring;
    decltype(&lua_pushnil) pushnil;
    decltype(&lua_pushboolean) pushboolean;
    decltype(&lua_pushnumber) pushnumber;
    decltype(&lua_pushlstring) pushlstring;
    decltype(&lua_pushcclosure) pushcclosure;
    decltype(&lua_getfield) getfield;
    decltype(&lua_rawgeti) rawgeti;
    decltype(&luaL_ref) ref;
    decltype(&luaL_unref) unref;
    decltype(&lua_getstack) getstack;
    decltype(&lua_getinfo) getinfo;
    decltype(&lua_getlocal) getlocal;
    decltype(&lua_getupvalue) getupvalue;

    decltype(&lua_pcall) pcall;
    int (*pcallk)(lua_State*, int arguments, int results, int handler, int context, lua_CFunction continuation);
    decltype(&lua_tonumber) tonumber;
    lua_Number (*tonumberx)(lua_State*, int index, int* isNumber);
    void (*getglobal)(lua_State*, const char* name);  // 5.1 reads a field of the globals instead

    int registryIndex;

    // Each pair of old and new entry points is settled by a null test: BindModule accepts the
    // module only if at least one of the two was found.
    int Call(lua_State* lua, int arguments, int results, int handler) const {
        return pcall ? pcall(lua, arguments, results, handler) : pcallk(lua, arguments, results, handler, 0, nullptr);
    }
    double ToNumber(lua_State* lua, int index) const {
        return tonumber ? tonumber(lua, index) : tonumberx(lua, index, nullptr);
    }
    void GetGlobal(lua_State* lua, const char* name) const {
        getglobal ? getglobal(lua, name) : getfield(lua, LUA_GLOBALSINDEX, name);
    }
    void PushText(lua_State* lua, std::string_view text) const { pushlstring(lua, text.data(), text.size()); }
    // A negative index counts from the top: for one value, settop(-2) keeps everything up to the
    // second from the top.
    void Pop(lua_State* lua, int count = 1) const { settop(lua, -count - 1); }
    std::string ToText(lua_State* lua, int index) const {
        size_t length = 0;
        // Null for anything but a string or a number. The text is copied with its length, which
        // keeps embedded zeros and outlives the Lua value.
        const char* text = tolstring(lua, index, &length);
        return text ? std::string(text, length) : std::string();
    }
};

constexpr size_t kMaxArguments = 200;

LuaModule s_lua;
// While this is false GetFunction creates no reference, so LuaFunction and LuaObject never reach
// an entry point that is null.
bool s_hasModule = false;
unsigned s_trace = 0;

void Print(lua_State* lua, const std::string& text) {
    const int top = s_lua.gettop(lua);
    s_lua.GetGlobal(lua, "print");
    s_lua.PushText(lua, text);
    s_lua.Call(lua, 1, 0, 0);
    // Drops the error message if print failed. PerformCall relies on the old height too, because a
    // script's results may lie on top when it traces.
    s_lua.settop(lua, top);
}

// Takes a dotted name and gives what it names. Runs protected, because scripts may guard their tables.
int FindValue(lua_State* lua) {
    // The view points into the string at stack index 1, which stays there, and thus alive, for the
    // whole loop.
    std::string_view path = s_lua.tolstring(lua, 1, nullptr);
    for (bool isGlobal = true; !path.empty(); isGlobal = false) {
        // Without a dot, find gives npos and min picks the rest. "quests.onStart" yields "quests",
        // then "onStart".
        const size_t length = std::min(path.find('.'), path.size());
        // Lua needs a zero-terminated name, which a slice of the path isn't, so each part is first
        // pushed as a string of its own.
        s_lua.PushText(lua, path.substr(0, length));
        const char* part = s_lua.tolstring(lua, -1, nullptr);
        if (isGlobal) {
            // The value lands above the part's name. After the next part is pushed, it is at index
            // -2, where the next turn looks for its table.
            s_lua.GetGlobal(lua, part);
        } else if (s_lua.type(lua, -2) == LUA_TTABLE) {
            s_lua.getfield(lua, -2, part);
        } else {
            // The caller asks for one result, so Lua supplies nil and the name stays unbound.
            return 0;
        }
        // Skips the part and its dot; the limit matters for the last part, which has no dot behind
        // it.
        path.remove_prefix(std::min(length + 1, path.size()));
    }
    return 1;
}

}  // namespace

// Keeps a Lua value alive for as long as a function uses it and its state is open.
class LuaReference {
public:
    // Takes the value on top of the stack.
    explicit LuaReference(lua_State* lua) : m_lua(lua), m_reference(s_lua.ref(lua, s_lua.registryIndex)) {
        s_all.insert(this);
    }
    ~LuaReference() {
        // After ForgetState the pointer is null, and the registry went with its state, so there is
        // nothing left to free.
        if (m_lua) s_lua.unref(m_lua, s_lua.registryIndex, m_reference);
        s_all.erase(this);
    }
    // A copy would free the same registry key twice; owners share one instance through a
    // shared_ptr instead.
    LuaReference(const LuaReference&) = delete;
    LuaReference& operator=(const LuaReference&) = delete;

    lua_State* GetState() const { return m_lua; }
    void Push() const { s_lua.rawgeti(m_lua, s_lua.registryIndex, m_reference); }

    static void ForgetState(lua_State* lua) {
        for (LuaReference* reference : s_all) {
            // Compares pointers, so the state passed in has to be the one the values were bound
            // with.
            if (reference->m_lua == lua) reference->m_lua = nullptr;
        }
    }

private:
    inline static std::unordered_set<LuaReference*> s_all;

    lua_State* m_lua;
    int m_reference;
};

bool LuaGlue::BindModule() {
    return BindModule([](const char* name) { return dlsym(RTLD_DEFAULT, name); });
}

bool LuaGlue::BindModule(void* (*findSymbol)(const char* name)) {
    LuaModule found;
    const auto find = [&](auto& function, const char* name) {
        // The cast takes its type from the field, so a field and its symbol name must be paired
        // correctly here; the compiler can't check that.
        function = reinterpret_cast<std::remove_reference_t<decltype(function)>>(findSymbol(name));
        return function != nullptr;
    };
    bool isComplete = true;
    // `&=` doesn't short-circuit, so every field is set, to null if need be, even after an earlier
    // symbol was missing. `found` starts uninitialized and depends on this.
    const auto need = [&](auto& function, const char* name) { isComplete &= find(function, name); };
    need(found.gettop, "lua_gettop");
    need(found.settop, "lua_settop");
    need(found.remove, "lua_remove");
    need(found.checkstack, "lua_checkstack");
    need(found.type, "lua_type");
    need(found.type_name, "lua_typename");
    need(found.toboolean, "lua_toboolean");
    need(found.tolstring, "lua_tolstring");
    need(found.pushnil, "lua_pushnil");
    need(found.pushboolean, "lua_pushboolean");
    need(found.pushnumber, "lua_pushnumber");
    need(found.pushlstring, "lua_pushlstring");
    need(found.pushcclosure, "lua_pushcclosure");
    need(found.getfield, "lua_getfield");
    need(found.rawgeti, "lua_rawgeti");
    need(found.ref, "luaL_ref");
    need(found.unref, "luaL_unref");
    need(found.getstack, "lua_getstack");
    need(found.getinfo, "lua_getinfo");
    need(found.getlocal, "lua_getlocal");
    need(found.getupvalue, "lua_getupvalue");
    // Lua 5.1 has the first of each pair, 5.2 the second.
    find(found.pcall, "lua_pcall");
    find(found.pcallk, "lua_pcallk");
    find(found.tonumber, "lua_tonumber");
    find(found.tonumberx, "lua_tonumberx");
    isComplete &= (found.pcall || found.pcallk) && (found.tonumber || found.tonumberx);
    // 5.2 has no index for the globals, and its registry lies elsewhere.
    found.registryIndex = find(found.getglobal, "lua_getglobal") ? -1001000 : LUA_REGISTRYINDEX;

    s_lua = found;
    s_hasModule = isComplete;
    if (!isComplete && gEngine) gEngine->Log(kLogScript, "LuaGlue: no Lua module is loaded!");
    return isComplete;
}

LuaFunction LuaGlue::GetFunction(lua_State* lua, const std::string& name) {
    LuaFunction function(name);
    if (!lua || !s_hasModule) return function;
    const int top = s_lua.gettop(lua);
    s_lua.pushcclosure(lua, FindValue, 0);
    s_lua.PushText(lua, name);
    // Both a failed call and a value that isn't a function leave the name unbound, without a log
    // line here.
    if (s_lua.Call(lua, 1, 1, 0) == 0 && s_lua.type(lua, -1) == LUA_TFUNCTION) {
        function.m_reference = std::make_shared<LuaReference>(lua);
        if (s_trace & kTraceCalls) Print(lua, "LuaGlue::GetFunction - " + name + ": succeeded");
    }
    // On success the reference has already popped the function; otherwise this drops the nil,
    // other value or error message.
    s_lua.settop(lua, top);
    return function;
}

void LuaGlue::ForgetState(lua_State* lua) { LuaReference::ForgetState(lua); }
void LuaGlue::SetTrace(unsigned flags) { s_trace = flags; }
unsigned LuaGlue::GetTrace() { return s_trace; }

template <class Result, class Read>
Result LuaObject::Inspect(Result missing, Read read) const {
    // Null when the object is empty or released, or when its state has been forgotten; the
    // caller's `missing` value is the answer then.
    lua_State* lua = m_reference ? m_reference->GetState() : nullptr;
    if (!lua) return missing;
    m_reference->Push();
    // The result is a C++ copy, taken before the pop. Reading a number as text converts only the
    // pushed copy, not the value in the registry.
    const Result result = read(lua);
    s_lua.Pop(lua);
    return result;
}

bool LuaObject::ToBoolean() const {
    return Inspect(false, [](lua_State* lua) { return s_lua.toboolean(lua, -1) != 0; });
}

float LuaObject::ToNumber() const {
    return Inspect(0.0f, [](lua_State* lua) { return static_cast<float>(s_lua.ToNumber(lua, -1)); });
}

std::string LuaObject::ToString() const {
    return Inspect(std::string(), [](lua_State* lua) { return s_lua.ToText(lua, -1); });
}

bool LuaObject::IsNil() const {
    return Inspect(true, [](lua_State* lua) { return s_lua.type(lua, -1) == LUA_TNIL; });
}

void LuaObject::SetFromTop(lua_State* lua, LuaObject& object) {
    // The object's former value is let go here, unless a copy still shares it.
    object.m_reference = std::make_shared<LuaReference>(lua);
}

bool LuaFunction::IsBound() const { return m_reference && m_reference->GetState(); }

bool LuaFunction::PerformCall(lua_State* lua, int arguments, int results, lua_CFunction handler) {
    // Works back from the top. With a handler and two arguments on an otherwise empty stack, the
    // top is 4, the function is at 2 and the handler at 1.
    const int function = s_lua.gettop(lua) - arguments;
    // The lowest slot that belongs to this call: the handler's, or the function's own if there is
    // none.
    const int below = handler ? function - 1 : function;
    const bool succeeded = s_lua.Call(lua, arguments, results, handler ? below : 0) == 0;
    if (succeeded) {
        // The results have replaced function and arguments but still lie above the handler;
        // removing it moves them down.
        if (handler) s_lua.remove(lua, below);
    } else {
        // Has to be read before settop drops it. A later success doesn't clear the text, so
        // GetError means something only after a failure.
        m_error = s_lua.ToText(lua, -1);
        s_lua.settop(lua, below - 1);
    }
    if (s_trace & LuaGlue::kTraceCalls) {
        Print(lua, "LuaFunction::PerformCall - '" + m_name + "'\n: " + (succeeded ? "succeeded" : "failed"));
    }
    return succeeded;
}

lua_State* LuaFunction::PushFunction(size_t arguments, lua_CFunction handler) {
    if (!IsBound()) return nullptr;
    lua_State* lua = m_reference->GetState();
    // The limit is tested before the cast, so the count fits an int. The two extra slots are for
    // the handler and the function.
    if (arguments > kMaxArguments || !s_lua.checkstack(lua, static_cast<int>(arguments) + 2)) {
        m_error = "too many arguments for '" + m_name + "'";
        return nullptr;
    }
    // PerformCall expects the handler directly below the function, so it goes first.
    if (handler) s_lua.pushcclosure(lua, handler, 0);
    m_reference->Push();
    return lua;
}

bool LuaFunction::CallWithList(const LuaArgList& arguments, int results, lua_CFunction handler) {
    lua_State* lua = PushFunction(arguments.size(), handler);
    if (!lua) return false;
    for (const LuaArg& argument : arguments) {
        switch (argument.tag) {
            case LuaArg::Tag::Nil:
                s_lua.pushnil(lua);
                break;
            case LuaArg::Tag::Boolean:
                s_lua.pushboolean(lua, argument.flag);
                break;
            case LuaArg::Tag::Number:
                s_lua.pushnumber(lua, argument.number);
                break;
            case LuaArg::Tag::String:
                s_lua.PushText(lua, argument.text);
                break;
        }
    }
    return PerformCall(lua, static_cast<int>(arguments.size()), results, handler);
}

bool LuaFunction::CallWithIds(std::initializer_list<unsigned> ids, int results) {
    lua_State* lua = PushFunction(ids.size(), LuaTracebackHandler);
    if (!lua) return false;
    // Pushed in list order, which makes the first id the script's first parameter.
    for (const unsigned id : ids) PushLuaObjectId(lua, id);
    return PerformCall(lua, static_cast<int>(ids.size()), results, LuaTracebackHandler);
}

bool LuaFunction::Call(const LuaArgList& arguments, lua_CFunction handler) {
    return CallWithList(arguments, 0, handler);
}

bool LuaFunction::CallWithResult(const LuaArgList& arguments, LuaObject& result, lua_CFunction handler) {
    if (!CallWithList(arguments, 1, handler)) return false;
    // One result was asked for, so exactly one value is on top, nil if the script returned
    // nothing.
    LuaObject::SetFromTop(m_reference->GetState(), result);
    return true;
}

bool LuaFunction::Call(unsigned id) { return CallWithIds({id}, 0); }
bool LuaFunction::Call(unsigned id1, unsigned id2) { return CallWithIds({id1, id2}, 0); }

bool LuaFunction::CallForBool(unsigned id, bool& result) {
    if (!CallWithIds({id}, 1)) return false;
    // Takes the single result off the stack, which leaves it as high as before the call.
    PopLuaBool(m_reference->GetState(), result);
    return true;
}

bool LuaFunction::CallForBool(unsigned id1, unsigned id2, bool& result) {
    if (!CallWithIds({id1, id2}, 1)) return false;
    PopLuaBool(m_reference->GetState(), result);
    return true;
}

// A double holds every 32-bit id exactly.
void PushLuaObjectId(lua_State* lua, unsigned id) { s_lua.pushnumber(lua, id); }

void PopLuaBool(lua_State* lua, bool& value) {
    // The type test keeps Lua's own truth rule out: a script that returns 1 or "no" gives false,
    // although toboolean would call both true.
    value = s_lua.type(lua, -1) == LUA_TBOOLEAN && s_lua.toboolean(lua, -1);
    s_lua.Pop(lua);
}

namespace {

// Lua 5.2's lua_Debug is larger, with the same leading fields.
struct CallRecord : lua_Debug {
    // Room for what 5.2 writes beyond the end of the 5.1 record; without it getstack and getinfo
    // would overwrite neighbouring memory.
    char room[32];
};

constexpr int kMaxTracedLevels = 20;
// For the whole traceback, not per level: the handler passes the same counter to each
// AppendValues.
constexpr int kMaxTracedValues = 40;
constexpr size_t kMaxTracedText = 80;

// Describes the value on top of the stack for a log line, without running any script code.
std::string DescribeTop(lua_State* lua) {
    const int type = s_lua.type(lua, -1);
    switch (type) {
        case LUA_TNIL:
            return "nil";
        case LUA_TBOOLEAN:
            return s_lua.toboolean(lua, -1) ? "true" : "false";
        case LUA_TNUMBER:
            // ToText turns the number into a string in place, which is harmless because the slot
            // is a copy about to be popped.
            return s_lua.ToText(lua, -1);
        case LUA_TSTRING:
            return '"' + s_lua.ToText(lua, -1).substr(0, kMaxTracedText) + '"';
        default:
            return std::string("(") + s_lua.type_name(lua, type) + ")";
    }
}

// Calls `next` with rising indices and appends each value that it pushes, until it returns no name.
void AppendValues(lua_State* lua, std::string& text, int& values, auto next) {
    // The limit is tested before `next` runs, so no value is left on the stack when it is reached.
    for (int i = 1; values < kMaxTracedValues; ++i) {
        const char* name = next(i);
        // A null name means that nothing was pushed, so there is nothing to pop.
        if (!name) return;
        if (name[0] != '(') {  // not one of Lua's own temporaries
            text += std::string("\n    ") + name + " = " + DescribeTop(lua);
            ++values;
        }
        // Skipped temporaries are popped too. The upvalue reader finds its function at index -1,
        // so that function must be on top again before the next turn.
        s_lua.Pop(lua);
    }
}

}  // namespace

// Lua runs this at the point of the error, before the stack unwinds, which is why the locals can
// still be read. The text returned replaces the error and ends up in m_error.
int LuaTracebackHandler(lua_State* lua) {
    const char* error = s_lua.tolstring(lua, 1, nullptr);
    // An error may be any Lua value; a table, for instance, is reported as "(table)".
    std::string text = error ? error : std::string("(") + s_lua.type_name(lua, s_lua.type(lua, 1)) + ")";
    int values = 0;
    CallRecord call;
    // Level 0 is this handler itself. getstack returns 0 past the outermost call, which ends the
    // loop.
    for (int level = 1; level <= kMaxTracedLevels && s_lua.getstack(lua, level, &call); ++level) {
        s_lua.getinfo(lua, "nSlf", &call);  // leaves the function on the stack
        const char* name = call.name ? call.name : *call.what == 'm' ? "main chunk" : "?";
        text += std::string("\n  at ") + call.short_src + ':' + std::to_string(call.currentline) + " in " + name;
        AppendValues(lua, text, values, [&](int i) { return s_lua.getupvalue(lua, -1, i); });
        // Removes the function that getinfo pushed; getlocal needs only the call record.
        s_lua.Pop(lua);
        AppendValues(lua, text, values, [&](int i) { return s_lua.getlocal(lua, &call, i); });
    }
    s_lua.PushText(lua, text);
    return 1;
}

}  // namespace GAME
