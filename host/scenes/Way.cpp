// A lever opens a door, a barrel breaks, a chest gives its treasure, a trigger calls Lua.
#include "game/world/FixedDoor.h"
#include "game/world/FixedItemContainer.h"
#include "game/world/scenery/Destructible.h"
#include "host/Stage.h"
#include "host/hero/Possessions.h"
#include "host/scenes/Scenes.h"
#include "host/scenes/Vale.h"

namespace GAME::sample {

Script PlayWay(Stage& stage) {
    Hero& hero = stage.hero;
    Narrator& story = stage.story;

    co_await hero.ClickOn(kLever, &FixedLever::IsOpen);
    co_await Until("the gate to open", [] {
        const FixedDoor* gate = Find<FixedDoor>(kGate);
        return gate && gate->IsOpen();
    });
    story.Tell("The gate to the moor is locked. Anna leans on the lever beside it, and it grinds aside.");
    co_await hero.WalkTo(kBeyondTheGate);

    const Possessions beforeBarrel;
    co_await hero.ClickOn(kBarrel, &Destructible::IsBroken);
    co_await hero.PickUpLoot();
    story.Tell("A barrel stands by the path. She breaks it, and finds ", beforeBarrel.GetGains(), " among the staves.");

    const Possessions beforeChest;
    co_await hero.ClickOn(kChest, [] {
        const auto* chest = Find<FixedItemContainer>(kChest);
        return chest && chest->GetFixedItemState() == FixedItem_State::Open;
    });
    co_await hero.PickUpLoot();
    story.Tell("A peat cutter has left his chest in a hurry. It holds ", beforeChest.GetGains(), ".");

    co_await hero.WalkTo(kOpenMoor);  // crosses a trigger, whose script shows a text
}

}  // namespace GAME::sample
