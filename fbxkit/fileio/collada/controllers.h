#pragma once

#include <string_view>

#include "fbxkit/fileio/collada/materials.h"
#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/balanced_tree_map.h"
#include "fbxkit/foundation/utf8_string.h"

struct _xmlNode;

namespace fbxkit {

class FbxColladaContext;
class FbxColladaNodeIndex;
class FbxGeometry;
class FbxShape;
struct FbxColladaGeometryUse;

/// Skins and morphs: what deforms a geometry.
class FbxColladaControllers {
public:
    explicit FbxColladaControllers(FbxColladaContext& context) : context(context) {}

    /// The geometry that a node shows with an "instance_controller"; null when there is none. It has its
    /// blend shapes, but skins come later.
    FbxGeometry* ImportInstance(const _xmlNode* instance, const FbxColladaMaterialSymbols& materialSymbols);
    /// Binds the geometries of all imported controllers to their joints.
    void ImportSkins(const FbxColladaNodeIndex& nodes);

private:
    FbxGeometry* ImportController(std::string_view id, const FbxColladaGeometryUse& use, int depth);
    FbxGeometry* ImportSource(const _xmlNode* element, const FbxColladaGeometryUse& use, int depth);
    FbxGeometry* ImportMorph(const _xmlNode* morph, const FbxColladaGeometryUse& use, int depth);
    FbxShape& RequireShape(const FbxGeometry& target);

    FbxColladaContext& context;
    struct Skin {
        const _xmlNode* element;
        const _xmlNode* instance;  // the first that shows the geometry
        FbxGeometry* geometry;
    };
    FbxBalancedTreeMap<FbxUtf8String, Vector<Skin>> skins;  // by the ids of their controllers
    const _xmlNode* currentInstance = nullptr;
    HashMap<const FbxGeometry*, FbxShape*> shapes;  // by the target that they copy
};

}  // namespace fbxkit
