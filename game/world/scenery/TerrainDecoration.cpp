/*
 * Ties a painted ground patch to a decoration and keeps its geometry in line with the decoration's
 * position and scale. The patch comes from the placement data or, in the editor, is created when
 * the object is added to a level. Moving or scaling only raises a flag; the editor's update turns
 * that into a delayed rebuild, and until it is done the patch is neither drawn nor painted. Device
 * resets are passed on to the patch.
 */
#include "game/world/scenery/TerrainDecoration.h"

#include <utility>

#include "engine/core/Engine.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/LoadTable.h"
#include "engine/graphics/TerrainPatch.h"

namespace GAME {

REGISTER_CLASS(TerrainDecoration, Decoration)

TerrainDecoration::TerrainDecoration() { gEngine->RegisterResetObject(this); }
// Pairs with the registration in the constructor, so that the engine keeps no pointer to a
// destroyed object.
TerrainDecoration::~TerrainDecoration() { gEngine->UnregisterResetObject(this); }

void TerrainDecoration::Load(const LoadTable& record) {
    Decoration::Load(record);
    m_isForcedPaintable = record.GetBool("forcePaintable");
}

void TerrainDecoration::Read(BinaryReader& reader) {
    Decoration::Read(reader);
    // The flag tells whether patch data follows, and mirrors what Write puts out. Both must change
    // together, or whatever is read next starts at the wrong place.
    if (!reader.ReadBool()) return;
    if (gEngine->IsEditor())
        m_patch = std::make_unique<TerrainPatch>();
    else
        m_patch = std::make_unique<TerrainPatchRT>();
    m_patch->Read(reader);
    m_isGeometryDirty = true;
}

void TerrainDecoration::Write(BinaryWriter& writer) {
    Decoration::Write(writer);
    // An editor patch may exist without any data. It is then written as absent, and the game
    // creates no patch for it.
    const bool hasData = m_patch && m_patch->HasData();
    writer.WriteBool(hasData);
    if (hasData) m_patch->Write(writer);
}

// --- Position and size -----------------------------------------------------------------------------------------------

void TerrainDecoration::OnAddToLevel(Level* level) {
    Decoration::OnAddToLevel(level);
    // A patch that came with the placement is kept; only a decoration without one gets an empty
    // patch to paint on.
    if (!m_patch && gEngine->IsEditor()) m_patch = std::make_unique<TerrainPatch>();
    if (m_patch) m_patch->SetCoords(GetCoords());
}

void TerrainDecoration::OnMoveInLevel(Level* level) {
    Decoration::OnMoveInLevel(level);
    if (m_patch) m_patch->SetCoords(GetCoords());
    m_hasTransformChanged = true;
}

void TerrainDecoration::SetScale(float scale) {
    Decoration::SetScale(scale);
    m_hasTransformChanged = true;
}

void TerrainDecoration::SetScale(const Vec3& scale) {
    Decoration::SetScale(scale);
    if (IsInWorld()) m_hasTransformChanged = true;
}

// --- Geometry -------------------------------------------------------------------------------------------------------

void TerrainDecoration::InitialUpdate() {
    if (m_patch) m_patch->Initialize();
    CreateGeometry();
    Decoration::InitialUpdate();
}

void TerrainDecoration::UpdateSelf(int elapsedMs) {
    if (gEngine->IsEditor()) UpdateRebuild(elapsedMs);
    if (m_patch) m_patch->Update(elapsedMs);
    Decoration::UpdateSelf(elapsedMs);
}

// The geometry is rebuilt once the designer has stopped dragging.
void TerrainDecoration::UpdateRebuild(int elapsedMs) {
    constexpr int kRebuildDelayMs = 1500;
    // Every change sets the countdown back to its full length. At 16 ms a frame, the rebuild comes
    // in the 94th frame, counting that of the last change: 94 * 16 = 1504.
    if (std::exchange(m_hasTransformChanged, false)) m_rebuildCountdown = kRebuildDelayMs;
    if (m_rebuildCountdown < 1) return;
    m_rebuildCountdown -= elapsedMs;
    if (m_rebuildCountdown < 1) CreateGeometry();
}

void TerrainDecoration::CreateGeometry() {
    // The flag tells the patch whether its data is new. It is cleared below, so a rebuild after a
    // mere move passes false.
    if (m_patch) m_patch->CreateGeometry(GetCoords(), GetMeshInstance(), GetScale(), m_isGeometryDirty);
    m_isGeometryDirty = false;
}

void TerrainDecoration::PreDeviceReset() {
    if (m_patch) m_patch->PreDeviceReset();
}

void TerrainDecoration::PostDeviceReset() {
    if (m_patch) m_patch->PostDeviceReset(GetCoords(), GetMeshInstance(), GetScale());
}

// --- Paint ----------------------------------------------------------------------------------------------------------

void TerrainDecoration::AddToScene(GraphicsSceneRenderer& renderer, const Frustum* frustum) {
    Decoration::AddToScene(renderer, frustum);
    // While a rebuild is pending, the geometry still belongs to the old position or scale, so it
    // isn't drawn.
    if (IsPatchReady()) m_patch->AddToScene(renderer, frustum);
}

// A result of 0 can mean unpainted ground as well as a patch that isn't ready.
float TerrainDecoration::GetOpacity(int x, int z) const { return IsPatchReady() ? m_patch->GetOpacity(x, z) : 0; }

void TerrainDecoration::SetOpacity(int x, int z, float opacity) {
    if (IsPatchReady()) m_patch->SetOpacity(x, z, opacity);
}

// Unlike the opacity, the size stays available while a rebuild is pending.
int TerrainDecoration::GetPatchWidth() const { return m_patch ? m_patch->GetWidth() : 0; }
int TerrainDecoration::GetPatchDepth() const { return m_patch ? m_patch->GetDepth() : 0; }

}  // namespace GAME
