#pragma once

#include <cstddef>
#include <cstdint>
#include <iterator>
#include <random>
#include <span>
#include <vector>

namespace fbxkit::fuzz {

/// Choices that follow from bytes: those of a fuzzer, which learns what they lead to, or those of a seed.
///
///     const std::vector<std::byte> bytes = Choices::FromSeed(7);
///     Choices choices(bytes);
///     if (choices.OneIn(4)) Use(choices.Pick(names));
class Choices {
public:
    explicit Choices(std::span<const std::byte> bytes) : bytes(bytes) {}
    static std::vector<std::byte> FromSeed(std::uint64_t seed) {
        constexpr std::size_t kEnough = 4096;
        std::mt19937_64 random(seed);
        std::vector<std::byte> bytes(kEnough);
        for (std::byte& byte : bytes) byte = static_cast<std::byte>(random() >> 32);
        return bytes;
    }

    /// A number from 0 to below `count`; 0 once the bytes are used up.
    std::size_t Below(std::size_t count) {
        std::size_t number = Next();
        if (count > 256) number = number << 8 | Next();
        return number % count;
    }
    bool OneIn(std::size_t count) { return Below(count) == count - 1; }
    template <class List>
    auto& Pick(List& list) {
        return *std::next(std::begin(list), static_cast<std::ptrdiff_t>(Below(std::size(list))));
    }

private:
    std::size_t Next() {
        if (bytes.empty()) return 0;
        const auto byte = std::to_integer<std::size_t>(bytes.front());
        bytes = bytes.subspan(1);
        return byte;
    }

    std::span<const std::byte> bytes;
};

}  // namespace fbxkit::fuzz
