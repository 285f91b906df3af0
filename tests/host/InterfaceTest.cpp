// The sample's interface on the machines of a network game.
#include <gmock/gmock.h>

#include <optional>
#include <sstream>

#include "engine/data/TriggerToken.h"
#include "game/quests/Conversation.h"
#include "host/ui/Interface.h"
#include "host/ui/Narrator.h"
#include "tests/machines/Scenes.h"
#include "tests/quests/QuestFixture.h"

namespace GAME {
namespace {

// Builds the bytes of a conversation file. Its root has one speech below it or nothing at all, and
// the count at the head of the root must agree with that.
std::string MakeConversation(bool hasSpeech) {
    constexpr int kMagicWord = 0x20564E43, kVersion = 6;
    const Bytes speech(0, static_cast<int>(ConversationStepType::Speech), 0, "", Contents({}, {}));
    const Bytes root(hasSpeech ? 1 : 0, static_cast<int>(ConversationStepType::Root), 0, "", Contents({}, {}),
                     hasSpeech ? speech : Bytes());
    return Bytes(kMagicWord, kVersion, 0, 1, root, Texts(1)).Get();
}

TEST(SampleInterface, AGuestLetsGoOfWhomItHasSpokenTo) {
    const struct {
        const char* speaker;
        bool hasSpeech;
    } cases[] = {{"elder", true}, {"elder", false}, {"trove.dbr", true}, {"trove.dbr", false}};
    for (const auto& talk : cases) {
        SCOPED_TRACE(std::string(talk.speaker) + (talk.hasSpeech ? " with a speech" : " with nothing to say"));
        const NetworkGame game{
            .numClients = 2,
            .placements = Place(talk.speaker, 1, 25, 13),
            .files = {{"elder.cnv", MakeConversation(talk.hasSpeech)},
                      {"trove.dbr", "Class = 'FixedItemBlastContainer'\nconversation = 'elder.cnv'"}}};
        RunMachines(game, [&](Machine& machine) {
            std::ostringstream told;
            sample::Narrator story(told);
            sample::Interface ui(story);
            const auto& talks = machine.Capture<GameEvent_Talk>();
            const Entity& speaker = machine.Find<Entity>(talk.speaker);
            // The guests click one after the other, so the second meets a speaker who has already
            // been spoken to. Every machine runs the same number of frames for each turn, whether
            // it clicks or not, and its interface is updated after each one.
            for (const int seat : {2, 3}) {
                if (machine.Is(seat)) machine.Click(speaker);
                for (int frame = 0; frame < 3000 / TestWorld::kFrameMs; ++frame) {
                    machine.Frames(1);
                    ui.Update();
                }
            }
            // The checks below are for guests. Each must see a talk event for its own player, and
            // its narrator must have told something exactly when there was a speech.
            if (machine.IsServer()) return;
            EXPECT_THAT(talks,
                        testing::Contains(testing::Field(&GameEvent_Talk::playerId, gGameEngine->GetPlayerId())));
            EXPECT_EQ(told.str().empty(), !talk.hasSpeech);
        });
    }
}

class ConversationWindowTest : public ScriptableTest {
protected:
    // Writes one step: the number of steps that follow it, its type, its contents and then those
    // steps themselves. Taking the count from the list keeps the two in agreement.
    static Bytes Step(ConversationStepType type, const Bytes& contents, const std::vector<Bytes>& next) {
        return Bytes(static_cast<int>(next.size()), static_cast<int>(type), 0, "", contents, Join(next));
    }
    // Root, speech and deal in a row. Accepting the deal asks for the token and pays 5.
    static std::string MakeDeal() {
        const Bytes deal = Step(ConversationStepType::Accept, Contents({WantsToken("pelt")}, {GivesMoney(5)}), {});
        const Bytes speech = Step(ConversationStepType::Speech, Contents({}, {}), {deal});
        return Bytes(0x20564E43, 6, 0, 1, Step(ConversationStepType::Root, Contents({}, {}), {speech}), Texts(3)).Get();
    }
    // The random step chooses among two speeches and a farewell, which puts something the speaker
    // says beside something the player can answer.
    static std::string MakeGreeting() {
        const Bytes speech = Step(ConversationStepType::Speech, Contents({}, {}), {});
        const Bytes farewell = Step(ConversationStepType::End, Contents({}, {}), {});
        const Bytes random = Step(ConversationStepType::Random, Contents({}, {}), {speech, speech, farewell});
        return Bytes(0x20564E43, 6, 0, 2, Step(ConversationStepType::Root, Contents({}, {}), {random}), Texts(5)).Get();
    }
    ConversationWindowTest() : ScriptableTest({.files = {{"deal.cnv", MakeDeal()}, {"greeting.cnv", MakeGreeting()}}}) {
        world.Record("trader", {{"Class", "Actor"}});
        m_trader = &world.Spawn<Actor>("trader");
    }
    // The conversation is built on the first call and kept, so later calls begin the same one
    // again in the window.
    void Talk(const char* file) {
        if (!m_talk) {
            m_talk.emplace(m_trader, file);
            m_talk->LoadAndBuild();
        }
        window.Begin(m_trader->GetObjectId(), *m_talk);
    }
    // Takes away both the actor and the conversation the window was started with, so an answer
    // must not rely on either.
    void SpeakerLeaves() {
        ObjectManager::DestroyObject(m_trader);
        m_talk.reset();
    }

    // Set up after the base class and before the constructor's body, so the player is there before
    // the trader is spawned.
    Player& player = SpawnMainPlayer();

private:
    std::ostringstream m_told;
    // The order of these members matters: the story writes to the stream above it, and the window
    // further down uses the story.
    sample::Narrator m_story{m_told};
    Actor* m_trader = nullptr;
    std::optional<Conversation> m_talk;

protected:
    sample::ConversationWindow window{m_story};
};

TEST_F(ConversationWindowTest, NobodyIsPaidForWhatHeHasDroppedMeanwhile) {
    // The round without the pelt comes first, while the player has no money, so 0 and then 5 are
    // the full amounts. The pelt is there when the talk begins in both rounds, so the condition
    // has to be checked again at the answer.
    for (const bool keepsPelt : {false, true}) {
        player.BestowToken(TriggerToken("pelt"));
        Talk("deal.cnv");
        if (!keepsPelt) player.RemoveToken(TriggerToken("pelt"));
        EXPECT_EQ(window.Answer(ConversationStepType::Accept), keepsPelt);
        EXPECT_EQ(player.GetCurrentMoney(), keepsPelt ? 5u : 0u);
    }
}

TEST_F(ConversationWindowTest, NobodyAnswersASpeakerWhoIsGone) {
    player.BestowToken(TriggerToken("pelt"));
    Talk("deal.cnv");
    SpeakerLeaves();
    EXPECT_FALSE(window.Answer(ConversationStepType::Accept));
}

TEST_F(ConversationWindowTest, WhatASpeakerMaySayIsNoAnswer) {
    Talk("greeting.cnv");
    // Both steps stand side by side in the file, but a speech belongs to the speaker, and just the
    // farewell is the player's to choose.
    EXPECT_FALSE(window.Answer(ConversationStepType::Speech));
    EXPECT_TRUE(window.Answer(ConversationStepType::End));
}

}  // namespace
}  // namespace GAME
