#pragma once

#include <cstddef>
#include <cstdlib>
#include <memory>
#include <span>
#include <string_view>
#include <type_traits>
#include <vector>

#include "loader/meshloom.h"

namespace fbxkit {

/// An image with everything it points to. Its memory doesn't come from the library's replaceable hooks: it
/// outlives the load, and hosts may have put them back by then.
class FbxMemoryImage final : public FbxMemoryScene {
public:
    FbxMemoryImage() : FbxMemoryScene{} {}

    /// Records with zeros in them. They live as long as the image.
    template <class T>
    std::span<T> MakeZeroed(std::size_t count) {
        return {static_cast<T*>(Allocate(count, sizeof(T), Content::kZero)), count};
    }
    /// For arrays that are written in full.
    template <class T>
    std::span<T> MakeUnwritten(std::size_t count) {
        return {static_cast<T*>(Allocate(count, sizeof(T), Content::kAny)), count};
    }
    /// Back to an image without content.
    void Clear();

private:
    enum class Content { kZero, kAny };
    void* Allocate(std::size_t count, std::size_t size, Content content);
    std::byte* AddBlock(std::size_t size, Content content);

    struct Release {
        void operator()(std::byte* block) const noexcept { std::free(block); }
    };
    std::vector<std::unique_ptr<std::byte, Release>> blocks;
    std::span<std::byte> chunk;  // what is left for small arrays; all zero
    std::size_t chunkTotal = 0;
};

/// Cuts the text where it doesn't fit, between two characters.
void FbxCopyText(std::span<char> field, std::string_view text);

}  // namespace fbxkit
