/*
 * Runs single actions on characters in the test world and checks the action state, the clips that
 * play and what else they bring about, such as an item taken or a lever used. Act hands an action
 * straight to the character's handler and tells whether it is still running; Watch then steps the
 * world and collects the clips. An action that is over at once is not always a failure, since
 * using a thing is done within its start. Which clips a character owns is chosen when it is
 * spawned, and several tests leave some out on purpose.
 */
#include <memory>

#include "engine/world/World.h"
#include "game/character/AnimationSet.h"
#include "game/character/actions/CharacterActions.h"
#include "game/inventory/Inventory.h"
#include "game/items/Item.h"
#include "game/monsters/npc/Npc.h"
#include "game/player/Player.h"
#include "game/world/FixedActor.h"
#include "tests/character/ActingFixture.h"

namespace GAME {

using testing::ElementsAre;

// Remembers who used it.
class Lever : public FixedActor {
    GAME_CLASS(Lever)
public:
    void RequestToUse(unsigned characterId) override { userId = characterId; }
    // 0 until somebody has used it.
    unsigned userId = 0;
};
REGISTER_CLASS(Lever, FixedActor)

class CharacterActionsTest : public ActingFixture {
protected:
    // Starts the action and tells whether it goes on.
    static bool Act(Character& character, CharacterAction* action) {
        // Enough for the action itself, with no start left over for a follower.
        int budget = 1;
        character.GetActionHandler().Execute(action, budget);
        return character.GetActionHandler().IsActive();
    }

    // The clips that the character plays in the next seconds, each named once for a run of it.
    std::vector<std::string> Watch(const Character& character, int seconds) {
        // Begins with the clip that plays already, so a second call in a row repeats the last name
        // of the first. It looks every 100 ms: a shorter clip can be missed, and a clip that
        // follows itself counts as one run.
        std::vector<std::string> clips{GetClip(character)};
        for (int frame = 0; frame < seconds * 10; ++frame) {
            m_world.Frame(100);
            if (GetClip(character) != clips.back()) clips.push_back(GetClip(character));
        }
        return clips;
    }
};

TEST_F(CharacterActionsTest, WithoutALivingCharacterTheyEndAtOnce) {
    // It owns clips for these actions, so a lack of clips can't be what ends them.
    Character& dead = Spawn({}, {"AttackIdle", "LongIdle", "Chat", "Pickup", "Run"});
    const unsigned npc = Spawn<Npc>().GetObjectId();
    m_world.Frame();
    dead.SetLifeState(LifeState::Dead);
    const WorldVec3 here = dead.GetCoords();
    // The second id belongs to nobody. The dead character's handler runs those actions too,
    // because an action finds its character by id and not by the handler it is in.
    for (const unsigned id : {dead.GetObjectId(), 4711u}) {
        CharacterAction* const actions[] = {
            new IdleAction(id),
            new LongIdleAction(id),
            new MoveToAction(id, here, here, 0, 0, 1, AnimationSet_Type::Run),
            new WalkAction(id, here, here, 0),
            new PickUpAction(id, npc),
            new UseAction(id, npc),
            new AttackAction(id, 0, here, 0, 1, {}),
            new TakeStunAction(id),
            new TakeKnockdownAction(id),
            new TakeHitAction(id),
            new TakeSleepAction(id),
            new ImmobilizeAction(id),
            new TakeTrapAction(id),
            new ChatAction(id, npc),
            new LookAtAction(id, npc),
            new EngageNpcAction(id, npc, false, false),
        };
        for (CharacterAction* action : actions) {
            // Read beforehand, as the action may be deleted by the time Act returns.
            const std::string name = action->ToString();
            EXPECT_FALSE(Act(dead, action)) << name;
        }
    }
    // After all these attempts the character must look untouched: they have to give up before they
    // set a state or play a clip.
    EXPECT_EQ(dead.GetActionState(), ActionState::Unknown);
    EXPECT_EQ(GetClip(dead), "");
}

TEST_F(CharacterActionsTest, IdlingNeverEnds) {
    Character& character = Spawn({}, {"AttackIdle"});
    m_world.Frame();
    EXPECT_TRUE(Act(character, new IdleAction(character.GetObjectId())));
    m_world.Frames(40, 100);
    EXPECT_EQ(GetClip(character), "AttackIdle");
    EXPECT_EQ(character.GetActionState(), ActionState::Idle);
}

TEST_F(CharacterActionsTest, WhoIdlesLongFidgetsNowAndThen) {
    Character& character = Spawn({}, {"IdleTransition", "LongIdle", "Fidget"});
    m_world.Frame();
    EXPECT_TRUE(Act(character, new LongIdleAction(character.GetObjectId())));
    EXPECT_THAT(Watch(character, 3), ElementsAre("IdleTransition", "LongIdle")) << "at least three seconds of it";
    // With at most twenty seconds of idling at a time, two rounds take 40 of the 60 seconds, which
    // leaves room for both fidgets and the start of a third round.
    const std::vector<std::string> clips = Watch(character, 60);
    // Has to end the test when it fails, because five elements are read from the list below.
    ASSERT_GE(clips.size(), 5u) << "at most twenty seconds of it at a time";
    EXPECT_THAT(std::vector(clips.begin(), clips.begin() + 5),
                ElementsAre("LongIdle", "Fidget", "LongIdle", "Fidget", "LongIdle"));
}

TEST_F(CharacterActionsTest, LongIdlingNeedsAClipForIt) {
    Character& still = Spawn({}, {"Fidget"});
    Character& calm = Spawn({}, {"LongIdle"});
    m_world.Frame();
    // A fidget alone is not enough, whereas the long clip alone is: the transition and the fidgets
    // are optional.
    EXPECT_FALSE(Act(still, new LongIdleAction(still.GetObjectId())));
    EXPECT_TRUE(Act(calm, new LongIdleAction(calm.GetObjectId())));
    // 25 seconds are longer than the twenty after which a fidget would be due at the latest.
    EXPECT_THAT(Watch(calm, 25), ElementsAre("LongIdle"));
}

TEST_F(CharacterActionsTest, ATalkFacesThePartnerAndTellsItOfTheEnd) {
    Npc& npc = Spawn<Npc>({}, {}, TestWorld::kMiddle + Vec3{5, 0, 0});
    Character& character = Spawn({}, {"Chat", "Fidget", "LongIdle"});
    const unsigned id = character.GetObjectId();
    m_world.Frame();
    // The partner has to know the character beforehand, otherwise its being forgotten at the end
    // couldn't be seen.
    npc.AddSocialTarget(id);
    EXPECT_TRUE(Act(character, new ChatAction(id, npc.GetObjectId())));
    // The partner stands to the east, so a character that faces it looks along x.
    EXPECT_NEAR(character.GetCoords().GetForward().x, 1, 0.001f);
    EXPECT_THAT(Watch(character, 3), ElementsAre("Chat", "LongIdle", "Fidget", "LongIdle"));
    EXPECT_TRUE(npc.IsChattingWithPlayer(id));
    // Stopping finishes the action, and that is what takes the character off the partner's list.
    // Without it the partner would believe itself in a talk for ever.
    character.GetActionHandler().Stop();
    EXPECT_FALSE(npc.IsChattingWithPlayer(id));
    // Without a partner the talk goes on all the same.
    EXPECT_TRUE(Act(character, new ChatAction(id, 0)));
}

TEST_F(CharacterActionsTest, AMoveBeginsWhereItWasOrdered) {
    Character& character = Spawn({}, {"Run"});
    const unsigned id = character.GetObjectId();
    m_world.Frame();
    // Orders a move from the given start and returns where the character stands right afterwards,
    // before any frame could carry it on.
    const auto moveFrom = [&](const WorldVec3& start) {
        const WorldVec3 end = m_world.At(540, 512);
        EXPECT_TRUE(Act(character, new MoveToAction(id, start, end, 0, 0, 1, AnimationSet_Type::Run)));
        EXPECT_EQ(character.GetActionState(), ActionState::Move);
        return character.GetCoords().GetRegionPosition().x;
    };
    EXPECT_EQ(moveFrom(m_world.At(512, 505)), 512) << "a few steps make no difference";
    // The order of these calls matters, as each begins where the one before left the character.
    // From 512 a start 8 metres away is ignored, while one 18 metres away puts the character
    // there, at 530.
    EXPECT_EQ(moveFrom(m_world.At(520, 512)), 512);
    EXPECT_EQ(moveFrom(m_world.At(530, 512)), 530);
    EXPECT_EQ(moveFrom({}), 530) << "no place to go back to";
    m_world.Frames(10);
    character.GetActionHandler().Stop();
    // Taken right after the stop: ten more frames must not carry the character any further.
    const WorldCoords stopped = character.GetCoords();
    m_world.Frames(10);
    EXPECT_EQ(character.GetCoords(), stopped);
}

TEST_F(CharacterActionsTest, AnItemIsInTheHandWhenTheClipSaysSo) {
    // The flag allows a player just one of these, which is why the second coin is refused below.
    m_world.Record("coin", {{"Class", "Item"}, {"cannotPickUpMultiple", true}});
    Player& player = Spawn<Player>({}, {"Pickup"});
    const unsigned id = player.GetObjectId();
    Item& coin = m_world.Spawn<Item>("coin", TestWorld::kMiddle + Vec3{0, 0, -1});
    Item& other = m_world.Spawn<Item>("coin", TestWorld::kMiddle + Vec3{0, 0, 1});
    GiveMind(player);
    EXPECT_TRUE(Act(player, new PickUpAction(id, coin.GetObjectId())));
    EXPECT_NEAR(player.GetCoords().GetForward().z, -1, 0.001f);
    // The coin still lies there after 400 ms and is gone after 700 ms. So it is taken by the clip
    // on its way and not by the start of the action.
    m_world.Frames(4, 100);
    EXPECT_TRUE(coin.IsInWorld());
    m_world.Frames(3, 100);
    EXPECT_FALSE(coin.IsInWorld());
    EXPECT_THAT(player.GetInventory().GetInventoryItems(), ElementsAre(coin.GetObjectId()));
    // Together 1200 ms, which gives the first action time to end before the next is tried.
    m_world.Frames(5, 100);
    EXPECT_FALSE(Act(player, new PickUpAction(id, other.GetObjectId()))) << "one of them is all that it may have";
    EXPECT_FALSE(Act(player, new PickUpAction(id, coin.GetObjectId()))) << "it isn't on the ground any more";
}

TEST_F(CharacterActionsTest, ThingsAreUsedAtOnce) {
    m_world.Record("lever", {{"Class", "Lever"}});
    Lever& lever = m_world.Spawn<Lever>("lever");
    Character& character = Spawn();
    m_world.Frame();
    // False because the use is over within the start; that it worked shows in the lever.
    EXPECT_FALSE(Act(character, new UseAction(character.GetObjectId(), lever.GetObjectId())));
    EXPECT_EQ(lever.userId, character.GetObjectId());
}

TEST_F(CharacterActionsTest, WhatACharacterSuffersLastsButATrapLeavesItFree) {
    // Only the stun has a clip here. The other conditions must last without one.
    Character& character = Spawn({}, {"Stun"});
    const unsigned id = character.GetObjectId();
    m_world.Frame();
    const struct {
        CharacterAction* action;
        ActionState state;
        bool lasts;
    } kCases[] = {
        {new TakeStunAction(id), ActionState::Stun, true},
        {new TakeSleepAction(id), ActionState::Sleep, true},
        {new TakeHitAction(id), ActionState::TakeHit, true},
        {new TakeKnockdownAction(id), ActionState::Knockdown, true},
        {new ImmobilizeAction(id), ActionState::Immobilize, true},
        {new TakeTrapAction(id), ActionState::Trap, false},
    };
    // Nothing is stopped in between, so each action also has to replace the one before it. The
    // trap ends at once but must leave its state behind.
    for (const auto& [action, state, lasts] : kCases) {
        const std::string name = action->ToString();
        EXPECT_EQ(Act(character, action), lasts) << name;
        EXPECT_EQ(character.GetActionState(), state) << name;
    }
}

TEST_F(CharacterActionsTest, AScriptedClipIsRememberedForOtherMachines) {
    // The record gives the first animation type a clip, on which the odd type numbers at the end
    // fall back.
    Character& character = Spawn({{"unarmedNoneAnimation1", GetClipFile("Fidget")}}, {"Special"});
    const unsigned id = character.GetObjectId();
    m_world.Frame();
    EXPECT_TRUE(Act(character, new PlayAnimationAction(id, AnimationSet_Type::Special, {}, 2, true, 1)));
    EXPECT_EQ(GetClip(character), "Special");
    EXPECT_EQ(character.GetActionState(), ActionState::PlayAnimation);
    // Kept with the character and not only in the action, so that it can be passed on.
    EXPECT_EQ(character.GetAnimationData().type, AnimationSet_Type::Special);
    EXPECT_TRUE(character.GetAnimationData().loop);
    // There is no clip for an emote, so the action ends where it starts.
    EXPECT_FALSE(Act(character, new PlayAnimationAction(id, AnimationSet_Type::Emote, {}, 1, false, 0)));
    // Numbers outside the known types must not be used as an index. The result is compared with
    // what the first type itself could do.
    for (const int strange : {43, -1}) {
        const bool plays = Act(character, new PlayAnimationAction(id, AnimationSet_Type{strange}, {}, 1, false, 0));
        EXPECT_EQ(plays, character.CanPlayAnimation(AnimationSet_Type::None)) << "as if it were the first type";
    }
}

}  // namespace GAME
