#include "fbxkit/fileio/fbx/version7/embedded_files.h"

#include "fbxkit/documents/reference_resolver.h"
#include "fbxkit/fileio/fbx/fields/binary_data.h"
#include "fbxkit/fileio/fbx/version7/engine.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/folder.h"
#include "fbxkit/foundation/path.h"

namespace fbxkit {
namespace {

/// Puts the present name of an embedded file into a property that names it. The open field tells the object,
/// the property and the place among the names that the property may have.
void UpdateConsumer(FbxV7ReadEngine& engine, std::string_view name) {
    const FbxObject* object = engine.FindObject(engine.file.NextInt64());
    const std::string_view propertyPath = engine.file.NextString();
    const int index = engine.file.NextInt();
    FbxPropertyRef property = object ? object->FindPropertyHierarchical(propertyPath) : FbxPropertyRef();
    if (!property.IsValid() || FbxReferenceResolver::GetUrl(property, index) == name) return;

    const FbxUtf8String names = property.Get<FbxUtf8String>();
    FbxUtf8String changed;
    std::string_view rest = names;
    for (int i = 0; !rest.empty(); ++i) {
        const std::string_view old = FbxNextToken(rest, "|");
        if (old.empty()) break;
        if (i > 0) changed += '|';
        changed += i == index ? name : old;
    }
    property.Set(changed);
}

/// Writes the content of an embedded file to a path. False, with a message, when that fails; a new file is
/// removed then, one that was there before stays in whatever state.
bool WriteContent(FbxV7ReadEngine& engine, const FbxUtf8String& path) {
    const bool isNew = !FbxFileExists(path);
    FbxFile target;
    if (!FbxFolderCreate(FbxPathGetFolder(path)) || !target.OpenPath(path, kFileWrite)) {
        engine.status.SetCodeFormatted(kStatusFailure,
                                       "Error decoding binary data chunk. Cannot write data.");
        return false;
    }
    bool isWhole = DecodeBinaryData(engine.file, engine.status, [&](std::span<const std::byte> piece) {
        return target.Write(piece.data(), std::ssize(piece)) == std::ssize(piece);
    });
    isWhole = target.Close() && isWhole;
    if (!isWhole && isNew) FbxFileRemove(path);
    return isWhole;
}

void ReadEmbeddedFile(FbxV7ReadEngine& engine, const FbxUtf8String& folder) {
    FbxFieldFile& file = engine.file;
    const FbxFieldBlock block(file);
    if (!block) return;
    // What the file calls it must not lead out of the folder.
    const FbxUtf8String path = FbxPathJoinInside(folder, file.ReadStringField("Filename"));
    if (path.IsEmpty()) return;
    if (file.OpenField("Content")) {
        const bool isWritten = WriteContent(engine, path);
        file.CloseField();
        if (!isWritten) return;
    }
    if (const FbxFieldBlock consumers(file, "Consumers"); consumers) {
        std::string_view name = path.View().substr(folder.GetLength());
        name.remove_prefix(std::min(name.find_first_not_of("/\\"), name.size()));
        file.ForEachField("Consumer", [&] { UpdateConsumer(engine, name); });
    }
}

}  // namespace

void ReadEmbeddedFiles(FbxV7ReadEngine& engine) {
    if (!engine.options.extractEmbeddedData) return;
    const FbxFieldBlock section(engine.file, "Embedding");
    if (!section || engine.file.FieldCount("File") == 0) return;
    const FbxUtf8String folder = engine.file.GetMedia().MediaFolderPath(true, engine.options.extractFolder);
    if (folder.IsEmpty()) return;
    engine.file.ForEachField("File", [&] { ReadEmbeddedFile(engine, folder); });
}

}  // namespace fbxkit
