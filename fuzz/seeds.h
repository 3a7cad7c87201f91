#pragma once

#include <cstddef>
#include <string>
#include <vector>

namespace fbxkit::fuzz {

struct Seed {
    std::string name;
    std::vector<std::byte> file;
};

/// Small scenes that together hold every kind of object, as binary or as ASCII files.
std::vector<Seed> WriteSeeds(bool asAscii);

}  // namespace fbxkit::fuzz
