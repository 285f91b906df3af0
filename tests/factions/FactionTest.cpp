/*
 * Checks how standings between factions decide who is friend or foe, how kills move those
 * standings, and how a FactionPack survives saves, packets and text. The fixture builds a world
 * with a fixed table of levels, and the tests spawn characters from small records made on the
 * spot. The first tests ask the FactionManager about pairs of characters, where invisibility,
 * parties and leaders can override the standings. The later ones mostly work on a FactionPack
 * directly and compare numbers that follow from the level table. Input from outside is written by
 * hand, field by field, so a change of a layout shows up here.
 */
#include <gmock/gmock.h>

#include <cmath>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/data/CheckedStream.h"
#include "engine/graphics/Cue.h"
#include "engine/network/EnginePackets.h"
#include "engine/network/NetPacketBuffers.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionManager.h"
#include "game/monsters/Monster.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/Player.h"
#include "game/skills/Skill.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

// Values and tags belong together by position: "despised" starts at -500, "friendly" at 500. The
// first and last value, -2000 and 2000, are also the ends to which the tests below expect
// standings to be cut.
const LoadTable kLevels{
    {"factionLevelValues", {-2000, -1000, -500, 0, 500, 1000, 1500, 2000}},
    {"factionLevelTags", {"nemesis", "hated", "despised", "tolerated", "friendly", "respected", "honored", "revered"}},
    {"maxBoosterValue", 2},
    {"startingFactions", {"survivors"}},
    {"noReputationGainIfNegativeFactions", {"beasts"}}};

class FactionTest : public testing::Test {
protected:
    // A character of the faction, with standings.
    template <class T = Monster>
    T& Spawn(const char* faction, std::vector<LoadTable::Entry> standings = {}) {
        // The class comes from T, so the same helper makes monsters, pets and players. These two
        // entries are added to the standings that the caller gave.
        standings.emplace_back("Class", T::GetStaticClassInfo()->GetName());
        standings.emplace_back("myFaction", faction);
        // The counter gives each character a record of its own, so a later spawn doesn't replace
        // the standings of an earlier one.
        const std::string name = "character" + std::to_string(++m_numCharacters);
        m_world.Record(name, LoadTable(standings));
        return m_world.Spawn<T>(name);
    }
    Player& SpawnMainPlayer() {
        Player& player = Spawn<Player>("player");
        // The pack gets the id of its player, and the player becomes the main one, before a test
        // changes standings whose effects are to be announced.
        player.GetFactionPack().SetParent(player.GetObjectId());
        gGameEngine->GetPlayerManagerClient()->SetMainPlayer(player.GetObjectId());
        return player;
    }

    // Must stay above m_manager: members are initialized in the order of declaration, and the
    // reference below is taken from the engine that has to exist by then.
    TestWorld m_world{{.gameEngine = kLevels}};
    FactionManager& m_manager = *gGameEngine->GetFactionManager();

private:
    int m_numCharacters = 0;
};

TEST_F(FactionTest, StandingsMakeFriendsAndFoes) {
    const Character& villager = Spawn("survivors", {{"factionBeasts", -100}});
    const Character& wolf = Spawn("beasts");
    const Character& otherWolf = Spawn("beasts", {{"factionBeasts", -100}});
    const Character& outlaw = Spawn("outlaws");
    // The villager holds -100 against beasts, which is enough for a foe. The wolf holds nothing
    // against survivors, so the next check can only succeed through the villager's standing.
    EXPECT_TRUE(m_manager.IsFoe(&villager, &wolf, false));
    EXPECT_TRUE(m_manager.IsFoe(&wolf, &villager, false)) << "without an opinion of its own the other's counts";
    EXPECT_FALSE(m_manager.IsFriend(&wolf, &villager));
    EXPECT_TRUE(m_manager.IsFriend(&wolf, &otherWolf));
    EXPECT_TRUE(m_manager.IsFriend(&otherWolf, &wolf)) << "one's own faction, whatever the standing";
    // Neither side has a standing with the other, and such a pair counts as friends.
    EXPECT_TRUE(m_manager.IsFriend(&outlaw, &wolf));
    EXPECT_FALSE(m_manager.IsFoe(outlaw.GetObjectId(), 12345, false)) << "nobody is there";
    EXPECT_TRUE(m_manager.IsFriend(outlaw.GetObjectId(), outlaw.GetObjectId()));

    m_manager.SetAllInvisible(true);
    EXPECT_FALSE(m_manager.IsFoe(&villager, &wolf, false));
    EXPECT_FALSE(m_manager.IsFriend(&wolf, &villager)) << "friendship doesn't change";
}

TEST_F(FactionTest, NobodyIsAFoeOfTheInvisible) {
    const Character& villager = Spawn("survivors", {{"factionBeasts", -100}});
    Character& wolf = Spawn("beasts");
    wolf.SetInvisible(true);
    EXPECT_FALSE(m_manager.IsFoe(&villager, &wolf, false));
    // Unlike SetAllInvisible in the test above, hiding this one character does make it a friend,
    // in spite of the standing of -100.
    EXPECT_TRUE(m_manager.IsFriend(&villager, &wolf));
}

TEST_F(FactionTest, PartiesDecideBetweenPlayers) {
    Player& a = Spawn<Player>("player");
    Player& b = Spawn<Player>("player");
    EXPECT_FALSE(m_manager.IsFoe(&a, &b, false));

    gEngine->GetGameInfo()->SetJoinedGameIsPvP(true);
    EXPECT_TRUE(m_manager.IsFoe(&a, &b, false));
    EXPECT_FALSE(m_manager.IsFriend(&a, &b));

    std::vector<PlayerNetBasicInfo> players(2);
    players[0].heartbeat.playerId = a.GetObjectId();
    players[1].heartbeat.playerId = b.GetObjectId();
    // The same number in both entries puts the two players into one party; the id of a merely
    // serves as that number.
    players[0].heartbeat.partyId = players[1].heartbeat.partyId = static_cast<int>(a.GetObjectId());
    gGameEngine->GetPlayerManagerClient()->HandlePlayerUpdate(players);
    EXPECT_FALSE(m_manager.IsFoe(&a, &b, false));
    EXPECT_TRUE(m_manager.IsFriend(&a, &b));

    // Player a has no standing with beasts, so the answer comes from the wolf's -100, and being in
    // a party doesn't alter it.
    const Character& wolf = Spawn("beasts", {{"factionPlayer", -100}});
    EXPECT_TRUE(m_manager.IsFoe(&a, &wolf, false)) << "monsters go by their faction";
}

TEST_F(FactionTest, WhoFightsForAPlayerSidesWithHisParty) {
    const LoadTable::Entry hatesPlayers("factionPlayer", -100);
    Player &a = Spawn<Player>("player"), &companion = Spawn<Player>("player"), &rival = Spawn<Player>("player");
    std::vector<PlayerNetBasicInfo> players(3);
    for (int i = 0; const Player* player : {&a, &companion, &rival})
        players[i++].heartbeat.playerId = player->GetObjectId();
    // The entry of rival keeps its default party, so he stays outside this one.
    players[0].heartbeat.partyId = players[1].heartbeat.partyId = static_cast<int>(a.GetObjectId());
    gGameEngine->GetPlayerManagerClient()->HandlePlayerUpdate(players);
    // The charmed monsters are beasts that hate players. Without a leader they would be foes of
    // the whole party, so friendship with it can only come from the leader they join.
    Monster &pet = Spawn<Pet>("player"), &summoned = Spawn<Pet>("player"), &charmed = Spawn("beasts", {hatesPlayers});
    Monster &rivalsCharmed = Spawn("beasts", {hatesPlayers}), &rivalsTotem = Spawn("player");
    Monster &wolf = Spawn("beasts", {hatesPlayers}), &wolfsPet = Spawn<Pet>("beasts", {hatesPlayers});
    const auto join = [](Monster& follower, const Character& leader, int ms) {
        follower.JoinMe(leader.GetObjectId(), ms, /*showBanner=*/false, /*suppressRegistration=*/true);
    };
    join(pet, a, kForGood);
    // This one follows the pet and not a player, so its side is found only by going up two steps:
    // summoned, pet, a.
    join(summoned, pet, kForGood);
    join(charmed, a, 5000);
    join(rivalsCharmed, rival, 5000);
    join(rivalsTotem, rival, kForGood);
    join(wolfsPet, wolf, kForGood);
    m_world.Record("bite", {{"Class", "Skill_AttackWeapon"}});
    const Skill& bite = m_world.Make<Skill>("bite");

    // PvP may change nothing within the party or towards the wolf's pet. Only the answers about
    // the rival and his followers turn from false to true.
    for (const bool isPvP : {false, true}) {
        gEngine->GetGameInfo()->SetJoinedGameIsPvP(isPvP);
        const Character* const party[] = {&a, &companion, &pet, &summoned, &charmed};
        for (const Character* member : party) {
            for (const Character* other : party) {
                EXPECT_TRUE(m_manager.IsFriend(member, other));
                EXPECT_FALSE(m_manager.IsFoe(member, other, false));
            }
            EXPECT_EQ(m_manager.IsFoe(member, &rival, false), isPvP);
            EXPECT_EQ(m_manager.IsFoe(&rival, member, false), isPvP);
            EXPECT_EQ(m_manager.IsFoe(member, &rivalsCharmed, false), isPvP);
            // Asks through a skill instead of the manager, so that the choice of targets is held
            // to the same rule. The totem has the faction "player", just like the party, and
            // differs only by its leader.
            EXPECT_EQ(bite.ValidateEnemy(*member, rivalsTotem.GetObjectId()), isPvP);
            // Only the followers are asked here; for a and companion the test leaves this answer
            // open.
            if (!DynamicCast<Player>(member))
                EXPECT_EQ(bite.ValidateEnemy(*member, rivalsCharmed.GetObjectId()), isPvP);
            EXPECT_TRUE(m_manager.IsFoe(member, &wolfsPet, false));
        }
        EXPECT_TRUE(m_manager.IsFriend(&wolf, &wolfsPet));
        // With true as the last argument the charm doesn't count, and the -100 against players
        // decides again. The same pair is no foe in the loop above, where the argument is false.
        EXPECT_TRUE(m_manager.IsFoe(&a, &charmed, true)) << "it was a foe before";
    }
}

TEST_F(FactionTest, SpecialFactionsStandAtTheEnds) {
    // No standing is set in these packs, so the answers depend only on the pack's own faction and
    // on the one that is asked for.
    const FactionPack survivors(FactionType::Survivors), aetherials(FactionType::Aetherials), nobody;
    EXPECT_EQ(survivors.GetValue(FactionType::GenericMonster), -2000);
    EXPECT_EQ(aetherials.GetValue(FactionType::GenericMonster), 2000);
    EXPECT_EQ(nobody.GetValue(FactionType::GenericMonster), 2000);
    EXPECT_EQ(aetherials.GetValue(FactionType::Alone), -2000);
    EXPECT_EQ(aetherials.GetValue(FactionType::Invisible), 0);
    EXPECT_EQ(aetherials.GetValue(FactionType::Unknown), 0);
}

TEST_F(FactionTest, FactionsAreKnownByName) {
    // Index 21 is also the last one in the text form tested below, so User15 takes the last place
    // and "user16" finds none and becomes Unknown.
    EXPECT_EQ(FactionPack::GetFactionFromString("User15"), static_cast<FactionType>(21));
    EXPECT_EQ(FactionPack::GetFactionFromString("ALONE"), FactionType::Alone);
    EXPECT_EQ(FactionPack::GetFactionFromString("user16"), FactionType::Unknown);
    EXPECT_EQ(FactionPack::GetFactionTag(FactionType::User0), "tagFactionUser0");
    EXPECT_EQ(FactionPack::GetFactionTag(FactionType::Unknown), "tagFactionUnknown");
    EXPECT_EQ(FactionPack::GetFactionInfoTag(FactionType::Player), "");
}

TEST_F(FactionTest, KillsChangeStandingsLessBeyondALevel) {
    struct Case {
        const char* what;
        float standing, penalty, reduction;
        const char* start;
        float expected;
    };
    // The level "despised" starts at -500, and only the part of a penalty beyond it is halved.
    // From -495 the first 5 points count in full down to -500, and the other 5 count as 2.5, which
    // gives -502.5. From 100 the level isn't reached, so all 10 points count.
    for (const Case& c :
         {Case{"no reduction level", 100, -10, 0.5f, "", 90}, Case{"at the level", -500, -10, 0.5f, "despised", -505},
          Case{"crossing it", -495, -10, 0.5f, "despised", -502.5f},
          Case{"above it", 100, -10, 0.5f, "despised", 90}}) {
        FactionPack pack(FactionType::Player);
        pack.SetValue(FactionType::Outlaws, c.standing);
        FactionKillAdjustment rules;
        // The kill below is that of a Common monster, which goes by the first rule.
        rules.rules[0].killPenalty = c.penalty;
        rules.rules[0].penaltyReduction = c.reduction;
        rules.rules[0].penaltyReductionStart = c.start;
        pack.Adjust(FactionType::Outlaws, rules, MonsterClassification::Common);
        EXPECT_FLOAT_EQ(pack.GetValue(FactionType::Outlaws), c.expected) << c.what;
    }
}

TEST_F(FactionTest, KillsEarnReputationWithFactionsThatThePlayerKnows) {
    Player& player = SpawnMainPlayer();
    const LoadTable record{{"killBonus1Hero", 25},
                           {"killBonus1Faction", "survivors"},
                           {"killBonus2Hero", 25},
                           {"killBonus2Faction", "outlaws"},
                           {"heroMonsterGainReduction", 0.5},
                           {"heroMonsterGainReductionStart", "friendly"}};
    FactionKillAdjustment rules;
    rules.Load(record);
    FactionPack& pack = player.GetFactionPack();
    // The beasts are the faction of the victim; the bonuses go to the two factions named in the
    // record. Survivors are among the starting factions and gain 25, while outlaws are still
    // locked and gain nothing.
    pack.Adjust(FactionType::Beasts, rules, MonsterClassification::Hero);
    EXPECT_EQ(pack.GetValue(FactionType::Survivors), 25);
    EXPECT_EQ(pack.GetValue(FactionType::Outlaws), 0) << "not met yet";
    EXPECT_EQ(gEngine->GetCinematicTexts().size(), 1u) << "a hero's reward is announced";

    pack.UnlockFaction(FactionType::Outlaws);
    // The table allows a booster of at most 2, so 9 counts as 2 and the bonus of 25 becomes 50.
    pack.SetPositiveBoosted(FactionType::Outlaws, 9);
    // Lies above the start of "friendly" at 500, so the gain of 25 is halved to 12.5.
    pack.SetValue(FactionType::Survivors, 600);
    pack.Adjust(FactionType::Beasts, rules, MonsterClassification::Hero);
    EXPECT_EQ(pack.GetValue(FactionType::Survivors), 612.5f) << "half above the level";
    EXPECT_EQ(pack.GetValue(FactionType::Outlaws), 50) << "boosts end at 2";
}

TEST_F(FactionTest, ANewLevelIsAnnouncedToItsPlayer) {
    m_world.Text("tagFactionStatusChange", L"Now %s by %s");
    m_world.Text("friendly", L"Liked");
    m_world.Text("tagFactionSurvivors", L"Villagers");
    Player& player = SpawnMainPlayer();
    // Stays in the level that starts at 0, so there is no new level to announce.
    player.GetFactionPack().SetValue(FactionType::Survivors, 100);
    player.SetIsControllingCharacter(true);
    EXPECT_TRUE(gEngine->GetCinematicTexts().empty());
    // Passes 500 and so enters "friendly", this time with the player in control of the character.
    player.GetFactionPack().SetValue(FactionType::Survivors, 700);
    ASSERT_EQ(gEngine->GetCinematicTexts().size(), 1u);
    EXPECT_EQ(gEngine->GetCinematicTexts()[0].text, L"Now ^gLiked by Villagers");
}

// Bytes as a save of that version holds them.
std::vector<std::byte> WriteOldSave(unsigned version) {
    CheckedWriter writer;
    writer.WriteUInt32(static_cast<uint32_t>(FactionType::Player));
    // Version 1 has no count and holds a single list of 16 entries. From version 2 on, one count
    // stands before three lists and applies to each of them.
    if (version >= 2) writer.WriteUInt32(2);
    for (int list = 0; list < (version < 2 ? 1 : 3); ++list) {
        for (int i = 0; i < (version < 2 ? 16 : 2); ++i) {
            // Only entry 1 is marked as changed. The others carry the same number, which lets the
            // test see whether a reader respects the mark.
            writer.WriteBool(i == 1);
            if (version >= 2) writer.WriteBool(false);
            if (version < 4) {
                // The cast keeps the bits of the negative number, so a reader has to take them as
                // signed to get -300 back.
                writer.WriteUInt32(static_cast<uint32_t>(-300));
            } else {
                writer.WriteFloat(-300.5f);
            }
            // Boosts exist from version 3 on and only in the first list. The 99 is far beyond the
            // allowed 2 and must be refused.
            if (version >= 3 && list == 0) writer.WriteFloat(i == 1 ? 1.5f : 99);
        }
    }
    writer.WriteUInt32(0xABCD);  // what follows
    return {writer.GetData().begin(), writer.GetData().end()};
}

TEST_F(FactionTest, OldSavesAreReadToTheirEnd) {
    struct Case {
        unsigned version;
        float value, boost;
    };
    for (const Case& c : {Case{1, -300, 0}, Case{2, -300, 0}, Case{3, -300, 1.5f}, Case{4, -300.5f, 1.5f}}) {
        const std::vector<std::byte> data = WriteOldSave(c.version);
        CheckedReader reader;
        ASSERT_TRUE(reader.OpenMemory(data.data(), data.size()));
        FactionPack pack;
        pack.ReadProperties(reader, c.version);
        // Reading one field too many or too few would shift the position, and this marker would
        // come out wrong.
        EXPECT_EQ(reader.ReadUInt32(), 0xABCDu) << c.version;
        EXPECT_EQ(pack.GetValue(FactionType::Survivors), c.value) << c.version;
        EXPECT_TRUE(pack.IsUnlocked(FactionType::Survivors)) << c.version;
        // Entry 0 holds a number too, but its mark is off, so the number must be ignored.
        EXPECT_EQ(pack.GetValue(FactionType::Player), 0) << c.version << ": it was never changed";
        EXPECT_EQ(pack.GetPositiveBoosted(FactionType::Survivors), c.boost) << c.version;
        // A boost out of range is dropped to 0, not cut to the maximum of 2.
        EXPECT_EQ(pack.GetPositiveBoosted(FactionType::Player), 0) << c.version << ": out of its range";
    }
}

TEST_F(FactionTest, ASaveBringsEverythingBackAndAnEndlessOneEnds) {
    FactionPack pack(FactionType::Player);
    // Uses the highest index and a fraction, so a lost last entry or a rounding to whole numbers
    // would be noticed.
    pack.SetValue(static_cast<FactionType>(21), -321.5f);
    pack.SetNegativeBoosted(FactionType::Beasts, 1.25f);
    CheckedWriter writer;
    pack.WriteProperties(writer);
    CheckedReader reader;
    ASSERT_TRUE(reader.OpenMemory(writer.GetData().data(), writer.GetData().size()));
    FactionPack read;
    read.ReadProperties(reader, 5);
    EXPECT_EQ(read.GetFaction(), FactionType::Player);
    EXPECT_EQ(read.GetValue(static_cast<FactionType>(21)), -321.5f);
    EXPECT_EQ(read.GetNegativeBoosted(FactionType::Beasts), 1.25f);
    // The reader must take exactly what the writer wrote, so both have to change together.
    EXPECT_EQ(reader.GetBytesLeft(), 0u);

    CheckedWriter damaged;
    damaged.WriteUInt32(0);
    // Claims over four billion entries with no data behind the count. Reading has to stop at the
    // end of the data and report the failure, instead of looping through them all.
    damaged.WriteUInt32(0xFFFFFFFF);
    ASSERT_TRUE(reader.OpenMemory(damaged.GetData().data(), damaged.GetData().size()));
    read.ReadProperties(reader, 5);
    EXPECT_TRUE(reader.HasFailed());
}

TEST_F(FactionTest, StandingsAndBoostsFromOutsideAreKeptInTheirRanges) {
    const struct {
        float sent, standing, boost;
    } kCases[] = {{1.5f, 1.5f, 1.5f}, {1e9f, 2000, 0}, {-1e9f, -2000, 0}, {std::nanf(""), 0, 0}};
    for (const auto& c : kCases) {
        // In all three layouts every standing and every boost is the number of the case.
        SpawnEntityPacket packet;
        NetPacketOutBuffer out(&packet);
        CheckedWriter save;
        const FactionType faction = FactionType::Player;
        // The marks are set because an unmarked entry of a save counts as unchanged, and its
        // number would never be tested.
        const bool isModified = true;
        out.AddBytes4(&faction);
        for (int i = 0; i < kNumFactions; ++i) out.AddBytes4(&c.sent);
        out.AddBytes4(&faction);
        save.WriteUInt32(0);
        save.WriteUInt32(kNumFactions);
        for (int i = 0; i < kNumFactions; ++i) {
            // An entry differs between the layouts: here the standing comes first, then two flags
            // and two boosts, whereas the save has both flags first and then the three numbers.
            out.AddBytes4(&c.sent);
            for (int flag = 0; flag < 2; ++flag) out.Add(&isModified);
            for (int boost = 0; boost < 2; ++boost) out.AddBytes4(&c.sent);
            for (int flag = 0; flag < 2; ++flag) save.WriteBool(isModified);
            for (int number = 0; number < 3; ++number) save.WriteFloat(c.sent);
        }
        out.Done();

        NetPacketInBuffer in(packet.GetHeader(), packet.GetOutBuffer(), packet.GetOutBufferSize());
        CheckedReader reader;
        ASSERT_TRUE(reader.OpenMemory(save.GetData().data(), save.GetData().size()));
        FactionPack sent, replicated, saved;
        // Both layouts lie one after the other in the same packet, so this call must take exactly
        // its own part, or the next one starts at the wrong place.
        sent.RemoveFromPacket(in);
        replicated.ReadReplicationData(in);
        saved.ReadProperties(reader, 5);
        for (const FactionPack* pack : {&sent, &replicated, &saved})
            EXPECT_EQ(pack->GetValue(FactionType::Beasts), c.standing) << c.sent;
        EXPECT_EQ(replicated.GetPositiveBoosted(FactionType::Beasts), c.boost) << c.sent;
        EXPECT_EQ(replicated.GetNegativeBoosted(FactionType::Beasts), c.boost) << c.sent;
    }
}

TEST_F(FactionTest, TravelsAsText) {
    FactionPack pack;
    pack.SetValue(FactionType::Survivors, -150.9f);
    // The text is a row of index and value pairs. Fractions are cut towards zero, so -150.9
    // becomes -150 and not -151.
    EXPECT_TRUE(pack.SerializeToString().starts_with("0:0:1:-150:2:0:"));
    EXPECT_TRUE(pack.SerializeToString().ends_with("20:0:21:0:"));

    FactionPack read;
    read.DeserializeFromString(pack.SerializeToString());
    EXPECT_EQ(read.GetValue(FactionType::Survivors), -150);
    // Index 77 doesn't exist and is skipped without its neighbour, so 3 is read as the next index
    // and gets 500. The 4 at the end must not pass for the index of Outlaws.
    read.DeserializeFromString("77:3:500:-5:9:4");
    EXPECT_EQ(read.GetValue(FactionType::Cthonians), 500) << "an unknown index is dropped alone";
    EXPECT_EQ(read.GetValue(FactionType::Outlaws), 0);
    // Numbers from text are held to the ends of the level table as well.
    read.DeserializeFromString("4:99999:");
    EXPECT_EQ(read.GetValue(FactionType::Outlaws), 2000);
}

TEST(FactionWithoutLevelsTest, APeersFoesStayFoes) {
    // This world gets no level table, which is why the fixture isn't used. A negative standing
    // must remain negative even without limits to cut it to.
    TestWorld world;
    FactionPack read;
    read.DeserializeFromString("0:-1:");
    EXPECT_TRUE(read.IsFoe(FactionType::Player, 0));
}

}  // namespace
}  // namespace GAME
