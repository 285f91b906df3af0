#include "game/network/PacketTable.h"

#include <functional>

#include "engine/core/Numbers.h"
#include "engine/network/EnginePackets.h"
#include "engine/network/EntityReplicator.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/monsters/Monster.h"
#include "game/network/GameSession.h"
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

namespace GAME {
namespace {

GameEngineNetworkInterface& Inbound() { return *gGameEngine->GetInboundNetworkInterface(); }
EntityReplicator& GetReplicator() { return GetConnections().GetReplicator(); }

// --- Who may say so --------------------------------------------------------------------------------------------------

bool OwnHeartbeat(const NetPacket& packet, int host) {
    return IsPlayerOf(static_cast<const SinglePlayerHeartbeatPacket&>(packet).m_player.playerId, host);
}

bool OwnSummary(const NetPacket& packet, int host) {
    return IsPlayerOf(static_cast<const SinglePlayerBasicInfoPacket&>(packet).m_player.heartbeat.playerId, host);
}

// Whose player this is, the server learns by it.
bool OwnSpawn(const NetPacket& packet, int host) {
    const unsigned id = static_cast<const SpawnPlayerPacket&>(packet).m_player.GetId();
    return GetHostOfObject(id) == host && (GetPlayerOf(host) == 0 || GetPlayerOf(host) == id);
}

unsigned GetInspector(const NetPacket& packet) {
    return static_cast<const InspectHelperPacket&>(packet).GetRequesterId();
}

bool OwnInspection(const NetPacket& packet, int host) {
    const unsigned inspectedId = static_cast<const InspectHelperPacket&>(packet).GetPlayerId();
    return inspectedId == 0 || IsPlayerOf(inspectedId, host);
}

template <auto member>
bool OwnPet(const NetPacket& packet, int host) {
    const auto* pet = ObjectManager::GetObject<Character>(Id<member>(packet));
    return pet && IsPlayerOf(pet->GetLeader(), host);
}

template <auto member>
bool OwnObject(const NetPacket& packet, int host) {  // made by the client
    return GetHostOfObject(Id<member>(packet)) == host;
}

template <auto member>
bool OwnOrNobody(const NetPacket& packet, int host) {
    return Id<member>(packet) == 0 || Own<member>(packet, host);
}

// Players join and leave for themselves, leaders decide about their party, and whoever is alone may become a leader.
bool MayChangeParty(const NetPacket& packet, int host) {
    const auto& change = static_cast<const JoinPartyConfigCmdPacket&>(packet);
    const unsigned self = GetPlayerOf(host);
    const int party = gGameEngine->GetPartyManager()->GetParty(change.m_playerId);
    return self != 0 && (change.m_playerId == self || party == static_cast<int>(self) ||
                         (party == 0 && change.m_party == static_cast<int>(change.m_playerId)));
}

bool MayInvite(const NetPacket& packet, int host) {
    const int party = static_cast<const InvitePartyConfigCmdPacket&>(packet).m_party;
    const unsigned self = GetPlayerOf(host);
    return self != 0 && (party == static_cast<int>(self) || party == gGameEngine->GetPartyManager()->GetParty(self));
}

// --- What they do ----------------------------------------------------------------------------------------------------

// Most call their operation of the network interface.
template <class Packet>
requires(!std::is_null_pointer_v<decltype(Packet::kOperation)>) void Apply(Packet& packet, int) {
    std::apply([](auto&... arguments) { std::invoke(Packet::kOperation, Inbound(), arguments...); },
               packet.Arguments());
}

void Apply(const NetPacket&, int) {}  // those that the engine looks into, and those that only tell

void Apply(const CreateItemPacket& packet, int) {
    Inbound().CreateItem(packet.m_characterId, packet.m_coords, packet.m_item, nullptr);
}
void Apply(const CreateItemTeleportPacket& packet, int) {
    Inbound().CreateFixedItemTeleport(packet.m_coords, packet.m_ownerId, packet.m_objectId, packet.m_sectorTag, 0);
}
void Apply(const BonusToClientPacket& packet, int) {
    Inbound().HandleBonusToClient(packet.m_bonus, packet.m_bonus.recipientId);
}
void Apply(const ExperienceNotificationPacket& packet, int) {
    Inbound().HandleExperienceNotification(gGameEngine->GetPlayerId(), packet.m_notificationType, packet.m_experience);
}
void Apply(const ChatPacket& packet, int) {
    Inbound().HandleChatMessage(packet.m_first, packet.m_second, packet.m_chatType, packet.m_recipients, packet.m_value,
                                ObjectManager::GetObject<Entity>(packet.m_speakerId));
}

void Apply(const PartyRequestResponsePacket& packet, int) {
    gGameEngine->RegisterPartyRequestResponse(packet.m_senderId, packet.m_accepted);
}
void Apply(const InspectRequestPacket& packet, int) { gGameEngine->HandleInspectRequest(packet.m_requesterId); }
void Apply(const InspectHelperPacket& packet, int) { gGameEngine->HandleInboundInspectHelper(packet); }

void Apply(const StartTeleportPacket& packet, int sender) {
    const int x = ToInt(packet.m_x), y = ToInt(packet.m_y), z = ToInt(packet.m_z);
    if (gGameEngine->IsServerOrSingle()) {
        gGameEngine->CtoS_StartTeleportInbound(sender, packet.m_playerId, x, y, z, packet.m_cameraYaw,
                                               packet.m_cameraDistance, packet.m_effect);
    } else {
        gGameEngine->StoC_StartTeleportInbound(packet.m_playerId, x, y, z, packet.m_cameraYaw, packet.m_cameraDistance,
                                               packet.m_effect);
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

void Apply(const WorldInitPacket& packet, int) { gGameEngine->GetSession()->TakeWorldState(packet); }
void Apply(const PlayerPositionUpdatePacket& packet, int) { gGameEngine->GetSession()->TakePositions(packet); }
void Apply(const WarpEntityPacket& packet, int) { gGameEngine->GetSession()->WarpPlayer(packet.m_place); }
void Apply(const UpdatePositionPacket& packet, int) {  // everybody knows best where the own player is
    auto* character = ObjectManager::GetObject<Character>(packet.m_entityId);
    if (character && packet.m_entityId != gGameEngine->GetPlayerId()) character->SetPathPosition(packet.m_coords);
}

// A drop is the server's alone: its item is shown to the clients like everything else there. What a character gets,
// every machine makes for itself, so it must have its id before.
PacketRoute PrepareItem(NetPacket& packet) {
    auto& creation = static_cast<CreateItemPacket&>(packet);
    if (creation.m_characterId == 0) return PacketRoute::Authority;
    if (creation.m_item.itemId == 0) creation.m_item.itemId = ObjectManager::CreateObjectID();
    return PacketRoute::Everyone;
}

// --- The table -------------------------------------------------------------------------------------------------------

template <class Packet>
PacketRule Rule(const char* name, PacketRoute route, decltype(PacketRule::fromClient) fromClient = nullptr,
                decltype(PacketRule::target) target = nullptr, decltype(PacketRule::prepare) prepare = nullptr) {
    return {.type = GetTypeOf<Packet>(),
            .name = name,
            .create = MakePacket<Packet>,
            .route = route,
            .fromClient = fromClient,
            .target = target,
            .apply = [](NetPacket& packet, int sender) { Apply(static_cast<Packet&>(packet), sender); },
            .prepare = prepare};
}

#define PACKET(Class, ...) Rule<Class>(#Class, __VA_ARGS__)

}  // namespace

void RegisterGamePackets() {
    using enum PacketRoute;
    const PacketRule rules[] = {
        PACKET(ChatPacket, Everyone, OwnOrNobody<&ChatPacket::m_speakerId>),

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
               Id<&PartyRequestResponsePacket::m_recipientId>),
        PACKET(JoinPartyConfigCmdPacket, Everyone, MayChangeParty),
        PACKET(InvitePartyConfigCmdPacket, Controller, MayInvite, Id<&InvitePartyConfigCmdPacket::m_invitedId>),
        PACKET(InspectRequestPacket, Controller, Own<&InspectRequestPacket::m_requesterId>,
               Id<&InspectRequestPacket::m_requestId>),
        PACKET(InspectHelperPacket, Controller, OwnInspection, GetInspector),
        PACKET(GiveGoldPacket, Everyone, Own<&GiveGoldPacket::m_playerId>),

        // Trade and markets
        PACKET(TradeInitiatePacket, Controller, Own<&TradePacket::m_senderId>, Id<&TradePacket::m_receiverId>),
        PACKET(TradeCancelPacket, Controller, Own<&TradePacket::m_senderId>, Id<&TradePacket::m_receiverId>),
        PACKET(TradeSetGoldPacket, Controller, Own<&TradePacket::m_senderId>, Id<&TradePacket::m_receiverId>),
        PACKET(TradeAddItemPacket, Controller, Own<&TradePacket::m_senderId>, Id<&TradePacket::m_receiverId>),
        PACKET(TradeRemoveItemPacket, Controller, Own<&TradePacket::m_senderId>, Id<&TradePacket::m_receiverId>),
        PACKET(TradeFinalizePacket, Controller, Own<&TradePacket::m_senderId>, Id<&TradePacket::m_receiverId>),
        PACKET(MarketC2SUpdateRequestPacket, Authority, Anyone),
        PACKET(MarketC2SSellBackPacket, Authority, Own<&MarketOrderPacket::m_buyerId>),
        PACKET(MarketC2SPurchaseRequestPacket, Authority, Own<&MarketOrderPacket::m_buyerId>),
        PACKET(MarketS2CStatusUpdatePacket, Everyone),
        PACKET(MarketS2CPurchaseDeniedPacket, Everyone),
        PACKET(MarketS2CPurchaseConfirmationPacket, Everyone),
        PACKET(MarketS2CUpdatePacket, Everyone),

        // Rewards and notices
        PACKET(QuestMessagePacket, Controller, Own<&QuestMessagePacket::m_senderId>,
               Id<&QuestMessagePacket::m_receiverId>),
        PACKET(RemoteMessagePacket, Controller, Anyone, Id<&RemoteMessagePacket::m_receiverId>),
        PACKET(RemoteWMessagePacket, Controller, Anyone, Id<&RemoteWMessagePacket::m_receiverId>),
        PACKET(ExperienceNotificationPacket, Direct),
        PACKET(GameWonPacket, Everyone),
        PACKET(GameBalanceUpdatePacket, Everyone),
        PACKET(DifficultyRampUpdatePacket, Everyone),
        PACKET(BonusToClientPacket, Everyone),
        PACKET(BonusToServerPacket, Authority, Own<&BonusToServerPacket::m_activePlayerId>),
        PACKET(FactionToClientPacket, Direct),

        // Things in the world
        PACKET(CreateItemPacket, Authority, OwnOrNobody<&CreateItemPacket::m_characterId>, nullptr, PrepareItem),
        PACKET(CreateEntityPacket, Authority),
        PACKET(CreateItemTeleportPacket, Everyone, Own<&PlayerPlacePacket::m_ownerId>),
        PACKET(DestroyItemTeleportPacket, Everyone, OwnObject<&LostPlacePacket::m_objectId>),
        PACKET(CreateGravestonePacket, Everyone, Own<&PlayerPlacePacket::m_ownerId>),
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
        PACKET(QuestCommandDeclareTokensPacket, Everyone, Own<&QuestCommandDeclareTokensPacket::m_playerId>),
        PACKET(QuestCommandMovePacket, Controller, Anyone, Id<&QuestCommandMovePacket::m_characterId>),
        PACKET(QuestCommandWalkPacket, Controller, Anyone, Id<&QuestCommandWalkPacket::m_characterId>),
        PACKET(QuestCommandPlayAnimationPacket, Controller, Anyone,
               Id<&QuestCommandPlayAnimationPacket::m_characterId>),
        PACKET(QuestCommandUseSkillPacket, Controller, Anyone, Id<&RemoteSkillPacket::m_characterId>),
        PACKET(ChatCommandUseSkillPacket, Controller, Anyone, Id<&RemoteSkillPacket::m_characterId>),
        PACKET(QuestCommandLockDoorPacket, Everyone, Anyone),
        PACKET(QuestCommandOpenDoorPacket, Everyone, Anyone),
        PACKET(QuestCommandOpenDynGridEntrancePacket, Authority, Anyone),
        PACKET(QuestCommandEnableMonsterSkillsPacket, Authority, Anyone),
        PACKET(QuestCommandCompleteQuestTaskPacket, OtherSide, Anyone),
        PACKET(QuestCommandGiveTokenPacket, Everyone, Own<&QuestTokenPacket::m_playerId>),
        PACKET(QuestCommandRemoveTokenPacket, Everyone, Own<&QuestTokenPacket::m_playerId>),
        PACKET(QuestCommandEventPacket, OtherSide, Anyone),
        PACKET(QuestCommandGlobalEventPacket, OtherSide, Anyone),
        PACKET(QuestCommandDestroyDestructiblePacket, Everyone),
        // Never sent: every machine does these by itself
        PACKET(QuestCommandBeginQuestTaskPacket, Direct),
        PACKET(QuestCommandCompleteQuestPacket, Direct),
        PACKET(QuestCommandUiNotifyPacket, Direct),
        PACKET(QuestCommandTakeItemPacket, Direct),

        // Pets
        PACKET(UnJoinLeaderPacket, Authority, OwnPet<&UnJoinLeaderPacket::m_petId>),
        PACKET(MonsterUseControllerPacket, Authority, OwnPet<&MonsterUseControllerPacket::m_monsterId>),
        PACKET(PostPetSpawnPacket, Direct),
        PACKET(SetPetBonusPacket, Everyone, Own<&PetBonusPacket::m_ownerId>),
        PACKET(RemovePetBonusPacket, Everyone, Own<&PetBonusPacket::m_ownerId>),
    };
    RegisterPackets(rules);
    RegisterActionPackets();
    RegisterCommandPackets();
}

}  // namespace GAME
