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
    return {place.GetRegion()->GetId(), ToInt(std::floor(position.x / kCellSize)),
            ToInt(std::floor(position.z / kCellSize))};
}

void FOWManager::AddVisibility(const WorldVec3& place) {
    if (!place.GetRegion() || m_playerCell == GetCell(place)) return;
    m_playerCell = GetCell(place);
    for (int x = -kSight; x <= kSight; ++x) {
        for (int z = -kSight; z <= kSight; ++z) {
            if (x * x + z * z > kSight * kSight) continue;
            WorldVec3 seen = place;
            seen.Translate({static_cast<float>(x) * kCellSize, 0, static_cast<float>(z) * kCellSize});
            if (seen.GetRegion()) m_hasNewCells |= m_explored.insert(GetCell(seen)).second;
        }
    }
}

bool FOWManager::IsExplored(const WorldVec3& place) const {
    return place.GetRegion() && m_explored.contains(GetCell(place));
}

void FOWManager::Clear() {
    m_explored.clear();
    m_playerCell.reset();
    m_owner = 0;
    m_hasNewCells = false;
}

void FOWManager::Begin(unsigned owner, const std::string& path, bool cloud) {
    if (!Read(path, cloud)) Clear();
    m_owner = owner;
}

bool FOWManager::IsDirty() const { return m_hasNewCells && GetMachineTime() - m_lastWrite >= kWriteInterval; }

bool FOWManager::Write(const std::string& path, bool cloud) {
    BinaryWriter writer;
    writer.WriteUInt32(kMagic);
    writer.WriteUInt32(static_cast<uint32_t>(m_explored.size()));
    for (const auto& [region, x, z] : m_explored) {
        writer.WriteUInt32(region);
        writer.WriteInt32(x);
        writer.WriteInt32(z);
    }
    m_lastWrite = GetMachineTime();  // so that a full disk is retried later, not in every frame
    const auto data = writer.GetData();
    const bool isWritten =
        gEngine->GetSaveManager()->DirectWrite(path, data.data(), data.size(), cloud, gEngine->GetAtomicCommit());
    if (isWritten) m_hasNewCells = false;
    return isWritten;
}

bool FOWManager::Read(const std::string& path, bool cloud) {
    std::vector<std::byte> data;
    if (!gEngine->GetSaveManager()->DirectRead(path, data, /*ignored=*/false, cloud)) return false;
    BinaryReader reader(data.data(), data.size());
    if (reader.ReadUInt32() != kMagic) return false;
    const uint32_t count = reader.ReadUInt32();
    if (reader.HasFailed() || count != reader.GetBytesLeft() / kStoredCellSize ||
        reader.GetBytesLeft() % kStoredCellSize)
        return false;

    Clear();
    for (uint32_t i = 0; i < count; ++i) {
        const unsigned region = reader.ReadUInt32();
        const int x = reader.ReadInt32();
        const int z = reader.ReadInt32();
        m_explored.emplace(region, x, z);
    }
    return true;
}

}  // namespace GAME
