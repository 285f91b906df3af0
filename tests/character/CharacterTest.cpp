/*
 * Takes whole characters through death and respawn, damage and bonuses, the unloading of their
 * level, being held, and the choice of places to go. A test usually spawns a character with a
 * scripted controller, acts on it directly or from that controller's callbacks, then runs frames,
 * because much of what follows happens only in later updates. Where a character may be destroyed
 * or unloaded on the way, its id is kept and looked up again, as the reference no longer holds.
 */
#include <gmock/gmock.h>

#include <functional>
#include <limits>

#include "engine/core/Engine.h"
#include "engine/data/BinaryStream.h"
#include "engine/effects/EffectEntity.h"
#include "engine/world/World.h"
#include "game/character/AnimationSet.h"
#include "game/character/Character.h"
#include "game/character/CharacterBio.h"
#include "game/character/SpecialCharHandler.h"
#include "game/character/controller/ControllerCombat.h"
#include "game/combat/CombatManager.h"
#include "game/items/Bonus.h"
#include "game/items/Item.h"
#include "game/player/PetPen.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"
#include "tests/TestWorld.h"

using testing::ElementsAre;

namespace GAME {

// Keeps what it is about with the state of its level, as monsters and NPCs do.
class Villager : public Character {
    GAME_CLASS(Villager)
public:
    bool ShouldSaveState() const override { return true; }
    // The order written here is the one RestoreState reads in: life state, action state, path
    // target, then whatever the base class adds. Change both together.
    void SaveState(BinaryWriter& writer) override {
        writer.WriteInt32(static_cast<int>(GetLifeState()));
        writer.WriteInt32(static_cast<int>(GetActionState()));
        writer.WriteVec3(GetPathTarget().GetRegionPosition());
        Character::SaveState(writer);
    }
    void RestoreState(BinaryReader& reader, Restoration pass) override {
        // The three values of this class are read only in the pass before loading; in any other
        // pass the call goes straight to the base class.
        if (pass == kBeforeLoad) {
            SetLifeState(reader.ReadInt32());
            // Read into a variable first, because C++ doesn't fix the order in which arguments are
            // evaluated, and the action has to leave the stream before the vector.
            const int action = reader.ReadInt32();
            SetInitialStateInfo(action, {GetRegion(), reader.ReadVec3()}, 1, AnimationSet_Type::Run, 0, 0);
        }
        Character::RestoreState(reader, pass);
    }
};
REGISTER_CLASS(Villager, Character)

// Does what the test says in its next update.
class ScriptedController : public ControllerCombat {
    GAME_CLASS(ScriptedController)
public:
    void Update(int elapsedMs) override {
        ControllerCombat::Update(elapsedMs);
        // The callback comes last, so nothing here uses the controller after a test has destroyed
        // the character from inside it.
        if (onUpdate) onUpdate();
    }
    // The name of the event is ignored, so any event that reaches the controller runs the
    // callback.
    void HandleEvent(const Name&) override {
        if (onEvent) onEvent();
    }
    void LowHealth() override { ++numLowHealth; }

    std::function<void()> onUpdate, onEvent;
    int numLowHealth = 0;
};
REGISTER_CLASS(ScriptedController, ControllerCombat)

namespace {

const PlayStatsDamageType kBlow{PlayStatsDamageType::kCombatAttribute};

class CharacterTest : public testing::Test {
protected:
    CharacterTest() {
        world.Record("mind", {{"Class", "ScriptedController"}});
        world.Record("goblin", {{"Class", "Character"}, {"characterLife", 100}, {"gibThreshold", 50}});
    }

    template <class T = Character>
    T& Spawn(const std::string& record, const Vec3& position = TestWorld::kMiddle) {
        T& character = world.Spawn<T>(record, position);
        mind = &world.Make<ScriptedController>("mind");
        mind->AttachParent(character.GetObjectId());
        character.SetControllerId(mind->GetObjectId());
        // The character has been updated with its controller in place before a test gets it.
        world.Frames(2);
        return character;
    }

    TestWorld world;
    ScriptedController* mind = nullptr;  // of the last one
};

// --- Life and death
// ----------------------------------------------------------------------------------------------------

TEST_F(CharacterTest, DiesOnceALifeWhateverStrikesIt) {
    auto& announced = world.Capture<GameEvent_CreatureDeath>();
    Character& goblin = Spawn("goblin");
    // Five ways to die follow each other without a frame between them. The first blow of 150 is
    // already enough for a life of 100, so the other four hit a character that is dying and must
    // not count again, not even the forced one.
    const auto killInAllWays = [&] {
        goblin.SubtractLife(150, kBlow, false, false);
        goblin.SubtractLife(150, {PlayStatsDamageType::kBuffSelf}, true, true);
        mind->KillMe(false);
        mind->KillMe(true);
        goblin.CharacterIsDying();
        world.Frames(5);
    };
    killInAllWays();
    EXPECT_EQ(goblin.GetLifeState(), LifeState::Dead);
    EXPECT_EQ(announced.size(), 1u);
    EXPECT_EQ(goblin.GetPlayStats().GetNumberOfDeaths(), 1u);

    // Starting the respawn leaves the character dead. Only StopRespawn and the next update bring
    // it back, with its full life.
    goblin.StartRespawn(goblin.GetSpawnPoint());
    EXPECT_FALSE(goblin.IsAlive());
    goblin.StopRespawn();
    world.Frame();
    EXPECT_TRUE(goblin.IsAlive());
    EXPECT_EQ(goblin.GetCurrentLife(), 100);
    killInAllWays();
    // One more announcement for the second life: whatever keeps a death from counting twice must
    // be reset by the respawn.
    EXPECT_EQ(announced.size(), 2u);
}

TEST_F(CharacterTest, ItsCorpseDissolvesIfTheRecordSaysSo) {
    world.Record("ghost", {{"Class", "Character"}, {"characterLife", 1}, {"destroyCorpse", true}, {"dissolveTime", 1}});
    Character& ghost = Spawn("ghost");
    const unsigned id = ghost.GetObjectId();
    ghost.SubtractLife(1, kBlow, false, false);
    // Nine frames of 100 ms make 0.9 seconds, just short of the dissolve time of 1 second. The six
    // that follow bring it to 1.5, and by then the corpse must be gone.
    world.Frames(9, 100);
    EXPECT_NE(ObjectManager::GetObject(id), nullptr);
    world.Frames(6, 100);
    EXPECT_EQ(ObjectManager::GetObject(id), nullptr);
}

TEST_F(CharacterTest, MayBeDestroyedAtAnyMomentOfItsUpdate) {
    // Destroys the character from inside the loop that runs its handlers, so that loop must not
    // rely on the character afterwards.
    struct Destroyer : SpecialCharHandler {
        void Update(Character& character, int) override { ObjectManager::DestroyObject(&character); }
        void AnimationCallback(Character&, const Name&) override {}
        void PhysicsStep(Character&, PhysicsSystem2&) override {}
    };
    world.Record("blink", {{"length", 2}});
    world.Record("imp", {{"Class", "Character"}, {"characterLife", 10}, {"unarmedFidgetAnimation1", "blink"}});
    const std::pair<const char*, std::function<void(Character&)>> moments[] = {
        {"its controller", [&](Character& imp) { mind->onUpdate = [&] { ObjectManager::DestroyObject(&imp); }; }},
        {"a special handler", [](Character& imp) { imp.AddSpecialHandler(std::make_unique<Destroyer>()); }},
        {"the end of its clip",
         [&](Character& imp) {
             // The end of the clip reaches the controller as an event while the character is still
             // in its own update, and the character is destroyed right there.
             mind->onEvent = [&] { ObjectManager::DestroyObject(&imp); };
             imp.GetAnimationSet()->PlayAnimation(imp, AnimationSet_Type::Fidget, Name::noName, 1, false, 0);
         }},
    };
    for (const auto& [who, prepare] : moments) {
        Character& imp = Spawn("imp");
        const unsigned id = imp.GetObjectId();
        prepare(imp);
        // The test is as much that these frames run through without touching the destroyed
        // character as that the id is gone afterwards.
        world.Frames(10);
        EXPECT_EQ(ObjectManager::GetObject(id), nullptr) << who;
    }
}

TEST_F(CharacterTest, LosesLifeAsFarAsItCanBeHurt) {
    // Every ordered comparison with this value is false, so a plain check for amounts below zero
    // would let it through and turn the life into no number at all.
    constexpr float kNotANumber = std::numeric_limits<float>::quiet_NaN();
    struct Case {
        float amount;
        bool isInvincible, force, mayGib;
        float lifeLeft;
        bool isTorn;
    };
    // Force gets past invincibility, but not past an amount that isn't a number, and a negative
    // amount doesn't heal. The gib threshold is 50 beyond death: 149 against a life of 100 exceeds
    // it by 49 and leaves the body whole, 150 exceeds it by exactly 50 and tears it, provided that
    // the caller allows it.
    const Case cases[] = {
        {30, false, false, true, 70, false},   {30, true, false, true, 100, false},
        {30, true, true, true, 70, false},     {kNotANumber, false, true, true, 100, false},
        {-30, false, false, true, 100, false}, {149, false, false, true, 0, false},
        {150, false, false, true, 0, true},    {150, false, false, false, 0, false},
    };
    for (const Case& test : cases) {
        // A new goblin for each case, as damage and the torn state would carry over to the next.
        Character& goblin = world.Spawn<Character>("goblin");
        world.Frames(2);
        goblin.SetInvincible(test.isInvincible);
        goblin.SubtractLife(test.amount, kBlow, test.force, test.mayGib);
        EXPECT_EQ(goblin.GetCurrentLife(), test.lifeLeft) << test.amount;
        EXPECT_EQ(goblin.GetOverKilled(), test.isTorn) << test.amount;
    }
}

TEST_F(CharacterTest, ItsControllerHearsOnceThatItsLifeIsLow) {
    Character& goblin = Spawn("goblin");
    // Life goes from 100 to 30, 20 and 15. The report belongs to the moment life becomes low, so
    // further blows while it stays low add none.
    for (const float blow : {70.0f, 10.0f, 5.0f}) {
        goblin.SubtractLife(blow, kBlow, false, false);
        world.Frames(3);
    }
    EXPECT_EQ(mind->numLowHealth, 1);
}

TEST_F(CharacterTest, TakesEveryPartOfABonus) {
    world.Text("tagMoneyAwarded", L"{%d} gold");
    Character& goblin = Spawn("goblin");
    goblin.SubtractLife(60, kBlow, false, false);
    Bonus bonus;
    bonus.bonusLifePoints = 5;
    bonus.bonusLifePercent = 10;
    bonus.bonusGoldPoints = 70;
    bonus.bonusSkillPoints = 2;
    bonus.bonusAttributePoints = 3;
    goblin.TakeBonus(bonus, true, PlayStatsLifeType::Potion);
    // The blow left 40. Five points and 10 percent of the full 100, not of what is left, make 55.
    EXPECT_EQ(goblin.GetCurrentLife(), 55);
    EXPECT_EQ(goblin.GetCurrentMoney(), 70u);
    EXPECT_EQ(goblin.GetSkillPoints(), 2u);
    EXPECT_EQ(goblin.GetModifierPoints(), 3u);

    bonus = {};
    // Minus 100 percent takes away the full 100, more than the 55 that remain. A bonus can
    // therefore kill, and the death then runs its usual course over the next frames.
    bonus.bonusLifePercent = -100;
    goblin.TakeBonus(bonus, false, {});
    world.Frames(3);
    EXPECT_EQ(goblin.GetLifeState(), LifeState::Dead);
}

TEST_F(CharacterTest, WhatActsOnACharacterThatHasStoodStillActsAtOnce) {
    world.Record("glow", {{"Class", "EffectEntity"}});
    world.Record("troll", {{"Class", "Character"}, {"characterLife", 100}, {"characterLifeRegen", 50}});
    Character& troll = world.Spawn<Character>("troll");
    CharacterBio& bio = troll.GetBio();
    DurationDamageManager& overTime = troll.GetCombatManager().GetDurationDamageMgr();
    // Clears the mark of a change by hand, then lets 1.2 seconds pass in which nothing happens to
    // the troll. Whatever acts on it next has to take effect without waiting for some other
    // change. The pause also lets its life fill up again.
    const auto standStill = [&] {
        bio.SetChanged(false);
        world.Frames(60);
    };
    standStill();
    bio.SubtractLife(10);
    world.Frame();
    // 100 - 10 leaves 90, and 50 points a second add 1 in a frame of 20 ms. A result of 90 would
    // mean that the troll slept through the frame.
    EXPECT_EQ(troll.GetCurrentLife(), 91) << "it regenerates";

    standStill();
    overTime.AddDamage(CombatAttributeType::Fire, 100, 1, 0, 0, 0);
    overTime.EndAttack();
    // One long frame, so that the burn has time to show on a life that was full before.
    world.Frame(200);
    EXPECT_LT(troll.GetCurrentLife(), 100) << "it burns";

    standStill();
    const unsigned aura = troll.AddAura("glow", false, 0);
    world.Frame();
    const auto* glow = ObjectManager::GetObject<EffectEntity>(aura);
    // The effect may have been destroyed already or may just have stopped emitting. Both count as
    // ended, hence the check for null.
    EXPECT_FALSE(glow && glow->IsEmitting()) << "its aura ends";
}

// --- Level state
// -------------------------------------------------------------------------------------------------------

TEST_F(CharacterTest, GoesOnWhereItWasWhenItsLevelComesBack) {
    world.Record("villager", {{"Class", "Villager"}, {"characterLife", 10}});
    // The three stand 100 metres apart, so that none of them gets in the way of another.
    Villager& dead = Spawn<Villager>("villager", {100, 0, 100});
    Villager& dying = Spawn<Villager>("villager", {200, 0, 100});
    Villager& walking = Spawn<Villager>("villager", {300, 0, 100});
    const unsigned deadId = dead.GetObjectId(), dyingId = dying.GetObjectId(), walkingId = walking.GetObjectId();
    walking.SetCharLevel(7);
    dead.SubtractLife(10, kBlow, false, false);
    world.Frames(3);
    // Set by hand and not by a blow, so that the level is unloaded while this one is still between
    // life and death.
    dying.SetLifeState(LifeState::Dying);
    walking.MoveTo(world.At(310, 100), 0, AnimationSet_Type::Run, 1);
    world.Frames(10);
    // Captured only now, after the real death above, so anything in the list comes from unloading
    // or loading.
    auto& announced = world.Capture<GameEvent_CreatureDeath>();

    // Unloading ends the three objects, so the references from above must not be used any more.
    // The ids stay valid and find the characters that the level brings back.
    gEngine->GetWorld()->UnloadLevel(&world.GetRegion());
    world.Frame();
    gEngine->GetWorld()->LoadLevel(&world.GetRegion());
    world.Frames(2);

    for (const unsigned id : {deadId, dyingId}) {
        auto* character = ObjectManager::GetObject<Character>(id);
        ASSERT_NE(character, nullptr);
        // The one that was still dying comes back dead, without going through its death again.
        EXPECT_EQ(character->GetLifeState(), LifeState::Dead);
    }
    EXPECT_TRUE(announced.empty()) << "nobody dies twice";
    auto* walker = ObjectManager::GetObject<Character>(walkingId);
    ASSERT_NE(walker, nullptr);
    EXPECT_EQ(walker->GetCharLevel(), 7u);
    EXPECT_EQ(walker->GetActionState(), ActionState::Move);
    // Nobody gives a new order: the saved action and path target alone must carry the walker over
    // the rest of its ten metres in these 3 seconds.
    world.Frames(150);
    EXPECT_TRUE(walker->AlreadyThere(world.At(310, 100), 0.1f));
}

// --- Held and freed
// ----------------------------------------------------------------------------------------------------

TEST_F(CharacterTest, WalksAgainOnlyWhenNothingHoldsItAnyMore) {
    Character& goblin = Spawn("goblin");
    // The two holds are kept apart. The later trap decides the action state, and releasing the
    // first hold must not free the goblin from the second.
    goblin.ExecuteImmobilize();
    goblin.ExecuteTrap();
    EXPECT_EQ(goblin.GetActionState(), ActionState::Trap);
    goblin.ReleaseImmobilize();
    EXPECT_TRUE(goblin.IsImmobilized()) << "still trapped";
    goblin.ReleaseTrap();
    EXPECT_FALSE(goblin.IsImmobilized());
}

// --- Places
// ------------------------------------------------------------------------------------------------------------

TEST_F(CharacterTest, WalksUpToWhatItWantsToReach) {
    world.Record("hero", {{"Class", "Player"}, {"characterLife", 10}, {"actorRadius", 0.5}});
    world.Record("wolf", {{"Class", "Character"}, {"characterLife", 10}, {"actorRadius", 0.5}});
    world.Record("coin", {{"Class", "Item"}, {"actorRadius", 0.1}});
    Character& wolf = Spawn("wolf", {100, 0, 100});
    Character& other = Spawn("wolf", {110, 0, 100});
    Player& hero = Spawn<Player>("hero", {100, 0, 110});
    const Item& coin = world.Spawn<Item>("coin", {120, 0, 120});
    const WorldVec3 anywhere = world.At(5, 5);

    // Three plain cases: a character sent to itself stays put, an id of 0 falls back to the given
    // place, and an item is approached right to where it lies.
    EXPECT_EQ(wolf.GetMoveToPoint(wolf.GetObjectId(), 0, anywhere), wolf.GetCoords());
    EXPECT_EQ(wolf.GetMoveToPoint(0, 0, anywhere), anywhere);
    EXPECT_EQ(wolf.GetMoveToPoint(coin.GetObjectId(), 0, anywhere), coin.GetCoords());

    // Two monsters never get the same place, and a player takes none.
    const WorldVec3 first = wolf.GetMoveToPoint(hero.GetObjectId(), 0, anywhere);
    const WorldVec3 second = other.GetMoveToPoint(hero.GetObjectId(), 0, anywhere);
    // The two radii of 0.5 make 1, and another 0.5 is kept between the bodies.
    EXPECT_FLOAT_EQ(World::GetDistance(first, hero.GetCoords()), 1.5f);
    EXPECT_GT(World::GetDistance(first, second), 1);
    const WorldVec3 near = hero.GetMoveToPoint(wolf.GetObjectId(), 0, anywhere);
    // A player stops at 95 percent of that distance, 1.425 metres, a little closer than a monster
    // would. Coming from z = 110, the hero gets z = 101.425, on the near side of the wolf.
    EXPECT_NEAR(World::GetDistance(near, wolf.GetCoords()), 1.5f * 0.95f, 1e-3);
    EXPECT_NEAR(near.GetRegionPosition().z, 100 + 1.5f * 0.95f, 1e-3) << "on its own side";
}

TEST_F(CharacterTest, IsNeverSentNowhere) {
    Character& goblin = Spawn("goblin");
    const WorldCoords before = goblin.GetCoords();
    // The first destination has no region, the second has one but an infinite coordinate. Both
    // must be refused without moving the goblin at all.
    goblin.TeleportToLocation({});
    goblin.TeleportToLocation(WorldCoords(world.At(std::numeric_limits<float>::infinity(), 5)));
    EXPECT_EQ(goblin.GetCoords(), before);
    // A proper destination afterwards shows that teleporting works and that the refusals left
    // nothing behind that blocks it.
    goblin.TeleportToLocation(WorldCoords(world.At(20, 30)));
    EXPECT_EQ(goblin.GetCoords().GetRegionPosition(), (Vec3{20, 0, 30}));
}

}  // namespace
}  // namespace GAME
