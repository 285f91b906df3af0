/*
 * Checks how an AngerManager keeps the anger at its enemies and picks a target by it. The fixture
 * makes a wolf the owner, and AddEnemy adds outlaws that dislike beasts, so that a test can set or
 * add anger by id and then ask GetNewTarget for the outcome. The last test leaves the manager
 * aside and follows a call for help from an attacked cub to the controllers of the characters
 * around it.
 */
#include <gmock/gmock.h>

#include "engine/core/Engine.h"
#include "game/character/AngerManager.h"
#include "game/character/Character.h"
#include "game/character/CharacterBio.h"
#include "game/character/controller/ControllerCombat.h"
#include "game/player/PlayStats.h"
#include "tests/TestWorld.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace GAME {

class AngerManagerTest : public testing::Test {
protected:
    AngerManagerTest() {
        world.Record("wolf", {{"Class", "Character"}, {"myFaction", "beasts"}, {"characterLife", 10}});
        wolf = &world.Spawn<Character>("wolf");
        // The manager is given an id and not a pointer, so the wolf has to be spawned first.
        anger.SetOwner(wolf->GetObjectId());
    }

    // The outlaws are placed along the x axis, counted from the middle of the world. Tests keep
    // their ids, which can still be used after an outlaw is destroyed.
    unsigned AddEnemy(float distance = 5, std::vector<LoadTable::Entry> record = {}) {
        record.insert(record.end(), {{"Class", "Character"},
                                     {"myFaction", "outlaws"},
                                     {"factionBeasts", -100},
                                     {"characterLife", 100},
                                     {"levelEquation", 10}});
        const std::string name = "outlaw" + std::to_string(++m_numEnemies);
        world.Record(name, LoadTable(record));
        return world.Spawn<Character>(name, TestWorld::kMiddle + Vec3{distance, 0, 0}).GetObjectId();
    }
    // The id must belong to a character that still exists, since a reference cannot stand for
    // none.
    static Character& Get(unsigned id) { return *ObjectManager::GetObject<Character>(id); }

    // The id of the next target, with the usual settings.
    unsigned GetTarget(float tolerance = 0) {
        // Any level within 100 will do here, and neither hits taken nor health count. The result 0
        // stands for no target.
        const Character* const target = anger.GetNewTarget(tolerance, true, true, 100, false, false);
        return target ? target->GetObjectId() : 0;
    }

    TestWorld world;
    Character* wolf;
    AngerManager anger;

private:
    int m_numEnemies = 0;
};

TEST_F(AngerManagerTest, AngerAtOneForgivesTheOthersALittle) {
    const unsigned a = AddEnemy(), b = AddEnemy(5, {{"angerMultiplier", 2}});
    anger.AddAnger(a, 80, true);
    // The multiplier of b makes 40 of these 20. That lowers the anger at a by 0.7 * 40 / 2 = 14,
    // from 80 to 66, which is 26 more than b has.
    anger.AddAnger(b, 20, true);
    EXPECT_FLOAT_EQ(anger.GetAnger(b), 40);
    EXPECT_FLOAT_EQ(anger.GetAnger(a), 80 - 0.7f * 40 / 2);
    EXPECT_FLOAT_EQ(anger.GetAngerDiff(a), 26);
    // Doubled, this would be 400 on top of 40, but anger ends at 100.
    anger.AddAnger(b, 200, true);
    EXPECT_FLOAT_EQ(anger.GetAnger(b), 100);
}

TEST_F(AngerManagerTest, TimeForgives) {
    const unsigned a = AddEnemy(), b = AddEnemy();
    anger.SetAnger(a, 50);
    anger.SetAnger(b, 5);
    // Two seconds at 4 a second take 8 from both: 50 becomes 42, and 5 stops at 0 instead of
    // falling to -3.
    anger.Update(2000, 4, true, true);
    EXPECT_FLOAT_EQ(anger.GetAnger(a), 42);
    EXPECT_EQ(anger.GetAnger(b), 0);
    EXPECT_EQ(GetTarget(), a);
}

TEST_F(AngerManagerTest, SomeAreNotWorthAnyAnger) {
    // One enemy for each reason: too far off, harmless by its record, dead, asleep or destroyed. A
    // wolf of the same faction and the id 0 of nobody join them in the loop below.
    const unsigned far = AddEnemy(51), calm = AddEnemy(5, {{"causesAnger", false}}), dead = AddEnemy(),
                   asleep = AddEnemy(), away = AddEnemy();
    Get(dead).SetLifeState(LifeState::Dead);
    Get(asleep).SetActionState(ActionState::Sleep);
    ObjectManager::DestroyObject(away);
    const unsigned packmate = world.Spawn<Character>("wolf").GetObjectId();
    for (const unsigned id : {far, calm, dead, asleep, away, packmate, 0u}) {
        anger.AddAnger(id, 50, true);
        EXPECT_EQ(anger.GetAnger(id), 0);
    }
    // Whether a sleeper is dropped from the enemies is up to the second argument.
    EXPECT_TRUE(anger.ShouldRemoveEnemy(asleep, true));
    EXPECT_FALSE(anger.ShouldRemoveEnemy(asleep, false));
}

TEST_F(AngerManagerTest, StaysWithItsTargetUntilAnotherIsClearlyWorse) {
    const unsigned a = AddEnemy(), b = AddEnemy();
    anger.SetAnger(a, 50);
    EXPECT_EQ(GetTarget(), a);
    // A lead of 5 is too small to change targets, while the lead of 15 below is enough. Without
    // such a margin two enemies with nearly equal anger would make the wolf turn back and forth.
    anger.SetAnger(b, 55);
    EXPECT_EQ(GetTarget(), a);
    anger.SetAnger(b, 65);
    EXPECT_EQ(GetTarget(), b);
    EXPECT_EQ(GetTarget(90), 0u) << "nobody is that bad";
    // The search that found nobody has left the current target as it was.
    EXPECT_EQ(anger.GetCurrentTargetNotMostHated(), b);
}

TEST_F(AngerManagerTest, ChoosesByWhatItsControllerLooksFor) {
    const unsigned fresh = AddEnemy(9), beaten = AddEnemy(5), strong = AddEnemy(7);
    Get(strong).SetCharLevel(60);
    Get(beaten).GetPlayStats().ReceiveHit();
    Get(strong).GetPlayStats().ReceiveHit();
    Get(beaten).GetBio().SubtractLife(50);
    // Equal anger for all three leaves the choice to distance, level, hits and health. The strong
    // one stands out by level 60, the beaten one by its lost half of 100 life, and the fresh one
    // by having taken no hit.
    for (const unsigned id : {fresh, beaten, strong}) anger.SetAnger(id, 50);
    const struct {
        int levelRange;
        bool leastAttacked, greatestHealth;
        unsigned target;
    } kCases[] = {
        {100, false, false, beaten},  // the nearest
        {100, false, true, strong},   // the nearest of the healthy
        {20, false, true, fresh},
        {100, true, false, fresh},
    };
    for (const auto& [levelRange, leastAttacked, greatestHealth, target] : kCases) {
        // Otherwise the manager could stay with the target of the case before.
        anger.ClearCurrentTarget();
        const Character* found = anger.GetNewTarget(10, true, true, levelRange, leastAttacked, greatestHealth);
        ASSERT_NE(found, nullptr);
        EXPECT_EQ(found->GetObjectId(), target) << levelRange << leastAttacked << greatestHealth;
    }
}

TEST_F(AngerManagerTest, AForcedEnemyComesFirstWhileItLives) {
    const unsigned a = AddEnemy(), b = AddEnemy();
    anger.SetAnger(a, 50);
    // No anger at b is set, and still it comes before a with its 50.
    anger.SetMostHatedEnemy(b);
    EXPECT_EQ(GetTarget(), b);
    Get(b).SetLifeState(LifeState::Dead);
    // This search has to run while b is dead. It drops the forced enemy, which the search after
    // the revival then shows to be gone for good and not just passed over.
    EXPECT_EQ(GetTarget(), a);
    Get(b).SetLifeState(LifeState::Alive);
    EXPECT_EQ(GetTarget(), a) << "it was forgotten";
}

TEST_F(AngerManagerTest, AngerCanBeHandedOn) {
    const unsigned a = AddEnemy(), b = AddEnemy();
    anger.SetAnger(a, 50);
    anger.SetMostHatedEnemy(b);
    AngerManager heir;
    heir.SetOwner(wolf->GetObjectId());
    // The transfer replaces what the heir has and does not add to it, so these 10 are gone
    // afterwards. The forced enemy goes along, which is why b is still the target of the heir.
    heir.SetAnger(b, 10);
    anger.TransferAnger(heir);
    anger.TransferAnger(anger);
    // Emptying the source first shows that the heir holds values of its own.
    anger.Clear();
    EXPECT_EQ(heir.GetAnger(a), 50);
    EXPECT_EQ(heir.GetAnger(b), 0);
    EXPECT_EQ(heir.GetNewTarget(0, true, true, 100, false, false), &Get(b));
    EXPECT_EQ(GetTarget(), 0u);
}

// Writes down who of its friends was attacked.
class Packmate : public ControllerCombat {
    GAME_CLASS(Packmate)
public:
    void AllyAttacked(unsigned allyId, unsigned attackerId) override { calls.emplace_back(allyId, attackerId); }
    std::vector<std::pair<unsigned, unsigned>> calls;
};
// Lets a record name Packmate as its class, as the one in the test below does.
REGISTER_CLASS(Packmate, ControllerCombat)

TEST_F(AngerManagerTest, ACallForHelpReachesTheFriendsNearby) {
    world.Record("packmate", {{"Class", "Packmate"}});
    // Calls reach 10 far, need a second between them and end after two.
    world.Record("cub", {{"Class", "Character"},
                         {"myFaction", "beasts"},
                         {"characterLife", 10},
                         {"distressCall", true},
                         {"distressCallRange", 10},
                         {"distressCallTime", 1},
                         {"maxDistressCalls", 2}});
    const auto give = [&](Character& character) -> Packmate& {
        Packmate& controller = world.Make<Packmate>("packmate");
        controller.AttachParent(character.GetObjectId());
        character.SetControllerId(controller.GetObjectId());
        return controller;
    };
    Character& cub = world.Spawn<Character>("cub");
    // It stands 5 away, well within the range, so its controller stays silent because of its
    // faction and not because of the distance.
    const unsigned attacker = AddEnemy();
    const Packmate& near = give(*wolf);
    const Packmate& far = give(world.Spawn<Character>("wolf", TestWorld::kMiddle + Vec3{20, 0, 0}));
    const Packmate& enemy = give(Get(attacker));
    world.Frame();

    cub.UnderAttack(attacker);
    cub.UnderAttack(attacker);
    EXPECT_THAT(near.calls, ElementsAre(std::pair(cub.GetObjectId(), attacker))) << "then it has to draw breath";
    // Three more attacks, a second apart, would allow three calls, but with the first one made
    // just one is left of the two.
    for (int second = 0; second < 3; ++second) {
        world.Frame(1000);
        cub.UnderAttack(attacker);
    }
    EXPECT_EQ(near.calls.size(), 2u);
    EXPECT_THAT(far.calls, IsEmpty());
    EXPECT_THAT(enemy.calls, IsEmpty());
}

}  // namespace GAME
