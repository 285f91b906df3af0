#include <gtest/gtest.h>

#include "game/foundation/RecordWords.h"

namespace GAME {
namespace {

TEST(RecordWords, AWordMeansItsPlaceAndAnyOtherOrMissingOneTheOtherValue) {
    enum class Purpose { None, Skill, Passive, Effect };
    const struct {
        const char* word;
        Purpose purpose;
    } cases[] = {{"Passive", Purpose::Passive},
                 {"Effect", Purpose::Effect},
                 {"effect", Purpose::Skill},
                 {"Nonsense", Purpose::Skill},
                 {"", Purpose::Skill}};  // also where a value without a word has an empty one
    for (const auto& [word, purpose] : cases)
        EXPECT_EQ(ReadWord(word, {"", "Skill", "Passive", "Effect"}, Purpose::Skill), purpose) << word;
}

}  // namespace
}  // namespace GAME
