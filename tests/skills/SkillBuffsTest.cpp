/*
 * Puts buffs and skills on one fighter and checks what his skill manager makes of them. Cast hands
 * a request to the manager's services, and a later frame carries it out, so the tests step the
 * world before they read a level through GetLevel. The first three tests follow a buff through
 * rival casts, its running out and the death of its bearer. The others read replicas from the
 * fighter's manager, set them on a second fighter's manager and compare the two.
 */
#include "game/skills/buffs/SkillBuff.h"
#include "game/skills/buffs/Skill_Modifier.h"
#include "tests/skills/SkillManagerFixture.h"

namespace GAME {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Who bears buffs, and others who cast them.
class SkillBuffsTest : public SkillManagerFixture {
protected:
    SkillBuffsTest() {
        m_world.Record("blessing", {{"Class", "SkillBuff"}, {"skillMaxLevel", 20}});
        m_world.Record("curse", {{"Class", "SkillBuff"}, {"skillMaxLevel", 20}});
        m_world.Record("stronger", {{"Class", "Skill_Modifier"}, {"skillMaxLevel", 20}});
        m_world.Frame();
    }

    // The buff can't be found until a frame has run, so a caller that wants its level must step
    // the world first.
    SkillBuffTransfer Cast(const std::string& name, unsigned level, unsigned casterId, int ms = 0) {
        const SkillBuffTransfer buff{.buffName = name, .level = level, .timeToLive = ms, .casterId = casterId};
        m_skills.GetSkillServices()->CreateUpdateSkillBuff(buff, {}, {});
        return buff;
    }
    // Looks the id up anew on each call, since a stronger cast may have put another object under
    // the same name.
    SkillBuff* Find(const std::string& name) {
        return ObjectManager::GetObject<SkillBuff>(m_skills.FindSkillId(name.c_str()));
    }
    // A level of 0 stands for no buff, which is unambiguous here because no test casts at level 0.
    unsigned GetLevel(const std::string& name) {
        const SkillBuff* buff = Find(name);
        return buff ? buff->GetCurrentLevel() : 0;
    }
};

TEST_F(SkillBuffsTest, TheStrongerOneStays) {
    const struct {
        unsigned casterId, level, levelAfter;
    } casts[] = {{1001, 3, 3}, {1002, 3, 3}, {1002, 5, 5}, {1001, 4, 5}, {1002, 2, 2}};
    // Level 3 from 1002 equals what is there, and his 5 then takes over. The 4 from 1001 is weaker
    // than another caster's 5 and is dropped, but the final 2 replaces the 5, since both come from
    // 1002.
    for (const auto& cast : casts) {
        Cast("blessing", cast.level, cast.casterId);
        m_world.Frame();
        EXPECT_EQ(GetLevel("blessing"), cast.levelAfter) << cast.casterId << " casts " << cast.level;
    }
    // Five casts by two casters must leave a single entry, not one for each caster.
    EXPECT_THAT(m_skills.GetUITempSkillList(), ElementsAre(Find("blessing")->GetObjectId()));
    EXPECT_FALSE(m_skills.IsSkillBuffActive("Blessing"));
}

TEST_F(SkillBuffsTest, AnEqualOneOnlyBeginsAnew) {
    Cast("blessing", 3, 1001, 1000);
    // Half of the 1000 ms pass before the second cast. The 15 frames after it bring the first cast
    // to 1250 ms but the second only to 750, so the buff lives on only if its time began anew.
    // Seven more frames make 1100 ms, and it ends.
    m_world.Frames(10, 50);
    const unsigned id = m_skills.FindSkillId("blessing");
    Cast("blessing", 3, 1001, 1000);
    m_world.Frames(15, 50);
    EXPECT_EQ(m_skills.FindSkillId("blessing"), id);
    // Without this the comparison above would also hold if both ids were 0.
    EXPECT_NE(id, 0);
    m_world.Frames(7, 50);
    EXPECT_EQ(m_skills.FindSkillId("blessing"), 0) << "its time is over";
    Cast("blessing", 3, 1001, 1000);
    m_world.Frame();
    EXPECT_EQ(GetLevel("blessing"), 3);
}

TEST_F(SkillBuffsTest, DeathEndsThemAndTheyCanBeCastAgainAfterwards) {
    m_world.Record("plague", {{"Class", "SkillBuff_Contageous"}, {"skillMaxLevel", 20}});
    Cast("blessing", 3, 1001);
    Cast("plague", 3, 1001);
    m_world.Frame();
    m_fighter.SubtractLife(1000, {}, true, false);
    Cast("curse", 3, 1001);  // never arrives
    m_world.Frames(5);
    ASSERT_FALSE(m_fighter.IsAlive());
    EXPECT_EQ(GetLevel("blessing"), 0);
    EXPECT_EQ(GetLevel("plague"), 3) << "the body can still infect others";
    Cast("blessing", 3, 1001);
    // Two requests were made since the deadly blow, the curse and this blessing, and no more than
    // one may be waiting.
    EXPECT_EQ(m_skills.GetSkillServices()->GetBuffList().size(), 1u);

    m_fighter.StartRespawn(m_fighter.GetCoords());
    m_fighter.StopRespawn();
    EXPECT_THAT(m_skills.GetBuffSkill(), IsEmpty()) << "or the plague would kill him again";
    // One buff was ended by death, one was lost on its way and one stayed on the body. None of the
    // three may leave anything behind that blocks a new cast.
    for (const char* name : {"blessing", "curse", "plague"}) {
        Cast(name, 3, 1001);
        m_world.Frame();
        EXPECT_EQ(GetLevel(name), 3) << name;
    }
}

TEST_F(SkillBuffsTest, BuffsTravelWithTheirModifiersAndCasters) {
    Character& caster = SpawnFighter();
    m_world.Record("shout", {{"Class", "Skill"}});
    unsigned masteryId = 0, parentId = 0;
    caster.GetSkillManager().CreateAndLoadSkill("shout", 1, Skill_Operation::None, masteryId, parentId);
    // The buff is made at once, without a frame. Two of the three modifiers are empty, so the copy
    // must end up with just one. The parent skill is given by name, and the caster has learned it
    // beforehand so that the name leads to an id.
    m_skills.CreateRemoveSkillBuff({.buffName = "blessing",
                                    .level = 3,
                                    .modifiers = {{}, {"stronger", 2}, {}},
                                    .timeToLive = 5000,
                                    .casterId = caster.GetObjectId(),
                                    .parentSkillName = "shout",
                                    .aura = false},
                                   false);
    Character& copy = SpawnFighter();
    std::vector<SkillBuffReplica> replicas;
    m_skills.GetSkillBuffReplica(replicas);
    for (int i = 0; i < 2; ++i) copy.GetSkillManager().SetSkillBuffReplica(replicas);  // the second replaces the first

    const SkillManager& copied = copy.GetSkillManager();
    ASSERT_EQ(copied.GetBuffSkill().size(), 1);
    const SkillBuff& buff = *copied.GetBuffSkill().begin()->second.buff;
    EXPECT_EQ(buff.GetCurrentLevel(), 3);
    EXPECT_TRUE(buff.GetActiveState().active);
    EXPECT_EQ(buff.GetCasterId(), caster.GetObjectId());
    EXPECT_EQ(buff.GetParentSkillId(), caster.GetSkillManager().FindSkillId("shout"));
    // No frame has run since the cast, so the whole time is still left.
    EXPECT_EQ(buff.TrackableRemainingTime(0), 5000);
    ASSERT_EQ(buff.GetModifiers().size(), 1);
    EXPECT_EQ(ObjectManager::GetObject<Skill_Modifier>(buff.GetModifiers()[0])->GetCurrentLevel(), 2);
}

TEST_F(SkillBuffsTest, SkillsTravelAndMissingOnesAreMade) {
    m_world.Record("own", {{"Class", "Skill"}, {"skillMaxLevel", 10}});
    m_world.Record("taught", {{"Class", "Skill"}, {"skillMaxLevel", 10}});
    m_world.Record("mastery", {{"Class", "Skill_Mastery"}, {"skillMaxLevel", 10}});
    unsigned masteryId = 0, parentId = 0;
    // The ids are carried from one call to the next, which is how "taught", learned after the
    // mastery, comes to belong to it.
    for (const char* name : {"own", "mastery", "taught"})
        m_fighter.GetSkillManager().CreateAndLoadSkill(name, 4, Skill_Operation::None, masteryId, parentId);
    m_world.Frame();

    SkillManager& copy = SpawnFighter().GetSkillManager();
    // Starts afresh, so that no id of the fighter's skills gets into the copy.
    masteryId = parentId = 0;
    copy.CreateAndLoadSkill("own", 1, Skill_Operation::None, masteryId, parentId);
    std::vector<SkillReplica> replicas;
    m_skills.GetSkillReplica(replicas);
    // No record has this name, so the copy must pass over it and stay at three skills.
    replicas.push_back({.recordName = "nothing", .state = {.level = 3}});
    copy.SetSkillReplica(replicas);
    ASSERT_EQ(copy.GetSkillList().size(), 3);
    for (const Skill* skill : copy.GetSkillList()) {
        EXPECT_EQ(skill->GetSkillLevel(), 4) << skill->GetObjectName();
        EXPECT_TRUE(skill->GetSkillState().enabled) << skill->GetObjectName();
    }
    // The third skill is "taught". Its mastery must be the copy's own object, not the fighter's.
    EXPECT_EQ(copy.GetSkillList()[2]->GetMasteryId(), copy.FindSkillId("mastery"));
}

TEST_F(SkillBuffsTest, ACopyDoesntHaveWhatWasTakenBack) {
    m_world.Record("given", {{"Class", "Skill"}, {"skillMaxLevel", 10}});
    SkillManager& copy = SpawnFighter().GetSkillManager();
    for (SkillManager* skills : {&m_fighter.GetSkillManager(), &copy}) {
        unsigned masteryId = 0, parentId = 0;
        skills->CreateAndLoadSkill("given", 1, Skill_Operation::None, masteryId, parentId);
    }
    // Takes the only level back from the fighter, while the copy still has its own. The replicas
    // must bring the copy down to 0 too, though the skill stays in its list.
    ASSERT_TRUE(m_skills.GetSkillList().back()->DecrementSkillLevel());
    m_world.Frame();

    std::vector<SkillReplica> replicas;
    m_skills.GetSkillReplica(replicas);
    copy.SetSkillReplica(replicas);
    EXPECT_EQ(copy.GetSkillList().back()->GetSkillLevel(), 0);
}

}  // namespace
}  // namespace GAME
