/*
 * Checks that the skills of a player survive saving, loading and streaming. Some tests write with
 * the manager itself and read into a second fighter; others build blocks by hand as the versions 1
 * to 4 had them, or damaged ones. The reading manager has to know its skills already, since the
 * data only names them and sets their state. The block is written and read in a fixed order of
 * fields, so each test also cares about where the reading stops.
 */
#include "engine/data/CheckedStream.h"
#include "engine/data/IOStream.h"
#include "game/items/Item.h"
#include "game/items/equipment/ItemSkillAugment.h"
#include "game/skills/buffs/Skill_Mastery.h"
#include "tests/skills/SkillManagerFixture.h"

namespace GAME {
namespace {

using testing::ElementsAre;

// A block of the player's file, as one version writes it.
struct SavedBlock {
    // ReadInto opens the block with the same number 8, so both have to change together.
    explicit SavedBlock(unsigned version) : version(version) { writer.BeginBlock(8); }

    // Writes one skill field by field. The order and the version checks have to match what
    // ReadProperties reads, as the data carries no field names and one missing value would shift
    // all that follow.
    void AddSkill(const std::string& name, unsigned level, const std::string& autoCast = "",
                  const std::string& controller = "") {
        writer.WriteString(name);
        writer.WriteUInt32(level);
        writer.WriteBool(true);
        if (version >= 3) {
            writer.WriteUInt32(2);   // devotion level
            writer.WriteUInt32(50);  // experience
        }
        writer.WriteUInt32(0);
        writer.WriteBool(true);
        writer.WriteBool(false);
        if (version >= 2) {
            writer.WriteString(autoCast);
            writer.WriteString(controller);
        }
    }
    // The first number, 3, is what GetMasteriesAllowed returns after loading. Version 1 ends after
    // two numbers; the third came with version 2.
    void AddPoints() {
        for (const unsigned number : {3, 4}) writer.WriteUInt32(number);
        if (version >= 2) writer.WriteUInt32(5);
    }
    // What reading leaves of it; false: damaged.
    bool ReadInto(SkillManager& skills, size_t cut = 0) {
        // A block may be closed only once, but the test for damage reads the same one many times
        // with different cuts.
        if (!isClosed) writer.EndBlock();
        isClosed = true;
        CheckedReader reader;
        const auto data = writer.GetData();
        reader.OpenMemory(data.data(), data.size() - cut);
        reader.BeginBlock(8);
        skills.ReadProperties(reader, version);
        if (reader.HasFailed()) return false;
        // Read directly behind the properties: a wrong value here means that ReadProperties took
        // too much or too little.
        next = reader.ReadUInt32();
        return true;
    }

    unsigned version;
    CheckedWriter writer;
    bool isClosed = false;
    uint32_t next = 0;  // after what was read
};

class SkillManagerSaveTest : public SkillManagerFixture {
protected:
    SkillManagerSaveTest() {
        m_world.Record("mastery", {{"Class", "Skill_Mastery"}, {"skillMaxLevel", 50}});
        m_world.Record("blow", {{"Class", "Skill"}, {"skillMaxLevel", 12}});
        m_world.Record("shout", {{"Class", "Skill"}, {"skillMaxLevel", 12}});
        m_world.Record("comet", {{"Class", "TestStrike"},
                                 {"skillMaxLevel", 1},
                                 {"skillExperienceLevels", {100, 200, 300}},
                                 {"skillTemplates", "blow"},
                                 {"templateAutoCast", "rage"}});
        m_world.Record("rage", {{"triggerType", "HitByEnemy"}, {"targetType", "Self"}});
        m_world.Record("spark", {{"Class", "Skill"}, {"skillMaxLevel", 1}});
        m_world.Record("ring", {{"Class", "Item"}});
        Teach(m_skills);
    }

    // Gives a manager the skills that a save can refer to. It has to come before ReadProperties,
    // because a name that the manager doesn't have is skipped and logged.
    static void Teach(SkillManager& skills, unsigned level = 0) {
        unsigned masteryId = 0, parentId = 0;
        for (const char* name : {"mastery", "blow", "shout"})
            skills.CreateAndLoadSkill(name, level, Skill_Operation::None, masteryId, parentId);
        // Creating the mastery leaves its id here for the skills after it. Set back to 0 so that
        // comet doesn't belong to the mastery.
        masteryId = 0;
        skills.CreateAndLoadSkill("comet", 0, Skill_Operation::Effect, masteryId, parentId);
    }
    // Makes a new ring and a new spark at each call, so two fighters never share the skill object.
    // The result is the first item skill of the manager.
    Skill& PutOnRing(SkillManager& skills) {
        const ItemSkillInfo spark{
            .skillName = "spark", .level = 1, .skillId = m_world.Make<Skill>("spark").GetObjectId()};
        skills.AddItemSkills(m_world.Make<Item>("ring").GetObjectId(), {spark}, false);
        return *skills.GetItemSkillList().front();
    }
};

TEST_F(SkillManagerSaveTest, SkillsComeOutAsTheyWentIn) {
    Get("mastery").SetSkillLevel(7);
    Get("blow").SetSkillLevel(3);
    Get("comet").SetSkillLevel(1);
    Get("comet").SetDevotionLevel(2);
    Get("comet").AddExperience(150);
    Get("blow").SetAutocastSkill(&Get("comet"), "rage", false);
    PutOnRing(m_skills).SetAutocastSkill(&Get("shout"), "rage", false);
    m_skills.DebugIncrementMasteriesAllowed();
    m_skills.UseReclamationPoints(4);
    m_skills.UseDevotionReclamationPoints(2);
    CheckedWriter writer;
    m_skills.WriteProperties(writer);

    Character& loaded = SpawnFighter();
    SkillManager& skills = loaded.GetSkillManager();
    Teach(skills);
    // The ring has to be on before the load, or the saved link of its skill would find nothing to
    // attach to.
    const Skill& spark = PutOnRing(skills);
    CheckedReader reader;
    reader.OpenMemory(writer.GetData().data(), writer.GetData().size());
    skills.ReadProperties(reader, 5);
    EXPECT_FALSE(reader.HasFailed());
    // Nothing may be left over: together with the flag for failure this shows that writing and
    // reading agree on every field.
    EXPECT_EQ(reader.GetBytesLeft(), 0);

    const auto get = [&](const char* name) { return ObjectManager::GetObject<Skill>(skills.FindSkillId(name)); };
    for (const char* name : {"mastery", "blow", "shout", "comet"})
        EXPECT_EQ(get(name)->GetSkillLevel(), Get(name).GetSkillLevel()) << name;
    EXPECT_EQ(get("comet")->GetDevotionLevel(), 2);
    EXPECT_EQ(get("comet")->GetDevotionExperience(), 150);
    EXPECT_EQ(get("blow")->GetAutoCastSkill(), get("comet"));
    EXPECT_EQ(get("blow")->GetAutoCastControllerName(), "rage");
    // The link has to be restored on both sides: blow casts comet, and comet knows blow as its
    // parent.
    EXPECT_EQ(get("comet")->GetDevotionParent(), get("blow")->GetObjectId());
    EXPECT_EQ(spark.GetAutoCastSkill(), get("shout"));
    EXPECT_EQ(skills.GetMasteriesAllowed(), 1);

    CheckedWriter again;
    skills.WriteProperties(again);
    // Compares sizes only, which shows that no entry was lost or doubled on the way. The values
    // are checked above.
    EXPECT_EQ(again.GetData().size(), writer.GetData().size());
}

TEST_F(SkillManagerSaveTest, ASkillThatTheRecordGivesStaysUnlearned) {
    SkillManager& skills = SpawnFighter().GetSkillManager();
    Teach(skills, 1);
    const auto getLevel = [](const SkillManager& of, const char* name) {
        return ObjectManager::GetObject<Skill>(of.FindSkillId(name))->GetSkillLevel();
    };
    // The fighter is taught at level 1 and then loses it. The 0 has to be saved too, or the
    // loading side would keep the 1 that it was taught.
    ObjectManager::GetObject<Skill>(skills.FindSkillId("blow"))->SetSkillLevel(0);
    CheckedWriter writer;
    skills.WriteProperties(writer);
    SkillManager& loaded = SpawnFighter().GetSkillManager();
    Teach(loaded, 1);
    CheckedReader reader;
    reader.OpenMemory(writer.GetData().data(), writer.GetData().size());
    loaded.ReadProperties(reader, 5);
    EXPECT_EQ(getLevel(loaded, "blow"), 0);
    EXPECT_EQ(getLevel(loaded, "shout"), 1);
}

TEST_F(SkillManagerSaveTest, OlderVersionsHaveLessToSay) {
    for (unsigned version = 1; version <= 4; ++version) {
        SavedBlock block(version);
        block.writer.WriteUInt32(2);
        block.AddSkill("comet", 1);
        block.AddSkill("blow", 3, "comet", "rage");
        block.AddPoints();
        // From version 3 on, a list of links for item skills follows: the skill, what it casts and
        // the controller. No ring is worn here, so the entry can't be applied, but it still has to
        // be read to get to the 77.
        if (version >= 3) {
            block.writer.WriteUInt32(1);
            for (const char* text : {"spark", "comet", "rage"}) block.writer.WriteString(text);
        }
        block.writer.WriteUInt32(77);  // not the block's

        Character& loaded = SpawnFighter();
        SkillManager& skills = loaded.GetSkillManager();
        Teach(skills);
        EXPECT_TRUE(block.ReadInto(skills)) << version;
        EXPECT_EQ(block.next, 77u) << version;
        const auto get = [&](const char* name) { return ObjectManager::GetObject<Skill>(skills.FindSkillId(name)); };
        EXPECT_EQ(get("blow")->GetSkillLevel(), 3) << version;
        // What a version didn't write keeps its start value: no devotion level before 3, no linked
        // skill before 2.
        EXPECT_EQ(get("comet")->GetDevotionLevel(), version >= 3 ? 2 : 0) << version;
        EXPECT_EQ(get("blow")->GetAutoCastSkill(), version >= 2 ? get("comet") : nullptr) << version;
        EXPECT_EQ(skills.GetMasteriesAllowed(), 3) << version;
    }
}

TEST_F(SkillManagerSaveTest, LevelsThatASkillNoLongerHasAreGivenBack) {
    Get("mastery");
    // Level is what blow has after loading. Its maximum is 12, so 14 gives back 2, and with shout
    // at 13 one more, 3 in all. Neither a mastery above its 50 nor an unknown skill gives points
    // back. Two levels of ~0u would overflow the sum, which stops at 2147483647, the largest int.
    const struct {
        std::vector<std::pair<std::string, unsigned>> skills;
        int level;
        unsigned points;
    } cases[] = {
        {{{"blow", 14}}, 12, 2},   {{{"blow", 12}}, 12, 0},  {{{"blow", 14}, {"shout", 13}}, 12, 3},
        {{{"mastery", 60}}, 0, 0}, {{{"whisper", 5}}, 0, 0}, {{{"blow", ~0u}, {"shout", ~0u}}, 12, 2147483647}};
    for (const auto& c : cases) {
        Character& loaded = SpawnFighter();
        Teach(loaded.GetSkillManager());
        SavedBlock block(1);
        block.writer.WriteUInt32(static_cast<uint32_t>(c.skills.size()));
        for (const auto& [name, level] : c.skills) block.AddSkill(name, level);
        block.AddPoints();
        EXPECT_TRUE(block.ReadInto(loaded.GetSkillManager()));
        const unsigned blowId = loaded.GetSkillManager().FindSkillId("blow");
        EXPECT_EQ(ObjectManager::GetObject<Skill>(blowId)->GetSkillLevel(), c.level) << c.skills[0].first;
        EXPECT_EQ(loaded.GetSkillPoints(), c.points) << c.skills[0].first;
    }
    EXPECT_TRUE(m_world.HasLogged("fighter no longer has the skill whisper"));
}

TEST_F(SkillManagerSaveTest, DamageIsNoticed) {
    SavedBlock endless(5);
    // Claims a billion skills where one follows. Reading has to fail at the end of the data
    // instead of going through the whole count.
    endless.writer.WriteUInt32(1000000000);
    endless.AddSkill("blow", 3);
    EXPECT_FALSE(endless.ReadInto(m_skills));
    // The versions on either side of the known 1 to 5. Twenty zeros are plenty to read, so the
    // failure comes from the number and not from a lack of data.
    for (const unsigned version : {0u, 6u}) {
        SavedBlock unknown(version);
        for (int i = 0; i < 20; ++i) unknown.writer.WriteUInt32(0);
        EXPECT_FALSE(unknown.ReadInto(m_skills)) << version;
    }
    SavedBlock block(5);
    block.writer.WriteUInt32(1);
    block.AddSkill("blow", 3);
    block.AddPoints();
    block.writer.WriteUInt32(0);
    // The whole block has to load first, otherwise the failures below would prove nothing about
    // the cuts.
    ASSERT_TRUE(block.ReadInto(m_skills));
    constexpr size_t kCheckValue = 4;
    const size_t length = block.writer.GetData().size() - 12;  // without id, length and key
    // Cuts of up to 4 bytes would take only the check value behind the properties, so the loop
    // starts at 5. It ends while the 12 bytes at the front and at least one more are left.
    for (size_t cut = kCheckValue + 1; cut < length; ++cut) EXPECT_FALSE(block.ReadInto(m_skills, cut)) << cut;
}

TEST_F(SkillManagerSaveTest, HostsStreamSkillsByName) {
    Get("blow").SetSkillLevel(3);
    Get("comet").SetDevotionLevel(2);  // without points of its own
    m_skills.DebugIncrementMasteriesAllowed();
    // Without text the stream writes; made from text, as below, it reads.
    PropertyStream written;
    m_skills.StreamProperties(&written);
    // comet has a devotion level but no learned level, so it is left out of the stream.
    EXPECT_EQ(written.GetText().find("comet"), std::string::npos);

    SkillManager& skills = SpawnFighter().GetSkillManager();
    Teach(skills);
    PropertyStream read(written.GetText());
    skills.StreamProperties(&read);
    EXPECT_EQ(ObjectManager::GetObject<Skill>(skills.FindSkillId("blow"))->GetSkillLevel(), 3);
    EXPECT_EQ(skills.GetMasteriesAllowed(), 1);
}

}  // namespace
}  // namespace GAME
