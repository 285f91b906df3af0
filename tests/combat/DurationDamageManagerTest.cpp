/*
 * Tests damage and effects that last: how they are added, stacked, dealt tick by tick, ended and
 * sent to another machine. A Victim notes what its DurationDamageManager does to it, and the tests
 * follow the order that the manager needs, which is to add, call EndAttack and then Tick. A long
 * random run compares the manager with PlainDurationDamage, a second form of the same rules.
 * Encode and Decode carry replicas through real packet buffers, and the last tests feed the
 * manager with odd, cut and damaged ones.
 */
#include <gtest/gtest.h>

#include <array>
#include <bit>
#include <cmath>
#include <limits>
#include <variant>

#include "engine/core/Random.h"
#include "engine/network/NetPacket.h"
#include "engine/network/NetPacketBuffers.h"
#include "game/character/Character.h"
#include "game/character/controller/ControllerCombat.h"
#include "game/combat/CombatFilter.h"
#include "game/combat/CombatManager.h"
#include "game/combat/duration/DurationDamageManager.h"
#include "game/combat/duration/DurationDamageReplication.h"
#include "tests/TestWorld.h"
#include "tests/combat/PlainDurationDamage.h"

using namespace GAME;
using enum CombatAttributeType;

namespace {

// Somebody with a combat manager of his own, whom damage only touches.
class Victim : public Character, public CombatFilter {
    GAME_CLASS(Victim)
public:
    Victim() {
        combat.AssignParent(this);
        // As a filter of its own combat manager the victim sees each damage on its way, which is
        // how dealt gets filled.
        combat.AddCombatFilter(this);
    }

    bool IsAlive() const override { return isAlive; }
    void StartDamageEffect(CombatAttributeType type) override {
        effects += "+" + std::to_string(static_cast<int>(type));
    }
    void StopDamageEffect(CombatAttributeType type) override {
        effects += "-" + std::to_string(static_cast<int>(type));
    }
    void CombatExertInfluenceFear(int ms) override { influences += "fear " + std::to_string(ms); }
    void CombatExertInfluenceConfusion(int ms) override { influences += "confusion " + std::to_string(ms); }
    float ModifyDamage(float damage, CombatAttributeType) override {
        dealt.push_back(damage);
        // Nothing is left of the damage after it is noted, so a victim doesn't lose life and a
        // long test can't kill it.
        return 0;
    }

    // What one frame of that length does.
    float Tick(int ms) {
        dealt.clear();
        // Only the lasting damages are updated, not the whole combat manager, so nothing else can
        // deal damage in a tick.
        overTime.Update(ms);
        float sum = 0;
        for (const float damage : dealt) sum += damage;
        return sum;
    }
    std::vector<int> GetDurations() const {
        std::vector<DurationDamageManager::DamageData> data;
        overTime.GetDamageData(data);
        std::vector<int> durations;
        for (const auto& record : data) durations.push_back(record.duration);
        return durations;
    }

    CombatManager combat;
    // Refers into combat and therefore has to be declared after it, as members are initialised in
    // the order of their declaration.
    DurationDamageManager& overTime = combat.GetDurationDamageMgr();
    std::vector<float> dealt;
    std::string effects, influences;
    bool isAlive = true;
};
REGISTER_CLASS(Victim, Character)

const std::vector<float> kMagnitudes = {100, 50, 25};

struct DurationDamageManagerTest : testing::Test {
    DurationDamageManagerTest() { world.Record("victim", {{"Class", "Victim"}}); }

    // The magnitudes must equal kMagnitudes, which the plain form is built with, or the two forms
    // would stack damages differently.
    TestWorld world{{.gameEngine = {{"damageMagnitude", {100, 50, 25}}, {"critStyle", {"crit1", "crit2"}}}}};
};

// --- Replicas --------------------------------------------------------------------------------------------------------

std::string Describe(const DurationDamageGroups& groups) {
    std::string text;
    for (const auto& group : groups) {
        text += "[";
        for (const DurationDamageInfo& info : group) {
            char line[120];
            // %a prints the exact bits of the two amounts, so equal texts mean equal values and
            // not just equal rounded ones.
            snprintf(line, sizeof line, "%a %a %g %u/%u;", info.effective, info.base, info.duration, info.sourceId,
                     info.skillId);
            text += line;
        }
        text += "]";
    }
    return text;
}

using Bytes = std::vector<unsigned char>;

template <class Replication>
Bytes Encode(const Replication& replication) {
    NetPacket packet{PACKET_TYPE{200}};
    NetPacketOutBuffer buffer(&packet);
    replication.Write(buffer);
    // Done gives the number of bytes written, so the result holds what the replication wrote and
    // nothing behind it.
    return {packet.GetOutBuffer(), packet.GetOutBuffer() + buffer.Done()};
}

template <class Replication>
bool Decode(Bytes bytes, Replication& replication) {
    // Declared outside the block so that it outlives the buffer, whose life ends before the
    // outcome is read from here.
    NetPacketHeader header;
    {
        NetPacketInBuffer buffer(&header, bytes.data(), static_cast<int>(bytes.size()));
        replication.Read(buffer);
    }
    // Bytes left over count as a failure too, so a reader that stops early doesn't pass.
    return !header.failed && header.unread == 0;
}

// Everything that acts on one character, as another machine gets it.
void Replicate(const Victim& from, Victim& to) {
    std::vector<DurationDamageReplication> damages, receivedDamages;
    std::vector<FixedDurationDamageReplication> fixed, receivedFixed;
    from.overTime.GetDamageReplica(damages);
    from.overTime.GetFixedDamageReplica(fixed);
    // A failed ASSERT leaves only this function, so the caller goes on with a copy that has
    // received nothing.
    for (const auto& damage : damages) ASSERT_TRUE(Decode(Encode(damage), receivedDamages.emplace_back()));
    for (const auto& value : fixed) ASSERT_TRUE(Decode(Encode(value), receivedFixed.emplace_back()));
    to.overTime.SetDamageReplica(receivedDamages);
    to.overTime.SetFixedDamageReplica(receivedFixed);
}

// --- Tests -----------------------------------------------------------------------------------------------------------

// Two attackers burn and slow somebody in any way; a second machine joins now and then. Each tick deals what the plain
// form of the rules deals, to the last bit.
TEST_F(DurationDamageManagerTest, DealsWhatThePlainFormDeals) {
    for (unsigned seed = 1; seed <= 60; ++seed) {
        SCOPED_TRACE(seed);
        // Each choice of a run comes from this one generator, so the seed and step in the trace
        // are enough to repeat a failure.
        RandomUniform random(seed * 7919);
        const auto pick = [&random](unsigned max) { return random.IGenerate(0, max); };
        Victim* victim = &world.Make<Victim>("victim");
        // Burns are kept apart for each attacker, so there are two plain records, while the slows
        // of both attackers share plainSlow.
        std::vector<PlainDurationDamage> plain(2, PlainDurationDamage(kMagnitudes));
        PlainDurationDamage plainSlow(kMagnitudes);

        for (int step = 0; step < 150; ++step) {
            SCOPED_TRACE(step);
            const unsigned attacker = pick(1);
            switch (pick(5)) {
                case 0:
                case 1:
                case 2:  // an attack with some damages from items and skills
                    victim->overTime.BeginNewAttack(ParametersCombatStyle::Melee);
                    // Attackers have the ids 1 and 2, and the comparison of replicas below takes
                    // the 1 off again to find the plain record.
                    victim->overTime.SetAttacker(attacker + 1);
                    for (unsigned i = pick(3); i > 0; --i) {
                        const unsigned source = pick(2), skill = 10 + pick(1);
                        // Two declarators are initialised from left to right, so the damage is
                        // drawn before the seconds. Drawn inside the argument list, their order
                        // would be left to the compiler.
                        const float damage = random.FGenerate(1, 50), seconds = random.FGenerate(0.05f, 3);
                        victim->overTime.AddDamage(Fire, damage, seconds, source, skill, 1);
                        plain[attacker].Add(damage, seconds, source, skill, 1);
                    }
                    if (pick(2) == 0) {
                        const float slow = random.FGenerate(1, 50), seconds = random.FGenerate(0.05f, 2);
                        victim->overTime.AddFixedDamage(RunSpeed, slow, seconds, 0, 0);
                        plainSlow.AddFixed(slow, seconds);
                    }
                    victim->overTime.EndAttack();
                    plain[attacker].EndAttack();
                    plainSlow.EndAttack();
                    break;
                case 3:
                    if (pick(20) == 0) {  // another machine sees the character for the first time
                        Victim& copy = world.Make<Victim>("victim");
                        Replicate(*victim, copy);
                        std::vector<PlainDurationDamage> plainCopy(2, PlainDurationDamage(kMagnitudes));
                        // The plain records go through their own replicas as well, so that both
                        // forms carry on from the state that a newcomer gets and not from the
                        // fuller one of before.
                        for (int i = 0; i < 2; ++i) {
                            for (const auto& group : plain[i].GetReplica()) {
                                for (const auto& info : group) plainCopy[i].AddReplica(info);
                            }
                        }
                        PlainDurationDamage slowCopy(kMagnitudes);
                        for (const auto& group : plainSlow.GetReplica()) {
                            for (const auto& info : group) slowCopy.AddReplica(info);
                        }
                        victim = &copy;
                        plain = plainCopy;
                        plainSlow = slowCopy;
                    } else if (pick(20) == 0) {
                        victim->overTime.RemoveAllDamages();
                        plain.assign(2, PlainDurationDamage(kMagnitudes));
                        plainSlow = PlainDurationDamage(kMagnitudes);
                    }
                    break;
                default: {
                    const int ms = static_cast<int>(pick(350));
                    victim->Tick(ms);
                    std::vector<float> expected;
                    for (PlainDurationDamage& record : plain) {
                        const float damage = record.Advance(ms);
                        if (damage > 0) expected.push_back(damage);
                        // A record whose time is up starts afresh, so nothing of it can weigh on
                        // what is added later.
                        if (record.GetDurationMs() == 0) record = PlainDurationDamage(kMagnitudes);
                    }
                    plainSlow.Advance(ms);
                    if (plainSlow.GetDurationMs() == 0) plainSlow = PlainDurationDamage(kMagnitudes);
                    std::ranges::sort(expected);
                    std::ranges::sort(victim->dealt);  // the records may stand in another order
                    // Floats are compared exactly on purpose: both forms have to reach the same
                    // bits, so even a changed order of sums in one of them may fail here.
                    ASSERT_EQ(victim->dealt, expected);
                }
            }
            std::vector<int> durations = victim->GetDurations(), expected;
            for (const PlainDurationDamage& record : {plain[0], plain[1], plainSlow}) {
                if (record.GetDurationMs() > 0) expected.push_back(record.GetDurationMs());
            }
            std::erase(durations, 0);  // too short to act
            std::ranges::sort(durations);
            std::ranges::sort(expected);
            ASSERT_EQ(durations, expected);
            ASSERT_EQ(victim->overTime.GetFixedDamage(RunSpeed), plainSlow.GetCurrentValue());

            std::vector<DurationDamageReplication> replicas;
            victim->overTime.GetDamageReplica(replicas);
            for (const auto& replica : replicas) {
                ASSERT_EQ(Describe(replica.groups), Describe(plain[replica.attackerId - 1].GetReplica()));
            }
        }
    }
}

TEST_F(DurationDamageManagerTest, CountsTenthsOfASecond) {
    struct Case {
        float seconds;
        int duration;
    };
    // Time is cut down to whole tenths, so 0.25 s become 200 ms and 0.05 s become 0. The huge
    // value stops at 2147483600, the last multiple of 100 that fits an int.
    for (const Case& test : {Case{0.05f, 0}, {0.25f, 200}, {3, 3000}, {1e30f, 2147483600}}) {
        Victim& victim = world.Make<Victim>("victim");
        victim.overTime.AddDamage(Fire, 20, test.seconds, 1, 1, 1);
        EXPECT_EQ(victim.Tick(150), 0) << "an attack acts when it has ended";
        // The same source and skill come twice, yet the duration below is that of one: equal
        // damages don't add up their times. The 150 ms before the end of the attack took nothing
        // off either.
        victim.overTime.AddDamage(Fire, 20, test.seconds, 1, 1, 1);
        victim.overTime.EndAttack();
        EXPECT_EQ(victim.GetDurations(), std::vector{test.duration});
    }

    Victim& victim = world.Make<Victim>("victim");
    victim.overTime.AddDamage(Fire, 20, 0.4f, 1, 1, 1);
    victim.overTime.EndAttack();
    EXPECT_EQ(victim.Tick(100), 0) << "exactly 100 ms aren't a tenth yet";
    // 200 ms have now gone by, and two tenths of 20 a second make 4. Of the 0.4 s just two tenths
    // remain, so the long tick after this can deal only 4 more.
    EXPECT_EQ(victim.Tick(100), 4);
    EXPECT_EQ(victim.Tick(1000), 4) << "no more than there is";
    EXPECT_TRUE(victim.GetDurations().empty());
}

TEST_F(DurationDamageManagerTest, TakesNothingThatCantAct) {
    Victim& victim = world.Make<Victim>("victim");
    constexpr float kNan = std::numeric_limits<float>::quiet_NaN();
    const auto tryAll = [&] {
        victim.overTime.AddDamage(Fire, 10, 1, 1, 1, 1);
        victim.overTime.AddFixedDamage(Stun, 1, 1, 0, 0);
        victim.overTime.EndAttack();
        return victim.GetDurations().size();
    };
    // Zero, negative and undefined numbers are each tried as an amount or a time. Nothing is
    // checked at once, because a leftover would raise the counts below.
    for (const auto& [value, seconds] :
         {std::pair{0.0f, 1.0f}, {1.0f, 0.0f}, {-1.0f, 1.0f}, {kNan, 1.0f}, {1.0f, kNan}}) {
        victim.overTime.AddDamage(Fire, value, seconds, 1, 1, 1);
        victim.overTime.AddFixedDamage(Stun, value, seconds, 0, 0);
    }
    victim.isAlive = false;
    EXPECT_EQ(tryAll(), 0) << "dead";
    victim.isAlive = true;
    victim.SetInvincible(true);
    EXPECT_EQ(tryAll(), 0) << "invincible";
    victim.SetInvincible(false);
    // One burn and one stun make 2, which also shows that none of the refused ones above was
    // stored.
    EXPECT_EQ(tryAll(), 2);
}

// The controller hears which of the effects that its character can't help holds at the moment.
class Mind : public ControllerCombat {
    GAME_CLASS(Mind)
public:
    void BeginStun() override { log += "+stun"; }
    void EndStun() override { log += "-stun"; }
    void BeginSleep() override { log += "+sleep"; }
    void EndSleep() override { log += "-sleep"; }
    void BeginImmobilize() override { log += "+immobilize"; }
    void EndImmobilize() override { log += "-immobilize"; }
    std::string log;
};
REGISTER_CLASS(Mind, ControllerCombat)

TEST_F(DurationDamageManagerTest, OneInvoluntaryEffectHoldsAtATime) {
    world.Record("mind", {{"Class", "Mind"}});
    Victim& victim = world.Make<Victim>("victim");
    Mind& mind = world.Make<Mind>("mind");
    victim.SetControllerId(mind.GetObjectId());
    // Clears the log of the controller but not the influences, which therefore pile up over the
    // whole test.
    const auto happens = [&](int ms) {
        mind.log.clear();
        victim.Tick(ms);
        return mind.log;
    };
    victim.overTime.AddFixedDamage(Stun, 1, 2, 0, 0);
    victim.overTime.AddFixedDamage(Immobilize, 1, 1, 0, 0);
    victim.overTime.AddFixedDamage(Fear, 1, 3, 0, 0);
    victim.overTime.AddFixedDamage(Confusion, 1, 2.5f, 0, 0);
    victim.overTime.EndAttack();
    EXPECT_EQ(happens(1001), "+immobilize");
    // The stun has waited behind the immobilizing, but its time has run all along. By the end of
    // this tick 2000 ms are used up, so the next one finds it over.
    EXPECT_EQ(happens(999), "-immobilize+stun");
    EXPECT_EQ(victim.influences, "") << "nobody is frightened while he can't move";
    EXPECT_EQ(happens(101), "-stun");
    // Confusion lasts 2500 ms, of which 2000 had passed before this tick, so it is exerted for the
    // remaining 500.
    EXPECT_EQ(victim.influences, "confusion 500");
    happens(500);
    happens(1);
    // 2601 ms had passed before the last tick, and 26 whole tenths of them count, so fear has 3000
    // - 2600 = 400 ms left. Each influence stands here once, so it isn't exerted again in later
    // ticks.
    EXPECT_EQ(victim.influences, "confusion 500fear 400");

    struct Case {
        ParametersCombatStyle style;
        bool wakes;
    };
    using enum ParametersCombatStyle;
    for (const Case& test : {Case{Direct, true},
                             {Melee, true},
                             {Ranged, true},
                             {Retaliation, false},
                             {Debuff, false},
                             {DebuffHit, true},
                             {Reflection, false}}) {
        // Gives each style a fresh sleep, whether or not the style before it has woken the victim.
        victim.overTime.RemoveAllDamages();
        victim.overTime.AddFixedDamage(Sleep, 1, 1, 0, 0);
        victim.overTime.EndAttack();
        victim.overTime.BeginNewAttack(test.style);
        EXPECT_EQ(victim.overTime.GetFixedDamage(Sleep) == 0, test.wakes) << static_cast<int>(test.style);
    }
}

TEST_F(DurationDamageManagerTest, ShowsWhatActs) {
    Victim& victim = world.Make<Victim>("victim");
    victim.overTime.AddDamage(Fire, 10, 0.3f, 1, 1, 1);
    victim.overTime.AddDamage(Poison, 10, 1, 1, 1, 1);
    victim.overTime.AddFixedDamage(RunSpeed, 10, 1, 0, 0);
    victim.overTime.EndAttack();
    // Fire is 6 and Poison is 7, and their effects start with the end of the attack. The slow, 19,
    // shows only after the first tick.
    EXPECT_EQ(victim.effects, "+6+7");
    EXPECT_TRUE(victim.overTime.IsPoisoned());
    victim.Tick(400);
    EXPECT_TRUE(victim.overTime.GetSpeedUpdate());
    victim.Tick(20);
    // The flag tells of a change in the last tick, not of a slow that holds: nothing changed in
    // these 20 ms, though the slow still acts.
    EXPECT_FALSE(victim.overTime.GetSpeedUpdate());
    EXPECT_EQ(victim.effects, "+6+7+19-6");
    victim.overTime.ImDead();
    // Death stops just the effects that still run. Fire had ended by itself and isn't stopped a
    // second time.
    EXPECT_EQ(victim.effects, "+6+7+19-6-7-19");
    EXPECT_FALSE(victim.overTime.IsPoisoned());
    victim.Tick(20);
    EXPECT_TRUE(victim.overTime.GetSpeedUpdate()) << "the slow is gone";
}

// A filter that lets its character's burns end as soon as one hurts.
TEST_F(DurationDamageManagerTest, EndsWhenItsDamageDropsItAll) {
    struct Dispel : CombatFilter {
        explicit Dispel(Victim& victim) : victim(victim) {}
        float ModifyDamage(float damage, CombatAttributeType) override {
            victim.overTime.RemoveAllDamages();
            victim.overTime.AddDamage(Fire, 5, 1, 1, 1, 1);
            victim.overTime.EndAttack();
            return damage;
        }
        Victim& victim;
    };
    Victim& victim = world.Make<Victim>("victim");
    // Taken out and added again below, so that the victim's filter stands behind the dispelling
    // one. That one passes the damage on whole, and the victim notes it.
    victim.combat.RemoveCombatFilter(&victim);
    Dispel dispel(victim);
    victim.combat.AddCombatFilter(&dispel);
    victim.combat.AddCombatFilter(&victim);
    for (const auto type : {Fire, Cold, Poison, Bleeding}) victim.overTime.AddDamage(type, 10, 2, 1, 1, 1);
    victim.overTime.EndAttack();
    // The filter empties and refills the manager in the middle of this update, so the loop over
    // the records mustn't hold on to anything that RemoveAllDamages destroys.
    victim.Tick(150);
    // One tenth of a burn of 10 a second is 1. The other three burns are gone before their turn,
    // and the new one of 5 has to wait for a later tick.
    EXPECT_EQ(victim.dealt, std::vector{1.0f}) << "one was dealt before the others were gone";
    EXPECT_EQ(victim.GetDurations(), std::vector{1000}) << "what came meanwhile has its whole time";
}

TEST_F(DurationDamageManagerTest, TravelsInAFixedForm) {
    Victim& victim = world.Make<Victim>("victim");
    victim.overTime.SetAttacker(0x11);
    victim.overTime.AddDamage(Fire, 20, 0.3f, 0x22, 0x33, 1.5f);
    victim.overTime.AddDamage(Fire, 10, 0.5f, 0, 0x44, 1);
    victim.overTime.AddFixedDamage(Stun, 1, 2, 0, 0);
    victim.overTime.EndAttack();
    std::vector<DurationDamageReplication> damages;
    std::vector<FixedDurationDamageReplication> fixed;
    victim.overTime.GetDamageReplica(damages);
    victim.overTime.GetFixedDamageReplica(fixed);
    ASSERT_EQ(damages.size(), 1);
    ASSERT_EQ(fixed.size(), 1);

    const auto toBytes = [](std::initializer_list<std::variant<unsigned, float>> words) {
        Bytes bytes;
        for (const auto& word : words) {
            std::visit(
                [&bytes](auto value) {
                    // Each word takes four bytes, in the byte order of the machine that runs the
                    // test.
                    const auto bits = std::bit_cast<std::array<unsigned char, 4>>(value);
                    bytes.insert(bytes.end(), bits.begin(), bits.end());
                },
                word);
        }
        return bytes;
    };
    // Amounts travel per tenth of a second and times in tenths, so 20 a second for 0.3 s become
    // 2.0 and 3.0. The weaker burn of 1.0 counts half for 3 tenths beside the stronger one, then
    // whole for the 2 that remain of its 5. Each group starts with its number of entries.
    EXPECT_EQ(Encode(damages[0]), toBytes({6u,   0x11u, 2u,                        //
                                           1u,   2.0f,  2.0f, 3.0f, 0x22u, 0x33u,  //
                                           2u,   0.5f,  1.0f, 3.0f, 0u,    0x44u,  // beside the stronger one
                                           1.0f, 1.0f,  2.0f, 0u,   0x44u}));
    // A fixed effect names no attacker, and its amount of 1 isn't divided into tenths as damage
    // is. Only its 2 s become 20.
    EXPECT_EQ(Encode(fixed[0]), toBytes({42u, 1u, 1u, 1.0f, 1.0f, 20.0f, 0u, 0u}));
}

TEST_F(DurationDamageManagerTest, SurvivesWhatOthersSend) {
    const auto accepts = [this](unsigned type, DurationDamageInfo info) {
        Victim& victim = world.Make<Victim>("victim");
        // The same entry goes in as a damage and as a fixed effect, so a refusal means that both
        // ways have turned it down.
        victim.overTime.SetDamageReplica({{type, 1, {{info}}}});
        victim.overTime.SetFixedDamageReplica({{type, {{info}}}});
        return !victim.GetDurations().empty();
    };
    constexpr float kInfinity = std::numeric_limits<float>::infinity();
    // Types from 1 to 63 are taken, so 0 and 64 are the nearest ones outside. The second number
    // may be 0, while the first must be more than that.
    EXPECT_TRUE(accepts(63, {1, 0, 1}));
    EXPECT_FALSE(accepts(0, {1, 1, 1}));
    EXPECT_FALSE(accepts(64, {1, 1, 1}));
    // One number is wrong in each entry: an amount below its limit, a time shorter than one tenth,
    // or a value that isn't finite.
    for (const DurationDamageInfo& info : {DurationDamageInfo{0, 1, 1},
                                           {-1, 1, 1},
                                           {1, -1, 1},
                                           {1, 1, 0.9f},
                                           {1, 1, -5},
                                           {kInfinity, 1, 1},
                                           {1, kInfinity, 1},
                                           {1, 1, kInfinity},
                                           {1, 1, std::nanf("")}}) {
        EXPECT_FALSE(accepts(6, info)) << info.base << " " << info.effective << " " << info.duration;
    }

    Bytes whole = Encode(DurationDamageReplication{6, 1, {{{1, 1, 5}, {2, 2, 5}}, {{3, 3, 3}}}});
    // Each shorter piece has to fail, the empty one included, so a count can't promise entries
    // that never arrive.
    for (size_t length = 0; length < whole.size(); ++length) {
        DurationDamageReplication read;
        EXPECT_FALSE(Decode({whole.begin(), whole.begin() + length}, read)) << length;
    }
    RandomUniform random(5);
    for (int i = 0; i < 2000; ++i) {
        Bytes damaged = whole;
        // The right side of an assignment is evaluated first, so the new byte is drawn before its
        // place, and seed 5 gives the same damage in each run.
        for (int j = 0; j < 3; ++j) damaged[random.Next() % damaged.size()] = static_cast<unsigned char>(random.Next());
        DurationDamageReplication read;
        if (!Decode(damaged, read)) continue;
        Victim& victim = world.Make<Victim>("victim");
        victim.overTime.SetDamageReplica({read});
        // No result is expected here. Whatever was decoded, however odd its numbers, has to get
        // through being set and one tick.
        victim.Tick(150);
        ObjectManager::DestroyObject(&victim);
    }
}

}  // namespace
