/*
 * Keeps the known players in two lists, ids and summaries, and brings them up to date from two
 * sides. Update refreshes the main player's summary from his object and sends his heartbeat, while
 * HandlePlayerHeartbeatInbound and HandlePlayerUpdate take in what arrives; a full update replaces
 * both lists and republishes them in the game info. Bonuses and faction changes go straight to the
 * Player objects. SetClientServicesModule must run before the first heartbeat is sent, as the
 * module isn't checked.
 */
#include "game/network/PlayerManagerClient.h"

#include <algorithm>
#include <cmath>
#include <cwctype>
#include <string_view>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/data/LocalizationManager.h"
#include "engine/data/Text.h"
#include "engine/network/ConnectionManager.h"
#include "engine/objects/ObjectManager.h"
#include "game/combat/CombatManager.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionPack.h"
#include "game/inventory/EquipManager.h"
#include "game/inventory/trade/TradeManager.h"
#include "game/items/Bonus.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/network/PartyManager.h"
#include "game/network/PlayerManagerServer.h"
#include "game/network/ServicesModules.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"

namespace GAME {
namespace {

constexpr int kClientHeartbeatMs = 900;
constexpr float kNearMetres = 25;

// The host's language decides on the letters beyond ASCII only: in Turkish "i" isn't the small letter of "I".
wint_t ToLower(wchar_t c) {
    // wchar_t is signed on some platforms, so the lower bound keeps negative values out of the
    // cast to char.
    return c >= 0 && c < 128 ? static_cast<wint_t>(ToLowerAscii(static_cast<char>(c))) : std::towlower(c);
}

bool IsSameNameNoCase(std::wstring_view a, std::wstring_view b) {
    return std::ranges::equal(a, b, {}, ToLower, ToLower);
}

// Of two items at one location, as of two rings, the later one counts.
void MatchEquipment(EquipManager& equipment, const std::vector<GameInfoAttachedInventoryItem>& summary) {
    // The loop walks the numbers between these two enumerators, so a location numbered after Medal
    // would go unchecked.
    constexpr int kFirst = static_cast<int>(EquipLocations::None), kLast = static_cast<int>(EquipLocations::Medal);
    // A copy, since the detaching and attaching below change what the player wears.
    const std::vector<EquipManagerContainer> attached = equipment.GetAttachedItems();
    for (int location = kFirst; location <= kLast; ++location) {
        unsigned listedId = 0, wornId = 0;
        for (const GameInfoAttachedInventoryItem& item : summary) {
            if (item.equipLocation == location) listedId = item.itemId;
        }
        for (const EquipManagerContainer& item : attached) {
            if (item.location == EquipLocations{location}) wornId = item.itemId;
        }
        if (listedId == wornId) continue;
        gEngine->Log(kLogInvalid,
                     "PlayerManager: Player equipment doesn't match server's definitive list, updating ...");
        // If 7 is worn and 9 listed, 7 comes off before 9 goes on; if nothing is listed, 7 only
        // comes off. When nothing is worn, the listed item is simply attached.
        if (wornId != 0) equipment.DetachItemAction(wornId);
        if (listedId != 0) equipment.AttachItemAction(listedId, EquipLocations{location});
    }
}

}  // namespace

// Setting the main player to 0 also ends the forced updates of the former one. With id 0
// SetMainPlayer returns before it lists anybody, so both lists stay empty.
void PlayerManagerClient::Clear() {
    m_playerIds.clear();
    m_playerInfoCache.clear();
    SetMainPlayer(0);
}

void PlayerManagerClient::Update(int elapsedMs) {
    m_heartbeatTimer += elapsedMs;
    // The timer has to pass the limit, not just reach it, and then restarts from 0: with steps of
    // 100 ms the turns come 1000 ms apart. It restarts even when there is no main player to
    // announce.
    if (m_heartbeatTimer <= kClientHeartbeatMs) return;
    UpdateLocalPlayer();
    HandlePlayerHeartbeatOutbound();
    m_heartbeatTimer = 0;
}

// The main player's turn loads the levels around him, so he also gets it when the host has taken his own level away.
void PlayerManagerClient::SetMainPlayer(unsigned playerId) {
    const CriticalSectionLock lock(m_criticalSection);
    // The exchange stores the new id and hands back the old one, so the former main player is
    // unregistered before the new one is registered.
    gEngine->UnregisterForForcedUpdates(std::exchange(m_mainPlayerId, playerId));
    if (playerId != 0) gEngine->RegisterForForcedUpdates(playerId);
    // An id can be listed without a summary, if its object didn't exist at an earlier call.
    // Calling again once the object is there fills in the summary, and the test on the ids keeps
    // the id from being listed twice.
    if (playerId == 0 || IsPlayerInList(playerId)) return;
    if (!IsPlayerInGame(playerId)) m_playerIds.push_back(playerId);
    const Player* player = ObjectManager::GetObject<Player>(playerId);
    if (!player) return;
    PlayerNetBasicInfo info;
    player->GetPlayerNetBasicInfo(info);
    m_playerInfoCache.push_back(info);
    if (PlayerManagerServer* server = gGameEngine->GetPlayerManagerServer()) server->HandleNewPlayer(info);
}

// Changes only an existing summary: a main player who isn't in the cache is not added here, only
// by SetMainPlayer or a full update.
void PlayerManagerClient::UpdateLocalPlayer() {
    const Player* player = ObjectManager::GetObject<Player>(m_mainPlayerId);
    if (!player) return;
    for (PlayerNetBasicInfo& info : m_playerInfoCache) {
        if (info.heartbeat.playerId == m_mainPlayerId) player->GetPlayerNetBasicInfo(info);
    }
}

// The summaries must be up to date first, since whatever they don't list is taken off. Players
// without an object here are passed over.
void PlayerManagerClient::VerifyPlayerEquipment() {
    for (const PlayerNetBasicInfo& info : m_playerInfoCache) {
        if (Player* player = ObjectManager::GetObject<Player>(info.heartbeat.playerId))
            MatchEquipment(player->GetCombatManager().GetEquipManager(), info.equipment);
    }
}

void PlayerManagerClient::HandlePlayerHeartbeatOutbound() {
    const Player* player = ObjectManager::GetObject<Player>(m_mainPlayerId);
    if (!player) return;
    PlayerNetHeartbeatInfo heartbeat;
    player->GetPlayerNetHeartbeatInfo(heartbeat);
    m_clientServicesModule->GetNetworkInterface()->CtoS_SinglePlayerHeartbeat(heartbeat);
}

// --- Queries ---------------------------------------------------------------------------------------------------------

const PlayerNetBasicInfo* PlayerManagerClient::Find(unsigned playerId) const {
    // The pointer leads into the vector itself, so it holds only until the cache is next changed;
    // callers must use it at once.
    const auto found = std::ranges::find(m_playerInfoCache, playerId,
                                         [](const PlayerNetBasicInfo& info) { return info.heartbeat.playerId; });
    return found != m_playerInfoCache.end() ? &*found : nullptr;
}

// If several ids belong to the host, the first in list order is returned. 0 means none, which is
// what ends the loop in RemovePlayerFromGame.
unsigned PlayerManagerClient::GetPlayerIdFromHostId(int host) const {
    const auto found = std::ranges::find(m_playerIds, host, GetHostOfObject);
    return found != m_playerIds.end() ? *found : 0;
}

// Looks at the ids, where IsPlayerInList looks at the summaries; the two differ for a main player
// listed before his object existed.
bool PlayerManagerClient::IsPlayerInGame(unsigned playerId) const {
    return std::ranges::find(m_playerIds, playerId) != m_playerIds.end();
}

std::wstring PlayerManagerClient::GetPlayerName(unsigned playerId) const {
    const PlayerNetBasicInfo* info = Find(playerId);
    return info ? info->name : L"ErrorName";
}

std::string PlayerManagerClient::GetPlayerClass(unsigned playerId) const {
    const PlayerNetBasicInfo* info = Find(playerId);
    return info ? info->heartbeat.classTag : "";
}

std::wstring PlayerManagerClient::GetPlayerLevel(unsigned playerId) const {
    const PlayerNetBasicInfo* info = Find(playerId);
    return info ? std::to_wstring(info->heartbeat.level) : L"";
}

WorldVec3 PlayerManagerClient::GetPlayerLocation(unsigned playerId) const {
    const PlayerNetBasicInfo* info = Find(playerId);
    return info ? info->heartbeat.position : WorldVec3();
}

PlayerNetBasicInfo PlayerManagerClient::GetPlayerInfo(unsigned playerId) const {
    const PlayerNetBasicInfo* info = Find(playerId);
    return info ? *info : PlayerNetBasicInfo();
}

unsigned PlayerManagerClient::GetPlayerWithName(const std::wstring& name) const {
    std::wstring_view plain = name;
    // A quoted name must end in a quote as well, since the last character is cut off without a
    // look: five characters with Bob between the quotes leave the middle three. Fewer than three
    // leave no name.
    if (plain.starts_with(L'"')) {
        if (plain.size() < 3) return 0;
        plain = plain.substr(1, plain.size() - 2);
    }
    for (const PlayerNetBasicInfo& info : m_playerInfoCache) {
        if (IsSameNameNoCase(info.name, plain)) return info.heartbeat.playerId;
    }
    return 0;
}

unsigned PlayerManagerClient::GetAveragePartyLevel(unsigned playerId, const WorldVec3& position) const {
    const int party = gGameEngine->GetPartyManager()->GetParty(playerId);
    float sum = 0, count = 0;
    for (const PlayerNetBasicInfo& info : m_playerInfoCache) {
        if (info.heartbeat.partyId != party) continue;
        const unsigned id = info.heartbeat.playerId;
        // The player himself counts at any distance; the others must be under 25 metres from the
        // position, so one at exactly 25 is left out.
        if (id != playerId && GetDistanceToPlayer(id, info.heartbeat.position, position) >= kNearMetres) continue;
        sum += static_cast<float>(info.heartbeat.level);
        ++count;
    }
    // Rounds up: levels 10 and 11 average 10.5 and give 11. With no matching summary the level
    // comes from the player's object instead, or is 0 without one.
    if (count > 0) return ToUnsigned(std::ceil(sum / count));
    const Character* stranger = ObjectManager::GetObject<Character>(playerId);
    return stranger ? stranger->GetCharLevel() : 0;
}

void PlayerManagerClient::GetPlayerInfo(PlayerInfo& info) const {
    const CriticalSectionLock lock(m_criticalSection);
    info.Clear();
    const auto count = [&](unsigned playerId) {
        const Player* player = ObjectManager::GetObject<Player>(playerId);
        const PlayerNetBasicInfo* distant = player ? nullptr : Find(playerId);
        if (!player && !distant) return;
        const unsigned level = player ? player->GetCharLevel() : distant->heartbeat.level;
        // 0 means no level seen yet; without that test the minimum would stay 0, as no unsigned
        // level is less.
        if (info.minPlayerLevel == 0 || level < info.minPlayerLevel) info.minPlayerLevel = level;
        info.maxPlayerLevel = std::max(info.maxPlayerLevel, level);
        info.averagePlayerLevel += level;
        ++info.numberOfPlayers;
    };
    for (const unsigned playerId : m_playerIds) count(playerId);
    // The levels around a joining client are filled before its player is listed.
    for (int host = 0; host < ConnectionManager::kNumHosts; ++host) {
        const unsigned playerId = GetConnections().GetHostPlayer(host);
        if (!IsPlayerInGame(playerId)) count(playerId);
    }
    if (info.numberOfPlayers == 0) return;
    // Up to here the average field has held the sum: levels 10, 11 and 12 make 33, which over 3
    // players is 11. The return above guards this division against 0 players.
    const float average = static_cast<float>(info.averagePlayerLevel) / static_cast<float>(info.numberOfPlayers);
    info.averagePlayerLevel = ToUnsigned(average + 0.5f);
}

void PlayerManagerClient::DumpPlayersToConsole() const {
    const char* kLine = "===================================";
    gEngine->Log(kLogInfo, "%s", kLine);
    gEngine->Log(kLogInfo, "Player List:");
    for (const PlayerNetBasicInfo& info : m_playerInfoCache) {
        gEngine->Log(kLogInfo, "Name:    %s", ToUtf8(info.name).c_str());
        gEngine->Log(kLogInfo, "Gender:  %s", info.isMale ? "Male" : "Female");
        gEngine->Log(kLogInfo, "Id:      %u", info.heartbeat.playerId);
        gEngine->Log(kLogInfo, "Level:   %d", info.heartbeat.level);
        gEngine->Log(kLogInfo, "%s", "");
    }
    gEngine->Log(kLogInfo, "%s", kLine);
}

// --- Changes ---------------------------------------------------------------------------------------------------------

void PlayerManagerClient::RemovePlayerFromGame(int host) {
    const CriticalSectionLock lock(m_criticalSection);
    // Each pass takes one id of this host off the list, and the loop ends when none is left. The
    // trade manager hears of it before the player's id and summary go.
    while (const unsigned playerId = GetPlayerIdFromHostId(host)) {
        gGameEngine->GetTradeManager()->PlayerHasLeft(playerId);
        std::erase(m_playerIds, playerId);
        std::erase_if(m_playerInfoCache, [&](const auto& info) { return info.heartbeat.playerId == playerId; });
    }
}

void PlayerManagerClient::BanPlayer(const char* name) { BanPlayer(FromUtf8(name).c_str()); }

void PlayerManagerClient::BanPlayer(const wchar_t* name) {
    const std::vector<unsigned> playerIds = m_playerIds;  // a copy: disconnecting a host removes its players
    for (const unsigned playerId : playerIds) {
        const Player* player = ObjectManager::GetObject<Player>(playerId);
        // The comparison is exact and case counts, unlike in GetPlayerWithName, and only players
        // with an object here can be matched.
        if (player && player->GetPlayerName() == name) BanHostOf(playerId, player->GetPlayerName());
    }
}

void PlayerManagerClient::BanHostOf(unsigned playerId, const std::wstring& name) {
    const int host = GetHostOfObject(playerId);
    if (host == GetConnections().GetLocalHostID()) return;  // a remote player may have the same name as the local one
    GetConnections().DisconnectHost(host, "ban");
    gEngine->Log(kLogInfo, "Banning Host %d (%s)", host, ToUtf8(name).c_str());
}

void PlayerManagerClient::AddPlayerToParty(unsigned playerId, int party) {
    for (PlayerNetBasicInfo& info : m_playerInfoCache) {
        if (info.heartbeat.playerId == playerId) info.heartbeat.partyId = party;
    }
}

// The local player's entry is never overwritten by a received heartbeat.
void PlayerManagerClient::HandlePlayerHeartbeatInbound(const std::vector<PlayerNetHeartbeatInfo>& heartbeats) {
    for (const PlayerNetHeartbeatInfo& heartbeat : heartbeats) {
        if (heartbeat.playerId == m_mainPlayerId) continue;
        // An id without a summary is ignored: heartbeats refresh players but don't add them.
        for (PlayerNetBasicInfo& info : m_playerInfoCache) {
            if (info.heartbeat.playerId == heartbeat.playerId) info = heartbeat;
        }
    }
}

void PlayerManagerClient::HandlePlayerUpdate(const std::vector<PlayerNetBasicInfo>& players) {
    const CriticalSectionLock lock(m_criticalSection);
    // The received list replaces everything, so players missing from it vanish here. The main
    // player's summary is then refreshed from his object, and only after that does the game info
    // take over the result.
    m_playerInfoCache = players;
    m_playerIds.clear();
    for (const PlayerNetBasicInfo& info : players) m_playerIds.push_back(info.heartbeat.playerId);
    UpdateLocalPlayer();
    UpdateGameInfo();
}

void PlayerManagerClient::UpdateGameInfo() const {
    GameInfo& gameInfo = *gEngine->GetGameInfo();
    gameInfo.ClearPlayerList();
    for (const PlayerNetBasicInfo& info : m_playerInfoCache) {
        gameInfo.AddPlayer(info.name, info.heartbeat.classTag, info.equipment, info.heartbeat.level, info.playerTexture,
                           info.factionData, info.activeQuests, info.itemLevel, info.isMale,
                           static_cast<Language>(info.language), info.heartbeat.areaNameTag);
    }
    gameInfo.SetNumOfPlayers(static_cast<int>(m_playerInfoCache.size()));
}

void PlayerManagerClient::HandleBonus(const Bonus& bonus) {
    // Without the test for 0, a bonus without a source would be dropped while no main player is
    // set, as both ids are 0 then.
    if (bonus.sourceId != 0 && bonus.sourceId == m_mainPlayerId) return;
    Player* player = ObjectManager::GetObject<Player>(bonus.recipientId);
    if (!player) return;
    const bool isRedeemed = bonus.experienceSource == ExperienceSource::Redemption && player->IsMainPlayer() &&
                            !gGameEngine->IsServerOrSingle();
    if (isRedeemed) return;     // by `GameEngine::PlayerExperienceRedemption`
    if (bonus.sourceId == 0) {  // the share of a pile can be no gold at all
        auto* controller = player->GetControllerAs<ControllerPlayer>();
        // A player without a ControllerPlayer is never the finder. In the payment below a negative
        // amount becomes 0, since the bare cast would turn -5 into more than four billion.
        const bool isFinder = controller && controller->GetInventoryCtrl().TakeAwaitedGold();
        // The finder may have died since, and the dead take no bonus.
        if (isFinder && !player->IsAlive()) player->AddMoney(static_cast<unsigned>(std::max(bonus.bonusGoldPoints, 0)));
    } else if (!player->IsAlive()) {
        GiveExperienceAndDevotion(bonus, *player);  // when the server gave it for the kill, he was alive
    }
    player->TakeBonus(bonus, false, PlayStatsLifeType::Unknown);
}

void PlayerManagerClient::HandleFaction(unsigned playerId, unsigned sourceId, FactionType faction,
                                        const FactionKillAdjustment& adjustment, MonsterClassification classification) {
    if (sourceId == m_mainPlayerId) return;
    if (Player* player = ObjectManager::GetObject<Player>(playerId)) {
        player->GetFactionPack().Adjust(faction, adjustment, classification);
    }
}

}  // namespace GAME
