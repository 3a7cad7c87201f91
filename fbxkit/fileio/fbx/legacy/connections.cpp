#include "fbxkit/fileio/fbx/legacy/connections.h"

#include "fbxkit/attributes/camera.h"
#include "fbxkit/attributes/light.h"
#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/deformer.h"
#include "fbxkit/deformation/geometry_weighted_map.h"
#include "fbxkit/fileio/fbx/connector.h"
#include "fbxkit/fileio/fbx/legacy/engine.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/texture.h"

namespace fbxkit {
namespace {

/// The object that the source of a connection belongs to: the attribute of a node for deformers and the like,
/// which older files connect to the node. Else the destination itself.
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
    const std::string_view kind = engine.file.NextString();
    if (!FbxIsConnectionKind(kind)) return;
    const FbxPropertyRef source = ReadSource(engine, kind[0]);
    connector.Connect(source, ReadDestination(engine, source, kind[1]));
}

/// Finds a node by its full name, or by its name without "Model::", as version 5 has it. Null when there is
/// none.
FbxNode* FindModel(const FbxLegacyReadEngine& engine, const FbxUtf8String& name) {
    if (name.IsEmpty()) return nullptr;
    auto* const node = engine.FindObject<FbxNode>(name);
    return node ? node : engine.FindObject<FbxNode>("Model::" + name);
}

}  // namespace

void ReadConnections(FbxLegacyReadEngine& engine) {
    if (const FbxFieldBlock section(engine.file, "Connections"); section) {
        FbxConnector connector;
        engine.file.ForEachField("Connect", [&] { ReadConnection(engine, connector); });
    }
}

void ConnectJoints(FbxLegacyReadEngine& engine) {
    for (FbxCluster* cluster : engine.document.GetSrcObjects<FbxCluster>()) {
        if (cluster->GetLinkNode()) continue;
        if (FbxNode* const joint = FindModel(engine, cluster->GetLinkName())) cluster->ConnectLinkNode(joint);
        FbxNode* const model = FindModel(engine, cluster->GetAssociateModelName());
        if (model) cluster->ConnectAssociateModel(model);
    }
}

}  // namespace fbxkit
