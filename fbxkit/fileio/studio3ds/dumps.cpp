#include "fbxkit/fileio/studio3ds/dumps.h"

#include <algorithm>
#include <charconv>

namespace fbxkit {
namespace {

struct TagName {
    Fbx3dsTag tag;
    std::string_view name;
};
constexpr TagName kNames[] = {
#define FBX_3DS_TAG(name, tag) {Fbx3dsTag::name, #name},
#define FBX_3DS_TAG_BLANK(name, tag) {Fbx3dsTag::name, #name " "},
#include "fbxkit/fileio/studio3ds/chunk_tag_list.h"
#undef FBX_3DS_TAG
#undef FBX_3DS_TAG_BLANK
};
static_assert(std::ranges::is_sorted(kNames, {}, &TagName::tag));

FbxUtf8String HexText(std::uint32_t number, std::size_t width) {
    char digits[8];
    const char* const end = std::to_chars(digits, std::end(digits), number, 16).ptr;
    const auto length = static_cast<std::size_t>(end - digits);
    return FbxUtf8StringConcat(std::string_view("00000000").substr(0, width - std::min(width, length)),
                               std::string_view(digits, length));
}

/// A number with two decimals.
FbxUtf8String ShortText(float number) {
    char digits[64];
    const char* const end = std::to_chars(digits, std::end(digits), number, std::chars_format::fixed, 2).ptr;
    return std::string_view(digits, static_cast<std::size_t>(end - digits));
}

}  // namespace

std::string_view Fbx3dsChunkName(Fbx3dsTag tag) {
    const auto found = std::ranges::lower_bound(kNames, tag, {}, &TagName::tag);
    return found != std::end(kNames) && found->tag == tag ? found->name : "UNKNOWN_CHUNK";
}

std::string_view Fbx3dsIndent(int level) {
    constexpr std::string_view kGroups = "|  |  |  |  |  |  |  |  |  |  |  |  |  |  ";
    return kGroups.substr(0, 3 * static_cast<std::size_t>(std::clamp(level, 0, 14)));
}

void Fbx3dsDumpChunkHeader(FbxUtf8String& text, const Fbx3dsChunk& chunk, int level) {
    const auto size = static_cast<std::uint32_t>(chunk.GetRest() + Fbx3dsChunk::kHeaderSize);
    text += FbxUtf8StringConcat('\n', Fbx3dsIndent(level), "Chunk ", Fbx3dsChunkName(chunk.GetTag()), " (",
                                HexText(static_cast<std::uint32_t>(chunk.GetTag()), 4), "H) \n");
    text += FbxUtf8StringConcat(Fbx3dsIndent(level), "Length is ", size, " (", HexText(size, 8), "H) \n");
}

void Fbx3dsDumpKeyHeader(FbxUtf8String& text, const Fbx3dsKeyHeader& key, int level) {
    const std::pair<const char*, float> numbers[] = {{", Tens ", key.tension},
                                                     {", Cont ", key.continuity},
                                                     {", Bias ", key.bias},
                                                     {", Ease to ", key.easeTo},
                                                     {", Ease from ", key.easeFrom}};
    text += FbxUtf8StringConcat(Fbx3dsIndent(level), "Frame ", static_cast<std::uint32_t>(key.frame));
    for (std::size_t i = 0; i < std::size(numbers); ++i) {
        if (key.flags >> i & 1) text.Append(numbers[i].first).Append(ShortText(numbers[i].second));
    }
    text += '\n';
}

void Fbx3dsDumpHierarchyIds(FbxUtf8String& text, std::span<const Fbx3dsMotion> motions) {
    for (const Fbx3dsMotion& motion : motions) {
        text += FbxUtf8StringConcat("ID:", motion.id, "\tName:", motion.name);
        if (!motion.instanceName.empty()) text.Append('.').Append(motion.instanceName);
        text += FbxUtf8StringConcat("\tParent:", motion.parentId, '\n');
    }
}

void Fbx3dsDumpHierarchyTree(FbxUtf8String& text, std::span<const Fbx3dsMotion> motions) {
    Vector<Vector<int>> children(motions.size());
    struct Entry {
        int node;
        int depth;
    };
    Vector<Entry> next;
    for (int i = static_cast<int>(motions.size()) - 1; i >= 0; --i) {
        const int parent = motions[static_cast<std::size_t>(i)].parent;
        if (parent < 0) {
            next.push_back({i, 0});
        } else {
            children[parent].push_back(i);
        }
    }
    while (!next.empty()) {
        const auto [node, depth] = next.back();
        next.pop_back();
        for (int i = 0; i < depth; ++i) text += '-';
        text.Append(motions[static_cast<std::size_t>(node)].name).Append('\n');
        for (const int child : children[node]) next.push_back({child, depth + 1});
    }
}

}  // namespace fbxkit
