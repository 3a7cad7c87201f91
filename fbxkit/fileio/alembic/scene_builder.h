#pragma once

#include <map>
#include <string_view>

#include "fbxkit/fileio/alembic/objects.h"
#include "fbxkit/fileio/alembic/xform.h"
#include "fbxkit/foundation/time_value.h"

namespace fbxkit {

class FbxAnimLayer;
class FbxCache;
class FbxMesh;
class FbxNode;
class FbxProgressTracker;
class FbxScene;
class FbxSurfaceMaterial;

/// What a scene takes from an archive.
struct FbxAlembicWishes {
    /// Without the hierarchy, the scene has a node for each geometry below the root, whose points are where
    /// the transforms place them at time 0.
    bool hierarchy = true;
    bool animation = true;
};

/// Makes a scene of an archive: a node for each transform and each geometry, polygon meshes as they are at
/// time 0, and materials. Transforms get their animation; points that move are left in the archive, where a
/// cache finds them.
class FbxAlembicSceneBuilder {
public:
    /// The path is that of the archive.
    FbxAlembicSceneBuilder(FbxOgawaArchive& archive, std::string_view path, FbxScene& scene,
                           FbxProgressTracker& progress, const FbxAlembicWishes& wishes = {});

    /// Throws FbxReadError when the host cancels the import. What is damaged is left out with a notice.
    void BuildScene();
    /// What the scene lacks of what the archive shows; "" when it has all.
    FbxUtf8String GetMissingContent() const;

private:
    /// When an object changes, its own changes and those of the transforms around it.
    struct Animation {
        const FbxOgawaTimeSampling* timeSampling;
        std::uint64_t sampleCount = 0;
        bool isAnimated = false;
    };
    struct ImportedObject {
        FbxNode* node;  // for an object that has none, the one around it
        Animation animation;
    };

    void ImportObjects();
    void ConvertMaterials();
    void ImportObject(const FbxAlembicObject& object);
    void IncludeTime(double seconds);
    Animation FindAnimation(const FbxAlembicObject& object, const FbxOgawaCompound& content) const;
    /// Where the transforms around an object place it at time 0.
    FbxTransformMatrix FindPlace(const FbxAlembicObject& object) const;
    FbxMesh* RequireMesh(const FbxAlembicObject& object, const FbxOgawaCompound& properties,
                         const FbxOgawaCompound& geometry);
    Vector<std::uint64_t> FindStillData(const FbxOgawaCompound& properties, const FbxOgawaCompound& geometry);
    FbxMesh* ConvertMesh(const FbxAlembicObject& object, const FbxOgawaCompound& geometry);
    void AddDeformers(const FbxAlembicObject& object, const FbxOgawaCompound& properties, FbxMesh& mesh);
    void CreateCache();
    FbxUtf8String GetFullName(const FbxAlembicObject& object) const;
    void AssignMaterial(const FbxOgawaCompound& properties, FbxNode& node);

    FbxOgawaArchive& archive;
    const FbxUtf8String path;
    FbxScene& scene;
    FbxProgressTracker& progress;
    const FbxAlembicWishes wishes;
    bool isWhole = true;  // false once something is left out
    bool hasOtherSurfaces = false;

    Vector<FbxAlembicObject> objects;
    Vector<ImportedObject> imported;                        // as many of the objects as are done
    Vector<FbxSurfaceMaterial*> materials;                  // by object of the archive
    Vector<FbxMesh*> meshes;                                // the same
    std::map<Vector<std::uint64_t>, FbxMesh*> stillMeshes;  // by their data
    FbxAnimLayer* layer = nullptr;
    FbxCache* cache = nullptr;
    FbxTimeRange timeSpan{FbxTimeInfinite, FbxTimeMinusInfinite};
};

}  // namespace fbxkit
