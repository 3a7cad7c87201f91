#include <benchmark/benchmark.h>

#include <cstdio>
#include <string>
#include <vector>

#include "benchmarks/ratio.h"
#include "fbxkit/foundation/buffered_file.h"
#include "tests/support/temporary_folder.h"

// Reading a file through the cache in the pieces that parsers ask for, against the system
// reading the same file in large blocks.

namespace fbxkit::bench {
namespace {

const std::string& SampleFile() {
    static const TemporaryFolder folder;
    static const std::string path = [] {
        std::string content;
        while (content.size() < 64 * 1024 * 1024) content += "v 0.125000 -1.500000 27.062500\n";
        return folder.Write("sample", content);
    }();
    return path;
}

void ReadPlain() {
    static std::vector<char> block(1024 * 1024);
    std::FILE* file = std::fopen(SampleFile().c_str(), "rb");
    while (std::fread(block.data(), 1, block.size(), file) > 0) benchmark::ClobberMemory();
    std::fclose(file);
}

void BufferedRead(benchmark::State& state) {
    SampleFile();  // made outside the measured time
    std::vector<char> piece(state.range(0));
    MeasureRatio(
        state,
        [&] {
            FbxBufferedFile file;
            file.OpenPath(SampleFile(), kFileRead);
            while (file.Read(piece.data(), piece.size()) > 0) benchmark::ClobberMemory();
        },
        ReadPlain);
}

void BufferedLines(benchmark::State& state) {
    SampleFile();
    MeasureRatio(
        state,
        [] {
            char line[6144];
            FbxBufferedFile file;
            file.OpenPath(SampleFile(), kFileRead);
            while (file.ReadToken(line, sizeof line)) benchmark::ClobberMemory();
        },
        ReadPlain);
}

BENCHMARK(BufferedRead)
    ->ArgName("piece")
    ->Arg(1024 * 1024)
    ->Arg(4096)
    ->Arg(64)
    ->Arg(13)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK(BufferedLines)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace fbxkit::bench
