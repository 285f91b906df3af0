#include <benchmark/benchmark.h>

#include "tests/skills/SkillFixture.h"

namespace GAME {
namespace {

constexpr int kNumCharacters = 1000;
constexpr int kNumSkills = 20;
constexpr int kNumModifiers = 2;  // of each skill
constexpr int kFrameMs = 16;

// Skills that characters have learned and that ask each frame whether they can be used.
class LearnedSkills {
public:
    LearnedSkills() {
        m_world.Record("fighter", {{"Class", "Character"}});
        m_world.Record("strike", {{"Class", "Skill"},
                                  {"skillMaxLevel", 10},
                                  {"skillManaCost", {10, 20, 30}},
                                  {"skillCooldownTime", 2},
                                  {"skillManaCostReduction", 5}});
        m_world.Record("modifier", {{"Class", "Skill_Modifier"}, {"skillMaxLevel", 10}, {"skillManaCost", {1, 2, 3}}});
        m_character = &m_world.Spawn<Character>("fighter");
        for (int i = 0; i < kNumCharacters; ++i) {
            TestOwner& owner = *m_owners.emplace_back(std::make_unique<TestOwner>());
            for (int k = 0; k < kNumSkills; ++k) {
                Skill& skill = Learn(owner, "strike");
                for (int m = 0; m < kNumModifiers; ++m) skill.AddModifier(Learn(owner, "modifier").GetObjectId());
                m_skills.push_back(&skill);
            }
        }
    }

    void Frame() {
        for (Skill* skill : m_skills) skill->Update(*m_character, kFrameMs);
    }
    void ChangeEverything() {
        for (const auto& owner : m_owners) owner->NoteChange();
    }

private:
    Skill& Learn(TestOwner& owner, const std::string& record) {
        Skill& skill = m_world.Make<Skill>(record);
        skill.SetManager(&owner);
        skill.SetSkillLevel(3);
        return skill;
    }

    TestWorld m_world;
    Character* m_character;
    std::vector<std::unique_ptr<TestOwner>> m_owners;
    std::vector<Skill*> m_skills;
};

void AFrameOfSkills(benchmark::State& state) {
    LearnedSkills skills;
    for (auto _ : state) skills.Frame();
}
BENCHMARK(AFrameOfSkills)->Unit(benchmark::kMicrosecond);

// The yardstick: the same when everything has changed.
void YardstickAFrameAfterAChange(benchmark::State& state) {
    LearnedSkills skills;
    for (auto _ : state) {
        skills.ChangeEverything();
        skills.Frame();
    }
}
BENCHMARK(YardstickAFrameAfterAChange)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace GAME
