#include "fbxkit/object/string_pool.h"

namespace fbxkit {
namespace {

constexpr std::size_t kBlockSize = 16 * 1024;

}  // namespace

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
