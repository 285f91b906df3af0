/*
 * Gives each new object its id and name: the base constructor takes both from a per-thread slot
 * that is filled just before the factory runs, so derived constructors need no parameters for
 * them.
 */
#include "engine/objects/Object.h"

#include <utility>

#include "engine/data/Text.h"

namespace GAME {

Object* Object::RTTI_new() { return new Object; }
REGISTER_CLASS_RECORD(Object, nullptr)

constinit thread_local Object::Identity Object::s_nextIdentity;

Object::Object() {
    // Emptying the slot here keeps an object that is made inside a derived constructor from taking
    // the same id.
    const Identity identity = std::exchange(s_nextIdentity, {});
    m_objectId = identity.id;
    if (identity.name) SetObjectName(*identity.name);
}

Object::~Object() = default;

unsigned Object::CalculateMemoryUsage() const { return sizeof(Object) + CalculateAllocatedMemory(); }

unsigned Object::CalculateAllocatedMemory() const { return static_cast<unsigned>(m_objectName.capacity()); }

void Object::SetObjectName(const std::string& name) {
    m_objectName = name;
    m_objectNameHash = HashString(name);
}

}  // namespace GAME
