// Items are the same on every machine, and there once.
#include "engine/sound/SoundManager.h"
#include "game/inventory/Inventory.h"
#include "game/items/equipment/ItemEquipment.h"
#include "game/network/commands/CraftingCommands.h"
#include "tests/machines/Scenes.h"

namespace GAME {
namespace {

using testing::IsEmpty;
using testing::SizeIs;

// Resolves each id that GetItemCount writes into `ids` to its object on the calling machine, so
// the same call can be checked on every machine. Affixes are ignored and the search is not limited
// to the inventory. An id without an object there would give a null entry, which SizeIs would
// still count.
std::vector<Item*> FindCarried(const Character& character, const std::string& record) {
    std::vector<unsigned> ids;
    character.GetItemCount(record, {}, {}, ids, false, /*ignoreAffixes=*/true, /*inventoryOnly=*/false);
    std::vector<Item*> items;
    for (const unsigned id : ids) items.push_back(ObjectManager::GetObject<Item>(id));
    return items;
}

// The body runs on every machine, and `Is` picks who acts. Both seats ask for the pelt before any
// time passes, and every machine must then see the first seat of the pair as the holder. It is not
// enough that exactly one of them has it.
TEST(Items, OfTwoWhoPickUpOneItemOneHasIt) {
    for (const auto& seats : {std::pair{1, 2}, {2, 3}}) {
        RunMachines({.numClients = 2, .placements = Place("pelt", 1, 21, 12)}, [seats](Machine& machine) {
            const unsigned peltId = machine.Find<Item>("pelt").GetObjectId();
            if (machine.Is(seats.first) || machine.Is(seats.second)) machine.GetController().PickupItem(peltId);
            machine.Seconds(1);
            EXPECT_THAT(machine.FindAll<Item>("pelt"), IsEmpty());
            EXPECT_THAT(FindCarried(machine.PlayerOfHost(seats.first), "pelt"), SizeIs(1));
            EXPECT_THAT(FindCarried(machine.PlayerOfHost(seats.second), "pelt"), IsEmpty());
        });
    }
}

// The pelt lies in level 2, so seat 2 walks over first and looks the pelt up while that level is
// still loaded.
TEST(Items, WhoUnloadsALevelStillGetsWhatHePickedUpThere) {
    RunMachines({.placements = Place("pelt", 2, 5, 12)}, [](Machine& machine) {
        if (machine.Is(2)) machine.Click(machine.At(1, 55, 12));
        machine.Seconds(8);
        if (machine.Is(2)) machine.GetController().PickupItem(machine.Find<Item>("pelt").GetObjectId());
        // One frame lets the request go out before the level disappears. The unload then falls
        // between asking for the pelt and the check a second later.
        machine.Frame();
        if (machine.Is(2)) gEngine->GetWorld()->UnloadLevel(gEngine->GetWorld()->GetRegionById(2));
        machine.Seconds(1);
        EXPECT_THAT(machine.FindAll<Item>("pelt"), IsEmpty());
        EXPECT_THAT(FindCarried(machine.PlayerOfHost(2), "pelt"), SizeIs(1));
        // The `at(0)` throws if nothing is carried, because a failed EXPECT_THAT above does not
        // end the test body.
        machine.Agree("pelt", FindCarried(machine.PlayerOfHost(2), "pelt").at(0)->GetObjectId());
    });
}

// Seat 2 opens the coffer, goes away, and the server unloads the level before the others come.
// With three players there is one ring each: seats 1 and 3 must see their own, and the third ring
// shows up for them only if seat 2 has left the game.
TEST(Items, LootWaitsForItsPlayerAlsoInALevelThatIsUnloaded) {
    NetworkGame game{.numClients = 2, .placements = Place("coffer", 9, 30, 32)};
    game.records = {{"coffer", {{"Class", "FixedItemContainer"}, {"perPartyMemberDropItemName", "ring"}}}};
    for (const bool leavesTheGame : {false, true}) {
        RunMachines(game, [leavesTheGame](Machine& machine) {
            Travel(machine, 2, kIsleX);
            if (machine.Is(2)) machine.Click(machine.Find<Entity>("coffer"));
            machine.Seconds(2);
            Travel(machine, 2, kMarchesX);
            if (machine.IsServer()) gEngine->GetWorld()->UnloadLevel(gEngine->GetWorld()->GetRegionById(9));
            machine.Frames(5);
            // The leaver returns here and checks nothing, so the `Is(2)` case below applies only
            // to the run in which seat 2 stays. It is then in another level and must see no ring
            // at all.
            if (leavesTheGame && machine.Is(2)) return machine.LeaveGame();
            for (const int seat : {1, 3}) Travel(machine, seat, kIsleX);
            int numOwn = 0, numFree = 0;
            for (const Item* ring : machine.FindAll<Item>("ring")) {
                // A visible ring counts as free if it is bound to anyone but the local player.
                // While seat 2 stays, its ring must therefore be invisible to the others, or
                // numFree would be 1 instead of 0.
                if (ring->IsVisible()) ++(ring->GetVisiblePlayer() == gGameEngine->GetPlayerId() ? numOwn : numFree);
            }
            EXPECT_EQ(numOwn, machine.Is(2) ? 0 : 1);
            EXPECT_EQ(numFree, leavesTheGame ? 1 : 0) << "what the leaver has left is for everybody";
        });
    }
}

// The guest has the item exactly if it left the game after the item had come.
TEST(Items, WhatAGuestWhoQuitsHadNotReceivedLiesWhereItWas) {
    for (const bool isDedicated : {false, true}) {
        // Quitting after one to four frames tries moments both before and after the item's
        // arrival. The test does not fix which frame gives which result, only that both sides tell
        // the same story.
        for (const int framesLeft : {1, 2, 3, 4}) {
            SCOPED_TRACE(framesLeft);
            const NetworkGame game{.numClients = 2, .dedicated = isDedicated, .placements = Place("pelt", 1, 21, 12)};
            RunMachines(game, [framesLeft](Machine& machine) {
                machine.Seconds(0.5f);
                if (machine.Is(2)) {
                    machine.GetController().PickupItem(machine.Find<Item>("pelt").GetObjectId());
                    machine.Frames(framesLeft);
                    // The guest predicts what the others will find: carrying one pelt gives 1 - 1
                    // = 0 on the ground, carrying none gives 1. It must report this before
                    // leaving, under the same label that the remaining machines use for their own
                    // count.
                    machine.Agree("pelts on the ground", 1 - FindCarried(machine.GetPlayer(), "pelt").size());
                    return machine.LeaveGame();
                }
                machine.Seconds(1);
                const std::vector<Item*> pelts = machine.FindAll<Item>("pelt");
                machine.Agree("pelts on the ground", pelts.size());
                // A pelt that stayed behind must lie within 2 units of where it was placed. If the
                // guest got it, the list is empty and the loop checks nothing.
                for (const Item* pelt : pelts) EXPECT_LT(GetDistance(*pelt, machine.At(1, 21, 12)), 2);
            });
        }
    }
}

// The server learns of the place where a player arrives only by the next heartbeat.
TEST(Items, GoldBesideAnArrivalIsPaidToWhoTakesIt) {
    for (const int traveller : {1, 2}) {
        // The extra frames shift the journey against the heartbeat, so the result may not hang on
        // one lucky moment.
        for (const int frames : {0, 30}) {
            RunMachines({.numClients = 2}, [=](Machine& machine) {
                machine.Frames(frames);
                if (machine.IsServer()) {
                    ItemReplicaInfo pile{.baseName = "gold", .var1 = 40};
                    gGameEngine->CreateItem(WorldCoords(machine.At(9, 31, 30)), pile);
                }
                machine.Seconds(1);  // until gold is taken in passing
                if (machine.Is(traveller)) gGameEngine->InitiatePlayerTeleport(2030, 0, 30, TeleportEffect{}, false);
                machine.Seconds(2);
                // A player starts with 500, so the pile of 40 makes 540. A pile paid twice would
                // give 580, and one paid to somebody else would leave 500.
                if (machine.Is(traveller)) EXPECT_EQ(machine.GetPlayer().GetCurrentMoney(), 540u);
                EXPECT_THAT(machine.FindAll<Item>("gold"), IsEmpty());
            });
        }
    }
}

// Machine 3 is admitted only after the coin has had three seconds to fall, so it must have no
// voice for the sound. The others must have exactly one, which also rules out a second playing on
// top of the first.
TEST(Items, ADropIsHeardOnceByEverybodyWhoWasThereWhenItFell) {
    const NetworkGame game{.numClients = 2,
                           .numLateClients = 1,
                           .records = {{"clink", {{"Class", "SoundPak"}, {"length", 60}}},
                                       {"coin", {{"Class", "QuestItem"}, {"dropSound3D", "clink"}}}}};
    RunMachines(game, [](Machine& machine) {
        if (machine.IsServer()) {
            ItemReplicaInfo coin{.baseName = "coin", .motion = {0, 5, 0}};
            gGameEngine->CreateItem(WorldCoords(machine.At(1, 25, 12)), coin);
        }
        machine.Seconds(3);
        machine.Admit(3);
        machine.Seconds(1);
        const auto voices = gEngine->GetSoundManager()->GetVoices();
        // Voices are counted some four seconds after the drop, so the sound has to be long enough
        // to be still in the list by then.
        EXPECT_EQ(std::ranges::count(voices, "clink", &Voice::record), machine.Is(3) ? 0 : 1);
    });
}

TEST(Items, WhatOneDropsAnotherPicksUpAndWears) {
    const NetworkGame game{.numClients = 2, .setUpPlayer = [](Machine& machine, Player& player) {
                               if (machine.Is(2)) Give(player, "sword");
                           }};
    RunMachines(game, [](Machine& machine) {
        // The id is read before the drop because dropping destroys this object on every machine.
        // What lies on the ground is a new object with another id, hence the search by record
        // below.
        const unsigned firstId = machine.PlayerOfHost(2).GetAttachedItems().at(0);
        if (machine.Is(2)) machine.GetController().SendDropItemRandom(firstId);
        machine.Seconds(2);
        EXPECT_EQ(ObjectManager::GetObject(firstId), nullptr);
        const Item& sword = machine.Find<Item>("sword");
        if (machine.Is(3)) machine.Click(sword);
        machine.Seconds(3);
        EXPECT_THAT(machine.FindAll<Item>("sword"), IsEmpty());
        EXPECT_THAT(machine.PlayerOfHost(2).GetAttachedItems(), IsEmpty());
        // Picking up, unlike dropping, keeps the object: the reference found on the ground is
        // still read here, and its id must be the one that seat 3 wears.
        EXPECT_THAT(machine.PlayerOfHost(3).GetAttachedItems(), testing::ElementsAre(sword.GetObjectId()));
        EXPECT_THAT(DescribeEquipment(machine.PlayerOfHost(3)), testing::HasSubstr("sword 7"));
        machine.Agree("equipment", DescribeEquipment(machine.PlayerOfHost(3)));
    });
}

// Covers two sources, the private stash and the carried items, and two kinds of item, a weapon and
// the transmuter itself. Both exist only on the dropper's machine at first, so the others can
// learn the transmuted look only through the drop.
TEST(Items, WhatIsDroppedKeepsTheLooksThatATransmuterGave) {
    const LoadTable transmuter{{"Class", "ItemTransmuter"}, {"fullBitmap", "icon.tex"}}, axe{{"Class", "Weapon"}};
    for (const int dropper : {1, 2}) {
        RunMachines({.numClients = 2, .records = {{"transmuter", transmuter}, {"axe", axe}}}, [=](Machine& machine) {
            if (machine.Is(dropper)) {
                Player& player = machine.GetPlayer();
                // The stash gets its size before the sword goes in, since AddItem has to find a
                // free position in the grid.
                player.GetPrivateStash().SetGridSize(4, 4);
                Item* stashed = Item::CreateItem({.baseName = "sword", .seed = 1, .transmuteName = "axe"});
                player.GetPrivateStash().AddItem(stashed, /*findPosition=*/true, /*silent=*/true);
                Item* carried = Item::CreateItem({.baseName = "transmuter", .transmuteName = "axe"});
                player.GiveItemToCharacter(carried, /*quiet=*/true);
                for (const Item* item : {stashed, carried})
                    machine.GetController().SendDropItemRandom(item->GetObjectId());
            }
            machine.Seconds(1);
            for (const char* record : {"sword", "transmuter"})
                EXPECT_EQ(machine.Find<Item>(record).GetRecord().transmuteName, "axe") << record;
        });
    }
}

TEST(Items, ADropIsSavedAtOnce) {
    const NetworkGame game{.setUpPlayer = [](Machine&, Player& player) { Give(player, "sword"); }};
    RunMachines(game, [](Machine& machine) {
        int numSaves = 0;
        // Starts at 1 so that a save that never happens cannot pass for one that found no sword.
        size_t numSaved = 1;
        // The hook is set before the drop and counts swords at the moment of saving. Saving too
        // early would record 1, and the saved character would still own a sword that also lies on
        // the ground.
        machine.whenSaving = [&] {
            ++numSaves;
            numSaved = FindCarried(machine.GetPlayer(), "sword").size();
        };
        machine.GetController().SendDropItemRandom(machine.GetPlayer().GetAttachedItems().at(0));
        machine.Frames(3);
        EXPECT_EQ(numSaves, 1);
        EXPECT_EQ(numSaved, 0u);
    });
}

TEST(Items, AGiftForACharacterHasOneIdEverywhere) {
    RunMachines({.numClients = 2}, [](Machine& machine) {
        ItemReplicaInfo ring{.baseName = "ring", .seed = 3};
        // Machines 1 and 2 both make the call and machine 3 does not. Two calls must give two
        // rings on all three, so machine 3 has to be told of both, and no machine may add a copy
        // of its own.
        if (!machine.Is(3)) gGameEngine->CreateItemForCharacter(GetPlayerIdOfHost(2), {}, ring, nullptr);
        machine.Seconds(1);
        EXPECT_THAT(FindCarried(machine.PlayerOfHost(2), "ring"), SizeIs(2));
        EXPECT_GE(machine.PlayerOfHost(2).GetLifeLimit(), 280);
        machine.Agree("equipment", DescribeEquipment(machine.PlayerOfHost(2)));
    });
}

// Takes two rings through three steps: crafting, socketing one and tinkering the other. After each
// step the same two-item check runs on every machine, so a ring that is replaced must also be worn
// again.
TEST(Items, WhatIsCraftedSocketedAndTinkeredIsWornAlikeEverywhere) {
    for (const int smith : {1, 2}) {
        const NetworkGame game{.numClients = 2, .setUpPlayer = [](Machine&, Player& player) {
                                   Give(player, "pelt");
                                   Give(player, "claw");
                               }};
        RunMachines(game, [smith](Machine& machine) {
            const Player& player = machine.PlayerOfHost(smith);
            // Waits before checking, so each command has a second to reach every machine. Call it
            // after a command and before reading anything that the command changes.
            const auto agree = [&] {
                machine.Seconds(1);
                EXPECT_THAT(player.GetAttachedItems(), SizeIs(2));
                machine.Agree("equipment", DescribeEquipment(player));
                machine.Agree("mana", player.GetManaLimit());
            };
            if (machine.Is(smith)) {
                CreateArtifactConfigInfo info;
                info.itemName = "ring";
                info.itemId = ObjectManager::CreateObjectID();
                info.seed = 11;
                info.itemQuantity = 2;
                info.cost = 100;
                info.reagents[0] = {"pelt", 1};
                machine.GetController().SendCreateArtifactCmd(info);
            }
            agree();
            EXPECT_FALSE(player.HasItem("pelt"));
            // The starting 500 less the cost of 100, charged once for both rings.
            EXPECT_EQ(player.GetCurrentMoney(), 400u);

            // This is a copy of the ids as they were after crafting. It has to be one, because the
            // last step needs the old id of the second ring after that ring has been replaced.
            const std::vector<unsigned> rings = player.GetAttachedItems();
            const unsigned clawId = FindCarried(player, "claw").at(0)->GetObjectId();
            if (machine.Is(smith)) machine.GetController().UseItemOn(clawId, rings.at(0), ItemSource::Inventory);
            agree();
            EXPECT_GT(player.GetManaLimit(), 110);
            EXPECT_FALSE(player.HasItem("claw"));

            if (machine.Is(smith)) machine.GetController().SendEnchanterTinkerCmd({.itemId = rings.at(1), .cost = 50});
            agree();
            // Tinkering replaces the ring by a new object: the old id leads nowhere, yet two rings
            // are still carried. The cost of 50 brings the money from 400 to 350.
            EXPECT_EQ(ObjectManager::GetObject(rings.at(1)), nullptr);
            EXPECT_THAT(FindCarried(player, "ring"), SizeIs(2));
            EXPECT_EQ(player.GetCurrentMoney(), 350u);
        });
    }
}

TEST(Items, WhatComesOfDismantlingIsPaidForAndKnownEverywhere) {
    for (const int customer : {1, 2}) {
        RunMachines({.numClients = 2}, [customer](Machine& machine) {
            const Player& player = machine.PlayerOfHost(customer);
            const unsigned money = player.GetCurrentMoney();
            if (machine.Is(customer)) {
                // The items are created on the customer's machine alone, so the command has to
                // make them known to the others. C++ does not fix the order in which the two
                // arguments below are evaluated, so nothing may depend on which item gets its id
                // first.
                const auto make = [](const char* record) {
                    return Item::CreateItem({.baseName = record})->GetObjectId();
                };
                machine.GetController().SendEnchanterDismantleCmd(make("ring"), 2, make("claw"), 30);
            }
            machine.Seconds(1);
            // Only one ring object was made, but the command asked for a quantity of 2, so a
            // second one has to come into being and be the same everywhere.
            EXPECT_THAT(FindCarried(player, "ring"), SizeIs(2));
            EXPECT_THAT(FindCarried(player, "claw"), SizeIs(1));
            EXPECT_EQ(player.GetCurrentMoney(), money - 30);
            machine.Agree("equipment", DescribeEquipment(player));
        });
    }
}

}  // namespace
}  // namespace GAME
