#include "fbxkit/fileio/motion/markers/optical_marker_reader.h"

#include <algorithm>

#include "fbxkit/fileio/motion/markers/marker_name_table.h"
#include "fbxkit/fileio/motion/markers/marker_scene_builder.h"
#include "fbxkit/fileio/motion/motion_scene.h"
#include "fbxkit/fileio/motion/options.h"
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

void FbxOpticalMarkerReader::PrepareReadOptions() {
    FbxMarkerFileHeader header;
    Require(file.ReadHeader(header));
    FbxIOSettings& settings = GetSettings();
    settings.GetImportMotionInfo().TellStart(header.start);
    StoreFrameRange(header.frameCount, header.frameRate);
    settings.WriteBool(motion_options::kAsOptical, true);
    settings.WriteBool(motion_options::kKeepLastPosition, true);
}

void FbxOpticalMarkerReader::ReadScene(FbxScene& scene) {
    FbxMarkerFileHeader header;
    Require(file.ReadHeader(header));
    if (header.markerCount == 0) return;
    Spend(kNodeSize * header.markerCount, "markers");

    const FbxIOSettings& settings = GetSettings();
    const FbxMarkerFileOptions options = {
        .hasActorPrefix = settings.ReadBool(motion_options::kActorPrefix, true),
        .isZeroOccluded = settings.ReadBool(motion_options::kZeroAsOccluded, true),
        .upAxis = settings.ReadInt(motion_options::kUpAxis, 3)};
    const std::int32_t frameCount = GetFrameCount(header);
    Vector<FbxUtf8String> names;
    Require(file.ReadNames(names, options));
    if (settings.ReadBool(motion_options::kRenameDuplicates, true)) MakeNamesUnique(names);
    FbxMarkerFrames frames;
    frames.markerCount = names.size();
    Require(ReadFrames(frameCount, options, frames));
    Spend(kNodeSize * static_cast<std::int64_t>(frames.markerCount - names.size()), "markers");
    SpendMissingSamples(frames);
    while (names.size() < frames.markerCount) {
        names.push_back(FbxUtf8StringConcat("*Unnamed_", names.size() + 1));
    }
    const bool isOptical = settings.ReadBool(motion_options::kAsOptical, true);
    FbxMarkerSceneBuilder builder(scene);
    FbxNode& reference =
        builder.BuildNodes(FbxUtf8StringConcat(formatName, isOptical ? ":optical" : ":reference"), names);
    if (!CheckNames(reference)) {
        reference.Destroy(true);
        Require(false);
    }
    scene.GetRootNode()->AddChildNode(&reference);

    const FbxMotionTiming timing = GetTiming(header.frameRate);
    const Vector<std::int64_t> times = timing.TimesOf(frames.GetCount());
    const FbxUtf8String takeName = GetTakeName(false);
    FbxAnimLayer& layer = MakeTake(scene, takeName);
    builder.AnimateNodes(frames, header.scale, times, layer);
    FbxStoreTake(scene, takeName, timing.SpanOf(static_cast<std::int32_t>(frames.GetCount())));
    const FbxTimeMode timeMode = GetSettings().GetImportMotionInfo().GetTimeMode();
    if (timeMode != FbxTimeMode::kDefault) scene.GetGlobalSettings()->SetTimeMode(timeMode);
    if (timeMode == FbxTimeMode::kCustom) {
        scene.GetGlobalSettings()->SetCustomFrameRate(settings.ReadDouble(motion_options::kFrameRate, 0));
    }
}

/// How many frames to read: all of the file's, unless the settings state fewer.
std::int32_t FbxOpticalMarkerReader::GetFrameCount(const FbxMarkerFileHeader& header) {
    const std::int32_t wanted = GetSettings().ReadInt(motion_options::kFrameCount, 0);
    if (wanted > header.frameCount) StoreFrameRange(header.frameCount, 0);
    return wanted > 0 ? std::min(wanted, header.frameCount) : header.frameCount;
}

void FbxOpticalMarkerReader::MakeNamesUnique(std::span<FbxUtf8String> names) {
    FbxMarkerNameTable table;
    FbxUtf8String changes;
    for (FbxUtf8String& name : names) {
        FbxUtf8String unique = table.AddUnique(name, &name - names.data());
        if (unique != name) changes.Append(name).Append("  -->  ").Append(unique).Append('\n');
        name = std::move(unique);
    }
    if (changes.IsEmpty()) return;
    FbxNotifyUser(manager,
                  FbxUtf8StringConcat("Some objects have been renamed due to naming conflicts:\n", changes));
}

bool FbxOpticalMarkerReader::ReadFrames(std::int32_t count, const FbxMarkerFileOptions& options,
                                        FbxMarkerFrames& frames) {
    const bool keepsLastPositions = GetSettings().ReadBool(motion_options::kKeepLastPosition, true);
    for (std::int32_t i = 0; i < count; ++i) {
        if (!file.ReadFrame(frames.samples, options)) {
            if (i > 0 && file.IsBehindLastFrame()) break;
            return false;
        }
        frames.starts.push_back(frames.samples.size());
        const std::span<FbxMarkerSample> frame = frames.GetFrame(frames.GetCount() - 1);
        std::ranges::for_each(frame, Repair);
        if (i > 0 && keepsLastPositions) KeepLastPositions(frames.GetFrame(frames.GetCount() - 2), frame);
        // Behind the named markers, spreadsheets leave columns that are always empty.
        std::size_t seenCount = frame.size();
        while (seenCount > frames.markerCount && frame[seenCount - 1].occlusion == 1) --seenCount;
        frames.markerCount = std::max(frames.markerCount, seenCount);
    }
    return true;
}

/// Frames may end with the last marker that was seen, but the curves have keys for the others as well.
void FbxOpticalMarkerReader::SpendMissingSamples(const FbxMarkerFrames& frames) const {
    constexpr std::int64_t kSampleSize = 48;
    const std::size_t count = frames.markerCount * frames.GetCount();
    if (count <= frames.samples.size()) return;
    Spend(kSampleSize * static_cast<std::int64_t>(count - frames.samples.size()), "markers");
}

}  // namespace fbxkit
