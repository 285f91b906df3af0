/*
 * Plays scenes with non-player characters in a simulated world and checks what the player would
 * see, hear or be offered. A test spawns a local player and characters at positions along the x
 * axis, starts an interaction by a click or a direct call, lets simulated time pass, and then
 * reads the windows, voices, captured events and object states. Time matters as much as the calls:
 * a line still being spoken, a greeting period or a freshly closed conversation changes what the
 * next interaction does. The herd tests build worlds of their own, with or without the game's data
 * folder, and look at the states of the controllers.
 */
#include <cstring>

#include "engine/core/GameInfo.h"
#include "engine/graphics/WorldCamera.h"
#include "engine/map/MinimapGameNugget.h"
#include "engine/network/NetPacket.h"
#include "engine/network/NetPacketBuffers.h"
#include "engine/world/UniqueIdMap.h"
#include "engine/world/WorldFile.h"
#include "game/core/DialogManager.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/items/Item.h"
#include "game/monsters/npc/Herds.h"
#include "game/monsters/npc/ServiceNpcs.h"
#include "game/player/PlayStats.h"
#include "tests/monsters/npc/NpcFixture.h"

namespace GAME {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

using NpcTest = NpcFixture;

TEST_F(NpcTest, APlayerWalksUpAndItsConversationOpens) {
    // Capture returns a reference to a list that keeps growing as events are sent, so it must be
    // set up before the interaction, and its size can be compared again later.
    auto& talks = m_world.Capture<GameEvent_Talk>();
    Player& player = SpawnLocalPlayer(12);
    Npc& npc = Spawn({{"conversation", "smalltalk.cnv"}, {"unarmedWalkAnimation1", ""}});
    EXPECT_TRUE(npc.IsOfInterest());
    Click(player, npc);
    // The player starts 12 away and has to walk first, so the window can't be expected right after
    // the click. WaitFor yields kNever if the condition isn't met, which ends the test here
    // instead of letting the later checks fail one by one.
    ASSERT_LT(WaitFor([&] { return !m_windows.shown.empty(); }), kNever);

    EXPECT_LT(GetX(player), 2);
    EXPECT_EQ(m_windows.speaker, npc.GetObjectId());
    EXPECT_EQ(npc.GetActionState(), ActionState::Chatting);
    EXPECT_NEAR(npc.GetCoords().GetForward().x, 1, 0.01) << "it faces the player";
    EXPECT_FALSE(npc.IsChatting()) << "the local player keeps nobody away";
    EXPECT_THAT(GetVoices(), IsEmpty());
    ASSERT_EQ(talks.size(), 1u);
    EXPECT_EQ(talks[0].objectName, npc.GetObjectName());
    EXPECT_EQ(talks[0].playerId, player.GetObjectId());

    // These 2000 ms are already longer than a second, yet the last refusal comes 980 ms after the
    // speaker is reset. So the pause is not counted from the first opening but from a later
    // moment, near the close. With 20 ms more, 1000 ms have passed and the conversation opens a
    // second time.
    Wait(2000);
    npc.Converse(player.GetObjectId());
    EXPECT_EQ(talks.size(), 1u) << "its conversation is open already";
    m_windows.speaker = 0;
    Wait(980);
    npc.Converse(player.GetObjectId());
    EXPECT_EQ(talks.size(), 1u) << "a second must pass";
    Wait(20);
    npc.Converse(player.GetObjectId());
    EXPECT_THAT(m_windows.shown, ElementsAre("conversation", "conversation"));
}

TEST_F(NpcTest, OthersAreOnlyAnnouncedAndTheUnavailableSayNothing) {
    auto& talks = m_world.Capture<GameEvent_Talk>();
    const unsigned local = SpawnLocalPlayer().GetObjectId(), guest = Spawn<Player>({}, 3).GetObjectId();
    // An unavailable character sends no talk event at all, even for the local player. The two
    // calls for the guest below do send one, with or without a conversation of the character's
    // own, but open no window and play no voice on this machine.
    Spawn({{"isAvailableForConversations", false}}).Converse(local);
    EXPECT_THAT(talks, IsEmpty());
    Spawn({{"conversation", "smalltalk.cnv"}}).Converse(guest);
    Spawn().Converse(guest);
    EXPECT_EQ(talks.size(), 2u);
    EXPECT_THAT(m_windows.shown, IsEmpty());
    EXPECT_THAT(GetVoices(), IsEmpty());
}

TEST_F(NpcTest, GreetsAtLengthOnceInThirtySecondsAndNeverOverARunningLine) {
    const unsigned player = SpawnLocalPlayer().GetObjectId();
    Npc& npc = Spawn();
    // The waits add up to 0, 1500, 2500, 27500 and 30000 ms. At 1500 the first line is still
    // running, so nothing is added. At 2500 it is over, but the long greeting isn't due, so the
    // short one is used. At 27500 it still isn't due, and at 30000 it is. The period therefore
    // runs from the last long greeting and isn't restarted by the short ones.
    const auto greetAfter = [&](int ms) {
        Wait(ms);
        npc.OnPlayerInteract(player, false, false);
        return GetVoices();
    };
    EXPECT_THAT(greetAfter(0), ElementsAre("good day"));
    EXPECT_EQ(GetAnimation(npc), "Chat");
    EXPECT_NEAR(npc.GetCoords().GetForward().x, 1, 0.01) << "it turns to the player";
    EXPECT_EQ(gEngine->GetSoundManager()->GetVoices()[0].position, npc.GetCoords());
    EXPECT_THAT(greetAfter(1500), ElementsAre("good day"));
    EXPECT_THAT(greetAfter(1000), ElementsAre("hi"));
    EXPECT_THAT(greetAfter(25000), ElementsAre("hi"));
    EXPECT_THAT(greetAfter(2500), ElementsAre("good day"));
    // Without this pause the long greeting would still be running and the goodbye could not be
    // heard alone.
    Wait(2500);
    npc.SayGoodbye();
    EXPECT_THAT(GetVoices(), ElementsAre("bye"));
    ObjectManager::DestroyObject(&npc);
    m_world.Frame();
    EXPECT_THAT(GetVoices(), IsEmpty()) << "its voice goes with it";
}

TEST_F(NpcTest, TurnsToThePlayerWhoComesToItAlsoOnTheMachinesOfOthers) {
    const unsigned local = SpawnLocalPlayer(3).GetObjectId(), guest = Spawn<Player>({}, -3).GetObjectId();
    Npc* const people[] = {&Spawn(), &Spawn<NpcMerchant>(), &Spawn<NpcCrafter>()};
    for (Npc* npc : people) {
        // The two players stand on opposite sides, at 3 and -3, so the sign of the forward x tells
        // which one is faced. Going guest, local, guest makes a character turn both ways. No time
        // passes between the interaction and the check, so the turn must be done when
        // OnPlayerInteract returns.
        for (const auto& [playerId, x] : {std::pair(guest, -1), std::pair(local, 1), std::pair(guest, -1)}) {
            Wait(1100);
            npc->OnPlayerInteract(playerId, false, false);
            EXPECT_NEAR(npc->GetCoords().GetForward().x, x, 0.1) << npc->GetRTTIClassInfo()->GetName();
        }
    }
}

TEST_F(NpcTest, AVoiceRecordSetsPeriodAndAnimationAndMayNotStream) {
    m_world.Record("music", {{"stream", true}});
    // The singer has no long greeting, so its hello falls back to the short one, whose sound is
    // marked as a stream. That sound is refused with a log message, but the animation named by the
    // record still plays.
    m_world.Record("singer", {{"shortGreeting1", "music"}, {"animation", "emote"}});
    m_world.Record("chatterbox", {{"longGreeting5", "good day"}, {"longGreetingPeriod", 2.5}});
    Npc& singer = Spawn({{"dialogPak", "singer"}});
    singer.SayHello();
    EXPECT_TRUE(m_world.HasLogged("DialogPak singer attempted to play sound stream!"));
    EXPECT_EQ(GetAnimation(singer), "Emote");
    // Two further ways to stay silent: a voice record that doesn't exist, and a conversation,
    // which takes the place of the spoken greeting.
    Spawn({{"dialogPak", "missing"}}).SayHello();
    Spawn({{"conversation", "smalltalk.cnv"}}).SayHello();
    EXPECT_THAT(GetVoices(), IsEmpty());

    Npc& chatterbox = Spawn({{"dialogPak", "chatterbox"}});
    // The period is given in seconds: 2480 ms after the first greeting it hasn't run out, and 20
    // ms later, at 2500, it has. The count of 0 in between also shows that the first line has
    // ended and that there is no short greeting to fall back on.
    for (const auto& [ms, numVoices] : {std::pair{0, 1u}, {2480, 0u}, {20, 1u}}) {
        Wait(ms);
        chatterbox.SayHello();
        EXPECT_EQ(GetVoices().size(), numVoices) << ms;
    }
}

TEST_F(NpcTest, NothingHurtsIt) {
    Npc& npc = Spawn();
    // The damage is ten times the life of 100, and the controller is then told to kill it
    // outright. The 200 ms give a delayed death time to show.
    npc.SubtractLife(1000, {PlayStatsDamageType::kCombatAttribute}, false, false);
    GetController(npc).KillMe(false);
    Wait(200);
    EXPECT_TRUE(npc.IsAlive());
    EXPECT_EQ(npc.GetCurrentLife(), 100);
}

TEST_F(NpcTest, ABoatMasterShowsItsIconAndOffersTheTrip) {
    m_world.Record("records/fx/ui/npctravelicon01.dbr", {{"Class", "Actor"}});
    m_world.Text("tagFerry", L"To the island?");
    Region* island = gEngine->GetWorld()->AddRegion({.id = 2, .offset = {2000, 0, 0}, .size = {100, 10, 100}});
    Player& player = SpawnLocalPlayer();
    Npc& ferryman = Spawn({{"unarmedWalkAnimation1", ""}});
    EXPECT_FALSE(ferryman.IsOfInterest());
    // The destination is in world coordinates. The island's region starts at x = 2000, so 2030 and
    // 40 become 30 and 40 within the region, which is where the player is expected after the trip.
    ferryman.SetBoatMaster(true, "tagFerry", 2030, 0, 40);
    EXPECT_TRUE(ferryman.IsOfInterest());
    EXPECT_NE(ferryman.GetPunctuation(), nullptr);
    // This second character shares only the record name with the ferryman, and SetBoatMaster isn't
    // called on it. Its icon must come from what is stored for the player under that name.
    Npc& returned = m_world.Spawn<Npc>(ferryman.GetObjectName(), At(-20));
    m_world.Frame();
    EXPECT_NE(returned.GetPunctuation(), nullptr) << "the player remembers it by its record";

    ferryman.BillboardPunctuation();
    const WorldCoords& icon = ferryman.GetPunctuation()->GetCoords();
    Vec3 toCamera = gGameEngine->GetCamera()->GetCoords() - icon;
    // The icon turns about the vertical axis only, so the height of the camera is left out before
    // the directions are compared. A dot product near 1 means that it faces the camera.
    toCamera.y = 0;
    EXPECT_NEAR(icon.GetForward().Dot(toCamera.Normalized()), 1, 0.001);
    EXPECT_FLOAT_EQ(icon.GetRegionPosition().y, 3);

    Click(player, ferryman);
    DialogManager& dialogs = *gGameEngine->GetDialogManager();
    ASSERT_LT(WaitFor([&] { return dialogs.GetCurrentDialog(); }), kNever);
    EXPECT_EQ(dialogs.GetCurrentDialog()->text, L"To the island?");
    EXPECT_THAT(GetVoices(), IsEmpty());
    // The dialog by itself moves nobody; it is this answer that sends the player to the island.
    // The move needn't be finished at once, hence the wait for the region.
    dialogs.Answer(1);
    ASSERT_LT(WaitFor([&] { return player.GetRegion() == island; }), kNever);
    EXPECT_NEAR(player.GetCoords().GetRegionPosition().x, 30, 1);
    EXPECT_NEAR(player.GetCoords().GetRegionPosition().z, 40, 1);
}

TEST_F(NpcTest, WhoServesTravellersKeepsItsIconThoughItCouldTalk) {
    const Entries talkative{{"conversation", "smalltalk.cnv"}};
    const char *travel = "records/fx/ui/npctravelicon01.dbr", *trade = "records/fx/ui/npcsmugglericon01.dbr";
    for (const char* icon : {travel, trade}) m_world.Record(icon, {{"Class", "Actor"}});
    SpawnLocalPlayer();
    Npc& ferryman = Spawn(talkative);
    ferryman.SetBoatMaster(true, "tagFerry", 2030, 0, 40);
    Npc& returned = m_world.Spawn<Npc>(ferryman.GetObjectName(), At(-20));
    const Npc& smuggler = Spawn<NpcCaravan>(talkative, 10);
    // Two seconds leave time for a later icon update, in which the conversation could replace the
    // service icon. The object name checked below shows which record the icon was made from.
    Wait(2000);
    for (const auto& [npc, icon] :
         {std::pair<const Npc*, const char*>(&ferryman, travel), {&returned, travel}, {&smuggler, trade}}) {
        ASSERT_NE(npc->GetPunctuation(), nullptr) << icon;
        EXPECT_EQ(npc->GetPunctuation()->GetObjectName(), icon);
    }
}

TEST_F(NpcTest, DropsAnItemAtItsFeetAtEachInteractionOfTheLocalPlayer) {
    m_world.Record("apple", {{"Class", "Item"}});
    const unsigned local = SpawnLocalPlayer().GetObjectId(), guest = Spawn<Player>({}, 3).GetObjectId();
    Npc& npc = Spawn({}, -10);
    // Dropped items stay on the ground, so the count is a running total: a visit that drops
    // nothing repeats the previous number. The character stands at -10, away from the default
    // spot, and the search covers a radius of 1 around it.
    const auto countAfterVisit = [&](unsigned playerId) {
        npc.OnPlayerInteract(playerId, false, false);
        std::vector<Item*> items;
        GetEntitiesInSphere(items, npc.GetRegion(), {At(-10), 1});
        return std::ssize(items);
    };
    EXPECT_EQ(countAfterVisit(local), 0);
    for (const unsigned playerId : {local, guest}) npc.SetDispenseItem(playerId, "apple");
    EXPECT_EQ(countAfterVisit(guest), 0) << "the guest's own machine drops that";
    EXPECT_EQ(countAfterVisit(local), 1);
    EXPECT_EQ(countAfterVisit(local), 2);
    npc.SetDispenseItem(local, "");
    EXPECT_EQ(countAfterVisit(local), 2);
}

TEST_F(NpcTest, WhatItSaysFadesWithTheDistance) {
    EXPECT_EQ(Spawn().GetDialogFade(), 0) << "without a player";
    SpawnLocalPlayer(100);
    // A negative value puts the character on the other side of the player, e.g. -3 at x = 97, and
    // the distance must still come out positive. Speech is at full strength at 2 and 3 metres,
    // partly faded at 5 and gone at 7.2.
    for (const auto& [metres, fade] : {std::pair{2.0f, 1.0f}, {-3, 1}, {5, 0.6213f}, {-7.2f, 0}}) {
        const Npc& npc = Spawn({}, 100 + metres);
        EXPECT_NEAR(npc.GetDistanceToPlayer(), std::abs(metres), 0.001);
        EXPECT_NEAR(npc.GetDialogFade(), fade, 0.001) << metres;
    }
}

TEST_F(NpcTest, AReplicaHasAllLootIdsAndACutOneIsDropped) {
    const Npc& npc = Spawn();
    NetPacket packet(PACKET_TYPE(33));
    NetPacketOutBuffer out(&packet);
    npc.WriteReplicationData(out);
    // Six bytes come before 13 values of four bytes, 58 in all. The eighth id thus starts at 6 + 7
    // * 4 = 34, which is not a multiple of four, so it is copied out with memcpy rather than read
    // through a cast pointer. A change in the order of the ids would show up here.
    constexpr int kSize = 4 + 2 + 13 * 4;
    ASSERT_EQ(out.Done(), kSize);
    uint32_t eighthId = 0;
    std::memcpy(&eighthId, packet.GetOutBuffer() + 6 + 7 * 4, 4);
    EXPECT_EQ(eighthId, npc.GetLootStruct().waist);

    Npc& copy = m_world.Make<Npc>(npc.GetObjectName());
    const unsigned ownSeed = copy.GetLootStruct().seed;
    // The cut packet, 57 bytes, must come first, while the copy still has its own seed.
    // ApplyReplicationData is called after the dropped read too and must then leave the loot as it
    // was.
    for (const int size : {kSize - 1, kSize}) {
        NetPacketInBuffer in(packet.GetHeader(), packet.GetOutBuffer(), size);
        copy.ReadReplicationData(in);
        copy.ApplyReplicationData();
        EXPECT_EQ(copy.GetLootStruct().seed, size < kSize ? ownSeed : npc.GetLootStruct().seed);
    }
    for (const auto itemId : kLootItemIds) EXPECT_EQ(copy.GetLootStruct().*itemId, npc.GetLootStruct().*itemId);
}

// --- Services --------------------------------------------------------------------------------------------------------

TEST_F(NpcTest, EachServiceOpensItsWindowForTheLocalPlayerAlone) {
    Player& player = SpawnLocalPlayer();
    const unsigned guest = Spawn<Player>({}, 3).GetObjectId();
    const std::pair<Npc*, const char*> services[] = {{&Spawn<NpcCrafter>({}, -1), "crafter"},
                                                     {&Spawn<NpcEnchanter>({}, 0), "enchanter"},
                                                     {&Spawn<NpcCaravan>({{"description", "tagTom"}}, 1), "caravan"},
                                                     {&Spawn<NpcSkillReallocator>({}, 4), "skills"}};
    for (const auto& [npc, window] : services) {
        SCOPED_TRACE(window);
        // Lets the greeting of the previous service end. Otherwise it would still be among the
        // voices, and the check for silence below would fail.
        Wait(2500);
        m_windows.shown.clear();
        gGameEngine->EngageNpcRequest(guest, npc->GetObjectId(), false, false);
        npc->OnPlayerInteract(guest, false, false);
        // With no room for the window the local player gets neither the window nor a greeting. The
        // list of windows isn't cleared before the click, so the single entry found afterwards
        // also proves that the guest's two requests and this one opened nothing.
        m_windows.hasRoom = false;
        npc->OnPlayerInteract(player.GetObjectId(), false, false);
        EXPECT_THAT(GetVoices(), IsEmpty());

        m_windows.hasRoom = true;
        Click(player, *npc);
        EXPECT_THAT(m_windows.shown, ElementsAre(window)) << "the guest hasn't made it busy";
        EXPECT_THAT(GetVoices(), ElementsAre("good day"));
    }
    EXPECT_EQ(gGameEngine->GetCaravanDriverTag(), "tagTom");
    Wait(2500);
    // The game engine, not the character, is told of the goodbye, and it is the caravan driver
    // used last that must speak.
    gGameEngine->CaravanGoodbye();
    EXPECT_THAT(GetVoices(), ElementsAre("bye"));
}

TEST_F(NpcTest, AMerchantCallsForItsMarketUnlessItHasSomethingToSay) {
    auto& calls = m_world.Capture<GameEvent_Merchant>();
    // The difficulty is an index into the list of market files, counted from 0, so 1 selects the
    // second entry, "hard".
    gEngine->GetGameInfo()->SetDifficulty(1);
    Player& player = SpawnLocalPlayer();
    auto& merchant = Spawn<NpcMerchant>({{"marketFileName", {"easy", "hard"}}, {"merchantType", "Melee"}});
    EXPECT_EQ(merchant.GetMarketName(), "hard");
    EXPECT_EQ(merchant.GetMerchantType(), MarketMerchantType::Melee);
    Click(player, merchant);
    ASSERT_EQ(calls.size(), 1u);
    EXPECT_EQ(calls[0].merchantId, merchant.GetObjectId());
    EXPECT_EQ(calls[0].playerId, player.GetObjectId());
    EXPECT_THAT(GetVoices(), ElementsAre("good day"));

    // A conversation goes before trade: the click opens it, and the number of market calls stays
    // at 1. The merchant type "faction" ends up as Generic.
    auto& gossip = Spawn<NpcMerchant>({{"conversation", "smalltalk.cnv"}, {"merchantType", "faction"}}, 4);
    EXPECT_EQ(gossip.GetMerchantType(), MarketMerchantType::Generic);
    Click(player, gossip);
    EXPECT_THAT(m_windows.shown, ElementsAre("conversation"));
    EXPECT_EQ(calls.size(), 1u);
}

TEST_F(NpcTest, ServicesAreAlwaysOnTheMapAndOthersWhenMeantAndVisible) {
    m_world.Text("tagTom", L"Tom");
    m_world.Text("tagJob", L"Smith");
    const Entries tom{{"description", "tagTom"}, {"professionTag", "tagJob"}};
    const auto getMarks = [](Npc& npc, bool visible) {
        npc.SetVisibility(visible);
        std::vector<MinimapGameNugget> nuggets;
        npc.AppendDetailMapData(nuggets);
        std::vector<std::pair<int, std::wstring>> marks;
        for (const MinimapGameNugget& nugget : nuggets) marks.emplace_back(nugget.kind, nugget.label);
        return marks;
    };
    const std::pair<Npc*, int> services[] = {{&Spawn<NpcMerchant>(tom), 7},
                                             {&Spawn<NpcCrafter>(tom), 15},
                                             {&Spawn<NpcEnchanter>(tom), 11},
                                             {&Spawn<NpcCaravan>(tom), 13},
                                             {&Spawn<NpcSkillReallocator>(tom), 10}};
    // The services are hidden here and still give a mark, whose label joins name and profession.
    // Each class has its own kind.
    for (const auto& [npc, kind] : services)
        EXPECT_THAT(getMarks(*npc, false), ElementsAre(testing::Pair(kind, L"Tom - Smith")));

    EXPECT_THAT(getMarks(Spawn(tom), true), IsEmpty());
    // This one has the profession tag as well, but the label of an ordinary character is the name
    // alone. It takes both the map flag and visibility to be listed; the two checks around the
    // visible one each leave out one of them.
    Npc& known = Spawn({tom[0], tom[1], {"IncludeInMap", true}});
    EXPECT_THAT(getMarks(known, true), ElementsAre(testing::Pair(2, L"Tom")));
    EXPECT_THAT(getMarks(known, false), IsEmpty());
}

// --- Herds, with the records that the game comes with ----------------------------------------------------------------

TEST(HerdTest, AllButTheFirstAnimalFollowTheHerd) {
    // The data folder supplies the controller records. Without them the animals would have no herd
    // behaviour, as the last test shows.
    TestWorld world({.dataFolder = "data"});
    world.Record("herd goat", {{"Class", "Npc"}, {"characterLife", 10}, {"isInHerd", true}});
    world.Record("goatherd", {{"Class", "Npc"}, {"characterLife", 10}, {"isHerderFor", "herd goat"}});
    std::vector<Npc*> npcs;
    // The herder is spawned between the animals, so the herd must cope with members that come
    // before and after it. The first goat leads and stays idle, while the other two follow.
    for (const char* record : {"herd goat", "goatherd", "herd goat", "herd goat"})
        npcs.push_back(&world.Spawn<Npc>(record));
    const auto getStates = [&] {
        world.Frames(2);
        std::vector<std::string> states;
        for (const Npc* npc : npcs) {
            const auto* controller = npc->GetControllerAs<ControllerAI>();
            EXPECT_EQ(controller->GetAI(), npc);
            states.push_back(controller->GetExecutingStateName());
        }
        return states;
    };
    const auto kAtRest = ElementsAre("Idle", "DirectHerd", "FollowHerd", "FollowHerd");
    EXPECT_THAT(getStates(), kAtRest);
    EXPECT_EQ(npcs[1]->GetControllerAs<ControllerNpcHerder>()->GetHerdName(), "herd goat");

    // Taking all of them out and putting them back registers them again. The herd must end up with
    // the same three ids in the same order, without duplicates, and with the same herder, or the
    // leading goat would change.
    for (Npc* npc : npcs) {
        gEngine->GetWorld()->RemoveEntity(npc);
        gEngine->GetWorld()->AddEntity(npc, world.At(100, 100), false);
    }
    EXPECT_THAT(getStates(), kAtRest) << "entering the world again changes nothing";
    const NpcHerd& herd = NpcHerdRegistry::Get()->GetHerd("herd goat");
    EXPECT_THAT(herd.GetMembers(), ElementsAre(npcs[0]->GetObjectId(), npcs[2]->GetObjectId(), npcs[3]->GetObjectId()));
    EXPECT_EQ(herd.GetHerder(), npcs[1]->GetObjectId());
}

TEST(HerdTest, ItHasALeadAnimalAtEachVisit) {
    TestWorld world({.dataFolder = "data"});
    world.Record("hill goat", {{"Class", "Npc"}, {"characterLife", 10}, {"isInHerd", true}});
    ReadWorldText(
        "region id=10 size=100,10,100 offset=2000,0,0\nplace region=10 record=\"hill goat\" at=10,0,50 id=1\n"
        "place region=10 record=\"hill goat\" at=20,0,50 id=2",
        "hills.world", *gEngine->GetWorld());
    Region* hills = gEngine->GetWorld()->GetRegionById(10);
    // Ids left in the herd from an earlier visit could keep the first goat from leading. Repeating
    // the load and unload shows that the roles come out the same each time. The goats are looked
    // up by unique id after each load, so no pointer is kept across an unload.
    for (int visit = 0; visit < 3; ++visit) {
        gEngine->GetWorld()->LoadLevel(hills);
        world.Frames(2);
        for (const auto& [id, state] : {std::pair{1u, "Idle"}, {2, "FollowHerd"}}) {
            const auto* goat = DynamicCast<Npc>(UniqueIdMap::Get()->GetEntity({{0, 0, 0, id}}));
            EXPECT_STREQ(goat->GetControllerAs<ControllerAI>()->GetExecutingStateName(), state);
        }
        gEngine->GetWorld()->UnloadLevel(hills);
    }
}

TEST(HerdTest, WithoutControllerRecordsAnNpcJustStands) {
    TestWorld world;
    world.Record("lost goat", {{"Class", "Npc"}, {"characterLife", 10}, {"isInHerd", true}});
    // The first goat stands elsewhere, so that the second would have someone to follow and would
    // leave its place if it had herd behaviour. The move command and the interaction must not
    // shift it either, and the position is compared exactly.
    world.Spawn<Npc>("lost goat", {10, 0, 10});
    Npc& goat = world.Spawn<Npc>("lost goat");
    world.Frames(10);
    gGameEngine->QuestCommandMove("home", goat.GetObjectId(), 0, world.At(500, 500), false);
    goat.OnPlayerInteract(0, false, false);
    world.Frames(10);
    EXPECT_EQ(goat.GetCoords().GetRegionPosition(), TestWorld::kMiddle);
}

}  // namespace
}  // namespace GAME
