#include "fbxkit/fileio/studio3ds/chunk_tree.h"

#include <algorithm>
#include <utility>

namespace fbxkit {
namespace {

using enum Fbx3dsTag;

/// Takes the values that stand before the first chunk inside this one. Most chunks have only values.
void SkipValues(Fbx3dsChunk& chunk) {
    switch (chunk.GetTag()) {
        case SOLID_BGND:
        case AMBIENT_LIGHT:
        case SMAGIC:
        case LMAGIC:
        case DEFAULT_VIEW:
        case MDATA:
        case MLIBMAGIC:
        case MATMAGIC:
        case N_TRI_OBJECT:
        case M3DMAGIC:
        case XDATA_SECTION:
        case XDATA_ENTRY:
        case MAT_AMBIENT:
        case MAT_DIFFUSE:
        case MAT_SPECULAR:
        case MAT_SHININESS:
        case MAT_SHIN2PCT:
        case MAT_SHIN3PCT:
        case MAT_TRANSPARENCY:
        case MAT_XPFALL:
        case MAT_REFBLUR:
        case MAT_SELF_ILPCT:
        case MAT_TEXMAP:
        case MAT_SPECMAP:
        case MAT_OPACMAP:
        case MAT_REFLMAP:
        case MAT_BUMPMAP:
        case MAT_TEX2MAP:
        case MAT_SHINMAP:
        case MAT_SELFIMAP:
        case MAT_TEXMASK:
        case MAT_TEX2MASK:
        case MAT_OPACMASK:
        case MAT_BUMPMASK:
        case MAT_SHINMASK:
        case MAT_SPECMASK:
        case MAT_SELFIMASK:
        case MAT_REFLMASK:
        case MAT_ENTRY:
        case KFDATA:
        case AMBIENT_NODE_TAG:
        case OBJECT_NODE_TAG:
        case CAMERA_NODE_TAG:
        case TARGET_NODE_TAG:
        case LIGHT_NODE_TAG:
        case L_TARGET_NODE_TAG:
        case SPOTLIGHT_NODE_TAG:
        case CMAGIC:
            return;
        case V_GRADIENT:
        case VPDATA:
            return chunk.Skip(4);
        case N_DIRECT_LIGHT:
            return chunk.Skip(12);
        case VIEWPORT_LAYOUT:
            return chunk.Skip(14);
        case FOG:
        case LAYER_FOG:
        case DISTANCE_CUE:
            return chunk.Skip(16);
        case DL_SPOTLIGHT:
            return chunk.Skip(20);
        case N_CAMERA:
            return chunk.Skip(32);
        case NAMED_OBJECT:
            chunk.ReadText();
            return;
        case NODE_HDR:
            chunk.ReadText();
            return chunk.Skip(6);
        case FACE_ARRAY:
            return chunk.Skip(std::size_t{8} * chunk.Read<std::uint16_t>());
        default:
            chunk.ReadBytes();
    }
}

bool IsApplicationValue(Fbx3dsTag tag) {
    return tag >= XDATA_APPNAME && tag <= XDATA_RFU1;
}

/// Passes each chunk that is directly inside this one to a function.
template <class Visit>
void VisitChildren(Fbx3dsChunk parent, const Visit& visit) {
    SkipValues(parent);
    for (Fbx3dsChunk chunk; parent.ReadChunk(chunk);) {
        if (parent.GetTag() == XDATA_ENTRY && !IsApplicationValue(chunk.GetTag())) break;
        visit(chunk);
    }
}

/// Real files are a few chunks deep.
constexpr std::size_t kDeepest = 64;

void ReadChildren(Fbx3dsChunkNode& node, std::size_t depth) {
    if (depth == kDeepest) return;
    VisitChildren(node.chunk, [&](const Fbx3dsChunk& chunk) {
        node.children.push_back({chunk, {}});
        ReadChildren(node.children.back(), depth + 1);
    });
}

/// Throws at damage, and leaves the way to it.
void Check(const Fbx3dsChunk& chunk, std::vector<Fbx3dsChunk>& way) {
    way.push_back(chunk);
    if (way.size() < kDeepest) VisitChildren(chunk, [&](const Fbx3dsChunk& child) { Check(child, way); });
    way.pop_back();
}

/// Where a chunk stands among others: those with high numbers first.
int GetOrderWeight(Fbx3dsTag tag) {
    struct Weight {
        Fbx3dsTag tag;
        int weight;
    };
    constexpr Weight kWeights[] = {{NULL_CHUNK, 35},
                                   {SMAGIC, 34},
                                   {LMAGIC, 33},
                                   {M3DMAGIC, 32},
                                   {M3D_VERSION, 31},
                                   {MDATA, 30},
                                   {KFDATA, 29},
                                   {COLOR_24, 28},
                                   {LIN_COLOR_24, 27},
                                   {MESH_VERSION, 26},
                                   {MAT_ENTRY, 25},
                                   {KFHDR, 24},
                                   {MASTER_SCALE, 23},
                                   {VIEWPORT_LAYOUT, 22},
                                   {LO_SHADOW_BIAS, 21},
                                   {SHADOW_MAP_SIZE, 20},
                                   {SHADOW_FILTER, 19},
                                   {RAY_BIAS, 18},
                                   {O_CONSTS, 17},
                                   {AMBIENT_LIGHT, 16},
                                   {SOLID_BGND, 15},
                                   {BIT_MAP, 14},
                                   {V_GRADIENT, 13},
                                   {USE_BIT_MAP, 12},
                                   {USE_SOLID_BGND, 12},
                                   {USE_V_GRADIENT, 12},
                                   {FOG, 11},
                                   {LAYER_FOG, 10},
                                   {DISTANCE_CUE, 9},
                                   {DEFAULT_VIEW, 8},
                                   {NAMED_OBJECT, 7},
                                   {KFSEG, 6},
                                   {KFCURTIME, 5},
                                   {OBJECT_NODE_TAG, 4},
                                   {CAMERA_NODE_TAG, 4},
                                   {TARGET_NODE_TAG, 4},
                                   {L_TARGET_NODE_TAG, 4},
                                   {SPOTLIGHT_NODE_TAG, 4},
                                   {AMBIENT_NODE_TAG, 3},
                                   {N_TRI_OBJECT, 2},
                                   {N_DIRECT_LIGHT, 2},
                                   {N_CAMERA, 2},
                                   {OBJ_HIDDEN, 1}};
    const auto found = std::ranges::find(kWeights, tag, &Weight::tag);
    return found == std::end(kWeights) ? 0 : found->weight;
}

}  // namespace

bool Fbx3dsChunkNode::Read(const Fbx3dsChunk& newChunk) {
    chunk = newChunk;
    children.clear();
    try {
        ReadChildren(*this, 0);
        return true;
    } catch (const FbxReadError&) {
        return false;
    }
}

std::vector<Fbx3dsChunk> Fbx3dsFindDamage(const Fbx3dsChunk& chunk) {
    std::vector<Fbx3dsChunk> way;
    try {
        Check(chunk, way);
    } catch (const FbxReadError&) {
    }
    return way;
}

const Fbx3dsChunkNode* Fbx3dsChunkNode::Find(Fbx3dsTag tag) const {
    if (chunk.GetTag() == tag) return this;
    for (const Fbx3dsChunkNode& child : children) {
        if (const Fbx3dsChunkNode* const found = child.Find(tag)) return found;
    }
    return nullptr;
}

const Fbx3dsChunkNode* Fbx3dsChunkNode::FindChild(Fbx3dsTag tag, std::size_t start) const {
    for (std::size_t i = start; i < children.size(); ++i) {
        if (children[i].chunk.GetTag() == tag) return &children[i];
    }
    return nullptr;
}

Fbx3dsChunkNode& Fbx3dsChunkNode::AddChild(Fbx3dsChunkNode child) {
    const int weight = GetOrderWeight(child.chunk.GetTag());
    const auto isBehind = [=](const Fbx3dsChunkNode& each) {
        return GetOrderWeight(each.chunk.GetTag()) < weight;
    };
    return *children.insert(std::ranges::find_if(children, isBehind), std::move(child));
}

Fbx3dsChunkNode& Fbx3dsChunkNode::ReplaceOrAddChild(Fbx3dsTag tag) {
    Fbx3dsChunkNode empty{Fbx3dsChunk(tag), {}};
    const auto found = std::ranges::find_if(
        children, [=](const Fbx3dsChunkNode& each) { return each.chunk.GetTag() == tag; });
    return found == children.end() ? AddChild(std::move(empty)) : *found = std::move(empty);
}

std::uint32_t Fbx3dsChunkNode::GetWordSum() const {
    Fbx3dsChunk rest = chunk;
    const auto size = static_cast<std::uint32_t>(rest.GetRest() + Fbx3dsChunk::kHeaderSize);
    std::uint32_t sum = static_cast<std::uint32_t>(rest.GetTag()) + (size & 0xFFFF) + (size >> 16);
    while (rest.GetRest() >= sizeof(std::uint16_t)) sum += rest.Read<std::uint16_t>();
    return rest.GetRest() == 0 ? sum : sum + rest.Read<std::uint8_t>();
}

}  // namespace fbxkit
