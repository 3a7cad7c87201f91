#pragma once

#include <vector>

#include "fbxkit/conversion/curve_remapping.h"

namespace fbxkit {

class FbxCluster;
class FbxConversionNodeList;
class FbxNode;
class FbxNodeAttribute;
class FbxScene;

/// How nodes are scaled.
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
    /// The factors of the map differ in their signs at most.
    explicit FbxSceneRemapper(const FbxVectorMap& map);

    /// Everything in the scene that has a place, except in attributes of nodes. A carrier is a node without
    /// pivots above all others: then only this one changes.
    void RemapScene(FbxScene& scene, FbxNode* carrier, const FbxScalingOptions& options = {});
    /// The nodes right below one that stays as it is.
    void RemapChildren(const FbxNode& root, const FbxScalingOptions& options = {});
    /// A carrier alone.
    void RemapCarrier(FbxNode& node, const FbxScalingOptions& options = {});
    /// Where everything was when the skins of a geometry were bound.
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
    HashSet<const FbxCluster*> remappedClusters;
};

/// Makes the node's rotation count as it is drawn while it isn't active or has its rotation space for limits
/// only: as Euler XYZ angles, without anything around them.
void FbxActivatePlainRotation(FbxNode& node);

/// What the nodes below one are. An attribute that several of them share comes once.
std::vector<FbxNodeAttribute*> FbxCollectAttributesBelow(const FbxNode& root);

}  // namespace fbxkit
