#include "fbxkit/fileio/format_reader.h"

#include "fbxkit/conversion/name_clashes.h"
#include "fbxkit/documents/document_info.h"
#include "fbxkit/fileio/importer.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/object/quiet_end.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

constexpr std::string_view kUnsupportedDocument = "Document not supported";

}  // namespace

FbxFormatReader::FbxFormatReader(FbxImporter& importer)
    : importer(importer), manager(*importer.GetManager()), status(importer.GetStatus()) {}

FbxFormatReader::~FbxFormatReader() {
    SetFileDocumentInfo(nullptr);
    if (!temporaryCopy.IsEmpty()) FbxFileRemove(temporaryCopy);
}

void FbxFormatReader::OpenFileObject(FbxFile& file) {
    if (FbxFileExists(file.GetPath())) return OpenPath(FbxUtf8String(file.GetPath()));
    if (temporaryCopy.IsEmpty()) temporaryCopy = FbxPathTempFileName(FbxGetTempFolder(), "kfbxreader");
    if (temporaryCopy.IsEmpty() || !FbxFileCopy(temporaryCopy, file))
        throw FbxReadError("No temporary copy of the file could be made");
    OpenPath(temporaryCopy);
}

void FbxFormatReader::OpenStream(FbxStreamBase*, void*) {
    throw FbxReadError("Reader doesn't support streams");
}

void FbxFormatReader::ReadDocument(FbxDocument& document) {
    FbxScene* const scene = document.As<FbxScene>();
    if (!scene) throw FbxReadError(kUnsupportedDocument);
    if (!scene->GetRootNode()) throw FbxReadError("The scene has no root node");
    ReadScene(*scene);
}

void FbxFormatReader::ReadScene(FbxScene&) {
    throw FbxReadError(kUnsupportedDocument);
}

void FbxFormatReader::PrepareReadOptionsFromFile(FbxFieldFile&) {
    throw FbxReadError(kUnsupportedDocument);
}

void FbxFormatReader::ReadDocumentFromFile(FbxDocument&, FbxFieldFile&) {
    throw FbxReadError(kUnsupportedDocument);
}

FbxIOSettings& FbxFormatReader::GetSettings() const {
    return importer.GetIOSettings();
}

void FbxFormatReader::SetFileDocumentInfo(FbxDocumentInfo* info) {
    FbxDocumentInfo* const previous = std::exchange(facts.documentInfo, info);
    if (previous != info) FbxDestroyQuietly(previous);
}

bool FbxFormatReader::AppendCollectedNames(FbxNode& root, FbxUtf8String& text) {
    HashSet<std::string_view> named;
    for (const FbxNode* node : FbxFindNameClashes(root).nodes) {
        if (named.insert(node->GetName()).second) text.Append("\n    ").Append(node->GetName());
    }
    return named.empty();
}

}  // namespace fbxkit
