// Whoever is chased doesn't stand still: hunters, monsters and pets after somebody who walks.
#include <cmath>

#include "engine/navigation/NavManager.h"
#include "engine/world/World.h"
#include "game/character/AnimationSet.h"
#include "game/items/Item.h"
#include "game/player/controller/ControllerPlayer.h"
#include "tests/monsters/FightingFixture.h"

namespace GAME {

// With frames of 100, 17 and 7 milliseconds.
class ChaseTest : public FightingFixture, public testing::WithParamInterface<int> {
protected:
    ChaseTest() {
        m_world.Record("stroke.anm", {{"length", 30}, {"callbackNames", "RightHandHit"}, {"callbackFrames", 15}});
        m_world.Record("heromind", {{"Class", "ControllerPlayer"}});
        m_world.Record("heroskills", {{"skillName1", "bite"},
                                      {"skillLevel1", "1"},
                                      {"skillName2", "summon"},
                                      {"skillLevel2", "1"},
                                      {"skillName3", "bolt"},
                                      {"skillLevel3", "1"}});
        m_world.Record("bolt", {{"Class", "Skill_AttackWave"}, {"skillMaxLevel", 1}, {"distanceProfile", "Long"}});
        m_world.Record("summon", {{"Class", "Skill_SpawnPet"},
                                  {"skillMaxLevel", 1},
                                  {"spawnObjects", "hound"},
                                  {"petLimit", 1},
                                  {"petBurstSpawn", 1}});
        m_world.Record("hound", LoadTable(Join(kFighter, {{"Class", "Pet"},
                                                          {"characterLife", 100},
                                                          {"controller", AddRecord("ControllerMonster", {})},
                                                          {"myFaction", "survivors"},
                                                          {"movementSpeed", 6}})));
    }

    // Spawns the main player and gives him a mind, each knowing the other by object id. Click and
    // HoldButtonOn go through m_mind, which is null until this has run. The life of 100000 lets
    // him outlast the blows that the tests count.
    Player& SpawnHero(float x, float speed) {
        Player& hero = SpawnMainPlayer(x, Join(kFighter, {{"unarmedSpellCastAnimation1", "bite.anm"},
                                                          {"unarmedBuffSelfAnimation1", "bite.anm"},
                                                          {"combatManagerRecord", "rules"},
                                                          {"skillTree1", "heroskills"},
                                                          {"factionBeasts", -100},
                                                          {"characterLife", 100000},
                                                          {"movementSpeed", speed}}));
        m_mind = &m_world.Make<ControllerPlayer>("heromind");
        m_mind->AttachParent(hero.GetObjectId());
        hero.SetControllerId(m_mind->GetObjectId());
        m_world.Frame();
        hero.GetSkillManager().SetAsControllingManager();
        m_world.Frames(2);
        return hero;
    }
    void Click(const WorldVec3& place) {
        unsigned nobody = 0;
        m_mind->HandleActionFromMouse(false, /*primary=*/true, false, false, place, nobody);
    }
    // A held button repeats the click in every frame.
    void HoldButtonOn(const Player& hero, const Character& target) {
        unsigned targetId = target.GetObjectId();
        m_mind->SetCombatEnemy(targetId);
        m_mind->SendSkillAction(&hero, false, false, GetSkill(hero, "bite"), target.GetCoords(), targetId);
        m_mind->SetCommandRepeated(true);
    }
    template <class Act>
    void Seconds(float seconds, Act act) {
        // Runs whole frames until the time is used up, so the total may overshoot by less than a
        // frame: one second is 10 frames of 100 ms, 59 of 17 ms (1003 ms) or 143 of 7 ms (1001
        // ms). The act comes before its frame, so it sees what the previous one left.
        for (float ms = 0; ms < 1000 * seconds; ms += static_cast<float>(GetParam())) {
            act();
            m_world.Frame(GetParam());
        }
    }
    void Seconds(float seconds) {
        Seconds(seconds, [] {});
    }
    static unsigned GetSkill(const Character& character, const char* record) {
        return character.GetSkillManager().FindSkillId(record);
    }
    static float GetGap(const Character& a, const Character& b) {
        return World::GetDistance(a.GetCoords(), b.GetCoords());
    }

    ControllerPlayer* m_mind = nullptr;
};
INSTANTIATE_TEST_SUITE_P(FrameTimes, ChaseTest, testing::Values(100, 17, 7));

TEST_P(ChaseTest, AHeroCatchesWhoWalksAway) {
    Player& hero = SpawnHero(0, 5);
    Monster& prey = SpawnPrey(10, {{"movementSpeed", 2}, {"characterLife", 10000}, {"myFaction", "beasts"}});
    // The prey leaves at 2 and the hero follows at 5, so he gains about 3 a second on a lead of
    // 10. That leaves more than half of the ten seconds for the four hits.
    prey.MoveTo(m_world.At(900, 600), 0, AnimationSet_Type::Run, 1);
    Seconds(10, [&] { HoldButtonOn(hero, prey); });
    EXPECT_GE(prey.GetPlayStats().GetHitsReceived(), 4u);
}

TEST_P(ChaseTest, AHeroStopsWhereHisFoeMeetsHim) {
    Player& hero = SpawnHero(0, 5);
    Monster& wolf = SpawnPrey(20, {{"movementSpeed", 5}, {"characterLife", 10000}, {"myFaction", "beasts"}});
    HoldButtonOn(hero, wolf);
    // Both move at 5 from 20 apart, and the wolf's goal lies 12 beyond the hero, so they meet at
    // 10 after about 2 seconds. The order is given once, while the wolf is still at 20; a hero who
    // made for that spot would end up well past 10.
    wolf.MoveTo(m_world.At(500, 512), 0, AnimationSet_Type::Run, 1);
    Seconds(3);
    EXPECT_GT(wolf.GetPlayStats().GetHitsReceived(), 0u);
    EXPECT_NEAR(GetPlace(hero), 10, 1.5);
}

TEST_P(ChaseTest, AMonsterCatchesAPlayerWhoWalksAway) {
    Player& hero = SpawnHero(0, 4);
    // The hero covers at most 48 in 12 seconds, so a pursuit distance of 200 keeps the chase from
    // ending too far from home.
    SpawnFighter({{"MaxPursuitDistance", 200}}, -8);
    Click(m_world.At(700, 600));
    Seconds(12);
    EXPECT_GE(hero.GetPlayStats().GetHitsReceived(), 3u);
}

TEST_P(ChaseTest, AHeroCastsAsSoonAsTheGroundIsInRange) {
    Player& hero = SpawnHero(0, 5);
    unsigned nobody = 0;
    ASSERT_TRUE(m_mind->SendSkillAction(&hero, false, false, GetSkill(hero, "bolt"), m_world.At(532, 512), nobody));
    Seconds(5);
    // The spot is 20 away and he has to stop at 7.5, give or take 0.5, which leaves 12 to 13
    // between him and it. Casting too late would bring him closer.
    EXPECT_NEAR(GetPlace(hero), 20 - 12 - 0.5f, 0.5f);
}

TEST_P(ChaseTest, AHeroWalksOutOfAHeapOfStonesWhereverHeClicks) {
    Player& hero = SpawnHero(0, 5);
    for (const Vec3& place : {Vec3{}, Vec3{1.6f, 0, 0}, Vec3{-1.6f, 0, 0}, Vec3{0, 0, 1.6f}, Vec3{0, 0, -1.6f}}) {
        // Half sizes of 0.8 and centres 1.6 apart make the five stones touch, so they form a cross
        // without gaps that reaches 2.4 from the middle. The hero is put 0.1 and -0.2 off the
        // middle, inside the centre stone, and the goals lie outside the cross.
        const OBBox stone{{.origin = TestWorld::kMiddle + place}, {0.8f, 1, 0.8f}};
        NavManager::Get()->AddDynamicObstacle(&m_world.GetRegion(), stone);
    }
    for (const Vec3& way : {Vec3{6, 0, 0}, Vec3{-6, 0, 0}, Vec3{0, 0, 6}, Vec3{-4, 0, -4}}) {
        hero.SetPathPosition(m_world.At(512.1f, 511.8f));
        m_world.Frame();
        const WorldVec3 goal = m_world.At(512 + way.x, 512 + way.z);
        for (int clicks = 0; clicks < 2; ++clicks) {
            Click(goal);
            Seconds(4);
        }
        EXPECT_LT(World::GetDistance(hero.GetCoords(), goal), 1);
    }
}

TEST_P(ChaseTest, AHeroPicksUpAQuestItemBehindAFence) {
    m_world.Record("skull", {{"Class", "QuestItem"}});
    Player& hero = SpawnHero(0, 5);
    FenceIn(10, 1.5f);
    Item& skull = m_world.Spawn<Item>("skull", TestWorld::kMiddle + Vec3{10, 0, 0});
    unsigned skullId = skull.GetObjectId();
    // No frame runs between the click and the checks, so the click itself must choose the state,
    // before the hero has taken a step.
    m_mind->HandleActionFromMouse(false, /*primary=*/true, false, false, skull.GetCoords(), skullId);
    EXPECT_STREQ(m_mind->GetExecutingStateName(), "PickupItem");
    EXPECT_EQ(GetPlace(hero), 0);
}

// "Walks" within 6 metres.
TEST_P(ChaseTest, AWalkingMonsterBreaksIntoARun) {
    Player& hero = SpawnHero(0, 3);
    // The wolf starts 5 behind the hero, inside its walkDistance of 6, and has twenty frames to
    // begin at a walk. Once he leaves at 3 it has to change its pace, or it would fall behind and
    // miss its two hits.
    Monster& wolf = SpawnFighter({{"MaxPursuitDistance", 200}}, -5, {{"walkDistance", 6}, {"walkSpeed", 0.3}});
    m_world.Frames(20);
    Click(m_world.At(700, 600));
    Seconds(12);
    EXPECT_GE(hero.GetPlayStats().GetHitsReceived(), 2u) << GetGap(hero, wolf);
}

TEST_P(ChaseTest, APetKeepsUpWithItsMaster) {
    Player& hero = SpawnHero(0, 5);
    unsigned heroId = hero.GetObjectId();
    m_mind->SendSkillAction(&hero, false, false, GetSkill(hero, "summon"), hero.GetCoords(), heroId);
    m_world.Frames(50);
    ASSERT_EQ(FindAll<Monster>().size(), 1u);
    const Monster& hound = *FindAll<Monster>()[0];
    Click(m_world.At(700, 600));
    // The first 6 seconds are not measured, so the pet may catch up. In all 16 seconds the hero
    // covers at most 80 of the roughly 208 to his goal, so he is still walking while the widest
    // gap is taken.
    Seconds(6);
    float farthest = 0;
    Seconds(10, [&] { farthest = std::max(farthest, GetGap(hero, hound)); });
    EXPECT_LT(farthest, 4);
}

// It serves him for three seconds.
TEST_P(ChaseTest, AFollowerGoesHomeOnceItIsReleased) {
    Player& hero = SpawnHero(0, 3);
    Monster& wolf = SpawnFighter({}, -3, {{"myFaction", "survivors"}, {"factionSurvivors", 0}});
    wolf.JoinMe(hero.GetObjectId(), 3000, false, false);
    GetController(wolf).SetState("Idle");
    Click(m_world.At(700, 600));
    // After 2.5 of its 3 seconds of service the wolf must still be near him. By 6.5 seconds its
    // time has run out, and it must be back at -3, where it was spawned, not where it was let go.
    Seconds(2.5);
    EXPECT_LT(GetGap(hero, wolf), 4);
    Seconds(4);
    EXPECT_NEAR(GetPlace(wolf), -3, 0.5f);
}

TEST_P(ChaseTest, WhoeverTurnsFromBitingToSpellsLeavesItsPlaceToABiter) {
    const Character& prey = SpawnPrey(10, {{"characterLife", 100000}});
    std::vector<Monster*> casters;
    for (int i = 0; i < 4; ++i) {
        casters.push_back(&SpawnFighter(
            {}, 0, {{"skillName2", "bolt"}, {"skillLevel2", "1"}, {"unarmedSpellCastAnimation1", "bite.anm"}}));
    }
    Seconds(4);
    // For 4 seconds the four can bite and take places around the prey; then they are switched to a
    // ranged skill. If they kept those places, the ogre might find none and not reach its attack
    // in time.
    for (Monster* caster : casters) GetController(*caster).SetNormalAttackSkill(GetSkill(*caster, "bolt"));
    Monster& ogre = SpawnFighter({}, 0, {{"actorRadius", 0.6f}});
    EXPECT_LT(WaitForState(ogre, "Attack"), 8000) << GetGap(ogre, prey);
}

// --- Places to stand -------------------------------------------------------------------------------------------------

// Its parameter is the width of a passage, turned by 30 degrees, that leads through the middle.
class PassageTest : public FightingFixture, public testing::WithParamInterface<float> {
protected:
    PassageTest() {
        constexpr float kThickness = 1;
        // The box sizes are half sizes, so a wall's centre lies half the width plus its half
        // thickness from the middle line. For a width of 3 that is 1.5 + 1 = 2.5, which puts the
        // inner faces at 1.5 on either side.
        for (const float side : {-1.0f, 1.0f}) {
            OBBox wall{{}, {60, 2, kThickness}};
            wall.frame.Rotate({0, 1, 0}, kTurn);
            wall.frame.origin =
                TestWorld::kMiddle + Vec3{std::sin(kTurn), 0, std::cos(kTurn)} * (side * (GetParam() / 2 + kThickness));
            NavManager::Get()->AddDynamicObstacle(&m_world.GetRegion(), wall);
        }
        m_world.Record("arrow", {{"Class", "ProjectileArrowLike"},
                                 {"actorRadius", 0.1},
                                 {"actorHeight", 0.1},
                                 {"projectileVelocity", 20},
                                 {"projectileDistance", 30}});
        m_world.Record("shot", {{"Class", "Skill_AttackProjectile"},
                                {"skillMaxLevel", 1},
                                {"distanceProfile", "Long"},
                                {"skillProjectileName", "arrow"},
                                {"offensivePhysicalMin", 5}});
    }
    // Metres along the passage.
    template <class T>
    T& Put(T& character, float metres) {
        // This direction is at right angles to the one in which the walls are shifted, so a
        // character stays on the middle line at any distance. 20 metres give about 17.3 in x and
        // -10 in z.
        const Vec3 place = TestWorld::kMiddle + Vec3{std::cos(kTurn), 0, -std::sin(kTurn)} * metres;
        character.SetPathPosition(m_world.At(place.x, place.z));
        return character;
    }
    const Entries kSpitter{{"skillName2", "shot"},
                           {"skillLevel2", "1"},
                           {"attackSkillName", "shot"},
                           {"unarmedSpellCastAnimation1", "bite.anm"}};

    static constexpr float kTurn = 0.5236f;
};
INSTANTIATE_TEST_SUITE_P(Widths, PassageTest, testing::Values(1.4f, 3.0f, 50.0f));

TEST_P(PassageTest, MonstersAttackWhoStandsThere) {
    // An empty list of entries gives the plain biter, kSpitter one that shoots. A failure prints
    // the number of entries, 0 or 4, to tell them apart.
    for (const Entries& kind : {Entries(), kSpitter}) {
        Character& prey = SpawnPrey(1, {{"characterLife", 1000}});
        Monster& beast = SpawnFighter({{"ViewDistance", 30}}, 0, kind);
        Put(prey, 20);
        Put(beast, 0);
        EXPECT_LT(WaitFor([&] { return prey.GetCurrentLife() < 1000; }), 6000) << kind.size();
        ObjectManager::DestroyObject(&prey);
        ObjectManager::DestroyObject(&beast);
        m_world.Frame();
    }
}

TEST_P(PassageTest, AllPetsFollow) {
    Character& master = Put(SpawnHunter<Character>(0, kFighter), 0);
    std::vector<Monster*> pets;
    for (int i = 0; i < 6; ++i) {
        pets.push_back(&SpawnFighter({}, 0, {{"myFaction", "survivors"}, {"factionSurvivors", 0}}));
        pets.back()->JoinMe(master.GetObjectId(), -1, false, false);
        Put(*pets.back(), -static_cast<float>(i));
        GetController(*pets.back()).SetState("Idle");
    }
    // The master is set down 40 ahead while the pets are strung out from 0 to -5, so the last has
    // 45 to go, and in the narrowest passage they must not block one another.
    Put(master, 40);
    m_world.Frames(600);
    for (const Monster* pet : pets) EXPECT_LT(World::GetDistance(pet->GetCoords(), master.GetCoords()), 10);
}

TEST_P(PassageTest, SpittersLeaveThePlacesAroundTheirEnemyToBiters) {
    const Character& prey = Put(SpawnPrey(10, {{"characterLife", 100000}}), 12);
    // The spitters are put at 0, 1.5, 3 and 4.5, between the ogre at -3 and the prey at 12. With a
    // radius of 0.6 the ogre is 1.2 wide, which leaves it 0.2 to spare in the passage of 1.4, so
    // they are right in its way.
    for (int i = 0; i < 4; ++i) Put(SpawnFighter({{"ViewDistance", 30}}, 0, kSpitter), 1.5f * static_cast<float>(i));
    m_world.Frames(100);
    Monster& ogre = Put(SpawnFighter({{"ViewDistance", 30}}, 0, {{"actorRadius", 0.6f}}), -3);
    GetController(ogre).SetState("Idle");
    EXPECT_LT(WaitForState(ogre, "Attack"), 8000);
    EXPECT_LT(World::GetDistance(ogre.GetCoords(), prey.GetCoords()), 3);
}

}  // namespace GAME
