/*
 * Checks that dialogs are shown one at a time in the order they were added, and that each answer
 * is kept for the party that asked until it is collected or withdrawn.
 */
#include <gtest/gtest.h>

#include "game/core/DialogManager.h"

namespace GAME {
namespace {

TEST(DialogManager, AnswersGoToThePartyThatAskedOnce) {
    DialogManager dialogs;
    const auto ask = [&](InterestedParty party, const wchar_t* text, bool wantsAnswer = true) {
        dialogs.AddDialog(DialogType::YesNo, wantsAnswer, party, std::wstring(text), true, true);
    };
    ask(InterestedParty::Travel, L"Go?");
    ask(InterestedParty::DestroyItem, L"Destroy?");
    ask(InterestedParty::MarketMessage, L"Too dear.", false);
    ask(InterestedParty::Travel, L"Go again?");

    ASSERT_NE(dialogs.GetCurrentDialog(), nullptr);
    // The first pair fixes the type that the braced ones after it take on.
    for (const auto& [text, answer] : {std::pair(L"Go?", 1), {L"Destroy?", 0}, {L"Too dear.", 1}, {L"Go again?", 0}}) {
        EXPECT_EQ(dialogs.GetCurrentDialog()->text, text);
        dialogs.Answer(static_cast<unsigned char>(answer));
    }
    EXPECT_EQ(dialogs.GetCurrentDialog(), nullptr);
    // With no dialog open an answer is dropped, so Travel still has two below.
    dialogs.Answer(1);

    EXPECT_EQ(dialogs.GetNumResponsesFor(InterestedParty::Travel), 2);
    // Its dialog was answered, but it wanted no answer, so none was kept.
    EXPECT_EQ(dialogs.GetNumResponsesFor(InterestedParty::MarketMessage), 0);
    // Collecting removes the oldest answer first: 1, then 0, then nothing found.
    EXPECT_EQ(dialogs.GetResponseFor(InterestedParty::Travel).answer, 1);
    EXPECT_EQ(dialogs.GetResponseFor(InterestedParty::Travel).answer, 0);
    EXPECT_FALSE(dialogs.GetResponseFor(InterestedParty::Travel).found);
    // The answer was 0, so found is what tells a refusal from no answer.
    EXPECT_TRUE(dialogs.GetResponseFor(InterestedParty::DestroyItem).found);
}

TEST(DialogManager, APartyWithdrawsItsOwnQuestionsAndAnswersAlone) {
    DialogManager dialogs;
    for (int round = 0; round < 2; ++round) {
        for (const InterestedParty party : {InterestedParty::DestroyItem, InterestedParty::Travel})
            dialogs.AddDialog(DialogType::YesNo, /*wantsAnswer=*/true, party, L"Sure?", /*modal=*/true,
                              /*closable=*/true);
    }
    // Answers the first question of each party, which leaves one of each waiting.
    dialogs.Answer(1);
    dialogs.Answer(1);

    // Drops both the question of DestroyItem that is now current and its uncollected answer, so
    // the next Answer reaches Travel.
    dialogs.Withdraw(InterestedParty::DestroyItem);
    dialogs.Answer(1);
    EXPECT_EQ(dialogs.GetCurrentDialog(), nullptr);
    EXPECT_EQ(dialogs.GetNumResponsesFor(InterestedParty::DestroyItem), 0);
    EXPECT_EQ(dialogs.GetNumResponsesFor(InterestedParty::Travel), 2);
}

}  // namespace
}  // namespace GAME
