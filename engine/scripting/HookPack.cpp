/*
 * Stores script names by slot and binds them late. LoadEventHook records the names, the first
 * GetFunction binds them all through Initialize, and the Execute methods share Fire, which tests,
 * binds, calls and logs. LoadHooks drops both names and bindings, so after a reload the next
 * firing looks them up afresh.
 */
#include "engine/scripting/HookPack.h"

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"

namespace GAME {

HookPack::HookPack(unsigned slots) : m_slots(slots) {}
HookPack::~HookPack() = default;

bool HookPack::LoadHooks(unsigned, const LoadTable&) {
    m_functions.clear();
    m_initialized = false;
    return true;
}

bool HookPack::LoadFromFile(unsigned objectId, const std::string& record) {
    const LoadTable* table = ObjectManager::LoadTableFile(record);
    return table && LoadFromTable(objectId, *table);
}

bool HookPack::LoadFromTable(unsigned objectId, const LoadTable& record) { return LoadHooks(objectId, record); }

void HookPack::LoadEventHook(const LoadTable& record, unsigned slot, const std::string& key) {
    const std::string name = record.GetString(key);
    if (name.empty() || slot >= m_slots) return;
    // Sized only once a name exists, and then for all slots, so a pack without scripts stays
    // empty.
    m_functions.resize(m_slots);
    m_functions[slot] = LuaFunction(name);
}

void HookPack::Initialize() {
    // Holds even if a look-up below fails: a missing function is logged once, not at every firing,
    // until LoadHooks clears the flag.
    m_initialized = true;
    for (LuaFunction& function : m_functions) {
        if (function.GetName().empty()) continue;
        // An unbound result still carries its name, so IsHooked stays true and Fire stops at its
        // IsBound test.
        function = LuaGlue::GetFunction(gEngine->GetLuaState(), function.GetName());
        if (!function.IsBound())
            gEngine->Log(kLogScript, "HookPack: Lua function '%s' does not exist!", function.GetName().c_str());
    }
}

bool HookPack::IsHooked(unsigned slot) const {
    return slot < m_functions.size() && !m_functions[slot].GetName().empty();
}

LuaFunction& HookPack::GetFunction(unsigned slot) {
    if (!m_initialized) Initialize();
    m_functions.resize(m_slots);
    return m_functions[slot];
}

// Calls the slot's function with the given arguments and says whether that succeeded.
bool HookPack::Fire(unsigned slot, auto call) {
    // Has to precede GetFunction, which would run Initialize and allocate the slots even for a
    // pack without scripts.
    if (!IsHooked(slot)) return false;
    LuaFunction& function = GetFunction(slot);
    if (!function.IsBound()) return false;
    if (call(function)) return true;
    gEngine->Log(kLogScript, "%s", function.GetError().c_str());
    return false;
}

void HookPack::ExecuteEventHook(unsigned slot) {
    Fire(slot, [](LuaFunction& function) { return function.Call({}, LuaTracebackHandler); });
}

void HookPack::ExecuteObjectHook(unsigned slot, unsigned id) {
    Fire(slot, [=](LuaFunction& function) { return function.Call(id); });
}

void HookPack::ExecuteTwoObjectHook(unsigned slot, unsigned id1, unsigned id2) {
    Fire(slot, [=](LuaFunction& function) { return function.Call(id1, id2); });
}

bool HookPack::ExecuteObjectHookBool(unsigned id) {
    bool result = false;
    // `result` is read after Fire has run the script; a failed or skipped call gives false.
    return Fire(0, [&](LuaFunction& function) { return function.CallForBool(id, result); }) && result;
}

bool HookPack::ExecuteTwoObjectHookBool(unsigned slot, unsigned id1, unsigned id2) {
    bool result = false;
    return Fire(slot, [&](LuaFunction& function) { return function.CallForBool(id1, id2, result); }) && result;
}

}  // namespace GAME
