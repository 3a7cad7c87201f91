#include "fbxkit/fileio/format_reader.h"

#include "fbxkit/fileio/importer.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/manager/notification_log.h"
#include "fbxkit/scene/document_info.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/node_walk.h"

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

void FbxFormatReader::ReadPluginParameters(FbxKitManager& manager, std::string_view name,
                                           std::string_view version) {
    FbxNotifyUser(manager,
                  FbxUtf8StringConcat(
                      "The FBX plug-in cannot locate FBX plug-in extension ", name, " version ", version,
                      " that is associated with this file. The import process will continue without it, "
                      "which may cause unexpected results."));
}

FbxIOSettings& FbxFormatReader::GetSettings() const {
    return importer.GetIOSettings();
}

void FbxFormatReader::SetFileDocumentInfo(FbxDocumentInfo* info) {
    FbxDocumentInfo* const previous = std::exchange(facts.documentInfo, info);
    if (previous && previous != info) previous->Destroy();
}

bool FbxFormatReader::AppendCollectedNames(const FbxNode& root, FbxUtf8String& text) {
    HashMap<std::string_view, int> counts;
    counts[root.GetName()] = 1;
    bool allDiffer = true;
    for (FbxNodeWalk walk(root); const FbxNode* node = walk.Next();) {
        if (node == &root || !walk.IsBelowFirstParent() || ++counts[node->GetName()] != 2) continue;
        text.Append("\n    ").Append(node->GetName());
        allDiffer = false;
    }
    return allDiffer;
}

}  // namespace fbxkit
