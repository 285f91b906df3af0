// Two characters with controllers fight it out: controller, action, skill, combat and death together.
#include <gmock/gmock.h>

#include "game/character/Character.h"
#include "game/skills/Skill.h"
#include "game/skills/buffs/Skill_MeleeModifier.h"
#include "game/skills/manager/SkillManager.h"
#include "tests/TestWorld.h"
#include "tests/support/DuelController.h"

namespace GAME {

// Counts the blows that it adds.
class CountingModifier : public Skill_MeleeModifier {
    GAME_CLASS(CountingModifier)

public:
    // Only counts and doesn't call the base class, so a test reads from numBlows how often the
    // modifier was activated.
    void ActivateModifierAttack(Character&, unsigned, const WorldVec3&) override { ++numBlows; }
    int numBlows = 0;
};
REGISTER_CLASS(CountingModifier, Skill_MeleeModifier)

namespace {

using testing::SizeIs;

// Special values for hitFrame. With kNever the clip has a callback, but not the one named
// RightHandHit. With kNoClip the strike is recorded under another file name, so strike.anm has no
// record.
constexpr int kNever = -1, kNoClip = -2;

// A hunter and a beast that can take two of his blows. Every blow lands.
struct Fight {
    // The records come first, since the characters are spawned from them by name. A blow takes 10
    // of the beast's 15 life, so 5 are left after the first and none after the second.
    explicit Fight(int hitFrame = 5, std::vector<LoadTable::Entry> blow = {}, float distance = 1.5f) {
        world.Record(hitFrame == kNoClip ? "unused.anm" : "strike.anm",
                     {{"length", 30},
                      {"callbackNames", hitFrame == kNever ? "Swipe" : "RightHandHit"},
                      {"callbackFrames", hitFrame}});
        world.Record("clip.anm", {{"length", 20}});
        world.Record("rules",
                     {{"probabilityToHitEquation", "100"}, {"normalPTHEquation", "1"}, {"pthThreshold1", 1000}});
        world.Record("mind", {{"Class", "DuelController"}, {"attackSkills", "blow"}});
        world.Record("modifier", {{"Class", "CountingModifier"}, {"skillMaxLevel", 1}});
        blow.insert(blow.end(), {{"Class", "Skill_AttackWeaponCharge"},
                                 {"skillMaxLevel", 1},
                                 {"offensivePhysicalMin", 10},
                                 {"skillManaCost", 7}});
        world.Record("blow", LoadTable(blow));
        hunter = &Place("survivors", "factionBeasts", 100, 0);
        beast = &Place("beasts", "factionSurvivors", 15, distance);
        world.Frame();
    }

    // The faction is also the name of the record, so each side needs its own. The foes entry names
    // the other side's faction, and since both sides hate each other, the beast has a reason to
    // strike back.
    Character& Place(const char* faction, const char* foes, float life, float x) {
        world.Record(faction, {{"Class", "Character"},
                               {"characterLife", life},
                               {"characterMana", 100},
                               {"combatManagerRecord", "rules"},
                               {"actorRadius", 0.5},
                               {"myFaction", faction},
                               {foes, -100},
                               {"unarmedAttackIdleAnimation1", "clip.anm"},
                               {"unarmedRunAnimation1", "clip.anm"},
                               {"unarmedAttackAnimation1", "strike.anm"},
                               {"unarmedDieAnimation1", "clip.anm"},
                               {"unarmedRespawnAnimation1", "clip.anm"},
                               {"controller", "mind"},
                               {"skillName1", "blow"},
                               {"skillLevel1", "1"},
                               {"skillName2", "modifier"},
                               {"skillLevel2", "1"}});
        Character& character = world.Spawn<Character>(faction, TestWorld::kMiddle + Vec3{x, 0, 0});
        DuelController::Arm(character);
        return character;
    }
    static DuelController& GetMind(const Character& character) { return *character.GetControllerAs<DuelController>(); }
    void Attack() { GetMind(*hunter).RequestAttack(0, beast->GetObjectId()); }

    // Milliseconds until the condition holds, 10 seconds at most.
    template <class Condition>
    int WaitFor(Condition condition) {
        // The condition is asked before each frame, so what holds already gives 0. The full 10000
        // stands for a wait in vain, and the tests compare with that number.
        constexpr int kLongest = 10000;
        int ms = 0;
        for (; ms < kLongest && !condition(); ms += TestWorld::kFrameMs) world.Frame();
        return ms;
    }
    int WaitForBlood() {
        return WaitFor([&] { return beast->GetCurrentLife() < beast->GetLifeLimit(); });
    }
    // Asks for the controller's state and not for the life, so a risen beast must have left Dead
    // before this can wait for its next death.
    int WaitForDeath() {
        return WaitFor([&] { return GetMind(*beast).IsInState("Dead"); });
    }

    TestWorld world{{.gameEngine = {{"meleeTargetDistance", 2}}}};
    Character* hunter;
    Character* beast;
};

TEST(FirstFight, ABlowLandsWhenItsClipSaysSo) {
    const auto getTimeOfBlood = [](int hitFrame) {
        Fight fight(hitFrame);
        fight.Attack();
        return fight.WaitForBlood();
    };
    constexpr int kTenClipFrames = 333, kNobodyIsHurt = 10000;
    // The difference leaves out whatever passes before the clip starts. Ten frames at 30 per
    // second take 333 ms, but the waits grow by whole world frames, hence the tolerance of one.
    EXPECT_NEAR(getTimeOfBlood(15) - getTimeOfBlood(5), kTenClipFrames, TestWorld::kFrameMs);
    EXPECT_EQ(getTimeOfBlood(kNever), kNobodyIsHurt);
}

TEST(FirstFight, WhoeverIsAttackedStrikesBackUntilOneIsDead) {
    Fight fight(5, {}, 20);
    std::vector<GameEvent_CreatureDying>& deaths = fight.world.Capture<GameEvent_CreatureDying>();
    fight.Attack();
    fight.WaitForDeath();
    EXPECT_THAT(deaths, SizeIs(1));
    // Only the hunter was given an order, so his lost life shows that the beast struck back by
    // itself.
    EXPECT_LT(fight.hunter->GetCurrentLife(), fight.hunter->GetLifeLimit());
    fight.world.Frames(100);
    EXPECT_TRUE(Fight::GetMind(*fight.hunter).IsInState("Idle"));

    // The beast must be alive and its controller Idle again, or else WaitForDeath below would
    // return at once, still seeing the old death.
    Fight::GetMind(*fight.beast).RespawnMe();
    fight.WaitFor([&] { return fight.beast->IsAlive(); });
    fight.world.Frames(2);
    EXPECT_TRUE(Fight::GetMind(*fight.beast).IsInState("Idle"));
    EXPECT_THAT(deaths, SizeIs(1));
    fight.Attack();
    fight.WaitForDeath();
    EXPECT_THAT(deaths, SizeIs(2)) << "whoever has risen can die again";
}

TEST(FirstFight, GoesOnWhenTheHostsClockIsSetBack) {
    Fight fight(5, {{"skillCooldownTime", 1}});
    fight.Attack();
    fight.WaitForBlood();
    // The beast has 5 life left and needs a second blow, which has to wait for the cooldown. If
    // that ended at a fixed time of the clock, it would now last a minute longer, far beyond the
    // 5000 ms allowed.
    fight.world.Frame(-60'000);
    EXPECT_LT(fight.WaitForDeath(), 5000);
}

// In each of five rounds the path is reported as finished while he is still on his way. Paying
// again each time would cost 6 times 7 mana, 42 instead of 7. The cooldown of 60 keeps a second
// charge from spoiling the counts.
TEST(FirstFight, AChargeIsPaidOnceHoweverItsWayIsRenewed) {
    Fight fight(5, {{"skillAllowsWarmUp", true}, {"skillCooldownTime", 60}}, 20);
    DuelController& mind = Fight::GetMind(*fight.hunter);
    const SkillManager& skills = fight.hunter->GetSkillManager();
    fight.Attack();
    for (int i = 0; i < 5; ++i) {
        fight.world.Frames(20);
        ASSERT_TRUE(mind.IsInState("Approach"));
        mind.EndOfPathReached();  // which orders the same way again
    }
    EXPECT_LT(fight.WaitForBlood(), 10000);
    EXPECT_EQ(fight.hunter->GetManaLimit() - fight.hunter->GetCurrentMana(), 7);
    const auto* modifier = ObjectManager::GetObject<CountingModifier>(skills.FindSkillId("modifier"));
    EXPECT_EQ(modifier->numBlows, 1);
}

// The idle clip's 20 frames take 0.67 seconds at 30 per second. Tries at about 0, 0.67, 1.33, 2
// and 2.67 seconds make five, where a try in every frame would log many more.
TEST(FirstFight, WhoCannotStrikeIdlesBeforeHeTriesAgain) {
    Fight fight(kNoClip);
    fight.Attack();
    fight.world.Frames(150);
    EXPECT_EQ(fight.world.CountLogged("Animation failed to start"), 5) << "in three seconds, with an idle clip of 0.7";
}

TEST(FirstFight, WithoutAMindACharacterOnlyStandsThere) {
    Fight fight;
    // The first name has no record at all, and the second belongs to a skill instead of a
    // controller.
    for (const char* controller : {"nothing", "blow"}) {
        const std::string name = std::string("mindless") + controller;
        fight.world.Record(name, {{"Class", "Character"}, {"controller", controller}});
        EXPECT_EQ(DuelController::Arm(fight.world.Spawn<Character>(name)), nullptr);
    }
    fight.world.Frames(10);
}

}  // namespace
}  // namespace GAME
