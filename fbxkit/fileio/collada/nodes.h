#pragma once

#include <cstdint>
#include <utility>

#include "fbxkit/fileio/collada/controllers.h"
#include "fbxkit/fileio/collada/node_index.h"
#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

struct _xmlNode;

namespace fbxkit {

class FbxColladaContext;
class FbxDisplayLayer;
class FbxGeometry;
class FbxNode;
class FbxNodeAttribute;
struct FbxColladaItem;
struct FbxVec4;

/// Makes nodes of "node" elements, with what they instance.
class FbxColladaNodeImport {
public:
    explicit FbxColladaNodeImport(FbxColladaContext& context);

    /// Imports a "node" element with all nodes below it. Null for an element that is left out.
    FbxNode* ImportNode(_xmlNode* element);
    /// Takes a "layer" element, which names a display layer and the ids of its nodes.
    void AddLayer(const _xmlNode* element) { layerElements.push_back(element); }
    /// Connects what refers to nodes anywhere in the scene: skins, layers, and nodes that look at others.
    /// Call it once all nodes are there.
    void ConnectNodes();

private:
    /// An element whose children are being imported.
    struct OpenNode {
        _xmlNode* element;
        _xmlNode* nextChild;
        const _xmlNode* lookAt;
        FbxNode* node;
        std::size_t firstBelow;                // number in the index
        bool hasOneContent;                    // only one thing to show, and nothing below it
        bool isSkewed;                         // or one above it, which the scene can't show
        FbxColladaItem* copiedItem = nullptr;  // when an "instance_node" asked for it
    };
    struct ChildKind;
    static const ChildKind kChildKinds[];

    FbxDisplayLayer& RequireLayer(const FbxUtf8String& name);
    void ImportLayer(const _xmlNode* element);
    /// Creates the node of an element, on the element's display layer. Null when the load can't afford it.
    FbxNode* CreateNode(const _xmlNode* element, std::int64_t textSize = 0);
    bool Open(_xmlNode* element, FbxColladaItem* copiedItem = nullptr);
    /// Ends the innermost open node and puts it into the tree.
    FbxNode* CloseLast();
    void ImportChild(_xmlNode* child);

    // For children of the last open node.

    void ImportNodeCopy(const _xmlNode* instance);
    void ImportGeometry(const _xmlNode* instance);
    void ImportController(const _xmlNode* instance);
    void ImportLight(const _xmlNode* instance);
    void ImportCamera(const _xmlNode* instance);
    void ImportExtra(const _xmlNode* extra);
    void Ignore(const _xmlNode*) {}

    void ImportVisibility(const _xmlNode* technique);
    void ImportSwitches(const _xmlNode* technique);
    void ImportTarget(const _xmlNode* technique);

    /// Creates a node below the innermost open node. Null when the load can't afford it.
    FbxNode* CreateChild();
    /// The innermost open node or, when that has an attribute already, a new node below it.
    FbxNode* FindFreeNode();
    void AddGeometries(FbxNode& node, std::span<FbxGeometry* const> geometries);
    void DropWhenUnused(FbxNode& node);
    /// Adds an attribute in a node of its own that is turned, for attributes that point elsewhere than those
    /// of a document.
    void AddTurnedAttribute(FbxNodeAttribute& attribute, const FbxVec4& rotation);

    FbxColladaContext& context;
    FbxColladaControllers controllers;
    FbxColladaNodeIndex index;
    HashMap<FbxUtf8String, FbxDisplayLayer*> layers;
    Vector<std::pair<FbxNode*, FbxUtf8String>> targets;
    Vector<const _xmlNode*> layerElements;
    Vector<OpenNode> openNodes;
};

}  // namespace fbxkit
