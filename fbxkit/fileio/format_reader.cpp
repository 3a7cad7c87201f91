#include "fbxkit/fileio/format_reader.h"

#include "fbxkit/conversion/name_clashes.h"
#include "fbxkit/documents/document_info.h"
#include "fbxkit/fileio/importer.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {

FbxFormatReader::FbxFormatReader(FbxImporter& importer)
    : importer(importer), manager(*importer.GetManager()), status(importer.GetStatus()) {}

FbxFormatReader::~FbxFormatReader() {
    SetFileDocumentInfo(nullptr);
    if (!temporaryCopy.IsEmpty()) FbxFileRemove(temporaryCopy);
}

bool FbxFormatReader::OpenFileObject(FbxFile& file) {
    if (FbxFileExists(file.GetPath())) return OpenPath(FbxUtf8String(file.GetPath()));
    if (temporaryCopy.IsEmpty()) temporaryCopy = FbxPathTempFileName(FbxGetTempFolder(), "kfbxreader");
    return !temporaryCopy.IsEmpty() && FbxFileCopy(temporaryCopy, file) && OpenPath(temporaryCopy);
}

bool FbxFormatReader::OpenStream(FbxStreamBase*, void*) {
    status.SetCodeFormatted(kStatusFailure, "Reader doesn't support streams");
    return false;
}

FbxIOSettings& FbxFormatReader::GetSettings() const {
    return importer.GetIOSettings();
}

void FbxFormatReader::SetFileDocumentInfo(FbxDocumentInfo* info) {
    FbxDocumentInfo* const previous = std::exchange(facts.documentInfo, info);
    if (previous && previous != info) previous->Destroy();
}

bool FbxFormatReader::AppendCollectedNames(FbxNode& root, FbxUtf8String& text) {
    HashSet<std::string_view> named;
    for (const FbxNode* node : FbxFindNameClashes(root).nodes) {
        if (named.insert(node->GetName()).second) text.Append("\n    ").Append(node->GetName());
    }
    return named.empty();
}

}  // namespace fbxkit
