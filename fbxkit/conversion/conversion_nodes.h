#pragma once

#include <span>
#include <utility>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/scene/node_attribute_type.h"

namespace fbxkit {

class FbxAnimCurveNode;
class FbxAnimLayer;
class FbxNode;
class FbxScene;

/// Whether the node was put above all others to carry axes and unit of the scene: its name says so.
bool FbxIsFbxRootNode(const FbxNode* node);

/// Which nodes below one a conversion of the scene changes.
enum class FbxConversionNodes {
    kChildren,
    kDescendants,
    /// Those that don't inherit the node's own scaling, which has to reach them in another way: children of
    /// the inherit type Rrs, such children of theirs, and so on.
    kWithoutScaling,
};

/// The nodes whose transforms a conversion changes, with what animates them in all stacks of the scene.
class FbxConversionNodeList {
public:
    /// Adds nodes, each before those below it. A node with an attribute of an excluded type is left out
    /// together with all below it.
    void Collect(const FbxNode& root, FbxConversionNodes which,
                 std::span<const FbxNodeAttributeType> excluded = {});
    void Add(FbxNode& node);

    const Vector<FbxNode*>& GetNodes() const { return nodes; }
    /// Of all layers: their translations are added up.
    const Vector<FbxAnimCurveNode*>& GetTranslationCurveNodes() const { return translationCurveNodes; }
    /// Of the lowest layer in each stack: scalings are multiplied.
    const Vector<FbxAnimCurveNode*>& GetScalingCurveNodes() const { return scalingCurveNodes; }

private:
    void AddCurveNodes(const FbxNode& node);
    void FindLayers(const FbxScene& scene);

    Vector<FbxNode*> nodes;
    Vector<FbxAnimCurveNode*> translationCurveNodes;
    Vector<FbxAnimCurveNode*> scalingCurveNodes;
    /// The number of each layer's stack, and its own in there.
    HashMap<const FbxAnimLayer*, std::pair<int, int>> layerPlaces;
};

}  // namespace fbxkit
