#include "fbxkit/documents/library.h"

#include "fbxkit/animation/anim_evaluator.h"
#include "fbxkit/documents/asset_filters.h"
#include "fbxkit/documents/document_info.h"
#include "fbxkit/documents/object_cloner.h"
#include "fbxkit/documents/processor_xref_copy.h"
#include "fbxkit/documents/reference_resolver.h"
#include "fbxkit/foundation/folder.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/object/quiet_end.h"
#include "fbxkit/scene/environment.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/binding_table.h"
#include "fbxkit/shading/implementation.h"

namespace fbxkit {
namespace {

constexpr const char* kSystemLibrary = "SystemLibrary";
constexpr const char* kLocalizationPrefix = "LocalizationPrefix";

/// Accepts everything but implementations and binding tables: shaders stay in the document of their
/// materials.
const FbxClassFilter& MakeDependentsFilter(FbxObjectContext& context) {
    FbxObjectFilterCache& filters = context.GetFilters();
    return filters.Not(filters.Or(filters.ForClass(FbxImplementation::ClassId()),
                                  filters.ForClass(FbxBindingTable::ClassId())));
}

const FbxClassFilter& MakeImportFilter(FbxObjectContext& context) {
    FbxObjectFilterCache& filters = context.GetFilters();
    return filters.And(filters.Not(filters.ForExactClass(FbxGlobalSettings::ClassId())),
                       filters.Not(filters.ForExactClass(FbxCollection::ClassId())));
}

const FbxClassFilter& MakeAssetFilter(FbxObjectContext& context) {
    FbxObjectFilterCache& filters = context.GetFilters();
    return filters.And(FbxMakeLibraryAssetFilter(context),
                       filters.Not(filters.ForClass(FbxEnvironment::ClassId())));
}

/// Whether the document is a scene that can't do without the member: its root node, its settings or its
/// evaluator.
bool IsNeededBy(const FbxDocument& document, const FbxObject* member) {
    const FbxScene* const scene = document.As<FbxScene>();
    return scene && (member == scene->GetRootNode() || member == scene->GetGlobalSettings() ||
                     member == scene->GetEvaluator());
}

struct DestroyObject {
    void operator()(FbxObject* object) const { FbxDestroyQuietly(object); }
};

}  // namespace

void FbxLibrary::Construct(FbxObject* prototype) {
    FbxDocument::Construct(prototype);
    SetSystemLibrary(false);
    SetLocalizationBaseNamePrefix("");
}

void FbxLibrary::Destruct(bool recursive) {
    if (localization) GetManager()->RemoveLocalizationManager(*localization);
    localization.reset();
    FbxDocument::Destruct(recursive);
}

// Assets

bool FbxLibrary::AddAsset(FbxObject* object) {
    return FbxIsLibraryAsset(object) && ConnectSrcObject(object);
}

int FbxLibrary::GetAssetCount() const {
    return RootProperty().GetSrcCount(&MakeAssetFilter(GetContext()));
}

FbxObject* FbxLibrary::GetAsset(int index) const {
    return RootProperty().GetSrc(index, &MakeAssetFilter(GetContext())).GetOwner();
}

FbxObject* FbxLibrary::CloneAsset(FbxObject* asset, FbxObject* container) const {
    if (!asset) return nullptr;
    const FbxCloneEntry rules{.kind = kReferenceClone};
    FbxCloneMap map;
    map.emplace(asset, rules);
    FbxObjectCloner().AddDependents(map, *asset, rules, &MakeDependentsFilter(GetContext()));
    FbxObjectCloner::CloneSet(map, container);
    return map.at(asset).clone;
}

bool FbxLibrary::ImportAssets(FbxDocument& document) {
    return ImportAssetsFiltered(document, MakeImportFilter(GetContext()));
}

bool FbxLibrary::ImportAssetsFiltered(FbxDocument& document, const FbxObjectFilter& filter) {
    FbxObjectSet objects;
    for (int i = 0; i < document.RootProperty().GetSrcCount(&filter); ++i) {
        FbxObject* const member = document.RootProperty().GetSrc(i, &filter).GetOwner();
        if (!member || IsNeededBy(document, member) || !objects.insert(member).second) continue;
        FbxCollectConnectedObjects(objects, member, &MakeDependentsFilter(GetContext()));
    }
    const std::unique_ptr<FbxProcessor, DestroyObject> fileCopier(objects.empty() ? nullptr
                                                                                  : MakeFileCopier());
    bool isMoved = true;
    for (FbxObject* object : objects) {
        if (object == &document || IsNeededBy(document, object)) continue;  // others can depend on them
        if (fileCopier) fileCopier->ProcessSingleObject(object);
        const bool isMember = document.IsMember(object);
        ConnectSrcObject(object);
        if (isMember) isMoved &= document.DisconnectSrcObject(object);
    }
    return isMoved;
}

/// What copies the files of assets into the media folder of the library; null when the library came from no
/// file.
FbxProcessor* FbxLibrary::MakeFileCopier() const {
    const FbxDocumentInfo* const info = GetDocumentInfo();
    const FbxUtf8String url = info ? info->SrcDocumentUrl().Get() : FbxUtf8String();
    if (url.IsEmpty()) return nullptr;
    auto* const copier = FbxProcessorXRefCopyUserLibrary::Create(&GetContext(), "");
    const FbxUtf8String mediaFolder = FbxPathChangeExtension(url, ".fbm");
    copier->OutputDirectory().Set(mediaFolder);
    copier->CopyExternalAssets().Set(false);
    FbxFolderCreate(mediaFolder);
    return copier;
}

// Settings

void FbxLibrary::SetSystemLibrary(bool on) {
    FbxPropertyRef::FindOrCreateOnObject(GetDocumentInfo(), kBoolType, kSystemLibrary).Set(on);
}

bool FbxLibrary::IsSystemLibrary() const {
    const FbxDocumentInfo* info = GetDocumentInfo();
    return info && info->FindProperty(kSystemLibrary).Get<bool>();
}

void FbxLibrary::SetLocalizationBaseNamePrefix(FbxTextView prefix) {
    FbxPropertyRef::FindOrCreateOnObject(GetDocumentInfo(), kKStringType, kLocalizationPrefix).Set(prefix);
}

FbxUtf8String FbxLibrary::GetLocalizationBaseNamePrefix() const {
    const FbxDocumentInfo* info = GetDocumentInfo();
    if (!info) return {};
    const auto prefix = info->FindProperty(kLocalizationPrefix).Get<FbxUtf8String>();
    return prefix.IsEmpty() ? FbxUtf8String("FBXASSET") : prefix;
}

FbxLocalizationManager& FbxLibrary::GetLocalization() const {
    if (!localization) {
        localization = MakeOwned<FbxLocalizationManager>();
        GetManager()->AddLocalizationManager(*localization);
    }
    const FbxUtf8String prefix = GetLocalizationBaseNamePrefix();
    if (!prefix.IsEmpty() && localization->GetPrefix().IsEmpty()) {
        localization->SetPrefix(FbxPathGetFileName(prefix));
        FbxUtf8String path;
        if (GetManager()->GetReferenceResolver().GetFirstMatchingUrl(prefix + "-", "xlf", this, path))
            localization->SetFolder(FbxPathGetFolder(path));
    }
    return *localization;
}

const char* FbxLibrary::Localize(const char* identifier, const char* otherwise) const {
    const FbxLocalization* const current = GetLocalization().GetCurrent();
    const FbxUtf8String* const text = current ? current->Find(FbxTextView(identifier)) : nullptr;
    return text ? text->GetText() : FbxDocument::Localize(identifier, otherwise);
}

}  // namespace fbxkit
