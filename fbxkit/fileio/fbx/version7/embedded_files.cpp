#include "fbxkit/fileio/fbx/version7/embedded_files.h"

#include "fbxkit/documents/reference_resolver.h"
#include "fbxkit/fileio/fbx/fields/binary_data.h"
#include "fbxkit/fileio/fbx/version7/engine.h"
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
    if (!property.IsValid()) return;
    // Any number of entries can be about one property, which may have a million names.
    const FbxUtf8String names = property.Get<FbxUtf8String>();
    constexpr std::int64_t kNanosecondsPerCharacter = 10;
    const std::int64_t time = kNanosecondsPerCharacter * std::ssize(names.View());
    if (!engine.budget.SpendTime(time, "names of embedded files")) return;
    if (FbxReferenceResolver::GetUrl(property, index) == name) return;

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

/// Writes the embedded file in the open field to a path in the folder. Answers where it is; "" after a
/// failure, of which the status tells.
FbxUtf8String WriteContent(FbxV7ReadEngine& engine, const FbxUtf8String& folder, const FbxUtf8String& path) {
    Vector<std::byte> content;
    const auto append = [&](std::span<const std::byte> piece) {
        content.insert(content.end(), piece.begin(), piece.end());
        return true;
    };
    if (!DecodeBinaryData(engine.file, engine.status, append)) return {};
    bool isWritten;
    const FbxUtf8String written = engine.file.GetMedia().WriteInto(folder, path, {content}, isWritten);
    if (written.IsEmpty()) {
        engine.status.SetCodeFormatted(kStatusFailure,
                                       "Error decoding binary data chunk. Cannot write data.");
    }
    return written;
}

void ReadEmbeddedFile(FbxV7ReadEngine& engine, const FbxUtf8String& folder) {
    FbxFieldFile& file = engine.file;
    const FbxFieldBlock block(file);
    if (!block) return;
    // What the file calls it must not lead out of the folder.
    FbxUtf8String path = FbxPathJoinInside(folder, file.ReadStringField("Filename"));
    if (path.IsEmpty()) return;
    if (file.OpenField("Content")) {
        path = WriteContent(engine, folder, path);
        file.CloseField();
        if (path.IsEmpty()) return;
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
