// Everything at once: the faults of monsters lie where their features meet.
#include <algorithm>
#include <map>

#include "engine/core/Random.h"
#include "game/character/AnimationSet.h"
#include "game/foundation/GameEvents.h"
#include "game/items/Item.h"
#include "tests/monsters/FightingFixture.h"

namespace GAME {

using testing::AnyOf;

// Pits a pack of monsters against one player and throws random afflictions, wounds and quest
// orders at them, round after round. The test's parameter seeds both the fixture and the dice. The
// constructor records the skills and the cast animation, which SpawnPack then refers to by name,
// so it has to come first. After the last round the player is moved out of reach, and the pack
// must come to rest, with one item for each of the dead and no order reported twice.
class MonsterBrawlTest : public FightingFixture, public testing::WithParamInterface<unsigned> {
protected:
    MonsterBrawlTest() : FightingFixture(GetParam()), m_dice(GetParam()) {
        // The callback comes at 5 of 15, so a blow can break into a cast before it as well as
        // after it.
        m_world.Record("cast.anm", {{"length", 15}, {"callbackNames", "RightHandHit"}, {"callbackFrames", 5}});
        m_world.Record("arrow",
                       {{"Class", "ProjectileArrowLike"}, {"projectileVelocity", 20}, {"projectileDistance", 15}});
        m_world.Record("shot", {{"Class", "Skill_AttackProjectile"},
                                {"skillMaxLevel", 1},
                                {"distanceProfile", "Long"},
                                {"skillProjectileName", "arrow"},
                                {"offensivePhysicalMin", 5}});
        m_world.Record(
            "heal",
            {{"Class", "Skill_GiveBonus"}, {"skillMaxLevel", 1}, {"distanceProfile", "Long"}, {"skillLifeBonus", 3}});
        m_world.Record("rage", {{"Class", "Skill_BuffSelfDuration"}, {"skillMaxLevel", 1}, {"skillActiveDuration", 2}});
    }

    // Of four, two bite, one of them as a leader; one shoots; one heals and buffs itself.
    void SpawnPack(int count) {
        // Every body knows all three skills; the entries of its kind decide which of them it is
        // told to use. All of them drop a coin, which lets the test compare the items with the
        // dead.
        const Entries body = Join(kDropsCoin, {{"combatManagerRecord", "rules"},
                                               {"unarmedEmoteAnimation1", "clip.anm"},
                                               {"unarmedSpecialAnimation1", "clip.anm"},
                                               {"unarmedSpellCastAnimation1", "cast.anm"},
                                               {"unarmedBuffSelfAnimation1", "cast.anm"},
                                               {"unarmedBuffOtherAnimation1", "cast.anm"},
                                               {"skillName2", "shot"},
                                               {"skillLevel2", "1"},
                                               {"skillName3", "heal"},
                                               {"skillLevel3", "1"},
                                               {"skillName4", "rage"},
                                               {"skillLevel4", "1"}});
        const Entries controller{{"randomEmoteMinTime", 1000},   {"randomEmoteMaxTime", 4000}, {"ViewDistance", 30},
                                 {"MaxPursuitDistance", 40},  // each emote starts the pursuit time anew
                                 {"randomRepositionChance", 20}, {"DodgeChance", 20}};
        // Picked by i % 4, so a pack of 16 has four of each kind. A kind's entries are joined to
        // the shared ones, and an empty pair adds nothing.
        const struct {
            Entries body, controller;
        } kinds[] = {
            {{}, {{"FleeBehavior", "FleeOnLowHealth"}}},
            {{{"attackSkillName", "shot"}}, {}},
            {{}, {{"LeaderBehavior", "LeadWhenEnemyIsSeen"}, {"MaxFollowers", 2}}},
            {{{"healSkillName", "heal"}, {"healSkillDelay", 1}, {"buffSelfSkillName", "rage"}},
             {{"healAllyHealthPercentage", 80}, {"BuffSelfBehavior", "WheneverPossible"}}},
        };
        for (int i = 0; i < count; ++i) {
            const auto& kind = kinds[i % std::size(kinds)];
            // Two at a time, on both sides of the middle: i = 0 and 1 stand at 6 and -6, i = 2 and
            // 3 at 7.5 and -7.5, i = 15 at -16.5. As side and kind both depend on whether i is
            // even, the two biting kinds stand on the positive side, the shooters and healers on
            // the other.
            const float x = static_cast<float>(4 + i / 2) * (i % 2 == 0 ? 1.5f : -1.5f);
            m_pack.push_back(&SpawnFighter(Join(controller, kind.controller), x, Join(body, kind.body)));
        }
    }

    // Of the 20 equally likely deeds, ten are afflictions, seven are wounds, one is an order to
    // play an animation and two are orders to move. It doesn't ask whether the monster is alive,
    // so the dying and the dead get their share as well.
    void DoSomethingTo(Monster& monster, const Player& player) {
        using enum CombatAttributeType;
        constexpr CombatAttributeType kAfflictions[] = {Stun,      Sleep,   Trap,      Freeze, Petrify,
                                                        Knockdown, TakeHit, Confusion, Fear,   Immobilize};
        const int deed = m_dice.IGenerate(0, 19);
        // The deed is itself the index, so this limit must stay equal to the number of afflictions
        // listed.
        if (deed < 10) return Afflict(monster, kAfflictions[deed], m_dice.FGenerate(0.1f, 2));
        if (deed < 17) {
            Hurt(monster, m_dice.FGenerate(0, 30));
            // Hurt is given no attacker, so the monster has to be told separately who did it, and
            // its friends are called afterwards.
            monster.UnderAttack(player.GetObjectId());
            monster.DoDistressCall(player.GetObjectId());
            return;
        }
        // Both sorts of order draw from one counter, so no two share a tag and their reports can
        // be counted in one map.
        const std::string tag = std::to_string(m_numOrders++);
        const bool allowsInterrupts = m_dice.IGenerate(0, 1) == 1;
        if (deed == 17) {
            GetController(monster).QuestCommandPlayAnimation(tag, AnimationSet_Type::Special, false, allowsInterrupts);
        } else {
            const float x = m_dice.FGenerate(500, 524), z = m_dice.FGenerate(500, 524);
            GetController(monster).QuestCommandMove(tag, 0, m_world.At(x, z), allowsInterrupts);
        }
    }

    // Someone still in "Dying" isn't at rest, so waiting for this also waits until each death is
    // complete. A living one must be able to move again; for the dead that no longer matters.
    static bool IsAtRest(const Monster& monster) {
        const auto isResting = AnyOf("Idle", "DefendLeader", "Wander", "WanderPause", "Dead");
        return testing::Value(GetState(monster), isResting) && (!monster.IsAlive() || !monster.IsImmobilized());
    }

    // The choice of monster, deed and pause all draw from this one sequence, so a single added
    // draw changes the rest of the brawl for a given seed.
    RandomUniform m_dice;
    // Read until the end of the test, long after some have died, so no kind may have its corpse
    // removed.
    std::vector<Monster*> m_pack;
    int m_numOrders = 0;
};

TEST_P(MonsterBrawlTest, WhenTheBlowsStopAllComeToRest) {
    // References, because the lists fill up while the brawl goes on and are read at its end.
    const auto& moves = m_world.Capture<GameEvent_QuestMoveCompleted>();
    const auto& animations = m_world.Capture<GameEvent_QuestAnimationCompleted>();
    SpawnPack(16);
    Player& player =
        SpawnMainPlayer(0, {{"characterLife", 1e6f}, {"combatManagerRecord", "rules"}, {"actorRadius", 0.5}});
    for (int round = 0; round < 400; ++round) {
        DoSomethingTo(*m_pack[m_dice.IGenerate(0, static_cast<int>(m_pack.size()) - 1)], player);
        // The pause may be 0 frames, so that several deeds can fall into the same frame.
        m_world.Frames(m_dice.IGenerate(0, 12));
    }
    // Shows that the pack did fight and wasn't merely kept busy by the deeds.
    EXPECT_LT(player.GetCurrentLife(), player.GetLifeLimit());
    // More than 500 m from any place a move order can name, against a MaxPursuitDistance of 40.
    player.TeleportToLocation(WorldCoords(m_world.At(900, 900)));

    for (const Monster* monster : m_pack) {
        EXPECT_LT(WaitFor([&] { return IsAtRest(*monster); }), 15000) << GetState(*monster);
    }
    const auto numDead = std::ranges::count_if(m_pack, [](const Monster* monster) { return !monster->IsAlive(); });
    // About 140 of the 400 rounds wound someone, by 15 on average, which makes some 130 damage for
    // each of the 16. Both bounds matter: without any dead or any survivors, half of the checks
    // would be empty.
    EXPECT_GT(numDead, 0);
    EXPECT_LT(numDead, std::ssize(m_pack));
    EXPECT_EQ(std::ssize(FindAll<Item>()), numDead);

    std::map<std::string, int> reports;
    // A second report of the same tag raises its count to 2 and fails. An order without a report
    // is accepted.
    for (const auto& move : moves) EXPECT_EQ(++reports[move.idTag], 1) << move.idTag;
    for (const auto& animation : animations) EXPECT_EQ(++reports[animation.idTag], 1) << animation.idTag;
    EXPECT_FALSE(m_world.HasLogged("not found"));
}

// The end of the range is excluded, so the seeds are 1 to 4.
INSTANTIATE_TEST_SUITE_P(Seeds, MonsterBrawlTest, testing::Range(1u, 5u));

}  // namespace GAME
