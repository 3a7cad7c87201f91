#include "fbxkit/fileio/motion/markers/optical_marker_reader.h"

#include <algorithm>

#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/attributes/marker.h"
#include "fbxkit/attributes/optical_reference.h"
#include "fbxkit/fileio/motion/markers/marker_name_table.h"
#include "fbxkit/fileio/motion/motion_options.h"
#include "fbxkit/fileio/motion/motion_scene.h"
#include "fbxkit/fileio/sampled_curves.h"
#include "fbxkit/fileio/takes.h"
#include "fbxkit/manager/io_settings.h"
#include "fbxkit/manager/notification_log.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

/// Makes a marker occluded when the file has no position for it that scenes can hold.
void Repair(FbxMarkerSample& sample) {
    for (double* coordinate : {&sample.x, &sample.y, &sample.z}) {
        if (FbxIsMotionCoordinate(*coordinate)) continue;
        *coordinate = 0;
        sample.occlusion = 1;
    }
}

/// Leaves the markers that nobody saw where they were in the frame before.
void KeepLastPositions(std::span<const FbxMarkerSample> before, std::span<FbxMarkerSample> frame) {
    for (std::size_t i = 0; i < std::min(before.size(), frame.size()); ++i) {
        if (frame[i].occlusion != 1) continue;
        frame[i] = before[i];
        frame[i].occlusion = 1;
    }
}

}  // namespace

bool FbxOpticalMarkerReader::PrepareReadOptions() {
    FbxMarkerFileHeader header;
    if (!file.ReadHeader(header)) return ReportCorruptFile();
    FbxIOSettings& settings = GetSettings();
    settings.GetImportMotionInfo().TellStart(header.start);
    TellSettings(header.frameCount, header.frameRate);
    settings.WriteBool(kMotionAsOpticalOption, true);
    settings.WriteBool(kMotionKeepLastPositionOption, true);
    return true;
}

bool FbxOpticalMarkerReader::ReadScene(FbxScene& scene) {
    FbxMarkerFileHeader header;
    if (!file.ReadHeader(header)) return ReportCorruptFile();
    if (header.markerCount == 0) return true;

    const FbxIOSettings& settings = GetSettings();
    const FbxMarkerFileOptions options = {
        .hasActorPrefix = settings.ReadBool(kMotionActorPrefixOption, true),
        .isZeroOccluded = settings.ReadBool(kMotionZeroAsOccludedOption, true),
        .upAxis = settings.ReadInt(kMotionUpAxisOption, 3)};
    const std::int32_t frameCount = GetFrameCount(header);
    Vector<FbxUtf8String> names;
    if (!file.ReadNames(names, options)) return ReportCorruptFile();
    if (settings.ReadBool(kMotionRenameDuplicatesOption, true)) MakeNamesUnique(names);
    Frames frames;
    frames.markerCount = names.size();
    if (!ReadFrames(frameCount, options, frames)) return ReportCorruptFile();
    while (names.size() < frames.markerCount) {
        names.push_back(FbxUtf8StringConcat("*Unnamed_", names.size() + 1));
    }
    const FbxNode* const reference = BuildNodes(scene, names);
    if (!reference) return ReportCorruptFile();

    const Timing timing = GetTiming(header.frameRate);
    const Vector<std::int64_t> times = timing.TimesOf(frames.GetCount());
    const FbxUtf8String takeName = GetTakeName(false);
    FbxAnimLayer& layer = MakeTake(scene, takeName);
    for (std::size_t i = 0; i < names.size(); ++i) {
        Animate(*reference->GetChildNodeAt(static_cast<int>(i)), i, frames, header.scale, times, layer);
    }
    FbxStoreTake(scene, takeName, timing.SpanOf(frameCount));
    const FbxTimeMode timeMode = GetSettings().GetImportMotionInfo().GetTimeMode();
    if (timeMode != FbxTimeMode::Default) scene.GetGlobalSettings()->SetTimeMode(timeMode);
    if (timeMode == FbxTimeMode::Custom) {
        scene.GetGlobalSettings()->SetCustomFrameRate(settings.ReadDouble(kMotionFrameRateOption, 0));
    }
    return true;
}

/// How many frames to read: all of the file's, unless the settings state fewer.
std::int32_t FbxOpticalMarkerReader::GetFrameCount(const FbxMarkerFileHeader& header) {
    const std::int32_t wanted = GetSettings().ReadInt(kMotionFrameCountOption, 0);
    if (wanted > header.frameCount) TellSettings(header.frameCount, 0);
    return wanted > 0 ? std::min(wanted, header.frameCount) : header.frameCount;
}

void FbxOpticalMarkerReader::MakeNamesUnique(std::span<FbxUtf8String> names) {
    FbxMarkerNameTable table;
    FbxUtf8String changes;
    for (FbxUtf8String& name : names) {
        FbxUtf8String unique = table.AddUnique(name);
        if (unique != name) changes.Append(name).Append("  -->  ").Append(unique).Append('\n');
        name = std::move(unique);
    }
    if (changes.IsEmpty()) return;
    FbxNotifyUser(manager,
                  FbxUtf8StringConcat("Some objects have been renamed due to naming conflicts:\n", changes));
}

bool FbxOpticalMarkerReader::ReadFrames(std::int32_t count, const FbxMarkerFileOptions& options,
                                        Frames& frames) {
    const bool keepsLastPositions = GetSettings().ReadBool(kMotionKeepLastPositionOption, true);
    for (std::int32_t i = 0; i < count; ++i) {
        if (!file.ReadFrame(frames.samples, options)) return false;
        frames.starts.push_back(frames.samples.size());
        const std::span<FbxMarkerSample> frame = frames.GetFrame(frames.GetCount() - 1);
        std::ranges::for_each(frame, Repair);
        if (i > 0 && keepsLastPositions) KeepLastPositions(frames.GetFrame(frames.GetCount() - 2), frame);
        // Behind the named markers, spreadsheets leave columns that are always empty.
        std::size_t seenCount = frame.size();
        while (seenCount > frames.markerCount && frame[seenCount - 1].occlusion == 1) --seenCount;
        frames.markerCount = std::max(frames.markerCount, seenCount);
    }
    // The curves have keys for missing samples as well, so that these can't be many more than the others.
    constexpr std::size_t kMostMissing = 500'000;
    return frames.markerCount * frames.GetCount() <= 2 * frames.samples.size() + kMostMissing;
}

// Scene

FbxNode* FbxOpticalMarkerReader::BuildNodes(FbxScene& scene, std::span<const FbxUtf8String> names) {
    const bool isOptical = GetSettings().ReadBool(kMotionAsOpticalOption, true);
    FbxNode* const reference = FbxNode::CreateInContainer(
        &scene, FbxUtf8StringConcat(formatName, isOptical ? ":optical" : ":reference"));
    reference->SetNodeAttribute(FbxOpticalReference::CreateInContainer(&scene, ""));
    for (const FbxUtf8String& name : names) {
        FbxNode* const node = FbxNode::CreateInContainer(&scene, name);
        FbxMarker* const marker = FbxMarker::CreateInContainer(&scene, "");
        marker->SetType(FbxMarkerType::kOptical);
        node->SetNodeAttribute(marker);
        reference->AddChildNode(node);
    }
    if (CheckNames(*reference)) {
        scene.GetRootNode()->AddChildNode(reference);
        return reference;
    }
    reference->Destroy(true);
    return nullptr;
}

/// Gives a marker its curves. In frames that say nothing of the marker, it counts as occluded.
void FbxOpticalMarkerReader::Animate(const FbxNode& marker, std::size_t index, Frames& frames, double scale,
                                     std::span<const std::int64_t> times, FbxAnimLayer& layer) {
    Vector<float> values(times.size());
    const auto store = [&](const FbxAnimCurveNode& curveNode, int channel, std::uint32_t flags,
                           double FbxMarkerSample::*field, double factor, float missing) {
        for (std::size_t i = 0; i < values.size(); ++i) {
            const std::span<const FbxMarkerSample> frame = frames.GetFrame(i);
            values[i] = index < frame.size() ? static_cast<float>(frame[index].*field * factor) : missing;
        }
        FbxSetCurveKeys(*curveNode.GetCurve(channel), times, values, flags);
    };
    // Those who don't look at the animation find the markers where they were first.
    if (frames.GetCount() > 0 && index < frames.GetFrame(0).size()) {
        const FbxMarkerSample& first = frames.GetFrame(0)[index];
        marker.LclTranslation().Set({first.x * scale, first.y * scale, first.z * scale});
    }
    const FbxAnimCurveNode& translation = *FbxAnimateProperty(marker.LclTranslation(), layer);
    constexpr double FbxMarkerSample::*kAxes[] = {&FbxMarkerSample::x, &FbxMarkerSample::y,
                                                  &FbxMarkerSample::z};
    for (int axis = 0; axis < 3; ++axis) {
        store(translation, axis, kKeyCubic | kKeyTangentAuto, kAxes[axis], scale, 0);
    }
    const FbxPropertyRef property = marker.GetNodeAttribute()->As<FbxMarker>()->FindOcclusionProperty();
    store(*FbxAnimateProperty(property, layer), 0, kKeyConstant, &FbxMarkerSample::occlusion, 1, 1);
}

}  // namespace fbxkit
