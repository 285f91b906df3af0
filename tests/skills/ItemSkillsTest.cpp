/*
 * Checks what a skill manager does with the skills that items lend to a fighter. Give makes a new
 * skill object and describes it, AddItemSkills puts it on under the item's id, and
 * RemoveItemSkills takes it off again but leaves it in a cache, from which the same item can get
 * it back. The tests follow a skill along this path by its pointer, cooldown, reference number and
 * active state, and look at the lists on which it should or should not stand. Reference numbers go
 * by position, so taking off one skill renumbers those behind it.
 */
#include "game/items/Item.h"
#include "game/items/equipment/ItemSkillAugment.h"
#include "tests/skills/SkillManagerFixture.h"

namespace GAME {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class ItemSkillsTest : public SkillManagerFixture {
protected:
    ItemSkillsTest() {
        m_world.Record("ring", {{"Class", "Item"}});
        m_world.Record("rage", {{"triggerType", "HitByEnemy"}, {"targetType", "Self"}});
        for (const char* name : {"spark", "shield"})
            m_world.Record(name, {{"Class", "TestStrike"}, {"skillMaxLevel", 9}});
    }

    // Each call makes another skill object with its own id, even for the same name. Getting the
    // old pointer back from the manager therefore proves that it has reused its own skill and not
    // taken the one offered.
    ItemSkillInfo Give(const std::string& skill, const std::string& controller = "") {
        return {.skillName = skill,
                .level = 2,
                .autoController = controller,
                .skillId = m_world.Make<Skill>(skill).GetObjectId()};
    }

    // A reference to the manager's own list, so it follows each add and remove. A skill needed
    // after its removal must be fetched from it beforehand.
    const std::vector<Skill*>& m_worn = m_skills.GetItemSkillList();
};

TEST_F(ItemSkillsTest, TheSameItemGivesTheSameSkillAgain) {
    const Item& ring = m_world.Make<Item>("ring");
    // "lost" has no skillId and thus no object behind it, so one skill is expected from the two
    // entries.
    m_skills.AddItemSkills(ring.GetObjectId(), {Give("spark"), {.skillName = "lost"}}, false);
    ASSERT_EQ(m_worn.size(), 1);
    Skill* spark = m_worn[0];
    EXPECT_EQ(spark->GetCurrentLevel(), 2);
    EXPECT_EQ(GetReference(*spark), 4096);
    spark->ReplaceCooldownTime(5000, 0);
    for (int i = 0; i < 2; ++i) {
        m_skills.RemoveItemSkills(ring.GetObjectId());
        EXPECT_THAT(m_worn, IsEmpty());
        EXPECT_THAT(m_skills.GetUISkillList(), IsEmpty());
        m_skills.AddItemSkills(ring.GetObjectId(), {Give("spark")}, false);
        // The second call for an item that already wears its skill must not list it twice.
        m_skills.AddItemSkills(ring.GetObjectId(), {Give("spark")}, false);
        EXPECT_THAT(m_worn, ElementsAre(spark));
    }
    // No frame has run since the cooldown was set, so not a millisecond may be missing after two
    // rounds of taking off and putting on.
    EXPECT_EQ(spark->GetCooldownRemaining(), 5000);
    EXPECT_THAT(m_skills.GetUISkillList(), ElementsAre(spark->GetObjectId()));
}

// Also when its wearer has spent his last mana.
TEST_F(ItemSkillsTest, ANewSkillTakesOverTheCooldown) {
    m_world.Record("storm", {{"Class", "TestStrike"}, {"skillMaxLevel", 9}, {"skillManaCost", 1000}});
    m_fighter.SetControllerId(0);  // nobody knows where the item was worn
    const unsigned ringId = m_world.Make<Item>("ring").GetObjectId();
    for (const char* name : {"spark", "storm"}) {
        m_skills.AddItemSkills(ringId, {Give(name)}, false);
        // Kept to compare addresses: without a controller the manager is expected to make another
        // object instead of reusing this one.
        const Skill* skill = m_worn[0];
        m_worn[0]->ReplaceCooldownTime(1000, 2000);
        m_world.Frame(100);
        m_skills.RemoveItemSkills(ringId);
        m_world.Frames(2, 100);
        m_skills.AddItemSkills(ringId, {Give(name)}, false);
        EXPECT_NE(m_worn[0], skill);
        // The cooldown runs on while the item is off: 1000 less one frame of 100 ms worn and two
        // unworn leaves 700. The total of 2000 passes over unchanged.
        EXPECT_EQ(m_worn[0]->GetCooldownRemaining(), 700) << name;
        EXPECT_EQ(m_worn[0]->GetCooldownTotal(), 2000);
    }
}

TEST_F(ItemSkillsTest, SkillsOfLostItemsGo) {
    Item& ring = m_world.Make<Item>("ring");
    m_skills.AddItemSkills(ring.GetObjectId(), {Give("spark")}, false);
    m_skills.RemoveItemSkills(ring.GetObjectId());
    EXPECT_EQ(m_skills.GetItemSkillCache().size(), 1);
    ObjectManager::DestroyObject(&ring);
    // The cache is looked at after another item has been put on, since that call is what clears
    // out entries whose item no longer exists.
    m_skills.AddItemSkills(m_world.Make<Item>("ring").GetObjectId(), {Give("shield")}, false);
    EXPECT_THAT(m_skills.GetItemSkillCache(), IsEmpty());
}

// The one behind it gets its number: what is still on its way would switch that off.
TEST_F(ItemSkillsTest, WhatIsOnEndsWithItsItemAlone) {
    const unsigned ringId = m_world.Make<Item>("ring").GetObjectId();
    const unsigned otherId = m_world.Make<Item>("ring").GetObjectId();
    m_skills.AddItemSkills(ringId, {Give("spark")}, false);
    m_skills.AddItemSkills(otherId, {Give("shield")}, false);
    // Both are fetched before the removal, after which m_worn[0] is the shield.
    Skill& spark = *m_worn[0];
    Skill& shield = *m_worn[1];
    for (const unsigned reference : {4096u, 4097u}) m_skills.SkillActiveStateUpdateCommand(reference, {.active = true});
    m_skills.RemoveItemSkills(ringId);
    // Sent after the renumbering and delivered by the next frame, when 4096 already belongs to the
    // shield.
    spark.SendActiveStateUpdate();
    m_world.Frame();
    EXPECT_EQ(GetReference(shield), 4096);
    EXPECT_TRUE(shield.GetActiveState().active);
    EXPECT_FALSE(spark.GetActiveState().active);
}

TEST_F(ItemSkillsTest, ASkillThatCastsItselfIsNotForTheHand) {
    const unsigned ringId = m_world.Make<Item>("ring").GetObjectId();
    m_skills.AddItemSkills(ringId, {Give("spark", "rage")}, true);
    EXPECT_THAT(m_skills.GetUISkillList(), IsEmpty());
    EXPECT_EQ(m_skills.GetUIItemSkillList().size(), 1);
    // The id is noted while the skill is worn, as the list is empty by the time the second check
    // needs it.
    const unsigned sparkId = m_worn[0]->GetObjectId();
    EXPECT_TRUE(m_skills.GetSkillServices()->IsAlreadyRegistered(0, sparkId));
    m_skills.RemoveItemSkills(ringId);
    EXPECT_FALSE(m_skills.GetSkillServices()->IsAlreadyRegistered(0, sparkId));
}

TEST_F(ItemSkillsTest, AReplacedAutoCastSkillGoesOffAllListsWithItsOwner) {
    m_world.Record(
        "storm",
        {{"Class", "Skill"}, {"skillMaxLevel", 9}, {"autoCastSkill", "spark"}, {"autoCastController", "rage"}});
    Item& ring = m_world.Make<Item>("ring");
    m_skills.AddItemSkills(ring.GetObjectId(), {Give("storm")}, false);
    const Skill* own = m_worn[0]->GetAutoCastSkill();
    ASSERT_TRUE(m_skills.IsOnActiveList(own));
    m_worn[0]->SetAutocastSkill(nullptr, "", false);
    EXPECT_FALSE(m_skills.IsOnActiveList(own));

    // A level that it gets while it is off puts its auto-cast skill on the list, too.
    m_skills.AddItemSkills(ring.GetObjectId(), {Give("shield")}, false);
    Item& other = m_world.Make<Item>("ring");
    m_fighter.SetControllerId(0);  // nobody knows where the item was worn, so the skill is made anew
    m_skills.AddItemSkills(other.GetObjectId(), {Give("storm")}, false);
    Skill& second = *m_worn[1];
    m_skills.RemoveItemSkills(other.GetObjectId());
    second.SetSkillLevel(1);
    own = second.GetAutoCastSkill();
    ASSERT_TRUE(m_skills.IsOnActiveList(own));
    ObjectManager::DestroyObject(&other);
    // An empty list is enough to make the manager drop what belonged to the destroyed ring, along
    // with its auto-cast skill.
    m_skills.AddItemSkills(ring.GetObjectId(), {}, false);
    EXPECT_FALSE(m_skills.IsOnActiveList(own));
    // Two updates follow the loss, in which a pointer left behind on a list could still be used.
    m_world.Frames(2);
}

}  // namespace
}  // namespace GAME
