/*
 * Drives a player through its controller and watches which state the controller enters. Clicks,
 * stick positions, skill orders and stuns go in, m_world is advanced frame by frame, and the state
 * name, the position and the captured events are compared with what is expected. The fixture holds
 * a main player and its controller; tests that need another player spawn one, and some then point
 * m_mind at the new controller so that the helpers follow it. Since input may change the state at
 * once while walks and animations take frames, many tests check right after the order and again
 * later.
 */
#include <cmath>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/graphics/WorldCamera.h"
#include "engine/navigation/NavManager.h"
#include "engine/sound/SoundManager.h"
#include "engine/world/World.h"
#include "game/core/DialogManager.h"
#include "game/core/GameEngine.h"
#include "game/core/GameUIInterface.h"
#include "game/foundation/GameEvents.h"
#include "game/inventory/EquipmentTypes.h"
#include "game/items/Item.h"
#include "game/monsters/Monster.h"
#include "game/monsters/npc/ServiceNpcs.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"
#include "game/skills/manager/SkillManager.h"
#include "game/world/FixedActor.h"
#include "game/world/FixedItemContainer.h"
#include "tests/character/ActingFixture.h"

namespace GAME {
namespace {

using testing::StrEq;

class ControllerPlayerTest : public ActingFixture {
protected:
    ControllerPlayerTest() {
        m_world.Record("playermind", {{"Class", "ControllerPlayer"}, {"controllerDeathDelay", 3}});
        m_world.Record("coin", {{"Class", "Item"}});
        m_world.Record("lever", {{"Class", "FixedActor"}});
        m_player = &Spawn<Player>({}, {"AttackIdle", "Run", "Pickup", "Stun", "Respawn", "Die"});
        gGameEngine->GetPlayerManagerClient()->SetMainPlayer(m_player->GetObjectId());
        m_mind = &GiveMind<ControllerPlayer>(*m_player, "playermind");
    }

    // The target id is a copy here, so a test that wants to see what the controller writes back
    // into it has to call HandleActionFromMouse itself.
    bool Click(const WorldVec3& place, unsigned targetId = 0) {
        return m_mind->HandleActionFromMouse(false, true, false, false, place, targetId);
    }
    // Places things on the x axis through the middle, so x is the signed distance from where the
    // tests' walks begin.
    template <class T>
    T& Put(const std::string& record, float x) {
        return m_world.Spawn<T>(record, TestWorld::kMiddle + Vec3{x, 0, 0});
    }
    std::string GetState() const { return m_mind->GetExecutingStateName(); }
    // Looks at the state before each frame, so it returns true without advancing time if the state
    // is already there. A state that comes and goes within a single frame is missed.
    bool FramesUntil(const std::string& state, int maxFrames = 1000) {
        for (int i = 0; i < maxFrames && GetState() != state; ++i) m_world.Frame();
        return GetState() == state;
    }

    Player* m_player;
    ControllerPlayer* m_mind;
};

TEST_F(ControllerPlayerTest, RestsAfterTwoQuietSeconds) {
    EXPECT_EQ(GetState(), "LongIdle");
    m_mind->UnderAttack(0);
    EXPECT_EQ(GetState(), "Idle");
    // 100 frames of 20 ms are exactly two seconds and still not enough; the one frame after them
    // tips it over.
    m_world.Frames(100, 20);
    EXPECT_EQ(GetState(), "Idle");
    m_world.Frame();
    EXPECT_EQ(GetState(), "LongIdle");
}

TEST_F(ControllerPlayerTest, WalksToAClickedPlaceUnlessItIsAlreadyThere) {
    // The click is accepted although nothing moves: the place is 0.9 away, and the controller
    // stays in the state it was in.
    EXPECT_TRUE(Click(m_world.At(512.9f, 512)));
    EXPECT_EQ(GetState(), "LongIdle") << "less than a step";
    EXPECT_TRUE(Click(m_world.At(520, 512)));
    EXPECT_EQ(GetState(), "MoveTo");
    EXPECT_TRUE(FramesUntil("Idle"));
    EXPECT_NEAR(m_player->GetCoords().GetRegionPosition().x, 520, 0.5);
}

TEST_F(ControllerPlayerTest, GoesAsNearAsItCanToWhatItCannotReach) {
    const Vec3 tower{520, 1, 512};
    // Builds four walls around the tower, each 3 away from it and 0.2 thick: one pair across the x
    // axis and one across the z axis. Each pair shares its extents and differs in the sign of the
    // side.
    for (const auto& [side, halfExtents] :
         {std::pair<Vec3, Vec3>{{3, 0, 0}, {0.1f, 1, 3}}, {{0, 0, 3}, {3, 1, 0.1f}}}) {
        for (const Vec3& middle : {tower + side, tower - side}) {
            OBBox wall{{}, halfExtents};
            wall.frame.origin = middle;
            NavManager::Get()->AddDynamicObstacle(&m_world.GetRegion(), wall);
        }
    }
    Click(m_world.At(tower.x, tower.z));
    EXPECT_TRUE(FramesUntil("Idle"));
    // The wall that faces the player is centred at x 517 and begins at 516.9, so the player stops
    // 0.4 before it.
    EXPECT_NEAR(World::GetDistance(m_player->GetCoords(), m_world.At(516.5f, 512)), 0, 0.1f) << "before its wall";

    // A roof at half the camera's height hides the ground that is twice as far away.
    const Vec3 eye = gGameEngine->GetCamera()->GetCoords().GetRegionPosition();
    const Vec3 roof{tower.x, eye.y / 2, tower.z};
    Click(WorldVec3(&m_world.GetRegion(), roof));
    EXPECT_TRUE(FramesUntil("Idle"));
    // The line from the eye through the roof goes on to eye + 2 * (roof - eye), which is roof * 2
    // - eye. With an eye at height 20 the roof is at 10 and the point at 2 * 10 - 20 = 0, on the
    // ground.
    EXPECT_NEAR((m_player->GetCoords().GetRegionPosition() - (roof * 2 - eye)).Length(), 0, 0.1f);
}

TEST_F(ControllerPlayerTest, FollowsTheStickUntilItIsReleased) {
    gGameEngine->SetInputMode(1);
    const auto getPlace = [&] { return m_player->GetCoords().GetRegionPosition() - TestWorld::kMiddle; };
    // Gives a new point 3 ahead of the player on each frame, as a held stick would, so the player
    // doesn't arrive as long as this runs. With standStill the same points must not move it at
    // all.
    const auto hold = [&](const Vec3& direction, bool standStill = false) {
        for (int frame = 0; frame < 100; ++frame, m_world.Frame()) {
            WorldVec3 ahead = m_player->GetCoords();
            ahead.Translate(direction * 3);
            m_mind->HandleActionFromJoystick(ahead, standStill);
        }
        return getPlace();
    };
    EXPECT_EQ(hold({1, 0, 0}, /*standStill=*/true), Vec3());
    const Vec3 east = hold({1, 0, 0});
    EXPECT_GT(east.x, 5);
    EXPECT_EQ(east.z, 0);
    const Vec3 north = hold({0, 0, 1});
    EXPECT_GT(north.z, 5);
    EXPECT_NEAR(north.x, east.x, 0.2f);
    m_world.Frames(100);
    // The last point given was 3 ahead, so the player may still run that far after the release but
    // no further.
    EXPECT_NEAR(getPlace().z, north.z, 3);
    EXPECT_EQ(GetState(), "Idle");
}

TEST_F(ControllerPlayerTest, RunsInABowWithoutBreakingItsStride) {
    m_world.Record("steps", {{"Class", "SoundPak"}});
    Player& runner = Spawn<Player>({{"runningSound", "steps"}}, {"AttackIdle", "Run"});
    auto& mind = GiveMind<ControllerPlayer>(runner, "playermind");
    // Steers in a bow by turning the direction 0.02 radians more per frame, and returns what was
    // left of the animation at the last order, before that order's own frame.
    const auto run = [&](int frames) {
        int strideMs = 0;
        for (int frame = 0; frame < frames; ++frame, m_world.Frame()) {
            const float turn = 0.02f * static_cast<float>(frame);
            WorldVec3 ahead = runner.GetCoords();
            ahead.Translate(Vec3{std::cos(turn), 0, std::sin(turn)} * 5);
            mind.HandleActionFromJoystick(ahead, /*standStill=*/false);
            strideMs = runner.GetRemainingAnimationTime();
        }
        return strideMs;
    };
    run(5);
    // At the last order 5 + 19 = 24 frames have passed since the run began, so a clip of 1000 ms
    // has that much less left. If each new direction started the animation afresh, the rest would
    // stay near 1000.
    EXPECT_NEAR(run(20), 1000 - 24 * TestWorld::kFrameMs, TestWorld::kFrameMs);
    run(100);
    // An assertion, because the next line reads the first voice. One voice after 125 frames means
    // that the steps were not started again with each order.
    ASSERT_EQ(gEngine->GetSoundManager()->GetVoices().size(), 1u);
    EXPECT_TRUE(gEngine->GetSoundManager()->GetVoices()[0].loops) << "its steps are heard as long as it runs";
    m_world.Frames(200);
    EXPECT_TRUE(gEngine->GetSoundManager()->GetVoices().empty());
}

TEST_F(ControllerPlayerTest, TheStickLeadsAlongAWallAndNeverRoundIt) {
    // The wall reaches from 10 left of the player to 50 right of it, with its near face 1.8 ahead.
    // A path search for a point behind it would turn left, while the stick points to the right.
    OBBox wall{{}, {30, 1, 0.2f}};  // its left end is nearer
    wall.frame.origin = TestWorld::kMiddle + Vec3{20, 1, 2};
    NavManager::Get()->AddDynamicObstacle(&m_world.GetRegion(), wall);
    const struct {
        int inputMode;
        Vec3 stick;
    } cases[] = {{0, {1.1f, 0, 1.1f}}, {1, {1.1f, 0, 1.1f}}, {0, {2.8f, 0, 2.8f}}, {0, {0.45f, 0, 1.4f}}};
    for (const auto& [inputMode, stick] : cases) {
        gGameEngine->SetInputMode(inputMode);
        // Every case starts from the middle again, or the way covered by the one before would
        // count.
        m_player->SetPathPosition(m_world.At(TestWorld::kMiddle.x, TestWorld::kMiddle.z));
        for (int frame = 0; frame < 100; ++frame, m_world.Frame()) {
            WorldVec3 ahead = m_player->GetCoords();
            ahead.Translate(stick);
            m_mind->HandleActionFromJoystick(ahead, /*standStill=*/false);
        }
        const Vec3 way = m_player->GetCoords().GetRegionPosition() - TestWorld::kMiddle;
        // Going round the left end would make x negative, and passing through the wall would take
        // z beyond 2.
        EXPECT_GT(way.x, 5) << inputMode << ", " << stick.x;
        EXPECT_LT(way.z, 2) << inputMode << ", " << stick.x;
    }
}

TEST_F(ControllerPlayerTest, TheStickTakesBackAWalkToAThingOnlyOnceItIsPushedOrTurned) {
    const FixedActor& lever = Put<FixedActor>("lever", 10);
    const auto push = [this](const Vec3& way) {
        WorldVec3 ahead = m_player->GetCoords();
        ahead.Translate(way);
        m_mind->HandleActionFromJoystick(ahead, /*standStill=*/false);
    };
    // A stick that was held before the click and keeps its direction leaves the walk alone.
    // Turning it ends the walk, and so does a push that begins only after the click.
    const struct {
        bool isHeldBefore, isTurned, isUsed;
    } cases[] = {{true, false, true}, {true, true, false}, {false, false, false}};
    for (const auto& [isHeldBefore, isTurned, isUsed] : cases) {
        m_world.Frames(20);
        m_player->SetPathPosition(m_world.At(TestWorld::kMiddle.x, TestWorld::kMiddle.z));
        if (isHeldBefore) push({0, 0, 3});
        Click(lever.GetCoords(), lever.GetObjectId());
        m_world.Frame();
        bool wasUsed = false;
        for (int frame = 0; frame < 300; ++frame, m_world.Frame()) {
            // Remembered over all frames, as the player may have left this state long before the
            // loop ends.
            wasUsed |= GetState() == "UseFixedItem";
            // The turn comes after frame 20, when the walk to the lever is already under way.
            push(isTurned && frame > 20 ? Vec3{-3, 0, 0} : Vec3{0, 0, 3});
        }
        EXPECT_EQ(wasUsed, isUsed) << isHeldBefore << isTurned;
    }
}

TEST_F(ControllerPlayerTest, WalksToWhatIsClickedAndDealsWithIt) {
    m_world.Record("smith", {{"Class", "Npc"}, {"characterLife", 10}});
    const struct {
        Entity& target;
        const char *far, *near;
    } cases[] = {
        {Put<Item>("coin", 20), "MoveToItem", "PickupItem"},
        {Put<FixedActor>("lever", 30), "MoveToFixedItem", "UseFixedItem"},
        {Put<Npc>("smith", 40), "MoveToNpc", "TalkToNpc"},
    };
    for (const auto& [target, far, near] : cases) {
        EXPECT_TRUE(Click(target.GetCoords(), target.GetObjectId()));
        EXPECT_EQ(GetState(), far);
        EXPECT_TRUE(FramesUntil(near)) << GetState();
    }
}

TEST_F(ControllerPlayerTest, AHeldButtonPicksNothingUp) {
    // The coin is near enough to be picked up without a walk, so the state right after the click
    // tells whether it was accepted.
    Item& coin = Put<Item>("coin", 1);
    m_mind->SetCommandRepeated(true);
    Click(coin.GetCoords(), coin.GetObjectId());
    EXPECT_EQ(GetState(), "LongIdle");
    m_mind->SetCommandRepeated(false);
    Click(coin.GetCoords(), coin.GetObjectId());
    EXPECT_EQ(GetState(), "PickupItem");
}

// The next click comes while the player still bends down for the last thing.
TEST_F(ControllerPlayerTest, DealsWithWhatIsClickedInQuickSuccession) {
    m_world.Record("square.tex", {{"width", 32}, {"height", 32}});
    m_world.Record("ring", {{"Class", "ArmorJewelry_Ring"}, {"bitmap", "square.tex"}});
    m_world.Record("merchant", {{"Class", "NpcMerchant"}, {"characterLife", 10}});
    m_world.Record("chest", {{"Class", "FixedItemContainer"}});
    const Item &ring = Put<Item>("ring", 1), &other = Put<Item>("ring", -1);
    const auto& merchant = Put<NpcMerchant>("merchant", 2);
    const auto& chest = Put<FixedItemContainer>("chest", 1);
    const auto& markets = m_world.Capture<GameEvent_Merchant>();
    // The order leads from one side to the other and mixes items, a merchant and a container, so
    // that each kind of click has to wait behind a different one.
    for (const Entity* thing : std::initializer_list<const Entity*>{&ring, &other, &merchant, &chest}) {
        Click(thing->GetCoords(), thing->GetObjectId());
        // Leaves 700 ms between the clicks; the 2000 ms after the loop let the last one finish.
        m_world.Frames(35, 20);
    }
    m_world.Frames(100, 20);
    EXPECT_FALSE(ring.IsInWorld());
    EXPECT_FALSE(other.IsInWorld());
    // Exactly one event: the click on the merchant must neither get lost nor be carried out twice.
    EXPECT_EQ(markets.size(), 1u);
    EXPECT_EQ(chest.GetFixedItemState(), FixedItem_State::Open);
}

TEST_F(ControllerPlayerTest, IsHeldUntilTheTimeOrSomebodyLetsGo) {
    m_mind->StunMe(500);
    EXPECT_EQ(GetState(), "Stunned");
    Click(m_world.At(520, 512));
    EXPECT_EQ(GetState(), "Stunned") << "it can't walk";
    // 24 frames of 20 ms make 480 of the 500 ms, and the next two make 520.
    m_world.Frames(24, 20);
    EXPECT_EQ(GetState(), "Stunned");
    m_world.Frames(2, 20);
    EXPECT_EQ(GetState(), "Idle");

    const struct {
        void (ControllerPlayer::*begin)();
        void (ControllerPlayer::*end)();
        const char* state;
    } cases[] = {
        {&ControllerPlayer::BeginStun, &ControllerPlayer::EndStun, "Stunned"},
        {&ControllerPlayer::BeginKnockdown, &ControllerPlayer::EndKnockdown, "KnockedDown"},
        {&ControllerPlayer::BeginSleep, &ControllerPlayer::EndSleep, "Sleeping"},
        {&ControllerPlayer::BeginImmobilize, &ControllerPlayer::EndImmobilize, "Immobilized"},
        {&ControllerPlayer::BeginTrap, &ControllerPlayer::EndTrap, "Trapped"},
    };
    // These holds are begun without a duration, so 100 frames must not end them. The matching end
    // call returns the controller to Idle at once, without a frame in between.
    for (const auto& [begin, end, state] : cases) {
        (m_mind->*begin)();
        m_world.Frames(100);
        EXPECT_EQ(GetState(), state);
        (m_mind->*end)();
        EXPECT_EQ(GetState(), "Idle");
    }
}

TEST_F(ControllerPlayerTest, WalksUpToAnEnemyAndStrikes) {
    m_world.Record(GetClipFile("Attack"), {{"length", 30}});
    m_world.Record("blow", {{"Class", "Skill_AttackWeaponCharge"}, {"skillMaxLevel", 1}});
    m_world.Record("unlearned", {{"Class", "Skill_AttackWeapon"}, {"skillMaxLevel", 1}});
    m_world.Record("blows",
                   {{"skillName1", "blow"}, {"skillLevel1", "1"}, {"skillName2", "unlearned"}, {"skillLevel2", "0"}});
    m_world.Record("wolf", {{"Class", "Monster"}, {"characterLife", 1000}, {"myFaction", "beasts"}});
    Player& fighter = Spawn<Player>({{"skillTree1", "blows"}, {"myFaction", "player"}, {"factionBeasts", -100}},
                                    {"AttackIdle", "Run", "Attack"});
    // From here on GetState and FramesUntil look at the fighter, as they read m_mind.
    m_mind = &GiveMind<ControllerPlayer>(fighter, "playermind");
    Monster& wolf = Put<Monster>("wolf", 10);
    m_world.Frame();
    const unsigned skillId = fighter.GetSkillManager().FindSkillId("blow");
    fighter.GetSkillManager().SetAsControllingManager();
    ASSERT_NE(skillId, 0u);
    m_world.Frames(2);

    unsigned targetId = wolf.GetObjectId();
    m_mind->SetCombatEnemy(targetId);
    const unsigned unlearnedId = fighter.GetSkillManager().FindSkillId("unlearned");
    ASSERT_NE(unlearnedId, 0u);
    // The skill at level 0 has an id of its own, so finding the id isn't enough to use it. It is
    // tried first, while the fighter has no other order.
    EXPECT_FALSE(m_mind->SendSkillAction(&fighter, false, false, unlearnedId, wolf.GetCoords(), targetId));
    EXPECT_TRUE(m_mind->SendSkillAction(&fighter, false, false, skillId, wolf.GetCoords(), targetId));
    // The wolf is 10 away, so the blow begins with a walk; the skill follows once the fighter has
    // come near.
    EXPECT_EQ(GetState(), "MoveToUseSkill");
    EXPECT_TRUE(FramesUntil("UseSkill"));
    m_world.Frames(2);
    EXPECT_EQ(fighter.GetActionState(), ActionState::Attack);
}

TEST_F(ControllerPlayerTest, StrikesOverWhoeverStandsInFrontOfTheEnemy) {
    m_world.Record("blow", {{"Class", "Skill_AttackWeapon"}, {"skillMaxLevel", 1}});
    m_world.Record("blows", {{"skillName1", "blow"}, {"skillLevel1", "1"}});
    m_world.Record("wolf",
                   {{"Class", "Monster"}, {"characterLife", 1000}, {"myFaction", "beasts"}, {"actorRadius", 0.5f}});
    Player& fighter = Spawn<Player>(
        {{"skillTree1", "blows"}, {"myFaction", "player"}, {"factionBeasts", -100}, {"actorRadius", 0.5f}},
        {"AttackIdle", "Run"});
    m_mind = &GiveMind<ControllerPlayer>(fighter, "playermind");
    Put<Monster>("wolf", 5);
    const Monster& behind = Put<Monster>("wolf", 6);
    m_world.Frames(2);
    fighter.GetSkillManager().SetAsControllingManager();
    unsigned targetId = behind.GetObjectId();
    m_mind->SetCombatEnemy(targetId);
    ASSERT_TRUE(m_mind->SendSkillAction(&fighter, false, false, fighter.GetSkillManager().FindSkillId("blow"),
                                        behind.GetCoords(), targetId));
    // The three stand in a line with a radius of 0.5 each. Touching the front wolf, the fighter is
    // 1 from it and 2 from the one behind, so 2.1 is about as near as it can get.
    for (int i = 0; i < 1000 && World::GetDistance(fighter.GetCoords(), behind.GetCoords()) > 2.1f; ++i)
        m_world.Frame();
    // The short limit matters: the fighter has to strike from there instead of pushing on against
    // the wolf in front.
    EXPECT_TRUE(FramesUntil("UseSkill", /*maxFrames=*/25));
}

TEST_F(ControllerPlayerTest, ComesNearEnoughToStrikeWhoeverStandsBelowAHill) {
    // A plateau, a slope of ten metres and its foot.
    Region* hill = gEngine->GetWorld()->AddRegion({.id = 7,
                                                   .offset = {4000, 0, 0},
                                                   .size = {50, 50, 50},
                                                   .heightSpacing = 10,
                                                   .heights = {8, 8, 8, 8, 0, 0, 8, 8, 8, 8, 0, 0, 8, 8, 8, 8, 0, 0,
                                                               8, 8, 8, 8, 0, 0, 8, 8, 8, 8, 0, 0, 8, 8, 8, 8, 0, 0}});
    gEngine->GetWorld()->LoadLevel(hill);
    m_world.Record("spark", {{"Class", "Skill_AttackSpell"}, {"skillMaxLevel", 1}, {"distanceProfile", "Long"}});
    m_world.Record("sparks", {{"skillName1", "spark"}, {"skillLevel1", "1"}});
    m_world.Record("wolf", {{"Class", "Monster"}, {"characterLife", 1000}, {"myFaction", "beasts"}});
    Player& mage = Spawn<Player>({{"skillTree1", "sparks"}, {"myFaction", "player"}, {"factionBeasts", -100}},
                                 {"AttackIdle", "Run"});
    m_mind = &GiveMind<ControllerPlayer>(mage, "playermind");
    Monster& wolf = Put<Monster>("wolf", 10);
    m_world.Frame();
    mage.GetSkillManager().SetAsControllingManager();
    // The ground has six samples a row, 10 apart: height 8 up to x 30 and 0 from x 40. So the mage
    // stands on the plateau and the wolf right at the foot of the slope, 30 along and 8 below.
    mage.TeleportToLocation(WorldCoords(WorldVec3(hill, {10, 8, 25})));
    wolf.TeleportToLocation(WorldCoords(WorldVec3(hill, {40, 0, 25})));
    // Both were spawned in the middle of the usual region; the frames let the move to the hill
    // take effect before the order is given.
    m_world.Frames(2);
    unsigned targetId = wolf.GetObjectId();
    m_mind->SetCombatEnemy(targetId);
    ASSERT_TRUE(m_mind->SendSkillAction(&mage, false, false, mage.GetSkillManager().FindSkillId("spark"),
                                        wolf.GetCoords(), targetId));
    EXPECT_TRUE(FramesUntil("UseSkill"));
}

TEST_F(ControllerPlayerTest, RefusesInputWhileTeleporting) {
    m_player->SetIsTeleporting(true);
    unsigned targetId = m_player->GetObjectId();
    // Calls the controller directly because it takes the id by reference and has to clear it along
    // with the refusal.
    EXPECT_FALSE(m_mind->HandleActionFromMouse(false, true, false, false, m_world.At(520, 512), targetId));
    EXPECT_EQ(targetId, 0u);
    EXPECT_EQ(GetState(), "LongIdle");
}

TEST_F(ControllerPlayerTest, DiesAndComesBackAfterItsDelay) {
    Kill(*m_player);
    for (int i = 0; i < 500 && m_player->GetLifeState() != LifeState::Dead; ++i) m_world.Frame();
    ASSERT_EQ(m_player->GetLifeState(), LifeState::Dead);
    EXPECT_FALSE(Click(m_world.At(520, 512)));
    // These frames must end within the controllerDeathDelay of 3 from the fixture's record; the
    // loop after them allows ample time for the return.
    m_world.Frames(140);
    EXPECT_EQ(m_player->GetLifeState(), LifeState::Dead) << "the delay runs";
    for (int i = 0; i < 500 && !m_player->IsAlive(); ++i) m_world.Frame();
    EXPECT_TRUE(m_player->IsAlive());
    EXPECT_TRUE(FramesUntil("Idle"));
}

TEST_F(ControllerPlayerTest, AStunLetsNoDeadPlayerUseItemsOrReleasePets) {
    const unsigned coinId = m_world.Make<Item>("coin").GetObjectId();
    Kill(*m_player);
    m_world.Frames(2);
    m_mind->StunMe(40);
    // The end of a stun puts the controller into Idle even though the player is dead. The state
    // alone therefore doesn't keep a dead player from acting, and each call below has to refuse by
    // itself.
    ASSERT_TRUE(FramesUntil("Idle", 5));
    ASSERT_FALSE(m_player->IsAlive());
    EXPECT_FALSE(m_mind->UseItem(coinId, ItemSource::Inventory, /*destroy=*/true));
    EXPECT_FALSE(m_mind->UseItemOn(coinId, coinId, ItemSource::Inventory));
    EXPECT_FALSE(m_mind->ReleasePet(coinId));
}

TEST_F(ControllerPlayerTest, AHardcoreDeathIsForGood) {
    // Stands in for the user interface and counts how often the game is told to end.
    struct Windows : GameUIInterface {
        void EndGame(int) override { ++numEnds; }
        int numEnds = 0;
    } windows;
    gGameEngine->SetUI(&windows);
    // The text holds a male and a female form; the dialog must show just the male one, without its
    // mark.
    m_world.Text("tagGameOver", L"[ms]His story ends.[fs]Her story ends.");
    m_player->SetIsHardcore(true);
    Kill(*m_player);
    m_world.Frames(500);
    EXPECT_FALSE(m_player->IsAlive());
    DialogManager& dialogs = *gGameEngine->GetDialogManager();
    ASSERT_TRUE(dialogs.GetCurrentDialog());
    EXPECT_EQ(dialogs.GetCurrentDialog()->text, L"His story ends.");
    // The game may not end while the dialog still waits for its answer.
    EXPECT_EQ(windows.numEnds, 0);
    dialogs.Answer(1);
    m_world.Frames(2);
    EXPECT_EQ(windows.numEnds, 1);
    // The interface lives on this test's stack, so the engine must let go of it before the test
    // returns.
    gGameEngine->SetUI(nullptr);
}

TEST_F(ControllerPlayerTest, APetActionIsForThePetThatWasPicked) {
    m_world.Record("wolf", {{"Class", "Monster"}, {"characterLife", 10}});
    Monster& wolf = Put<Monster>("wolf", 5);
    unsigned petId = wolf.GetObjectId(), nobody = 0;
    const WorldVec3 place = m_world.At(530, 512);
    m_mind->SetPet(petId);
    EXPECT_FALSE(m_mind->HandlePetAction(m_player, false, false, place, petId)) << "the pet itself";
    // The wolf has not joined the player yet, and this refused attempt also drops the pick. That
    // is why the same call fails once more after JoinMe and succeeds only after another SetPet.
    EXPECT_FALSE(m_mind->HandlePetAction(m_player, false, false, place, nobody)) << "it isn't the player's";
    wolf.JoinMe(m_player->GetObjectId(), -1, false, false);
    EXPECT_FALSE(m_mind->HandlePetAction(m_player, false, false, place, nobody)) << "nothing is picked any more";
    m_mind->SetPet(petId);
    EXPECT_TRUE(m_mind->HandlePetAction(m_player, false, false, place, nobody));
}

}  // namespace
}  // namespace GAME
