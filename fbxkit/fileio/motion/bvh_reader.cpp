#include "fbxkit/fileio/motion/bvh_reader.h"

#include "fbxkit/manager/io_settings.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

constexpr std::string_view kReferenceNodeOption =
    "Import|AdvOptGrp|FileFormat|Biovision_BVH|MotionCreateReferenceNode";

}  // namespace

bool FbxBvhReader::PrepareReadOptions() {
    GetSettings().GetImportMotionInfo().Reset();
    const bool isRead = bvhFile.Prescan();
    if (isRead) TellSettings(bvhFile.GetFrameCount(), bvhFile.GetFrameRate());
    GetSettings().WriteBool(kReferenceNodeOption, true);
    return isRead || ReportCorruptFile();
}

bool FbxBvhReader::ReadScene(FbxScene& scene) {
    if (!bvhFile.ReadHierarchy()) return ReportCorruptFile();
    TellSettings(bvhFile.GetFrameCount(), bvhFile.GetFrameRate());
    const bool hasReference = GetSettings().ReadBool(kReferenceNodeOption, true);
    FbxNode& parent = hasReference ? CreateReferenceNode(scene, "BVH:reference") : *scene.GetRootNode();
    const FbxUtf8String takeName = GetTakeName();
    bvhFile.BuildNodes(scene, parent, MakeTake(scene, takeName));
    const Timing timing = GetTiming();
    if (!CheckNames(parent) || !bvhFile.ReadMotion(timing.start, timing.framePeriod)) {
        return ReportCorruptFile();
    }
    StoreTake(scene, takeName, timing.SpanOf(bvhFile.GetFrameCount()));
    return true;
}

}  // namespace fbxkit
