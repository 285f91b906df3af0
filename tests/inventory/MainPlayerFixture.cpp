/*
 * Builds a small world out of records, puts one main player into it and gives tests short ways to
 * hand that player items. The constructor lays down settings and records first, since the hero's
 * record refers to others by name, and then calls SpawnHero, which sets the four pointers that the
 * tests work through. Carry, Give and Wear build on one another and hand back ids, because an item
 * may vanish into a stack. SaveAndLoad replaces the player and goes through SpawnHero again, so
 * the pointers are fresh afterwards.
 */
#include "tests/inventory/MainPlayerFixture.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/data/CheckedStream.h"
#include "engine/graphics/Cue.h"
#include "game/inventory/Inventory.h"
#include "game/network/PlayerManagerClient.h"

namespace GAME {

// The sizes are in pixels at 32 to a cell: 96 by 64 makes 3 by 2 cells for both sacks and for the
// transfer stash.
MainPlayerFixture::MainPlayerFixture()
    : world({.gameEngine = {{"UICharWindowInventorySack0DimsX", 96},
                            {"UICharWindowInventorySack0DimsY", 64},
                            {"UICharWindowInventorySack1DimsX", 96},
                            {"UICharWindowInventorySack1DimsY", 64},
                            {"transferSackCount", 2},
                            {"UITransferSackDimsX", 96},
                            {"UITransferSackDimsY", 64},
                            {"itemMaxStackSize", static_cast<int>(kFullStack)},
                            {"meleeTargetDistance", 2},
                            {"factionLevelValues", {-1000, 0, 1000}},
                            {"factionLevelTags", {"hated", "tolerated", "revered"}},
                            {"maxBoosterValue", 5},
                            {"errorSound", "buzz"},
                            {"relicCursorActivationSound", "chime"}},
             .records = {{"buzz", {{"Class", "SoundPak"}}}, {"chime", {{"Class", "SoundPak"}}}}}) {
    // CountHeard reads the cues that the engine records, so recording is switched on before a test
    // can make a sound.
    gEngine->RecordCues(true);
    world.Text("SimpleStringFormat", L"%s");
    // The pictures decide how much room an item takes: one cell for small, two side by side for
    // wide, two on top of each other for tall.
    world.Record("small.tex", {{"width", 32}, {"height", 32}});
    world.Record("wide.tex", {{"width", 64}, {"height", 32}});
    world.Record("tall.tex", {{"width", 32}, {"height", 64}});
    world.Record("move.anm", {{"length", 30}});
    world.Record("stalk.anm", {{"length", 30}});
    world.Record("aim.anm", {{"length", 30}});
    // The hit is called at frame 5 of 15, so a blow lands a third of the way through the animation
    // and not when it starts.
    world.Record("strike.anm", {{"length", 15}, {"callbackNames", "RightHandHit"}, {"callbackFrames", 5}});
    world.Record("sigh", {{"Class", "SoundPak"}});

    world.Record("rules", {{"probabilityToHitEquation", "100"}, {"normalPTHEquation", "1"}, {"pthThreshold1", 1000}});
    world.Record("records/controllers/player/playercontroller.dbr",
                 {{"Class", "ControllerPlayer"}, {"controllerDeathDelay", 3}});
    world.Record("records/skills/default/defaultweaponattack.dbr", {{"Class", "Skill_AttackWeapon"},
                                                                    {"skillMaxLevel", 1},
                                                                    {"offensivePhysicalMin", 10},
                                                                    {"weaponDamagePct", 100}});
    world.Record("blow", {{"Class", "Skill_AttackWeapon"},
                          {"skillMaxLevel", 1},
                          {"skillManaCost", 30},
                          {"skillDisplayName", "tagBlow"},
                          {"skillUpBitmapName", "small.tex"},
                          {"skillDownBitmapName", "wide.tex"}});
    world.Record("shout", {{"Class", "Skill_BuffSelfDuration"},
                           {"skillMaxLevel", 1},
                           {"instantCast", true},
                           {"skillActiveDuration", 1},
                           {"skillCooldownTime", 2}});
    world.Record("learned",
                 {{"skillName1", "blow"}, {"skillLevel1", "1"}, {"skillName2", "shout"}, {"skillLevel2", "1"}});
    world.Record("hero", {{"Class", "Player"},
                          {"characterLife", 1000},
                          {"characterMana", 100},
                          {"actorRadius", 0.5},
                          {"combatManagerRecord", "rules"},
                          {"myFaction", "player"},
                          {"factionBeasts", -100},
                          {"skillTree1", "learned"},
                          {"itemCooldownSound", "sigh"},
                          {"unarmedAttackIdleAnimation1", "move.anm"},
                          {"unarmedRunAnimation1", "move.anm"},
                          {"unarmedAttackAnimation1", "strike.anm"},
                          {"unarmedSpellCastAnimation1", "strike.anm"},
                          {"sHandedAttackIdleAnimation1", "move.anm"},
                          {"sHandedRunAnimation1", "move.anm"},
                          {"ranged2hAttackIdleAnimation1", "aim.anm"},
                          {"ranged2hRunAnimation1", "stalk.anm"},
                          {"ranged2hAttackAnimation1", "strike.anm"}});
    // The hero comes last, when "rules", "learned", "sigh" and the animations it names exist. Two
    // frames then pass before the test's own code runs.
    SpawnHero();
    world.Frames(2);
}

// The order matters: the controller exists once the player is being controlled, and bags and
// equipment are parts of that controller. They hold good as long as this player does.
void MainPlayerFixture::SpawnHero() {
    player = &world.Spawn<Player>("hero");
    player->SetIsControllingCharacter(true);  // which gives it its controller
    // The private stash gets its size here, in cells, while the other containers take theirs in
    // pixels from the settings above.
    player->GetPrivateStash().SetGridSize(3, 2);
    gGameEngine->GetPlayerManagerClient()->SetMainPlayer(player->GetObjectId());
    controller = player->GetControllerAs<ControllerPlayer>();
    bags = &controller->GetInventoryCtrl();
    equipment = &controller->GetEquipmentCtrl();
}

// The further entries are taken by value, so a caller can use its own list again after the three
// common ones have been appended here.
void MainPlayerFixture::RecordItem(const std::string& name, const char* itemClass, std::vector<LoadTable::Entry> more,
                                   const char* picture) {
    more.insert(more.end(), {{"Class", itemClass}, {"bitmap", picture}, {"description", name}});
    world.Record(name, LoadTable(more));
}

// The item enters the player's inventory without getting a cell in a bag; Give and Wear choose the
// place. The record must exist, as the created item is used without a check.
unsigned MainPlayerFixture::Carry(const std::string& record, unsigned stack) {
    Item& item = *Item::CreateItem({.baseName = record});
    item.SetStackSize(stack);
    player->GetInventory().AddItemToInventory(item.GetObjectId(), true);
    return item.GetObjectId();
}

// If the item joins a stack that is there already, the id returned is that of the item that went
// into it, not that of the stack.
unsigned MainPlayerFixture::Give(const std::string& record, unsigned stack) {
    const unsigned itemId = Carry(record, stack);
    EXPECT_TRUE(bags->AddItem(itemId, true)) << record;
    return itemId;
}

unsigned MainPlayerFixture::Wear(const std::string& record, EquipmentCtrlLocation location) {
    const unsigned itemId = Carry(record);
    // PlaceItem works on a copy of the id, so the one returned is that of the item put on,
    // whatever the call leaves in the copy.
    unsigned displaced = itemId;
    equipment->PlaceItem(location, displaced);
    world.Frames(2);
    return itemId;
}

// Pointers to the old player, its controller or its bags that a test kept for itself are dead
// after this; the members of the fixture are set anew. The writer owns the bytes and has to
// outlive the reading.
void MainPlayerFixture::SaveAndLoad() {
    CheckedWriter writer;
    player->SaveNewFormatData(writer);
    ObjectManager::DestroyObject(player);
    SpawnHero();
    CheckedReader reader;
    reader.OpenMemory(writer.GetData().data(), writer.GetData().size());
    EXPECT_TRUE(player->LoadNewFormatData(reader));
    world.Frames(2);
}

int MainPlayerFixture::CountHeard(const char* sound) {
    return static_cast<int>(std::ranges::count(gEngine->GetCues(), sound, &Cue::name));
}

}  // namespace GAME
