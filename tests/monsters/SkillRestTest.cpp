// The skills of a monster rest while they have nothing to do, and nobody can tell.
#include <functional>

#include "game/character/CharacterBio.h"
#include "game/player/PetPen.h"
#include "game/skills/attacks/Skill_AttackWeapon.h"
#include "tests/monsters/FightingFixture.h"

namespace GAME {

// Its base class may rest, and it doesn't say that it may too.
class CountingBite : public Skill_AttackWeapon {
    GAME_CLASS(CountingBite)
public:
    // The base class does its work first, so the count and the hook come after the bite's own
    // update.
    void Update(Character& character, int elapsedMs) override {
        Skill_AttackWeapon::Update(character, elapsedMs);
        ++numUpdates;
        // The hook is taken out of the member before it runs, so it fires for one update and may
        // even set a new hook without destroying itself while it runs.
        if (onUpdate) std::exchange(onUpdate, {})();
    }
    void OnMoved() override { ++numMoves; }

    int numUpdates = 0, numMoves = 0;
    std::function<void()> onUpdate;
};
REGISTER_CLASS(CountingBite, Skill_AttackWeapon)

class SkillRestTest : public FightingFixture {
protected:
    SkillRestTest() {
        m_world.Record("counter", {{"Class", "CountingBite"}, {"skillMaxLevel", 1}});
        m_world.Record("spit", {{"Class", "Skill_AttackProjectile"}, {"skillMaxLevel", 1}, {"skillManaCost", 30}});
        m_world.Record("command", {{"Class", "Skill_PetAttack"}, {"skillMaxLevel", 1}});
        m_world.Record("hide", {{"Class", "Skill_Passive"}, {"skillMaxLevel", 1}});
        Entries record{{"characterMana", 100}};
        // Numbering starts at 2, so nothing here claims skillName1. A skill's level must carry the
        // same number as its name, hence the increment in the second use: "spit" gets skillName3
        // and skillLevel3.
        for (int number = 2; const char* skill : {"counter", "spit", "command", "hide"}) {
            record.emplace_back("skillName" + std::to_string(number), skill);
            record.emplace_back("skillLevel" + std::to_string(number++), "1");
        }
        m_monster = &SpawnFighter({}, 0, record);
        m_world.Frames(5);
    }

    template <class T = Skill>
    T& Get(const char* record) const {
        return *ObjectManager::GetObject<T>(GetSkill(*m_monster, record));
    }
    SkillManager& GetSkills() const { return m_monster->GetSkillManager(); }

    Monster* m_monster;
};

TEST_F(SkillRestTest, AllRestButASkillWithAnUpdateOfItsOwn) {
    EXPECT_THAT(GetSkills().GetRestingSkills(),
                testing::ElementsAre(&Get("bite"), &Get("spit"), &Get("command"), &Get("hide")));
    auto& counter = Get<CountingBite>("counter");
    // The frames run by the constructor have already been counted.
    counter.numUpdates = counter.numMoves = 0;
    m_world.Frames(3);
    GetSkills().Moved();
    EXPECT_EQ(counter.numUpdates, 3);
    EXPECT_EQ(counter.numMoves, 1);
}

TEST_F(SkillRestTest, TheNextUpdateSeesWhatHasHappenedToARestingSkill) {
    using enum Skill_UseQuery;
    Skill& spit = Get("spit");
    // This is one less than the 30 that the spit costs.
    const auto drain = [&] { m_monster->GetBio().SetCurrentMana(29); };
    const auto refill = [&] { m_monster->GetBio().SetCurrentMana(100); };
    // Each case is followed by one update of 20 ms. A cooldown of 50 then has 30 left and still
    // holds, while one of 20 ends within that update. In the last case the mana goes during the
    // counter's update, so the spit has to judge it at its own turn and not before the pass
    // begins.
    const struct {
        const char* what;
        std::function<void()> happen;
        Skill_UseQuery reason;
    } cases[] = {
        {"a cooldown", [&] { spit.ReplaceCooldownTime(50, 0); }, CoolingDown},
        {"a cooldown that the update ends", [&] { spit.ReplaceCooldownTime(20, 0); }, Available},
        {"a lack of mana", drain, NotEnoughMana},
        {"a lack that was seen and is over", [&] { drain(), spit.SetAvailability(*m_monster, false, false), refill(); },
         Available},
        {"being disabled", [&] { spit.SetDisabled(); }, Available},
        {"a skill before it takes mana", [&] { Get<CountingBite>("counter").onUpdate = drain; }, NotEnoughMana},
    };
    for (const auto& [what, happen, reason] : cases) {
        // Unless the spit is at rest, the case shows nothing about waking it.
        ASSERT_THAT(GetSkills().GetRestingSkills(), testing::Contains(&spit)) << what;
        happen();
        GetSkills().Update(20);
        EXPECT_EQ(spit.GetReason(), reason) << what;
        EXPECT_EQ(spit.IsSkillEnabled(), reason == Available) << what;
        refill();
        // The longest cooldown has 30 ms left here, which two frames of 20 ms use up. The others
        // let the spit go back to rest for the next case.
        m_world.Frames(6);
        EXPECT_TRUE(spit.IsSkillEnabled()) << what;
    }
}

TEST_F(SkillRestTest, APetWakesTheSkillThatCommandsIt) {
    Monster& pet = SpawnFighter({}, 3);
    // The pet joins without being registered, so the command still finds nothing to act on until
    // AddPet below.
    pet.JoinMe(m_monster->GetObjectId(), -1, false, /*suppressRegistration=*/true);
    m_world.Frames(5);
    EXPECT_EQ(Get("command").GetReason(), Skill_UseQuery::NothingToActOn);
    m_monster->GetPetPen().AddPet(pet.GetObjectId(), 0, 0);
    GetSkills().Update(20);
    EXPECT_EQ(Get("command").GetReason(), Skill_UseQuery::Available);
}

TEST_F(SkillRestTest, NoSkillTakesOverTheRestOfOneThatLeavesTheList) {
    auto& counter = Get<CountingBite>("counter");
    counter.numUpdates = 0;
    // The bite leaves the list from inside the counter's update, in the middle of a pass over the
    // skills.
    counter.onUpdate = [&] { GetSkills().RemoveFromActiveList(&Get("bite")); };
    Get("command").ReplaceCooldownTime(100, 0);
    m_world.Frames(4);
    EXPECT_EQ(counter.numUpdates, 4);
    // Four frames take 80 of the 100 ms. Had the removal made the pass miss the command once, 40
    // would be left.
    EXPECT_EQ(Get("command").GetCooldownRemaining(), 20);
}

}  // namespace GAME
