/*
 * Runs a travel gate that the local player lights once and can then use. Whether it is lit comes
 * from the player's own record of gate ids, which BindToCharacter extends and InitialUpdate reads;
 * the lock is what this class adds to the saved level state. Each change of look passes through
 * SetActive, which picks the effect and sound, fits the bounding box and stores the new state.
 * Using the gate moves nobody here: it only sends an event with the gate's id.
 */
#include "game/world/places/StaticTeleporter.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Engine.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/LoadTable.h"
#include "engine/effects/EffectEntity.h"
#include "engine/map/MinimapGameNugget.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/foundation/GameEvents.h"
#include "game/player/Player.h"

namespace GAME {

REGISTER_CLASS(StaticTeleporter, BindingInteractable)

void StaticTeleporter::Load(const LoadTable& record) {
    BindingInteractable::Load(record);
    m_activeLook = {record.GetString("activeEffect"), record.GetString("activeSound")};
    m_dormantLook = {record.GetString("dormantEffect"), record.GetString("dormatSound")};  // spelled so in records
    m_lockedLook = {record.GetString("lockedEffect"), record.GetString("lockedSound")};
    m_isLocked = record.GetBool("locked");
    // The present value serves as the default, so a record without a radius leaves it unchanged.
    m_radius = record.GetFloat("radius", m_radius);
    // Reset the box: it never shrinks by itself, and a placed gate already has one for the default radius.
    SetRegionBoundingBox({GetCoords().GetRegionPosition(), {m_radius, m_radius, m_radius}});
    // All three looks are cached, not just the current one, because binding or locking can change
    // the look during play.
    for (const Look* look : {&m_activeLook, &m_dormantLook, &m_lockedLook}) {
        ObjectManager::CacheEx(look->effect);
        ObjectManager::CacheEx(look->sound);
    }
}

void StaticTeleporter::OnDestroy() {
    StopEffects();
    BindingInteractable::OnDestroy();
}

void StaticTeleporter::InitialUpdate() {
    BindingInteractable::InitialUpdate();
    // SetLocked or BindToCharacter may already have chosen a look before the first update; that
    // choice is kept.
    if (m_state == State::NotShown) SetActive(IsActiveForMainPlayer(), /*force=*/false);
}

void StaticTeleporter::UpdateSelf(int elapsedMs) {
    BindingInteractable::UpdateSelf(elapsedMs);
    UpdateBoundingBox();
}

// --- Lighting and locking -------------------------------------------------------------------------------------------

bool StaticTeleporter::IsBindingEnabled() const {
    // A gate that has shown no look yet can't be bound either, since its state is NotShown and not
    // Dormant.
    return m_state == State::Dormant && !m_isLocked && !gEngine->IsEditor();
}

bool StaticTeleporter::BindToCharacter(Character* character) {
    constexpr unsigned kTravelTutorial = 9;
    Player* player = AsLocalPlayer(character);
    if (!player) return false;
    gGameEngine->UnlockTutorialPage(kTravelTutorial, true);
    SetActive(/*active=*/true, /*force=*/false);
    // A gate without a unique id still lights up, but nothing is recorded, so InitialUpdate shows
    // it as dormant the next time it is loaded.
    if (HasUniqueID()) player->AddTeleportUID(GetUniqueID());
    return true;
}

bool StaticTeleporter::IsActiveForMainPlayer() const {
    const Player* player = gGameEngine->GetMainPlayer();
    return player && HasUniqueID() && player->IsTeleportUIDKnown(GetUniqueID());
}

void StaticTeleporter::SetActive(bool active, bool force) {
    const State state = active ? State::Active : State::Dormant;
    if (state == m_state && !force) return;
    // The lock decides the look but not the state. A lit gate that is locked wears the locked look
    // while m_state stays Active, so unlocking it brings back the active look.
    const Look& look = m_isLocked ? m_lockedLook : active ? m_activeLook : m_dormantLook;
    m_wornLook.PutOn(*this, look.effect, look.sound);
    // Has to follow PutOn, so that the box takes in the new effect.
    UpdateBoundingBox();
    m_state = state;
}

void StaticTeleporter::SetLocked(bool locked) {
    if (locked == m_isLocked) return;
    m_isLocked = locked;
    // Force is needed because m_state stays the same while the look must change; without it
    // SetActive would return early. Before the first look there is no state to keep, so the
    // player's record decides.
    SetActive(m_state == State::NotShown ? IsActiveForMainPlayer() : m_state == State::Active, /*force=*/true);
}

// --- Use ------------------------------------------------------------------------------------------------------------

void StaticTeleporter::RequestToUse(unsigned playerId) {
    if (m_isLocked || !ObjectManager::GetObject<Player>(playerId) || playerId != gGameEngine->GetPlayerId()) return;
    EventManager::Send(GameEvent_TravelGate{.gateId = GetObjectId()});
}

void StaticTeleporter::AppendDetailMapData(std::vector<MinimapGameNugget>& out) {
    out.push_back(MinimapGameNugget::At(GetCoords(), MinimapGameNugget::kTeleporter,
                                        GetGameDescription(/*noColour=*/false, /*highlight=*/false)));
}

// The box contains the pick box and every effect that has been attached to the gate.
void StaticTeleporter::UpdateBoundingBox() {
    ABBox worn{GetCoords().GetRegionPosition(), {}};
    if (EffectEntity* effect = m_wornLook.GetEffect()) {
        effect->UpdateBoundingBox();
        worn = effect->GetRegionBoundingBox();
    }
    // The old extents take part in the maximum, so the box only grows. With a radius of 1, old
    // extents of (2, 2, 2) and an effect of (3, 1, 1) give (3, 2, 2), and a smaller effect later
    // leaves that size as it is.
    const Vec3& old = GetRegionBoundingBox().halfExtents;
    const ABBox box{worn.centre,
                    {std::max({old.x, worn.halfExtents.x, m_radius}), std::max({old.y, worn.halfExtents.y, m_radius}),
                     std::max({old.z, worn.halfExtents.z, m_radius})}};
    if (box != GetRegionBoundingBox()) SetRegionBoundingBox(box);
}

void StaticTeleporter::GetIntersection(const Ray& ray, Intersection& out, PhysicsSurface, bool) const {
    // Picking uses the plain radius and not the grown box, so a large effect doesn't widen the
    // area that can be clicked. On a miss the distance isn't finite and out.point is left
    // untouched, so callers must check the distance first.
    out.distance = IntersectRay(ray, ABBox{GetRegionBoundingBox().centre, {m_radius, m_radius, m_radius}});
    out.surface = kSurfaceNone;
    if (std::isfinite(out.distance)) out.point = ray.origin + ray.direction * out.distance;
}

void StaticTeleporter::SaveState(BinaryWriter& writer) {
    BindingInteractable::SaveState(writer);
    writer.WriteBool(m_isLocked);
}

void StaticTeleporter::RestoreState(BinaryReader& reader, Restoration restoration) {
    BindingInteractable::RestoreState(reader, restoration);
    // Sets only the flag; the look follows with the next SetActive that doesn't return early. The
    // read order must match SaveState: base data first, then the lock.
    if (restoration == kAfterLoad) m_isLocked = reader.ReadBool();
}

}  // namespace GAME
