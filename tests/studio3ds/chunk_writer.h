#pragma once

#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>
#include <vector>

#include "fbxkit/fileio/studio3ds/chunk_tags.h"

/// 3DS files as text in memory: chunks of values, texts and other chunks.
///
///     Chunk(MAT_ENTRY, Text("Red"), ...)
namespace fbxkit::test {

/// A value as it lies in memory.
template <class T>
std::string Raw(T value) {
    std::string bytes(sizeof value, '\0');
    std::memcpy(bytes.data(), &value, sizeof value);
    return bytes;
}
inline std::string Shorts(std::initializer_list<int> values) {
    std::string bytes;
    for (const int value : values) bytes += Raw(static_cast<std::int16_t>(value));
    return bytes;
}
inline std::string Floats(std::initializer_list<double> values) {
    std::string bytes;
    for (const double value : values) bytes += Raw(static_cast<float>(value));
    return bytes;
}
inline std::string Text(std::string_view text) {
    return std::string(text) + '\0';
}

template <class... Parts>
std::string Chunk(Fbx3dsTag tag, const Parts&... parts) {
    const std::string content = (std::string() + ... + parts);
    return Raw(tag) + Raw(static_cast<std::uint32_t>(content.size() + 6)) + content;
}

// The nodes of objects, and their tracks

inline std::string Node(Fbx3dsTag tag, int id, int parent, std::string_view name,
                        const std::string& parts = "") {
    return Chunk(tag, Chunk(Fbx3dsTag::NODE_ID, Shorts({id})),
                 Chunk(Fbx3dsTag::NODE_HDR, Text(name), Shorts({0, 0, parent})), parts);
}

struct Key {
    int frame;
    std::vector<double> value;
    int flags = 0;
    std::vector<double> parameters = {};
};
inline std::string Track(Fbx3dsTag tag, const std::vector<Key>& keys) {
    std::string content = Shorts({0, 0, 0, 0, 0}) + Raw(static_cast<std::uint32_t>(keys.size()));
    for (const Key& key : keys) {
        content += Raw(key.frame) + Shorts({key.flags});
        for (const double number : key.parameters) content += Floats({number});
        for (const double number : key.value) content += Floats({number});
    }
    return Chunk(tag, content);
}

}  // namespace fbxkit::test
