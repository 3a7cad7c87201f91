#include "fbxkit/fileio/collada/context.h"

#include <algorithm>

#include "fbxkit/attributes/camera.h"
#include "fbxkit/attributes/light.h"
#include "fbxkit/fileio/collada/cameras_and_lights.h"
#include "fbxkit/fileio/collada/elements.h"
#include "fbxkit/fileio/collada/materials.h"
#include "fbxkit/fileio/collada/text_cursor.h"
#include "fbxkit/manager/load_budget.h"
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
                                     const FbxUnitScale& unit, bool onlyStill)
    : scene(scene),
      manager(*scene.GetManager()),
      budget(manager.GetService<FbxLoadBudget>()),
      root(root),
      filePath(filePath),
      unit(unit),
      onlyStill(onlyStill),
      animations(*this) {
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
        if (array != arrays.end() && MayRead(array->second, "points"))
            FbxColladaAddCopy(source, array->second);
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

bool FbxColladaContext::MayRead(_xmlNode* element, const char* content, std::int64_t price) {
    if (!element) return true;
    const auto [place, isNew] = readElements.try_emplace(element);
    if (isNew) return true;
    // Measured once: thousands may ask again for what the load can't afford.
    std::int64_t& size = place->second;
    if (size == 0) size = FbxColladaMeasure(element);
    return budget.Spend(price * size, content);
}

bool FbxColladaContext::MaySearch(const _xmlNode* element, const char* content) {
    constexpr std::int64_t kNanosecondsPerChild = 100;
    const auto [place, isNew] = searchedElements.try_emplace(element);
    std::int64_t& count = place->second;
    if (!isNew) return budget.SpendTime(kNanosecondsPerChild * count, content);
    for ([[maybe_unused]] const _xmlNode* child : FbxColladaChildren(element)) ++count;
    return true;
}

const FbxColladaMaterialSymbols& FbxColladaContext::NumberSymbols(std::span<const FbxUtf8String> symbols) {
    Vector<std::string_view> sorted(symbols.begin(), symbols.end());
    std::ranges::sort(sorted);
    FbxUtf8String key;
    for (const std::string_view symbol : sorted) key.Append(FbxUtf8StringConcat(symbol.size(), ':', symbol));
    const auto [place, isNew] = symbolNumbers.try_emplace(std::move(key));
    if (isNew) {
        for (const FbxUtf8String& symbol : symbols)
            place->second.emplace(symbol, static_cast<std::int32_t>(place->second.size()));
    }
    return place->second;
}

FbxObject* FbxColladaContext::FindLibraryObject(FbxColladaLibrary library, std::string_view id) {
    const LibraryRow& row = kLibraries[static_cast<int>(library)];
    FbxColladaItem* const item = FindItem(id);
    if (!item) {
        ReportError("No <", row.item, "> element with ID \"", id, "\" exists.");
        return nullptr;
    }
    if (item->object || item->wasStarted || !row.import) return item->object;
    // An ambient light leaves no object, but counts for each node that has it.
    const bool isLight = library == FbxColladaLibrary::kLights;
    if (isLight && !MayRead(item->element, "lights")) return nullptr;
    item->wasStarted = !isLight;
    item->object = row.import(*this, item->element);
    return item->object;
}

_xmlNode* FbxColladaContext::FindSource(std::string_view id) const {
    const auto found = sources.find(id);
    return found == sources.end() ? nullptr : found->second;
}

_xmlNode* FbxColladaContext::FindInputSource(const _xmlNode* parent, std::string_view semantic) const {
    return FindSource(FbxColladaGetSourceId(FbxColladaFindChildByAttribute(parent, "semantic", semantic)));
}

bool FbxColladaContext::HasLog() const {
    return manager.GetNotificationLog() != nullptr;
}

}  // namespace fbxkit
