#include "fbxkit/foundation/hash.h"

#include <cstring>
#include <random>

namespace fbxkit {
namespace {

std::uint64_t MakeSeed() {
    std::random_device device;
    return (std::uint64_t{device()} << 32) | device();
}

std::uint64_t GetSeed() {
    static const std::uint64_t seed = MakeSeed();
    return seed;
}

/// Both factors have to be secret in part: with a known second one, numbers can be found that collide for
/// every seed.
std::uint64_t Mix(std::uint64_t number, std::uint64_t seed) {
    const auto product = static_cast<unsigned __int128>(number) * (0x9e3779b97f4a7c15u ^ seed);
    return static_cast<std::uint64_t>(product) ^ static_cast<std::uint64_t>(product >> 64);
}

}  // namespace

std::uint64_t FbxHashText(std::string_view text) {
    return FbxHashText(text, GetSeed());
}

std::uint64_t FbxHashText(std::string_view text, std::uint64_t seed) {
    std::uint64_t hash = seed ^ text.size();
    while (!text.empty()) {
        std::uint64_t part = 0;
        const std::size_t size = text.size() < sizeof part ? text.size() : sizeof part;
        std::memcpy(&part, text.data(), size);
        hash = Mix(hash ^ part, seed);
        text.remove_prefix(size);
    }
    return hash;
}

std::uint64_t FbxHashNumber(std::uint64_t number, std::uint64_t start) {
    const std::uint64_t seed = GetSeed();
    return Mix(seed ^ start ^ number, seed);
}

}  // namespace fbxkit
