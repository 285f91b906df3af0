#include <gmock/gmock.h>

#include "game/character/Character.h"
#include "game/character/DeathHandlers.h"
#include "game/player/PlayStats.h"
#include "game/player/controller/ControllerCombat.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

const PlayStatsDamageType kBlow{PlayStatsDamageType::kCombatAttribute, CombatAttributeType{}};

class CharacterTest : public testing::Test {
protected:
    // Stands in the world with a controller, which lets it die.
    Character& Spawn(const std::string& record, const Vec3& position = TestWorld::kMiddle) {
        Character& character = world.Spawn<Character>(record, position);
        auto& controller = world.Make<ControllerCombat>("controller");
        controller.AttachParent(character.GetObjectId());
        character.SetControllerId(controller.GetObjectId());
        world.Frames(2);
        return character;
    }

    TestWorld world;
};

TEST_F(CharacterTest, DiesOnceHoweverOftenItIsStruck) {
    world.Record("controller", {{"Class", "ControllerCombat"}});
    world.Record("goblin", {{"Class", "Character"}, {"characterLife", 50}});
    auto& deaths = world.Capture<GameEvent_CreatureDeath>();
    auto& beginnings = world.Capture<GameEvent_CreatureDying>();
    Character& goblin = Spawn("goblin");
    EXPECT_EQ(goblin.GetCurrentLife(), 50);
    goblin.SubtractLife(30, kBlow, false, false);
    world.Frames(2);
    EXPECT_TRUE(goblin.IsAlive());
    goblin.SubtractLife(30, kBlow, false, false);
    goblin.SubtractLife(30, kBlow, false, false);
    world.Frames(5);
    EXPECT_EQ(goblin.GetLifeState(), LifeState::Dead);
    EXPECT_EQ(deaths.size(), 1);
    EXPECT_EQ(beginnings.size(), 1);
}

}  // namespace
}  // namespace GAME
