/*
 * Times a single blow, to show whether its cost depends on how many attacks the fighter knows.
 * Strike serves both benchmarks, with 40 attacks and with 5: it spawns two fighters, teaches the
 * first one the attacks and then calls TargetResult on attack0 again and again. No frame of the
 * world passes inside the timed loop, so updates of skills and characters stay out of the result.
 */
#include <benchmark/benchmark.h>

#include "game/character/Character.h"
#include "game/skills/activated/SkillActivated.h"
#include "game/skills/manager/SkillManager.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

// A fighter strikes again and again somebody who doesn't die of it. It knows several attacks and uses one.
void Strike(benchmark::State& state, int numSkills) {
    TestWorld world;
    world.Record("fighter", {{"Class", "Character"}, {"characterLife", 1e9}, {"characterMana", 100}});
    auto& attacker = world.Spawn<Character>("fighter");
    auto& defender = world.Spawn<Character>("fighter", TestWorld::kMiddle + Vec3{0, 0, 2});
    SkillManager& skills = attacker.GetSkillManager();
    skills.SetAsControllingManager();
    // The attacks are alike but for their names, so that the two benchmarks differ in the number
    // known and not in the blow struck.
    for (int i = 0; i < numSkills; ++i) {
        const std::string name = "attack" + std::to_string(i);
        world.Record(name, {{"Class", "Skill_AttackWeapon"},
                            {"skillMaxLevel", 1},
                            {"weaponDamagePct", 100},
                            {"offensiveFireMin", 10},
                            {"offensiveFireMax", 20}});
        unsigned masteryId = 0, parentId = 0;
        skills.CreateAndLoadSkill(name.c_str(), 1, Skill_Operation::None, masteryId, parentId);
    }
    world.Frames(2);
    // Needs numSkills to be at least 1, because attack0 is the one that strikes. The rest are
    // merely known.
    auto* attack = ObjectManager::GetObject<SkillActivated>(skills.FindSkillId("attack0"));
    const std::vector<unsigned> targets{defender.GetObjectId()};
    AttackInfo info{.origin = attacker.GetCoords(), .melee = true};
    for (auto _ : state) {
        // Every blow gets another seed, so the damage between 10 and 20 needn't come out the same
        // each time.
        ++info.seed;
        attack->TargetResult(attacker, targets, info);
    }
}

void ABlowOfSomebodyWith40Attacks(benchmark::State& state) { Strike(state, 40); }
BENCHMARK(ABlowOfSomebodyWith40Attacks);

// The yardstick: somebody who knows few.
void YardstickABlowOfSomebodyWith5Attacks(benchmark::State& state) { Strike(state, 5); }
BENCHMARK(YardstickABlowOfSomebodyWith5Attacks);

}  // namespace
}  // namespace GAME
