#include "game/network/GameSession.h"

#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Singleton.h"
#include "engine/graphics/WorldCamera.h"
#include "engine/network/ActorConfigCommand.h"
#include "engine/network/ConnectionManager.h"
#include "engine/network/EntityReplicator.h"
#include "engine/objects/ObjectManager.h"
#include "engine/sound/AmbianceManager.h"
#include "engine/world/LevelState.h"
#include "engine/world/World.h"
#include "game/character/ExperienceLevelControl.h"
#include "game/core/GameEngine.h"
#include "game/core/GameUIInterface.h"
#include "game/inventory/Inventory.h"
#include "game/items/Bonus.h"
#include "game/items/Item.h"
#include "game/monsters/Monster.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/network/PlayerManagerClient.h"
#include "game/network/PlayerManagerServer.h"
#include "game/network/packets/NotificationPackets.h"
#include "game/network/packets/PetPackets.h"
#include "game/network/packets/WorldPackets.h"
#include "game/player/PetPen.h"
#include "game/player/Player.h"
#include "game/quests/FactionPack.h"
#include "game/quests/Quest2Repository.h"
#include "game/skills/manager/SkillManager.h"
#include "game/skills/summoning/Skill_SpawnPet.h"

namespace GAME {
namespace {

constexpr float kHoursOfDay = 24;
constexpr float kFarOff = 10;
constexpr int kReportsOfRest = 3;  // of the same place: the character stands still

bool IsWithin(float metres, const WorldVec3& a, const WorldVec3& b) {
    return World::GetDistanceSquared(a, b) <= metres * metres;
}

// The pets would die in their next update anyway, but only after their controllers had looked for a leader who is gone.
void DismissPets(const Player& player) {
    for (const PetPen* pen : {&player.GetPetPen(), &player.GetQuestPetPen()}) {
        for (const PetPen::Entry& pet : std::vector(pen->GetPets())) {
            if (!pet.released) PetPen::ReleasePet(pet.petId, PetPen_ReleaseType::Die);
        }
    }
}

// The player's last save was written before they came.
void PutBackItemsOnTheirWay(const Player& player) {
    for (const unsigned itemId : player.GetInventory().GetInventoryItems()) {
        const Item* item = GetLiveItem(itemId);
        if (item && item->IsOnItsWay()) gGameEngine->CreateItemCopy(item->GetCoords(), itemId, /*motion=*/{});
    }
}

template <class Packet>
void SendPetBonus(const PetBonuses::Entry& bonus, int host) {
    Packet packet;
    packet.Arguments() = std::tie(bonus.owner, bonus.record, bonus.seed, bonus.jitter, bonus.level);
    GetConnections().SendToHost(&packet, host);
}

void TakeQuests(const WorldInitPacket& packet) {
    Quest2Repository& quests = *Singleton<Quest2Repository>::Get();
    quests.SetServerCompletedQuests(packet.m_completedQuests);
    quests.SetServerCompletedBlockerTasks(packet.m_completedBlockerTasks);

    Quest2Repository::PlayerTokens tokens = packet.m_tokens;
    tokens.insert(quests.GetAllPlayerTokens().begin(), quests.GetAllPlayerTokens().end());  // the server may lack ours
    const auto isAtServer = [](const auto& player) {
        return GetHostOfObject(player.first) <= ConnectionManager::kServerHost;
    };
    const auto serverPlayer = std::ranges::find_if(packet.m_tokens, isAtServer);
    quests.SetAllPlayerTokens(serverPlayer != packet.m_tokens.end() ? serverPlayer->first : 0, tokens);
}

}  // namespace

// --- Commands --------------------------------------------------------------------------------------------------------

// A command that is refused here isn't sent either.
bool GameSession::AllowCommand(ActorConfigCommand& command) {
    const auto* player = ObjectManager::GetObject<Player>(command.GetActorId());
    if (!player) return true;
    if (player->IsMainPlayer()) ReportCarriedItems();
    return command.Grant();
}

void GameSession::ReportCarriedItems() {
    const Player* player = GetConnections().IsNetworkEnabled() ? gGameEngine->GetMainPlayer() : nullptr;
    if (player) m_carriedItems.Report(*player);
}

void GameSession::ReportDrop(unsigned itemId) {
    const Player* player = GetConnections().IsClient() ? gGameEngine->GetMainPlayer() : nullptr;
    if (player) m_carriedItems.ReportDrop(*player, itemId);
}

// --- Joining and leaving ---------------------------------------------------------------------------------------------

void GameSession::RoleChanged() {
    m_staleReports.clear();
    m_droppedItems.clear();
    m_rests.clear();
    m_toReport.clear();
    if (GetConnections().IsServer()) return gGameEngine->SetAsNetworkServer();
    if (GetConnections().IsClient()) return gGameEngine->SetAsNetworkClient();
    gGameEngine->SetAsNetworkStub();
}

void GameSession::Welcomed(const std::string& worldFile) {
    if (GameUIInterface* ui = gGameEngine->GetUI()) ui->ServerJoined(worldFile);
}

void GameSession::EnterGame(Entity& player) {
    if (const auto* character = DynamicCast<Character>(&player))  // before its first summary is made
        gEngine->GetGameInfo()->SetPlayerLevel(character->GetCharLevel());
    gGameEngine->GetPlayerManagerClient()->SetMainPlayer(player.GetObjectId());
    GetConnections().SetLocalPlayer(player.GetObjectId());
    if (GetConnections().IsNetworkEnabled() &&
        GetHostOfObject(player.GetObjectId()) != GetConnections().GetLocalHostID())
        gEngine->Log(kLogFailure, "The player was made before the network game began: other machines can't reach it.");
    const Player* main = DynamicCast<Player>(&player);
    if (main) {
        m_carriedItems.Begin(*main);
        m_reportedStandings = main->GetFactionPack().SerializeToString();
    }
    if (GetConnections().IsClient()) return GetConnections().EnterWorld(player);
    if (main) gGameEngine->QuestCommandDeclareTokens(main->GetObjectId(), main->GetTokens());
}

// The tokens are sent after the player, because the tokens of a player who isn't listed are dropped.
void GameSession::AnnouncePlayer() {
    const Player* player = gGameEngine->GetMainPlayer();
    if (!player) return;
    PlayerNetBasicInfo summary;
    player->GetPlayerNetBasicInfo(summary);
    gGameEngine->GetNetworkInterface()->CtoS_AddNewPlayer(summary);
    gGameEngine->QuestCommandDeclareTokens(player->GetObjectId(), player->GetTokens());
}

void GameSession::HostEntered(int host) {
    WorldInitPacket packet;
    packet.m_time = gEngine->GetAmbianceManager()->GetTime() * kHoursOfDay;
    for (const PetBonuses::ActiveBonus& active : gGameEngine->GetPetBonuses().GetActive()) {
        packet.m_petBonuses.push_back(active.entry);
    }
    packet.m_balanceLevel = gGameEngine->GetBalanceDifficulty();
    packet.m_difficultyRamp = static_cast<int>(gGameEngine->GetDifficultyRamp());
    const Quest2Repository& quests = *Singleton<Quest2Repository>::Get();
    quests.GetCompleted(packet.m_completedQuests, packet.m_completedBlockerTasks);
    packet.m_tokens = quests.GetAllPlayerTokens();
    GetConnections().SendToHost(&packet, host);

    // The world-state packet lacks the seed and jitter that decide a pet bonus's values, so each bonus is removed and
    // added again at once.
    for (const PetBonuses::Entry& bonus : packet.m_petBonuses) {
        SendPetBonus<RemovePetBonusPacket>(bonus, host);
        SendPetBonus<SetPetBonusPacket>(bonus, host);
    }
}

void GameSession::TakeWorldState(const WorldInitPacket& packet) {
    gEngine->GetAmbianceManager()->SetTime(packet.m_time / kHoursOfDay);
    for (const PetBonuses::Entry& bonus : packet.m_petBonuses) {
        gGameEngine->SetPetBonus(bonus.owner, bonus.record, bonus.seed, bonus.jitter, bonus.level);
    }
    gGameEngine->SetGameBalanceLevel(packet.m_balanceLevel);
    gGameEngine->SetDifficultyRamp(packet.m_difficultyRamp);
    TakeQuests(packet);
}

void GameSession::HostLost(int host) {
    const auto* player = ObjectManager::GetObject<Player>(GetConnections().GetHostPlayer(host));
    if (player && gEngine->IsNetworkServer()) {
        DismissPets(*player);
        PutBackItemsOnTheirWay(*player);
    }
    gGameEngine->RemovePlayerFromGame(host);
    Singleton<Quest2Repository>::Get()->ForgetTokensOfHost(host);
    m_staleReports.erase(GetConnections().GetHostPlayer(host));
}

void GameSession::ServerLost(const std::string& reason) {
    if (GameUIInterface* ui = gGameEngine->GetUI()) ui->ServerLost(reason);
}

// --- Entities of the server ------------------------------------------------------------------------------------------

void GameSession::ViewChanged(const std::vector<unsigned>& regions) {
    FrustumUpdatePacket packet;
    packet.m_hostId = GetConnections().GetLocalHostID();
    if (const Player* player = gGameEngine->GetMainPlayer()) packet.m_position = player->GetCoords();
    packet.m_rotation = gGameEngine->GetCamera()->GetCameraYaw();
    packet.m_zoom = gGameEngine->GetCamera()->GetCameraDistance();
    packet.m_regionIds = regions;
    GetConnections().Send(&packet);
}

void GameSession::EntitiesAnswered(const std::vector<unsigned>& made, const std::vector<unsigned>& refused) {
    if (!made.empty()) {
        AckEntityPacket packet;
        packet.m_entityIds = made;
        GetConnections().Send(&packet);
    }
    if (!refused.empty()) {
        NackEntityPacket packet;
        packet.m_entityIds = refused;
        GetConnections().Send(&packet);
    }
}

void GameSession::FirstEntitiesSent(int host) {
    ServerSpawnCompletePacket packet;
    GetConnections().SendToHost(&packet, host);
}

void GameSession::RefreshEntity(Entity& entity, NetPacketInBuffer& buffer) {
    if (!DynamicCast<Character>(&entity)) return;  // the rest follows by messages
    entity.ReadReplicationData(buffer);
    entity.UpdateReplicationData();
}

// The owner's machine learns here what the summoning skill has done to the pet on the server. Skills have other ids on
// each machine, but the same reference numbers.
void GameSession::TakePet(const PostPetSpawnPacket& packet) {
    auto* owner = ObjectManager::GetObject<Character>(packet.m_ownerId);
    if (!owner) return;
    const unsigned skillId = owner->GetSkillManager().GetSkillIdFromReference(packet.m_skillIndex);
    auto* summoning = ObjectManager::GetObject<Skill_SpawnPet>(skillId);
    if (auto* pet = ObjectManager::GetObject<Monster>(packet.m_petId)) {
        if (summoning && summoning->SpawnQuestPets()) {
            pet->SetQuestPet(true);
        } else {
            pet->RegisterAsPet(pet->GetLeader());
        }
    }
    gGameEngine->GetInboundNetworkInterface()->PostPetSpawn(packet.m_ownerId, packet.m_position, packet.m_petId,
                                                            skillId, packet.m_skillIndex);
    if (summoning) summoning->PetHasArrived(*owner, packet.m_petId);
}

// --- What lies in the world ------------------------------------------------------------------------------------------

void GameSession::NoteDroppedItem(int host, unsigned itemId) {
    constexpr size_t kMostDropped = 500;
    std::deque<unsigned>& dropped = m_droppedItems[host];
    dropped.push_back(itemId);
    if (dropped.size() <= kMostDropped) return;
    const auto* oldest = ObjectManager::GetObject<Item>(dropped.front());
    if (!oldest) LevelState::RemoveSaved(dropped.front());
    if (oldest && oldest->IsInWorld()) ObjectManager::DestroyObject(dropped.front());
    dropped.pop_front();
}

// --- How the players grow --------------------------------------------------------------------------------------------

// Quests, shrines and notes give experience on the player's own machine alone, but the server fights with its copy and
// fits new monsters to the copy's level.
void GameSession::TakeLevel(const PlayerNetHeartbeatInfo& heartbeat) {
    Player* copy = ObjectManager::GetObject<Player>(heartbeat.playerId);
    if (!copy || copy->IsMainPlayer() || std::cmp_less_equal(heartbeat.level, copy->GetCharLevel())) return;
    const unsigned needed =
        copy->GetExperienceControl().GetExperienceForLevel(static_cast<unsigned>(heartbeat.level) - 1);
    if (needed > copy->GetExperiencePoints())
        copy->ReceiveExperience(needed - copy->GetExperiencePoints(), ExperienceSource::Other, /*exact=*/true);
}

// Standings change on the player's own machine alone, but the server's monsters decide by its copy.
void GameSession::ReportStandings() {
    const Player* player = gGameEngine->GetMainPlayer();
    if (!player || !GetConnections().IsNetworkEnabled()) return;
    FactionStandingsPacket packet;
    packet.m_playerId = player->GetObjectId();
    packet.m_standings = player->GetFactionPack().SerializeToString();
    if (packet.m_standings == m_reportedStandings) return;
    m_reportedStandings = packet.m_standings;
    GetConnections().Send(&packet);
}

// --- Where everybody is ----------------------------------------------------------------------------------------------

void GameSession::SendPositions() {
    PlayerPositionUpdatePacket packet;
    for (const unsigned id : GetNextToReport()) {
        const auto* character = ObjectManager::GetObject<Character>(id);
        if (!character || !character->IsInWorld() || !character->IsAlive()) continue;
        packet.m_playerIds.push_back(id);
        packet.m_positions.push_back(character->GetCoords());
    }
    for (const PlayerNetBasicInfo& info : gGameEngine->GetPlayerManagerServer()->GetPlayerList()) {
        const Player* player = ObjectManager::GetObject<Player>(info.heartbeat.playerId);
        if (!player || player->IsTeleporting() || m_staleReports.contains(info.heartbeat.playerId)) continue;
        packet.m_playerIds.push_back(info.heartbeat.playerId);
        packet.m_positions.push_back(info.heartbeat.position);
    }
    TakePositions(packet);
    GetConnections().SendToClients(&packet);
}

// A few at a time, each in as many reports as it takes to see that it stands still.
std::span<const unsigned> GameSession::GetNextToReport() {
    constexpr size_t kMostAtOnce = 50;
    if (m_numReports++ % kReportsOfRest == 0) {
        m_toReport.resize(m_toReport.size() - std::min(m_toReport.size(), kMostAtOnce));
        if (m_toReport.empty()) {
            m_toReport = GetConnections().GetReplicator().GetKnownToClients();
            std::erase_if(m_toReport, [](unsigned id) {
                const auto* character = ObjectManager::GetObject<Character>(id);
                return !character || DynamicCast<Player>(character);
            });
        }
    }
    return std::span(m_toReport).last(std::min(m_toReport.size(), kMostAtOnce));
}

// A player's own machine tells the others where that player is. All else jumps or falls on the server alone.
void GameSession::NoteJump(unsigned objectId) {
    if (GetConnections().GetHostOfPlayer(objectId) >= 0) {
        m_staleReports[objectId] = 0;
        return;
    }
    const auto* entity = ObjectManager::GetObject<Entity>(objectId);
    if (!entity || !GetConnections().GetReplicator().IsKnownToAnyClient(objectId)) return;
    UpdatePositionPacket packet;
    packet.m_hostId = GetConnections().GetLocalHostID();
    packet.m_entityId = objectId;
    packet.m_coords = entity->GetCoords();
    GetConnections().SendToClients(&packet);
}

// The server moves a client's player before that client does, so one more heartbeat may have the old position.
void GameSession::NoteReportedPlace(unsigned playerId, const WorldVec3& place) {
    const auto stale = m_staleReports.find(playerId);
    if (stale == m_staleReports.end()) return;
    const Player* player = ObjectManager::GetObject<Player>(playerId);
    if (!player || IsWithin(kFarOff, player->GetCoords(), place) || ++stale->second > 1) m_staleReports.erase(stale);
}

// A report may be a second old.
bool GameSession::Rest::Note(const WorldVec3& newReport, const WorldVec3& newPlace) {
    constexpr float kSamePlace = 0.1f;
    const bool isSame = IsWithin(kSamePlace, newReport, report) && IsWithin(kSamePlace, newPlace, place);
    report = newReport;
    place = newPlace;
    numReports = isSame ? numReports + 1 : 1;
    return numReports >= kReportsOfRest;
}

// Copies move on their own, and are corrected when they stand still elsewhere than the original does. Those of players
// are also corrected when they have drifted far; others begin each of their moves where the server tells.
void GameSession::TakePositions(const PlayerPositionUpdatePacket& packet) {
    std::map<unsigned, Rest> previous = std::exchange(m_rests, {});
    for (size_t i = 0; i < std::min(packet.m_playerIds.size(), packet.m_positions.size()); ++i) {
        const unsigned id = packet.m_playerIds[i];
        const WorldVec3& place = packet.m_positions[i];
        Character* copy = ObjectManager::GetObject<Character>(id);
        if (!copy || id == gGameEngine->GetPlayerId() || !place.GetRegion()) continue;
        const bool standsStill = (m_rests[id] = previous[id]).Note(place, copy->GetCoords());
        if (!standsStill && !DynamicCast<Player>(copy)) continue;
        if (!IsWithin(standsStill ? 1.5f : kFarOff, copy->GetCoords(), place) && !copy->IsTeleporting())
            copy->SetPathPosition(place);
    }
}

void GameSession::WarpPlayer(const WorldVec3& place) {
    Player* player = gGameEngine->GetMainPlayer();
    if (!player) return;
    World& world = *gEngine->GetWorld();
    world.LoadLevelsAround(place.GetRegion());
    if (player->IsInWorld()) return player->SetPathPosition(place);
    world.AddEntity(player, place, /*preload=*/true);
}

}  // namespace GAME
