/*
 * Tries out the orders that a ControllerCombat carries out for its character: dying and
 * respawning, changing weapons, buying attributes, dropping items, teleporting and vanishing. A
 * test gives a spawned character a mind, calls the controller and then looks at the character.
 * Several orders take effect in a later frame, so the world has to be advanced between the call
 * and the check. Clips and captured events show how far a death or a respawn has come.
 */
#include "game/character/DeathHandlers.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/inventory/Inventory.h"
#include "game/items/Item.h"
#include "game/monsters/npc/Npc.h"
#include "tests/character/ActingFixture.h"

namespace GAME {
namespace {

class ControllerCombatTest : public ActingFixture {};

TEST_F(ControllerCombatTest, ACharacterDiesOnceALife) {
    auto& beginnings = m_world.Capture<GameEvent_CreatureDying>();
    auto& deaths = m_world.Capture<GameEvent_CreatureDeath>();
    Character& character = Spawn({}, {"Die", "Respawn", "AttackIdle"});
    auto& controller = GiveMind(character);
    // The second round shows that respawning resets whatever keeps a death from being counted
    // twice: the events and the counter grow by one with each life.
    for (unsigned life = 1; life <= 2; ++life) {
        Kill(character);
        m_world.Frame(100);
        // An order to die that comes during dying must change nothing, or the events would
        // outnumber the lives.
        controller.KillMe(false);
        EXPECT_EQ(character.GetLifeState(), LifeState::Dying);
        EXPECT_EQ(GetClip(character), "Die");
        m_world.Frames(12, 100);
        EXPECT_EQ(character.GetLifeState(), LifeState::Dead);
        EXPECT_EQ(beginnings.size(), life);
        EXPECT_EQ(deaths.size(), life);
        EXPECT_EQ(character.GetPlayStats().GetNumberOfDeaths(), life);

        controller.RespawnMe();
        m_world.Frame(100);
        EXPECT_EQ(character.GetLifeState(), LifeState::Respawning);
        EXPECT_EQ(GetClip(character), "Respawn");
        m_world.Frames(12, 100);
        EXPECT_TRUE(character.IsAlive());
        EXPECT_EQ(character.GetCurrentLife(), 100);
        EXPECT_EQ(GetClip(character), "AttackIdle");
    }
}

TEST_F(ControllerCombatTest, NpcsAndTheInvincibleDontDie) {
    Character& npc = Spawn<Npc>();
    Character& hero = Spawn({{"invincible", true}});
    for (Character* character : {&npc, &hero}) {
        // Without a controller the loss of life wouldn't lead to a death, and the test would prove
        // nothing.
        GiveMind(*character);
        character->SubtractLife(1000, {PlayStatsDamageType::kCombatAttribute}, true, false);
        m_world.Frames(3);
        EXPECT_TRUE(character->IsAlive());
    }
}

TEST_F(ControllerCombatTest, OtherWeaponsComeToHandAfterTheAttack) {
    Character& character = Spawn();
    auto& controller = GiveMind(character);
    character.SetActionState(ActionState::Attack);
    // The wish is kept while the attack lasts. Three frames later the old weapons are still in
    // hand, and the first frame in Idle brings the others.
    controller.SetAlternateEquipment(true);
    m_world.Frames(3);
    EXPECT_FALSE(controller.GetAlternateEquipment());
    character.SetActionState(ActionState::Idle);
    m_world.Frame();
    EXPECT_TRUE(controller.GetAlternateEquipment());
}

TEST_F(ControllerCombatTest, AttributesAreBoughtWithModifierPoints) {
    m_world.Record("levels", {{"strengthIncrement", 8}, {"lifeIncrement", 10}});
    Character& character = Spawn({{"levelFileName", "levels"}, {"characterStrength", 50}});
    auto& controller = GiveMind(character);
    const auto getBase = [&](int type) { return character.GetBaseCharAttribute(CharAttributeType{type}); };
    constexpr int kStrength = 1, kLife = 4;
    character.SetModifierPoints(1);
    // The point is taken at once, the strength follows in the next frame: 50 + 8 = 58. Taking the
    // point at the call keeps it from being spent twice before then.
    controller.IncrementCharacterStrength();
    EXPECT_EQ(character.GetModifierPoints(), 0u);
    EXPECT_EQ(getBase(kStrength), 50) << "commands run later";
    m_world.Frame();
    EXPECT_EQ(getBase(kStrength), 58);
    controller.DecrementCharacterStrength();
    EXPECT_EQ(character.GetModifierPoints(), 1u);
    // Without an amount the increment comes from the levels record: 100 + 10, and with the 25 of
    // the next call 135.
    controller.IncrementCharacterLife();
    controller.IncrementCharacterLife(25);
    m_world.Frame();
    EXPECT_EQ(getBase(kStrength), 50);
    EXPECT_EQ(getBase(kLife), 135);
    EXPECT_EQ(character.GetModifierPoints(), 1u) << "life costs none";
}

TEST_F(ControllerCombatTest, ADroppedItemLiesNearby) {
    m_world.Record("axe", {{"Class", "Item"}});
    Character& character = Spawn();
    auto& controller = GiveMind(character);
    const Item* axe = controller.CreateItemInInventory("axe");
    ASSERT_TRUE(axe);
    // This record exists but describes no item, so nothing is created.
    EXPECT_FALSE(controller.CreateItemInInventory("mind"));
    // Dropping destroys the object in the inventory and puts another one on the ground. The
    // pointer is useless afterwards, so the id is kept for the lookup.
    const unsigned id = axe->GetObjectId();
    controller.SendDropItemRandom(id);
    m_world.Frame();
    EXPECT_TRUE(character.GetInventory().GetInventoryItems().empty());
    EXPECT_EQ(ObjectManager::GetObject(id), nullptr);
    std::vector<Item*> items;
    GetEntitiesInSphere(items, &m_world.GetRegion(), {TestWorld::kMiddle, 5});
    ASSERT_EQ(items.size(), 1u);
    // The direction of the throw is random, so only its speed can be compared.
    EXPECT_NEAR(items[0]->GetMotion().Length(), 1.5f, 0.01f);
}

TEST_F(ControllerCombatTest, ATeleportEndsOnTheFloorOrNowhere) {
    Character& character = Spawn();
    auto& controller = GiveMind(character);
    // The height of 20 is exchanged for that of the floor, 0.
    controller.Teleport(WorldCoords(WorldVec3(&m_world.GetRegion(), {600, 20, 600})));
    EXPECT_EQ(character.GetCoords().GetRegionPosition(), (Vec3{600, 0, 600}));
    // Coordinates without a region have no floor. The character must stay where it is.
    controller.Teleport({});
    EXPECT_EQ(character.GetCoords().GetRegionPosition(), (Vec3{600, 0, 600}));
    EXPECT_TRUE(m_world.HasLogged("Could Not Translate To Floor"));
}

TEST_F(ControllerCombatTest, ClipsHideAndShowTheCharacter) {
    Character& character = Spawn();
    auto& controller = GiveMind(character);
    controller.HandleEvent("hide");
    // An event that says nothing about visibility comes in between, and the character has to stay
    // hidden.
    controller.HandleEvent("Hit");
    m_world.Frame();
    EXPECT_FALSE(character.IsVisible());
    controller.HandleEvent("show");
    m_world.Frame();
    EXPECT_TRUE(character.IsVisible());
}

}  // namespace
}  // namespace GAME
