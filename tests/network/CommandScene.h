/*
 * Sets up a running game for tests of commands: a world, the main player in a session, and records
 * for items that fit its bags. Hold and Pack create items in the player's hands or bags, and List
 * turns ids into a short text that tests can compare. Receive sends a command through the network
 * layer to this same machine, so that its arrival can be tested without a second one. The world is
 * made before the hero, which it spawns, and playing mode is left while both still exist.
 */
#pragma once

#include <gmock/gmock.h>

#include <algorithm>
#include <memory>
#include <string>
#include <vector>

#include "engine/network/ActorConfigCommand.h"
#include "engine/network/ConnectionManager.h"
#include "game/core/GameEngine.h"
#include "game/inventory/Inventory.h"
#include "game/inventory/InventorySack.h"
#include "game/items/Item.h"
#include "game/network/GameSession.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"
#include "tests/TestWorld.h"

namespace GAME {

// The main player under its controller, with bags, both stashes and 1,000 in money, and records of things to carry.
struct CommandScene {
    CommandScene() {
        // A bag of 128 by 128 has room for 16 icons of this size and the transfer sack of 96 by 96
        // for nine, so no test here fills them by accident.
        world.Record("small.tex", {{"width", 32}, {"height", 32}});
        for (const char* name : {"herb", "ore", "salt", "aether"})
            world.Record(name, {{"Class", "OneShot"}, {"bitmap", "small.tex"}});
        world.Record("ring", {{"Class", "ArmorJewelry_Ring"}, {"bitmap", "small.tex"}, {"itemCost", 100}});
        world.Record("claw", {{"Class", "ItemRelic"},
                              {"completedRelicLevel", 3},
                              {"ring", true},
                              {"relicBitmap", "small.tex"},
                              {"shardBitmap", "small.tex"}});
        world.Record("oil", {{"Class", "ItemEnchantment"}, {"ring", true}});
        gGameEngine->EnableGameEngine();
        hero.SetIsControllingCharacter(true);
        gGameEngine->GetSession()->EnterGame(hero);
        hero.SetCurrentMoney(1000);
        hero.GetPrivateStash().SetGridSize(3, 3);
        world.Frame();
    }
    // Runs before the members are destroyed, so the hero and the world are still there when the
    // game leaves playing mode.
    ~CommandScene() { gGameEngine->ExitPlayingMode(); }

    ControllerPlayer& GetController() const { return *hero.GetControllerAs<ControllerPlayer>(); }

    // In the hero's inventory but in no bag, as on the cursor or in an enchanter's window.
    unsigned Hold(const ItemReplicaInfo& record) {
        // The id is read from the finished item, because callers leave it out of the record.
        const unsigned itemId = Item::CreateItem(record)->GetObjectId();
        hero.GetInventory().AddItemToInventory(itemId, /*quiet=*/true);
        return itemId;
    }
    // Goes on from Hold, so the item belongs to the inventory before it gets a place in a bag. If
    // it finds none, the test fails but runs on, and the id is still returned.
    unsigned Pack(const ItemReplicaInfo& record) {
        const unsigned itemId = Hold(record);
        EXPECT_TRUE(GetController().GetInventoryCtrl().AddItem(itemId, true)) << record.baseName;
        return itemId;
    }

    // Such as "herb x3, ring+claw", by name.
    static std::string List(const std::vector<unsigned>& itemIds) {
        std::vector<std::string> names;
        for (const unsigned itemId : itemIds) {
            const Item* item = ObjectManager::GetObject<Item>(itemId);
            // An id without an object stays in the list as "nothing", so that a dangling id shows
            // up in a comparison.
            std::string& name = names.emplace_back(item ? item->GetObjectName() : "nothing");
            if (!item) continue;
            // The relic comes before the enchantment, and an empty socket adds nothing.
            for (const std::string& socketed : {item->GetRecord().relicName, item->GetRecord().enchantmentName}) {
                if (!socketed.empty()) name += "+" + socketed;
            }
            if (item->GetStackSize() != 1) name += " x" + std::to_string(item->GetStackSize());
        }
        // Sorting makes the text independent of the order in which items were added or lie in the
        // bags.
        std::ranges::sort(names);
        std::string list;
        for (const std::string& name : names) list += (list.empty() ? "" : ", ") + name;
        return list;
    }
    std::string ListCarried() const { return List(hero.GetInventory().GetInventoryItems()); }

    // The command as a message that this machine takes without asking who sent it.
    static void Receive(ActorConfigCommand&& command) {
        // GetNetPacket hands over a new packet that is freed here after sending. Since it is
        // addressed to this machine's own host, the command is rebuilt from bytes and not simply
        // executed.
        const std::unique_ptr<NetPacket> packet(command.GetNetPacket());
        GetConnections().SendToHost(packet.get(), GetConnections().GetLocalHostID());
    }

    // Stands before hero, since members are made in the order of their declaration. The increments
    // run from 1 to 5, so a command that changes the wrong attribute shows in the number: from 50,
    // strength goes to 51 and mana to 55.
    TestWorld world{{.gameEngine = {{"UICharWindowInventorySack0DimsX", 128},
                                    {"UICharWindowInventorySack0DimsY", 128},
                                    {"transferSackCount", 1},
                                    {"UITransferSackDimsX", 96},
                                    {"UITransferSackDimsY", 96},
                                    {"itemMaxStackSize", 10},
                                    {"aetherName", "aether"},
                                    {"enchanterRecoveryFactor", 0.255}},
                     .records = {{"records/controllers/player/playercontroller.dbr", {{"Class", "ControllerPlayer"}}},
                                 {"levels",
                                  {{"strengthIncrement", 1},
                                   {"dexterityIncrement", 2},
                                   {"intelligenceIncrement", 3},
                                   {"lifeIncrement", 4},
                                   {"manaIncrement", 5}}},
                                 {"hero",
                                  {{"Class", "Player"},
                                   {"myFaction", "player"},
                                   {"levelFileName", "levels"},
                                   {"characterStrength", 50},
                                   {"characterDexterity", 50},
                                   {"characterIntelligence", 50},
                                   {"characterLife", 50},
                                   {"characterMana", 50}}}}}};
    Player& hero = world.Spawn<Player>("hero");
    const unsigned heroId = hero.GetObjectId();
};

}  // namespace GAME
