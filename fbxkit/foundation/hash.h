#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <string_view>

namespace fbxkit {

/// The hash of a text. It differs from process to process, so that no file can prepare texts that collide.
std::uint64_t FbxHashText(std::string_view text);
/// The same with a seed that the caller has drawn at random, for hashes that outlast the process.
std::uint64_t FbxHashText(std::string_view text, std::uint64_t seed);

/// The hash of a number, or of several: `start` is the hash of those before it. It differs from process to
/// process, so that no file can prepare numbers that collide.
std::uint64_t FbxHashNumber(std::uint64_t number, std::uint64_t start = 0);

/// The hash of HashMap and HashSet. Files choose texts and numbers, but not where objects lie in memory.
template <class Key>
struct Hash : std::hash<Key> {};

template <std::integral Key>
struct Hash<Key> {
    std::size_t operator()(Key key) const noexcept { return FbxHashNumber(static_cast<std::uint64_t>(key)); }
};

/// Any text can be looked up. The call isn't noexcept so that libstdc++ keeps the hashes and never computes
/// them again.
template <std::convertible_to<std::string_view> Key>
struct Hash<Key> {
    using is_transparent = void;
    std::size_t operator()(std::string_view text) const { return FbxHashText(text); }
};

}  // namespace fbxkit
