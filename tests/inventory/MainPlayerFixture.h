#pragma once

#include <gmock/gmock.h>

#include <string>
#include <vector>

#include "game/core/GameEngine.h"
#include "game/items/Item.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"
#include "tests/TestWorld.h"

namespace GAME {

// The main player under its real controller, with a bag and stashes of 3 by 2 cells. It can strike, and has learned
// the aimed skill "blow" and the instant one "shout".
class MainPlayerFixture : public testing::Test {
protected:
    static constexpr unsigned kFullStack = 10;

    MainPlayerFixture();

    void RecordItem(const std::string& name, const char* itemClass, std::vector<LoadTable::Entry> more = {},
                    const char* picture = "small.tex");
    unsigned Carry(const std::string& record, unsigned stack = 1);  // in no bag yet
    unsigned Give(const std::string& record, unsigned stack = 1);   // at the first free place of the bags
    unsigned Wear(const std::string& record, EquipmentCtrlLocation);
    static Item* Find(unsigned itemId) { return ObjectManager::GetObject<Item>(itemId); }

    void SaveAndLoad();                        // another player takes the place of this one
    static int CountHeard(const char* sound);  // in this frame

    TestWorld world;
    Player* player = nullptr;
    ControllerPlayer* controller = nullptr;
    PlayerInventoryCtrl* bags = nullptr;
    EquipmentCtrl* equipment = nullptr;

private:
    void SpawnHero();
};

}  // namespace GAME
