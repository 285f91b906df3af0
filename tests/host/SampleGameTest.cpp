/*
 * Plays the sample game from start to end inside the test process and compares the story and the
 * complaints it tells with what a player should read. The tests of the fixture go through Play,
 * which leaves its result in the fixture's members, and ChangeData hands Play a data folder that
 * differs in one text. The tests on the data itself skip that and make records, a stage or a
 * single blow directly, while the last two read command lines without a game. Paths such as "data"
 * are relative, so the tests must start in the folder that holds it.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <regex>
#include <sstream>

#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/combat/CombatAttribute.h"
#include "game/core/GameEngine.h"
#include "game/player/Player.h"
#include "game/world/FixedDoor.h"
#include "host/CharacterFile.h"
#include "host/Run.h"
#include "host/SampleGame.h"
#include "host/Stage.h"
#include "host/scenes/Vale.h"
#include "tests/TestWorld.h"
#include "tests/host/TemporaryFolder.h"

namespace GAME::sample {
namespace {

using testing::HasSubstr;
using testing::IsEmpty;

class SampleGameTest : public testing::Test {
protected:
    // Each call overwrites m_story and m_errors, so a test that compares two runs has to copy the
    // first story.
    int Play(const HostSettings& settings) {
        std::ostringstream story, errors;
        const int exitCode = PlaySampleGame(settings, story, errors);
        // The story is cut where it begins to tell how long a frame took, because such a time
        // differs between two runs of one seed. Without that phrase find gives npos, and substr
        // keeps the whole story.
        m_story = story.str().substr(0, story.str().find("a frame took"));
        m_errors = errors.str();
        return exitCode;
    }

    // The sample's data, with one text of one file replaced.
    std::string ChangeData(const std::string& file, const std::string& from, const std::string& to) {
        using enum std::filesystem::copy_options;
        // The whole of the data is copied again on each call, which undoes the change of an
        // earlier call to the same folder. Files that the data doesn't have, such as boar.dbr
        // below, stay.
        std::filesystem::copy("data", m_folder.GetPath(), recursive | overwrite_existing);
        std::string text = m_folder.Read(file);
        // Replaces the first occurrence alone. If the text is no longer in the file, find gives
        // npos and replace throws std::out_of_range, so a test can't go on with unchanged data
        // unnoticed.
        m_folder.Write(file, text.replace(text.find(from), from.size(), to));
        return m_folder.GetPath();
    }

    TemporaryFolder m_folder;
    std::string m_story, m_errors;
};

TEST_F(SampleGameTest, TellsEverythingInItsOrderOnAboutAPage) {
    const char* const milestones[] = {"== The village ==",
                                      "New quest",
                                      "| Moor Sword | ",
                                      "Hearth",
                                      "== The way ==",
                                      "a Tallow Candle",
                                      " gold, an Emberstone and a Health Potion",
                                      "a wolf howls",
                                      "== The pack ==",
                                      "uses Call Hound",
                                      "uses Barkskin",
                                      "uses Ember Bolt",
                                      "drinks a potion",
                                      "Magical Amulet",
                                      "Heavy Blow",
                                      "== The boss ==",
                                      "The Fen Beast kills Anna.",
                                      "She wakes",
                                      "kills the Fen Beast",
                                      "gravestone",
                                      "1 devotion point",
                                      "== Home ==",
                                      "Reward",
                                      "Formula learned",
                                      "| Emberstone | ",
                                      "makes a Fenward Talisman",
                                      " gold for it",
                                      "Wick",
                                      "== The next day ==",
                                      "She wakes at level 2",
                                      ", a death",
                                      "(Friendly)",
                                      "Good morning"};
    // The order of the milestones and the length have to hold whatever a seed makes of the run.
    for (const int seed : {1, 2, 3}) {
        ASSERT_EQ(Play({.seed = seed}), 0) << m_errors;
        EXPECT_THAT(m_errors, IsEmpty());
        EXPECT_LE(std::ranges::count(m_story, '\n'), 100);
        size_t at = 0;
        for (const char* milestone : milestones) {
            // The search goes on from the place of the last milestone, so a text that came earlier
            // in the story doesn't count. "Reward", for one, must stand behind "== Home ==".
            at = m_story.find(milestone, at);
            ASSERT_NE(at, std::string::npos) << milestone << " is missing in\n" << m_story;
        }
    }
}

// The first run gets no seed and has to name the one it drew. The second gets that number, and its
// story must be the same to the letter, the line with the seed included.
TEST_F(SampleGameTest, ADrawnSeedRepeatsItsRun) {
    ASSERT_EQ(Play({.step = 50}), 0) << m_errors << m_story;
    const std::string first = m_story;
    std::smatch seed;
    ASSERT_TRUE(std::regex_search(first, seed, std::regex("seed ([0-9]+)")));
    ASSERT_EQ(Play({.step = 50, .seed = std::stoi(seed[1])}), 0);
    EXPECT_EQ(m_story, first);
}

TEST_F(SampleGameTest, PlaysAgainAmongTheSavesOfAnEarlierRun) {
    // Both runs save to one folder. After the loop m_story is that of seed 5, whose character
    // finds the formula already learned in the run of seed 4.
    for (const int seed : {4, 5})
        ASSERT_EQ(Play({.step = 50, .seed = seed, .saveFolder = m_folder.GetPath()}), 0) << m_errors;
    EXPECT_THAT(m_story, testing::Not(HasSubstr("Formula learned"))) << "all characters share what one has learned";
}

TEST_F(SampleGameTest, PlaysAsManyFramesAsItIsTold) {
    for (const int frames : {20, 3000}) {
        EXPECT_EQ(Play({.frames = frames, .step = 100, .seed = 1}), 0) << m_errors;
        // The comma and the space in front keep a longer number from matching: ", 20 frames" isn't
        // found in ", 120 frames".
        EXPECT_THAT(m_story, HasSubstr(", " + std::to_string(frames) + " frames"));
    }
}

TEST_F(SampleGameTest, FailsAndSaysWhy) {
    // A row names a file, the text to replace, its replacement and a part of the complaint. The
    // first one takes the opening of the gate out of the script, so the scene waits until its time
    // is up; the fourth breaks the syntax of the TOML file.
    const struct {
        const char *file, *from, *to, *complaint;
    } faults[] = {
        {"scripts/main.lua", "game.openLinkedDoors(leverId)", "",
         "\"The way\" has not ended within 60 s: it waits for the gate"},
        {"scripts/main.lua", "game.notify", "game.misspelt", "misspelt"},
        {"texts/english/items.toml", "tagMagic =", "tagOther =", "The tag \"tagMagic\" has no text."},
        {"texts/english/items.toml", "tagMagic =", "tagMagic = =", "items.toml:"},
        {"worlds/vale.world", "places/boulder", "places/nothing", "places/nothing"},
        {"records/creatures/hero.dbr", "\"Player\"", "\"Monster\"", "no hero"},
    };
    for (const auto& [file, from, to, complaint] : faults) {
        // ChangeData starts from a new copy in each round, so a run has to cope with one fault and
        // the complaint can't come from an earlier row.
        EXPECT_EQ(Play({.step = 100, .seed = 1, .dataFolder = ChangeData(file, from, to)}), 1) << complaint;
        EXPECT_THAT(m_errors, HasSubstr(complaint));
    }
    // /dev/null is no folder, so nothing can be saved below it.
    EXPECT_EQ(Play({.saveFolder = "/dev/null"}), 1);
    EXPECT_THAT(m_errors, HasSubstr("/dev/null"));
}

TEST_F(SampleGameTest, TheHeroFightsAMonsterThatAnAuthorAdds) {
    // Must come before the lines that follow, since it fills the folder from which the wolf's
    // record is read. The comment "# The fen." serves as the spot where the line with the boar
    // goes in.
    const std::string data =
        ChangeData("worlds/vale.world", "# The fen.", "place region=2 record=boar.dbr at=50,0,36 id=26");
    m_folder.Write("boar.dbr", std::regex_replace(m_folder.Read("records/creatures/monsters/moorwolf.dbr"),
                                                  std::regex("tagMoorWolf"), "tagBoar"));
    // The name in the story comes from this new file, so the game must also read texts that no
    // sample file lists.
    m_folder.Write("texts/english/more.toml", "tagBoar = 'Boar'");
    EXPECT_EQ(Play({.step = 50, .seed = 1, .dataFolder = data}), 0) << m_errors;
    EXPECT_THAT(m_story, HasSubstr(" kills a Boar."));
}

// Also those that the adventure doesn't come across are examples that authors copy.
TEST(SampleData, EveryRecordMakesItsObjectAndNamesOnlyFilesThatExist) {
    TestWorld world({.dataFolder = "data"});
    // The first group is the path without its quotes. The raw string needs the delimiter "re"
    // because the pattern itself contains a bracket followed by a quote, which would end a plain
    // one.
    const std::regex fileName(R"re("([a-z0-9_/ ]+\.(dbr|msh|anm|tex|cnv|world))")re");
    for (const auto& file : std::filesystem::recursive_directory_iterator("data/records")) {
        if (!file.is_regular_file()) continue;
        const std::string name = file.path().lexically_relative("data"), text = ReadWholeFile(file);
        for (std::sregex_iterator match(text.begin(), text.end(), fileName), end; match != end; ++match)
            EXPECT_TRUE(std::filesystem::exists("data/" + match->str(1))) << name << " names " << match->str(1);

        const LoadTable* record = ObjectManager::LoadTableFile(name);
        ASSERT_NE(record, nullptr) << name;
        // A set and its items have to name each other: what the set lists as a member must give
        // this very file as its set.
        for (const std::string& member : record->GetStringArray("setMembers"))
            EXPECT_EQ(ObjectManager::GetLoadTable(member).GetString("itemSetName"), name) << member;
        // A record without a class describes no object, so there is nothing to create from it.
        if (!record->HasKey("Class")) continue;
        Object* object = ObjectManager::CreateObjectFromFile(name);
        EXPECT_NE(object, nullptr) << name;
        ObjectManager::DestroyObject(object);
    }
}

// As on a server that resets the village whenever nobody is there.
TEST(SampleData, WhoeverIsOnTheMoorComesHomeAfterEachResetOfTheVillage) {
    std::ostringstream story, errors;
    sample::Run run({.step = 50, .seed = 1}, story, errors);
    Stage stage(run);
    ASSERT_TRUE(stage.machine.LoadWorld("worlds/vale.world"));
    stage.machine.BeginGame(CreateCharacter(L"Anna"), /*spawnPoint=*/1);
    World& world = *gEngine->GetWorld();
    Region* village = world.GetRegionById(kVillage);
    // Day 1 brings the hero home and out again before the first reset; days 2 and 3 then walk
    // through a village that has been reset.
    for (int day = 1; day <= 3; ++day) {
        // The captures live in goHome and not in the coroutine's frame, so goHome has to outlive
        // the Play that runs it.
        const auto goHome = [&]() -> Script {
            co_await stage.hero.ClickOn(kLever, &FixedLever::IsOpen);
            co_await stage.hero.WalkTo(kByTheHearth);
        };
        ASSERT_TRUE(stage.Play("The way home", 60, goHome())) << errors.str() << "Day " << day;
        ASSERT_TRUE(stage.Play("The way out", 60, stage.hero.WalkTo(kOpenMoor))) << errors.str() << "Day " << day;
        // The reset waits until the hero has come to the open moor, so that nobody stands in the
        // region. Loading it again makes it ready for the next day's walk.
        world.ResetLevel(village);
        world.LoadLevel(village);
    }
}

// Already the first armor, 6, is more than the bite of 5.8. If armor were simply subtracted, all
// three would let the same damage through. Instead, each tenfold armor must take off more than a
// further 5 percent, so the first result lies below 5.51, yet a part always gets through: at an
// absorption of 70 percent, say, more than 1.74.
TEST(SampleData, ArmorTakesMoreOfABiteTheMoreThereIsOfIt) {
    TestWorld world({.dataFolder = "data"});
    const Player& hero = world.Spawn<Player>("records/creatures/hero.dbr");
    constexpr float kBite = 5.8f;
    const float share = gGameEngine->GetArmorDefensiveAbsorption() / 100;
    float before = kBite;
    for (const float armor : {6.0f, 60.0f, 600.0f}) {
        // The protection works on the bite itself, so each armor needs a new one.
        CombatAttributeDamage_BasePhysical bite(kBite, 0, kBite, kBite, /*process=*/false, 1);
        CombatAttributeDefense_AbsorptionProtection(100 * share, armor, CombatAttributeRegion::Head)
            .Execute(bite, CombatAttributeRegion::Head);
        float damage = 0, overTime = 0;
        bite.GetTotalDamage(&hero, damage, overTime);
        EXPECT_LT(damage, 0.95f * before) << armor;
        EXPECT_GT(damage, kBite * (1 - share)) << armor;
        before = damage;
    }
}

TEST(HostSettingsTest, ReadsItsArguments) {
    HostSettings settings;
    std::string fault;
    // "--dedicated" takes no value, so the word behind it must be read as the next argument.
    const char* const arguments[] = {"--seed",        "7",    "--dedicated", "--serve", "localhost:4000",
                                     "--save-folder", "saves"};
    ASSERT_TRUE(settings.Read(arguments, fault)) << fault;
    EXPECT_EQ(settings.seed, 7);
    EXPECT_TRUE(settings.dedicated);
    EXPECT_EQ(settings.serve->address, "localhost");
    EXPECT_EQ(settings.serve->port, 4000);
    EXPECT_EQ(settings.saveFolder, "saves");
}

TEST(HostSettingsTest, NamesTheArgumentThatDoesNotFit) {
    // The complaint has to name the first word of each row. "--dedicated" fails for want of the
    // "--serve" that it has in the test above, 70000 is beyond the highest port, 65535, and "7x"
    // shows that a number must be read to its end.
    const std::vector<const char*> damaged[] = {{"--fast"},
                                                {"--seed"},
                                                {"--seed", "-1"},
                                                {"--seed", "7x"},
                                                {"--step", "0"},
                                                {"--save-folder"},
                                                {"--dedicated"},
                                                {"--join", "localhost"},
                                                {"--join", "localhost:70000"},
                                                {"--serve", ":1", "--join", ":1"}};
    for (const std::vector<const char*>& arguments : damaged) {
        // New settings for each row, or a value from an earlier row could make a later one fail.
        HostSettings settings;
        std::string fault;
        EXPECT_FALSE(settings.Read(arguments, fault));
        EXPECT_THAT(fault, HasSubstr(arguments[0]));
    }
}

}  // namespace
}  // namespace GAME::sample
