#pragma once

#include <string>
#include <vector>

#include "engine/scripting/LuaFunction.h"

namespace GAME {

class LoadTable;

// The Lua functions bound to the events of one object, one per slot; a member of that object. Loading only stores their
// names, so objects can be loaded on the worker; a function is looked up when it first fires. Subclasses override
// LoadHooks: call the base first, return false if it fails, then call LoadEventHook for each key in slot order.
class HookPack {
public:
    explicit HookPack(unsigned slots);

protected:
    virtual bool LoadHooks(unsigned objectId, const LoadTable& record);

public:
    virtual ~HookPack();
    virtual bool LoadFromFile(unsigned objectId, const std::string& record);  // false: no such record
    virtual bool LoadFromTable(unsigned objectId, const LoadTable& record);

    HookPack(const HookPack&) = default;
    HookPack& operator=(const HookPack&) = default;

    bool IsHooked(unsigned slot) const;  // true if the record names a function for the slot
    LuaFunction& GetFunction(unsigned slot);

    // A slot without a function does nothing and costs one test. A failed call is one log line.
    void ExecuteEventHook(unsigned slot);
    void ExecuteObjectHook(unsigned slot, unsigned id);
    void ExecuteTwoObjectHook(unsigned slot, unsigned id1, unsigned id2);
    bool ExecuteObjectHookBool(unsigned id);  // slot 0; true only if the script returns the boolean true
    bool ExecuteTwoObjectHookBool(unsigned slot, unsigned id1, unsigned id2);

protected:
    void LoadEventHook(const LoadTable& record, unsigned slot, const std::string& key);
    void Initialize();

private:
    bool Fire(unsigned slot, auto call);

    unsigned m_slots;
    bool m_initialized = false;
    std::vector<LuaFunction> m_functions;  // empty until the record names one: most objects have no script
};

}  // namespace GAME
