/*
 * Tries out buffs from the bearer's side: they are put on a character directly, with a duration
 * and at times a caster, and no skill has to be cast first. The tests follow what a buff gives,
 * absorbs, holds or does to its bearer, frame by frame, until it runs out, is dispelled or wears
 * off. Several of them depend on the exact timing, so waits end shortly before and shortly after
 * the moment in question. Who cast a buff matters too: debuffs need their caster to do damage, and
 * auras show their time to his side.
 */
#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "game/monsters/Monster.h"
#include "game/skills/buffs/SkillBuffKinds.h"
#include "game/skills/buffs/SkillDebuffs.h"
#include "game/skills/buffs/Skill_Passive.h"
#include "tests/skills/buffs/BuffFixture.h"

namespace GAME {
namespace {

using Type = CombatAttributeType;
using SkillBuffs = BuffFixture;

TEST_F(SkillBuffs, BearersHaveWhatABuffGivesForItsTime) {
    // The ultimate level of 10 leaves room for the two levels that the buff adds to the learned
    // one.
    const auto& skill = Learn<Skill>(*m_hunter, {{"skillUltimateLevel", 10}});
    const float strength = GetStrength(*m_hunter);
    PutOn(*m_hunter, {{"characterStrength", 30}, {"allSkillEnhancement", 2}}, 1000);
    EXPECT_EQ(GetStrength(*m_hunter), strength + 30);
    EXPECT_EQ(skill.GetCurrentLevel(), 3);
    Wait(960);
    EXPECT_EQ(CountBuffs(*m_hunter), 1);
    Wait(100);
    EXPECT_EQ(CountBuffs(*m_hunter), 0);
    EXPECT_EQ(GetStrength(*m_hunter), strength);
    EXPECT_EQ(skill.GetCurrentLevel(), 1);
}

TEST_F(SkillBuffs, ShieldsTakeAShareAndThenAFlatAmountOfEachHit) {
    // The percentage comes first: 100 less 20 percent is 80, less 30 is 50. The other order would
    // give 56. A flat amount larger than the hit brings the loss to zero and not below.
    const struct {
        const char* qualifier;
        float percent, absorption;
        Type type;
        float damage, loss;
    } shields[] = {
        {"fireDamageQualifier", 20, 30, Type::Fire, 100, 50},
        {"fireDamageQualifier", 20, 30, Type::Physical, 100, 100},
        {"elementalDamageQualifier", 0, 50, Type::Lightning, 30, 0},
        {"", 50, 0, Type::Chaos, 100, 50},
    };
    for (const auto& shield : shields) {
        Character& bearer = Place("hunter", 0, 0);
        PutOn(bearer, {{"damageAbsorption", shield.absorption},
                       {"damageAbsorptionPercent", shield.percent},
                       {shield.qualifier, true}});
        // The second hit loses as much as the first, so these shields have no pool that runs dry.
        for (int i = 0; i < 2; ++i) EXPECT_FLOAT_EQ(Hurt(bearer, shield.damage, shield.type), shield.loss);
    }
}

TEST_F(SkillBuffs, TimesAreShownToWhomTheyConcern) {
    m_world.Record("wolf", {{"Class", "Pet"}, {"characterLife", 10}});
    Character& pet = Place("wolf", 1, 0);
    // The pet casts the buffs below. Joining the hunter makes him its master, and so one of those
    // who may see the time of its auras.
    pet.JoinMe(m_hunter->GetObjectId(), -1, false, true);
    const unsigned master = m_hunter->GetObjectId(), other = PlaceBeast(9, 9).GetObjectId();
    // A plain buff shows its total to anybody once it lasts longer than 1,500 ms. An aura shows it
    // to its caster and his master alone.
    const struct {
        int ms;
        bool aura;
        unsigned viewerId;
        int shownTotal;
    } views[] = {{1500, false, other, 0},
                 {1501, false, other, 1501},
                 {3000, true, other, 0},
                 {3000, true, master, 3000},
                 {3000, true, pet.GetObjectId(), 3000}};
    for (const auto& view : views) {
        const auto& buff = PutOn(*m_hunter, {}, view.ms, &pet, view.aura);
        EXPECT_EQ(buff.TrackableTotalTime(view.viewerId), view.shownTotal) << view.ms << " ms to " << view.viewerId;
        // The remaining time has no such lower limit: the buff of 1,500 ms reports one although
        // its total is given as 0. Only the stranger who looks at an aura gets nothing.
        EXPECT_EQ(buff.TrackableRemainingTime(view.viewerId) > 0, !view.aura || view.viewerId != other);
    }
}

// --- Kinds -----------------------------------------------------------------------------------------------------------

TEST_F(SkillBuffs, EachKindHasItsOwnDispel) {
    const bool kForever = true;
    for (const bool takesDebuffs : {false, true}) {
        Character& bearer = Place("hunter", 0, 0);
        PutOn<SkillBuff>(bearer, {});
        // The cast gives both branches a common type, since pointers to two different kinds don't
        // convert to each other.
        const SkillBuff* kept = takesDebuffs ? static_cast<SkillBuff*>(&PutOn<SkillBuff_Passive>(bearer, {}))
                                             : &PutOn<SkillBuff_Debuf>(bearer, {});
        const SkillBuff* taken = takesDebuffs ? static_cast<SkillBuff*>(&PutOn<SkillBuff_Debuf>(bearer, {}))
                                              : &PutOn<SkillBuff_Passive>(bearer, {});
        PutOn<SkillBuff_Passive>(bearer, {{"notDispelable", kForever}});
        PutOn<SkillBuff_Debuf>(bearer, {{"notDispelable", kForever}});
        // The names are copied now, because the dispelled buff may be gone after the next frame,
        // and its pointer with it.
        const std::string keptName = kept->GetObjectName(), takenName = taken->GetObjectName();
        takesDebuffs ? bearer.DispelSkillDeBuffs() : bearer.DispelSkillBuffs();
        m_world.Frame();
        // Of five buffs one goes. The plain one belongs to neither kind of dispel, and the two
        // marked as not dispelable stay.
        EXPECT_EQ(CountBuffs(bearer), 4);
        EXPECT_TRUE(bearer.IsSkillBuffActive(keptName));
        EXPECT_FALSE(bearer.IsSkillBuffActive(takenName));
    }
}

TEST_F(SkillBuffs, APoolShieldWearsOut) {
    PutOn<SkillBuff_PassiveShield>(*m_hunter, {{"damageAbsorption", 100}}, 10000);
    EXPECT_EQ(Hurt(*m_hunter, 60, Type::Fire), 0);
    m_world.Frames(2);
    // Only 40 of the pool are left, yet nothing of the 60 gets through: the hit that breaks this
    // shield is absorbed whole.
    EXPECT_EQ(Hurt(*m_hunter, 60, Type::Fire), 0);
    m_world.Frames(2);
    EXPECT_EQ(Hurt(*m_hunter, 60, Type::Fire), 60);
}

TEST_F(SkillBuffs, WhoeverIsHeldIsFreeWhenTheBuffEnds) {
    // A quarter less of 4,000 ms gives the 3,000 in the trap's row. The other holds keep their
    // full time, since this resistance is against traps.
    Learn<Skill_Passive>(*m_hunter, {{"defensiveTrap", 25}});
    const struct {
        std::function<void()> putOn;
        Type type;
        int ms;  // that it lasts
    } holds[] = {
        {[&] { PutOn<SkillBuff_BuffImmobilize>(*m_hunter, {}, 1000); }, Type::Immobilize, 1000},
        {[&] { PutOn<SkillBuff_DebufTrap>(*m_hunter, {}, 4000); }, Type::Trap, 3000},
        {[&] { PutOn<SkillBuff_DebufFreeze>(*m_hunter, {}, 1000); }, Type::Freeze, 1000},
        {[&] { PutOn<SkillBuff_BuffImmobilize>(*m_hunter, {}); }, Type::Immobilize, 60000},
    };
    for (const auto& hold : holds) {
        hold.putOn();
        Wait(std::min(hold.ms, 5000) - 300);
        EXPECT_GT(GetHold(*m_hunter, hold.type), 0) << static_cast<int>(hold.type);
        // The last row has no duration of its own, so it is checked once, after 4,700 ms, and not
        // awaited. It has to stay last, because its hold is still on when the loop ends.
        if (hold.ms > 5000) break;
        Wait(600);
        EXPECT_EQ(GetHold(*m_hunter, hold.type), 0) << static_cast<int>(hold.type);
    }
}

TEST_F(SkillBuffs, ADebuffAttacksOnceASecondWhileItsCasterIsThere) {
    Character& beast = PlaceBeast(0, 5);
    PutOn<SkillBuff_Debuf>(beast, {{"offensiveFireMin", 10}, {"characterStrength", -5}}, 20000, m_hunter);
    Wait(2500);
    // The first attack comes at once and the others after one and two seconds.
    EXPECT_FLOAT_EQ(GetLoss(beast), 30);
    // Without its caster the debuff does no more damage, but it stays on its bearer.
    ObjectManager::DestroyObject(m_hunter);
    Wait(3000);
    EXPECT_FLOAT_EQ(GetLoss(beast), 30);
    EXPECT_EQ(CountBuffs(beast), 1);
}

TEST_F(SkillBuffs, ADebuffAttacksOnceForEachOfItsSecondsHoweverFastTheMachine) {
    for (const int frameMs : {7, TestWorld::kFrameMs, 90}) {
        Character& beast = PlaceBeast(0, 5);
        PutOn<SkillBuff_Debuf>(beast, {{"offensiveFireMin", 10}}, 5000, m_hunter);
        // Runs a second longer than the debuff. Attacks at 0, 1, 2, 3 and 4 s make 50, and a sixth
        // one would show here at any frame length.
        for (int ms = 0; ms < 6000; ms += frameMs) m_world.Frame(frameMs);
        EXPECT_FLOAT_EQ(GetLoss(beast), 50) << frameMs;
    }
}

TEST_F(SkillBuffs, ADebuffAttacksAgainASecondAfterItsLastAttack) {
    Character& beast = PlaceBeast(0, 5);
    PutOn<SkillBuff_Debuf>(beast, {{"offensiveFireMin", 10}}, 20000, m_hunter);
    const float before = GetLoss(beast);
    // With frames of 600 ms an attack that is due after 1,000 comes at 1,200, and the next second
    // counts from there: five attacks in 6,000 ms. A fixed beat of whole seconds would make it
    // six.
    m_world.Frames(10, 600);
    EXPECT_FLOAT_EQ(GetLoss(beast) - before, 50) << "every 1,200 ms";
}

TEST_F(SkillBuffs, WhoCannotBeFrozenIsHurtByTheFrostAllTheSame) {
    Character& beast = PlaceBeast(0, 5);
    Learn<Skill_Passive>(beast, {{"defensiveFreeze", 100}});
    // The buff is refused, so there is none to get hold of afterwards. Its cold damage is still
    // dealt, once and not each second.
    TryToPutOn<SkillBuff_DebufFreeze>(beast, {{"offensiveColdMin", 10}}, 3000, m_hunter);
    Wait(4000);
    EXPECT_FLOAT_EQ(GetLoss(beast), 10);
    EXPECT_EQ(CountBuffs(beast), 0);
}

TEST_F(SkillBuffs, ADiseaseGoesFromOneToTheNextAndNobodyHasItTwice) {
    std::vector<Character*> beasts;
    for (int i = 0; i < 6; ++i) beasts.push_back(&PlaceBeast(static_cast<float>(i) * 0.5f, 5));
    const auto countSick = [&] {
        return std::ranges::count_if(beasts, [](const Character* beast) { return CountBuffs(*beast) > 0; });
    };
    PutOn<SkillBuff_Contageous>(
        *beasts[0],
        {{"contagionRadius", 20}, {"contagionLimit", 5}, {"contagionMaxSpread", 2}, {"skillActiveDuration", 1.5}}, 1500,
        m_hunter);
    // The disease is passed on about a second after it was caught: one is sick after 900 ms, and
    // three are after 1,200, since a bearer infects two at most.
    Wait(900);
    EXPECT_EQ(countSick(), 1);
    Wait(300);
    EXPECT_EQ(countSick(), 3) << "two from the first one";
    EXPECT_EQ(CountBuffs(*m_hunter), 0) << "it is his";
    // Those infected later carry it for 1.5 seconds of their own, so the wait covers the rounds
    // that follow.
    Wait(4000);
    EXPECT_EQ(countSick(), 0);
    // Whoever has had it is immune, so this also shows that it reached all six.
    for (const Character* beast : beasts) EXPECT_TRUE(beast->IsImmuneToPlague());
}

TEST_F(SkillBuffs, ARenewedTrapIsResistedLikeTheFirst) {
    Learn<Skill_Passive>(*m_hunter, {{"defensiveTrap", 25}});
    const SkillBuff& trap = PutOn<SkillBuff_DebufTrap>(*m_hunter, {}, 4000);
    Wait(1000);
    SkillServicesBase& services = *m_hunter->GetSkillManager().GetSkillServices();
    // Puts the same trap on again from a copy of its data. The buff is renewed in place, so the
    // reference above stays good.
    services.CreateUpdateSkillBuff(SkillBuffTransfer(services.GetBuffList().front()), {}, {});
    // The resistance applies to the full 4,000 ms again. Applied to the shortened time, it would
    // leave 2,250.
    EXPECT_EQ(trap.TrackableRemainingTime(0), 3000);
    EXPECT_EQ(trap.TrackableTotalTime(0), 4000);
}

// A trap between players is shortened once, and then holds without a gap.
struct DuelBuffs : BuffFixture {
    DuelBuffs() : BuffFixture({.gameEngine = {{"pvpCrowdControlDurationMultiplier", 0.35f}}}) {}
};

TEST_F(DuelBuffs, ATrapHoldsForItsWholeShortenedTime) {
    // The multiplier counts in games between players: 4,000 * 0.35 = 1,400 ms. Shortened twice,
    // the trap would let go before 500.
    gEngine->GetGameInfo()->SetJoinedGameIsPvP(true);
    m_world.Record("player", {{"Class", "Player"}, {"characterLife", 100}, {"combatManagerRecord", "rules"}});
    Character& bearer = Place("player", 0, 0);
    PutOn<SkillBuff_DebufTrap>(bearer, {}, 4000, &Place("player", 1, 0));
    // The loop waits after each check, so the first one sees the trap just put on. It goes on to
    // the full 4,000 ms to catch a hold that comes back.
    for (int ms = 0; ms < 4000; ms += 100, Wait(100)) {
        // The last pulse ends up to two tenths of a second early.
        if (ms < 1200 || ms >= 1400) EXPECT_EQ(GetHold(bearer, Type::Trap) > 0, ms < 1200) << ms << " ms";
    }
}

TEST_F(SkillBuffs, ItsReplicaRollsTheSameNumbers) {
    const SkillBuff& debuff = PutOn<SkillBuff_Debuf>(*m_hunter, {}, 4000);
    std::vector<SkillBuffReplica> replicas;
    m_hunter->GetSkillManager().GetSkillBuffReplica(replicas);
    // The beast plays the part of the same character on another machine. With equal seeds both
    // sides roll alike without sending their results.
    SkillManager& copy = PlaceBeast(0, 5).GetSkillManager();
    copy.SetSkillBuffReplica(replicas);
    EXPECT_EQ(copy.GetBuffSkill().at(debuff.GetObjectName()).buff->GetSeed(), debuff.GetSeed());
}

}  // namespace
}  // namespace GAME
