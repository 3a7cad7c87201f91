#include "fbxkit/fileio/fbx/read_engine.h"

#include <algorithm>

#include "fbxkit/fileio/fbx/object_class.h"
#include "fbxkit/fileio/importer.h"
#include "fbxkit/fileio/texture_path.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/geometry/nurbs.h"
#include "fbxkit/geometry/patch.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/manager/notification_log.h"
#include "fbxkit/manager/plugin.h"
#include "fbxkit/object/quiet_end.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/video.h"

namespace fbxkit {
namespace {

/// Roughly the memory that a template adds to each object: its texts, and the properties that the class
/// doesn't have, with their choices. All else is next to nothing.
std::int64_t CountAddedMemory(const FbxObject& fileTemplate) {
    constexpr std::int64_t kPropertySize = 500, kChoiceSize = 150, kSizePerCharacter = 2;
    std::int64_t memory = 0;
    const FbxPropertyRef root = fileTemplate.RootProperty();
    for (FbxPropertyRef p = root.GetFirstDescendent(); p.IsValid(); p = root.GetNextDescendent(p)) {
        if (!p.HasFlag(FbxPropertyFlag::kFromClass)) memory += kPropertySize + kChoiceSize * p.GetEnumCount();
        if (p.GetTypeCode() == FbxTypeCode::kText)
            memory += kSizePerCharacter * std::ssize(p.Get<FbxUtf8String>().View());
    }
    return memory;
}

}  // namespace

FbxReadEngine::FbxReadEngine(FbxImporter& importer, FbxFieldFile& file, FbxDocument& document)
    : importer(importer),
      manager(*importer.GetManager()),
      budget(manager.GetService<FbxLoadBudget>()),
      status(importer.GetStatus()),
      file(file),
      document(document),
      scene(document.As<FbxScene>()),
      options(importer.GetIOSettings()),
      properties(file, status) {}

FbxReadEngine::~FbxReadEngine() {
    for (const auto& [objectClass, fileTemplate] : templates) FbxDestroyQuietly(fileTemplate.object);
}

void FbxReadEngine::ReadPluginParameters(const FbxObjectEntry& entry) {
    if (FbxPlugin* plugin = manager.FindPlugin(entry.name, entry.subType)) {
        FbxObject* parameters = FbxObject::Create(&manager, FbxUtf8StringConcat(entry.name, " Parameters"));
        ReadObjectProperties(*parameters);
        file.RewindScope();  // the scene keeps them as well
        plugin->ReadParameters(*parameters);
        parameters->Destroy();
        return;
    }
    FbxNotifyUser(
        manager,
        FbxUtf8StringConcat(
            "The FBX plug-in cannot locate FBX plug-in extension ", entry.name, " version ", entry.subType,
            " that is associated with this file. The import process will continue without it, "
            "which may cause unexpected results."));
}

// Creation

void FbxReadEngine::AddTemplate(FbxObject& fileTemplate) {
    const FbxClassRecord* objectClass = fileTemplate.GetRuntimeClassId().GetRecord();
    const Template entry = {&fileTemplate, CountAddedMemory(fileTemplate)};
    if (!templates.emplace(objectClass, entry).second) fileTemplate.Destroy();
}

FbxObject* FbxReadEngine::CreateObjectOf(FbxClassHandle baseClass, const FbxObjectEntry& entry,
                                         std::string_view namedClass) {
    const FbxClassHandle found = namedClass.empty() ? FbxClassHandle() : manager.FindClassByName(namedClass);
    return Create(found.IsValid() ? found : baseClass, entry, baseClass);
}

FbxObject* FbxReadEngine::CreateGenericObject(const FbxObjectEntry& entry, FbxClassHandle parentClass) {
    FbxClassHandle objectClass = FbxResolveObjectClass(manager, entry.typeName, entry.subType, parentClass);
    // Other classes only derive from some; what the file says is kept all the same.
    while (objectClass.IsValid() && objectClass.IsAbstract()) objectClass = objectClass.GetParent();
    return Create(objectClass, entry, FbxObject::ClassId());
}

FbxObject* FbxReadEngine::Create(FbxClassHandle objectClass, const FbxObjectEntry& entry,
                                 FbxClassHandle baseClass) {
    FbxObject* object = CopyReference(entry, baseClass);
    if (!object) object = manager.CreateObjectOfClass(objectClass, entry.name);
    if (!object) return nullptr;
    if (!object->Is(baseClass)) {
        object->Destroy();
        return nullptr;
    }
    const auto found = templates.find(object->GetRuntimeClassId().GetRecord());
    if (found == templates.end()) return object;
    if (!budget.Spend(found->second.memory, "objects")) {
        if (object != entry.reference) object->Destroy();
        return nullptr;
    }
    FbxPropertyRef::ApplyTemplate(object->RootProperty(), found->second.object->RootProperty());
    return object;
}

/// A copy of the object that the entry refers to; the object itself when its content can't be loaded. Null
/// when the entry refers to none of the class.
FbxObject* FbxReadEngine::CopyReference(const FbxObjectEntry& entry, FbxClassHandle baseClass) const {
    FbxObject* const reference = entry.reference;
    if (!reference || !reference->Is(baseClass)) return nullptr;
    if (!reference->IsContentLoaded() && reference->LoadContent() == FbxObject::ContentResult::kFailed) {
        return reference;
    }
    FbxObject* copy = reference->Clone(FbxObject::kReferenceClone, nullptr);
    if (copy) copy->SetInitialName(entry.name);
    return copy;
}

bool FbxReadEngine::SpendCorners(std::int64_t count, const char* content) {
    constexpr std::int64_t kLeastFileBytes = 1, kMemory = 300;  // of each, the latter in scene and image
    cornerCount += count;
    const std::int64_t surplus = cornerCount - file.GetSize() / kLeastFileBytes;
    return budget.Spend(kMemory * std::clamp<std::int64_t>(surplus, 0, count), content);
}

void FbxReadEngine::ReportDamage(const FbxObject& surface, std::string_view text) {
    const FbxUtf8String& name = surface.GetNameAsString();
    const FbxUtf8String subject =
        name.IsEmpty() ? FbxUtf8String("A surface ") : FbxUtf8StringConcat("The surface \"", name, "\" ");
    importer.ReportMissingContent(subject + text);
}

void FbxReadEngine::Discard(FbxObject& object) {
    const bool isSurface = object.Is<FbxMesh>() || object.Is<FbxPatch>() || object.Is<FbxNurbs>() ||
                           object.Is<FbxNurbsSurface>();
    if (isSurface) ReportDamage(object, "is damaged and was left out");
    object.Destroy();
}

// Files within the file and beside it

namespace {

/// The file that one of the paths leads to from the scene file, the relative one first; "" without one.
FbxUtf8String FindFileByPaths(const FbxFieldFile& file, std::string_view path,
                              std::string_view relativePath) {
    const FbxUtf8String folder = file.ResolveInFolder("");
    const FbxUtf8String found = FbxFindFileOfScene({folder}, relativePath);
    return found.IsEmpty() ? FbxFindFileOfScene({folder}, path) : found;
}

}  // namespace

bool FbxReadEngine::ExtractEmbeddedFile(std::string_view field, FbxUtf8String& path,
                                        FbxUtf8String& relativePath, FbxClassHandle consumer) {
    // Only textures show the images of videos.
    const bool isWanted = options.textures || consumer != FbxVideo::ClassId();
    if (!options.extractEmbeddedData || !isWanted || !file.OpenField(field)) return false;
    const FbxUtf8String folder =
        file.GetMedia().MediaFolderPath(!file.GetMedia().HasEmbeddedFileHook(), options.extractFolder);
    const int lostFileCount = file.GetMedia().CountLostFiles();
    const int damagedFileCount = file.CountDamagedFiles();
    const bool isExtracted = file.ExtractEmbeddedFile(path, relativePath, folder, nullptr, consumer);
    file.CloseField();
    const bool isDamaged = file.CountDamagedFiles() != damagedFileCount;
    const bool isLost = isDamaged || file.GetMedia().CountLostFiles() != lostFileCount;
    if (consumer == FbxVideo::ClassId() && isLost && FindFileByPaths(file, path, relativePath).IsEmpty()) {
        importer.ReportMissingContent(
            isDamaged ? FbxUtf8StringConcat("The picture \"", path, "\" is damaged and was left out")
                      : FbxUtf8StringConcat("There is no folder to write the picture \"", path, "\" to"));
    }
    return isExtracted;
}

bool FbxReadEngine::FindFileNearby(FbxUtf8String& path, std::string_view relativePath) const {
    // A relative path begins at the scene file, whatever the folder of the process has under that name.
    if (!FbxPathIsRelative(path) && FbxFileExists(path)) return false;
    const FbxUtf8String nearby = FindFileByPaths(file, path, relativePath);
    if (nearby.IsEmpty()) return false;
    path = nearby;
    return true;
}

bool FbxReadEngine::FindMediaNearby(FbxUtf8String& path, std::string_view relativePath) const {
    return options.extractEmbeddedData && !file.GetMedia().HasEmbeddedFileHook() &&
           FindFileNearby(path, relativePath);
}

}  // namespace fbxkit
