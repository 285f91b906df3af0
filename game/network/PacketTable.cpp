/*
 * Builds the table that tells the network layer how to treat each of the game's packets: its
 * route, which clients may send it, whom it is for and what it does on arrival. Sender checks
 * compare the ids in a packet with the sending host's player and id range. Prepare functions note
 * or complete a packet and choose its route. The Apply overloads hand the contents to the network
 * interface, the session or a single object. RegisterGamePackets joins these pieces into rows and
 * registers them, so a new packet needs a row there and, unless it names an operation, an Apply
 * here.
 */
#include "game/network/PacketTable.h"

#include <algorithm>
#include <functional>

#include "engine/core/Singleton.h"
#include "engine/data/TriggerToken.h"
#include "engine/network/EnginePackets.h"
#include "engine/network/EntityReplicator.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/CharacterBio.h"
#include "game/character/ExperienceLevelControl.h"
#include "game/core/GameEngine.h"
#include "game/core/rules/PetBonuses.h"
#include "game/factions/FactionManager.h"
#include "game/factions/FactionPack.h"
#include "game/inventory/Inventory.h"
#include "game/items/Item.h"
#include "game/monsters/Monster.h"
#include "game/monsters/bosses/Synergy.h"
#include "game/monsters/bosses/TyphonChained.h"
#include "game/network/CarriedItemsReporter.h"
#include "game/network/GameSession.h"
#include "game/network/MakingAllowance.h"
#include "game/network/PacketRules.h"
#include "game/network/PartyManager.h"
#include "game/network/packets/CreationPackets.h"
#include "game/network/packets/EngagementPackets.h"
#include "game/network/packets/InspectionPackets.h"
#include "game/network/packets/MarketPackets.h"
#include "game/network/packets/NotificationPackets.h"
#include "game/network/packets/PartyPackets.h"
#include "game/network/packets/PetPackets.h"
#include "game/network/packets/PlayerPackets.h"
#include "game/network/packets/QuestPackets.h"
#include "game/network/packets/TradePackets.h"
#include "game/network/packets/WorldPackets.h"
#include "game/player/Player.h"
#include "game/quests/Quest2Repository.h"
#include "game/world/SocialTargets.h"

namespace GAME {
namespace {

// Dereferences the game engine without a check, so packets can be applied only while it exists.
GameEngineNetworkInterface& Inbound() { return *gGameEngine->GetInboundNetworkInterface(); }
EntityReplicator& GetReplicator() { return GetConnections().GetReplicator(); }

// --- Sender checks ---------------------------------------------------------------------------------------------------

bool IsShort(const NetPacket& packet) { return packet.GetHeader()->size <= 32'768; }  // bytes

// The id lies in a struct inside the packet, which the member pointer of Own can't reach, so the
// check is written out. OwnSummary does the same one level deeper.
bool OwnHeartbeat(const NetPacket& packet, int host) {
    return IsPlayerOf(static_cast<const SinglePlayerHeartbeatPacket&>(packet).m_player.playerId, host) &&
           IsShort(packet);
}

bool OwnSummary(const NetPacket& packet, int host) {
    return IsPlayerOf(static_cast<const SinglePlayerBasicInfoPacket&>(packet).m_player.heartbeat.playerId, host) &&
           IsShort(packet);
}

// This packet tells the server which player is the client's.
bool OwnSpawn(const NetPacket& packet, int host) {
    const auto& spawn = static_cast<const SpawnPlayerPacket&>(packet);
    // The class is read from the record's table, so that the check needs no object. A record whose
    // class is unknown or doesn't derive from Player is refused.
    const std::string className = ObjectManager::GetLoadTable(spawn.GetObjectRecord()).GetString("Class");
    const RTTI_ClassInfo* classInfo = RTTI_ClassInfo::Find(className);
    // The client may have no player yet: once GetPlayerOf gives an id for this host, a further
    // spawn packet from it is refused. The object's id must also come from the host's own range.
    return GetHostOfObject(spawn.GetObjectId()) == host && GetPlayerOf(host) == 0 && classInfo &&
           classInfo->IsA(Player::GetStaticClassInfo());
}

// The ids of this packet are behind getters, so Id, which takes a data member, can't be used.
// ToPlayer accepts this function in its place.
unsigned GetInspector(const NetPacket& packet) {
    return static_cast<const InspectHelperPacket&>(packet).GetRequesterId();
}

bool OwnInspection(const NetPacket& packet, int host) {
    const unsigned inspectedId = static_cast<const InspectHelperPacket&>(packet).GetPlayerId();
    // 0 names no player and passes; otherwise a client may describe only its own player, not
    // somebody else's.
    return inspectedId == 0 || IsPlayerOf(inspectedId, host);
}

template <auto member>
bool OwnPet(const NetPacket& packet, int host) {
    // A pet that the server doesn't have is refused, because its leader can't be determined.
    // MayOrder takes the opposite course for a missing character.
    const auto* pet = ObjectManager::GetObject<Character>(Id<member>(packet));
    return pet && IsPlayerOf(pet->GetLeader(), host);
}

// Quests order NPCs and monsters about, and pets only for the player whom they follow.
template <auto member>
bool MayOrder(const NetPacket& packet, int host) {
    const auto* character = ObjectManager::GetObject<Character>(Id<member>(packet));
    // Quest pets may be ordered by any client, whomever they follow. A character that the server
    // lacks has no known owner to protect, so the order passes here.
    if (!character || character->IsQuestPet()) return true;
    const unsigned playerId = gGameEngine->GetFactionManager()->GetPlayerBehind(character->GetObjectId());
    // 0 means that no player stands behind the character, so any client may order it. If pet 90
    // follows player 7, only the client whose player is 7 gets past this line.
    return playerId == 0 || IsPlayerOf(playerId, host);
}

template <auto member>
bool OwnObject(const NetPacket& packet, int host) {  // an object that the client created
    // The host is read from the id itself, so the check also works when the object doesn't exist
    // on this machine.
    return GetHostOfObject(Id<member>(packet)) == host;
}

template <auto member>
bool OwnOrNobody(const NetPacket& packet, int host) {
    // 0 stands for nobody, such as a chat line without a speaker or an item that belongs on the
    // ground instead of with a character.
    return Id<member>(packet) == 0 || Own<member>(packet, host);
}

// A new object's id must be in its sender's range, or it could collide with one that another machine creates next.
bool MayCreateItem(const NetPacket& packet, int host) {
    const auto& creation = static_cast<const CreateItemPacket&>(packet);
    // An item id of 0 is allowed, because PrepareItem then assigns one. A character id of 0 means
    // a drop, for which MayCarryMore finds no character and so sets no limit.
    const unsigned itemId = creation.m_item.itemId, characterId = creation.m_characterId;
    // The order matters: MayMake charges the allowance as it answers, so it comes last, and a
    // packet that fails an earlier test costs the client nothing.
    return OwnOrNobody<&CreateItemPacket::m_characterId>(packet, host) &&
           (itemId == 0 || GetHostOfObject(itemId) == host) && MayCarryMore(characterId) && HasShortTexts(packet) &&
           MayMake(host, MakingAllowance::kItem);
}

// Used for item teleports and gravestones. The owner must be the client's player and the new
// object's id must be from the client's range. As in MayCreateItem, the call that charges the
// allowance comes last.
bool OwnPlace(const NetPacket& packet, int host) {
    return Own<&PlayerPlacePacket::m_ownerId>(packet, host) &&
           OwnObject<&PlayerPlacePacket::m_objectId>(packet, host) && HasShortTexts(packet) &&
           MayMake(host, MakingAllowance::kEffect);
}

// A script may make anything in response.
bool MaySetOff(const NetPacket&, int host) { return MayMake(host, MakingAllowance::kScene); }

// Besides being the sender of the trade packet, the client must offer the item under an id from
// its own range. An id from another machine's range is refused.
bool MayOfferItem(const NetPacket& packet, int host) {
    return Own<&TradePacket::m_senderId>(packet, host) && HasShortTexts(packet) &&
           GetHostOfObject(static_cast<const TradeAddItemPacket&>(packet).m_item.itemId) == host;
}

constexpr size_t kMaxPetBonuses = 256, kMaxTokens = 4096;  // of one player

bool MayAddPetBonus(const NetPacket& packet, int host) {
    const auto& bonus = static_cast<const PetBonusPacket&>(packet);
    // The count is taken before the new bonus is added: with 255 the packet passes and makes 256,
    // with 256 it is refused.
    return IsPlayerOf(bonus.m_ownerId, host) && bonus.m_bonus.size() <= kMaxKeptNameLength &&
           gGameEngine->GetPetBonuses().CountOf(bonus.m_ownerId) < kMaxPetBonuses;
}

bool MayDeclareTokens(const NetPacket& packet, int host) {
    const auto& declaration = static_cast<const QuestCommandDeclareTokensPacket&>(packet);
    // The number of tokens and the length of each name are limited separately, since a short list
    // could still hold huge names.
    const auto isShort = [](const TriggerToken& token) { return token.GetName().size() <= kMaxKeptNameLength; };
    // A declaration brings a whole list, so exactly 4096 tokens still pass. MayGiveToken adds to
    // what is there and therefore needs room for one more.
    return IsPlayerOf(declaration.m_playerId, host) && declaration.m_tokens.size() <= kMaxTokens &&
           std::ranges::all_of(declaration.m_tokens, isShort);
}

bool MayGiveToken(const NetPacket& packet, int host) {
    const auto& gift = static_cast<const QuestTokenPacket&>(packet);
    const Quest2Repository::PlayerTokens& tokens = Singleton<Quest2Repository>::Get()->GetAllPlayerTokens();
    // A player without an entry has no tokens yet, which counts as below the limit. The lookup
    // uses find, so that a mere check doesn't create an entry.
    const auto own = tokens.find(gift.m_playerId);
    return IsPlayerOf(gift.m_playerId, host) && gift.m_token.size() <= kMaxKeptNameLength &&
           (own == tokens.end() || own->second.size() < kMaxTokens);
}

// Players join and leave for themselves, leaders decide about their party, and whoever is alone may become a leader.
// Nobody joins another's party uninvited.
bool MayChangeParty(const NetPacket& packet, int host) {
    const auto& change = static_cast<const JoinPartyConfigCmdPacket&>(packet);
    const unsigned self = GetPlayerOf(host);
    const PartyManager& parties = *gGameEngine->GetPartyManager();
    const int party = parties.GetParty(change.m_playerId);
    // A party bears the id of its leader, so a player whose party equals self is a member of the
    // client's own party. If 7 leads 9, the client of 7 may decide about 9, but the client of 9
    // may not decide about 7.
    const bool decides = change.m_playerId == self || party == static_cast<int>(self);
    // Naming the player's own id as the party makes him its leader. That is open to whoever
    // decides about him, and to others only while he is in no party. A client without a player has
    // self 0, which would match everybody whose party is 0, hence the test of self in both
    // returns.
    if (change.m_party == static_cast<int>(change.m_playerId)) return self != 0 && (decides || party == 0);
    // Party 0 means leaving. With 7 leading 9, the client of 7 may send 9 with party 0 to remove
    // him, and 9 may send the same to leave. Any other party must have invited the player.
    return self != 0 && decides && (change.m_party == 0 || parties.IsInvited(change.m_playerId, change.m_party));
}

PacketRoute PrepareInvitation(NetPacket& packet) {
    const auto& invitation = static_cast<const InvitePartyConfigCmdPacket&>(packet);
    // MayChangeParty lets a player join another's party only if the party manager knows of an
    // invitation, so it has to be noted as the packet passes through.
    gGameEngine->GetPartyManager()->NoteInvitation(invitation.m_invitedId, invitation.m_party);
    return PacketRoute::Controller;
}

PacketRoute PrepareChangeOfParty(NetPacket& packet) {
    const auto& change = static_cast<const JoinPartyConfigCmdPacket&>(packet);
    // MayChangeParty, MayInvite and Correct all ask the party manager which party a player is in,
    // so it has to hear of the change.
    gGameEngine->GetPartyManager()->NoteChange(change.m_playerId, change.m_party);
    return PacketRoute::Everyone;
}

bool MayInvite(const NetPacket& packet, int host) {
    const int party = static_cast<const InvitePartyConfigCmdPacket&>(packet).m_party;
    const unsigned self = GetPlayerOf(host);
    // Any member may invite into the party he is in, not just its leader. The first comparison
    // lets a player who is still alone invite into a party under his own id.
    return self != 0 && (party == static_cast<int>(self) || party == gGameEngine->GetPartyManager()->GetParty(self));
}

// --- Recipients ------------------------------------------------------------------------------------------------------

// A packet for a player who has left must not go to the server, which would apply it to its own player.
template <auto getId>
unsigned ToPlayer(const NetPacket& packet) {
    // A negative host means that no machine has this player. Any function from a packet to an id
    // fits as getId, so GetInspector works here as well as Id.
    return GetConnections().GetHostOfPlayer(getId(packet)) >= 0 ? getId(packet) : 0;
}

bool IsChatFor(const NetPacket& packet, int host) {
    const std::vector<unsigned>& recipients = static_cast<const ChatPacket&>(packet).m_recipients;
    // An empty list addresses everybody. Otherwise a host gets the line if its player is among the
    // recipients, and a host without a player gets nothing, because IsPlayerOf rejects 0.
    return recipients.empty() || std::ranges::any_of(recipients, [host](unsigned id) { return IsPlayerOf(id, host); });
}

// A machine that lacks the character gets the item later, as part of the character's data.
bool IsGiftFor(const NetPacket& packet, int host) {
    return GetReplicator().HasObject(host, Id<&CreateItemPacket::m_characterId>(packet));
}

// --- Effects on arrival ----------------------------------------------------------------------------------------------

// Most packets just call their operation of the network interface.
template <class Packet>
requires(!std::is_null_pointer_v<decltype(Packet::kOperation)>) void Apply(Packet& packet, int) {
    // Arguments has to yield the fields in the order of the operation's parameters. The overloads
    // below that take a const packet are chosen only while its kOperation is nullptr: otherwise
    // this template, which takes a non-const reference, is the better match and would silently
    // replace them.
    std::apply([](auto&... arguments) { std::invoke(Packet::kOperation, Inbound(), arguments...); },
               packet.Arguments());
}

void Apply(CreateItemPacket& packet, int sender) {
    const auto* dropper = ObjectManager::GetObject<Player>(GetPlayerOf(sender));
    // A drop takes its looks from what the dropper's copy on this machine carries and not from the
    // packet. Without a copy of the dropper, the name in the packet stays. It must be set before
    // CreateItem reads the packet.
    if (packet.m_characterId == 0 && dropper) packet.m_item.transmuteName = FindCarriedLooks(*dropper, packet.m_item);
    Inbound().CreateItem(packet.m_characterId, packet.m_coords, packet.m_item, nullptr);
    // Only drops on the ground that come from another machine count towards the limit. Items for a
    // character, and what the local host drops itself, aren't noted.
    if (packet.m_characterId == 0 && sender != GetConnections().GetLocalHostID())
        gGameEngine->GetSession()->NoteDroppedItem(sender, packet.m_item.itemId);
}
void Apply(const CreateItemTeleportPacket& packet, int) {
    Inbound().CreateFixedItemTeleport(packet.m_coords, packet.m_ownerId, packet.m_objectId, packet.m_sectorTag, 0);
}
void Apply(const BonusToClientPacket& packet, int) {
    // The row sends this to everyone, so the recipient's id is handed over separately to tell
    // whose bonus it is.
    Inbound().HandleBonusToClient(packet.m_bonus, packet.m_bonus.recipientId);
}
void Apply(const ExperienceNotificationPacket& packet, int) {
    // The notice concerns the player of the machine that receives it, so the local player's id is
    // filled in here.
    Inbound().HandleExperienceNotification(gGameEngine->GetPlayerId(), packet.m_notificationType, packet.m_experience);
}
void Apply(const ChatPacket& packet, int) {
    // The speaker may be null, either because the line has none or because this machine lacks the
    // entity.
    Inbound().HandleChatMessage(packet.m_first, packet.m_second, packet.m_chatType, packet.m_recipients, packet.m_value,
                                ObjectManager::GetObject<Entity>(packet.m_speakerId));
}

void Apply(const PartyRequestResponsePacket& packet, int) {
    gGameEngine->RegisterPartyRequestResponse(packet.m_senderId, packet.m_accepted);
}
void Apply(const InspectRequestPacket& packet, int) { gGameEngine->HandleInspectRequest(packet.m_requesterId); }
void Apply(const InspectHelperPacket& packet, int) { gGameEngine->HandleInboundInspectHelper(packet); }

void Apply(const StartTeleportPacket& packet, int sender) {
    // One packet type serves both directions, and the receiver's own role tells them apart. On the
    // server it comes from a client and the sender is passed on; on a client it comes from the
    // server, so no sender is needed. NRLoaderStatePacket works the same way.
    if (gGameEngine->IsServerOrSingle()) {
        gGameEngine->CtoS_StartTeleportInbound(sender, packet.m_playerId, packet.m_x, packet.m_y, packet.m_z,
                                               packet.m_cameraYaw, packet.m_cameraDistance, packet.m_effect);
    } else {
        gGameEngine->StoC_StartTeleportInbound(packet.m_playerId, packet.m_x, packet.m_y, packet.m_z,
                                               packet.m_cameraYaw, packet.m_cameraDistance, packet.m_effect);
    }
}
void Apply(const StartServerRespawnPacket& packet, int sender) {
    gGameEngine->CtoS_StartServerRespawnInbound(sender, packet.m_playerId, packet.m_location, packet.m_cameraYaw,
                                                packet.m_cameraDistance);
}
void Apply(const NRLoaderStatePacket& packet, int) {
    if (gGameEngine->IsServerOrSingle()) {
        gGameEngine->CtoS_HandleNRLoaderStateChangeInbound(packet.m_playerId, packet.m_state);
    } else {
        gGameEngine->StoC_HandleNRLoaderStateChangeInbound(packet.m_playerId, packet.m_state);
    }
}

void Apply(const FrustumUpdatePacket& packet, int sender) { GetReplicator().SetView(sender, packet.m_regionIds); }
void Apply(const AckEntityPacket& packet, int sender) { GetReplicator().EntitiesMade(sender, packet.m_entityIds); }
void Apply(const NackEntityPacket& packet, int sender) { GetReplicator().EntitiesRefused(sender, packet.m_entityIds); }

void Apply(const SpawnPlayerPacket& packet, int sender) {
    // If the player's object stands where the client asked, there is nothing to answer. If it was
    // moved, the client is told the actual place, so that both machines agree on where the player
    // starts.
    if (!packet.WasObjectMoved()) return;
    WarpEntityPacket warp;
    warp.m_place = packet.GetObjectCoords();
    GetConnections().SendToHost(&warp, sender);
}
void Apply(const ServerSpawnCompletePacket&, int) { gGameEngine->GetSession()->AnnouncePlayer(); }

// A level that the player can't have reached since the last report isn't believed, because the experience of those
// around him depends on it.
int GetCredibleLevel(const Player& copy, int reported) {
    constexpr int64_t kMostGained = 100;  // from one report to the next, where the record sets no limit
    const int64_t present = copy.GetCharLevel(), limit = copy.GetExperienceControl().GetMaxLevel();
    // With a limit in the record, any level from 1 up to it is believed, however big the jump.
    // With limit 0 and a present level of 40, 140 is believed and 141 leaves it at 40. The sum is
    // made in 64 bits, so that a very high level can't overflow.
    const int64_t highest = limit != 0 ? limit : present + kMostGained;
    return static_cast<int>(reported >= 1 && reported <= highest ? reported : present);
}

// What a player's own machine tells of him, as far as the server doesn't know better. A heartbeat that crossed a change
// of party names the old one, and would undo the change.
void Correct(PlayerNetHeartbeatInfo& player) {
    player.partyId = gGameEngine->GetPartyManager()->GetParty(player.playerId);
    // A player of whom there is no copy yet keeps the reported level, because there is nothing to
    // compare it with.
    if (const auto* copy = ObjectManager::GetObject<Player>(player.playerId))
        player.level = GetCredibleLevel(*copy, player.level);
}

// Each machine rolls for itself whether a cast costs less, but the server decides by its copy's mana what the guest's
// items cast.
void Apply(SinglePlayerHeartbeatPacket& packet, int) {
    PlayerNetHeartbeatInfo& player = packet.m_player;
    // Must come first: player refers into the packet, so the calls below get the party and level
    // as corrected here.
    Correct(player);
    Inbound().CtoS_SinglePlayerHeartbeat(player);
    gGameEngine->GetSession()->GetPositions().NoteReport(player.playerId, player.position);
    if (auto* copy = ObjectManager::GetObject<Player>(player.playerId)) copy->GetBio().SetCurrentMana(player.mana);
}
void Apply(SinglePlayerBasicInfoPacket& packet, int) {
    Correct(packet.m_player.heartbeat);
    // The new player's entry is built from the packet, so its heartbeat is corrected beforehand,
    // as with a regular one.
    Inbound().CtoS_AddNewPlayer(packet.m_player);
}
void Apply(AllPlayersHeartbeatPacket& packet, int) {
    Inbound().StoC_AllPlayersHeartbeat(packet.m_players);
    for (const PlayerNetHeartbeatInfo& player : packet.m_players) gGameEngine->GetSession()->TakeLevel(player);
}
void Apply(const FactionStandingsPacket& packet, int) {
    // A machine without a copy of the player has nothing to update and drops the standings.
    if (Player* copy = ObjectManager::GetObject<Player>(packet.m_playerId))
        copy->GetFactionPack().DeserializeFromString(packet.m_standings);
}
// The server knows for whom the killer fought. A client may lack the killer, or not know yet whom it follows.
void Apply(const CreatureDeathPacket& packet, int) {
    // Compares what this machine knows of the killer with what the server says. If pet 90 killed
    // for player 7 and this machine knows that 90 follows 7, the event names 90. If it lacks 90 or
    // sees nobody behind it, the event names 7 himself, so the kill still leads to the right
    // player.
    const bool isKnown = gGameEngine->GetFactionManager()->GetPlayerBehind(packet.m_killerId) == packet.m_playerId;
    EventManager::Send(GameEvent_CreatureDeath{.objectName = packet.m_record,
                                               .deadId = packet.m_deadId,
                                               .killerId = isKnown ? packet.m_killerId : packet.m_playerId,
                                               .group = packet.m_group});
}
void Apply(const TeamChargePacket& packet, int) { TeamBeamsOnClient::Show(packet); }
void Apply(const CharmPacket& packet, int) {
    if (auto* monster = ObjectManager::GetObject<Monster>(packet.m_monsterId))
        monster->TakeCharm(packet.m_charmMs, packet.m_formerLeaderId);
}
void Apply(const BrokenChainsPacket& packet, int) {
    if (auto* boss = ObjectManager::GetObject<TyphonChained>(packet.m_bossId)) boss->LoseChains();
}
void Apply(PostPetSpawnPacket& packet, int) { gGameEngine->GetSession()->TakePet(packet); }
void Apply(const WorldInitPacket& packet, int) { gGameEngine->GetSession()->TakeWorldState(packet); }
void Apply(const PlayerPositionUpdatePacket& packet, int) { gGameEngine->GetSession()->GetPositions().Take(packet); }
void Apply(const WarpEntityPacket& packet, int) { gGameEngine->GetSession()->WarpPlayer(packet.m_place); }
void Apply(const UpdatePositionPacket& packet, int) {
    if (packet.m_entityId == gGameEngine->GetPlayerId()) return;  // each machine is the authority on its own player
    auto* entity = ObjectManager::GetObject<Entity>(packet.m_entityId);
    // Characters are moved through their path position, without asking whether they are in the
    // world. Other entities are placed directly, and only while they are in the world.
    if (auto* character = DynamicCast<Character>(entity)) return character->SetPathPosition(packet.m_coords);
    if (!entity || !entity->IsInWorld()) return;
    entity->SetCoords(packet.m_coords);
    // An item has to be told separately that it has come to rest at the new place, because
    // SetCoords alone serves all kinds of entities.
    if (auto* drop = DynamicCast<Item>(entity)) drop->NoteLanding();
}

// A drop is created by the server alone, and replicated like any other entity. An item for a character is created by
// every machine, under the same id.
PacketRoute PrepareItem(NetPacket& packet) {
    auto& creation = static_cast<CreateItemPacket&>(packet);
    // The id is assigned before the packet is passed on. If the machines each chose one, the same
    // item would have different ids and later packets about it would miss.
    if (creation.m_item.itemId == 0) creation.m_item.itemId = ObjectManager::CreateObjectID();
    // The route depends on the contents, which a row can't express, so it is decided here. A drop
    // goes to the authority alone; a gift goes to everyone and is then narrowed by IsGiftFor.
    return creation.m_characterId == 0 ? PacketRoute::Authority : PacketRoute::Everyone;
}

// --- The table -------------------------------------------------------------------------------------------------------

template <class Packet>
PacketRule Rule(const char* name, PacketRoute route, decltype(PacketRule::fromClient) fromClient = nullptr,
                decltype(PacketRule::target) target = nullptr, decltype(PacketRule::prepare) prepare = nullptr) {
    // Type, factory and the cast in apply all come from the same template argument, which is what
    // makes the unchecked cast valid. The packet needs a default constructor, because GetTypeOf
    // and MakePacket both build an empty one. A null fromClient keeps clients from sending the
    // packet.
    return {.type = GetTypeOf<Packet>(),
            .name = name,
            .create = MakePacket<Packet>,
            .route = route,
            .fromClient = fromClient,
            .target = target,
            .apply = [](NetPacket& packet, int sender) { Apply(static_cast<Packet&>(packet), sender); },
            .prepare = prepare};
}

// A macro, because the class name is needed both as a template argument and as text. The remaining
// arguments are the route and then, as far as needed, sender check, target and prepare function.
#define PACKET(Class, ...) Rule<Class>(#Class, __VA_ARGS__)

}  // namespace

// With 999 items one more is allowed, with 1000 none. An id without a character, including 0 for a
// drop, sets no limit.
bool MayCarryMore(unsigned characterId) {
    constexpr size_t kMostCarried = 1000;
    const auto* character = ObjectManager::GetObject<Character>(characterId);
    return !character || character->GetInventory().GetInventoryItems().size() < kMostCarried;
}

bool MayMake(int host, float cost) {
    // The local host is let through before Take is called, so nothing is charged to it. For a
    // client at the full 500, 100 quest events at 5 each pass in the same instant and bring it to
    // 0; the next is refused until time has refilled the account.
    return host == GetConnections().GetLocalHostID() || gGameEngine->GetSession()->GetAllowance().Take(host, cost);
}

bool IsInReach(unsigned playerId, unsigned objectId) {
    const auto* entity = ObjectManager::GetObject<Entity>(objectId);
    // An object that this machine lacks counts as near, so true doesn't promise that it exists.
    // Callers still have to look it up and cope with not finding it.
    return !entity || SocialTargets::IsInReach(playerId, *entity);
}

void RegisterGamePackets() {
    using enum PacketRoute;
    // The trade packets inherit both ids from TradePacket, so one check and one target function
    // serve all of them. TradeAddItemPacket has a stricter check because it brings an item.
    constexpr auto ownTrade = Own<&TradePacket::m_senderId>;
    constexpr auto toTradePartner = ToPlayer<Id<&TradePacket::m_receiverId>>;
    // Chat and items are built outside the array, because Rule has no parameter for isFor, which
    // picks the receiving hosts one by one.
    PacketRule chat = PACKET(ChatPacket, Everyone, OwnOrNobody<&ChatPacket::m_speakerId>);
    chat.isFor = IsChatFor;
    PacketRule item = PACKET(CreateItemPacket, Authority, MayCreateItem, nullptr, PrepareItem);
    item.isFor = IsGiftFor;
    // A row without a sender check can be sent by the server alone, so leaving it out is a
    // decision and not a default to fill in later. Packets between players go through ToPlayer,
    // which turns a player who has left into 0. Quest orders use the plain Id, because their
    // target is a character that need not be a player.
    const PacketRule rules[] = {
        chat,

        // Coming into the world, and where everybody is
        PACKET(FrustumUpdatePacket, OtherSide, Anyone),
        PACKET(WorldInitPacket, Direct),
        PACKET(PlayerPositionUpdatePacket, OtherSide),
        PACKET(SpawnPlayerPacket, Direct, OwnSpawn),
        PACKET(ServerSpawnCompletePacket, Direct),
        PACKET(AckEntityPacket, OtherSide, Anyone),
        PACKET(NackEntityPacket, OtherSide, Anyone),
        PACKET(WarpEntityPacket, Direct),
        PACKET(StartTeleportPacket, OtherSide, Own<&StartTeleportPacket::m_playerId>),
        PACKET(NRLoaderStatePacket, OtherSide, Own<&NRLoaderStatePacket::m_playerId>),
        PACKET(StartServerRespawnPacket, OtherSide, Own<&StartServerRespawnPacket::m_playerId>),
        PACKET(UpdatePositionPacket, Others, Own<&UpdatePositionPacket::m_entityId>),

        // Players and parties
        PACKET(AllPlayersHeartbeatPacket, Everyone),
        PACKET(SinglePlayerHeartbeatPacket, Authority, OwnHeartbeat),
        PACKET(AllPlayersBasicInfoPacket, Everyone),
        PACKET(SinglePlayerBasicInfoPacket, Authority, OwnSummary),
        PACKET(PartyRequestResponsePacket, Controller, Own<&PartyRequestResponsePacket::m_senderId>,
               ToPlayer<Id<&PartyRequestResponsePacket::m_recipientId>>),
        PACKET(JoinPartyConfigCmdPacket, Everyone, MayChangeParty, nullptr, PrepareChangeOfParty),
        PACKET(InvitePartyConfigCmdPacket, Controller, MayInvite,
               ToPlayer<Id<&InvitePartyConfigCmdPacket::m_invitedId>>, PrepareInvitation),
        PACKET(InspectRequestPacket, Controller, Own<&InspectRequestPacket::m_requesterId>,
               ToPlayer<Id<&InspectRequestPacket::m_requestId>>),
        PACKET(InspectHelperPacket, Controller, OwnInspection, ToPlayer<GetInspector>),
        PACKET(GiveGoldPacket, Others, Own<&GiveGoldPacket::m_playerId>),

        // Trade and markets
        PACKET(TradeInitiatePacket, Controller, ownTrade, toTradePartner),
        PACKET(TradeCancelPacket, Controller, ownTrade, toTradePartner),
        PACKET(TradeSetGoldPacket, Controller, ownTrade, toTradePartner),
        PACKET(TradeAddItemPacket, Controller, MayOfferItem, toTradePartner),
        PACKET(TradeRemoveItemPacket, Controller, ownTrade, toTradePartner),
        PACKET(TradeFinalizePacket, Controller, ownTrade, toTradePartner),
        PACKET(MarketC2SUpdateRequestPacket, Authority, Anyone),
        PACKET(MarketC2SSellBackPacket, Authority, Own<&MarketOrderPacket::m_buyerId>),
        PACKET(MarketC2SPurchaseRequestPacket, Authority, Own<&MarketOrderPacket::m_buyerId>),
        PACKET(MarketS2CStatusUpdatePacket, Everyone),
        PACKET(MarketS2CPurchaseDeniedPacket, Everyone),
        PACKET(MarketS2CPurchaseConfirmationPacket, Everyone),
        PACKET(MarketS2CUpdatePacket, Everyone),

        // Rewards and notices
        PACKET(QuestMessagePacket, Controller, Own<&QuestMessagePacket::m_senderId>,
               ToPlayer<Id<&QuestMessagePacket::m_receiverId>>),
        PACKET(RemoteMessagePacket, Controller, Anyone, ToPlayer<Id<&RemoteMessagePacket::m_receiverId>>),
        PACKET(RemoteWMessagePacket, Controller, Anyone, ToPlayer<Id<&RemoteWMessagePacket::m_receiverId>>),
        PACKET(ExperienceNotificationPacket, Direct),
        PACKET(GameWonPacket, Everyone),
        PACKET(GameBalanceUpdatePacket, Everyone),
        PACKET(DifficultyRampUpdatePacket, Everyone),
        PACKET(BonusToClientPacket, Everyone),
        PACKET(BonusToServerPacket, Authority, Own<&BonusToServerPacket::m_activePlayerId>),
        PACKET(FactionToClientPacket, Direct),
        PACKET(FactionStandingsPacket, Others, Own<&FactionStandingsPacket::m_playerId>),
        PACKET(CreatureDeathPacket, OtherSide),
        PACKET(TeamChargePacket, Direct),

        // World objects
        item,
        PACKET(CreateEntityPacket, Authority),
        PACKET(CreateItemTeleportPacket, Everyone, OwnPlace),
        PACKET(DestroyItemTeleportPacket, Everyone, OwnObject<&LostPlacePacket::m_objectId>),
        PACKET(CreateGravestonePacket, Everyone, OwnPlace),
        PACKET(DestroyGravestonePacket, Everyone, OwnObject<&LostPlacePacket::m_objectId>),

        // Talking to NPCs, shrines and containers
        PACKET(EngageNpcRequestPacket, Authority, Own<&EngagementPacket::m_playerId>),
        PACKET(EngageNpcResponsePacket, Direct),
        PACKET(DisengageNpcPacket, Authority, Own<&EngagementPacket::m_playerId>),
        PACKET(EngageShrineRequestPacket, Authority, Own<&EngagementPacket::m_playerId>),
        PACKET(EngageShrineResponsePacket, Direct),
        PACKET(DisengageShrinePacket, Authority, Own<&EngagementPacket::m_playerId>),
        PACKET(CleanseShrinePacket, Authority, Own<&EngagementPacket::m_playerId>),
        PACKET(StartShrineProxyPacket, Authority, Own<&EngagementPacket::m_playerId>),
        PACKET(ShrineRewardPacket, Direct),
        PACKET(EngageContainerRequestPacket, Authority, Own<&EngagementPacket::m_playerId>),
        PACKET(EngageContainerResponsePacket, Direct),
        PACKET(DisengageContainerPacket, Authority, Own<&EngagementPacket::m_playerId>),

        // Quests
        PACKET(QuestCommandDeclareTokensPacket, Everyone, MayDeclareTokens),
        PACKET(QuestCommandMovePacket, Controller, MayOrder<&QuestCommandMovePacket::m_characterId>,
               Id<&QuestCommandMovePacket::m_characterId>),
        PACKET(QuestCommandWalkPacket, Controller, MayOrder<&QuestCommandWalkPacket::m_characterId>,
               Id<&QuestCommandWalkPacket::m_characterId>),
        PACKET(QuestCommandPlayAnimationPacket, Controller, MayOrder<&QuestCommandPlayAnimationPacket::m_characterId>,
               Id<&QuestCommandPlayAnimationPacket::m_characterId>),
        PACKET(QuestCommandUseSkillPacket, Controller, MayOrder<&RemoteSkillPacket::m_characterId>,
               Id<&RemoteSkillPacket::m_characterId>),
        PACKET(ChatCommandUseSkillPacket, Controller, MayOrder<&RemoteSkillPacket::m_characterId>,
               Id<&RemoteSkillPacket::m_characterId>),
        PACKET(QuestCommandLockDoorPacket, Everyone, Anyone),
        PACKET(QuestCommandOpenDoorPacket, Everyone, Anyone),
        PACKET(QuestCommandOpenDynGridEntrancePacket, Authority, Anyone),
        PACKET(QuestCommandEnableMonsterSkillsPacket, Authority,
               MayOrder<&QuestCommandEnableMonsterSkillsPacket::m_monsterId>),
        PACKET(QuestCommandCompleteQuestTaskPacket, Others, Anyone),
        PACKET(QuestCommandGiveTokenPacket, Everyone, MayGiveToken),
        PACKET(QuestCommandRemoveTokenPacket, Everyone, Own<&QuestTokenPacket::m_playerId>),
        PACKET(QuestCommandEventPacket, OtherSide, MaySetOff),
        PACKET(QuestCommandGlobalEventPacket, OtherSide, MaySetOff),
        PACKET(QuestCommandDestroyDestructiblePacket, Everyone, Anyone),
        // Never sent: every machine does these by itself
        PACKET(QuestCommandBeginQuestTaskPacket, Direct),
        PACKET(QuestCommandCompleteQuestPacket, Direct),
        PACKET(QuestCommandUiNotifyPacket, Direct),
        PACKET(QuestCommandTakeItemPacket, Direct),

        // Pets
        PACKET(UnJoinLeaderPacket, Authority, OwnPet<&UnJoinLeaderPacket::m_petId>),
        PACKET(MonsterUseControllerPacket, Authority, OwnPet<&MonsterUseControllerPacket::m_monsterId>),
        PACKET(PostPetSpawnPacket, Direct),
        PACKET(CharmPacket, Direct),
        PACKET(BrokenChainsPacket, Direct),
        PACKET(SetPetBonusPacket, Everyone, MayAddPetBonus),
        PACKET(RemovePetBonusPacket, Everyone, Own<&PetBonusPacket::m_ownerId>),
    };
    // The type is taken from each packet class, so the order of the rows above serves the reader
    // and the groups have no meaning in the code.
    RegisterPackets(rules);
    // Action and command packets have registrations of their own, which are called here so that
    // the caller needs just this one function.
    RegisterActionPackets();
    RegisterCommandPackets();
}

}  // namespace GAME
