/*
 * Runs a player in a small world and checks what he does over time and towards others: when he
 * asks for a save, what dying costs, how the explored map is kept, which sounds he repeats, and
 * how copies and replicas match him. The fixture is itself the engine's user interface, so a save
 * by the main player ends in its SaveGame, which counts it and notes the experience. Tests move
 * time with Frame and Frames of m_world, whose milliseconds matter wherever a pause or a minute's
 * wait is expected.
 */
#include <fcntl.h>
#include <gmock/gmock.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Options.h"
#include "engine/data/CheckedStream.h"
#include "engine/data/FileSystem.h"
#include "engine/data/TriggerToken.h"
#include "engine/effects/Light.h"
#include "engine/graphics/Cue.h"
#include "engine/map/FOWManager.h"
#include "engine/network/NetPacket.h"
#include "engine/network/NetPacketBuffers.h"
#include "engine/objects/ObjectManager.h"
#include "engine/sound/Jukebox.h"
#include "engine/world/World.h"
#include "game/character/ExperienceLevelControl.h"
#include "game/combat/CombatManager.h"
#include "game/combat/CombatTypes.h"
#include "game/core/DialogManager.h"
#include "game/core/GameEngine.h"
#include "game/core/GameUIInterface.h"
#include "game/inventory/EquipManager.h"
#include "game/inventory/Inventory.h"
#include "game/items/equipment/Weapon.h"
#include "game/monsters/Monster.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

class PlayerTest : public testing::Test, public GameUIInterface {
protected:
    PlayerTest() {
        m_world.Record("records/controllers/player/playercontroller.dbr", {{"Class", "ControllerPlayer"}});
        m_world.Record("records/controllers/player/charactercontrollerstub.dbr", {{"Class", "ControllerCharacter"}});
        m_world.Record("lamp", {{"Class", "Light"}, {"radius", 8}});
        m_world.Record("sigh", {{"Class", "SoundPak"}, {"sound", "sigh.wav"}});
        m_world.Record("hero", {{"Class", "Player"},
                                {"characterLife", 50},
                                {"actorHeight", 2},
                                {"playerLight", "lamp"},
                                {"lockedChestSound", "sigh"},
                                {"lockedDoorSound", "sigh"},
                                {"skillCooldownSound", "sigh"},
                                {"myFaction", "player"},
                                {"levelFileName", "levels"},
                                {"chanceToEquipChest", 100},
                                {"chanceToEquipChestItem1", 100},
                                {"lootChestItem1", "coat"}});
        m_world.Record("levels", {{"experienceEquation", "charLevel * 100"}, {"maxLevel", 50}});
        m_world.Record("wolf", {{"Class", "Monster"}, {"characterLife", 50}, {"description", "tagWolf"}});
        m_world.Record("coat", {{"Class", "Item"}});
        m_world.Record("club", {{"Class", "Weapon"}, {"itemLevel", 10}});
        m_world.Record("shield", {{"Class", "WeaponArmor_Shield"}, {"defensiveBlockChance", 30}, {"itemLevel", 5}});
        gGameEngine->SetUI(this);
        m_player = &m_world.Spawn<Player>("hero");
        m_player->SetMainPlayer(true);
        m_player->SetIsControllingCharacter(true);
        m_world.Frame();
    }
    // m_world is destroyed only after this body has run, so the engine must let go of this
    // interface first.
    ~PlayerTest() override { gGameEngine->SetUI(nullptr); }
    void SaveGame() override {
        ++m_numSaves;
        // Noted at the moment of the save, to tell whether a death was already paid for by then.
        // m_player must be set before the first save.
        m_savedExperience = m_player->GetExperiencePoints();
    }

    int m_numSaves = 0;
    unsigned m_savedExperience = 0;
    // Dying costs 60 points. The speed caps have one value for each difficulty, in percent of the
    // player's own speed; with a maximum of 0, as in the second column, there is no cap.
    TestWorld m_world{
        {.gameEngine = {
             {"deathPenaltyEquation", "60"}, {"playerRunSpeedCapMin", {50, 60}}, {"playerRunSpeedCapMax", {150, 0}}}}};
    Player* m_player = nullptr;
};

TEST_F(PlayerTest, SavesAMinuteAfterSomethingHasChangedOrAtOnce) {
    m_world.Frames(10, 10000);
    EXPECT_EQ(m_numSaves, 0);
    // A change starts a wait of one minute: no save after 5 frames of 10 seconds, one with the
    // sixth. The 7 frames used further down are thus enough for a save each time.
    m_player->AddMarkerUID({{1}});
    m_world.Frames(5, 10000);
    EXPECT_EQ(m_numSaves, 0);
    m_world.Frame(10000);
    EXPECT_EQ(m_numSaves, 1);
    m_player->AddMarkerUID({{1}});
    m_world.Frames(10, 10000);
    EXPECT_EQ(m_numSaves, 1) << "it was known already";
    m_player->AddMoney(5);  // as another player's find or a trade does
    m_world.Frames(7, 10000);
    EXPECT_EQ(m_numSaves, 2);
    m_player->ForceSave();
    m_world.Frame();
    EXPECT_EQ(m_numSaves, 3);

    m_world.Record("herb", {{"Class", "Item"}});
    Item& herbs = m_world.Make<Item>("herb");
    // With 3 units, using one leaves the item in the bag. So the smaller stack itself has to count
    // as a change, not the loss of an item.
    herbs.SetStackSize(3);
    m_player->GetInventory().AddItemToInventory(herbs.GetObjectId(), true);
    m_world.Frames(7, 10000);
    EXPECT_EQ(m_numSaves, 4);
    m_player->UseInventoryItem(herbs.GetObjectId(), ItemSource::Inventory, /*destroy=*/false);
    m_world.Frames(7, 10000);
    EXPECT_EQ(m_numSaves, 5) << "a stack has shrunk";
    m_player->ReceiveExperience(10, {}, /*exact=*/true);
    m_world.Frames(7, 10000);
    EXPECT_EQ(m_numSaves, 6);
    m_player->SetSkillPoints(3);
    m_world.Frames(7, 10000);
    EXPECT_EQ(m_numSaves, 7) << "points were reclaimed";
    // 200 seconds without a change: a save must not count as one and lead to the next.
    m_world.Frames(20, 10000);
    EXPECT_EQ(m_numSaves, 7);
}

TEST_F(PlayerTest, ADeathIsSavedAtOnce) {
    // The hardcore round has to come second, since that death is final. After the first, the 300
    // frames below give the player time to rise, as he must be alive to die again.
    for (const bool isHardcore : {false, true}) {
        m_player->SetExperiencePoints(90);
        m_player->SetIsHardcore(isHardcore);
        m_player->SubtractLife(1000, {PlayStatsDamageType::kCombatAttribute}, false, false);
        m_world.Frames(10);
        // Sets the count back to 0 for the next round. The one save must already contain the
        // penalty: 90 - 60 = 30.
        EXPECT_EQ(std::exchange(m_numSaves, 0), 1) << "a program that is killed would undo the death";
        EXPECT_EQ(m_savedExperience, 30u);
        m_world.Frames(300);
    }
}

TEST_F(PlayerTest, ARequestToSaveWaitsWhileSavingIsDisabled) {
    gGameEngine->SetSaveEnabled(false);
    // The request outlives the ban but isn't met at once: nothing happens in the first 50 seconds
    // after saving is allowed again, then one save follows within the next 100.
    m_player->ForceSave();
    m_world.Frame();
    gGameEngine->SetSaveEnabled(true);
    m_world.Frames(5, 10000);
    EXPECT_EQ(m_numSaves, 0);
    m_world.Frames(10, 10000);
    EXPECT_EQ(m_numSaves, 1);
}

TEST_F(PlayerTest, BossMusicEndsWithItsBossOrTheGame) {
    const Jukebox& jukebox = *gEngine->GetJukebox();
    m_world.Record("mind", {{"Class", "ControllerCombat"}});
    m_world.Record("boss", {{"Class", "Monster"},
                            {"controller", "mind"},
                            {"characterLife", 50},
                            {"MonsterMusic", "hum"},
                            {"MonsterMusicRadius", 20}});
    Monster& boss = m_world.Spawn<Monster>("boss");
    m_world.Frames(3);
    EXPECT_TRUE(jukebox.IsPlayingBossMusic());
    boss.SubtractLife(1000, {PlayStatsDamageType::kCombatAttribute}, false, false);
    m_world.Frames(5);
    EXPECT_FALSE(jukebox.IsPlayingBossMusic()) << "its body still lies there";

    // Another boss is needed, as the music of the first is over. This time no frame follows the
    // exit, which must therefore stop the music itself.
    m_world.Spawn<Monster>("boss");
    m_world.Frames(3);
    EXPECT_TRUE(jukebox.IsPlayingBossMusic());
    gGameEngine->ExitPlayingMode();
    EXPECT_FALSE(jukebox.IsPlayingBossMusic());
}

TEST_F(PlayerTest, OnlyTheMainPlayerSaves) {
    m_world.Spawn<Player>("hero").SetMainPlayer(false);
    EXPECT_EQ(gGameEngine->GetMainPlayer(), m_player);
    m_player->SetMainPlayer(false);
    // Unlike a request made while saving is disabled, one from a player who isn't the main one is
    // dropped. Becoming the main player again doesn't revive it.
    m_player->ForceSave();
    m_world.Frame();
    m_player->SetMainPlayer(true);
    m_world.Frames(10, 10000);
    EXPECT_EQ(m_numSaves, 0);
}

TEST_F(PlayerTest, AHeavyBlowStunsForASecond) {
    // The result is in milliseconds. With 10 instead of 50 in the first place, or 0 in the second,
    // there is no stun at all.
    EXPECT_FLOAT_EQ(m_player->CalculateStun(50, 100, 0, 0), 1001.5f);
    EXPECT_EQ(m_player->CalculateStun(10, 100, 0, 0), 0);
    EXPECT_EQ(m_player->CalculateStun(50, 0, 0, 0), 0);
}

TEST_F(PlayerTest, EachGameBeginsWithTheMapThatItsCharacterHasExplored) {
    World& world = *gEngine->GetWorld();
    Region* region = nullptr;
    // Starts a new game: the last one is unloaded, and region and player are made anew. The name
    // has to be set before the player becomes the main one, because Ada's and Bert's maps are told
    // apart by it.
    const auto play = [&](const wchar_t* name, float x) {
        world.Unload();
        EXPECT_FALSE(world.GetFOWManager()->IsExplored({region, {100, 0, 100}}));
        region = world.AddRegion({.id = 1, .size = {1024, 64, 1024}});
        world.LoadLevel(region);
        Player& player = m_world.Make<Player>("hero");
        player.SetPlayerName(name);
        world.AddEntity(&player, WorldVec3(region, {x, 0, 100}), true);
        gGameEngine->GetPlayerManagerClient()->SetMainPlayer(player.GetObjectId());
        m_world.Frame();
    };
    const auto isExplored = [&](float x) { return world.GetFOWManager()->IsExplored({region, {x, 0, 100}}); };
    play(L"Ada", 100);
    play(L"Bert", 300);
    EXPECT_FALSE(isExplored(100));
    // Ada's second game must show 100 from her first and 500 from now, but not the 300 that Bert
    // has seen.
    play(L"Ada", 500);
    EXPECT_TRUE(isExplored(100));
    EXPECT_FALSE(isExplored(300));
    EXPECT_TRUE(isExplored(500));
}

// Somebody has to read from the pipe before the file can be written. Without a thread for that, the frames would hang.
TEST_F(PlayerTest, NoFrameWaitsForTheMapToBeWritten) {
    const std::string file = gGameEngine->GetFullSaveFolder(m_player) + "map.fow", newFile = file + ".new";
    CreateDirectoryTree(file);
    ASSERT_EQ(mkfifo(newFile.c_str(), 0600), 0);
    for (int i = 0; i < 20; ++i) {
        // Moves on by 40 each time, so that there is new ground to write down while the first
        // write is stuck.
        m_player->SetCoords(WorldCoords(m_world.At(100.0f + 40 * i, 100)));
        m_world.Frame(1000);
    }
    // Still missing, because the data go to the .new file first.
    EXPECT_FALSE(std::filesystem::exists(file));

    // With O_NONBLOCK this returns at once, whether or not somebody is writing. It has to stay
    // open until ExitPlayingMode is done, as the waiting write needs a reader.
    const int reader = open(newFile.c_str(), O_RDONLY | O_NONBLOCK);
    gGameEngine->ExitPlayingMode();  // which waits for it, and writes what has been seen since
    close(reader);
    EXPECT_TRUE(std::filesystem::exists(file));
    EXPECT_TRUE(m_world.HasLogged("Unable to save")) << "a pipe is no file";
    m_world.ClearLogs();
}

TEST_F(PlayerTest, TheEndOfAGameWritesWhatWasSeenLast) {
    m_player->SetPlayerName(L"Ada");
    m_world.Frames(6, 1000);
    m_player->SetCoords(WorldCoords(m_world.At(100, 100)));
    m_world.Frame();
    gGameEngine->ExitPlayingMode();

    FOWManager& map = *gEngine->GetWorld()->GetFOWManager();
    ASSERT_TRUE(map.IsExplored(m_world.At(100, 100)));
    // Emptied so that only the file can bring the place back; otherwise the last check would pass
    // on what is still in memory.
    map.Clear();
    map.Begin(1, gGameEngine->GetFullSaveFolder(m_player) + "map.fow", false);
    EXPECT_TRUE(map.IsExplored(m_world.At(100, 100)));
}

TEST_F(PlayerTest, ANeighbourOfItsRegionThatIsResetIsLoadedAgain) {
    Region* east = gEngine->GetWorld()->AddRegion({.id = 2, .offset = {1024, 0, 0}, .size = {100, 64, 100}});
    gEngine->GetWorld()->LoadLevel(east);
    // The player stands in another region, yet his next frame has to notice that this neighbour is
    // no longer loaded and load it again.
    gEngine->GetWorld()->ResetLevel(east);
    m_world.Frame();
    EXPECT_TRUE(east->IsLevelLoaded());
}

TEST_F(PlayerTest, ATokenIsBestowedOnceAndRemovedByItself) {
    const auto& events = m_world.Capture<GameEvent_TokenReceived>();
    m_player->BestowTokenNow("oath");
    m_player->BestowTokenNow("oath");
    EXPECT_THAT(events, SizeIs(1));
    // The argument comes from the player's own list, so it must not be read any more once its
    // entry is erased.
    m_player->RemoveToken(m_player->GetTokens().front());
    EXPECT_THAT(m_player->GetTokens(), IsEmpty());
}

TEST_F(PlayerTest, APassageLeadsBothWays) {
    const UniqueId entrance{{1, 2, 3, 4}}, exit{{9}};
    m_player->AddDungeonEntranceUID(entrance, exit);
    EXPECT_EQ(m_player->GetDungeonExitForEntranceUID(entrance), exit);
    EXPECT_EQ(m_player->GetDungeonExitForEntranceUID(exit), entrance);
    EXPECT_TRUE(m_player->GetDungeonExitForEntranceUID({{77}}).IsZero());
}

TEST_F(PlayerTest, OnlyWhoPlaysHereCarriesALight) {
    EXPECT_EQ(m_player->GetNumAttachedEntities(), 1u);
    // Counted before the second player exists, so the difference is what he brings along. A light
    // would be a sixth object.
    const unsigned numObjects = ObjectManager::GetNumObjects();
    Player& other = m_world.Spawn<Player>("hero");
    m_world.Frame();
    EXPECT_EQ(other.GetNumAttachedEntities(), 0u);
    EXPECT_EQ(ObjectManager::GetNumObjects(), numObjects + 5) << "itself, its controller and three sounds";
}

// Nothing is repeated too soon.
TEST_F(PlayerTest, SaysWhyItCant) {
    gEngine->RecordCues(true);
    // Returns how many sounds play() adds to the recorded cues. The list isn't cleared, so only
    // the difference tells.
    const auto count = [](auto play) {
        const auto isSound = [](const Cue& cue) { return cue.kind == Cue::Kind::Sound; };
        const auto before = std::ranges::count_if(gEngine->GetCues(), isSound);
        play();
        return std::ranges::count_if(gEngine->GetCues(), isSound) - before;
    };
    const auto knockAtChest = [&] { return count([&] { m_player->PlayLockedChestVox(); }); };
    const auto useSkill = [&](unsigned id) { return count([&] { m_player->PlaySkillCooldownVox(id); }); };
    EXPECT_EQ(knockAtChest(), 1);
    EXPECT_EQ(knockAtChest(), 0);
    EXPECT_EQ(count([&] { m_player->PlayLockedDoorVox(); }), 1) << "each has its own pause";
    // Skills have two pauses: one shared by all, which keeps 6 silent now, and a longer one for
    // the same skill. After 9 seconds the shared one is over and 6 is heard, but 5 still isn't.
    EXPECT_EQ(useSkill(5), 1);
    EXPECT_EQ(useSkill(6), 0);
    m_world.Frames(9, 1000);
    EXPECT_EQ(knockAtChest(), 1);
    EXPECT_EQ(useSkill(5), 0);
    EXPECT_EQ(useSkill(6), 1);
    m_player->SetIsControllingCharacter(false);
    // After 20 seconds, and with a skill not used before, no pause can explain the silence. It
    // must come from nobody controlling the character.
    m_world.Frames(20, 1000);
    EXPECT_EQ(useSkill(7), 0);
}

TEST_F(PlayerTest, DyingCostsWhatTheLevelHasBroughtAtMost) {
    ASSERT_EQ(m_player->GetExperienceControl().GetLastLevelExperience(), 0u);
    // 40 points are less than the penalty of 60, so the loss stops at 0, where the level began.
    // The second call to CharacterIsDying must change nothing: the death counts once.
    m_player->SetExperiencePoints(40);
    m_player->CharacterIsDying();
    m_player->CharacterIsDying();
    EXPECT_EQ(m_player->GetExperiencePoints(), 0u);
    EXPECT_EQ(gGameEngine->GetTutorialProgress().mainPlayerDeaths, 1u);
    gGameEngine->PlayerExperienceRedemption(m_player->GetObjectId(), false);
    EXPECT_LE(m_player->GetExperiencePoints(), 40u) << "no grave gives back more than was lost";
}

TEST_F(PlayerTest, WhoIsSavedDeadHasPaidForThatDeath) {
    for (const bool isHardcore : {false, true}) {
        Player& player = m_world.Spawn<Player>("hero");
        player.SetIsHardcore(isHardcore);
        player.SetIsControllingCharacter(true);
        player.SetExperiencePoints(90);
        player.SubtractLife(1000, {PlayStatsDamageType::kCombatAttribute}, false, false);
        // Waits until the penalty is paid, for 10 frames at most, so that the save is made of a
        // dead player who has lost his points.
        for (int i = 0; i < 10 && player.GetExperiencePoints() == 90; ++i) m_world.Frame();
        ASSERT_FALSE(player.IsAlive());
        CheckedWriter writer;
        player.SaveNewFormatData(writer);
        // Dialogs from the first player's death must go, since the check at the end is about the
        // loaded one.
        gGameEngine->GetDialogManager()->Clear();

        auto* loaded = ObjectManager::CreateObjectFromFile<Player>("hero");
        loaded->SetIsHardcore(isHardcore);
        loaded->SetIsControllingCharacter(true);
        CheckedReader reader;
        ASSERT_TRUE(reader.OpenMemory(writer.GetData().data(), writer.GetData().size()));
        ASSERT_TRUE(loaded->LoadNewFormatData(reader));
        gEngine->GetWorld()->AddEntity(loaded, m_world.At(500, 500), true);
        m_world.Frames(50);
        // Still 30, as a second penalty would bring it to 0. The ordinary player rises with full
        // life, while the hardcore one stays dead.
        EXPECT_EQ(loaded->GetExperiencePoints(), 30u);
        EXPECT_EQ(loaded->IsAlive(), !isHardcore);
        EXPECT_EQ(loaded->GetCurrentLife(), isHardcore ? 0 : 50);
        EXPECT_EQ(gGameEngine->GetDialogManager()->GetCurrentDialog() != nullptr, isHardcore) << "his game is over";
        ObjectManager::DestroyObject(loaded);
    }
}

TEST_F(PlayerTest, CountsWhatItKills) {
    const Player& bystander = m_world.Spawn<Player>("hero", {500, 0, 500});
    const unsigned wolf = m_world.Spawn<Monster>("wolf").GetObjectId();
    // The events are sent by hand, so nobody is really hurt. Only the first counts: the killer has
    // to be this player and the dead somebody else.
    EventManager::Send(GameEvent_CreatureDeath{.deadId = wolf, .killerId = m_player->GetObjectId()});
    EventManager::Send(GameEvent_CreatureDeath{.deadId = wolf, .killerId = wolf});
    EventManager::Send(GameEvent_CreatureDeath{.deadId = m_player->GetObjectId(), .killerId = m_player->GetObjectId()});
    EXPECT_EQ(m_player->GetPlayStats().GetNumberOfMonsterKills(), 1u);
    EXPECT_EQ(m_player->GetPlayStats().GetGreatestMonsterKilledName(), "tagWolf");
    EXPECT_EQ(bystander.GetPlayStats().GetNumberOfMonsterKills(), 0u);
}

TEST_F(PlayerTest, LargeDamageStandsInLargeLetters) {
    // The first hit has nothing to be measured against and gets 1. Later ones are sized by those
    // before, here from 0.8 to 1.2. Criticals are measured apart, so the first of them gets 1
    // again.
    EXPECT_FLOAT_EQ(m_player->RegisterCombatTextHit(10), 1);
    EXPECT_FLOAT_EQ(m_player->RegisterCombatTextHit(1000), 1.2f);
    EXPECT_FLOAT_EQ(m_player->RegisterCombatTextHit(1), 0.8f);
    EXPECT_FLOAT_EQ(m_player->RegisterCombatTextHit(0), 0.8f);
    EXPECT_FLOAT_EQ(m_player->RegisterCombatTextCrit(7), 1);
}

TEST_F(PlayerTest, SpeedStaysWithinItsLimits) {
    const float own = m_player->GetBaseCharAttribute(CharAttributeType{12});
    ASSERT_GT(own, 0);
    // The caps at difficulty 0 are 50 and 150 percent of his own speed. At difficulty 1 they are
    // 60 and 0, and the value passes unchanged.
    EXPECT_FLOAT_EQ(m_player->CapRunSpeed(own * 9), own * 1.5f);
    EXPECT_FLOAT_EQ(m_player->CapRunSpeed(0), own * 0.5f);
    EXPECT_FLOAT_EQ(m_player->CapAttackSpeed(99), 99) << "without limits";
    gEngine->GetGameInfo()->SetDifficulty(1);
    EXPECT_FLOAT_EQ(m_player->CapRunSpeed(own * 9), own * 9) << "one limit is none";
}

TEST_F(PlayerTest, TheSameNameGetsTheSameThings) {
    m_player->SetPlayerName(L"Ada");
    m_player->GiveInitialEquipment();
    Player& other = m_world.Spawn<Player>("hero");
    other.SetIsControllingCharacter(true);
    other.SetPlayerName(L"Ada");
    other.GiveInitialEquipment();
    // The seed of the loot follows from the name, so both players get the same things. The ids of
    // their saves must differ all the same.
    EXPECT_EQ(m_player->GetLootStruct().seed, other.GetLootStruct().seed);
    EXPECT_NE(m_player->GetUniqueSaveId(), other.GetUniqueSaveId());
    EXPECT_EQ(m_player->GetInventory().GetInventoryItems().size(), other.GetInventory().GetInventoryItems().size());
}

// --- Copies ----------------------------------------------------------------------------------------------------------

TEST_F(PlayerTest, ItsCopiesWearWhatItWears) {
    constexpr const char* kShieldLine = "    Shield block chance    : 30.00";
    const unsigned club = m_world.Make<Item>("club").GetObjectId();
    const unsigned shield = m_world.Make<Item>("shield").GetObjectId();
    m_player->AttachItemAction(club, EquipLocations::RightHand);
    EXPECT_EQ(m_player->GetItemLevel(), 10u);
    m_player->CreatePaperDoll(false);
    EXPECT_THAT(m_player->GetPaperDollItemMap(), IsEmpty());
    m_player->CreatePaperDoll(true);
    m_player->CreateDisplayPlayer();
    // Put on after both copies were made, so it has to be passed on to them.
    m_player->AttachItemAction(shield, EquipLocations::LeftHand);
    EXPECT_THAT(m_player->GetPlayStats().GetRealTimeLines(), testing::Contains(kShieldLine));
    // The mean of both items, rounded: (10 + 5) / 2 = 7.5 gives 8.
    EXPECT_EQ(m_player->GetItemLevel(), 8u);
    for (const Player* copy : {m_player->GetPaperDoll(), m_player->GetDisplayPlayer()}) {
        ASSERT_NE(copy, nullptr);
        EXPECT_THAT(copy->GetAttachedItems(), SizeIs(2));
        // The copies wear an item of their own in place of the club, not the club itself.
        EXPECT_THAT(copy->GetAttachedItems(), testing::Not(testing::Contains(club)));
    }
    m_world.Frames(5);
    m_player->DetachItemAction(shield);
    EXPECT_THAT(m_player->GetPlayStats().GetRealTimeLines(), testing::Not(testing::Contains(kShieldLine)));
    EXPECT_THAT(m_player->GetPaperDollItemMap(), SizeIs(1));
    EXPECT_THAT(m_player->GetDisplayPlayer()->GetAttachedItems(), SizeIs(1));
}

TEST_F(PlayerTest, ComparingLeavesTheCopyAsItWas) {
    // 7 marks a value that wasn't written. Without a display player CompareItems has to leave it
    // alone.
    float right = 7, rightBare = 7, left = 7, leftBare = 7;
    bool isLeftComparable = false;
    const unsigned club = m_world.Make<Item>("club").GetObjectId();
    const unsigned worn = m_world.Make<Item>("club").GetObjectId();
    m_player->AttachItemAction(worn, EquipLocations::RightHand);
    m_player->CompareItems(club, right, rightBare, left, leftBare, isLeftComparable);
    EXPECT_EQ(right, 7) << "there is nobody to try it on";
    m_player->CreateDisplayPlayer();
    // CompareItems tries the club on the display player. Afterwards he must wear the very same
    // items again, and no object made for the trial may be left.
    const std::vector<unsigned> before = m_player->GetDisplayPlayer()->GetAttachedItems();
    const unsigned numObjects = ObjectManager::GetNumObjects();
    m_player->CompareItems(club, right, rightBare, left, leftBare, isLeftComparable);
    EXPECT_FLOAT_EQ(right, 0) << "the same weapon again";
    EXPECT_FALSE(isLeftComparable);
    EXPECT_EQ(m_player->GetDisplayPlayer()->GetAttachedItems(), before);
    EXPECT_EQ(ObjectManager::GetNumObjects(), numObjects);
}

// --- Other machines --------------------------------------------------------------------------------------------------

TEST_F(PlayerTest, TravelsWhole) {
    m_player->SetPlayerName(L"Ada");
    m_player->SetCharLevel(9);
    m_player->SetCurrentMoney(77);
    for (int i = 0; i < 2; ++i)
        m_player->GetInventory().AddItemToInventory(ObjectManager::CreateObjectFromFile("coat")->GetObjectId(), true);
    const std::unique_ptr<NetPacket> packet(m_player->CreateSpawnNetPacket());
    NetPacketOutBuffer out(packet.get());
    m_player->WriteReplicationData(out);
    const int size = static_cast<int>(out.Done());
    std::vector<unsigned char> data(packet->GetOutBuffer(), packet->GetOutBuffer() + size);
    // Walks a copy of the list, since removing an item changes the list itself.
    for (const unsigned itemId : std::vector(m_player->GetInventory().GetInventoryItems())) {
        m_player->GetInventory().RemoveItemFromInventory(itemId);  // its id is needed on the other machine
        ObjectManager::DestroyObject(itemId);
    }

    Player& copy = m_world.Spawn<Player>("hero", {100, 0, 100});
    // Each shorter piece of the packet must be reported as failed. Only the last round has all
    // bytes, and its data are what ApplyReplicationData uses below.
    for (int length = 0; length <= size; ++length) {
        // New in each round, so no failure is carried over. The inner braces end the buffer before
        // the header is looked at.
        NetPacketHeader header;
        {
            NetPacketInBuffer in(&header, data.data(), length);
            copy.ReadReplicationData(in);
        }
        EXPECT_EQ(header.failed, length < size) << length;
    }
    copy.ApplyReplicationData();
    EXPECT_EQ(copy.GetPlayerName(), L"Ada");
    EXPECT_EQ(copy.GetCharLevel(), 9u);
    EXPECT_EQ(copy.GetCurrentMoney(), 77u);
    // The copy was spawned at (100, 0, 100), so its place must have come with the packet.
    EXPECT_EQ(copy.GetCoords(), m_player->GetCoords());
    EXPECT_THAT(copy.GetInventory().GetInventoryItems(), SizeIs(2));
    // The first call has used up the data; a second one has to find none and log it.
    copy.ApplyReplicationData();
    EXPECT_TRUE(m_world.HasLogged("Attempt to apply NULL replication data."));
}

}  // namespace
}  // namespace GAME
