// Bags, stashes and quests are on a player's own machine alone. What they do to the carried items reaches the others,
// on whose copies of these items the player's commands work.
#include <functional>

#include "engine/data/BinaryStream.h"
#include "game/character/InventoryReplica.h"
#include "game/inventory/InventorySack.h"
#include "game/quests/ScriptableAction.h"
#include "tests/machines/Scenes.h"

namespace GAME {
namespace {

// The records are known before a player enters the game.
void AddSupplies(Machine& machine, Player& player) {
    const auto add = [&](const char* name, const char* className, std::vector<LoadTable::Entry> entries) {
        entries.insert(entries.end(), {{"Class", className}, {"bitmap", "icon.tex"}});
        machine.Record(name, LoadTable(entries));
    };
    add("draught", "OneShot_PotionHealth", {{"bonusLifePoints", 30}});
    add("key", "QuestItem", {{"cannotPickUpMultiple", true}});
    add("letter", "ItemNote", {{"noteBitmap", "icon.tex"}});
    add("signet", "ArmorJewelry_Ring", {{"characterLife", 50}});
    add("shard", "ItemRelic",
        {{"shardBitmap", "icon.tex"}, {"relicBitmap", "icon.tex"}, {"completedRelicLevel", 2}, {"ring", true}});
    player.GetPrivateStash().SetGridSize(2, 2);
}

// Such as "claw x2, ring+claw (worn)".
std::string ListBelongings(const Player& player) {
    std::vector<InventoryReplica> belongings;
    player.GetInventoryReplica(belongings);
    std::vector<std::string> names;
    for (const auto& [item, location] : belongings) {
        std::string& name = names.emplace_back(item.baseName);
        if (!item.relicName.empty()) name += "+" + item.relicName;
        if (item.var1 > 1) name += " of " + std::to_string(item.var1);
        if (item.stackSize != 1) name += " x" + std::to_string(item.stackSize);
        if (location >= 0) name += " (worn)";
    }
    std::ranges::sort(names);
    std::string list;
    for (const std::string& name : names) list += (list.empty() ? "" : ", ") + name;
    return list;
}

// One player acts on its own machine, step by step, and all machines wait for what comes of each step.
struct Errand {
    void Step(const std::function<void()>& act) const {
        if (machine.Is(seat)) act();
        machine.Frames(10);
    }

    // By the server, so that the items have ids which no client could make anew.
    void Present(const std::string& record, int count = 1) const {
        for (int i = 0; i < count && machine.IsServer(); ++i) {
            ItemReplicaInfo gift{.baseName = record};
            gGameEngine->CreateItemForCharacter(player.GetObjectId(), {}, gift, nullptr);
        }
        machine.Frames(10);
    }

    // A count below 0 takes.
    void SettleQuest(const std::string& record, int count) const {
        Step([&] {
            BinaryWriter file;
            file.WriteString(record);
            file.WriteUInt32(static_cast<uint32_t>(count));
            BinaryReader reader(file.GetData().data(), file.GetData().size());
            const auto action = ScriptableAction::Create(ScriptableActionType::GiveItem, 0);
            action->Read(reader);
            action->OnActivate();
            action->Execute(nullptr);
        });
    }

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
    Player& player = machine.PlayerOfHost(seat);
};

// As the server's player and as a client's. In the end every machine knows the player to have just these belongings.
void RunErrand(const char* belongings, const std::function<void(const Errand&)>& body) {
    for (const int seat : {1, 2}) {
        SCOPED_TRACE(seat);
        RunMachines({.numClients = 2, .setUpPlayer = AddSupplies}, [&](Machine& machine) {
            const Errand errand{machine, seat};
            body(errand);
            EXPECT_EQ(ListBelongings(errand.player), belongings);
            machine.Agree("equipment", DescribeEquipment(errand.player));
            EXPECT_FALSE(machine.HasLogged("Dropped"));
        });
    }
}

TEST(CarriedItems, EachPotionOfAStackThatHasGrownHealsEverywhere) {
    RunErrand("draught", [](const Errand& errand) {
        errand.Present("draught", 4);
        errand.player.TakeBonus({.bonusLifePoints = -150}, true, PlayStatsLifeType::Unknown);
        for (int i = 0; i < 3; ++i) errand.Step([&] { EXPECT_TRUE(errand.GetBags().UsePotionOfType("draught")); });
        EXPECT_EQ(errand.player.GetCurrentLife(), 140);
    });
}

TEST(CarriedItems, EachRelicOfAStackThatHasGrownIsSocketedEverywhere) {
    RunErrand("claw, ring+claw (worn), ring+claw (worn)", [](const Errand& errand) {
        errand.Present("claw", 3);
        errand.Present("ring", 2);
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
        EXPECT_EQ(ListBelongings(errand.player), "pelt x3, ring (worn)");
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
        if (errand.machine.IsServer()) gGameEngine->CreateItem(errand.player.GetCoords(), key);
        errand.machine.Seconds(1);
        errand.Step([&] { errand.GetController().PickupItem(errand.machine.Find<Item>("key").GetObjectId()); });
        EXPECT_THAT(errand.machine.FindAll<Item>("key"), testing::IsEmpty());
    });
}

TEST(CarriedItems, AUseThatHasBecomePointlessTakesNothingAnywhere) {
    RunErrand("letter", [](const Errand& errand) {
        errand.Present("letter", 2);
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
        errand.Step([&] { socket(errand.FindOwn("shard"), "signet"); });
        errand.Step([&] {
            for (const char* target : {"signet", "ring"}) socket(errand.FindOwn("shard"), target);
        });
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
            Item* signet = Item::CreateItem({.baseName = "signet"});
            errand.player.GetPrivateStash().AddItem(signet, /*findPosition=*/true, /*silent=*/true);
            errand.GetController().UseItemOn(errand.FindOwn("claw"), signet->GetObjectId(), ItemSource::Inventory);
        });
    });
}

}  // namespace
}  // namespace GAME
