/*
 * Turns field values into the bytes of a packet body and back. The out-buffer appends to the
 * packet's own vector, and Done records the size in the header. The in-buffer moves a position
 * through memory that it doesn't own, and its reads come down to Take, which checks the bytes left
 * and sets a failure flag that is never cleared. Nothing in the body says what a field is, so
 * fields must be removed in the order and with the types in which they were added.
 */
#include "engine/network/NetPacketBuffers.h"

#include <algorithm>
#include <cstring>

#include "engine/core/Engine.h"
#include "engine/data/Text.h"
#include "engine/geometry/WorldPosition.h"
#include "engine/network/NetPacket.h"
#include "engine/network/SmartObjectId.h"
#include "engine/objects/Name.h"
#include "engine/world/Region.h"
#include "engine/world/World.h"

namespace GAME {

static_assert(std::endian::native == std::endian::little, "numbers travel as they lie in memory");

namespace {

// Stands for a place without a region, so no region may have this id.
constexpr uint32_t kNoRegion = 0xFFFFFFFFu;
constexpr unsigned char kLongText = 255;  // in the length byte: the length follows in four bytes

uint32_t RegionId(const WorldVec3& place) { return place.GetRegion() ? place.GetRegion()->GetId() : kNoRegion; }

// A region that this world doesn't have is a failure.
template <class Place, class RegionSpace>
Place TakePlace(NetPacketInBuffer& buffer) {
    const auto id = buffer.Take<uint32_t>();
    const auto data = buffer.Take<RegionSpace>();
    Region* region = id == kNoRegion ? nullptr : gEngine->GetWorld()->GetRegionById(id);
    if (!region && id != kNoRegion) buffer.Fail();
    // After a failed read the id is 0, which could name a real region, so the result depends on
    // HasFailed and not on the region found.
    return buffer.HasFailed() ? Place() : Place(region, data);
}

}  // namespace

NetPacketOutBuffer::NetPacketOutBuffer(NetPacket* packet) : m_packet(*packet), m_body(packet->m_body) {
    // Clearing keeps the vector's capacity, so a packet that is sent repeatedly can reuse its
    // memory.
    m_body.clear();
}

void NetPacketOutBuffer::AddBytes(const void* data, unsigned size) {
    const auto* bytes = static_cast<const unsigned char*>(data);
    m_body.insert(m_body.end(), bytes, bytes + size);
}

void NetPacketOutBuffer::AddCount(size_t count) {
    // Fixes the width at 32 bits, whatever the size of size_t.
    const auto word = static_cast<uint32_t>(count);
    AddBytes4(&word);
}

void NetPacketOutBuffer::AddLength(size_t length) {
    // Lengths up to 254 take one byte. 255 itself already needs the long form, since that byte is
    // the marker: 300 is sent as 255 and then 300 in four bytes.
    const auto byte = length < kLongText ? static_cast<unsigned char>(length) : kLongText;
    AddByte(&byte);
    if (byte == kLongText) AddCount(length);
}

void NetPacketOutBuffer::Add(const bool* value) {
    const unsigned char byte = *value ? 1 : 0;
    AddByte(&byte);
}

void NetPacketOutBuffer::Add(const std::string& text) {
    AddLength(text.size());
    AddBytes(text.data(), static_cast<unsigned>(text.size()));
}

void NetPacketOutBuffer::Add(const std::wstring& text) {
    // The width of wchar_t differs between platforms, so text travels as UTF-16. The length counts
    // units, not bytes: "hi" is a 2 and four bytes.
    const std::u16string units = ToUtf16(text);
    AddLength(units.size());
    AddBytes(units.data(), static_cast<unsigned>(units.size() * sizeof(char16_t)));
}

void NetPacketOutBuffer::AddFileName(const std::string& record) { Add(record); }
void NetPacketOutBuffer::AddRaw(const std::string& text) { Add(text); }
void NetPacketOutBuffer::Add(const Name* name) { Add(std::string(name->GetText())); }

void NetPacketOutBuffer::Add(const WorldVec3* place) {
    const uint32_t region = RegionId(*place);
    AddBytes4(&region);
    // The position is sent even without a region, so a place takes 16 bytes in either case.
    AddBytes12(&place->GetRegionPosition());
}

void NetPacketOutBuffer::Add(const WorldCoords* coords) {
    const uint32_t region = RegionId(*coords);
    const Coords frame = coords->GetRegionCoords();
    AddBytes4(&region);
    AddBytes(&frame, sizeof frame);
}

void NetPacketOutBuffer::Add(const SmartObjectId* id) {
    const unsigned value = id->GetId();
    AddBytes4(&value);
}

void NetPacketOutBuffer::Add(const SmartObjectIdList* list) {
    AddCount(list->Size());
    for (unsigned i = 0; i < list->Size(); ++i) Add(&(*list)[i]);
}

void NetPacketOutBuffer::AddWorldCoordsList(const std::vector<WorldCoords>& list) {
    AddCount(list.size());
    for (const WorldCoords& coords : list) Add(&coords);
}

unsigned NetPacketOutBuffer::Done(bool) {
    m_packet.GetHeader()->size = static_cast<unsigned>(m_body.size());
    return m_packet.GetHeader()->size;
}

NetPacketInBuffer::NetPacketInBuffer(NetPacketHeader* header, unsigned char* data, int size)
    : m_header(header), m_position(data), m_end(size > 0 ? data + size : data) {
    m_header->size = Remaining();
}

NetPacketInBuffer::~NetPacketInBuffer() {
    m_header->failed |= m_failed;
    m_header->unread = Remaining();
}

void NetPacketInBuffer::Fail() { m_failed = true; }

bool NetPacketInBuffer::Take(void* to, unsigned size) {
    if (size > Remaining()) m_failed = true;
    // Returns before memset and memcpy, as an empty vector may pass a null pointer.
    if (size == 0) return !m_failed;
    // The position stays put on failure. With 3 bytes left, a read of 4 gives zeros, and so does a
    // later read of 1.
    if (m_failed) {
        std::memset(to, 0, size);
        return false;
    }
    std::memcpy(to, m_position, size);
    m_position += size;
    return true;
}

// The count is checked against the remaining bytes before the caller reserves memory for it.
unsigned NetPacketInBuffer::TakeCount(unsigned smallestItem) {
    const auto count = Take<uint32_t>();
    // In 32 bits, 0x40000001 items of 4 bytes would wrap to 4 bytes and pass; the 64-bit product
    // doesn't.
    if (uint64_t{count} * smallestItem <= Remaining()) return count;
    m_failed = true;
    return 0;
}

unsigned NetPacketInBuffer::TakeLength(unsigned unitSize) {
    unsigned length = Take<unsigned char>();
    if (length == kLongText) {
        length = TakeCount(unitSize);
    } else if (length * unitSize > Remaining()) {
        m_failed = true;
        length = 0;
    }
    // Counted in units of the text, so a wide string counts its UTF-16 units.
    m_header->longestText = std::max(m_header->longestText, length);
    return length;
}

void NetPacketInBuffer::Remove(bool* value) { *value = Take<unsigned char>() != 0; }

void NetPacketInBuffer::Remove(std::string& text) {
    text.resize(TakeLength(1));
    Take(text.data(), static_cast<unsigned>(text.size()));
}

void NetPacketInBuffer::Remove(std::wstring& text) {
    std::u16string units(TakeLength(sizeof(char16_t)), u'\0');
    Take(units.data(), static_cast<unsigned>(units.size() * sizeof(char16_t)));
    text = FromUtf16(units);
}

void NetPacketInBuffer::RemoveRaw(std::string& text) { Remove(text); }

void NetPacketInBuffer::Remove(Name* name) {
    std::string text;
    Remove(text);
    *name = Name::Find(text);
}

void NetPacketInBuffer::Remove(WorldVec3* place) { *place = TakePlace<WorldVec3, Vec3>(*this); }
void NetPacketInBuffer::Remove(WorldCoords* coords) { *coords = TakePlace<WorldCoords, Coords>(*this); }
void NetPacketInBuffer::Remove(SmartObjectId* id) { *id = Take<uint32_t>(); }

void NetPacketInBuffer::Remove(SmartObjectIdList* list) {
    for (unsigned count = TakeCount(sizeof(uint32_t)); count > 0; --count) Remove(&list->AddId());
}

void NetPacketInBuffer::RemoveIdList(std::vector<unsigned>& ids) {
    const unsigned count = TakeCount(sizeof(uint32_t));
    ids.resize(ids.size() + count);
    // Reads into the new tail: with 3 ids present and 2 arriving, writing starts at index 3. A
    // failed count is 0 and leaves the list as it was.
    Take(ids.data() + ids.size() - count, count * sizeof(uint32_t));
}

void NetPacketInBuffer::RemoveWorldVec3List(std::vector<WorldVec3>& places) {
    // Each item takes 16 bytes, a region id and three floats. If an item fails, the loop still
    // runs on and adds empty places, so the list counts only if the buffer hasn't failed.
    for (unsigned count = TakeCount(sizeof(uint32_t) + sizeof(Vec3)); count > 0; --count)
        Remove(&places.emplace_back());
}

void NetPacketInBuffer::RemoveWorldCoordsList(std::vector<WorldCoords>& places) {
    for (unsigned count = TakeCount(sizeof(uint32_t) + sizeof(Coords)); count > 0; --count)
        Remove(&places.emplace_back());
}

}  // namespace GAME
