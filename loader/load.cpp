#include "loader/load.h"

#include <algorithm>
#include <mutex>
#include <new>
#include <utility>

#include "fbxkit/fileio/format_registry.h"
#include "fbxkit/geometry/trim_nurbs_surface.h"
#include "fbxkit/manager/io_settings.h"
#include "fbxkit/manager/load_budget.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/scene/scene_box.h"
#include "fbxkit/shading/surface_material.h"
#include "fbxkit/triangulation/geometry_reshaper.h"
#include "loader/image_nodes.h"

// What a host calls

FbxIOSetting::FbxIOSetting()
    : axes(kFbxZUp),
      unit(kFbxMetres),
      materials(1),
      textures(1),
      animation(1),
      password{},
      message{},
      progress(nullptr) {}
FbxIOSetting::~FbxIOSetting() = default;
FbxIOSetting& FbxIOSetting::operator=(const FbxIOSetting& other) = default;

bool loadFbxMemory(const char* path, FbxMemoryScene** scene, FbxIOSetting* settings) {
    using namespace fbxkit;
    if (!scene) return false;
    FbxIOSetting defaults;
    FbxIOSetting& used = settings ? *settings : defaults;
    std::unique_ptr<FbxMemoryImage> image;
    bool isSound = false;
    const auto fail = [&](const char* reason) {
        FbxCopyText(used.message, reason);
        if (image) image->Clear();
    };
    // The host need not be written in C++, and no file may end it.
    try {
        image = std::make_unique<FbxMemoryImage>();
        FbxLoaderContext context;
        isSound = buildFbxMemoryImage(context, path ? path : "", *image, used);
    } catch (const std::bad_alloc&) {
        fail("Insufficient memory");
    } catch (const std::exception& error) {
        fail(error.what());
    } catch (...) {
        fail("Unknown error");
    }
    *scene = image.release();
    return isSound;
}

void freeFbxMemory(FbxMemoryScene** scene) {
    if (scene) delete static_cast<fbxkit::FbxMemoryImage*>(std::exchange(*scene, nullptr));
}

namespace fbxkit {
namespace {

/// Held while a load makes or destroys its manager, never while it reads. So what managers do at these times,
/// in plug-ins too, needs no lock of its own.
std::mutex loaderMutex;

/// "FBXKIT" and the Chinese words for "initialisation failed", in the encoding GBK, as hosts know it.
constexpr char kNotInitialised[] = "FBXKIT\xB3\xF5\xCA\xBC\xBB\xAF\xCA\xA7\xB0\xDC";

/// Gives settings the options of the file formats. All others only exist to be shown to users, and making
/// them would take a quarter of the time of a small load.
void FillLoadOptions(FbxKitManager& manager, FbxIOSettings& settings) {
    constexpr FbxIOOption kGroups[] = {
        FbxIOGroup(0, "Import", "Import"),
        FbxIOGroup(1, "AdvOptGrp", "Advanced Options"),
        FbxIOGroup(2, "FileFormat", "File Format"),
    };
    settings.AddOptions(FbxIOSettings::kRootName, kGroups);
    manager.GetFormatRegistry().FillReaderIOSettings(settings);
}

bool CreateManager(FbxLoaderContext& context) {
    const std::lock_guard lock(loaderMutex);
    try {
        context.manager = FbxCreateKitManager(&FillLoadOptions);
        FbxKitManager* const manager = context.manager.get();
        manager->SetIOSettings(FbxIOSettings::Create(manager, FbxIOSettings::kRootName));
        context.CreateScene();
        return true;
    } catch (const std::bad_alloc&) {
        return false;
    }
}

void Report(const FbxIOSetting& settings, float progress) {
    if (settings.progress) settings.progress(progress);
}

/// The number of materials in the scene, and of those that its nodes have from other documents.
int CountMaterials(const FbxScene& scene) {
    HashSet<const FbxSurfaceMaterial*> others;
    for (const FbxNode* node : scene.GetSrcObjects<FbxNode>()) {
        for (const FbxSurfaceMaterial* material : node->GetSrcObjects<FbxSurfaceMaterial>())
            if (material->FindDocument() != &scene) others.insert(material);
    }
    return scene.GetMaterialCount() + static_cast<int>(others.size());
}

void ConvertNodes(const FbxScene& scene, FbxMemoryImage& image, const FbxIOSetting& settings) {
    const FbxNode& root = *scene.GetRootNode();
    FbxCopyText(image.name, root.GetNameAsString());
    image.childCount = root.GetChildNodeCount();
    const std::span children = FbxMakeChildRecords(image, image.childCount, image.children);
    FbxImageContext context(image, root, CountMaterials(scene));
    for (int i = 0; i < image.childCount; ++i) {
        Report(settings, static_cast<float>(i) / static_cast<float>(image.childCount));
        convertFbxNode(*root.GetChildNodeAt(i), children[i], context);
    }
    context.collector.WriteBatch();
    Report(settings, 1);
}

void StoreBox(const FbxScene& scene, FbxMemoryImage& image) {
    FbxVec4 minimum, maximum, centre;
    if (!FbxComputeSceneBox(scene, minimum, maximum, centre)) return;
    for (int i = 0; i < 3; ++i) {
        image.boxMinimum[i] = minimum[i];
        image.boxMaximum[i] = maximum[i];
        image.boxCentre[i] = centre[i];
    }
    for (auto* const vector : {&image.boxMinimum, &image.boxMaximum, &image.boxCentre})
        FbxMakeFinite(*vector);
}

}  // namespace

void FbxLoaderContext::CreateScene() {
    scene = FbxScene::Create(manager.get(), "My Scene");
}

void FbxLoaderContext::destroyManagerLocked() noexcept {
    if (!manager) return;
    const std::lock_guard lock(loaderMutex);
    manager.reset();
}

bool buildFbxMemoryImage(FbxLoaderContext& context, const char* path, FbxMemoryImage& image,
                         FbxIOSetting& settings) {
    if (!CreateManager(context)) {
        std::ranges::copy(kNotInitialised, settings.message);
        return false;
    }
    Report(settings, 0);
    const FbxLoadBudget::Scope load(*context.manager);
    bool isSound = importFbxScene(context, path, settings);
    FbxGeometryReshaper reshaper(context.manager.get());
    const bool hasAllSurfaces = reshaper.TessellateScene(context.scene) &&
                                context.scene->GetSrcObjectCount<FbxTrimNurbsSurface>() == 0;
    if (!hasAllSurfaces && isSound) {
        FbxCopyText(settings.message, "A trimmed or damaged curved surface was left out");
        isSound = false;
    }
    ConvertNodes(*context.scene, image, settings);
    StoreBox(*context.scene, image);
    const FbxUtf8String missing = context.manager->GetService<FbxLoadBudget>().GetMissingContent();
    if (!missing.IsEmpty()) {
        FbxCopyText(settings.message, missing);
        isSound = false;
    }
    Report(settings, 1);
    return isSound;
}

}  // namespace fbxkit
