#pragma once

#include <cstdint>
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

/// What a geometry depends on besides its element: which materials its polygons can have, and what deforms
/// it. Nodes that agree in all of it share the geometry.
struct FbxColladaGeometryUse {
    FbxColladaMaterialSymbols symbols = {};
    const _xmlNode* controller = nullptr;  // that the node shows; null for the plain geometry
    FbxUtf8String skeletons = {};          // that have the joints, as the node names them

    bool operator==(const FbxColladaGeometryUse&) const = default;
};

/// The geometries that were made of one element for one use: a mesh, lines or both. None when there is
/// nothing to show.
struct FbxColladaGeometryVersion {
    FbxColladaGeometryUse use;
    Vector<FbxGeometry*> geometries = {};
};

/// Something in a library that the document refers to by its id.
struct FbxColladaItem {
    _xmlNode* element = nullptr;
    FbxObject* object = nullptr;                      // once it is imported
    Vector<FbxColladaGeometryVersion> versions = {};  // of a "geometry" or "controller"
    /// Set when its import begins, which happens once: nothing comes of a second try, and whoever asks for it
    /// meanwhile would go round in a circle.
    bool wasStarted = false;
};

/// What the parts of the reader share while they make a scene of a document.
class FbxColladaContext {
public:
    /// Indexes the document, which has to outlive the context.
    FbxColladaContext(FbxScene& scene, _xmlNode* root, std::string_view filePath, const FbxUnitScale& unit);
    FbxColladaContext(const FbxColladaContext&) = delete;
    FbxColladaContext& operator=(const FbxColladaContext&) = delete;

    FbxScene& scene;
    FbxKitManager& manager;
    _xmlNode* const root;
    const FbxUtf8String filePath;
    const FbxUnitScale unit;  // of the document

    /// The item's object, which is imported when it is first asked for. Reports an unknown id.
    FbxObject* FindLibraryObject(FbxColladaLibrary library, std::string_view id);
    /// Ids are shared by all libraries. Null when there is no such item.
    FbxColladaItem* FindItem(std::string_view id);
    /// An item that a node shows. Null when the library has none with the id, which is reported as missing
    /// content.
    FbxColladaItem* FindShownItem(FbxColladaLibrary library, std::string_view id);
    /// What is there for the use. Null when it has to be made; a document with too many uses gets the first
    /// version again.
    const FbxColladaGeometryVersion* FindVersion(const FbxColladaItem& item,
                                                 const FbxColladaGeometryUse& use);
    /// Whether one more copy may be made of an element. Copies of copies can outgrow everything.
    bool SpendCopy(_xmlNode* element);
    /// Whether an object may be made of one more name in a list: a joint of a skin, or a target of a morph. A
    /// few letters become more than a kilobyte, so a small document can't have any number of them.
    bool SpendListedObject() { return --listedObjectsLeft >= 0; }

    /// A "source" element of an animation, a geometry or a controller.
    _xmlNode* FindSource(std::string_view id) const;
    /// The source that the parent's first "input" of that semantic refers to.
    _xmlNode* FindInputSource(const _xmlNode* parent, std::string_view semantic) const;
    /// The source that FindInputSource finds, for content that is read anew with each use. Null once sources
    /// were used again so often that a small document would make endless values of them.
    _xmlNode* TakeInputSource(const _xmlNode* parent, std::string_view semantic);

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
    int repeatedLightsLeft = 1000;
    HashSet<const _xmlNode*> takenSources;
    std::int64_t repeatedSizeLeft;  // of sources that are taken again
    std::int64_t copySizeLeft;      // of elements that may be copied
    std::int64_t listedObjectsLeft;
};

}  // namespace fbxkit
