/*
 * Checks which objects the engine finds for someone seeking friends or foes within a radius, cone,
 * ray or box. Factions decide who is what, except in games where players fight each other: there
 * parties and peaceful areas count as well. The fixture places a hunter in the middle of the
 * region, the tests spawn others at offsets from him, and a frame has to pass before a query can
 * find them. Queries append object ids to a vector that the caller provides.
 */
#include <gmock/gmock.h>

#include <map>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/world/Region.h"
#include "engine/world/SectorData.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionPack.h"
#include "game/monsters/Monster.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/Player.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// A hunter of the beasts stands in the middle, others around him.
class TargetQueriesTest : public testing::Test {
protected:
    TargetQueriesTest() {
        const LoadTable beast = {{"Class", "Monster"}, {"characterLife", 50}, {"myFaction", "beasts"}};
        // The -100 towards the beasts is what makes them the hunter's foes.
        const LoadTable survivor = {
            {"Class", "Monster"}, {"characterLife", 50}, {"myFaction", "survivors"}, {"factionBeasts", -100}};
        m_world.Record("beast", beast);
        m_world.Record("survivor", survivor);
        m_world.Record("barrier", {{"Class", "DynamicBarrier"}, {"characterLife", 50}, {"myFaction", "survivors"}});
        // Shares the beasts' faction, so its absence from the results can't be put down to its
        // allegiance.
        m_world.Record("npc", {{"Class", "Npc"}, {"characterLife", 50}, {"myFaction", "beasts"}});
        m_world.Record("barrel", {{"Class", "Destructible"}});
        m_world.Record("boulder", {{"Class", "Actor"}});
        m_world.Record("player", {{"Class", "Player"}, {"characterLife", 50}, {"myFaction", "player"}});
        m_hunter = &Place("survivor", 0, 0);
    }

    Entity& Spawn(const std::string& record, float x, float z) {
        return m_world.Spawn<Entity>(record, TestWorld::kMiddle + Vec3{x, 0, z});
    }
    // The cast is unchecked, so the record's class must be a Character. Barrels and boulders go
    // through Spawn.
    Character& Place(const std::string& record, float x, float z) {
        return static_cast<Character&>(Spawn(record, x, z));
    }

    // Excludes the hunter by id, since he stands at the centre and would otherwise turn up among
    // his own friends.
    std::vector<unsigned> Find(bool friends, bool includeHiding = false, float radius = 10) {
        std::vector<unsigned> ids;
        gGameEngine->GetTargetsInRadius(m_hunter->GetFactionPack(), m_hunter->GetCoords(), radius, ids,
                                        m_hunter->GetObjectId(), friends, includeHiding);
        return ids;
    }

    TestWorld m_world;
    Character* m_hunter = nullptr;
};

TEST_F(TargetQueriesTest, FoesAndFriendsAreToldApart) {
    const unsigned beast = Spawn("beast", 3, 0).GetObjectId();
    // At a distance of 30 it lies far outside the radius of 10.
    Spawn("beast", 30, 0);
    const unsigned survivor = Spawn("survivor", 0, 3).GetObjectId();
    const unsigned barrier = Spawn("barrier", 2, 2).GetObjectId();
    Spawn("npc", 1, 1);
    Spawn("boulder", 1, 2);
    const unsigned barrel = Spawn("barrel", -2, 0).GetObjectId();
    EXPECT_THAT(Find(false), IsEmpty()) << "nobody has had his first turn";

    m_world.Frame();
    // The barrel belongs to no side and is found by both searches, while the npc and the boulder
    // are found by neither. The barrier appears only in the search for all targets, despite its
    // faction.
    EXPECT_THAT(Find(false), ElementsAre(beast, barrel));
    EXPECT_THAT(Find(true), ElementsAre(survivor, barrel));

    // The 7 stands for earlier contents, which must survive. This time the beast is excluded
    // instead of the hunter, so he is in the list himself.
    std::vector<unsigned> all{7};
    gGameEngine->GetAllTargetsInRadius(m_hunter->GetFactionPack(), m_hunter->GetCoords(), 10, all, beast, false, false);
    EXPECT_THAT(all, ElementsAre(7, m_hunter->GetObjectId(), survivor, barrier, barrel)) << "ids are appended";
}

TEST_F(TargetQueriesTest, TheDeadAndTheHiddenAreLeftOut) {
    Character& beast = Place("beast", 3, 0);
    m_world.Frame();
    beast.SetInvisible(true);
    // Even with hiding ones included, an invisible beast doesn't count as a foe. It turns up among
    // the friends instead, and only when hiding ones are asked for.
    EXPECT_THAT(Find(false, true), IsEmpty()) << "who can't be seen is nobody's foe";
    EXPECT_THAT(Find(true), IsEmpty());
    EXPECT_THAT(Find(true, true), ElementsAre(beast.GetObjectId()));
    beast.SetInvisible(false);
    EXPECT_THAT(Find(false), ElementsAre(beast.GetObjectId()));
    beast.SetLifeState(LifeState::Dying);
    EXPECT_THAT(Find(false), IsEmpty());
}

TEST_F(TargetQueriesTest, ShapesReachWhatTheyTouch) {
    // The ray points along z. The second beast, at 5, 5, is 45 degrees off it and about 7.1 away,
    // so a reach of 10 covers it but only the wide cone does too.
    const unsigned ahead = Spawn("beast", 0, 5).GetObjectId(), aside = Spawn("beast", 5, 5).GetObjectId();
    const unsigned behind = Spawn("beast", 0, -5).GetObjectId();
    m_world.Frame();
    const FactionPack& pack = m_hunter->GetFactionPack();
    const WorldRay ray{m_hunter->GetCoords(), {0, 0, 1}};
    const unsigned self = m_hunter->GetObjectId();

    std::map<std::string, std::vector<unsigned>> found;
    gGameEngine->GetTargetsInCone(pack, ray.origin, ray.direction, 20, 10, found["narrow cone"], self, false, false);
    gGameEngine->GetTargetsInCone(pack, ray.origin, ray.direction, 120, 10, found["wide cone"], self, false, false);
    gGameEngine->GetTargetsAlongRay(pack, ray, 10, found["ray"], self, false, false);
    // The width of 5 just touches both the beast beside the ray and the one 5 behind its origin,
    // which the plain ray misses.
    gGameEngine->GetTargetsAroundRay(pack, ray, 10, 5, found["around ray"], self, false, false);
    WorldFrustum box{m_hunter->GetRegion(), {}};
    // Starts 8 behind the hunter and is 16 deep, so it spans z from -8 to 8 around him. With 2 to
    // each side it leaves out the beast at x 5.
    box.frustum.Build({.origin = m_hunter->GetCoords().GetRegionPosition() - Vec3{0, 0, 8}}, 2, 2, 2, 2, 16);
    gGameEngine->GetTargetsInFrustum(pack, box, found["box"], self, false, false);

    EXPECT_THAT(found["narrow cone"], ElementsAre(ahead));
    EXPECT_THAT(found["wide cone"], ElementsAre(ahead, aside));
    EXPECT_THAT(found["ray"], ElementsAre(ahead));
    EXPECT_THAT(found["around ray"], testing::UnorderedElementsAre(ahead, aside, behind));
    EXPECT_THAT(found["box"], ElementsAre(ahead, behind));
}

// Factions would make them friends; in such a game parties decide, and peace holds in some places.
TEST_F(TargetQueriesTest, PlayersFightEachOtherOutsideTheirParties) {
    Character& anna = Place("player", 1, 0);
    const Character& bert = Place("player", 2, 0);
    m_world.Frame();
    PlayerManagerClient& players = *gGameEngine->GetPlayerManagerClient();
    players.SetMainPlayer(bert.GetObjectId());
    // Set last, so she is the main player for the rest of the test.
    players.SetMainPlayer(anna.GetObjectId());

    // Tells only whether the other player is found and ignores the rest, such as the hunter, who
    // also stands within the radius of 5.
    const auto find = [&](bool friends) {
        std::vector<unsigned> ids;
        gGameEngine->GetTargetsInRadius(anna.GetFactionPack(), anna.GetCoords(), 5, ids, anna.GetObjectId(), friends,
                                        false);
        return testing::Value(ids, testing::Contains(bert.GetObjectId()));
    };
    EXPECT_TRUE(find(true));
    EXPECT_FALSE(find(false));

    gEngine->GetGameInfo()->SetJoinedGameIsPvP(true);
    EXPECT_FALSE(find(true));
    EXPECT_TRUE(find(false));

    SectorLayers layers;
    // The layer covers the ground where both stand. Its sector data switches peace on, and the
    // rival stops being a foe although the game is still PvP.
    layers.Add(kPeacefulLayer, 1, {0, 0, 1024, 1024});
    m_world.GetRegion().SetSectorLayers(layers);
    SectorDataManager::Get()->SetSectorData(kPeacefulLayer, 1, {.on = true});
    EXPECT_TRUE(gGameEngine->IsCharacterInNonPvpArea(&bert));
    EXPECT_FALSE(find(false));

    // Both join the party numbered by the first player's id. Sharing it makes them friends again
    // even in a PvP game.
    for (const Character* player : {static_cast<const Character*>(&anna), &bert})
        gGameEngine->GetNetworkInterface()->AddPlayerToParty(player->GetObjectId(),
                                                             static_cast<int>(anna.GetObjectId()));
    EXPECT_TRUE(find(true));
}

TEST_F(TargetQueriesTest, WhoSeeksIsKnownByThePackOrACopyOfIt) {
    m_world.Record("pet", {{"Class", "Pet"}, {"characterLife", 50}, {"myFaction", "player"}});
    const Character &anna = Place("player", 1, 0), &rival = Place("player", 2, 0);
    Character& pet = Place("pet", 3, 0);
    m_world.Frame();
    // From here on the pet belongs to the first player, so its searches should give the same sides
    // as hers.
    pet.JoinMe(anna.GetObjectId(), kForGood, /*showBanner=*/false, /*suppressRegistration=*/true);
    gEngine->GetGameInfo()->SetJoinedGameIsPvP(true);

    // Assigned after the pet has joined, so the copy must carry over what tells whose pack it is.
    FactionPack copy;
    copy = pet.GetFactionPack();
    for (const FactionPack* pack :
         {&anna.GetFactionPack(), &std::as_const(pet).GetFactionPack(), &std::as_const(copy)}) {
        // Neither id names the seeker, so the engine can't learn from the exclusion who is asking
        // and has to get it from the pack alone.
        for (const unsigned excludeId : {0u, m_hunter->GetObjectId()}) {
            std::vector<unsigned> foes, friends;
            gGameEngine->GetTargetsInRadius(*pack, anna.GetCoords(), 5, foes, excludeId, /*friends=*/false, false);
            gGameEngine->GetTargetsInRadius(*pack, anna.GetCoords(), 5, friends, excludeId, /*friends=*/true, false);
            // The rival has the same faction as the seeker, so only knowing which player seeks can
            // make him a foe here.
            EXPECT_THAT(foes, ElementsAre(rival.GetObjectId()));
            EXPECT_THAT(friends, testing::IsSupersetOf({anna.GetObjectId(), pet.GetObjectId()}));
            EXPECT_THAT(friends, testing::Not(testing::Contains(rival.GetObjectId())));
        }
    }
}

}  // namespace
}  // namespace GAME
