// What tools/compile-stories writes is what the library reads.
#include <gmock/gmock.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "engine/core/Engine.h"
#include "engine/core/Lock.h"
#include "engine/core/Singleton.h"
#include "engine/world/World.h"
#include "game/character/CharacterTypes.h"
#include "game/core/GameEngine.h"
#include "game/network/GameSession.h"
#include "game/player/Player.h"
#include "game/quests/Conversation.h"
#include "game/quests/ConversationStep.h"
#include "game/quests/Quest2Repository.h"
#include "game/quests/ScriptableAction.h"
#include "game/quests/ScriptableCondition.h"
#include "tests/TestWorld.h"
#include "tests/host/TemporaryFolder.h"

namespace GAME::sample {
namespace {

using testing::HasSubstr;

// Runs the compiler as a process of its own on a temporary folder. The sources are TOML files in
// conversations and quests, and the compiled .cnv and .qst files appear beside them, from where
// the tests hand them to the library.
class StoryCompilerTest : public testing::Test {
protected:
    // The two keys come first because in TOML whatever follows a table's heading belongs to that
    // table. The one opening is "a", so a talk without a speech "a" doesn't compile.
    void WriteTalk(const std::string& speeches) {
        m_folder.Write("conversations/talk.toml", "id = 1\nopenings = ['a']\n" + speeches);
    }
    // True if the tool exits with 0. What it prints, errors included, goes to the file "output",
    // which each call overwrites, so GetOutput tells of the last call.
    bool Compile(const std::string& options = "") {
        const std::string command = "tools/compile-stories " + options + " " + m_folder.GetPath();
        return std::system((command + " >" + m_folder.GetPath() + "/output 2>&1").c_str()) == 0;
    }
    std::string GetOutput() const { return m_folder.Read("output"); }

    TemporaryFolder m_folder;
};

TEST_F(StoryCompilerTest, TheSampleGamesFilesAreThoseOfTheirSources) {
    EXPECT_EQ(std::system("tools/compile-stories --check"), 0);
    // A folder that doesn't exist must not pass as one in which nothing differs. The complaint is
    // expected and kept out of the test's own output.
    EXPECT_NE(std::system("tools/compile-stories --check no/such/folder 2>/dev/null"), 0);
}

TEST_F(StoryCompilerTest, NoticesAFileThatDiffersOrHasNoSource) {
    WriteTalk("speech.a.text = 'Hello'");
    ASSERT_TRUE(Compile()) << GetOutput();
    EXPECT_TRUE(Compile("--check"));

    // The source changes but isn't compiled again, so talk.cnv still says "Hello". One check must
    // report both this and the orphan, so it may not stop at the first finding.
    WriteTalk("speech.a.text = 'Goodbye'");
    m_folder.Write("quests/orphan.qst", "");
    EXPECT_FALSE(Compile("--check"));
    EXPECT_THAT(GetOutput(), testing::AllOf(HasSubstr("talk.cnv differs"), HasSubstr("orphan.qst has no source")));
}

TEST_F(StoryCompilerTest, NamesWhatIsWrongWithASource) {
    // Each pair is a talk with one mistake and a part of the complaint about it. The last talk is
    // well formed, but neither an opening nor an answer leads to its speech "b".
    const std::pair<const char*, const char*> faults[] = {
        {"speech.a.txet = 'Hello'", "no key \"txet\""},
        {"speech.b.text = 'Hello'", "no speech \"a\""},
        {"speech.a = {text = '', do = ['GiveGold 5']}", "no action \"GiveGold\""},
        {"speech.a = {text = '', do = ['GiveMoney much']}", "should give: amount"},
        {"speech.a = {text = '', when = ['not HasMoney 5']}", "takes a comparator"},
        {"speech.a = {text = '', do = 'GiveMoney 5'}", "\"do\" takes a list"},
        {"speech.a = {text = '', when = ['HasKilled records/wlof.dbr 1']}", "no \"records/wlof.dbr\""},
        {"speech.a = {text = '', when = ['OnQuest quests/none.qst']}", "no \"quests/none.qst\""},
        {"speech.a = {text = '', do = ['BeginQuestTask quests/hunt.qst 2']}", "\"quests/hunt.qst\" has no task 2"},
        {"speech.a.text = ''\nspeech.b.text = ''", "leads to the speech \"b\""},
    };
    const std::string hunt = "id = 1\ngroup = ''\nname = ''\n[[task]]\nid = 1\nname = ''\ndescription = ''\n";
    // Has to be there before the loop: the row on "quests/hunt.qst" needs a quest that exists and
    // has a task 1 but no task 2.
    m_folder.Write("quests/hunt.toml", hunt);
    for (const auto& [source, complaint] : faults) {
        WriteTalk(source);
        EXPECT_FALSE(Compile()) << source;
        EXPECT_THAT(GetOutput(), HasSubstr(complaint));
    }
    // With '*' as its text, the end of a task is to be put into words from its actions, and these
    // two have none. The last faulty talk is still in the folder, so it is the complaint, rather
    // than the failure, that shows what is tested.
    for (const std::string action : {"GiveToken seen", "SetFaction beasts 5"}) {
        m_folder.Write("quests/hunt.toml", hunt + "end = [{text = '*', do = ['" + action + "', 'GiveMoney 5']}]");
        EXPECT_FALSE(Compile());
        // Cuts "SetFaction beasts 5" down to "SetFaction". The closing quote is left out of the
        // expected text, so the complaint may go on with the arguments.
        EXPECT_THAT(GetOutput(), HasSubstr("has no words for \"" + action.substr(0, action.find(' '))));
    }
}

TEST_F(StoryCompilerTest, RefusesTheIdsThatACopyHasKept) {
    WriteTalk("speech.a.text = 'Hello'");
    // An exact copy, id included. Ids need to differ among conversations and among the tasks of a
    // quest, but a quest and a conversation may share one, as the files of the last test do.
    m_folder.Write("conversations/copy.toml", m_folder.Read("conversations/talk.toml"));
    const std::string task = "[[task]]\nid = 7\nname = ''\ndescription = ''\n";
    m_folder.Write("quests/twice.toml", "id = 1\ngroup = ''\nname = ''\n" + task + task);
    EXPECT_FALSE(Compile());
    EXPECT_THAT(GetOutput(), testing::AllOf(HasSubstr("copy.toml has the same id"), HasSubstr("7 won't do")));
}

// A kind with a field too many or too few would shift all that follows it, down to the texts.
TEST_F(StoryCompilerTest, TheLibraryReadsEveryKindAndFollowsLinks) {
    // Names each kind of condition and action at least once. The umlaut and the sharp s show that
    // texts pass from the file to wide characters unharmed. A new kind belongs in these lists and
    // in the counts below.
    WriteTalk(R"(
        [speech.a]
        text = "Größe"
        when = ["not HasToken t", "HasMoney < 5", "IsLevel 1", "not IsHardcore", "HasItem r == 0", "HasKilled r,s == 0"]
        [[speech.a.answer]]
        text = "Everything else"
        when = ["OnQuest q", "QuestTaskComplete q 1", "HasFaction beasts > -5", "OnQuestTask q 1", "UsedQuestItem r 1",
                "ServerHasToken t", "AnyoneHasToken t"]
        do = ["BeginQuestTask q 1", "CompleteQuest q", "CompleteQuestTask q 1", "GiveMoney -1", "GiveFaction beasts 1",
              "GiveItem r 1", "GiveLevel 1", "GiveExperience 1", "GiveToken t", "RemoveToken t", "LuaScript tostring",
              "GiveSkillPoint 1", "UiNotify tag", "GiveAttribPoint 1", "GiveRandomItem r 1", "UnlockFaction beasts",
              "SetFaction beasts 1", "GiveDevotion 1"]
        next = "a"
    )");
    ASSERT_TRUE(Compile()) << GetOutput();

    TestWorld world({.files = {{"talk.cnv", m_folder.Read("conversations/talk.cnv")}}});
    world.Record("hero", {{"Class", "Player"}, {"characterLife", 10}});
    Player& player = world.Spawn<Player>("hero");
    gGameEngine->GetSession()->EnterGame(player);
    Conversation talk(&player, "talk.cnv");
    talk.LoadAndBuild();
    ASSERT_EQ(talk.GetLoadState(), Conversation::LoadState::Built);

    // The talk runs in a circle: the root's first step is the speech, whose first step is the
    // answer, whose first step is a link. The link must point to the very same speech object and
    // not to a copy.
    const ConversationStep& speech = *talk.GetRoot()->GetSteps().at(0);
    const ConversationStep& answer = *speech.GetSteps().at(0);
    EXPECT_EQ(talk.GetText(&speech, Character_Gender::Unknown), L"Größe");
    EXPECT_EQ(answer.GetConditions()->GetConditions().size(), 7u);
    EXPECT_EQ(answer.GetActions()->GetActions().size(), 18u);
    EXPECT_EQ(answer.GetSteps().at(0)->GetLinkTarget(), &speech);
    // A new hero meets all six conditions: no token, less than 5 money, level 1, not hardcore, no
    // item and no kills. With exactly 5 money "HasMoney < 5" is false, and one false condition is
    // enough to close the speech.
    EXPECT_TRUE(speech.IsAvailable());
    player.SetCurrentMoney(5);
    EXPECT_FALSE(speech.IsAvailable());
}

// 'b' is an opening, and the answer to 'a', too.
TEST_F(StoryCompilerTest, AnOpeningShowsItsIconWhateverElseLeadsToIt) {
    m_folder.Write("quests/job.toml", "id = 1\ngroup = ''\nname = ''\n[[task]]\nid = 1\nname = ''\ndescription = ''");
    m_folder.Write("conversations/talk.toml", R"(
        id = 1
        openings = ["a", "b"]
        [speech.a]
        text = "Hello"
        when = ["HasToken polite"]
        answer = [{text = "Have you any work?", next = "b"}]
        [speech.b]
        text = "I have work"
        answer = [{text = "I take it", do = ["BeginQuestTask quests/job.qst 1"]}]
    )");
    ASSERT_TRUE(Compile()) << GetOutput();
    TestWorld world({.files = {{"talk.cnv", m_folder.Read("conversations/talk.cnv")},
                               {"quests/job.qst", m_folder.Read("quests/job.qst")}}});
    world.Record("hero", {{"Class", "Player"}, {"characterLife", 10}});
    // The world has to know the quest file before the repository loads, or the task that the talk
    // offers would be unknown.
    gEngine->GetWorld()->AddQuestFile("quests/job.qst");
    Singleton<Quest2Repository>::Get()->Load();
    Player& player = world.Spawn<Player>("hero");
    gGameEngine->GetSession()->EnterGame(player);
    Conversation talk(&player, "talk.cnv");
    talk.LoadAndBuild();
    // Without the token "a" is closed, so "b" opens the talk, and its answer begins the task. With
    // the token "a" comes first and the offer lies one answer further on, but the icon must stay.
    EXPECT_EQ(talk.GetPunctuation(), Conversation::Punctuation::TaskAvailable);
    player.BestowTokenNow("polite");
    EXPECT_EQ(talk.GetPunctuation(), Conversation::Punctuation::TaskAvailable) << "it is a question away";
    // From the root to "a" and on to its answer. The step behind that has to show the text of "b",
    // although "b" is also an opening.
    const ConversationStep& answer = *talk.GetRoot()->GetSteps().at(0)->GetSteps().at(0);
    EXPECT_EQ(talk.GetText(answer.GetSteps().at(0).get(), Character_Gender::Unknown), L"I have work");
}

}  // namespace
}  // namespace GAME::sample
