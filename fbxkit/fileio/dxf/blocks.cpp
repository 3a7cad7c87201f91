#include "fbxkit/fileio/dxf/blocks.h"

#include <cmath>

#include "fbxkit/fileio/name_uniquifier.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

// Blocks in blocks can multiply without end. What a drawing may grow to, in faces, leaves room for every one
// that somebody wants to see, and for each INSERT that the file itself has room for.
constexpr std::int64_t kLargestDrawing = 5'000'000;
constexpr std::int64_t kFacesPerNode = 20;  // a node costs as much as that many faces
constexpr int kDeepestBlock = 100;

bool IsNotOne(const FbxVec3& scale) {
    return scale.x != 1 || scale.y != 1 || scale.z != 1;
}

/// The node's own transform, so that the block's base point gets to the insertion point.
void Place(FbxNode& node, const FbxDxfInsertTransform& transform, const FbxVec3& basePoint) {
    const FbxVec3& scale = transform.scale;
    const double angle = transform.rotation * kRadiansPerDegree;
    const double x = basePoint.x * scale.x;
    const double y = basePoint.y * scale.y;
    const FbxVec4 translation = FbxDxfToScene(transform.point.x - (x * std::cos(angle) - y * std::sin(angle)),
                                              transform.point.y - (x * std::sin(angle) + y * std::cos(angle)),
                                              transform.point.z - basePoint.z * scale.z);
    if (IsNotOne(scale)) node.LclScaling().Set({scale.x, scale.z, scale.y});
    if (transform.rotation != 0) node.LclRotation().Set({0, transform.rotation, 0});
    if (translation.SquaredLength3() != 0)
        node.LclTranslation().Set({translation.x, translation.y, translation.z});
}

}  // namespace

FbxDxfBlocks::FbxDxfBlocks(FbxScene& scene, FbxNameUniquifier& names, FbxDxfPairs& pairs,
                           FbxDxfEntityReader& entities, FbxDxfMeshBuilder& meshes)
    : scene(scene),
      names(names),
      pairs(pairs),
      entities(entities),
      meshes(meshes),
      budget(kLargestDrawing + static_cast<std::int64_t>(pairs.GetRest().GetBytesLeft())) {}

void FbxDxfBlocks::Insert(const FbxDxfInsert& insert, FbxNode& parent) {
    Vector<Instance> instances = {{insert, &parent, -1}};
    for (std::size_t i = 0; i < instances.size(); ++i) {
        const Block* const block = Find(instances[i].insert.blockName);
        instances[i].block = block;
        if (!block || !block->isWhole) continue;
        if (IsInsideItself(instances, instances[i]) || !Spend(*block)) {
            hasLeftOut = true;
            continue;
        }
        FbxNode* const node = CreateNode(instances[i]);
        for (const FbxDxfInsert& inner : block->inserts)
            instances.push_back({inner, node, static_cast<std::int32_t>(i)});
    }
}

/// Also true for one that is in more blocks than drawings have.
bool FbxDxfBlocks::IsInsideItself(const Vector<Instance>& instances, const Instance& instance) {
    std::int32_t outer = instance.outer;
    for (int depth = 0; outer >= 0; ++depth) {
        const Instance& around = instances[outer];
        if (around.block == instance.block || depth == kDeepestBlock) return true;
        outer = around.outer;
    }
    return false;
}

bool FbxDxfBlocks::Spend(const Block& block) {
    const std::int64_t faces = block.mesh.mesh ? block.mesh.mesh->CountPolygons() : 0;
    const std::int64_t cost = faces + kFacesPerNode * (1 + std::ssize(block.inserts));
    if (cost > budget) return false;
    budget -= cost;
    return true;
}

FbxNode* FbxDxfBlocks::CreateNode(const Instance& instance) {
    FbxObjectName name(instance.insert.blockName);
    names.MakeUnique(name);
    FbxNode* const node = FbxNode::CreateInContainer(&scene, name.GetName());
    instance.block->mesh.GiveTo(*node);
    Place(*node, instance.insert.transform, instance.block->basePoint);
    instance.parent->AddChildNode(node);
    return node;
}

// Reading. It leaves the file where it is.

FbxDxfBlocks::Block* FbxDxfBlocks::Find(std::string_view name) {
    if (!hasFoundAll) FindAll();
    const auto found = blocks.find(name);
    if (found == blocks.end()) return nullptr;
    Block& block = found->second;
    if (!block.isRead) Read(block);
    return &block;
}

bool FbxDxfBlocks::FindSection() {
    if (section) {
        pairs.ReturnTo(*section);
        return true;
    }
    while (pairs.NextEntity()) {
        if (pairs.Is(0, "SECTION") && pairs.Next() && pairs.Is(2, "BLOCKS")) return true;
    }
    return false;
}

void FbxDxfBlocks::FindAll() {
    hasFoundAll = true;
    const FbxTextLines start = pairs.GetRest();
    FindSection();
    while (pairs.NextEntity() && pairs.GetValue() != "ENDSEC") {
        if (pairs.GetValue() != "BLOCK") continue;
        std::string_view name;
        FbxVec3 basePoint;
        while (pairs.NextInEntity()) {
            if (pairs.GetCode() == 2) name = pairs.GetValue();
            pairs.TakeCoordinate(basePoint);
        }
        if (!name.empty())
            blocks.try_emplace(name, Block{.entities = pairs.GetRest(), .basePoint = basePoint});
    }
    pairs.ReturnTo(start);
}

void FbxDxfBlocks::Read(Block& block) {
    const FbxTextLines start = pairs.GetRest();
    pairs.ReturnTo(block.entities);
    FbxDxfGeometry geometry;
    bool hasGeometry = false;
    const bool isEnded = entities.ReadAll(
        [&](std::string_view, std::string_view) -> FbxDxfGeometry& {
            hasGeometry = true;
            return geometry;
        },
        [&](const FbxDxfInsert& insert) { block.inserts.push_back(insert); });
    pairs.ReturnTo(start);
    block.isRead = true;
    block.isWhole = isEnded && (hasGeometry || !block.inserts.empty());
    if (hasGeometry && isEnded) block.mesh = meshes.BuildMesh(geometry);
}

}  // namespace fbxkit
