#include "fbxkit/fileio/dxf/blocks.h"

#include <algorithm>
#include <cmath>

#include "fbxkit/fileio/name_uniquifier.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/manager/load_budget.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/mathematics/transform_matrix.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/scene/transform_data.h"

namespace fbxkit {
namespace {

bool IsNotOne(const FbxVec3& scale) {
    return scale.x != 1 || scale.y != 1 || scale.z != 1;
}

/// The turn to the coordinates that an extrusion direction gives. It alone decides where their X points.
FbxTransformMatrix FindExtrusionTurn(const FbxVec3& extrusion) {
    constexpr double kNearlyVertical = 1.0 / 64;
    FbxVec4 z = extrusion;
    z.Normalize3();
    const bool isVertical = std::abs(z.x) < kNearlyVertical && std::abs(z.y) < kNearlyVertical;
    FbxVec4 x = (isVertical ? FbxVec4(0, 1, 0, 0) : FbxVec4(0, 0, 1, 0)).Cross3(z);
    x.Normalize3();
    const FbxVec4 y = z.Cross3(x);
    return {FbxDxfToScene(x.x, x.y, x.z),
            FbxDxfToScene(z.x, z.y, z.z),
            FbxDxfToScene(-y.x, -y.y, -y.z),
            {0, 0, 0, 1}};
}

/// The node's own transform, so that the block's base point gets to the insertion point. Copies lie in rows
/// and columns that turn with the block, but aren't scaled.
void Place(FbxNode& node, const FbxDxfInsert& insert, std::int64_t copy, const FbxVec3& basePoint) {
    const FbxDxfInsertTransform& transform = insert.transform;
    const FbxVec3& scale = transform.scale;
    const double angle = transform.rotation * kRadiansPerDegree;
    const double x =
        static_cast<double>(copy % insert.columnCount) * insert.columnSpacing - basePoint.x * scale.x;
    const double y =
        static_cast<double>(copy / insert.columnCount) * insert.rowSpacing - basePoint.y * scale.y;
    FbxVec4 translation = FbxDxfToScene(transform.point.x + (x * std::cos(angle) - y * std::sin(angle)),
                                        transform.point.y + (x * std::sin(angle) + y * std::cos(angle)),
                                        transform.point.z - basePoint.z * scale.z);
    FbxVec4 rotation(0, transform.rotation, 0, 0);
    const FbxVec3& extrusion = transform.extrusion;
    if (extrusion.x != 0 || extrusion.y != 0 || extrusion.z < 0) {
        const FbxTransformMatrix turn = FindExtrusionTurn(extrusion);
        translation = turn.TransformPoint(translation);
        rotation = turn.Product({{}, rotation, {1, 1, 1, 0}}).GetRotationEuler();
    }
    node.SetInheritType(kInheritRSrs);
    if (IsNotOne(scale)) node.LclScaling().Set({scale.x, scale.z, scale.y});
    if (rotation.SquaredLength3() != 0) node.LclRotation().Set(FbxToVec3(rotation));
    if (translation.SquaredLength3() != 0) node.LclTranslation().Set(FbxToVec3(translation));
}

}  // namespace

FbxDxfBlocks::FbxDxfBlocks(FbxScene& scene, FbxNameUniquifier& names, FbxDxfPairs& pairs,
                           FbxDxfEntityReader& entities, FbxDxfMeshBuilder& meshes)
    : scene(scene),
      names(names),
      pairs(pairs),
      entities(entities),
      meshes(meshes),
      budget(scene.GetManager()->GetService<FbxLoadBudget>()) {}

void FbxDxfBlocks::Insert(const FbxDxfInsert& insert, FbxNode& parent) {
    Vector<Instance> instances = {{&insert, insert.colors, &parent, -1}};
    for (std::size_t i = 0; i < instances.size(); ++i) {
        Block* const block = Find(instances[i].insert->blockName);
        instances[i].block = block;
        if (block && !block->isWhole && otherFile.empty()) otherFile = block->otherFile;
        if (!block || !block->isWhole) continue;
        if (IsInsideItself(instances, instances[i])) {
            hasLeftOut = true;
        } else {
            AddCopies(instances, static_cast<std::int32_t>(i));
        }
    }
}

/// Adds the nodes of an instance, and the blocks in each of them to the end of the list.
void FbxDxfBlocks::AddCopies(Vector<Instance>& instances, std::int32_t number) {
    const Instance instance = instances[number];
    const FbxDxfInsertColors& colors = instance.colors;
    const std::int64_t count = std::int64_t{instance.insert->columnCount} * instance.insert->rowCount;
    for (std::int64_t copy = 0; copy < count && Spend(instance, copy); ++copy) {
        FbxNode* const node = CreateNode(instance, copy);
        instance.block->isShown = true;
        for (const FbxDxfInsert& inner : instance.block->inserts) {
            const FbxDxfInsertColors innerColors{colors.Resolve(inner.colors.layer),
                                                 colors.Resolve(inner.colors.insert)};
            instances.push_back({&inner, innerColors, node, number});
        }
    }
}

/// Pays for what a copy of a block has beyond what the file states once: nodes for the copy itself and for
/// the blocks in it, materials, and a mesh in other colours.
bool FbxDxfBlocks::Spend(const Instance& instance, std::int64_t copy) {
    constexpr std::int64_t kNodeSize = 1000, kMaterialSize = 200, kPointSize = 150, kFaceSize = 80;
    const Block& block = *instance.block;
    const std::int64_t nodeCount = (copy > 0 ? 1 : 0) + (block.isShown ? std::ssize(block.inserts) : 0);
    const FbxDxfMesh* const mesh = block.meshes.Find(GetMeshKey(block, instance.colors));
    const std::int64_t materialCount = mesh ? std::ssize(mesh->colors) : std::ssize(block.colors);
    std::int64_t size = nodeCount * kNodeSize + materialCount * kMaterialSize +
                        std::min(std::ssize(instance.insert->blockName), FbxNameUniquifier::kLongestName);
    if (block.isShown && !mesh) {
        size += std::ssize(block.geometry.GetPoints()) * kPointSize +
                std::ssize(block.geometry.GetFaces()) * kFaceSize;
    }
    return budget.Spend(size, "copies of blocks");
}

/// Whether a block is shown inside itself, or inside more blocks than any drawing needs.
bool FbxDxfBlocks::IsInsideItself(const Vector<Instance>& instances, const Instance& instance) {
    constexpr int kDeepestBlock = 100;
    std::int32_t outer = instance.outer;
    for (int depth = 0; outer >= 0; ++depth) {
        const Instance& around = instances[outer];
        if (around.block == instance.block || depth == kDeepestBlock) return true;
        outer = around.outer;
    }
    return false;
}

/// Tells which colours of an INSERT need a mesh of their own: those with equal answers have one in common.
/// Colours that no other face of the block has are answered as kOfLayer and kOfInsert, and those that don't
/// matter as 0.
FbxDxfInsertColors FbxDxfBlocks::GetMeshKey(const Block& block, const FbxDxfInsertColors& colors) {
    const auto simplify = [&](std::int32_t color, std::int32_t meant) {
        if (!block.colors.contains(meant) || color == 0) return 0;
        return block.colors.contains(color) ? color : meant;
    };
    FbxDxfInsertColors key{simplify(colors.layer, FbxDxfInsertColors::kOfLayer),
                           simplify(colors.insert, FbxDxfInsertColors::kOfInsert)};
    if (key.layer != 0 && key.insert != 0 && colors.layer == colors.insert) key.insert = key.layer;
    return key;
}

const FbxDxfMesh& FbxDxfBlocks::RequireMesh(Block& block, const FbxDxfInsertColors& colors) {
    const FbxDxfInsertColors key = GetMeshKey(block, colors);
    if (const FbxDxfMesh* const known = block.meshes.Find(key)) return *known;
    return block.meshes.FindOrInsert(key) = meshes.BuildMesh(block.geometry, key);
}

FbxNode* FbxDxfBlocks::CreateNode(const Instance& instance, std::int64_t copy) {
    FbxNode* const node = FbxNode::CreateInContainer(&scene, names.MakeUnique(instance.insert->blockName));
    const FbxDxfInsertColors& colors = instance.colors;
    if (instance.block->hasGeometry) meshes.Show(RequireMesh(*instance.block, colors), *node, colors);
    Place(*node, *instance.insert, copy, instance.block->basePoint);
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
        std::string_view name, otherFile;
        FbxVec3 basePoint;
        while (pairs.NextInEntity()) {
            if (pairs.GetCode() == 1) otherFile = pairs.GetValue();
            if (pairs.GetCode() == 2) name = pairs.GetValue();
            pairs.TakeCoordinate(basePoint);
        }
        if (!name.empty()) blocks.try_emplace(name, Block{pairs.GetRest(), basePoint, otherFile});
    }
    pairs.ReturnTo(start);
}

void FbxDxfBlocks::Read(Block& block) {
    const FbxTextLines start = pairs.GetRest();
    pairs.ReturnTo(block.entities);
    const bool isEnded = entities.ReadAll(
        [&](std::string_view, std::string_view) -> FbxDxfGeometry& {
            block.hasGeometry = true;
            return block.geometry;
        },
        [&](const FbxDxfInsert& insert) { block.inserts.push_back(insert); });
    pairs.ReturnTo(start);
    block.isRead = true;
    block.isWhole = isEnded && (block.hasGeometry || !block.inserts.empty());
    for (const FbxDxfFace& face : block.geometry.GetFaces()) block.colors.insert(face.color);
}

}  // namespace fbxkit
