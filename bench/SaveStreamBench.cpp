#include <benchmark/benchmark.h>
#include <malloc.h>

#include <cstring>
#include <vector>

#include "engine/data/CheckedStream.h"

namespace GAME {
namespace {

constexpr size_t kSize = 16 << 20;
constexpr size_t kBlockWords = 256;  // blocks of 1 KB
constexpr size_t kBlocks = kSize / (kBlockWords * sizeof(uint32_t));

// Memory is kept from one round to the next, as for the small files of the game: fresh pages from the system would cost
// more than the work that is measured.
const bool s_keepsMemory = mallopt(M_MMAP_MAX, 0) && mallopt(M_TRIM_THRESHOLD, 1 << 30);

void WriteAndRead16MB(benchmark::State& state) {
    if (!s_keepsMemory) state.SkipWithError("the memory can't be kept");
    for (auto _ : state) {
        CheckedWriter writer;
        for (size_t block = 0; block < kBlocks; ++block) {
            writer.BeginBlock(1);
            for (uint32_t i = 0; i < kBlockWords; ++i) writer.WriteUInt32(i);
            writer.EndBlock();
        }
        const auto data = writer.GetData();

        CheckedReader reader;
        reader.OpenMemory(data.data(), data.size());
        uint32_t sum = 0;
        for (size_t block = 0; block < kBlocks; ++block) {
            reader.BeginBlock(1);
            for (uint32_t i = 0; i < kBlockWords; ++i) sum += reader.ReadUInt32();
            if (!reader.EndBlock(true)) state.SkipWithError("the stream is damaged");
        }
        benchmark::DoNotOptimize(sum);
    }
}
BENCHMARK(WriteAndRead16MB)->Unit(benchmark::kMillisecond);

// The yardstick: the same bytes copied there and back. The stream may take 40 times as long.
void YardstickCopy16MB(benchmark::State& state) {
    const std::vector<std::byte> source(kSize, std::byte{1});
    for (auto _ : state) {
        std::vector<std::byte> written(kSize), read(kSize);
        std::memcpy(written.data(), source.data(), kSize);
        std::memcpy(read.data(), written.data(), kSize);
        benchmark::DoNotOptimize(read.data());
    }
}
BENCHMARK(YardstickCopy16MB)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace GAME
