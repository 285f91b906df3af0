/*
 * Makes a door into a passage between linked places. RequestToUse puts the player through its
 * checks, then either uses a closed door or hands an open one to SendThrough, which gets the
 * candidates from FindExits, notes the chosen exit on the player and teleports him. Those notes
 * steer the later choices, so they are what ties an entrance to its exit. The open effect follows
 * the door through InitialUpdate, Open, Close and Pose. Exits are found and noted by unique id,
 * which a set piece or replicated data can replace.
 */
#include "game/world/DungeonEntrance.h"

#include <algorithm>
#include <iterator>
#include <map>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "engine/graphics/DebugRenderManager.h"
#include "engine/network/NetPacketBuffers.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/foundation/Chance.h"
#include "game/player/Player.h"
#include "game/world/Travel.h"

namespace GAME {

REGISTER_CLASS(DungeonEntrance, FixedDoor)

static bool IsGroupOfEntrances(const LinkedGroup& group) { return group.type == "Dungeon Entrances"; }

void DungeonEntrance::Load(const LoadTable& record) {
    FixedDoor::Load(record);
    m_openEffect.LoadFX(record.GetString("openEffect"), this);
    m_factionRequired = FactionPack::GetFactionFromString(record.GetString("factionRequired"), record.GetName());
    m_factionStanding = record.GetString("factionStanding");
}

// The result speaks for the base alone: true doesn't promise that the effect has finished loading.
bool DungeonEntrance::PreLoad(bool wait) {
    if (!FixedDoor::PreLoad(wait)) return false;
    m_openEffect.PreLoad(wait);
    return true;
}

void DungeonEntrance::InitialUpdate() {
    FixedDoor::InitialUpdate();
    // A door that is already open at this point needs its effect started here; later changes are
    // covered by Open, Close and Pose.
    if (IsOpen()) m_openEffect.StartFx();
}

// In the editor it marks the position that its links lead to.
void DungeonEntrance::UpdateSelf(int elapsedMs) {
    FixedDoor::UpdateSelf(elapsedMs);
    if (!gEngine->IsEditor() || std::ranges::none_of(GetGroupsOf(*this), IsGroupOfEntrances)) return;
    const WorldVec3 place = GetRecordedPlace(GetUniqueID());
    constexpr Color kYellow{1, 1, 0, 1};
    if (place.GetRegion())
        gEngine->GetDebugRenderManager()->RenderCircleXZ(place.GetRegion(), place.GetRegionPosition(), 0.1f, kYellow);
}

bool DungeonEntrance::Open() {
    // If the base refuses, the effect stays as it is and the caller gets false. Close works the
    // same way.
    if (!FixedDoor::Open()) return false;
    m_openEffect.StartFx();
    return true;
}

bool DungeonEntrance::Close() {
    if (!FixedDoor::Close()) return false;
    m_openEffect.StopFx();
    return true;
}

void DungeonEntrance::Pose(bool open) {
    FixedDoor::Pose(open);
    if (open)
        m_openEffect.StartFx();
    else
        m_openEffect.StopFx();
}

// --- Use -------------------------------------------------------------------------------------------------------------

void DungeonEntrance::RequestToUse(unsigned characterId) {
    auto* player = ObjectManager::GetObject<Player>(characterId);
    if (!player || !player->IsControllingCharacter()) return;
    if (!IsNearEnough(*player)) return;
    // The script is asked before the standing is checked, so a script that handles the use also
    // does so for players without the standing, and they see no refusal.
    if (LetScriptHandleUse(characterId)) return;
    if (!HasStanding(*player)) {
        Refuse(characterId);
        const std::wstring text = LocalizationManager::Instance().Localize(
            "tagFactionDoorLocked", FactionPack::GetFactionTag(m_factionRequired));
        gGameEngine->AddUINotification(UINotification::kNotice, text, true);
    } else if (IsClosed()) {
        // This request doesn't take the player anywhere. He must make another one when the door is
        // no longer closed.
        Use(characterId);
    } else {
        SendThrough(*player);
    }
}

// Without a faction, or with a standing that names no level, everybody passes. Otherwise the
// player's value must reach the level's value: if that is 1500, 1500 passes and 1499 doesn't. A
// level whose value were -1 would count as no requirement.
bool DungeonEntrance::HasStanding(const Player& player) const {
    if (m_factionRequired == FactionType::Unknown) return true;
    constexpr int kNoLevel = -1;  // the name isn't a faction level
    const int required = ToInt(gGameEngine->GetFactionLevelValue(m_factionStanding));
    return required == kNoLevel || player.GetFactionPack().GetValue(m_factionRequired) >= static_cast<float>(required);
}

using DungeonExits = std::map<UniqueId, WorldVec3, UniqueIdSumLess>;

// An entrance that the player has used leads where it led before. Any other leads to an end that he hasn't seen yet.
static DungeonExits FindExits(const UniqueId& entrance, const LinkedGroup& entrances, const Player& player) {
    DungeonExits exits;
    // For a known entrance just the remembered exit qualifies. If it isn't among the linked
    // members or has no recorded place, the result is empty; no other exit takes its place.
    const bool isKnown = player.HasDungeonEntranceUID(entrance);
    const UniqueId knownExit = player.GetDungeonExitForEntranceUID(entrance);
    for (const int child : entrances.children) {
        const LinkedGroup group = GetLinkedGroup(child);
        if (!IsGroupOfEntrances(group)) continue;
        for (const UniqueId& member : group.members) {
            const bool isExit = isKnown ? member == knownExit : !player.HasDungeonEntranceUID(member);
            const WorldVec3 place = GetRecordedPlace(member);
            // Two ids can compare equal under UniqueIdSumLess; then the first one is kept.
            if (isExit && member != entrance && place.GetRegion()) exits.emplace(member, place);
        }
    }
    return exits;
}

void DungeonEntrance::SendThrough(Player& player) const {
    // The entrance can be in several groups. The first one of the right type that has children
    // counts, since the exits are the members of the child groups, not of the entrance's own
    // group.
    const std::vector<LinkedGroup> groups = GetGroupsOf(*this);
    const auto own = std::ranges::find_if(
        groups, [](const LinkedGroup& group) { return IsGroupOfEntrances(group) && !group.children.empty(); });
    if (own == groups.end())
        return gEngine->Log(kLogInvalid, "A player used a dungeon entrance without a group of exits: %s",
                            GetObjectName().c_str());

    const DungeonExits exits = FindExits(GetUniqueID(), *own, player);
    // Nothing to go to: the player stays, and nothing is noted, so a later use searches again.
    if (exits.empty()) return;
    // A single exit needs no draw. With three exits, index 2 takes the last one in the order of
    // the map, which is sorted by id and not by group.
    const size_t index = exits.size() == 1 ? 0 : RandomIndex(exits.size());
    const auto& [exit, place] = *std::next(exits.begin(), static_cast<std::ptrdiff_t>(index));
    // From now on FindExits treats this entrance as known and returns this exit alone.
    player.AddDungeonEntranceUID(GetUniqueID(), exit);
    TeleportMainPlayer(place, TeleportEffect::Passage, false);
}

void DungeonEntrance::SetParentsUniqueId(const UniqueId& id) {
    m_uniqueIdReceived = true;
    SetUniqueID(id, false);
    SetShouldServerSpawn(true);
}

// --- Saving and replication -----------------------------------------------------------------------------------------

void DungeonEntrance::WriteReplicationData(NetPacketOutBuffer& out) const {
    FixedDoor::WriteReplicationData(out);
    out.AddBytes16(GetUniqueID().words);
}

// Must take the fields in the order in which WriteReplicationData adds them, the base's first. The
// id is only kept here; ApplyReplicationData puts it into effect.
void DungeonEntrance::ReadReplicationData(NetPacketInBuffer& in) {
    FixedDoor::ReadReplicationData(in);
    m_receivedUniqueId = in.Take<UniqueId>();
}

void DungeonEntrance::ApplyReplicationData() {
    FixedDoor::ApplyReplicationData();
    m_uniqueIdReceived = true;
    SetUniqueID(m_receivedUniqueId);
}

void DungeonEntrance::SaveState(BinaryWriter& writer) {
    FixedDoor::SaveState(writer);
    writer.WriteBool(m_uniqueIdReceived);
}

// The flag follows the base's data, as in SaveState. It is read only in the kAfterLoad pass.
void DungeonEntrance::RestoreState(BinaryReader& reader, Restoration restoration) {
    FixedDoor::RestoreState(reader, restoration);
    if (restoration == kAfterLoad) m_uniqueIdReceived = reader.ReadBool();
}

}  // namespace GAME
