/*
 * Registers classes by name during static initialisation and finds them again for the factories.
 * Registration also fills each class's array of ancestors, which lets IsA check any line of
 * descent with a single comparison.
 */
#include "engine/objects/RTTI_ClassInfo.h"

#include <cstdio>
#include <cstdlib>
#include <unordered_map>

namespace GAME {

namespace {

struct Registry {
    std::unordered_map<std::string_view, RTTI_ClassInfo*> classes;
    std::vector<const char*> registeredTwice;
};

// Made on first use, because classes register before any other code of a library has run.
Registry& GetRegistry() {
    static Registry registry;
    return registry;
}

}  // namespace

void RTTI_ClassInfo::FillAncestors() {
    // Already filled, when a child registered first.
    if (m_ancestors[m_depth] == this) return;
    if (m_parent) {
        // A child may register before its parent, so the parent's array is completed first. A
        // class at depth 2 then holds the root, its parent and itself in entries 0 to 2.
        m_parent->FillAncestors();
        m_depth = m_parent->m_depth + 1;
        if (m_depth == kMaxDepth) {
            std::fprintf(stderr, "RTTI: class %s has too many ancestors.\n", m_name);
            std::abort();
        }
        for (size_t depth = 0; depth < m_depth; ++depth) m_ancestors[depth] = m_parent->m_ancestors[depth];
    }
    m_ancestors[m_depth] = this;
}

bool RTTI_ClassInfo::Register(RTTI_ClassInfo& info) {
    info.FillAncestors();
    // The first class of a name wins. A second one can't be found by name and isn't listed as a
    // child, but its ancestors are filled, so IsA works for it.
    if (!GetRegistry().classes.emplace(info.m_name, &info).second) {
        GetRegistry().registeredTwice.push_back(info.m_name);
        return false;
    }
    if (info.m_parent) info.m_parent->m_children.push_back(&info);
    return true;
}

const std::vector<const char*>& RTTI_ClassInfo::GetNamesRegisteredTwice() { return GetRegistry().registeredTwice; }

const RTTI_ClassInfo* RTTI_ClassInfo::Find(std::string_view name) {
    const auto found = GetRegistry().classes.find(name);
    return found == GetRegistry().classes.end() ? nullptr : found->second;
}

Object* RTTI_ClassInfo::CreateObjectByName(std::string_view name) {
    const RTTI_ClassInfo* info = Find(name);
    return info ? info->CreateObject() : nullptr;
}

}  // namespace GAME
