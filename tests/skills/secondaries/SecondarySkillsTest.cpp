/*
 * Sets off secondary skills directly, without a primary skill, and checks the damage, healing,
 * buffs and bolts that follow. A test places characters, learns a skill from record entries,
 * activates it with the id and place of the one who was struck, and lets time pass before it reads
 * losses or counts buffs. Effects may come frames or seconds after the activation, so the waits
 * are part of what is tested: a check before and one after a moment enclose it. Losses add up over
 * strikes, so 20 after two strikes of 10 shows that the skill worked both times.
 */
#include "game/skills/SkillProfile.h"
#include "game/skills/buffs/Skill_MeleeModifier.h"
#include "game/skills/projectiles/ProjectileBase.h"
#include "game/skills/secondaries/SecondaryBuffs.h"
#include "game/skills/secondaries/SecondaryLightning.h"
#include "game/skills/secondaries/SkillSecondary_AttackRadius.h"
#include "tests/skills/buffs/BuffFixture.h"

namespace GAME {
namespace {

// Adds a strike to the buff fixture, which provides the hunter, the waiting and the counting of
// buffs.
class SecondarySkills : public BuffFixture {
protected:
    // As when its primary skill struck them.
    void Hit(SkillSecondary& skill, const Character& target, const std::vector<unsigned>& targets = {}) {
        // The target gives both the id and the place, while targets holds others whom the primary
        // skill reached. One frame is run, so strikes made through here can't fall into the same
        // frame; a test that needs this calls ActivateNow() itself.
        skill.ActivateNow(*m_hunter, Name::noName, target.GetObjectId(), targets, target.GetCoords());
        m_world.Frame();
    }
};

TEST_F(SecondarySkills, AFrontRunsOutFromWhomThePrimaryStruck) {
    // Seen from the struck beast the others are 3, 6 and 20 away, and the radius is 8, so the last
    // one is out of reach.
    const Character &struck = PlaceBeast(0, 10), &near = PlaceBeast(0, 13), &far = PlaceBeast(0, 16),
                    &beyond = PlaceBeast(0, 30);
    auto& attack = Learn<SkillSecondary_AttackRadius>(
        *m_hunter, {{"skillTargetRadius", 8}, {"expansionTime", 0.1}, {"offensiveFireMin", 10}, {"skillManaCost", 20}});
    Hit(attack, struck);
    EXPECT_NEAR(m_hunter->GetCurrentMana(), 80, 1);
    EXPECT_FLOAT_EQ(GetLoss(near), 0);
    // The times fit an expansionTime of 0.1 seconds for each unit of distance: 3 away is reached
    // after about 300 milliseconds and 6 away after about 600. At 400 the front is between the
    // two.
    Wait(400);
    EXPECT_FLOAT_EQ(GetLoss(struck), 10);
    EXPECT_FLOAT_EQ(GetLoss(near), 10);
    EXPECT_FLOAT_EQ(GetLoss(far), 0);
    Wait(1000);
    EXPECT_FLOAT_EQ(GetLoss(far), 10);
    EXPECT_FLOAT_EQ(GetLoss(beyond), 0);
    // The front has passed this beast long ago and must not strike it again while it runs on.
    EXPECT_FLOAT_EQ(GetLoss(near), 10);
    EXPECT_NEAR(m_hunter->GetCurrentMana(), 80, 1) << "it pays once";
    Hit(attack, struck);
    Wait(400);
    // 10 from each of the two fronts. The first must have ended, or the second couldn't start.
    EXPECT_FLOAT_EQ(GetLoss(near), 20) << "it is ready again";
}

TEST_F(SecondarySkills, WithoutAnExpansionTimeAllAreHitAtOnce) {
    const Character &struck = PlaceBeast(0, 10), &far = PlaceBeast(0, 16);
    auto& attack = Learn<SkillSecondary_AttackRadius>(*m_hunter, {{"skillTargetRadius", 8}, {"offensiveFireMin", 10}});
    Hit(attack, struck);
    // The beast is 6 away, which a front with the expansionTime of the test before wouldn't reach
    // in so few frames.
    m_world.Frames(3);
    EXPECT_FLOAT_EQ(GetLoss(far), 10);
}

TEST_F(SecondarySkills, AFrontRunsOutFromEachWhomTheShotsOfOneFrameStrike) {
    // The struck beasts are 20 apart and the radius is 4, so each neighbour can be reached from
    // one of them alone.
    const Character* const struck[] = {&PlaceBeast(-10, 0), &PlaceBeast(10, 0)};
    const Character* const near[] = {&PlaceBeast(-12, 0), &PlaceBeast(12, 0)};
    auto& attack = Learn<SkillSecondary_AttackRadius>(*m_hunter, {{"skillTargetRadius", 4}, {"offensiveFireMin", 10}});
    // No frame runs between the two activations. A skill that remembered just the latest strike
    // would leave the first neighbour unhurt.
    for (const Character* target : struck)
        attack.ActivateNow(*m_hunter, Name::noName, target->GetObjectId(), {}, target->GetCoords());
    m_world.Frames(3);
    for (const Character* beast : near) EXPECT_FLOAT_EQ(GetLoss(*beast), 10);
}

TEST_F(SecondarySkills, ABonusReachesItsOwnSecondarySkillsToo) {
    Character &first = Place("hunter", 2, 0), &second = Place("hunter", 4, 0);
    for (Character* hurt : {&first, &second}) Hurt(*hurt, 500, CombatAttributeType::Fire);
    // Both are hurt alike, so the loss of the first serves for the second as well.
    const float loss = GetLoss(first);
    auto& bonus = Learn<SkillSecondary_Bonus>(*m_hunter, {{"skillLifeBonus", 100}});
    bonus.AddSecondarySkill(Learn<SkillSecondary_Bonus>(*m_hunter, {{"skillLifeBonus", 10}}).GetObjectId());
    // The first is the target and is listed too, yet gets the bonus once. Nobody has the id 999,
    // and the one after it must still be reached.
    Hit(bonus, first, {first.GetObjectId(), 999, second.GetObjectId()});
    // 100 from the skill itself and 10 from the one attached to it.
    EXPECT_NEAR(GetLoss(first), loss - 110, 1);
    EXPECT_NEAR(GetLoss(second), loss - 110, 1);
    // The healing is not entered as life gained through a skill in the statistics of the one who
    // receives it.
    EXPECT_EQ(first.GetPlayStats().GetLifeGained(PlayStatsLifeType::Skill), 0);
}

TEST_F(SecondarySkills, PetsAreRaisedByTheLevelsOfTheirModifier) {
    m_world.Record("bite", {{"Class", "Skill"}, {"skillMaxLevel", 20}, {"skillUltimateLevel", 20}});
    Character& pet = Place("hunter", 2, 0);
    unsigned masteryId = 0, parentId = 0;
    pet.GetSkillManager().CreateAndLoadSkill("bite", 1, Skill_Operation::None, masteryId, parentId);
    const auto& bite = *ObjectManager::GetObject<Skill>(pet.GetSkillManager().FindSkillId("bite"));
    auto& modifier =
        Learn<SkillSecondary_PetModifier>(*m_hunter, {{"petSkillName", "bite"}, {"petChanges", {"wolf", "bear"}}});
    modifier.SetSkillLevel(3);
    modifier.SetAugmentedSkillLevel(2);
    // The hunter is among the targets to show what happens to somebody without the skill: he is
    // logged and the pet is raised all the same.
    Hit(modifier, pet, {pet.GetObjectId(), m_hunter->GetObjectId()});
    // The pet's own level 1 and the modifier's 3 make 4. The 2 augmented levels count towards the
    // current level alone, which becomes 6.
    EXPECT_EQ(bite.GetSkillLevel(), 4);
    EXPECT_EQ(bite.GetCurrentLevel(), 6u);
    EXPECT_EQ(m_world.CountLogged("hunter: it hasn't got \"bite\""), 1) << "the other one can't be raised";

    std::vector<std::string> changes;
    modifier.CollectModifierPetChanges(changes);
    EXPECT_THAT(changes, testing::ElementsAre("wolf", "bear"));
    auto& nested = Learn<SkillSecondary_PetModifier>(*m_hunter, {{"petSkillName", "bite"}, {"petChanges", "lion"}});
    // Once another modifier is attached, its changes are taken in place of the modifier's own, so
    // neither "wolf" nor "bear" comes back.
    modifier.AddSecondarySkill(nested.GetObjectId());
    changes.clear();
    modifier.CollectModifierPetChanges(changes);
    EXPECT_THAT(changes, testing::ElementsAre("lion"));
}

// --- Buffs -----------------------------------------------------------------------------------------------------------

TEST_F(SecondarySkills, ABuffOnTheCasterLastsItsTime) {
    const std::string buff = MakeRecord<SkillBuff>({{"skillActiveDuration", 2}});
    auto& skill = Learn<SkillSecondary_BuffSelfDuration>(*m_hunter, {{"buffSkillName", buff}});
    Hit(skill, *m_hunter);
    m_world.Frame();
    EXPECT_TRUE(skill.GetActiveState().active);
    EXPECT_EQ(CountBuffs(*m_hunter), 1);
    // The buff lasts 2 seconds. It must still be there after these 1500 milliseconds and be gone
    // after 600 more, at about 2100.
    Wait(1500);
    EXPECT_EQ(CountBuffs(*m_hunter), 1);
    Wait(600);
    EXPECT_FALSE(skill.GetActiveState().active);
    EXPECT_EQ(CountBuffs(*m_hunter), 0);
}

TEST_F(SecondarySkills, ABuffWithoutATimeIsNotPutOn) {
    // The record has no skillActiveDuration. A buff without an end would stay for good, so none is
    // put on.
    const std::string buff = MakeRecord<SkillBuff>({});
    auto& skill = Learn<SkillSecondary_BuffSelfDuration>(*m_hunter, {{"buffSkillName", buff}});
    Hit(skill, *m_hunter);
    Wait(200);
    EXPECT_EQ(CountBuffs(*m_hunter), 0);
}

TEST_F(SecondarySkills, AnAuraGoesOnWhileThePrimaryDoes) {
    // One stands within the radius of 10 and the other far outside. Both are hurt, as a bonus
    // couldn't be seen on somebody with full life.
    Character &near = Place("hunter", 2, 0), &late = Place("hunter", 60, 0);
    for (Character* hurt : {&near, &late}) Hurt(*hurt, 500, CombatAttributeType::Fire);
    const float loss = GetLoss(near);
    const std::string buff =
        MakeRecord<SkillBuff>({{"skillActiveDuration", 5}, {"skillTargetRadius", 10}, {"skillLifeBonus", 100}});
    auto& aura = Learn<SkillSecondary_BuffRadius>(*m_hunter, {{"buffSkillName", buff}});
    // An aura begins with the primary skill's own activation and not with a strike, so there is no
    // target to name.
    aura.PrimaryActivateNow(*m_hunter, 0, {}, m_hunter->GetCoords());
    Wait(200);
    EXPECT_NEAR(GetLoss(near), loss - 100, 1);
    EXPECT_EQ(CountBuffs(near), 1);
    // Whoever comes into the radius later gets the buff from a following pulse, but not the life
    // bonus.
    late.TeleportToLocation(near.GetCoords());
    Wait(1200);
    EXPECT_EQ(CountBuffs(late), 1);
    EXPECT_NEAR(GetLoss(late), loss, 1) << "only who is there at the start gets the bonus";
    // Nearly 7 seconds have passed by the end of this wait, with 5 for the aura and the rest for
    // buffs that the last pulses put on.
    Wait(5500);
    EXPECT_EQ(CountBuffs(near), 0) << "its time is over";
    EXPECT_FALSE(aura.GetActiveState().active) << "its look is gone as well, though many primary skills never end";
    aura.PrimaryActivateNow(*m_hunter, 0, {}, m_hunter->GetCoords());
    Wait(200);
    // Stopped after 200 milliseconds of its 5 seconds. The buff must be gone 1600 later, long
    // before the time of the aura would have run out.
    aura.PrimaryStop(*m_hunter);
    Wait(1600);
    EXPECT_EQ(CountBuffs(near), 0);
}

TEST_F(SecondarySkills, AnAuraWithoutATimePutsNoBuffOn) {
    const std::string buff = MakeRecord<SkillBuff>({{"skillTargetRadius", 10}});
    Learn<SkillSecondary_BuffRadius>(*m_hunter, {{"buffSkillName", buff}})
        .PrimaryActivateNow(*m_hunter, 0, {}, m_hunter->GetCoords());
    Wait(1200);
    EXPECT_EQ(CountBuffs(*m_hunter), 0);
}

// It only hears that the aura is on, and whom a pulse reaches.
TEST_F(SecondarySkills, AnotherMachinePutsTheBuffOfAnAuraOnItsOwnCharacters) {
    const std::string buff = MakeRecord<SkillBuff>({{"skillActiveDuration", 2}});
    auto& aura = Learn<SkillSecondary_BuffRadius>(*m_hunter, {{"buffSkillName", buff}});
    const Character& near = Place("hunter", 2, 0);
    aura.ReceiveActiveUpdate(*m_hunter, {.active = true}, false);
    Wait(1000);
    // The pulse comes one second after the start. The buff is there at 1900 milliseconds and gone
    // at 2100, so it gets what is left of the 2 seconds and not 2 seconds of its own.
    aura.TargetResult(*m_hunter, {near.GetObjectId()}, {});
    Wait(900);
    EXPECT_EQ(CountBuffs(near), 1);
    Wait(200);
    EXPECT_EQ(CountBuffs(near), 0) << "it ends with the aura's time";
}

// --- Lightning -------------------------------------------------------------------------------------------------------

class SecondaryBolts : public SecondarySkills {
protected:
    SecondaryBolts() {
        // The least and the most time are equal, so a bolt lives for half a second without chance
        // coming into it.
        m_world.Record("bolt", {{"Class", "Lightning"}, {"numberOfBolts", 1}, {"timeMin", 0.5}, {"timeMax", 0.5}});
    }
    static Entries Sparks(int number, const std::string& bolt = "bolt") {
        // A chance above 100 can't fail, whatever is drawn. Damage and life bonus are both given,
        // so the same entries serve skills that hurt and skills that heal.
        return {{"sparkGap", 5},         {"sparkChance", 101},     {"sparkMaxNumber", number},
                {"lightningName", bolt}, {"offensiveFireMin", 10}, {"skillLifeBonus", 100}};
    }
};

TEST_F(SecondaryBolts, AChainJumpsFromOneEnemyToTheNext) {
    // The beasts stand 4 apart and sparkGap is 5, so from each the next is in reach but not the
    // one after it. With two sparks the chain ends before the third.
    const Character &struck = PlaceBeast(0, 10), &first = PlaceBeast(0, 14), &second = PlaceBeast(0, 18),
                    &third = PlaceBeast(0, 22);
    auto& chain = Learn<SkillSecondary_ChainLightning>(*m_hunter, Sparks(2));
    Hit(chain, struck);
    m_world.Frame();
    EXPECT_FLOAT_EQ(GetLoss(first), 0) << "the bolt is on its way";
    int framesToFirst = 0;
    // Waits for the first hit frame by frame, and gives up after 100 so that a chain that never
    // strikes can't hang the test. At that moment the second beast must be unhurt, as the jumps
    // follow one another.
    for (; GetLoss(first) == 0 && framesToFirst < 100; ++framesToFirst) m_world.Frame();
    EXPECT_FLOAT_EQ(GetLoss(second), 0);
    Wait(3000);
    EXPECT_FLOAT_EQ(GetLoss(first), 10);
    EXPECT_FLOAT_EQ(GetLoss(second), 10);
    EXPECT_FLOAT_EQ(GetLoss(third) + GetLoss(struck), 0);
    Hit(chain, struck);
    Wait(3000);
    EXPECT_FLOAT_EQ(GetLoss(first), 20) << "it is ready for another chain";
}

TEST_F(SecondaryBolts, AChainLeavesOutWhoIsGone) {
    const Character &struck = PlaceBeast(0, 10), &last = PlaceBeast(0, 18);
    Character& gone = PlaceBeast(0, 14);
    auto& chain = Learn<SkillSecondary_ChainLightning>(*m_hunter, Sparks(2));
    const unsigned goneId = gone.GetObjectId();
    ObjectManager::DestroyObject(goneId);
    // The list of targets is handed over directly, with an id that is no longer in the world at
    // its head. The last beast is 8 from the origin and so beyond the gap, but the chain must pass
    // over the missing one and still strike it.
    chain.TargetResult(*m_hunter, {goneId, last.GetObjectId()}, {.origin = struck.GetCoords(), .seed = 5});
    Wait(1000);
    EXPECT_FLOAT_EQ(GetLoss(last), 10);
}

TEST_F(SecondaryBolts, BoltsWithoutALifetimeGoOnceTheyHaveStruck) {
    // It has neither timeMin nor timeMax, so the bolts must be removed by the skills that made
    // them.
    m_world.Record("endless", {{"Class", "Lightning"}, {"numberOfBolts", 1}});
    const Character &struck = PlaceBeast(0, 10), &next = PlaceBeast(0, 14);
    Hit(Learn<SkillSecondary_ChainLightning>(*m_hunter, Sparks(1, "endless")), struck);
    Hit(Learn<SkillSecondary_ForkLightning>(*m_hunter, Sparks(1, "endless")), struck);
    Wait(500);
    // 10 from the chain and 10 from the fork.
    EXPECT_FLOAT_EQ(GetLoss(next), 20);
    EXPECT_EQ(m_world.CountObjects("endless"), 0);
}

TEST_F(SecondaryBolts, AChainThatStartsAfterItsCastersDeathLeavesNoBolt) {
    const Character& struck = PlaceBeast(0, 10);
    PlaceBeast(0, 14);
    auto& chain = Learn<SkillSecondary_ChainLightning>(*m_hunter, Sparks(1));
    m_hunter->ImDead();
    const unsigned numMade = ObjectManager::GetNumObjectsMade();
    Hit(chain, struck);
    // Makes sure that something was made at all. Otherwise finding no bolt at the end would prove
    // nothing.
    ASSERT_GT(ObjectManager::GetNumObjectsMade(), numMade);
    Wait(1000);
    EXPECT_EQ(m_world.CountObjects("bolt"), 0);
}

// Else it would stay in the way of all later ones.
TEST_F(SecondaryBolts, AChainWithoutBoltsEnds) {
    const Character &struck = PlaceBeast(0, 10), &first = PlaceBeast(0, 14);
    auto& chain = Learn<SkillSecondary_ChainLightning>(*m_hunter, Sparks(2, "missing"));
    m_world.ClearLogs();  // its record names a file that isn't there
    for (int i = 1; i <= 2; ++i) {
        Hit(chain, struck);
        Wait(500);
        // One message per strike. The second one shows that the first chain had ended, though it
        // had no bolt to wait for.
        EXPECT_EQ(m_world.CountLogged("\"missing\""), i);
    }
    EXPECT_FLOAT_EQ(GetLoss(first), 0);
}

TEST_F(SecondaryBolts, AChainOfBonusesReachesFriends) {
    Character& friendly = Place("hunter", 0, 14);
    const Character& struck = PlaceBeast(0, 10);
    Hurt(friendly, 500, CombatAttributeType::Fire);
    const float loss = GetLoss(friendly);
    Hit(Learn<SkillSecondary_ChainBonus>(*m_hunter, Sparks(1)), struck);
    Wait(1000);
    // The entries hold 10 fire damage too. A loss that shrinks by the full 100 shows that this
    // skill leaves the damage out.
    EXPECT_NEAR(GetLoss(friendly), loss - 100, 1);
    EXPECT_FLOAT_EQ(GetLoss(struck), 0);
}

TEST_F(SecondaryBolts, AForkStrikesSeveralButNotWhomThePrimaryStruck) {
    const Character& struck = PlaceBeast(0, 10);
    std::vector<const Character*> beasts;
    // They are between 2 and 3.7 away from the struck beast, well within the gap of 5, so distance
    // spares none of them.
    for (int i = 0; i < 4; ++i) beasts.push_back(&PlaceBeast(static_cast<float>(i), 12));
    auto& fork = Learn<SkillSecondary_ForkLightning>(*m_hunter, Sparks(3));
    // The first beast is passed as one whom the primary skill has already struck. The three sparks
    // are then just enough for the other three.
    Hit(fork, struck, {beasts[0]->GetObjectId()});
    Wait(1000);
    EXPECT_FLOAT_EQ(GetLoss(struck) + GetLoss(*beasts[0]), 0);
    for (int i = 1; i < 4; ++i) EXPECT_FLOAT_EQ(GetLoss(*beasts[i]), 10);
}

// --- Modifiers that strike -------------------------------------------------------------------------------------------

TEST_F(SecondarySkills, AMeleeModifierStrikesAroundTheAttacker) {
    const Character &near = PlaceBeast(2, 0), &far = PlaceBeast(6, 0);
    auto& modifier = Learn<Skill_MeleeModifierRadius>(*m_hunter, {{"offensiveFireMin", 10}, {"skillManaCost", 50}});
    // The attack is aimed at the beast 6 away, but the strike spreads from the hunter, so the one
    // 2 away is hurt and the target isn't.
    modifier.ActivateModifierAttack(*m_hunter, far.GetObjectId(), far.GetCoords());
    m_world.Frame();
    EXPECT_FLOAT_EQ(GetLoss(near), 10);
    EXPECT_FLOAT_EQ(GetLoss(far), 0);
    // The 50 in the record are not taken from the hunter when the skill works as a modifier.
    EXPECT_GT(m_hunter->GetCurrentMana(), 95);
}

TEST_F(SecondarySkills, AProjectileModifierStrikesWhomTheProjectileHit) {
    const Character& beast = PlaceBeast(0, 4);
    auto& modifier = Learn<Skill_ProjectileModifier>(*m_hunter, {{"offensiveFireMin", 10}});
    ProjectileInfo projectile;
    projectile.launchCoords = m_hunter->GetCoords();
    // The loss is 10 after the first pass and must still be 10 after the second, since a
    // projectile of somebody else doesn't set off the hunter's modifier.
    for (const unsigned ownerId : {m_hunter->GetObjectId(), 999u}) {
        projectile.ownerId = ownerId;
        modifier.TargetInformation(projectile, beast.GetCoords(), {beast.GetObjectId()});
        m_world.Frame();
        EXPECT_FLOAT_EQ(GetLoss(beast), 10);
    }
}

}  // namespace
}  // namespace GAME
