/*
 * Times the creation of a thousand characters from one record, against reading the keys of that
 * record a thousand times. Both use kGoblin, so a key added there makes both slower. The benchmark
 * of the characters leaves their destruction out of the time, and the yardstick prepares its keys
 * before the timing.
 */
#include <benchmark/benchmark.h>

#include "game/character/Character.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

// What a common monster's record says, but for its skills.
std::vector<LoadTable::Entry> MakeGoblin() {
    std::vector<LoadTable::Entry> entries{
        {"Class", "Character"},
        {"description", "tagGoblin"},
        {"actorRadius", 0.5},
        {"actorHeight", 2},
        {"scale", 1.1},
        {"characterGenderProfile", "Male"},
        {"raceNames", {"Goblin", "Beast"}},
        {"factions", "records/factions/goblins.dbr"},
        {"characterStrength", {10, 20, 30}},
        {"characterDexterity", {12, 22, 32}},
        {"characterIntelligence", {8, 16, 24}},
        {"characterLife", {100, 300, 900}},
        {"characterLifeRegen", 1.5},
        {"characterMana", {50, 100, 200}},
        {"characterManaRegen", 2.0},
        {"characterOffensiveAbility", {80, 160, 240}},
        {"characterDefensiveAbility", {70, 140, 210}},
        {"characterRunSpeed", 1.0},
        {"characterAttackSpeed", 1.0},
        {"characterSpellCastSpeed", 1.0},
        {"defensivePhysical", {5, 10, 15}},
        {"defensiveFire", {0, 20, 40}},
        {"defensiveCold", {0, 20, 40}},
        {"defensivePoison", {10, 20, 40}},
        {"defensiveStun", 20},
        {"levelEquation", "averagePlayerLevel + 2"},
        {"experiencePoints", 30},
        {"movementSpeed", 4.5},
        {"walkSpeed", 0.5},
        {"minRotationSpeed", 360},
        {"maxRotationSpeed", 900},
        {"distressCall", true},
        {"distressCallRange", 12},
        {"distressCallTime", 3},
        {"distressCallGroup", "goblins"},
        {"angerMultiplier", 1.2},
        {"hitThreshold", 15},
        {"gibThreshold", 60},
        {"destroyCorpse", true},
        {"dissolveTime", 2},
        {"dissolveTexture", "textures/cloud.tex"},
        {"numAttackSlots", 6},
        {"numDefenseSlots", 4},
    };
    // Builds keys such as "unarmedRunAnimation1" and "unarmedRunAnimationSpeed1". Nine clips give
    // 18 entries, and the eight slots below give 24, which with the 43 above makes 85.
    for (const char* clip : {"Run", "Walk", "LongIdle", "Stun", "Die", "Attack", "Special", "Spawn", "TakeHit"}) {
        entries.emplace_back(std::string("unarmed") + clip + "Animation1", "models/goblin.anm");
        entries.emplace_back(std::string("unarmed") + clip + "AnimationSpeed1", 1.2);
    }
    for (const char* slot : {"Head", "Chest", "Legs", "Feet", "Hands", "LeftHand", "RightHand", "Shoulders"}) {
        entries.emplace_back(std::string("chanceToEquip") + slot, 20);
        entries.emplace_back(std::string("chanceToEquip") + slot + "Item1", 100);
        entries.emplace_back(std::string("loot") + slot + "Item1", "records/items/rags.dbr");
    }
    return entries;
}
// Built once at the start of the program, so that neither benchmark times it.
const std::vector<LoadTable::Entry> kGoblin = MakeGoblin();

void Load1000Characters(benchmark::State& state) {
    TestWorld world;
    world.Record("goblin", LoadTable(kGoblin));
    std::vector<Character*> characters(1000);
    world.Make<Character>("goblin");  // the first one reads what all share
    for (auto _ : state) {
        for (Character*& character : characters) character = ObjectManager::CreateObjectFromFile<Character>("goblin");
        // Destruction isn't part of what is measured. The objects are freed in every round all the
        // same, or a thousand more would pile up each time. DestroyObject comes first, as
        // FreeDestroyedObjects frees what has been destroyed.
        state.PauseTiming();
        for (Character* character : characters) ObjectManager::DestroyObject(character);
        ObjectManager::FreeDestroyedObjects();
        state.ResumeTiming();
    }
}
BENCHMARK(Load1000Characters)->Unit(benchmark::kMicrosecond);

// The yardstick: every key of the record, read once for each. Loading may take 5 times as long.
void YardstickReadTheRecord1000Times(benchmark::State& state) {
    const LoadTable record(kGoblin);
    // Keeps the finished RecordKey, so that making it from the text isn't timed with the read.
    struct Key {
        RecordKey key;
        bool isText;
    };
    std::vector<Key> keys;
    for (const LoadTable::Entry& entry : kGoblin) {
        // The second argument is the fallback for a key that gives no number. No entry of kGoblin
        // has the value -12345, so getting it back marks the key as text, to be read with
        // GetString below.
        const bool isText = record.GetFloat(RecordKey(entry.key), -12345) == -12345;
        keys.push_back({RecordKey(entry.key), isText});
    }
    for (auto _ : state) {
        // The count matches the thousand characters above, so the two times can be divided
        // directly.
        for (int i = 0; i < 1000; ++i) {
            for (const Key& key : keys) {
                if (key.isText) {
                    benchmark::DoNotOptimize(record.GetString(key.key));
                } else {
                    benchmark::DoNotOptimize(record.GetFloat(key.key));
                }
            }
        }
    }
}
BENCHMARK(YardstickReadTheRecord1000Times)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace GAME
