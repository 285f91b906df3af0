/*
 * Tests how the minds of monsters read their records, find enemies, share out anger, choose skills
 * and change states. The fixture spawns beasts and hunters, and the mind of a beast keeps a log. A
 * test provokes the beast, by a direct call or by letting frames pass, and then compares the log,
 * the anger or the chosen skill. TakeLog also empties the log, so tests call it beforehand to drop
 * what spawning has left there.
 */
#include "engine/core/Engine.h"
#include "engine/world/InstanceGroups.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"
#include "tests/monsters/MonsterFixture.h"

namespace GAME {

using testing::Contains;
using testing::ElementsAre;
using testing::FloatEq;
using testing::IsEmpty;
using testing::Not;

// Records name a mind by its class, as the patrol test does with "WatchfulMind", so the class has
// to be registered.
REGISTER_CLASS(WatchfulMind, ControllerMonster)

class ControllerMonsterTest : public MonsterFixture {
protected:
    // A mind that is angry at once at whoever it sees.
    const Entries kAngry{{"SightAngerRate", 60}, {"InnerSightAngerRate", 60}, {"ForgiveRate", 0}};

    // This must match the text in the log exactly. If the wording there changed, the checks that
    // expect no such entry would still pass.
    static std::string Found(const Object& enemy) { return "found " + std::to_string(enemy.GetObjectId()); }
    static std::string Ally(const Object& ally) { return "UseSkillOnAlly ally " + std::to_string(ally.GetObjectId()); }

    std::vector<std::string> Watch(Monster& beast, int frames = 20) {
        GetMind(beast).TakeLog();
        m_world.Frames(frames);
        return GetMind(beast).TakeLog();
    }
};

TEST_F(ControllerMonsterTest, ItsRecordMayLeaveThingsOut) {
    const MonsterBehavior usual{LoadTable()};
    EXPECT_EQ(usual.pursuitMs, 10000);
    EXPECT_EQ(usual.buffSelf, SkillUseBehavior::Never);
    EXPECT_EQ(usual.distressResponse, DistressResponseBehavior::All);
    EXPECT_THAT(usual.chances.lead, ElementsAre(0, 0, 0));

    // Odd values are replaced, and not by the defaults above: a PursuitTime of 999 becomes 8000
    // instead of 10000, and "Sometimes" becomes WhenEnemyIsSeen instead of Never. Lead chances
    // turn from percent into fractions, and the last one given fills the third place: {30, 60}
    // gives 0.3, 0.6, 0.6.
    const MonsterBehavior odd(LoadTable{{"PursuitTime", 999},
                                        {"BuffSelfBehavior", "Sometimes"},
                                        {"FleeBehavior", "FleeOnDamage"},
                                        {"FleeChance", -1},
                                        {"LeadChance", {30, 60}}});
    EXPECT_EQ(odd.pursuitMs, 8000);
    EXPECT_EQ(odd.buffSelf, SkillUseBehavior::WhenEnemyIsSeen);
    EXPECT_EQ(odd.flee, FleeBehavior::OnDamage);
    EXPECT_GT(odd.chances.flee, 100u) << "always";
    EXPECT_THAT(odd.chances.lead, ElementsAre(FloatEq(0.3f), FloatEq(0.6f), FloatEq(0.6f)));
}

TEST_F(ControllerMonsterTest, ItFindsWhomItCanSee) {
    const struct {
        const char* what;
        float distance;
        Entries mind, enemy;
        bool finds;
    } cases[] = {
        {"in sight", 10, {}, {}, true},
        {"too far away", 20, {}, {}, false},
        {"far from home", 10, {{"MaxPursuitDistance", 8}}, {}, false},
        {"behind a long way", 10, {{"pathingViewDistance", 5}}, {}, false},
        {"harmless", 10, {}, {{"causesAnger", false}}, false},
        {"friendly", 10, {}, {{"myFaction", "beasts"}}, false},
    };
    for (const auto& c : cases) {
        const Character& enemy = SpawnHunter(c.distance, c.enemy);
        Entries mind = kAngry;
        // The entries of the case are added to those of kAngry, so it differs from the first case
        // in one thing. A limit of 8 on the pursuit, or of 5 on the path, rules out an enemy at 10
        // who is found otherwise.
        mind.insert(mind.end(), c.mind.begin(), c.mind.end());
        Monster& beast = SpawnBeast({}, mind);
        const auto log = Watch(beast);
        EXPECT_EQ(std::ranges::count(log, Found(enemy)) > 0, c.finds) << c.what;
        ObjectManager::DestroyObject(beast.GetObjectId());
        ObjectManager::DestroyObject(enemy.GetObjectId());
        m_world.Frame();
    }
}

TEST_F(ControllerMonsterTest, ALongFrameCountsAsManySteps) {
    const Character& enemy = SpawnHunter(3);
    Monster& beast = SpawnBeast({}, {{"InnerSightAngerRate", 10}, {"ForgiveRate", 0}});
    AngerManager& anger = GetMind(beast).GetAngerManager();
    anger.Clear();
    // 50 steps of 20 ms make up the 1000 ms of the single call below. At a rate of 10 a second
    // both come to 10, as ForgiveRate 0 takes nothing off. An update that counted calls instead of
    // time would tell them apart.
    for (int i = 0; i < 50; ++i) GetMind(beast).AngerUpdate(20);
    const float inSteps = anger.GetAnger(enemy.GetObjectId());
    EXPECT_NEAR(inSteps, 10, 0.01f);
    anger.Clear();
    GetMind(beast).AngerUpdate(1000);
    EXPECT_NEAR(anger.GetAnger(enemy.GetObjectId()), inSteps, 0.01f);
}

TEST_F(ControllerMonsterTest, APetSharesTheAngerWithItsMaster) {
    Character& master = SpawnHunter(30);
    Monster& pet = SpawnHunter<Monster>(30);
    pet.JoinMe(master.GetObjectId(), -1, false, false);
    Monster& beast = SpawnBeast({}, {{"petAngerTransference", 25}, {"ForgiveRate", 0}});
    GetMind(beast).TakeLog();
    beast.UnderAttack(pet.GetObjectId());
    beast.UnderAttack(pet.GetObjectId());
    AngerManager& anger = GetMind(beast).GetAngerManager();
    EXPECT_FLOAT_EQ(anger.GetAnger(master.GetObjectId()), 25) << "of the first blow in half a second";
    // Of a blow worth 100 the master gets 25 percent and the pet the other 75, less 0.7 * 25 / 2 =
    // 8.75, so 66.25 is left. The second blow comes too soon to add anger, yet it is logged like
    // the first.
    EXPECT_FLOAT_EQ(anger.GetAnger(pet.GetObjectId()), 75 - 0.7f * 25 / 2) << "less what the new anger takes";
    const std::string told = "attacked by " + std::to_string(pet.GetObjectId());
    EXPECT_THAT(GetMind(beast).TakeLog(), ElementsAre(told, told));
}

TEST_F(ControllerMonsterTest, ItAnswersTheCallsThatConcernIt) {
    const Character& attacker = SpawnHunter(10);
    const Monster& kin = SpawnBeast({{"raceNames", "Wolf"}, {"distressCallGroup", "pack"}}, {}, 3);
    const struct {
        const char* response;
        Entries record;
        bool cares;
    } cases[] = {{"RespondToAll", {}, true},
                 {"RespondToSameRace", {{"raceNames", "Wolf"}}, true},
                 {"RespondToSameRace", {{"raceNames", "Bear"}}, false},
                 {"RespondToSameGroup", {{"distressCallGroup", "pack"}}, true},
                 {"RespondToSameGroup", {}, false}};
    for (const auto& c : cases) {
        Monster& beast = SpawnBeast(c.record, {{"DistressResponseBehavior", c.response}, {"ForgiveRate", 0}});
        GetMind(beast).TakeLog();
        GetMind(beast).ClearAnger();
        // The attacker at 10 is in sight, hence the clearing before this call: the 40 must come
        // from the call alone. Race and group are compared with the "Wolf" and "pack" of kin, and
        // a beast without a group does not answer to the group.
        beast.AllyAttacked(kin.GetObjectId(), attacker.GetObjectId());
        const float anger = GetMind(beast).GetAngerManager().GetAnger(attacker.GetObjectId());
        EXPECT_EQ(anger, c.cares ? 40 : 0) << c.response;
        EXPECT_EQ(GetMind(beast).TakeLog().size(), c.cares ? 1u : 0u) << c.response;
    }
}

TEST_F(ControllerMonsterTest, SpecialAttacksWaitForTheirTurn) {
    const std::string bite = AddRecord("Skill", {{"skillMaxLevel", 1}}),
                      roar = AddRecord("Skill", {{"skillMaxLevel", 1}});
    const Character& enemy = SpawnHunter(14);
    Monster& beast = SpawnBeast({{"skillName1", bite},
                                 {"skillLevel1", "1"},
                                 {"skillName2", roar},
                                 {"skillLevel2", "1"},
                                 {"attackSkillName", bite},
                                 {"specialAttackSkillName", "nobody knows it"},
                                 {"specialAttack2SkillName", roar},
                                 {"specialAttack2Chance", 100.9},
                                 {"specialAttack2Timeout", 0.5},
                                 {"specialAttack2Delay", 1.5},
                                 {"specialAttack2Range", "LongRange"},
                                 {"chainBehavior", "UseOnAllies"}},
                                kAngry);
    WatchfulMind& mind = GetMind(beast);
    // A special attack whose skill the beast does not know gets id 0 but keeps its slot, so roar
    // is still found at index 1. Its delay of 1.5 seconds is held as 1500 milliseconds.
    EXPECT_EQ(mind.GetSpecialAttackSkillId(0), 0u);
    EXPECT_EQ(mind.GetSpecialAttackSkillInfo(1).delay, 1500);
    EXPECT_EQ(mind.GetChainBehavior(), ChainedSkillBehavior::UseOnAllies);
    const unsigned biteId = beast.GetSkillManager().FindSkillId(bite.c_str());
    const unsigned roarId = beast.GetSkillManager().FindSkillId(roar.c_str());
    ASSERT_NE(roarId, 0u);

    const auto choose = [&] { return mind.ChooseBestSkill(enemy.GetObjectId(), true); };
    EXPECT_EQ(choose(), biteId);
    m_world.Frames(60);
    EXPECT_EQ(choose(), roarId) << "it has fought long enough";
    EXPECT_EQ(mind.ChooseBestSkill(0, true), biteId) << "nobody is far enough away";
    // Using the roar makes it wait once more, so the normal attack returns until another 80 frames
    // have passed.
    mind.SkillUsed(roarId);
    EXPECT_EQ(choose(), biteId);
    m_world.Frames(80);
    EXPECT_EQ(choose(), roarId);
    beast.EnableSkills(false);
    EXPECT_EQ(choose(), 0u);
}

TEST_F(ControllerMonsterTest, ItHealsItsLeaderBeforeOthers) {
    Monster& leader = SpawnBeast({}, {}, 3);
    Monster& friendly = SpawnBeast({}, {}, -3);
    Monster& healer = SpawnBeast({}, {{"healLeaderHealthPercentage", 50}, {"healAllyHealthPercentage", 90}});
    healer.JoinMe(leader.GetObjectId(), -1, false, false);
    // For a life of 100 this leaves both at 60. The leader is above his limit of 50, so the
    // friend, by then at 50 and under the limit of 90, is healed. Another 15 brings the leader to
    // 45, and he goes first.
    for (Monster* monster : {&leader, &friendly}) Hurt(*monster, 40);
    WatchfulMind& mind = GetMind(healer);
    const auto heal = [&] {
        // Ends the state that an earlier try has begun, so that it can't influence the next one.
        mind.ClearTemporaryStates();
        mind.TakeLog();
        mind.TryToHealAlly();
        return mind.TakeLog();
    };
    Hurt(friendly, 10);
    EXPECT_THAT(heal(), ElementsAre(Ally(friendly))) << "the weakest, while the leader is well enough";
    Hurt(leader, 15);
    EXPECT_THAT(heal(), ElementsAre(Ally(leader)));
}

// A heal that is due in the frame of its death would begin the death, and the drop of loot, once more.
TEST_F(ControllerMonsterTest, ItsLifetimeEndsOnce) {
    Monster& friendly = SpawnBeast({}, {}, 3);
    Monster& beast = SpawnBeast({{"lifeTime", 100}}, {{"healAllyHealthPercentage", 90}});
    // The friend is below the limit of 90, so it is not for want of a target that the log holds no
    // heal.
    Hurt(friendly, 50);
    WatchfulMind& mind = GetMind(beast);
    mind.SetHealSkill(1, 90);
    mind.SkillUsed(1);
    const auto log = Watch(beast, 100);
    EXPECT_EQ(std::ranges::count(log, "Dying"), 1);
    EXPECT_THAT(log, Not(Contains(Ally(friendly))));
    EXPECT_FALSE(beast.IsAlive());
}

TEST_F(ControllerMonsterTest, AnEnemyThatComesCloseKillsWhoeverCantBearIt) {
    Monster& beast = SpawnBeast({{"deathFromEnemyRange", 5}, {"deathFromEnemyDelay", 1}});
    SpawnHunter(4);
    // The hunter at 4 is within the range of 5, but the delay of one second has to pass first: the
    // beast lives after 30 frames and is dead after 70.
    m_world.Frames(30);
    EXPECT_TRUE(beast.IsAlive());
    m_world.Frames(40);
    EXPECT_FALSE(beast.IsAlive());
}

TEST_F(ControllerMonsterTest, OnlyALongerFrightCounts) {
    const Character& enemy = SpawnHunter(10);
    Monster& beast = SpawnBeast();
    WatchfulMind& mind = GetMind(beast);
    mind.TakeLog();
    mind.ScareMe(enemy.GetObjectId(), 500);
    // No frame has run since the first fright, so 400 ms is less than what is left of it. It must
    // not begin the state anew, which would add a second entry.
    mind.ScareMe(enemy.GetObjectId(), 400);
    EXPECT_THAT(mind.TakeLog(), ElementsAre("Scared enemy " + std::to_string(enemy.GetObjectId())));
    EXPECT_TRUE(mind.StillScared());
    m_world.Frames(30);
    EXPECT_FALSE(mind.StillScared());
}

TEST_F(ControllerMonsterTest, PatrolsComeFromGroupsOrWithTheMonster) {
    constexpr UniqueId kBeast{{0, 0, 0, 1}}, kFirst{{0, 0, 0, 2}}, kSecond{{0, 0, 0, 3}};
    InstanceGroupManager& groups = *InstanceGroupManager::Get();
    groups.AddChild(groups.AddGroup("Patrollers", {kBeast}), groups.AddGroup("Patrol Points", {kFirst, kSecond}));

    Monster& placed = m_world.Make<Monster>(AddRecord("Monster", {{"controller", AddRecord("WatchfulMind", {})}}));
    // The id here, and the patrol points of the second monster, are set before AttachParent, after
    // which the mind is expected to know its points.
    placed.SetUniqueID(kBeast);
    GetMind(placed).AttachParent(placed.GetObjectId());
    EXPECT_THAT(GetMind(placed).GetPatrolPoints(), ElementsAre(kFirst, kSecond));
    EXPECT_EQ(m_world.CountLogged(GetMind(placed).GetObjectName() + ": it has patrol points, but no \"RoamBehavior\""),
              1);

    Monster& spawned = m_world.Make<Monster>(placed.GetObjectName());
    // This monster has the same record but is given no id, so it expects the one point it brings
    // along, not the pair from the group.
    spawned.SetPatrolPoints({kSecond});
    GetMind(spawned).AttachParent(spawned.GetObjectId());
    EXPECT_THAT(GetMind(spawned).GetPatrolPoints(), ElementsAre(kSecond));
}

TEST_F(ControllerMonsterTest, StatesShareTheirReactions) {
    const Character& enemy = SpawnHunter(10);
    Monster& beast = SpawnBeast();
    WatchfulMind& mind = GetMind(beast);
    mind.AddTemporaryState("Emote");
    mind.TakeLog();
    mind.BeginStun();
    EXPECT_THAT(mind.TakeLog(), ElementsAre("Stunned")) << "nothing else goes on";
    // The stun has just put an end to the emote, but it does not keep panic away.
    mind.Panic(enemy.GetObjectId());
    EXPECT_THAT(mind.TakeLog(), ElementsAre("Panic enemy " + std::to_string(enemy.GetObjectId())));

    mind.QuestCommandMove("home", 0, m_world.At(500, 500), true);
    EXPECT_THAT(mind.TakeLog(), ElementsAre("QuestMove"));
    EXPECT_EQ(mind.GetQuestMoveIdTagNext(), "home");
    // An empty position can't be walked to: no state is entered, and a message names the monster.
    mind.QuestCommandMove("nowhere", 0, {}, true);
    EXPECT_THAT(mind.TakeLog(), IsEmpty());
    EXPECT_TRUE(m_world.HasLogged("Quest cannot move " + beast.GetObjectName() + " to point"));
}

}  // namespace GAME
