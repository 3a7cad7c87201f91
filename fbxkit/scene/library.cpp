#include "fbxkit/scene/library.h"

#include "fbxkit/scene/document_info.h"

namespace fbxkit {
namespace {

constexpr const char* kSystemLibrary = "SystemLibrary";

}  // namespace

void FbxLibrary::Construct(FbxObject* prototype) {
    FbxDocument::Construct(prototype);
    SetSystemLibrary(false);
    FbxPropertyRef::FindOrCreateOnObject(GetDocumentInfo(), kKStringType, "LocalizationPrefix").Set("");
}

void FbxLibrary::SetSystemLibrary(bool on) {
    FbxPropertyRef::FindOrCreateOnObject(GetDocumentInfo(), kBoolType, kSystemLibrary).Set(on);
}

bool FbxLibrary::IsSystemLibrary() const {
    const FbxDocumentInfo* info = GetDocumentInfo();
    return info && info->FindProperty(kSystemLibrary).Get<bool>();
}

}  // namespace fbxkit
