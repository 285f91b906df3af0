#pragma once

#include <gmock/gmock.h>

#include <string>

#include "game/core/GameEngine.h"
#include "game/inventory/Inventory.h"
#include "game/items/equipment/Weapon.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"
#include "tests/TestWorld.h"

namespace GAME {

// A weapon that goes into the hands that its record names, as bits.
class TestArm : public Weapon {
    GAME_CLASS(TestArm)
public:
    void Load(const LoadTable&) override;
    EquipmentHandTypes GetRightHandType() const override { return m_right; }
    EquipmentHandTypes GetLeftHandType() const override { return m_left; }

private:
    EquipmentHandTypes m_right{}, m_left{};
};

// A controller that notes what it is asked to use.
class TestHands : public ControllerPlayer {
    GAME_CLASS(TestHands)
public:
    bool UseItem(unsigned itemId, ItemSource, bool destroy) override;
    std::vector<std::pair<unsigned, bool>> used;
};

// A player with bags of 3 by 2 cells, and small things with a picture.
class InventoryFixture : public testing::Test {
protected:
    InventoryFixture();

    Player& SpawnPlayer();
    Item& Make(const std::string& record, unsigned stack = 1);  // the player carries it, nowhere
    Item& Give(const std::string& record, unsigned stack = 1);  // and it is in the bags
    unsigned CountCarried() const { return static_cast<unsigned>(player->GetInventory().GetInventoryItems().size()); }

    TestWorld world{{.gameEngine = {{"UICharWindowInventorySack0DimsX", 96},
                                    {"UICharWindowInventorySack0DimsY", 64},
                                    {"UICharWindowInventorySack1DimsX", 64},
                                    {"UICharWindowInventorySack1DimsY", 32},
                                    {"itemMaxStackSize", 5}}}};
    Player* player = nullptr;
    TestHands* hands = nullptr;
    PlayerInventoryCtrl* bags = nullptr;
    EquipmentCtrl* equipment = nullptr;
};

}  // namespace GAME
