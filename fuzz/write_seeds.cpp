// write_seeds FOLDER   writes the seeds of each target into a folder of its name.
#include <filesystem>
#include <fstream>

#include "fuzz/choices.h"
#include "fuzz/seeds.h"

int main(int argumentCount, char** arguments) {
    if (argumentCount != 2) return 1;
    const std::filesystem::path root = arguments[1];
    const auto write = [&](const char* target, const std::vector<fbxkit::fuzz::Seed>& seeds) {
        std::filesystem::create_directories(root / target);
        for (const auto& [name, bytes] : seeds) {
            std::ofstream file(root / target / name, std::ios::binary);
            file.write(reinterpret_cast<const char*>(bytes.data()), std::ssize(bytes));
        }
    };
    using namespace fbxkit::fuzz;
    std::vector<Seed> choices;
    for (std::uint64_t seed = 0; seed < 200; ++seed)
        choices.push_back({std::to_string(seed), Choices::FromSeed(seed)});
    write("made_scene", choices);
    write("binary_fields", WriteSeeds(false));
    write("ascii_fields", WriteSeeds(true));
    for (const char* target : {"scene", "image", "use"}) {
        write(target, WriteSeeds(false));
        write(target, WriteSeeds(true));
        write(target, WriteSeedsOfOtherFormats());
    }
}
