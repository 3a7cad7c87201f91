#include "fbxkit/fileio/motion/amc_reader.h"

#include <algorithm>

#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/fileio/motion/acclaim_options.h"
#include "fbxkit/fileio/motion/options.h"
#include "fbxkit/fileio/takes.h"
#include "fbxkit/manager/io_settings.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

/// Switches off the limits of a node that its motion exceeds. Recorded motions go beyond what their skeletons
/// state, and shall be seen as they are.
void ReleaseLimits(FbxNode& node, FbxTransformKind kind, const FbxVectorSamples& track) {
    FbxTransformLimits limits = node.GetLimits(kind);
    if (!limits.HasEnabledAxis()) return;
    const double lows[] = {limits.GetMin().x, limits.GetMin().y, limits.GetMin().z};
    const double highs[] = {limits.GetMax().x, limits.GetMax().y, limits.GetMax().z};
    for (int axis = 0; axis < 3; ++axis) {
        const auto [lowest, highest] = std::ranges::minmax(track.GetAxis(axis));
        if (lowest < lows[axis]) limits.SetMinEnabled(axis, false);
        if (highest > highs[axis]) limits.SetMaxEnabled(axis, false);
    }
    node.SetLimits(kind, limits);
    node.UpdatePropertiesFromTransformData();
}

/// Gives the translation or the rotation of a node its curves. An axis that never changes has its value in
/// the property itself.
void Animate(FbxNode& node, FbxTransformKind kind, const FbxVectorSamples& track,
             std::span<const std::int64_t> times, FbxAnimLayer& layer) {
    const bool isRotation = kind == kRotationKind;
    FbxPropertyT<FbxVec3> property = isRotation ? node.LclRotation() : node.LclTranslation();
    const FbxAnimCurveNode& curveNode = *FbxAnimateProperty(property, layer);
    track.Store(curveNode, times);
    for (int axis = 0; axis < 3; ++axis) {
        const char suffix[] = {'_', isRotation ? 'r' : 't', "xyz"[axis]};
        curveNode.GetCurve(axis)->SetName(
            FbxUtf8StringConcat(node.GetName(), std::string_view(suffix, sizeof suffix)));
    }
    const auto channel = [&](int axis) { return curveNode.GetChannelProperty(axis).Get<double>(); };
    property.Set({channel(0), channel(1), channel(2)});
    ReleaseLimits(node, kind, track);
}

}  // namespace

void FbxAmcReader::PrepareReadOptions() {
    // The skeleton stays in the settings: the import is going to need it.
    FbxIOSettings& settings = GetSettings();
    FbxAcclaimOptions().Write(settings, kAmcOptions);
    Require(amcFile.Prescan(), kStatusInvalidFile);
    const auto& [sampleRate, firstFrame, lastFrame] = amcFile.GetHeader();
    std::int64_t frameCount = amcFile.GetFrameCount();
    if (amcFile.GetHeader().HasFrameRange()) {
        frameCount = std::min(frameCount, std::int64_t{lastFrame} + 1 - firstFrame);
    }
    StoreFrameRange(static_cast<std::int32_t>(frameCount),
                    sampleRate > 0 ? sampleRate : FbxTimeModeFrameRate(FbxGetGlobalTimeMode()));
    FbxIOMotionInfo& motionInfo = settings.GetImportMotionInfo();
    motionInfo.TellStart(motionInfo.GetFramePeriod() * firstFrame);
}

void FbxAmcReader::ReadScene(FbxScene& scene) {
    FbxIOSettings& settings = GetSettings();
    const auto* skeleton = static_cast<const FbxAsfSkeleton*>(settings.GetImportMotionInfo().GetASFScene());
    if (!skeleton) {
        throw FbxReadError(
            "The file has only a motion, which can't be read without the skeleton of its ASF file");
    }
    FbxAcclaimOptions options;
    options.Read(settings, kAmcOptions);
    const std::int32_t frameLimit = settings.ReadInt(motion_options::kFrameCount, 0);
    Require(amcFile.Read(*skeleton, options.pose, frameLimit), kStatusInvalidFile);

    const FbxUtf8String takeName = MakeTakeName(scene);
    FbxAnimLayer& layer = MakeTake(scene, takeName);
    FbxNode* parent = scene.GetRootNode();
    if (options.hasReferenceNode) {
        const FbxUtf8String name = skeleton->GetReferenceName();
        FbxNode* const reference = parent->FindChildNodeByName(name);
        parent = reference ? reference : &CreateReferenceNode(scene, name);
    }
    const FbxAsfSkeleton::Nodes nodes = skeleton->MergeNodes(scene, *parent, options.pose);

    FbxStoreTake(scene, takeName, AnimateNodes(*skeleton, nodes, layer));
}

/// Gives the nodes their curves. Answers the time from the first to the last frame.
FbxTimeRange FbxAmcReader::AnimateNodes(const FbxAsfSkeleton& skeleton, const FbxAsfSkeleton::Nodes& nodes,
                                        FbxAnimLayer& layer) const {
    const auto [start, period] = GetTiming(amcFile.GetHeader().sampleRate);
    FbxTimeRange span{FbxTimeInfinite, FbxTimeMinusInfinite};
    Vector<std::int64_t> times;
    for (const int index : skeleton.order) {
        const auto& [frames, translation, rotation] = amcFile.GetMotions()[index];
        if (frames.empty()) continue;
        times.clear();
        for (const std::int64_t frame : frames) times.push_back((start + period * frame).GetTicks());
        span.Merge({FbxTimeValue(times.front()), FbxTimeValue(times.back())},
                   FbxTimeRange::MergeMode::kUnion);
        FbxNode& node = *nodes[index];
        if (translation.GetCount() > 0) Animate(node, kTranslationKind, translation, times, layer);
        if (rotation.GetCount() > 0) Animate(node, kRotationKind, rotation, times, layer);
    }
    return span.start <= span.stop ? span : FbxTimeRange{start, start};
}

FbxUtf8String FbxAmcReader::MakeTakeName(const FbxScene& scene) const {
    const FbxUtf8String fileName = GetTakeName();
    FbxUtf8String name = fileName;
    for (int number = 1; scene.HasAnimStackNamed(name); ++number) {
        name = FbxUtf8StringConcat(fileName, ' ', number);
    }
    return name;
}

}  // namespace fbxkit
