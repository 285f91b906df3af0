#pragma once

#include <gmock/gmock.h>

#include <string>
#include <vector>

#include "engine/core/Engine.h"
#include "engine/data/CheckedStream.h"
#include "engine/data/Text.h"
#include "engine/graphics/Cue.h"
#include "engine/sound/SoundManager.h"
#include "game/core/GameEngine.h"
#include "game/core/GameUIInterface.h"
#include "game/foundation/GameText.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/inventory/Inventory.h"
#include "game/inventory/cursors/CursorHandlerItemUse.h"
#include "game/items/Item.h"
#include "game/items/ItemTypes.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"
#include "tests/TestWorld.h"
#include "tests/items/MakeItem.h"

namespace GAME {

// The main player under its own controller, with a bag of 3 by 2 cells, and a host that counts what it is asked.
class HeroFixture : public testing::Test {
protected:
    using Entries = std::vector<LoadTable::Entry>;
    using Lines = std::vector<std::string>;

    struct Host : GameUIInterface {
        void NoteRead() override { ++notesRead; }
        void ResetDevotion() override { ++devotionResets; }
        int notesRead = 0, devotionResets = 0;
    };

    HeroFixture();
    ~HeroFixture() override;

    // The record of an item that takes one cell, and is called by its record's name.
    void Record(const std::string& name, const char* itemClass, Entries = {});
    Player& SpawnPlayer(const std::string& record = "hero");
    void Play(Player&);  // it becomes the hero
    void SaveAndLoad();  // another hero comes of this one's save

    template <class T = Item>
    T& Make(const ItemReplicaInfo& info) {  // that lies nowhere
        return MakeItem<T>(world, info);
    }
    template <class T = Item>
    T& Give(const ItemReplicaInfo& info) {  // to the hero, as if picked up; commands are still waiting
        T& item = Make<T>(info);
        hero->GiveItemToCharacter(&item, /*quiet=*/true);
        return item;
    }
    template <class T = Item>
    T& Drop(ItemReplicaInfo info, float distance) {  // as loot falls, some metres from the hero
        gGameEngine->CreateItem(WorldCoords(WorldVec3(&world.GetRegion(), TestWorld::kMiddle + Vec3{distance, 1, 0})),
                                info);
        return *DynamicCast<T>(std::ranges::max(GetLyingItems(), {}, &Item::GetObjectId));
    }
    void Use(const Item&);  // from the bag, as a click does
    std::vector<Item*> GetLyingItems() const;
    int CountCarried(const std::string& record) const;

    ControllerPlayer& GetController() const { return *hero->GetControllerAs<ControllerPlayer>(); }
    PlayerInventoryCtrl& GetBags() const { return GetController().GetInventoryCtrl(); }
    static int CountHeard(const std::string& sound);

    // A line reads "18 text", with its style's number, and ends in " ~" when it may be wrapped. A separator is "".
    static Lines Describe(const std::vector<GameTextLine>&);
    static Lines GetTooltip(Item&, const Character* = nullptr);

    TestWorld world;
    Host host;
    Player* hero = nullptr;
};

}  // namespace GAME
