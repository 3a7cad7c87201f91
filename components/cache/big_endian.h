#pragma once

#include <algorithm>
#include <bit>
#include <cstddef>
#include <span>

namespace fbxkit {

/// Turns numbers from the byte order of this machine into that of IFF files, whose first byte is the highest,
/// or back.
template <class T>
void awSwapBigEndian(std::span<T> numbers) {
    if constexpr (std::endian::native == std::endian::little) {
        for (T& number : numbers) std::ranges::reverse(std::as_writable_bytes(std::span(&number, 1)));
    }
}

template <class T>
T awBigEndian(T number) {
    awSwapBigEndian(std::span(&number, 1));
    return number;
}

}  // namespace fbxkit
