#include "fbxkit/fileio/collada/context.h"

#include <algorithm>

#include "fbxkit/attributes/camera.h"
#include "fbxkit/attributes/light.h"
#include "fbxkit/fileio/collada/cameras_and_lights.h"
#include "fbxkit/fileio/collada/elements.h"
#include "fbxkit/fileio/collada/materials.h"
#include "fbxkit/fileio/collada/text_cursor.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/surface_material.h"

namespace fbxkit {
namespace {

template <auto Import>
FbxObject* ImportAs(FbxColladaContext& context, const _xmlNode* element) {
    return Import(context, element);
}

struct LibraryRow {
    std::string_view library;
    std::string_view item;
    FbxObject* (*import)(FbxColladaContext& context, const _xmlNode* element) = nullptr;
};

/// In the order of FbxColladaLibrary. Nodes and geometry aren't imported by themselves.
constexpr LibraryRow kLibraries[] = {
    {"library_effects", "effect", &ImportAs<&FbxColladaImportEffect>},
    {"library_materials", "material", &ImportAs<&FbxColladaImportMaterial>},
    {"library_images", "image", &ImportAs<&FbxColladaImportImage>},
    {"library_geometries", "geometry"},
    {"library_controllers", "controller"},
    {"library_lights", "light", &ImportAs<&FbxColladaImportLight>},
    {"library_cameras", "camera", &ImportAs<&FbxColladaImportCamera>},
    {"library_nodes", "node"},
    {"library_animations", "animation"},
};

}  // namespace

FbxColladaContext::FbxColladaContext(FbxScene& scene, _xmlNode* root, std::string_view filePath,
                                     const FbxUnitScale& unit)
    : scene(scene),
      manager(*scene.GetManager()),
      root(root),
      filePath(filePath),
      unit(unit),
      animations(*this),
      repeatedSizeLeft(100'000 + FbxColladaMeasure(root) / 10),
      copySizeLeft(3'000'000 + 10 * FbxFileGetSize(filePath)),
      listedObjectsLeft(10'000 + FbxFileGetSize(filePath) / 100) {
    IndexSources();
    IndexLibraries();
}

/// Items can lie within items of their kind, and images also within effects. Of several that have the same
/// id, the last one counts, but first of all those of the library.
void FbxColladaContext::IndexLibraries() {
    for (const LibraryRow& row : kLibraries) {
        for (_xmlNode* library : FbxColladaChildren(root, row.library)) {
            FbxXmlWalk(library, [&](_xmlNode* node) {
                if (node == library) return true;
                if (!FbxXmlNameIs(node, row.item)) return false;
                items[FbxXmlGetAttributeText(node, "id")] = {.element = node};
                return true;
            });
        }
    }
    for (_xmlNode* library : FbxColladaChildren(root, "library_effects")) {
        FbxXmlWalk(library, [&](_xmlNode* node) {
            if (!FbxXmlNameIs(node, "image")) return true;
            items.try_emplace(FbxXmlGetAttributeText(node, "id"), FbxColladaItem{.element = node});
            return false;
        });
    }
}

void FbxColladaContext::IndexSources() {
    Vector<_xmlNode*> allSources;
    for (const char* name : {"library_animations", "library_geometries", "library_controllers"}) {
        for (_xmlNode* library : FbxColladaChildren(root, name)) {
            FbxXmlWalk(library, [&](_xmlNode* node) {
                if (!FbxXmlNameIs(node, "source")) return true;
                allSources.push_back(node);
                FbxUtf8String id = FbxXmlGetAttributeText(node, "id");
                if (!id.IsEmpty()) sources[std::move(id)] = node;
                return false;
            });
        }
    }
    CompleteSources(allSources);
}

/// Gives each source without an array a copy of the one that its accessor names, which is in another source.
void FbxColladaContext::CompleteSources(std::span<_xmlNode* const> allSources) {
    HashMap<FbxUtf8String, _xmlNode*> arrays;
    Vector<_xmlNode*> incomplete;
    for (_xmlNode* source : allSources) {
        _xmlNode* array = FbxColladaSource::FindArray(source, FbxColladaSource::kNumbers);
        if (!array) array = FbxColladaSource::FindArray(source, FbxColladaSource::kNames);
        if (!array) {
            incomplete.push_back(source);
        } else {
            arrays.emplace(FbxXmlGetAttributeText(array, "id"), array);
        }
    }
    arrays.erase(std::string_view());
    for (_xmlNode* source : incomplete) {
        const _xmlNode* const technique = FbxXmlFindChild(source, "technique_common");
        const auto array = arrays.find(FbxColladaGetSourceId(FbxXmlFindChild(technique, "accessor")));
        if (array != arrays.end() && SpendCopy(array->second)) FbxColladaAddCopy(source, array->second);
    }
}

FbxColladaItem* FbxColladaContext::FindItem(std::string_view id) {
    const auto found = items.find(id);
    return found == items.end() ? nullptr : &found->second;
}

FbxColladaItem* FbxColladaContext::FindShownItem(FbxColladaLibrary library, std::string_view id) {
    const std::string_view name = kLibraries[static_cast<int>(library)].item;
    FbxColladaItem* const item = FindItem(id);
    if (item && FbxXmlNameIs(item->element, name)) return item;
    ReportMissingByError("No <", name, "> element with ID \"", id, "\" exists.");
    return nullptr;
}

const FbxColladaGeometryVersion* FbxColladaContext::FindVersion(const FbxColladaItem& item,
                                                                const FbxColladaGeometryUse& use) {
    constexpr std::size_t kMostVersions = 256;  // all of which are compared
    const auto found = std::ranges::find(item.versions, use, &FbxColladaGeometryVersion::use);
    if (found != item.versions.end()) return &*found;
    if (item.versions.empty()) return nullptr;
    return item.versions.size() < kMostVersions && SpendCopy(item.element) ? nullptr : &item.versions.front();
}

bool FbxColladaContext::SpendCopy(_xmlNode* element) {
    if (copySizeLeft > 0) copySizeLeft -= FbxColladaMeasure(element);
    if (copySizeLeft <= 0) return false;
    // The copy takes the sources in the element anew, and has paid for them.
    FbxXmlWalk(element, [this](const _xmlNode* node) {
        takenSources.erase(node);
        return !FbxXmlNameIs(node, "source");
    });
    return true;
}

FbxObject* FbxColladaContext::FindLibraryObject(FbxColladaLibrary library, std::string_view id) {
    const LibraryRow& row = kLibraries[static_cast<int>(library)];
    FbxColladaItem* const item = FindItem(id);
    if (!item) {
        ReportError("No <", row.item, "> element with ID \"", id, "\" exists.");
        return nullptr;
    }
    if (item->object || item->wasStarted || !row.import) return item->object;
    item->wasStarted = true;
    item->object = row.import(*this, item->element);
    // An ambient light leaves no object, but counts for each node that has it.
    item->wasStarted = library != FbxColladaLibrary::kLights || --repeatedLightsLeft < 0;
    return item->object;
}

_xmlNode* FbxColladaContext::FindSource(std::string_view id) const {
    const auto found = sources.find(id);
    return found == sources.end() ? nullptr : found->second;
}

_xmlNode* FbxColladaContext::FindInputSource(const _xmlNode* parent, std::string_view semantic) const {
    return FindSource(FbxColladaGetSourceId(FbxColladaFindChildByAttribute(parent, "semantic", semantic)));
}

_xmlNode* FbxColladaContext::TakeInputSource(const _xmlNode* parent, std::string_view semantic) {
    _xmlNode* const source = FindInputSource(parent, semantic);
    if (!source || takenSources.insert(source).second) return source;
    if (repeatedSizeLeft <= 0) return nullptr;
    repeatedSizeLeft -= FbxColladaMeasure(source);
    return source;
}

bool FbxColladaContext::HasLog() const {
    return manager.GetNotificationLog() != nullptr;
}

}  // namespace fbxkit
