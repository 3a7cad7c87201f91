#pragma once

#include <string_view>

#include "fbxkit/fileio/studio3ds/mesh_converter.h"
#include "fbxkit/fileio/studio3ds/motion_records.h"
#include "fbxkit/fileio/studio3ds/options.h"
#include "fbxkit/fileio/studio3ds/track_converter.h"

namespace fbxkit {

class FbxAnimStack;
class FbxMesh;
class FbxNode;
class FbxScene;

/// Makes a scene of what a file says: a node for each motion, with the object that it names.
class Fbx3dsSceneBuilder {
public:
    Fbx3dsSceneBuilder(FbxScene& scene, const Fbx3dsReadOptions& options, const Fbx3dsObjects& objects,
                       std::span<const Fbx3dsMotion> motions, std::string_view imageFolder);
    void BuildScene();

private:
    void SetGlobalColors();
    void StoreTake(const FbxAnimStack& stack);

    void CreateNodes();
    FbxNode* CreateObjectNode(const Fbx3dsMotion& motion);
    void BindMesh(const Fbx3dsMotion& motion, FbxNode& node);
    FbxNode* CreateLightNode(const Fbx3dsMotion& motion);
    FbxNode* CreateCameraNode(const Fbx3dsMotion& motion);
    void AimAtTarget(const Fbx3dsMotion& motion, FbxNode& node, const Fbx3dsPoint* position);
    void ConnectNodes();

    FbxScene& scene;
    const Fbx3dsReadOptions& options;
    const Fbx3dsObjects& objects;
    std::span<const Fbx3dsMotion> motions;
    double sceneScale;
    Fbx3dsSceneMaterials materials;
    Fbx3dsMeshConverter meshConverter;
    Fbx3dsTrackConverter tracks;

    /// Nodes share the mesh of an object.
    struct SceneMesh {
        FbxMesh* mesh = nullptr;
        Vector<FbxSurfaceMaterial*> materials;
        Fbx3dsPoint pivot;
    };
    Vector<SceneMesh> meshes;
    Vector<FbxNode*> nodes;  // of the motions; null for those that nobody wants
};

}  // namespace fbxkit
