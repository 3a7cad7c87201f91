#include "fbxkit/object/string_pool.h"

#include <cstring>
#include <random>

namespace fbxkit {
namespace {

constexpr std::size_t kBlockSize = 16 * 1024;

std::uint64_t MakeSeed() {
    std::random_device device;
    return (std::uint64_t{device()} << 32) | device();
}

std::uint64_t FoldedProduct(std::uint64_t a, std::uint64_t b) {
    const auto product = static_cast<unsigned __int128>(a) * b;
    return static_cast<std::uint64_t>(product) ^ static_cast<std::uint64_t>(product >> 64);
}

}  // namespace

std::uint64_t FbxHashText(std::string_view text) {
    static const std::uint64_t seed = MakeSeed();
    std::uint64_t hash = seed ^ text.size();
    while (!text.empty()) {
        std::uint64_t part = 0;
        const std::size_t size = text.size() < sizeof part ? text.size() : sizeof part;
        std::memcpy(&part, text.data(), size);
        hash = FoldedProduct(hash ^ part, 0x9e3779b97f4a7c15u ^ seed);
        text.remove_prefix(size);
    }
    return hash;
}

const FbxPooledText* FbxStringPool::Intern(std::string_view text) {
    const std::uint64_t hash = FbxHashText(text);
    if (2 * (count + 1) > slots.size()) Grow();
    const FbxPooledText*& slot = FindSlot(text, hash);
    if (!slot) {
        slot = Store(text, hash);
        ++count;
    }
    return slot;
}

const FbxPooledText*& FbxStringPool::FindSlot(std::string_view text, std::uint64_t hash) {
    const std::size_t mask = slots.size() - 1;
    std::size_t slot = hash & mask;
    while (slots[slot] && (slots[slot]->hash != hash || slots[slot]->View() != text))
        slot = (slot + 1) & mask;
    return slots[slot];
}

FbxPooledText* FbxStringPool::Store(std::string_view text, std::uint64_t hash) {
    constexpr std::size_t alignment = alignof(FbxPooledText);
    const std::size_t size = (sizeof(FbxPooledText) + text.size() + alignment) / alignment * alignment;
    if (size > freeSize) {
        const std::size_t blockSize = size > kBlockSize ? size : kBlockSize;
        blocks.emplace_back();
        blocks.back().reset(static_cast<std::byte*>(FbxAllocate(blockSize)));
        free = blocks.back().get();
        freeSize = blockSize;
    }
    auto* stored = ::new (free) FbxPooledText{hash, text.size()};
    char* characters = reinterpret_cast<char*>(stored + 1);
    text.copy(characters, text.size());
    characters[text.size()] = '\0';
    free += size;
    freeSize -= size;
    return stored;
}

void FbxStringPool::Grow() {
    Vector<const FbxPooledText*> old(slots.empty() ? 256 : 2 * slots.size());
    old.swap(slots);
    for (const FbxPooledText* text : old) {
        if (text) FindSlot(text->View(), text->hash) = text;
    }
}

}  // namespace fbxkit
