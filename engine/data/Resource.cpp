/*
 * Opens a conversation file and keeps it together with the MD5 digest of its bytes for as long as
 * the resource lives.
 */
#include "engine/data/Resource.h"

#include "engine/core/Engine.h"
#include "engine/data/FileSystem.h"

namespace GAME {

std::unique_ptr<ConversationResource> ConversationResource::Open(const std::string& name) {
    std::unique_ptr<File> file = gEngine->GetFileSystem()->Open(name);
    if (!file) return nullptr;
    return std::unique_ptr<ConversationResource>(new ConversationResource(name, std::move(file)));
}

// The digest is computed from m_file, which must stay declared before m_hash; the parameter is
// empty by then.
ConversationResource::ConversationResource(const std::string& name, std::unique_ptr<File> file)
    : Resource(name), m_file(std::move(file)), m_hash(ComputeMD5(m_file->GetData(), m_file->GetSize())) {}

ConversationResource::~ConversationResource() = default;

const void* ConversationResource::GetData() const { return m_file->GetData(); }

unsigned ConversationResource::GetDataSize() const { return static_cast<unsigned>(m_file->GetSize()); }

}  // namespace GAME
