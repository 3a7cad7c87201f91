#include "loader/image_memory.h"

#include <algorithm>
#include <limits>
#include <new>
#include <string_view>
#include <utility>

#include "fbxkit/foundation/code_points.h"
#include "fbxkit/platform/memory.h"

namespace fbxkit {
namespace {

// Hosts are built with this layout.
static_assert(sizeof(FbxIOSetting) == 600 && offsetof(FbxIOSetting, password) == 11 &&
              offsetof(FbxIOSetting, message) == 75 && offsetof(FbxIOSetting, progress) == 592);
static_assert(sizeof(FbxMemoryScene) == 168 && offsetof(FbxMemoryScene, materials) == 72 &&
              offsetof(FbxMemoryScene, children) == 88 && offsetof(FbxMemoryScene, boxCentre) == 144);
static_assert(sizeof(FbxMemoryNode) == 240 && offsetof(FbxMemoryNode, vertices) == 200 &&
              offsetof(FbxMemoryNode, indexGroups) == 216 && offsetof(FbxMemoryNode, children) == 232);
static_assert(sizeof(FbxMemoryVertex) == 120 && offsetof(FbxMemoryVertex, colour) == 88);
static_assert(sizeof(FbxMemoryIndexGroup) == 24 && offsetof(FbxMemoryIndexGroup, materialId) == 16);
static_assert(sizeof(FbxMemoryMaterial) == 1456 && offsetof(FbxMemoryMaterial, emissive) == 8 &&
              offsetof(FbxMemoryMaterial, shininess) == 1448);
static_assert(sizeof(FbxMemoryMaterialChannel) == 288 && offsetof(FbxMemoryMaterialChannel, colour) == 256);

constexpr std::size_t kAlignment = alignof(std::max_align_t);
constexpr std::size_t kSmallestChunk = 64 * 1024;

}  // namespace

void FbxMemoryImage::Clear() {
    static_cast<FbxMemoryScene&>(*this) = {};
    blocks.clear();
    chunk = {};
    total = 0;
}

void* FbxMemoryImage::Allocate(std::size_t count, std::size_t size, Content content) {
    if (count > std::numeric_limits<std::size_t>::max() / 2 / size) throw std::bad_alloc();
    const std::size_t needed = (count * size + kAlignment - 1) / kAlignment * kAlignment;
    const std::lock_guard lock(mutex);
    if (needed > chunk.size()) {
        // Each chunk is half as large as all blocks before together, so there are few of them.
        const std::size_t chunkSize = std::max(kSmallestChunk, total / 2 / kAlignment * kAlignment);
        if (needed > chunkSize / 8) return AddBlock(needed, content);
        chunk = AddChunk(chunkSize);
    }
    const std::span block = chunk.first(needed);
    chunk = chunk.subspan(needed);
    if (content == Content::kZero) std::ranges::fill(block, std::byte{0});
    return block.data();
}

std::span<std::byte> FbxMemoryImage::AddChunk(std::size_t size) {
    using platform::kLargePage;
    if (size < kLargePage) return {AddBlock(size, Content::kAny), size};
    // The chunk consists of large pages. What lies around it is never written, so it takes no memory.
    std::size_t space = size + kLargePage;
    void* begin = AddBlock(space, Content::kAny);
    std::align(kLargePage, size, begin, space);
    return {static_cast<std::byte*>(begin), space / kLargePage * kLargePage};
}

std::byte* FbxMemoryImage::AddBlock(std::size_t size, Content content) {
    void* const block = content == Content::kZero ? std::calloc(size, 1) : std::malloc(size);
    if (!block) throw std::bad_alloc();
    platform::PreferLargePages(block, size);
    total += size;
    std::unique_ptr<std::byte, Release> owned(static_cast<std::byte*>(block));
    return blocks.emplace_back(std::move(owned)).get();
}

void FbxCopyText(std::span<char> field, const char* text) {
    auto place = field.begin();
    while (*text) {
        char bytes[4];
        const std::string_view character(bytes, FbxPutCodePoint(bytes, FbxGuessCodePoint(text)));
        if (std::ssize(character) >= field.end() - place) break;
        place = std::ranges::copy(character, place).out;
    }
    std::ranges::fill(place, field.end(), '\0');
}

}  // namespace fbxkit
