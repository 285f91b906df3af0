/*
 * Connects ids and id lists to the packet they are members of, and fills the lists. Registration
 * happens in the constructors, so the order of declaration in the packet is the order in which it
 * finds them.
 */
#include "engine/network/SmartObjectId.h"

#include "engine/network/Packets.h"

namespace GAME {

SmartObjectId::SmartObjectId(ObjectInteractionPacket* owner) : SmartObjectId(owner, false) {}
SmartObjectId::SmartObjectId(ObjectInteractionPacket* owner, bool nullable) { owner->Register(this, false, nullable); }

SmartObjectIdList::SmartObjectIdList(ObjectInteractionPacket* owner) : SmartObjectIdList(owner, false) {}
// Only the list's own address is registered, so entries added later are found through it.
SmartObjectIdList::SmartObjectIdList(ObjectInteractionPacket* owner, bool nullable) {
    owner->Register(this, true, nullable);
}

SmartObjectId& SmartObjectIdList::AddId() {
    // The entry has no owner and isn't registered itself. A deque doesn't move its elements when
    // it grows at the end.
    m_ids.push_back(SmartObjectId());
    return m_ids.back();
}

std::vector<unsigned> SmartObjectIdList::GetIdList() const {
    std::vector<unsigned> ids;
    ids.reserve(m_ids.size());
    for (const SmartObjectId& id : m_ids) ids.push_back(id.GetId());
    return ids;
}

// Clearing ends the references that AddId gave out earlier.
SmartObjectIdList& SmartObjectIdList::operator=(const std::vector<unsigned>& ids) {
    m_ids.clear();
    for (const unsigned id : ids) AddId() = id;
    return *this;
}

}  // namespace GAME
