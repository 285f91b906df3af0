/*
 * Checks what ties pets to the character they follow: attributes and faction that come down from
 * the leader, and the bond that a hireling gets on its own. The fixture spawns a player and makes
 * it the main player before a test body runs. Tests then spawn pets, join them to a leader and let
 * frames pass before they look, since the changes arrive with the world's updates.
 */
#include <gtest/gtest.h>

#include "game/core/GameEngine.h"
#include "game/factions/FactionPack.h"
#include "game/monsters/Monster.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/PetPen.h"
#include "game/player/Player.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

class PetTest : public testing::Test {
protected:
    PetTest() {
        m_world.Record("hero", {{"Class", "Player"}, {"characterLife", 10}});
        m_player = &m_world.Spawn<Player>("hero");
        // The hireling test joins nobody by hand, so the main player has to be known before its
        // hireling is spawned.
        gGameEngine->GetPlayerManagerClient()->SetMainPlayer(m_player->GetObjectId());
    }

    // Declared before m_player because the constructor's body already needs a living world. The
    // balance gives 7 life in each of its three places, so the sums below are the same whichever
    // of them applies.
    TestWorld m_world{
        {.gameEngine = {{"petAttributePak", "balance"}}, .records = {{"balance", {{"characterLife", {7, 7, 7}}}}}}};
    Player* m_player;
};

// Every pet starts with 100. A wolf of kind Pet gets 40 from the collar and 7 from the balance,
// 147; a bear is not named by the collar and gets 107. PetPlayerScaling goes without the collar,
// and PetNonScaling without the balance.
TEST_F(PetTest, GainsWhatItsLeaderAndTheBalanceGiveToItsKind) {
    m_world.Record("collar", {{"characterLife", 40}, {"petTypeNames", {"wolves"}}});
    const struct {
        const char *kind, *type;
        float life;
    } cases[] = {
        {"Pet", "wolves", 147},           {"Pet", "bears", 107},       {"PetPlayerScaling", "wolves", 107},
        {"PetNonScaling", "wolves", 140}, {"Hireling", "wolves", 147},
    };
    for (const auto& [kind, type, life] : cases) {
        const std::string record = std::string(kind) + type;
        m_world.Record(record, {{"Class", kind}, {"characterLife", 100}, {"petTypeNames", {type}}});
        Pet& pet = m_world.Spawn<Pet>(record);
        pet.JoinMe(m_player->GetObjectId(), -1, false, false);
        m_player->GetPetPen().AddPet(pet.GetObjectId(), 1, 0);
        gGameEngine->SetPetBonus(m_player->GetObjectId(), "collar", 1, 0, 1);
        m_world.Frames(2);
        EXPECT_EQ(pet.GetLifeLimit(), life) << record;
        gGameEngine->RemovePetBonus(m_player->GetObjectId(), "collar", 1, 0, 1);
        m_world.Frames(2);
        // Only limits above 110 contain the collar's 40, so 147 falls to 107 and 140 to 100, while
        // 107 stays.
        EXPECT_EQ(pet.GetLifeLimit(), life > 110 ? life - 40 : life) << record;
    }
}

// The cub follows the wolf and not the player, so the faction has to pass through two leaders to
// reach it.
TEST_F(PetTest, ItStandsWithItsMasterAndSoDoItsOwnPets) {
    m_world.Record("wolf", {{"Class", "Pet"}, {"characterLife", 10}});
    auto &wolf = m_world.Spawn<Pet>("wolf"), &cub = m_world.Spawn<Pet>("wolf");
    wolf.JoinMe(m_player->GetObjectId(), -1, false, false);
    cub.JoinMe(wolf.GetObjectId(), -1, false, false);
    m_world.Frame();
    m_player->GetFactionPack().SetFaction(FactionType::Beasts);
    m_world.Frames(2);
    for (const Pet* pet : {&wolf, &cub}) EXPECT_EQ(pet->GetFaction(), FactionType::Beasts);
}

TEST_F(PetTest, AHirelingFollowsTheMainPlayerFromTheFirst) {
    m_world.Record("sword for hire", {{"Class", "Hireling"}, {"characterLife", 10}});
    auto& hireling = m_world.Spawn<Hireling>("sword for hire");
    const unsigned playerId = m_player->GetObjectId();
    EXPECT_EQ(hireling.GetLeader(), playerId);
    EXPECT_EQ(m_player->GetPetPen().GetPetOwner(hireling.GetObjectId()), playerId);
    EXPECT_EQ(m_player->GetPetPen().GetPets().size(), 1u);
    m_world.Frame();
    // A release cuts the bond from the hireling's side too: leader 0 stands for nobody.
    PetPen::ReleasePet(hireling.GetObjectId(), PetPen_ReleaseType::KeepFaction);
    EXPECT_EQ(hireling.GetLeader(), 0u);
}

}  // namespace
}  // namespace GAME
