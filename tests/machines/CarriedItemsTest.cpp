// Bags, stashes and quests are on a player's own machine alone. What they do to the carried items reaches the others,
// on whose copies of these items the player's commands work.
#include <functional>
#include <random>
#include <sstream>

#include "engine/data/BinaryStream.h"
#include "game/character/InventoryReplica.h"
#include "game/inventory/InventorySack.h"
#include "game/inventory/cursors/CursorHandlerItemMove.h"
#include "game/network/CraftingInfo.h"
#include "game/quests/ScriptableAction.h"
#include "tests/machines/Scenes.h"

namespace GAME {
namespace {

// The records are known before a player enters the game.
void AddSupplies(Machine& machine, Player& player) {
    // Appends the class and a common icon to the entries of a record. The crate is recorded by
    // hand below because it needs a bitmap of its own.
    const auto add = [&](const char* name, const char* className, std::vector<LoadTable::Entry> entries) {
        entries.insert(entries.end(), {{"Class", className}, {"bitmap", "icon.tex"}});
        machine.Record(name, LoadTable(entries));
    };
    add("draught", "OneShot_PotionHealth", {{"bonusLifePoints", 30}});
    // With this flag a player who is still thought to own a key could not pick up another, which
    // the test of the taken key relies on.
    add("key", "QuestItem", {{"cannotPickUpMultiple", true}});
    add("letter", "ItemNote", {{"noteBitmap", "icon.tex"}});
    add("signet", "ArmorJewelry_Ring", {{"characterLife", 50}});
    add("oath", "OneShot", {{"soulbound", true}});
    // The size of this picture is what makes a crate fill the whole bag, so that whatever is given
    // after it finds no room.
    machine.Record("bag.tex", {{"width", 384}, {"height", 256}});
    machine.Record("crate", {{"Class", "OneShot"}, {"bitmap", "bag.tex"}});
    // Two shards make the complete relic, which is why the expected lists say "shard of 2".
    add("shard", "ItemRelic",
        {{"shardBitmap", "icon.tex"}, {"relicBitmap", "icon.tex"}, {"completedRelicLevel", 2}, {"ring", true}});
    player.GetPrivateStash().SetGridSize(2, 2);
}

// Such as "claw x2, ring+claw (worn)".
std::string ListBelongings(const Player& player) {
    // Each replica comes with a location, which is 0 or more for a worn item and negative for one
    // in the bags.
    std::vector<InventoryReplica> belongings;
    player.GetInventoryReplica(belongings);
    std::vector<std::string> names;
    for (const auto& [item, location] : belongings) {
        // The reference is good only until the next emplace_back, which may move the strings, so
        // the name is finished within this round of the loop.
        std::string& name = names.emplace_back(item.baseName);
        if (!item.relicName.empty()) name += "+" + item.relicName;
        // For relics var1 is the number of joined pieces. A single piece goes unmentioned, so a
        // ring with one claw reads "ring+claw" and one with two shards "ring+shard of 2".
        if (item.var1 > 1) name += " of " + std::to_string(item.var1);
        // Comparing with 1 and not with "more than 1" makes a stack of 0 show up as "x0" instead
        // of passing for one item.
        if (item.stackSize != 1) name += " x" + std::to_string(item.stackSize);
        if (location >= 0) name += " (worn)";
    }
    // The order in which the items lie in the bags does not count. Expected lists must therefore
    // be written in sorted order.
    std::ranges::sort(names);
    std::string list;
    for (const std::string& name : names) list += (list.empty() ? "" : ", ") + name;
    return list;
}

// One player acts on its own machine, step by step, and all machines wait for what comes of each step.
struct Errand {
    // Every machine has to make the same calls to Step in the same order, as the ten frames are
    // run by all of them, also by those that skip the act.
    void Step(const std::function<void()>& act) const {
        if (machine.Is(seat)) act();
        machine.Frames(10);
    }

    // By the server, so that the items have ids which no client could make anew.
    void Present(const std::string& record, int count = 1) const {
        // Units are given one by one, so that four draughts are a stack that has grown and not one
        // that was made with four. The clients leave the loop at once and only run the frames.
        for (int i = 0; i < count && machine.IsServer(); ++i) {
            ItemReplicaInfo gift{.baseName = record};
            gGameEngine->CreateItemForCharacter(player.GetObjectId(), {}, gift, nullptr);
        }
        machine.Frames(10);
    }

    // A count below 0 takes.
    void SettleQuest(const std::string& record, int count) const {
        // A quest action can be filled only by reading it, so its data is written to memory first:
        // the record, then the count. It runs on the player's machine alone, like the quests
        // themselves.
        Step([&] {
            BinaryWriter file;
            file.WriteString(record);
            // The count is stored unsigned, so -2 is written as 4294967294, which has the same
            // bits as the signed number.
            file.WriteUInt32(static_cast<uint32_t>(count));
            BinaryReader reader(file.GetData().data(), file.GetData().size());
            const auto action = ScriptableAction::Create(ScriptableActionType::GiveItem, 0);
            action->Read(reader);
            action->OnActivate();
            action->Execute(nullptr);
        });
    }

    // GetItemCount is used for the ids that it collects, not for its result. Single relic pieces,
    // items with any affixes and worn equipment are all included. Asking for more than the player
    // has makes at() throw, so a step that relies on a missing item fails loudly.
    unsigned FindOwn(const std::string& record, size_t index = 0) const {
        std::vector<unsigned> ids;
        player.GetItemCount(record, {}, {}, ids, /*onlyComplete=*/false, /*ignoreAffixes=*/true,
                            /*inventoryOnly=*/false);
        return ids.at(index);
    }
    ControllerPlayer& GetController() const { return machine.GetController(); }
    PlayerInventoryCtrl& GetBags() const { return GetController().GetInventoryCtrl(); }

    Machine& machine;
    int seat;
    // This initializer reads the two members above it, so they must stay declared before it. It
    // yields this machine's own copy of the player, which is why expectations outside a Step test
    // every machine.
    Player& player = machine.PlayerOfHost(seat);
};

// As the server's player and as a client's. In the end every machine knows the player to have just these belongings.
void RunErrand(const char* belongings, const std::function<void(const Errand&)>& body) {
    // With two clients there are three machines, so machine 3 looks on in both runs and knows the
    // items only from what it is told.
    for (const int seat : {1, 2}) {
        SCOPED_TRACE(seat);
        RunMachines({.numClients = 2, .setUpPlayer = AddSupplies}, [&](Machine& machine) {
            const Errand errand{machine, seat};
            body(errand);
            EXPECT_EQ(ListBelongings(errand.player), belongings);
            // The list above compares names and counts. This compares the worn equipment between
            // the machines as well.
            machine.Agree("equipment", DescribeEquipment(errand.player));
            EXPECT_FALSE(machine.HasLogged("Dropped"));
        });
    }
}

// Four draughts less three leave one. The player begins with 200 life, loses 150 and gets 30 back
// three times, which makes 140.
TEST(CarriedItems, EachPotionOfAStackThatHasGrownHealsEverywhere) {
    RunErrand("draught", [](const Errand& errand) {
        errand.Present("draught", 4);
        // This stands outside a Step, so each machine wounds its own copy of the player. The
        // healing below starts from the same 50 everywhere.
        errand.player.TakeBonus({.bonusLifePoints = -150}, true, PlayStatsLifeType::Unknown);
        for (int i = 0; i < 3; ++i) errand.Step([&] { EXPECT_TRUE(errand.GetBags().UsePotionOfType("draught")); });
        EXPECT_EQ(errand.player.GetCurrentLife(), 140);
    });
}

// Two of the three claws go into the two rings, and one is left in the bag.
TEST(CarriedItems, EachRelicOfAStackThatHasGrownIsSocketedEverywhere) {
    RunErrand("claw, ring+claw (worn), ring+claw (worn)", [](const Errand& errand) {
        errand.Present("claw", 3);
        errand.Present("ring", 2);
        // The rings share a record and are told apart by their index. The claw is looked up anew
        // for each ring, since the use before has changed the stack.
        for (const size_t i : {0, 1}) {
            errand.Step([&] {
                errand.GetController().UseItemOn(errand.FindOwn("claw"), errand.FindOwn("ring", i),
                                                 ItemSource::Inventory);
            });
        }
    });
}

TEST(CarriedItems, PiecesThatTheBagsHavePutTogetherAreOneRelicEverywhere) {
    RunErrand("ring+shard of 2 (worn)", [](const Errand& errand) {
        errand.Present("shard", 2);
        errand.Present("ring");
        // The pieces are joined and used in the same step. The command to socket is thus sent
        // before any other machine has had a frame in which to hear of the joined relic.
        errand.Step([&] {
            errand.GetBags().CompleteSackRelics();
            errand.GetController().UseItemOn(errand.FindOwn("shard"), errand.FindOwn("ring"), ItemSource::Inventory);
        });
    });
}

TEST(CarriedItems, WhatAQuestGivesAndTakesIsWornAndGoneEverywhere) {
    RunErrand("pelt", [](const Errand& errand) {
        errand.SettleQuest("ring", 1);
        errand.SettleQuest("pelt", 3);
        // Looking in between makes sure that the gifts had arrived before anything is taken.
        // Otherwise a machine that missed both the gift and the taking of the ring would pass.
        EXPECT_EQ(ListBelongings(errand.player), "pelt x3, ring (worn)");
        // A player has 200 life without the ring, so more than that shows that the worn ring is in
        // effect on this machine.
        EXPECT_GT(errand.player.GetLifeLimit(), 200);
        errand.SettleQuest("ring", -1);
        errand.SettleQuest("pelt", -2);
    });
}

TEST(CarriedItems, AKeyThatAQuestHasTakenIsPickedUpAgainAndLeavesTheGround) {
    RunErrand("key", [](const Errand& errand) {
        errand.Present("key");
        errand.SettleQuest("key", -1);
        ItemReplicaInfo key{.baseName = "key"};
        // Only the server puts the key on the ground; the second that follows lets the other
        // machines get their copies.
        if (errand.machine.IsServer()) gGameEngine->CreateItem(errand.player.GetCoords(), key);
        errand.machine.Seconds(1);
        // The id is looked up on the player's machine, from its own copy of the key on the ground.
        errand.Step([&] { errand.GetController().PickupItem(errand.machine.Find<Item>("key").GetObjectId()); });
        // The player carries a key by now, so this search must find only items that lie in the
        // world.
        EXPECT_THAT(errand.machine.FindAll<Item>("key"), testing::IsEmpty());
    });
}

TEST(CarriedItems, WhatIsBoundToAPlayerWaitsForRoomAndNeverLiesBeforeOthers) {
    RunErrand("oath", [](const Errand& errand) {
        errand.Present("crate");  // which fills the bag
        errand.Present("oath");
        // The crate leaves no room for the oath, and unlike other gifts it must not be laid on the
        // ground meanwhile, on any machine.
        EXPECT_THAT(errand.machine.FindAll<Item>("oath"), testing::IsEmpty());
        errand.Step([&] { errand.GetController().SendRemoveItemFromInventory(errand.FindOwn("crate")); });
        // Nobody picks anything up here: once the crate is gone, the waiting oath has to enter the
        // bags by itself.
        errand.Step([&] { EXPECT_TRUE(errand.GetBags().ContainsItem(errand.FindOwn("oath"))); });
    });
}

TEST(CarriedItems, NobodyElseSeesWhatAPlayerIsGivenAndHasNoRoomFor) {
    RunErrand("claw, pelt", [](const Errand& errand) {
        const unsigned playerId = errand.player.GetObjectId();
        errand.Present("crate");  // which fills the bag
        errand.Present("pelt");
        // The claw is made visible to this player alone from the start. The pelt gets no such mark
        // here, but must have received it when it found no room.
        ItemReplicaInfo loot{.baseName = "claw", .visiblePlayerId = playerId};
        if (errand.machine.IsServer()) gGameEngine->CreateItem(errand.player.GetCoords(), loot);
        errand.machine.Seconds(1);
        const auto pickUp = [&](const char* record) {
            errand.Step([&] { errand.machine.Click(errand.machine.Find<Item>(record)); });
            errand.machine.Seconds(1);
        };
        // The first click comes while the crate still fills the bag. It must not take the claw,
        // nor make it visible to others.
        pickUp("claw");
        for (const char* record : {"claw", "pelt"}) {
            // A machine that has no copy of the item passes this loop without a check. Where a
            // copy exists, it has to bear the player's id.
            for (const Item* item : errand.machine.FindAll<Item>(record)) EXPECT_EQ(item->GetVisiblePlayer(), playerId);
        }
        errand.Step([&] { errand.GetController().SendRemoveItemFromInventory(errand.FindOwn("crate")); });
        // With the crate gone there is room, and both items end up in the bag, as the expected
        // list says.
        for (const char* record : {"claw", "pelt"}) pickUp(record);
    });
}

TEST(CarriedItems, AUseThatHasBecomePointlessTakesNothingAnywhere) {
    RunErrand("letter", [](const Errand& errand) {
        errand.Present("letter", 2);
        // Both uses name the same stack in the same step. The first takes one of the two letters;
        // the second has nothing left to achieve by its turn and must leave the other letter
        // alone.
        errand.Step([&] {
            const unsigned stackId = errand.FindOwn("letter");
            for (int i = 0; i < 2; ++i) errand.GetBags().UseItem(stackId, ItemSource::Inventory);
        });
    });
}

TEST(CarriedItems, ARelicThatIsUsedUpOrSoldBeforeItsTurnIsSocketedNowhere) {
    RunErrand("ring (worn), signet+shard of 2 (worn)", [](const Errand& errand) {
        for (const char* record : {"shard", "shard", "claw", "signet", "ring"}) errand.Present(record);
        const auto socket = [&](unsigned relicId, const char* target) {
            errand.GetController().UseItemOn(relicId, errand.FindOwn(target), ItemSource::Inventory);
        };
        // The signet now holds one shard, and one is left in the bag.
        errand.Step([&] { socket(errand.FindOwn("shard"), "signet"); });
        // The last shard is promised to both. FindOwn finds it the second time too, because a use
        // does not take effect at once. The signet comes first and has its relic of 2, and the
        // ring gets nothing.
        errand.Step([&] {
            for (const char* target : {"signet", "ring"}) socket(errand.FindOwn("shard"), target);
        });
        // The sale is called after the use but overtakes it, so the claw is gone by the time the
        // ring should receive it, and the ring stays bare.
        errand.Step([&] {
            socket(errand.FindOwn("claw"), "ring");
            errand.GetController().SendRemoveItemFromInventory(errand.FindOwn("claw"));
        });
    });
}

TEST(CarriedItems, ARelicThatWentIntoStashedEquipmentIsCarriedNowhere) {
    RunErrand("", [](const Errand& errand) {
        errand.Present("claw");
        errand.Step([&] {
            // The signet is made on the player's machine only and goes into the stash, so the
            // other machines know no item with its id. They still have to take the claw from the
            // player, and the list ends empty.
            Item* signet = Item::CreateItem({.baseName = "signet"});
            errand.player.GetPrivateStash().AddItem(signet, /*findPosition=*/true, /*silent=*/true);
            errand.GetController().UseItemOn(errand.FindOwn("claw"), signet->GetObjectId(), ItemSource::Inventory);
        });
    });
}

TEST(CarriedItems, AStackThatACommandShrinksAndTheBagsFillAgainIsFullEverywhere) {
    RunErrand("pelt x3", [](const Errand& errand) {
        errand.Present("pelt", 3);
        errand.Step([&] {
            // The recipe uses up one pelt of three and yields one pelt: 3 - 1 + 1 = 3. The stack
            // shrinks and is filled again within one command.
            errand.GetController().SendCreateArtifactCmd({.itemName = "pelt", .reagents = {{"pelt", 1}}});
        });
    });
}

TEST(CarriedItems, EquipmentThatIsSoldBeforeTheEnchantersTurnYieldsItsRelicNowhere) {
    RunErrand("", [](const Errand& errand) {
        ControllerPlayer& controller = errand.GetController();
        for (const char* record : {"ring", "claw"}) errand.Present(record);
        // Looked up on all machines, not just the player's. One that has no ring yet would throw
        // here.
        const unsigned ringId = errand.FindOwn("ring");
        errand.Step([&] { controller.UseItemOn(errand.FindOwn("claw"), ringId, ItemSource::Inventory); });
        errand.Step([&] {
            // Again the sale overtakes the command before it. A relic that was recovered from the
            // sold ring would appear as "claw" in the list, which has to be empty.
            controller.SendEnchanterRecoveryCmd(ringId, ObjectManager::CreateObjectID(), /*recoverRelic=*/true,
                                                /*removeEnchantment=*/false);
            controller.SendRemoveItemFromInventory(ringId);
        });
    });
}

TEST(CarriedItems, EquipmentThatIsStrippedOnTheCursorStaysThere) {
    RunErrand("ring", [](const Errand& errand) {
        errand.Present("ring");  // which he puts on
        // It outlives the single steps because the ring hangs on it while the ten frames pass in
        // which the command is carried out. Only the player's machine ever uses its cursor.
        CursorHandlerItemMove cursor;
        errand.Step([&] {
            cursor.SetPlayer(&errand.player);
            cursor.SetEquipId(EquipmentCtrlLocation::Finger1, errand.FindOwn("ring"));
            errand.GetController().SendEnchanterRecoveryCmd(cursor.GetId(), ObjectManager::CreateObjectID(),
                                                            /*recoverRelic=*/false, /*removeEnchantment=*/false);
        });
        // Putting the ring down must succeed and lay it in the bag: the expected list has it
        // without "(worn)".
        errand.Step([&] { EXPECT_TRUE(cursor.PrimaryInventoryActivate()); });
    });
}

// --- Random play -----------------------------------------------------------------------------------------------------

// Ids, slots and makes of all that the player carries and wears.
std::string DescribeBelongings(const Player& player) {
    std::vector<InventoryReplica> belongings;
    player.GetInventoryReplica(belongings);
    // Sorted by id, because machines may hold the same items in a different order. Unlike
    // ListBelongings the text also has ids and seeds, so two items that merely look alike do not
    // count as the same.
    std::ranges::sort(belongings, {}, [](const InventoryReplica& replica) { return replica.item.itemId; });
    std::ostringstream text;
    for (const auto& [item, location] : belongings) {
        text << item.itemId << " at " << location << ": " << item.baseName << "+" << item.relicName << " of "
             << item.var1 << " x" << item.stackSize << " seed " << item.seed << ", ";
    }
    return text.str();
}

// Does one random thing to the items of this machine's player.
class Rummager {
public:
    explicit Rummager(Machine& machine) : m_machine(machine) {}

    // The count must not be 0, as the remainder would be undefined; callers test for empty
    // containers first. A plain remainder also gives the same picks with every standard library,
    // which a distribution would not.
    size_t Pick(size_t count) { return m_chance() % count; }
    const char* PickRecord() {
        // The shard is there twice, so it comes up in 2 of 8 picks and pieces often meet others
        // that they can join.
        constexpr const char* kRecords[] = {"draught", "pelt", "claw", "shard", "shard", "ring", "signet", "sword"};
        return kRecords[Pick(std::size(kRecords))];
    }

    void Act() {
        Player& player = m_machine.GetPlayer();
        ControllerPlayer& controller = m_machine.GetController();
        PlayerInventoryCtrl& bags = controller.GetInventoryCtrl();
        const std::vector<unsigned> worn = player.GetAttachedItems();
        const unsigned inBag = PickIn(*bags.GetSack(0)), stashed = PickIn(player.GetPrivateStash());
        // The test for an empty list comes first, so Pick is never asked to choose among no worn
        // items. Otherwise bag and equipment are equally likely.
        const unsigned owned = worn.empty() || Pick(2) == 0 ? inBag : worn[Pick(worn.size())];
        const auto make = [this] { return Item::CreateItem({.baseName = PickRecord()}); };
        // The ids above are drawn before any action runs, while make() creates its item only
        // within the action that is chosen. An empty bag or stash gives the id 0, so commands
        // about no item belong to the play as well.
        const std::function<void()> actions[] = {
            [&] { player.GiveItemToCharacter(make(), /*quiet=*/true); },
            [&] {
                player.TakeItemFromCharacter(PickRecord(), 2, /*byStack=*/true, /*byRelicLevel=*/true, /*destroy=*/true,
                                             /*inventoryOnly=*/false);
            },
            [&] { controller.SendDropItemRandom(owned); },
            [&] { bags.UsePotionOfType("draught"); },
            [&] { bags.CompleteSackRelics(); },
            [&] { controller.SetAlternateEquipment(!controller.GetAlternateEquipment()); },
            [&] { controller.UseItemOn(inBag, owned, ItemSource::Inventory); },
            [&] { controller.UseItemOn(stashed, owned, ItemSource::PrivateStash); },
            [&] { Drag(ItemSource::Inventory, inBag); },
            [&] { Drag(ItemSource::PrivateStash, stashed); },
            [&] {
                // The id of the new item is chosen here and sent with the command, so that all
                // machines can use the same one.
                controller.SendCreateArtifactCmd({.itemId = ObjectManager::CreateObjectID(),
                                                  .itemQuantity = 2,
                                                  .itemName = PickRecord(),
                                                  .reagents = {{"pelt", 2}}});
            },
            [&] {
                controller.SendEnchanterRecoveryCmd(owned, ObjectManager::CreateObjectID(),
                                                    /*recoverRelic=*/Pick(2) == 0, /*removeEnchantment=*/false);
            },
            [&] { controller.SendEnchanterDismantleCmd(make()->GetObjectId(), 2, 0, 1); },
            [&] { controller.SendEnchanterTinkerCmd(owned, "", 1); },
        };
        actions[Pick(std::size(actions))]();
    }

    void PickUpEverything() const {
        for (const unsigned id : ObjectManager::GetObjectIds()) {
            const auto* item = ObjectManager::GetObject<Item>(id);
            // Carried items are objects too, so only those in the world are picked up. The cast
            // gives null for ids of other things.
            if (item && item->IsInWorld()) m_machine.GetController().PickupItem(id);
        }
    }

private:
    unsigned PickIn(const InventorySack& sack) {  // 0: it is empty
        const auto& cells = sack.GetInventory();
        return cells.empty() ? 0 : std::next(cells.begin(), static_cast<int>(Pick(cells.size())))->first;
    }

    // Into a bag, the stash or a slot. What is then on the cursor goes back.
    void Drag(ItemSource source, unsigned itemId) {
        CursorHandlerItemMove cursor;
        cursor.SetPlayer(&m_machine.GetPlayer());
        cursor.SetSource(source);
        cursor.SetId(itemId);
        // What comes from the stash has to be taken out of it before the cursor can put it down
        // elsewhere.
        if (source == ItemSource::PrivateStash) {
            m_machine.GetPlayer().RemoveItemFromPrivateStash(itemId);
            cursor.CreateAndStackIds();
        }
        // Two nearby places in the bag, so that a dragged item often lands on one that is already
        // there.
        cursor.SetRelativePosition({Pick(2) == 0 ? 16.0f : 48.0f, 16});
        const size_t target = Pick(3);
        if (target == 0) cursor.PrimaryInventoryActivate();
        if (target == 1) cursor.PrimaryStashActivate({});
        if (target == 2) cursor.PrimaryEquipActivate(EquipmentCtrlLocation::Finger1);
    }

    Machine& m_machine;
    // The fixed seed makes each run repeat the same play, since the numbers of mt19937 are laid
    // down by the standard.
    std::mt19937 m_chance{12};
};

// Picking up comes last in a round: the server runs it sooner than a client, so crafting could take other units there.
TEST(CarriedItems, AfterRandomPlayAllMachinesAgreeOnWhatAPlayerHas) {
    for (const int seat : {1, 2}) {
        SCOPED_TRACE(seat);
        RunMachines({.numClients = 2, .setUpPlayer = AddSupplies}, [=](Machine& machine) {
            const Player& player = machine.PlayerOfHost(seat);
            Rummager rummager(machine);
            for (int round = 0; round < 40; ++round) {
                // Every machine draws a record, but only the server's choice becomes loot. The
                // sequences drift apart anyway, as only the player's machine draws for Act.
                ItemReplicaInfo loot{.baseName = rummager.PickRecord()};
                if (machine.IsServer()) gGameEngine->CreateItem(player.GetCoords(), loot);
                for (int frame = 0; frame < 4; ++frame) {
                    // Up to 3 actions fall into one frame, so commands are often sent before the
                    // ones ahead of them have been carried out. That makes up to 12 in a round.
                    for (size_t left = rummager.Pick(4); left > 0 && machine.Is(seat); --left) rummager.Act();
                    machine.Frame();
                }
                if (machine.Is(seat)) rummager.PickUpEverything();
                // These frames let the commands that are on their way arrive everywhere. Comparing
                // earlier would find differences that are only delays.
                machine.Frames(8);
                // Comparing after each round names the first one in which the machines part,
                // instead of only showing it at the end.
                machine.Agree("belongings after round " + std::to_string(round), DescribeBelongings(player));
            }
            // This has to come before the logs are cleared.
            EXPECT_FALSE(machine.HasLogged("Dropped"));
            machine.ClearLogs();  // of uses whose target an earlier command had destroyed
        });
    }
}

}  // namespace
}  // namespace GAME
