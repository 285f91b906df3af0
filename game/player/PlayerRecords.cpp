// What a player has found and read, and what NPCs have for it.
#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/data/TriggerToken.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/InstanceGroups.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/items/story/ItemNote.h"
#include "game/player/PlayerParts.h"

namespace GAME {

namespace {

bool IsIn(const std::vector<UniqueId>& ids, const UniqueId& id) { return std::ranges::find(ids, id) != ids.end(); }

// May return null for an id that has no entity data. LogPlace and GetClosestRespawnPoint both test
// the result before relying on it.
const EntityData* FindPlace(const UniqueId& id) { return InstanceGroupManager::Get()->GetEntityData(id); }

void LogPlace(const char* label, const UniqueId& id) {
    gEngine->Log(kLogInfo, "%s (%x:%x:%x:%x)  %s", label, id.words[3], id.words[2], id.words[1], id.words[0],
                 FindPlace(id) ? "eData Found" : "eData Not Found");
}

// Helpers for the lists of per-player NPC data, which are keyed by the NPC's record name.
auto FindNpc(auto& list, const std::string& npc) {
    // Names are compared with PathStringEqualsNoCase and not with ==, so a record name in other
    // capitals still finds its entry. The result is list.end() for an unknown NPC.
    return std::ranges::find_if(list, [&npc](const auto& data) { return PathStringEqualsNoCase(data.npcName, npc); });
}
template <class Data>
void RemoveNpc(std::vector<Data>& list, const std::string& npc) {
    // Erases at most one entry, the first match. That is enough for the lists filled through
    // ReplaceNpc, which hold one entry per NPC.
    const auto found = FindNpc(list, npc);
    if (found != list.end()) list.erase(found);
}
template <class Data>
void ReplaceNpc(std::vector<Data>& list, const Data& data) {
    // The old entry must go before the new one is added, or FindNpc would keep returning the
    // outdated one. The replaced NPC moves to the end of the list.
    RemoveNpc(list, data.npcName);
    list.push_back(data);
}
template <class Data>
void CopyNpc(const std::vector<Data>& list, const std::string& npc, Data& out) {
    const auto found = FindNpc(list, npc);
    // For an unknown NPC, `out` keeps what the caller put into it. The matching Is... query tells
    // the two cases apart.
    if (found != list.end()) out = *found;
}

}  // namespace

// The difficulty of the running game picks the entry, so tokens and places learned at one
// difficulty are unknown at the others. The difficulty must be 0, 1 or 2, because the array has
// three entries and the index isn't checked.
KnownPlaces& Player::GetPlaces() { return m_parts->places[gEngine->GetGameInfo()->GetDifficulty()]; }
const KnownPlaces& Player::GetPlaces() const { return m_parts->places[gEngine->GetGameInfo()->GetDifficulty()]; }

// --- Tokens ----------------------------------------------------------------------------------------------------------

const std::vector<TriggerToken>& Player::GetTokens() const { return GetPlaces().tokens; }
bool Player::HasToken(const std::string& name) const {
    return std::ranges::find(GetTokens(), TriggerToken(name)) != GetTokens().end();
}

void Player::BestowToken(const TriggerToken& token) {
    // A token that is already held ends the call here, so repeated triggers cause no second quest
    // command, event or save.
    if (HasToken(token.GetName())) return;
    GetPlaces().tokens.push_back(token);
    gGameEngine->QuestCommandGiveToken(gGameEngine->GetPlayerId(), token.GetName());
    GameEvent_TokenReceived event;
    event.playerId = GetObjectId();
    event.tokenName = token.GetName();
    // Sent after the token is in the list, so a handler that calls HasToken already finds it.
    EventManager::Send(event);
    RequestSave();
}

void Player::RemoveToken(const TriggerToken& token) {
    const std::string name = token.GetName();  // a copy: `token` may be the element that is erased
    std::vector<TriggerToken>& tokens = GetPlaces().tokens;
    const auto found = std::ranges::find(tokens, token);
    if (found != tokens.end()) tokens.erase(found);
    // Sent even if the token wasn't in the list of this difficulty.
    gGameEngine->QuestCommandRemoveToken(gGameEngine->GetPlayerId(), name);
}

void Player::BestowTokenNow(const std::string& name) { BestowToken(TriggerToken(name)); }
void Player::RemoveTokenNow(const std::string& name) { RemoveToken(TriggerToken(name)); }
// Adds the token silently: no test for a duplicate, no quest command, no event and no save
// request, unlike BestowToken.
void Player::RestoreToken(const TriggerToken& token) { GetPlaces().tokens.push_back(token); }

void Player::ClearTokens() {
    GetPlaces().tokens.clear();
    // GetTokens is read after the clearing, so this declares an empty list.
    gGameEngine->QuestCommandDeclareTokens(gGameEngine->GetPlayerId(), GetTokens());
}

// --- Places ----------------------------------------------------------------------------------------------------------

void Player::Learn(std::vector<UniqueId>& known, const UniqueId& id) {
    // A save is requested only for a new id. Coming back to a known place costs nothing.
    if (IsIn(known, id)) return;
    known.push_back(id);
    RequestSave();
}

void Player::AddTeleportUID(const UniqueId& id) {
    Learn(GetPlaces().teleporters, id);
    // Set for a known teleporter too, so this is the last one touched and not necessarily the
    // newest in the list.
    gGameEngine->GetTutorialProgress().lastLearnedTeleporter = id;
}
bool Player::IsTeleportUIDKnown(const UniqueId& id) const { return IsIn(GetPlaces().teleporters, id); }
const std::vector<UniqueId>& Player::GetTeleportUIDs() const { return GetPlaces().teleporters; }

void Player::AddMarkerUID(const UniqueId& id) { Learn(GetPlaces().markers, id); }
bool Player::IsMarkerUIDKnown(const UniqueId& id) const { return IsIn(GetPlaces().markers, id); }
const std::vector<UniqueId>& Player::GetMarkerUIDs() const { return GetPlaces().markers; }

void Player::AddShrineUID(const UniqueId& id) { Learn(GetPlaces().shrines, id); }
bool Player::IsShrineUIDKnown(const UniqueId& id) const { return IsIn(GetPlaces().shrines, id); }
const std::vector<UniqueId>& Player::GetShrineUIDs() const { return GetPlaces().shrines; }

void Player::AddDiscoveredShrineUID(const UniqueId& id) { Learn(GetPlaces().discoveredShrines, id); }
bool Player::IsDiscoveredShrineUIDKnown(const UniqueId& id) const { return IsIn(GetPlaces().discoveredShrines, id); }
const std::vector<UniqueId>& Player::GetDiscoveredShrineUIDs() const { return GetPlaces().discoveredShrines; }

void Player::AddRespawnUID(const UniqueId& id) {
    Learn(GetPlaces().respawnPoints, id);
    // Being known and being current are separate. After visits to A, B and A again, the list is
    // still A, B, but the current point has gone back from B to A, and that alone needs a save.
    if (IsCurrentRespawnPoint(id)) return;
    GetPlaces().currentRespawnPoint = id;
    RequestSave();
}
bool Player::IsRespawnUIDKnown(const UniqueId& id) const { return IsIn(GetPlaces().respawnPoints, id); }
bool Player::IsCurrentRespawnPoint(const UniqueId& id) const { return GetPlaces().currentRespawnPoint == id; }

WorldCoords Player::GetClosestRespawnPoint() const {
    // No distances are compared: the result is the current respawn point. The player's own coords
    // are the fallback when that point has no entity data or its region isn't found.
    WorldCoords coords = GetCoords();
    const EntityData* place = FindPlace(GetPlaces().currentRespawnPoint);
    Region* region = place ? gEngine->GetWorld()->GetRegionById(place->regionId) : nullptr;
    if (region) coords.Translation({region, place->position});
    return coords;
}

void Player::DumpRespawnIds() const { LogPlace("^bRespawn UID", GetPlaces().currentRespawnPoint); }
void Player::DumpTeleportIds() const {
    gEngine->Log(kLogInfo, "^bTeleport UIDs:");
    for (const UniqueId& id : GetTeleportUIDs()) LogPlace("^b   ID", id);
}

void Player::AddDungeonEntranceUID(const UniqueId& entrance, const UniqueId& exit) {
    // Each link is stored in both directions, so a player can be led through from either end:
    // after a link of A to B, looking up A gives B and looking up B gives A. The links are shared
    // by the three difficulties, unlike the places above.
    m_parts->dungeonLinks[entrance] = exit;
    m_parts->dungeonLinks[exit] = entrance;
}
bool Player::HasDungeonEntranceUID(const UniqueId& id) const { return m_parts->dungeonLinks.contains(id); }
UniqueId Player::GetDungeonExitForEntranceUID(const UniqueId& id) const {
    const auto link = m_parts->dungeonLinks.find(id);
    // An unknown id gives a default UniqueId. Use HasDungeonEntranceUID to tell whether a link
    // exists.
    return link == m_parts->dungeonLinks.end() ? UniqueId() : link->second;
}

// --- NPCs ------------------------------------------------------------------------------------------------------------

void Player::AddBoatMaster(const BoatMasterData& data) {
    // The first entry for a boat master stays and later ones are ignored. Dialogs and
    // illuminations work the other way round: there the newest data wins.
    if (!IsBoatMaster(data.npcName)) m_parts->boatMasters.push_back(data);
}
bool Player::IsBoatMaster(const std::string& npc) const {
    return FindNpc(m_parts->boatMasters, npc) != m_parts->boatMasters.end();
}
void Player::GetBoatMaster(const std::string& npc, BoatMasterData& out) const {
    CopyNpc(m_parts->boatMasters, npc, out);
}

void Player::AddNpcDialog(const NpcDialogData& data) { ReplaceNpc(m_parts->npcDialogs, data); }
void Player::RemoveNpcDialog(const std::string& npc) { RemoveNpc(m_parts->npcDialogs, npc); }
bool Player::IsNpcDialog(const std::string& npc) const {
    return FindNpc(m_parts->npcDialogs, npc) != m_parts->npcDialogs.end();
}
void Player::GetNpcDialog(const std::string& npc, NpcDialogData& out) const { CopyNpc(m_parts->npcDialogs, npc, out); }

void Player::AddNpcIllumination(const NpcIlluminationData& data) { ReplaceNpc(m_parts->npcIlluminations, data); }
void Player::RemoveNpcIllumination(const std::string& npc) { RemoveNpc(m_parts->npcIlluminations, npc); }
bool Player::IsNpcIllumination(const std::string& npc) const {
    return FindNpc(m_parts->npcIlluminations, npc) != m_parts->npcIlluminations.end();
}
void Player::GetNpcIllumination(const std::string& npc, NpcIlluminationData& out) const {
    CopyNpc(m_parts->npcIlluminations, npc, out);
}

// --- Lore ------------------------------------------------------------------------------------------------------------

const std::vector<unsigned>& Player::GetLoreCodex() const { return m_parts->loreCodex; }

bool Player::AddItemToLoreCodex(ItemNote* note) {
    if (!note) return false;
    // The codex keeps object ids, not pointers, so an entry can outlast its note. Repeated notes
    // aren't filtered here.
    m_parts->loreCodex.push_back(note->GetObjectId());
    return true;
}

unsigned Player::GetItemInLoreCodex(const std::string& record) const {
    for (const unsigned noteId : m_parts->loreCodex) {
        const Item* note = ObjectManager::GetObject<Item>(noteId);
        // The object behind an id may be gone, and such entries are skipped. The result 0 means
        // that no living note has this record name.
        if (note && note->GetObjectName() == record) return noteId;
    }
    return 0;
}

void Player::CleanLoreCodex(const std::vector<unsigned>& keep) {
    for (const unsigned noteId : m_parts->loreCodex) {
        // Notes that drop out of the codex are destroyed as objects, so nothing else may still
        // need them. This has to happen before the assignment below, which forgets their ids.
        if (std::ranges::find(keep, noteId) == keep.end()) ObjectManager::DestroyObject(noteId);
    }
    m_parts->loreCodex = keep;
}

}  // namespace GAME
