/*
 * Carries a skill as a hot slot option to the bar, then checks when the mode counts as complete:
 * after a click into the world, or once its id names something that makes no option.
 */
#include "engine/graphics/GraphicsCanvas.h"
#include "game/inventory/cursors/CursorHandlerHotSlotOption.h"
#include "game/inventory/hotslots/HotSlotOptionPotion.h"
#include "game/inventory/hotslots/PlayerHotSlotCtrl.h"
#include "game/skills/manager/SkillManager.h"
#include "tests/inventory/MainPlayerFixture.h"

namespace GAME {
namespace {

using CursorHandlerHotSlotOptionTest = MainPlayerFixture;

TEST_F(CursorHandlerHotSlotOptionTest, CarriesASkillToTheBarAndNothingThatIsNoOption) {
    const unsigned skillId = player->GetSkillManager().FindSkillId("blow");
    PlayerHotSlotCtrl& bar = player->GetPlayerHotSlotCtrl();
    CursorHandlerHotSlotOption cursor;
    cursor.SetPlayer(player);
    cursor.SetId(skillId);
    // Setting the option it already has must leave it usable.
    cursor.SetOption(cursor.GetOption());
    GraphicsCanvas canvas;
    cursor.Render(canvas);
    bar.SetHotSlot(3, cursor.GetOption());
    cursor.ActivateWorld();
    // Draws nothing, as the mode is complete, so two calls leave one rectangle.
    cursor.Render(canvas);
    EXPECT_TRUE(cursor.IsComplete());
    EXPECT_EQ(canvas.GetRects().size(), 1u);
    world.Frames(20);
    EXPECT_EQ(bar.GetSlotStatus(3), HotSlotOptionStatus::Ready);

    cursor.SetOption(new HotSlotOptionPotion(SLOT_TYPE::ManaPotion));
    EXPECT_FALSE(cursor.IsComplete());
    cursor.SetId(player->GetObjectId());
    EXPECT_TRUE(cursor.IsComplete());
}

}  // namespace
}  // namespace GAME
