/*
 * Follows an attack from the order through the blow to the end of its clip, and checks which later
 * attacks may break it off. Orders go through the character's mind, which hands them to its action
 * handler. The action starts the skill, the skill plays the clip, and the clip's callback brings
 * the blow back to the skill, which notes the target. A skill has to be learned first, because an
 * attack names it by its reference number.
 */
#include "game/character/AnimationSet.h"
#include "game/character/actions/CharacterActions.h"
#include "game/skills/activated/SkillActivated.h"
#include "game/skills/manager/SkillManager.h"
#include "tests/character/ActingFixture.h"

namespace GAME {

using testing::ElementsAre;
using testing::IsEmpty;
using enum CharacterActionPermission;

// Counts what it strikes.
class Slash : public SkillActivated {
    GAME_CLASS(Slash)
public:
    void Load(const LoadTable& record) override {
        // The base class loads first, then the two values that decide about interruption, so a
        // test can vary them by record alone.
        SkillActivated::Load(record);
        m_group = record.GetInt("group");
        m_isChanneled = record.GetBool("channeled");
    }
    bool StartAction(Character& character, unsigned, const WorldVec3&, unsigned, const TargetLeadingData&) override {
        // The stop comes while the action is still starting, and the skill then asks for a clip
        // all the same. The action has to notice that it was ended from within.
        if (stopsItself) character.CharacterStop();
        return character.PlayClip(AnimationSet_Type::Attack, 1, false);
    }
    void HitAction(Character&, const Name&, unsigned targetId, const WorldVec3&) override {
        struck.push_back(targetId);
    }
    int GetSkillGroup() const override { return m_group; }
    bool IsChanneled() const override { return m_isChanneled; }

    std::vector<unsigned> struck;
    bool stopsItself = false;

private:
    int m_group = 0;
    bool m_isChanneled = false;
};
REGISTER_CLASS(Slash, SkillActivated)

class AttackActionTest : public ActingFixture {
protected:
    AttackActionTest() {
        // The waits in the tests lie around these frames: no blow at 400 ms, one blow by 900 ms,
        // interruption allowed at 800 ms, and the clip over by 1200 ms. Whoever changes the length
        // or the frames must move the waits too.
        m_world.Record(
            GetClipFile("Attack"),
            {{"length", 30}, {"callbackNames", {"RightHandHit", "AllowInterrupt"}}, {"callbackFrames", {15, 21}}});
        m_character = &Spawn({}, {"Attack", "AttackIdle"});
        // Two metres towards negative z, so that the turn to the target can be read from the
        // forward vector.
        m_target = &Spawn({}, {}, TestWorld::kMiddle + Vec3{0, 0, -2});
        m_mind = &GiveMind(*m_character);
        m_character->GetSkillManager().SetAsControllingManager();
    }

    // Its reference number.
    unsigned Learn(LoadTable record, unsigned level = 1) {
        // A running number makes each name unique, so that the same record can be learned several
        // times as separate skills.
        const std::string name = "slash" + std::to_string(++m_numSkills);
        m_world.Record(name, std::move(record));
        unsigned masteryId = 0, parentId = 0;
        SkillManager& skills = m_character->GetSkillManager();
        skills.CreateAndLoadSkill(name.c_str(), level, Skill_Operation::Skill, masteryId, parentId);
        m_world.Frame();  // a command enables it
        return skills.GetSkillReferenceNumber(skills.FindSkillId(name.c_str()));
    }
    Slash& GetSkill(unsigned reference) const {
        // Works only for a reference that Learn returned, since the object is dereferenced
        // unchecked. Invented numbers such as 4711 may go to MakeAttack, but not here.
        return *ObjectManager::GetObject<Slash>(m_character->GetSkillManager().GetSkillIdFromReference(reference));
    }
    AttackAction* MakeAttack(unsigned reference) const {
        // The caller has to see to the new action: either the mind takes it over, or the test
        // wraps it in a unique_ptr when it is only asked about.
        return new AttackAction(m_character->GetObjectId(), m_target->GetObjectId(), m_target->GetCoords(), reference,
                                1, {});
    }
    bool IsAttacking() const { return m_character->GetActionHandler().IsActive(); }

    Character *m_character, *m_target;
    ControllerCombat* m_mind;

private:
    int m_numSkills = 0;
};

TEST_F(AttackActionTest, LastsAsLongAsItsClip) {
    const unsigned slash = Learn({{"Class", "Slash"}, {"skillMaxLevel", 1}});
    m_mind->HandleAction(MakeAttack(slash));
    EXPECT_EQ(m_character->GetActionState(), ActionState::Attack);
    unsigned targetId, skillId;
    WorldVec3 place;
    m_character->GetCurrentAttackTarget(targetId, place, skillId);
    EXPECT_EQ(targetId, m_target->GetObjectId());
    EXPECT_EQ(skillId, GetSkill(slash).GetObjectId());

    m_world.Frames(4, 100);
    EXPECT_THAT(GetSkill(slash).struck, IsEmpty());
    // 900 ms have passed by now. The list must hold the target once, so a second blow from the
    // same clip would fail here as well.
    m_world.Frames(5, 100);
    EXPECT_THAT(GetSkill(slash).struck, ElementsAre(m_target->GetObjectId()));
    EXPECT_EQ(GetClip(*m_character), "Attack");
    EXPECT_LT(m_character->GetCoords().GetForward().z, -0.9f) << "it has turned to its target";
    m_world.Frames(3, 100);
    EXPECT_EQ(GetClip(*m_character), "AttackIdle");
    // The end of the attack must also clear the current target, or others would go on reading the
    // old one.
    m_character->GetCurrentAttackTarget(targetId, place, skillId);
    EXPECT_EQ(targetId, 0u);
}

TEST_F(AttackActionTest, AnAttackThatDoesntStartStrikesNobody) {
    const unsigned slash = Learn({{"Class", "Slash"}, {"skillMaxLevel", 1}});
    // Level 0 gives the skill a reference number without making it usable.
    const unsigned unlearned = Learn({{"Class", "Slash"}, {"skillMaxLevel", 1}}, 0);
    m_mind->HandleAction(MakeAttack(slash));
    m_world.Frames(2, 100);
    m_mind->HandleAction(MakeAttack(unlearned));
    EXPECT_FALSE(IsAttacking());
    // Stands for a late callback from the first attack's clip, which was 200 ms old when the
    // second order came. It must not be credited to the skill that failed to start.
    m_character->AnimationCallback(0, "RightHandHit");
    EXPECT_THAT(GetSkill(unlearned).struck, IsEmpty()) << "the blow belongs to the clip before";

    m_target->SetLifeState(LifeState::Dead);
    m_mind->HandleAction(MakeAttack(slash));
    EXPECT_FALSE(IsAttacking());
    m_mind->HandleAction(MakeAttack(4711));
    EXPECT_FALSE(IsAttacking());
}

TEST_F(AttackActionTest, ASkillMayStopItsOwnAttack) {
    const unsigned slash = Learn({{"Class", "Slash"}, {"skillMaxLevel", 1}});
    GetSkill(slash).stopsItself = true;
    m_mind->HandleAction(MakeAttack(slash));
    EXPECT_FALSE(IsAttacking());
    EXPECT_EQ(m_character->GetActionState(), ActionState::ForcedStop);
}

TEST_F(AttackActionTest, OtherSkillsMayBreakItOffLate) {
    const unsigned running = Learn({{"Class", "Slash"}, {"skillMaxLevel", 1}, {"group", 1}});
    // Early means right after the start, late means after the clip has allowed interruption. The
    // running skill is refused at both times. A skill of another group, 0 included, may break in
    // late, while one of the same group has to wait. The channeled skill waits although its group
    // is 0, so being channeled outweighs the group. An unknown skill waits too.
    const struct {
        unsigned skill;
        CharacterActionPermission early, late;
    } kCases[] = {
        {running, Refuse, Refuse},
        {Learn({{"Class", "Slash"}, {"skillMaxLevel", 1}, {"group", 2}}), Wait, Interrupt},
        {Learn({{"Class", "Slash"}, {"skillMaxLevel", 1}, {"group", 0}}), Wait, Interrupt},
        {Learn({{"Class", "Slash"}, {"skillMaxLevel", 1}, {"group", 1}}), Wait, Wait},
        {Learn({{"Class", "Slash"}, {"skillMaxLevel", 1}, {"channeled", true}}), Wait, Wait},
        {4711, Wait, Wait},
    };
    const std::unique_ptr<AttackAction> waiting(MakeAttack(4712));
    // The mind owns the attack after HandleAction, and the pointer is good only while it runs. The
    // late round comes at 800 ms, before the clip ends.
    AttackAction* attack = MakeAttack(running);
    m_mind->HandleAction(attack);
    for (const bool isLate : {false, true}) {
        if (isLate) m_world.Frames(8, 100);
        for (const auto& [skill, early, late] : kCases) {
            const std::unique_ptr<AttackAction> next(MakeAttack(skill));
            EXPECT_EQ(attack->QueryActionPermission(next.get(), nullptr), isLate ? late : early)
                << next->ToString() << (isLate ? " late" : " early");
        }
        // This skill alone gets Wait in both rounds, so the refusal can come only from the attack
        // that is waiting already.
        const std::unique_ptr<AttackAction> next(MakeAttack(kCases[3].skill));
        EXPECT_EQ(attack->QueryActionPermission(next.get(), waiting.get()), Refuse) << "one attack waits already";
    }
}

}  // namespace GAME
