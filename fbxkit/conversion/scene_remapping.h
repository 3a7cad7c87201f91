#pragma once

#include <vector>

#include "fbxkit/conversion/curve_remapping.h"

namespace fbxkit {

class FbxCluster;
class FbxConversionNodeList;
class FbxNode;
class FbxNodeAttribute;
class FbxObject;
class FbxScene;

/// What is scaled together with the nodes.
struct FbxScalingOptions {
    bool limits = true;      // together with those of translations
    bool nodesBelow = true;  // also those that don't inherit the scaling
    double multiplier = 1;   // for static scalings, besides the map's factor
};

/// Turns, mirrors or scales a whole scene: what a change of its axes and one of its unit have in common.
///
/// Every global transform becomes the old one followed by the map. Only the uppermost nodes change for that:
/// all else follows them.
class FbxSceneRemapper {
public:
    /// A remapper for one change. The factors of the map may differ in their signs only.
    explicit FbxSceneRemapper(const FbxVectorMap& map);

    /// Changes everything in the scene that has a place, except in attributes of nodes. With a carrier, a
    /// node without pivots above all others, only this node changes.
    void RemapScene(FbxScene& scene, FbxNode* carrier, const FbxScalingOptions& options = {});
    /// Changes the nodes right below one, which stays as it is.
    void RemapChildren(const FbxNode& root, const FbxScalingOptions& options = {});
    /// Changes only a carrier.
    void RemapCarrier(FbxNode& node, const FbxScalingOptions& options = {});
    /// Changes the places at which the skins of a geometry were bound.
    void RemapSkins(const FbxNodeAttribute& geometry);

    const FbxVectorMap& GetMap() const { return map; }
    FbxCurveRemapper& GetCurves() { return curves; }

private:
    void RemapPoses(const FbxScene& scene);
    FbxVec4 Turn(const FbxVec4& oldAngles) const;
    void TurnNode(FbxNode& node, const FbxNode*& example) const;
    void MovePivots(FbxNode& node) const;
    void ScaleNodes(const FbxConversionNodeList& list, const FbxScalingOptions& options);

    FbxVectorMap map;
    FbxTransformMatrix matrix;
    double scaling;               // negative when the map mirrors
    FbxTransformMatrix rotation;  // the matrix without the scaling
    FbxVec4 angles;
    FbxCurveRemapper curves;
    HashSet<const FbxObject*> remapped;  // skins and their clusters, which can be in many places
};

/// Switches the rotation of a node on where it isn't active, or has its rotation space for limits only,
/// without changing what is drawn: Euler XYZ angles and nothing around them.
void FbxActivatePlainRotation(FbxNode& node);

/// The attributes of all nodes below one, each once even when several nodes share it.
std::vector<FbxNodeAttribute*> FbxCollectAttributesBelow(const FbxNode& root);

}  // namespace fbxkit
