/*
 * Measures two costs of skills: what they add to the making of a thousand characters, and how long
 * it takes to find one by name among many. Each measurement shares its code with its yardstick, so
 * that a single thing differs: a flag that leaves out the loading of skills, or the function that
 * does the finding. For the second, Fighters prepares a character that has learned 400 skills and
 * their modifiers before the clock starts.
 */
#include <benchmark/benchmark.h>

#include "engine/data/Text.h"
#include "game/character/Character.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

constexpr int kNumCharacters = 1000;

// Fighters who have all learned the same.
class Fighters {
public:
    explicit Fighters(int count) {
        m_world.Record("fighter", {{"Class", "Character"}, {"characterLife", 1e9}, {"characterMana", 1e9}});
        for (int i = 0; i < count; ++i) m_fighters.push_back(&m_world.Spawn<Character>("fighter"));
    }

    // Different skills, each with two modifiers.
    void LearnSkills(int count) {
        // One table serves for all modifiers, since they differ only in the name under which they
        // are recorded.
        const LoadTable modifier = {{"Class", "Skill_Modifier"}, {"skillMaxLevel", 10}, {"skillManaCost", {1, 2, 3}}};
        std::vector<std::string> names;
        for (int i = 0; i < count; ++i) {
            const std::string name = "records/skills/strike" + std::to_string(i) + ".dbr";
            m_world.Record(name, {{"Class", "Skill_AttackWeapon"},
                                  {"skillMaxLevel", 10},
                                  {"skillManaCost", {10, 20, 30}},
                                  {"skillCooldownTime", 2},
                                  {"skillManaCostReduction", 5}});
            // The prefix goes before the whole path, as in "heavierrecords/skills/strike0.dbr".
            // That gives each modifier a name of its own, which no search for a strike matches.
            m_world.Record("heavier" + name, modifier);
            m_world.Record("faster" + name, modifier);
            // Keeps each skill directly before its two modifiers. 400 skills make 1200 names.
            names.insert(names.end(), {name, "heavier" + name, "faster" + name});
        }
        for (Character* fighter : m_fighters) {
            SkillManager& skills = fighter->GetSkillManager();
            skills.SetAsControllingManager();
            // Both ids start at 0 for each fighter and are then shared by all the calls in its
            // list, so nothing carries over from one fighter to the next.
            unsigned masteryId = 0, parentId = 0;
            for (const std::string& name : names)
                skills.CreateAndLoadSkill(name.c_str(), 3, Skill_Operation::None, masteryId, parentId);
        }
        m_world.Frames(2);
    }

    Character& Get(int index) const { return *m_fighters[index]; }

private:
    // Holds the characters that m_fighters points to, so references from Get are good only as long
    // as this object lives.
    TestWorld m_world;
    std::vector<Character*> m_fighters;
};

// --- Making characters -----------------------------------------------------------------------------------------------

// As the sample game has them: life, levels, clips and sounds, with the five skills that all have and three of its own.
void MakeCharacters(benchmark::State& state, bool withSkills) {
    // The data folder is needed because the wolf names a mesh, animations, levels and combat rules
    // that aren't recorded here.
    TestWorld world{{.dataFolder = "data"}};
    world.Record("wolf", {{"Class", "Monster"},
                          {"mesh", "models/figure.msh"},
                          {"animationFileName", "records/creatures/animations.dbr"},
                          {"levelFileName", "records/creatures/herolevels.dbr"},
                          {"combatManagerRecord", "records/game/combat.dbr"},
                          {"characterLife", 100},
                          {"myFaction", "beasts"}});
    world.Record("bite", {{"Class", "Skill_AttackWeapon"}, {"skillMaxLevel", 10}, {"skillManaCost", {1, 2, 3}}});
    world.Record("howl", {{"Class", "Skill"}, {"skillMaxLevel", 10}, {"skillCooldownTime", 4}});
    world.Record("call", {{"Class", "Skill_SpawnPet"}, {"skillMaxLevel", 10}, {"spawnObjects", "wolf"}});
    // The first level is a formula: a charLevel of 10 gives 10 / 2 + 1 = 6, within the bite's
    // maximum of 10. The other two are plain numbers.
    world.Record("list", {{"skillName1", "bite"},
                          {"skillLevel1", "charLevel / 2 + 1"},
                          {"skillName2", "howl"},
                          {"skillLevel2", 2},
                          {"skillName3", "call"},
                          {"skillLevel3", 1}});
    for (auto _ : state) {
        std::vector<Character*> characters;
        for (int i = 0; i < kNumCharacters; ++i) {
            auto* fighter = ObjectManager::CreateObjectFromFile<Character>("wolf");
            // The only difference between the two benchmarks. Making the character and storing its
            // pointer are timed in both, so subtracting one from the other leaves the cost of the
            // skills.
            if (withSkills) {
                fighter->GetSkillManager().LoadDefaultSkills();
                fighter->GetSkillManager().LoadSkills("list", 10, false);
            }
            characters.push_back(fighter);
        }
        // Removing the characters isn't timed, nor is the frame after it. Without the removal they
        // would pile up from round to round.
        state.PauseTiming();
        for (Character* fighter : characters) ObjectManager::DestroyObject(fighter);
        world.Frame();
        state.ResumeTiming();
    }
}
void MakeCharactersWithSkills(benchmark::State& state) { MakeCharacters(state, true); }
void YardstickMakeCharactersWithout(benchmark::State& state) { MakeCharacters(state, false); }
BENCHMARK(MakeCharactersWithSkills)->Unit(benchmark::kMicrosecond);
BENCHMARK(YardstickMakeCharactersWithout)->Unit(benchmark::kMicrosecond);

// --- Finding a skill -------------------------------------------------------------------------------------------------

constexpr int kNumFoundSkills = 400;

// Takes the way of finding as a template parameter, so each lambda is called directly and adds no
// indirect call to the time.
template <class Find>
void FindSkills(benchmark::State& state, Find find) {
    Fighters fighters(1);
    fighters.LearnSkills(kNumFoundSkills);
    const SkillManager& skills = fighters.Get(0).GetSkillManager();
    for (auto _ : state) {
        for (int i = 0; i < kNumFoundSkills; ++i) {
            // Written with capitals and backslashes, while the skill was recorded as
            // "records/skills/strike0.dbr": a search must treat both spellings as one path.
            // Building the string is timed too, equally for both ways of finding.
            const std::string name = "Records\\Skills\\Strike" + std::to_string(i) + ".dbr";
            benchmark::DoNotOptimize(find(skills, name));
        }
    }
}

void FindByName(benchmark::State& state) {
    FindSkills(state,
               [](const SkillManager& skills, const std::string& name) { return skills.FindSkillId(name.c_str()); });
}
BENCHMARK(FindByName)->Unit(benchmark::kMicrosecond);

void YardstickWalkTheList(benchmark::State& state) {
    FindSkills(state, [](const SkillManager& skills, const std::string& name) {
        for (const Skill* skill : skills.GetSkillList()) {
            // If the list keeps the order of learning, strike i comes after 3 * i others, so a
            // search passes about 600 entries on average. The hundredfold growth of such a walk is
            // what FindByName is held against.
            if (PathStringEqualsNoCase(skill->GetObjectName(), name)) return skill->GetObjectId();
        }
        // Stands for "not found". It has to be unsigned like the id above, since a lambda with two
        // returns needs the same type in both.
        return 0u;
    });
}
BENCHMARK(YardstickWalkTheList)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace GAME
