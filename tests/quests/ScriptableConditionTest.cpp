/*
 * Builds quest conditions from the bytes a quest file would hold and checks what Evaluate answers
 * in a small game world. Read and ReadVersion turn a list of fields into a condition; the tests
 * then change the world or send events and ask again. Conditions that look up a state answer at
 * once, while those that count kills, groups or uses need OnActivate before the events they are to
 * hear. Reload carries the saved state of one condition over to another. Several tests first ask
 * without a main player, where even a question about something absent gets the answer no.
 */
#include "engine/core/Singleton.h"
#include "engine/data/CheckedStream.h"
#include "engine/data/TriggerToken.h"
#include "engine/graphics/Cue.h"
#include "game/inventory/Inventory.h"
#include "game/items/ItemRelic.h"
#include "game/monsters/Monster.h"
#include "game/network/GameSession.h"
#include "game/quests/Quest2Repository.h"
#include "game/quests/ScriptableAction.h"
#include "game/quests/ScriptableCondition.h"
#include "game/quests/ScriptableConditionKinds.h"
#include "tests/quests/ScriptableFixture.h"
#include "tests/support/Companion.h"

namespace GAME {

namespace {

class ScriptableConditionTest : public ScriptableTest {
protected:
    using Type = ScriptableConditionType;
    using Comparator = ScriptableConditionComparator;

    // A condition of version 1 with this body.
    template <class... Fields>
    static std::unique_ptr<ScriptableCondition> Read(Type type, Comparator comparator, const Fields&... body) {
        // The fields are forwarded with their types, and the type decides how many bytes are
        // written: kNo is one byte, 0 is an int.
        return ReadVersion(1, type, comparator, body...);
    }
    template <class... Fields>
    static std::unique_ptr<ScriptableCondition> ReadVersion(int version, Type type, Comparator comparator,
                                                            const Fields&... body) {
        // Type and comparator are given directly and aren't part of the bytes. Only a collection
        // reads them from the file, so the body here begins behind the head of a record.
        auto condition = ScriptableCondition::Create(type, version);
        condition->SetComparator(comparator);
        const Bytes file(body...);
        BinaryReader reader = file.Open();
        condition->Read(reader);
        // A body must fit its type and version exactly. A field too many leaves bytes behind, and
        // a field too few makes the reader fail, so a wrong field list shows up here and not as a
        // puzzling answer later.
        EXPECT_EQ(reader.GetBytesLeft(), 0u);
        EXPECT_FALSE(reader.HasFailed());
        return condition;
    }
    // Only the event is sent; the monster itself isn't harmed. That is why one wolf can die
    // several times in a test, and why the name in the event may differ from the record of the
    // dead object.
    void Kill(const std::string& name, unsigned deadId, unsigned killerId) {
        GameEvent_CreatureDeath event;
        event.objectName = name;
        event.deadId = deadId;
        event.killerId = killerId;
        EventManager::Send(event);
    }
    // The same condition after a save was loaded.
    static void Reload(const ScriptableCondition& saved, ScriptableCondition& loaded) {
        // Saving also ends the dirty state of the saved condition, although it is passed as const.
        // The reader must arrive exactly at the end, so writing and reading have to agree on each
        // property.
        CheckedWriter writer;
        saved.WriteProperties(writer);
        CheckedReader reader;
        ASSERT_TRUE(reader.OpenMemory(writer.GetData().data(), writer.GetData().size()));
        loaded.ReadProperties(reader);
        EXPECT_EQ(reader.GetBytesLeft(), 0u);
    }
};

// The waiting condition doesn't hold by itself, but skipWaits leaves it out of the vote. "tw"
// under kAll is therefore false without skipping and true with it. A lone "w" that is skipped
// leaves an empty list, which is true for kAll and false for kAny. The unknown mode 7 is false
// even though its one condition holds.
TEST_F(ScriptableConditionTest, ACollectionAsksForAllOrForOne) {
    constexpr int kAll = 0, kAny = 1;
    const struct {
        int mode;
        const char* conditions;  // t holds, f doesn't, w waits
        bool skipWaits, holds;
    } kCases[] = {
        {kAll, "", false, true},    {kAny, "", false, false},  {kAll, "tt", false, true},  {kAll, "tf", false, false},
        {kAny, "ff", false, false}, {kAny, "ft", false, true}, {kAll, "tw", false, false}, {kAll, "tw", true, true},
        {kAll, "w", true, true},    {kAny, "w", true, false},  {7, "t", false, false},
    };
    for (const auto& expected : kCases) {
        // The mode stands in front of the records. Each record has its kind as an int, a flag
        // byte, the comparator as an int, and then its body.
        Bytes file(expected.mode);
        for (const char* kind = expected.conditions; *kind; ++kind) {
            if (*kind == 'w') file.Add(17, kNo, 2);
            if (*kind == 'f') file.Add(13, kNo, 2, kNo);
            if (*kind == 't') file.Add(4, kNo, 2, 0);  // the difficulty is 0
        }
        BinaryReader reader = file.Open();
        ScriptableConditionCollection conditions;
        // The number of records isn't in these bytes; the caller passes it in, one for each
        // letter.
        conditions.Read(static_cast<unsigned>(std::string(expected.conditions).size()), reader);
        EXPECT_EQ(conditions.Evaluate(nullptr, expected.skipWaits), expected.holds)
            << expected.mode << " " << expected.conditions << " " << expected.skipWaits;
    }
}

TEST_F(ScriptableConditionTest, DamagedRecordsEndTheReading) {
    {
        // Of the unknown kind only the head is taken; the next record begins right behind it.
        const Bytes file(0, 99, kNo, 2, 17, kNo, 2);
        // Two records are announced, but the one of kind 99 yields no condition, so the list holds
        // a single entry. This works only because 99 has no body here, as the reader can't know
        // how long one would be.
        BinaryReader reader = file.Open();
        ScriptableConditionCollection conditions;
        conditions.Read(2, reader);
        ASSERT_EQ(conditions.GetConditions().size(), 1u);
        EXPECT_EQ(conditions.GetConditions()[0]->GetType(), Type::WaitForCompletion);
    }
    // The body announces 0xFFFFFFFF entries but has bytes for one text only, and the collection
    // below is told to expect as many records. Reading must stop at the failure instead of
    // counting to the end. The record that broke off stays in the list, hence the size of 1.
    const Bytes file(0, 10, kNo, 2, 0xFFFFFFFFu, "wolf");
    BinaryReader reader = file.Open();
    ScriptableConditionCollection conditions;
    conditions.Read(0xFFFFFFFFu, reader);
    EXPECT_TRUE(reader.HasFailed());
    EXPECT_EQ(conditions.GetConditions().size(), 1u);
}

// The order of the operands matters as soon as the comparator isn't symmetric. With 500 points,
// HasExperience asks 400 < 500, so Less holds. With level 6, IsLevel asks 6 < 10, so Less holds
// there too, though the threshold is now on the right.
TEST_F(ScriptableConditionTest, NumbersStandOnTheSideThatFilesExpect) {
    const struct {
        Type type;
        int threshold;
        // The place in the text is the comparator's number, and its digit appears if the
        // comparison holds. For 400 against 500 these are less (0), less or equal (1) and not
        // equal (5), which gives "01...5".
        const char* holding;  // "<" to "<>", by comparator
    } kCases[] = {
        // threshold against what is measured
        {Type::HasExperience, 400, "01...5"},
        {Type::HasExperience, 500, ".123.."},
        {Type::IsDifficulty, 2, "...345"},
        // what is measured against the threshold
        {Type::IsLevel, 10, "01...5"},
        {Type::HasMoney, 70, ".123.."},
        {Type::HasMoney, -1, "01...5"},
    };
    // NotEqual would hold if an absent player counted as 0, since 400 isn't 0. The answer must
    // still be no. Only the difficulty can be known without a player: 2 differs from 0.
    for (const auto& expected : kCases)
        EXPECT_EQ(Read(expected.type, Comparator::NotEqual, expected.threshold)->Evaluate(nullptr),
                  expected.type == Type::IsDifficulty)
            << "without a player";

    Player& player = SpawnMainPlayer();
    player.SetCharLevel(6);
    player.SetExperiencePoints(500);
    player.SetCurrentMoney(70);
    // With difficulty 1 the threshold 2 is the greater one, so 3, 4 and 5 hold. Money shows that a
    // threshold of -1 acts as a huge number: 70 counts as less than it, as in an unsigned
    // comparison.
    gEngine->GetGameInfo()->SetDifficulty(1);
    // Comparator 6 lies behind the last one, NotEqual. Its digit is in none of the texts, so it
    // has to answer no whatever the numbers are.
    for (const auto& expected : kCases)
        for (int comparator = 0; comparator < 7; ++comparator)
            EXPECT_EQ(Read(expected.type, static_cast<Comparator>(comparator), expected.threshold)->Evaluate(nullptr),
                      std::string(expected.holding).find(static_cast<char>('0' + comparator)) != std::string::npos)
                << static_cast<int>(expected.type) << " " << expected.threshold << " " << comparator;
}

TEST_F(ScriptableConditionTest, StandingsTokensAndHardcoreBelongToTheMainPlayer) {
    // The flag kNo asks for the opposite: a player who isn't hardcore, or who lacks the token.
    // Both would be true of nobody at all, but without a main player they are false.
    const auto isHardcore = Read(Type::IsHardcore, Comparator::Equal, kNo);
    const auto hasNoToken = Read(Type::HasToken, Comparator::Equal, "Met the smith", kNo);
    const auto isLiked = Read(Type::HasFaction, Comparator::GreaterEqual, "survivors", 100);
    // A standing of 0 would pass a threshold of -100, so the no that is expected below comes from
    // the faction being unknown and not from the comparison.
    const auto isUnknown = Read(Type::HasFaction, Comparator::GreaterEqual, "nobody", -100);
    EXPECT_FALSE(isHardcore->Evaluate(nullptr));
    EXPECT_FALSE(hasNoToken->Evaluate(nullptr));
    EXPECT_FALSE(isLiked->Evaluate(nullptr));

    Player& player = SpawnMainPlayer();
    EXPECT_TRUE(isHardcore->Evaluate(nullptr));
    EXPECT_TRUE(hasNoToken->Evaluate(nullptr));
    player.BestowToken(TriggerToken("Met the smith"));
    EXPECT_FALSE(hasNoToken->Evaluate(nullptr));
    gEngine->GetGameInfo()->SetDifficulty(1);
    EXPECT_TRUE(hasNoToken->Evaluate(nullptr)) << "each difficulty has tokens of its own";

    EXPECT_FALSE(isLiked->Evaluate(nullptr));
    world.ClearLogs();
    EXPECT_FALSE(isUnknown->Evaluate(nullptr));
    EXPECT_TRUE(world.HasLogged("Quest condition evaluates unknown faction nobody!"));
}

// The hero enters the session but isn't made the main player, so these two kinds of condition
// don't depend on one.
TEST_F(ScriptableConditionTest, TokensOfTheServerAndOfAnybodyCountForEachPlayer) {
    // Only the repository knows this id; the test spawns no player for it.
    constexpr unsigned kGuest = 0x20000001;
    const TriggerToken oath("oath");
    const auto expectHeld = [](bool byServer, bool byAnyone) {
        // Each state is asked both ways. A condition holds if having the token equals the flag, so
        // exactly one of kYes and kNo may succeed.
        for (const uint8_t expected : {kYes, kNo}) {
            EXPECT_EQ(Read(Type::ServerHasToken, Comparator::Equal, "oath", expected)->Evaluate(nullptr),
                      byServer == (expected == kYes));
            EXPECT_EQ(Read(Type::AnyoneHasToken, Comparator::Equal, "oath", expected)->Evaluate(nullptr),
                      byAnyone == (expected == kYes));
        }
    };
    Player& player = world.Spawn<Player>("hero");
    gGameEngine->GetSession()->EnterGame(player);
    expectHeld(false, false);
    // Tokens stored for a player id count for AnyoneHasToken but not for ServerHasToken. The
    // latter changes only when the hero, who is in the session, gets the token.
    Singleton<Quest2Repository>::Get()->SetPlayerTokens(kGuest, {oath});
    expectHeld(false, true);
    player.BestowToken(oath);
    expectHeld(true, true);
}

TEST_F(ScriptableConditionTest, ARandomValueIsComparedOnceItIsDrawn) {
    const auto check = [](Comparator comparator, int threshold) {
        return Read(Type::CheckRandomValue, comparator, "door", threshold)->Evaluate(nullptr);
    };
    // A name that was never drawn compares as 0 and leaves a message, so Equal to 0 holds.
    EXPECT_TRUE(check(Comparator::Equal, 0));
    EXPECT_TRUE(world.HasLogged("CheckRandomValue::Evaluate (undefined: door)"));
    const auto draw = ScriptableAction::Create(ScriptableActionType::GenerateRandomValue, 0);
    // With 5 as both the lowest and the highest value the draw can only give 5, which makes the
    // answers below certain.
    const Bytes onlyFive("door", 5, 5);
    BinaryReader reader = onlyFive.Open();
    draw->Read(reader);
    draw->Execute(nullptr);
    world.ClearLogs();
    EXPECT_TRUE(check(Comparator::Equal, 5));
    // The drawn value stands on the left: 5 < 6 holds and 5 < 5 doesn't.
    EXPECT_TRUE(check(Comparator::Less, 6));
    EXPECT_FALSE(check(Comparator::Less, 5));
    // Once the value exists, the message about an undefined name must not come again.
    EXPECT_TRUE(world.GetLog().empty());
}

// Asking for kNo doesn't help with a lost quest: most kinds answer no to either wish. OnQuestTask
// differs, as it treats the task as not active, so kNo holds and kYes doesn't. The message gives
// the path in lower case, although the file spells it with capitals.
TEST_F(ScriptableConditionTest, AQuestThatDoesntExistIsInNoState) {
    // HasQuestObjective has two numbers before its flag in version 1 but only one in version 0.
    // ReadVersion would find bytes left over or a failed reader if the versions were mixed up.
    const struct {
        std::unique_ptr<ScriptableCondition> condition;
        bool holds;
        const char* message;
    } kCases[] = {
        {Read(Type::OnQuest, Comparator::Equal, "Quests/Lost.qst", kNo), false, "OnQuest"},
        {Read(Type::QuestTaskComplete, Comparator::Equal, "Quests/Lost.qst", 7, kNo), false, "QuestTaskComplete"},
        {Read(Type::QuestBlocked, Comparator::Equal, "Quests/Lost.qst", kNo), false, "QuestBlocked"},
        {Read(Type::HasQuestObjective, Comparator::Equal, "Quests/Lost.qst", 7, 8, kNo), false, "HasQuestObjective"},
        {ReadVersion(0, Type::HasQuestObjective, Comparator::Equal, "Quests/Lost.qst", 7, kNo), false, "HasQuestObj"},
        {Read(Type::OnQuestTask, Comparator::Equal, "Quests/Lost.qst", 7, kNo), true, "OnQuestTask"},
        {Read(Type::OnQuestTask, Comparator::Equal, "Quests/Lost.qst", 7, kYes), false, "OnQuestTask"},
    };
    for (const auto& expected : kCases) {
        world.ClearLogs();
        EXPECT_EQ(expected.condition->Evaluate(nullptr), expected.holds) << expected.message;
        EXPECT_TRUE(world.HasLogged("ScriptableCondition_" + std::string(expected.message)));
        EXPECT_TRUE(world.HasLogged("evaluates unknown quest 'quests/lost.qst'!"));
    }
}

TEST_F(ScriptableConditionTest, KillsOfPlayersAndTheirPetsCountWhileTheTaskIsOn) {
    world.Record("wolf", {{"Class", "Monster"}});
    world.Record("pet", {{"Class", "Companion"}});
    world.Text("tagConditionHasKilled", L"%s: %d of %d");
    world.Text("tagQuestUpdate", L"Quest");
    const unsigned player = SpawnMainPlayer().GetObjectId();
    const unsigned wolf = world.Spawn<Monster>("wolf").GetObjectId();
    Companion& pet = world.Spawn<Companion>("pet");
    pet.leader = player;

    const auto read = [] {
        // 2u is the number of names that follow, and the last 2 is the number of kills needed.
        // Both names mean the same record in different spelling, yet one kill must count once: the
        // text below says 1 of 2.
        return Read(Type::HasKilled, Comparator::GreaterEqual, 2u, "Records\\Wolf", "records/wolf", 2);
    };
    const auto condition = read();
    Kill("records/wolf", wolf, player);
    EXPECT_FALSE(condition->IsDirty()) << "nobody has asked for it yet";

    condition->OnActivate();
    Kill("records/wolf", wolf, player);
    // Asking HasChanged also takes the change back, so the second call is false. IsDirty is
    // separate and stays set until the condition is saved.
    EXPECT_TRUE(condition->HasChanged());
    EXPECT_FALSE(condition->HasChanged());
    EXPECT_TRUE(condition->IsDirty());
    EXPECT_EQ(condition->Localize(L"Wolves"), L"Wolves: 1 of 2");
    // Neither of these counts: the first killer is no player or pet, and the second name isn't in
    // the list. The sheep's event carries the wolf's id, so it is the name that decides.
    Kill("records/wolf", wolf, wolf);
    Kill("records/sheep", wolf, player);
    EXPECT_FALSE(condition->HasChanged());
    EXPECT_FALSE(condition->Evaluate(nullptr));
    // The pet is the killer, but its leader is the player, so this is the second kill: 2 >= 2.
    Kill("Records/Wolf", wolf, pet.GetObjectId());
    EXPECT_TRUE(condition->Evaluate(nullptr));

    // A fresh condition has counted nothing, so it can only hold because the two kills came with
    // the saved state.
    const auto loaded = read();
    Reload(*condition, *loaded);
    EXPECT_FALSE(condition->IsDirty());
    EXPECT_TRUE(loaded->Evaluate(nullptr));

    condition->OnChanged(L"Wolves: 2 of 2");
    ASSERT_EQ(gEngine->GetCinematicTexts().size(), 1u);
    EXPECT_EQ(gEngine->GetCinematicTexts()[0].type, CinematicTextType::QuestObjective);

    condition->OnDeactivate();
    // Reset sets the count back to 0, and that is a change to be saved, so the condition is dirty
    // again.
    condition->Reset();
    EXPECT_TRUE(condition->IsDirty());
    // The pet's kill was never asked for with HasChanged, so a change may still be pending. It
    // must not come together with a condition that holds.
    EXPECT_FALSE(condition->HasChanged() && condition->Evaluate(nullptr));
    // After OnDeactivate events no longer reach the condition, and the count stays at 0.
    Kill("records/wolf", wolf, player);
    EXPECT_EQ(condition->Localize(L"Wolves"), L"Wolves: 0 of 2");
}

TEST_F(ScriptableConditionTest, AGroupCountsWhenItsLastMonsterDies) {
    world.Record("wolf", {{"Class", "Monster"}});
    // The names are those of groups, not of monsters, and one finished group is enough.
    const auto condition = Read(Type::HasKilledProxy, Comparator::GreaterEqual, 2u, "den", "other den", 1);
    condition->OnActivate();
    // Group id, group name and group size belong to the monster, and the condition has to find
    // them through the id of the dead. So each kill needs a monster of its own, spawned before the
    // event is sent.
    const auto spawn = [&](unsigned proxy, const char* name) {
        Monster& wolf = world.Spawn<Monster>("wolf");
        wolf.SetProxyParent(proxy, name);
        wolf.SetProxyNumSiblings(2);
        return wolf.GetObjectId();
    };
    // Deaths are kept apart by group id. After these four, groups 100 and 200 have one death of
    // two each; the lair has the wrong name although it shares the id 100, and the last wolf has
    // no group.
    Kill("wolf", spawn(100, "den"), 0);
    Kill("wolf", spawn(200, "den"), 0);
    Kill("wolf", spawn(100, "lair"), 0);
    Kill("wolf", spawn(0, ""), 0);
    EXPECT_FALSE(condition->Evaluate(nullptr)) << "one of each den is left";
    EXPECT_FALSE(condition->HasChanged());
    Kill("wolf", spawn(100, "den"), 0);
    EXPECT_TRUE(condition->HasChanged());
    // Reset clears the number of finished groups but not the deaths within a group. Group 200
    // therefore needs just one more death below, not two.
    condition->Reset();
    EXPECT_FALSE(condition->Evaluate(nullptr)) << "one group pays once";
    Kill("wolf", spawn(200, "den"), 0);
    EXPECT_TRUE(condition->Evaluate(nullptr)) << "its first wolf fell before the task began again";
}

TEST_F(ScriptableConditionTest, ItemsAreCountedWhereTheMainPlayerHasThem) {
    world.Record("shard", {{"Class", "ItemRelic"}, {"completedRelicLevel", 3}});
    world.Text("tagConditionHasItem", L"%s: %d of %d");
    // The last flag asks for completed relics only, and kNo accepts a single shard. Version 0 has
    // no such flag.
    const auto any = Read(Type::HasItem, Comparator::GreaterEqual, "Shard", 1, kNo);
    const auto complete = ReadVersion(0, Type::HasItem, Comparator::GreaterEqual, "Shard", 1);
    // Zero shards are less than 1, so a missing player must not be treated as one with an empty
    // bag.
    EXPECT_FALSE(Read(Type::HasItem, Comparator::Less, "Shard", 1, kNo)->Evaluate(nullptr)) << "there is no player";

    Player& player = SpawnMainPlayer();
    // Needed for HasChanged below: the condition must be listening before the item is given.
    any->OnActivate();
    player.GiveItemToCharacter(&world.Make<ItemRelic>("shard"), false);
    EXPECT_TRUE(any->HasChanged());
    EXPECT_TRUE(any->Evaluate(nullptr));
    EXPECT_FALSE(complete->Evaluate(nullptr)) << "files of the first version mean complete ones";
    EXPECT_EQ(any->Localize(L"Shards"), L"Shards: 1 of 1");

    world.Record("neighbour", {{"Class", "Player"}});
    // The earlier change was already taken back by HasChanged, so a new one could only come from
    // the neighbour's item.
    world.Spawn<Player>("neighbour").GiveItemToCharacter(&world.Make<ItemRelic>("shard"), false);
    EXPECT_FALSE(any->HasChanged());
}

TEST_F(ScriptableConditionTest, UsesAreCountedAnewAfterLoading) {
    const auto read = [](int needed) {
        return Read(Type::UsedQuestItem, Comparator::GreaterEqual, "Records\\Altar", needed);
    };
    const auto condition = read(1);
    condition->OnActivate();
    GameEvent_FixedItemUse event;
    // The altar's name matches in spite of its slashes and capitals, while the well isn't the one
    // asked for.
    event.objectName = "records/well";
    EventManager::Send(event);
    EXPECT_FALSE(condition->Evaluate(nullptr));
    event.objectName = "Records/Altar";
    EventManager::Send(event);
    EXPECT_TRUE(condition->Evaluate(nullptr));
    condition->Reset();
    EXPECT_FALSE(condition->Evaluate(nullptr));

    // With a need of 0 this condition would hold at once, as 0 >= 0. That it doesn't after loading
    // shows the need isn't left at 0.
    const auto loaded = read(0);
    Reload(*condition, *loaded);
    EXPECT_FALSE(loaded->Evaluate(nullptr)) << "one is needed, none was counted";
    CheckedReader damaged;
    // Four bytes that are no saved state must not turn the answer into a yes.
    damaged.OpenMemory("key!", 4);
    loaded->ReadProperties(damaged);
    EXPECT_FALSE(loaded->Evaluate(nullptr));
}

TEST_F(ScriptableConditionTest, ScriptsAnswerInEveryWay) {
    Run(R"(quests = {}
           function quests.echo(...) return ... end
           function fails() error('no') end)");
    constexpr int kBoolean = 0, kNumber = 1, kText = 2, kNil = 3;
    constexpr int kLess = 0, kEqual = 2, kNotEqual = 5;
    const struct {
        int kind;  // of the parameter that the script gives back
        const char* text;
        int comparator, returnType;
        bool holds;
    } kCases[] = {
        {2, "", kEqual, kBoolean, true},     {3, "", kEqual, kBoolean, true},  // as Lua sees it
        {2, "", kNotEqual, kBoolean, false}, {3, "", kLess, kNumber, true},    // 1 < 1.5
        {4, "b", kLess, kText, true},                                          // "a" < "b"
        {4, "A", kLess, kText, false},       {4, "b", kEqual, kNil, false},   {4, "b", kNotEqual, kNil, true},
        {4, "b", kLess, kNil, true},         {4, "b", 6, kText, false},       {4, "b", kEqual, 9, false},
    };
    for (const auto& expected : kCases) {
        // The brackets behind the name are no obstacle to finding quests.echo. After the count 1u
        // comes one parameter with room for a flag, a number and a text, of which the kind picks
        // one. The last three fields are the expected values, and the return type chooses among
        // them.
        const auto condition = Read(Type::LuaFunction, Comparator::Equal, "quests.echo(who, what)", 1u, expected.kind,
                                    1u, 1.5f, expected.text, expected.comparator, expected.returnType, kYes, 1.0f, "a");
        EXPECT_EQ(condition->Evaluate(nullptr), expected.holds)
            << expected.kind << expected.text << " " << expected.comparator << " " << expected.returnType;
    }
    // Only the case with return type 9 may leave this message; the unknown comparator 6 is simply
    // false.
    EXPECT_EQ(world.CountLogged("Attempt to evaluate invalid return type!"), 1);

    world.ClearLogs();
    // Both ask whether the result equals nil. A failed call has no result and could pass for nil,
    // so the no shows that failure is kept apart from a script that returns nothing.
    for (const char* name : {"fails", "nowhere"})
        EXPECT_FALSE(
            Read(Type::LuaFunction, Comparator::Equal, name, 0u, kEqual, kNil, kYes, 0.0f, "")->Evaluate(nullptr));
    // Only the missing function is reported here; the error raised in fails adds nothing to the
    // log.
    EXPECT_EQ(world.GetLog().size(), 1u);
    EXPECT_TRUE(world.HasLogged("ScriptableCondition: Lua function 'nowhere' does not exist!"));
}

}  // namespace
}  // namespace GAME
