/*
 * Checks the life of a plain item: how it is made from a record, stacked, priced and described,
 * and how it behaves while it lies in the world. Records go into the TestWorld first, then an item
 * is made or spawned from them, and frames are run where a result needs time. Further tests send
 * an item through a level's unloading or a network packet and compare its replica record, which
 * carries seed, affixes and stack size.
 */
#include <gmock/gmock.h>

#include "engine/core/Engine.h"
#include "engine/core/Random.h"
#include "engine/effects/EffectEntity.h"
#include "engine/graphics/Cue.h"
#include "engine/network/NetPacket.h"
#include "engine/network/NetPacketBuffers.h"
#include "engine/world/World.h"
#include "game/character/Character.h"
#include "game/core/GameEngine.h"
#include "game/foundation/GameText.h"
#include "game/items/Item.h"
#include "game/items/ItemTypes.h"
#include "game/network/PlayerManagerClient.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct ItemTest : testing::Test {
    // Equal shortest and longest sparkle times leave nothing to chance: the effect is due after
    // one second.
    TestWorld world{{.gameEngine = {{"itemMaxStackSize", 100},
                                    {"itemSparkleMinTime", 1},
                                    {"itemSparkleMaxTime", 1},
                                    {"rareItemSparkle", "glitter"},
                                    {"rareItemColor", "^y"}}}};

    template <class Spawned = Item>
    Item& Spawn(LoadTable record, const Vec3& position = TestWorld::kMiddle) {
        // The record always goes under the name "item", so a later Make<Item>("item") gives a
        // second item of the same kind.
        world.Record("item", std::move(record));
        return world.Spawn<Spawned>("item", position);
    }
};

TEST_F(ItemTest, StacksHoldAsMuchAsRecordAndGameAllow) {
    int number = 0;
    // The smaller of the two limits counts, and 0 in the record means that only the game's limit
    // of 100 applies.
    for (const auto& [ofRecord, most] : {std::pair{0, 100u}, {20, 20u}, {100, 100u}, {200, 100u}}) {
        const std::string record = "potion" + std::to_string(++number);
        world.Record(record, {{"Class", "Item"}, {"maxStackSize", ofRecord}});
        EXPECT_EQ(world.Make<Item>(record).GetMaxStackSize(), most);
    }
    Item& potions = world.Make<Item>("potion1");
    potions.SetStackSize(95);
    unsigned overflow = 0;
    // 95 and 10 make 105, so the stack stops at 100 and hands back 5. The call succeeds even if
    // not everything fits, so a caller has to look at the overflow.
    EXPECT_TRUE(potions.IncrementStack(10, overflow));
    EXPECT_EQ(overflow, 5u);
    EXPECT_TRUE(potions.IsStackFull());
    EXPECT_EQ(potions.GetRecord().stackSize, 100u);
    // Taking 120 from 100 ends at 0 and does not wrap around.
    EXPECT_TRUE(potions.DecrementStack(120));
    EXPECT_EQ(potions.GetStackSize(), 0u);
}

TEST_F(ItemTest, IsMadeFromItsRecord) {
    world.Record("potion", {{"Class", "Item"}});
    world.Record("rock", {{"Class", "Actor"}});
    // An id in the replica info becomes the object's id. A record of another class, or none at
    // all, gives null.
    Item* item = Item::CreateItem({.itemId = 99999, .baseName = "potion", .seed = 7, .stackSize = 3});
    ASSERT_NE(item, nullptr);
    EXPECT_EQ(item->GetObjectId(), 99999u);
    EXPECT_EQ(item->GetStackSize(), 3u);
    EXPECT_EQ(Item::CreateItem({.baseName = "rock"}), nullptr);
    EXPECT_EQ(Item::CreateItem({.baseName = "nothing"}), nullptr);

    ItemReplicaInfo copy;
    item->GetItemReplicaInfo(copy);
    // Zero asks for a new id; keeping 99999 would ask for one that is still in use.
    copy.itemId = 0;
    Item* second = Item::CreateItem(copy);
    EXPECT_NE(second->GetRecord().itemId, 99999u) << "its own id";
    // The two have different ids, so equality of records leaves the id out.
    EXPECT_EQ(second->GetRecord(), item->GetRecord());
    // These come straight from CreateItem, so the test destroys them itself.
    ObjectManager::DestroyObject(item);
    ObjectManager::DestroyObject(second);
}

TEST_F(ItemTest, OnePlacedInALevelGetsASeedOfItsOwn) {
    Item& placed = Spawn({{"Class", "Item"}});
    Item& dropped = world.Make<Item>("item");
    // A seed other than 0 marks an item that already has its values, and entering the world must
    // not roll them again. The placed one arrives with 0 and gets a seed.
    dropped.SetItemReplicaInfo({.seed = 7});
    dropped.InitializeItem();
    gEngine->GetWorld()->AddEntity(&dropped, world.At(500, 500), false);
    world.Frame();
    EXPECT_NE(placed.GetRecord().seed, 0u);
    EXPECT_EQ(dropped.GetRecord().seed, 7u) << "it has been somebody's";
}

TEST_F(ItemTest, ABrokenOneFallsToPieces) {
    Item& broken = Spawn({{"Class", "Item"}, {"itemClassification", "Broken"}});
    // The id is kept because the item is destroyed while frames run, after which `broken` may not
    // be touched.
    const unsigned id = broken.GetObjectId();
    broken.SetItemClassification(LoadTable{{"itemClassification", "Common"}});
    EXPECT_EQ(broken.GetItemClassification(), ItemClassification::Broken) << "never less than it was";
    // 49 frames of 100 ms are 4.9 seconds, just short of the five it takes; four more make 5.3.
    world.Frames(49, 100);
    EXPECT_NE(ObjectManager::GetObject(id), nullptr) << "three seconds, and two for dissolving";
    world.Frames(4, 100);
    EXPECT_EQ(ObjectManager::GetObject(id), nullptr);
}

TEST_F(ItemTest, APersonalOneIsSeenByNobodyElseUntilSomebodyHasIt) {
    world.Record("hero", {{"Class", "Character"}, {"characterLife", 10}});
    Character& hero = world.Spawn<Character>("hero");
    Item& item = Spawn({{"Class", "Item"}});
    // Nobody here has this id, so the item is hidden from the local player.
    item.SetVisiblePlayer(12345);
    world.Frame();
    EXPECT_FALSE(item.IsVisible());
    // Picking it up clears the owner and shows the item at once, before another frame. The frame
    // after that must not hide it again.
    item.OnPickup(&hero);
    EXPECT_TRUE(item.IsVisible());
    EXPECT_EQ(item.GetRecord().visiblePlayerId, 0u);
    world.Frame();
    EXPECT_TRUE(item.IsVisible());
}

TEST_F(ItemTest, APersonalOneWaitsForTheMainPlayer) {
    world.Record("hero", {{"Class", "Player"}, {"characterLife", 10}});
    const unsigned heroId = world.Spawn<Character>("hero").GetObjectId();
    Item &own = Spawn({{"Class", "Item"}}), &foreign = Spawn({{"Class", "Item"}});
    own.SetVisiblePlayer(heroId);
    foreign.SetVisiblePlayer(12345);
    // Two frames pass before there is a main player. The items may not settle then who sees them,
    // or the hero's own one would stay hidden.
    world.Frames(2);
    gGameEngine->GetPlayerManagerClient()->SetMainPlayer(heroId);
    world.Frame();
    EXPECT_TRUE(own.IsVisible());
    EXPECT_FALSE(foreign.IsVisible());
}

TEST_F(ItemTest, LiesOnTheGroundAfterAFallThatIsHeardOnce) {
    world.Record("clink", {{"Class", "SoundPak"}});
    Item& item = Spawn({{"Class", "Item"}, {"dropSound3D", "clink"}}, {512, 6, 512});
    gEngine->RecordCues(true);
    // Asks for the sound ahead of the fall; it is played when the item lands, and a bounce must
    // not repeat it.
    item.SetDropSoundToPlay();
    item.SetPhysicsSimulation(2);
    item.SetMotion({1, -2, 0});
    int numSounds = 0;
    for (int frame = 0; frame < 300; ++frame) {
        world.Frame();
        // Cues are read after every frame, since a sound may fall into whichever of the 300 it
        // likes.
        for (const Cue& cue : gEngine->GetCues()) numSounds += cue.kind == Cue::Kind::Sound && cue.name == "clink";
    }
    EXPECT_EQ(numSounds, 1);
    // At rest the simulation is off and no motion is left. The item has come down from a height of
    // 6 and was carried sideways by more than half a unit.
    EXPECT_EQ(item.GetPhysicsSimulation(), 0);
    EXPECT_EQ(item.GetMotion(), Vec3());
    EXPECT_LT(item.GetCoords().GetRegionPosition().y, 2);
    EXPECT_GT(item.GetCoords().GetRegionPosition().x, 512.5f);
}

TEST_F(ItemTest, ARareOneSparkles) {
    world.Record("glitter", {{"Class", "EffectEntity"}});
    Item& item = Spawn({{"Class", "Item"}, {"itemClassification", "Rare"}});
    // 0.9 seconds are too early for the effect, 1.3 seconds are enough. Three more seconds would
    // be time for further sparkles, but they reuse the attached entity.
    world.Frames(9, 100);
    EXPECT_EQ(item.GetNumAttachedEntities(), 0u);
    world.Frames(4, 100);
    ASSERT_EQ(item.GetNumAttachedEntities(), 1u);
    const unsigned effectId = item.GetAttachedEntity(0)->GetObjectId();
    world.Frames(30, 100);
    EXPECT_EQ(item.GetNumAttachedEntities(), 1u) << "always the same effect";
    ObjectManager::DestroyObject(&item);
    // The attached effect goes together with its item.
    EXPECT_EQ(ObjectManager::GetObject(effectId), nullptr);
}

TEST_F(ItemTest, ComesBackWithItsLevel) {
    world.Record("item", {{"Class", "Item"}});
    Item* item = Item::CreateItem({.baseName = "item", .prefixName = "heavy", .seed = 7, .stackSize = 3});
    item->SetAltPickUpLocation(world.At(3, 4));
    const unsigned id = item->GetObjectId();
    World& places = *gEngine->GetWorld();
    Region& region = world.GetRegion();
    ASSERT_TRUE(places.AddEntity(item, WorldVec3(&region, {10, 4, 20}), false));
    // Puts the item in mid-air, at a height of 4, when its level is unloaded.
    item->SetPhysicsSimulation(Entity::kThrownSimulation);
    world.Frame();
    places.UnloadLevel(&region);
    world.Frame();
    EXPECT_EQ(ObjectManager::GetObject(id), nullptr);
    places.LoadLevel(&region);
    // Loading makes a new object under the old id. The former pointer is dead, so the item has to
    // be looked up again.
    item = ObjectManager::GetObject<Item>(id);
    ASSERT_NE(item, nullptr);
    EXPECT_EQ(item->GetRecord().prefixName, "heavy");
    EXPECT_EQ(item->GetRecord().seed, 7u);
    EXPECT_EQ(item->GetStackSize(), 3u);
    EXPECT_EQ(item->GetAltPickUpLocation(), world.At(3, 4));
    // A fall is not resumed: the item is back on the ground.
    EXPECT_EQ(item->GetCoords().GetRegionPosition().y, 0) << "it was falling";
    ObjectManager::DestroyObject(item);
}

TEST_F(ItemTest, IsTheSameForAClient) {
    Item& item = Spawn({{"Class", "Item"}});
    item.SetItemReplicaInfo({.suffixName = "of fire", .seed = 7, .stackSize = 3});
    item.InitializeItem();
    item.SetAltPickUpLocation(world.At(3, 4));
    NetPacket packet(PACKET_TYPE(33));
    NetPacketOutBuffer out(&packet);
    // Replication takes three steps: writing to a packet, reading it into the copy, and applying.
    // Reading alone must leave the copy uninitialized; its record and pick-up location are
    // compared once the data is applied.
    item.WriteReplicationData(out);
    out.Done();

    Item& copy = world.Make<Item>("item");
    // Set beforehand to show that applying the data does not make a hidden item visible.
    copy.SetVisibility(false);
    NetPacketInBuffer in(packet.GetHeader(), packet.GetOutBuffer(), static_cast<int>(packet.GetOutBufferSize()));
    copy.ReadReplicationData(in);
    EXPECT_FALSE(in.HasFailed());
    EXPECT_FALSE(copy.IsInitialized()) << "only stored";
    copy.ApplyReplicationData();
    EXPECT_EQ(copy.GetRecord(), item.GetRecord());
    EXPECT_TRUE(copy.IsInitialized());
    EXPECT_EQ(copy.GetAltPickUpLocation(), world.At(3, 4));
    EXPECT_EQ(copy.GetVisibility(), Visibility::Invisible);
}

TEST_F(ItemTest, TellsItsNameAndWhatItAsksFor) {
    world.Text("SimpleStringFormat", L"%s");
    world.Text("tagItemNameAndStack", L"%s (%d)");
    world.Text("IntFormat", L"%d");
    world.Text("tagGem", L"Large{^n}Gem ");
    world.Text("tagGemText", L"It glows.");
    world.Text("tagSoulbound", L"Soulbound");
    world.Text("MeetsRequirement", L"%s %.0f");
    Item& gem = Spawn({{"Class", "Item"},
                       {"description", "tagGem"},
                       {"itemText", "tagGemText"},
                       {"itemClassification", "Rare"},
                       {"soulbound", true},
                       {"untradeable", true}});
    // The short description drops the ^n code and the space at the end of the tag's text. The
    // first flag leaves out the colour, which is ^y for rare items in this world.
    EXPECT_EQ(gem.GetGameDescription(true, false), L"Large{}Gem");
    EXPECT_EQ(gem.GetGameDescription(false, false), L"^yLarge{}Gem");
    std::wstring number = L"as it was";
    // A single item has no number on its icon, and the string passed in stays untouched.
    gem.GetUIBitmapText(number);
    EXPECT_EQ(number, L"as it was");

    gem.SetStackSize(3);
    gem.GetUIBitmapText(number);
    EXPECT_EQ(number, L"3");
    std::vector<GameTextLine> lines;
    gem.GetUIDisplayText(nullptr, lines);
    ASSERT_EQ(lines.size(), 3u);
    EXPECT_EQ(lines[0].style, GameTextClass::ItemNameRare);
    // The tooltip keeps the text as it is. One of the two spaces before (3) ends the tag's text,
    // the other belongs to the format.
    EXPECT_EQ(lines[0].text, L"Large{^n}Gem  (3)");
    EXPECT_EQ(lines[1].text, L"It glows.");
    EXPECT_TRUE(lines[1].flag);
    EXPECT_EQ(lines[2].text, L"Soulbound") << "which says it all";
}

TEST_F(ItemTest, ReducedRequirementsAreMetEarlier) {
    world.Text("MeetsRequirement", L"met %s %.0f");
    world.Text("FailsRequirement", L"failed %s %.0f");
    world.Text("MeetsRequirementWithReduction", L"met %s %.0f of %.0f (%.0f)");
    world.Text("FailsRequirementWithReduction", L"failed %s %.0f of %.0f (%.0f)");
    struct Case {
        float current;
        unsigned required;
        float reduction;
        bool isMet;
        std::wstring text;
    };
    // The level needed is the required one less the reduction in percent: 50 less 20 percent is
    // 40, so 40 passes and 39 fails. Reductions of 100 and more end at 0, and -10 raises the need
    // to 55. The reduced wording appears only if the full 50 is not reached and the reduction is
    // above 0. A requirement of 0 gives no line.
    for (const Case& c :
         {Case{0, 0, 0, true, L""}, Case{50, 50, 20, true, L"met Level 50"},
          Case{40, 50, 20, true, L"met Level 40 of 50 (20)"}, Case{39, 50, 20, false, L"failed Level 40 of 50 (20)"},
          Case{49, 50, 0, false, L"failed Level 50"}, Case{0, 50, 100, true, L"met Level 0 of 50 (100)"},
          Case{0, 50, 150, true, L"met Level 0 of 50 (150)"}, Case{54, 50, -10, false, L"failed Level 50"},
          Case{55, 50, -10, true, L"met Level 50"}}) {
        std::vector<GameTextLine> lines;
        Item::GenerateRequirementText(c.current, c.required, c.reduction, "Level", lines);
        EXPECT_EQ(Item::MeetsRequirements(c.current, c.required, c.reduction), c.isMet) << c.current;
        EXPECT_EQ(lines.size(), c.text.empty() ? 0u : 1u);
        if (!lines.empty()) EXPECT_EQ(lines[0].text, c.text);
    }
}

TEST_F(ItemTest, AStackCostsAsMuchAsItsItems) {
    // The first price, 10, is raised by 50 percent to 15 for one item. The flag asks for the whole
    // stack, 3 times 15.
    Item& gems = Spawn({{"Class", "Item"}, {"itemCost", {10, 99}}, {"itemCostScalePercent", 50}});
    gems.SetStackSize(3);
    EXPECT_EQ(gems.GetItemCost(false), 15u);
    EXPECT_EQ(gems.GetItemCost(true), 45u);
}

}  // namespace
}  // namespace GAME
