#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>

#include "fbxkit/fileio/read_error.h"
#include "fbxkit/fileio/studio3ds/chunk_tags.h"
#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

/// All that a 3DS file consists of: a tag, a few values, and further chunks behind them. The tag says which
/// values these are. Whoever reads a chunk takes its values first and then the chunks, in their order:
///
///     const Fbx3dsPoint position = light.Read<Fbx3dsPoint>();
///     for (Fbx3dsChunk part; light.ReadChunk(part);) ...
///
/// Texts point into the file's bytes.
class Fbx3dsChunk {
public:
    /// How many bytes stand before what is in a chunk: its tag and its size.
    static constexpr std::size_t kHeaderSize = sizeof(Fbx3dsTag) + sizeof(std::uint32_t);

    Fbx3dsChunk() = default;
    /// The chunk that spans the file.
    explicit Fbx3dsChunk(std::span<const std::byte> file) : rest(file) { *this = TakeChunk(); }
    /// A chunk that is in no file.
    explicit Fbx3dsChunk(Fbx3dsTag tag, std::span<const std::byte> content = {}) : tag(tag), rest(content) {}

    Fbx3dsTag GetTag() const { return tag; }
    /// How many bytes of the chunk are still to be read.
    std::size_t GetRest() const { return rest.size(); }

    // All of these throw FbxReadError when the chunk ends too early.

    template <class T>
    T Read() {
        T value;
        std::memcpy(&value, Take(sizeof value).data(), sizeof value);
        return value;
    }
    template <class T>
    Vector<T> ReadArray(std::size_t count) {
        if (count > rest.size() / sizeof(T)) FailReading();
        Vector<T> values(count);
        if (count != 0) std::memcpy(values.data(), Take(count * sizeof(T)).data(), count * sizeof(T));
        return values;
    }
    std::string_view ReadText();
    /// Takes all that is left.
    std::span<const std::byte> ReadBytes() { return Take(rest.size()); }
    void Skip(std::size_t size) { Take(size); }
    /// Takes the next chunk inside this one. False when there is none left.
    bool ReadChunk(Fbx3dsChunk& chunk);

    /// Takes a value that nothing depends on. When the chunk ends too early, the value stays as it is.
    template <class T>
    void ReadInto(T& value) {
        if (rest.size() >= sizeof(T)) value = Read<T>();
    }
    /// Takes a text that nothing depends on, up to its end or that of the chunk.
    void ReadInto(std::string_view& text);

    [[noreturn]] static void FailReading();

private:
    std::span<const std::byte> Take(std::size_t size) {
        if (size > rest.size()) FailReading();
        const std::span<const std::byte> taken = rest.first(size);
        rest = rest.subspan(size);
        return taken;
    }
    Fbx3dsChunk TakeChunk();

    Fbx3dsTag tag = {};
    std::span<const std::byte> rest;
};

}  // namespace fbxkit
