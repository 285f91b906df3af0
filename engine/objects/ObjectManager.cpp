/*
 * Creates, finds and destroys objects, and reads and caches the records they are made from. A
 * creation request looks up the record, takes the class from its "Class" field, checks it,
 * constructs the object with an id, adds it to the map and lets it load itself. Destruction has
 * two stages: the id stops resolving at once, while the memory waits in a list until no worker job
 * can still be reading it. Ids, destroyed objects and records each have a mutex of their own;
 * finding an object by id takes none.
 */
#include "engine/objects/ObjectManager.h"

#include <algorithm>
#include <array>
#include <mutex>
#include <shared_mutex>
#include <unordered_map>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/data/FileSystem.h"
#include "engine/data/LoadTable.h"
#include "engine/data/Mistakes.h"
#include "engine/objects/ObjectMap.h"

namespace GAME {

namespace {

// Ids start above the small codes that some fields hold in place of an id.
constexpr unsigned kFirstNumber = 4;
// The upper 4 bits of an id are the host, the lower 28 the number: host 2 with number 5 gives
// 0x20000005.
constexpr unsigned kNumberMask = 0x0FFFFFFF;
constexpr int kHostShift = 28;

ObjectMap s_objects;

// Guards the three variables below.
std::mutex s_idMutex;
unsigned s_host = 0;
unsigned s_nextNumber = kFirstNumber;
std::array<unsigned, 1u << (32 - kHostShift)> s_highestNumbers{};  // by host

// The caller must hold s_idMutex. Ids that a caller chose are noted like fresh ones, so that
// GetFirstFreeNumber stays above both.
void NoteNumber(unsigned id) {
    unsigned& highest = s_highestNumbers[id >> kHostShift];
    highest = std::max(highest, id & kNumberMask);
}

struct Destroyed {
    Object* object;
    LastReader lastReader;
};
std::mutex s_destroyedMutex;
std::vector<Destroyed> s_destroyed;

// The mutex guards the map, the replaced tables and the search count. Tables are held by pointer,
// so they stay where they are when the map rehashes.
struct Records {
    std::shared_mutex mutex;
    std::unordered_map<std::string, std::unique_ptr<LoadTable>, PathHash, PathEqual> byName;  // null: none that parses
    std::vector<std::unique_ptr<LoadTable>> replaced;  // kept alive: callers may still hold references
    LoadTable empty;
    int numSearches = 0;
};
Records s_records;

// The record that names a missing file. Null for a file that only the library or a peer asks for: a game may lack it.
const LoadTable* FindNamer(const std::string& file) {
    constexpr int kMostSearches = 100;  // peers can make up names
    // Each search may walk the whole cache while its caller holds the exclusive lock. After 100 of
    // them no namer is looked for, and further missing files go unreported.
    if (s_records.numSearches == kMostSearches) return nullptr;
    ++s_records.numSearches;
    for (const auto& [name, record] : s_records.byName) {
        if (record && record->Names(file)) return record.get();
    }
    return nullptr;
}

// The records whose objects this thread is loading, outermost first.
thread_local std::vector<const LoadTable*> s_loadingRecords;
// The loading records that were requested again. A pool may ask a thousand times, but each is logged once.
thread_local std::vector<const LoadTable*> s_refusedRecords;

// Logs a cyclic reference.
bool IsBeingLoaded(const LoadTable& record, const std::string& name) {
    // Compares addresses, not names, so two spellings that PathEqual treats as equal count as the
    // same record.
    if (std::ranges::find(s_loadingRecords, &record) == s_loadingRecords.end()) return false;
    if (std::ranges::find(s_refusedRecords, &record) == s_refusedRecords.end()) {
        s_refusedRecords.push_back(&record);
        gEngine->Log(kLogFailure, "Unable to create object \"%s\", its record leads back to itself.", name.c_str());
    }
    return true;
}

// Keeps the record on this thread's stack while Load runs, so that nested creations can be checked
// against it. Refusals are forgotten when the outermost load ends, so a cycle can be logged again
// by the next one.
void LoadFromRecord(Object& object, const LoadTable& record) {
    s_loadingRecords.push_back(&record);
    object.Load(record);
    s_loadingRecords.pop_back();
    if (s_loadingRecords.empty()) s_refusedRecords.clear();
}

// Logs a mismatch.
bool IsRequestedClass(const RTTI_ClassInfo& classInfo, const RTTI_ClassInfo& requested, const std::string& name) {
    // The templates in the header rely on this check when they static_cast the result to T.
    if (classInfo.IsA(&requested)) return true;
    gEngine->Log(kLogFailure, "Attempt to CreateObjectFromFile '%s', requested class %s, object was class %s",
                 name.c_str(), requested.GetName(), classInfo.GetName());
    return false;
}

}  // namespace

// --- Objects ---------------------------------------------------------------------------------------------------------

Object* ObjectManager::GetObject(unsigned id) { return s_objects.Find(id); }

const void* ObjectManager::GetTableEntry(unsigned id) { return s_objects.FindEntry(id); }

std::vector<unsigned> ObjectManager::GetObjectIds() { return s_objects.GetIds(); }

unsigned ObjectManager::GetNumObjects() { return s_objects.GetSize(); }

unsigned ObjectManager::GetNumObjectsMade() { return s_objects.GetNumAdded(); }

// Affects later ids only; existing objects keep theirs. The number is cut to 28 bits and raised to
// at least 4, so 0 starts at 4.
void ObjectManager::SetHostID(int host, unsigned firstNumber) {
    const std::lock_guard lock(s_idMutex);
    s_host = static_cast<unsigned>(host) << kHostShift;
    s_nextNumber = std::max(firstNumber & kNumberMask, kFirstNumber);
}

unsigned ObjectManager::GetFirstFreeNumber(int host) {
    constexpr unsigned kEnough = 1u << 24;  // for the longest game
    {
        const std::lock_guard lock(s_idMutex);
        // With 1000 as the highest number seen, this gives 1001, which is returned as long as 2^24
        // more numbers fit above it. A host outside 0 to 15 makes at() throw.
        const unsigned next = std::max(s_highestNumbers.at(static_cast<size_t>(host)) + 1, kFirstNumber);
        if (next + kEnough <= kNumberMask) return next;
    }
    // Otherwise looks for the longest gap. With objects at 4, 5 and 0x0FFFFFF0, the row from 6 up
    // to the high one is far longer than the few numbers after it, so 6 is chosen.
    unsigned next = kFirstNumber, chosen = kFirstNumber, longest = 0;
    // Ends the row of free numbers that began at `next`. Numbers must arrive in ascending order,
    // which GetObjectIds ensures.
    const auto endRow = [&](unsigned number) {
        if (number > next && number - next > longest) {
            chosen = next;
            longest = number - next;
        }
        next = std::max(next, number + 1);
    };
    for (const unsigned id : GetObjectIds())
        if (GetHostOfObject(id) == host) endRow(id & kNumberMask);
    // Closes the last row, as if the highest number were taken.
    endRow(kNumberMask);
    return chosen;
}

// Tries each number from 4 to 0x0FFFFFFF once at most, so 0 means that all of this host's are in
// use. The counter moves on even when no object follows, so a reserved id isn't given out again
// until the numbers wrap or SetHostID moves the counter.
unsigned ObjectManager::CreateObjectID() {
    const std::lock_guard lock(s_idMutex);
    for (unsigned tries = kFirstNumber; tries <= kNumberMask; ++tries) {
        const unsigned id = s_host | s_nextNumber;
        s_nextNumber = s_nextNumber == kNumberMask ? kFirstNumber : s_nextNumber + 1;
        if (s_objects.Find(id)) continue;
        NoteNumber(id);
        return id;
    }
    return 0;
}

Object* ObjectManager::CreateFromRecord(const RTTI_ClassInfo& requested, const std::string& record, unsigned id,
                                        bool load) {
    if (record.empty()) return nullptr;
    const LoadTable* table = LoadTableFile(record);
    if (!table) {
        gEngine->Log(kLogFailure, "Unable to create object \"%s\", there is no such record.", record.c_str());
        return nullptr;
    }
    const std::string className = table->GetString("Class");
    const RTTI_ClassInfo* classInfo = RTTI_ClassInfo::Find(className);
    if (!classInfo) {
        gEngine->Log(kLogFailure, "Unable to create object \"%s\", class \"%s\" is not registered.", record.c_str(),
                     className.c_str());
        return nullptr;
    }
    if (!IsRequestedClass(*classInfo, requested, record) || IsBeingLoaded(*table, record)) return nullptr;
    // The map overwrites an entry without checking, so an id that is taken must be refused here.
    // Ids 1 to 3 are refused as well.
    if (id != 0 && (id < kFirstNumber || GetObject(id))) {
        gEngine->Log(kLogFailure, "Unable to create object \"%s\", ObjectID %u is in use.", record.c_str(), id);
        return nullptr;
    }
    Object* object = Construct(*classInfo, record, id);
    if (!object) return nullptr;
    if (load) LoadFromRecord(*object, *table);
    // The flag can still be read, because DestroyObject only queues the object for deletion.
    return object->m_isDestroyed ? nullptr : object;  // some destroy themselves while they load
}

// The object gets a fresh id and an empty name, and its Load isn't called.
Object* ObjectManager::CreateOfClass(const RTTI_ClassInfo& requested, const std::string& className) {
    const RTTI_ClassInfo* classInfo = RTTI_ClassInfo::Find(className);
    if (classInfo) return IsRequestedClass(*classInfo, requested, "") ? Construct(*classInfo, "", 0) : nullptr;
    gEngine->Log(kLogFailure, "Unable to create object \"%s\", class is not registered.", className.c_str());
    return nullptr;
}

Object* ObjectManager::Construct(const RTTI_ClassInfo& classInfo, const std::string& name, unsigned id) {
    const char* shownName = name.empty() ? classInfo.GetName() : name.c_str();
    if (id == 0) {
        id = CreateObjectID();
    } else {
        const std::lock_guard lock(s_idMutex);
        NoteNumber(id);
    }
    if (id == 0) {
        gEngine->Log(kLogFailure, "Unable to create object \"%s\", ObjectID could not be created.", shownName);
        return nullptr;
    }
    // Points at the caller's string, which must live until the constructor has copied it. An
    // abstract class constructs nothing, so the slot is then emptied by hand, or the next object
    // on this thread would take this id.
    Object::s_nextIdentity = {id, &name};
    Object* object = classInfo.CreateObject();
    if (!object) {
        Object::s_nextIdentity = {};
        gEngine->Log(kLogFailure, "Unable to create object \"%s\", class %s is abstract.", shownName,
                     classInfo.GetName());
        return nullptr;
    }
    // Added only when fully constructed, so no other thread can find a half-built object. A
    // constructor can't find its own object by id, but Load can.
    s_objects.Add(id, object);
    return object;
}

void ObjectManager::LoadObjectData(Object* object) {
    if (!object) return;
    // An object whose name has no record is loaded from the shared empty one, so its Load still
    // runs.
    const LoadTable& record = GetLoadTable(object->GetObjectName());
    if (!IsBeingLoaded(record, object->GetObjectName())) LoadFromRecord(*object, record);
}

void ObjectManager::DestroyObject(Object* object) {
    if (!object || object->m_isDestroyed) return;
    // Set before OnDestroy, so that a nested call for the same object returns at once.
    object->m_isDestroyed = true;
    if (object->m_objectId != 0) s_objects.Remove(object->m_objectId);
    // Runs before the mutex is taken, since an override may destroy further objects, which need it
    // too.
    if (!object->m_hadOnDestroy) object->OnDestroy();
    const std::lock_guard lock(s_destroyedMutex);
    // LastReader must be made after the id was removed: jobs that start later can't find the
    // object by id, so only the one running now matters.
    s_destroyed.push_back({object, LastReader()});
}

void ObjectManager::DestroyObject(unsigned id) { DestroyObject(GetObject(id)); }

void ObjectManager::DestroyObjectEx(Object* object, const char*, int) { DestroyObject(object); }

void ObjectManager::FreeDestroyedObjects() {
    std::vector<Object*> unreachable;
    do {
        // Deletes what the previous pass collected, before the lock is taken, because a destructor
        // that calls DestroyObject takes the same mutex. Passes repeat until one finds nothing,
        // which also covers objects queued by those destructors. Those that a running job may
        // still read wait for a later call.
        for (Object* object : std::exchange(unreachable, {})) delete object;  // may destroy further ones
        const std::lock_guard lock(s_destroyedMutex);
        std::erase_if(s_destroyed, [&](const Destroyed& destroyed) {
            const bool isUnreachable = destroyed.lastReader.IsGone();
            if (isUnreachable) unreachable.push_back(destroyed.object);
            return isUnreachable;
        });
    } while (!unreachable.empty());
    // Comes last, since destructors may have emptied further leaves.
    s_objects.FreeUnusedMemory();
}

void ObjectManager::Clear() {
    for (const unsigned id : s_objects.GetIds()) {
        const Object* object = GetObject(id);
        gEngine->Log(kLogInvalid, "Object %u \"%s\" of class %s is left over.", id, object->GetObjectName().c_str(),
                     object->GetRTTIClassInfo()->GetName());
    }
    // OnDestroy may create objects, so ids are collected again until none are left. An id whose
    // object was destroyed by an earlier one gives null, which is ignored.
    while (GetNumObjects() > 0) {
        for (const unsigned id : s_objects.GetIds()) DestroyObject(id);
    }
    // Destructors may still look up objects and records, so both are dropped only afterwards.
    FreeDestroyedObjects();
    s_objects.Clear();
    SetHostID(0, kFirstNumber);
    s_highestNumbers = {};

    s_records.byName.clear();
    s_records.replaced.clear();
    s_records.empty.ForgetDerived();
    s_records.numSearches = 0;
}

// --- Records ---------------------------------------------------------------------------------------------------------

// A missing file is remembered too, so that it is reported once and then costs no more than any other.
const LoadTable* ObjectManager::LoadTableFile(const std::string& record) {
    constexpr size_t kMostRecords = 200'000;
    if (record.empty()) return nullptr;
    {
        const std::shared_lock lock(s_records.mutex);
        const auto found = s_records.byName.find(record);
        if (found != s_records.byName.end()) return found->second.get();
    }
    // Reading and parsing happen without the lock, so other threads can use the cache meanwhile.
    // If two threads parse the same record, emplace keeps the first table and both return it.
    std::unique_ptr<LoadTable> table;
    const std::unique_ptr<File> file = gEngine->GetFileSystem()->Open(record);
    if (file) table = LoadTable::Parse({static_cast<const char*>(file->GetData()), file->GetSize()}, record);

    std::unique_lock lock(s_records.mutex);
    if (!file) {
        const LoadTable* namer = FindNamer(record);
        // The limit applies to missing files only, so made-up names can't fill the memory. Beyond
        // it, each request tries to open the file again.
        if (s_records.byName.size() < kMostRecords) s_records.byName.emplace(record, nullptr);
        lock.unlock();
        // The namer stays valid without the lock, since tables are kept until Clear even when
        // replaced.
        if (namer) ReportMistake(namer->GetName(), "there is no file \"" + record + "\"");
        return nullptr;
    }
    return s_records.byName.emplace(record, std::move(table)).first->second.get();
}

const LoadTable& ObjectManager::GetLoadTable(const std::string& record) {
    const LoadTable* table = LoadTableFile(record);
    return table ? *table : s_records.empty;
}

void ObjectManager::CacheEx(const std::string& record, void*, unsigned) { LoadTableFile(record); }

void ObjectManager::AddRecord(const std::string& name, LoadTable record) {
    const std::unique_lock lock(s_records.mutex);
    // This also fills the null entry of a file that was missing, so the name resolves from now on.
    std::unique_ptr<LoadTable>& place = s_records.byName[name];
    if (place) s_records.replaced.push_back(std::move(place));
    place = std::make_unique<LoadTable>(std::move(record));
    place->SetName(name);
}

}  // namespace GAME
