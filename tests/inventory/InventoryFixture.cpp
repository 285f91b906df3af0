/*
 * Builds the world that the inventory tests share: records for a hero, its controller and a few
 * small items, then a main player whose controllers the tests reach through plain pointers. The
 * records come first, since spawning the player and making items look them up by name. Make gives
 * an item to the player's inventory alone, and Give goes on to put it into a bag.
 */
#include "tests/inventory/InventoryFixture.h"

namespace GAME {

// Registration lets a record name these classes in its "Class" field.
REGISTER_CLASS(TestArm, Weapon)
REGISTER_CLASS(TestHands, ControllerPlayer)

void TestArm::Load(const LoadTable& record) {
    Weapon::Load(record);
    m_right = static_cast<EquipmentHandTypes>(record.GetInt("right"));
    m_left = static_cast<EquipmentHandTypes>(record.GetInt("left"));
}

bool TestHands::UseItem(unsigned itemId, ItemSource, bool destroy) {
    // The request is noted and reported as done, but the item stays untouched.
    used.emplace_back(itemId, destroy);
    return true;
}

InventoryFixture::InventoryFixture() {
    // The hero gets its controller from this record, which is why GetControllerAs<TestHands> below
    // finds one.
    world.Record("records/controllers/player/playercontroller.dbr", {{"Class", "TestHands"}});
    world.Record("hero", {{"Class", "Player"}, {"characterLife", 1000}, {"characterMana", 100}});
    world.Text("SimpleStringFormat", L"%s");
    world.Record("small.tex", {{"width", 32}, {"height", 32}});
    world.Record("wide.tex", {{"width", 64}, {"height", 32}});
    world.Record("tall.tex", {{"width", 32}, {"height", 64}});
    const auto record = [this](const char* name, const char* itemClass, const char* picture = "small.tex") {
        world.Record(name, {{"Class", itemClass}, {"bitmap", picture}, {"description", name}});
    };
    record("herb", "OneShot");
    record("leaf", "OneShot");
    record("plank", "OneShot", "wide.tex");
    record("candle", "OneShot", "tall.tex");
    record("bag", "OneShot_Sack");
    record("bread", "OneShot_Food");

    player = &SpawnPlayer();
    // Some code treats the main player differently from others, such as the tutorial.
    gGameEngine->GetPlayerManagerClient()->SetMainPlayer(player->GetObjectId());
    hands = player->GetControllerAs<TestHands>();
    bags = &hands->GetInventoryCtrl();
    equipment = &hands->GetEquipmentCtrl();
    world.Frame();
}

Player& InventoryFixture::SpawnPlayer() {
    Player& spawned = world.Spawn<Player>("hero");
    spawned.SetIsControllingCharacter(true);  // which gives it its controller
    return spawned;
}

Item& InventoryFixture::Make(const std::string& record, unsigned stack) {
    Item& item = *ObjectManager::CreateObjectFromFile<Item>(record);
    item.SetStackSize(stack);
    player->GetInventory().AddItemToInventory(item.GetObjectId(), true);
    return item;
}

Item& InventoryFixture::Give(const std::string& record, unsigned stack) {
    Item& item = Make(record, stack);
    // A full bag fails the test here, with the name of the item, and not later in some puzzling
    // way.
    EXPECT_TRUE(bags->AddItem(item.GetObjectId(), true)) << record;
    return item;
}

}  // namespace GAME
