// A monster's search for foes passes over most characters by their tags, and finds the same as a look at each.
#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Random.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionManager.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/player/Player.h"
#include "tests/monsters/MonsterFixture.h"

namespace GAME {

// Compares two ways to the same answer: Search asks the seeker's controller, LookAtEach puts
// everybody in the sphere to IsFoe. The vectors are compared with their order, so the quick search
// must also list foes in the order in which GetEntitiesInSphere finds them.
class FoeSearchTest : public MonsterFixture {
protected:
    FoeSearchTest()
        : MonsterFixture({.gameEngine = {{"factionLevelValues", {-400, -300, -200, 0, 100, 200, 300, 400}},
                                         {"factionLevelTags", {"a", "b", "c", "d", "e", "f", "g", "h"}}}}) {}

    std::vector<Character*> Search(const Monster& seeker) const {
        std::vector<Character*> foes;
        seeker.GetMonsterController()->GetFoesInSphere(foes, &m_world.GetRegion(), kAll, /*ignorePets=*/false);
        return foes;
    }
    std::vector<Character*> LookAtEach(const Monster& seeker) const {
        std::vector<Character*> foes;
        GetEntitiesInSphere(foes, &m_world.GetRegion(), kAll);
        std::erase_if(foes, [&](const Character* other) {
            // The seeker stands in the sphere too and has to be left out by hand.
            return other == &seeker || !gGameEngine->GetFactionManager()->IsFoe(&seeker, other, false);
        });
        return foes;
    }

    static constexpr Sphere kAll{TestWorld::kMiddle, 100};
};

TEST_F(FoeSearchTest, FriendsAreNotEvenLookedAt) {
    const Monster& beast = SpawnBeast();
    SpawnBeast({}, {}, 2);
    Entity& hunter = SpawnHunter(4);
    std::vector<Entity*> found;
    // This is the sieve before the real search: the second beast and the seeker itself must
    // already be missing from its result.
    FactionManager::GetPossibleFoes(found, beast, &m_world.GetRegion(), kAll);
    EXPECT_THAT(found, testing::ElementsAre(&hunter));
}

TEST_F(FoeSearchTest, ItFollowsEveryChangeOfPlacesFactionsAndStandings) {
    constexpr int kFactions[] = {-1000, -3, -2, -1, 0, 1, 4, 5, 17, 21};  // the last two share the tags of 1 and 5
    // The seed is fixed, so a failure in a given round can be repeated.
    RandomUniform dice(1);
    const auto pickFaction = [&] { return static_cast<FactionType>(kFactions[dice.IGenerate(0, 9)]); };
    std::vector<Monster*> monsters;
    for (int i = 0; i < 8; ++i) monsters.push_back(&SpawnBeast({}, {}, static_cast<float>(3 * i)));

    size_t numFoes = 0;
    for (int round = 0; round < 1000; ++round) {
        Monster& changed = *monsters[dice.IGenerate(0, 7)];
        changed.SetPathPosition(m_world.At(dice.FGenerate(490, 530), 512));  // often into another cell of the index
        FactionPack& pack = changed.GetFactionPack();
        // Deeds 0 to 2 change the faction, 3 copies a whole pack, 4 to 9 change a single standing.
        // No frame runs between the change and the searches, so tags and index must be up to date
        // at once.
        const int deed = dice.IGenerate(0, 9);
        if (deed < 3) {
            pack.SetFaction(pickFaction());
        } else if (deed == 3) {
            // The giver can be the changed monster itself, so a pack must also bear being assigned
            // to itself.
            pack = monsters[dice.IGenerate(0, 7)]->GetFactionPack();
        } else {
            const FactionType faction = pickFaction();
            pack.SetValue(faction, static_cast<float>(100 * dice.IGenerate(-1, 1)));
        }
        for (const Monster* seeker : monsters) {
            ASSERT_EQ(Search(*seeker), LookAtEach(*seeker)) << "round " << round;
            // Two empty lists are equal as well, so the sum over 8000 searches has to show that
            // foes were really found.
            numFoes += Search(*seeker).size();
        }
    }
    EXPECT_GT(numFoes, 1000u);
}

TEST_F(FoeSearchTest, APetFindsThePlayersOfOtherPartiesInAGameOfPlayerAgainstPlayer) {
    const Entries ofPlayers{{"myFaction", "player"}};
    const Player& master = SpawnHunter<Player>(0, ofPlayers);
    Character& rival = SpawnHunter<Player>(4, ofPlayers);
    Pet& pet = SpawnHunter<Pet>(2, {{"myFaction", "player"}, {"controller", AddRecord("WatchfulMind", {})}});
    pet.JoinMe(master.GetObjectId(), -1, false, /*suppressRegistration=*/true);
    EXPECT_THAT(Search(pet), testing::IsEmpty());
    // All three share a faction, so nobody is a foe until this flag is set. The same search must
    // then find the rival.
    gEngine->GetGameInfo()->SetJoinedGameIsPvP(true);
    EXPECT_THAT(Search(pet), testing::Contains(&rival));
}

}  // namespace GAME
