/*
 * Conversations are built here from files put together in memory, and their steps, icons, voices
 * and once-only speeches are checked against a world with a player and a quest. Step nests inside
 * Step and Talk wraps the root, so a step's number is its place in the file, with the root at 0
 * and children before later siblings. A test either loads a file of the fixture by name through
 * Build, or hands a reader straight to Conversation::Build. A speaker must exist before either,
 * and Begin makes one along with the main player. What was heard is kept in the player's
 * ConversationStore, which outlives the conversations.
 */
#include <gmock/gmock.h>

#include "engine/data/TriggerToken.h"
#include "engine/sound/SoundManager.h"
#include "engine/world/Actor.h"
#include "game/character/CharacterTypes.h"
#include "game/quests/Conversation.h"
#include "game/quests/ConversationStep.h"
#include "game/quests/ConversationStore.h"
#include "game/quests/ScriptableAction.h"
#include "tests/quests/QuestFixture.h"

namespace GAME {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

using Punctuation = Conversation::Punctuation;
using StepKind = ConversationStepType;

constexpr int kConversationMagicWord = 0x20564E43;
constexpr unsigned kGuardTalk = 0xC0;
constexpr int kSayOnce = 1, kNoNews = 4;
// The fixture adds this quest as Quests/Rats.qst, so lookups through kRats also depend on the
// repository ignoring the case of names.
constexpr char kRats[] = "quests/rats.qst";

// The children come first so that a plain brace list can fill them, as in {{answer}}. Designated
// initializers must follow the order of the fields, so moving one breaks the calls that name
// several.
struct StepParts {
    Parts next = {};
    Parts conditions = {}, actions = {};
    int flags = 0;
    int link = 0;
    const char* voice = "";
};
// A step begins with its number of children, though the children themselves come last. Only links
// store a target, and only versions from 6 on store a voice. Step(StepKind::Link, {.link = 6})
// thus gives 0 children, the type, flags 0, target 6, an empty voice, 0 conditions and 0 actions.
Bytes Step(StepKind type, const StepParts& parts = {}, int version = 6) {
    Bytes step(static_cast<int>(parts.next.size()), static_cast<int>(type), parts.flags);
    if (type == StepKind::Link) step.Add(parts.link);
    if (version >= 6) step.Add(parts.voice);
    return step.Add(Contents(parts.conditions, parts.actions), Join(parts.next));
}
Bytes Talk(const Bytes& root, int version = 6) {
    return Bytes(kConversationMagicWord, version, 0, kGuardTalk, root, Texts(16));
}

// 0 root, 1 greets once, 2 goes on to 6, 3 speaks of rats, 4 accepts, 5 is done with them, 6 speaks at random,
// 7 and 8 are what it says.
const Bytes kGuard = Talk(
    Step(StepKind::Root,
         {{Step(StepKind::Speech, {.next = {Step(StepKind::Link, {.link = 6})}, .flags = kSayOnce, .voice = "voice"}),
           Step(StepKind::Speech, {.next = {Step(StepKind::Accept, {.actions = {BeginsTask(kRats, 1)}}),
                                            Step(StepKind::Continue, {.actions = {CompletesTask(kRats, 1)}})},
                                   .conditions = {WantsToken("brave")}}),
           Step(StepKind::Random, {.next = {Step(StepKind::Speech, {.flags = kNoNews}), Step(StepKind::Speech)}})}}));

class ConversationTest : public QuestTest {
protected:
    // In circle.cnv step 1 links to 2, step 2 back to 1, and step 3 to a number that no step has.
    // broken.cnv ends right after its id, before any root. The quest has the id 1, and its first
    // task asks for the token tails.
    ConversationTest()
        : QuestTest(
              {{"talk/guard.cnv", kGuard},
               {"talk/circle.cnv",
                Talk(Step(StepKind::Root, {{Step(StepKind::Link, {.link = 2}), Step(StepKind::Link, {.link = 1}),
                                            Step(StepKind::Link, {.link = -7})}}))},
               {"talk/broken.cnv", Bytes(kConversationMagicWord, 6, 0, 1)},
               {"Quests/Rats.qst",
                QuestFile(1, kOnce, {Task(1, {.objectives = {Objective(11, {WantsToken("tails")})}}), Task(2)})}}) {
        world.Record("actor", {{"Class", "Actor"}});
        world.Record("voice", {{"Class", "SoundPak"}});
    }

    // A failed load still returns the conversation, with a null root, so a test has to look at
    // GetRoot or GetLoadState itself.
    std::unique_ptr<Conversation> Build(const char* name) {
        auto talk = std::make_unique<Conversation>(&m_speaker.value(), name);
        talk->LoadAndBuild();
        return talk;
    }
    // The speaker is needed by Build, whose value() throws while there is none. This name hides
    // QuestTest::Begin, so the tests here start tasks with quests.BeginQuestTask.
    Player& Begin() {
        m_speaker.emplace();
        return SpawnMainPlayer();
    }
    // In the order of the text numbers.
    static std::vector<ConversationStep*> List(ConversationStep& step) {
        // GetSteps of a link gives the steps of its target, so GetOwnSteps is used to list each
        // step once. In kGuard, link 2 would otherwise bring in 7 and 8 ahead of their place, and
        // index and text number would no longer agree.
        std::vector<ConversationStep*> steps{&step};
        for (const auto& next : step.GetOwnSteps()) std::ranges::copy(List(*next), std::back_inserter(steps));
        return steps;
    }

    // Empty until a test fills it, by which time the constructor has put in the actor record.
    // Conversations are given its address, so it must not be filled again while one of them lives.
    std::optional<Actor> m_speaker;
};

TEST_F(ConversationTest, StepsKnowWhatTheyAre) {
    Begin();
    const auto talk = Build("talk/guard.cnv");
    ASSERT_NE(talk->GetRoot(), nullptr);
    const std::vector<ConversationStep*> steps = List(*talk->GetRoot());
    ASSERT_EQ(steps.size(), 9u);
    for (int i = 0; i < 9; ++i) EXPECT_EQ(steps[i]->GetTextNumber(), i);
    EXPECT_EQ(talk->GetText(steps[3], Character_Gender::Female), L"text d");
    EXPECT_EQ(steps[2]->GetLinkTarget(), steps[6]);
    EXPECT_EQ(steps[2]->GetSteps().size(), 2u) << "those of its target";
    EXPECT_EQ(steps[4]->GetTypeTag(), "tagAccept");
    EXPECT_EQ(steps[4]->GetSortOrder(), 0);
    EXPECT_EQ(steps[5]->GetTypeTag(), "tagEndConversation") << "nothing follows, so it doesn't go on";
    EXPECT_EQ(steps[5]->GetSortOrder(), 4);
    std::vector<std::string> tokens;
    // Only what a step asks for is found: tails belongs to an objective of the quest, not to the
    // conversation.
    talk->GetQuestTokens(tokens);
    EXPECT_THAT(tokens, ElementsAre("brave"));
}

TEST_F(ConversationTest, HeardSpeechesAreRemembered) {
    ConversationStore& store = Begin().GetConversationStore();
    const auto talk = Build("talk/guard.cnv");
    bool isNew = false;
    EXPECT_TRUE(talk->HasAvailableSpeech(&isNew));
    EXPECT_TRUE(isNew);
    EXPECT_EQ(talk->GetPunctuation(), Punctuation::NewSpeech);
    store.AddSpeechToConversations(kGuardTalk, 1);

    const auto later = Build("talk/guard.cnv");
    // One conversation was built before the speech was heard and one after, so the store has to be
    // asked at each call and not just while building.
    for (const auto& guard : {talk.get(), later.get()}) {
        EXPECT_FALSE(guard->GetRoot()->GetSteps()[0]->IsAvailable()) << "it is said once, whichever guard says it";
        EXPECT_FALSE(guard->HasAvailableSpeech(nullptr)) << "for the next one the player must be brave";
        EXPECT_EQ(guard->GetPunctuation(), Punctuation::None);
    }
}

// 0 root, 1 asks, 2 leads on to 4, 3 asks, 4 tells its secret once and pays for the listening.
const Bytes kConfession =
    Talk(Step(StepKind::Root,
              {{Step(StepKind::Speech, {{Step(StepKind::Link, {.link = 4})}}),
                Step(StepKind::Speech, {{Step(StepKind::Speech, {.actions = {GivesMoney(5)}, .flags = kSayOnce})}})}}));

TEST_F(ConversationTest, WhatIsSaidOnceIsSaidOnceWhereverALinkLeadsToIt) {
    Begin();
    // The name doesn't decide the contents here: LoadAndBuild isn't called, and the steps come
    // from the reader.
    Conversation talk(&m_speaker.value(), "talk/guard.cnv");
    BinaryReader reader = kConfession.Open();
    ASSERT_TRUE(talk.Build(reader));
    const std::vector<ConversationStep*> steps = List(*talk.GetRoot());
    // Link 2 leads to speech 4, which carries kSayOnce itself. Using the link has to use up the
    // speech, or the player could be paid again by way of step 3.
    steps[2]->SetUsed(true);
    EXPECT_FALSE(steps[2]->IsAvailable());
    EXPECT_FALSE(steps[4]->IsAvailable());
}

TEST_F(ConversationTest, AnAnswerThatCanBeGivenOnceIsNotThereAtTheNextVisit) {
    Begin();
    const Bytes answer = Step(StepKind::Accept, {.actions = {GivesMoney(5)}, .flags = kSayOnce});
    const Bytes file = Talk(Step(StepKind::Root, {{Step(StepKind::Speech, {{answer}})}}));
    for (const bool isFirstVisit : {true, false}) {
        // A new conversation for each visit leaves only the store to remember the answer, so on
        // the second pass step 2 is taken from the start.
        Conversation talk(&m_speaker.value(), "talk/guard.cnv");
        BinaryReader reader = file.Open();
        ASSERT_TRUE(talk.Build(reader));
        ConversationStep& step = *List(*talk.GetRoot())[2];
        EXPECT_EQ(step.IsAvailable(), isFirstVisit);
        step.SetUsed(true);
        EXPECT_FALSE(step.IsAvailable());
    }
}

// The hunt for rats begins and ends with speeches that are said once, or with the answers to them.
TEST_F(ConversationTest, AGuestHearsAtHomeAgainOfAQuestThatTheServerHadDone) {
    Player& player = Begin();
    ConversationStore& store = player.GetConversationStore();
    // Plays one visit in full: it builds a conversation with a single speech that is said once,
    // marks it as heard and carries out the deeds, which hang either on the speech or on the
    // answer below it. It returns false when there is nothing left to say.
    const auto say = [&](const Bytes& deed, bool isAnswer) {
        const Parts deeds = {GivesMoney(5), deed};
        const StepParts speech{.next = {Step(StepKind::Accept, {.actions = deeds})}, .flags = kSayOnce};
        const StepParts order{.actions = deeds, .flags = kSayOnce};
        const Bytes file = Talk(Step(StepKind::Root, {{Step(StepKind::Speech, isAnswer ? speech : order)}}));
        Conversation talk(&m_speaker.value(), "talk/guard.cnv");
        BinaryReader reader = file.Open();
        if (!talk.Build(reader) || !talk.HasAvailableSpeech(nullptr)) return false;
        store.AddSpeechToConversations(kGuardTalk, 1);  // as a host does
        ConversationStep& said = *talk.GetRoot()->GetSteps()[0];
        said.SetUsed(true);
        if (auto* actions = (isAnswer ? *said.GetSteps()[0] : said).GetActions()) actions->Execute(nullptr);
        return true;
    };
    // Each deed is done first as a guest, where it pays nothing, and then at home, where it pays 5
    // once. Two kinds of speech with two deeds each make 4 paid visits, hence the 20 at the end.
    for (const bool isAnswer : {false, true}) {
        quests.Reset();
        quests.Load();
        for (const Bytes& deed : {BeginsTask(kRats, 1), CompletesTask(kRats, 1)}) {
            store = {};
            gGameEngine->SetAsNetworkClient();
            quests.SetServerCompletedQuests({1});
            EXPECT_TRUE(say(deed, isAnswer));

            // The save holds the quests alone. The store stays as the guest left it, so the first
            // visit at home shows that hearing the speech as a guest didn't use it up.
            const std::vector<std::byte> save = Save();
            gGameEngine->SetAsNetworkStub();
            quests.Reset();
            quests.Load();
            Restore(save);
            EXPECT_TRUE(say(deed, isAnswer));
            EXPECT_FALSE(say(deed, isAnswer));
        }
        EXPECT_TRUE(GetTask(kRats, 1).IsComplete());
    }
    store = {};
    gGameEngine->SetAsNetworkClient();
    quests.SetServerCompletedQuests({1});  // of which he has done the first task by now
    EXPECT_TRUE(say(BeginsTask(kRats, 1), /*isAnswer=*/true));
    EXPECT_EQ(player.GetCurrentMoney(), 20u) << "it pays at home alone";
}

TEST_F(ConversationTest, TheIconTellsHowAQuestStands) {
    Player& player = Begin();
    const auto talk = Build("talk/guard.cnv");
    talk->GetRoot()->GetSteps()[0]->SetUsed(true);
    player.BestowToken(TriggerToken("brave"));
    EXPECT_EQ(talk->GetPunctuation(), Punctuation::TaskAvailable);
    quests.BeginQuestTask(kRats, 1, false);
    EXPECT_EQ(talk->GetPunctuation(), Punctuation::TaskAvailable) << "it waits to be completed here";
    // Both answers about the task lie below speech 3, which needs brave. Without the token neither
    // can be reached, though the task is still under way.
    player.RemoveToken(TriggerToken("brave"));
    EXPECT_EQ(talk->GetPunctuation(), Punctuation::QuestInProgress) << "nothing can be said of it now";
    player.BestowToken(TriggerToken("brave"));
    player.BestowToken(TriggerToken("tails"));
    EXPECT_EQ(talk->GetPunctuation(), Punctuation::TaskCompletable);
    quests.CompleteQuestTask(kRats, 1);
    EXPECT_EQ(talk->GetPunctuation(), Punctuation::NewSpeech);
}

// Once the player has tails, he can hand in a task. The next is offered by a link, which goes on with the greeting.
TEST_F(ConversationTest, AnOfferHidesNoTaskThatCanBeCompleted) {
    Player& player = Begin();
    const Bytes offer = Step(StepKind::Link, {.actions = {BeginsTask(kRats, 2)}, .link = 1});
    const Bytes thanks =
        Step(StepKind::Continue, {.conditions = {WantsToken("tails")}, .actions = {CompletesTask(kRats, 1)}});
    quests.BeginQuestTask(kRats, 1, false);
    // Without tails only the offer is there; with them both answers can be given, and the
    // completion has to win the icon. The offer links back to the greeting above it, so the search
    // for an icon must also cope with a circle.
    for (const bool hasTails : {false, true}) {
        const Bytes file =
            Talk(Step(StepKind::Root, {{Step(StepKind::Speech, {hasTails ? Parts{thanks, offer} : Parts{offer}})}}));
        if (hasTails) player.BestowToken(TriggerToken("tails"));
        Conversation talk(&m_speaker.value(), "talk/guard.cnv");
        BinaryReader reader = file.Open();
        ASSERT_TRUE(talk.Build(reader));
        EXPECT_EQ(talk.GetPunctuation(), hasTails ? Punctuation::TaskCompletable : Punctuation::TaskAvailable);
    }
}

// The answer always leads back to the greeting, and never to what comes after it in the file.
TEST_F(ConversationTest, TheIconPromisesNothingThatIsNeverSaid) {
    Begin();
    const Bytes offer = Step(StepKind::Speech, {.actions = {BeginsTask(kRats, 1)}});
    // The numbers are 1 for the greeting, 2 for the answer, 3 for the link back to 1 and 4 for the
    // offer. The link comes first and has no conditions, so the offer is out of reach and its task
    // must not show in the icon.
    const Bytes answer = Step(StepKind::Generic, {{Step(StepKind::Link, {.link = 1}), offer}});
    const Bytes file = Talk(Step(StepKind::Root, {{Step(StepKind::Speech, {{answer}})}}));
    Conversation talk(&m_speaker.value(), "talk/guard.cnv");
    BinaryReader reader = file.Open();
    ASSERT_TRUE(talk.Build(reader));
    EXPECT_EQ(talk.GetPunctuation(), Punctuation::NewSpeech);
}

TEST_F(ConversationTest, ARandomStepSaysEachOfItsSpeeches) {
    Begin();
    const auto talk = Build("talk/guard.cnv");
    const ConversationStep& random = *talk->GetRoot()->GetSteps()[2];
    int numSecond = 0;
    for (int i = 0; i < 1000; ++i) {
        const int said = random.GetLocalizationIndex();
        ASSERT_TRUE(said == 7 || said == 8) << said;
        numSecond += said == 8;
    }
    // For 1000 fair draws the standard deviation is about 16, so a margin of 60 is nearly four
    // times that and seldom fails by chance.
    EXPECT_NEAR(numSecond, 500, 60);
}

TEST_F(ConversationTest, ARandomStepSaysOnceWhatIsSaidOnce) {
    Begin();
    const Bytes file = Talk(Step(StepKind::Random, {Parts(3, Step(StepKind::Speech, {.flags = kSayOnce}))}));
    std::vector<int> said;
    // The root draws among the speeches 1, 2 and 3, and SetUsed then uses up the one just drawn.
    // Three rounds take them in some order, and the fourth is left with the root's own number, 0.
    for (int i = 0; i < 4; ++i) {  // as many guards
        Conversation talk(&m_speaker.value(), "talk/guard.cnv");
        BinaryReader reader = file.Open();
        ASSERT_TRUE(talk.Build(reader));
        said.push_back(talk.GetRoot()->GetLocalizationIndex());
        talk.GetRoot()->SetUsed(true);
    }
    EXPECT_THAT(said, testing::UnorderedElementsAre(0, 1, 2, 3)) << "in the end there is its own text";
}

// There are 16 texts, so the last of the random steps has none.
TEST_F(ConversationTest, ARandomStepWithNothingToSayIsPassedOver) {
    Player& player = Begin();
    const Bytes random = Step(StepKind::Random, {{Step(StepKind::Speech, {.conditions = {WantsToken("brave")}})}});
    // Each random step takes two numbers with its speech, so steps[i] has the number 1 + 2 * i.
    // steps[7] is 15 and gets the last text. steps[8] is 17 and depends on its speech, which needs
    // brave.
    const Bytes file = Talk(Step(StepKind::Root, {Parts(9, random)}));
    Conversation talk(&m_speaker.value(), "talk/guard.cnv");
    BinaryReader reader = file.Open();
    ASSERT_TRUE(talk.Build(reader));
    const ConversationStep::Steps& steps = talk.GetRoot()->GetSteps();
    EXPECT_TRUE(steps[7]->IsAvailable()) << "it has a text of its own";
    EXPECT_FALSE(steps[8]->IsAvailable());
    player.BestowToken(TriggerToken("brave"));
    EXPECT_TRUE(steps[8]->IsAvailable());
}

TEST_F(ConversationTest, ARandomStepMayHaveMoreSpeechesThanADrawTellsApart) {
    Begin();
    // The speeches have the numbers 1 to 32769, and the range accepted below leaves out the last,
    // as a draw tells only 32768 of them apart.
    const Bytes file = Talk(Step(StepKind::Random, {.next = Parts(32769, Step(StepKind::Speech))}));
    Conversation talk(&m_speaker.value(), "talk/guard.cnv");
    BinaryReader reader = file.Open();
    ASSERT_TRUE(talk.Build(reader));
    EXPECT_THAT(talk.GetRoot()->GetLocalizationIndex(), testing::AllOf(testing::Ge(1), testing::Le(32768)));
}

TEST_F(ConversationTest, VoicesFollowLinks) {
    Begin();
    const auto talk = Build("talk/guard.cnv");
    ConversationStep& greeting = *talk->GetRoot()->GetSteps()[0];
    greeting.PlayVO();
    const auto countVoices = [] { return gEngine->GetSoundManager()->GetVoices().size(); };
    EXPECT_EQ(countVoices(), 1u);
    greeting.GetOwnSteps()[0]->StopVO();
    EXPECT_EQ(countVoices(), 1u) << "another step's";
    greeting.StopVO();
    EXPECT_EQ(countVoices(), 0u);

    greeting.PlayVO();
    gEngine->GetSoundManager()->Update(10'000);
    EXPECT_EQ(countVoices(), 0u) << "it is said once";
}

TEST_F(ConversationTest, ARandomSpeechHasItsOwnVoice) {
    Begin();
    world.Record("hum", {{"Class", "SoundPak"}});
    const Bytes file =
        Talk(Step(StepKind::Random, {.next = {Step(StepKind::Speech, {.voice = "voice"})}, .voice = "hum"}));
    Conversation talk(&m_speaker.value(), "talk/guard.cnv");
    BinaryReader reader = file.Open();
    ASSERT_TRUE(talk.Build(reader));
    // Asking for the text draws the speech, and PlayVO then speaks for that one. The root's own
    // voice, hum, has to give way to it.
    talk.GetText(talk.GetRoot(), Character_Gender::Unknown);
    talk.GetRoot()->PlayVO();
    EXPECT_THAT(gEngine->GetSoundManager()->GetVoices(), ElementsAre(testing::Field(&Voice::record, "voice")));
}

TEST_F(ConversationTest, LinksInACircleLeadNowhere) {
    Begin();
    const auto talk = Build("talk/circle.cnv");
    ASSERT_NE(talk->GetRoot(), nullptr);
    // Steps 1 and 2 point at each other and 3 at nothing, so the lookup of a target must give up
    // rather than run on. Such a link then acts as a plain step without actions.
    for (const ConversationStep* step : List(*talk->GetRoot())) {
        EXPECT_TRUE(step->IsAvailable());
        EXPECT_EQ(step->GetActions(), nullptr);
        if (step->GetType() == StepKind::Link) EXPECT_EQ(step->GetTypeTag(), "tagContinue");
    }
}

TEST_F(ConversationTest, WaitsForItsPlayerAndItsFile) {
    m_speaker.emplace();
    auto talk = Build("talk/guard.cnv");
    EXPECT_EQ(talk->GetLoadState(), Conversation::LoadState::NotBuilt) << "nobody is there who could have heard it";
    SpawnMainPlayer();
    const struct {
        const char* name;
        const char* log;
    } kCases[] = {{"talk/none.cnv", "No resource data present for conversation talk/none.cnv!"},
                  {"talk/broken.cnv", "Invalid resource data for conversation talk/broken.cnv!"}};
    for (const auto& expected : kCases) {
        talk = Build(expected.name);
        EXPECT_EQ(talk->GetLoadState(), Conversation::LoadState::Failed);
        EXPECT_TRUE(world.HasLogged(expected.log));
        EXPECT_EQ(talk->GetRoot(), nullptr);
        EXPECT_EQ(talk->GetPunctuation(), Punctuation::None);
    }
    world.ClearLogs();
}

TEST_F(ConversationTest, DamagedFilesAreRefusedToo) {
    Begin();
    Conversation talk(&*m_speaker, "talk/guard.cnv");
    const std::string& sound = kGuard.Get();
    for (size_t size = 0; size < sound.size(); ++size) {
        const std::string cut = sound.substr(0, size);
        BinaryReader reader(cut.data(), cut.size());
        EXPECT_FALSE(talk.Build(reader)) << size;
    }
    // Read as a little-endian int, the four bytes are the largest there is. They land on each
    // offset past the magic word and the version, also across two fields. The result isn't
    // checked, since it only matters that Build returns.
    for (size_t place = 8; place + 4 <= sound.size(); ++place) {
        std::string damaged = sound;
        damaged.replace(place, 4, "\xFF\xFF\xFF\x7F");
        BinaryReader reader(damaged.data(), damaged.size());
        talk.Build(reader);
    }
    Bytes deep(kConversationMagicWord, 5, 0, 1);
    // Each round adds a step with 1 child, type 1, no flags, no conditions and no actions; version
    // 5 has no voice. Each is the child of the one before, so reading them by recursion without a
    // limit would exhaust the stack.
    for (int i = 0; i < 1'000'000; ++i) deep.Add(1, 1, 0, 0, 0);
    BinaryReader reader = deep.Open();
    EXPECT_FALSE(talk.Build(reader)) << "no tree is that deep";
    world.ClearLogs();
}

// --- The store ------------------------------------------------------------------------------------------------------

TEST(ConversationStoreTest, ForgetsSpeechesOfAnOtherVersionOnce) {
    ConversationStore store;
    const MD5Digest before = ComputeMD5("a", 1), after = ComputeMD5("b", 1);
    store.AddSpeechToConversations(7, 1);
    EXPECT_FALSE(store.IsSpeechUsed(7, 1)) << "nobody knows the conversation";
    store.RegisterConversation(7, before);
    store.AddSpeechToConversations(7, 1);
    store.RegisterConversation(7, before);
    EXPECT_TRUE(store.IsSpeechUsed(7, 1));
    store.RegisterConversation(7, after);
    EXPECT_FALSE(store.IsSpeechUsed(7, 1));
    // Registering the same digest again must keep this speech, as only a changed digest clears the
    // list.
    store.AddSpeechToConversations(7, 2);
    store.RegisterConversation(7, after);
    EXPECT_TRUE(store.IsSpeechUsed(7, 2));
}

}  // namespace
}  // namespace GAME
