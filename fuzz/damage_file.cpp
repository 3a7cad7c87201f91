// damage_file FOLDER FIRST END FILE   loads the file in damaged forms, by the numbers FIRST up to END.
// The same number always does the same damage. A form that does harm stays in the folder.
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <random>
#include <string>

#include "fuzz/targets.h"

namespace {

class Damage {
public:
    explicit Damage(unsigned number) : kind(number % 3), random(number) {}

    void Do(std::string& file) {
        if (kind == 0) {
            file.erase(NumberBelow(file.size()), random() % 2 ? file.size() : NumberBelow(1000));
        } else if (kind == 1) {
            for (std::size_t i = NumberBelow(3) + 1; i > 0; --i)
                file[NumberBelow(file.size())] ^= static_cast<char>(NumberBelow(255) + 1);
        } else {
            const std::size_t size = std::min(file.size() / 2, std::size_t{1} << NumberBelow(14));
            const std::size_t middle = size + NumberBelow(file.size() - 2 * size + 1);
            const auto first = file.begin() + static_cast<std::ptrdiff_t>(NumberBelow(middle - size + 1));
            std::swap_ranges(first, first + static_cast<std::ptrdiff_t>(size),
                             file.begin() + static_cast<std::ptrdiff_t>(middle));
        }
    }

private:
    std::size_t NumberBelow(std::size_t end) { return random() % std::max<std::size_t>(end, 1); }

    const unsigned kind;  // a cut, changed bytes or swapped blocks
    std::mt19937_64 random;
};

}  // namespace

int main(int argumentCount, char** arguments) {
    if (argumentCount != 5) return 1;
    const std::filesystem::path folder = arguments[1], path = arguments[4];
    std::ifstream input(path, std::ios::binary);
    const std::string file{std::istreambuf_iterator<char>(input), {}};
    if (file.size() < 2) return 1;
    const int end = std::atoi(arguments[3]);
    for (int number = std::atoi(arguments[2]); number < end; ++number) {
        std::string damaged = file;
        Damage(static_cast<unsigned>(number)).Do(damaged);
        const std::filesystem::path copy =
            folder / (path.stem().string() + "-" + std::to_string(number) + path.extension().string());
        std::ofstream(copy, std::ios::binary) << damaged;
        alarm(60);  // ends a load that hangs
        fbxkit::fuzz::LoadImageOf(std::as_bytes(std::span(damaged)), path.filename());
        std::filesystem::remove(copy);
    }
}
