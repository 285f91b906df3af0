/*
 * Exercises gGameEngine, which TestWorld starts together with the engine: its life cycle, seeds,
 * network roles, ticks, constants from the record, factions, pet bonuses, quest scripts, bans and
 * the work it shares with the loot worker. Tests that need other constants pass a record to
 * TestWorld, because it must be there when the game engine starts. Time passes only when a test
 * calls Frame or Frames, and several effects, such as answers to dialogs, are looked at only after
 * such a frame. InitializeObjects and ShutdownObjects replace the game engine while the engine
 * itself goes on.
 */
#include <gmock/gmock.h>

#include <atomic>
#include <cmath>
#include <fstream>
#include <set>
#include <thread>

#include "engine/core/AsyncWorker.h"
#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Singleton.h"
#include "engine/graphics/Cue.h"
#include "engine/objects/ObjectManager.h"
#include "game/attributes/character/CharAttribute.h"
#include "game/attributes/character/CharAttributeAccumulator.h"
#include "game/core/DialogManager.h"
#include "game/core/GameEngine.h"
#include "game/core/SimulationInformation.h"
#include "game/core/rules/PetBonuses.h"
#include "game/factions/FactionPack.h"
#include "game/foundation/GameText.h"
#include "game/items/Item.h"
#include "game/items/RandomizerWeightModifiers.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/Player.h"
#include "game/quests/Quest2Repository.h"
#include "game/skills/SkillProfile.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

using testing::ElementsAre;

// The player is registered by its object id, so it has to be spawned first.
void SetMainPlayer(Player& player) { gGameEngine->GetPlayerManagerClient()->SetMainPlayer(player.GetObjectId()); }

TEST(GameEngineTest, StartsAndEndsInPairs) {
    for (int run = 0; run < 2; ++run) {
        TestWorld world;
        GameEngine* first = gGameEngine;
        // TestWorld has already started the game engine, so this is the second start.
        InitializeObjects();
        EXPECT_EQ(gGameEngine, first) << "a second start does nothing";
        world.Frames(60);

        ShutdownObjects();
        EXPECT_EQ(gGameEngine, nullptr);
        EXPECT_FALSE(Singleton<Quest2Repository>::HasInstantiated()) << "it would outlive the engine";
        // A second end has to be harmless as well, and a start after it has to work.
        ShutdownObjects();
        InitializeObjects();
        ASSERT_NE(gGameEngine, nullptr);
        // The 60 frames ran before the shutdown; the count starts again because this is a new game
        // engine.
        EXPECT_EQ(gGameEngine->GetTickCount(), 0u);
    }
}

TEST(GameEngineTest, ANewCharacterHasSeenNothingOfTheTutorial) {
    TestWorld world;
    gGameEngine->UnlockTutorialPage(5, false);
    gGameEngine->GetTutorialProgress().potionPickedUp = true;
    // Leaving the game stands for the change to another character here: the game engine lives on,
    // so whatever it holds for the character must be cleared explicitly.
    gGameEngine->ExitPlayingMode();
    EXPECT_THAT(gGameEngine->GetUnlockedTutorialPages(), testing::IsEmpty());
    EXPECT_FALSE(gGameEngine->GetTutorialProgress().potionPickedUp);
}

TEST(GameEngineTest, TheNextGameBeginsWithoutTheNoticesOfTheLast) {
    TestWorld world;
    gGameEngine->AddUINotification(UINotification::kNotice, L"The chest is busy.", false);
    gEngine->ShowCinematicText(L"Boss killed", L"300", CinematicTextType::Bonus, {});
    gGameEngine->ExitPlayingMode();
    EXPECT_THAT(gGameEngine->GetUINotifications(), testing::IsEmpty());
    EXPECT_TRUE(gEngine->GetCinematicTexts().empty());
}

// The unique things of a world and the random values of its quests follow from the seed.
TEST(GameEngineTest, EachGameHasASeedOfItsOwnUnlessItsHostSetsOne) {
    constexpr unsigned kOwnSeed = 7, kServersSeed = 99;
    std::vector<unsigned> seeds[2];
    // Each round is a program of its own with a fresh engine; the two lists are compared at the
    // end.
    for (std::vector<unsigned>& run : seeds) {
        TestWorld world;
        GameInfo& game = *gEngine->GetGameInfo();
        // Notes the seed of the running game, then ends it, which gives the next game its seed.
        const auto end = [&run] {
            run.push_back(gGameEngine->GetGeneralPurposeRandomSeed());
            gGameEngine->ExitPlayingMode();
        };
        for (int i = 0; i < 4; ++i) end();
        const GameSettings settings = game.GetSettings();
        game.SetSettings({.seed = kServersSeed});  // as a client, until it leaves
        gGameEngine->ExitPlayingMode();
        // A seed that was set stays when the game ends; it isn't replaced by a new one. It isn't
        // noted in run, as it comes from outside.
        EXPECT_EQ(game.GetSeed(), kServersSeed);
        // With the former settings back, the sequence of own seeds goes on.
        game.SetSettings(settings);
        for (int i = 0; i < 2; ++i) end();
        // The 4 games before the visit to the server and the 2 after it have 6 different seeds, so
        // the visit doesn't make the sequence start over.
        EXPECT_EQ(std::set(run.begin(), run.end()).size(), run.size());

        // The list is built once, before the first round, so the first value is the seed of the
        // game that is running at this point. Setting it explicitly keeps it for the games that
        // follow.
        for (const unsigned seed : {game.GetSeed(), kOwnSeed}) {  // that of the running game can be kept, too
            game.SetSeed(seed);
            for (int i = 0; i < 2; ++i) end();
            EXPECT_EQ(game.GetSeed(), seed);
        }
    }
    EXPECT_EQ(seeds[0], seeds[1]) << "both programs began with the same seed";
}

TEST(GameEngineTest, TheRoleDecidesWhoDecides) {
    TestWorld world;
    GameEngineNetworkInterface* inbound = gGameEngine->GetInboundNetworkInterface();
    const auto* clientServices = gGameEngine->GetClientServices();
    const auto* serverServices = gGameEngine->GetServerServices();
    // Compare by pointer: the interface for sending is the inbound one itself, so nothing travels
    // in between.
    EXPECT_EQ(gGameEngine->GetNetworkInterface(), inbound) << "in single player every message is applied at once";
    EXPECT_TRUE(gGameEngine->IsServerOrSingle());

    gGameEngine->SetAsNetworkServer();
    // A server sends through another interface but still decides by itself, so its server services
    // stay.
    EXPECT_NE(gGameEngine->GetNetworkInterface(), inbound);
    EXPECT_EQ(gGameEngine->GetServerServices(), serverServices);
    EXPECT_TRUE(gGameEngine->IsServerOrSingle());

    gGameEngine->SetAsNetworkClient();
    EXPECT_NE(gGameEngine->GetNetworkInterface(), inbound);
    // A client has its server services exchanged as well and has no server-side player manager, so
    // callers must check that pointer for null.
    EXPECT_NE(gGameEngine->GetServerServices(), serverServices);
    EXPECT_EQ(gGameEngine->GetClientServices(), clientServices);
    EXPECT_FALSE(gGameEngine->IsServerOrSingle());
    EXPECT_EQ(gGameEngine->GetPlayerManagerServer(), nullptr);

    // Returns to single player, with messages applied directly again.
    gGameEngine->SetAsNetworkStub();
    EXPECT_EQ(gGameEngine->GetNetworkInterface(), inbound);
}

TEST(GameEngineTest, TicksOnceASecondAndCatchesUp) {
    TestWorld world;
    // 2500 ms give two ticks in a single frame and leave 500. Another 499 make 999, still short of
    // a tick, and the last millisecond completes the third.
    world.Frame(2500);
    EXPECT_EQ(gGameEngine->GetTickCount(), 2u);
    world.Frame(499);
    EXPECT_EQ(gGameEngine->GetTickCount(), 2u);
    world.Frame(1);
    EXPECT_EQ(gGameEngine->GetTickCount(), 3u) << "the half second was kept";
    gEngine->SetPaused(true);
    world.Frame(5000);
    EXPECT_EQ(gGameEngine->GetTickCount(), 3u);
}

TEST(GameEngineTest, SurvivalGamesGrowHarderUpToALimit) {
    // One step every 10 seconds, and no more than 2 steps.
    TestWorld world({.gameEngine = {{"survivalRampTime", 10}, {"survivalRampMax", 2}}});
    std::vector<GameEvent_DifficultyRampLevel>& levels = world.Capture<GameEvent_DifficultyRampLevel>();
    world.Frames(30, 1000);
    EXPECT_EQ(gGameEngine->GetDifficultyRamp(), 0u) << "not a survival game";

    gEngine->GetGameInfo()->SetMode(1);
    gGameEngine->SetAsNetworkClient();
    world.Frames(30, 1000);
    EXPECT_EQ(gGameEngine->GetDifficultyRamp(), 0u) << "clients hear of it";

    gGameEngine->SetAsNetworkStub();
    // Nine seconds are short of the first step. This also shows that the 60 seconds before,
    // outside survival and as a client, were not saved up.
    world.Frames(9, 1000);
    EXPECT_EQ(gGameEngine->GetDifficultyRamp(), 0u);
    // 39 seconds would be enough for 3 steps, but the limit holds the ramp at 2.
    world.Frames(30, 1000);
    EXPECT_EQ(gGameEngine->GetDifficultyRamp(), 2u);
    // An event is sent per step and none once the limit is reached.
    ASSERT_EQ(levels.size(), 2u);
    EXPECT_EQ(levels[1].level, 2);
    EXPECT_TRUE(world.HasLogged("Increasing survival difficulty ramp to 1!"));
}

TEST(GameEngineTest, ConstantsHaveTheirDefaults) {
    TestWorld world;
    EXPECT_FLOAT_EQ(gGameEngine->GetMeleeRange(), 0.4f);
    EXPECT_EQ(gGameEngine->GetCombatIdleTime(), 3000);
    EXPECT_TRUE(std::isinf(gGameEngine->GetAbsMaxDamageScaling())) << "without a limit every damage is beyond it";
    EXPECT_THAT(gGameEngine->GetDamageMagnitude(), ElementsAre(100.0f));
    EXPECT_EQ(gGameEngine->GetCritTextStyle(3), "hitStyle");
    EXPECT_EQ(gGameEngine->GetSkillMasteryLevel(1), 0u);
    EXPECT_EQ(gGameEngine->GetConstants().itemCostName, "records/game/itemcostformulas.dbr");
}

TEST(GameEngineTest, ConstantsComeFromTheRecord) {
    TestWorld world({.gameEngine = {{"combatIdleTime", 1.5},
                                    {"absMaxDamageScaling", 400},
                                    {"critStyle", {"first", "second"}},
                                    {"skillMasteryTierLevel", {1, 5, 10}}}});
    // The record gives seconds, the game engine milliseconds: 1.5 becomes 1500.
    EXPECT_EQ(gGameEngine->GetCombatIdleTime(), 1500);
    // The reciprocal of the record's value is kept, 1 / 400 = 0.0025, so a larger limit gives a
    // smaller factor.
    EXPECT_FLOAT_EQ(gGameEngine->GetAbsMaxDamageScaling(), 1 / 400.0f);
    EXPECT_EQ(gGameEngine->GetCritTextStyle(1), "second");
    // An index past the end of the list takes the first style.
    EXPECT_EQ(gGameEngine->GetCritTextStyle(2), "first");
    // Tiers count from 1: tier 0 needs nothing, tier 2 takes the second value, and a tier past the
    // end takes the last one, 10.
    EXPECT_EQ(gGameEngine->GetSkillMasteryLevel(0), 0u);
    EXPECT_EQ(gGameEngine->GetSkillMasteryLevel(2), 5u);
    EXPECT_EQ(gGameEngine->GetSkillMasteryLevel(9), 10u);
}

TEST(GameEngineTest, KindsOfItemsAndMonstersHaveNamesColoursAndLoot) {
    TestWorld world({.gameEngine = {{"rareItemColor", "^g"},
                                    {"artifactFormulaItemSparkle", "sparkle"},
                                    {"brokenOnlyModifierHero", -100},
                                    {"rarePrefixOnlyModifierChestBoss", 40}}});
    EXPECT_EQ(GameEngine::ResolveItemClassificationEnum("ArtifactFormula"), ItemClassification::ArtifactFormula);
    // An unknown or empty name falls back to Common instead of failing.
    EXPECT_EQ(GameEngine::ResolveItemClassificationEnum("Nonsense"), ItemClassification::Common);
    EXPECT_EQ(GameEngine::ResolveItemClassificationEnum(""), ItemClassification::Common);
    EXPECT_EQ(GameEngine::ResolveMonsterClassificationEnum("Boss"), MonsterClassification::Boss);
    EXPECT_EQ(gGameEngine->GetItemColorText(ItemClassification::Rare), L"^g");
    // Numbers outside the enum are allowed here: a colour comes back empty, and the text class
    // below falls back to that of common items.
    EXPECT_EQ(gGameEngine->GetItemColorText(static_cast<ItemClassification>(99)), L"");
    EXPECT_EQ(gGameEngine->GetItemSparkleName(ItemClassification::ArtifactFormula), "sparkle");
    EXPECT_EQ(gGameEngine->GetItemTextClass(ItemClassification::Scroll), GameTextClass::ItemNameScroll);
    EXPECT_EQ(gGameEngine->GetItemTextClass(static_cast<ItemClassification>(-1)), GameTextClass::ItemNameCommon);

    // The 7 shows whether the call writes to the modifiers at all.
    RandomizerWeightModifiers modifiers{.noPrefixNoSuffix = 7};
    gGameEngine->GetMonsterLootWeightModifiers(MonsterClassification::Common, modifiers);
    EXPECT_EQ(modifiers.noPrefixNoSuffix, 7) << "the record says nothing about common monsters";
    gGameEngine->GetMonsterLootWeightModifiers(MonsterClassification::Hero, modifiers);
    // For heroes the record has an entry, so the whole set is written: the 7 gives way to 0
    // although only brokenOnly was given.
    EXPECT_EQ(modifiers.noPrefixNoSuffix, 0);
    EXPECT_EQ(modifiers.brokenOnly, -100);
    gGameEngine->GetChestLootWeightModifiers(ChestClassification::Boss, modifiers);
    EXPECT_EQ(modifiers.rarePrefixOnly, 40);
}

TEST(GameEngineTest, APairOfMasteriesIsOneClass) {
    TestWorld world;
    EXPECT_EQ(gGameEngine->GetClassTag(0), "tagSkillClassName01");
    // Masteries count from 0 but tags from 1, with two digits each: 7 and 8 give 0809. The smaller
    // number comes first, so the order of choice doesn't matter.
    EXPECT_EQ(gGameEngine->GetClassTag(7, 8), "tagSkillClassName0809");
    EXPECT_EQ(gGameEngine->GetClassTag(8, 7), "tagSkillClassName0809");
    // There is no tag for index 9, while 8 still has one.
    EXPECT_EQ(gGameEngine->GetClassTag(9), "");
}

TEST(GameEngineTest, ChallengesTakeTheirFirstRowPastTheEnd) {
    TestWorld world({.gameEngine = {{"challengeSpawnMax", {1, 2}}, {"survivalChallengeSpawnMax", 9}}});
    const GameAdjustment& adjustment = gGameEngine->GetChallengeAdjustment();
    EXPECT_EQ(adjustment.GetRow(1).spawnMax, 2);
    // Two values were given, so row 2 is past the end and takes the value of row 0, not that of
    // the last row.
    EXPECT_EQ(adjustment.GetRow(2).spawnMax, 1);
    gEngine->GetGameInfo()->SetMode(1);
    // The adjustment is fetched again because the mode decides which one is returned; the
    // reference from above belongs to the normal game.
    EXPECT_EQ(gGameEngine->GetChallengeAdjustment().GetRow(0).spawnMax, 9);
}

TEST(GameEngineTest, StandingsLieInFactionLevels) {
    TestWorld world({.gameEngine = {{"factionLevelValues", {-2000, -500, 0, 1500}},
                                    {"factionLevelTags", {"nemesis", "hated", "neutral", "liked"}},
                                    {"factionLevelNegativeTags", {"", "loathed"}},
                                    {"factionLevelDiscounts", {1.0, 1.0, 1.0, 0.8}},
                                    {"hiddenFactions", {"beasts"}},
                                    {"noReputationGainFactions", {"outlaws"}}}});
    struct Case {
        float standing;
        int level;
        const char* tag;
        int lower, upper;
    };
    // A level begins exactly at its threshold: -500 is level 1 already, and 1499 is still level 2.
    // The negative tag wins where it isn't empty, hence "loathed" for level 1 but "nemesis" for
    // level 0. The top level has 1500 as both bounds. Below the lowest threshold there is no
    // level: -1, an empty tag and bounds of 0.
    for (const Case& c :
         {Case{-2000, 0, "nemesis", -2000, -500}, Case{-500, 1, "loathed", -500, 0}, Case{1499, 2, "neutral", 0, 1500},
          Case{9999, 3, "liked", 1500, 1500}, Case{-3000, -1, "", 0, 0}}) {
        std::string tag;
        int lower, upper;
        gGameEngine->GetFactionLevelTag(c.standing, tag);
        gGameEngine->GetFactionLevelBounds(c.standing, lower, upper);
        EXPECT_EQ(gGameEngine->FactionValueToLevel(c.standing), c.level) << c.standing;
        EXPECT_EQ(tag, c.tag) << c.standing;
        EXPECT_EQ(lower, c.lower) << c.standing;
        EXPECT_EQ(upper, c.upper) << c.standing;
    }
    // The highest threshold is also the highest standing that can be reached.
    EXPECT_EQ(gGameEngine->FactionClamp(1e9f), 1500);
    // The case of the name doesn't matter, and the answer is the threshold of the level, not its
    // index.
    EXPECT_EQ(gGameEngine->GetFactionLevelValue("HATED"), -500);
    EXPECT_EQ(gGameEngine->GetFactionLevelValue("Friendly"), -1) << "the record has four levels";
    // 2000 lies in level 3, whose discount is the fourth value.
    EXPECT_FLOAT_EQ(gGameEngine->GetFactionDiscountMultiplier(2000), 0.8f);
    EXPECT_TRUE(gGameEngine->IsHiddenFaction(FactionType::Beasts));
    EXPECT_FALSE(gGameEngine->IsReputationGainPossible(FactionType::Outlaws));
}

TEST(GameEngineTest, PetBonusesWaitUntilTheGameIsEnabled) {
    TestWorld world;
    world.Record("bonus", {{"characterLife", 50}, {"petTypeNames", {"wolf"}}});
    // The two bonuses differ only in their seed, so removing one has to compare the seed as well.
    // These calls come before the game is enabled and are held back; the removal cancels the first
    // installation while it waits.
    gGameEngine->InstallPetBonus(7, "bonus", 1, 0, 1);
    gGameEngine->InstallPetBonus(7, "bonus", 2, 0, 1);
    gGameEngine->UninstallPetBonus(7, "bonus", 1, 0, 1);
    EXPECT_TRUE(gGameEngine->GetPetBonuses().GetActive().empty());

    gGameEngine->EnableGameEngine();
    ASSERT_EQ(gGameEngine->GetPetBonuses().GetActive().size(), 1u);
    EXPECT_EQ(gGameEngine->GetPetBonuses().GetActive().front().entry.seed, 2u);

    // Adds the pet bonuses of one leader to an empty accumulator, so a result of 0 means that none
    // applied.
    const auto getLife = [](unsigned leader, const std::vector<std::string>& petTypes) {
        CharAttributeAccumulator accumulator;
        gGameEngine->ContributePetBonusCharAttributes(leader, petTypes, accumulator);
        return accumulator.GetValue(CharAttributeType::Life);
    };
    // One matching type is enough, whatever its case.
    EXPECT_EQ(getLife(7, {"Bear", "Wolf"}), 50);
    EXPECT_EQ(getLife(7, {"Bear"}), 0);
    EXPECT_EQ(getLife(7, {}), 0) << "the bonus isn't for all pets";
    EXPECT_EQ(getLife(8, {"wolf"}), 0);

    gGameEngine->UninstallPetBonus(7, "bonus", 2, 0, 1);
    EXPECT_TRUE(gGameEngine->GetPetBonuses().GetActive().empty());
}

TEST(GameEngineTest, PicksOneOfTheObjectsThatAreLeft) {
    TestWorld world;
    gGameEngine->GetRandomGen().SetSeed(1);
    for (int i = 0; i < 20; ++i) EXPECT_THAT(gGameEngine->PickObject({1, 2, 3}, {2}), testing::AnyOf(1u, 3u));
    const unsigned state = gGameEngine->GetRandomGen().GetState();
    // With every candidate excluded the answer is 0, which callers have to treat as no object. The
    // generator must not advance, or later draws from the same seed would differ.
    EXPECT_EQ(gGameEngine->PickObject({1, 2}, {2, 1}), 0u);
    EXPECT_EQ(gGameEngine->GetRandomGen().GetState(), state) << "nothing was drawn";
}

TEST(GameEngineTest, ScriptsHearOfQuestEvents) {
    TestWorld world({.files = {{"scripts/main.lua",
                                "function QuestEventDispatch(name) if name == 'bad' then error('no ' .. name) end "
                                "heard = name end"}}});
    // No script has run yet, so the missing function is reported in the log and the call returns.
    gGameEngine->QuestCommandEvent("early");
    EXPECT_TRUE(world.HasLogged("QuestCommandEvent: Lua function 'QuestEventDispatch' does not exist!"));

    ASSERT_TRUE(gEngine->RunScript("scripts/main.lua"));
    gGameEngine->PostLuaInitialize();
    world.ClearLogs();
    // The percent sign has to reach the script as plain text; the name must not be used as a
    // format. An empty log shows that both events went through.
    gGameEngine->QuestCommandEvent("bridge %s");
    gGameEngine->QuestCommandGlobalEvent("flood");
    EXPECT_TRUE(world.GetLog().empty());
    // The script raises an error for this name. It is caught and logged with the script's own
    // message, and the game goes on.
    gGameEngine->QuestCommandEvent("bad");
    EXPECT_TRUE(world.HasLogged("QuestCommandEvent: failed!\n"));
    EXPECT_TRUE(world.HasLogged("no bad"));
    gGameEngine->PreLuaShutdown();
}

TEST(GameEngineTest, ActionsAskWhatRuns) {
    TestWorld world;
    constexpr int kMove = 4, kAttack = 8, kDie = 15;
    // The wanted action comes first, the running one second. The order matters: attacking while
    // dying is refused, dying while attacking is allowed.
    EXPECT_EQ(gGameEngine->CheckPlayerAction(kMove, 0), CharacterActionPermission::Allow);
    EXPECT_EQ(gGameEngine->CheckPlayerAction(kMove, kAttack), CharacterActionPermission::AskRunning);
    EXPECT_EQ(gGameEngine->CheckPlayerAction(kAttack, kDie), CharacterActionPermission::Refuse);
    EXPECT_EQ(gGameEngine->CheckPlayerAction(kDie, kAttack), CharacterActionPermission::Allow);
    // A number outside the known actions is refused in either place, so it can't reach past the
    // table of permissions.
    EXPECT_EQ(gGameEngine->CheckPlayerAction(24, 0), CharacterActionPermission::Refuse);
    EXPECT_EQ(gGameEngine->CheckPlayerAction(0, -1), CharacterActionPermission::Refuse);
}

TEST(GameEngineTest, SkillsOfOneRecordShareAProfile) {
    TestWorld world;
    const Name name("records/skills/strike.dbr");
    const SkillProfile* none = gGameEngine->GetNullSkillResource();
    // Asking doesn't load: until LoadSkillResource has run for the name, the answer is the shared
    // null profile, not a null pointer.
    EXPECT_EQ(gGameEngine->GetSkillResource(name), none);
    const SkillProfile* profile = gGameEngine->LoadSkillResource(name, {{"skillDisplayName", "tagStrike"}}, 1);
    EXPECT_NE(profile, none);
    // The name alone identifies the profile; different properties don't lead to a second one.
    EXPECT_EQ(gGameEngine->LoadSkillResource(name, {}, 2), profile);
    EXPECT_EQ(gGameEngine->GetSkillResource(name), profile);
}

TEST(GameEngineTest, TheHostsPlayerConfirmsABan) {
    TestWorld world;
    // The host's number is in the upper bits, from bit 28 on: this is host 2, as the log line
    // names it.
    constexpr unsigned kGuest = 2u << 28 | 5;
    PlayerNetBasicInfo guest;
    guest.heartbeat.playerId = kGuest;
    guest.name = L"Mallory";
    // Makes the name known, which the question and the log line take from the player list.
    gGameEngine->GetPlayerManagerClient()->HandlePlayerUpdate({guest});
    world.Text("tagMPQuestionBan", L"Ban %s?");

    gGameEngine->BanPlayer(kGuest, true);
    ASSERT_NE(gGameEngine->GetDialogManager()->GetCurrentDialog(), nullptr);
    EXPECT_EQ(gGameEngine->GetDialogManager()->GetCurrentDialog()->text, L"Ban Mallory?");
    // Answer 0 declines. The frame is needed before looking at the log, as the answer is acted on
    // there.
    gGameEngine->GetDialogManager()->Answer(0);
    world.Frame();
    EXPECT_FALSE(world.HasLogged("Banning"));

    gGameEngine->BanPlayer(kGuest, true);
    gGameEngine->GetDialogManager()->Answer(1);
    world.Frame();
    EXPECT_TRUE(world.HasLogged("Banning Host 2 (Mallory)"));

    world.ClearLogs();
    // The same lower bits as the guest but another host, so the two must be told apart by the
    // upper bits. This player isn't in the list and so has no name.
    constexpr unsigned kOther = 3u << 28 | 5;
    // Two questions wait at once. The first, about host 3, is confirmed and the second declined;
    // then a third about the guest is opened before any frame has handled the answers. It must not
    // pick up the yes meant for host 3.
    gGameEngine->BanPlayer(kOther, true);
    gGameEngine->BanPlayer(kGuest, true);
    gGameEngine->GetDialogManager()->Answer(1);
    gGameEngine->GetDialogManager()->Answer(0);
    gGameEngine->BanPlayer(kGuest, true);
    world.Frames(2);
    EXPECT_TRUE(world.HasLogged("Banning Host 3"));
    EXPECT_FALSE(world.HasLogged("Banning Host 2")) << "each answer is that to its own question";
}

TEST(GameEngineTest, WinningUnlocksTheNextDifficulty) {
    TestWorld world;
    world.Record("hero", {{"Class", "Player"}});
    Player& player = world.Spawn<Player>("hero");
    SetMainPlayer(player);
    GameInfo& game = *gEngine->GetGameInfo();
    gGameEngine->GameWon(player.GetObjectId());
    // Winning on difficulty 0 records 1, the difficulty that is now open.
    EXPECT_EQ(player.GetGreatestDifficultyCompleted(), 1);
    EXPECT_TRUE(gGameEngine->GetPlayerUnlockedLevel());

    game.SetDifficulty(2);
    // The answer depends on the current difficulty: 1 is enough while playing on 0, but not on 2.
    EXPECT_FALSE(gGameEngine->GetPlayerUnlockedLevel());
    gGameEngine->GameWon(player.GetObjectId());
    // There is nothing above 2, so winning there records 2 and not 3.
    EXPECT_EQ(player.GetGreatestDifficultyCompleted(), 2);
    EXPECT_TRUE(gGameEngine->GetPlayerUnlockedLevel());

    game.SetDifficulty(0);
    // By itself, completing difficulty 0 would record 1; the greater value stays.
    gGameEngine->SetPlayerCompletedLevel(true);
    EXPECT_EQ(player.GetGreatestDifficultyCompleted(), 2) << "an easier game takes nothing back";
}

TEST(GameEngineTest, DroppedItemsAreCountedAndExported) {
    TestWorld world;
    world.Record("axe", {{"Class", "Item"}, {"itemClassification", "Rare"}});
    // The quotation marks in the suffix have to be escaped in the exported table.
    const unsigned axeId = Item::CreateItem({.baseName = "axe", .suffixName = "of \"Ire\""})->GetObjectId();
    SimulationInformation& counts = gGameEngine->GetSimulationInformation();
    counts.CountItem(axeId);
    counts.CountItem(axeId);
    // No object has this id, so nothing is counted and no row appears for it.
    counts.CountItem(12345);
    // The counts must hold the names themselves, since the item is gone before the export.
    ObjectManager::DestroyObject(axeId);

    const std::string path = world.GetUserFolder() + "/counts.csv";
    const auto exportCounts = [&] {
        EXPECT_TRUE(counts.Export(path));
        std::ifstream file(path);
        return std::string(std::istreambuf_iterator<char>(file), {});
    };
    // Both drops share a row. The missing prefix leaves an empty field, and the suffix is put in
    // quotes with its own quotes doubled.
    EXPECT_EQ(exportCounts(), "record,prefix,suffix,classification,count\naxe,,\"of \"\"Ire\"\"\",Rare,2\n");
    EXPECT_EQ(exportCounts(), "record,prefix,suffix,classification,count\n") << "the counts began anew";
}

// Asks for the players on the worker's thread. The result is written before isDone is set, so
// whoever has seen isDone may read info without a lock.
struct AskForPlayers final : IAsyncJob {
    void Run() override {
        gGameEngine->GetPlayerInfo(info);
        isDone = true;
        isDone.notify_one();
    }
    PlayerInfo info;
    std::atomic<bool> isDone = false;
};

TEST(GameEngineTest, TheLootWorkerGetsThePlayersAsTheGameLastAsked) {
    TestWorld world({.workerThread = true});
    world.Record("hero", {{"Class", "Player"}});
    Player& player = world.Spawn<Player>("hero");
    player.SetCharLevel(12);
    SetMainPlayer(player);
    gEngine->GetGameInfo()->SetDifficulty(1);
    PlayerInfo info;
    // Asking on the game's thread also stores the answer for the worker.
    gGameEngine->GetPlayerInfo(info);
    EXPECT_EQ(info.averagePlayerLevel, 12u);

    // The level changes without the game asking again, so the worker must still see 12. It gets
    // the stored answer and doesn't touch the player, which the game may be changing at that time.
    player.SetCharLevel(20);
    AskForPlayers job;
    gEngine->GetAsyncWorker()->AddJob(&job);
    // Blocks while isDone is false. The job is on the stack and the worker has only its address,
    // so the test must not go on before it has run.
    job.isDone.wait(false);
    EXPECT_EQ(job.info.averagePlayerLevel, 12u);
    EXPECT_EQ(job.info.numberOfPlayers, 1u);
    EXPECT_EQ(job.info.gameDifficulty, 1u);
}

// Loot asks the game engine for the players and for what has dropped.
TEST(GameEngineTest, JobsWaitForTheNextGameWhenItEnds) {
    // Counts its start first, then sleeps, so that the test can end the game while the job is in
    // the middle of its run. Only afterwards does it check that the game engine still exists.
    struct Loot : IAsyncJob {
        void Run() override {
            ++runs;
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            hadGame = hadGame && gGameEngine;
        }
        std::atomic<int> runs = 0;
        std::atomic<bool> hadGame = true;
    };
    for (const bool hasThread : {true, false}) {
        // Declared before the world, so the jobs outlive the worker that holds their addresses.
        Loot running, waiting;
        TestWorld world({.workerThread = hasThread});
        AsyncWorker& worker = *gEngine->GetAsyncWorker();
        worker.AddJob(&running);
        // Without a thread, jobs run within a frame, so one is needed to start the job.
        if (!hasThread) world.Frame();
        while (running.runs == 0) std::this_thread::yield();
        // Has to wait for the job that has just started; otherwise the job would find gGameEngine
        // null after its sleep.
        ShutdownObjects();
        worker.AddJob(&waiting);
        // There is no game engine now, so the next frame must not call a game update.
        gEngine->SetGameUpdate({});
        world.Frame();
        // Gives a worker thread time to take the job by mistake, which the count would then show.
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        EXPECT_EQ(waiting.runs, 0) << hasThread;
        EXPECT_TRUE(running.hadGame) << hasThread;

        // A new game lets the held-back job run, on the thread or in the next frame.
        InitializeObjects();
        world.Frame();
        while (waiting.runs == 0) std::this_thread::yield();
        // The count rises when the job starts, not when it ends. The shutdown waits for the end,
        // so hadGame has its final value when it is checked.
        ShutdownObjects();
        EXPECT_TRUE(waiting.hadGame) << hasThread;
    }
}

}  // namespace
}  // namespace GAME
