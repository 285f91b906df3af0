// The sample's cursor and windows, as a player uses them, with saves in between.
#include <gmock/gmock.h>

#include <algorithm>
#include <regex>
#include <sstream>

#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/inventory/InventorySack.h"
#include "game/inventory/hotslots/PlayerHotSlotCtrl.h"
#include "game/items/Item.h"
#include "game/items/artifacts/ItemArtifactFormula.h"
#include "game/player/PetPen.h"
#include "game/skills/manager/SkillManager.h"
#include "game/world/places/StaticShrine.h"
#include "game/world/scenery/Destructible.h"
#include "host/CharacterFile.h"
#include "host/Machine.h"
#include "host/hero/Input.h"
#include "host/hero/Sight.h"
#include "host/scenes/Vale.h"
#include "host/ui/Interface.h"
#include "host/ui/Narrator.h"
#include "tests/host/TemporaryFolder.h"

namespace GAME::sample {
namespace {

constexpr char kGloves[] = "records/items/gear/gloves.dbr";
constexpr char kRecipe[] = "records/items/crafting/recipe.dbr";
constexpr char kCandle[] = "records/items/crafting/candle.dbr";

class SampleWindowsTest : public testing::Test {
protected:
    // The order matters: the derived records have to be in the folder before the machine reads it,
    // the interface needs the machine, and the stash needs the player whom Begin makes. At 32
    // pixels a cell, the stash is 8 by 8 cells.
    SampleWindowsTest() {
        Derive(kGloves, "records/items/gear/leathercap.dbr", "ArmorProtective_Head", "ArmorProtective_Hands");
        Derive(kRecipe, kFormula, "reagent1", "reagentBase");
        m_machine.emplace(EngineSettings{.dataFolder = m_data.GetPath(),
                                         .userFolder = m_saves.GetPath(),
                                         .workerThread = false,
                                         .seed = 1,
                                         .logListener = [this](int level, std::string_view text) {
                                             // Faults are gathered here and checked in the
                                             // destructor, so a test also fails for what the
                                             // engine merely logs.
                                             if (level >= kLogFailure && level <= kLogScript) m_faults += text;
                                         }});
        m_ui.emplace(m_story);
        Begin(CreateCharacter);
        GetPlayer().GetPrivateStash().SetDims(/*pixelWidth=*/256, /*pixelHeight=*/256, /*searchVertical=*/false);
    }
    // The interface goes before the machine that it shows. Both are reset by hand because the
    // members would otherwise be destroyed after this body, too late for the check to see what is
    // logged on the way down.
    ~SampleWindowsTest() override {
        m_machine->EndGame();
        m_ui.reset();
        m_machine.reset();
        EXPECT_EQ(m_faults, "");
    }

    // Takes CreateCharacter for a new hero or LoadCharacter for the saved one; the name is the
    // same, so loading finds what the last game saved. It returns void because ASSERT_TRUE needs
    // that.
    void Begin(Player* (*makePlayer)(const std::wstring& name)) {
        ASSERT_TRUE(m_machine->LoadWorld("worlds/vale.world"));
        m_machine->BeginGame(makePlayer(L"Anna"), /*spawnPoint=*/0);
        Settle();
    }
    // What a window asks for may take effect some frames later, so tests call this before they
    // look at the result. The interface updates after each frame and so sees the newest state.
    void Settle() {
        for (int frame = 0; frame < 5; ++frame) {
            m_machine->Frame(20);
            m_ui->Update();
        }
    }
    void Give(const char* record) {
        GetPlayer().GiveItemToCharacter(ObjectManager::CreateObjectFromFile<Item>(record), /*quiet=*/true);
        Settle();
    }
    // Worn, in the bags and in the stashes.
    static int CountOwn(const std::string& record) {
        std::vector<unsigned> ids;
        const auto isOfRecord = [&](unsigned id) {
            return ObjectManager::GetObject<Item>(id)->GetObjectName() == record;
        };
        // An item that gets lost counts as 0 and one that is doubled as 2, which is how the tests
        // notice either.
        return static_cast<int>(std::ranges::count_if(GetPlayer().GetAttachedItems(), isOfRecord)) +
               GetPlayer().GetItemCountInStashes(record, {}, {}, ids, /*onlyComplete=*/false, /*ignoreAffixes=*/true);
    }

    TemporaryFolder m_data, m_saves;
    std::string m_faults;
    std::ostringstream m_told;
    // Writes to m_told, which must therefore be declared first.
    Narrator m_story{m_told};
    std::optional<Machine> m_machine;
    std::optional<Interface> m_ui;

private:
    // A record that differs from one of the sample's in one word.
    void Derive(const char* record, const char* from, const char* word, const char* replacement) {
        using enum std::filesystem::copy_options;
        // Overwrites what is there, so a derived record outlasts the next call only under a path
        // that the sample's data doesn't use.
        std::filesystem::copy("data", m_data.GetPath(), recursive | overwrite_existing);
        m_data.Write(record, std::regex_replace(m_data.Read(from), std::regex(word), replacement));
    }
};

TEST_F(SampleWindowsTest, AnItemIsInOnePlaceWhereverItIsPickedUpAndPutDown) {
    // Each function puts down what the cursor holds and returns whether the place took it.
    const struct {
        const char* name;
        bool (*putDown)(Cursor&);
    } places[] = {
        {"worn", [](Cursor& cursor) { return cursor->PrimaryEquipActivate(EquipmentCtrlLocation::Hands); }},
        {"private stash",
         [](Cursor& cursor) {
             cursor->SetRelativePosition({32, 32});  // the middle of an item of two by two cells
             return cursor->PrimaryStashActivate({});
         }},
        {"transfer stash", [](Cursor& cursor) { return cursor->QuickDropInTransfer(0); }},
        {"bag", [](Cursor& cursor) { return cursor->QuickDropInInventory(0); }},
    };
    // Looks at what the hero has on her, then in the private stash, then in the transfer stash. An
    // id of 0 means that the private stash is empty.
    const auto find = [] {
        if (Item* own = FindOwn(kGloves)) return own;
        const unsigned stashedId = GetPlayer().GetPrivateStash().GetFirstItem();
        return ObjectManager::GetObject<Item>(stashedId ? stashedId
                                                        : gGameEngine->GetCurrentTransferSack()->GetFirstItem());
    };

    GetPlayer().SetIsHardcore(true);
    Give(kGloves);
    for (const auto& from : places) {
        for (const auto& to : places) {
            SCOPED_TRACE(std::string(from.name) + " to " + to.name);
            // The gloves go to the first place and from there to the second, so a pair doesn't
            // depend on where the one before left them. The 4 by 4 pairs include each place with
            // itself.
            for (const auto* place : {&from, &to}) {
                ASSERT_NE(find(), nullptr);
                m_ui->cursor.PickUp(*find());
                EXPECT_TRUE(place->putDown(m_ui->cursor));
                Settle();
                EXPECT_EQ(CountOwn(kGloves), 1);
            }
            // Ends and reloads the game with the gloves in the second place, so each place also
            // has to survive saving, as does the hardcore flag.
            m_machine->EndGame();
            Begin(LoadCharacter);
            EXPECT_EQ(CountOwn(kGloves), 1);
            EXPECT_TRUE(GetPlayer().IsHardcore());
        }
    }
}

TEST_F(SampleWindowsTest, ACraftsmanMakesWhatIsPaidFor) {
    // Stands for itself and lies in no bag, so the test has to destroy it at the end.
    const auto& formula = *ObjectManager::CreateObjectFromFile<ItemArtifactFormula>(kRecipe);
    // Reagents for two talismans. The recipe's first reagent was made its base reagent, and the
    // crafter refuses while the pelts for it are in the bag.
    for (const char* reagent :
         {kPelt, kPelt, "records/items/crafting/beastfang.dbr", "records/items/crafting/beastfang.dbr"})
        Give(reagent);
    GetPlayer().AddMoney(1000);
    m_ui->crafter.Open(Find<Entity>(kSmith)->GetObjectId());
    EXPECT_FALSE(m_ui->crafter.Craft(formula)) << "the base reagent would stay in the bag";

    m_ui->cursor.PickUp(*FindOwn(kPelt));  // both, in a stack
    m_ui->cursor->SetRelativePosition({16, 16});
    EXPECT_TRUE(m_ui->cursor->PrimaryStashActivate({}));
    Settle();
    // The rounds expect a success with 0 talismans, another with 1 and, as 2 < 2 is false, a
    // refusal with 2. The pelts go down to 1, 0 and 0. The second click comes before a frame has
    // passed and must not make another talisman from the same payment.
    for (const int numMade : {1, 2, 2}) {
        EXPECT_EQ(m_ui->crafter.Craft(formula), CountOwn(kTalisman) < numMade);
        EXPECT_FALSE(m_ui->crafter.Craft(formula)) << "the second click in a frame";
        Settle();
        EXPECT_EQ(CountOwn(kTalisman), numMade);
        EXPECT_EQ(CountOwn(kPelt), 2 - numMade);
    }
    ObjectManager::DestroyObject(formula.GetObjectId());
}

TEST_F(SampleWindowsTest, AnotherPlayersMerchantOpensNoMarketHere) {
    const unsigned merchantId = Find<Entity>(kMerchant)->GetObjectId(), playerId = GetPlayer().GetObjectId();
    // The same merchant, but an id that isn't this player's: the event has to be ignored.
    EventManager::Send(GameEvent_Merchant{.merchantId = merchantId, .playerId = playerId + 1});
    EXPECT_FALSE(m_ui->market.IsOpen());
    EventManager::Send(GameEvent_Merchant{.merchantId = merchantId, .playerId = playerId});
    EXPECT_TRUE(m_ui->market.IsOpen());
    m_ui->market.Close();
}

TEST_F(SampleWindowsTest, AShrineTakesOneOffering) {
    auto* shrine = ObjectManager::CreateObjectFromFile<StaticShrine>(kRuinedShrine);
    gEngine->GetWorld()->AddEntity(shrine, GetPlayer().GetCoords(), /*preload=*/true);
    Settle();
    // Three candles, so the second offering can't fail for lack of one. A locked shrine takes none
    // and a restored one takes no more, which leaves two.
    for (int i = 0; i < 3; ++i) Give(kCandle);
    m_ui->shrine.Open(shrine->GetObjectId());
    shrine->SetLocked(true);
    EXPECT_FALSE(m_ui->shrine.Restore());
    shrine->SetLocked(false);
    EXPECT_TRUE(m_ui->shrine.Restore());
    Settle();
    EXPECT_FALSE(m_ui->shrine.Restore());
    Settle();
    EXPECT_EQ(CountOwn(kCandle), 2);
}

// From afar the hero strikes with the weapon, from nearby with the foot.
TEST_F(SampleWindowsTest, ABarrelBreaksWhereverTheHeroStands) {
    for (const float distance : {1.0f, 4.0f}) {
        auto* barrel = ObjectManager::CreateObjectFromFile<Destructible>("records/places/barrel.dbr");
        WorldVec3 place = GetPlayer().GetCoords();
        place.Translate({distance, 0, 0});
        gEngine->GetWorld()->AddEntity(barrel, place, /*preload=*/true);
        Settle();
        Click(*barrel);
        // Leaves the hero time to walk up to the barrel and strike.
        for (int frame = 0; frame < 100; ++frame) m_machine->Frame(20);
        EXPECT_TRUE(barrel->IsBroken()) << distance;
    }
}

TEST_F(SampleWindowsTest, TheHeroCallsTheHoundWithThePointerOnHerself) {
    SkillManager& skills = GetPlayer().GetSkillManager();
    m_ui->cursor.PickUpSkill(skills.FindSkillId(kCallHound));
    // The slot takes the skill from the cursor, which is then emptied so that it no longer holds
    // the skill when the key is pressed.
    GetPlayer().GetPlayerHotSlotCtrl().SetHotSlot(0, m_ui->cursor->GetOption());
    m_ui->cursor->Cancel();
    // The target under the pointer is the hero herself, and the skill must still call exactly one
    // hound.
    PressSlotKey(0, GetPlayer());
    for (int frame = 0; frame < 100; ++frame) m_machine->Frame(20);
    EXPECT_EQ(GetPlayer().GetPetPen().GetPets().size(), 1u);
}

}  // namespace
}  // namespace GAME::sample
