// However a monster dies, it dies once, drops its loot once and stays dead.
#include "game/character/AnimationSet.h"
#include "game/items/Item.h"
#include "game/world/spawning/Proxy.h"
#include "tests/monsters/FightingFixture.h"

namespace GAME {

using testing::IsEmpty;
using testing::SizeIs;

// Kills monsters by damage, by age and by their controllers, then counts the loot, treasure and
// followers they leave. A death passes through "Dying" before it reaches "Dead", and many of the
// tests step in between the two, with orders or by reloading the level. After a reload they search
// the world again with FindAll and don't use the references they held before.
class MonsterDeathTest : public FightingFixture {
protected:
    // Far from the fights, which take place near 0, but there, so that a player's id exists for
    // those tests that need one.
    MonsterDeathTest() { SpawnMainPlayer(200); }

    // Waits for the end of the process. IsAlive is no substitute, as it is already false while the
    // monster is still dying.
    int WaitForDeath(const Monster& monster) {
        return WaitFor([&] { return monster.GetLifeState() == LifeState::Dead; });
    }
};

TEST_F(MonsterDeathTest, NothingRaisesTheDyingOrTheDead) {
    // It has a record for the aggressive controller, so that UseController below has something to
    // switch to.
    Monster& wolf =
        SpawnFighter({}, 0, Join(kDropsCoin, {{"controllerAggressive", AddRecord("ControllerMonster", {})}}));
    ControllerMonster& controller = GetController(wolf);
    Hurt(wolf, 1000);
    // All the orders are tried in both states. The second round goes through the same controller
    // reference, so the change of controller in the first must have been refused.
    for (const char* state : {"Dying", "Dead"}) {
        ASSERT_LT(WaitForState(wolf, state), kNever);
        controller.QuestCommandMove("", 0, m_world.At(500, 500), false);
        controller.QuestCommandWalk(0, m_world.At(500, 500), false);
        controller.QuestCommandPlayAnimation("", AnimationSet_Type::Special, /*looping=*/true, false);
        controller.QuestCommandUseSkill(GetSkill(wolf, "bite"), 0, 0, false);
        controller.Panic(gGameEngine->GetPlayerId());
        controller.StunMe(100);
        controller.KnockMeDown();
        wolf.UseController(Monster::ControllerType::Aggressive);
        EXPECT_EQ(GetState(wolf), state);
    }
    // The orders might have made it enter "Dying" again, and a second coin would show it.
    EXPECT_THAT(FindAll<Item>(), SizeIs(1));
}

TEST_F(MonsterDeathTest, ItCanDieBeforeItsControllerHasBegun) {
    // Dies of age, with nobody having touched it.
    EXPECT_LT(WaitForDeath(SpawnFighter({}, 0, Join(kDropsCoin, {{"lifeTime", 1}}))), kNever);

    Monster& wolf =
        SpawnFighter({}, 5, Join(kDropsCoin, {{"controllerAggressive", AddRecord("ControllerMonster", {})}}));
    // Puts a new controller in place, which is then told to kill before a single frame has passed,
    // so none of its states has had time to run.
    wolf.UseController(Monster::ControllerType::Aggressive);
    GetController(wolf).KillMe(false);
    EXPECT_LT(WaitForDeath(wolf), kNever);
    // One coin from each of the two deaths.
    EXPECT_THAT(FindAll<Item>(), SizeIs(2));
}

TEST_F(MonsterDeathTest, ItsBonesFightOnAndHaveLootOfTheirOwn) {
    const Character& prey = SpawnPrey(3, {{"characterLife", 10000}});
    // Its record serves as the bones. With a ViewDistance of 0 they can't find the prey
    // themselves, so if they attack, the anger must come from the wolf.
    Monster& model = SpawnFighter({{"ViewDistance", 0}}, 50, kDropsCoin);
    // The wolf doesn't get angry by sight either; UnderAttack is what turns it on the prey. Its
    // special attack is there to show that the bones don't take it over.
    Monster& wolf = SpawnFighter(
        {{"SightAngerRate", 0}, {"InnerSightAngerRate", 0}}, 0,
        Join(kDropsCoin,
             {{"bonesName", model.GetObjectName()}, {"specialAttackSkillName", "bite"}, {"specialAttackChance", 100}}));
    // The record stays when the object goes. Destroyed and not killed, it drops no coin, and it
    // can't be mistaken for the one that rises.
    ObjectManager::DestroyObject(&model);
    wolf.UnderAttack(prey.GetObjectId());
    Hurt(wolf, 1000);
    ASSERT_LT(WaitForDeath(wolf), kNever);

    std::vector<Monster*> risen = FindAll<Monster>();
    std::erase_if(risen, [&](const Monster* monster) { return monster == &wolf || monster == &prey; });
    ASSERT_THAT(risen, SizeIs(1));
    EXPECT_EQ(GetController(*risen[0]).GetSpecialAttackSkillId(0), 0u);
    // Read after the rising, since the wolf may have bitten the prey before it died.
    const float life = prey.GetCurrentLife();
    EXPECT_LT(WaitFor([&] { return prey.GetCurrentLife() < life; }), kNever) << "the anger has stayed";
    Hurt(*risen[0], 1000);
    EXPECT_LT(WaitForDeath(*risen[0]), kNever);
    EXPECT_THAT(FindAll<Item>(), SizeIs(2));
}

TEST_F(MonsterDeathTest, AnUnloadKeepsNoCorpseThatWasToGo) {
    Monster& vanishing = SpawnFighter({}, 0, {{"destroyCorpse", true}});
    Monster& lasting = SpawnFighter({}, 5);
    for (Monster* monster : {&vanishing, &lasting}) Hurt(*monster, 1000);
    m_world.Frames(2);
    ASSERT_EQ(vanishing.GetLifeState(), LifeState::Dying);
    // Copied now, because the monster is gone after the reload.
    const std::string record = vanishing.GetObjectName();
    ReloadLevel();
    // The corpse that was to last has come back, the other has not.
    EXPECT_THAT(FindAll<Monster>(), SizeIs(1));

    m_world.Spawn<Monster>(record).SetLifeState(LifeState::Dying);  // as a client gets it
    m_world.Frames(10);
    // The one spawned as dying must have vanished within the 10 frames, which leaves the corpse
    // from before.
    EXPECT_THAT(FindAll<Monster>(), SizeIs(1));
}

TEST_F(MonsterDeathTest, ItsTreasureIsPlacedOnceEvenIfItsLevelUnloadsWhileItDies) {
    const Entries treasure{{"treasureProxyName", AddRecord("Proxy", {})}};
    SpawnFighter({}, -5, treasure);  // it lives on, and keeps its treasure
    Monster &vanishing = SpawnFighter({}, 0, Join(treasure, {{"destroyCorpse", true}})),
            &lasting = SpawnFighter({}, 5, treasure);
    for (Monster* monster : {&vanishing, &lasting}) Hurt(*monster, 1000);
    m_world.Frames(2);
    ASSERT_EQ(lasting.GetLifeState(), LifeState::Dying);
    // The first reload interrupts the dying; the second would place the treasure again if that
    // were not remembered. Both times there must be 2, one for each of the dead and none for the
    // living one.
    for (int i = 0; i < 2; ++i) {
        ReloadLevel();
        m_world.Frames(5);
        EXPECT_THAT(FindAll<Proxy>(), SizeIs(2));
    }
}

TEST_F(MonsterDeathTest, ItsTreasureComesWhenItsBonesFallOnWhicheverVisit) {
    // Spawned for the name of its record. It stays alive at 90, which is why getBones ignores
    // everything beyond 50.
    const std::string bones = SpawnFighter({}, 90).GetObjectName();
    for (const bool isLeft : {false, true}) {
        // A new record for each round, so that CountObjects doesn't find the treasure of the round
        // before.
        const std::string treasure = AddRecord("Proxy", {});
        Hurt(SpawnFighter({}, 0, {{"bonesName", bones}, {"treasureProxyName", treasure}, {"destroyCorpse", true}}),
             1000);
        // Searches anew at each call, as a reload makes earlier pointers useless. The bones that
        // fell in the first round share name and place with those of the second, and being dead is
        // what sets them apart.
        const auto getBones = [&] {
            std::vector<Monster*> risen = FindAll<Monster>();
            std::erase_if(risen, [&](const Monster* monster) {
                return monster->GetObjectName() != bones || GetPlace(*monster) > 50 || !monster->IsAlive();
            });
            return risen.empty() ? nullptr : risen[0];
        };
        ASSERT_LT(WaitFor([&] { return getBones(); }), kNever);
        m_world.Frames(5);
        if (isLeft) ReloadLevel();
        m_world.Frames(5);
        // CountObjects also finds what has not been placed in the world, FindAll<Proxy> does not.
        // Here the treasure exists but still waits for the bones to fall.
        EXPECT_EQ(m_world.CountObjects(treasure), 1) << "not placed yet";
        // The 1 in the second round is the treasure left from the first.
        EXPECT_THAT(FindAll<Proxy>(), SizeIs(isLeft ? 1 : 0));
        ASSERT_TRUE(getBones());
        Hurt(*getBones(), 1000);
        m_world.Frames(100);
        EXPECT_THAT(FindAll<Proxy>(), SizeIs(isLeft ? 2 : 1));
    }
}

TEST_F(MonsterDeathTest, WhoFollowsItIsThereThoughItsLevelIsLeftWhileItDies) {
    const std::string follower = SpawnFighter({}, 90, kDropsCoin).GetObjectName();
    // With both limits at 1 and a single name, the pool yields exactly one follower.
    const std::string pool =
        AddRecord("", {{"spawnMin", 1}, {"spawnMax", 1}, {"name1", follower}, {"weight1", 1}, {"limit1", 1}});
    // Two ways to leave somebody behind: bones that rise, and a pool that is drawn on at death but
    // waits for a callback. The reload comes before either has happened.
    const Entries cases[] = {
        {{"bonesName", follower}, {"treasureProxyName", AddRecord("Proxy", {})}},
        {{"poolToSpawnOnDeath", pool}, {"chanceToSpawnOnDeath", 100}, {"waitForCallbackToSpawn", true}}};
    for (size_t i = 0; i < std::size(cases); ++i) {
        Monster& wolf = SpawnFighter({}, 0, Join(kDropsCoin, cases[i]));
        Hurt(wolf, 1000);
        m_world.Frames(2);
        ASSERT_EQ(wolf.GetLifeState(), LifeState::Dying);
        ReloadLevel();
        m_world.Frames(2);
        // Each round adds two coins, the wolf's and then its follower's: 1 and 2 in the first
        // round, 3 and 4 in the second.
        EXPECT_THAT(FindAll<Item>(), SizeIs(2 * i + 1)) << "its own loot";
        EXPECT_THAT(FindAll<Proxy>(), IsEmpty()) << "the treasure waits until the bones fall, too";
        std::vector<Monster*> followers = FindAll<Monster>();
        // Leaves out the corpses, those of the first round among them, and the model at 90.
        std::erase_if(followers, [](const Monster* m) { return !m->IsAlive() || GetPlace(*m) > 50; });
        ASSERT_THAT(followers, SizeIs(1)) << i;
        Hurt(*followers[0], 1000);
        ASSERT_LT(WaitForDeath(*followers[0]), kNever);
        EXPECT_THAT(FindAll<Item>(), SizeIs(2 * i + 2));
        // The first case leaves a treasure when its bones fall, and the next round expects to find
        // none.
        for (const Proxy* treasure : FindAll<Proxy>()) ObjectManager::DestroyObject(treasure->GetObjectId());
    }
}

TEST_F(MonsterDeathTest, WhoDiesCharmedRisesAsAFoe) {
    const Player& charmer = SpawnMainPlayer(3);
    const std::string bones = SpawnFighter({}, 90).GetObjectName();
    Monster& wolf = SpawnFighter({}, 0, {{"bonesName", bones}});
    const FactionType faction = wolf.GetFaction();
    wolf.JoinMe(charmer.GetObjectId(), 10000, /*showBanner=*/true, /*suppressRegistration=*/false);
    ASSERT_NE(wolf.GetFaction(), faction);
    Hurt(wolf, 1000);
    ASSERT_LT(WaitForDeath(wolf), kNever);
    // The model at 90 is checked along with the bones, which does no harm, as it has had this
    // faction all along. The wolf is left out because it died on the charmer's side.
    for (const Monster* monster : FindAll<Monster>()) {
        if (monster != &wolf) EXPECT_EQ(monster->GetFaction(), faction);
    }
}

}  // namespace GAME
