// The sections behind the objects.

#include "fbxkit/documents/reference_resolver.h"
#include "fbxkit/fileio/fbx/connector.h"
#include "fbxkit/fileio/fbx/fields/binary_data.h"
#include "fbxkit/fileio/fbx/version7/engine.h"
#include "fbxkit/fileio/fbx/version7/sections.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/folder.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/layered_texture.h"
#include "fbxkit/shading/surface_material.h"

namespace fbxkit {
namespace {

// Connections

/// The next end of a connection: an object, that is, its root property, or one of its properties. Invalid
/// when it isn't there.
FbxPropertyRef ReadEnd(FbxV7ReadEngine& engine, char kind) {
    FbxObject* object = engine.FindObject(engine.file.NextInt64());
    if (kind != 'P') return object ? object->RootProperty() : FbxPropertyRef();
    const std::string_view path = engine.file.NextString();
    return object ? object->FindPropertyHierarchical(path) : FbxPropertyRef();
}

/// Nodes can use a material several times, and layered textures a texture: their order is what counts.
bool CanRepeat(const FbxPropertyRef& source, const FbxPropertyRef& destination) {
    if (!source.IsRoot() || !destination.IsRoot()) return false;
    const FbxObject& user = *destination.GetOwner();
    const FbxObject& used = *source.GetOwner();
    return (user.Is<FbxNode>() && used.Is<FbxSurfaceMaterial>()) ||
           (user.Is<FbxLayeredTexture>() && used.Is<FbxTexture>());
}

void ReadConnection(FbxV7ReadEngine& engine, FbxConnector& connector) {
    constexpr std::string_view kKinds[] = {"OO", "OD", "OP", "PO", "PP", "EP"};
    const std::string_view kind = engine.file.NextString();
    if (std::ranges::find(kKinds, kind) == std::end(kKinds)) return;
    const FbxPropertyRef source = kind[0] == 'E' ? engine.document.RootProperty() : ReadEnd(engine, kind[0]);
    const FbxPropertyRef destination = ReadEnd(engine, kind[1]);
    if (!source.IsValid() || !destination.IsValid()) return;
    if (connector.IsConnected(source, destination) && !CanRepeat(source, destination)) return;
    connector.Connect(source, destination);
}

// Embedded files

/// Lets the property of an object that named the embedded file name it as it is now.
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

/// All or nothing. A file that was there before stays, whatever is left of it.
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

bool ReadEmbeddedFile(FbxV7ReadEngine& engine, const FbxUtf8String& folder) {
    FbxFieldFile& file = engine.file;
    const FbxFieldBlock block(file);
    if (!block) return true;
    // What the file calls it must not lead out of the folder.
    const FbxUtf8String path = FbxPathJoinInside(folder, file.ReadStringField("Filename"));
    if (path.IsEmpty()) return true;
    if (file.OpenField("Content")) {
        const bool isWritten = WriteContent(engine, path);
        file.CloseField();
        if (!isWritten) return false;
    }
    if (const FbxFieldBlock consumers(file, "Consumers"); consumers) {
        std::string_view name = path.View().substr(folder.GetLength());
        name.remove_prefix(std::min(name.find_first_not_of("/\\"), name.size()));
        file.ForEachField("Consumer", [&] { UpdateConsumer(engine, name); });
    }
    return true;
}

}  // namespace

void ReadConnections(FbxV7ReadEngine& engine) {
    if (const FbxFieldBlock section(engine.file, "Connections"); section) {
        FbxConnector connector;
        engine.file.ForEachField("C", [&] { ReadConnection(engine, connector); });
    }
}

void ReadTakes(FbxV7ReadEngine& engine, std::span<const FbxTakeRecord> records) {
    const FbxFieldBlock section(engine.file, "Takes");
    if (!section) return;
    HashMap<FbxUtf8String, const FbxTakeRecord*> byName;
    for (const FbxTakeRecord& record : records) byName.emplace(record.name, &record);
    Vector<FbxTakeRecord> takes;
    engine.file.ForEachField("Take", [&] {
        const auto found = byName.find(engine.file.NextString());
        if (found != byName.end() && found->second->isSelected) takes.push_back(*found->second);
    });
    engine.document.StoreTakeRecords(takes);
}

bool ReadEmbeddedFiles(FbxV7ReadEngine& engine) {
    if (!engine.options.extractEmbeddedData) return true;
    const FbxFieldBlock section(engine.file, "Embedding");
    if (!section) return true;
    // Files are only written for a read that is flawless so far.
    if (!engine.status.IsSuccess()) return false;
    FbxUtf8String folder;
    return engine.file.ForEachField("File", [&] {
        if (folder.IsEmpty())
            folder = engine.file.GetMedia().MediaFolderPath(true, engine.options.extractFolder);
        if (folder.IsEmpty()) {
            engine.status.SetCodeFormatted(kStatusFailure,
                                           "Unable to create .fbm folder to extract embedded files");
        }
        return engine.status.IsSuccess() && ReadEmbeddedFile(engine, folder);
    });
}

}  // namespace fbxkit
