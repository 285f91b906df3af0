#pragma once

#include <string>
#include <vector>

#include "engine/objects/Object.h"

namespace GAME {

// The machine that made the object.
inline int GetHostOfObject(unsigned objectId) { return static_cast<int>(objectId >> 28); }

// Owns every object and every record. Objects are looked up here by id, without a lock. Everything is safe on the loot
// worker, except destroying objects that the game thread uses.
class ObjectManager {
public:
    ObjectManager() = delete;

    // Null for 0, unknown and destroyed ids, and for another class. Never logs.
    static Object* GetObject(unsigned id);
    template <class T>
    static T* GetObject(unsigned id) {
        return DynamicCast<T>(GetObject(id));
    }

    static const void* GetTableEntry(unsigned id);  // what the look-up of that id reads, for a prefetch; may be null

    // Creates an object from a record; id 0 takes a fresh id. With `load` false the caller sets level or limits first,
    // then calls LoadObjectData. Null for an empty name, a missing record, an unknown or wrong class or an id in use,
    // and for a record that this thread is already loading, since a cyclic reference would recurse forever.
    static Object* CreateObjectFromFile(const std::string& record, unsigned id = 0, bool load = true) {
        return CreateFromRecord(Object::classInfo, record, id, load);
    }
    template <class T>
    static T* CreateObjectFromFile(const std::string& record, unsigned id = 0, bool load = true) {
        return static_cast<T*>(CreateFromRecord(*GetClassInfo<T>(), record, id, load));
    }
    template <class T>
    static T* CreateObject(const std::string& className) {  // without a record
        return static_cast<T*>(CreateOfClass(*GetClassInfo<T>(), className));
    }
    // Calls Load with the object's record, unless that record is already loading.
    static void LoadObjectData(Object* object);
    static unsigned CreateObjectID();  // reserves an id for an object that every machine makes later; 0: none left

    // The id stops resolving at once, but the memory is freed at the end of the frame, so an object may destroy itself
    // in one of its own methods. Null, 0 and repeated calls are harmless.
    static void DestroyObject(Object* object);
    static void DestroyObject(unsigned id);  // write 0u, not 0
    static void DestroyObjectEx(Object* object, const char* file = nullptr, int line = 0);

    // Records are read when they are first asked for and live until the engine ends.
    static const LoadTable* LoadTableFile(const std::string& record);  // null: no such record
    static const LoadTable& GetLoadTable(const std::string& record);   // the shared empty record when there is none
    static void CacheEx(const std::string& record, void* = nullptr, unsigned = 0);  // preloads the record
    static void Release(const std::string& /*record*/) {}              // one for each CacheEx; more are harmless
    static void AddRecord(const std::string& name, LoadTable record);  // for tests and tools

    // Called by the network layer: host and first number of new ids.
    static void SetHostID(int host, unsigned firstNumber);
    static std::vector<unsigned> GetObjectIds();  // ascending; slow, for tests and tools
    // Above every id of that host seen on this machine. When too few are left there, because somebody has chosen high
    // ones, the longest row of numbers without an object begins here.
    static unsigned GetFirstFreeNumber(int host);
    static unsigned GetNumObjects();
    static unsigned GetNumObjectsMade();  // since the engine started, including destroyed ones
    static void FreeDestroyedObjects();   // called by the engine, at the end of the frame
    static void Clear();  // called at engine shutdown: logs and destroys remaining objects, drops all records

private:
    static Object* CreateFromRecord(const RTTI_ClassInfo& requested, const std::string& record, unsigned id, bool load);
    static Object* CreateOfClass(const RTTI_ClassInfo& requested, const std::string& className);
    static Object* Construct(const RTTI_ClassInfo& classInfo, const std::string& name, unsigned id);
};

}  // namespace GAME
