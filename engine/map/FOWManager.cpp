/*
 * Records which map cells the player has come near and keeps them in a file. A newly seen cell
 * goes into a set, for lookup, and at the same time into a byte stream in the file's layout, so
 * that a write only has to put a header before that stream. Begin saves the old owner's map before
 * it loads the next one, and IsDirty tells when another write is due.
 */
#include "engine/map/FOWManager.h"

#include <cmath>
#include <cstring>
#include <vector>

#include "engine/core/Clock.h"
#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/SaveManager.h"
#include "engine/world/Region.h"

namespace GAME {

namespace {
constexpr float kCellSize = 10;            // metres
constexpr int kSight = 3;                  // cells
constexpr unsigned kWriteInterval = 5000;  // ms
constexpr uint32_t kMagic = 'F' | 'O' << 8 | 'W' << 16 | '1' << 24;
constexpr size_t kStoredCellSize = 12;
}  // namespace

FOWManager::FOWManager() : m_lastWrite(GetMachineTime()) {}

FOWManager::Cell FOWManager::GetCell(const WorldVec3& place) {
    const Vec3& position = place.GetRegionPosition();
    // Rounding down keeps cells equally wide across zero: x = -5 falls in cell -1, whereas
    // truncation would put it in cell 0 with x = 5.
    return {place.GetRegion()->GetId(), ToInt(std::floor(position.x / kCellSize)),
            ToInt(std::floor(position.z / kCellSize))};
}

void FOWManager::AddVisibility(const WorldVec3& place) {
    if (!place.GetRegion() || m_playerCell == GetCell(place)) return;
    m_playerCell = GetCell(place);
    for (int x = -kSight; x <= kSight; ++x) {
        for (int z = -kSight; z <= kSight; ++z) {
            // Keeps a disc: offset (2, 2) gives 8 and is seen, (3, 1) gives 10 and is not.
            if (x * x + z * z > kSight * kSight) continue;
            WorldVec3 seen = place;
            seen.Translate({static_cast<float>(x) * kCellSize, 0, static_cast<float>(z) * kCellSize});
            if (seen.GetRegion()) Explore(GetCell(seen));
        }
    }
}

void FOWManager::Explore(const Cell& cell) {
    // The set filters out duplicates, so the stream holds each cell once and its length matches
    // the set's size.
    if (!m_explored.insert(cell).second) return;
    const auto& [region, x, z] = cell;
    m_storedCells.WriteUInt32(region);
    m_storedCells.WriteInt32(x);
    m_storedCells.WriteInt32(z);
}

bool FOWManager::IsExplored(const WorldVec3& place) const {
    return place.GetRegion() && m_explored.contains(GetCell(place));
}

void FOWManager::Clear() {
    if (!m_path.empty() && HasNewCells()) Write(m_path, /*cloud=*/false);
    Forget();
}

void FOWManager::Forget() {
    m_explored.clear();
    m_storedCells = {};
    m_playerCell.reset();
    m_owner = 0;
    m_path.clear();
    m_numWritten = 0;
    m_lastResult.reset();
}

void FOWManager::Begin(unsigned owner, const std::string& path, bool cloud) {
    // Must come first, while m_path still names the old owner's file. Owner and path are set last
    // because Read, on success, calls Forget, which erases them.
    Clear();
    Read(path, cloud);
    m_owner = owner;
    m_path = path;
}

bool FOWManager::HasNewCells() const {
    // The count alone is not enough: BeginWrite raises m_numWritten before the outcome is known,
    // so after a failed write only the result shows that cells are unsaved.
    return m_explored.size() > m_numWritten || (m_lastResult && !m_lastResult->IsSaved());
}

bool FOWManager::IsDirty() const {
    const bool isBeingWritten = m_lastResult && m_lastResult->IsOpen();
    return HasNewCells() && !isBeingWritten && GetMachineTime() - m_lastWrite >= kWriteInterval;
}

bool FOWManager::Write(const std::string& path, bool) {
    m_lastResult = gEngine->GetSaveManager()->Write(path, BeginWrite());
    return !m_lastResult->HasFailed();
}

void FOWManager::WriteInBackground(const std::string& path) {
    m_lastResult = gEngine->GetSaveManager()->WriteInBackground(path, BeginWrite());
}

std::vector<std::byte> FOWManager::BeginWrite() {
    m_lastWrite = GetMachineTime();  // so that a full disk is retried later, not in every frame
    m_numWritten = m_explored.size();
    BinaryWriter head;
    head.WriteUInt32(kMagic);
    head.WriteUInt32(static_cast<uint32_t>(m_numWritten));
    std::vector<std::byte> contents;
    contents.reserve(head.GetData().size() + m_storedCells.GetData().size());
    for (const BinaryWriter* part : {&head, &m_storedCells})
        contents.insert(contents.end(), part->GetData().begin(), part->GetData().end());
    return contents;
}

bool FOWManager::Read(const std::string& path, bool cloud) {
    std::vector<std::byte> data;
    if (!gEngine->GetSaveManager()->DirectRead(path, data, /*ignored=*/false, cloud)) return false;
    BinaryReader reader(data.data(), data.size());
    if (reader.ReadUInt32() != kMagic) return false;
    const uint32_t count = reader.ReadUInt32();
    // Dividing the bytes left, rather than multiplying the count, avoids overflow. All checks
    // precede Forget, so a rejected file leaves the current map intact.
    if (reader.HasFailed() || count != reader.GetBytesLeft() / kStoredCellSize ||
        reader.GetBytesLeft() % kStoredCellSize)
        return false;

    Forget();
    for (uint32_t i = 0; i < count; ++i) {
        const unsigned region = reader.ReadUInt32();
        const int x = reader.ReadInt32();
        const int z = reader.ReadInt32();
        Explore({region, x, z});
    }
    // Taken from the set, not from the file's count, which may include duplicates.
    m_numWritten = m_explored.size();
    return true;
}

}  // namespace GAME
