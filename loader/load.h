#pragma once

#include <memory>

#include "fbxkit/manager/manager.h"
#include "loader/image_memory.h"

namespace fbxkit {

class FbxScene;

/// The manager of one load and the scene in it. Both end with the context.
struct FbxLoaderContext {
    FbxLoaderContext() = default;
    ~FbxLoaderContext() { destroyManagerLocked(); }
    FbxLoaderContext(const FbxLoaderContext&) = delete;
    FbxLoaderContext& operator=(const FbxLoaderContext&) = delete;

    /// Replaces the scene by an empty one.
    void CreateScene();
    /// Takes the loader's lock and destroys the manager under it. The caller must not hold the lock.
    void destroyManagerLocked() noexcept;

    std::unique_ptr<FbxKitManager> manager;
    FbxScene* scene = nullptr;
};

/// Runs one load into an empty image. False when the file can't be read or has faults; the settings then have
/// a message.
bool buildFbxMemoryImage(FbxLoaderContext& context, const char* path, FbxMemoryImage& image,
                         FbxIOSetting& settings);

/// Reads the file into the context's scene, and turns the scene to the axes and the unit of the settings.
/// False with a message when the file can't be read, which leaves an empty scene, and when the scene has
/// faults, which leaves it whole.
bool importFbxScene(FbxLoaderContext& context, const char* path, FbxIOSetting& settings);

}  // namespace fbxkit
