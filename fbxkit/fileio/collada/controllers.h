#pragma once

#include <span>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/balanced_tree_map.h"
#include "fbxkit/foundation/utf8_string.h"

struct _xmlNode;

namespace fbxkit {

class FbxColladaContext;
class FbxGeometry;
class FbxNode;

/// The imported nodes by what the document calls them; the last one counts.
struct FbxColladaNodeIndex {
    HashMap<FbxUtf8String, FbxNode*> byId;
    HashMap<FbxUtf8String, FbxNode*> bySid;
};

/// Skins and morphs: what deforms a geometry.
class FbxColladaControllers {
public:
    explicit FbxColladaControllers(FbxColladaContext& context) : context(context) {}

    /// The geometry that a node with the controller shows; null when there is none. It has its blend shapes,
    /// but skins come later.
    FbxGeometry* ImportController(std::string_view id, std::span<const FbxUtf8String> materialSymbols) {
        return ImportController(id, materialSymbols, 0);
    }
    /// Binds the geometries of all imported controllers to their joints.
    void ImportSkins(const FbxColladaNodeIndex& nodes);

private:
    FbxGeometry* ImportController(std::string_view id, std::span<const FbxUtf8String> materialSymbols,
                                  int depth);
    FbxGeometry* ImportSource(const _xmlNode* element, std::span<const FbxUtf8String> materialSymbols,
                              int depth);
    FbxGeometry* ImportMorph(const _xmlNode* morph, std::span<const FbxUtf8String> materialSymbols,
                             int depth);

    FbxColladaContext& context;
    FbxBalancedTreeMap<FbxUtf8String, const _xmlNode*> skins;  // by the ids of their controllers
    HashMap<const FbxGeometry*, int> targetUses;
};

}  // namespace fbxkit
