/*
 * Encodes the game's packets, decodes them again and checks that they come back the same, that
 * damaged ones are refused and that the bytes keep their order. FieldFiller visits a packet's
 * fields and fills them, CheckPacket sends the result through the round trip, and GetPackets lists
 * the packets to which this is applied. The same list is held against the packet table, so the two
 * can't drift apart. The remaining tests set fields by hand where a limit, a short form or the
 * wording of a description matters.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <set>

#include "engine/core/Engine.h"
#include "engine/network/ConnectionManager.h"
#include "engine/network/EnginePackets.h"
#include "game/network/PacketTable.h"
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
#include "tests/TestWorld.h"
#include "tests/network/CommandScene.h"
#include "tests/network/PacketBytes.h"

namespace GAME {
namespace {

using testing::HasSubstr;

// A failed decoding is reported without ending the test, so the caller may get a packet that is
// only partly filled.
template <class Packet>
Packet SendAndReceive(Packet sent) {
    Packet received;
    EXPECT_TRUE(Decode(received, Encode(sent)));
    return received;
}

// Gives each field of a packet a value of its own, and each list two items.
class FieldFiller : public FieldVisitor {
public:
    explicit FieldFiller(const TestWorld& world) : m_world(world) {}

    // Lists whose length is visited on its own get two items like the vectors below, enough to
    // show whether the second starts where the first ends.
    void Count(size_t& count, unsigned) { count = 2; }
    // Bytes and flags get fixed values and don't advance m_next; both differ from zero, so a field
    // that was lost on the way shows.
    void operator()(const char*, unsigned char& value) { value = 2; }
    void operator()(const char*, bool& value) { value = true; }
    void operator()(const char*, std::string& value) { value = "text " + std::to_string(++m_next); }
    void operator()(const char*, std::wstring& value) { value = L"text " + std::to_wstring(++m_next); }
    void operator()(const char*, Vec2& value) { value = {Next(), Next()}; }
    void operator()(const char*, Vec3& value) { value = {Next(), Next(), Next()}; }
    // A place needs a region to belong to, which is why the filler holds on to the world.
    void operator()(const char*, WorldVec3& value) { value = m_world.At(Next(), Next()); }
    void operator()(const char*, WorldCoords& value) { value = WorldCoords(m_world.At(Next(), Next())); }
    void operator()(const char*, SmartObjectId& value) { value = ++m_next; }
    template <class T>
    void operator()(const char* label, std::vector<T>& value) {
        // The items go back through the overloads of this class, so a list of strings or places is
        // filled as single fields are.
        value.resize(2);
        for (T& item : value) (*this)(label, item);
    }
    template <class T>
    void operator()(const char*, T& value) {
        // Numbers, ids and enumerations without an overload of their own end up here. The cast
        // lets an enumeration take a number that it may not name.
        value = static_cast<T>(++m_next);
    }
    void Replica(ItemReplicaInfo& item, bool isWhole) {
        // The old name is read before the item is overwritten, so it survives when the item isn't
        // whole. Members that aren't listed here fall back to their defaults.
        item = {.itemId = ++m_next, .baseName = item.baseName, .seed = ++m_next, .motion = {Next(), 0, 0}};
        if (isWhole) (*this)(nullptr, item.baseName);
    }

private:
    float Next() { return static_cast<float>(++m_next); }

    const TestWorld& m_world;
    // Counts on through the whole packet, so two numbers or texts that changed places would give
    // different bytes or a different description.
    unsigned m_next = 0;
};

// Comparing the bytes of both packets covers the fields that travel without naming them here. The
// descriptions are compared as well, since they are built from the packet's members rather than
// its bytes.
template <class Packet>
void CheckPacket(const TestWorld& world) {
    Packet sent;
    FieldFiller filler(world);
    sent.Fields(filler);
    const Bytes whole = Encode(sent);

    Packet received;
    ASSERT_TRUE(Decode(received, whole));
    EXPECT_EQ(Encode(received), whole);
    EXPECT_EQ(received.GetPacketDescription(true), sent.GetPacketDescription(true));
    // Cuts the packet off at each possible point. One of 3 bytes is tried with 0, 1 and 2, and
    // none of these may be accepted; a packet without any bytes has nothing to cut.
    for (size_t length = 0; length < whole.size(); ++length) {
        Packet damaged;
        ASSERT_FALSE(Decode(damaged, Bytes(whole.begin(), whole.begin() + static_cast<long>(length)))) << length;
    }
}

struct PacketCase {
    const char* name;
    PACKET_TYPE type;
    // A plain function pointer lets packets of different types stand in one list, each with its
    // own instance of CheckPacket.
    void (*check)(const TestWorld&);
};

// The number is read from the header of a packet made for the purpose. The class name becomes
// text, which must match the name that the log gives when the packet is dropped.
#define CASE(Class) \
    PacketCase { #Class, Class().GetHeader()->type, CheckPacket < Class> }

// Both tests below go by this list. A packet that the table knows but that is missing here makes
// the second one fail.
std::vector<PacketCase> GetPackets() {
    return {
        CASE(ChatPacket),
        CASE(QuestMessagePacket),
        CASE(FrustumUpdatePacket),
        CASE(AllPlayersHeartbeatPacket),
        CASE(SinglePlayerHeartbeatPacket),
        CASE(AllPlayersBasicInfoPacket),
        CASE(SinglePlayerBasicInfoPacket),
        CASE(WorldInitPacket),
        CASE(RemoteMessagePacket),
        CASE(RemoteWMessagePacket),
        CASE(PlayerPositionUpdatePacket),
        CASE(PartyRequestResponsePacket),
        CASE(SpawnPlayerPacket),
        CASE(CreateItemPacket),
        CASE(CreateEntityPacket),
        CASE(ServerSpawnCompletePacket),
        CASE(AckEntityPacket),
        CASE(NackEntityPacket),
        CASE(WarpEntityPacket),
        CASE(ExperienceNotificationPacket),
        CASE(InspectHelperPacket),
        CASE(InspectRequestPacket),
        CASE(TradeInitiatePacket),
        CASE(TradeCancelPacket),
        CASE(TradeSetGoldPacket),
        CASE(TradeAddItemPacket),
        CASE(TradeRemoveItemPacket),
        CASE(TradeFinalizePacket),
        CASE(CreateItemTeleportPacket),
        CASE(DestroyItemTeleportPacket),
        CASE(CreateGravestonePacket),
        CASE(DestroyGravestonePacket),
        CASE(StartTeleportPacket),
        CASE(NRLoaderStatePacket),
        CASE(StartServerRespawnPacket),
        CASE(MarketC2SUpdateRequestPacket),
        CASE(MarketC2SSellBackPacket),
        CASE(MarketC2SPurchaseRequestPacket),
        CASE(MarketS2CStatusUpdatePacket),
        CASE(MarketS2CPurchaseDeniedPacket),
        CASE(MarketS2CPurchaseConfirmationPacket),
        CASE(MarketS2CUpdatePacket),
        CASE(GameWonPacket),
        CASE(UnJoinLeaderPacket),
        CASE(EngageNpcRequestPacket),
        CASE(EngageNpcResponsePacket),
        CASE(DisengageNpcPacket),
        CASE(EngageShrineRequestPacket),
        CASE(EngageShrineResponsePacket),
        CASE(DisengageShrinePacket),
        CASE(CleanseShrinePacket),
        CASE(StartShrineProxyPacket),
        CASE(ShrineRewardPacket),
        CASE(EngageContainerRequestPacket),
        CASE(EngageContainerResponsePacket),
        CASE(DisengageContainerPacket),
        CASE(QuestCommandDeclareTokensPacket),
        CASE(QuestCommandMovePacket),
        CASE(QuestCommandWalkPacket),
        CASE(QuestCommandPlayAnimationPacket),
        CASE(QuestCommandUseSkillPacket),
        CASE(QuestCommandLockDoorPacket),
        CASE(QuestCommandOpenDoorPacket),
        CASE(QuestCommandOpenDynGridEntrancePacket),
        CASE(QuestCommandEnableMonsterSkillsPacket),
        CASE(QuestCommandBeginQuestTaskPacket),
        CASE(QuestCommandCompleteQuestTaskPacket),
        CASE(QuestCommandCompleteQuestPacket),
        CASE(QuestCommandGiveTokenPacket),
        CASE(QuestCommandRemoveTokenPacket),
        CASE(QuestCommandEventPacket),
        CASE(QuestCommandGlobalEventPacket),
        CASE(QuestCommandUiNotifyPacket),
        CASE(QuestCommandDestroyDestructiblePacket),
        CASE(QuestCommandTakeItemPacket),
        CASE(MonsterUseControllerPacket),
        CASE(PostPetSpawnPacket),
        CASE(GameBalanceUpdatePacket),
        CASE(DifficultyRampUpdatePacket),
        CASE(SetPetBonusPacket),
        CASE(RemovePetBonusPacket),
        CASE(ChatCommandUseSkillPacket),
        CASE(FactionStandingsPacket),
        CASE(CreatureDeathPacket),
        CASE(TeamChargePacket),
        CASE(CharmPacket),
        CASE(BrokenChainsPacket),
        CASE(UpdatePositionPacket),
        CASE(JoinPartyConfigCmdPacket),
        CASE(InvitePartyConfigCmdPacket),
        CASE(GiveGoldPacket),
        CASE(BonusToClientPacket),
        CASE(BonusToServerPacket),
        CASE(FactionToClientPacket),
    };
}

TEST(GamePackets, ArriveWholeOrNotAtAll) {
    TestWorld world;
    for (const PacketCase& packet : GetPackets()) {
        // The checks sit in a shared template, so a failure there wouldn't tell the packet without
        // this name. An assertion leaves only that check, and the loop goes on with the next
        // packet.
        SCOPED_TRACE(packet.name);
        packet.check(world);
    }
}

// Each message has a number of its own, by which the table knows it; nothing stands there that the test above forgets.
TEST(GamePackets, StandInTheTableUnderTheirNumbers) {
    TestWorld world;
    // Starts with the numbers that are covered elsewhere, given as ranges with both ends included:
    // {0, 4} stands for five numbers, {70, 70} for one. The packets of the list are then added to
    // them.
    std::set<unsigned> types;
    // The engine's own, actions and commands have tests of their own.
    for (const auto& [first, last] :
         {std::pair{0u, 4u}, {6, 7}, {70, 70}, {102, 121}, {123, 158}, {166, 176}, {178, 179}, {185, 185}}) {
        for (unsigned type = first; type <= last; ++type) types.insert(type);
    }
    for (const PacketCase& packet : GetPackets()) {
        // Insertion fails if the number was used by an earlier packet of the list or lies in one
        // of the ranges.
        EXPECT_TRUE(types.insert(packet.type).second) << packet.name << " has the number of another packet";
        EXPECT_LT(packet.type, kFirstFreePacketNumber) << packet.name << " takes this number, which goes up by one";
        world.ClearLogs();
        // Two zero bytes aren't a whole packet for any entry of the list, so the table has to drop
        // them and log the packet's name. The log is cleared before, or an earlier packet's line
        // could answer for this one.
        unsigned char damaged[2] = {};
        gEngine->GetNetworkConnectionManager()->HandleMessage(2, packet.type, damaged, 2);
        EXPECT_TRUE(world.HasLogged(std::string("Dropped ") + packet.name + " ")) << packet.name;
    }
    // Now from the other side: whatever number isn't logged as unknown has an entry in the table,
    // and must have been collected above.
    for (unsigned type = 0; type < 199; ++type) {
        world.ClearLogs();
        gEngine->GetNetworkConnectionManager()->HandleMessage(2, PACKET_TYPE{type}, nullptr, 0);
        if (!world.HasLogged("Dropped an unknown packet")) {
            EXPECT_TRUE(types.contains(type)) << "Packet " << type << " is missing in GetPackets, the list above";
        }
    }
    // The last round leaves its messages about dropped packets behind.
    world.ClearLogs();
}

// Peers count on it: where these fields travel in another order than the game names them.
TEST(GamePackets, KeepTheirOrderOnTheWire) {
    TestWorld world;
    SetPetBonusPacket bonus;
    bonus.m_ownerId = 1;
    bonus.m_bonus = "b";
    bonus.m_level = 2;
    bonus.m_seed = 3;
    bonus.m_jitter = 1;
    // Whole numbers take four bytes with the lowest first, and a text has its length in front: 1,
    // 'b'. The last four bytes are 0x3F800000, the jitter of 1 as a float.
    EXPECT_EQ(Encode(bonus), (Bytes{1, 0, 0, 0, 1, 'b', 2, 0, 0, 0, 3, 0, 0, 0, 0, 0, 0x80, 0x3F}));

    QuestCommandUseSkillPacket skill;
    skill.m_characterId = 1;
    skill.m_targetId = 2;
    skill.m_locationId = 3;
    skill.m_skill = "s";
    skill.m_allowInterruptions = true;
    // The three ids come before the skill's name, and the flag closes the packet in a single byte.
    EXPECT_EQ(Encode(skill), (Bytes{1, 0, 0, 0, 2, 0, 0, 0, 3, 0, 0, 0, 1, 's', 1}));

    CreateItemPacket item;
    item.m_item.visiblePlayerId = 5;
    item.m_item.stackSize = 6;
    const Bytes bytes = Encode(item);
    // Only the end is compared: the visible player's id comes before the stack size, each in four
    // bytes.
    EXPECT_EQ(Bytes(bytes.end() - 8, bytes.end()), (Bytes{5, 0, 0, 0, 6, 0, 0, 0}));

    // Without players nothing but their number travels, a single zero byte.
    EXPECT_EQ(Encode(*std::make_unique<AllPlayersHeartbeatPacket>()), Bytes{0});
}

TEST(GamePackets, DescribeThemselves) {
    TestWorld world;
    MarketS2CUpdatePacket market;
    market.m_name = "smith";
    market.m_soldItems = {3, 5};
    // With false the description runs over several lines, with true, as for the positions below,
    // its parts stand in one line.
    EXPECT_EQ(market.GetPacketDescription(false),
              "Market Id: 0\nMarket Name: smith\nLevel: 0\nSeed: 0\nSold Item Index Size2\n  Item Index: 3\n"
              "  Item Index: 5");
    QuestMessagePacket quest;
    quest.m_data = {7};
    EXPECT_EQ(quest.GetPacketDescription(false),
              "  QuestMessage Data\n    Sender:   0\n    Receiver: 0\n    Data: 7\n    Is Condition Set:false");
    PlayerPositionUpdatePacket positions;
    positions.m_playerIds = {1, 2};
    // There are two ids but one position, so only the first player is described. A default
    // position has no region and reads as "no place".
    positions.m_positions = {WorldVec3()};
    EXPECT_EQ(positions.GetPacketDescription(true), "Player Positions: ; Player ID: 1; Player Position: no place");
    SinglePlayerBasicInfoPacket player;
    player.m_player.name = L"Ada";
    EXPECT_THAT(player.GetPacketDescription(false), testing::StartsWith("    Player: Ada\n    Item Level: 0\n"));
}

// Short forms are for what players mostly are; whatever else they are arrives as well.
TEST(GamePackets, PlayersKeepTheirLevelAndClass) {
    // Levels are tried on both sides of 255, the most that a byte holds, and below zero. A class
    // number of one digit arrives with two, so 7 becomes 07, but 0 stays 0. Tags with three
    // digits, without a number or with another beginning arrive unchanged.
    const struct {
        int level;
        const char* classTag;
        const char* received;
    } kCases[] = {
        {255, "tagCClass7", "tagCClass07"},   {256, "tagCClass12", "tagCClass12"},
        {-1, "tagCClass100", "tagCClass100"}, {0, "tagCClass0", "tagCClass0"},
        {85, "tagCClass", "tagCClass"},       {1, "tagSkillClassName07", "tagSkillClassName07"},
    };
    for (const auto& [level, classTag, expected] : kCases) {
        for (const bool isMale : {false, true}) {
            AllPlayersBasicInfoPacket packet;
            packet.m_players.resize(2);
            packet.m_players[0].heartbeat.level = level;
            packet.m_players[0].heartbeat.classTag = classTag;
            packet.m_players[0].isMale = isMale;
            // The second player follows directly on the first. If the first were read with one
            // byte too many or too few, this name would come out wrong.
            packet.m_players[1].name = L"Next";
            const auto received = SendAndReceive(packet).m_players;
            ASSERT_EQ(received.size(), 2u);
            EXPECT_EQ(received[0].heartbeat.level, level);
            EXPECT_EQ(received[0].heartbeat.classTag, expected);
            EXPECT_EQ(received[0].isMale, isMale);
            EXPECT_EQ(received[1].name, L"Next");
        }
    }
}

TEST(GamePackets, ListsBeyondTheirCountAreCut) {
    AllPlayersHeartbeatPacket packet;
    packet.m_players.resize(2);
    // Of the 300 skills 255 arrive. The number sent has to fit the skills that follow: 300
    // squeezed into a byte would be 44, and the reader would take the rest for the next player.
    // The id of the second player shows that it doesn't.
    packet.m_players[0].statusSkills.assign(300, "blessing");
    packet.m_players[1].playerId = 7;
    const auto received = SendAndReceive(packet).m_players;
    ASSERT_EQ(received.size(), 2u);
    EXPECT_EQ(received[0].statusSkills.size(), 255u);
    EXPECT_EQ(received[1].playerId, 7u);
}

TEST(GamePackets, WithAFloatThatIsntFiniteDontArrive) {
    TestWorld world;
    // Takes its own copy, so one function serves both packets, and returns whether the decoder
    // accepts what was encoded.
    const auto arrives = [](auto packet) {
        decltype(packet) received;
        return Decode(received, Encode(packet));
    };
    for (const float value :
         {1e30f, std::numeric_limits<float>::quiet_NaN(), -std::numeric_limits<float>::infinity()}) {
        BonusToServerPacket bonus;
        bonus.m_bonus.bonusLifePercent = value;
        EXPECT_EQ(arrives(bonus), std::isfinite(value)) << value;
        TradeAddItemPacket trade;
        trade.m_slot.y = value;
        EXPECT_EQ(arrives(trade), std::isfinite(value)) << value;
    }
}

// The sword is placed while the first set is in use, the spare after the switch to the second. The
// ring belongs to neither set and is shown in its one place; the empty left hand and finger have
// empty names.
TEST(GamePackets, AnInspectionShowsBothSetsOfWeapons) {
    CommandScene scene;
    for (const char* name : {"sword", "spare"}) scene.world.Record(name, {{"Class", "WeaponMelee_Sword"}});
    EquipmentCtrl& equipment = scene.GetController().GetEquipmentCtrl();
    const auto place = [&](EquipmentCtrlLocation location, const char* record) {
        unsigned itemId = scene.Hold({.baseName = record});
        equipment.PlaceItem(location, itemId);
    };
    place(EquipmentCtrlLocation::HandRight, "sword");
    place(EquipmentCtrlLocation::Finger2, "ring");
    scene.hero.SetAlternateConfig(true);
    // The switch has to be done before the spare is placed, so that it goes into the second set
    // and the sword stays in the first.
    scene.world.Frames(2);
    place(EquipmentCtrlLocation::HandRight, "spare");
    scene.world.Frames(2);

    InspectHelperPacket answer;
    // Gathers what the player wears at this moment, so it comes after the last frames. The round
    // trip below then shows that both sets survive the wire too.
    answer.SyphonData();
    answer = SendAndReceive(answer);
    EXPECT_EQ(answer.GetRightHandInfo(/*alternate=*/false).baseName, "sword");
    EXPECT_EQ(answer.GetRightHandInfo(/*alternate=*/true).baseName, "spare");
    EXPECT_EQ(answer.GetLeftHandInfo(/*alternate=*/true).baseName, "");
    EXPECT_EQ(answer.GetFinger1Info().baseName, "");
    EXPECT_EQ(answer.GetFinger2Info().baseName, "ring");
    EXPECT_TRUE(answer.GetEquipAlternate());
}

}  // namespace
}  // namespace GAME
