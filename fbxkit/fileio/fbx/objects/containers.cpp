#include "fbxkit/documents/container.h"
#include "fbxkit/documents/container_template.h"
#include "fbxkit/fileio/fbx/objects/object_readers.h"
#include "fbxkit/fileio/fbx/read_engine.h"
#include "fbxkit/foundation/dyn_array.h"

namespace fbxkit {
namespace {

/// Writes the embedded template in the open field to disk. Names are dotted: "a.b.tree" goes to
/// templates/a/b/tree.template. `path` tells where the template is now; it is empty when nothing was written.
void ExtractTemplate(FbxFieldFile& file, const FbxUtf8String& name, FbxUtf8String& path) {
    const FbxUtf8String folder = file.GetMedia().TemplateFolderPath(name, false);
    const FbxUtf8String lastPart = name.GetToken(name.CountTokens(".") - 1, ".");
    path = FbxUtf8StringConcat(folder, '/', lastPart, ".template");
    FbxUtf8String relativePath;
    // Such a host has no media folder that the template's folder could be in.
    const FbxUtf8String target = file.GetMedia().HasEmbeddedFileHook() ? FbxUtf8String() : folder;
    file.ExtractEmbeddedFile(path, relativePath, target, nullptr, FbxContainer::ClassId());
    if (relativePath.IsEmpty()) path.Clear();
}

}  // namespace

bool ReadContainer(FbxReadEngine& engine, FbxContainer& container) {
    engine.ReadObjectProperties(container);
    FbxFieldFile& file = engine.file;
    if (!engine.options.extractEmbeddedData || !file.OpenField("Content")) return true;
    file.GetMedia().MediaFolderPath(!file.GetMedia().HasEmbeddedFileHook(), engine.options.extractFolder);
    FbxUtf8String path;
    ExtractTemplate(file, container.TemplateName().Get(), path);
    file.CloseField();
    if (path.IsEmpty()) return true;
    container.TemplatePath().Set(path);

    // The templates that it extends follow.
    FbxDynArray<FbxUtf8String> extendedNames;
    if (const FbxContainerTemplate* containerTemplate = container.GetContainerTemplate())
        containerTemplate->ParseTemplate(path, extendedNames);
    for (const FbxUtf8String& name : extendedNames) {
        if (!file.OpenField("Content")) break;
        ExtractTemplate(file, name, path);
        file.CloseField();
    }
    return true;
}

}  // namespace fbxkit
