/*
 * Places chests in a small world and checks when they open, when they drop their loot, what locks
 * them and what survives a reload of their level. Most tests use a chest as the player and look at
 * it one frame later, when its state has changed though its clip may still be playing; loot
 * follows the clip and needs longer waits. The last group covers the kind that talks first: a use
 * begins a conversation, a separate request asks it to open, and a further use completes that.
 */
#include "engine/navigation/NavManager.h"
#include "engine/world/World.h"
#include "game/foundation/GameEvents.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/items/Item.h"
#include "game/monsters/Monster.h"
#include "game/world/FixedItemContainer.h"
#include "tests/world/UseFixture.h"

namespace GAME {
namespace {

class ChestTest : public UseFixture {
protected:
    // The record names the sound creak, but only tests that add a SoundPak of that name count its
    // voices.
    static std::vector<LoadTable::Entry> MakeRecord(std::vector<LoadTable::Entry> more = {}) {
        more.insert(more.end(), {{"openAnimation", "open.anm"}, {"openSound", "creak"}, {"mesh", "wall.msh"}});
        return more;
    }
    void Use(FixedItem& item) {
        item.RequestToUse(GetPlayerId());
        m_world.Frame();
    }
};

TEST_F(ChestTest, OpensOnceForWhoeverTouchesIt) {
    m_world.Record("creak", {{"Class", "SoundPak"}});
    // The capture is in place before the first use. It fills as events are sent, so one event
    // after two uses shows that the second sent none.
    auto& uses = m_world.Capture<GameEvent_FixedItemUse>();
    auto& chest = Place<FixedItemContainer>(MakeRecord());
    EXPECT_TRUE(chest.IsOfInterest());
    Use(chest);
    EXPECT_EQ(chest.GetFixedItemState(), FixedItem_State::Open);
    EXPECT_FALSE(chest.IsOfInterest());
    EXPECT_EQ(chest.GetCurrentAnimation()->GetName(), "open.anm");
    EXPECT_EQ(CountVoices("creak"), 1);
    Seconds(2);
    Use(chest);
    ASSERT_EQ(uses.size(), 1u);
    EXPECT_EQ(uses[0].userId, GetPlayerId());
    EXPECT_EQ(uses[0].objectId, chest.GetObjectId());
}

TEST_F(ChestTest, DropsItsLootWhenTheLidIsUp) {
    m_world.Record("coin", {{"Class", "Item"}});
    m_world.Record("lid.anm", {{"length", 90}, {"callbackNames", {"lootGen"}}, {"callbackFrames", {30}}});
    const auto countCoins = [&] {
        std::vector<Item*> items;
        GetEntitiesInSphere(items, &m_world.GetRegion(), {TestWorld::kMiddle, 20});
        return items.size();
    };
    // The standard record is left out here because each chest needs an openAnimation of its own.
    const std::vector<LoadTable::Entry> record{{"perPartyMemberDropItemName", "coin"}};
    const auto with = [&](const char* clip) {
        std::vector<LoadTable::Entry> all = record;
        all.emplace_back("openAnimation", clip);
        return all;
    };
    Use(Place<FixedItemContainer>(with("lid.anm")));
    // The lootGen callback at frame 30 falls one second into the clip. The checks come at about
    // 0.9 and 1.4 seconds, on either side of it and well before the clip ends at 3.
    Seconds(0.9f);
    EXPECT_EQ(countCoins(), 0u);
    Seconds(0.5f);
    EXPECT_EQ(countCoins(), 1u);

    // The first coin still lies there, so the count goes on from one.
    Use(Place<FixedItemContainer>(with("")));
    Seconds(1);
    EXPECT_EQ(countCoins(), 2u) << "no clip tells when";
}

TEST_F(ChestTest, ItsLootIsThereWhenItsLevelComesBackFromBeforeTheLidWasUp) {
    m_world.Record("coin", {{"Class", "Item"}});
    Use(Place<FixedItemContainer>(MakeRecord({{"perPartyMemberDropItemName", "coin"}})));
    // Only one frame has passed since the use, so the level is saved with the chest open and its
    // loot still due.
    gEngine->GetWorld()->UnloadLevel(&m_world.GetRegion());
    gEngine->GetWorld()->LoadLevel(&m_world.GetRegion());
    Seconds(3);
    std::vector<Item*> items;
    GetEntitiesInSphere(items, &m_world.GetRegion(), {TestWorld::kMiddle, 20});
    // Exactly one: the coin is neither lost with the level nor dropped twice.
    ASSERT_EQ(items.size(), 1u);
    EXPECT_NEAR(items[0]->GetCoords().GetRegionPosition().y, 0, 0.01f);
}

TEST_F(ChestTest, ComesBackAsItWasInSilence) {
    m_world.Record("creak", {{"Class", "SoundPak"}});
    auto& chest = Place<FixedItemContainer>(MakeRecord({{"locked", true}}));
    auto& closed = Reload(chest);
    EXPECT_TRUE(closed.IsLocked());
    EXPECT_EQ(closed.GetFixedItemState(), FixedItem_State::Closed);

    // The record still says locked, so from here on the state that was saved has to win over it.
    closed.SetLock(false);
    Use(closed);
    Seconds(3);
    // Capturing begins only now, so the real opening above is not counted, and anything caught
    // would come from the reload or from using a chest that is already open.
    auto& uses = m_world.Capture<GameEvent_FixedItemUse>();
    auto& open = Reload(closed);
    EXPECT_EQ(open.GetFixedItemState(), FixedItem_State::Open);
    Use(open);
    EXPECT_TRUE(uses.empty());
    EXPECT_EQ(CountVoices("creak"), 0);
}

TEST_F(ChestTest, MonstersOfSomeRankLockItWhileTheyLiveNearIt) {
    m_world.Record("rat", {{"Class", "Monster"}, {"characterLife", 10}});
    m_world.Record("knight", {{"Class", "Monster"}, {"characterLife", 10}, {"monsterClassification", "Hero"}});
    // Both monsters stand five units from the chests, inside a radius of 10 and outside one of 2.
    // They differ in rank: only the knight's is high enough for a lock that asks for Champion.
    m_world.Spawn<Monster>("rat", TestWorld::kMiddle + Vec3{5, 0, 0});
    Monster& knight = m_world.Spawn<Monster>("knight", TestWorld::kMiddle + Vec3{-5, 0, 0});

    // Four chests for the ways in which radius, rank and lock combine. Guards decide as soon as
    // there is a radius, even against a record that says locked; without a radius, the rank means
    // nothing and the record decides.
    auto& guarded = Place<FixedItemContainer>(MakeRecord({{"LockedRadius", 10}, {"LockedClassification", "Champion"}}));
    auto& small = Place<FixedItemContainer>(MakeRecord({{"LockedRadius", 2}, {"LockedClassification", "Champion"}}));
    auto& careless = Place<FixedItemContainer>(MakeRecord({{"LockedRadius", 10}, {"locked", true}}));
    auto& plain = Place<FixedItemContainer>(MakeRecord({{"LockedClassification", "Common"}, {"locked", true}}));
    Seconds(0.6f);
    EXPECT_TRUE(guarded.IsLocked());
    EXPECT_FALSE(small.IsLocked());
    EXPECT_FALSE(careless.IsLocked()) << "no rank locks it, whatever its record says";
    EXPECT_TRUE(plain.IsLocked()) << "without a radius the record counts";
    Use(guarded);
    EXPECT_EQ(guarded.GetFixedItemState(), FixedItem_State::Closed);

    // The server may open it before a guest's machine has noticed the last guard's death.
    auto& seen = Place<FixedItemContainer>(MakeRecord({{"LockedRadius", 10}, {"LockedClassification", "Champion"}}));
    Seconds(0.6f);
    ASSERT_TRUE(seen.IsLocked());
    // Sets the state directly, as a use would be refused by the lock.
    seen.SetFixedItemState(FixedItem_State::Open, m_player->GetObjectId(), /*instant=*/false, /*flag=*/true);
    Seconds(0.6f);
    // The knight still lives within ten units, so it is the open state that ends the lock here.
    EXPECT_FALSE(seen.IsLocked());

    // One that serves the player, also by way of another, opens the way.
    Monster& squire = m_world.Spawn<Monster>("rat", TestWorld::kMiddle + Vec3{-5, 0, 5});
    // The order builds a chain: the squire follows the player, then the knight follows the squire.
    // The knight thus serves the player at one remove.
    for (const auto& [leader, follower] :
         {std::pair{m_player->GetObjectId(), &squire}, {squire.GetObjectId(), &knight}})
        follower->JoinMe(leader, /*ms=*/0, /*showBanner=*/false, /*suppressRegistration=*/true);
    Seconds(0.6f);
    // The first rat still stands nearby and follows nobody, but its rank is too low to keep the
    // lock.
    EXPECT_FALSE(guarded.IsLocked());
    knight.UnJoinLeader(true);
    Seconds(0.6f);
    // The knight is alive and near all the while; leaving his leader is enough to make him a guard
    // again.
    EXPECT_TRUE(guarded.IsLocked());

    knight.SetLifeState(LifeState::Dead);
    Seconds(0.6f);
    EXPECT_FALSE(guarded.IsLocked());
    Use(guarded);
    EXPECT_EQ(guarded.GetFixedItemState(), FixedItem_State::Open);
}

TEST_F(ChestTest, BarsTheWayUnlessItSaysOtherwiseOnceItIsOpen) {
    const Vec3 beside = TestWorld::kMiddle + Vec3{2, 0, 0};
    const WorldVec3 place(&m_world.GetRegion(), beside);
    auto& chest = Place<FixedItemContainer>(MakeRecord({{"pathableWhenOpen", true}}));
    EXPECT_FALSE(NavManager::Get()->IsPointOnPathMesh(place));
    Use(chest);
    EXPECT_TRUE(NavManager::Get()->IsPointOnPathMesh(place));
    auto& restored = Reload(chest);
    EXPECT_EQ(restored.GetFixedItemState(), FixedItem_State::Open);
    // The path is checked apart from the state, since a chest could come back open and still stand
    // in the way.
    EXPECT_TRUE(NavManager::Get()->IsPointOnPathMesh(place));
}

// --- Chests that talk -----------------------------------------------------------------------------------------------

TEST_F(ChestTest, ATalkingOneServesOnePlayerAtATime) {
    auto& talks = m_world.Capture<GameEvent_Talk>();
    auto& chest = Place<FixedItemBlastContainer>(MakeRecord());
    Player& other = SpawnPlayer({0, 0, -3});
    // The other player now counts as the one in conversation, which keeps the chest busy until
    // OnConversationEnd names the same player.
    chest.AddSocialTarget(other.GetObjectId());
    Use(chest);
    EXPECT_TRUE(talks.empty());
    ASSERT_EQ(gGameEngine->GetUINotifications().size(), 1u);
    EXPECT_EQ(gGameEngine->GetUINotifications()[0].text, L"tagTroveBusy");

    chest.OnConversationEnd(other.GetObjectId());
    Use(chest);
    Use(chest);
    EXPECT_EQ(talks.size(), 1u) << "not again within a second";
    // A use only starts the talk. Opening takes a RequestToOpen, as in the next test.
    EXPECT_EQ(chest.GetFixedItemState(), FixedItem_State::Closed);
}

TEST_F(ChestTest, ATalkOpensIt) {
    auto& chest = Place<FixedItemBlastContainer>(MakeRecord());
    chest.RequestToOpen(GetPlayerId());
    EXPECT_EQ(chest.GetFixedItemState(), FixedItem_State::Opening);
    // A use of a chest in the Opening state completes the opening instead of starting a talk.
    Use(chest);
    EXPECT_EQ(chest.GetFixedItemState(), FixedItem_State::Open);
    m_world.Frame();
    EXPECT_EQ(chest.GetFixedItemState(), FixedItem_State::Open) << "it never goes back";
}

TEST_F(ChestTest, OneThatIsStillLockedAfterATalkOpensWithoutAnotherOnceItIsUnlocked) {
    const auto& talks = m_world.Capture<GameEvent_Talk>();
    auto& chest = Place<FixedItemBlastContainer>(MakeRecord({{"locked", true}}));
    // The request outlasts the lock. Uses in the meantime leave it standing, and the first one
    // after the unlocking opens the chest, with no talk event along the way.
    chest.RequestToOpen(GetPlayerId());
    for (int i = 0; i < 2; ++i) {
        Use(chest);
        EXPECT_TRUE(chest.IsOfInterest()) << "a host offers it for use";
    }
    chest.SetLock(false);
    Use(chest);
    EXPECT_EQ(chest.GetFixedItemState(), FixedItem_State::Open);
    EXPECT_TRUE(talks.empty());
}

TEST_F(ChestTest, OneThatWasSavedDuringATalkCanStillBeOpened) {
    auto& chest = Place<FixedItemBlastContainer>(MakeRecord());
    // Puts the chest straight into the state in which a RequestToOpen leaves it, without a talk or
    // a player.
    chest.SetFixedItemState(FixedItem_State::Opening, 0, true, false);
    auto& restored = Reload(chest);
    Use(restored);
    EXPECT_EQ(restored.GetFixedItemState(), FixedItem_State::Open);
}

}  // namespace
}  // namespace GAME
