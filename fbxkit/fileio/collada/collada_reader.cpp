#include "fbxkit/fileio/collada/collada_reader.h"

#include <libxml/parser.h>

#include <algorithm>

#include "fbxkit/documents/document_info.h"
#include "fbxkit/fileio/collada/context.h"
#include "fbxkit/fileio/collada/elements.h"
#include "fbxkit/fileio/collada/restored_name.h"
#include "fbxkit/fileio/collada/text_cursor.h"
#include "fbxkit/fileio/collada/visual_scene.h"
#include "fbxkit/foundation/file_content.h"
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

FbxDocumentInfo* ReadDocumentInfo(FbxKitManager& manager, const _xmlNode* asset) {
    auto* const info = FbxDocumentInfo::Create(&manager, "");
    const _xmlNode* const contributor = FbxXmlFindChild(asset, "contributor");
    info->author = FbxColladaReadText(FbxXmlFindChild(contributor, "author"));
    info->comment = FbxColladaReadText(FbxXmlFindChild(contributor, "comments"));
    info->title = FbxColladaReadText(FbxXmlFindChild(asset, "title"));
    info->subject = FbxColladaReadText(FbxXmlFindChild(asset, "subject"));
    info->keywords = FbxColladaReadText(FbxXmlFindChild(asset, "keywords"));
    info->revision = FbxColladaReadText(FbxXmlFindChild(asset, "revision"));
    return info;
}

void RestoreNames(const FbxScene& scene) {
    for (FbxObject* object : scene.GetSrcObjects<FbxObject>())
        object->SetName(FbxColladaRestoreName(object->GetName()));
}

}  // namespace

bool FbxColladaReader::OpenPath(std::string_view newPath) {
    path = newPath;
    Vector<char> text;
    if (!FbxReadFileContent(path, text)) {
        status.SetCodeFormatted(kStatusFailure, "File not opened");
        return false;
    }
    root = FbxXmlLoadMemory({text.data(), text.size()}, XML_PARSE_HUGE);
    if (!root) {
        status.SetCodeFormatted(kStatusFailure, "Unable to parse xml/dae file");
        return false;
    }
    ReadAsset(FbxXmlFindChild(root.get(), "asset"));
    ReadTakes();
    return true;
}

void FbxColladaReader::ReadAsset(const _xmlNode* asset) {
    if (const _xmlNode* const unit = FbxXmlFindChild(asset, "unit")) facts.unit = FbxColladaReadUnit(unit);
    const _xmlNode* const upAxis = FbxXmlFindChild(asset, "up_axis");
    if (!upAxis) return;
    const FbxUtf8String axis = FbxColladaReadToken(upAxis);
    if (axis == "X_UP") {
        facts.axis = FbxAxisConvention(1, 2, 0);
    } else if (axis == "Z_UP") {
        facts.axis = FbxAxisConvention(3, -2, 0);
    } else if (axis != "Y_UP") {
        FbxNotifyUser(manager, FbxUtf8StringConcat("Warning: Unrecognized up_axis value: ", axis));
    }
}

void FbxColladaReader::ReadTakes() {
    for (const _xmlNode* library : FbxColladaChildren(root.get(), "library_animation_clips")) {
        for (const _xmlNode* clip : FbxColladaChildren(library, "animation_clip")) {
            facts.takeRecords.emplace_back();
            facts.takeRecords.back().name = FbxXmlGetAttributeText(clip, "id");
        }
    }
}

/// Tells the user of versions that can differ; they are read all the same.
void FbxColladaReader::CheckVersion() const {
    const FbxUtf8String version = FbxXmlGetAttributeText(root.get(), "version");
    if (version < "1.4") {
        FbxNotifyUser(manager,
                      FbxUtf8StringConcat("Warning: Old Collada format (", version,
                                          "). This format is weakly supported and could cause read errors. "
                                          "There is strong support for Collada format 1.4.*."));
    } else if (version >= "1.5") {
        FbxNotifyUser(manager, FbxUtf8StringConcat("Warning: Collada format (", version,
                                                   ")  newer than supported format 1.4.*. Might be weakly "
                                                   "supported."));
    }
}

void FbxColladaReader::StoreSettings(FbxScene& scene) const {
    FbxGlobalSettings& settings = *scene.GetGlobalSettings();
    settings.SetAmbientColor({0, 0, 0, 1});
    settings.SetUnitScale(facts.unit);
    settings.SetAxisConvention(facts.axis);
    if (const _xmlNode* const asset = FbxXmlFindChild(root.get(), "asset"))
        scene.SetDocumentInfo(ReadDocumentInfo(manager, asset));
}

bool FbxColladaReader::ReadDocument(FbxDocument& document) {
    FbxScene* const scene = document.As<FbxScene>();
    if (!scene) {
        status.SetCodeFormatted(kStatusFailure, "Document not supported");
        return false;
    }
    if (!FbxXmlNameIs(root.get(), "COLLADA")) {
        status.SetCodeFormatted(kStatusFailure, "Unable to parse xml/dae file");
        return false;
    }
    CheckVersion();
    StoreSettings(*scene);
    FbxColladaContext context(*scene, status, root.get(), path, facts.unit);
    context.animations.IndexDocument();
    FbxColladaImportVisualScene(context);
    RestoreNames(*scene);
    return status.IsSuccess();
}

}  // namespace fbxkit
