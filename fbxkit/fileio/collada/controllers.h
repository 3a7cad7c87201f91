#pragma once

#include <cstddef>
#include <string_view>

#include "fbxkit/fileio/collada/materials.h"
#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

struct _xmlNode;

namespace fbxkit {

class FbxColladaContext;
class FbxColladaNodeIndex;
class FbxGeometry;
class FbxNode;
class FbxShape;
struct FbxColladaGeometryUse;

/// What a controller makes of a geometry, for all nodes that show it with the same skeletons.
struct FbxColladaSkinnedGeometry {
    FbxGeometry* geometry = nullptr;     // null when there is none
    Vector<const _xmlNode*> skins = {};  // the "skin" elements, the innermost first
    const _xmlNode* instance = nullptr;  // the "instance_controller" of the first node
    Vector<FbxNode*> nodes = {};
};

/// Skins and morphs: what deforms a geometry. When nobody will see it move, they only place it.
class FbxColladaControllers {
public:
    explicit FbxColladaControllers(FbxColladaContext& context) : context(context) {}

    /// The geometry that a node shows with an "instance_controller"; null when there is none. It has its
    /// blend shapes, but skins come later.
    FbxGeometry* ImportInstance(const _xmlNode* instance, FbxNode& node,
                                const FbxColladaMaterialSymbols& materialSymbols);
    /// Binds the geometries of all imported controllers to their joints. No node shows those any more that
    /// the load can't afford to bind: they would stand anywhere.
    void ImportSkins(const FbxColladaNodeIndex& nodes);

private:
    FbxColladaSkinnedGeometry ImportController(const _xmlNode* controller, const FbxColladaGeometryUse& use);
    void ImportMorph(const _xmlNode* morph, FbxGeometry& base);
    FbxShape& RequireShape(const FbxGeometry& target);

    FbxColladaContext& context;
    Vector<FbxColladaSkinnedGeometry> shown;
    /// Places in that list, by the symbols of the materials and by the controller with its skeletons.
    HashMap<const FbxColladaMaterialSymbols*, HashMap<FbxUtf8String, std::size_t>> places;
    HashMap<const FbxGeometry*, FbxShape*> shapes;  // by the target that they copy
};

}  // namespace fbxkit
