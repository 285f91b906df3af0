/*
 * Stores painted opacities as one byte per cell of a square grid, and reads and writes them as a
 * length followed by the bytes.
 */
#include "engine/graphics/TerrainPatch.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Numbers.h"
#include "engine/data/BinaryStream.h"

namespace GAME {

TerrainPatchBase::~TerrainPatchBase() = default;

void TerrainPatchBase::Read(BinaryReader& reader) {
    const uint32_t size = reader.ReadUInt32();
    // Checked before resizing, so that a damaged length cannot cause a huge allocation.
    if (size > reader.GetBytesLeft()) {
        reader.SetFailed();
        return;
    }
    m_opacities.resize(size);
    for (uint8_t& opacity : m_opacities) opacity = reader.ReadByte();
    // The side follows from the cell count: 256 bytes give 16. The root is cut to a whole number,
    // so x and z within the width stay inside the list.
    m_width = static_cast<int>(std::sqrt(static_cast<double>(size)));
}

void TerrainPatchBase::Write(BinaryWriter& writer) const {
    writer.WriteUInt32(static_cast<uint32_t>(m_opacities.size()));
    for (const uint8_t opacity : m_opacities) writer.WriteByte(opacity);
}

float TerrainPatchBase::GetOpacity(int x, int z) const {
    return HasData() && IsInside(x, z) ? static_cast<float>(m_opacities[GetCell(x, z)]) / 255 : 0;
}

void TerrainPatchBase::SetOpacity(int x, int z, float opacity) {
    if (!IsInside(x, z)) return;
    if (!HasData()) m_opacities.resize(static_cast<size_t>(m_width) * m_width);
    m_opacities[GetCell(x, z)] = static_cast<uint8_t>(ToInt(std::clamp(opacity, 0.0f, 1.0f) * 255));
}

// Nothing here draws, so there is nothing to build or rebuild.
void TerrainPatchBase::Initialize() {}

}  // namespace GAME
