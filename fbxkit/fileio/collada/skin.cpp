#include "fbxkit/fileio/collada/skin.h"

#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/pose.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/fileio/collada/context.h"
#include "fbxkit/fileio/collada/elements.h"
#include "fbxkit/fileio/collada/node_index.h"
#include "fbxkit/fileio/collada/text_cursor.h"
#include "fbxkit/geometry/geometry.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {

namespace {

/// How the skeleton moves what is bound to it: like the topmost joint above the first one that is there.
/// Identity without joints.
FbxTransformMatrix FindMovement(std::span<FbxCluster* const> clusters) {
    HashMap<const FbxNode*, const FbxCluster*> clustersOfJoints;
    const FbxNode* top = nullptr;
    for (const FbxCluster* cluster : clusters) {
        const FbxNode* const joint = cluster->GetLinkNode();
        if (joint) clustersOfJoints.try_emplace(joint, cluster);
        if (!top) top = joint;
    }
    if (!top) return {};
    while (clustersOfJoints.contains(top->GetParentNode())) top = top->GetParentNode();
    return top->ComputeGlobalTransformAt().Product(clustersOfJoints[top]->GetTransformLink().Inverted());
}

/// Places the geometry of each node that shows it, and nothing else of the node. Answers the place: nodes
/// have no shear.
FbxTransformMatrix PlaceGeometry(const FbxGeometry& geometry, const FbxTransformMatrix& matrix) {
    const FbxVec4 translation = matrix.GetTranslation();
    const FbxVec4 rotation = matrix.GetRotationEuler();
    const FbxVec4 scaling = matrix.GetScaling();
    for (FbxNode* node : geometry.GetDstObjects<FbxNode>()) {
        node->SetGeometricTranslation(kSourcePivotSet, translation);
        node->SetGeometricRotation(kSourcePivotSet, rotation);
        node->SetGeometricScaling(kSourcePivotSet, scaling);
        node->UpdatePivotProperties();
    }
    return {translation, rotation, scaling};
}

}  // namespace

void FbxColladaSkinImport::ImportSkin(const _xmlNode* element, const _xmlNode* instance,
                                      FbxGeometry& geometry) {
    const _xmlNode* const controller = FbxColladaGetParent(element);
    auto* const skin = FbxSkin::CreateInContainer(&context.scene, "");
    FbxColladaSetNameAndId(*skin, FbxXmlGetAttributeText(controller, "name"),
                           FbxXmlGetAttributeText(controller, "id"));

    const _xmlNode* const joints = FbxXmlFindChild(element, "joints");
    const Vector<FbxCluster*> clusters = ImportJoints(joints, instance, *skin);
    ImportWeights(FbxXmlFindChild(element, "vertex_weights"), clusters);
    geometry.AddDeformer(skin);

    FbxTransformMatrix bindShape;
    FbxColladaTextCursor(FbxXmlFindChild(element, "bind_shape_matrix")).ReadMatrix(bindShape);
    const _xmlNode* const inverseMatrices = context.TakeInputSource(joints, "INV_BIND_MATRIX");
    if (clusters.empty() || !inverseMatrices) {
        PlaceGeometry(geometry, bindShape);
        return;
    }
    BindClusters(clusters, inverseMatrices);
    PlaceBoundGeometry(geometry, bindShape, clusters);
    AddBindPoses(geometry, clusters);
}

/// Joints alone place what is bound to them, so the geometry takes back what its node does. Of copies of a
/// node, the last one has the joints.
void FbxColladaSkinImport::PlaceBoundGeometry(const FbxGeometry& geometry,
                                              const FbxTransformMatrix& bindShape,
                                              std::span<FbxCluster* const> clusters) {
    constexpr double kRounding = 1e-4;  // of the matrices in files
    const std::vector<FbxNode*> nodes = geometry.GetDstObjects<FbxNode>();
    if (nodes.empty()) return;
    const FbxTransformMatrix correction =
        nodes.back()->ComputeGlobalTransformAt().Inverted().Product(FindMovement(clusters));
    if (correction.IsIdentity(kRounding)) {
        PlaceGeometry(geometry, bindShape);
        return;
    }
    const FbxTransformMatrix place = PlaceGeometry(geometry, correction.Product(bindShape));
    for (FbxCluster* cluster : clusters) cluster->SetTransform(bindShape.Product(place.Inverted()));
}

Vector<FbxCluster*> FbxColladaSkinImport::ImportJoints(const _xmlNode* joints, const _xmlNode* instance,
                                                       FbxSkin& skin) const {
    Vector<FbxCluster*> clusters;
    const _xmlNode* const source = context.TakeInputSource(joints, "JOINT");
    const bool hasSids = FbxXmlFindChild(source, "Name_array") != nullptr;
    const Vector<FbxColladaNodeIndex::Branch> skeletons = nodes.FindSkeletons(instance);
    FbxColladaSource names(source, FbxColladaSource::kNames);
    for (std::string_view name; names.text.ReadToken(name) && context.SpendListedObject();) {
        auto* const cluster = FbxCluster::CreateInContainer(&context.scene, name);
        cluster->SetMode(FbxClusterMode::kNormalize);
        if (FbxNode* const joint = hasSids ? nodes.FindBySid(name, skeletons) : nodes.FindById(name)) {
            cluster->ConnectLinkNode(joint);
        } else {
            context.ReportError("There is no joint element with ", hasSids ? "SID" : "ID", " \"", name, '"');
        }
        skin.AddCluster(cluster);
        clusters.push_back(cluster);
    }
    return clusters;
}

void FbxColladaSkinImport::ImportWeights(const _xmlNode* vertexWeights,
                                         std::span<FbxCluster* const> clusters) const {
    FbxColladaSource source(context.TakeInputSource(vertexWeights, "WEIGHT"), FbxColladaSource::kNumbers);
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

void FbxColladaSkinImport::BindClusters(std::span<FbxCluster* const> clusters,
                                        const _xmlNode* inverseMatrices) {
    FbxColladaSource source(inverseMatrices, FbxColladaSource::kNumbers);
    FbxTransformMatrix inverse;
    for (FbxCluster* cluster : clusters) {
        if (!source.text.ReadMatrix(inverse)) break;
        cluster->SetTransformLink(inverse.Inverted());
    }
}

/// One for each node that shows the geometry.
void FbxColladaSkinImport::AddBindPoses(const FbxGeometry& geometry, std::span<FbxCluster* const> clusters) {
    for (FbxNode* node : geometry.GetDstObjects<FbxNode>()) {
        if (clusters.size() >= poseEntriesLeft) return;
        poseEntriesLeft -= clusters.size() + 1;
        auto* const pose = FbxPose::CreateInContainer(&context.scene, node->GetName());
        pose->SetPoseKind(true);
        pose->AddNodeMatrix(node, FbxMatrix4(node->ComputeGlobalTransformAt()));
        for (const FbxCluster* cluster : clusters) {
            if (FbxNode* const joint = cluster->GetLinkNode())
                pose->AddNodeMatrix(joint, FbxMatrix4(cluster->GetTransformLink()));
        }
    }
}

}  // namespace fbxkit
