/*
 * Runs a teleporter through its states: dormant, activating once a player is near, then active and
 * usable. Load chooses the first state, UpdateSelf moves it on, and SetActive is where the look
 * changes along with the state. RequestToUse picks a random linked place, disables the entity
 * there and teleports the player. A teleporter that wasn't selected for this game stays in its own
 * state, in which it shows no look, isn't on the map and can't be used. Saved and replicated data
 * set the state directly, without SetActive.
 */
#include "game/world/DynamicTeleporter.h"

#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/core/Random.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/LoadTable.h"
#include "engine/effects/PointDisturbance.h"
#include "engine/map/MinimapGameNugget.h"
#include "engine/network/NetPacketBuffers.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/player/Player.h"
#include "game/world/Travel.h"

namespace GAME {

REGISTER_CLASS(DynamicTeleporter, FixedItem)

void DynamicTeleporter::Load(const LoadTable& record) {
    FixedItem::Load(record);
    m_activeLook = {record.GetString("activeEffect"), record.GetString("activeSound"),
                    record.GetString("activeDisturbance")};
    m_dormantLook = {record.GetString("dormantEffect"), record.GetString("dormatSound"), ""};  // spelled so in records
    m_radius = record.GetFloat("radius", 2);
    m_teleporterState = record.GetBool("active") ? State::Active : State::Dormant;
    m_showOnMinimap = record.GetBool("showOnMinimap");
    m_activationTime = SecondsToMs(record.GetFloat("activationTime"));
    m_resetTargetLevel = record.GetBool("resetTargetLevel");
    // Overrides the state from the record, so it must come after it. The editor keeps all
    // alternatives.
    if (!gEngine->IsEditor() && !gGameEngine->IsUniqueEntitySelected(this, true))
        m_teleporterState = State::NotSelected;
    UpdateBoundingBox();
}

void DynamicTeleporter::InitialUpdate() {
    // Must run before the base's InitialUpdate: while NeedsInitialUpdate still holds, SetActive
    // accepts the state that Load has already set and puts on its look.
    if (m_teleporterState == State::Active) SetActive(true);
    if (m_teleporterState == State::Dormant) SetActive(false);
    FixedItem::InitialUpdate();
}

void DynamicTeleporter::SetParentsUniqueId(const UniqueId& id) {
    m_hasParentsUniqueId = true;
    SetUniqueID(id);
}

// --- Appearance ------------------------------------------------------------------------------------------------------

void DynamicTeleporter::SetActive(bool active) {
    const State state = active ? State::Active : State::Dormant;
    if (state == m_teleporterState && !NeedsInitialUpdate()) return;
    // The old look must go first, because Wear overwrites the id of the disturbance, and the old
    // object could then no longer be destroyed.
    StopEffects();
    Wear(active ? m_activeLook : m_dormantLook);
    m_teleporterState = state;
    UpdateBoundingBox();
}

void DynamicTeleporter::Wear(const Look& look) {
    m_wornLook.PutOn(*this, look.effect, look.sound);
    if (auto* disturbance = ObjectManager::CreateObjectFromFile<PointDisturbance>(look.disturbance)) {
        Attach(disturbance, Coords::Identity(), Name::noName, /*keepScale=*/false, /*upright=*/false);
        m_disturbanceId = disturbance->GetObjectId();
    }
}

void DynamicTeleporter::StopEffects() {
    m_wornLook.TakeOff();
    // The id is cleared in the same step, so a second call can't destroy the same object again.
    ObjectManager::DestroyObject(std::exchange(m_disturbanceId, 0u));
}

void DynamicTeleporter::UpdateBoundingBox() {
    SetRegionBoundingBox({GetCoords().GetRegionPosition(), {m_radius, m_radius, m_radius}});
}

void DynamicTeleporter::AppendDetailMapData(std::vector<MinimapGameNugget>& out) {
    // Dormant and activating teleporters are on the map too, not just usable ones.
    if (!m_showOnMinimap || m_teleporterState == State::NotSelected) return;
    out.push_back(MinimapGameNugget::At(GetCoords(), MinimapGameNugget::kTeleporter,
                                        GetGameDescription(/*noColour=*/false, /*highlight=*/false)));
}

// --- Activation and use ----------------------------------------------------------------------------------------------

void DynamicTeleporter::UpdateSelf(int elapsedMs) {
    FixedItem::UpdateSelf(elapsedMs);
    // The time is both the setting and the countdown. With 3 seconds and updates of 16 ms, 3000
    // falls to 8 after 187 updates and to -8 with the next, which activates. It then stays at or
    // below 0, so a teleporter made dormant again doesn't wake by itself.
    if (m_activationTime <= 0) return;
    if (m_teleporterState == State::Activating) {
        m_activationTime -= elapsedMs;
        if (m_activationTime <= 0) SetActive(true);
    } else if (m_teleporterState == State::Dormant && IsPlayerNear()) {
        // The countdown starts with the next update and goes on even if the player leaves.
        m_teleporterState = State::Activating;
    }
}

bool DynamicTeleporter::IsPlayerNear() const {
    constexpr float kWakingDistance = 30;
    std::vector<Player*> players;
    GetEntitiesInSphere(players, GetRegion(), {GetCoords().GetRegionPosition(), kWakingDistance});
    return !players.empty();
}

// Returns a pointer into the vector, which must therefore outlive it, or null if the vector is
// empty. Both bounds of the draw are inclusive: three values give 0 to 2.
template <class Value>
static const Value* PickAny(const std::vector<Value>& values) {
    return values.empty() ? nullptr : &values[RandomInRange(0, static_cast<int>(values.size()) - 1)];
}

void DynamicTeleporter::RequestToUse(unsigned characterId) {
    const auto* player = ObjectManager::GetObject<Player>(characterId);
    if (m_teleporterState != State::Active || !player || !player->IsControllingCharacter()) return;
    const std::vector<LinkedGroup> groups = GetGroupsOf(*this);
    if (groups.empty()) {
        gEngine->Log(kLogInvalid, "Player used ungrouped DynamicTeleporter!");
        return;
    }
    // Only the first group counts. The draw is first among its child groups and then among the
    // members of one, so with even draws a lone member of one child comes up half the time, and
    // each of four members of another an eighth.
    const int* child = PickAny(groups.front().children);
    if (!child) {
        gEngine->Log(kLogInvalid, "Player used DynamicTeleporter with no children!");
        return;
    }
    const LinkedGroup targets = GetLinkedGroup(*child);
    const UniqueId* target = PickAny(targets.members);
    const WorldVec3 place = target ? GetRecordedPlace(*target) : WorldVec3();
    // Also catches an empty child group, whose missing target gives a place without a region; so
    // the target can't be null below, and nothing is disabled unless the journey can take place.
    if (!place.GetRegion()) return;
    gGameEngine->DisableEntityByUniqueId(*target);
    TeleportMainPlayer(place, TeleportEffect::Teleporter, m_resetTargetLevel);
}

// --- Saving and replication -----------------------------------------------------------------------------------------

void DynamicTeleporter::SaveState(BinaryWriter& writer) {
    FixedItem::SaveState(writer);
    writer.WriteBool(m_hasParentsUniqueId);
    // Only active or not is saved, so a teleporter that was activating comes back dormant.
    writer.WriteBool(m_teleporterState == State::Active);
}

void DynamicTeleporter::RestoreState(BinaryReader& reader, Restoration restoration) {
    FixedItem::RestoreState(reader, restoration);
    if (restoration != kAfterLoad) return;
    m_hasParentsUniqueId = reader.ReadBool();
    const bool isActive = reader.ReadBool();
    // The selection made by Load wins over the saved state.
    if (m_teleporterState != State::NotSelected) m_teleporterState = isActive ? State::Active : State::Dormant;
}

void DynamicTeleporter::WriteReplicationData(NetPacketOutBuffer& out) const {
    out.AddBytes4(&m_teleporterState);
    out.AddBytes16(GetUniqueID().words);
}

void DynamicTeleporter::ReadReplicationData(NetPacketInBuffer& in) {
    m_replicated.state = in.Take<State>();
    m_replicated.id = in.Take<UniqueId>();
}

void DynamicTeleporter::ApplyReplicationData() {
    const State state = m_replicated.state;
    // The states are consecutive from 1 to 4. A received 0 or 5 is ignored and the present state
    // kept; the id is applied in either case.
    if (state >= State::NotSelected && state <= State::Active) m_teleporterState = state;
    SetUniqueID(m_replicated.id);
}

}  // namespace GAME
