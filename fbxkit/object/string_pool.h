#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

/// A text in the pool, which holds each text once and never moves it. The characters and a terminator follow
/// the record.
struct FbxPooledText {
    std::uint64_t hash;
    std::size_t length;

    const char* GetText() const { return reinterpret_cast<const char*>(this + 1); }
    std::string_view View() const { return {GetText(), length}; }
};

/// The property names and labels of one manager.
class FbxStringPool {
public:
    FbxStringPool() = default;
    FbxStringPool(const FbxStringPool&) = delete;
    FbxStringPool& operator=(const FbxStringPool&) = delete;

    const FbxPooledText* Intern(std::string_view text);
    std::size_t GetCount() const { return count; }

private:
    const FbxPooledText*& FindSlot(std::string_view text, std::uint64_t hash);
    FbxPooledText* Store(std::string_view text, std::uint64_t hash);
    void Grow();

    struct ReleaseBlock {
        void operator()(std::byte* block) const noexcept { FbxRelease(block); }
    };
    Vector<std::unique_ptr<std::byte, ReleaseBlock>> blocks;
    std::byte* free = nullptr;  // in the last block
    std::size_t freeSize = 0;
    Vector<const FbxPooledText*> slots;  // a power of two of them; a text lies at its hash or behind
    std::size_t count = 0;
};

}  // namespace fbxkit
