#pragma once

#include <memory>
#include <string>
#include <unordered_map>

#include "engine/core/Lock.h"
#include "engine/data/Text.h"

namespace GAME {

class File;

// A shared file of the data folder: a conversation, texture, animation or mesh. It is read whole on creation, so it is
// always available.
class Resource {
public:
    explicit Resource(const std::string& fileName) : m_fileName(fileName) {}
    virtual ~Resource() = default;
    Resource(const Resource&) = delete;
    Resource& operator=(const Resource&) = delete;

    const std::string& GetFileName() const { return m_fileName; }  // as spelled in the first request
    void EnsureAvailable() {}

private:
    std::string m_fileName;
};

// The bytes of one conversation file.
class ConversationResource : public Resource {
public:
    static std::unique_ptr<ConversationResource> Open(const std::string& name);  // null: no such file
    ~ConversationResource() override;

    const void* GetData() const;
    unsigned GetDataSize() const;
    const MD5Digest& GetHash() const { return m_hash; }  // of the bytes: heard speeches are saved under it

private:
    ConversationResource(const std::string& name, std::unique_ptr<File> file);

    std::unique_ptr<File> m_file;
    MD5Digest m_hash;
};

// Shares the resources of one type, loaded by T::Open: one object per file, kept until its last user unloads it.
// Thread-safe.
template <class T>
class ResourceManager {
public:
    // Null for an empty name or a missing file. One UnloadResource for each success.
    T* LoadResource(const std::string& name) {
        CriticalSectionLock lock(m_criticalSection);
        auto found = m_users.find(name);
        if (found == m_users.end()) {
            std::unique_ptr<T> resource = name.empty() ? nullptr : T::Open(name);
            if (!resource) return nullptr;
            found = m_users.emplace(name, Users{std::move(resource)}).first;
        }
        ++found->second.count;
        return found->second.resource.get();
    }

    void UnloadResource(T* resource) {  // null allowed
        if (!resource) return;
        CriticalSectionLock lock(m_criticalSection);
        const auto found = m_users.find(resource->GetFileName());
        if (found != m_users.end() && --found->second.count == 0) m_users.erase(found);
    }

private:
    struct Users {
        std::unique_ptr<T> resource;
        unsigned count = 0;
    };

    CriticalSection m_criticalSection;
    std::unordered_map<std::string, Users, PathHash, PathEqual> m_users;  // by file name
};

// Accepts requests to preload resources. Resources are read whole on creation, so there is nothing to do.
class ResourceLoader {
public:
    void EnqueueResource(Resource*, int /*priority*/, bool /*wait*/ = false, bool = false) {
    }  // accepts null and repeats
};

}  // namespace GAME
