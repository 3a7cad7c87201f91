#include "fbxkit/fileio/fbx/legacy/sections.h"

#include <algorithm>

#include "fbxkit/attributes/camera.h"
#include "fbxkit/attributes/light.h"
#include "fbxkit/deformation/deformer.h"
#include "fbxkit/deformation/geometry_weighted_map.h"
#include "fbxkit/fileio/fbx/connector.h"
#include "fbxkit/fileio/fbx/legacy/dispatcher.h"
#include "fbxkit/fileio/fbx/legacy/engine.h"
#include "fbxkit/fileio/importer.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/texture.h"

namespace fbxkit {
namespace {

/// False for a damaged entry.
bool ReadEntry(FbxLegacyReadEngine& engine, std::string_view typeName) {
    FbxFieldFile& file = engine.file;
    FbxLegacyObjectEntry entry;
    entry.typeName = typeName;
    entry.fullName = file.NextString();
    entry.name = FbxObject::StripTypePrefix(entry.fullName);
    entry.subType = file.NextString();
    if (file.NextString() == "ReferenceTo") entry.reference = engine.FindReference(file.NextString());
    if (const FbxFieldBlock block(file); block) ReadObject(engine, entry);
    engine.importer.GetProgress().Advance(1, entry.name);
    if (engine.status.GetCode() != kStatusInvalidFile) return true;
    engine.status.SetCodeFormatted(kStatusInvalidFile, "File is corrupted %s", file.FileName());
    return false;
}

/// Older models had what now belongs to their attributes.
FbxObject* FindUser(const FbxObject& source, FbxObject* destination) {
    const FbxNode* node = destination ? destination->As<FbxNode>() : nullptr;
    if (!node) return destination;
    const bool isOfAttribute = source.Is<FbxDeformer>() || source.Is<FbxGeometryWeightedMap>() ||
                               (source.Is<FbxTexture>() && (node->GetLight() || node->GetCamera()));
    if (isOfAttribute) return node->GetSrcObject<FbxNodeAttribute>();
    return destination;
}

FbxPropertyRef FindProperty(const FbxObject* object, std::string_view path) {
    return object ? object->FindPropertyHierarchical(path) : FbxPropertyRef();
}

FbxPropertyRef ReadSource(FbxLegacyReadEngine& engine, char kind) {
    const std::string_view name = engine.file.NextString();
    if (kind == 'E') return engine.document.RootProperty();
    FbxObject* object = engine.FindObject(name);
    if (kind == 'P') return FindProperty(object, engine.file.NextString());
    return object ? object->RootProperty() : FbxPropertyRef();
}

FbxPropertyRef ReadDestination(FbxLegacyReadEngine& engine, const FbxPropertyRef& source, char kind) {
    FbxObject* object = engine.FindObject(engine.file.NextString());
    if (!source.IsValid()) return {};
    const bool isObject = source.IsRoot();
    if (kind != 'P') {
        if (isObject) object = FindUser(*source.GetOwner(), object);
        return object ? object->RootProperty() : FbxPropertyRef();
    }
    const std::string_view path = engine.file.NextString();
    const bool isPlate = path == "Background Texture" || path == "Foreground Texture";
    if (!isObject || !isPlate) return FindProperty(object, path);
    object = FindUser(*source.GetOwner(), object);
    const FbxPropertyRef property = FindProperty(object, path);
    return property.IsValid() || !object ? property : object->RootProperty();
}

void ReadConnection(FbxLegacyReadEngine& engine, FbxConnector& connector) {
    constexpr std::string_view kKinds[] = {"OO", "OD", "OP", "PO", "PP", "EP"};
    const std::string_view kind = engine.file.NextString();
    if (std::ranges::find(kKinds, kind) == std::end(kKinds)) return;
    const FbxPropertyRef source = ReadSource(engine, kind[0]);
    const FbxPropertyRef destination = ReadDestination(engine, source, kind[1]);
    if (!source.IsValid() || !destination.IsValid() || connector.IsConnected(source, destination)) return;
    connector.Connect(source, destination);
}

}  // namespace

bool ReadObjects(FbxLegacyReadEngine& engine, Vector<FbxUtf8String> types) {
    const FbxFieldBlock section(engine.file, "Objects");
    if (!section) return true;
    AddTypesOfObjects(engine.file, types);
    const FbxProgressTracker& progress = engine.importer.GetProgress();
    return std::ranges::all_of(types, [&](const FbxUtf8String& type) {
        return engine.file.ForEachField(type,
                                        [&] { return ReadEntry(engine, type) && !progress.IsCancelled(); });
    });
}

void ReadConnections(FbxLegacyReadEngine& engine) {
    if (const FbxFieldBlock section(engine.file, "Connections"); section) {
        FbxConnector connector;
        engine.file.ForEachField("Connect", [&] { ReadConnection(engine, connector); });
    }
}

}  // namespace fbxkit
