// What a monster does besides biting: whom it aims at, helps and gives way to, and how it gets to its prey.
#include "engine/effects/LineEffect2.h"
#include "engine/navigation/NavManager.h"
#include "game/character/AnimationSet.h"
#include "game/world/DynamicBarrier.h"
#include "game/world/scenery/Destructible.h"
#include "tests/monsters/FightingFixture.h"

namespace GAME {

// Each test joins small sets of entries into a monster with one more ability, lets frames pass and
// judges the result by lives, places, states or buffs. Tests with several cases run them in one
// world, so they remove their monsters at the end of a case; one that stayed would be seen, helped
// or attacked in the next.
class MonsterTacticsTest : public FightingFixture {
protected:
    // The records refer to each other by name. The bow and the shot both fire the arrow, and bless
    // puts the buff called blessed on somebody, which is why the tests ask for blessed and not for
    // bless.
    MonsterTacticsTest() {
        m_world.Record("arrow", {{"Class", "ProjectileArrowLike"},
                                 {"actorRadius", 0.1},
                                 {"actorHeight", 0.1},
                                 {"projectileVelocity", 15},
                                 {"projectileDistance", 40}});
        m_world.Record("bow", {{"Class", "WeaponHunting_Ranged2h"}, {"basicProjectileName", "arrow"}});
        m_world.Record("shot", {{"Class", "Skill_AttackProjectile"},
                                {"skillMaxLevel", 1},
                                {"distanceProfile", "Maximum"},
                                {"skillProjectileName", "arrow"},
                                {"offensivePhysicalMin", 5}});
        m_world.Record("draw", {{"Class", "Skill_WeaponPool_BasicAttack"}, {"skillMaxLevel", 1}});
        // A bow needs its own attack as well: draw stands for the attack, and nock is what it
        // finds to carry out, with a weight of 100.
        m_world.Record("nock", {{"Class", "Skill_WPAttack_BasicAttack"},
                                {"skillMaxLevel", 1},
                                {"skillChanceWeight", 100},
                                {"offensivePhysicalMin", 5}});
        m_world.Record("blessed", {{"Class", "SkillBuff"}, {"skillMaxLevel", 1}, {"skillActiveDuration", 30}});
        m_world.Record("bless", {{"Class", "Skill_BuffOther"}, {"skillMaxLevel", 1}, {"buffSkillName", "blessed"}});
    }

    // Knows a skill more.
    static Entries Knows(const char* skill, const char* role) {
        // The skill takes the second place, and the role says what it is used for, as
        // attackSkillName or dyingSkillName. The two animations let it be carried out whether it
        // is cast or given to a friend. kArmed uses the third place, so the two can be joined.
        return {{"skillName2", skill},
                {"skillLevel2", "1"},
                {role, skill},
                {"unarmedBuffOtherAnimation1", "bite.anm"},
                {"unarmedSpellCastAnimation1", "bite.anm"}};
    }
    // A chance of 100 and a single item to choose from give it the bow without luck. It then needs
    // animations for that kind of weapon, since the unarmed ones no longer apply.
    const Entries kArmed{{"chanceToEquipRightHand", 100},
                         {"chanceToEquipRightHandItem1", 1},
                         {"lootRightHandItem1", "bow"},
                         {"skillName3", "nock"},
                         {"skillLevel3", "1"},
                         {"ranged2hAttackIdleAnimation1", "clip.anm"},
                         {"ranged2hRunAnimation1", "clip.anm"},
                         {"ranged2hAttackAnimation1", "bite.anm"}};

    void Clear(std::initializer_list<const Character*> characters) {
        // They are destroyed by id, which also works for characters that a test holds as const.
        for (const Character* character : characters) ObjectManager::DestroyObject(character->GetObjectId());
        m_world.Frames(2);
    }
};

TEST_F(MonsterTacticsTest, SomeShootWhereTheirPreyIsGoing) {
    // The same is tried with a skill that brings its own arrow and with a bow, which gets its
    // arrow from the weapon.
    for (const Entries& kind : {Knows("shot", "attackSkillName"), Join(kArmed, Knows("draw", "attackSkillName"))}) {
        for (const int chance : {0, 100}) {
            Monster& prey = SpawnPrey(10, {{"movementSpeed", 2.2}});
            const Monster& archer = SpawnFighter({{"LeadChance", chance}}, 0, kind);
            // The prey runs across the line of fire. At a velocity of 15 an arrow takes about 0.67
            // seconds for the 10 metres, so one aimed at where the prey stands arrives behind it.
            prey.MoveTo(m_world.At(522, 700), 0, AnimationSet_Type::Run, 1);
            m_world.Frames(100);
            // The two chances must give opposite results: with 0 the arrows miss for the whole
            // time, with 100 at least one hits.
            EXPECT_EQ(prey.GetCurrentLife() < prey.GetLifeLimit(), chance == 100) << kind.size();
            Clear({&prey, &archer});
        }
    }
}

TEST_F(MonsterTacticsTest, AnArchersSpellsAreNotAimedLikeHisArrows) {
    m_world.Record("spark", {{"Class", "Skill_AttackSpell"}, {"skillMaxLevel", 1}, {"offensiveFireMin", 5}});
    const Monster& prey = SpawnPrey(4);
    // It carries a bow and leads its targets, but attacks with a spell that has no projectile to
    // lead with. The casting animation has to be the one for the bow.
    SpawnFighter({{"LeadChance", 100}}, 0,
                 Join(Join(kArmed, Knows("spark", "attackSkillName")), {{"ranged2hSpellCastAnimation1", "bite.anm"}}));
    m_world.Frames(100);
    EXPECT_LT(prey.GetCurrentLife(), prey.GetLifeLimit());
}

TEST_F(MonsterTacticsTest, WhoIsHeldUpByOthersSoonTriesAnotherWay) {
    m_world.Record("claw", {{"Class", "Skill_AttackWeapon"}, {"skillMaxLevel", 1}});
    SpawnPrey(0);
    // Five beasts stand in a row 4 metres before the prey, 1.5 apart. With a radius of 0.5 each,
    // the gaps are 0.5 wide, far too narrow for the boss with its 3.6.
    for (const float z : {-3.0f, -1.5f, 0.0f, 1.5f, 3.0f}) {
        SpawnBeast({{"actorRadius", 0.5}}, {}, 4).SetPathPosition(m_world.At(516, 512 + z));
    }
    // The special attack, chosen half of the time, makes it change its skill on the way. That
    // mustn't keep it from noticing that it gets nowhere.
    Monster& boss = SpawnFighter({}, 12,
                                 {{"actorRadius", 1.8},
                                  {"skillName2", "claw"},
                                  {"skillLevel2", "1"},
                                  {"specialAttackSkillName", "claw"},
                                  {"specialAttackChance", 50}});
    boss.SetPathPosition(m_world.At(524, 512.2f));  // where they push it to and fro
    EXPECT_LT(WaitForState(boss, "Pursue"), 2000);
    // Leaving Pursue is enough, whatever it does instead; what mustn't happen is that it pushes
    // against the others for good.
    EXPECT_LT(WaitFor([&] { return GetState(boss) != "Pursue"; }), 5000);
}

TEST_F(MonsterTacticsTest, WhoFindsNoRoomOrNoWayForASpecialAttackGoesOnShooting) {
    m_world.Record("stomp", {{"Class", "Skill_AttackRadius"}, {"skillMaxLevel", 1}});
    m_world.Record("records/skills/default/defaultweaponattack.dbr",
                   {{"Class", "Skill_AttackWeapon"}, {"skillMaxLevel", 1}, {"offensivePhysicalMin", 5}});
    // It wants to stomp whenever it can, and that needs a place close to the prey. Without one it
    // has to fall back on its usual attack from afar.
    const Entries special{{"skillName2", "stomp"},
                          {"skillLevel2", "1"},
                          {"specialAttackSkillName", "stomp"},
                          {"specialAttackChance", 100}};
    // The shot takes the third place because the special attack already has the second, so both
    // sets can be joined.
    const Entries spitting{{"skillName3", "shot"},
                           {"skillLevel3", "1"},
                           {"attackSkillName", "shot"},
                           {"unarmedSpellCastAnimation1", "bite.anm"}};
    for (const Entries& usual : {spitting, Join(kArmed, {{"attackSkillName", ""}})}) {
        Monster& prey = SpawnPrey(0, {{"characterLife", 10000}, {"numAttackSlots", 1}});
        const Monster& wolf = SpawnBeast(kFighter, {}, 1.5f);
        WorldVec3 place;
        // The prey has a single attack slot, and the wolf takes it before the archer arrives. The
        // region of the returned place tells that the request succeeded; otherwise the archer
        // would find room and the case would prove nothing.
        prey.RequestAttackSlot(place, wolf.GetObjectId(), GetSkill(wolf, "bite"));
        ASSERT_TRUE(place.GetRegion());
        const Monster& archer = SpawnFighter({}, 8, Join(special, usual));
        std::vector<unsigned> walls;
        for (const char* hindrance : {"a wolf", "a fence"}) {
            // The life is read for each hindrance separately. A shot takes 5, so a loss of more
            // than 50 needs more than ten shots.
            const float life = prey.GetCurrentLife();
            m_world.Frames(500);
            EXPECT_LT(prey.GetCurrentLife(), life - 50) << "two shots a second behind " << hindrance;
            // The fence goes up after the first round, so the second meets both a taken slot and
            // no way to the prey. The check for empty keeps it from being built twice.
            if (walls.empty()) walls = FenceIn(0, 3);
        }
        // The fence consists of obstacles in the navigation and not of characters, so Clear
        // doesn't remove it and the next case would begin with it.
        for (const unsigned wall : walls) NavManager::Get()->RemoveDynamicObstacle(wall);
        Clear({&prey, &wolf, &archer});
    }
}

TEST_F(MonsterTacticsTest, WhoHasToSeeItsPreyRunsAroundAWallAndIntoAHut) {
    m_world.Record("volley", {{"Class", "Skill_AttackProjectileBurst"},
                              {"skillMaxLevel", 1},
                              {"distanceProfile", "Maximum"},
                              {"skillProjectileName", "arrow"},
                              {"offensivePhysicalMin", 5}});
    // The boxes are given by centre and half sizes. In height they reach from -1 to 5, so they
    // stand through the ground and hide whoever is behind them.
    const auto wall = [](float x, float z, float halfWidth, float halfDepth) {
        return OBBox{{.origin = {x, 2, z}}, {halfWidth, 3, halfDepth}};
    };
    const struct {
        std::vector<OBBox> walls;
        int longestMs;
    } cases[] = {
        {{wall(50, 50, 0.5f, 6)}, 3500},
        {{wall(48, 50, 0.3f, 4), wall(44, 46, 4, 0.3f), wall(44, 54, 4, 0.3f)}, 6000}};  // open at the far side
    // Four runs for each case, since i / 4 is 0 for the first four and 1 for the rest.
    for (int i = 0; i < 8; ++i) {
        const auto& [walls, longestMs] = cases[i / 4];
        // Each run has a yard of its own. They are 100 wide and begin 200 apart, so the walls of
        // one don't reach into another.
        Region* yard = gEngine->GetWorld()->AddRegion(
            {.id = 100u + i, .offset = {4000 + 200 * i, 0, 0}, .size = {100, 50, 100}, .walls = walls});
        gEngine->GetWorld()->LoadLevel(yard);
        // The fixture spawns them in the middle of its own world; they are then moved into the
        // yard.
        Monster &prey = SpawnPrey(0), &caster = SpawnFighter({}, 0, Knows("volley", "attackSkillName"));
        prey.TeleportToLocation(WorldCoords(WorldVec3(yard, {44, 0, 50})));
        caster.TeleportToLocation(WorldCoords(WorldVec3(yard, {56, 0, 50})));
        EXPECT_LT(WaitFor([&] { return prey.GetCurrentLife() < prey.GetLifeLimit(); }), longestMs) << walls.size();
        Clear({&prey, &caster});
    }
}

// --- Friends ---------------------------------------------------------------------------------------------------------

TEST_F(MonsterTacticsTest, ItBlessesWhomItsMindSays) {
    const struct {
        const char* behavior;
        const char* targeting;
        float enemy;  // metres away
        const char* blessed;
    } cases[] = {
        {"WheneverPossible", "BuffClosest", 100, "near"},  {"WheneverPossible", "BuffStrongest", 100, "strong"},
        {"WheneverPossible", "BuffWeakest", 100, "weak"},  {"WhenEnemyIsSeen", "BuffWeakest", 12, "weak"},
        {"WhenEnemyIsSeen", "BuffClosest", 100, "nobody"}, {"NeverUseSkill", "BuffClosest", 12, "nobody"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.behavior) + " " + c.targeting);
        // Each friend is the first by one measure: near by distance, strong by its life of 200,
        // weak because it has lost 50. So each way of choosing has a different answer.
        Monster &near = SpawnFighter({}, -2), &strong = SpawnFighter({}, -5, {{"characterLife", 200}}),
                &weak = SpawnFighter({}, -4), &prey = SpawnPrey(c.enemy, {{"characterLife", 10000}});
        Hurt(weak, 50);
        // The priest comes last, when the others are already placed and hurt, so its first choice
        // is made from the finished scene.
        const Monster& priest = SpawnFighter({{"BuffAllyBehavior", c.behavior}, {"BuffAllyTargeting", c.targeting}}, 0,
                                             Knows("bless", "buffOtherSkillName"));
        m_world.Frames(250);
        const std::pair<const char*, const Monster*> friends[] = {
            {"near", &near}, {"strong", &strong}, {"weak", &weak}};
        for (const auto& [name, one] : friends)
            EXPECT_EQ(one->IsSkillBuffActive("blessed"), c.blessed == std::string(name));
        Clear({&near, &strong, &weak, &prey, &priest});
    }
}

TEST_F(MonsterTacticsTest, ItBlessesOneAfterTheOther) {
    for (const char* chained : {"", "bite"}) {  // without a chain it blesses when it sees an enemy
        const Monster &near = SpawnFighter({}, -2), &far = SpawnFighter({}, -8);
        // With the chain its mind forbids blessing, so there a blessing can come only from the
        // bite that bless follows.
        const Monster& priest = SpawnFighter(
            {{"BuffAllyBehavior", *chained ? "NeverUseSkill" : "WhenEnemyIsSeen"}}, 0,
            Join(Knows("bless", "buffOtherSkillName"),
                 {{"chainInitialSkill", chained}, {"chainNextSkill", "bless"}, {"chainBehavior", "UseOnAllies"}}));
        // One fight may be over after a single blessing, so there are two for the two friends. By
        // then the one that has the buff must have been passed over for the other.
        for (int numFights = 0; numFights < 2; ++numFights) {
            const Monster& prey = SpawnPrey(2);
            WaitFor([&] { return !prey.IsAlive(); });
        }
        EXPECT_TRUE(near.IsSkillBuffActive("blessed"));
        EXPECT_TRUE(far.IsSkillBuffActive("blessed"));
        Clear({&near, &far, &priest});
    }
}

TEST_F(MonsterTacticsTest, ItStrengthensItselfWhenItsMindSays) {
    // The effect can be read from the life limit: 100 without it and 150 with it. It lasts 30
    // seconds, longer than the test looks on.
    m_world.Record("harden", {{"Class", "Skill_BuffSelfDuration"},
                              {"skillMaxLevel", 1},
                              {"skillActiveDuration", 30},
                              {"characterLife", 50}});
    const struct {
        const char* behavior;
        float enemy;  // metres away
        bool isStronger;
    } cases[] = {
        {"WheneverPossible", 100, true},
        {"WhenEnemyIsSeen", 100, false},
        {"WhenEnemyIsSeen", 12, true},
        {"NeverUseSkill", 12, false},
    };
    for (const auto& c : cases) {
        const Monster& prey = SpawnPrey(c.enemy, {{"characterLife", 10000}});
        // An enemy at 100 is out of sight and one at 12 is seen, so the second and third cases
        // differ in nothing but that.
        const Monster& wolf =
            SpawnFighter({{"BuffSelfBehavior", c.behavior}}, 0,
                         Join(Knows("harden", "buffSelfSkillName"), {{"unarmedBuffSelfAnimation1", "bite.anm"}}));
        m_world.Frames(250);
        EXPECT_EQ(wolf.GetLifeLimit(), c.isStronger ? 150 : 100) << c.behavior << " " << c.enemy;
        Clear({&prey, &wolf});
    }
}

TEST_F(MonsterTacticsTest, WhoHasBlessedItselfFightsOn) {
    const Monster& prey = SpawnPrey(1.5f, {{"characterLife", 10000}});
    // The skill is made for others but has the role of strengthening itself, so the priest becomes
    // its own target. It mustn't wait for a friend or cast without end, which the lost life shows.
    const Monster& priest =
        SpawnFighter({{"BuffSelfBehavior", "WhenEnemyIsSeen"}}, 0, Knows("bless", "buffSelfSkillName"));
    m_world.Frames(500);
    EXPECT_TRUE(priest.IsSkillBuffActive("blessed"));
    EXPECT_LT(prey.GetCurrentLife(), 10000 - 150) << "two bites a second";
}

// --- Skills for the end ----------------------------------------------------------------------------------------------

TEST_F(MonsterTacticsTest, ItRagesWhenItsLifeIsLowAndBurstsWhenItDies) {
    // The damages are a step apart so that the prey's life tells what has hit it: a bite takes
    // little, the rage 100 and the burst 1000.
    m_world.Record("rage", {{"Class", "Skill_AttackWeapon"}, {"skillMaxLevel", 1}, {"offensivePhysicalMin", 100}});
    m_world.Record("burst", {{"Class", "Skill_AttackRadius"},
                             {"skillMaxLevel", 1},
                             {"skillTargetRadius", 5},
                             {"offensivePhysicalMin", 1000}});
    const Character& prey = SpawnPrey(1.5f, {{"characterLife", 10000}});
    Monster& wolf = SpawnFighter({}, 0,
                                 Join(Knows("rage", "berserkSkillName"),
                                      {{"skillName3", "burst"}, {"skillLevel3", "1"}, {"dyingSkillName", "burst"}}));
    ASSERT_LT(WaitFor([&] { return prey.GetCurrentLife() < 10000; }), kNever);
    m_world.Frames(100);
    EXPECT_GT(prey.GetCurrentLife(), 9900) << "it only bites";
    // This leaves it 20 of its 100 lives. The next loss of more than 100 in all must include the
    // rage, and less than 1000 shows that the burst hasn't come yet.
    Hurt(wolf, 80);
    m_world.Frames(100);
    EXPECT_LT(prey.GetCurrentLife(), 9900);
    EXPECT_GT(prey.GetCurrentLife(), 9000);
    // The same amount again kills it. One burst takes the prey below 9000; a second would take it
    // below 8000.
    Hurt(wolf, 80);
    m_world.Frames(100);
    EXPECT_LT(prey.GetCurrentLife(), 9000);
    EXPECT_GT(prey.GetCurrentLife(), 8000) << "once";
}

TEST_F(MonsterTacticsTest, ItsDyingSkillStrikesWhileItFallsAndAlsoIfItIsTornToPieces) {
    constexpr int kFall = 500;  // ms that its death animation takes
    m_world.Record("burst", {{"Class", "Skill_AttackRadius"},
                             {"skillMaxLevel", 1},
                             {"skillTargetRadius", 5},
                             {"expansionTime", 0.1f},
                             {"offensivePhysicalMin", 1000}});
    m_world.Record("bits", {{"Class", "GibEffectEntity"}});
    for (const bool isTorn : {false, true}) {
        const Character& prey = SpawnPrey(4, {{"characterLife", 10000}});
        // It can't move and the prey is 4 metres away, beyond its bite but within the burst's
        // radius of 5. So the burst is the only thing that can hurt the prey, and its life can be
        // compared exactly.
        Monster& wolf = SpawnFighter({}, 0,
                                     Join(Knows("burst", "dyingSkillName"),
                                          {{"movementSpeed", 0}, {"gibThreshold", 50}, {"gibEffectName", "bits"}}));
        // The loss of 1000 is far above the threshold of 50, so only mayGib decides whether it is
        // torn.
        wolf.SubtractLife(1000, {PlayStatsDamageType::kCombatAttribute}, /*force=*/false, /*mayGib=*/isTorn);
        m_world.Frame();
        EXPECT_EQ(wolf.IsVisible(), !isTorn);
        const int deathMs = WaitFor([&] { return wolf.GetLifeState() == LifeState::Dead; });
        // This is read as soon as it is Dead. The burst must therefore have struck during the
        // fall, and exactly once: 10000 - 1000.
        EXPECT_EQ(prey.GetCurrentLife(), 9000) << isTorn;
        if (!isTorn) EXPECT_LE(deathMs, kFall + 100) << "its treasure doesn't wait any longer";
        Clear({&prey, &wolf});
    }
}

TEST_F(MonsterTacticsTest, AnArcherWhoseRageDoesntReachItsPreyGoesOnShooting) {
    const Character& prey = SpawnPrey(9, {{"characterLife", 10000}});
    // Its rage is a mere bite, which needs the prey within reach. The fence of 3 metres around the
    // prey at 9 makes that impossible.
    Monster& archer = SpawnFighter({}, 0,
                                   Join(Knows("shot", "attackSkillName"),
                                        {{"skillName3", "bite"}, {"skillLevel3", "1"}, {"berserkSkillName", "bite"}}));
    FenceIn(9, 3);
    ASSERT_LT(WaitFor([&] { return prey.GetCurrentLife() < 10000; }), kNever);
    Hurt(archer, 90);
    m_world.Frames(100);
    // The life is read some time after the injury, so arrows that were already in the air don't
    // count. What is lost from here on must have been shot in its rage.
    const float life = prey.GetCurrentLife();
    EXPECT_LT(WaitFor([&] { return prey.GetCurrentLife() < life; }), 5000);
}

// --- What stands in its way ------------------------------------------------------------------------------------------

TEST_F(MonsterTacticsTest, ItBreaksTheBarrierBeforeItsPrey) {
    const Character& prey = SpawnPrey(14, {{"characterLife", 10000}});
    // It stands halfway between the two, on the side of the hunters, with a life of 30 that takes
    // more than one look to break.
    DynamicBarrier& barrier = SpawnHunter<DynamicBarrier>(7, {{"combatManagerRecord", "rules"},
                                                              {"controllerType", "Stooge"},
                                                              {"actorRadius", 1},
                                                              {"actorHeight", 3},
                                                              {"characterLife", 30}});
    const Monster& wolf = SpawnFighter();
    ASSERT_LT(WaitFor([&] { return barrier.GetCurrentLife() < 30; }), kNever);
    // At the first damage to the barrier the prey must be untouched, which shows the order: the
    // wolf didn't go round to it first.
    EXPECT_EQ(prey.GetCurrentLife(), 10000);
    EXPECT_LT(WaitFor([&] { return prey.GetCurrentLife() < 10000; }), kNever);
    EXPECT_FALSE(barrier.IsAlive());
    EXPECT_EQ(GetState(wolf), "Attack");
}

// Each blow falls after a second and a half, unless something cuts it short.
TEST_F(MonsterTacticsTest, ItFinishesItsBlowWhateverHappensAroundIt) {
    m_world.Record("slow.anm", {{"length", 60}, {"callbackNames", "RightHandHit"}, {"callbackFrames", 45}});
    m_world.Record("heal", {{"Class", "Skill_GiveBonus"}, {"skillMaxLevel", 1}, {"skillCooldownTime", 60}});
    Monster &left = SpawnPrey(-1.5f, {{"characterLife", 10000}}), &right = SpawnPrey(1.5f, {{"characterLife", 10000}});
    // It can't move and has 10 of its 100 lives left, less than the half at which the healer steps
    // in. It stays in need through the whole test.
    Monster& wounded = SpawnFighter({}, 12, {{"movementSpeed", 0}});
    Hurt(wounded, 90);
    // Lets the monster fight for 1000 frames with a disturbance after every 25 and adds up what
    // both preys have lost, since it may turn from one to the other. It returns nothing, as the
    // ASSERT inside requires.
    const auto countBites = [&](Monster& wolf, auto disturb) {
        ASSERT_LT(WaitForState(wolf, "Attack"), kNever);
        const float before = left.GetCurrentLife() + right.GetCurrentLife();
        for (int i = 0; i < 40; ++i) {
            disturb(i);
            m_world.Frames(25);
        }
        EXPECT_GE(before - left.GetCurrentLife() - right.GetCurrentLife(), 80);
    };
    Monster& bear = SpawnFighter({}, 0, {{"characterLife", 1000}, {"unarmedAttackAnimation1", "slow.anm"}});
    // The two take turns in angering it, right for even and left for odd numbers. It may change
    // its mind between blows, so both must have been bitten in the end, but not during one.
    countBites(bear, [&](int i) { bear.UnderAttack((i % 2 ? left : right).GetObjectId()); });
    EXPECT_LT(left.GetCurrentLife(), 10000);
    EXPECT_LT(right.GetCurrentLife(), 10000);
    ObjectManager::DestroyObject(&bear);

    Monster& healer = SpawnFighter({{"healAllyHealthPercentage", 50}}, 0,
                                   Join(Knows("heal", "healSkillName"), {{"unarmedAttackAnimation1", "slow.anm"}}));
    // The call for help comes again and again. After one healing the skill rests for 60 seconds,
    // and the healer mustn't drop its blow for a skill it can't use.
    countBites(healer, [&](int) { healer.AllyAttacked(wounded.GetObjectId(), left.GetObjectId()); });
    ObjectManager::DestroyObject(&healer);

    m_world.Record("blink.anm", {{"length", 2}});
    // An emote is due after half a second to a second, sooner than the blow falls, so one that was
    // allowed to cut in would stop every bite.
    Monster& nervous = SpawnFighter({{"randomEmoteMinTime", 500}, {"randomEmoteMaxTime", 1000}}, 0,
                                    {{"unarmedAttackAnimation1", "slow.anm"}, {"unarmedEmoteAnimation1", "blink.anm"}});
    // This proves that it does emote; otherwise the bites counted next would say nothing.
    EXPECT_LT(WaitForState(nervous, "Emote"), kNever);
    countBites(nervous, [](int) {});
}

TEST_F(MonsterTacticsTest, ItHoldsABeamUntilThatOrItsPreyEnds) {
    m_world.Record("ray", {{"Class", "LineEffect2"}});
    m_world.Record("gaze", {{"Class", "Skill_AttackSpellBeam"},
                            {"skillMaxLevel", 1},
                            {"beamName", "ray"},
                            {"duration", 2},
                            {"travelSpeed", 50},
                            {"skillCooldownTime", 60},
                            {"offensiveFireMin", 1}});
    // The beam is its special attack and rests for 60 seconds, so in this test each monster has
    // one beam and bites afterwards.
    const Entries gazer = Join(Knows("gaze", "specialAttackSkillName"), {{"specialAttackChance", 100},
                                                                         {"specialAttackDelay", 1},
                                                                         {"unarmedChannelStartAnimation1", "bite.anm"},
                                                                         {"unarmedChannelAnimation1", "clip.anm"}});
    Monster& prey = SpawnPrey(1.5f, {{"characterLife", 10000}});
    Monster& first = SpawnFighter({}, 0, gazer);
    int numBurns = 0, numIdleFrames = 0;  // a bite costs more than a burn
    // At the head of the loop life holds the value from before the frame. A difference of exactly
    // 1 is therefore a burn, and a larger one a bite.
    for (float life = prey.GetCurrentLife(); prey.GetCurrentLife() > 9950; life = prey.GetCurrentLife()) {
        m_world.Frame();
        numBurns += life - prey.GetCurrentLife() == 1;
        // Idle frames count from the first burn on, so the approach and the start of the beam
        // aren't held against it.
        numIdleFrames += numBurns > 0 && first.GetActionState() == ActionState::Idle;
    }
    // A beam that broke off early would leave the rest of the 50 to the bites and give too few
    // burns.
    EXPECT_GE(numBurns, 18);
    EXPECT_LT(numIdleFrames, 10) << "it bites as soon as the beam is over";
    ObjectManager::DestroyObject(&first);

    // A new one is needed, since the skill of the first is still resting.
    SpawnFighter({}, 0, gazer);
    m_world.Frames(50);
    EXPECT_EQ(FindAll<LineEffect2>().size(), 1);
    // More than the prey has left, so it dies while the beam is on. The effect has to go with it,
    // well before its duration of 2 seconds.
    Hurt(prey, 10000);
    m_world.Frames(30);
    EXPECT_EQ(FindAll<LineEffect2>().size(), 0);
}

TEST_F(MonsterTacticsTest, ItsBeamFollowsWhoWalksAroundIt) {
    m_world.Record("ray", {{"Class", "LineEffect2"}});
    m_world.Record("gaze", {{"Class", "Skill_AttackSpellBeam"},
                            {"skillMaxLevel", 1},
                            {"beamName", "ray"},
                            {"duration", 10},
                            {"travelSpeed", 50},
                            {"offensiveFireMin", 1}});
    Monster& prey = SpawnPrey(1.5f, {{"characterLife", 10000}});
    const Monster& fighter =
        SpawnFighter({}, 0,
                     Join(Knows("gaze", "attackSkillName"),
                          {{"unarmedChannelStartAnimation1", "bite.anm"}, {"unarmedChannelAnimation1", "clip.anm"}}));
    m_world.Frames(100);
    ASSERT_EQ(FindAll<LineEffect2>().size(), 1);
    // The prey is moved a quarter round the fighter at the same distance of 1.5, from x to z. It
    // stays within reach, and only the direction changes.
    WorldVec3 beside = fighter.GetCoords();
    beside.Translate({0, 0, 1.5f});
    prey.SetCoords(WorldCoords(beside));
    // The first 50 frames are for turning. The loss is measured over the next 50, so what the beam
    // did at the old place isn't counted.
    m_world.Frames(50);
    const float life = prey.GetCurrentLife();
    m_world.Frames(50);
    EXPECT_LT(prey.GetCurrentLife(), life - 5);
}

TEST_F(MonsterTacticsTest, ItShowsThatItHasSeenSomebodyFarAway) {
    const Entries alert{{"unarmedAlertAnimation1", "clip.anm"}, {"alertAnimChance", 100}};
    SpawnPrey(12);
    const Monster& wolf = SpawnFighter({}, 0, alert);
    EXPECT_LT(WaitForState(wolf, "AlertBeforePursue"), kNever);
    // While it shows its alarm it stays where it is; the half second until Pursue is the length of
    // its clip.
    EXPECT_NEAR(GetPlace(wolf), 0, 0.1f);
    EXPECT_NEAR(WaitForState(wolf, "Pursue"), 500, 50);
    EXPECT_NEAR(wolf.GetCoords().GetForward().x, 1, 0.01f) << "it has turned to whom it sees";
    EXPECT_LT(WaitForState(wolf, "Attack"), kNever);
}

// --- Leaving ---------------------------------------------------------------------------------------------------------

TEST_F(MonsterTacticsTest, ItFleesWhereItsMindSays) {
    const struct {
        const char* target;
        float place;
    } cases[] = {{"AwayFromEnemy", -4}, {"TowardsAllies", -10.5f}, {"TowardsHome", -7}};
    for (const auto& c : cases) {
        const Monster& ally = SpawnFighter({}, -10);
        Monster& wolf = SpawnFighter({{"FleeBehavior", "FleeWhenEnemyClose"},
                                      {"FleeTarget", c.target},
                                      {"FleeChance", 100},
                                      {"enemyTooClose", 3},
                                      {"fleeDistance", 4},
                                      {"maxFleeCount", 1},
                                      {"FleeTime", 5000}},
                                     0, {{"unarmedFleeAnimation1", "clip.anm"}, {"fleeAnimChance", 100}});
        // This moves its home without moving the wolf. It comes before the hunter, whose distance
        // of 2 is less than enemyTooClose and starts the flight.
        wolf.SetSpawnPoint(WorldCoords(m_world.At(TestWorld::kMiddle.x - 7, TestWorld::kMiddle.z)));
        const Character& hunter = SpawnPrey(2);
        EXPECT_LT(WaitForState(wolf, "Flee"), kNever) << c.target;
        m_world.Frames(20);
        // The fear animation comes first, so after 20 frames it is in Flee but hasn't left its
        // place.
        EXPECT_EQ(GetPlace(wolf), 0) << "it shows its fear first";
        WaitFor([&] { return GetState(wolf) != "Flee"; });
        EXPECT_NEAR(GetPlace(wolf), c.place, 1.6f) << c.target;
        Clear({&ally, &wolf, &hunter});
    }
}

TEST_F(MonsterTacticsTest, ItTurnsBackAtTheEndOfItsLeash) {
    Monster& prey = SpawnPrey(8, {{"movementSpeed", 4.9f}, {"characterLife", 10000}});
    Monster& wolf = SpawnFighter({{"MaxPursuitDistance", 15}});
    ASSERT_LT(WaitForState(wolf, "Pursue"), kNever);
    // The prey runs on to 88, far past the leash of 15, so the wolf can't end the pursuit by
    // standing still beside it.
    prey.MoveTo(m_world.At(600, 512), 0, AnimationSet_Type::Run, 1);
    float farthest = 0;
    // The farthest place is kept over the whole time, because at the end the wolf is home again
    // and its place would no longer tell how far it went.
    for (int i = 0; i < 500; ++i, m_world.Frame()) farthest = std::max(farthest, GetPlace(wolf));
    EXPECT_GT(farthest, 3);
    EXPECT_LT(farthest, 15);
    EXPECT_EQ(GetState(wolf), "Idle");
    EXPECT_NEAR(GetPlace(wolf), 0, 0.5f);

    // Whoever comes to its senses beyond the leash goes home before it fights again.
    prey.TeleportToLocation(WorldCoords(m_world.At(TestWorld::kMiddle.x + 10, 510)));
    // The wolf is now 10 metres beyond its leash while the prey at 10 is within it, right beside
    // the way home. An unchanged life on arrival shows that it passed the prey by.
    wolf.TeleportToLocation(WorldCoords(m_world.At(TestWorld::kMiddle.x + 25, 512)));
    Afflict(wolf, CombatAttributeType::Stun, 0.5f);
    const float life = prey.GetCurrentLife();
    EXPECT_LT(WaitFor([&] { return GetPlace(wolf) < 1; }), kNever);
    EXPECT_EQ(prey.GetCurrentLife(), life);
    // Once at home it is free to fight, and the same prey must now be bitten.
    EXPECT_LT(WaitFor([&] { return prey.GetCurrentLife() < life; }), kNever);
}

TEST_F(MonsterTacticsTest, AnEnemyBeyondItsLeashKeepsItFromNoOther) {
    const Monster& ordered = SpawnPrey(25);
    Monster& wolf = SpawnFighter({{"MaxPursuitDistance", 15}});
    // It is set on an enemy at 25, which its leash of 15 doesn't let it reach. The hatred must not
    // hold it back when another comes within 3 metres.
    GetController(wolf).SetMostHatedEnemy(ordered.GetObjectId());
    const Monster& near = SpawnPrey(3);
    EXPECT_LT(WaitFor([&] { return near.GetCurrentLife() < near.GetLifeLimit(); }), kNever);
}

TEST_F(MonsterTacticsTest, AFollowerStrollsAroundItsLeaderAndRestsInBetween) {
    Monster& leader = SpawnFighter({}, 10);
    Monster& wolf = SpawnFighter({{"WanderDistance", 6}});
    wolf.JoinMe(leader.GetObjectId(), -1, false, false);
    GetController(wolf).SetState("Return");
    int numRests = 0;
    std::string before;
    for (int i = 0; i < 3000; ++i, m_world.Frame()) {
        const std::string state = GetState(wolf);
        // A rest is counted at the change from Wander to WanderPause and not for each frame in it,
        // which is why the last state is remembered.
        if (state == "WanderPause" && before == "Wander") ++numRests;
        before = state;
        // The first 200 frames are for getting to the leader at 10. After that it keeps within the
        // 6 metres of its stroll and 2 to spare.
        if (i > 200) EXPECT_NEAR(GetPlace(wolf), 10, 8);
    }
    EXPECT_GT(numRests, 2);
}

TEST_F(MonsterTacticsTest, APetGivesUpABarrelBehindAFenceUntilThereIsAWay) {
    const Player& master = SpawnMainPlayer(-3);
    Monster& hound = SpawnFighter();
    hound.JoinMe(master.GetObjectId(), kForGood, false, false);
    const auto& barrel =
        m_world.Spawn<Destructible>(AddRecord("Destructible", {}), TestWorld::kMiddle + Vec3{10, 0, 0});
    m_world.Frames(100);
    // The order is given in the master's name, since a pet obeys its leader. It is a lambda
    // because it is given twice, before and after the fence is gone.
    const auto sendHound = [&] { GetController(hound).RequestAttack(master.GetObjectId(), barrel.GetObjectId()); };
    const std::vector<unsigned> fence = FenceIn(10, 4);
    sendHound();
    m_world.Frames(100);
    EXPECT_EQ(GetState(hound), "DefendLeader");
    // The fence of 4 metres around the barrel at 10 begins at 6, so a place below 5 shows that the
    // hound isn't left standing in front of it.
    EXPECT_LT(GetPlace(hound), 5);
    EXPECT_FALSE(barrel.IsBroken());
    // Opening the way doesn't revive the refused order, so the test gives it again.
    for (const unsigned wall : fence) NavManager::Get()->RemoveDynamicObstacle(wall);
    sendHound();
    EXPECT_LT(WaitFor([&] { return barrel.IsBroken(); }), kNever);
}

TEST_F(MonsterTacticsTest, APetLeavesAnEnemyThatItCantReachWhenItsMasterHasGone) {
    Player& master = SpawnMainPlayer(-3);
    Monster& hound = SpawnFighter();
    hound.JoinMe(master.GetObjectId(), kForGood, false, false);
    // Without anger at sight the archer doesn't begin a fight, so the hound is the one that keeps
    // trying.
    const Monster& archer = SpawnFighter({{"SightAngerRate", 0}, {"InnerSightAngerRate", 0}}, 10);
    FenceIn(10, 2);
    GetController(hound).RequestAttack(master.GetObjectId(), archer.GetObjectId());
    m_world.Frames(100);
    EXPECT_THAT(GetState(hound), testing::AnyOf("WaitToAttack", "RepositionForAttack", "Pursue"));
    // The master is now at 88. The hound has an order and a living enemy that it can't reach, and
    // still has to be within 5 metres of its master after 5 seconds.
    master.TeleportToLocation(WorldCoords(m_world.At(600, 512)));
    EXPECT_LT(WaitFor([&] { return World::GetDistance(hound.GetCoords(), master.GetCoords()) < 5; }), 5000);
}

TEST_F(MonsterTacticsTest, WhatItWearsCastsByItselfFromTheStart) {
    m_world.Record("thorn", {{"Class", "Skill_AttackSpell"}, {"skillMaxLevel", 1}, {"offensiveFireMin", 50}});
    // The ring names both the spell and this record, which decides when it is cast: as soon as the
    // wearer is hit by an enemy, at that enemy and without fail.
    m_world.Record("when hit", {{"triggerType", "HitByEnemy"}, {"targetType", "Enemy"}, {"chanceToRun", 100}});
    m_world.Record("thornband", {{"Class", "ArmorJewelry_Ring"},
                                 {"itemSkillName", "thorn"},
                                 {"itemSkillLevelEq", "1"},
                                 {"itemSkillAutoController", "when hit"}});
    const Monster& wolf = SpawnFighter({}, 0, {{"combatManagerRecord", "rules"}});
    // The prey gets the ring through its equipment chances, 100 with one item to choose from.
    // Nobody orders it to cast, so the wolf's loss of life comes about when its own bite sets off
    // the ring.
    SpawnPrey(1.2f, {{"characterLife", 10000},
                     {"chanceToEquipFinger1", 100},
                     {"chanceToEquipFinger1Item1", 1},
                     {"lootFinger1Item1", "thornband"}});
    EXPECT_LT(WaitFor([&] { return wolf.GetCurrentLife() < wolf.GetLifeLimit(); }), 5000);
}

}  // namespace GAME
