/*
 * Compares reading two numbers from a LoadTable of 200 keys with doing so from a hash map of
 * texts. Both hold the same keys and values, and the tables are filled before the timing starts.
 */
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <string>
#include <unordered_map>

#include "engine/data/LoadTable.h"

namespace GAME {
namespace {

constexpr int kKeys = 200;

std::string GetKey(int number) { return "offensivePhysical" + std::to_string(number); }

void NumberOfARecord(benchmark::State& state) {
    std::vector<LoadTable::Entry> entries;
    for (int i = 0; i < kKeys; ++i) entries.emplace_back(GetKey(i), i + 0.5);
    const LoadTable record(entries);
    for (auto _ : state) {
        benchmark::DoNotOptimize(record.GetFloat("offensivePhysical7"));
        benchmark::DoNotOptimize(record.GetFloat("offensivePhysical123"));
    }
}
BENCHMARK(NumberOfARecord);

// The yardstick: ours should be 5 times faster.
void YardstickMapOfTexts(benchmark::State& state) {
    std::unordered_map<std::string, std::string> record;
    // The values are kept as text, such as "7.500000" for key 7, so a read includes parsing.
    for (int i = 0; i < kKeys; ++i) record.emplace(GetKey(i), std::to_string(i + 0.5));
    for (auto _ : state) {
        // Both keys are below 200, so find doesn't return the end.
        benchmark::DoNotOptimize(std::strtof(record.find("offensivePhysical7")->second.c_str(), nullptr));
        benchmark::DoNotOptimize(std::strtof(record.find("offensivePhysical123")->second.c_str(), nullptr));
    }
}
BENCHMARK(YardstickMapOfTexts);

}  // namespace
}  // namespace GAME
