/*
 * Checks what usable objects have in common: their reach, description, replicated state, loot
 * position, bonus and the skill they cast on a use. Most tests write a small record, place an
 * object from it and ask it directly. Those about skills go the whole way instead, from the
 * request through the skill's delay to what the user, his friends or the world get from it. Their
 * steps lie just before and after the moments when something should happen, so a changed time in a
 * record calls for changed steps too.
 */
#include "engine/network/EnginePackets.h"
#include "engine/network/NetPacketBuffers.h"
#include "game/foundation/GameEvents.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/monsters/Monster.h"
#include "game/network/commands/FixedItemCommands.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"
#include "game/world/FixedDoor.h"
#include "game/world/FixedItemContainer.h"
#include "game/world/FixedItemShrine.h"
#include "game/world/FixedItemSkill.h"
#include "tests/world/UseFixture.h"

namespace GAME {
namespace {

using testing::ElementsAre;

class FixedItemTest : public UseFixture {};

TEST_F(FixedItemTest, ItsRangeReachesFromBodyToBody) {
    const FixedItem& item = Place<FixedItem>({{"actorRadius", 1.5f}, {"usableRange", 2}, {"mesh", "wall.msh"}});
    const WorldVec3 point = item.GetMoveToPoint(GetPlayerId());
    // The range is measured between the bodies: 1.5 for the item's radius, 2 for the range, and
    // 0.5 for the user's own.
    EXPECT_FLOAT_EQ(point.GetRegionPosition().z, TestWorld::kMiddle.z + 1.5f + 2 + 0.5f);
    const FixedItem& bare = Place<FixedItem>({{"actorRadius", 1.5f}});
    // Without a mesh, radius and range play no part and the user walks to the item's very
    // position.
    EXPECT_EQ(bare.GetMoveToPoint(GetPlayerId()).GetRegionPosition(), TestWorld::kMiddle) << "without a mesh";
}

TEST_F(FixedItemTest, OnlyWhoCanUseItIsToldWhyItIsLocked) {
    // With this format the description is the bare name, so the cases show only what the lock
    // adds.
    m_world.Text("SimpleStringFormat", L"%s");
    m_world.Text("tagGate", L"Gate");
    m_world.Text("tagKey", L"needs a key");
    // The reason appears only if the item is locked, has a text for it and isn't highlighted. A
    // highlighted one shows its name in another colour code and leaves the reason out.
    const struct {
        bool locked;
        const char* reason;
        bool highlight;
        const wchar_t* expected;
    } cases[] = {
        {false, "tagKey", false, L"Gate"},
        {true, "tagKey", false, L"Gate^nneeds a key"},
        {true, "tagKey", true, L"^yGate"},
        {true, "", false, L"Gate"},
    };
    for (const auto& c : cases) {
        const FixedItem& item =
            Place<FixedItem>({{"description", "tagGate"}, {"locked", c.locked}, {"lockedTextTag", c.reason}});
        EXPECT_EQ(item.GetGameDescription(false, c.highlight), c.expected);
    }
}

TEST_F(FixedItemTest, OneByteTellsOthersOfItsStateAndLock) {
    // The high bit carries the lock and the lower ones the state, so an open and locked chest is
    // 0x80 + 0x03 = 0x83.
    const struct {
        FixedItem_State state;
        bool locked;
        unsigned char expected;
    } cases[] = {{FixedItem_State::Closed, false, 0x01}, {FixedItem_State::Open, true, 0x83}};
    for (const auto& c : cases) {
        auto& chest = Place<FixedItemContainer>({{"locked", c.locked}});
        chest.SetFixedItemState(c.state, 0, true, false);
        SpawnEntityPacket packet;
        NetPacketOutBuffer out(&packet);
        chest.WriteReplicationData(out);
        // The first byte is read next, so there must be exactly one.
        ASSERT_EQ(out.Done(), 1u);
        unsigned char byte = packet.GetOutBuffer()[0];
        EXPECT_EQ(byte, c.expected);

        auto& copy = m_world.Make<FixedItemContainer>(chest.GetObjectName());
        NetPacketInBuffer in(packet.GetHeader(), &byte, 1);
        copy.ReadReplicationData(in);
        copy.ApplyReplicationData();
        // The first update comes after the replicated state is applied and must not put the chest
        // back to its beginning.
        copy.InitialUpdate();
        EXPECT_EQ(copy.GetFixedItemState(), c.state);
        EXPECT_EQ(copy.IsLocked(), c.locked);
    }
}

TEST_F(FixedItemTest, LootFallsFromItsAttachPointButNeverIntoTheGround) {
    // The attach points lie at heights of 4 and 0.25. The first is taken as it is, while the
    // second is raised to 1, the height that an item without a mesh also uses.
    m_world.Record("high.msh", {{"attachNames", {"LootDrop"}}, {"attachCoords", {0, 4, 0, 0, 0, 0}}});
    m_world.Record("low.msh", {{"attachNames", {"LootDrop"}}, {"attachCoords", {0, 0.25f, 0, 0, 0, 0}}});
    const auto getHeight = [&](const char* mesh) {
        return Place<FixedItem>({{"mesh", mesh}}).GetLootDropCoords().GetRegionPosition().y;
    };
    EXPECT_FLOAT_EQ(getHeight("high.msh"), 4);
    EXPECT_FLOAT_EQ(getHeight("low.msh"), 1);
    EXPECT_FLOAT_EQ(getHeight(""), 1);
    // The radius has a lower limit as well: 0.3 becomes 0.4, and 1.5 stays.
    EXPECT_FLOAT_EQ(Place<FixedItem>({{"actorRadius", 0.3f}}).GetLootDropRadius(), 0.4f);
    EXPECT_FLOAT_EQ(Place<FixedItem>({{"actorRadius", 1.5f}}).GetLootDropRadius(), 1.5f);
}

TEST_F(FixedItemTest, ItsBonusGoesToCharactersAndItsUseIsAnnouncedForPlayers) {
    auto& uses = m_world.Capture<GameEvent_FixedItemUse>();
    FixedItem& well = Place<FixedItemWell>({{"bonusLifePoints", 30}});
    m_player->SubtractLife(90, {}, false, false);
    // Of the three targets only the player can take the bonus: the well is no character, and no
    // object has the last id. His life goes from 10 to 40.
    well.UseOnTarget(GetPlayerId(), {GetPlayerId(), well.GetObjectId(), 4711});
    EXPECT_FLOAT_EQ(m_player->GetCurrentLife(), 40);
    // With the well as its own user the bonus still arrives, 40 to 70, but no event is sent,
    // because the user is no player.
    well.UseOnTarget(well.GetObjectId(), {GetPlayerId()});
    EXPECT_FLOAT_EQ(m_player->GetCurrentLife(), 70);
    ASSERT_EQ(uses.size(), 1u);
    EXPECT_EQ(uses[0].userId, GetPlayerId());
}

// --- What it does to its user ---------------------------------------------------------------------------------------

TEST_F(FixedItemTest, AMonsterComesAWhileAfterTheUseAndGoesInItsTime) {
    m_world.Record("mind", {{"Class", "ControllerMonster"}});
    m_world.Record("guardian", {{"Class", "Monster"}, {"characterLife", 10}, {"controller", "mind"}});
    m_world.Record("trap", {{"Class", "FixedItemSkill_SpawnMonster"}, {"monsterName", "guardian"}, {"timeToLive", 2}});
    const auto countMonsters = [this] {
        std::vector<Monster*> monsters;
        GetEntitiesInSphere(monsters, &m_world.GetRegion(), {TestWorld::kMiddle, 10});
        // Only the living count, so a body that still lies there doesn't spoil the result.
        return std::ranges::count_if(monsters, &Monster::IsAlive);
    };
    // In the second round the level is left and entered again after each step. Both the waiting
    // time before the monster comes and what is left of its life must then survive being saved.
    for (const bool isLevelLeft : {false, true}) {
        Place<FixedItemContainer>({{"skillName", "trap"}, {"skillDelay", 0.5f}}).RequestToUse(GetPlayerId());
        // The times add up to 0.4, 0.6, 1.6, 2.1, 2.6 and 3.6 seconds. The monster comes at 0.5
        // and lives for 2, so it is there from the second step to the fourth.
        const struct {
            float seconds;
            int expected;
        } steps[] = {{0.4f, 0}, {0.2f, 1}, {1, 1}, {0.5f, 1}, {0.5f, 0}, {1, 0}};
        for (const auto& [seconds, expected] : steps) {
            Seconds(seconds);
            if (isLevelLeft) ReloadLevel();
            EXPECT_EQ(countMonsters(), expected) << isLevelLeft << " " << seconds;
        }
    }
}

TEST_F(FixedItemTest, ABlessingReachesTheUserOrHisFriends) {
    Player& friendly = SpawnPlayer({2, 0, 0});
    SpawnPlayer({20, 0, 0});
    const auto getTargets = [&](float radius) {
        // The radius is part of the name, so each call writes a record of its own.
        const std::string name = "blessing" + std::to_string(radius);
        m_world.Record(name, {{"Class", "FixedItemSkill_Buff"}, {"targetRadius", radius}});
        const FixedItem& shrine = Place<FixedItem>({{"skillName", name}});
        std::vector<unsigned> targets;
        shrine.GetSkill()->GetTargets(GetPlayerId(), targets);
        return targets;
    };
    EXPECT_THAT(getTargets(0), ElementsAre(GetPlayerId()));
    // The user comes first in the list, then the friend 2 away. The one at 20 is beyond the radius
    // of 8.
    EXPECT_THAT(getTargets(8), ElementsAre(GetPlayerId(), friendly.GetObjectId()));
}

TEST_F(FixedItemTest, ABlessingIsForWhoeverUsedTheShrineNotForWhoComesTooLate) {
    m_world.Record("bliss", {{"Class", "SkillBuff"}, {"skillMaxLevel", 1}, {"characterLife", 30}});
    m_world.Record("blessing",
                   {{"Class", "FixedItemSkill_Buff"}, {"buffSkillName", "bliss"}, {"skillActiveDuration", 60}});
    auto& shrine = Place<FixedItemShrine>({{"skillName", "blessing"}, {"skillDelay", 1}, {"shrineActiveTime", 10}});
    Player& late = SpawnPlayer({2, 0, 0});
    shrine.RequestToUse(GetPlayerId());
    Seconds(0.5f);
    // The second request comes while the delay of one second is still running. It must neither
    // take the blessing from the first user nor share in it: at 1.3 seconds only he has the 30
    // more life.
    shrine.RequestToUse(late.GetObjectId());
    Seconds(0.8f);
    EXPECT_EQ(m_player->GetLifeLimit(), 130);
    EXPECT_EQ(late.GetLifeLimit(), 100);

    const std::vector<unsigned>& buffs = m_player->GetSkillManager().GetUITempSkillList();
    ASSERT_EQ(buffs.size(), 1u);
    // The buff lasts as long as the shrine's skill says, 60 seconds, and is tracked in
    // milliseconds.
    EXPECT_EQ(ObjectManager::GetObject<Skill>(buffs.front())->TrackableTotalTime(GetPlayerId()), 60000);
}

TEST_F(FixedItemTest, TheLogTellsOfATrapWhoseCurseCantHurt) {
    for (const char* key : {"characterRunSpeedModifier", "offensiveFireMin"}) {
        // The key names both the curse's record and its one effect. The log entry can so be traced
        // to the curse that deals damage, while the slowing one must not cause any.
        m_world.Record(key, {{"Class", "SkillBuff_Debuf"}, {"skillMaxLevel", 1}, {key, 9}});
        m_world.Record("trap", {{"Class", "FixedItemSkill_Buff"}, {"buffSkillName", key}});
        Place<FixedItemContainer>({{"skillName", "trap"}}).RequestToUse(GetPlayerId());
        Seconds(1);
    }
    EXPECT_EQ(m_world.CountLogged("its damage needs a character"), 1);
    EXPECT_TRUE(m_world.HasLogged("offensiveFireMin: its damage"));
}

TEST_F(FixedItemTest, ALocksSoundIsLoadedBeforeTheFirstUse) {
    m_world.Record("rattle", {{"Class", "SoundPak"}});
    Place<FixedItemContainer>({{"lockedSound", "rattle"}});
    Place<FixedDoor>({{"lockedSound", "rattle"}});
    // Nobody has used either object yet, and each already holds a sound of its own.
    EXPECT_EQ(m_world.CountObjects("rattle"), 2);
}

TEST_F(FixedItemTest, ASkillOfAnotherClassIsNone) {
    m_world.Record("no skill", {{"Class", "Entity"}});
    // The object must be usable without the skill, so a record of the wrong class yields null and
    // a log entry.
    EXPECT_EQ(Place<FixedItem>({{"skillName", "no skill"}}).GetSkill(), nullptr);
    EXPECT_TRUE(m_world.HasLogged("requested class FixedItemSkill, object was class Entity"));
    m_world.ClearLogs();
}

}  // namespace
}  // namespace GAME
