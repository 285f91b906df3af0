#pragma once

#include <deque>
#include <vector>

namespace GAME {

class ObjectInteractionPacket;

// An object id that is a member of a packet and registered with it, so that the packet can tell which objects a machine
// needs before it can use the message.
class SmartObjectId {
public:
    explicit SmartObjectId(ObjectInteractionPacket* owner);

    SmartObjectId& operator=(unsigned id) {
        m_id = id;
        return *this;
    }
    unsigned GetId() const { return m_id; }

    // The object itself travels with the packet (ObjectContainerPacket).
    void MarkForReplication(bool replicate) { m_replicated = replicate; }
    bool IsMarkedForReplication() const { return m_replicated; }

protected:
    SmartObjectId() = default;
    SmartObjectId(ObjectInteractionPacket* owner, bool nullable);

private:
    friend class SmartObjectIdList;

    unsigned m_id = 0;
    bool m_replicated = false;
};

// The receiver may lack the object.
class SmartObjectIdNullable : public SmartObjectId {
public:
    explicit SmartObjectIdNullable(ObjectInteractionPacket* owner) : SmartObjectId(owner, true) {}
    using SmartObjectId::operator=;
};

// A list of ids that is registered with the packet as a whole, not entry by entry.
class SmartObjectIdList {
public:
    explicit SmartObjectIdList(ObjectInteractionPacket* owner);

    SmartObjectId& AddId();  // a new entry, filled by the caller; the reference stays valid
    unsigned Size() const { return static_cast<unsigned>(m_ids.size()); }
    SmartObjectId& operator[](unsigned index) { return m_ids[index]; }
    const SmartObjectId& operator[](unsigned index) const { return m_ids[index]; }
    std::vector<unsigned> GetIdList() const;
    SmartObjectIdList& operator=(const std::vector<unsigned>& ids);

protected:
    SmartObjectIdList(ObjectInteractionPacket* owner, bool nullable);

private:
    std::deque<SmartObjectId> m_ids;
};

class SmartObjectIdListNullable : public SmartObjectIdList {
public:
    explicit SmartObjectIdListNullable(ObjectInteractionPacket* owner) : SmartObjectIdList(owner, true) {}
    using SmartObjectIdList::operator=;
};

}  // namespace GAME
