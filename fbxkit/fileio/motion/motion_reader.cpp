#include "fbxkit/fileio/motion/motion_reader.h"

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/fileio/motion/options.h"
#include "fbxkit/fileio/takes.h"
#include "fbxkit/foundation/numbers.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/manager/io_settings.h"
#include "fbxkit/manager/load_budget.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/manager/notification_log.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {

void FbxMotionReader::OpenPath(std::string_view newPath) {
    GetSettings().GetImportMotionInfo().ForgetFrames();
    path = newPath;
    if (!OpenFile(path)) throw FbxReadError("File not opened");
}

void FbxMotionReader::ShowMessages(FbxMotionTextFile& file) {
    file.SetMessageCallback([this](std::string_view text) { FbxNotifyUser(manager, text); });
}

void FbxMotionReader::Require(bool isRead, FbxStatusCode code) {
    if (!isRead) throw FbxReadError("File is corrupted (or invalid)", code);
}

void FbxMotionReader::Spend(std::int64_t size, const char* content) const {
    FbxLoadBudget& budget = manager.GetService<FbxLoadBudget>();
    if (!budget.Spend(size, content)) throw FbxReadError(budget.GetMissingContent());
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

void FbxMotionReader::StoreFrameRange(std::int32_t frameCount, double frameRate) {
    GetSettings().GetImportMotionInfo().TellFrames(frameCount, frameRate);
}

FbxMotionTiming FbxMotionReader::GetTiming(double fileRate) const {
    FbxIOSettings& settings = GetSettings();
    FbxTimeValue period = settings.GetImportMotionInfo().GetFramePeriod();
    if (fileRate > 0 && settings.ReadDouble(motion_options::kFrameRate, 0) == 0) {
        const std::int64_t ticks =
            FbxCastNumber<std::int64_t>(static_cast<double>(kTicksPerSecond) / fileRate + 0.5);
        if (ticks > 0) period.SetTicks(ticks);
    }
    return {settings.ReadTime(motion_options::kStart, {}), period};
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
