#include <cstdint>

#include "fuzz/targets.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    using namespace fbxkit::fuzz;
    const auto run = kTargets[MESHLOOM_FUZZ_TARGET].run;
    (run == &UseMadeScene ? &MakeAndUseScene : run)(std::as_bytes(std::span(data, size)));
    return 0;
}
