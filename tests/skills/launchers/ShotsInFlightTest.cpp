// From the cast of a projectile spell to what its projectiles do in the world.
#include <algorithm>

#include "game/player/PetPen.h"
#include "game/skills/buffs/Skill_Modifier.h"
#include "game/skills/launchers/Skill_AttackProjectileBurst.h"
#include "game/skills/launchers/Skill_AttackProjectileRing.h"
#include "game/skills/launchers/Skill_AttackProjectileSpawnPet.h"
#include "game/skills/projectiles/ProjectileBase.h"
#include "tests/skills/buffs/BuffFixture.h"

namespace GAME {
namespace {

// Casts skills that the hunter has learned and lets the world run, so that skill, modifiers,
// projectile and damage are tested as one chain. A record that a single test needs is made in that
// test.
class ShotsInFlight : public BuffFixture {
protected:
    ShotsInFlight() {
        m_world.Record("wolf", {{"Class", "Monster"}, {"characterLife", 50}, {"actorRadius", 0.5}});
        // At speed 10 over a distance of 20 an arrow flies for about two seconds, and the waits
        // after a cast of arrows are chosen to last at least that long.
        m_world.Record("arrow", {{"Class", "ProjectileArrowLike"},
                                 {"actorRadius", 0.1},
                                 {"projectileVelocity", 10},
                                 {"projectileDistance", 20}});
    }

    // Activates the skill as a single hit. The count of hits is cleared and raised to one before
    // ActivateNow, so a second cast of the same skill starts from the same state as the first, and
    // EndHit closes the hit afterwards.
    void CastAt(SkillActivated& skill, const Character& target) {
        skill.ClearHitIteration();
        skill.IncHitIteration();
        skill.ActivateNow(*m_hunter, Name::noName, target.GetObjectId(), target.GetCoords());
        skill.EndHit();
    }
    // Draws the ids from ObjectManager instead of inventing numbers, so they cannot clash with
    // those of the hunter, the beasts or the skills.
    static std::vector<unsigned> MakeIds(size_t count) {
        std::vector<unsigned> ids(count);
        std::ranges::generate(ids, &ObjectManager::CreateObjectID);
        return ids;
    }
    // Goes through all objects and keeps the projectiles that are in the world; one that is made
    // but not yet placed is left out. The pointers hold only until the world runs on, since a
    // projectile may end in any frame, so the tests call this again after each wait.
    static std::vector<const ProjectileBase*> FindShots() {
        std::vector<const ProjectileBase*> shots;
        for (const unsigned id : ObjectManager::GetObjectIds()) {
            const auto* shot = ObjectManager::GetObject<ProjectileBase>(id);
            if (shot && shot->IsInWorld()) shots.push_back(shot);
        }
        return shots;
    }
};

TEST_F(ShotsInFlight, ABurstOfFiveHitsFoesThatStandApartInItsCone) {
    std::vector<const Character*> row;
    // Thirteen beasts stand a metre apart, 8 metres ahead. The outermost are atan(6 / 8), about 37
    // degrees, off the middle, which is outside the cone whether its 30 degrees are counted to one
    // side or across both.
    for (int right = -6; right <= 6; ++right) row.push_back(&PlaceBeast(static_cast<float>(right), 8));
    auto& burst = Learn<Skill_AttackProjectileBurst>(*m_hunter, {{"skillProjectileName", "arrow"},
                                                                 {"projectileLaunchNumber", 5},
                                                                 {"projectileLaunchRotation", 30},
                                                                 {"offensiveFireMin", 10}});
    // The target id is 0 and only a point is given, so no beast of the row is singled out.
    burst.ActivateNow(*m_hunter, Name::noName, 0, m_world.At(kField.x, kField.z + 8));
    Wait(3000);
    // Three of five leaves room for arrows that share a beast or pass between two, but fails if
    // they all fly the same way.
    EXPECT_GE(std::ranges::count_if(row, [](const Character* beast) { return GetLoss(*beast) > 0; }), 3);
    EXPECT_EQ(GetLoss(*row.front()) + GetLoss(*row.back()), 0) << "outside the cone";
}

TEST_F(ShotsInFlight, AllOrbsOfACastHurtWhateverTheFirstHasCost) {
    // In 1.9 seconds at 180 degrees a second an orb turns by 342 degrees. That is less than a full
    // circle, so it passes the beast once and cannot strike it a second time.
    m_world.Record("orb", {{"Class", "ProjectileOrbiting"},
                           {"actorRadius", 0.3},
                           {"projectileStartDistance", 3},
                           {"projectileOrbitRate", 180},
                           {"projectileDuration", 1.9},
                           {"projectileDistance", 20}});
    m_world.Record("sparks", {{"Class", "EffectEntity"}});
    const Character& beast = PlaceBeast(0, -3);
    // The first round uses up the skill by its cooldown, the second by its mana. In both, the orbs
    // that follow the first are launched while the skill is no longer enabled.
    for (const LoadTable::Entry& cost : Entries{{"skillCooldownTime", 10}, {"skillManaCost", 95}}) {
        auto& orbs = Learn<Skill_AttackProjectileOrbiting>(*m_hunter, {{"skillProjectileName", "orb"},
                                                                       {"skillProjectileNumber", 3},
                                                                       {"projectilePeriod", 0.1},
                                                                       {"additionalProjectileFX", "sparks"},
                                                                       {"offensiveFireMin", 10},
                                                                       cost});
        const bool costsMana = orbs.GetManaCost() > 0;
        // One modifier is learned and the other has its level taken away again, but both are added
        // to the skill. Only the learned one may reach the orbs, and only in the mana round does
        // it have a cost of its own, 5 beside the 95 of the skill.
        for (const bool isLearned : {true, false}) {
            auto& modifier =
                Learn<Skill_ProjectileModifier>(*m_hunter, {{"skillManaCost", costsMana && isLearned ? 5 : 0}});
            if (!isLearned) modifier.DecrementSkillLevel();
            orbs.AddModifier(modifier.GetObjectId());
        }
        // The beast keeps its wounds from the first round, so each round measures the difference.
        const float before = GetLoss(beast);
        CastAt(orbs, beast);
        // With a period of 0.1 the orbs start at about 0, 100 and 200 ms, so after 500 ms all
        // three are out and none has ended.
        Wait(500);
        EXPECT_FALSE(orbs.IsSkillEnabled());
        ASSERT_THAT(FindShots(), testing::SizeIs(3));
        for (const ProjectileBase* orb : FindShots())
            EXPECT_THAT(orb->GetModifiers(), testing::SizeIs(2)) << "the skill and its learned modifier";
        EXPECT_EQ(m_world.CountObjects("sparks"), 3);
        // The last orb ends some 2.1 seconds after the cast. Waiting past that makes the damage
        // complete, three orbs at 10 each, and leaves no orb to be counted in the next round.
        Wait(4000);
        EXPECT_FLOAT_EQ(GetLoss(beast) - before, 30) << cost.key;
    }
}

TEST_F(ShotsInFlight, TheAreaOfAGrenadeKeepsAModifierThatTheCastHasPaidFor) {
    m_world.Record("cloud", {{"Class", "ProjectileAreaEffect"}});
    m_world.Record("bomb", {{"Class", "ProjectileGrenade"},
                            {"projectileVelocity", 10},
                            {"aeProjectileName", "cloud"},
                            {"projectileHitTTLMin", 2},
                            {"projectileMissTTLMin", 2}});
    const Character& beast = PlaceBeast(0, 6);
    // The duration of 20 seconds keeps the cloud alive beyond the wait of 8 seconds, so there is
    // still something to look at.
    auto& skill =
        Learn<Skill_AttackProjectile>(*m_hunter, {{"skillProjectileName", "bomb"}, {"skillActiveDuration", 20}});
    auto& modifier = Learn<Skill_ProjectileModifier>(*m_hunter, {{"skillCooldownTime", 60}});
    skill.AddModifier(modifier.GetObjectId());
    CastAt(skill, beast);
    Wait(100);
    ASSERT_EQ(m_world.CountObjects("cloud"), 0);
    // The cooldown has to start between launch and burst: the modifier is disabled when the cloud
    // appears, though it was enabled when the grenade was thrown. The check for clouds just before
    // proves that the burst is still to come.
    modifier.StartCooldown();
    Wait(8000);
    ASSERT_FALSE(modifier.IsSkillEnabled());
    ASSERT_THAT(FindShots(), testing::SizeIs(1));
    EXPECT_EQ(FindShots()[0]->GetObjectName(), "cloud");
    EXPECT_THAT(FindShots()[0]->GetModifiers(), testing::SizeIs(2));
}

TEST_F(ShotsInFlight, FragmentsThatLeaveAreasComeToAnEnd) {
    m_world.Record("cloud", {{"Class", "ProjectileAreaEffect"}});
    m_world.Record("bomb", {{"Class", "ProjectileGrenade"}, {"projectileVelocity", 10}, {"aeProjectileName", "cloud"}});
    const Character& beast = PlaceBeast(0, 6);
    auto& skill = Learn<Skill_AttackProjectile>(*m_hunter, {{"skillProjectileName", "bomb"},
                                                            {"projectileFragmentsName", "bomb"},
                                                            {"projectileFragmentsLaunchNumberMin", 2},
                                                            {"projectileFragmentsLaunchNumberMax", 2}});
    // Read after the beast and the skill are made, since they count as objects too.
    const unsigned numMade = ObjectManager::GetNumObjectsMade();
    CastAt(skill, beast);
    Wait(10000);
    EXPECT_THAT(FindShots(), testing::IsEmpty());
    // The first grenade leaves a cloud and two fragments, and the cloud throws two more. These
    // four leave a cloud each but split no further, so 5 grenades and 5 clouds make 10 objects.
    EXPECT_EQ(ObjectManager::GetNumObjectsMade() - numMade, 2u * (1 + 2 + 2))
        << "an area for each grenade: the skill's own, its fragments, and those of its area";
}

TEST_F(ShotsInFlight, AFragmentThatIsAnAreaStrikesWhereItIsThrown) {
    m_world.Record("cloud", {{"Class", "ProjectileAreaEffect"}});
    // The second beast is 2 metres beside the first, out of the arrow's way but within the radius
    // of 3. It can lose life only to the explosion and to the cloud, 10 each.
    const Character &struck = PlaceBeast(0, 6), &beside = PlaceBeast(2, 6);
    CastAt(Learn<Skill_AttackProjectile>(*m_hunter, {{"skillProjectileName", "arrow"},
                                                     {"projectileExplosionRadius", 3},
                                                     {"projectileFragmentsName", "cloud"},
                                                     {"projectileFragmentsLaunchNumberMin", 1},
                                                     {"projectileFragmentsLaunchNumberMax", 1},
                                                     {"offensiveFireMin", 10}}),
           struck);
    Wait(2000);
    EXPECT_FLOAT_EQ(GetLoss(beside), 20) << "the explosion and the area";
}

TEST_F(ShotsInFlight, AModifierMakesShotsExplodeAndSplit) {
    const Character &struck = PlaceBeast(0, 6), &beside = PlaceBeast(2, 6);
    // The skill names its fragments but gives no number, so without a modifier nothing splits.
    // Ninety fragments are enough for some to find a beast 2 metres away.
    const Entries cases[] = {{},
                             {{"projectileExplosionRadius", 3}},
                             {{"projectileFragmentsLaunchNumberMin", 90}, {"projectileFragmentsLaunchNumberMax", 90}}};
    for (const Entries& modifier : cases) {
        auto& skill = Learn<Skill_AttackProjectile>(
            *m_hunter,
            {{"skillProjectileName", "arrow"}, {"projectileFragmentsName", "arrow"}, {"offensiveFireMin", 1}});
        skill.AddModifier(Learn<Skill_Modifier>(*m_hunter, modifier).GetObjectId());
        const float before = GetLoss(beside);
        CastAt(skill, struck);
        Wait(2000);
        EXPECT_EQ(GetLoss(beside) > before, !modifier.empty()) << (modifier.empty() ? "" : modifier[0].key);
    }
}

TEST_F(ShotsInFlight, AShotThatPiercesOneFoeOrExplodesBringsPetsOnce) {
    const Character& beast = PlaceBeast(0, 6);
    size_t numPets = 0;
    // A piercing arrow strikes the beast and ends later, which gives it two occasions to bring a
    // pet; an exploding one has its hit and its explosion. Each cast may add one pet, and those of
    // the first cast are still in the pen at the second.
    for (const LoadTable::Entry& ability : Entries{{"projectilePiercingChance", 100}, {"explosionRadius", 3}}) {
        CastAt(Learn<Skill_AttackProjectileSpawnPet>(
                   *m_hunter, {{"skillProjectileName", "arrow"}, {"spawnObjects", "wolf"}, ability}),
               beast);
        Wait(3000);
        EXPECT_THAT(m_hunter->GetPetPen().GetPets(), testing::SizeIs(++numPets)) << ability.key;
    }
}

TEST_F(ShotsInFlight, AReceivedListMakesNoMoreThanTheLevelGives) {
    const WorldCoords here = m_hunter->GetCoords();
    // The list offers 50 ids, but the level launches 4. The arrows are counted before any frame
    // has passed, so none can have ended.
    Learn<Skill_AttackProjectileRing>(*m_hunter, {{"skillProjectileName", "arrow"}, {"projectileLaunchNumber", 4}})
        .SkillSpawnObject(*m_hunter, here, 0, {}, MakeIds(50), 0, 0, 1);
    EXPECT_THAT(FindShots(), testing::SizeIs(4));

    auto& pets = Learn<Skill_AttackProjectileSpawnPet>(*m_hunter, {{"spawnObjects", "wolf"}, {"petBurstSpawn", 3}});
    const int numWolves = m_world.CountObjects("wolf");
    // The only place in the list is an empty one and belongs to the first pet. The other two of
    // the burst have no entry and still appear, which makes 2 of 3.
    pets.SkillSpawnObject(*m_hunter, here, 0, {WorldCoords()}, MakeIds(50), 0, 0, 1);
    EXPECT_THAT(m_hunter->GetPetPen().GetPets(), testing::SizeIs(2)) << "the first was sent to no place";
    EXPECT_EQ(m_world.CountObjects("wolf") - numWolves, 2);
}

}  // namespace
}  // namespace GAME
