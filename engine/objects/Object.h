#pragma once

#include <string>
#include <type_traits>

#include "engine/objects/RTTI_ClassInfo.h"

namespace GAME {

class LoadTable;

// Base of everything that has an id: entities, skills, controllers, sound packs, loot tables. Made and destroyed by the
// object manager, which hands id and record name to the constructor.
class Object {
    GAME_CLASS_MEMBERS(Object, )

public:
    Object();
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    virtual void Load(const LoadTable& /*record*/) {}
    virtual unsigned CalculateMemoryUsage() const;      // for statistics
    virtual unsigned CalculateAllocatedMemory() const;  // for statistics
    virtual ~Object();

    // Called once, when the object is destroyed: its own id no longer resolves, but other objects' ids do. Overrides
    // must call the base, which marks the object, so that an owner may call this itself before destroying the object.
    virtual void OnDestroy() { m_hadOnDestroy = true; }

    unsigned GetObjectId() const { return m_objectId; }                // 0: made outside the object manager
    const std::string& GetObjectName() const { return m_objectName; }  // the record name, byte for byte as it was given
    unsigned GetObjectNameHash() const { return m_objectNameHash; }    // HashString of the name
    void SetObjectName(const std::string& name);
    bool IsDestroyed() const { return m_isDestroyed; }  // its memory stays valid until the end of the frame

private:
    friend class ObjectManager;

    // The id and name for the next object constructed on this thread.
    struct Identity {
        unsigned id = 0;
        const std::string* name = nullptr;
    };
    static thread_local Identity s_nextIdentity;

    unsigned m_objectId = 0;
    unsigned m_objectNameHash = 0;
    std::string m_objectName;
    bool m_isDestroyed = false;
    bool m_hadOnDestroy = false;
};

// The class info of T. T needs its own GAME_CLASS line: otherwise this would be its base's class info, and any object
// of that base would pass for a T.
template <class T>
const RTTI_ClassInfo* GetClassInfo() {
    static_assert(std::is_same_v<T, typename T::ThisClass>, "this class has no GAME_CLASS line");
    return T::GetStaticClassInfo();
}

// The object as a T, or null when it is null or of another class.
template <class T>
const T* DynamicCast(const Object* object) {
    return object && object->GetRTTIClassInfo()->IsA(GetClassInfo<T>()) ? static_cast<const T*>(object) : nullptr;
}

template <class T>
T* DynamicCast(Object* object) {
    return const_cast<T*>(DynamicCast<T>(static_cast<const Object*>(object)));
}

}  // namespace GAME
