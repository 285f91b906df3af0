#include <gmock/gmock.h>

#include <filesystem>
#include <iterator>
#include <limits>
#include <set>

#include "engine/sound/SoundManager.h"
#include "game/attributes/character/CharAttributeAccumulator.h"
#include "game/character/AnimationSet.h"
#include "game/factions/FactionPack.h"
#include "game/inventory/Inventory.h"
#include "game/items/Item.h"
#include "game/monsters/Monster.h"
#include "game/player/AchievementManager.h"
#include "game/quests/ScriptableAction.h"
#include "game/quests/ScriptableActionKinds.h"
#include "game/skills/manager/SkillManager.h"
#include "tests/quests/ScriptableFixture.h"
#include "tests/support/RelatedSeeds.h"

using testing::ElementsAre;

namespace GAME {
namespace {

const LoadTable kGame{{"factionLevelValues", {-2000, -1000, 0, 1000, 2000}},
                      {"factionLevelTags", {"nemesis", "hated", "tolerated", "friendly", "revered"}},
                      {"devotionCap", 55},
                      {"maxBoosterValue", 2}};

class ScriptableActionTest : public ScriptableTest {
protected:
    using Type = ScriptableActionType;

    ScriptableActionTest() : ScriptableTest({.gameEngine = kGame}) {}

    template <class Action = ScriptableAction, class... Fields>
    static std::unique_ptr<Action> Read(Type type, const Fields&... body) {
        auto action = ScriptableAction::Create(type, 0);
        const Bytes file(body...);
        BinaryReader reader = file.Open();
        action->Read(reader);
        EXPECT_EQ(reader.GetBytesLeft(), 0u);
        EXPECT_FALSE(reader.HasFailed());
        return std::unique_ptr<Action>(static_cast<Action*>(action.release()));
    }
};

TEST_F(ScriptableActionTest, AmountsStayWithinTheirLimits) {
    using Get = unsigned (Character::*)() const;
    using Set = void (Character::*)(unsigned);
    const struct {
        Type type;
        Get get;
        Set set;
        unsigned before;
        int amount;
        unsigned after;
    } kCases[] = {
        {Type::GiveMoney, &Character::GetCurrentMoney, &Character::SetCurrentMoney, 30, 20, 50},
        {Type::GiveMoney, &Character::GetCurrentMoney, &Character::SetCurrentMoney, 30, -50, 0},
        {Type::GiveMoney, &Character::GetCurrentMoney, &Character::SetCurrentMoney, 30, 0, 0},
        {Type::GiveMoney, &Character::GetCurrentMoney, &Character::SetCurrentMoney, 1'000'000'000, 1'500'000'000,
         2'000'000'000},
        {Type::GiveSkillPoint, &Character::GetSkillPoints, &Character::SetSkillPoints, 1, 2, 3},
        {Type::GiveSkillPoint, &Character::GetSkillPoints, &Character::SetSkillPoints, 1, -2, 0},
        {Type::GiveAttribPoint, &Character::GetModifierPoints, &Character::SetModifierPoints, 1, 2, 3},
        {Type::GiveExperience, &Character::GetExperiencePoints, &Character::SetExperiencePoints, 10, 5, 15},
        {Type::GiveExperience, &Character::GetExperiencePoints, &Character::SetExperiencePoints, 10, -5, 10},
    };
    for (const auto& expected : kCases) Read(expected.type, expected.amount)->Execute(nullptr);  // nobody to give it to
    Player& player = SpawnMainPlayer();
    for (const auto& expected : kCases) {
        (player.*expected.set)(expected.before);
        Read(expected.type, expected.amount)->Execute(nullptr);
        EXPECT_EQ((player.*expected.get)(), expected.after)
            << static_cast<int>(expected.type) << " " << expected.amount;
    }
}

TEST_F(ScriptableActionTest, DevotionEndsAtTheGamesCap) {
    Player& player = SpawnMainPlayer();
    const unsigned cap = gGameEngine->GetDevotionCap();
    ASSERT_GT(cap, 10u);
    const struct {
        unsigned points, total;
        int amount;
        unsigned pointsAfter, totalAfter;
    } kCases[] = {
        {1, cap - 2, 5, 3, cap},
        {1, cap, 5, 1, cap},
        {3, 10, -5, 0, 5},
    };
    for (const auto& expected : kCases) {
        player.SetDevotionPoints(expected.points);
        player.SetTotalDevotionPoints(expected.total);
        Read(Type::GiveDevotion, expected.amount)->Execute(nullptr);
        EXPECT_EQ(player.GetDevotionPoints(), expected.pointsAfter) << expected.amount;
        EXPECT_EQ(player.GetTotalDevotionPoints(), expected.totalAfter) << expected.amount;
    }
}

TEST_F(ScriptableActionTest, LevelsAreGivenFromAnyPointWithinOne) {
    Player& player = SpawnMainPlayer();
    player.ReceiveExperience(130, {}, true);
    ASSERT_EQ(player.GetCharLevel(), 2u);
    Read(Type::GiveLevel, 2)->Execute(nullptr);
    EXPECT_EQ(player.GetCharLevel(), 4u);
    EXPECT_EQ(player.GetExperiencePoints(), 300u);
    Read(Type::GiveLevel, -1)->Execute(nullptr);
    EXPECT_EQ(player.GetCharLevel(), 10u) << "four billion levels end at the last one";
}

TEST_F(ScriptableActionTest, StandingsAreUnlockedAndChanged) {
    Player& player = SpawnMainPlayer();
    const FactionPack& standings = player.GetFactionPack();
    Read(Type::UnlockFaction, "outlaws")->Execute(nullptr);
    EXPECT_TRUE(standings.IsUnlocked(FactionType::Outlaws));
    Read(Type::GiveFaction, "survivors", 100)->Execute(nullptr);
    EXPECT_TRUE(standings.IsUnlocked(FactionType::Survivors));
    EXPECT_EQ(standings.GetValue(FactionType::Survivors), 100);
    EXPECT_THAT(gGameEngine->GetUnlockedTutorialPages(), ElementsAre(51));
    Read(Type::SetFaction, "survivors", -300)->Execute(nullptr);
    EXPECT_EQ(standings.GetValue(FactionType::Survivors), -300);
    Read(Type::GiveFaction, "nobody", 100)->Execute(nullptr);
    EXPECT_TRUE(world.HasLogged("story: there is no faction \"nobody\""));

    player.GetFactionPack().SetPositiveBoosted(FactionType::Survivors, 1.5f);
    EXPECT_EQ(Read<ScriptableAction_GiveFaction>(Type::GiveFaction, "survivors", 101)->GetAmount(), 151);
    EXPECT_EQ(Read<ScriptableAction_GiveFaction>(Type::GiveFaction, "survivors", -101)->GetAmount(), -101);
}

TEST_F(ScriptableActionTest, AStarStandsForTheRewardInWords) {
    world.Text("tagActionGiveMoney", L"%d iron");
    world.Text("FactionFormat", L"%+d %s");
    world.Text(FactionPack::GetFactionTag(FactionType::Survivors), L"Survivors");
    const auto money = Read(Type::GiveMoney, 50);
    EXPECT_EQ(money->Localize(L"*"), L"50 iron");
    EXPECT_EQ(money->Localize(L"**"), L"**");
    EXPECT_EQ(Read(Type::GiveFaction, "survivors", 10)->Localize(L"*"), L"+10 Survivors");
    EXPECT_EQ(Read(Type::GiveFaction, "nobody", 10)->Localize(L"*"), L"*");
}

TEST_F(ScriptableActionTest, TokensComeOnceAndGo) {
    auto& received = world.Capture<GameEvent_TokenReceived>();
    Read(Type::GiveToken, "Met the smith")->Execute(nullptr);
    const Player& player = SpawnMainPlayer();
    Read(Type::GiveToken, "Met the smith")->Execute(nullptr);
    Read(Type::GiveToken, "Met the smith")->Execute(nullptr);
    EXPECT_TRUE(player.HasToken("Met the smith"));
    EXPECT_EQ(received.size(), 1u);
    Read(Type::RemoveToken, "Met the smith")->Execute(nullptr);
    EXPECT_FALSE(player.HasToken("Met the smith"));
}

TEST_F(ScriptableActionTest, ItemsAreMadeAheadAndGivenOnce) {
    world.Record("ring", {{"Class", "Item"}});
    Player& player = SpawnMainPlayer();
    const std::vector<unsigned>& bag = player.GetInventory().GetInventoryItems();
    const unsigned numObjects = ObjectManager::GetNumObjects();

    auto rings = Read<ScriptableAction_GiveItem>(Type::GiveItem, "ring", 2);
    EXPECT_EQ(rings->GetItem(0), nullptr);
    rings->OnActivate();
    EXPECT_NE(rings->GetItem(1), nullptr);
    EXPECT_EQ(rings->GetItem(2), nullptr);
    EXPECT_TRUE(bag.empty());
    rings->OnDeactivate();
    EXPECT_EQ(ObjectManager::GetNumObjects(), numObjects) << "nobody wanted them";

    rings->OnActivate();
    rings->Execute(nullptr);
    rings->Execute(nullptr);
    rings->OnDeactivate();
    EXPECT_EQ(bag.size(), 2u);
    rings->OnActivate();
    rings.reset();
    EXPECT_EQ(ObjectManager::GetNumObjects(), numObjects + 2) << "the player's stay";

    Read(Type::GiveItem, "ring", -1)->Execute(nullptr);
    EXPECT_EQ(bag.size(), 1u);

    world.ClearLogs();
    Read(Type::GiveItem, "nothing", 3)->OnActivate();
    EXPECT_EQ(world.CountLogged("unable to create item 'nothing'!"), 3);

    const auto hoard = Read<ScriptableAction_GiveItem>(Type::GiveItem, "ring", std::numeric_limits<int>::max());
    hoard->OnActivate();
    EXPECT_NE(hoard->GetItem(1023), nullptr);
    EXPECT_EQ(hoard->GetItem(1024), nullptr);
    Read(Type::GiveItem, "ring", std::numeric_limits<int>::min())->Execute(nullptr);
    EXPECT_TRUE(bag.empty());
}

TEST_F(ScriptableActionTest, EveryGiftHasARollOfItsOwnAndKeepsIt) {
    world.Record("idol", {{"Class", "ItemArtifact"}, {"characterStrength", 20}, {"bonusTableName", "bonuses"}});
    world.Record("bonuses", {{"Class", "LootRandomizerTable"},
                             {"randomizerName1", "of bears"},
                             {"randomizerWeight1", 1},
                             {"randomizerName2", "of owls"},
                             {"randomizerWeight2", 1}});
    SpawnMainPlayer();
    std::vector<unsigned> seeds;
    std::set<float> strengths;
    std::set<std::string> bonuses;
    for (int quest = 0; quest < 20; ++quest) {
        const auto idols = Read<ScriptableAction_GiveItem>(Type::GiveItem, "idol", 2);
        const auto getSeeds = [&] {
            return std::vector{idols->GetItem(0)->GetRecord().seed, idols->GetItem(1)->GetRecord().seed};
        };
        idols->OnActivate();
        const std::vector<unsigned> offered = getSeeds();
        std::ranges::copy(offered, std::back_inserter(seeds));
        for (const unsigned index : {0, 1}) {
            CharAttributeAccumulator sum;
            idols->GetItem(index)->GetCharAttributes(sum);
            strengths.insert(sum.GetValue(CharAttributeType::Strength));
            bonuses.insert(idols->GetItem(index)->GetRecord().relicBonus);
        }
        idols->OnDeactivate();
        EXPECT_EQ(getSeeds(), offered) << "shown in place of those that are gone";
        const unsigned shownId = idols->GetItem(0)->GetObjectId();
        idols->GetItem(1);
        EXPECT_NE(ObjectManager::GetObject(shownId), nullptr) << "they are shown side by side";
        idols->OnActivate();
        EXPECT_EQ(getSeeds(), offered);
    }
    EXPECT_EQ(CountRelated(seeds), 0);
    EXPECT_GT(strengths.size(), 4u);
    EXPECT_EQ(bonuses.size(), 2u);
}

TEST_F(ScriptableActionTest, ARandomItemComesFromATableOfEitherKind) {
    world.Record("cap", {{"Class", "Item"}, {"itemLevel", 1}});
    world.Record("caps", {{"Class", "LootItemTable_DynWeight"},
                          {"lootName1", "cap"},
                          {"lootWeight1", 10},
                          {"bellSlope", 100},
                          {"minItemLevelEquation", "0"},
                          {"maxItemLevelEquation", "10"},
                          {"targetLevelEquation", "1"}});
    world.Record("by level", {{"Class", "LevelTable"}, {"levels", 1}, {"records", "caps"}});
    world.Record("any caps", {{"Class", "LootMasterTable"}, {"lootName1", "by level"}, {"lootWeight1", 10}});
    const auto give = [](const char* table) {
        const auto gift = Read(Type::GiveRandomItem, table, 2);
        gift->OnActivate();
        gift->Execute(nullptr);
        gift->OnDeactivate();
    };
    const Player& player = SpawnMainPlayer();
    for (const char* table : {"caps", "any caps"}) give(table);
    EXPECT_EQ(world.CountObjects("cap"), 4);
    EXPECT_EQ(player.GetInventory().GetInventoryItems().size(), 4u);
    std::vector<unsigned> seeds;
    for (const unsigned id : player.GetInventory().GetInventoryItems())
        seeds.push_back(ObjectManager::GetObject<Item>(id)->GetRecord().seed);
    EXPECT_EQ(CountRelated(seeds), 0) << "each is rolled for itself";
    give("cap");
    EXPECT_EQ(world.CountLogged("unable to create item 'cap'!"), 2) << "it is no table";
}

TEST_F(ScriptableActionTest, NoticesAndAchievementsAreForThePlayer) {
    const auto& unlocked = world.Capture<GameEvent_AchievementUnlocked>();
    world.Text("tagWarned", L"You were warned.");
    world.Record("loyal", {{"type", "Token"}, {"id", "OATH_KEPT"}});
    world.Record("virtues", {{"achievements", {"loyal"}}});
    gGameEngine->GetAchievementManager()->LoadGroups({"virtues"});
    SpawnMainPlayer();
    Read(Type::UiNotify, "tagWarned")->Execute(nullptr);
    ASSERT_EQ(gGameEngine->GetUINotifications().size(), 1u);
    EXPECT_EQ(gGameEngine->GetUINotifications()[0].text, L"You were warned.");
    Read(Type::ScriptEvent, "OATH_KEPT")->Execute(nullptr);
    ASSERT_EQ(unlocked.size(), 1u);
    EXPECT_EQ(unlocked[0].achievementId, "OATH_KEPT");
}

TEST_F(ScriptableActionTest, TheSpeakerSoundsMovesAndCasts) {
    world.Record("bell", {{"Class", "SoundPak"}, {"length", 2}});
    world.Record("bow.anm", {{"length", 30}});
    world.Record("blessing", {{"Class", "SkillActivatedSpell"}});
    world.Record("priest", {{"Class", "Monster"}, {"unarmedNoneAnimation1", "bow.anm"}});
    Monster& priest = world.Spawn<Monster>("priest");
    SpawnMainPlayer();
    const auto sound = Read(Type::PlaySound, "bell");
    const auto animation = Read(Type::PlayAnimation, 43);
    const auto skill = Read(Type::CastSkill, "blessing");
    for (Entity* speaker : {static_cast<Entity*>(nullptr), static_cast<Entity*>(&priest)}) {
        EXPECT_TRUE(gEngine->GetSoundManager()->GetVoices().empty());
        EXPECT_EQ(priest.GetSkillManager().FindSkillId("blessing"), 0u);
        for (const auto* action : {&sound, &animation, &skill}) (*action)->Execute(speaker);
    }
    EXPECT_EQ(gEngine->GetSoundManager()->GetVoices().size(), 1u);
    EXPECT_EQ(static_cast<int>(priest.GetAnimationSet()->GetCurrentType()), 43) << "the first one stands in for it";
    EXPECT_NE(priest.GetSkillManager().FindSkillId("blessing"), 0u);
}

TEST_F(ScriptableActionTest, ScriptsGetTheParametersOfTheFile) {
    Run(R"(function note(flag, number, text, other) seen = tostring(flag) .. number .. text .. other end
           function fails() error('the well is dry: %s') end)");
    Read(Type::LuaScript, "note()", 4u, 2, kYes, 0.0f, "", 3, kNo, 2.5f, "", 4, kNo, 0.0f, "x", 0, kYes, 9.0f, "y")
        ->Execute(nullptr);
    Run("assert(seen == 'true2.5x0', seen)");

    world.ClearLogs();
    Read(Type::LuaScript, "fails", 0u)->Execute(nullptr);
    EXPECT_EQ(world.CountLogged("ScriptableAction_LuaScript failed!"), 1);
    EXPECT_EQ(world.CountLogged("the well is dry: %s"), 1);
    Read(Type::LuaScript, "nowhere", 0u)->Execute(nullptr);
    EXPECT_EQ(world.CountLogged("ScriptableAction: Lua function 'nowhere' does not exist!"), 1);
    EXPECT_EQ(world.GetLog().size(), 2u);
}

TEST_F(ScriptableActionTest, NeitherQuestNorRecordReachesTheSystem) {
    const std::string path = world.GetUserFolder() + "/intruder";
    const std::string command = "touch " + path;
    Read(Type::LuaScript, "os.execute", 1u, 4, kNo, 0.0f, command.c_str())->Execute(nullptr);
    EXPECT_TRUE(world.HasLogged("Lua function 'os.execute' does not exist!"));
    EXPECT_FALSE(std::filesystem::exists(path));

    world.Record("rat", {{"Class", "Monster"}, {"onDie", "os.exit"}});
    world.Spawn<Monster>("rat").CharacterIsDying();
    world.Frame();
    EXPECT_TRUE(world.HasLogged("Lua function 'os.exit' does not exist!"));
}

TEST_F(ScriptableActionTest, ARandomValueGoesThroughItsRangeAndBeginsAnew) {
    const auto get = [](const char* name) {
        int value = -1;
        return ScriptableAction_GenerateRandomValue::GetRandomValue(name, value) ? value : -100;
    };
    EXPECT_EQ(get("door"), -100);
    const auto first = Read(Type::GenerateRandomValue, "door", 1, 8);
    const auto second = Read(Type::GenerateRandomValue, "door", 50, 60);
    EXPECT_EQ(get("door"), 0);
    std::vector<int> order;
    for (int i = 0; i < 8; ++i) {
        (i % 2 ? first : second)->Execute(nullptr);
        order.push_back(get("door"));
    }
    EXPECT_THAT(order, testing::UnorderedElementsAre(1, 2, 3, 4, 5, 6, 7, 8));
    EXPECT_FALSE(std::ranges::is_sorted(order));
    first->Execute(nullptr);
    EXPECT_EQ(get("door"), order[0]);

    ScriptableAction_GenerateRandomValue::ClearAllRandomValues();
    first->Execute(nullptr);
    EXPECT_EQ(get("door"), -100);
    Read(Type::GenerateRandomValue, "door", 1, 8)->Execute(nullptr);
    EXPECT_EQ(get("door"), order[0]) << "name and game decide";

    Read(Type::GenerateRandomValue, "empty", 5, 3)->Execute(nullptr);
    EXPECT_EQ(get("empty"), 0);
    Read(Type::GenerateRandomValue, "widest", 1, 65536)->Execute(nullptr);
    EXPECT_GT(get("widest"), 0);
    Read(Type::GenerateRandomValue, "too wide", 1, 65537)->Execute(nullptr);
    EXPECT_EQ(get("too wide"), 0);
    EXPECT_EQ(world.CountLogged("has more than 65536 values"), 1);
    ScriptableAction_GenerateRandomValue::ClearAllRandomValues();
}

TEST_F(ScriptableActionTest, ACollectionCarriesOutWhatItKnows) {
    Player& player = SpawnMainPlayer();
    const Bytes file(16, kNo, 4, kNo, 25, 12, kNo, "100% done: %s");
    BinaryReader reader = file.Open();
    ScriptableActionCollection actions;
    EXPECT_FALSE(actions.HasRewardActions());
    actions.Read(3, reader);
    ASSERT_EQ(actions.GetActions().size(), 2u);
    EXPECT_TRUE(actions.HasRewardActions());
    world.ClearLogs();
    actions.Execute(nullptr);
    EXPECT_EQ(player.GetCurrentMoney(), 25u);
    EXPECT_TRUE(world.HasLogged("100% done: %s"));
}

}  // namespace
}  // namespace GAME
