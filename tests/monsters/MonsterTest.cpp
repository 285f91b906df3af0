/*
 * Puts monsters into a small test world and checks their controllers, leaders, banners, speed
 * caps, summary texts, loot and copies. The first fixture supplies the records that the tests
 * refer to by name. A test typically spawns a beast, acts on it, lets frames pass where the effect
 * needs time, and then reads the beast, the log or the items lying about. The second fixture
 * builds a beast with known state, sends it through a packet or a saved level, and compares the
 * copy with fixed values.
 */
#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <limits>
#include <span>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/data/BinaryStream.h"
#include "engine/network/NetPacketBuffers.h"
#include "engine/network/Packets.h"
#include "engine/world/World.h"
#include "game/character/CharacterBio.h"
#include "game/combat/CombatTypes.h"
#include "game/core/GameEngine.h"
#include "game/foundation/GameText.h"
#include "game/inventory/EquipManager.h"
#include "game/items/Item.h"
#include "game/monsters/CharacterReplicaInfo.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/Player.h"
#include "tests/monsters/MonsterFixture.h"

namespace GAME {

using testing::ElementsAre;

// Spawned beasts share the records set up here, and several expected results are computed from
// them. A changed cap, banner scale or classification therefore needs new numbers in the tests
// that use it.
class MonsterTest : public MonsterFixture {
protected:
    // Run speed caps are percentages of a monster's own speed. The monster caps hold one value per
    // difficulty; at difficulty 2 the minimum is 0, and SpeedsStayNearItsOwn expects no cap at all
    // there, although the maximum is still 120.
    MonsterTest()
        : MonsterFixture(
              {.gameEngine = {{"monsterRunSpeedCapMin", {80, 80, 0}},
                              {"monsterRunSpeedCapMax", {120, 120, 120}},
                              {"bossRunSpeedCapMin", 90},
                              {"bossRunSpeedCapMax", 100},
                              {"confusionDamageFxPak", "dizzy"},
                              {"playerPetBannerName", "banner"}},
               .records = {
                   {"banner", {{"Class", "Actor"}, {"scale", 2}}},
                   {"dizzy", {{"particleEffectNames", "stars"}}},
                   {"stars", {{"Class", "EffectEntity"}}},
                   {"hat", {{"Class", "Item"}, {"cannotPickUp", false}}},
                   {"broken hat", {{"Class", "Item"}, {"cannotPickUp", false}, {"itemClassification", "Broken"}}}}}) {}

    // What lies in the world.
    std::vector<std::string> GetItems() const {
        std::vector<std::string> names;
        std::vector<Entity*> entities;
        // The search covers a radius of 20 round the middle of the region, so an item lying
        // farther away would count as not dropped.
        gEngine->GetWorld()->GetEntitiesInSphere(entities, &m_world.GetRegion(), {TestWorld::kMiddle, 20});
        for (const Entity* entity : entities) {
            // Beasts and players in the same sphere are passed over; the names left are those of
            // the item records, such as "hat".
            if (DynamicCast<Item>(entity)) names.push_back(entity->GetObjectName());
        }
        return names;
    }
    // Builds the entries that give a monster one candidate item for one place. Wear("Head", "hat")
    // yields chanceToEquipHead 100, chanceToEquipHeadItem1 1 and lootHeadItem1 "hat".
    static Entries Wear(const char* place, const char* item) {
        const std::string at = place;
        return {{"chanceToEquip" + at, 100}, {"chanceToEquip" + at + "Item1", 1}, {"loot" + at + "Item1", item}};
    }
};

TEST_F(MonsterTest, ItChangesBetweenItsMinds) {
    Monster& beast = SpawnBeast({{"controllerAggressive", AddRecord("WatchfulMind", {})},
                                 {"lifeTime", 5000},
                                 {"treasureProxyName", AddRecord("Proxy", {})}});
    // Skills are switched off before the change of controller, so that the check further down
    // shows the setting passing to the new one.
    beast.EnableSkills(false);
    const unsigned usual = beast.GetControllerId();
    // The beast's record names just an aggressive controller. A request for a type without a
    // record has to leave the present controller in place, not leave the beast without one.
    beast.UseController(Monster::ControllerType::Defensive);
    beast.UseController(static_cast<unsigned char>(3));
    EXPECT_EQ(beast.GetControllerId(), usual) << "it has none of these";
    // The change asked for through the engine is looked for after a frame has run. The id must
    // then differ, which shows that a new controller object took over.
    gGameEngine->MonsterUseController(beast.GetObjectId(), 1);
    m_world.Frame();
    EXPECT_NE(beast.GetControllerId(), usual);
    // The lifetime began at 5000; the bound of 4000 leaves room for the time that has passed but
    // fails if the new controller starts without the value.
    EXPECT_GT(GetMind(beast).GetLifeTime(), 4000) << "its time goes on";
    EXPECT_TRUE(GetMind(beast).GetTreasureProxy());
    EXPECT_FALSE(GetMind(beast).AreSkillsEnabled());
    EXPECT_THAT(GetMind(beast).TakeLog(), ElementsAre("Startup"));
}

TEST_F(MonsterTest, AMonsterFollowsUntilItsTimeOrItsLeaderEnds) {
    Character& leader = SpawnHunter(3);
    leader.SetCharLevel(7);
    Monster& beast = SpawnBeast();
    // A converted beast takes its leader's faction and level but remembers its original faction,
    // which is what it goes back to when it is released.
    const auto isConverted = [&] {
        return beast.GetLeader() == leader.GetObjectId() && beast.GetFaction() == FactionType::Survivors &&
               beast.GetOriginalFaction() == FactionType::Beasts && beast.GetConvertLevel() == 7;
    };
    // Neither an id without an object nor the beast's own id may make it a follower; the first
    // case is also logged.
    beast.JoinMe(12345, -1, false, false);
    EXPECT_TRUE(m_world.HasLogged("invalid target 12345"));
    beast.JoinMe(beast.GetObjectId(), -1, false, false);
    EXPECT_EQ(beast.GetLeader(), 0u) << "nobody leads itself";

    // The second call comes while the first still holds, so it is refused and its 5000 must not
    // replace the 100. That is why the beast is free again after six frames.
    beast.JoinMe(leader.GetObjectId(), 100, false, false);
    beast.JoinMe(leader.GetObjectId(), 5000, false, false);
    EXPECT_TRUE(m_world.HasLogged("has already joined."));
    EXPECT_TRUE(isConverted());
    m_world.Frames(6);
    EXPECT_EQ(beast.GetLeader(), 0u);
    EXPECT_EQ(beast.GetFaction(), FactionType::Beasts);

    // A time of -1 sets no limit: the beast still follows after twenty frames. Joining the same
    // leader twice must not break the link that frees the beast when that leader dies.
    beast.JoinMe(leader.GetObjectId(), -1, false, false);
    beast.JoinMe(leader.GetObjectId(), -1, false, false);
    m_world.Frames(20);
    EXPECT_TRUE(isConverted());
    leader.SetLifeState(LifeState::Dead);
    m_world.Frames(3);
    EXPECT_EQ(beast.GetLeader(), 0u) << "also after a second call of the same leader";
}

TEST_F(MonsterTest, APetDiesWithItsPlayer) {
    Player& player = SpawnHunter<Player>(3);
    Monster& beast = SpawnBeast();
    beast.JoinMe(player.GetObjectId(), -1, false, false);
    m_world.Frames(3);
    ASSERT_TRUE(beast.IsAlive());
    // Unlike the follower of a dead hunter, which goes free, a player's beast dies when the
    // player's object goes. The reference to the player must not be used after this call.
    ObjectManager::DestroyObject(player.GetObjectId());
    m_world.Frames(2);
    EXPECT_FALSE(beast.IsAlive());
}

TEST_F(MonsterTest, ItsRaceTellsWhoseItIs) {
    Monster& beast = SpawnBeast({{"raceNames", {"Wolf", "Undead"}}});
    // GetRaceText fills a string passed in, so a fresh one is used for each call and no earlier
    // text can be mistaken for a result.
    const auto getRace = [&] {
        std::wstring text;
        beast.GetRaceText(text);
        return text;
    };
    const std::wstring own = getRace();
    EXPECT_NE(own.find(L" - "), std::wstring::npos) << "of both kinds";
    Player& player = SpawnHunter<Player>(3, {{"myFaction", "player"}});
    // The third argument asks for the banner, and the race text then gives way to the mind control
    // tag. Leaving the leader must bring back exactly the text read before.
    beast.JoinMe(player.GetObjectId(), 100, true, false);
    EXPECT_EQ(getRace(), L"tagMindcontrolledMonster");
    beast.UnJoinLeader(true);
    EXPECT_EQ(getRace(), own);
}

TEST_F(MonsterTest, OneBannerShowsAtATime) {
    Monster& beast = SpawnBeast();
    // The banner record has scale 2, so on a beast of scale 4 a banner must end up at 2 / 4 = 0.5.
    beast.SetScale(4);
    // Returns the attached actor, or null if there is none. The check inside the loop fails as
    // soon as another attachment follows one already found, so each call also verifies that
    // banners don't pile up.
    const auto getShown = [&]() -> const Actor* {
        const Actor* shown = nullptr;
        for (unsigned i = 0; i < beast.GetNumAttachedEntities(); ++i) {
            EXPECT_EQ(shown, nullptr);
            shown = DynamicCast<Actor>(beast.GetAttachedEntity(i));
        }
        return shown;
    };
    beast.SetControlBanner("banner");
    const Actor* control = getShown();
    ASSERT_TRUE(control);
    // The control banner outranks the base banner: setting the base one changes nothing on screen
    // until the control banner is removed.
    beast.SetBaseBanner("banner");
    EXPECT_EQ(getShown(), control);
    beast.RemoveControlBanner();
    const Actor* base = getShown();
    ASSERT_TRUE(base);
    EXPECT_FLOAT_EQ(base->GetCurrentScale(), 0.5f);
    // Showing and removing a convert banner hides the base banner and brings the same object back.
    // Its scale must not be divided again, which would turn 0.5 into 0.125.
    beast.SetConvertBanner("banner");
    beast.RemoveConvertBanner();
    EXPECT_EQ(getShown(), base);
    EXPECT_FLOAT_EQ(base->GetCurrentScale(), 0.5f) << "however often it shows";
    beast.RemoveAllPetBanners();
    EXPECT_EQ(getShown(), nullptr);
}

TEST_F(MonsterTest, SpeedsStayNearItsOwn) {
    const Entries fast{{"characterRunSpeed", 10}};
    const Monster& beast = SpawnBeast(fast);
    // With an own speed of 10, the caps of 80 and 120 percent give a range from 8 to 12: 5 is
    // raised to 8, 9 stays and 20 is lowered to 12.
    EXPECT_FLOAT_EQ(beast.CapRunSpeed(5), 8);
    EXPECT_FLOAT_EQ(beast.CapRunSpeed(9), 9);
    EXPECT_FLOAT_EQ(beast.CapRunSpeed(20), 12);
    EXPECT_FLOAT_EQ(beast.CapAttackSpeed(20), 20) << "no limit is known";
    Entries boss = fast;
    // This classification selects the boss caps, whose maximum of 100 percent allows no more than
    // the own speed of 10.
    boss.emplace_back("monsterClassification", "Quest");
    EXPECT_FLOAT_EQ(SpawnBeast(boss).CapRunSpeed(20), 10);
    // The beast spawned earlier is asked again, so the caps must follow the current difficulty and
    // not the one at its spawning.
    gEngine->GetGameInfo()->SetDifficulty(2);
    EXPECT_FLOAT_EQ(beast.CapRunSpeed(20), 20);
}

TEST_F(MonsterTest, SpeedCapsMoveWithTheModifiers) {
    // A modifier of 50 percent lifts the own speed from 10 to 15, and the range becomes 12 to 18.
    // With -150 percent the speed would be -5 and both caps negative, so the result has to stop at
    // 0.
    const struct {
        int modifier;
        float asked, capped;
    } cases[] = {{50, 10, 12}, {50, 14, 14}, {50, 20, 18}, {-150, 5, 0}};
    for (const auto& c : cases) {
        const std::string haste =
            AddRecord("Skill_Passive", {{"skillMaxLevel", 1}, {"characterRunSpeedModifier", c.modifier}});
        const Monster& beast = SpawnBeast({{"characterRunSpeed", 10}, {"skillName1", haste}, {"skillLevel1", "1"}});
        EXPECT_FLOAT_EQ(beast.CapRunSpeed(c.asked), c.capped) << c.modifier << " % and " << c.asked;
    }
}

TEST_F(MonsterTest, APetsSummaryHasTheBonusesOfItsKind) {
    const unsigned playerId = SpawnHunter<Player>(15).GetObjectId();
    gGameEngine->GetPlayerManagerClient()->SetMainPlayer(playerId);
    m_world.Text("SkillPetDescriptionHealth", L"%.0f life");
    m_world.Record("for wolves", {{"characterLifeModifier", 50}, {"petTypeNames", "wolf"}});
    // The bonus belongs to the main player and names wolves as its kind. A wolf's 100 life becomes
    // 150 in the summary, while a raven of the same record values stays at 100.
    gGameEngine->SetPetBonus(playerId, "for wolves", 1, 0, 1);
    for (const auto& [kind, text] : {std::pair{"wolf", L"150 life"}, {"raven", L"100 life"}}) {
        std::vector<GameTextLine> lines;
        m_world.Make<Pet>(AddRecord("Pet", {{"characterLife", 100}, {"petTypeNames", kind}}))
            .CreateUISummaryText(GameTextClass::ItemPetSkillStats, lines);
        EXPECT_EQ(lines.at(0).text, text) << kind;
    }
}

TEST_F(MonsterTest, ASummaryHasTheCharactersOwnModifiers) {
    m_world.Text("SkillPetDescriptionHealth", L"%.0f life");
    m_world.Text("SkillPetDescriptionMana", L"%.0f mana");
    // The passive skill changes the character's own values: 100 life plus 50 percent is 150, and
    // 40 mana less 25 percent is 30. Both classes must report them, life in the first line and
    // mana in the second.
    const std::string vigour = AddRecord(
        "Skill_Passive", {{"skillMaxLevel", 1}, {"characterLifeModifier", 50}, {"characterManaModifier", -25}});
    for (const char* className : {"Pet", "AmbientCharacter"}) {
        const Character& pet = m_world.Spawn<Character>(AddRecord(
            className, {{"characterLife", 100}, {"characterMana", 40}, {"skillName1", vigour}, {"skillLevel1", "1"}}));
        m_world.Frame();
        std::vector<GameTextLine> lines;
        pet.CreateUISummaryText(GameTextClass::ItemPetSkillStats, lines);
        EXPECT_EQ(lines.at(0).text, L"150 life") << className;
        EXPECT_EQ(lines.at(1).text, L"30 mana") << className;
    }
}

TEST_F(MonsterTest, TheLastConfusionEffectServesAllLargerSizes) {
    // The effect record lists a single particle effect, so size class 2 lies beyond its end and
    // must fall back to the last entry instead of showing nothing.
    Monster& giant = SpawnBeast({{"sizeClass", 2}});
    giant.StartDamageEffect(CombatAttributeType::Confusion);
    ASSERT_EQ(giant.GetNumAttachedEntities(), 1u);
    EXPECT_EQ(giant.GetAttachedEntity(0)->GetObjectName(), "stars");
}

TEST_F(MonsterTest, ItDropsWhatItWore) {
    // Checks first that the beast really wears an item, since an empty result would otherwise
    // prove nothing. The damage of 1000 far exceeds its life, and ten frames give the loot time to
    // fall.
    const auto kill = [&](Entries record) {
        Monster& beast = SpawnBeast(record);
        EXPECT_TRUE(ObjectManager::GetObject<Item>(beast.GetLootStruct().head));
        Hurt(beast, 1000);
        m_world.Frames(10);
        EXPECT_FALSE(beast.IsAlive());
        return GetItems();
    };
    // Dropped items stay in the world between kills, so the two cases that must leave nothing come
    // before the one that leaves a hat.
    EXPECT_THAT(kill(Wear("Head", "broken hat")), testing::IsEmpty());
    Entries greedy = Wear("Head", "hat");
    greedy.emplace_back("dropItems", false);
    EXPECT_THAT(kill(greedy), testing::IsEmpty());
    EXPECT_THAT(kill(Wear("Head", "hat")), ElementsAre("hat"));
}

TEST_F(MonsterTest, WhatItWearsRaisesItsSkillsFromTheStart) {
    m_world.Record("wise hat", {{"Class", "ArmorProtective_Head"}, {"augmentAllLevel", 2}});
    m_world.Record("axe", {{"Class", "WeaponMelee_Axe"}});
    // Two attachment points share twelve numbers, six each. The right hand begins with x = 1 and
    // the left with x = -1, which lets the position of the weapon tell which hand holds it.
    m_world.Record("hands.msh", {{"attachNames", {"R Hand", "L Hand"}},  //
                                 {"attachCoords", {1, 0, 0, 0, 0, 0, -1, 0, 0, 0, 0, 0}}});
    m_world.Record("claw", {{"Class", "Skill_AttackWeapon"}, {"skillMaxLevel", 5}});
    Entries record = Wear("Head", "wise hat");
    // The axe is listed for the left hand, yet as the sole weapon it is expected in the right one.
    for (const auto& entry : Wear("LeftHand", "axe")) record.push_back(entry);
    record.insert(record.end(), {{"skillName1", "claw"}, {"skillLevel1", "1"}, {"mesh", "hands.msh"}});
    const Monster& beast = SpawnBeast(record);
    const SkillManager& skills = beast.GetSkillManager();
    // The skill starts at level 1 and the hat adds 2, giving 3, below the skill's maximum of 5.
    // The test runs no frame after the spawn, so the bonus must already be there.
    EXPECT_EQ(ObjectManager::GetObject<Skill>(skills.FindSkillId("claw"))->GetCurrentLevel(), 3u);
    const auto* axe = ObjectManager::GetObject<Entity>(beast.GetCombatManager().GetEquipManager().GetRightHandWeapon());
    ASSERT_TRUE(axe);
    EXPECT_NEAR((axe->GetCoords() - beast.GetCoords()).x, 1, 0.01f) << "its only weapon stays in its right hand";
}

TEST_F(MonsterTest, ItsLootFallsBeforeItIsDead) {
    gGameEngine->GetPlayerManagerClient()->SetMainPlayer(SpawnHunter<Player>(15).GetObjectId());
    Monster& beast =
        SpawnBeast({{"chanceToEquipMisc1", 10}, {"chanceToEquipMisc1Item1", 1}, {"lootMisc1Item1", "hat"}});
    Hurt(beast, 1000);
    // Stops at the first frame in which the beast counts as dead; the items are then checked
    // without another frame, so the hat must have fallen by then. The limit of 200 keeps a beast
    // that never dies from hanging the test.
    for (int i = 0; i < 200 && beast.GetLifeState() != LifeState::Dead; ++i) m_world.Frame();
    EXPECT_EQ(beast.GetLifeState(), LifeState::Dead);
    EXPECT_THAT(GetItems(), ElementsAre("hat"));
}

TEST_F(MonsterTest, ItsLootIsThereWhenItsLevelIsUnloadedRightAfterItsDeath) {
    gGameEngine->GetPlayerManagerClient()->SetMainPlayer(SpawnHunter<Player>(15).GetObjectId());
    Hurt(SpawnBeast({{"chanceToEquipMisc1", 10}, {"chanceToEquipMisc1Item1", 1}, {"lootMisc1Item1", "hat"}}), 1000);
    // Five frames are few enough that the hat has not fallen yet. The assertion guards this: with
    // the hat already on the ground, unloading the level in mid-death would not be exercised.
    m_world.Frames(5);
    ASSERT_THAT(GetItems(), testing::IsEmpty());
    gEngine->GetWorld()->UnloadLevel(&m_world.GetRegion());
    gEngine->GetWorld()->LoadLevel(&m_world.GetRegion());
    m_world.Frames(50);
    EXPECT_THAT(GetItems(), ElementsAre("hat"));
}

// Each passes its kills on to its leader.
TEST_F(MonsterTest, TwoThatLeadEachOtherShareAKill) {
    Monster& first = SpawnBeast({{"healthGainOnKillPct", 25}}, {}, 3);
    Monster& second = SpawnBeast({{"healthGainOnKillPct", 25}});
    first.JoinMe(second.GetObjectId(), -1, false, false);
    second.JoinMe(first.GetObjectId(), -1, false, false);
    for (Monster* monster : {&first, &second}) Hurt(*monster, 60);
    // The two leaders form a circle, so the kill has to stop after one round. Each beast has 100
    // life, falls to 40 and gains 25 percent once, ending at 65; a second round would give 90.
    first.OnKilledPlayer(1);
    EXPECT_NEAR(first.GetCurrentLife(), 65, 0.1f);
    EXPECT_NEAR(second.GetCurrentLife(), 65, 0.1f);
}

// Holds the two halves of a copy check: one sets known values, the other expects the same
// literals. A value changed in one has to be changed in the other.
class MonsterStreamsTest : public MonsterTest {
protected:
    // Hurt, with a past and a way to patrol.
    Monster& SpawnTraveller() {
        Monster& beast = SpawnBeast(Wear("Head", "hat"));
        beast.SetProxyParent(77, "records\\proxy.dbr");
        beast.SetProxyNumSiblings(3);
        beast.SetPatrolPoints({UniqueId{{1, 2, 3, 4}}});
        beast.SetPoppedOut(true);
        beast.SetCharLevel(5);
        // Leaves 75.75 of 100 life. The bio of a copy carries 75, so the fraction is cut off and
        // not rounded up to 76.
        Hurt(beast, 24.25f);
        return beast;
    }
    static void ExpectSame(const Monster& copy, const Monster& beast) {
        EXPECT_EQ(copy.GetProxyParentId(), 77u);
        EXPECT_EQ(copy.GetProxyParentName(), "records\\proxy.dbr");
        EXPECT_EQ(copy.GetProxyNumSiblings(), 3u);
        EXPECT_EQ(copy.GetCharLevel(), 5u);
        // The seed is the one value here that no setter fixes, so it is compared with the source
        // beast itself.
        EXPECT_EQ(copy.GetLootStruct().seed, beast.GetLootStruct().seed);
        EXPECT_EQ(copy.GetBio().GetCurrentLife(), 75) << "whole numbers";
        EXPECT_TRUE(copy.GetHasBeenEngaged());
    }
};

TEST_F(MonsterStreamsTest, AClientSeesTheSameMonster) {
    Monster& beast = SpawnTraveller();
    NetPacket packet(PACKET_TYPE(33));
    NetPacketOutBuffer out(&packet);
    beast.WriteReplicationData(out);
    out.Done();
    const int size = static_cast<int>(packet.GetOutBufferSize());
    // What lies at its head on the server is made there anew; here both machines are one.
    ObjectManager::DestroyObject(beast.GetLootStruct().head);

    Monster& copy = m_world.Make<Monster>(beast.GetObjectName());
    // Applying before anything was read has to be harmless and logged, as no snapshot is waiting.
    copy.ApplyReplicationData();
    EXPECT_TRUE(m_world.HasLogged("Attempt to Apply NULL replication data."));
    // Tries each possible truncation, from an empty packet up to the full one. A shorter one must
    // fail to read and be refused when applied; the full one is read last and applied after the
    // loop, once the log and the faction have been checked.
    for (int cut = 0; cut <= size; ++cut) {
        NetPacketInBuffer in(packet.GetHeader(), packet.GetOutBuffer(), cut);
        copy.ReadReplicationData(in);
        EXPECT_EQ(in.HasFailed(), cut < size) << cut;
        if (cut < size) copy.ApplyReplicationData();
    }
    // The cuts from 0 to size - 1 each log one refusal, which makes exactly as many messages as
    // the packet has bytes.
    EXPECT_EQ(m_world.CountLogged("is damaged"), size);
    EXPECT_EQ(copy.GetFaction(), FactionType::Beasts) << "nothing of a cut snapshot counts";
    copy.ApplyReplicationData();
    ExpectSame(copy, beast);
    EXPECT_EQ(copy.GetLootStruct().head, beast.GetLootStruct().head);
    // The ids of the worn items follow one another from the head's, so the medal's id is derived
    // as head + 12.
    EXPECT_EQ(copy.GetLootStruct().medal, beast.GetLootStruct().head + 12);
    EXPECT_EQ(copy.GetFaction(), FactionType::Beasts);
}

// Peers count on the layout, which has no room for a charm.
TEST_F(MonsterStreamsTest, ACharmChangesNoLayout) {
    Monster& beast = SpawnTraveller();
    // Returns a copy of the bytes, because the packet and its buffer end with the call.
    const auto getBytes = [&beast] {
        NetPacket packet(PACKET_TYPE(33));
        NetPacketOutBuffer out(&packet);
        beast.WriteReplicationData(out);
        const size_t size = out.Done();
        return std::vector(packet.GetOutBuffer(), packet.GetOutBuffer() + size);
    };
    const auto free = getBytes();
    beast.JoinMe(SpawnBeast().GetObjectId(), 5000, /*showBanner=*/true, /*suppressRegistration=*/false);
    // Without this check, a join that failed would leave two snapshots of a free beast, and the
    // comparison would pass without showing anything.
    ASSERT_TRUE(beast.IsCharmed());
    const auto charmed = getBytes();
    EXPECT_EQ(charmed.size(), free.size());
    EXPECT_EQ(charmed.front(), free.front());
}

TEST_F(MonsterStreamsTest, ACasterThatNobodyHasHurtIsCopiedWithTheManaThatItHasLeft) {
    m_world.Record("shaman", {{"Class", "Monster"}, {"characterLife", 50}, {"characterMana", 100}});
    Monster& shaman = m_world.Spawn<Monster>("shaman");
    // Leaves 60 of 100 mana while life stays untouched, so the mana has to travel even though the
    // monster was never hurt.
    shaman.SubtractMana(40);
    m_world.Frame();
    NetPacket packet(PACKET_TYPE(33));
    NetPacketOutBuffer out(&packet);
    shaman.WriteReplicationData(out);
    NetPacketInBuffer in(packet.GetHeader(), packet.GetOutBuffer(), static_cast<int>(out.Done()));

    Monster& copy = m_world.Make<Monster>("shaman");
    copy.ReadReplicationData(in);
    copy.ApplyReplicationData();
    EXPECT_EQ(copy.GetCurrentMana(), 60);
}

TEST_F(MonsterStreamsTest, ASnapshotWithAStandingThatIsNoNumberIsDropped) {
    const Monster& beast = SpawnTraveller();
    const float hatred = beast.GetFactionPack().GetValue(FactionType::Survivors);
    NetPacket packet(PACKET_TYPE(33));
    NetPacketOutBuffer out(&packet);
    beast.WriteReplicationData(out);
    const std::span bytes(packet.GetOutBuffer(), out.Done());
    using FloatBytes = std::array<unsigned char, sizeof(float)>;
    // Finds the standing by the raw bytes of its float. The result points into the packet's own
    // buffer, so writing through it changes the snapshot in place and keeps its length.
    const auto standing = std::ranges::search(bytes, std::bit_cast<FloatBytes>(hatred));
    ASSERT_FALSE(standing.empty());

    Monster& copy = m_world.Make<Monster>(beast.GetObjectName());
    // The second value overwrites the first at the same spot. As the packet stays complete, no
    // length check can catch it; the value itself must lead to the refusal, and the copy keeps a
    // finite standing.
    for (const float wild : {std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity()}) {
        std::ranges::copy(std::bit_cast<FloatBytes>(wild), standing.begin());
        NetPacketInBuffer in(packet.GetHeader(), bytes.data(), static_cast<int>(bytes.size()));
        copy.ReadReplicationData(in);
        copy.ApplyReplicationData();
        EXPECT_TRUE(std::isfinite(copy.GetFactionPack().GetValue(FactionType::Survivors)));
    }
    EXPECT_EQ(m_world.CountLogged("is damaged"), 2);
}

TEST_F(MonsterStreamsTest, OfALongListTheFirst255Travel) {
    // In an eight-bit count, 256 and 257 would wrap to 0 and 1. Expecting 255 entries for all
    // three lengths shows that the list is shortened instead.
    for (const unsigned length : {255u, 256u, 257u}) {
        CharacterReplicaInfo sent, received;
        // Each entry carries its index, so a last id of 254 proves that the beginning of the list
        // was kept and not its end.
        for (unsigned i = 0; i < length; ++i) sent.damages.push_back({.attackerId = i});
        NetPacket packet(PACKET_TYPE(33));
        NetPacketOutBuffer out(&packet);
        sent.Write(out);
        out.Done();
        NetPacketInBuffer in(packet.GetHeader(), packet.GetOutBuffer(), static_cast<int>(packet.GetOutBufferSize()));
        received.Read(in);
        EXPECT_FALSE(in.HasFailed());
        ASSERT_EQ(received.damages.size(), 255u) << length;
        EXPECT_EQ(received.damages.back().attackerId, 254u);
    }
}

TEST_F(MonsterStreamsTest, ALevelKeepsItsMonsters) {
    Monster& beast = SpawnTraveller();
    EXPECT_TRUE(beast.ShouldSaveState());
    BinaryWriter writer;
    beast.SaveState(writer);
    const auto data = writer.GetData();
    // Restores a fresh monster from the first bytes of the save. Both phases run in order on the
    // same reader, the second going on where the first stopped, and the reader must report failure
    // exactly when bytes are missing.
    const auto restore = [&](size_t size) -> Monster& {
        Monster& copy = m_world.Make<Monster>(beast.GetObjectName());
        BinaryReader reader(data.data(), size);
        copy.RestoreState(reader, Entity::kBeforeLoad);
        copy.RestoreState(reader, Entity::kAfterLoad);
        EXPECT_EQ(reader.HasFailed(), size < data.size()) << size;
        return copy;
    };
    // Each shortened save, down to an empty one, has to be read to the end without a crash; the
    // monsters made from them are not examined further.
    for (size_t size = 0; size < data.size(); ++size) restore(size);
    const Monster& copy = restore(data.size());
    ExpectSame(copy, beast);
    // The popped-out state and the patrol points are checked for the saved level alone, which is
    // why they are not part of ExpectSame.
    EXPECT_TRUE(copy.GetPoppedOut());
    EXPECT_THAT(copy.GetPatrolPoints(), ElementsAre(UniqueId{{1, 2, 3, 4}}));
    EXPECT_TRUE(ObjectManager::GetObject<Item>(copy.GetLootStruct().head));

    // Once it follows a leader, the beast is no longer saved with the level, although the same
    // beast was before.
    beast.JoinMe(SpawnHunter(3).GetObjectId(), -1, false, false);
    EXPECT_FALSE(beast.ShouldSaveState());
}

}  // namespace GAME
