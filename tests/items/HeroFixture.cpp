/*
 * Sets up a world with a main player for item tests and carries out the steps they share: making
 * records, using items, saving and loading, and reading tooltips. A player is spawned first and
 * made the main player by Play, a split that lets SaveAndLoad fill the new player before play goes
 * on with it. Actions that take time run the frames they need, so the tests can check the outcome
 * straight away.
 */
#include "tests/items/HeroFixture.h"

#include <algorithm>

namespace GAME {

// With cells of 32 pixels the first sack has 3 x 2 = 6 cells, the second 2 x 1 = 2 and the
// transfer sack 2 x 2 = 4.
HeroFixture::HeroFixture()
    : world({.gameEngine = {{"UICharWindowInventorySack0DimsX", 96},
                            {"UICharWindowInventorySack0DimsY", 64},
                            {"UICharWindowInventorySack1DimsX", 64},
                            {"UICharWindowInventorySack1DimsY", 32},
                            {"transferSackCount", 1},
                            {"UITransferSackDimsX", 64},
                            {"UITransferSackDimsY", 64},
                            {"itemMaxStackSize", 20},
                            {"factionLevelValues", {-1000, 0, 1000}},
                            {"factionLevelTags", {"hated", "tolerated", "revered"}},
                            {"maxBoosterValue", 3},
                            {"healthPotionPickupStyle", "red"},
                            {"manaPotionPickupStyle", "blue"},
                            {"learnFormulaSoundName", "chime"}}}) {
    world.Record("records/controllers/player/playercontroller.dbr", {{"Class", "ControllerPlayer"}});
    // The experience grows by 1000 a level: the formula gives 3000 for level 3.
    world.Record("levels", {{"experienceEquation", "charLevel * 1000"}, {"maxLevel", 50}});
    world.Record("hero", {{"Class", "Player"},
                          {"characterGenderProfile", "Male"},
                          {"levelFileName", "levels"},
                          {"characterLife", 1000},
                          {"characterMana", 100},
                          {"characterStrength", 50}});
    world.Record("cell.tex", {{"width", 32}, {"height", 32}});
    world.Record("chime", {{"Class", "SoundPak"}, {"length", 5}});
    world.Text("SimpleStringFormat", L"%s");
    gGameEngine->SetUI(&host);
    Play(SpawnPlayer());
    gGameEngine->EnableGameEngine();
}

HeroFixture::~HeroFixture() {
    // Items on the ground are found through the region, so they are removed while the world is
    // still in play. The list is complete before the first one is destroyed.
    for (Item* item : GetLyingItems()) ObjectManager::DestroyObject(item);
    gGameEngine->ExitPlayingMode();
    // The host stays registered until play has ended, because ending it can still call the UI to
    // save.
    gGameEngine->SetUI(nullptr);
}

void HeroFixture::Record(const std::string& name, const char* itemClass, Entries entries) {
    entries.insert(entries.end(), {{"Class", itemClass}, {"description", name}});
    // Kinds of item look for their picture under different keys. Filling in all six makes any of
    // them one cell in size, without the tests having to know the key.
    for (const char* key :
         {"bitmap", "noteBitmap", "artifactBitmap", "artifactFormulaBitmapName", "relicBitmap", "shardBitmap"})
        entries.emplace_back(key, "cell.tex");
    world.Record(name, LoadTable(entries));
}

Player& HeroFixture::SpawnPlayer(const std::string& record) {
    Player& player = world.Spawn<Player>(record);
    player.SetIsControllingCharacter(true);
    return player;
}

void HeroFixture::Play(Player& player) {
    hero = &player;
    gGameEngine->GetPlayerManagerClient()->SetMainPlayer(player.GetObjectId());
    world.Frame();
}

void HeroFixture::SaveAndLoad() {
    CheckedWriter writer;
    hero->SaveNewFormatData(writer);
    // The old player is destroyed before the new one is spawned, so pointers and references to the
    // old hero are invalid after this call. Tests have to go through the hero member again.
    ObjectManager::DestroyObject(hero);
    Player& loaded = SpawnPlayer();
    CheckedReader reader;
    // The reader works on the writer's buffer, so the writer has to live until loading is done.
    ASSERT_TRUE(reader.OpenMemory(writer.GetData().data(), writer.GetData().size()));
    ASSERT_TRUE(loaded.LoadNewFormatData(reader));
    Play(loaded);
    world.Frames(2);
}

void HeroFixture::Use(const Item& item) {
    GetBags().UseItem(item.GetObjectId(), ItemSource::Inventory);
    world.Frames(2);
}

std::vector<Item*> HeroFixture::GetLyingItems() const {
    std::vector<Item*> items;
    // The search covers a radius of 100 around the middle of the test world; an item lying farther
    // away isn't found.
    GetEntitiesInSphere(items, &world.GetRegion(), {TestWorld::kMiddle, 100});
    return items;
}

int HeroFixture::CountCarried(const std::string& record) const {
    std::vector<unsigned> ids;
    // Incomplete pieces count too, and items with affixes count as their base record. The ids are
    // required by the call but not used.
    return hero->GetInventory().GetItemCount(record, {}, {}, ids, /*onlyComplete=*/false, /*ignoreAffixes=*/true);
}

int HeroFixture::CountHeard(const std::string& sound) {
    // Counts voices, not different sounds: a record that plays twice at the same time gives 2.
    return static_cast<int>(std::ranges::count(gEngine->GetSoundManager()->GetVoices(), sound, &Voice::record));
}

HeroFixture::Lines HeroFixture::Describe(const std::vector<GameTextLine>& lines) {
    Lines texts;
    for (const GameTextLine& line : lines) {
        const std::string text = std::to_string(static_cast<int>(line.style)) + " " + ToUtf8(line.text);
        // A line becomes its style number and text, with a mark if the flag is set: style 3 with
        // the text Cap gives "3 Cap ~". A line in the default style becomes an empty string but
        // keeps its place, so the positions of the others stay true.
        texts.push_back(line.style == GameTextClass::Default ? "" : text + (line.flag ? " ~" : ""));
    }
    return texts;
}

HeroFixture::Lines HeroFixture::GetTooltip(Item& item, const Character* character) {
    std::vector<GameTextLine> lines;
    item.GetUIDisplayText(character, lines);
    return Describe(lines);
}

}  // namespace GAME
