#pragma once

#include <cstddef>
#include <span>
#include <string>
#include <vector>

#include "tests/support/fbx_file_writer.h"

namespace fbxkit::fuzz {

struct Seed {
    std::string name;
    std::vector<std::byte> file;
};

struct SeedScene {
    const char* name;
    std::vector<test::FbxField> fields;
    int version = 0;  // 0 for all from 7 on
};

/// Small scenes that together hold every kind of object.
std::vector<SeedScene> GetSeedScenes();
/// The same scenes as binary or as ASCII FBX files.
std::vector<Seed> WriteSeeds(bool asAscii);
/// A small scene in each format but FBX. The file's extension, such as ".obj", stands behind its content.
std::vector<Seed> WriteSeedsOfOtherFormats();
/// The file without that extension.
inline std::span<const std::byte> GetContent(const Seed& seed) {
    return std::span(seed.file).first(seed.file.size() - seed.name.size() - 1);
}
/// An ASF file with the skeleton that the motion of the AMC seed needs.
extern const std::string kSkeletonSeed;

}  // namespace fbxkit::fuzz
