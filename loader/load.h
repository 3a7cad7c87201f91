#pragma once

#include <memory>

#include "fbxkit/manager/manager.h"
#include "loader/image_memory.h"

namespace fbxkit {

class FbxScene;

/// What one load works with. It ends with the load, whatever happens.
struct FbxLoaderContext {
    FbxLoaderContext() = default;
    ~FbxLoaderContext() { destroyManagerLocked(); }
    FbxLoaderContext(const FbxLoaderContext&) = delete;
    FbxLoaderContext& operator=(const FbxLoaderContext&) = delete;

    /// An empty one in place of the present scene.
    void CreateScene();
    void destroyManagerLocked() noexcept;

    std::unique_ptr<FbxKitManager> manager;
    FbxScene* scene = nullptr;
};

/// Runs one load into an empty image.
bool buildFbxMemoryImage(FbxLoaderContext& context, const char* path, FbxMemoryImage& image,
                         FbxIOSetting& settings);

/// Reads the file into the scene, which gets the axes and the unit of the settings. False also when the
/// scene has faults. Nothing remains of a failed import: the context has a new scene then.
bool importFbxScene(FbxLoaderContext& context, const char* path, FbxIOSetting& settings);

}  // namespace fbxkit
