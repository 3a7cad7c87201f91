#include "fbxkit/fileio/motion/amc_file.h"

#include <algorithm>
#include <functional>
#include <map>

namespace fbxkit {
namespace {

/// Brings the frames of a bone into order. When the file has a frame several times, the last one counts.
void SortFrames(FbxAmcBoneMotion& motion) {
    const auto isOutOfOrder = std::greater_equal<std::int64_t>();
    if (std::ranges::adjacent_find(motion.frames, isOutOfOrder) == motion.frames.end()) return;
    std::map<std::int64_t, std::size_t> places;
    for (std::size_t i = 0; i < motion.frames.size(); ++i) places[motion.frames[i]] = i;
    FbxAmcBoneMotion sorted;
    for (const auto& [frame, place] : places) {
        sorted.frames.push_back(frame);
        if (motion.translation.GetCount() > 0) sorted.translation.Add(motion.translation.GetValue(place));
        if (motion.rotation.GetCount() > 0) sorted.rotation.Add(motion.rotation.GetValue(place));
    }
    motion = std::move(sorted);
}

}  // namespace

void FbxAmcFile::Restart() {
    header = {};
    frameCount = 0;
    Rewind();
}

bool FbxAmcFile::Prescan() {
    Restart();
    while (!IsAtEnd()) {
        if (!IsAtNumber()) {
            if (!ReadHeaderLine()) return false;
            continue;
        }
        ++frameCount;
        while (NextToken() && !IsAtNumber()) {
        }
    }
    return true;
}

bool FbxAmcFile::Read(const FbxAsfSkeleton& skeleton, const FbxAsfPoseOptions& options,
                      std::int32_t frameLimit) {
    boneIndices.clear();
    for (const int index : skeleton.order) {
        boneIndices.emplace(skeleton.bones[static_cast<std::size_t>(index)].name, index);
    }
    motions.assign(skeleton.bones.size(), {});
    Restart();
    while (!IsAtEnd() && (frameLimit <= 0 || frameCount < frameLimit)) {
        if (!(IsAtNumber() ? ReadFrame(skeleton, options) : ReadHeaderLine())) return false;
    }
    std::for_each(motions.begin(), motions.end(), SortFrames);
    return frameCount > 0;
}

// Lines

bool FbxAmcFile::ReadHeaderLine() {
    enum { kFormat, kSampleRate, kFrameRange, kUnknown = 9 };
    constexpr std::string_view kKeywords[] = {
        ":FORMAT",   ":SAMPLES-PER-SECOND", ":FRAME-RANGE",   ":FULLY-SPECIFIED", ":DEGREES",
        ":ASF-FILE", ":ASF-PATH",           ":KEYFRAME-LIST", ":SMPTE",           ":"};
    switch (MatchKeyword(kKeywords)) {
        case kFormat: {
            const std::string_view format = ReadWord();
            if (format.empty() || FbxEqualNoCase(format, "FIRSTFRAME-INDEXED"))
                return Error("Unsupported DOF line format");
            break;
        }
        case kSampleRate:
            ReadCoordinate(header.sampleRate);
            break;
        case kFrameRange: {
            std::int32_t first, last;
            if (ReadInt(first) && GetChar('-') && ReadInt(last) && first <= last) {
                header.firstFrame = first;
                header.lastFrame = last;
            }
            break;
        }
        case kUnknown:
            Warning("Ignoring unknown keyword (:", GetLine(), ')');
            break;
        case -1:
            return Error("Unknown keyword");
        default:
            break;
    }
    NextToken();
    return true;
}

bool FbxAmcFile::ReadFrame(const FbxAsfSkeleton& skeleton, const FbxAsfPoseOptions& options) {
    double number;
    if (!ReadCoordinate(number)) return false;
    const auto frame = static_cast<std::int64_t>(number - 1);
    bool hasRoot = false;
    while (NextToken() && !IsAtNumber()) {
        const std::string_view name = ReadWord();
        const auto found = boneIndices.find(name);
        if (found == boneIndices.end()) return Error("Unknown bone name (", name, ')');
        const auto index = static_cast<std::size_t>(found->second);
        if (index == 0 && std::exchange(hasRoot, true)) return Error("Unknown bone name (", name, ')');

        double values[FbxAsfBone::kFreedomCount] = {};
        for (double& value : values) {
            if (!ReadCoordinate(value)) break;
        }
        motions[index].frames.push_back(frame);
        AddPose(skeleton, skeleton.bones[index], options, values, motions[index]);
    }
    ++frameCount;
    return true;
}

void FbxAmcFile::AddPose(const FbxAsfSkeleton& skeleton, const FbxAsfBone& bone,
                         const FbxAsfPoseOptions& options, std::span<const double> values,
                         FbxAmcBoneMotion& motion) {
    FbxVec4 translation(0, 0, 0, 0), angles(0, 0, 0, 0);
    for (std::size_t i = 0; i < std::min(values.size(), bone.freedoms.size()); ++i) {
        const std::uint8_t freedom = bone.freedoms[i];
        if (freedom == FbxAsfBone::kStretch) continue;
        (FbxAsfBone::IsRotation(freedom) ? angles : translation)[FbxAsfBone::AxisOf(freedom)] +=
            values[i] * skeleton.GetFactor(freedom);
    }
    if (bone.CanMove()) {
        FbxVec4 moved = bone.axes.TransformPoint(translation);
        if (!options.translationInOffset) moved = moved.Sum(bone.start);
        motion.translation.Add(bone.toParent.TransformPoint(moved));
    }
    if (bone.CanTurn()) {
        const FbxRotationOrderValue order = bone.GetRotationOrder();
        if (!options.rotationInPrerotation) {
            angles = order.MatrixToAngles(bone.GetRestRotation().Product(order.AnglesToMatrix(angles)));
        }
        const std::size_t count = motion.rotation.GetCount();
        order.UnrollToPrevious(angles, count > 0 ? motion.rotation.GetValue(count - 1) : FbxVec4(0, 0, 0, 0));
        motion.rotation.Add(angles);
    }
}

}  // namespace fbxkit
