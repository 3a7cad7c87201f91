#pragma once

#include <zlib.h>

#include <cstddef>
#include <string>
#include <vector>

namespace fbxkit::bench {

/// An array as files have it.
struct PackedArray {
    template <class T>
    explicit PackedArray(const std::vector<T>& elements, int level = 3) : size(elements.size() * sizeof(T)) {
        uLongf packedSize = compressBound(size);
        packed.resize(packedSize);
        compress2(reinterpret_cast<Bytef*>(packed.data()), &packedSize,
                  reinterpret_cast<const Bytef*>(elements.data()), size, level);
        packed.resize(packedSize);
    }
    /// With plain zlib, to `size` bytes.
    void InflateTo(std::byte* bytes) const {
        uLongf inflatedSize = size;
        uncompress(reinterpret_cast<Bytef*>(bytes), &inflatedSize,
                   reinterpret_cast<const Bytef*>(packed.data()), packed.size());
    }

    std::size_t size;
    std::string packed;
};

}  // namespace fbxkit::bench
