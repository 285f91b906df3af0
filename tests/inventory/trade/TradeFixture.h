/*
 * Builds a small game world for the trade tests and gives them short ways to hand items to the
 * main player, take them away and count them. The settings in m_world are in force before the
 * constructor body runs, so the records and the player can rely on them. Changes to the bag go
 * through the game's own calls followed by a frame, so a query made afterwards sees the result.
 * Belongings are compared by record name and units, which spares the tests from knowing item ids.
 */
#pragma once

#include <gmock/gmock.h>

#include <map>
#include <string>
#include <vector>

#include "engine/data/Text.h"
#include "game/core/DialogManager.h"
#include "game/core/GameEngine.h"
#include "game/inventory/Inventory.h"
#include "game/items/Item.h"
#include "game/network/GameEngineInboundInterface.h"
#include "game/network/PlayerManagerClient.h"
#include "game/network/ServicesModules.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"
#include "tests/TestWorld.h"

namespace GAME {

// The main player with 5000 gold and a bag of four cells, and some goods of one cell each.
class TradeFixture : public testing::Test {
protected:
    using Entries = std::vector<LoadTable::Entry>;
    using Names = std::vector<std::string>;

    TradeFixture() {
        m_world.Record("records/controllers/player/playercontroller.dbr", {{"Class", "ControllerPlayer"}});
        m_world.Record("hero", {{"Class", "Player"}, {"characterLife", 100}});
        m_world.Record("cell.tex", {{"width", 32}, {"height", 32}});
        AddGoods("sword", "WeaponMelee_Sword", 1000);
        AddGoods("axe", "WeaponMelee_Axe", 3000);
        AddGoods("herb", "OneShot", 100);
        AddGoods("leaf", "OneShot", 10);
        AddGoods("pebble", "OneShot", 0);

        m_player = &m_world.Spawn<Player>("hero");
        m_player->SetIsControllingCharacter(true);
        m_player->SetCurrentMoney(5000);
        m_me = m_player->GetObjectId();
        gGameEngine->GetPlayerManagerClient()->SetMainPlayer(m_me);
        m_world.Frame();
    }

    // The size of the picture decides how many cells the goods fill: 32 by 32 is one cell. A test
    // can pass another picture to get goods of another size.
    void AddGoods(const std::string& name, const char* className, int cost, const char* picture = "cell.tex") {
        m_world.Record(name, {{"Class", className}, {"bitmap", picture}, {"itemCost", cost}});
    }
    unsigned Give(const std::string& record, unsigned stackSize = 1) {
        Item* item = Item::CreateItem({.baseName = record, .seed = 1, .stackSize = stackSize});
        // The id is read before the item is handed over, so the object isn't touched again once
        // the player has it.
        const unsigned itemId = item->GetObjectId();
        m_player->GiveItemToCharacter(item, true);
        m_world.Frame();  // a bag is used up at once
        return itemId;
    }
    // As the cursor does after it has sold or offered an item.
    void TakeAway(unsigned itemId) {
        m_player->GetControllerAs<ControllerPlayer>()->SendRemoveItemFromInventory(itemId);
        m_world.Frame();
    }

    unsigned GetGold() const { return m_player->GetCurrentMoney(); }
    // Units by record, worn or in the bag.
    std::map<std::string, unsigned> GetBelongings() const {
        std::map<std::string, unsigned> units;
        // Stacks of the same record are added up: herbs in stacks of 3 and 2 count as 5.
        for (const auto& [itemId, item] : GetOwnItems()) units[item->GetObjectName()] += item->GetStackSize();
        return units;
    }
    unsigned FindOwn(const std::string& record) const {
        // The map is sorted by id, so of several items of one record the lowest id is found. The
        // result is 0 if the player has none.
        for (const auto& [itemId, item] : GetOwnItems()) {
            if (item->GetObjectName() == record) return itemId;
        }
        return 0;
    }
    // In the order of their ids.
    static Names List(const InventorySack& sack) {
        Names names;
        for (const auto& [itemId, place] : sack.GetInventory())
            names.push_back(ObjectManager::GetObject<Item>(itemId)->GetObjectName());
        return names;
    }
    // The tags of the dialogs, which it closes.
    static Names TakeDialogs(unsigned char answer = 0) {
        Names tags;
        DialogManager& dialogs = *gGameEngine->GetDialogManager();
        // The text is read before the answer, because answering brings up the next dialog. The
        // loop ends when none is left.
        for (; dialogs.GetCurrentDialog(); dialogs.Answer(answer))
            tags.push_back(ToUtf8(dialogs.GetCurrentDialog()->text));
        return tags;
    }

    // At 32 pixels a cell, 64 by 64 gives 2 x 2 = 4 cells. The two faction lists run in parallel,
    // eight entries each: the value 3000 stands beside the discount 0.9, and 4000 beside 0.8.
    TestWorld m_world{{.gameEngine = {{"UICharWindowInventorySack0DimsX", 64},
                                      {"UICharWindowInventorySack0DimsY", 64},
                                      {"itemMaxStackSize", 5},
                                      {"factionLevelValues", {-3000, -2000, -1000, 0, 1000, 2000, 3000, 4000}},
                                      {"factionLevelDiscounts", {1.0, 1.0, 1.0, 1.0, 1.0, 1.0, 0.9, 0.8}}}}};
    Player* m_player = nullptr;
    unsigned m_me = 0;

private:
    // Keyed by id, so an item that both lists name is still counted once.
    std::map<unsigned, const Item*> GetOwnItems() const {
        std::vector<unsigned> ids = m_player->GetAttachedItems();
        std::ranges::copy(m_player->GetInventory().GetInventoryItems(), std::back_inserter(ids));
        std::map<unsigned, const Item*> items;
        for (const unsigned id : ids) items[id] = ObjectManager::GetObject<Item>(id);
        return items;
    }
};

}  // namespace GAME
