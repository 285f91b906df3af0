/*
 * Keeps the game's side of a network session in step with its connections. RoleChanged clears the
 * records kept per host, EnterGame and AnnouncePlayer bring in the local player, and HostEntered
 * sends a newcomer the world state that TakeWorldState applies at the other end. HostLost undoes a
 * player's presence and hands his dropped items and summoned pets over to shared lists. Those
 * lists are bounded, so clients can't fill the world. TakeLevel and ReportStandings carry growth
 * from a player's own machine to the copy that the server holds.
 */
#include "game/network/GameSession.h"

#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Singleton.h"
#include "engine/data/CountLimits.h"
#include "engine/graphics/WorldCamera.h"
#include "engine/network/ActorConfigCommand.h"
#include "engine/network/ConnectionManager.h"
#include "engine/objects/ObjectManager.h"
#include "engine/sound/AmbianceManager.h"
#include "engine/world/LevelState.h"
#include "engine/world/World.h"
#include "game/character/CharacterBio.h"
#include "game/character/ExperienceLevelControl.h"
#include "game/core/GameEngine.h"
#include "game/core/GameUIInterface.h"
#include "game/factions/FactionManager.h"
#include "game/factions/FactionPack.h"
#include "game/inventory/Inventory.h"
#include "game/items/Bonus.h"
#include "game/items/Item.h"
#include "game/monsters/Monster.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/network/PlayerManagerClient.h"
#include "game/network/PlayerManagerServer.h"
#include "game/network/packets/NotificationPackets.h"
#include "game/network/packets/PetPackets.h"
#include "game/network/packets/SendPacket.h"
#include "game/network/packets/WorldPackets.h"
#include "game/player/PetPen.h"
#include "game/player/Player.h"
#include "game/quests/Quest2Repository.h"
#include "game/skills/manager/SkillManager.h"
#include "game/skills/summoning/Skill_SpawnPet.h"

namespace GAME {
namespace {

// The engine's clock is converted to hours for the packet and back on arrival: a time of 0.75 is
// sent as 18 and divided to 0.75 again.
constexpr float kHoursOfDay = 24;
constexpr size_t kMostDropped = 500;  // by one client

// The pets would die in their next update anyway, but only after their controllers had looked for a leader who is gone.
void DismissPets(const Player& player) {
    for (const PetPen* pen : {&player.GetPetPen(), &player.GetQuestPetPen()}) {
        // Walks a copy of the list, so a release that changes the pen can't upset the loop. Pets
        // already released are skipped.
        for (const PetPen::Entry& pet : std::vector(pen->GetPets())) {
            if (!pet.released) PetPen::ReleasePet(pet.petId, PetPen_ReleaseType::Die);
        }
    }
}

// The server has granted these items to the player, but the player's last save was written before they arrived.
void PutBackItemsOnTheirWay(const Player& player) {
    for (const unsigned itemId : player.GetInventory().GetInventoryItems()) {
        // Items that aren't on their way are left alone: the player's save may hold them already,
        // and a copy in the world would double them.
        const Item* item = GetLiveItem(itemId);
        if (item && item->IsOnItsWay()) gGameEngine->CreateItemCopy(item->GetCoords(), itemId, /*motion=*/{});
    }
}

// Otherwise nobody would ever see it again: its owner may come back, but as a player with another id.
void LeaveLootToEverybody(unsigned playerId) {
    for (const unsigned id : ObjectManager::GetObjectIds()) {
        Item* item = ObjectManager::GetObject<Item>(id);
        // Only items that lie in the world and are reserved for this very player are changed. What
        // he carries, and loot reserved for others, stays as it is.
        if (!item || !item->IsInWorld() || item->GetVisiblePlayer() != playerId) continue;
        item->SetVisiblePlayer(0);
        item->SetVisibility(true);
    }
}

// One function fills both the removing and the setting packet, so the two always name a bonus by
// the same five values.
template <class Packet>
void SendPetBonus(const PetBonuses::Entry& bonus, int host) {
    SendToHost<Packet>(host, bonus.owner, bonus.record, bonus.seed, bonus.jitter, bonus.level);
}

void TakeQuests(const WorldInitPacket& packet) {
    Quest2Repository& quests = *Singleton<Quest2Repository>::Get();
    quests.SetServerCompletedQuests(packet.m_completedQuests);
    quests.SetServerCompletedBlockerTasks(packet.m_completedBlockerTasks);

    Quest2Repository::PlayerTokens tokens = packet.m_tokens;
    // The server's tokens are in the map first, and inserting a key that is already there changes
    // nothing. So the server's entry wins for a player known to both, and ours only fills gaps.
    tokens.insert(quests.GetAllPlayerTokens().begin(), quests.GetAllPlayerTokens().end());  // the server may lack ours
    const auto isAtServer = [](const auto& player) {
        return GetHostOfObject(player.first) <= ConnectionManager::kServerHost;
    };
    // Searches the packet's own list and not the merged one, so an entry that only this machine
    // knew can't be taken for the server's player. If none is found, 0 is passed as the player.
    const auto serverPlayer = std::ranges::find_if(packet.m_tokens, isAtServer);
    quests.SetAllPlayerTokens(serverPlayer != packet.m_tokens.end() ? serverPlayer->first : 0, tokens);
}

}  // namespace

// --- Commands --------------------------------------------------------------------------------------------------------

// A command that is refused here isn't sent either.
bool GameSession::AllowCommand(ActorConfigCommand& command) {
    // Actors that aren't players pass without a check. For the main player the carried items are
    // reported first, so the report goes out ahead of the command; Grant then decides.
    const auto* player = ObjectManager::GetObject<Player>(command.GetActorId());
    if (!player) return true;
    if (player->IsMainPlayer()) ReportCarriedItems();
    return command.Grant();
}

// Offline there is nobody to tell, so the player stays null and nothing is reported. ReportDrop is
// stricter and works on clients only.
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
    // Everything recorded by host or player number is dropped before the new role is set, because
    // the same number may stand for another machine in the next game. The carried items and
    // standings are started afresh in EnterGame instead.
    m_positions = {};
    m_allowance = {};
    m_droppedItems.clear();
    m_summoned.clear();
    m_leftItems.clear();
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
    // A mismatch is only logged, and entering goes on.
    if (GetConnections().IsNetworkEnabled() &&
        GetHostOfObject(player.GetObjectId()) != GetConnections().GetLocalHostID())
        gEngine->Log(kLogFailure, "The player was made before the network game began: other machines can't reach it.");
    const Player* main = DynamicCast<Player>(&player);
    if (main) {
        m_carriedItems.Begin(*main);
        // Remembers the standings at entry as the base for ReportStandings, which then sends only
        // what differs from them.
        m_reportedStandings = main->GetFactionPack().SerializeToString();
    }
    // A client stops here: its tokens follow in AnnouncePlayer, after its summary. A server or an
    // offline game declares them at once.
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
    // The ramp is cut to a whole number for the packet, so 1.9 would arrive as 1.
    packet.m_difficultyRamp = static_cast<int>(gGameEngine->GetDifficultyRamp());
    const Quest2Repository& quests = *Singleton<Quest2Repository>::Get();
    quests.GetCompleted(packet.m_completedQuests, packet.m_completedBlockerTasks);
    packet.m_tokens = quests.GetAllPlayerTokens();
    GetConnections().SendToHost(&packet, host);

    // The world-state packet lacks the seed and jitter that decide a pet bonus's values, so each bonus is removed and
    // added again at once.
    for (const PetBonuses::Entry& bonus : packet.m_petBonuses) {
        // The removal has to come first; the other way round it would take away the bonus just
        // set.
        SendPetBonus<RemovePetBonusPacket>(bonus, host);
        SendPetBonus<SetPetBonusPacket>(bonus, host);
    }
}

void GameSession::TakeWorldState(const WorldInitPacket& packet) {
    gEngine->GetAmbianceManager()->SetTime(packet.m_time / kHoursOfDay);
    for (const PetBonuses::Entry& bonus : packet.m_petBonuses) {
        // These bonuses are provisional: the pairs of packets that HostEntered sends next replace
        // each with one that has the right seed and jitter.
        gGameEngine->SetPetBonus(bonus.owner, bonus.record, bonus.seed, bonus.jitter, bonus.level);
    }
    gGameEngine->SetGameBalanceLevel(packet.m_balanceLevel);
    gGameEngine->SetDifficultyRamp(packet.m_difficultyRamp);
    TakeQuests(packet);
}

void GameSession::HostLost(int host) {
    // The player is looked up before RemovePlayerFromGame, since his pens, inventory and id are
    // still needed. He may be missing if the host left before entering; the lists below are
    // cleared up all the same.
    const auto* player = ObjectManager::GetObject<Player>(GetConnections().GetHostPlayer(host));
    if (player && gEngine->IsNetworkServer()) {
        DismissPets(*player);
        PutBackItemsOnTheirWay(*player);
        LeaveLootToEverybody(player->GetObjectId());
    }
    KeepDroppedItems(host);
    // The list is moved out first, so no pet stays counted under the lost host and the loop
    // doesn't walk a container that AddSummoned changes. Host 0 collects the pets of all leavers
    // under one common limit.
    for (const unsigned petId : std::exchange(m_summoned[host], {})) AddSummoned(/*host=*/0, petId);
    gGameEngine->RemovePlayerFromGame(host);
    Singleton<Quest2Repository>::Get()->ForgetTokensOfHost(host);
    m_positions.Forget(GetConnections().GetHostPlayer(host));
}

void GameSession::ServerLost(const std::string& reason) {
    if (GameUIInterface* ui = gGameEngine->GetUI()) ui->ServerLost(reason);
}

// --- Entities of the server ------------------------------------------------------------------------------------------

void GameSession::ViewChanged(const std::vector<unsigned>& regions) {
    const Player* player = gGameEngine->GetMainPlayer();
    const WorldCamera& camera = *gGameEngine->GetCamera();
    // Without a player the position is a default one, but camera and regions are still sent.
    Send<FrustumUpdatePacket>(GetConnections().GetLocalHostID(), player ? WorldVec3(player->GetCoords()) : WorldVec3(),
                              camera.GetCameraYaw(), camera.GetCameraDistance(), regions);
}

// Empty lists send nothing, so a call with only refusals makes one packet and a call with neither
// makes none.
void GameSession::EntitiesAnswered(const std::vector<unsigned>& made, const std::vector<unsigned>& refused) {
    if (!made.empty()) Send<AckEntityPacket>(made);
    if (!refused.empty()) Send<NackEntityPacket>(refused);
}

void GameSession::FirstEntitiesSent(int host) { SendToHost<ServerSpawnCompletePacket>(host); }

// For anything but a character the buffer is left unread.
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
    // The id in the packet belongs to the sender, so the local one is found through the reference
    // number and passed on from here.
    const unsigned skillId = owner->GetSkillManager().GetSkillIdFromReference(packet.m_skillIndex);
    auto* summoning = ObjectManager::GetObject<Skill_SpawnPet>(skillId);
    if (auto* pet = ObjectManager::GetObject<Monster>(packet.m_petId)) {
        // If the skill isn't found here, the pet is registered with its leader like an ordinary
        // one.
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

void GameSession::WarpPlayer(const WorldVec3& place) {
    Player* player = gGameEngine->GetMainPlayer();
    if (!player) return;
    World& world = *gEngine->GetWorld();
    // The levels around the goal are loaded before the player is placed, so that his region is
    // there to receive him. A player already in the world is moved; one who isn't yet is added.
    world.LoadLevelsAround(place.GetRegion());
    if (player->IsInWorld()) return player->SetPathPosition(place);
    world.AddEntity(player, place, /*preload=*/true);
}

// --- What lies in the world ------------------------------------------------------------------------------------------

static bool LiesSomewhere(unsigned itemId) {
    // A live item counts only while it is in the world, so one that was picked up doesn't. Without
    // a live object the saved levels are asked, which covers items in levels that are unloaded.
    const auto* item = ObjectManager::GetObject<Item>(itemId);
    return item ? item->IsInWorld() : LevelState::IsSavedAnywhere(itemId);
}

// The list must not be empty. An item that somebody has picked up is only struck off, never
// destroyed. One that still lies is removed both from the saved levels and as an object, since it
// may exist in either form.
static void RemoveOldest(std::deque<unsigned>& items) {
    if (LiesSomewhere(items.front())) {
        LevelState::RemoveSaved(items.front());
        ObjectManager::DestroyObject(items.front());
    }
    items.pop_front();
}

void GameSession::NoteDroppedItem(int host, unsigned itemId) {
    std::deque<unsigned>& dropped = m_droppedItems[host];
    dropped.push_back(itemId);
    // The check follows the insertion: the 501st entry pushes out the first. Entries picked up
    // meanwhile still take a place until they reach the front.
    if (dropped.size() > kMostDropped) RemoveOldest(dropped);
}

// What leavers have dropped counts together, or whoever comes back in a loop would fill the world. The largest pile
// shrinks first.
void GameSession::KeepDroppedItems(int host) {
    constexpr size_t kMostLeft = 2500;
    std::deque<unsigned> dropped = std::exchange(m_droppedItems[host], {});
    if (dropped.empty()) return;
    m_leftItems.push_back(std::move(dropped));
    size_t number = 0;
    for (std::deque<unsigned>& pile : m_leftItems) {
        // Items that no longer lie anywhere are struck off before counting. So each RemoveOldest
        // below takes away one real item, and lowering the number by one stays exact.
        std::erase_if(pile, [](unsigned itemId) { return !LiesSomewhere(itemId); });
        number += pile.size();
    }
    std::erase_if(m_leftItems, [](const auto& pile) { return pile.empty(); });
    // Six piles of 500 make 3000, so 500 items go. Among equal piles the first is taken, which
    // spreads the loss and leaves two piles of 416 and four of 417. A number above the limit also
    // ensures that the list isn't empty.
    for (; number > kMostLeft; --number)
        RemoveOldest(*std::ranges::max_element(m_leftItems, {}, &std::deque<unsigned>::size));
}

// Counts only on the server and only for pets behind a client's player; the server's own pets
// aren't limited here.
void GameSession::NoteSummoned(unsigned petId) {
    const int host = GetConnections().GetHostOfPlayer(gGameEngine->GetFactionManager()->GetPlayerBehind(petId));
    if (GetConnections().IsServer() && host >= ConnectionManager::kFirstClientHost) AddSummoned(host, petId);
}

void GameSession::AddSummoned(int host, unsigned petId) {
    std::deque<unsigned>& summoned = m_summoned[host];
    std::erase_if(summoned, [](unsigned id) { return !ObjectManager::GetObject(id); });
    summoned.push_back(petId);
    if (std::cmp_less_equal(summoned.size(), kActorLimit.most)) return;
    // The first dead pet in order goes, or the oldest one if all live. With a living, a dead and a
    // living pet, the second is destroyed. Each call adds one entry, so removing one is enough.
    auto oldest = std::ranges::find_if(summoned, [](unsigned id) {
        const auto* pet = ObjectManager::GetObject<Character>(id);
        return pet && !pet->IsAlive();
    });
    if (oldest == summoned.end()) oldest = summoned.begin();
    ObjectManager::DestroyObject(*oldest);
    summoned.erase(oldest);
}

// --- How the players grow --------------------------------------------------------------------------------------------

// Quests, shrines and notes give experience on the player's own machine alone, but the server fights with its copy and
// fits new monsters to the copy's level.
void GameSession::TakeLevel(const PlayerNetHeartbeatInfo& heartbeat) {
    Player* copy = ObjectManager::GetObject<Player>(heartbeat.playerId);
    // The copy's level is only ever raised. An equal or lower level, as in a late heartbeat,
    // changes nothing.
    if (!copy || copy->IsMainPlayer() || std::cmp_less_equal(heartbeat.level, copy->GetCharLevel())) return;
    const unsigned needed =
        copy->GetExperienceControl().GetExperienceForLevel(static_cast<unsigned>(heartbeat.level) - 1);
    // Also keeps the unsigned subtraction below from wrapping. If 5000 points are needed and the
    // copy has 4200, it receives 800.
    if (needed <= copy->GetExperiencePoints()) return;
    copy->ReceiveExperience(needed - copy->GetExperiencePoints(), ExperienceSource::Other, /*exact=*/true);
    // Written as a negation so that a health that isn't a number is refused along with zero and
    // less. A dead copy isn't revived by this.
    if (!copy->IsAlive() || !(heartbeat.health > 0)) return;
    // The level has refilled them, but the player may fight on since. Who is full stays so, whatever his limits are
    // now.
    if (heartbeat.health < heartbeat.maxHealth) copy->GetBio().SetCurrentLife(heartbeat.health);
    if (heartbeat.mana < heartbeat.maxMana) copy->GetBio().SetCurrentMana(heartbeat.mana);
}

// Standings change on the player's own machine alone, but the server's monsters decide by its copy.
void GameSession::ReportStandings() {
    const Player* player = gGameEngine->GetMainPlayer();
    if (!player || !GetConnections().IsNetworkEnabled()) return;
    std::string standings = player->GetFactionPack().SerializeToString();
    // Compares the whole text with what was last sent, so calling this often costs no traffic
    // while nothing changes.
    if (standings == m_reportedStandings) return;
    m_reportedStandings = std::move(standings);
    Send<FactionStandingsPacket>(player->GetObjectId(), m_reportedStandings);
}

}  // namespace GAME
