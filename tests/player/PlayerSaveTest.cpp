/*
 * Checks that a character survives being written and read back, and that files which are old, cut
 * short, altered or full of impossible values are refused or brought within limits. The data come
 * either from the game's own SaveNewFormatData or from the fixture's Write, which lays out the
 * blocks by hand so that an OldSave can choose versions and values. Load then feeds them to
 * another player, whose state the tests query. Unlocked tutorial pages and the current difficulty
 * belong to the global engines, not to a player, so the order of setting, saving and loading
 * matters.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Singleton.h"
#include "engine/data/CheckedStream.h"
#include "engine/data/TriggerToken.h"
#include "game/attributes/character/CharAttribute.h"
#include "game/character/CharacterBio.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionPack.h"
#include "game/inventory/InventorySack.h"
#include "game/inventory/hotslots/PlayerHotSlotCtrl.h"
#include "game/items/story/ItemNote.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"
#include "game/player/PlayerSave.h"
#include "game/quests/ConversationStore.h"
#include "game/quests/Quest2Repository.h"
#include "game/skills/manager/SkillManager.h"
#include "tests/TestWorld.h"
#include "tests/support/PaintedItem.h"

namespace GAME {

using testing::ElementsAre;

namespace {

constexpr UniqueId kHere{{1, 2, 3, 4}}, kThere{{5, 6, 7, 8}};

struct StashEntry {
    float x = 0, y = 1;  // cells
    // Units beyond the first: 24 stands for 25 units, which become stacks of 10, 10 and 5.
    uint32_t addedToStack = 0;
};

// What a save of an older version holds that matters here.
struct OldSave {
    uint32_t fileVersion = 6;
    uint32_t flagsVersion = 3;
    uint32_t stashVersion = 4;
    uint32_t stashWidth = 0, stashHeight = 0;
    std::vector<StashEntry> stash = {StashEntry()};
    uint32_t numTeleporters = 0;  // as written: the ids aren't there
    uint32_t money = 10;
    uint8_t greatestDifficulty = 1;
    // Two values in one byte: OlderFilesAreUnderstood expects challenge difficulty 2 from 0x21, so
    // that one is in the upper four bits.
    uint8_t lastDifficulty = 0x21;
    float zoom = 20;
};

class PlayerSaveTest : public testing::Test {
protected:
    PlayerSaveTest() {
        m_world.Record("hero", {{"Class", "Player"}, {"characterLife", 50}});
        m_world.Record("square.tex", {{"width", 32}, {"height", 32}});
        m_world.Record("potion", {{"Class", "PaintedItem"}});
        m_world.Record("page", {{"Class", "ItemNote"}});
    }

    Player& MakePlayer() {
        Player& player = m_world.Make<Player>("hero");
        // Nine cells, which WhatCantBeDoesNoHarm takes as the most that a stash may hold after a
        // load.
        player.GetPrivateStash().SetGridSize(3, 3);
        return player;
    }
    static bool Load(Player& player, std::span<const std::byte> data) {
        CheckedReader reader;
        return reader.OpenMemory(data.data(), data.size()) && player.LoadNewFormatData(reader);
    }

    // Cells and stack sizes.
    using Place = std::tuple<float, float, unsigned>;
    static std::vector<Place> GetStash(const Player& player) {
        std::vector<Place> places;
        for (const auto& [id, rect] : player.GetPrivateStash().GetInventory())
            places.emplace_back(rect.x / 32, rect.y / 32, ObjectManager::GetObject<Item>(id)->GetStackSize());
        // Sorted by x, then y, then stack size, so that the inventory's own order doesn't matter.
        // Expected places must be listed in the same order.
        std::ranges::sort(places);
        return places;
    }

    // Writes the file as its version has it, with the parts of others as a new player has them.
    void Write(CheckedWriter& writer, const OldSave& save) {
        // Supplies the bio, skills, factions and so on that a test doesn't care about. It stays in
        // the world beside the player that is loaded.
        const Player& fresh = MakePlayer();
        const auto block = [&writer](uint32_t id, uint32_t version, auto contents) {
            writer.BeginBlock(id);
            writer.WriteUInt32(version);
            contents();
            writer.EndBlock();
        };
        const auto writeZeros = [&writer](int count) {
            for (int i = 0; i < count; ++i) writer.WriteUInt32(0);
        };
        // The blocks follow in the order of the file, which isn't that of their ids: 17 comes
        // between 7 and 8.
        writer.WriteUInt32(save.fileVersion);
        if (save.fileVersion >= 4) writer.WriteBytes16(kHere.words);
        block(1, save.flagsVersion, [&] {
            writer.WriteBool(true);
            writer.WriteBool(true);
            if (save.flagsVersion >= 3) writer.WriteByte(save.lastDifficulty);
            writer.WriteByte(save.greatestDifficulty);
            writer.WriteUInt32(save.money);
            writer.WriteByte(2);
            // This 5 comes back as the loot mode. Flags of version 1 lack it, and the player then
            // gets mode 1.
            if (save.flagsVersion >= 2) writer.WriteUInt32(5);
            for (int i = 0; i < 3; ++i) writer.WriteBool(false);
            writer.WriteString("skin.tex");
        });
        block(2, 8, [&] {
            writer.WriteUInt32(7);
            writeZeros(5);
            fresh.GetBio().WriteProperties(writer);
        });
        // With this single false the file also loads for a player without a controller, unlike the
        // save in NoHostLosesThePlayersItemsUnnoticed.
        block(3, 4, [&] { writer.WriteBool(false); });
        block(4, save.stashVersion, [&] {
            writer.WriteUInt32(save.stashWidth);
            writer.WriteUInt32(save.stashHeight);
            writer.WriteUInt32(static_cast<uint32_t>(save.stash.size()));
            for (const StashEntry& entry : save.stash) {
                if (save.stashVersion < 5) writer.WriteUInt32(entry.addedToStack);
                ItemReplicaInfo{.baseName = "potion"}.WriteProperties(writer);
                writer.WriteFloat(entry.x);
                writer.WriteFloat(entry.y);
            }
        });
        block(5, 1, [&] { writeZeros(3 + 3 * 4); });
        block(6, 1, [&] {
            // Only the count is written. An id takes 16 bytes, and 0x10000001 * 16 is 0x100000010,
            // of which 32 bits keep just 16. A loader that compared such a product with the bytes
            // left could be misled.
            writer.WriteUInt32(save.numTeleporters);
            writeZeros(2);
        });
        block(7, 1, [&] { writeZeros(3); });
        if (save.fileVersion >= 3) block(17, 1, [&] { writeZeros(3); });
        block(8, 5, [&] { fresh.GetSkillManager().WriteProperties(writer); });
        if (save.fileVersion <= 5) block(9, 1, [&] { fresh.GetConversationStore().WriteProperties(writer); });
        if (save.fileVersion <= 4) {
            // Version 2 has a single list of tokens. Versions 3 and 4 have three, of which the
            // first gets "old" and the others stay empty; the block's own version tells them
            // apart.
            const bool hasTokensOfEachDifficulty = save.fileVersion > 2;
            block(10, hasTokensOfEachDifficulty ? 2 : 1, [&] {
                writer.WriteUInt32(1);
                TriggerToken("old").WriteProperties(writer);
                if (hasTokensOfEachDifficulty) writeZeros(2);
            });
            block(11, 3, [&] { Singleton<Quest2Repository>::Get()->WriteProperties(writer); });
        }
        block(12, 1, [&] { writeZeros(1); });
        block(13, 5, [&] { fresh.GetFactionPack().WriteProperties(writer); });
        block(14, 4, [&] {
            PlayerSave_UISetting().WriteProperties(writer);
            fresh.GetPlayerHotSlotCtrl().WriteProperties(writer);
            writer.WriteFloat(save.zoom);
        });
        block(15, 1, [&] { writeZeros(1); });
        block(16, 7, [&] {
            fresh.GetPlayStats().WriteProperties(writer);
            writeZeros(2);
        });
    }

    // A stack holds at most 10 units; the stack sizes expected below follow from that.
    TestWorld m_world{{.gameEngine = {{"itemMaxStackSize", 10}}}};
};

TEST_F(PlayerSaveTest, NothingOfADamagedBlockIsApplied) {
    Player& player = MakePlayer();
    player.SetCurrentMoney(300);
    const auto save = [&player](unsigned page) {
        gGameEngine->ResetTutorialState();
        gGameEngine->UnlockTutorialPage(page, false);
        CheckedWriter writer;
        player.SaveNewFormatData(writer);
        return std::vector(writer.GetData().begin(), writer.GetData().end());
    };
    // The order matters: page 5 is saved last, so it is still the unlocked one when the damaged
    // file is loaded. A loader that applied the damaged block would bring in page 4.
    const std::vector<std::byte> other = save(4);
    std::vector<std::byte> damaged = save(5);
    // This finds the page's number only because two saves of the same player are equal up to
    // there. What the block holds besides stays as it was and no longer fits the changed byte.
    const auto [inDamaged, inOther] = std::ranges::mismatch(damaged, other);
    *inDamaged = *inOther;  // one bit of the page's number

    Player& loaded = MakePlayer();
    EXPECT_FALSE(Load(loaded, damaged));
    EXPECT_THAT(gGameEngine->GetUnlockedTutorialPages(), ElementsAre(5));
    EXPECT_EQ(loaded.GetCurrentMoney(), 300u) << "the blocks before it stay";
}

TEST_F(PlayerSaveTest, SpentPointsAndTheFormulasOfTheLevelSurviveLevelsSavesAndReplicas) {
    m_world.Record("formulas", {{"characterLife", "50 + averagePlayerLevel * 10 * numberOfPlayers"},
                                {"characterOffensiveAbility", "charLevel"}});
    m_world.Record("scholar", {{"Class", "Player"}, {"attributeFileName", "formulas"}});
    // For a single player the formula gives 50 and 10 more for each level; the 7 are the points
    // spent. That makes 107 at level 5 and 117 at level 6, with neither part lost or counted
    // twice.
    const auto expectLevel = [](const Player& player, float level, const char* who) {
        EXPECT_EQ(player.GetBaseCharAttribute(CharAttributeType::Life), 50 + level * 10 + 7) << who;
        EXPECT_EQ(player.GetBaseCharAttribute(CharAttributeType::OffensiveAbility), level) << who;
    };
    Player& player = m_world.Spawn<Player>("scholar");
    gGameEngine->GetPlayerManagerClient()->SetMainPlayer(player.GetObjectId());
    player.IncrementBaseLife(7);
    player.SetCharLevel(5);
    expectLevel(player, 5, "risen");
    player.CreateDisplayPlayer();
    expectLevel(*player.GetDisplayPlayer(), 5, "replica");

    CheckedWriter writer;
    player.SaveNewFormatData(writer);
    ObjectManager::DestroyObject(&player);
    Player& loaded = m_world.Make<Player>("scholar");
    ASSERT_TRUE(Load(loaded, writer.GetData()));
    expectLevel(loaded, 5, "loaded");
    loaded.SetCharLevel(6);
    expectLevel(loaded, 6, "loaded and risen");
}

TEST_F(PlayerSaveTest, NoHostLosesThePlayersItemsUnnoticed) {
    m_world.Record("records/controllers/player/playercontroller.dbr", {{"Class", "ControllerPlayer"}});
    Player& player = MakePlayer();
    player.SetIsControllingCharacter(true);
    const unsigned controllerId = player.GetControllerId();
    // Setting the same value again must keep the controller, as a new one would come without the
    // bags.
    player.SetIsControllingCharacter(true);
    EXPECT_EQ(player.GetControllerId(), controllerId) << "it holds the bags";

    CheckedWriter writer;
    player.SaveNewFormatData(writer);
    // This player has no controller yet, so there is nowhere to put the items. The load has to
    // fail and log it; the same data load once he has one.
    Player& loaded = MakePlayer();
    EXPECT_FALSE(Load(loaded, writer.GetData()));
    EXPECT_TRUE(m_world.HasLogged("Unable to load the items of a save"));
    loaded.SetIsControllingCharacter(true);
    EXPECT_TRUE(Load(loaded, writer.GetData()));
}

TEST_F(PlayerSaveTest, AllThatItFoundComesBack) {
    Player& player = MakePlayer();
    player.SetCharLevel(12);
    player.SetCurrentMoney(300);
    player.SetHasBeenInGame(true);
    player.AddTeleportUID(kHere);
    player.AddRespawnUID(kThere);
    player.AddShrineUID(kHere);
    player.AddDiscoveredShrineUID(kThere);
    player.GetPlayStats().IncrementDeaths();
    gGameEngine->UnlockTutorialPage(5, false);
    // The position is in pixels: 32 and 64 mean column 1 and row 2, hence Place(1, 2, 1) below.
    player.AddItemToPrivateStash(Vec2{32, 64}, m_world.Make<Item>("potion").GetObjectId(), true);
    player.AddItemToLoreCodex(ObjectManager::CreateObjectFromFile<ItemNote>("page"));
    auto* lost = ObjectManager::CreateObjectFromFile<ItemNote>("page");
    player.AddItemToLoreCodex(lost);
    // A page of the codex may be gone by the time of the save. It is passed over, so one of the
    // two comes back.
    ObjectManager::DestroyObject(lost);
    // What was found so far belongs to difficulty 0, the marker below to 2. The save also keeps 2
    // as the difficulty played last.
    gEngine->GetGameInfo()->SetDifficulty(2);
    player.AddMarkerUID(kThere);
    CheckedWriter writer;
    player.SaveNewFormatData(writer);

    Player& loaded = MakePlayer();
    // Otherwise page 5 would still be unlocked from before, and finding it below would prove
    // nothing.
    gGameEngine->ResetTutorialState();
    ASSERT_TRUE(Load(loaded, writer.GetData()));
    EXPECT_EQ(loaded.GetCharLevel(), 12u);
    EXPECT_EQ(loaded.GetCurrentMoney(), 300u);
    EXPECT_EQ(loaded.GetLastDifficultyPlayed(), 2);
    EXPECT_EQ(loaded.GetPlayStats().GetNumberOfDeaths(), 1u);
    EXPECT_THAT(gGameEngine->GetUnlockedTutorialPages(), ElementsAre(5));
    EXPECT_THAT(GetStash(loaded), ElementsAre(Place(1, 2, 1)));
    EXPECT_EQ(loaded.GetLoreCodex().size(), 1u);
    EXPECT_TRUE(loaded.IsMarkerUIDKnown(kThere));
    EXPECT_FALSE(loaded.IsTeleportUIDKnown(kHere)) << "it was found at another difficulty";
    gEngine->GetGameInfo()->SetDifficulty(0);
    EXPECT_THAT(loaded.GetTeleportUIDs(), ElementsAre(kHere));
    EXPECT_THAT(loaded.GetShrineUIDs(), ElementsAre(kHere));
    EXPECT_THAT(loaded.GetDiscoveredShrineUIDs(), ElementsAre(kThere));
    EXPECT_TRUE(loaded.IsCurrentRespawnPoint(kThere));
}

TEST_F(PlayerSaveTest, OlderFilesAreUnderstood) {
    for (uint32_t version = 1; version <= 7; ++version) {
        SCOPED_TRACE(version);
        CheckedWriter writer;
        // Flags of version 1 have neither the last difficulty nor the loot mode, so files below
        // version 4 must end up with the defaults 0 and 1.
        Write(writer, {.fileVersion = version, .flagsVersion = version < 4 ? 1u : 3u, .stash = {{.addedToStack = 24}}});
        Player& player = MakePlayer();
        ASSERT_EQ(Load(player, writer.GetData()), version >= 2 && version <= 6);
        if (version < 2 || version > 6) continue;
        EXPECT_EQ(player.GetUniqueSaveId() == kHere, version >= 4);
        EXPECT_FALSE(player.GetUniqueSaveId().IsZero());
        EXPECT_EQ(player.GetLootMode(), version < 4 ? 1 : 5);
        EXPECT_EQ(player.GetLastChallengeDifficulty(), version < 4 ? 0 : 2);
        EXPECT_EQ(player.HasToken("old"), version <= 4);
        EXPECT_EQ(player.GetCharLevel(), 7u);
        // 25 units in all: 10 stay in the entry's own cell (0, 1), and 15 go to free cells, along
        // a row before the next one. So (0, 0) gets 10 and (1, 0) gets 5.
        EXPECT_THAT(GetStash(player), ElementsAre(Place(0, 0, 10), Place(0, 1, 10), Place(1, 0, 5)));
    }
}

// An entry keeps its cell if that is inside and free, and otherwise moves to the first free one.
// Units above the stack limit come second: they may join other stacks or take free cells, but push
// out no entry.
TEST_F(PlayerSaveTest, AnEntryOfTheStashKeepsItsPlaceWhereItCan) {
    // In the second case 14 units lie in cell 1 and 10 in cell 0, so the 4 too many are dropped.
    // In the third, 14 and 2 become 10 and 6, as the 4 join the smaller stack although cell 1 is
    // free. In the last, three entries whose cells are taken or outside move to cells 0, 2 and 3.
    const struct {
        const char* what;
        OldSave save;
        std::vector<Place> places;
    } cases[] = {
        {"a stash without a size", {.stash = {{7, 2, 9}, {0, 0, 9}, {7, 2}, {-1, 0}}}, {{0, 0, 10}, {7, 2, 10}}},
        {"a further stack throws out no entry",
         {.stashWidth = 2, .stashHeight = 1, .stash = {{1, 0, 13}, {0, 0, 9}}},
         {{0, 0, 10}, {1, 0, 10}}},
        {"an entry's stack is filled up last",
         {.stashWidth = 3, .stashHeight = 1, .stash = {{2, 0, 13}, {0, 0, 1}}},
         {{0, 0, 6}, {2, 0, 10}}},
        {"a place that is taken, outside or negative",
         {.stashWidth = 4, .stashHeight = 1, .stash = {{1, 0, 9}, {1, 0, 9}, {4, 0, 9}, {-1, 0}}},
         {{0, 0, 10}, {1, 0, 10}, {2, 0, 10}, {3, 0, 1}}},
    };
    for (const auto& [what, save, places] : cases) {
        CheckedWriter writer;
        Write(writer, save);
        // MakePlayer would set a size. Here the first case has none from file or test: (7, 2) is
        // kept as it is, while entries that can't have their cell are left out.
        Player& player = m_world.Make<Player>("hero");
        ASSERT_TRUE(Load(player, writer.GetData())) << what;
        EXPECT_EQ(GetStash(player), places) << what;
    }
}

TEST_F(PlayerSaveTest, NoStashMakesALoadHang) {
    // ~0u means 2^32 units, one more than 32 bits can count. At 10 to a stack that would be some
    // 430 million objects, so the loader has to stop early.
    const struct {
        size_t numEntries;
        uint32_t addedToStack;
        bool isLoaded;
    } cases[] = {{1, ~0u, true}, {4000, ~0u, true}, {4000, 9, true}, {20000, 9, false}};
    for (const auto& [numEntries, addedToStack, isLoaded] : cases) {
        CheckedWriter writer;
        Write(
            writer,
            {.stashWidth = 256, .stashHeight = 256, .stash = std::vector(numEntries, StashEntry{0, 0, addedToStack})});
        m_world.ClearLogs();
        Player& player = MakePlayer();
        EXPECT_EQ(Load(player, writer.GetData()), isLoaded) << numEntries;
        // One object for each entry and at most 256 further stacks, whatever the file asks for. A
        // refused file leaves none behind.
        EXPECT_LE(m_world.CountObjects("potion"), isLoaded ? static_cast<int>(numEntries) + 256 : 0);
        EXPECT_EQ(m_world.HasLogged("units are left out"), addedToStack == ~0u);
        // The potions have to go with their player, or the last case could not count 0.
        ObjectManager::DestroyObject(&player);
    }
}

TEST_F(PlayerSaveTest, DamageIsNoticedAtWhateverByte) {
    CheckedWriter writer;
    Write(writer, {});
    const std::vector<std::byte> whole(writer.GetData().begin(), writer.GetData().end());
    constexpr size_t kHead = 4 + 4 + 16;  // key, version and id are no part of a block
    for (size_t i = 0; i < whole.size(); i += 3) {
        EXPECT_FALSE(Load(m_world.Make<Player>("hero"), std::span(whole).first(i))) << "cut at " << i;
        std::vector<std::byte> damaged = whole;
        damaged[i] ^= std::byte{0x10};
        const bool isLoaded = Load(m_world.Make<Player>("hero"), damaged);
        // In the head a change may pass, for example as a different id that is just as valid. The
        // load is still run there, to see that it ends.
        if (i >= kHead) EXPECT_FALSE(isLoaded) << "changed at " << i;
        m_world.ClearLogs();
    }
}

// Whole files, but nobody has ever saved such values.
TEST_F(PlayerSaveTest, WhatCantBeDoesNoHarm) {
    struct Case {
        const char* what;
        OldSave save;
        bool isLoaded;
    };
    const float nan = std::nanf("");
    const Case cases[] = {
        {"a stash without end", {.stashWidth = ~0u, .stashHeight = ~0u}, false},
        {"more ids than bytes", {.numTeleporters = 0x10000001}, false},
        {"a stack without end", {.stash = {{.addedToStack = ~0u}}}, true},
        {"an item nowhere", {.stash = {{.x = nan}}}, true},
        {"riches, difficulties and a zoom of no game",
         {.money = ~0u, .greatestDifficulty = 200, .lastDifficulty = 15, .zoom = nan},
         true},
    };
    // The limits are checked after a refused load as well, since that must not leave such values
    // in the player either.
    for (const auto& [what, save, isLoaded] : cases) {
        SCOPED_TRACE(what);
        CheckedWriter writer;
        Write(writer, save);
        Player& player = MakePlayer();
        EXPECT_EQ(Load(player, writer.GetData()), isLoaded);
        EXPECT_LE(GetStash(player).size(), 9u);
        EXPECT_LE(player.GetCurrentMoney(), 2'000'000'000u);
        EXPECT_LE(player.GetGreatestDifficultyCompleted(), 2);
        EXPECT_LE(player.GetLastDifficultyPlayed(), 2);
        EXPECT_TRUE(std::isfinite(player.GetDefaultCameraZoom()));
    }
}

TEST_F(PlayerSaveTest, TheCharacterListReadsTheHeaderAlone) {
    Player& player = MakePlayer();
    player.SetPlayerName(L"Åsa");
    player.SetCharLevel(30);
    player.SetIsHardcore(true);
    CheckedWriter writer;
    player.WriteNewFormatHeader(writer);

    // Reading needs no player, as the function is static. The sex and the class tag are read but
    // not compared.
    const auto read = [](std::span<const std::byte> data, std::wstring& name, unsigned& level, bool& isHardcore) {
        CheckedReader reader;
        bool isMale = false;
        std::string classTag;
        return reader.OpenMemory(data.data(), data.size()) &&
               Player::ReadNewFormatHeader(reader, name, isMale, classTag, level, isHardcore);
    };
    std::wstring name;
    unsigned level = 0;
    bool isHardcore = false;
    EXPECT_TRUE(read(writer.GetData(), name, level, isHardcore));
    EXPECT_EQ(name, L"Åsa");
    EXPECT_EQ(level, 30u);
    EXPECT_TRUE(isHardcore);
    EXPECT_FALSE(read(writer.GetData().first(writer.GetData().size() - 1), name, level, isHardcore));
    std::vector<std::byte> damaged(writer.GetData().begin(), writer.GetData().end());
    // One changed bit in the middle must be enough for a refusal, just like the missing last byte
    // above.
    damaged[damaged.size() / 2] ^= std::byte{1};
    EXPECT_FALSE(read(damaged, name, level, isHardcore));
}

}  // namespace
}  // namespace GAME
