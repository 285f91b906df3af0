// From the start of a skill to what comes of it, with real clips and commands.
#include "game/character/SpecialCharHandler.h"
#include "game/skills/activated/SkillActivated.h"
#include "game/skills/buffs/SkillBuff.h"
#include "game/skills/buffs/Skill_Modifier.h"
#include "tests/skills/SkillManagerFixture.h"

namespace GAME {

// Puts its buff on the target.
class TestBlessing : public SkillActivated {
    GAME_CLASS(TestBlessing)

public:
    void ActivateNow(Character& caster, const Name&, unsigned targetId, const WorldVec3&) override {
        // The target is dereferenced without a check, so the id has to belong to an existing
        // Character. Record name and time are fixed here; only isDebuff differs between the casts
        // of the test.
        ApplyBuffOnTarget(caster, *ObjectManager::GetObject<Character>(targetId), "blessing", 5000, isDebuff, false);
    }
    bool isDebuff = false;
};
REGISTER_CLASS(TestBlessing, SkillActivated)

namespace {

class AttackRoadTest : public SkillManagerFixture {
protected:
    // Hands the events of a character's clips to the skill that it uses.
    struct ClipEvents final : SpecialCharHandler {
        // Both have to be filled in before the first event of a clip, since each event is passed
        // on with whatever they hold at that moment.
        unsigned reference = 0, targetId = 0;
        void Update(Character&, int) override {}
        void AnimationCallback(Character& character, const Name& event) override {
            character.HandleSkillAnimationCallback(event, reference, targetId, {});
        }
        void PhysicsStep(Character&, PhysicsSystem2&) override {}
    };
};

TEST_F(AttackRoadTest, ABlowLandsAtEachHitOfItsClipAndIsPaidOnce) {
    m_world.Record("rules", {{"probabilityToHitEquation", "100"}, {"normalPTHEquation", "1"}, {"pthThreshold1", 1000}});
    // At 30 frames a second, frame 10 comes after about 333 ms and frame 20 after about 667 ms. In
    // steps of 100 ms the first hit thus falls between 300 and 600 ms, the second after 600 ms.
    m_world.Record("clips/swing.anm", {{"length", 30},
                                       {"frameRate", 30},
                                       {"callbackNames", {"RightHandHit", "LeftHandHit"}},
                                       {"callbackFrames", {10, 20}}});
    m_world.Record("striker", {{"Class", "Character"},
                               {"characterMana", 100},
                               {"myFaction", "survivors"},
                               {"unarmedAttackAnimation1", "clips/swing.anm"}});
    m_world.Record("beast", {{"Class", "Character"}, {"characterLife", 500}, {"combatManagerRecord", "rules"}});
    m_world.Record("blow", {{"Class", "Skill_AttackWeapon"},
                            {"skillMaxLevel", 1},
                            {"skillManaCost", 10},
                            {"skillCooldownTime", 3},
                            {"offensiveFireMin", 20}});
    auto& striker = m_world.Spawn<Character>("striker", {200, 0, 200});
    auto& beast = m_world.Spawn<Character>("beast", {200, 0, 201});
    SkillManager& skills = striker.GetSkillManager();
    skills.SetAsControllingManager();
    unsigned masteryId = 0, parentId = 0;
    skills.CreateAndLoadSkill("blow", 1, Skill_Operation::None, masteryId, parentId);
    m_world.Frames(2);

    auto events = std::make_unique<ClipEvents>();
    // The reference is kept in a local as well, because events is null once it has been moved into
    // the striker, and StartSkill below needs the number twice.
    const unsigned reference = events->reference = skills.GetSkillReferenceNumber(skills.FindSkillId("blow"));
    events->targetId = beast.GetObjectId();
    striker.AddSpecialHandler(std::move(events));
    const auto getLoss = [&] { return beast.GetLifeLimit() - beast.GetCurrentLife(); };

    ASSERT_TRUE(striker.StartSkill(reference, beast.GetObjectId(), {}, 1, {}));
    m_world.Frames(3, 100);
    EXPECT_EQ(getLoss(), 0);
    m_world.Frames(3, 100);
    EXPECT_FLOAT_EQ(getLoss(), 20);
    // Now 1200 ms have passed, more than the whole clip of 1000 ms, so a third hit or a repeated
    // clip would show as a loss above 40.
    m_world.Frames(6, 100);
    EXPECT_FLOAT_EQ(getLoss(), 40);
    // The cost of 10 is taken from 100 once; paid at each hit, it would leave 80.
    EXPECT_FLOAT_EQ(striker.GetCurrentMana(), 90);
    // Only 1.2 of the 3 seconds of cooldown are over, and 90 mana would pay for another blow, so
    // the cost cannot be what refuses it.
    EXPECT_FALSE(striker.StartSkill(reference, beast.GetObjectId(), {}, 1, {})) << "it cools down";
}

TEST_F(AttackRoadTest, ABuffCarriesLevelsAndModifiersOfItsSkill) {
    m_world.Record("blessing", {{"Class", "SkillBuff"}, {"skillMaxLevel", 5}});
    auto& skill = Learn<TestBlessing>("bless", {{"Class", "TestBlessing"}, {"skillMaxLevel", 5}}, 3);
    m_world.Record("longer", {{"Class", "Skill_Modifier"}, {"skillMaxLevel", 5}});
    // The id of the blessing as parent ties the modifier to that skill. Their levels, 3 and 2,
    // differ so that a mix-up would be noticed below.
    unsigned masteryId = 0, parentId = skill.GetObjectId();
    m_skills.CreateAndLoadSkill("longer", 2, Skill_Operation::None, masteryId, parentId);
    m_world.Frame();

    // Each pass has a bearer of its own, so the buff from the first pass cannot satisfy the checks
    // of the second.
    for (const bool isDebuff : {false, true}) {
        Character& bearer = SpawnFighter({100, 0, 100});
        m_world.Frame();
        skill.isDebuff = isDebuff;
        // Called directly instead of through StartSkill, so no clip has to play before the buff is
        // put on.
        skill.ActivateNow(m_fighter, Name::noName, bearer.GetObjectId(), {});
        m_world.Frame();
        const auto& buffs = bearer.GetSkillManager().GetBuffSkill();
        ASSERT_TRUE(buffs.contains("blessing"));
        const SkillManager::BuffEntry& entry = buffs.at("blessing");
        EXPECT_EQ(entry.buff->GetCurrentLevel(), 3u);
        EXPECT_EQ(entry.buff->GetCasterId(), m_fighter.GetObjectId());
        EXPECT_EQ(entry.buff->GetParentSkillId(), skill.GetObjectId());
        // An assertion rather than an expectation, because the next line dereferences the
        // modifier.
        ASSERT_TRUE(entry.modifiers[0]);
        EXPECT_EQ(entry.modifiers[0]->GetCurrentLevel(), 2u);
        EXPECT_EQ(bearer.IsUnderAttack(), isDebuff);
    }
}

}  // namespace
}  // namespace GAME
