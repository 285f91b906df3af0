/*
 * Checks the helpers that an AI state offers to the states built on it: finding friends, foes,
 * barriers and the closest placed thing, judging the reach of a skill, and moving to where it can
 * be used. The Hunter's states make these callable from outside and do nothing on their own but
 * note a used skill, so whatever changes comes from the helper. Things are mostly placed along one
 * line to the east of the hunter, which turns distances into plain numbers. Shot can be used from
 * one side only and so forces the hunter to look for another place.
 */
#include <cmath>

#include "engine/world/World.h"
#include "game/character/controller/ControllerAI.h"
#include "game/character/controller/ControllerAIStateT.h"
#include "game/skills/Skill.h"
#include "game/world/DynamicBarrier.h"
#include "tests/character/ActingFixture.h"

namespace GAME {

using testing::ElementsAre;
using testing::IsEmpty;

// Needs to see its target, which can be seen from the east only.
class Shot : public Skill {
    GAME_CLASS(Shot)
public:
    float GetRange() const override { return 10; }
    bool GetRequiresLOS() const override { return true; }
    // The question by id is always answered with no, so a yes can come only from the two that
    // compare places.
    bool IsTargetInLOS(const Character&, unsigned) const override { return false; }
    bool IsTargetInLOS(const Character& user, const WorldVec3& to) const override {
        return IsTargetInLOS(user.GetCoords(), to);
    }
    bool IsTargetInLOS(const WorldVec3& from, const WorldVec3& to) const override {
        // Points from the target to the shooter. Its x must be more than half its length, which
        // means within 60 degrees of east. For a target 5 metres west it is (5, 0, 0), and 5 > 2.5
        // passes; for one 20 metres north it is (0, 0, -20), and 0 > 10 fails.
        const Vec3 way = from - to;
        return s_isOpen && way.x > 0.5f * way.Length();
    }
    // Shared by all shots and not reset between tests, so a test that depends on it has to set it
    // first.
    inline static bool s_isOpen = true;
};
REGISTER_CLASS(Shot, Skill)

class Hunter : public ControllerAI {
    GAME_CLASS(Hunter)
public:
    class State final : public ControllerAIStateT<Hunter, Character> {
    public:
        using ControllerAIStateT::ControllerAIStateT;
        using ControllerAIStateT::FindAlliesInSight;
        using ControllerAIStateT::FindAlliesOfType;
        using ControllerAIStateT::FindEnemiesInSight;
        using ControllerAIStateT::GetClosest;
        using ControllerAIStateT::IsBarrierBlocking;
        using ControllerAIStateT::UseSkill;
        void OnBegin() override {}
        void OnEnd() override {}
        void OnUpdate(int) override {}
        void SkillUsed(unsigned skillId) override { usedSkill = skillId; }
        unsigned usedSkill = 0;
    };

    void RegisterStates() override {
        // The helpers change state by name, so each name they may ask for has to be there. All
        // four are objects of the same class, each with its own usedSkill.
        for (const char* name : {"Idle", "Stunned", "Return", "RepositionForAttack"}) AddState(name, new State(this));
    }
    void InitializeStates() override { SetState("Idle"); }
    bool CanMove() override { return canMove; }
    // The cast holds because RegisterStates adds no other class. The reference names the state of
    // this moment, so fetch it again after a change of state.
    State& GetState() const { return static_cast<State&>(*GetExecutingState()); }

    bool canMove = true;
};
REGISTER_CLASS(Hunter, ControllerAI)

class ControllerAIStateTest : public ActingFixture {
protected:
    ControllerAIStateTest() {
        m_world.Record("hunter", {{"Class", "Hunter"}, {"ViewDistance", 20}});
        m_world.Record("camp/dog", {{"Class", "Character"}, {"characterLife", 10}, {"myFaction", "survivors"}});
        m_world.Record("shot", {{"Class", "Shot"}});
        m_character = &SpawnOf("survivors", 0);
        m_hunter = &GiveMind<Hunter>(*m_character, "hunter");
    }

    // So many metres to the east.
    template <class T = Character>
    T& SpawnOf(const char* faction, float east) {
        // The record counts beasts as enemies, while its own faction is up to the caller.
        return Spawn<T>({{"myFaction", faction}, {"factionBeasts", -100}}, {"Run"},
                        TestWorld::kMiddle + Vec3{east, 0, 0});
    }

    Character* m_character;
    Hunter* m_hunter;
};

TEST_F(ControllerAIStateTest, SeesFriendsAndFoes) {
    Character& friendly = SpawnOf("survivors", 5);
    Character& wolf = SpawnOf("beasts", -5);
    // At 50 metres it is beyond the view distance of 20 and must stay out of both lists.
    SpawnOf("beasts", 50);
    Character& dog = m_world.Spawn<Character>("camp/dog");
    Character& hiding = SpawnOf("beasts", 3);
    m_world.Frame();
    const Hunter::State& state = m_hunter->GetState();
    // The null entry shows that the search empties the list before it fills it.
    std::vector<Character*> found{nullptr};
    state.FindAlliesInSight(found);
    EXPECT_THAT(found, ElementsAre(&friendly, &dog));
    state.FindEnemiesInSight(found);
    EXPECT_THAT(found, ElementsAre(&wolf, &hiding));
    hiding.SetInvisible(true);
    state.FindEnemiesInSight(found);
    EXPECT_THAT(found, ElementsAre(&wolf));
    // Either kind of slash matches the record's name, but a different capital letter, as in the
    // next search, does not.
    state.FindAlliesOfType(found, "camp\\dog");
    EXPECT_THAT(found, ElementsAre(&dog));
    state.FindAlliesOfType(found, "Camp/dog");
    EXPECT_THAT(found, IsEmpty());
}

TEST_F(ControllerAIStateTest, OnlyAHostileBarrierBlocksTheWay) {
    Character& wolf = SpawnOf("beasts", 15);
    const unsigned id = wolf.GetObjectId();
    const Hunter::State& state = m_hunter->GetState();
    // It stands right in the way, between the hunter and the wolf at 15, but belongs to the
    // hunter's own side.
    SpawnOf<DynamicBarrier>("survivors", 4);
    m_world.Frame();
    EXPECT_EQ(state.IsBarrierBlocking(id), nullptr);
    // The farther one is made first, so that returning the first one found would give the wrong
    // answer.
    auto& far = SpawnOf<DynamicBarrier>("beasts", 10);
    auto& near = SpawnOf<DynamicBarrier>("beasts", 7);
    m_world.Frame();
    EXPECT_EQ(state.IsBarrierBlocking(id), &near);
    EXPECT_EQ(state.IsBarrierBlocking(near.GetObjectId()), nullptr) << "it is the target";
    // A dead barrier no longer counts, and the next one behind it takes its place.
    near.SetLifeState(LifeState::Dead);
    EXPECT_EQ(state.IsBarrierBlocking(id), &far);
    far.SetLifeState(LifeState::Dead);
    EXPECT_EQ(state.IsBarrierBlocking(id), nullptr);
}

TEST_F(ControllerAIStateTest, FindsTheClosestPlacedThing) {
    SpawnOf("beasts", 8).SetUniqueID({{1, 0, 0, 0}});
    SpawnOf("beasts", 4).SetUniqueID({{2, 0, 0, 0}});
    const Hunter::State& state = m_hunter->GetState();
    // The result is a position in the list and not an id. Nothing has the first id, the second is
    // 8 metres away and the third 4, so the answer is 2. With nothing found it is -1.
    EXPECT_EQ(state.GetClosest({{{9, 0, 0, 0}}, {{1, 0, 0, 0}}, {{2, 0, 0, 0}}}), 2);
    EXPECT_EQ(state.GetClosest({{{9, 0, 0, 0}}}), -1);
}

TEST_F(ControllerAIStateTest, KnowsWhetherASkillReaches) {
    const unsigned shot = m_world.Make<Shot>("shot").GetObjectId();
    Character& wolf = SpawnOf("beasts", 0);
    // Measured between the edges of the two bodies, hence both radii. The checks lie one
    // centimetre to either side of the limit.
    const float reach = 10 + m_character->GetRadius() + wolf.GetRadius() + 0.5f;  // half a metre doesn't matter
    Hunter::State& state = m_hunter->GetState();
    const auto isClose = [&](float distance) {
        wolf.SetCoords(WorldCoords(m_world.At(TestWorld::kMiddle.x + distance, TestWorld::kMiddle.z)));
        return state.CloseEnoughToUseSkill(wolf.GetObjectId(), shot);
    };
    EXPECT_TRUE(isClose(reach - 0.01f));
    EXPECT_FALSE(isClose(reach + 0.01f));
    // A skill or an enemy that doesn't exist counts as out of reach and is reported in the log.
    EXPECT_FALSE(state.CloseEnoughToUseSkill(wolf.GetObjectId(), 4711));
    EXPECT_TRUE(m_world.HasLogged("ControllerAIState::CloseEnoughToUseSkill() - invalid skill used by character1.  "));
    EXPECT_FALSE(state.CloseEnoughToUseSkill(4711, shot));
    EXPECT_TRUE(m_world.HasLogged("invalid enemy being attacked by character1, target id 4711"));
}

TEST_F(ControllerAIStateTest, GoesWhereItSeesItsTarget) {
    Shot::s_isOpen = true;
    const unsigned shot = m_world.Make<Shot>("shot").GetObjectId();
    const auto shootAt = [&](const WorldVec3& target) {
        // Each try starts again from Idle, as the one before may have left it. The skill goes into
        // the state's data as well as into the call.
        m_hunter->SetState("Idle", {/*enemyId=*/0, /*allyId=*/0, shot, /*pointOfInterest=*/{}});
        Hunter::State& state = m_hunter->GetState();
        // The Idle state is the same object each time and would still hold the skill from an
        // earlier try.
        state.usedSkill = 0;
        state.UseSkill(0, target, shot, 1, {});
        // True only if the skill was used at once; setting off for a better place gives false.
        return state.usedSkill == shot;
    };
    const WorldVec3 north = m_world.At(TestWorld::kMiddle.x, TestWorld::kMiddle.z + 20);
    EXPECT_TRUE(shootAt(m_world.At(TestWorld::kMiddle.x - 5, TestWorld::kMiddle.z))) << "it sees that from here";
    EXPECT_FALSE(shootAt(north));
    EXPECT_TRUE(m_hunter->IsInState("Idle"));
    EXPECT_EQ(m_character->GetActionState(), ActionState::Move);
    // Time enough to finish the walk, so that the place below is where it came to rest.
    m_world.Frames(400);
    const Vec3 way = m_character->GetCoords() - north;
    EXPECT_NEAR(way.Length(), 10, 0.1f) << "as far off as the skill reaches";
    // More than half of the 10 metres, just as the shot demands of x.
    EXPECT_GT(way.x, 5);
    // The hunter came from the south, so a place north of the target would have meant walking
    // round it.
    EXPECT_LT(way.z, 0.1f) << "on its own side of the target";

    // Now no place will do. A hunter that can move changes to repositioning, and one that can't
    // goes back.
    Shot::s_isOpen = false;
    EXPECT_FALSE(shootAt(north));
    EXPECT_TRUE(m_hunter->IsInState("RepositionForAttack"));
    m_hunter->canMove = false;
    EXPECT_FALSE(shootAt(north));
    EXPECT_TRUE(m_hunter->IsInState("Return"));
}

TEST_F(ControllerAIStateTest, AStunTellsItsLength) {
    m_hunter->StunMe(3000);
    EXPECT_TRUE(m_hunter->IsInState("Stunned"));
    // The length must get into the new state's data unchanged, still in milliseconds.
    EXPECT_EQ(m_hunter->GetCurrentStateData().GetStunMs(), 3000);
}

}  // namespace GAME
