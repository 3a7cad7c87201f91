#include "fbxkit/fileio/motion/motion_reader.h"

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/fileio/motion/motion_options.h"
#include "fbxkit/fileio/takes.h"
#include "fbxkit/foundation/numbers.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/manager/io_settings.h"
#include "fbxkit/manager/notification_log.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {

bool FbxMotionReader::OpenPath(std::string_view newPath) {
    GetSettings().GetImportMotionInfo().ForgetFrames();
    path = newPath;
    if (OpenFile(path)) return true;
    status.SetCodeFormatted(kStatusFailure, "File not opened");
    return false;
}

bool FbxMotionReader::ReadDocument(FbxDocument& document) {
    if (FbxScene* scene = document.As<FbxScene>()) return ReadScene(*scene);
    status.SetCodeFormatted(kStatusFailure, "Document not supported");
    return false;
}

bool FbxMotionReader::ReportCorruptFile(FbxStatusCode code) {
    status.SetCodeFormatted(code, "File is corrupted (or invalid)");
    return false;
}

FbxUtf8String FbxMotionReader::GetTakeName(bool keepExtension) const {
    return FbxPathGetFileName(path, keepExtension);
}

FbxNode& FbxMotionReader::CreateReferenceNode(FbxScene& scene, std::string_view name) const {
    FbxNode* const node = FbxNode::CreateInContainer(&scene, name);
    scene.GetRootNode()->AddChildNode(node);
    return *node;
}

bool FbxMotionReader::CheckNames(FbxNode& node) {
    FbxUtf8String text =
        FbxUtf8StringConcat("Duplicate names found in ", FbxPathGetFileName(path, false), ':');
    if (AppendCollectedNames(node, text)) return true;
    FbxNotifyUser(manager, text);
    return false;
}

// Animation

void FbxMotionReader::TellSettings(std::int32_t frameCount, double frameRate) {
    GetSettings().GetImportMotionInfo().TellFrames(frameCount, frameRate);
}

FbxMotionReader::Timing FbxMotionReader::GetTiming(double fileRate) const {
    FbxIOSettings& settings = GetSettings();
    FbxTimeValue period = settings.GetImportMotionInfo().GetFramePeriod();
    if (fileRate > 0 && settings.ReadDouble(kMotionFrameRateOption, 0) == 0) {
        const std::int64_t ticks =
            FbxCastNumber<std::int64_t>(static_cast<double>(kTicksPerSecond) / fileRate + 0.5);
        if (ticks > 0) period.SetTicks(ticks);
    }
    return {settings.ReadTime(kMotionStartOption, {}), period};
}

Vector<std::int64_t> FbxMotionReader::Timing::TimesOf(std::size_t frameCount) const {
    Vector<std::int64_t> times(frameCount);
    for (std::size_t i = 0; i < frameCount; ++i)
        times[i] = (start + framePeriod * static_cast<std::int64_t>(i)).GetTicks();
    return times;
}

FbxAnimLayer& FbxMotionReader::MakeTake(FbxScene& scene, std::string_view name) {
    FbxAnimStack* const stack = scene.FindAnimStackByName(name);
    if (!stack) return *FbxCreateTake(scene, name).layer;
    if (FbxAnimLayer* const layer = stack->GetSrcObject<FbxAnimLayer>()) return *layer;
    FbxAnimLayer* const layer = FbxAnimLayer::CreateInContainer(&scene, "Layer0");
    stack->ConnectSourceMember(layer);
    return *layer;
}

}  // namespace fbxkit
