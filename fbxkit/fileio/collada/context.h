#pragma once

#include <span>
#include <string_view>

#include "fbxkit/fileio/collada/animations.h"
#include "fbxkit/fileio/collada/materials.h"
#include "fbxkit/fileio/collada/param_scopes.h"
#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/unit_scale.h"
#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/manager/notification_log.h"

struct _xmlNode;

namespace fbxkit {

class FbxGeometry;
class FbxKitManager;
class FbxLoadBudget;
class FbxObject;
class FbxScene;

enum class FbxColladaLibrary {
    kEffects,
    kMaterials,
    kImages,
    kGeometries,
    kControllers,
    kLights,
    kCameras,
    kNodes,
    kAnimations,
    kCount
};

/// What a geometry depends on besides its element. Nodes that agree in all of it share the geometry.
struct FbxColladaGeometryUse {
    const FbxColladaMaterialSymbols& symbols;  // of the materials that its polygons can have
    FbxUtf8String deformer = {};  // the controller that the node shows, with its skeletons; "" for none
};

/// The geometries that were made of one element for one use: a mesh, lines or both. None when there is
/// nothing to show.
using FbxColladaGeometries = Vector<FbxGeometry*>;

/// Something in a library that the document refers to by its id.
struct FbxColladaItem {
    _xmlNode* element = nullptr;
    FbxObject* object = nullptr;  // once it is imported
    /// Of a "geometry": what was made for each use, by its symbols and its deformer.
    HashMap<const FbxColladaMaterialSymbols*, HashMap<FbxUtf8String, FbxColladaGeometries>> versions = {};
    const FbxColladaGeometries* firstVersion = nullptr;
    /// Set when its import begins, which happens once: nothing comes of a second try, and whoever asks for it
    /// meanwhile would go round in a circle.
    bool wasStarted = false;
    bool isRefused = false;  // as a copy, which takes long to find out: the load can't afford another
};

/// What the parts of the reader share while they make a scene of a document.
class FbxColladaContext {
public:
    /// Indexes the document, which has to outlive the context.
    FbxColladaContext(FbxScene& scene, _xmlNode* root, std::string_view filePath, const FbxUnitScale& unit,
                      bool onlyStill);
    FbxColladaContext(const FbxColladaContext&) = delete;
    FbxColladaContext& operator=(const FbxColladaContext&) = delete;

    FbxScene& scene;
    FbxKitManager& manager;
    FbxLoadBudget& budget;
    _xmlNode* const root;
    const FbxUtf8String filePath;
    const FbxUnitScale unit;  // of the document
    const bool onlyStill;     // as in kImportOnlyStillOption

    /// The item's object, which is imported when it is first asked for. Reports an unknown id.
    FbxObject* FindLibraryObject(FbxColladaLibrary library, std::string_view id);
    /// Ids are shared by all libraries. Null when there is no such item.
    FbxColladaItem* FindItem(std::string_view id);
    /// An item that a node shows. Null when the library has none with the id, which is reported as missing
    /// content.
    FbxColladaItem* FindShownItem(FbxColladaLibrary library, std::string_view id);
    /// Whether the load can afford to read an element, which costs nothing for the first time. Null costs
    /// nothing either. The content is as in FbxLoadBudget::Spend, the price in bytes for a character.
    bool MayRead(_xmlNode* element, const char* content, std::int64_t price = 6);
    /// Whether the load can afford to look for some of the element's children, whatever they hold. Costs
    /// nothing for the first time.
    bool MaySearch(const _xmlNode* element, const char* content);
    /// Numbers the symbols of a node's materials, of which each comes once. Nodes that have the same in other
    /// orders get the same numbers.
    const FbxColladaMaterialSymbols& NumberSymbols(std::span<const FbxUtf8String> symbols);

    /// A "source" element of an animation, a geometry or a controller.
    _xmlNode* FindSource(std::string_view id) const;
    /// The source that the parent's first "input" of that semantic refers to.
    _xmlNode* FindInputSource(const _xmlNode* parent, std::string_view semantic) const;

    // For the user: what goes wrong without stopping the import. Texts, characters and integers are joined.

    template <class... Pieces>
    void ReportError(const Pieces&... pieces) const {
        Report("ERROR: ", pieces...);
    }
    template <class... Pieces>
    void ReportWarning(const Pieces&... pieces) const {
        Report("Warning: ", pieces...);
    }
    /// Warns of something visible that the scene will lack, since it isn't supported.
    template <class... Pieces>
    void ReportMissingContent(const Pieces&... pieces) {
        ReportWarning(pieces...);
        if (missingContent.IsEmpty()) missingContent = FbxUtf8StringConcat(pieces...);
    }
    /// Tells of an error in the document that leaves something visible out of the scene.
    template <class... Pieces>
    void ReportMissingByError(const Pieces&... pieces) {
        ReportError(pieces...);
        if (missingContent.IsEmpty()) missingContent = FbxUtf8StringConcat(pieces...);
    }
    /// The first text of the two reports above; "" when nothing visible is missing.
    const FbxUtf8String& GetMissingContent() const { return missingContent; }

    FbxColladaAnimations animations;
    FbxColladaParamScopes paramScopes;
    HashMap<const _xmlNode*, FbxColladaMaterialBinding> materialBindings;  // by the instances

private:
    template <class... Pieces>
    void Report(const Pieces&... pieces) const {
        if (HasLog()) FbxNotifyUser(manager, FbxUtf8StringConcat(pieces...));
    }
    bool HasLog() const;
    void IndexLibraries();
    void IndexSources();
    void CompleteSources(std::span<_xmlNode* const> allSources);

    FbxUtf8String missingContent;
    HashMap<FbxUtf8String, FbxColladaItem> items;
    HashMap<FbxUtf8String, _xmlNode*> sources;
    HashMap<const _xmlNode*, std::int64_t> readElements;              // with their sizes; 0 if read once
    HashMap<const _xmlNode*, std::int64_t> searchedElements;          // with the numbers of their children
    HashMap<FbxUtf8String, FbxColladaMaterialSymbols> symbolNumbers;  // by the sorted symbols
};

}  // namespace fbxkit
