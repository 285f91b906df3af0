/*
 * Checks a bonus that a master hands to its pets, from two sides. One test loads the bonus by
 * itself and reads the heading lines it produces for the pet types it names. The other puts a
 * master and a pet into a world and follows the bonus through the game engine to the pet's life
 * limit, both when it is given and when it is taken away.
 */
#include <gtest/gtest.h>

#include "game/character/CharacterBio.h"
#include "game/core/GameEngine.h"
#include "game/foundation/GameText.h"
#include "game/player/PetBonus.h"
#include "game/player/Player.h"
#include "tests/TestWorld.h"

namespace GAME {

namespace {

// The number of pet types picks the heading: none gives "All pets", one or two are put into the
// text, and three give a general title followed by a line for each type, so four lines.
TEST(PetBonusTest, ItsHeadingNamesThePetsThatItIsFor) {
    TestWorld world;
    world.Text("SimpleStringFormat", L"%s");
    world.Text("tagPetBonusNameAllPets", L"All pets");
    world.Text("tagPetBonusNameOnePet", L"Your %s");
    world.Text("tagPetBonusNameTwoPets", L"%s and %s");
    world.Text("tagPetBonusNameManyPets", L"These pets");
    struct Case {
        std::vector<RecordValue> types;
        std::vector<std::wstring> heading;
    };
    int number = 0;
    for (const Case& c :
         {Case{{}, {L"All pets"}}, Case{{"wolf"}, {L"Your wolf"}}, Case{{"wolf", "bear"}, {L"wolf and bear"}},
          Case{{"wolf", "bear", "crow"}, {L"These pets", L"wolf", L"bear", L"crow"}}}) {
        const std::string record = "bonus" + std::to_string(++number);
        world.Record(record, LoadTable({LoadTable::Entry("petTypeNames", c.types)}));
        PetBonus bonus;
        bonus.Load(record, 1);
        std::vector<GameTextLine> lines;
        bonus.GetUIDisplayText(GameTextClass::ItemSetBonuses, lines, 1, false, true);
        ASSERT_EQ(lines.size(), c.heading.size());
        for (size_t i = 0; i < lines.size(); ++i) {
            EXPECT_EQ(lines[i].text, c.heading[i]);
            EXPECT_EQ(lines[i].style, GameTextClass::ItemSetComponentTitle);
        }
    }
}

TEST(PetBonusTest, PetsWorkOutAnewWhatTheirMasterGivesThem) {
    TestWorld world;
    world.Record("master", {{"Class", "Character"}, {"characterLife", 10}});
    world.Record("pet", {{"Class", "Pet"}, {"characterLife", 10}});
    world.Record("bonus", {{"characterLife", 5}});
    Character& master = world.Spawn<Character>("master");
    auto& pet = world.Spawn<Character>("pet");
    pet.JoinMe(master.GetObjectId(), -1, /*showBanner=*/false, /*suppressRegistration=*/false);
    master.PostPetSpawn(pet.GetCoords(), pet.GetObjectId(), 0, 0);
    // A pet that has settled must not stay marked for a rebuild, or it would be worked out again
    // frame after frame.
    world.Frames(3);
    EXPECT_FALSE(pet.GetBio().IsRebuildDue()) << "nothing is made anew while nothing changes";
    // One frame is enough for the pet to follow its master: 10 of its own and 5 from the bonus
    // make 15, and removal with the same arguments brings back 10.
    gGameEngine->SetPetBonus(master.GetObjectId(), "bonus", 1, 0, 1);
    world.Frame();
    EXPECT_EQ(pet.GetLifeLimit(), 15);
    EXPECT_FALSE(pet.GetBio().IsRebuildDue());
    gGameEngine->RemovePetBonus(master.GetObjectId(), "bonus", 1, 0, 1);
    world.Frame();
    EXPECT_EQ(pet.GetLifeLimit(), 10);
}

}  // namespace
}  // namespace GAME
