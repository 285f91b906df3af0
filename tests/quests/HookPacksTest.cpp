/*
 * Hook packs are loaded from tables that name Lua functions and are then fired, and what the
 * functions leave behind or return shows which slots were filled and when a use counts as handled.
 */
#include "game/quests/HookPacks.h"
#include "tests/quests/ScriptableFixture.h"

namespace GAME {
namespace {

class HookPacksTest : public ScriptableTest {};

TEST_F(HookPacksTest, EachRecordKeyFillsItsSlot) {
    Run("seen = '' function a() seen = seen .. 'a' end function b() seen = seen .. 'b' end");
    const LoadTable record{{"onOpen", "a"},  {"onBroken", "b"}, {"onRestored", "a"}, {"onInteract", "b"},
                           {"onEnter", "a"}, {"onLeave", "b"},  {"onInside", "a"},   {"shouldTrigger", "b"}};
    ChestHookPack chest;
    DestructibleHookPack destructible;
    ShrineHookPack shrine;
    InteractableHookPack door;
    AreaTriggerHookPack trigger;
    for (HookPack* pack : std::initializer_list<HookPack*>{&chest, &destructible, &shrine, &door, &trigger}) {
        pack->LoadFromTable(1, record);
        // Five slots are fired on each pack, and a slot without a function adds nothing. The first
        // four packs give one letter each. The trigger gives baba, so its slots don't follow the
        // order of the table, which would give abab.
        for (unsigned slot = 0; slot < 5; ++slot) pack->ExecuteObjectHook(slot, 1);
        Run("seen = seen .. ' '");
    }
    Run("assert(seen == 'a b a b baba ', seen)");
    EXPECT_FALSE(door.IsHooked(0));
}

TEST_F(HookPacksTest, OnlyARealYesHandlesTheUse) {
    Run(R"(function yes(door, user) return door == 5 and user == 7 end
           function one() return 1 end
           function fails() error('stuck') end)");
    const struct {
        const char* function;
        bool isHandled;
    } kCases[] = {{"yes", true}, {"one", false}, {"fails", false}, {"", false}};
    // Emptied so that the count below covers these four cases alone: the error is logged, while a
    // 1, which Lua itself takes for true, and an empty name are refused silently.
    world.ClearLogs();
    for (const auto& expected : kCases) {
        InteractableHookPack hooks;
        hooks.LoadFromTable(5, {{"onInteract", expected.function}});
        EXPECT_EQ(hooks.ExecuteOnInteract(5, 7), expected.isHandled) << expected.function;
    }
    EXPECT_EQ(world.GetLog().size(), 1u);
    EXPECT_TRUE(world.HasLogged("stuck"));
}

}  // namespace
}  // namespace GAME
