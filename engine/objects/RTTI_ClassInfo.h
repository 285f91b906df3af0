#pragma once

#include <cstddef>
#include <string_view>
#include <vector>

namespace GAME {

class Object;

// The record of one registered class: name, parent, children, factory. A class declares itself with one line in its
// header and one in its source, and registers when its library loads:
//
//     class Monster : public Character { GAME_CLASS(Monster) ... };
//     REGISTER_CLASS(Monster, Character)
class RTTI_ClassInfo {
public:
    using Factory = Object* (*)();

    // Constant-initialised with the parent's address, so the order in which classes register doesn't matter.
    constexpr RTTI_ClassInfo(const char* name, RTTI_ClassInfo* parent, Factory factory)
        : m_name(name), m_parent(parent), m_factory(factory) {}
    RTTI_ClassInfo(const RTTI_ClassInfo&) = delete;
    RTTI_ClassInfo& operator=(const RTTI_ClassInfo&) = delete;

    const char* GetName() const { return m_name; }
    const RTTI_ClassInfo* GetParent() const { return m_parent; }
    const std::vector<const RTTI_ClassInfo*>& GetChildren() const { return m_children; }

    // True if `other` is this class or one of its ancestors; false for null.
    bool IsA(const RTTI_ClassInfo* other) const { return other && m_ancestors[other->m_depth] == other; }

    Object* CreateObject() const { return m_factory(); }  // null for an abstract class; the object has no id

    static const RTTI_ClassInfo* Find(std::string_view name);  // exact match; null if not registered
    // Null for an unknown or abstract class; the object has no id.
    static Object* CreateObjectByName(std::string_view name);

    static bool Register(RTTI_ClassInfo&);
    static const std::vector<const char*>& GetNamesRegisteredTwice();  // logged once there is an engine

private:
    static constexpr size_t kMaxDepth = 16;
    void FillAncestors();

    const char* m_name;
    RTTI_ClassInfo* m_parent;
    Factory m_factory;
    size_t m_depth = 0;                                 // 0 is the root
    const RTTI_ClassInfo* m_ancestors[kMaxDepth] = {};  // by depth, the class itself last
    std::vector<const RTTI_ClassInfo*> m_children;
};

// If T has a member template `NoteClass<T>()`, it is called, so that a base class can learn each object's concrete
// class.
template <class T>
T* TellClass(T* object) {
    if constexpr (requires { object->template NoteClass<T>(); }) object->template NoteClass<T>();
    return object;
}

}  // namespace GAME

#define GAME_CLASS_MEMBERS(Class, OVERRIDE)                                                        \
public:                                                                                            \
    using ThisClass = Class;                                                                       \
    static ::GAME::RTTI_ClassInfo classInfo;                                                       \
    static const ::GAME::RTTI_ClassInfo* GetStaticClassInfo() { return &classInfo; }               \
    static ::GAME::Object* RTTI_new();                                                             \
    virtual const ::GAME::RTTI_ClassInfo* GetRTTIClassInfo() const OVERRIDE { return &classInfo; } \
                                                                                                   \
private:

#define GAME_CLASS(Class) GAME_CLASS_MEMBERS(Class, override)

#define REGISTER_CLASS_RECORD(Class, ParentAddress)                                             \
    constinit ::GAME::RTTI_ClassInfo Class::classInfo{#Class, ParentAddress, &Class::RTTI_new}; \
    [[maybe_unused]] static const bool s_isRegistered##Class = ::GAME::RTTI_ClassInfo::Register(Class::classInfo);

// `Parent` is the registered parent, which can be any C++ ancestor. Both classes are in the namespace GAME.
#define REGISTER_CLASS(Class, Parent)                                          \
    ::GAME::Object* Class::RTTI_new() { return ::GAME::TellClass(new Class); } \
    REGISTER_CLASS_RECORD(Class, &Parent::classInfo)

#define REGISTER_ABSTRACT_CLASS(Class, Parent)            \
    ::GAME::Object* Class::RTTI_new() { return nullptr; } \
    REGISTER_CLASS_RECORD(Class, &Parent::classInfo)
