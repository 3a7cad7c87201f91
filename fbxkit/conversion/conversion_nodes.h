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

/// Whether the name of a node says that it was put above all others to carry the axes and the unit of the
/// scene.
bool FbxIsFbxRootNode(const FbxNode* node);

/// Which nodes below one a conversion of the scene changes.
enum class FbxConversionNodes {
    kChildren,
    kDescendants,
    /// Nodes that don't inherit the scaling of the node above, which has to reach them in another way:
    /// children with the inherit type Rrs, such children of theirs, and so on.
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
    /// The curve nodes of translations in all layers, since translations of layers are added up.
    const Vector<FbxAnimCurveNode*>& GetTranslationCurveNodes() const { return translationCurveNodes; }
    /// The curve nodes of rotations in all layers.
    const Vector<FbxAnimCurveNode*>& GetRotationCurveNodes() const { return rotationCurveNodes; }
    /// The curve nodes of scalings in the lowest layer of each stack, since scalings of layers are
    /// multiplied.
    const Vector<FbxAnimCurveNode*>& GetScalingCurveNodes() const { return scalingCurveNodes; }

private:
    void AddCurveNodes(const FbxNode& node);
    void FindLayers(const FbxScene& scene);

    Vector<FbxNode*> nodes;
    Vector<FbxAnimCurveNode*> translationCurveNodes;
    Vector<FbxAnimCurveNode*> rotationCurveNodes;
    Vector<FbxAnimCurveNode*> scalingCurveNodes;
    /// The places of the layers: the number of the stack, and that of the layer in the stack.
    HashMap<const FbxAnimLayer*, std::pair<int, int>> layerPlaces;
};

}  // namespace fbxkit
