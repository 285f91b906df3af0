// What the kinds of activated skills do on top of their common base.
#include "engine/graphics/DebugRenderManager.h"
#include "game/character/AnimationSet.h"
#include "game/foundation/GameEvents.h"
#include "game/player/Player.h"
#include "game/skills/SkillLocation.h"
#include "game/skills/TargetLeading.h"
#include "game/skills/activated/SkillActivatedBuff.h"
#include "game/skills/activated/SkillChanneled.h"
#include "game/skills/attacks/Skill_AttackWeapon.h"
#include "game/skills/attacks/Skill_WPAttack.h"
#include "game/skills/attacks/Skill_WeaponPool.h"
#include "game/skills/projectiles/ProjectileBase.h"
#include "tests/skills/BattleFixture.h"

namespace GAME {

// A buff that is on until it's stopped.
class TestAura : public SkillActivatedBuffSelf {
    GAME_CLASS(TestAura)
public:
    // The record picks whether the cooldown starts with the buff or at its end, so a single test
    // class can cover both cases.
    void Load(const LoadTable& record) override {
        SkillActivatedBuffSelf::Load(record);
        m_coolsDownWhenItEnds = record.GetBool("coolsDownWhenItEnds");
    }
    // Only counts. The buff isn't really ended, so a test can see how often the base code asked
    // for the stop.
    void StopSkill(Character&) override { ++stops; }
    using SkillActivatedBuffSelf::ApplyActiveCosts;
    using SkillActivatedBuffSelf::ApplyCost;
    int stops = 0;
};
// Lets a record whose Class is TestAura make this type, which is how Learn gets one.
REGISTER_CLASS(TestAura, SkillActivatedBuffSelf)

class TestChannel : public SkillChanneled {
    GAME_CLASS(TestChannel)
public:
    // Fills the remaining time directly instead of going through StartAction, so a test needs no
    // clip, target or cost to have a running channel. The record has to be loaded before, since
    // m_duration comes from there.
    void Begin() { m_timeLeft = m_duration; }
    // Only counts, as in TestAura. What IsRunning says afterwards therefore comes from the time
    // that Update has taken off, not from this call.
    void StopSkill(Character&) override { ++stops; }
    int stops = 0;
};
REGISTER_CLASS(TestChannel, SkillChanneled)

namespace {

using testing::ElementsAre;
using testing::SizeIs;

using SkillKinds = BattleFixture;

// --- Weapons ---------------------------------------------------------------------------------------------------------

TEST_F(SkillKinds, PlayersTurnWithTheirBlows) {
    m_world.Record("player", {{"Class", "Player"}, {"unarmedAttackAnimation1", "clips/swing.anm"}});
    Character& player = Place("player", 0, 30);
    auto& strike = Learn<Skill_AttackWeapon>({{"Class", "Skill_AttackWeapon"}, {"skillMaxLevel", 1}});
    // Starts the strike at a point beside and ahead of the character and returns the animation
    // type that it chose. The type is set to None first, so that one left by an earlier call can't
    // pass for the result. The offsets are added to the position as they are, without regard to
    // where the character looks.
    const auto start = [&](Character& character, float right, float ahead) {
        character.GetAnimationSet()->SetCurrentType(AnimationSet_Type::None);
        WorldVec3 target = character.GetCoords();
        target.Translate({right, 0, ahead});
        EXPECT_TRUE(strike.StartAction(character, 0, target, 0, {}));
        return character.GetAnimationSet()->GetCurrentType();
    };
    using enum AnimationSet_Type;
    // 1 aside for 2 ahead is about 27 degrees off and needs no turn; 2 aside for 1 ahead is about
    // 63 degrees and does, by the side on which the target lies. A target at the character's own
    // position gives no direction and so no turn. The hunter gets the plain Attack even for a
    // point that lies partly behind, since only players turn.
    EXPECT_EQ(start(player, 1, 2), Attack);
    EXPECT_EQ(start(player, -2, 1), AttTurnRight90);
    EXPECT_EQ(start(player, 2, 1), AttTurnLeft90);
    EXPECT_EQ(start(player, 0, 0), Attack);
    EXPECT_EQ(start(*m_hunter, 2, -1), Attack);
}

TEST_F(SkillKinds, ASwingStrikesAtTheHitOfItsClip) {
    auto& strike =
        Learn<Skill_AttackWeapon>({{"Class", "Skill_AttackWeapon"}, {"skillMaxLevel", 1}, {"offensiveFireMin", 30}});
    Character& beast = PlaceBeast(0, 1.5f);
    // For a melee owner the hit of the clip sends a result through the services. The test services
    // just note it, so the test has to pass it on to TargetResult itself, and the loss of 30 is
    // measured after that.
    strike.HitAction(*m_hunter, "RightHandHit", beast.GetObjectId(), beast.GetCoords());
    ASSERT_THAT(m_owner.services.results, SizeIs(1));
    const TestServices::Result& result = m_owner.services.results[0];
    EXPECT_TRUE(result.info.melee);
    strike.TargetResult(*m_hunter, result.targets, result.info);
    EXPECT_FLOAT_EQ(GetLoss(beast), 30);

    // The same clip event now launches a shot at the target instead of sending a melee result. The
    // strike asks its owner at each hit, so the change needs no new skill.
    m_owner.isRanged = true;
    strike.HitAction(*m_hunter, "RightHandHit", beast.GetObjectId(), beast.GetCoords());
    ASSERT_THAT(m_owner.services.shots, SizeIs(1));
    EXPECT_EQ(m_owner.services.shots[0].targetId, beast.GetObjectId());
}

TEST_F(SkillKinds, AProjectileReportsItsHitWithoutPayingAgain) {
    auto& strike = Learn<Skill_AttackWeapon>({{"Class", "Skill_AttackWeapon"}, {"skillMaxLevel", 1}});
    // Moves the strike's own counter on, so that the 0 expected in the result below can't be taken
    // from it: a projectile's report starts at iteration 0 whatever the strike has counted since.
    strike.IncHitIteration();
    ProjectileInfo info;
    info.sourceId = 7;
    info.fumbled = true;
    // ownerId isn't set yet, so no shooter can be found and the report is dropped. The second call
    // differs only in having an owner.
    strike.TargetInformation(info, {}, {1, 2});
    EXPECT_TRUE(m_owner.services.results.empty()) << "whoever shot is gone";
    info.ownerId = m_hunter->GetObjectId();
    strike.TargetInformation(info, {}, {1, 2});
    ASSERT_THAT(m_owner.services.results, SizeIs(1));
    const TestServices::Result& result = m_owner.services.results[0];
    EXPECT_THAT(result.targets, ElementsAre(1, 2));
    EXPECT_EQ(result.hitIteration, 0);
    // The source of the projectile ends up as the weapon of the attack, and the fumble that was
    // decided at the launch is carried along, not rolled anew.
    EXPECT_EQ(result.info.weapon1, 7u);
    EXPECT_TRUE(result.info.fumbled);
    EXPECT_FALSE(result.info.melee);
}

TEST_F(SkillKinds, APoolLeavesItsActionToTheStrikeThatWasDrawn) {
    // A manager that draws whichever strike the test names, with 0 for none. It replaces the
    // random choice, so the outcome doesn't depend on weights or luck.
    struct PoolOwner : SkillManagerLite {
        unsigned strikeId = 0;
        unsigned SelectWeaponPoolSkill(RandomUniform&) const override { return strikeId; }
        float GetAttackSpeed() const override { return 1; }
    } owner;
    auto& pool = Learn<SkillActivatedWeaponPool>({{"Class", "Skill_WeaponPool_ChargedLinear"}, {"skillMaxLevel", 1}});
    auto& strike = Learn<Skill_WPAttack>({{"Class", "Skill_WPAttack"}, {"skillMaxLevel", 1}});
    pool.SetManager(&owner);
    // Without a drawn strike the pool refuses to start, but EndAction still returns true, so the
    // character isn't held in an action that never began.
    EXPECT_FALSE(pool.StartAction(*m_hunter, 0, {}, 3, {})) << "there is none";
    EXPECT_TRUE(pool.EndAction(*m_hunter));
    owner.strikeId = strike.GetObjectId();
    EXPECT_TRUE(pool.StartAction(*m_hunter, 0, {}, 3, {}));
    // Starting through the pool makes it the parent of the drawn strike, and the Attack animation
    // then comes from that strike's own StartAction.
    EXPECT_EQ(strike.GetParentSkillId(), pool.GetObjectId());
    EXPECT_EQ(m_hunter->GetAnimationSet()->GetCurrentType(), AnimationSet_Type::Attack);
}

// --- Damage a second -------------------------------------------------------------------------------------------------

TEST_F(SkillKinds, ShowWhatTheyDealInASecond) {
    const SkillAttackInfo oneHand{.min1 = 10, .max1 = 20, .attacksPerSecond = 1.5f};
    const SkillAttackInfo twoHands{
        .min1 = 10, .max1 = 20, .min2 = 6, .max2 = 8, .dualWield = true, .attacksPerSecond = 2};
    const SkillAttackInfo spell{.min1 = 10, .max1 = 30, .attacksPerSecond = 1.5f};
    // Weapons deal the mean of their damage per blow: 15 * 1.5 = 22.5, shown as 23, or with a
    // cooldown of 2 seconds 15 / 2 = 7.5, shown as 8. Two weapons count three quarters of their
    // sum: (10 + 6) * 0.75 = 12 and (20 + 8) * 0.75 = 21, so 16.5 * 2 = 33. The charged pool
    // ignores its cooldown.
    const struct {
        const char* skillClass;
        float cooldown, duration;
        SkillAttackInfo info;
        float dps, shownMin, shownMax;
    } cases[] = {
        {"Skill_AttackWeapon", 2, 0, oneHand, 8, 10, 20},
        {"Skill_AttackWeapon", 0, 0, oneHand, 23, 10, 20},
        {"Skill_AttackWeapon", 0, 0, twoHands, 33, 12, 21},
        {"Skill_WeaponPool_ChargedLinear", 2, 0, oneHand, 23, 10, 20},
        {"SkillActivatedSpell", 4, 2, spell, 10, 10, 30},
        {"SkillActivatedSpell", 4, 0, spell, 5, 10, 30},
        {"SkillActivatedSpell", 4, 5, spell, 20, 10, 30},
        {"SkillActivatedSpell", 0, 0, spell, 30, 10, 30},
        {"Skill_AttackSpellBeam", 0, 0, spell, 300, 10, 30},
    };
    // A spell with a mean of 20 and a cooldown of 4 gives 20 * 2 / 4 = 10 when it lasts 2 seconds
    // and 20 / 4 = 5 when it has no duration. Lasting 5 seconds counts as no more than the
    // cooldown, hence 20. Without a cooldown it is 20 * 1.5 = 30, and the beam shows ten times
    // that.
    for (const auto& c : cases) {
        const auto& skill = Learn<SkillActivated>({{"Class", c.skillClass},
                                                   {"skillMaxLevel", 1},
                                                   {"skillCooldownTime", c.cooldown},
                                                   {"skillActiveDuration", c.duration}});
        // CalculateDPS writes the shown range back into the info it gets, so each case needs a
        // copy that can be changed.
        SkillAttackInfo info = c.info;
        EXPECT_FLOAT_EQ(skill.CalculateDPS(info), c.dps) << c.skillClass << " " << c.cooldown << " " << c.duration;
        EXPECT_FLOAT_EQ(info.shownMin, c.shownMin) << c.skillClass;
        EXPECT_FLOAT_EQ(info.shownMax, c.shownMax) << c.skillClass;
    }
}

// --- Aiming ----------------------------------------------------------------------------------------------------------

TEST_F(SkillKinds, AMovingTargetIsMetOnItsWay) {
    // The target starts 12 ahead of the shooter. With velocity (3, 0, 0) and speed 5 it is at (9,
    // 12) after 3 seconds, a distance of 15 = 5 * 3. With (3, 0, -4) and speed 3 the equation has
    // the double root t = 3, where the target is at (9, 0). The opposite velocity puts that root
    // at -3, which doesn't count.
    const struct {
        Vec3 velocity;
        float speed;
        bool isMet;
        Vec3 point;  // from the shooter
    } cases[] = {
        {{0, 0, 0}, 10, true, {0, 0, 12}}, {{3, 0, 0}, 5, true, {9, 0, 12}},  // 3 seconds
        {{0, 0, -2}, 4, true, {0, 0, 8}},                                     // 2 seconds
        {{0, 0, 5}, 4, false, {}},                                            // away, and faster
        {{0, 0, 4}, 4, false, {}},                                            // as fast
        {{0, 0, 1}, 0, false, {}},                                            // nothing flies
        {{3, 0, -4}, 3, true, {9, 0, 0}},                                     // 3 seconds, the only chance
        {{-3, 0, 4}, 3, false, {}},                                           // the only meeting lies in the past
    };
    for (const auto& c : cases) {
        const WorldVec3 point = ComputeInterceptPoint(At(0, 12), c.velocity, At(0, 0), c.speed, 0);
        // No meeting is told by a point without a region, so callers have to check GetRegion
        // before they use the coordinates.
        EXPECT_EQ(point.GetRegion() != nullptr, c.isMet) << c.velocity.x << " " << c.velocity.z;
        if (c.isMet) EXPECT_LT((point - At(c.point.x, c.point.z)).Length(), 0.01f) << c.velocity.x << c.velocity.z;
    }
    // A target that has no region itself can't be aimed at, and gives the same empty answer.
    EXPECT_FALSE(ComputeInterceptPoint({}, {1, 0, 0}, At(0, 0), 5, 0).GetRegion());

    // A second more counts where there are two meeting points, and not where there is one.
    EXPECT_LT((ComputeInterceptPoint(At(0, 12), {3, 0, 0}, At(0, 0), 5, 1) - At(12, 12)).Length(), 0.01f);
    // Above, the roots are 3 and -3, and the extra second moves the point from (9, 12) to (12,
    // 12). Here 16t² - 40t + 25 = 0 has the single root 1.25, so the target is met at -4 + 5 *
    // 1.25 = 2.25. With the extra second it would be 7.25.
    EXPECT_LT((ComputeInterceptPoint(At(-4, 3), {5, 0, 0}, At(0, 0), 3, 1) - At(2.25f, 3)).Length(), 0.01f);
}

// --- Buffs -----------------------------------------------------------------------------------------------------------

TEST_F(SkillKinds, ABuffPaysWhenItComesOnAndCoolsDownThenOrAtItsEnd) {
    for (const bool atEnd : {false, true}) {
        auto& aura = Learn<TestAura>({{"Class", "TestAura"},
                                      {"skillMaxLevel", 1},
                                      {"skillManaCost", 10},
                                      {"skillCooldownTime", 2},
                                      {"coolsDownWhenItEnds", atEnd}});
        m_owner.mana = 100;
        // True means that the buff comes on: it costs 10 of the 100 mana, and the cooldown of 2
        // seconds, counted in milliseconds, starts now unless the record puts it at the end.
        aura.ApplyCost(true);
        EXPECT_FLOAT_EQ(m_owner.mana, 90);
        EXPECT_EQ(aura.GetCooldownRemaining(), atEnd ? 0 : 2000);
        // Clears the first cooldown, so that the 2000 expected after the second call can only come
        // from that call. Ending the buff costs no mana in either case.
        aura.EndCooldown(0);
        aura.ApplyCost(false);
        EXPECT_FLOAT_EQ(m_owner.mana, 90);
        EXPECT_EQ(aura.GetCooldownRemaining(), atEnd ? 2000 : 0);
    }
}

TEST_F(SkillKinds, ARunningBuffEndsWithoutManaButLeavesTheLastLife) {
    // Keeps its own mana and only adds up the life that is taken, so the hunter's real life stays
    // the same through both calls.
    struct Owner : SkillManagerLite {
        float mana = 4, lifeTaken = 0;
        void SubtractMana(float amount) override { mana -= amount; }
        void SubtractLife(float amount, const PlayStatsDamageType&) override { lifeTaken += amount; }
        float GetCurrentMana() const override { return mana; }
    } owner;
    auto& aura = Learn<TestAura>(
        {{"Class", "TestAura"}, {"skillMaxLevel", 1}, {"skillActiveLifeCost", 60}, {"skillActiveManaCost", 2}});
    aura.SetManager(&owner);
    // The costs are per second and scaled by the elapsed time: 1000 ms take 60 life and 2 of the 4
    // mana. The next 2000 ms would need 4 mana with only 2 left, which stops the buff, and 120
    // life, which is held back because it would kill.
    aura.ApplyActiveCosts(*m_hunter, 1000);
    EXPECT_FLOAT_EQ(owner.lifeTaken, 60);
    EXPECT_FLOAT_EQ(owner.mana, 2);
    EXPECT_EQ(aura.stops, 0);
    aura.ApplyActiveCosts(*m_hunter, 2000);
    EXPECT_FLOAT_EQ(owner.lifeTaken, 60) << "120 would be all that there is";
    EXPECT_EQ(aura.stops, 1);
}

TEST_F(SkillKinds, SomeBuffsCannotBeDispelled) {
    for (const bool notDispelable : {false, true}) {
        auto& aura = Learn<TestAura>({{"Class", "TestAura"}, {"notDispelable", notDispelable}});
        aura.DispellSelfBuff(*m_hunter);
        EXPECT_EQ(aura.stops, notDispelable ? 0 : 1);
    }
}

TEST_F(SkillKinds, ASuicideLeavesNoLife) {
    auto& suicide = Learn<SkillActivated_Suicide>({{"Class", "SkillActivated_Suicide"}, {"skillMaxLevel", 1}});
    // The hit alone must not kill. Death comes with the active update below, which the other
    // machines receive as well.
    suicide.HitAction(*m_hunter, "Hit", 0, {});
    EXPECT_GT(m_hunter->GetCurrentLife(), 0) << "the others have to hear of it first";
    suicide.ReceiveActiveUpdate(*m_hunter, {.active = true}, false);
    EXPECT_EQ(m_hunter->GetCurrentLife(), 0);
}

// --- Channels and places ---------------------------------------------------------------------------------------------

TEST_F(SkillKinds, AChannelEndsWithItsTimeOrItsCaster) {
    const auto learn = [&](float seconds, bool resets) -> TestChannel& {
        return Learn<TestChannel>({{"Class", "TestChannel"}, {"duration", seconds}, {"useResetsDuration", resets}});
    };
    unsigned target = 3;
    // After 400 of 500 ms, GetValidTarget is what renews the channel. If use resets the duration,
    // the second 400 ms leave 100 and it goes on; otherwise only 100 were left, and it ends with a
    // single stop.
    for (const bool resets : {true, false}) {
        TestChannel& channel = learn(0.5f, resets);
        // Longer than the whole duration, but before Begin there is no time left to run out, so no
        // stop may be reported.
        channel.Update(*m_hunter, 1000);
        EXPECT_EQ(channel.stops, 0) << "it doesn't run";
        channel.Begin();
        channel.Update(*m_hunter, 400);
        EXPECT_TRUE(channel.GetValidTarget(*m_hunter, target, {}, false, 0));
        channel.Update(*m_hunter, 400);
        EXPECT_EQ(channel.IsRunning(), resets);
        EXPECT_EQ(channel.stops, resets ? 0 : 1);
    }
    // GetValidTarget takes the id by reference and could replace it; a channel leaves it alone.
    EXPECT_EQ(target, 3u);

    // The record asks for 10 ms, yet the channel still runs after 19, so very short durations are
    // raised to a minimum.
    TestChannel& shortest = learn(0.01f, true);
    shortest.Begin();
    shortest.Update(*m_hunter, 19);
    EXPECT_TRUE(shortest.IsRunning());
    // A caster who is dying ends the channel even when no time passes, whatever remains of its
    // duration.
    m_hunter->SetLifeState(LifeState::Dying);
    shortest.Update(*m_hunter, 0);
    EXPECT_EQ(shortest.stops, 1);
}

TEST(SkillLocationTest, OnlyTheEditorShowsIt) {
    for (const bool editor : {false, true}) {
        TestWorld world({.editor = editor, .records = {{"spot", {{"Class", "SkillLocation"}}}}});
        // The captures have to be in place before the spawn, or the load event would be missed.
        auto& loads = world.Capture<GameEvent_GenericEntityLoad>();
        auto& updates = world.Capture<GameEvent_GenericEntityInitialUpdate>();
        auto& ends = world.Capture<GameEvent_GenericEntityDestroy>();
        auto& spot = world.Spawn<SkillLocation>("spot");
        // Taken now because spot must not be used once it is destroyed.
        const unsigned id = spot.GetObjectId();
        world.Frame();
        EXPECT_EQ(spot.IsVisible(), editor);
        EXPECT_EQ(EditorFilter::Get()->GetObjects().contains(id), editor);
        ObjectManager::DestroyObject(&spot);
        world.Frame();
        EXPECT_FALSE(EditorFilter::Get()->GetObjects().contains(id));
        // The load, first update and destroy events arrive exactly once in the game as well as in
        // the editor; only visibility and the entry in the editor's filter depend on the mode.
        EXPECT_THAT(loads, SizeIs(1));
        ASSERT_THAT(updates, SizeIs(1));
        EXPECT_EQ(updates[0].objectName, "spot");
        ASSERT_THAT(ends, SizeIs(1));
        EXPECT_EQ(ends[0].objectId, id);
    }
}

}  // namespace
}  // namespace GAME
