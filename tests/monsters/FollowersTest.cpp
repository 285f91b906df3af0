// Who follows whom, how far from home, and what is left of that after a visit elsewhere.
#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

#include "engine/sound/SoundManager.h"
#include "engine/world/World.h"
#include "game/player/PetPen.h"
#include "game/world/DynamicBarrier.h"
#include "tests/monsters/FightingFixture.h"

namespace GAME {

// Tests that unload a level keep ids and call Find each time, which gives null once the object is
// gone. Times follow from the frame of 20 milliseconds: Frames(50) is one second.
class FollowersTest : public FightingFixture {
protected:
    // Placed close together; each calls the others as soon as it sees an enemy.
    std::vector<unsigned> SpawnPack(int count, const Entries& mind = {}) {
        // The caller's mind comes after these entries and can override them. Four monsters stand
        // at 0, 2, 4 and 6, well within the LeaderDistance of 30.
        const Entries calls{{"LeaderBehavior", "LeadWhenEnemyIsSeen"}, {"LeaderDistance", 30}, {"MaxFollowers", 9}};
        std::vector<unsigned> pack;
        for (int i = 0; i < count; ++i)
            pack.push_back(SpawnFighter(Join(calls, mind), static_cast<float>(2 * i)).GetObjectId());
        return pack;
    }
    static Monster* Find(unsigned id) { return ObjectManager::GetObject<Monster>(id); }
};

TEST_F(FollowersTest, APackKeepsItsLeashAndGoesHome) {
    const std::vector<unsigned> pack = SpawnPack(4, {{"MaxPursuitDistance", 30}, {"PursuitTime", 60000}});
    Player& hero = SpawnMainPlayer(-10, {{"characterLife", 1000000}});
    // The leader itself has no leader, and it may be any of the pack. If it is the first, the last
    // one follows, and the other way round, so asking both ends is enough.
    ASSERT_LT(WaitFor([&] { return Find(pack.front())->GetLeader() != 0 || Find(pack.back())->GetLeader() != 0; }),
              kNever);
    float farthest = 0;
    // The hero walks 290 metres in 3625 frames, more than 72 seconds, and so lures the pack far
    // beyond its MaxPursuitDistance of 30. His great life keeps the bites from ending the chase
    // early.
    for (float x = -10; x > -300; x -= 0.08f) {  // at four metres a second
        hero.SetPathPosition(m_world.At(512 + x, 512));
        m_world.Frame();
        // The chase runs towards negative x, so the smallest place is the farthest. It is taken in
        // each frame because the pack may have turned back by the end.
        for (const unsigned id : pack) farthest = std::min(farthest, GetPlace(*Find(id)));
    }
    EXPECT_GT(farthest, -70);
    const auto isHome = [&](unsigned id) { return std::abs(GetPlace(*Find(id))) < 12; };
    EXPECT_LT(WaitFor([&] { return std::ranges::all_of(pack, isHome); }), kNever);
}

TEST_F(FollowersTest, WhoeverWasPlacedComesBackWithItsLevel) {
    const std::vector<unsigned> pack = SpawnPack(4);
    Player& hero = SpawnMainPlayer(-12, {{"characterLife", 1000000}});
    ASSERT_LT(WaitFor([&] { return Find(pack[1])->GetLeader() != 0; }), kNever);
    Monster& charmed = SpawnFighter({}, 60);
    // This charm would last 60 seconds and is far from over when the level is reloaded. What ends
    // it is the reload, after which the monster must be back without a leader and in its old
    // faction.
    charmed.JoinMe(hero.GetObjectId(), 60000, /*showBanner=*/true, /*suppressRegistration=*/false);
    Monster& pet = SpawnFighter({}, 62);
    pet.JoinMe(hero.GetObjectId(), kForGood, false, false);
    const unsigned charmedId = charmed.GetObjectId(), petId = pet.GetObjectId();
    const unsigned leaderId = Find(pack[1])->GetLeader();

    // The second visit shows that what was restored the first time is also stored again correctly.
    for (int visit = 0; visit < 2; ++visit) {
        ReloadLevel();
        m_world.Frames(2);
        for (const unsigned id : pack) EXPECT_TRUE(Find(id)) << id;
        ASSERT_TRUE(Find(charmedId));
        EXPECT_EQ(Find(charmedId)->GetLeader(), 0u);
        EXPECT_EQ(Find(charmedId)->GetFaction(), FactionType::Beasts);
        // A pet for good belongs to its master and not to the level, so the level must not bring
        // it back.
        EXPECT_FALSE(Find(petId));
    }
    // The same number must come back, so both the bond and the leader's object id outlast the
    // reloads.
    EXPECT_EQ(Find(pack[1])->GetLeader(), leaderId);
}

TEST_F(FollowersTest, ANestKeepsItsLimitAndItsBroodsLifetime) {
    const std::string larva = AddRecord(
        "Monster",
        Join(kFighter,
             {{"myFaction", "beasts"}, {"characterLife", 50}, {"controller", AddRecord("ControllerMonster", {})}}));
    const auto spawnNest = [&](int secondsToLive) {
        // Limit and burst are both 4, so a nest fills up in one go. A lifetime of 0 sets no end to
        // the brood, as the first half of the test needs.
        const std::string breeds = AddRecord("Skill_MonsterGenerator", {{"skillMaxLevel", 1},
                                                                        {"spawnObjects", larva},
                                                                        {"spawnObjectsTimeToLive", secondsToLive},
                                                                        {"petLimit", 4},
                                                                        {"petBurstSpawn", 4},
                                                                        {"petPeriod", 30}});
        return SpawnFighter({}, 0, {{"skillName2", breeds}, {"skillLevel2", "1"}}).GetObjectId();
    };
    const auto count = [&] {
        return std::ranges::count_if(FindAll<Monster>(), [&](const Monster* monster) {
            return monster->GetObjectName() == larva && monster->IsAlive();
        });
    };
    const unsigned nestId = spawnNest(0);
    m_world.Frames(10);
    for (int visit = 0; visit < 3; ++visit) {
        // Fewer than 4 would mean that a reload loses the brood. Eight would mean that the nest
        // has forgotten its brood and bred again.
        ASSERT_EQ(count(), 4) << visit;
        ReloadLevel();
        m_world.Frames(50);
    }
    // The second nest has larvae of the same record, so the first nest and its brood must be gone
    // before they are counted again.
    ObjectManager::DestroyObject(nestId);
    for (Monster* brood : FindAll<Monster>()) ObjectManager::DestroyObject(brood);
    m_world.Frames(2);

    spawnNest(4);
    m_world.Frames(100);
    ASSERT_EQ(count(), 4);
    ReloadLevel();
    m_world.Frames(50);
    // About three seconds have passed: two before the reload and one after it. Two more make five,
    // beyond the lifetime of four. Had the reload started the lifetime anew, the brood would be
    // only three seconds old at the last count and still alive.
    EXPECT_EQ(count(), 4);
    m_world.Frames(100);
    EXPECT_EQ(count(), 0) << "four seconds in all";
}

TEST_F(FollowersTest, AHeldPetFollowsWhenTheLevelOfItsMasterIsGivenUp) {
    // Each case forces a state straight upon the controller, without a blow. The lambdas capture
    // nothing and so convert to plain function pointers; the enemy's id is handed to each, though
    // just the last one needs it.
    const struct {
        const char* state;
        void (*hold)(ControllerMonster&, unsigned enemyId);
    } cases[] = {
        {"Stunned", [](ControllerMonster& mind, unsigned) { mind.BeginStun(); }},
        {"Trapped", [](ControllerMonster& mind, unsigned) { mind.BeginTrap(); }},
        {"Sleeping", [](ControllerMonster& mind, unsigned) { mind.BeginSleep(); }},
        {"KnockedDown", [](ControllerMonster& mind, unsigned) { mind.BeginKnockdown(); }},
        {"TakeHit", [](ControllerMonster& mind, unsigned) { mind.BeginTakeHit(); }},
        {"Scared", [](ControllerMonster& mind, unsigned enemyId) { mind.ScareMe(enemyId, 5000); }},
    };
    Player& master = SpawnMainPlayer(0);
    const unsigned enemyId = SpawnFighter({}, -40).GetObjectId();
    std::vector<unsigned> pets;
    const auto spawnPet = [&](float teleportDistance) -> Monster& {
        const std::string mind = AddRecord("ControllerPet", {{"TeleportToLeaderDistance", teleportDistance}});
        Monster& pet = SpawnHunter<Pet>(3, Join(kFighter, {{"controller", mind}}));
        pet.JoinMe(master.GetObjectId(), kForGood, false, false);
        m_world.Frames(2);
        return pet;
    };
    for (const auto& c : cases) {
        Monster& pet = spawnPet(20);
        c.hold(GetController(pet), enemyId);
        m_world.Frame();
        // Without this check a pet that was not held at all would follow just the same, and the
        // case would prove nothing.
        ASSERT_EQ(GetState(pet), c.state);
        pets.push_back(pet.GetObjectId());
    }
    // A TeleportToLeaderDistance of 0 turns teleporting off. This pet is the counterexample that
    // has to go down with the level.
    const unsigned guardId = spawnPet(0).GetObjectId();
    World& places = *gEngine->GetWorld();
    Region* next = places.AddRegion({.id = 2, .name = "next", .offset = {1024, 0, 0}, .size = {100, 64, 1024}});
    places.LoadLevel(next);
    // The master must have left before the level under him is unloaded. No frame runs between the
    // two calls, so the pets get no chance to follow in the usual way and must be taken along by
    // the unloading itself.
    master.TeleportToLocation(WorldCoords(WorldVec3(next, {50, 0, 512})));
    places.UnloadLevel(&m_world.GetRegion());
    m_world.Frames(2);
    // The pets were added in the order of the cases, so one index serves both lists.
    for (size_t i = 0; i < pets.size(); ++i) {
        const Monster* pet = Find(pets[i]);
        ASSERT_TRUE(pet) << cases[i].state;
        EXPECT_TRUE(pet->IsAlive());
        EXPECT_LT(World::GetDistance(pet->GetCoords(), master.GetCoords()), 20) << cases[i].state;
    }
    EXPECT_FALSE(Find(guardId)) << "it never teleports to him";
}

TEST_F(FollowersTest, WhoIsTakenToItsMasterNoLongerFlees) {
    Player& master = SpawnMainPlayer(0);
    const Monster& foe = SpawnPrey(12);
    for (const char* state : {"Flee", "Scared"}) {
        // The pet stands 2 metres from the foe, and beside its master it would be about 12 metres
        // away, still within the FleeDistance of 15. Distance alone would therefore not end the
        // flight.
        Monster& pet = SpawnFighter({{"FleeDistance", 15}}, 10);
        pet.JoinMe(master.GetObjectId(), kForGood, false, false);
        m_world.Frames(2);
        // The fear lasts five seconds but the pet is looked at after two, so it must have been
        // dropped on arrival and not simply have run out.
        GetController(pet).ScareMe(foe.GetObjectId(), 5000);
        GetController(pet).SetState(state, ControllerAIStateData::ForEnemy(foe.GetObjectId()));
        EXPECT_EQ(GetState(pet), state);
        GetController(pet).TeleportToLeader(&master);
        m_world.Frames(100);
        EXPECT_LT(World::GetDistance(pet.GetCoords(), master.GetCoords()), 5) << state;
    }
}

TEST_F(FollowersTest, NoPetArrivesBehindTheWallBesideItsMaster) {
    Player& master = SpawnMainPlayer(0);
    Monster& pet = SpawnFighter({}, 3);
    pet.JoinMe(master.GetObjectId(), kForGood, false, false);
    // The walls stand at 56 and 64. The master arrives at 56.7, so a place a step to his left
    // would lie outside. The range from 56 to 60 accepts just the near half of the inside.
    FenceIn(60, 4);
    master.TeleportToLocation(WorldCoords(m_world.At(568.7f, 512)));
    m_world.Frames(50);
    EXPECT_NEAR(GetPlace(pet), 58, 2);
}

TEST_F(FollowersTest, HoweverManyPetsThereAreAllAreTakenToTheirMaster) {
    Player& master = SpawnMainPlayer(0);
    std::vector<const Monster*> pets;  // more than find room around him
    for (int i = 0; i < 7; ++i) {
        Monster& pet = SpawnFighter({}, static_cast<float>(i));
        pet.JoinMe(master.GetObjectId(), kForGood, false, false);
        pets.push_back(&pet);
    }
    m_world.Frames(50);
    // The fence closes around the pets once they have gathered, and the master then leaves for a
    // place 88 metres away. Nobody can walk to him, so each pet that arrives was teleported.
    FenceIn(0, 15);
    master.TeleportToLocation(WorldCoords(m_world.At(600, 512)));
    m_world.Frames(100);
    for (const Monster* pet : pets) EXPECT_LT(World::GetDistance(pet->GetCoords(), master.GetCoords()), 10);
}

TEST_F(FollowersTest, APetBreaksTheWallThatItIsToldToBreakOrThatHidesWhomItIsToldToAttack) {
    // The hostile standing towards the survivors makes these targets enemies of the master's side,
    // and the rules let the bites hit them.
    const Entries foe{{"myFaction", "beasts"}, {"factionSurvivors", -100}, {"combatManagerRecord", "rules"}};
    Player& master = SpawnMainPlayer(-3);
    Monster& pet = SpawnFighter();
    pet.JoinMe(master.GetObjectId(), kForGood, false, false);
    // One stands beyond the wall at 7, the other on the open side and closer to the master. A pet
    // that picked its own target would be drawn to the latter.
    const Monster &behind = SpawnPrey(14, Join(foe, {{"characterLife", 10000}})),
                  &nearer = SpawnPrey(-10, Join(foe, {{"characterLife", 10000}}));
    for (const bool isHiding : {false, true}) {
        const auto& wall = SpawnHunter<DynamicBarrier>(
            7,
            Join(foe, {{"controllerType", "Stooge"}, {"actorRadius", 1}, {"actorHeight", 3}, {"characterLife", 50}}));
        m_world.Frames(50);
        // The first round names the wall itself. The second names the foe behind it, so the pet
        // has to find out by itself that the wall must go first.
        GetController(pet).RequestAttack(master.GetObjectId(), isHiding ? behind.GetObjectId() : wall.GetObjectId());
        const float life = nearer.GetCurrentLife();
        EXPECT_LT(WaitFor([&] { return !wall.IsAlive(); }), 8000);
        if (!isHiding) continue;
        EXPECT_LT(WaitFor([&] { return behind.GetCurrentLife() < 10000; }), 5000);
        // The life was noted when the order was given, so a single bite at the wrong foe on the
        // way would show.
        EXPECT_EQ(nearer.GetCurrentLife(), life);
    }
}

TEST_F(FollowersTest, APetBehindItsMasterSoonReachesWhomHeFights) {
    const Player& master = SpawnMainPlayer(0, kFighter);
    for (const float size : {0.5f, 1.0f}) {
        // Master and foe have a radius of 0.5 each, so these gaps leave 0.05 or 0.35 metres
        // between them. Not even the smaller pet, one metre wide, fits through; it must go round
        // its master to bite within two seconds.
        for (const float gap : {1.05f, 1.35f}) {
            const Monster& foe =
                SpawnPrey(gap, {{"myFaction", "beasts"}, {"factionSurvivors", -100}, {"characterLife", 10000}});
            Monster& pet = SpawnFighter({}, -3, {{"actorRadius", size}});
            pet.JoinMe(master.GetObjectId(), kForGood, false, false);
            m_world.Frames(2);
            GetController(pet).RequestAttack(master.GetObjectId(), foe.GetObjectId());
            EXPECT_LT(WaitFor([&] { return foe.GetCurrentLife() < foe.GetLifeLimit(); }), 2000) << size << ' ' << gap;
            // Foe and pet are removed and two frames run, so the next pair of sizes meets the
            // master alone.
            ObjectManager::DestroyObject(foe.GetObjectId());
            ObjectManager::DestroyObject(pet.GetObjectId());
            m_world.Frames(2);
        }
    }
}

TEST_F(FollowersTest, APetObeysAtAnyTimeAndAsOftenAsItIsTold) {
    // The hit comes late in this bite, at frame 45 of 60. An order that began the bite anew would
    // put it off each time.
    m_world.Record("slow.anm", {{"length", 60}, {"callbackNames", "RightHandHit"}, {"callbackFrames", 45}});
    m_world.Record("long.anm", {{"length", 90}});
    m_world.Record("woof", {{"Class", "SoundPak"}});
    Player& master = SpawnMainPlayer(-3);
    const Monster& foe = SpawnBeast({{"characterLife", 10000}, {"combatManagerRecord", "rules"}}, {}, 15);
    // Emotes of its own accord are a minute apart, so the pet is busy with one just when the test
    // asks for it.
    Monster& pet = SpawnFighter({{"randomEmoteMinTime", 60000}, {"randomEmoteMaxTime", 60000}}, 0,
                                {{"unarmedAttackAnimation1", "slow.anm"},
                                 {"unarmedEmoteAnimation1", "long.anm"},
                                 {"petAcknowledgeSound", "woof"}});
    pet.JoinMe(master.GetObjectId(), kForGood, false, false);
    m_world.Frames(50);
    const auto emote = [&] {
        GetController(pet).AddTemporaryState("Emote");
        // Ten frames are a fifth of a second, so the long emote is still running when the order
        // arrives.
        m_world.Frames(10);
    };
    emote();
    GetController(pet).RequestMove(master.GetObjectId(), m_world.At(522, 512));
    EXPECT_LT(WaitFor([] { return !gEngine->GetSoundManager()->GetVoices().empty(); }), kNever) << "it says so";
    EXPECT_LT(WaitFor([&] { return GetPlace(pet) > 7; }), 10000);
    emote();
    GetController(pet).RequestAttack(master.GetObjectId(), foe.GetObjectId());
    EXPECT_LT(WaitForState(pet, "Attack"), 10000);
    // Twenty orders, half a second apart, span ten seconds. The foe must lose more than 30 of its
    // life meanwhile, which takes more than three bites at 10 each.
    for (int i = 0; i < 20; ++i) {
        GetController(pet).RequestAttack(master.GetObjectId(), foe.GetObjectId());
        m_world.Frames(25);
    }
    EXPECT_LT(foe.GetCurrentLife(), 9970);
}

TEST_F(FollowersTest, APetThatCantObeyAtOnceDoesSoAfterwards) {
    using enum CombatAttributeType;
    Player& master = SpawnMainPlayer(-3);
    const Monster& foe = SpawnBeast({{"characterLife", 10000}, {"combatManagerRecord", "rules"}}, {}, -30);
    Monster& pet = SpawnFighter({}, 0, {{"controllerDefensive", AddRecord("ControllerMonster", {})}});
    pet.JoinMe(master.GetObjectId(), kForGood, false, false);
    for (const CombatAttributeType type : {Stun, Trap, TakeHit, Confusion}) {
        // The pet has to be back with its master, or it might still stand at the goal of the round
        // before and pass at once.
        ASSERT_LT(WaitForState(pet, "DefendLeader"), kNever);
        Afflict(pet, type, 1);
        // The affliction lasts a second, so after five frames the order meets a pet that can't
        // obey yet. It must be kept until the pet is free.
        m_world.Frames(5);
        GetController(pet).RequestMove(master.GetObjectId(), m_world.At(522, 512));
        // Here the mind is exchanged as well while the order waits, so the order must pass to the
        // new controller. GetController is asked afresh for each order for the same reason.
        if (type == Trap) pet.UseController(Monster::ControllerType::Defensive);
        EXPECT_LT(WaitFor([&] { return GetPlace(pet) > 9; }), 5000) << static_cast<int>(type);
    }
    GetController(pet).RequestMove(master.GetObjectId(), m_world.At(512, 512));
    m_world.Frames(5);
    GetController(pet).RequestAttack(master.GetObjectId(), foe.GetObjectId());
    EXPECT_LT(WaitForState(pet, "Attack"), 10000) << "on the way elsewhere";
}

TEST_F(FollowersTest, APetKeepsToTheEnemyThatItWasToldToAttackWhateverInterruptsIt) {
    using enum CombatAttributeType;
    m_world.Record("harden", {{"Class", "Skill_BuffSelfDuration"}, {"skillMaxLevel", 1}, {"skillActiveDuration", 1}});
    Player& master = SpawnMainPlayer(0);
    const Entries foe{{"characterLife", 10000}, {"combatManagerRecord", "rules"}};
    // The buff is one more interruption: the pet casts it on itself on seeing an enemy, and must
    // return to the chosen one afterwards.
    Monster& pet = SpawnFighter({{"BuffSelfBehavior", "WhenEnemyIsSeen"}}, 1,
                                {{"combatManagerRecord", "rules"},
                                 {"skillName2", "harden"},
                                 {"skillLevel2", "1"},
                                 {"buffSelfSkillName", "harden"},
                                 {"unarmedBuffSelfAnimation1", "clip.anm"}});
    pet.JoinMe(master.GetObjectId(), kForGood, false, false);
    const Monster &chosen = SpawnBeast(foe, {}, 12), &nearer = SpawnBeast(foe, {}, 5);
    GetController(pet).RequestAttack(master.GetObjectId(), chosen.GetObjectId());
    ASSERT_LT(WaitForState(pet, "Pursue"), kNever);
    // The master's call names the nearer foe. An order outranks such a call, so the current enemy
    // must stay the same.
    pet.AllyAttacked(master.GetObjectId(), nearer.GetObjectId());
    EXPECT_EQ(GetController(pet).GetCurrentEnemy(), chosen.GetObjectId()) << "whoever calls for help";
    for (const CombatAttributeType type : {Stun, TakeHit, Confusion, Fear}) {
        ASSERT_LT(WaitForState(pet, "Attack"), kNever);
        Afflict(pet, type, 0.5f);
        m_world.Frames(20);
        // The affliction lasts 25 frames and 20 have passed, so this life is noted while the pet
        // is still held. Only a bite after its recovery can lower it.
        const float life = chosen.GetCurrentLife();
        EXPECT_LT(WaitFor([&] { return chosen.GetCurrentLife() < life; }), 2000);
        EXPECT_EQ(nearer.GetCurrentLife(), 10000);
    }
    Afflict(pet, Stun, 0.5f);
    m_world.Frame();
    master.TeleportToLocation(WorldCoords(m_world.At(600, 512)));
    // The chosen foe is left some 76 metres behind. Had the pet kept to its order, it would be on
    // the way back there two seconds later.
    GetController(pet).TeleportToLeader(&master);
    m_world.Frames(100);
    EXPECT_LT(World::GetDistance(pet.GetCoords(), master.GetCoords()), 5) << "unless it has left with its master";
}

TEST_F(FollowersTest, APetForgetsAnOrderToGoWhereItsMasterNoLongerIs) {
    Player& master = SpawnMainPlayer(0);
    std::vector<Monster*> pets;  // more than find room around him
    for (int i = 0; i < 12; ++i) {
        Monster& pet = SpawnHunter<Pet>(3, Join(kFighter, {{"controller", AddRecord("ControllerPet", {})}}));
        pet.JoinMe(master.GetObjectId(), kForGood, false, false);
        m_world.Frame();
        // The goal lies 88 metres off, so no pet has reached it when its region is unloaded. An
        // order kept beyond that would point to a place that is gone.
        GetController(pet).RequestMove(master.GetObjectId(), m_world.At(600, 512));
        pets.push_back(&pet);
    }
    World& places = *gEngine->GetWorld();
    Region* next = places.AddRegion({.id = 2, .name = "next", .offset = {1024, 0, 0}, .size = {1024, 64, 1024}});
    places.LoadLevel(next);
    master.TeleportToLocation(WorldCoords(WorldVec3(next, {512, 0, 512})));
    places.UnloadLevel(&m_world.GetRegion());
    // Six seconds leave time for those who find no room at first.
    m_world.Frames(300);
    for (const Monster* pet : pets) EXPECT_LT(World::GetDistance(pet->GetCoords(), master.GetCoords()), 10);
}

TEST_F(FollowersTest, WhoeverIsCalledOrCharmedAtItsLeisureFollows) {
    for (const int ms : {kForGood, 15000}) {
        Monster& leader = SpawnFighter({}, 20);
        Monster& dog = SpawnFighter();
        // The monster must be idle before it is called, since the test is about leaving that state
        // and not about a fighter that changes its mind.
        ASSERT_EQ(GetState(dog), "Idle");
        dog.JoinMe(leader.GetObjectId(), ms, false, false);
        // The limit of ten seconds lies within the charm of fifteen, so the dog has to set out
        // while the charm still holds.
        EXPECT_LT(WaitFor([&] { return GetPlace(dog) > 16; }), 10000) << ms;
        ObjectManager::DestroyObject(&dog);
        ObjectManager::DestroyObject(&leader);
        m_world.Frames(2);
    }
}

TEST_F(FollowersTest, APortalTakesPetsAlongButNobodyWhoIsOnlyCharmed) {
    for (const int ms : {kForGood, 15000}) {
        Player& master = SpawnMainPlayer(0);
        Monster& wolf = SpawnFighter({}, 3);
        wolf.JoinMe(master.GetObjectId(), ms, false, false);
        m_world.Frames(50);
        master.TeleportToLocation(WorldCoords(m_world.At(812, 512)));
        m_world.Frames(50);
        // The portal leads to place 300. The charm of 15 seconds has run for two at most, so the
        // charmed wolf stays because of the kind of its bond, not because that has ended.
        EXPECT_EQ(GetPlace(wolf) > 290, ms == kForGood);
    }
}

TEST_F(FollowersTest, TheLegsOfFollowersKeepTheirLeadersPace) {
    const Monster& leader = SpawnFighter({}, 0, {{"walkSpeed", 0.3f}});
    Monster& follower = SpawnFighter({}, -3);
    follower.JoinMe(leader.GetObjectId(), kForGood, false, false);
    // The leader walks first, with its animation slowed to 0.3, and the follower must take over
    // that rate. Once the leader is told to move at full speed, the follower's rate must return to
    // 1.
    leader.GetMonsterController()->QuestCommandWalk(0, m_world.At(600, 512), true);
    m_world.Frames(200);
    EXPECT_EQ(GetState(follower), "FollowLeader");
    EXPECT_NEAR(follower.GetAnimationSpeedMultiplier(0), 0.3, 0.01);
    leader.GetMonsterController()->QuestCommandMove("on", 0, m_world.At(700, 512), true);
    m_world.Frames(50);
    EXPECT_NEAR(follower.GetAnimationSpeedMultiplier(0), 1, 0.01);
}

TEST_F(FollowersTest, PetsDoNotPushTheirMasterOffHisWay) {
    Player& master = SpawnMainPlayer(0, kFighter);
    for (int i = 0; i < 6; ++i)
        SpawnFighter({}, 2 + static_cast<float>(i)).JoinMe(master.GetObjectId(), kForGood, false, false);
    m_world.Frames(150);
    float farthestOff = 0;
    for (const float goal : {520, 480}) {
        master.MoveTo(m_world.At(goal, 512), 0, AnimationSet_Type::Run, 1);
        // The condition also measures: it is called once before each frame and notes how far the
        // master has strayed sideways. The result of the wait is dropped, since a master who got
        // stuck fails the check of his goal.
        WaitFor([&] {
            farthestOff = std::max(farthestOff, std::abs(master.GetCoords().GetRegionPosition().z - 512));
            return !master.IsMoving();
        });
        EXPECT_NEAR(master.GetCoords().GetRegionPosition().x, goal, 1);
    }
    EXPECT_LT(farthestOff, 0.1f);
}

TEST_F(FollowersTest, PetsRunAfterTheirMasterWithoutWhirlingRound) {
    Player& master = SpawnMainPlayer(0, kFighter);
    std::vector<const Monster*> pets;
    for (int i = 0; i < 4; ++i) {
        Monster& pet = SpawnFighter({}, 2 + static_cast<float>(i));
        pet.JoinMe(master.GetObjectId(), kForGood, false, false);
        pets.push_back(&pet);
    }
    m_world.Frames(150);
    // Holds where each pet looked at the last call. The exchange stores the new direction and
    // yields the old one, so the angles between successive frames add up, whichever way the pet
    // turns.
    std::map<const Monster*, Vec3> facing;
    float turned = 0;  // radians
    for (const Vec3& goal : {Vec3{540, 0, 512}, Vec3{520, 0, 490}, Vec3{500, 0, 530}, Vec3{512, 0, 512}}) {
        master.MoveTo(m_world.At(goal.x, goal.z), 0, AnimationSet_Type::Run, 1);
        WaitFor([&] {
            for (const Monster* pet : pets) {
                const Vec3 forward = pet->GetCoords().GetForward();
                // Rounding can lift the product of two unit vectors slightly above 1, where acos
                // gives NaN and would spoil the whole sum; hence the clamp.
                turned += std::acos(std::clamp(forward.Dot(std::exchange(facing[pet], forward)), -1.0f, 1.0f));
            }
            return !master.IsMoving();
        });
    }
    // Shared among four pets this is 30 radians each, a little under five full turns for the four
    // legs of the way.
    EXPECT_LT(turned, 120) << "all pets turn whenever their master does, and little else";
}

TEST_F(FollowersTest, APetThatIsNearlyInItsPlaceKeepsWatch) {
    Player& master = SpawnMainPlayer(0);
    Monster& pet = SpawnFighter({{"AngerTolerance", 40}}, 3);
    pet.JoinMe(master.GetObjectId(), kForGood, false, false);
    m_world.Frames(150);
    // A shift of 0.4 metres leaves the pet slightly out of place. If it kept trying to make up for
    // that, it would not turn to the enemy who appears next.
    master.SetPathPosition(m_world.At(512.4f, 512));
    m_world.Frames(50);
    SpawnPrey(9, {{"myFaction", "beasts"}, {"factionSurvivors", -100}});
    EXPECT_LT(WaitForState(pet, "Attack"), 4000);
}

// They leave room for the pet only a step away from its master.
TEST_F(FollowersTest, APetWhosePlacesAreTakenByBystandersDoesNotRunAgainstThem) {
    SpawnMainPlayer(0);
    // SpawnPrey places along x alone, so each bystander is spawned aside and then set on one of
    // the four sides, 1.5 metres from the master.
    for (const Vec3& place : {Vec3{1.5f, 0, 0}, {0, 0, 1.5f}, {-1.5f, 0, 0}, {0, 0, -1.5f}})
        SpawnPrey(30).SetCoords(WorldCoords(m_world.At(512 + place.x, 512 + place.z)));
    Monster& pet = SpawnFighter({}, 10);
    pet.JoinMe(gGameEngine->GetPlayerId(), kForGood, false, false);
    m_world.Frames(200);
    int numFollowing = 0;
    // Each frame spent following adds 1. Over ten seconds fewer than a tenth of the frames may
    // count, so a pet that runs against the bystanders again and again fails even if it pauses in
    // between.
    for (int frame = 0; frame < 500; ++frame, m_world.Frame()) numFollowing += GetState(pet) == "FollowLeader";
    EXPECT_LT(numFollowing, 50);
}

// The master stops in the very place at the enemy to which the pet runs.
TEST_F(FollowersTest, APetBehindItsMasterRunsAroundHimToTheEnemy) {
    for (const float foeRadius : {0.5f, 2.0f}) {
        Player& master = SpawnMainPlayer(0, kFighter);
        Monster& pet = SpawnFighter({}, -2);
        pet.JoinMe(master.GetObjectId(), kForGood, false, false);
        m_world.Frames(50);
        Monster& foe = SpawnPrey(15, {{"myFaction", "beasts"},
                                      {"factionSurvivors", -100},
                                      {"characterLife", 10000},
                                      {"actorRadius", foeRadius}});
        // The goal leaves 0.2 metres between master and foe for both sizes. With a radius of 0.5
        // he stops at 13.8, which is 1.2 from the foe at 15 with radii summing to 1; with 2 he
        // stops at 12.3, which is 2.7 away with radii summing to 2.5.
        master.MoveTo(m_world.At(512 + 14.3f - foeRadius, 512), 0, AnimationSet_Type::Run, 1);
        m_world.Frames(30);
        // The order comes while the master is still running, so the pet chooses its way before he
        // stands in it.
        GetController(pet).RequestAttack(master.GetObjectId(), foe.GetObjectId());
        WaitFor([&] { return !master.IsMoving(); });
        EXPECT_LT(WaitForState(pet, "Attack"), 1500);
        ObjectManager::DestroyObject(&foe);
        ObjectManager::DestroyObject(&pet);
    }
}

TEST_F(FollowersTest, AReleasedCompanionStaysAndWhoRegainsItsFactionGoesHome) {
    Player& master = SpawnMainPlayer(15);
    for (const auto type : {PetPen_ReleaseType::KeepFaction, PetPen_ReleaseType::RegainFaction}) {
        Monster& friendly = SpawnFighter({}, 0, {{"myFaction", "survivors"}});
        friendly.JoinMe(master.GetObjectId(), kForGood, false, false);
        // The companion must first be well away from its home at 0, or staying and going home
        // would look the same.
        ASSERT_LT(WaitFor([&] { return GetPlace(friendly) > 12; }), kNever);
        PetPen::ReleasePet(friendly.GetObjectId(), type);
        m_world.Frames(300);
        // Six seconds after its release it must be near 14, where it was left, or back at 0.
        EXPECT_NEAR(GetPlace(friendly), type == PetPen_ReleaseType::KeepFaction ? 14 : 0, 3);
    }
}

TEST_F(FollowersTest, AReleasedHirelingIsFreeAlsoAtLaterVisits) {
    // This is 61 seconds in frames, 3050 of them, so that the reload comes more than a minute
    // after the release.
    constexpr int kUntilForgotten = 61 * 1000 / TestWorld::kFrameMs;
    Player& master = SpawnMainPlayer(0);
    const unsigned id = SpawnHunter<Hireling>(3, kFighter).GetObjectId();
    // No JoinMe is needed: a hireling takes the main player as its leader when it is spawned, so
    // he has to exist before it.
    ASSERT_EQ(Find(id)->GetLeader(), master.GetObjectId());
    PetPen::ReleasePet(id, PetPen_ReleaseType::KeepFaction);
    m_world.Frames(kUntilForgotten);
    World& places = *gEngine->GetWorld();
    Region* next = places.AddRegion({.id = 2, .name = "next", .offset = {1024, 0, 0}, .size = {1024, 64, 1024}});
    places.LoadLevel(next);
    // The master moves on first, so the reload concerns the hireling's level while he is
    // elsewhere.
    master.TeleportToLocation(WorldCoords(WorldVec3(next, {512, 0, 512})));
    ReloadLevel();
    ASSERT_TRUE(Find(id));
    EXPECT_EQ(Find(id)->GetLeader(), 0u);
}

TEST_F(FollowersTest, AfterACharmAPetServesItsMasterAgain) {
    Player& master = SpawnMainPlayer(5);
    const Monster& pest = SpawnFighter({}, -60);
    Monster& hound = SpawnFighter({}, 3);
    hound.JoinMe(master.GetObjectId(), kForGood, false, false);
    m_world.Frames(2);
    const FactionType side = hound.GetFaction();
    // The master rises after the hound has joined him, and the level is read after that. The hound
    // must end up with this value, not with one from the day it joined or from the charmer.
    master.SetCharLevel(9);
    const unsigned level = master.GetConvertLevel();
    hound.JoinMe(pest.GetObjectId(), 1000, true, false);
    // The charm lasts one second. After ten frames, 0.2 seconds, it holds; after sixty more, 1.4
    // seconds in all, leader, faction and level must be the master's again.
    m_world.Frames(10);
    EXPECT_EQ(hound.GetLeader(), pest.GetObjectId());
    m_world.Frames(60);
    EXPECT_EQ(hound.GetLeader(), master.GetObjectId());
    EXPECT_EQ(hound.GetFaction(), side);
    EXPECT_EQ(hound.GetConvertLevel(), level);
}

}  // namespace GAME
