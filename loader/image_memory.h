#pragma once

#include <cstddef>
#include <cstdlib>
#include <memory>
#include <mutex>
#include <span>
#include <type_traits>
#include <vector>

#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/mathematics/finite.h"
#include "loader/meshloom.h"

namespace fbxkit {

/// An image with the memory of everything it points to. The memory comes from malloc, not from the
/// replaceable functions in foundation/allocator.h: the image outlives the load, and the functions may be
/// others by then. Several threads can make arrays at once.
class FbxMemoryImage final : public FbxMemoryScene {
public:
    FbxMemoryImage() : FbxMemoryScene{} {}

    /// Makes an array of zeros, which lives as long as the image.
    template <class T>
    std::span<T> MakeZeroed(std::size_t count) {
        return {static_cast<T*>(Allocate(count, sizeof(T), Content::kZero)), count};
    }
    /// Makes an array without a value yet, which lives as long as the image. The caller writes all of it.
    template <class T>
    std::span<T> MakeUnwritten(std::size_t count) {
        return {static_cast<T*>(Allocate(count, sizeof(T), Content::kAny)), count};
    }
    /// Frees all arrays. The image is as if new.
    void Clear();

private:
    enum class Content { kZero, kAny };
    void* Allocate(std::size_t count, std::size_t size, Content content);
    std::span<std::byte> AddChunk(std::size_t size);
    std::byte* AddBlock(std::size_t size, Content content);

    struct Release {
        void operator()(std::byte* block) const noexcept { std::free(block); }
    };
    std::mutex mutex;
    std::vector<std::unique_ptr<std::byte, Release>> blocks;
    std::span<std::byte> chunk;  // what is left for small arrays
    std::size_t total = 0;       // of all blocks
};

/// Copies a text into a field as valid UTF-8 with a NUL behind it. Files can have texts in other encodings,
/// so a byte that is no UTF-8 counts as Latin-1. Text that is too long is cut between two characters.
void FbxCopyText(std::span<char> field, const char* text);
inline void FbxCopyText(std::span<char> field, const FbxUtf8String& text) {
    FbxCopyText(field, text.GetText());
}

/// Replaces infinities and what is no number by 0.
template <std::size_t kCount>
void FbxMakeFinite(double (&numbers)[kCount]) {
    for (double& number : numbers) number = FbxFiniteOrZero(number);
}

}  // namespace fbxkit
