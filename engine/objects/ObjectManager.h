#pragma once

#include <string>
#include <vector>

#include "engine/objects/Object.h"

namespace GAME {

// The machine that made the object.
inline int GetHostOfObject(unsigned objectId) { return static_cast<int>(objectId >> 28); }

// Owns every object and every record. Everybody reaches objects by id through it; look-ups take no lock.
// All of it is safe on the loot worker, but for destroying objects that the game thread uses.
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

    // Creation from a record. Id 0: a fresh one. Without load the caller sets level or limits first, then calls
    // LoadObjectData. Null for an empty name, a missing record, an unknown class, an id in use or another class, and
    // for a record that this thread is just loading: one that leads back to itself would be loaded without end.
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
    static void LoadObjectData(Object* object);  // Load with the object's own record, unless that is being loaded
    static unsigned CreateObjectID();  // reserves an id for an object that every machine makes later; 0: none left

    // The id stops to resolve at once, the memory is freed at the end of the frame: an object may destroy itself in the
    // middle of its own work. Null, 0 and a second time are harmless.
    static void DestroyObject(Object* object);
    static void DestroyObject(unsigned id);  // write 0u, not 0
    static void DestroyObjectEx(Object* object, const char* file = nullptr, int line = 0);

    // Records are read when they are first asked for and live until the engine ends.
    static const LoadTable* LoadTableFile(const std::string& record);  // null: no such record
    static const LoadTable& GetLoadTable(const std::string& record);   // the shared empty record when there is none
    static void CacheEx(const std::string& record, void* = nullptr, unsigned = 0);  // reads it ahead of use
    static void Release(const std::string& record);                    // one for each CacheEx; more are harmless
    static void AddRecord(const std::string& name, LoadTable record);  // tests and tools

    static void SetHostID(int host, unsigned firstNumber);  // by the network: host and first number of the next ids
    static std::vector<unsigned> GetObjectIds();            // ascending; slow, for tests and tools
    static unsigned GetFirstFreeNumber(int host);           // above every id of that host that this machine has met
    static unsigned GetNumObjects();
    static unsigned GetNumObjectsMade();  // since the engine started, with those that are gone
    static void FreeDestroyedObjects();   // by the engine, at the end of the frame
    static void Clear();  // by the engine when it ends: logs and destroys what is left, forgets all records

private:
    static Object* CreateFromRecord(const RTTI_ClassInfo& requested, const std::string& record, unsigned id, bool load);
    static Object* CreateOfClass(const RTTI_ClassInfo& requested, const std::string& className);
    static Object* Construct(const RTTI_ClassInfo& classInfo, const std::string& name, unsigned id);
};

}  // namespace GAME
