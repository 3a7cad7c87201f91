#include "fbxkit/fileio/collada/skin.h"

#include <algorithm>

#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/pose.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/fileio/collada/context.h"
#include "fbxkit/fileio/collada/controllers.h"
#include "fbxkit/fileio/collada/elements.h"
#include "fbxkit/fileio/collada/text_cursor.h"
#include "fbxkit/geometry/geometry.h"
#include "fbxkit/manager/load_budget.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {

namespace {

/// The joint that moves all that is bound to the skeleton: the topmost one above the first one that is there.
/// Null when none is.
const FbxColladaJoint* FindTopJoint(std::span<const FbxColladaJoint> joints) {
    HashMap<const FbxNode*, const FbxColladaJoint*> jointsOfNodes;
    const FbxNode* top = nullptr;
    for (const FbxColladaJoint& joint : joints) {
        if (joint.node) jointsOfNodes.try_emplace(joint.node, &joint);
        if (!top) top = joint.node;
    }
    if (!top) return nullptr;
    while (jointsOfNodes.contains(top->GetParentNode())) top = top->GetParentNode();
    return jointsOfNodes[top];
}

/// Places what the node shows, and nothing else of it. Answers the place: nodes have no shear.
FbxTransformMatrix PlaceContent(FbxNode& node, const FbxTransformMatrix& matrix) {
    const FbxVec4 translation = matrix.GetTranslation();
    const FbxVec4 rotation = matrix.GetRotationEuler();
    const FbxVec4 scaling = matrix.GetScaling();
    node.SetGeometricTranslation(kSourcePivotSet, translation);
    node.SetGeometricRotation(kSourcePivotSet, rotation);
    node.SetGeometricScaling(kSourcePivotSet, scaling);
    node.UpdatePivotProperties();
    return {translation, rotation, scaling};
}

}  // namespace

bool FbxColladaSkinImport::ImportSkin(const _xmlNode* element, const FbxColladaSkinnedGeometry& skinned) {
    if (!context.MaySearch(element, "skins")) return false;
    const _xmlNode* const inputs = FbxXmlFindChild(element, "joints");
    if (!context.MaySearch(inputs, "skins")) return false;
    _xmlNode* const names = context.FindInputSource(inputs, "JOINT");
    _xmlNode* const inverseMatrices = context.FindInputSource(inputs, "INV_BIND_MATRIX");
    if (!context.MayRead(names, "skins") || !context.MayRead(inverseMatrices, "skins")) return false;
    const Vector<FbxColladaNodeIndex::Namesakes> skeletons = nodes.FindSkeletons(skinned.instance);
    Vector<FbxColladaJoint> joints;  // of the last node: all share one skin
    if (!FindJoints(names, skeletons, *skinned.nodes.back(), joints)) return false;

    FbxTransformMatrix bindShape;
    FbxColladaTextCursor(FbxXmlFindChild(element, "bind_shape_matrix")).ReadMatrix(bindShape);
    const bool isBound = !joints.empty() && inverseMatrices;
    if (isBound) ReadBindPlaces(inverseMatrices, joints);
    const std::optional<FbxTransformMatrix> transform =
        PlaceGeometry(skinned.nodes, skeletons, isBound ? FindTopJoint(joints) : nullptr, bindShape);
    if (!transform) return false;
    if (context.onlyStill) return true;

    Vector<FbxCluster*> clusters;
    if (!CreateSkin(element, joints, *skinned.geometry, clusters)) return false;
    for (FbxCluster* cluster : clusters) cluster->SetTransform(*transform);
    if (isBound) AddBindPoses(skinned.nodes, joints);
    return true;
}

bool FbxColladaSkinImport::FindJoints(const _xmlNode* source, Skeletons skeletons, const FbxNode& shownBy,
                                      Vector<FbxColladaJoint>& joints) const {
    const bool hasSids = FbxXmlFindChild(source, "Name_array") != nullptr;
    FbxColladaSource names(source, FbxColladaSource::kNames);
    for (std::string_view name; names.text.ReadToken(name);) {
        constexpr std::int64_t kJoint = 100, kSkeleton = 20;
        if (!context.budget.Spend(kJoint + kSkeleton * std::ssize(skeletons), "skins")) return false;
        const auto namesakes = hasSids ? nodes.FindAllBySid(name) : nodes.FindAllById(name);
        FbxNode* node = nullptr;
        if (namesakes.empty()) {
            context.ReportError("There is no joint element with ", hasSids ? "SID" : "ID", " \"", name, '"');
        } else {
            node = nodes.ChooseJoint(namesakes, skeletons, shownBy, context.budget);
            if (!node) return false;
        }
        joints.push_back({name, namesakes, node});
    }
    return true;
}

/// Joints alone place what is bound to them, so the geometry takes back what its node does.
std::optional<FbxTransformMatrix> FbxColladaSkinImport::PlaceGeometry(
    std::span<FbxNode* const> shownBy, Skeletons skeletons, const FbxColladaJoint* top,
    const FbxTransformMatrix& bindShape) const {
    constexpr double kRounding = 1e-4;  // of the matrices in files
    const FbxTransformMatrix fromBindPlace = top ? top->bindPlace.Inverted() : FbxTransformMatrix();
    FbxTransformMatrix transform;
    for (FbxNode* node : shownBy) {
        FbxTransformMatrix correction;
        if (top) {
            const FbxNode* const joint = nodes.ChooseJoint(top->namesakes, skeletons, *node, context.budget);
            if (!joint) return std::nullopt;
            const FbxTransformMatrix movement = joint->ComputeGlobalTransformAt().Product(fromBindPlace);
            correction = node->ComputeGlobalTransformAt().Inverted().Product(movement);
        }
        const bool isCorrect = correction.IsIdentity(kRounding);
        const FbxTransformMatrix place =
            PlaceContent(*node, isCorrect ? bindShape : correction.Product(bindShape));
        if (node == shownBy.front() && !isCorrect) transform = bindShape.Product(place.Inverted());
    }
    return transform;
}

void FbxColladaSkinImport::ReadBindPlaces(const _xmlNode* inverseMatrices,
                                          std::span<FbxColladaJoint> joints) {
    FbxColladaSource source(inverseMatrices, FbxColladaSource::kNumbers);
    FbxTransformMatrix inverse;
    for (FbxColladaJoint& joint : joints) {
        if (!source.text.ReadMatrix(inverse)) break;
        joint.bindPlace = inverse.Inverted();
    }
}

bool FbxColladaSkinImport::CreateSkin(const _xmlNode* element, std::span<const FbxColladaJoint> joints,
                                      FbxGeometry& geometry, Vector<FbxCluster*>& clusters) const {
    constexpr std::int64_t kCluster = 1500;
    _xmlNode* const vertexWeights = FbxXmlFindChild(element, "vertex_weights");
    _xmlNode* const weights = context.FindInputSource(vertexWeights, "WEIGHT");
    if (!context.budget.Spend(kCluster * std::ssize(joints), "skins") ||
        !context.MayRead(vertexWeights, "skins") || !context.MayRead(weights, "skins"))
        return false;
    const _xmlNode* const controller = FbxColladaGetParent(element);
    auto* const skin = FbxSkin::CreateInContainer(&context.scene, "");
    FbxColladaSetNameAndId(*skin, FbxXmlGetAttributeText(controller, "name"),
                           FbxXmlGetAttributeText(controller, "id"));
    for (const FbxColladaJoint& joint : joints) {
        auto* const cluster = FbxCluster::CreateInContainer(&context.scene, joint.name);
        cluster->SetMode(FbxClusterMode::kNormalize);
        cluster->SetTransformLink(joint.bindPlace);
        if (joint.node) cluster->ConnectLinkNode(joint.node);
        skin->AddCluster(cluster);
        clusters.push_back(cluster);
    }
    ImportWeights(vertexWeights, weights, clusters);
    geometry.AddDeformer(skin);
    return true;
}

void FbxColladaSkinImport::ImportWeights(const _xmlNode* vertexWeights, const _xmlNode* weightSource,
                                         std::span<FbxCluster* const> clusters) const {
    FbxColladaSource source(weightSource, FbxColladaSource::kNumbers);
    const Vector<double> weights = source.text.ReadDoubles();
    const FbxColladaInputLayout layout(vertexWeights);
    const std::size_t jointOffset = layout.FindOffset("JOINT", 0);
    const std::size_t weightOffset = layout.FindOffset("WEIGHT", 1);

    const Vector<std::int32_t> influences =
        FbxColladaTextCursor(FbxXmlFindChild(vertexWeights, "v")).ReadInts();
    FbxColladaTextCursor counts(FbxXmlFindChild(vertexWeights, "vcount"));
    std::size_t left = influences.size() / layout.groupSize;
    const std::int32_t* influence = influences.data();
    std::int32_t count;
    bool isDamaged = false;
    for (int vertex = 0; left > 0 && counts.Read(count); ++vertex) {
        for (; count > 0 && left > 0; --count, --left, influence += layout.groupSize) {
            const auto joint = static_cast<std::size_t>(influence[jointOffset]);
            const auto weight = static_cast<std::size_t>(influence[weightOffset]);
            if (weight >= weights.size()) {
                isDamaged = true;
            } else if (joint < clusters.size()) {
                clusters[joint]->AddIndexWeight(vertex, weights[weight]);
            }
        }
    }
    if (isDamaged) context.ReportError("Bad weight index detected");
}

void FbxColladaSkinImport::AddBindPoses(std::span<FbxNode* const> shownBy,
                                        std::span<const FbxColladaJoint> joints) const {
    constexpr std::int64_t kEntry = 200;
    for (FbxNode* node : shownBy) {
        if (!context.budget.Spend(kEntry * std::ssize(joints), "poses")) return;
        auto* const pose = FbxPose::CreateInContainer(&context.scene, node->GetName());
        pose->SetPoseKind(true);
        pose->AddNodeMatrix(node, FbxMatrix4(node->ComputeGlobalTransformAt()));
        for (const FbxColladaJoint& joint : joints) {
            if (joint.node) pose->AddNodeMatrix(joint.node, FbxMatrix4(joint.bindPlace));
        }
    }
}

}  // namespace fbxkit
